// A mission on its screen: what a thumb does, what is seen of it, and what is left behind.
#include "platform/engine/Clock.h"
#include "platform/engine/Preferences.h"
#include "platform/gestures/Gestures.h"
#include "platform/movie/TextField.h"
#include "player/ConditionChecks.h"
#include "render/GameAudioManager.h"
#include "render/camera/GameCamera.h"
#include "shooter/play/ShooterPauseScreen.h"
#include "shooter/play/ShooterResultsScreen.h"
#include "shooter/play/ShooterScreen.h"
#include "tests/shooter/world/MissionFixture.h"
#include "ui/InputHandler.h"

#include <SDL.h>
#include <cmath>
#include <optional>
#include <string>

using namespace ZOL;
using engine::Vector3;

namespace {

class Screens : public MissionTest {
protected:
    ~Screens() override {
        if (screen && !screen->destroyed())
            ShooterScreen::leaveShooterScreenForShooterHub(false, false, nullptr, nullptr);
        run(5);
    }

    void openScreen(const char* campaign, const char* weapon) {
        openScreen(ShooterDefs::instance()->campaignMissions[campaign], weapon);
    }
    void openScreen(const std::shared_ptr<const ShooterCampaignDef>& campaign, const char* weapon) {
        const auto defs = ShooterDefs::instance();
        BaseScreen* const hub = ScreenManager::instance()->navScreen();
        screen = ShooterScreen::factory(*hub, campaign, WeaponData::makeWeaponData(*defs->getWeaponDef(Text(weapon))),
                                        true, false, false);
        for (int i = 0; i < 200 && state() != State::Active && state() != State::LeadIn; i++) run(1);
    }
    void run(int frames) {
        while (frames-- > 0) engine::App::runFrame(kFrame);
    }
    State state() const { return screen->mission() ? screen->mission()->getCurState() : State::None; }
    ShooterPlayer& player() const { return *screen->mission()->thisPlayer; }

    Target* nearest() const {
        Target* found = nullptr;
        for (Target* target : screen->mission()->getTargets())
            if (target->isEnemy() && !target->IsDead() && !target->disabled &&
                (!found || distance(*target) < distance(*found)))
                found = target;
        return found;
    }
    float distance(const Target& target) const { return (target.position() - player().headPos).length(); }
    void lookAt(const Vector3& place) {
        const Vector3 way = place - player().headPos;
        player().lookDirection = {-std::atan2(way.y, std::hypot(way.x, way.z)) / engine::kRadians,
                                  std::atan2(way.x, way.z) / engine::kRadians, 0};
    }
    static engine::Vector2 onScreen(float x, float y) {
        return {gestures::Input::screenSize().x * x, gestures::Input::screenSize().y * y};
    }
    static void touch(int finger, std::uint32_t type, engine::Vector2 at) {
        SDL_Event event{};
        event.type = type;
        event.tfinger.fingerId = finger;
        event.tfinger.x = at.x / gestures::Input::screenSize().x;
        event.tfinger.y = at.y / gestures::Input::screenSize().y;
        gestures::Input::handle(event);
    }
    static const SoundTransform& music() {
        return GameAudioManager::instance()->groups.at(GameAudioManager::kSoundGroup_Music)->localTransform();
    }
    // Apart, in some frames: what lies between them comes to the middle.
    void pinch(float x) {
        engine::Vector2 up = onScreen(x, 0.55f), down = onScreen(x, 0.45f);
        touch(0, SDL_FINGERDOWN, up);
        touch(1, SDL_FINGERDOWN, down);
        for (int i = 0; i < 12; i++) {
            touch(0, SDL_FINGERMOTION, up += {0, 8});
            touch(1, SDL_FINGERMOTION, down += {0, -8});
            run(1);
        }
        touch(0, SDL_FINGERUP, up);
        touch(1, SDL_FINGERUP, down);
        run(10);
    }
    bool isShown(const char* path) const {
        const auto clip = screen->getMovieClip()->find<movie::DisplayObject>(path);
        return clip && clip->visible();
    }

    std::shared_ptr<ShooterScreen> screen;
};

} // namespace

