// Stories as data tell them: who comes and goes, what a tap does, and that the game always goes on afterwards.
#include "client/Globals.h"
#include "content/ResourceManager.h"
#include "core/Json.h"
#include "defs/CommonDefs.h"
#include "platform/engine/Clock.h"
#include "platform/engine/Scene.h"
#include "platform/movie/StageHost.h"
#include "tests/platform/movie/Fixture.h"
#include "tutorials/TutorialLinks.h"
#include "tutorials/TutorialScreen.h"
#include "tutorials/model/TutorialManager.h"
#include "tutorials/narrative/NarrativePopupScreen.h"
#include "tutorials/narrative/StoryScreen.h"
#include "ui/ScreenManager.h"
#include "ui/UIUtil.h"

#include <gmock/gmock.h>

using namespace ZOL;
using testing::ElementsAre;
using testing::IsEmpty;

class Stories : public movie::MovieTest {
protected:
    Stories() {
        engine::SceneObject::create("UICam")->add<movie::StageHost>();
        auto* globals = engine::SceneObject::create("Game")->add<ClientCore::Globals>();
        screens = globals->createSingleton<ScreenManager>();
        screens->Init();
        screens->mainClip()->stage()->fit(1080, 1920);
        tutorials = globals->createSingleton<TutorialManager>();
        CommonDefs::setInstance(std::make_shared<CommonDefs>());
        TutorialLinks::doPause = [this](bool pause) { isPaused = pause; };
        files["F.swf"] =
            R"({"A": {"kids": [{"clip": "anim", "frames": ["wave 3", "exit 3"], "kids": [{"rect": "#fff", "at": [0, -400, 300, 400]}]}]},
                             "Page": {"frames": ["> 60 one@20 two@40"], "kids": [{"rect": "#fff", "at": [0, 0, 1080, 1920]}]}})";
        read(R"({"characters": {"ada": {"resourcePath": "F.swf:A"}, "bo": {"resourcePath": "F.swf:A"}}})");
    }
    ~Stories() override {
        screens->destroyAllScreens();
        TutorialLinks::doPause = nullptr;
        NarrativeDefs::reset();
        CommonDefs::setInstance(nullptr);
        engine::Scene::clear();
    }

    static std::shared_ptr<NarrativeDefs> read(const std::string& json) {
        const auto defs = std::make_shared<NarrativeDefs>();
        defs->init(*Json::decode(json).object());
        NarrativeDefs::setInstance(defs);
        return defs;
    }
    void tell(const std::string& states) {
        tutorials->create(Json::decode(R"({"story": {"states": [)" + states + "]}}").as<ObjectRef>());
        EXPECT_TRUE(tutorials->startTutorial("story", false));
        pass(2);
    }
    void pass(int frames) {
        for (int i = 0; i < frames; i++) {
            engine::Clock::beginFrame(1 / 30.0);
            screens->update();
            tutorials->update();
            screens->mainClip()->stage()->tick(1 / 30.0f);
            screens->mainClip()->stage()->paint();
        }
    }
    // Each time elsewhere: the clock stands still here, and twice on one place would be a double tap.
    void tapStage() {
        movie::Stage& seen = *screens->mainClip()->stage();
        place.y = place.y == 900 ? 1200 : 900;
        seen.touch({0, movie::Touch::Phase::Down, place});
        seen.touch({0, movie::Touch::Phase::Up, place});
        pass(1);
    }
    movie::Point place{500, 900};
    NarrativePopupScreen* popup() const { return screens->getFirstScreen<NarrativePopupScreen>(); }
    std::vector<std::string> people() const {
        std::vector<std::string> ids;
        for (const auto& character : popup()->characters) ids.push_back(character->id);
        return ids;
    }
    int state() const { return tutorials->runningTutorials.empty() ? -1 : tutorials->runningTutorials[0]->curState; }

    ScreenManager* screens;
    TutorialManager* tutorials;
    bool isPaused = false;
};

TEST_F(Stories, ATapCompletesTheLineAndTheNextOneGoesOn) {
    tell(R"({"n": "n_character", "characterId": "ada", "msg": "A long line that takes more than two frames."},
            {"n": "n_character", "characterId": "bo", "flipX": true, "msg": "Yes."})");
    EXPECT_TRUE(isPaused);
    tapStage();
    EXPECT_EQ(state(), 0);
    tapStage();
    EXPECT_EQ(state(), 1);
    EXPECT_THAT(people(), ElementsAre("ada", "bo"));
    tapStage();
    tapStage();
    EXPECT_FALSE(popup());
    EXPECT_FALSE(isPaused);
    EXPECT_THAT(tutorials->runningTutorials, IsEmpty());
}

