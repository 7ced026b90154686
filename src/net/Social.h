// The social network's own account of the player, where there is one.
#pragma once

#include "platform/device/OutsideSdks.h"

namespace ZOL {

device::SocialNetwork& socialNetwork();

} // namespace ZOL