TEST_F(Screens, AHeadshotIsUnmistakable) {
    openScreen("sh1", "hunter");
    player().powerInvincible = true;
    for (int i = 0; i < 400 && (!nearest() || distance(*nearest()) > 12); i++) run(1);
    Target* const target = nearest();
    ASSERT_TRUE(target);
    player().goScoped(false);
    for (int i = 0; i < 100 && !target->IsDead(); i++) {
        lookAt(target->getBone("head")->position() + Vector3::up * 0.12f);
        run(1);
        if (player().isScoped()) screen->doFire();
    }
    EXPECT_TRUE(target->IsDead());
    run(2);
    EXPECT_TRUE(isShown("componentsRoot/killFeedComponents/HitText0"));
    EXPECT_EQ(player().stats.numHeadshots, 1);
    if (const char* film = std::getenv("ZOL_FILM")) Script(film).run();
}

TEST_F(Screens, TheLastBulletHitsBeforeItsMedalIsRead) {
    const ObjectRef record = Json::decode(R"({
        "map": "dusk", "graph": "street.glb", "weaponType": "sniper", "feetPos": [0, 0, 0], "playerHeight": 1.6,
        "obj": {"type": 1, "kills": 1, "sX": 100, "sY": 50},
        "rules": {"targets": [{"id": 1, "t": "roamer", "p": [0, 0, 15], "r": [0, 180, 0], "i": {"enableMovement": 0}}]}})")
                                 .as<ObjectRef>();
    ShooterMissionDefs::instance().saveMissionDataLocal(std::make_shared<ShooterMissionDef>("ownMission", *record));
    openScreen(std::make_shared<const ShooterCampaignDef>("ownMission", Text("ownMission"), Text()), "hunter");
    player().goScoped(false);
    for (int i = 0; i < 400 && state() == State::Active; i++) {
        if (Target* const target = nearest()) lookAt(target->getBone("head")->position() + Vector3::up * 0.12f);
        run(1);
        if (player().isScoped()) screen->doFire();
    }
    ASSERT_EQ(state(), State::FinishingWinBulletCam);
    run(1);
    constexpr const char* kMedal = "componentsRoot/killFeedComponents/Medal1";
    for (int i = 0; i < 200 && engine::Clock::timeScale() == 0; i++) {
        EXPECT_FALSE(isShown(kMedal)) << i;
        run(1);
    }
    EXPECT_TRUE(isShown(kMedal));
}

TEST_F(Screens, AWonMissionOnOnePage) {
    openScreen("sh1", "rifle");
    screen->mission()->cheatForceFinishWin();
    for (int i = 0; i < 500 && state() != State::Finished; i++) run(1);
    ASSERT_EQ(state(), State::Finished);
    ScreenManager::instance()->getScreenByTypeName("PostCombatModalScreenSH")->showScreen(false);
    const auto page = ShooterResultsScreen::factory(*screen, {.backToDebug = true});
    screen->addChild(page);
    const auto text = [&](const char* path) { return page->getMovieClip()->find<movie::TextField>(path)->text(); };
    EXPECT_EQ(text("c_top/enemies_killed/enemies_killed_text"), "0");
    EXPECT_EQ(text("c_top/txtAccVal"), "–") << "he hasn't fired";
    if (const char* film = std::getenv("ZOL_FILM")) Script(film).run();
    page->onBackPressed();
    run(5);
    EXPECT_TRUE(screen->destroyed());
    EXPECT_TRUE(ScreenManager::instance()->getScreenByTypeName("HubScreen"));
}

// Nothing of a mission may be left in the city, whenever the player leaves it.
TEST_F(Screens, WhoeverLeavesTakesEverythingAlong) {
    const GameCamera& camera = *GameCamera::instance();
    const auto near = camera.getNearClip(), far = camera.getFarClip();
    const std::uint32_t layers = camera.vexoCam->mask;
    const int reload = 0, pause = 1, background = 2;
    for (const int how : {reload, pause, background}) {
        openScreen("sh1", "rifle");
        EXPECT_TRUE(gestures::Gestures::filter);
        if (how == pause) screen->pause();
        if (how == background) {
            ScreenManager::instance()->pauseAllScreens(true);
            run(3);
            ScreenManager::instance()->pauseAllScreens(false);
        }
        run(3);
        if (how != reload) {
            EXPECT_EQ(state(), State::Paused);
            EXPECT_TRUE(screen->getFirstChild<ShooterPauseScreen>());
            EXPECT_EQ(engine::Clock::timeScale(), 0);
        }
        screen->forfeit();
        run(10);
        EXPECT_EQ(engine::Clock::timeScale(), 1);
        EXPECT_EQ(music().volume(), GameAudioManager::getMusicVolume());
        EXPECT_FALSE(music().paused);
        EXPECT_FALSE(GameAudioManager::instance()->CurrentMusicTrackID().starts_with("kMUSHIdle"));
        EXPECT_FALSE(gestures::Gestures::filter);
        EXPECT_FALSE(InputHandler::instance()->customGuiDelegate);
        EXPECT_FALSE(InputHandler::instance()->locked);
        EXPECT_EQ(camera.getNearClip(), near);
        EXPECT_EQ(camera.getFarClip(), far);
        EXPECT_EQ(std::uint32_t(camera.vexoCam->mask), layers);
        EXPECT_TRUE(ScreenManager::instance()->getScreenByTypeName("HubScreen"));
    }
}

