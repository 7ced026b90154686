// Popups in the tree of screens, and who has the back key.
#include "client/Globals.h"
#include "platform/engine/Clock.h"
#include "platform/engine/Scene.h"
#include "platform/movie/StageHost.h"
#include "tests/platform/movie/Fixture.h"
#include "ui/AnimatedPopupScreen.h"
#include "ui/PopupManager.h"
#include "ui/PopupNotificationScreen.h"
#include "ui/ScreenManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"
#include "ui/UiEvents.h"

using namespace ZOL;

namespace {

class Notice : public BaseScreen, public IPopup {
    SCREEN(Notice);

public:
    void onDestroy() override { onClose(); }
};
SCREEN_TYPE(Notice);

class Window : public BaseScreen {
    SCREEN(Window);
};
SCREEN_TYPE(Window);

class GuestScreen : public BaseScreen {
    SCREEN(GuestScreen);

public:
    struct Params : ScreenCreationParams {
        const Window* window = nullptr;
    };
};
SCREEN_TYPE(GuestScreen);

class PopupsTest : public movie::MovieTest {
protected:
    PopupsTest() {
        engine::SceneObject::create("UICam")->add<movie::StageHost>();
        auto* globals = engine::SceneObject::create("Game")->add<ClientCore::Globals>();
        screens = globals->createSingleton<ScreenManager>();
        screens->Init();
        popups = globals->createSingleton<PopupManager>();
        PopupManager::mayShow = [] { return true; };
    }
    ~PopupsTest() override {
        PopupManager::mayShow = nullptr;
        engine::Scene::clear();
    }

    void enqueue() {
        popups->enqueuePopup([this]() -> ScreenPtr {
            made++;
            return std::make_shared<Notice>();
        });
    }

    void tapScreen(const movie::Point& at) {
        for (const auto phase : {movie::Touch::Phase::Down, movie::Touch::Phase::Up})
            screens->mainClip()->stage()->touch({0, phase, at});
    }

    void runFrame() {
        screens->mainClip()->stage()->tick(1 / 30.0f);
        screens->mainClip()->stage()->paint();
        screens->update();
    }

    ScreenManager* screens;
    PopupManager* popups;
    int made = 0;
};

} // namespace

TEST_F(PopupsTest, ComeOneAfterTheOther) {
    const auto hub = std::make_shared<BaseScreen>();
    screens->addScreenAtRoot(hub);
    screens->setNavScreen(hub.get());
    popups->enqueuePopup([]() -> ScreenPtr { return nullptr; }); // passed over
    for (int i = 0; i < 3; i++) enqueue();
    EXPECT_EQ(made, 0);
    popups->update();
    EXPECT_EQ(made, 1);
    screens->getFirstScreen<Notice>()->destroyScreen();
    popups->update();
    EXPECT_EQ(made, 2);

    // With all other screens: the next one would go down too, if it didn't wait for the next frame.
    screens->destroyAllScreens();
    EXPECT_EQ(made, 2);
    popups->update();
    EXPECT_EQ(made, 3);
    EXPECT_TRUE(screens->getFirstScreen<Notice>());
}

