#include "app/joints/Joints.h"
#include "battle/campaign/CombatHubScreen.h"
#include "battle/client/BattleScreen.h"
#include "battle/client/PostCombatModalScreenCA.h"
#include "cards/deck/CardDeckScreen.h"
#include "cards/model/BattleCards.h"
#include "cards/screens/CardNewTypeScreen.h"
#include "content/LoadProxy.h"
#include "defs/LeaderboardDefs.h"
#include "hub/HubScreen.h"
#include "net/LeaderboardManager.h"
#include "ui/ScreenManager.h"
#include "ui/UIUtil.h"

namespace ZOL::Joints {

void fillCards() {
    HubScreen::openCombat = [](const auto& opening) { return CombatHubScreen::factory(opening.data.get()); };
    CombatHubScreen::makePvpHub = []() -> ScreenPtr {
        tellNotOpen();
        return nullptr;
    };
    leaveOut(PostCombatModalScreenBase::showRewardSummary);
    PostCombatModalScreenCA::showNewCard = [](const auto& card) { CardNewTypeScreen::factory(card); };
    CardDeckScreen::startBattle = [](const CardDeckScreen::BattleStart& start) {
        const auto params = std::make_shared<BattleScreen::Params>();
        params->campaignMissionID = Text(start.campaignMissionID);
        params->scenario = start.scenario;
        params->preset = start.preset;
        params->presetDeck = start.presetDeck;
        params->eventMatchInfo = start.eventMatchInfo;
        params->pvp = start.isLive;
        if (start.isRivalsDeck) params->opbot = ZOLBattle::BotType::BTree;
        ScreenManager::instance()->addScreenAtRoot(
            UIUtil::createScreen<BattleScreen>("UI/BattleScreen.swf:BattleScreen", true, params));
    };
    leaveOut(BattleCards::showVehicleLevel);
    leaveOut(LeaderboardManager::showPrize);
    LoadProxy::reader("leaderboards").add([](const ObjectRef& data) {
        const auto defs = std::make_shared<LeaderboardDefs>();
        defs->setFromJSONObject(*data);
        LeaderboardDefs::setInstance(defs);
    });
}

} // namespace ZOL::Joints
