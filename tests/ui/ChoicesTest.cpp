// Sliders, pickers, drop-downs, lists of tools, and what can be dragged.
#include "platform/engine/Preferences.h"
#include "tests/platform/movie/Fixture.h"
#include "ui/widgets/DragObject.h"
#include "ui/widgets/DropDown.h"
#include "ui/widgets/GUILayoutx.h"
#include "ui/widgets/OptionSelection.h"
#include "ui/widgets/Slider.h"

#include <gmock/gmock.h>

using namespace ZOL;
using testing::ElementsAre;

namespace {

using Clip = std::shared_ptr<movie::MovieClip>;

class ChoicesTest : public movie::MovieTest {};

TEST_F(ChoicesTest, SliderMapsItsTravelToValues) {
    const Clip face = clip(R"({"at": [0, 0, 220, 20], "kids": [{"clip": "slider", "at": [0, 0, 40, 20]}]})");
    std::vector<float> values;
    int released = 0;
    Slider slider(
        face, [&](float value) { values.push_back(value); }, [&] { released++; }, Slider::Direction::HORIZONTAL, 1, 0);
    slider.setValue(1);
    EXPECT_EQ(face->child("slider")->x(), 0);
    slider.updateSliderPos({50, 0});
    slider.updateSliderPos({50.5f, 0}); // too little to tell
    slider.updateSliderPos({900, 0});
    EXPECT_THAT(values, ElementsAre(0.75f, 0));
    EXPECT_EQ(face->child("slider")->x(), 200);
    slider.onRelease();
    slider.onPress();
    slider.onRelease();
    EXPECT_EQ(released, 1);
}

TEST_F(ChoicesTest, PickerWrapsAndRemembers) {
    const Clip face =
        clip(R"({"kids": [{"text": "current_option"}, {"button": "back_button", "at": [0, 0, 50, 50], "fill": "#fff"},
        {"button": "forward_button", "at": [100, 0, 50, 50], "fill": "#fff"}, {"button": "submit", "at": [200, 0, 50, 50], "fill": "#fff"}]})");
    engine::Preferences::remove("testPicker");
    std::string taken;
    const auto pick = [&](const std::string& option) { taken = option; };
    {
        OptionSelection picker("ok", face, {"a", "b", "c"}, pick, {}, "testPicker");
        tap(25, 25);
        EXPECT_EQ(picker.getCurrentOption(), "c");
        tap(225, 25);
        EXPECT_EQ(taken, "c");
        tap(125, 25);
        tap(125, 25);
        EXPECT_EQ(face->child<movie::TextField>("current_option")->text(), "b");
        EXPECT_FALSE(picker.setCurrentIdx(3));
    }
    EXPECT_EQ(OptionSelection("ok", face, {"a", "b", "c"}, pick, {}, "testPicker").getCurrentOption(), "b");
    EXPECT_EQ(OptionSelection("ok", face, {"x", "y"}, pick, {}, "testPicker").getCurrentIdx(), 0);
    engine::Preferences::remove("testPicker");
}

struct Names : DropDown::InterfaceDataServer {
    int DropDownDataServerGetSelected(const std::string&) override { return selected; }
    int DropDownDataServerGetOptionCount(const std::string&) override { return 3; }
    std::string DropDownDataServerGetOptionString(const std::string&, int index) override {
        return "option " + std::to_string(index);
    }
    void DropDownDataServerOnSelect(const std::string&, int index) override { selected = index; }
    int selected = 1;
};

TEST_F(ChoicesTest, DropDownListsItsChoices) {
    const Clip face = clip(R"({"kids": [{"button": "button", "at": [0, 0, 100, 50], "fill": "#fff"},
        {"button": "item", "at": [500, 0, 100, 40], "fill": "#fff"},
        {"scroll": "area", "at": [0, 100, 100, 200]}]})");
    Names names;
    DropDown list(face, &names);
    const auto label = face->find<movie::TextField>("button/content/txt");
    EXPECT_EQ(label->text(), "option 1");
    tap(50, 25);
    EXPECT_EQ(face->find<movie::MovieClip>("area/contents")->childCount(), 3);
    tap(50, 100 + 2 * 40 + 20);
    EXPECT_EQ(names.selected, 2);
    EXPECT_EQ(label->text(), "option 2");
}