TEST_F(PopupsTest, WhoClosesGivesTheBackKeyBack) {
    files["W.swf"] = R"({"W": {}})";
    const auto open = [this](const char* name, BaseScreen* parent) {
        const auto window = UIUtil::createScreen<Window>("W.swf:W", true);
        window->getMovieClip()->name = name;
        if (parent)
            parent->addChild(window);
        else
            screens->addScreenAtNav(window); // which it is itself by now
        return window;
    };
    const auto focus = [this] {
        const BaseScreen* screen = screens->navScreen();
        return screen ? std::string(screen->getMovieClip()->name.text()) : "nobody";
    };
    const auto hub = open("hub", nullptr);

    const auto store = open("store", nullptr);
    EXPECT_EQ(store->getParent(), hub.get()); // it goes with the hub's tab
    store->destroyScreen();
    EXPECT_EQ(focus(), "hub");
    UIUtil::showBusyCircle([] { return true; }, [] {});
    EXPECT_NE(screens->navScreen(), hub.get());
    const auto news = UIUtil::createScreen<Window>("W.swf:W", false);
    screens->addScreenAtNav(news); // it stays when the game has waited enough
    EXPECT_EQ(news->getParent(), hub.get());
    news->destroyScreen();
    screens->update();
    EXPECT_EQ(focus(), "hub");

    const auto list = open("list", hub.get()), item = open("item", hub.get());
    item->destroyScreen();
    EXPECT_EQ(focus(), "list"); // not their parent, which lies below both
    const auto detail = open("detail", list.get()), question = open("question", detail.get());
    detail->destroyScreen();
    EXPECT_EQ(focus(), "list");
    EXPECT_TRUE(open("late", detail.get())->destroyed()); // another finger, in the same frame
    EXPECT_EQ(focus(), "list");

    // None of those that go gets it meanwhile.
    open("other", nullptr);
    std::vector<std::string> told;
    UiEvents::onInterest.add([&](const std::string& interest, const ObjectRef&) { told.push_back(interest); });
    screens->destroyAllScreens();
    EXPECT_EQ(screens->navScreen(), nullptr);
    EXPECT_EQ(std::ranges::count(told, "screenFocused"), 0);
    UiEvents::onInterest = nullptr;
}

// A message without the back key lies over the hub, and a notice has come down since.
TEST_F(PopupsTest, TheBackKeyIsForWhatLiesOnTop) {
    files["W.swf"] = R"({"W": {}})";
    const auto hub = UIUtil::createScreen<Window>("W.swf:W", true);
    screens->addScreenAtRoot(hub);
    EXPECT_EQ(screens->front(), hub.get());
    const auto message = PopupScreen::factory({.heading = "All builders are busy"}, false);
    screens->addScreenAtRoot(message);
    screens->addScreenAtRoot(UIUtil::createScreen<Notice>("W.swf:W", false));
    EXPECT_EQ(screens->front(), message.get());
    const auto detail = PopupScreen::factory({.heading = "Who?"}, false);
    hub->addChild(detail); // wherever it stands in the tree
    EXPECT_EQ(screens->front(), detail.get());
    detail->showScreen(false);
    screens->onBackPressed();
    for (int i = 0; i < 60 && !message->destroyed(); i++) runFrame();
    EXPECT_TRUE(message->destroyed());
    EXPECT_FALSE(detail->destroyed() || hub->destroyed());
    EXPECT_EQ(screens->front(), hub.get());
}

TEST_F(PopupsTest, TheBackKeyDismissesALetter) {
    files["W.swf"] = R"({"W": {}})";
    std::string ledTo;
    PopupNotificationScreen::startTutorial = [&](const std::string& id) { ledTo = id; };
    PopupNotificationScreen::Params params;
    params.def.okButtonAction = "yes", params.def.dismissAction = "no";
    const auto letter = UIUtil::createScreen<PopupNotificationScreen>("W.swf:W", true, params);
    screens->addScreenAtRoot(letter);
    screens->onBackPressed();
    EXPECT_TRUE(letter->destroyed());
    EXPECT_EQ(ledTo, "no");
    PopupNotificationScreen::startTutorial = nullptr;
}

TEST_F(PopupsTest, AWindowThatClosesTakesNoMorePresses) {
    int presses = 0;
    const auto popup = PopupScreen::showMessage("Fire", "Put it out?", {}, PopupScreen::kShowYesButton);
    const MovieClipPtr yes = popup->button(PopupScreen::kShowYesButton)->movieClip();
    yes->add("click", movie::Listener([&] { presses++; }));
    for (int i = 0; i < 30; i++) runFrame();
    const movie::Rect place = yes->bounds(*screens->mainClip()->stage());
    const movie::Point at{place.x + place.width / 2, place.y + place.height / 2};
    tapScreen(at);
    EXPECT_EQ(presses, 1);
    int waited = 0;
    for (; !popup->destroyed() && waited < 60; waited++) {
        tapScreen(at);
        popup->onBackPressed();
        runFrame();
    }
    EXPECT_EQ(presses, 1);
    EXPECT_LT(waited, 60);
}

