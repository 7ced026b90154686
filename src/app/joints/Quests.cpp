#include "quests/Quests.h"
#include "app/joints/Joints.h"
#include "hub/HubScreen.h"
#include "hub/NotificationManager.h"

namespace ZOL::Joints {

void fillQuests() {
    HubScreen::openQuests = [](const auto&) { return ClosedModeScreen::factory(HubLoop::CombatArmy, "kMUQuests"); };
    leaveOut(HubScreen::hasCollectableQuest);
    NotificationManager::secondsUntilQuests = [](auto) { return -1; };
    Quests::connect();
}

} // namespace ZOL::Joints
