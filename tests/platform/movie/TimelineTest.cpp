#include "tests/platform/movie/Fixture.h"

#include <cmath>

namespace movie {
namespace {

using TimelineTest = MovieTest;

TEST_F(TimelineTest, TheLastFrameStillCountsAsPlaying) {
    const auto notice = clip(R"({"frames": ["Grow 8>", "idle", "shrink 8"]})");
    EXPECT_EQ(notice->totalFrames(), 17);
    int stopped = 0;
    notice->add("stopped", [&] { ++stopped; });
    notice->gotoAndPlay("shrink");
    while (notice->currentFrame() < 17) frame();
    EXPECT_TRUE(notice->isPlaying());
    EXPECT_EQ(stopped, 0);
    frame();
    EXPECT_FALSE(notice->isPlaying());
    EXPECT_EQ(stopped, 1);
    frame();
    EXPECT_EQ(stopped, 1);
}

TEST_F(TimelineTest, EveryFrameEnteredIsSeen) {
    const auto moving = clip(R"({"frames": ["a 3>", "b 3"]})");
    std::vector<int> seen;
    for (int i = 0; i < 8; ++i) {
        frame();
        seen.push_back(moving->currentFrame());
    }
    EXPECT_EQ(seen, (std::vector{1, 2, 3, 4, 5, 6, 6, 6}));

    moving->gotoAndPlay("b"); // after the drawing: the next tick may not step past it
    frame();
    EXPECT_EQ(moving->currentFrame(), 4);
    frame();
    EXPECT_EQ(moving->currentFrame(), 5);
}

// On a slow machine a window opens in the same time. Where only one or two frames take long, it has just been made.
TEST_F(TimelineTest, ClipsKeepTimeWhereAllFramesAreLong) {
    const auto opening = clip(R"({"frames": 60})");
    std::vector<int> seen;
    for (const float seconds : {0.03f, 0.4f, 0.4f, 0.03f, 0.2f, 0.2f, 0.2f, 0.2f}) {
        frame(seconds);
        seen.push_back(opening->currentFrame());
    }
    EXPECT_EQ(seen, (std::vector{1, 2, 3, 4, 5, 6, 12, 18}));
}

TEST_F(TimelineTest, SectionsLoopRunOnStandOrEnd) {
    const struct {
        const char* frames;
        std::vector<int> seen;
        bool plays;
    } cases[] = {
        {R"(["a 2", "b 2"])", {1, 2, 2, 2}, false}, {R"(["a 2>", "b 2"])", {1, 2, 3, 4}, true},
        {R"(["a 2*", "b 2"])", {1, 2, 1, 2}, true}, {R"(["a 2=", "b 2"])", {1, 1, 1, 1}, false},
        {R"(["a 3 mark@2"])", {1, 2, 3, 3}, false}, {"3", {1, 2, 3, 3}, false},
    };
    for (const auto& expected : cases) {
        const auto played = clip(std::string(R"({"frames": )") + expected.frames + "}");
        std::vector<int> seen;
        for (int i = 0; i < 4; ++i) {
            frame();
            seen.push_back(played->currentFrame());
        }
        EXPECT_EQ(seen, expected.seen) << expected.frames;
        EXPECT_EQ(played->isPlaying(), expected.plays) << expected.frames;
    }
}

TEST_F(TimelineTest, LoopingCanBeSwitchedOff) {
    const auto looped = clip(R"({"frames": ["a 2*"]})");
    looped->looping = false;
    for (int i = 0; i < 5; ++i) frame();
    EXPECT_EQ(looped->currentFrame(), 2);
    EXPECT_FALSE(looped->isPlaying());
}

TEST_F(TimelineTest, PlayWakesNothingThatHasEnded) {
    const auto bar = clip(R"({"kids": [{"strip": "bar"}, {"clip": "still"}, {"clip": "moving", "frames": 5}]})");
    for (int i = 0; i < 8; ++i) frame();
    bar->find<MovieClip>("moving")->gotoAndStop(2);
    bar->playAll();
    EXPECT_FALSE(bar->find<MovieClip>("bar")->isPlaying());
    EXPECT_FALSE(bar->find<MovieClip>("still")->isPlaying());
    EXPECT_TRUE(bar->find<MovieClip>("moving")->isPlaying());
    bar->stopAll();
    EXPECT_FALSE(bar->find<MovieClip>("moving")->isPlaying());
}

TEST_F(TimelineTest, BackwardsToTheStartOfTheSection) {
    const auto door = clip(R"({"frames": ["shut", "open 4"]})");
    door->gotoAndStop(5);
    door->playBackwards();
    EXPECT_EQ(door->state(), MovieClip::State::Backward);
    for (int i = 0; i < 6; ++i) frame();
    EXPECT_EQ(door->currentFrame(), 2);
    EXPECT_FALSE(door->isPlaying());
}

TEST_F(TimelineTest, FrameNumbersComeFromArithmetic) {
    const auto bar = clip(R"({"strip": ""})");
    for (const auto& [number, frame] : std::initializer_list<std::pair<double, int>>{
             {0, 1}, {-3, 1}, {50.9, 50}, {250, 100}, {std::nan(""), 1}, {1e30, 100}}) {
        bar->gotoAndStop(number);
        EXPECT_EQ(bar->currentFrame(), frame) << number;
    }
}

TEST_F(TimelineTest, UnknownLabels) {
    const auto played = clip(R"({"frames": ["a 9"]})");
    frame();
    frame();
    played->gotoAndPlay("b");
    EXPECT_TRUE(played->isPlaying());
    played->gotoAndStop("b");
    EXPECT_FALSE(played->isPlaying());
    EXPECT_EQ(played->currentFrame(), 2);
}

TEST_F(TimelineTest, MarksCanRepeatANameThatPlayingMeets) {
    const auto clock = clip(R"({"frames": ["init", "pulse 20 init@20"]})");
    clock->gotoAndPlay("pulse");
    EXPECT_EQ(clock->currentLabel().text(), "pulse");
    for (int i = 0; i < 25; ++i) frame();
    EXPECT_EQ(clock->currentLabel().text(), "init");
    EXPECT_EQ(clock->frameOf("init"), 1);
}

TEST_F(TimelineTest, ScriptsRunWhenPlayingArrivesNotForGoTos) {
    const auto button = clip(R"({"frames": ["init", "alert 3*"]})");
    int runs = 0;
    const Listener script = [&] { ++runs; };
    EXPECT_TRUE(button->addFrameScript("alert", script));
    EXPECT_FALSE(button->addFrameScript("nothing", script));
    EXPECT_FALSE(button->addFrameScript(4, script));
    EXPECT_TRUE(button->addFrameScript(
        3, [&] { runs += 100; }, true)); // the last frame, counted from 0
    button->gotoAndPlay("alert");
    frame();
    EXPECT_EQ(runs, 0);
    for (int i = 0; i < 2; ++i) frame();
    EXPECT_EQ(runs, 100);
    for (int i = 0; i < 3; ++i) frame();
    EXPECT_EQ(runs, 101);
    button->removeFrameScript("alert", script);
    for (int i = 0; i < 6; ++i) frame();
    EXPECT_EQ(runs, 101);
}

struct Note : Action {
    void unserialiseProp(std::string_view name, const QuenCore::Value& value) override {
        text += std::string(name) + "=" + value.ToString();
    }
    void run(ActionMachine& machine) override {
        notes.push_back(text + (machine.movieClip->stage() ? "" : " off the stage"));
    }
    std::string text;
    static inline std::vector<std::string> notes;
};

TEST_F(TimelineTest, ActionsRunWheneverTheirFrameIsEntered) {
    Action::registerClass<Note>("Note");
    Note::notes.clear();
    const auto noisy =
        clip(R"({"frames": ["a", "b 2"], "actions": {"a": [["Note", {"x": 1}]], "b.": [["Note", {"y": 2}]]}})", false);
    EXPECT_TRUE(Note::notes.empty()); // its first frame waits for the stage
    stage->addChild(noisy);
    frame();
    EXPECT_EQ(Note::notes, (std::vector<std::string>{"x=1"}));
    noisy->gotoAndPlay("b");
    frame();
    frame();
    EXPECT_EQ(Note::notes.back(), "y=2");
    noisy->gotoAndStop("a");
    noisy->gotoAndStop("a"); // it stands there already
    EXPECT_EQ(Note::notes.size(), 3u);
    EXPECT_EQ(noisy->actionsAt(1).size(), 1u);
}

TEST_F(TimelineTest, AnEnterFrameEventSentByHandStepsAllBelow) {
    const auto outer = clip(R"({"frames": 5, "kids": [{"clip": "inner", "frames": 5}]})");
    Event event("enterFrame");
    outer->dispatch(event);
    EXPECT_EQ(outer->currentFrame(), 2);
    EXPECT_EQ(outer->find<MovieClip>("inner")->currentFrame(), 2);
}

TEST_F(TimelineTest, OnlyWhatIsOnTheStageTicks) {
    const auto shown = clip(R"({"frames": 9})"), loose = clip(R"({"frames": 9})", false);
    shown->setVisible(false);
    for (int i = 0; i < 3; ++i) frame();
    EXPECT_EQ(shown->currentFrame(), 3);
    EXPECT_EQ(loose->currentFrame(), 1);
}

TEST_F(TimelineTest, WhatHasComeToRestWakesAgain) {
    const auto screen = clip(R"({"kids": [{"clip": "row", "kids": [{"clip": "card", "frames": ["a", "b 9"]}]},
        {"clip": "away", "frames": ["a", "b 9"]}]})");
    const auto row = screen->find<MovieClip>("row"), card = row->find<MovieClip>("card"),
               away = screen->find<MovieClip>("away");
    const auto rest = [&] {
        for (int i = 0; i < 12; ++i) frame();
    };
    const auto wakes = [&](MovieClip& clip) {
        const int before = clip.currentFrame();
        frame();
        frame();
        return clip.currentFrame() > before;
    };
    rest();
    card->gotoAndPlay("b");
    EXPECT_TRUE(wakes(*card));

    rest();
    int heard = 0;
    const Listener listener = [&] { ++heard; };
    card->add("enterFrame", listener);
    frame();
    EXPECT_EQ(heard, 1);
    card->remove("enterFrame", listener);

    rest();
    row->addChild(clip(R"({"frames": 9})"));
    EXPECT_TRUE(wakes(static_cast<MovieClip&>(*row->childAt(1))));

    rest();
    away->detach();
    away->gotoAndPlay("b"); // while nobody sees it
    row->addChild(away);
    EXPECT_TRUE(wakes(*away));
}

TEST_F(TimelineTest, HandlersMayDestroyTheClipTheyStandIn) {
    auto screen = clip(R"({"kids": [{"clip": "a", "frames": 2, "on": "-b"}], "frames": ["a 2>", "b"]})");
    const std::weak_ptr<MovieClip> gone = screen;
    screen->child("a")->add("removedFromStage", [&] {
        stage->removeAllChildren();
        screen.reset();
    });
    for (int i = 0; i < 5; ++i) frame();
    EXPECT_TRUE(gone.expired());
}

} // namespace
} // namespace movie