// One thumb keeps turning the view while the other one fires; a finger that has left the slider doesn't shoot.
TEST_F(Screens, TwoThumbsAtOnce) {
    openScreen("sh1", "pistol");
    run(60);
    const auto middleOf = [&](const char* path) {
        const auto clip = screen->getMovieClip()->find<movie::DisplayObject>(path);
        return engine::Vector2{clip->globalX() + clip->globalWidth() / 2, clip->globalY() + clip->globalHeight() / 2};
    };
    const engine::Vector2 fire = middleOf("c_bot/buttons/fireBtn");
    engine::Vector2 left = onScreen(0.2f, 0.6f);
    touch(0, SDL_FINGERDOWN, left);
    run(1);
    float lastTurn = player().lookDirection.y;
    const float zoom = player().getWeapon()->currentZoomLevel;
    const int rounds = player().getWeapon()->curAmmo;
    for (int i = 0; i < 16; i++) {
        touch(0, SDL_FINGERMOTION, left += {3, 0});
        if (i == 6) touch(1, SDL_FINGERDOWN, fire);
        if (i == 9) touch(1, SDL_FINGERUP, fire);
        run(1);
        if (i > 1) {
            EXPECT_GT(player().lookDirection.y, lastTurn) << "frame " << i;
        }
        lastTurn = player().lookDirection.y;
    }
    touch(0, SDL_FINGERUP, left);
    run(1);
    EXPECT_EQ(player().getWeapon()->curAmmo, rounds - 1);
    EXPECT_EQ(player().getWeapon()->currentZoomLevel, zoom) << "a shot is no pinch";
}

// On a slow machine a whole flick can lie between two pictures.
TEST_F(Screens, AThumbTurnsTheViewAsFarInSlowPictures) {
    openScreen("sh1", "pistol");
    run(60);
    const auto turn = [this](int movesInPicture, float way) {
        constexpr int kMoves = 12;
        const float before = player().lookDirection.y;
        engine::Vector2 thumb = onScreen(0.5f, 0.6f);
        touch(0, SDL_FINGERDOWN, thumb);
        for (int i = 1; i <= kMoves; i++) {
            touch(0, SDL_FINGERMOTION, thumb += {way / kMoves, 0});
            if (i == kMoves) touch(0, SDL_FINGERUP, thumb + engine::Vector2{0, 2}); // it rolls
            if (i % movesInPicture == 0) engine::App::runFrame(kFrame * movesInPicture);
        }
        run(10);
        return std::remainder(player().lookDirection.y - before, 360.0f);
    };
    const float usual = turn(1, 120);
    EXPECT_GT(usual, 5);
    for (const int moves : {4, 6, 12}) {
        EXPECT_NEAR(turn(moves, -120), -usual, usual / 10) << moves;
        EXPECT_NEAR(turn(moves, 120), usual, usual / 10) << moves;
    }
}

// It lies there while the other one turns the view; two that come together zoom.
TEST_F(Screens, ARestingThumbMakesNoPinch) {
    openScreen("sh1", "pistol");
    run(60);
    for (const bool rests : {true, false}) {
        const float before = player().lookDirection.y;
        engine::Vector2 right = onScreen(0.5f, 0.4f);
        touch(0, SDL_FINGERDOWN, onScreen(0.2f, 0.6f));
        run(rests ? 12 : 1);
        touch(1, SDL_FINGERDOWN, right);
        for (int i = 0; i < 12; i++) {
            touch(1, SDL_FINGERMOTION, right += {8, 0});
            run(1);
        }
        EXPECT_EQ(player().getWeapon()->currentZoomLevel == 1, rests);
        if (rests) {
            EXPECT_GT(player().lookDirection.y, before + 2);
        }
        touch(1, SDL_FINGERUP, right);
        touch(0, SDL_FINGERUP, onScreen(0.2f, 0.6f));
        run(2);
    }
}

