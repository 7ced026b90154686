#include "tests/platform/movie/Fixture.h"

namespace movie {
namespace {

// A screen with a button of 100 x 100 at (100, 100), whose presses go to its collider.
constexpr const char* kScreen = R"({"kids": [
    {"rect": "#222", "at": [0, 0, 1080, 1920]},
    {"button": "ok", "at": [100, 100, 100, 100], "fill": "#fff"},
    {"clip": "other", "at": [300, 100, 100, 100], "hit": true}]})";

class TouchTest : public MovieTest {
protected:
    // Writes down what an object hears, in order.
    void hear(const std::shared_ptr<DisplayObject>& object, const std::string& as,
              std::initializer_list<const char*> types = {"mouseDown", "mouseMove", "mouseUp", "click", "mouseLeave"}) {
        for (const char* type : types) object->add(type, [this, as, type] { heard += as + ":" + type + " "; });
    }
    std::string take() { return std::exchange(heard, ""); }

    std::string heard;
};

TEST_F(TouchTest, PressReleaseAndClickBubbleFromTheCollider) {
    const auto screen = clip(kScreen);
    hear(screen->find("ok/collider"), "collider");
    hear(screen->child("ok"), "ok");
    hear(stage, "stage");
    tap(150, 150);
    EXPECT_EQ(take(), "collider:mouseDown ok:mouseDown stage:mouseDown collider:mouseUp ok:mouseUp stage:mouseUp "
                      "collider:click ok:click stage:click ");
    move(150, 150); // no finger is down: no event
    EXPECT_EQ(take(), "");
}

TEST_F(TouchTest, LeavingIsToldOnceTheFingerIsOutsideTheWholeClip) {
    const auto screen = clip(kScreen);
    const auto button = screen->child("ok");
    hear(button, "ok", {"mouseLeave", "mouseUp", "click"});
    hear(screen->child("other"), "other", {"click"});
    hear(screen, "screen", {"click"});
    down(150, 150);
    EXPECT_TRUE(button->isPressed());
    move(190, 190);
    EXPECT_EQ(take(), "");
    move(350, 150);
    EXPECT_EQ(take(), "ok:mouseLeave ");
    EXPECT_TRUE(button->isPressed());
    up(350, 150);
    EXPECT_EQ(take(), "screen:click "); // what both ends of the press have in common
    EXPECT_FALSE(button->isPressed());
}

TEST_F(TouchTest, AThumbMaySlipOffTheEdge) {
    const auto screen = clip(R"({"kids": [{"rect": "#222", "at": [0, 0, 1080, 1920]},
        {"button": "ok", "at": [100, 100, 100, 100], "fill": "#fff"},
        {"button": "next", "at": [205, 100, 100, 100], "fill": "#fff"}]})");
    const auto next = screen->child("next");
    hear(screen->child("ok"), "ok", {"mouseLeave", "mouseUp", "click"});
    hear(next, "next", {"mouseUp", "click"});
    const auto press = [this](Point to) {
        down(195, 150);
        move(to.x, to.y);
        up(to.x, to.y);
        return take();
    };
    for (const Point slipped : {Point{203, 150}, Point{213, 150}}) EXPECT_EQ(press(slipped), "ok:mouseUp ok:click ");
    EXPECT_EQ(press({225, 150}), "ok:mouseLeave next:mouseUp ");
    down(195, 150);
    next->setX(next->x() - 20); // it has come between
    up(195, 150);
    EXPECT_EQ(take(), "ok:mouseLeave next:mouseUp ");
}

TEST_F(TouchTest, WhatTakesNoPressesLetsThemThrough) {
    const auto screen = clip(kScreen);
    const auto cover = clip(R"([{"rect": "#000", "at": [0, 0, 400, 400]}])");
    const Point spot{150, 150};
    EXPECT_EQ(stage->objectUnder(spot), cover);
    cover->alpha = 0;
    EXPECT_EQ(stage->objectUnder(spot), cover);
    cover->mouseEnabled = false;
    EXPECT_EQ(stage->objectUnder(spot), screen->find("ok/collider"));
    screen->child<MovieClip>("ok")->mouseChildren = false;
    EXPECT_EQ(stage->objectUnder(spot), screen->child("ok"));
    screen->child("ok")->setVisible(false);
    EXPECT_EQ(stage->objectUnder(spot), screen);
    screen->culled = true;
    EXPECT_EQ(stage->objectUnder(spot), nullptr); // never the stage
    screen->culled = false;
    screen->setClipRect(Rect{0, 0, 100, 100});
    EXPECT_EQ(stage->objectUnder(spot), nullptr);
}

TEST_F(TouchTest, OnlyDrawnContentAndMarkedBoxesAreHit) {
    const auto empty = clip(R"({"at": [0, 0, 100, 100], "kids": [
        {"text": "t", "at": [0, 0, 100, 100], "say": "text"}, {"oval": "#fff", "at": [0, 0, 40, 40]}]})");
    EXPECT_EQ(stage->objectUnder({80, 80}), nullptr);
    EXPECT_EQ(stage->objectUnder({2, 2}), nullptr); // beside the oval
    EXPECT_EQ(stage->objectUnder({20, 20}), empty);
    empty->hitsWholeArea = true;
    EXPECT_EQ(stage->objectUnder({80, 80}), empty);

    const auto card = clip(R"({"kids": [{"rect": "#fff", "at": [200, 0, 300, 100]},
                                        {"clip": "collider", "at": [200, 0, 50, 50], "hit": true}]})");
    card->setHitArea(card->child("collider"));
    EXPECT_EQ(stage->objectUnder({220, 20}), card);
    EXPECT_EQ(stage->objectUnder({400, 20}), nullptr);
}

