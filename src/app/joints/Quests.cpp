#include "app/HubScreen.h"
#include "app/NotificationManager.h"
#include "app/joints/Joints.h"
#include "content/LoadProxy.h"
#include "net/ConditionChecks.h"

namespace ZOL::Joints {

void fillQuests() {
    HubScreen::openQuests = [](const auto&) { return ClosedModeScreen::factory(HubLoop::CombatArmy, "kMUQuests"); };
    leaveOut(HubScreen::hasCollectableQuest);
    NotificationManager::secondsUntilQuests = [](auto) { return -1; };
    leaveOut(ConditionChecks::quests);
    leaveOut(ConditionChecks::checkElsewhere);
    leaveOut(LoadProxy::reader("quests"));
}

} // namespace ZOL::Joints