TEST_F(PopupsTest, AWindowStaysInTheMiddleOfADarkenedScreen) {
    files["W.swf"] = R"({"W": {"kids": [{"clip": "bounds", "at": [0, 0, 900, 300], "hit": true},
                                        {"clip": "long_list", "at": [0, 0, 900, 900], "hit": true}]}})";
    const auto window = std::make_shared<movie::MovieClip>("W.swf:W");
    const auto modal = UIUtil::wrapInTemplateModal(window, "Fire", {});
    stage->fit(1080, 1920);
    stage->addChild(modal.root);
    const float place = window->globalY();
    for (const int height : {2340, 1920}) {
        stage->fit(1080, float(height));
        EXPECT_EQ(window->globalY(), place + float(height - 1920) / 2);
        EXPECT_EQ(modal.root->find("vignette_container")->globalHeight(), height);
    }
}

// The server's answer brings something while a window closes, or the game waits.
TEST_F(PopupsTest, WhatComesOverALeavingScreenStays) {
    files["W.swf"] = R"({"W": {}})";
    const auto popup = PopupScreen::factory({.heading = "Fire"}, true);
    screens->addScreenAtRoot(popup);
    popup->close();
    const auto prize = UIUtil::createScreen<Window>("W.swf:W", false);
    screens->addScreenAtNav(prize);
    for (int i = 0; i < 60 && !popup->destroyed(); i++) runFrame();
    EXPECT_TRUE(popup->destroyed());
    EXPECT_FALSE(prize->destroyed());

    const ScreenPtr busy = UIUtil::showBusyCircle();
    enqueue();
    popups->update();
    busy->destroyScreen();
    EXPECT_TRUE(screens->getFirstScreen<Notice>());
}

// The back key may be quicker than what the window waits for.
TEST_F(PopupsTest, AWindowWhoseContentComesTooLateCloses) {
    struct LateWindow : PopupScreen {
        bool needContentDelay() const override { return true; }
    };
    const auto late = UIUtil::createScreen<LateWindow>("UI/Popup.swf:MessagePopup", true);
    screens->addScreenAtRoot(late);
    late->onBackPressed();
    late->animShowContent();
    for (int i = 0; i < 60 && !late->destroyed(); i++) runFrame();
    EXPECT_TRUE(late->destroyed());
}

TEST_F(PopupsTest, ADoubleTapIsOneTapForWhatItOpens) {
    files["W.swf"] = R"({"W": {"at": [0, 0, 500, 500], "hit": true}})";
    int taps = 0, opened = 0;
    const auto open = [&] {
        opened++;
        screens->addScreenAtRoot(UIUtil::createScreen<Window>("W.swf:W", true));
        return screens->navScreen()->getMovieClip();
    };
    open()->add("click", movie::Listener([&] { open()->add("click", movie::Listener([&] { taps++; })); }));
    const movie::Point at{50, 50};
    const auto rest = [&](int frames) {
        for (int i = 0; i < frames; i++) {
            engine::Clock::beginFrame(1 / 30.0);
            screens->mainClip()->stage()->tick(1 / 30.0f);
        }
    };
    tapScreen(at);
    tapScreen(at);
    rest(10);
    tapScreen(at); // a slow finger
    EXPECT_EQ(taps, 0);
    rest(6);
    tapScreen(at);
    tapScreen(at); // on the same screen each one counts
    EXPECT_EQ(taps, 2);
    screens->navScreen()->destroyScreen();
    rest(10);
    tapScreen(at); // who closes one window after the other is quicker
    EXPECT_EQ(opened, 3);
}