// Nor does one that has held the phone since before the hunt.
TEST_F(Screens, AThumbMayRestFromTheStart) {
    touch(0, SDL_FINGERDOWN, onScreen(0.2f, 0.6f));
    run(2);
    openScreen("sh1", "pistol");
    run(60);
    engine::Vector2 right = onScreen(0.5f, 0.4f);
    touch(1, SDL_FINGERDOWN, right);
    for (int i = 0; i < 12; i++) {
        touch(1, SDL_FINGERMOTION, right += {8, 0});
        run(1);
        EXPECT_EQ(player().getWeapon()->currentZoomLevel, 1) << "frame " << i;
    }
    for (const int finger : {0, 1}) touch(finger, SDL_FINGERUP, right);
}

// Who misses the button while he looks around, or whose palm comes down, isn't handed the sight.
TEST_F(Screens, NorDoThoseThatComeWhileItTurnsTheView) {
    openScreen("sh1", "pistol");
    run(60);
    const float before = player().lookDirection.y;
    engine::Vector2 turning = onScreen(0.5f, 0.6f);
    touch(0, SDL_FINGERDOWN, turning);
    for (int i = 0; i < 36; i++) {
        touch(0, SDL_FINGERMOTION, turning -= {3, 0});
        if (i == 6) touch(1, SDL_FINGERDOWN, onScreen(0.9f, 0.3f));
        if (i == 12) touch(2, SDL_FINGERDOWN, onScreen(0.7f, 0.2f));
        run(1);
        EXPECT_EQ(player().getWeapon()->currentZoomLevel, 1) << "frame " << i;
    }
    EXPECT_LT(std::remainder(player().lookDirection.y - before, 360.0f), -5);
    for (const int finger : {0, 1, 2}) touch(finger, SDL_FINGERUP, turning);
}

TEST_F(Screens, EachPinchTurnsToItsOwnSide) {
    openScreen("sh1", "hunter");
    run(60);
    const float before = player().lookDirection.y;
    pinch(0.2f);
    const float left = player().lookDirection.y;
    EXPECT_LT(std::remainder(left - before, 360.0f), -1);
    pinch(0.8f);
    EXPECT_GT(std::remainder(player().lookDirection.y - left, 360.0f), 1);
}

TEST_F(Screens, ATapShootsWhileTheOtherThumbTurnsTheView) {
    engine::Preferences::set(ShooterScreen::kTapToShootKey, 1);
    openScreen("sh1", "pistol");
    run(60);
    engine::Vector2 turning = onScreen(0.1f, 0.9f);
    const engine::Vector2 tapping = onScreen(0.2f, 0.95f);
    const int rounds = player().getWeapon()->curAmmo;
    touch(0, SDL_FINGERDOWN, turning);
    for (int i = 0; i < 48; i++) {
        touch(0, SDL_FINGERMOTION, turning -= {0, 7});
        if (i % 12 == 11) touch(1, SDL_FINGERDOWN, tapping);
        if (i > 12 && i % 12 == 4) touch(1, SDL_FINGERUP, tapping);
        run(1);
        EXPECT_EQ(player().getWeapon()->currentZoomLevel, 1) << "frame " << i;
    }
    for (const int finger : {0, 1}) touch(finger, SDL_FINGERUP, turning);
    engine::Preferences::remove(ShooterScreen::kTapToShootKey);
    EXPECT_EQ(player().getWeapon()->curAmmo, rounds - 3);
}