TEST_F(TouchTest, AScreenThatAButtonOpensDoesNotTakeTheSameTap) {
    auto screen = clip(kScreen);
    const auto button = screen->child("ok");
    EventDispatcher* clicked = nullptr;
    stage->add("click", [&](MouseEvent& e) {
        heard += "stage ";
        clicked = e.target;
    });
    stage->add(
        "click", [&] { heard += "capture "; }, true);
    button->add("mouseUp", [&] {
        screen->detach();
        screen.reset();
        const auto next = clip(R"([{"rect": "#fff", "at": [0, 0, 1080, 1920]}])");
        next->add("click", [&] { heard += "next "; });
        stage->add("click", [&] { heard += "new "; });
    });
    tap(150, 150);
    EXPECT_EQ(take(), "capture stage ");
    EXPECT_EQ(static_cast<DisplayObject*>(clicked)->name.text(), "collider");
    tap(150, 150);
    EXPECT_EQ(take(), "capture next stage new ");
}

TEST_F(TouchTest, ADraggedCardIsNotClickedAndFindsWhatLiesBelow) {
    const auto slot = clip(R"([{"rect": "#fff", "at": [0, 0, 200, 200]}])");
    const auto card = clip(R"([{"rect": "#fff", "at": [0, 0, 100, 100]}])");
    hear(stage, "stage", {"mouseUp", "click"});
    down(50, 50);
    card->mouseEnabled = false;
    move(60, 60);
    EXPECT_EQ(stage->objectUnder({60, 60}), slot);
    up(60, 60);
    EXPECT_EQ(take(), "stage:mouseUp ");
}

TEST_F(TouchTest, CancelledEventsEndAtOnce) {
    const auto screen = clip(kScreen);
    hear(stage, "stage");
    hear(screen->child("ok"), "ok");
    stage->add(
        "click", [&](Event& e) { e.cancel(); }, true);
    tap(150, 150);
    EXPECT_EQ(take(), "ok:mouseDown stage:mouseDown ok:mouseUp stage:mouseUp ");
}

TEST_F(TouchTest, HandlersMayRemoveEachOther) {
    const auto screen = clip(kScreen);
    const auto button = screen->child("ok");
    button->add("mouseDown", [&] {
        heard += "first ";
        button->removeAll("mouseDown"); // the others here still hear it,
        screen->removeAll("mouseDown"); // those further up do not
    });
    button->add("mouseDown", [&] { heard += "second "; });
    screen->add("mouseDown", [&] { heard += "screen "; });
    tap(150, 150);
    EXPECT_EQ(take(), "first second ");
}

TEST_F(TouchTest, FingersAreHeldApart) {
    const auto screen = clip(kScreen);
    hear(screen->child("ok"), "ok", {"mouseUp", "click"});
    hear(screen->child("other"), "other", {"mouseUp", "click"});
    down(150, 150, 1);
    down(350, 150, 2);
    up(350, 150, 2);
    EXPECT_EQ(take(), "other:mouseUp other:click ");
    up(150, 150, 1);
    EXPECT_EQ(take(), "ok:mouseUp ok:click ");
}

TEST_F(TouchTest, ACancelledPressLeavesOnlyTheStageListening) {
    const auto screen = clip(kScreen);
    hear(screen->child("ok"), "ok");
    hear(screen, "screen", {"mouseLeave", "mouseUp"});
    down(150, 150);
    take();
    down(350, 150, 1); // the other hand's
    const auto ok = screen->child("ok"), other = screen->child("other");
    stage->cancelPress(0);
    EXPECT_EQ(take(), "ok:mouseLeave screen:mouseLeave ");
    EXPECT_FALSE(ok->isPressed());
    EXPECT_TRUE(other->isPressed());
    hear(stage, "stage", {"mouseMove", "mouseUp", "click"});
    move(160, 160);
    up(160, 160);
    EXPECT_EQ(take(), "stage:mouseMove stage:mouseUp ");
    up(350, 150, 1);
    EXPECT_EQ(take(), "screen:mouseUp stage:mouseUp stage:click ");
}

TEST_F(TouchTest, EditableFieldsTakeTheFocus) {
    const auto form = clip(R"([{"rect": "#222", "at": [0, 0, 500, 500]},
                               {"text": "name", "at": [0, 0, 200, 50], "edit": true, "max": 5},
                               {"text": "label", "at": [0, 100, 200, 50], "say": "Name"}])");
    const auto field = form->child<TextField>("name");
    hear(stage, "stage", {"focusIn", "focusOut"});
    tap(10, 10);
    EXPECT_EQ(stage->focus(), field);
    EXPECT_EQ(take(), "stage:focusIn ");
    tap(10, 110);
    EXPECT_EQ(stage->focus(), nullptr);
    EXPECT_EQ(take(), "stage:focusOut ");
    FocusEvent byHand("focusIn");
    field->dispatch(byHand);
    EXPECT_EQ(stage->focus(), field);
    field->add("change", [&] {
        heard += "change ";
        field->setText(field->text().substr(0, 2));
    });
    take();
    field->setText("Mara");
    EXPECT_EQ(field->text(), "Ma");
    stage->setFocus(nullptr);
    field->setText("Raven");
    EXPECT_EQ(take(), "change stage:focusOut ");
}

// Else a press on its icon would do nothing, and what is typed then would be lost.
TEST_F(TouchTest, TheFrameOfAFieldBelongsToIt) {
    const auto form = clip(R"({"kids": [{"rect": "#222", "at": [0, 0, 500, 500]},
        {"clip": "input", "at": [0, 0, 300, 50], "hit": true, "kids": [
            {"clip": "icon", "at": [0, 0, 50, 50], "kids": [{"rect": "#fff", "at": [10, 10, 30, 30]}]},
            {"text": "name", "at": [50, 10, 200, 30], "edit": true},
            {"button": "clear", "at": [250, 0, 50, 50], "fill": "#fff"}]}]})");
    const auto field = form->find<TextField>("input/name");
    for (const Point own : {Point{25, 25}, Point{2, 2}, Point{100, 5}, Point{100, 25}}) {
        tap(own.x, own.y);
        EXPECT_EQ(stage->focus(), field);
        tap(100, 100);
        EXPECT_EQ(stage->focus(), nullptr);
    }
    tap(275, 25); // a button is no part of it
    EXPECT_EQ(stage->focus(), nullptr);
}

