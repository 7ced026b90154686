#include "app/joints/Joints.h"
#include "battle/campaign/CombatCampaignMapScreen.h"
#include "content/LoadProxy.h"
#include "hub/HubScreen.h"
#include "hub/NotificationManager.h"
#include "net/ConditionChecks.h"
#include "net/UserManager.h"

namespace ZOL::Joints {

void fillQuests() {
    HubScreen::openQuests = [](const auto&) { return ClosedModeScreen::factory(HubLoop::CombatArmy, "kMUQuests"); };
    leaveOut(HubScreen::hasCollectableQuest);
    leaveOut(CombatCampaignMapScreen::isQuestOpen);
    NotificationManager::secondsUntilQuests = [](auto) { return -1; };
    leaveOut(UserManager::onQuestData);
    leaveOut(ConditionChecks::quests);
    leaveOut(LoadProxy::reader("quests"));
}

} // namespace ZOL::Joints