struct Slot : DragTarget {
    using DragTarget::DragTarget;
    void dropObject(movie::EventDispatcher&) override { taken++; }
    void OnVisualStateChange(VisualState state) override { states.push_back(state); }
    int taken = 0;
    std::vector<VisualState> states;
};

TEST_F(ChoicesTest, DragsLandOnTargetsOfTheirGroup) {
    const Clip root = clip(R"({"kids": [{"clip": "slot", "at": [200, 0, 100, 100], "hit": true},
        {"clip": "holder", "at": [0, 10], "kids": [{"clip": "card", "at": [0, 0, 100, 100], "hit": true}]}]})");
    const Clip card = root->find<movie::MovieClip>("holder/card");
    const auto slot = std::make_shared<Slot>(root->child<movie::MovieClip>("slot"), "cards");
    const auto object = std::make_shared<DragObject>(root, card);
    object->init();

    down(50, 50);
    EXPECT_EQ(card->parent(), root.get());
    EXPECT_EQ(card->y(), 10); // where it was
    move(150, 50);
    EXPECT_EQ(card->x(), 100);
    EXPECT_EQ(object->getTarget(), nullptr);
    down(250, 50, 1); // another finger
    move(250, 90, 1);
    up(250, 90, 1);
    EXPECT_EQ(card->x(), 100);
    up(150, 50); // nobody takes it
    EXPECT_EQ(card->parent()->name.text(), "holder");
    EXPECT_EQ(card->x(), 0);

    for (const auto& [group, taken] : {std::pair{"gear", 0}, {"cards", 1}}) {
        object->Group = group;
        down(50, 50);
        move(250, 50);
        EXPECT_EQ(object->getTarget() != nullptr, taken == 1);
        up(250, 50);
        EXPECT_EQ(slot->taken, taken);
    }
    EXPECT_EQ(card->parent(), root.get());
    EXPECT_THAT(slot->states, ElementsAre(DragTarget::VisualState::HOVER, DragTarget::VisualState::NORMAL));
}

// ---- tools

struct Pass : GuiPass {
    const GuiStyle& style(std::string_view) const override { return plain; }
    engine::Rect reserve(const GuiContent&, const GuiStyle&) override { return {0, 10.0f * float(rows++), 100, 10}; }
    void draw(const engine::Rect&, const GuiContent& content, const GuiStyle&, bool, bool on) override {
        drawn += content.text + (on ? "*" : "");
    }
    Pass(Event event, float y, int clicks) {
        this->event = event;
        pointer = {50, y};
        clickCount = clicks;
    }
    GuiStyle plain;
    int rows = 0;
    std::string drawn;
};

TEST(GUILayoutx, PressesSelectAndDoubleClicksTell) {
    const std::vector<std::string> texts{"a", "b", "c"};
    const std::vector<GuiContent> contents{{"a"}, {"b"}, {"c"}};
    int opened = -1;
    const auto open = [&](int index) { opened = index; };
    using Event = GuiPass::Event;
    const auto send = [&](const auto& list, Event event, int clicks) {
        Pass pass(event, 15, clicks);
        opened = -1;
        return GUILayoutx::SelectionList(pass, 2, std::span(list), open);
    };
    EXPECT_EQ(send(contents, Event::PointerDown, 1), 1);
    EXPECT_EQ(send(contents, Event::PointerDown, 2), 2);
    EXPECT_EQ(opened, 1);
    EXPECT_EQ(send(texts, Event::PointerDown, 2), 1);
    EXPECT_EQ(opened, -1);
    EXPECT_EQ(send(texts, Event::PointerUp, 2), 2);
    EXPECT_EQ(opened, 1);
    Pass paint(Event::Repaint, 0, 0);
    EXPECT_EQ(GUILayoutx::SelectionList(paint, 2, std::span(texts)), 2);
    EXPECT_EQ(paint.drawn, "abc*");
}

} // namespace
