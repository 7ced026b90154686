#include "quests/Quests.h"
#include "app/joints/Joints.h"
#include "battle/campaign/CombatCampaignMapScreen.h"
#include "hub/HubScreen.h"
#include "hub/NotificationManager.h"
#include "net/UserManager.h"

namespace ZOL::Joints {

void fillQuests() {
    HubScreen::openQuests = [](const auto&) { return ClosedModeScreen::factory(HubLoop::CombatArmy, "kMUQuests"); };
    leaveOut(HubScreen::hasCollectableQuest);
    CombatCampaignMapScreen::isQuestOpen = [](const std::string& id) { return UserManager::user->quests->isOpen(id); };
    NotificationManager::secondsUntilQuests = [](auto) { return -1; };
    Quests::connect();
}

} // namespace ZOL::Joints