// One pointer can't turn the view and press the button at once, so its clicks shoot unless the player has chosen.
TEST_F(Screens, AClickShootsAtFirstAndATapDoesNot) {
    struct Case {
        bool isMouse;
        std::optional<int> choice;
        int shots;
    };
    for (const Case& now : {Case{true, {}, 1}, Case{false, {}, 0}, Case{true, 0, 0}, Case{false, 1, 1}}) {
        SCOPED_TRACE(std::string(now.isMouse ? "mouse" : "finger") + (now.choice ? ", has chosen" : ""));
        const auto press = [&] {
            SDL_Event event{};
            event.button.button = SDL_BUTTON_LEFT;
            event.button.x = 10;
            event.button.y = 900;
            for (const bool isDown : {true, false}) {
                event.type = isDown ? SDL_MOUSEBUTTONDOWN : SDL_MOUSEBUTTONUP;
                if (now.isMouse)
                    gestures::Input::handle(event);
                else
                    touch(0, isDown ? SDL_FINGERDOWN : SDL_FINGERUP, onScreen(0.01f, 0.5f));
                run(2);
            }
        };
        if (now.choice) engine::Preferences::set(ShooterScreen::kTapToShootKey, *now.choice);
        press(); // whatever has led here
        openScreen("sh1", "pistol");
        run(60);
        const int rounds = player().getWeapon()->curAmmo;
        press();
        run(10);
        EXPECT_EQ(player().getWeapon()->curAmmo, rounds - now.shots);
        EXPECT_EQ(screen->tapsToShoot(), now.shots > 0);
        EXPECT_EQ(ConditionChecks::checkCondition(*ASObject::make(), "", "tapsToShoot", 1, ""), now.shots > 0)
            << "what the first lesson tells him";
        screen->forfeit();
        run(10);
        engine::Preferences::remove(ShooterScreen::kTapToShootKey);
    }
}

// All would hear a shot that nobody wanted.
TEST_F(Screens, AMouseFiresOrTurnsTheViewAndFindsTheSliderOnlyWhereItIsSeen) {
    const auto mouse = [](std::uint32_t type, engine::Vector2 at) {
        SDL_Event event{};
        event.type = type;
        if (type == SDL_MOUSEMOTION) {
            event.motion.x = int(at.x);
            event.motion.y = int(gestures::Input::screenSize().y - at.y);
        } else {
            event.button.button = SDL_BUTTON_LEFT;
            event.button.x = int(at.x);
            event.button.y = int(gestures::Input::screenSize().y - at.y);
        }
        gestures::Input::handle(event);
    };
    mouse(SDL_MOUSEBUTTONDOWN, onScreen(0.01f, 0.5f)); // whatever has led here
    mouse(SDL_MOUSEBUTTONUP, onScreen(0.01f, 0.5f));
    run(2);
    openScreen("sh6", "hunter"); // on a roof, where nobody disturbs him
    run(60);
    const auto slider = screen->getMovieClip()->find<movie::DisplayObject>("c_bot/sliderContainer/zoomSlider");
    ASSERT_TRUE(slider);
    const auto place = [&](float x, float y) { // of the slider's own
        const movie::Point at = slider->localToGlobal({x, y});
        return engine::Vector2{at.x, gestures::Input::screenSize().y - at.y};
    };
    const engine::Vector2 street = onScreen(0.2f, 0.5f);
    struct Case {
        const char* what;
        engine::Vector2 at;
        float way; // pixels to the left
        bool fires, turns, zooms;
    };
    for (const Case& now :
         {Case{"still", street, 0, true, false, false}, Case{"slips", street, 4, true, false, false},
          Case{"corrects", street, 8, false, true, false}, Case{"drags", street, 60, false, true, false},
          Case{"beside the slider", place(-40, 200), 0, true, false, false},
          Case{"on its knob", place(-12, 430), 0, false, false, false},
          Case{"on its line", place(42, 60), 0, false, false, true}}) {
        SCOPED_TRACE(now.what);
        run(90); // at rest again
        const int rounds = player().getWeapon()->curAmmo;
        const float before = player().lookDirection.y;
        mouse(SDL_MOUSEBUTTONDOWN, now.at);
        run(1);
        mouse(SDL_MOUSEMOTION, now.at - engine::Vector2{now.way, 0});
        run(1);
        const bool hasTurned = std::abs(std::remainder(player().lookDirection.y - before, 360.0f)) > 0.1f;
        mouse(SDL_MOUSEBUTTONUP, now.at - engine::Vector2{now.way, 0});
        run(3);
        EXPECT_EQ(player().getWeapon()->curAmmo < rounds, now.fires);
        EXPECT_EQ(hasTurned, now.turns);
        EXPECT_EQ(player().getWeapon()->currentZoomLevel > 1, now.zooms);
    }
}

// Without it the whole street would stand as near as what he aims at.
TEST_F(Screens, APauseTakesNoScopeFromTheEye) {
    openScreen("sh6", "marksman");
    run(30);
    for (const bool isScoped : {false, true}) {
        if (isScoped) player().goScoped(false);
        run(30);
        screen->pause();
        EXPECT_EQ(screen->getMovieClip()->visible() && isShown("c_mid/reticuleScope"), isScoped);
        screen->getFirstChild<ShooterPauseScreen>()->onBackPressed();
        run(30);
        EXPECT_TRUE(screen->getMovieClip()->visible());
    }
}

