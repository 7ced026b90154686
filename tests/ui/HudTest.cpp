// What lies over every screen: the strip at the top, floating notices, tooltips.
#include "client/Globals.h"
#include "platform/engine/Scene.h"
#include "platform/movie/StageHost.h"
#include "player/UserManager.h"
#include "tests/platform/movie/Fixture.h"
#include "ui/MainHudTopWrapper.h"
#include "ui/NotificationQueueScreen.h"
#include "ui/ScreenManager.h"
#include "ui/ScreenType.h"
#include "ui/Tooltip.h"
#include "ui/UIUtil.h"
#include "ui/UiEvents.h"

using namespace ZOL;
using Bar = MainHudTop::BarData;

namespace {

class Page : public BaseScreen {
    SCREEN(Page);
};
SCREEN_TYPE(Page);

class HudTest : public movie::MovieTest {
protected:
    HudTest() {
        engine::SceneObject::create("UICam")->add<movie::StageHost>();
        screens = engine::SceneObject::create("Game")->add<ClientCore::Globals>()->createSingleton<ScreenManager>();
        screens->Init();
        screens->hubScreen = clip(R"({"at": [0, 0, 1080, 1920]})");
    }
    ~HudTest() override { engine::Scene::clear(); }

    static std::string text(const MovieClipPtr& clip, std::string_view path) {
        const auto field = UIUtil::findUIElem<movie::TextField>(clip, path);
        return field ? field->text() : "none";
    }

    ScreenManager* screens;
};

} // namespace

TEST_F(HudTest, AnAmountCountsUpToWhatThePlayerHas) {
    const auto own = std::exchange(UserManager::user, std::make_shared<User>());
    UserManager::user->currency.cur.setCurrency(CurrencySet::CurrencyType::softC, 200);
    std::vector<std::string> sounds;
    UiEvents::startSound = [&](const std::string& sound) {
        sounds.push_back(sound);
        return [&] { sounds.push_back("end"); };
    };
    MainHudTop top(screens->hubScreen);
    top.setMode(MainHudTop::Mode::SUB_MED);
    Bar bar{.visible = true,
            .barType = MainHudTop::BarType::SOFT_CURRENCY,
            .textType = MainHudTop::BarTextType::VALUE,
            .textValue = 100};
    top.updateBarData(0, bar, true);
    const auto shown = top.getBarMovieClip(0);
    EXPECT_EQ(text(shown, "text"), "100");
    EXPECT_TRUE(sounds.empty());

    bar.textValue = 200;
    top.updateBarData(0, bar, false);
    top.update(MainHudTop::sTextValueAnimationDuration / 2);
    EXPECT_EQ(text(shown, "text"), "150");
    bar.textValue = 190; // something is bought meanwhile
    top.updateBarData(0, bar, false);
    top.update(MainHudTop::sTextValueAnimationDuration);
    EXPECT_EQ(sounds, (std::vector<std::string>{"kUISoftCurrencyCounter", "end"}));
    top.setMode(MainHudTop::Mode::SUB_LRG); // keeps what is shown
    EXPECT_EQ(text(top.getBarMovieClip(0), "text"), "190");

    bar.textType = MainHudTop::BarTextType::TEXT;
    bar.textString = "full";
    top.updateBarData(0, bar, false);
    EXPECT_EQ(text(top.getBarMovieClip(0), "text"), "full");
    EXPECT_FALSE(top.getBarMovieClip(MainHudTop::sNumberResourceBar));
    UiEvents::startSound = nullptr;
    UserManager::user = own;
}

// Whatever was shown or lent in between, each page has its own amounts. The duels' energy is the one that others lack.
TEST_F(HudTest, EachPageHasItsOwnBars) {
    using Loop = HubLoop;
    const auto own = std::exchange(UserManager::user, std::make_shared<User>());
    {
        MainHudTopWrapper top(nullptr, screens->hubScreen);
        const auto showsDuels = [&top] {
            return top.getResourceBarMovieClip(MainHudTopWrapper::ResourceDisplayType::CAPENERGY) != nullptr;
        };
        const auto rivals = std::make_shared<Page>(), store = std::make_shared<Page>(), city = std::make_shared<Page>(),
                   battles = std::make_shared<Page>();
        MainHudTopWrapper::show(*rivals, Loop::CombatArmy, {.pvpEnergy = true});
        EXPECT_TRUE(showsDuels());

        // The store turns to another mode and back, and opens something.
        MainHudTopWrapper::show(*store, Loop::CombatArmy);
        EXPECT_TRUE(showsDuels()) << "only that it isn't asked for changes nothing";
        top.setLoop(Loop::City);
        top.setLoop(Loop::CombatArmy);
        MainHudTopWrapper::show(*store, Loop::CombatArmy);
        EXPECT_FALSE(showsDuels());
        store->destroyScreen(); // above a window that asks for no bars
        top.update(0);
        EXPECT_TRUE(showsDuels());

        // What a quest of the battles brings flies there while he goes from the city to the battles.
        MainHudTopWrapper::show(*city, Loop::City, {.backButton = false, .pveEnergy = true});
        top.lendTo(Loop::CombatArmy);
        EXPECT_FALSE(showsDuels());
        MainHudTopWrapper::show(*battles, Loop::CombatArmy,
                                {.backButton = false, .pveEnergy = true, .pvpEnergy = true});
        EXPECT_TRUE(showsDuels());
    }
    UserManager::user = own;
}