TEST_F(TouchTest, EventsCanBeMadeByNameAndSentAgain) {
    const auto screen = clip(kScreen);
    const auto button = screen->child("ok");
    const auto own = std::make_shared<EventDispatcher>();
    own->add("click", [&](Event& e) { heard += e.target == own.get() ? "own " : "? "; });
    button->add("click", [&](Event& e) { own->dispatch(e); });
    screen->add("click", [&](Event& e) { heard += e.target == button.get() ? "button " : "? "; });
    const std::unique_ptr<Event> event = makeEvent("MouseEvent", "click");
    EXPECT_NE(dynamic_cast<MouseEvent*>(event.get()), nullptr);
    button->dispatch(*event);
    EXPECT_EQ(take(), "own button ");
    EXPECT_NE(dynamic_cast<SoundEvent*>(makeEvent("SoundEvent", "x").get()), nullptr);

    for (const char* name : {"ok", "other"}) screen->child(name)->add("wave", [this, name] { heard += name; });
    screen->add("wave", [&] { heard += "screen"; });
    Event wave("wave");
    screen->broadcast(wave);
    EXPECT_EQ(take(), "okotherscreen");
}

TEST_F(TouchTest, TheCameraIsKeptOutUnlessAnAncestorLetsItThrough) {
    const auto screen = clip(kScreen);
    EXPECT_TRUE(screen->find("ok/collider")->takesCamera());
    screen->blocksCamera = false;
    EXPECT_FALSE(screen->find("ok/collider")->takesCamera());
}

// A list as the game's scroll areas are built: it moves with the finger, and its rows are buttons.
TEST_F(TouchTest, AListCanKeepADragFromPressingItsRows) {
    const auto list = clip(R"({"kids": [{"scroll": "list", "at": [0, 0, 300, 200], "kids": [
        {"button": "row", "at": [0, 0, 300, 90], "fill": "#fff"}]}]})");
    const auto area = list->child<MovieClip>("list"), contents = area->child<MovieClip>("contents");
    const auto row = contents->child<MovieClip>("row");
    row->child<Sprite>("collider")->buttonMode = true;
    hear(row, "row", {"mouseUp", "mouseLeave"});
    Point start;
    bool dragging = false;
    area->add("mouseDown", [&](MouseEvent& e) {
        start = {e.x, e.y};
        dragging = true;
    });
    stage->add("mouseMove", [&](MouseEvent& e) {
        if (dragging) contents->setY(e.y - start.y);
    });
    area->add(
        "mouseUp",
        [&](MouseEvent& e) {
            if (std::abs(e.y - start.y) <= 8) return;
            for (DisplayObject* o = static_cast<DisplayObject*>(e.target); o != area.get(); o = o->parent()) {
                const auto* sprite = dynamic_cast<Sprite*>(o);
                if (!sprite || !sprite->buttonMode) continue;
                MouseEvent leave("mouseLeave", false);
                o->parent()->dispatch(leave);
                o->parent()->removeAll("mouseUp"); // as buttons do
            }
        },
        true);
    down(50, 50);
    move(50, 70);
    up(50, 70);
    EXPECT_EQ(contents->y(), 20);
    EXPECT_EQ(take(), "row:mouseLeave ");
}

} // namespace
} // namespace movie
