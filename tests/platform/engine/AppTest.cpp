#include "platform/engine/App.h"
#include "platform/engine/Clock.h"
#include "platform/engine/MainThread.h"
#include "tests/platform/engine/SceneFixture.h"

#include "core/Errors.h"

#include <SDL_events.h>

#include <thread>

using namespace engine;
using testing::ElementsAre;

namespace {

class AppTest : public EmptyScene {
protected:
    ~AppTest() override { Clock::setTimeScale(1); }
};

class Ticker : public Component {
public:
    int fixed = 0;
    void onFixedStep() override { fixed++; }
    void onFrame() override { told.push_back("frame"); }
    void onLateFrame() override { told.push_back("late"); }
    void onStarted() override { told.push_back("started"); }
    void onPause(bool paused) override { told.push_back(paused ? "paused" : "resumed"); }
    void onFocus(bool focused) override { told.push_back(focused ? "focused" : "unfocused"); }
    void onQuit() override { told.push_back("quit"); }
    void onDestroyed() override { told.push_back("destroyed"); }
    bool onMessage(std::string_view method, const std::string& text) override {
        if (method != "onReceive") return false;
        told.push_back("received " + text);
        return true;
    }
};

// Steps stay for good: they are added once and only write while they are asked to.
bool writesSteps = false;
void addSteps() {
    static const bool once = [] {
        const auto write = [](const char* name) {
            return [name] {
                if (writesSteps) told.push_back(name);
            };
        };
        App::add(App::Step::Input, write("INPUT"));
        App::add(App::Step::Movies, write("MOVIES"));
        App::add(App::Step::Tools, write("TOOLS"));
        return true;
    }();
    (void)once;
}

TEST_F(AppTest, AFrameHasThisOrder) {
    addSteps();
    writesSteps = true;
    SceneObject* object = SceneObject::create("a");
    object->add<Ticker>();
    App::atEndOfFrame([] {
        told.push_back("end of frame");
        App::atEndOfFrame([] { told.push_back("not in this frame"); });
    });
    callOnMainThread([] { told.push_back("call"); });
    App::runFrame(0);
    writesSteps = false;
    EXPECT_THAT(takeTold(),
                ElementsAre("call", "INPUT", "started", "MOVIES", "frame", "late", "TOOLS", "end of frame"));
}

TEST_F(AppTest, OtherThreadsAreHeardInOrder) {
    SceneObject::create("singletons")->add<Ticker>();
    std::thread([] {
        postMessage("singletons", "onReceive", "1");
        callOnMainThread([] { throw QuenCore::Error("lost"); });
        postMessage("nobody", "onReceive", "lost");
        postMessage("singletons", "unknown", "lost");
        callOnMainThread([] { postMessage("singletons", "onReceive", "next frame"); });
        postMessage("singletons", "onReceive", "2");
    }).join();
    EXPECT_THAT(takeTold(), ElementsAre());
    deliverToMainThread();
    EXPECT_THAT(takeTold(), ElementsAre("received 1", "received 2"));
    deliverToMainThread();
    EXPECT_THAT(takeTold(), ElementsAre("received next frame"));
}

TEST_F(AppTest, AReloadAskedForBetweenFramesComesBeforeTheNextTick) {
    SceneObject::create("old")->add<Ticker>();
    App::runFrame(0);
    takeTold();
    callOnMainThread([] { Scene::reload(); });
    App::runFrame(0);
    EXPECT_THAT(takeTold(), testing::Contains("destroyed"));
    EXPECT_TRUE(Scene::roots().empty());
}

TEST_F(AppTest, TimeIsCutScaledAndMayStandStill) {
    auto* ticker = SceneObject::create("a")->add<Ticker>();
    App::runFrame(0);
    ticker->fixed = 0;
    const float before = Clock::gameTime();
    App::runFrame(0.1);
    EXPECT_FLOAT_EQ(Clock::frameTime(), 0.1f);
    EXPECT_EQ(ticker->fixed, 5);

    Clock::setTimeScale(2);
    EXPECT_FLOAT_EQ(Clock::frameTime(), 0.1f) << "acts from the next frame on";
    App::runFrame(60);
    EXPECT_FLOAT_EQ(Clock::frameTime(), 0.666f);
    EXPECT_FLOAT_EQ(Clock::unscaledFrameTime(), 60);
    EXPECT_NEAR(ticker->fixed, 5 + 33, 1);
    EXPECT_NEAR(Clock::gameTime() - before, 0.766f, 1e-4f);

    for (const float still : {0.0f, -3.0f, std::numeric_limits<float>::quiet_NaN()}) {
        Clock::setTimeScale(still);
        takeTold();
        const int fixed = ticker->fixed;
        App::runFrame(0.1);
        EXPECT_EQ(Clock::frameTime(), 0);
        EXPECT_EQ(ticker->fixed, fixed);
        EXPECT_THAT(takeTold(), testing::IsSupersetOf({"frame", "late"})) << "the loop goes on";
    }
}

TEST_F(AppTest, LongFramesGoAsFarAsSeveralUsualOnes) {
    const auto wayLeft = [](int frames, double seconds) {
        float left = 1;
        for (int i = 0; i < frames; i++) {
            App::runFrame(seconds);
            left *= 1 - Clock::shareNow(0.2f);
        }
        return left;
    };
    const float usual = wayLeft(12, 1 / 30.0);
    EXPECT_NEAR(usual, std::pow(0.8f, 12), 1e-4f);
    EXPECT_NEAR(wayLeft(2, 0.2), 0.8f * 0.8f, 1e-4f) << "a screen has been made";
    EXPECT_NEAR(wayLeft(2, 0.2), usual, 1e-4f);
}

TEST_F(AppTest, TheSystemTellsOfBackgroundFocusMemoryAndEnd) {
    SceneObject::create("a")->add<Ticker>();
    App::runFrame(0);
    takeTold();
    const auto key = App::onLowMemory.add([main = std::this_thread::get_id()] {
        EXPECT_EQ(std::this_thread::get_id(), main);
        told.push_back("low memory");
    });
    std::thread system;
    App::atEndOfFrame([&] {
        for (const Uint32 type : {SDL_APP_LOWMEMORY, SDL_APP_WILLENTERBACKGROUND}) {
            SDL_Event event{.type = type};
            SDL_PushEvent(&event);
        }
        EXPECT_TRUE(App::isInBackground()) << "told at once: the program may be stopped now";
        system = std::thread([] {
            std::this_thread::sleep_for(std::chrono::seconds(1));
            for (const Uint32 type : {SDL_APP_LOWMEMORY, SDL_APP_DIDENTERFOREGROUND}) {
                SDL_Event event{.type = type};
                SDL_PushEvent(&event);
            }
        });
        App::atEndOfFrame([&] {
            EXPECT_LT(Clock::unscaledFrameTime(), 0.9f) << "the time away doesn't count";
            App::quit();
        });
    });
    App::run();
    system.join();
    App::onLowMemory.remove(key);
    std::erase_if(told, [](const std::string& line) { return line == "frame" || line == "late"; });
    EXPECT_THAT(takeTold(), ElementsAre("low memory", "paused", "resumed", "low memory", "quit", "destroyed"));
}

} // namespace
