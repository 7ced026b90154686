#include "platform/engine/SceneObject.h"
#include "platform/gestures/InputTaker.h"
#include "platform/gestures/Recognizer.h"
#include "platform/gestures/ScreenKeyboard.h"

#include <SDL.h>
#include <gtest/gtest.h>

namespace gestures {
namespace {

class GesturesTest : public testing::Test {
protected:
    GesturesTest() {
        tap->onGesture.add([this](TapGesture& g) { note("tap", g); });
        drag->onGesture.add([this](DragGesture& g) {
            note("drag", g);
            movement = g.deltaMove;
        });
        pinch->onGesture.add([this](PinchGesture& g) {
            note("pinch", g);
            spread = g.delta;
        });
    }
    ~GesturesTest() override {
        for (const Finger& finger : std::vector(Gestures::fingers())) up(finger.position.x, finger.index);
        Gestures::filter = nullptr;
        object->destroyNow();
    }

    void note(const std::string& kind, const Gesture& gesture) {
        static const char* const states[] = {"", "started", "goes on", "failed", "ended"};
        told += kind + " " + states[int(gesture.state)] + " " + std::to_string(gesture.fingers.size()) + ", ";
    }
    void down(float x, int finger = 0) { Gestures::touch({finger, Touch::Phase::Down, {x * unit, 0}}); }
    void move(float x, int finger = 0) { Gestures::touch({finger, Touch::Phase::Move, {x * unit, 0}}); }
    void up(float x, int finger = 0) { Gestures::touch({finger, Touch::Phase::Up, {x * unit, 0}}); }
    void frame() { Gestures::tick(0.1f); }
    std::string take() { return std::exchange(told, ""); }

