#include "app/HubScreen.h"
#include "app/NotificationManager.h"
#include "app/joints/Joints.h"
#include "cards/model/BattleCards.h"
#include "content/LoadProxy.h"
#include "defs/LeaderboardDefs.h"
#include "net/ConditionChecks.h"
#include "net/LeaderboardManager.h"

namespace ZOL::Joints {

void fillCards() {
    HubScreen::openCombat = [](const auto&) { return ClosedModeScreen::factory(HubLoop::CombatArmy, "kMUCAFrontEnd"); };
    NotificationManager::secondsUntilPvpEvent = [](auto) { return -1; };
    leaveOut(BattleCards::showVehicleLevel);
    leaveOut(ConditionChecks::lastCombatMission);
    leaveOut(LeaderboardManager::showPrize);
    LoadProxy::reader("leaderboards").add([](const ObjectRef& data) {
        const auto defs = std::make_shared<LeaderboardDefs>();
        defs->setFromJSONObject(*data);
        LeaderboardDefs::setInstance(defs);
    });
}

} // namespace ZOL::Joints
