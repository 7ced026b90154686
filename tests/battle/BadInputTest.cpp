// Definitions, maps and actions come from servers and peers: a bad one is refused by name when it is read, and never
// gets as far as a battle. Replays: ReplayFormatTest.cpp.
#include "battle/sim/BattleAction.h"
#include "battle/sim/BattleDef.h"
#include "core/Json.h"
#include "tests/battle/GameBattle.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using namespace ZOLBattle;

namespace {

// One bad text together with words its refusal has to contain, usually the name of the field or
// the value at fault.
struct Case {
    std::string text;
    const char* error; // a part of it
};

// A text that is taken is reported and the loop goes on, so one run shows all gaps. Catching Error
// alone is deliberate: another kind of exception leaves the function and fails the test.
template<class Read>
void expectRefused(const std::vector<Case>& cases, const Read& read) {
    for (const Case& bad : cases) {
        try {
            read(bad.text);
            ADD_FAILURE() << "was taken: " << bad.text;
        } catch (const Error& error) {
            EXPECT_THAT(error.text(), testing::HasSubstr(bad.error)) << bad.text;
        }
    }
}

} // namespace

TEST(BadInput, DefinitionsAreRefusedByName) {
    // The three helpers nest: unit text goes into a squad, squad text into a wave of 9 x 9. Around
    // the bad spot the text stays valid, so a refusal can be put down to that spot.
    const auto wave = [](const std::string& fields) {
        return R"({"waves": [{"gX": 9, "gY": 9, "map": {"x": 9, "y": 9}, )" + fields + "}]}";
    };
    const auto squad = [&](const std::string& fields) {
        return wave(R"("squads": [{"sid": 1, "f": 1, )" + fields + "}]");
    };
    const auto unit = [&](const std::string& fields) {
        return squad(R"("utypeCnts": [{"i": {"t": "guard"}, )" + fields + "}]");
    };
    BattleDef def;
    // The counterpart to the refusals: if the helpers themselves built something invalid, the
    // cases below could be refused for the wrong reason.
    EXPECT_NO_THROW(def.decodeJSON(unit(R"("c": 3, "r": 1, "v": 2)")));
    // The huge coordinate still fits into 64 signed bits, so it is a proper integer and has to be
    // caught by its range.
    expectRefused(
        {
            {"{}", "\"waves\""},
            {R"({"waves": [null]})", "null among the waves"},
            {R"({"waves": [{"gX": 0, "gY": 9, "squads": [], "map": {}}]})", "battlefield of 0 x 9"},
            {R"({"waves": [{"gX": 256, "gY": 256, "squads": [], "map": {}}]})", "battlefield of 256 x 256"},
            {R"({"waves": [{"gX": 9, "gY": 9, "squads": []}]})", "\"map\""},
            {wave(R"("squads": null)"), "\"squads\""},
            {wave(R"("squads": [], "patrols": [{"nodes": [{"x": 9000000000000000000, "z": 0}]}])"), "a place at"},
            {squad(R"("posX": 1)"), "\"utypeCnts\""},
            {squad(R"("utypeCnts": [], "posX": 1000000)"), "column 1000000"},
            {unit(R"("c": 2000000000)"), "unit count 2000000000"},
            {unit(R"("c": -1)"), "unit count -1"},
            {unit(R"("c": 1, "r": 4)"), "rotation 4"},
            {unit(R"("c": 1, "v": 99)"), "direction 99"},
        },
        [&](const std::string& text) { def.decodeJSON(text); });
}

TEST(BadInput, ActionsAreRefusedByName) {
    const DataSetRef data = gamebattle::data();
    // Builds a list with one action in one frame. The fields go in without braces, which lets the
    // end of this test slip in a second action.
    const auto action = [](const std::string& fields) { return R"([{"frame": 1, "actions": [{)" + fields + "}]}]"; };
    const auto read = [&](const std::string& text) {
        return BattleActionFrame::decodeList(*Json::decode(text).array(), *data);
    };
    // 4294967296 is 2 to the power of 32, one more than 32 bits can hold, and is still taken.
    EXPECT_EQ(read(action(R"("type": 1, "scIID": 4, "scCID": {"t": "guard"}, "pX": 4294967296)")).size(), 1u);
    expectRefused(
        {
            {"[null]", "null in a list of actions"},
            {"[{}]", "\"actions\""},
            {action(R"("type": 5)"), "no action of type 5"},
            {action(R"("type": 4, "ut": "guard_x", "p": [0, 0, 0])"), "not a number"},
        },
        read);
    // A peer's card far from any battlefield is left out, the rest of the battle goes on.
    for (const char* fields : {R"("type": 1, "pX": 9000000000000000000)", R"("type": 2, "pz": -9000000000000000000)",
                               R"("type": 4, "ut": "guard_1_1", "p": [0, 0, 9000000000000000000])"}) {
        // The added text closes the far-off action and opens a harmless one in the same frame. One
        // action left shows that the bad one was dropped alone and didn't take its frame along.
        const auto frames = read(action(std::string(fields) + R"(}, {"type": 3, "uID": 7)"));
        ASSERT_EQ(frames.size(), 1u);
        EXPECT_EQ(frames[0]->actions.size(), 1u) << fields;
    }
}
