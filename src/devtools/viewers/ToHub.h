// The makers' screens take the place of all others. When one closes, the game begins again at its hub.
#pragma once

#include "ui/BaseScreen.h"

namespace ZOL {

void leaveToHub(BaseScreen& screen);

} // namespace ZOL
