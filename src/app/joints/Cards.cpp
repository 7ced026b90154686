#include "app/joints/Joints.h"
#include "battle/campaign/CombatHubScreen.h"
#include "battle/client/BattleScreen.h"
#include "battle/client/PostCombatModalScreenCA.h"
#include "battle/matches/PrePvpCombatScreen.h"
#include "battle/matches/PvpHubScreen.h"
#include "battle/matches/PvpRewardInfoScreen.h"
#include "cards/deck/CardDeckScreen.h"
#include "cards/screens/CardNewTypeScreen.h"
#include "cards/screens/TowerUpgradeScreen.h"
#include "content/LoadProxy.h"
#include "defs/BattleDefs.h"
#include "defs/LeaderboardDefs.h"
#include "hub/HubScreen.h"
#include "player/BattleCards.h"
#include "player/LeaderboardManager.h"
#include "tutorials/TutorialLinks.h"
#include "ui/PopupManager.h"
#include "ui/ScreenManager.h"

namespace ZOL::Joints {

void fillCards() {
    BattleScreen::addTutorialChecks();
    CardDeckScreen::addTutorialChecks();
    TutorialLinks::doPause.add([](bool pause) {
        const auto* screen = ScreenManager::instance()->getFirstScreen<BattleScreen>();
        if (Battle* battle = screen ? screen->getBattle() : nullptr) battle->setPaused(pause);
    });
    HubScreen::openCombat = [](const auto& opening) { return CombatHubScreen::factory(opening.data.get()); };
    CombatHubScreen::makePvpHub = PvpHubScreen::combatFactory;
    PrePvpCombatScreen::startBattle = [](const auto& match) {
        BattleScreen::open({.scenario = DataDefs::data()->battleDefs->getBattleScenario(match->_scenario.view()),
                            .eventMatchInfo = match});
    };
    PostCombatModalScreenCA::showNewCard = [](const auto& card) { CardNewTypeScreen::factory(card); };
    CardDeckScreen::startBattle = [](const CardDeckScreen::BattleStart& start) {
        BattleScreen::open({.campaignMissionID = Text(start.campaignMissionID),
                            .presetDeck = start.presetDeck,
                            .scenario = start.scenario,
                            .preset = start.preset,
                            .eventMatchInfo = start.eventMatchInfo,
                            .pvp = start.isLive,
                            .opbot = start.isRivalsDeck ? ZOLBattle::BotType::BTree : ZOLBattle::BotType::None,
                            .isDebug = start.isDebug});
    };
    BattleCards::showVehicleLevel = [](std::int32_t from, std::int32_t to) {
        // One popup for all levels that he has gained meanwhile.
        PopupManager& popups = *PopupManager::instance();
        struct Levels : KeptScreenParams {
            std::int32_t from = 0;
        };
        const auto news = std::make_shared<Levels>();
        news->from = from;
        for (const auto& earlier : popups.findAndRemoveCachedParameters<Levels>())
            news->from = std::min(news->from, earlier->from);
        popups.removeQueuedPopups("towerScreen");
        popups.enqueuePopup([news, to] { return TowerUpgradeScreen::factory(news->from, to); }, "towerScreen", news);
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
