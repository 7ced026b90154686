#include "app/Game.h"
#include "app/joints/Joints.h"
#include "cards/deck/CardDeckScreen.h"
#include "city/windows/ProjectsScreen.h"
#include "content/LoadProxy.h"
#include "core/Util.h"
#include "defs/TutorialInterests.h"
#include "hub/GameServicesManager.h"
#include "hub/HubScreen.h"
#include "platform/movie/StageHost.h"
#include "platform/movie/TextField.h"
#include "player/ConditionChecks.h"
#include "player/UserManager.h"
#include "quests/Quests.h"
#include "store/screens/GachaScreen.h"
#include "store/screens/StoreScreen.h"
#include "tutorials/TutorialLinks.h"
#include "tutorials/TutorialPresses.h"
#include "tutorials/TutorialScreen.h"
#include "tutorials/model/NarrativeDefs.h"
#include "tutorials/model/TestManager.h"
#include "tutorials/model/TutorialManager.h"
#include "ui/PopupManager.h"
#include "ui/PopupNotificationScreen.h"
#include "ui/ScreenManager.h"
#include "ui/UiEvents.h"

namespace ZOL::Joints {

namespace {

// What tutorials ask, whatever mode the player is in.
void addGeneralChecks() {
    using Op = std::string_view;
    using QuenCore::Util::compareVals;
    const auto screen = [](Op name) { return ScreenManager::instance()->getScreenByTypeName(name); };
    ConditionChecks::addChecks(
        {{"linkedSocial",
          [](ASObject&, Op target, std::int32_t, Op) {
              const UserManager& users = *UserManager::instance();
              const bool isLinked =
                  users._hasFBAccount() || users._hasGoogleccount() || !GameServicesManager::playerId.empty();
              return isLinked == (target != "not");
          }},
         {"teamLevel", [](ASObject&, Op, std::int32_t count,
                          Op op) { return compareVals(op, UserManager::user->getTeamLevelAsInt(), count); }},
         // And not collected; without a target any project of the city.
         {"questDone",
          [](ASObject&, Op target, std::int32_t count, Op op) {
              const Quests& quests = *UserManager::user->quests;
              const QuestPtr quest = quests.findOpen(target);
              const bool isDone =
                  target.empty() ? quests.countCityStory(true) > 0 : quest && quests.isQuestCollectable(*quest);
              return compareVals(op, std::int32_t(isDone), count);
          }},
         {"screenExists", [screen](ASObject&, Op target, std::int32_t count,
                                   Op op) { return compareVals(op, std::int32_t(screen(target) != nullptr), count); }},
         {"screenFocus", [screen](ASObject&, Op target, std::int32_t count, Op op) {
              return compareVals(op, std::int32_t(screen(target) && screen(target)->isNavFocus()), count);
          }}});
}

} // namespace

void fillTutorials() {
    UiEvents::onInterest = TutorialManager::sendInterest;
    UserManager::onCookieSet = [](const std::string& cookie) {
        TutorialManager::sendInterest(TutorialInterests::kCookieSet, ASObject::make({{"target", cookie}}));
    };
    // Beside the one that leads the player, if there is one.
    HubScreen::startInterstitial = [](const std::string& id) {
        return TutorialManager::instance()->startTutorial(id, false);
    };
    PopupNotificationScreen::startTutorial = [](const std::string& id) {
        TutorialManager::instance()->startTutorial(id, true);
    };
    UiEvents::isBackKeyBlocked = [] { return TutorialPresses::focused() != nullptr; };
    PopupManager::mayShow = [] {
        const ScreenManager& screens = *ScreenManager::instance();
        const StoreScreen* store = screens.getFirstScreen<StoreScreen>();
        // A crate is opened tap by tap, and one would close the popup.
        const bool looksAtPurchase = screens.getFirstScreen<GachaScreen>() || (store && store->showsReceipts());
        const auto field = screens.mainClip()->stage()->focus(); // he writes
        return screens.getFirstScreen<HubScreen>() && !looksAtPurchase && !(field && field->stage()) &&
               !TutorialManager::instance()->holdsPopups();
    };
    LoadProxy::runsIntro = [] { return TutorialManager::instance()->willRunTutorial("global_intro"); };
    LoadProxy::reader("tutorial").add([](const ObjectRef& data) {
        TutorialManager::instance()->create(data);
        if (TutorialScreen::instance()) return;
        TutorialScreen::create();
        TutorialPresses::listen();
    });
    LoadProxy::reader("narrative").add([](const ObjectRef& data) {
        const auto defs = std::make_shared<NarrativeDefs>();
        defs->init(*data);
        NarrativeDefs::setInstance(defs);
    });
    Game::updateModes.add([](float) { TutorialManager::instance()->update(); });
    Game::makeManagers.add([](ClientCore::Globals& globals) { globals.createSingleton<TestManager>(); });
    LoadProxy::reader("common").add([](const ObjectRef& data) { TestManager::instance()->init(*data); });
    TutorialLinks::resetToPreset = Game::resetToPreset;
    TutorialLinks::enableScrollArea = [](const std::string& target, bool enable) {
        const ScreenManager& screens = *ScreenManager::instance();
        if (auto* deck = screens.getFirstScreen<CardDeckScreen>(); deck && target == "card_deck_screen_vertical")
            deck->enableScrollArea(enable);
        if (auto* projects = screens.getFirstScreen<ProjectsScreen>(); projects && target == "Projects")
            projects->setScrollAreaEnabled(enable);
    };
    addGeneralChecks();
}

} // namespace ZOL::Joints