TEST_F(Stories, WordsFollowTheScreensHeight) {
    tell(R"({"n": "n_character", "characterId": "ada", "msg": "Come closer."})");
    tapStage();
    const auto height = [this] { return popup()->getMovieClip()->child("content")->globalY(); };
    const float before = height();
    screens->mainClip()->stage()->fit(1080, 2340);
    EXPECT_GT(height(), before + 200);
    screens->mainClip()->stage()->fit(1080, 1920);
    EXPECT_NEAR(height(), before, 0.1);
    tapStage(); // the line was complete and still is
    EXPECT_FALSE(popup());
}

TEST_F(Stories, ABroadWindowKeepsAllOfThemTogether) {
    tell(R"({"n": "n_character", "characterId": "ada", "xOffset": 0.1, "time": 0},
            {"n": "n_character", "characterId": "bo", "flipX": true, "msg": "Come closer."})");
    const auto distances = [this] {
        const auto movie = popup()->getMovieClip();
        const float words = movie->child("content")->globalX();
        std::vector<float> found;
        for (const auto& character : popup()->characters)
            found.push_back(character->kestroContainer->globalX() - words);
        for (const char* button : {"skip_button", "next_button"})
            found.push_back(movie->child(button)->globalX() - words);
        return found;
    };
    const std::vector<float> onAPhone = distances();
    EXPECT_EQ(onAPhone.size(), 4);
    screens->mainClip()->stage()->fit(4000, 1920);
    EXPECT_THAT(distances(), testing::Pointwise(testing::FloatNear(0.1f), onAPhone));
}

TEST_F(Stories, EachStepKnowsWhenItIsOver) {
    const std::string last = R"(, {"n": "n_character", "characterId": "bo"})";
    const struct {
        const char* step;
        int atOnce, afterATap; // the state then
    } cases[] = {
        {R"({"n": "n_character", "characterId": "ada"})", 0, 1},
        {R"({"n": "n_character", "characterId": "ada", "time": 0})", 1, -1},
        {R"({"n": "n_character", "characterId": "nobody"})", 0, 1},
        {R"({"n": "n_character", "characterId": "ada", "tapDisabled": true, "listeners": [{"e": "go", "a": "next"}]})",
         0, 0},
        {R"({"n": "n_character", "characterId": "ada", "listeners": [{"e": "buttonClick", "a": "next"}]})", 0, 0},
        {R"({"n": "n_character", "characterId": "ada", "tapDisabled": true, "time": 0.00001})", 1, -1},
        {R"({"n": "n_set_background", "bgId": "none"})", 1, -1},
        {R"({"n": "n_show_message", "msg": "", "bubble": "zombie", "x": 0.6})", 0, 1},
    };
    for (const auto& [step, atOnce, afterATap] : cases) {
        SCOPED_TRACE(step);
        tell(step + last);
        pass(2);
        EXPECT_EQ(state(), atOnce);
        tapStage();
        EXPECT_EQ(state(), afterATap);
        tutorials->destroyTutorial("story");
        pass(1);
        EXPECT_FALSE(popup() || isPaused);
    }
}

TEST_F(Stories, OneStandsOnEachSpot) {
    tell(R"({"n": "n_character", "characterId": "ada", "time": 0}, {"n": "n_character", "characterId": "bo"})");
    EXPECT_THAT(people(), ElementsAre("bo"));
    const auto bo = popup()->getCharacter("bo");
    EXPECT_EQ(bo->kestroContainer->globalX(), 0);
    EXPECT_EQ(bo->kestroContainer->globalY(), 1920);
    bo->setScale(2);
    bo->setFlipX(true, false);
    EXPECT_EQ(bo->kestroContainer->scaleX(), -2);
    EXPECT_EQ(bo->kestroContainer->globalX(), 1080);
}

TEST_F(Stories, WhoSkipsOneOrLosesItIsNotHeldBack) {
    tell(R"({"n": "n_character", "characterId": "ada"}, {"n": "n_end"})");
    tutorials->destroyTutorial("story"); // it would have closed its popup later
    EXPECT_TRUE(popup());
    tapStage();
    EXPECT_FALSE(popup() || isPaused);
    tell(R"({"n": "n_character", "characterId": "ada"})");
    screens->destroyAllScreens();
    EXPECT_FALSE(isPaused);
}