TEST_F(HudTest, ThePlayersCornerAnswersWhereItIsTapped) {
    MainHudTop top(screens->hubScreen);
    std::vector<std::string> told;
    MainHudTop::AvatarData data{.avatarVisible = true, .level = "7", .playerName = "Raven", .setupEnabled = true};
    data.delegateOnSetupClick = [&](bool) { told.push_back("settings"); };
    data.delegateOnAvatarClick = [&](bool) { told.push_back("player"); };
    top.updateAvatar(data, false);
    const MovieClipPtr corner = UIUtil::findUIElem<movie::MovieClip>(top.getMovieClip(), "hud_topleft");
    EXPECT_EQ(text(corner, "text_player_name/player_name"), "Raven");
    EXPECT_FALSE(UIUtil::findUIElem(top.getMovieClip(), "back_button")->visible());
    frame();
    for (const char* part : {"pref_button", "player_avatar"}) {
        const movie::Rect bounds = UIUtil::findUIElem(corner, part)->bounds(*stage);
        tap((bounds.x + bounds.xMax()) / 2, (bounds.y + bounds.yMax()) / 2);
    }
    EXPECT_EQ(told, (std::vector<std::string>{"settings", "player"}));
}

TEST_F(HudTest, NoticesFloatUpAndVanish) {
    const auto screen = NotificationQueueScreen::factory();
    screens->addScreenAtRoot(screen);
    const MovieClipPtr layer = screen->getMovieClip();
    const auto seen = [&] {
        std::vector<std::string> texts;
        for (int i = 0; i < layer->childCount(); i++)
            if (const auto notice = std::dynamic_pointer_cast<movie::MovieClip>(layer->childAt(i));
                notice && notice->visible())
                texts.push_back(text(notice, "notification/txt"));
        return texts;
    };
    using Texts = std::vector<std::string>;
    screen->addNotification({.text = "one", .pos = {500, 900}});
    screen->addNotification({.text = "too soon", .pos = {500, 900}});
    EXPECT_EQ(seen(), Texts{"one"});
    screen->onUpdate(1);
    screen->addNotification({.text = "two", .pos = {5000, 900}});
    EXPECT_EQ(seen(), (Texts{"one", "two"}));
    EXPECT_LE(layer->childAt(layer->childCount() - 1)->bounds(*layer).xMax(), 1080.5f); // kept on the screen
    screen->onUpdate(1);
    EXPECT_EQ(seen(), Texts{"two"});
    screen->onUpdate(1);
    EXPECT_EQ(seen(), Texts{});

    for (int i = 0; i < 7; i++) {
        screen->addNotification({.text = std::to_string(i)});
        screen->onUpdate(0.1f);
    }
    EXPECT_EQ(seen().size(), std::size_t(NotificationQueueScreen::kMaxNotifications));
    screen->clearNotificationQueue();
    screen->addNotification({.text = "alone"}, true);
    EXPECT_EQ(seen(), Texts{"alone"});
    screen->destroyScreen();
}

TEST_F(HudTest, ATooltipStaysWhileItsTargetIsHeld) {
    const auto screen = UIUtil::createScreen<BaseScreen>("UI/Popup.swf:NotificationManagerPopup");
    screens->addScreenAtRoot(screen);
    const auto target =
        clip(R"({"kids": [{"clip": "thing", "at": [300, 700, 100, 100], "hit": true}]})")->child("thing");
    {
        Tooltip tooltip(*screen);
        const auto bubble = UIUtil::findUIElem<movie::MovieClip>(screens->rootScreens, "tooltip");
        ASSERT_TRUE(bubble);
        EXPECT_FALSE(bubble->visible());
        tooltip.centerX = true;
        tooltip.setTarget(target, "title", "body");
        EXPECT_TRUE(bubble->visible());
        EXPECT_EQ(bubble->globalX(), target->globalX() + 50);
        EXPECT_EQ(text(bubble, "base/title_text"), "title");
        EXPECT_EQ(bubble->currentLabel().text(), "open");
        down(350, 750);
        EXPECT_EQ(bubble->currentLabel().text(), "open");
        up(350, 750);
        EXPECT_EQ(bubble->currentLabel().text(), "close");
    }
    EXPECT_FALSE(UIUtil::findUIElem(screens->rootScreens, "tooltip"));
    down(350, 750); // nobody listens any more
    up(350, 750);
    screen->destroyScreen();
}
