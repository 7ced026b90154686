#include "app/HubScreen.h"
#include "app/NotificationManager.h"
#include "app/joints/Joints.h"
#include "cards/model/BattleCards.h"
#include "content/LoadProxy.h"
#include "net/ConditionChecks.h"

namespace ZOL::Joints {

void fillCards() {
    HubScreen::openCombat = [](const auto&) { return ClosedModeScreen::factory(HubLoop::CombatArmy, "kMUCAFrontEnd"); };
    NotificationManager::secondsUntilPvpEvent = [](auto) { return -1; };
    leaveOut(BattleCards::showVehicleLevel);
    leaveOut(ConditionChecks::lastCombatMission);
    leaveOut(LoadProxy::reader("leaderboards"));
}

} // namespace ZOL::Joints