TEST_F(Stories, TellOneAnother) {
    const auto tellBoth = [this](const std::string& launch) {
        tutorials->create(Json::decode(R"({"outer": {"states": [{"n": "n_character", "characterId": "ada", "time": 0},
            {"n": "n_launch_narrative", "id": "inner")" +
                                       launch + R"(}, {"n": "n_character", "characterId": "ada"}, {"n": "n_end"}]},
            "inner": {"states": [{"n": "n_character", "characterId": "bo"}, {"n": "n_character", "characterId": "bo"},
                                 {"n": "n_end"}]}})")
                              .as<ObjectRef>());
        EXPECT_TRUE(tutorials->startTutorial("outer", true));
        pass(2);
    };
    // It hands over for good.
    tellBoth(R"(, "active": true)");
    tapStage();
    EXPECT_TRUE(popup());
    EXPECT_EQ(tutorials->activeTutorialID(), "inner");
    tapStage();
    EXPECT_FALSE(popup() || isPaused);
    EXPECT_THAT(tutorials->runningTutorials, IsEmpty());

    // SKIP ends both.
    tellBoth("");
    const auto skip = popup()->getMovieClip()->child("skip_button");
    const movie::Rect box = skip->bounds(*screens->mainClip()->stage());
    for (const auto phase : {movie::Touch::Phase::Down, movie::Touch::Phase::Up})
        screens->mainClip()->stage()->touch({0, phase, {box.x + box.width / 2, box.y + box.height / 2}});
    pass(1);
    EXPECT_FALSE(popup() || isPaused);
    EXPECT_THAT(tutorials->runningTutorials, IsEmpty());
}

TEST_F(Stories, AComicRestsAtItsLabels) {
    const auto comic = UIUtil::createScreen<StoryScreen>("F.swf:Page", true, {.showSkip = false});
    screens->addScreenAtRoot(comic);
    const auto frame = [&] { return comic->getMovieClip()->currentFrame(); };
    tapStage(); // the picture is complete
    EXPECT_EQ(frame(), 20);
    pass(3);
    EXPECT_EQ(frame(), 20);
    tapStage();
    pass(25); // seen beyond the next rest: a tap doesn't go back
    EXPECT_GT(frame(), 40);
    tapStage();
    EXPECT_TRUE(comic->destroyed());
}

TEST_F(Stories, ComicsAreTutorials) {
    const auto defs =
        read(R"({"bumperDefs": {"plain": {"filename": "F.swf"}, "silent": {"filename": "F.swf", "showSkip": 0},
        "two": {"filename": "F.swf", "showSkip": 2, "soundEvent": "s", "startLogSection": 5}, "broken": {"filename": 3}, "none": 1}})");
    ASSERT_EQ(defs->bumperDefs.size(), 3u);
    EXPECT_TRUE(defs->bumperDefs[0].showSkip && !defs->bumperDefs[1].showSkip && defs->bumperDefs[2].showSkip);
    EXPECT_EQ(defs->bumperDefs[0].startLogSection, -1);
    EXPECT_ANY_THROW(read(R"({"bumperDefs": {"a": {"filename": "F.swf", "showSkip": true}}})"));

    NarrativeDefs::setInstance(defs);
    EXPECT_FALSE(tutorials->getTutorial("two")) << "there is no template";
    tutorials->create(Json::decode(R"({"base_bumper_tutorial": {"states": []}})").as<ObjectRef>());
    EXPECT_TRUE(tutorials->getTutorial("two")) << "it plays nothing";
    tutorials->create(
        Json::decode(R"({"base_bumper_tutorial": {"states": [{"enter": [{"n": "launchMovie"}, {"n": "none"}]}]}})")
            .as<ObjectRef>());
    const auto comic = tutorials->getTutorial("two");
    tutorials->getTutorial("plain"); // changes nothing in the other one
    ASSERT_TRUE(comic);
    const ObjectRef step = comic->states[0]->enterCommands[0]->createData;
    EXPECT_EQ(step->get("path").ToString(), "UI/F.swf:two");
    EXPECT_EQ(step->get("soundEvent").ToString(), "s");
    EXPECT_FALSE(tutorials->getTutorial("broken"));
}

// Something points at the same place already, and stays.
TEST_F(Stories, AStepThatHoldsAllPressesLetsThemGo) {
    ClientCore::Globals::instance()->createSingleton<ResourceManager>();
    TutorialScreen::create();
    screens->addScreenAtRoot(UIUtil::createScreen<StoryScreen>("F.swf:Page", true, {.showSkip = false}));
    const std::string focus = R"({"n": "focusOnUI", "target": "Page", "asset": "F.swf:A", )";
    tutorials->create(Json::decode(R"({"t": {"states": [{"enter": [)" + focus + R"("manual": true}, )" + focus +
                                   R"("exclusive": true}], "listeners": [{"e": "go", "a": "next"}]}, {}]}})")
                          .as<ObjectRef>());
    tutorials->startTutorial("t", true);
    EXPECT_TRUE(tutorials->focusedDisplayObj.lock());
    TutorialManager::sendInterest("go", nullptr);
    EXPECT_FALSE(tutorials->focusedDisplayObj.lock());
}
