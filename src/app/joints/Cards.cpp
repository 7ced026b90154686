#include "app/joints/Joints.h"
#include "cards/model/BattleCards.h"
#include "content/LoadProxy.h"
#include "hub/HubScreen.h"
#include "hub/NotificationManager.h"
#include "net/ConditionChecks.h"
#include "net/LeaderboardManager.h"

namespace ZOL::Joints {

void fillCards() {
    HubScreen::openCombat = [](const auto&) { return ClosedModeScreen::factory(HubLoop::CombatArmy, "kMUCAFrontEnd"); };
    NotificationManager::secondsUntilPvpEvent = [](auto) { return -1; };
    leaveOut(BattleCards::showVehicleLevel);
    leaveOut(ConditionChecks::lastCombatMission);
    leaveOut(LeaderboardManager::showPrize);
}

} // namespace ZOL::Joints