// Otherwise that tap, or its double, would be a shot into the air, and all would hear it.
TEST_F(Screens, TheTapThatEndsThePauseIsNoShot) {
    engine::Preferences::set(ShooterScreen::kTapToShootKey, 1);
    openScreen("sh1", "pistol");
    run(60);
    const int rounds = player().getWeapon()->curAmmo;
    const engine::Vector2 at = onScreen(0.2f, 0.5f);
    const auto tap = [&] {
        touch(0, SDL_FINGERDOWN, at);
        run(2);
        touch(0, SDL_FINGERUP, at);
    };
    screen->pause();
    run(30);
    touch(0, SDL_FINGERDOWN, at);
    run(2);
    screen->getFirstChild<ShooterPauseScreen>()->onBackPressed();
    touch(0, SDL_FINGERUP, at);
    run(2);
    tap();
    run(30);
    EXPECT_EQ(state(), State::Active);
    EXPECT_EQ(player().getWeapon()->curAmmo, rounds);
    tap();
    run(30);
    engine::Preferences::remove(ShooterScreen::kTapToShootKey);
    EXPECT_EQ(player().getWeapon()->curAmmo, rounds - 1);
}

// The lesson may end first, or the window.
TEST_F(Screens, ALessonHoldsTheMissionWhateverThePauseWindowDoes) {
    openScreen("sh1", "rifle");
    run(30);
    screen->pauseControlActive = true;
    for (const bool lessonEndsFirst : {false, true}) {
        screen->hold(true);
        const int rounds = player().getWeapon()->curAmmo;
        screen->doFire();
        EXPECT_EQ(player().getWeapon()->curAmmo, rounds) << "nothing could be hit";
        screen->pause();
        run(3);
        if (lessonEndsFirst) screen->hold(false);
        EXPECT_EQ(state(), State::Paused);
        screen->getFirstChild<ShooterPauseScreen>()->onBackPressed();
        EXPECT_TRUE(screen->getMovieClip()->visible());
        EXPECT_EQ(state(), lessonEndsFirst ? State::Active : State::Paused);
        screen->hold(false);
        EXPECT_EQ(state(), State::Active);
        run(30);
    }
}

TEST_F(Screens, WhoWasSwitchedOffHasABarAgain) {
    openScreen("sh1", "rifle");
    run(5);
    Target* const target = nearest();
    ASSERT_TRUE(target && target->healthBarBound);
    target->Disable();
    run(2);
    EXPECT_FALSE(target->healthBarBound);
    target->Enable();
    run(2);
    EXPECT_TRUE(target->healthBarBound);
}

TEST_F(Screens, AClosedPauseWindowCanOpenAgainAtOnce) {
    openScreen("sh1", "rifle");
    run(3);
    screen->pause();
    run(3);
    screen->getFirstChild<ShooterPauseScreen>()->onBackPressed();
    EXPECT_EQ(state(), State::Active);
    screen->pause();
    run(30);
    EXPECT_EQ(state(), State::Paused);
    EXPECT_TRUE(screen->getFirstChild<ShooterPauseScreen>());
    const MovieClipPtr& lesson = ScreenManager::instance()->tutScreen;
    EXPECT_FALSE(lesson->visible());
    screen->forfeit();
    run(5);
    EXPECT_TRUE(lesson->visible());
}

// Of twelve who come from one side, each had an arrow: a red heap.
TEST_F(Screens, ACrowdIsNoHeapOfArrows) {
    openScreen("sh6", "marksman");
    player().powerInvincible = true;
    player().goScoped(false);
    run(200);
    const auto arrows = screen->getMovieClip()->find<movie::MovieClip>("targetComponents/enemyIndicator");
    ASSERT_TRUE(arrows);
    std::vector<float> shown; // degrees
    for (int i = 0; i < arrows->childCount(); i++)
        if (const auto arrow = arrows->childAt(i); arrow->visible() && arrow->alpha > 0.3f)
            shown.push_back(arrow->rotation());
    EXPECT_FALSE(shown.empty());
    for (std::size_t i = 0; i < shown.size(); i++)
        for (std::size_t j = 0; j < i; j++) EXPECT_GT(std::abs(std::remainder(shown[i] - shown[j], 360.0f)), 10);
}
