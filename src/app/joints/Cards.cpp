#include "app/joints/Joints.h"
#include "battle/campaign/CombatHubScreen.h"
#include "battle/client/BattleScreen.h"
#include "battle/client/PostCombatModalScreenCA.h"
#include "battle/matches/PrePvpCombatScreen.h"
#include "battle/matches/PvpHubScreen.h"
#include "battle/matches/PvpRewardInfoScreen.h"
#include "cards/deck/CardDeckScreen.h"
#include "cards/model/BattleCards.h"
#include "cards/screens/CardNewTypeScreen.h"
#include "cards/screens/TowerUpgradeScreen.h"
#include "content/LoadProxy.h"
#include "defs/BattleDefs.h"
#include "defs/LeaderboardDefs.h"
#include "hub/HubScreen.h"
#include "net/LeaderboardManager.h"
#include "ui/PopupManager.h"

namespace ZOL::Joints {

void fillCards() {
    HubScreen::openCombat = [](const auto& opening) { return CombatHubScreen::factory(opening.data.get()); };
    CombatHubScreen::makePvpHub = PvpHubScreen::combatFactory;
    PrePvpCombatScreen::startBattle = [](const auto& match) {
        const auto params = std::make_shared<BattleScreen::Params>();
        params->scenario = DataDefs::data()->battleDefs->getBattleScenario(match->_scenario.view());
        params->eventMatchInfo = match;
        BattleScreen::open(params);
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
        params->isDebug = start.isDebug;
        params->pvp = start.isLive;
        if (start.isRivalsDeck) params->opbot = ZOLBattle::BotType::BTree;
        BattleScreen::open(params);
    };
    BattleCards::showVehicleLevel = [](std::int32_t from, std::int32_t to) {
        PopupManager::instance()->enqueuePopup([=] { return TowerUpgradeScreen::factory(from, to); }, "towerScreen");
    };
    LeaderboardManager::showPrize = [](const LeaderboardPrize& prize) {
        PopupManager::instance()->enqueuePopup([prize] { return PvpRewardRecievedScreen::factory(prize); });
    };
    LoadProxy::reader("leaderboards").add([](const ObjectRef& data) {
        const auto defs = std::make_shared<LeaderboardDefs>();
        defs->setFromJSONObject(*data);
        LeaderboardDefs::setInstance(defs);
    });
}

} // namespace ZOL::Joints