    const float unit = Gestures::centimetersToPixels(0.25f); // the tolerance of all recognizers
    engine::SceneObject* object = engine::SceneObject::create("Input");
    TapRecognizer* tap = object->add<TapRecognizer>();
    DragRecognizer* drag = object->add<DragRecognizer>();
    PinchRecognizer* pinch = object->add<PinchRecognizer>();
    std::string told;
    Point movement;
    float spread = 0;
    int events = 0;
};

TEST_F(GesturesTest, Tap) {
    down(0);
    for (int i = 0; i < 50; ++i) frame(); // a resting finger stays undecided
    move(0.5f);
    up(0.5f);
    EXPECT_EQ(take(), "tap started 1, tap ended 1, ");
    tap->maxDuration = 0.25f;
    down(0);
    for (int i = 0; i < 3; ++i) frame();
    up(0);
    EXPECT_EQ(take(), "tap started 1, tap failed 1, ");
    down(0);
    Gestures::touch({0, Touch::Phase::Cancel, {}});
    EXPECT_EQ(take(), "tap started 1, tap failed 1, ");
}

// The other one may be a thumb that rests on the glass, or a palm.
TEST_F(GesturesTest, TheNewestFingerTapsUnlessOthersMove) {
    down(0, 0);
    down(9, 1);
    up(9, 1);
    up(0, 0);
    EXPECT_EQ(take(), "tap started 1, tap failed 1, tap started 1, tap ended 1, ");
    down(0, 0);
    down(9, 1);
    move(2, 0);
    EXPECT_EQ(take(), "tap started 1, tap failed 1, tap started 1, tap failed 1, drag started 2, pinch started 2, ");
    down(18, 2);
    for (int i = 0; i < 3; ++i) up(float(i) * 9, i);
    EXPECT_EQ(take(), "pinch ended 2, drag ended 1, ");
    tap->isExclusive = false;
    tap->maxGestures = 2;
    tap->growPool(2);
    for (int i = 0; i < 3; ++i) down(float(i) * 9, i);
    for (int i = 0; i < 3; ++i) up(float(i) * 9, i);
    EXPECT_EQ(take(), "tap started 1, tap started 1, tap ended 1, tap ended 1, ");
}

// It may have drifted, or have moved the view before.
TEST_F(GesturesTest, AFingerThatLiesStillAgainLeavesTapsToTheOthers) {
    down(0, 0);
    move(3, 0);
    for (int i = 0; i < 4; ++i) frame();
    down(9, 1); // it has only paused
    up(9, 1);
    take();
    for (int i = 0; i < 20; ++i) {
        move(3 + 0.05f * float(i), 0);
        frame();
    }
    take();
    down(9, 1);
    move(9.5f, 1);
    frame();
    up(9.5f, 1);
    EXPECT_EQ(take(), "tap started 1, drag goes on 1, tap ended 1, ");
    down(9, 1);
    move(11, 1);
    frame();
    EXPECT_EQ(take(), "tap started 1, tap failed 1, pinch started 2, drag goes on 2, ");
}

TEST_F(GesturesTest, ADragIsToldEveryFrameAlsoWithoutMovement) {
    down(0);
    move(2);
    frame();
    EXPECT_EQ(take(), "tap started 1, tap failed 1, drag started 1, ");
    frame();
    EXPECT_EQ(take(), "drag goes on 1, ");
    EXPECT_EQ(movement, Point());
    move(3);
    move(5);
    frame();
    EXPECT_NEAR(movement.x, 3 * unit, 0.01f);
    take();
    down(9, 1); // joins
    frame();
    move(6, 0);
    move(11, 1);
    frame();
    EXPECT_NEAR(movement.x, 3 * unit, 0.01f);
    up(6, 0);
    frame();
    EXPECT_EQ(take(), "drag goes on 2, pinch started 2, drag goes on 2, pinch ended 2, drag goes on 1, ");
    up(11, 1);
    frame();
    EXPECT_EQ(take(), "drag ended 1, ");
}

TEST_F(GesturesTest, PinchTellsTheChangeOfTheDistance) {
    down(0, 0);
    down(10, 1);
    move(12, 1);
    frame();
    EXPECT_NEAR(spread, 2 * unit, 0.01f);
    move(-1, 0);
    frame();
    EXPECT_NEAR(spread, unit, 0.01f);
    frame();
    EXPECT_EQ(spread, 0);
}

TEST_F(GesturesTest, RefusedFingersAreUnknownUntilTheyLift) {
    Gestures::filter = [&](int, Point point) { return point.x > 0; };
    down(0);
    move(5);
    up(5);
    EXPECT_EQ(take(), "");
    down(5);
    up(5);
    EXPECT_EQ(take(), "tap started 1, tap ended 1, ");
}

struct Picky : DragRecognizer {
    bool canBegin(Gesture&, std::span<const Finger> touches) override { return touches[0].startPosition.x > 0; }
};

TEST_F(GesturesTest, ARecognizerMayRefuseWhereAFingerCameDown) {
    auto* picky = object->add<Picky>();
    picky->onGesture.add([this](DragGesture&) { ++events; });
    down(0);
    move(5);
    frame();
    up(5);
    EXPECT_EQ(events, 0);
    down(0, 1); // rests there
    down(1);
    move(5);
    EXPECT_EQ(events, 1);
}

struct ToolWindow : InputTaker {
    bool takes(const Touch&) override { return false; }
    bool takes(const SDL_Event&) override { return isTypedInto; }
    Point inGame(Point onScreen) const override { return onScreen; }
    bool isTypedInto = true;
};

TEST(Input, WhatIsTypedIntoAToolsWindowLeavesTheGamesFieldAlone) {
    const auto keyboard = ScreenKeyboard::open("Ada");
    const auto type = [] {
        SDL_Event letter{}, back{};
        letter.type = SDL_TEXTINPUT;
        letter.text.text[0] = '!';
        back.type = SDL_KEYDOWN;
        back.key.keysym.sym = SDLK_BACKSPACE;
        for (const SDL_Event& event : {back, letter, letter}) Input::handle(event);
    };
    ToolWindow window;
    InputTaker::first = &window;
    type();
    EXPECT_EQ(keyboard->text, "Ada");
    window.isTypedInto = false;
    type();
    EXPECT_EQ(keyboard->text, "Ad!!");
    InputTaker::first = nullptr;
}

} // namespace
} // namespace gestures
