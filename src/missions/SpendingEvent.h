// The modes' front screens have a place for the event that pays those who spend gems.
#pragma once

#include "core/Joint.h"
#include "defs/StoreDefs.h"
#include "ui/BaseScreen.h"

namespace ZOL {

// Fills the clip, or hides it while there is no event. The front screen calls the result every frame and lets go of it
// when it ends. Empty: nothing to do.
inline Joint<std::function<void()>(const MovieClipPtr& clip, HubLoop loop)> announceSpendingEvent{
    "announceSpendingEvent"};

} // namespace ZOL
