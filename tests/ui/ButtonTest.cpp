#include "ui/Button.h"
#include "tests/platform/movie/Fixture.h"
#include "ui/PlaySoundEventOP.h"
#include "ui/UIUtil.h"

using namespace ZOL;
using movie::MovieClip;
using movie::TextField;

namespace {

class ButtonTest : public movie::MovieTest {};

} // namespace

TEST_F(ButtonTest, IconAndAmountStandInOneRow) {
    const auto face = clip(R"({"kids": [{"clip": "content", "frames": ["active", "selected", "disabled"], "kids": [
        {"clip": "icn", "mid": true, "at": [0, 0, 40, 40], "frames": ["sh", "cs", "ca"]},
        {"text": "txt_amount", "at": [0, 0, 200, 40]}]}]})");
    const auto content = face->child<MovieClip>("content");
    const auto field = content->child<TextField>("txt_amount");
    Button button(face);
    button.setTextAmount("250");
    button.setCurrency(Button::Currency::CA);
    for (const bool enabled : {true, false, true}) { // a new status builds the row anew
        button.setEnabled(enabled);
        ASSERT_EQ(field->childCount(), 2);
        EXPECT_FALSE(content->child("icn")->visible());
        EXPECT_EQ(std::dynamic_pointer_cast<MovieClip>(field->childAt(0))->currentLabel().text(), "ca");
        EXPECT_EQ(std::dynamic_pointer_cast<TextField>(field->childAt(1))->text(), "250");
    }
}

TEST_F(ButtonTest, IsFoundByItsClip) {
    const auto face = clip(R"({"kids": [{"clip": "collider", "at": [0, 0, 100, 100], "hit": true}]})");
    Button button(face);
    UIUtil::setButtonDisabledExpensive(face, true);
    EXPECT_FALSE(button.enabled());
}

// As the store's bars do: each time where the last but one has been.
TEST_F(ButtonTest, APressMayMakeItAnewAnyNumberOfTimes) {
    const auto face = clip(R"({"kids": [{"clip": "collider", "at": [0, 0, 100, 100], "hit": true}]})");
    std::optional<Button> places[2];
    int made = 0;
    const std::function<void()> renew = [&] {
        places[made++ % 2].emplace(face, [&](bool) { renew(); });
        places[made % 2].reset();
    };
    renew();
    for (int i = 0; i < 25; i++) tap(50, 50);
    EXPECT_EQ(made, 26);
}

TEST_F(ButtonTest, ASwitchTurnsWhereverItIsPressed) {
    const auto face = clip(R"({"data": {"isSwitch": "yes"}, "kids": [
        {"clip": "l_btn", "kids": [{"clip": "collider", "at": [0, 0, 50, 50], "hit": true}]},
        {"clip": "r_btn", "kids": [{"clip": "collider", "at": [50, 0, 50, 50], "hit": true}]}]})");
    using State = ButtonToggle::State;
    std::vector<State> states;
    ButtonToggle toggle(face, State::TOGGLE_LEFT, [&](State state) { states.push_back(state); });
    frame();
    for (const float x : {25, 25, 75}) tap(x, 25);
    EXPECT_EQ(states, (std::vector{State::TOGGLE_RIGHT, State::TOGGLE_LEFT, State::TOGGLE_RIGHT}));
}

TEST_F(ButtonTest, MoviesSoundsReachTheStage) {
    const auto face = clip(R"({"kids": []})");
    std::string heard;
    stage->add("PLAY_SOUND", [&](movie::SoundEvent& event) { heard = event.defName; });
    PlaySoundEventOP sound;
    sound.unserialiseProp("defName", QuenCore::Value("kUIClick"));
    movie::ActionMachine machine(face.get());
    sound.run(machine);
    EXPECT_EQ(heard, "kUIClick");
}
