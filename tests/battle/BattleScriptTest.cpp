/*
 * Runs small command scripts against a battlefield and checks where they stand afterwards. A
 * script is parsed from JSON, started and then updated by hand with the state of the field; the
 * index of its current command tells how far it got, and a negative one that it has ended.
 * Messages are read from the UI state, variables from the script itself.
 */
#include "battle/ai/BattleScript.h"
#include "battle/sim/UIState.h"
#include "core/Json.h"
#include "tests/battle/Field.h"

#include <gtest/gtest.h>

using namespace ZOLBattle;

namespace {

// Parsing and starting both happen in here, so a script that can't run throws from this call.
BattleScript scriptOf(const char* cmds) {
    BattleScript script;
    script.parse(*Json::decode(R"({"name":"s","cmds":[)" + std::string(cmds) + "]}").object());
    script.start();
    return script;
}

} // namespace

TEST(BattleScript, CountsDownAndEnds) {
    Field field;
    field.add(soldier(), Field::kAttacker, 5, 5, "hero");
    BattleScript script = scriptOf(R"({"t":"setvar","var":["#who"],"val":["hero"]},
        {"t":"countmsg","unit":"#who","len":3},{"t":"msg","unit":"#who","str":"go","len":1},{"t":"pause","len":0.5})");
    int frames = 0;
    for (; script._curCmd >= 0 && frames < 1000; ++frames) {
        script.update(field.state);
        // Updating a script doesn't move the battle on, so the frame is counted here.
        field.state._curFrame++;
    }
    // Counting from 3 takes 180 frames and the pause 30, together 210. The message between them
    // lasts a second but holds nothing up, or there would be 60 more.
    EXPECT_NEAR(frames, 212, 2);
    std::vector<std::string> shown;
    for (const auto& elem : field.state._uiState->_uiElems) {
        EXPECT_EQ(elem->_attachUnitID, 1);
        shown.push_back(elem->_labelText.str());
    }
    EXPECT_EQ(shown, (std::vector<std::string>{"3", "2", "1", "go"}));
}

TEST(BattleScript, JumpsWhenAUnitIsHurt) {
    Field field;
    BattleUnit& hero = field.add(soldier(), Field::kAttacker, 5, 5, "hero");
    BattleScript script = scriptOf(R"({"t":"taskCondGoto","n":"watch","cond":"unit","param":"health","u":"hero",
        "cmp":"<","val":50,"tgt":"hurt"},{"t":"goto","n":"wait","tgt":"wait"},{"t":"pause","n":"hurt","len":9})");
    // The second command jumps to itself, which keeps the script at index 1 until the watching
    // task sends it elsewhere.
    for (int i = 0; i < 5; ++i) script.update(field.state);
    EXPECT_EQ(script._curCmd, 1);
    // Taken before the hit, with a position and tasks of its own. Its task has to go before it is
    // updated, or it would see the same hurt hero and jump as well.
    BattleScript copy = script.clone();
    field.hit(hero, Fix64(51));
    script.update(field.state);
    EXPECT_EQ(script._curCmd, 2);
    EXPECT_TRUE(script._activeTasks.empty());
    EXPECT_EQ(copy._curCmd, 1);
    copy.removeTask("watch");
    copy.update(field.state);
    EXPECT_EQ(copy._curCmd, 1);
}

TEST(BattleScript, PicksAmongUnitsThatArePresent) {
    Field field;
    field.add(soldier(), Field::kAttacker, 5, 5, "b");
    BattleScript script = scriptOf(R"({"t":"randvar","rtype":"unit","unit":["a","b"],"var0":"#x","val0":[1,2]},
        {"t":"goto","randunit":1,"u":["a"],"tgt":["first"],"none":"second"},{"t":"pause","n":"first"},
        {"t":"pause","n":"second","len":1})");
    script.update(field.state);
    // Unit "a" isn't on the field, so the choice falls on "b", and the variable gets the value at
    // the same place in the list. A name without # isn't looked up but returned as it is.
    EXPECT_EQ(script.getVar("#x"), Value(2));
    EXPECT_EQ(script.getVar("x"), Value("x"));
    script.update(field.state);
    // The goto finds none of its units present and takes the way out named by "none".
    EXPECT_EQ(script._curCmd, 3);
    script.reset();
    EXPECT_TRUE(script.getVar("#x").isNull());
}

TEST(BattleScript, RefusesWhatCantRun) {
    // An unknown command, a jump without target, lists of unequal length, a name used twice and a
    // null.
    for (const char* cmds : {R"({"t":"dance"})", R"({"t":"goto"})", R"({"t":"setvar","var":["#a","#b"],"val":[1]})",
                             R"({"t":"pause","n":"a"},{"t":"pause","n":"a"})", "null"})
        EXPECT_THROW(scriptOf(cmds), Error) << cmds;
}