TEST_F(PopupsTest, DataSetTheParametersOfAScreen) {
    const auto data = ASObject::make({{"heading", "Fire"}, {"body", "Put it out?"}, {"flags", 3}});
    const auto popup = UIUtil::reflectScreenSlow("PopupScreen", "UI/Popup.swf:MessagePopup", true, data.get());
    ASSERT_TRUE(popup);
    const auto part = [&popup](const char* name) { return UIUtil::firstOfName(*popup->getMovieClip(), name); };
    EXPECT_EQ(std::dynamic_pointer_cast<movie::TextField>(part("modal_header_text"))->text(), "Fire");
    EXPECT_TRUE(part("yes_button")->visible());
    EXPECT_FALSE(part("ok_button")->visible());
    popup->destroyScreen();
}

// Without them it would have nothing to show.
TEST_F(PopupsTest, DataCantOpenAScreenWhoseParametersOnlyCodeKnows) {
    EXPECT_TRUE(ScreenType::find("GuestScreen"));
    EXPECT_FALSE(UIUtil::reflectScreenSlow("GuestScreen", "UI/Popup.swf:MessagePopup", true));
    EXPECT_FALSE(UIUtil::reflectScreenSlow("GuestScreen", "UI/Popup.swf:MessagePopup", true, ASObject::make().get()));
}

TEST_F(PopupsTest, ATutorialsTextAppearsLetterByLetter) {
    files["A.swf"] = R"({"P": [{"clip": "content", "frames": ["just_text", "talking_head"],
        "kids": [{"text": "content", "at": [0, 0, 400, 50]}, {"clip": "yes_button", "at": [0, 60, 100, 50]},
                 {"clip": "no_button", "at": [200, 60, 100, 50]}]}]})";
    std::vector<std::string> told;
    const auto note = [&](const std::string& interest, const ObjectRef&) { told.push_back(interest); };
    UiEvents::onInterest.add(note);
    const auto data = ASObject::make({{"body", "twelve words"}, {"cps", 1.0}, {"flags", 1}, {"showHead", false}});
    const auto screen = UIUtil::reflectScreenSlow("AnimatedPopupScreen", "A.swf:P", false, data.get());
    ASSERT_TRUE(screen);
    screens->addScreenAtRoot(screen);
    auto& popup = dynamic_cast<AnimatedPopupScreen&>(*screen);
    const auto words = popup.getMovieClip()->find<movie::TextField>("content/content");
    EXPECT_EQ(words->text(), "twelve words");
    EXPECT_EQ(words->shownCharacters, 0);
    EXPECT_FALSE(popup.getMovieClip()->find("content/no_button")->visible());

    screens->update();
    screens->update(); // the first real time between two frames
    EXPECT_GE(words->shownCharacters, 0);
    EXPECT_LT(words->shownCharacters, 12);
    popup.forceCompleteText();
    screens->update();
    EXPECT_LT(words->shownCharacters, 0);
    EXPECT_EQ(std::ranges::count(told, "animatedPopupTextComplete"), 1);
    EXPECT_FALSE(popup.destroyed());
    UiEvents::onInterest = nullptr;
}

TEST_F(PopupsTest, WhoGoesOnTalkingIsThereAlready) {
    files["A.swf"] = R"({"P": [{"clip": "content", "frames": ["just_text", "talking_head"],
        "kids": [{"clip": "speaker", "frames": ["in 9"]}, {"clip": "sheet", "frames": ["in 12"]}]}]})";
    const auto framesOf = [&](const char* place) {
        const auto data = ASObject::make({{"showHead", false}, {"yOffset", place}});
        const auto popup = UIUtil::reflectScreenSlow("AnimatedPopupScreen", "A.swf:P", false, data.get());
        screens->addScreenAtRoot(popup);
        std::vector<int> frames;
        for (const char* part : {"content/speaker", "content/sheet"})
            frames.push_back(popup->getMovieClip()->find<movie::MovieClip>(part)->currentFrame());
        popup->destroyScreen();
        return frames;
    };
    EXPECT_EQ(framesOf("10%"), (std::vector{1, 1}));
    EXPECT_EQ(framesOf("10%"), (std::vector{9, 12}));
    EXPECT_EQ(framesOf("20%"), (std::vector{1, 1})); // he comes to another place
}
