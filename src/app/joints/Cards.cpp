#include "app/joints/Joints.h"
#include "battle/campaign/CombatHubScreen.h"
#include "battle/client/PostCombatModalScreenCA.h"
#include "cards/model/BattleCards.h"
#include "content/LoadProxy.h"
#include "defs/LeaderboardDefs.h"
#include "hub/HubScreen.h"
#include "net/LeaderboardManager.h"

namespace ZOL::Joints {

void fillCards() {
    HubScreen::openCombat = [](const auto& opening) { return CombatHubScreen::factory(opening.data.get()); };
    CombatHubScreen::makePvpHub = []() -> ScreenPtr {
        tellNotOpen();
        return nullptr;
    };
    leaveOut(PostCombatModalScreenBase::showRewardSummary);
    leaveOut(PostCombatModalScreenCA::showNewCard);
    leaveOut(BattleCards::showVehicleLevel);
    leaveOut(LeaderboardManager::showPrize);
    LoadProxy::reader("leaderboards").add([](const ObjectRef& data) {
        const auto defs = std::make_shared<LeaderboardDefs>();
        defs->setFromJSONObject(*data);
        LeaderboardDefs::setInstance(defs);
    });
}

} // namespace ZOL::Joints
