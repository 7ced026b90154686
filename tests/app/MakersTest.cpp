// The makers' screens in the real game: only a game and a server that were started for developers have them.
#include "tests/app/HostedGame.h"

#include <cstdlib>
#include <fstream>
#include <sstream>
#include <thread>

namespace {

// Opens the server to developers and marks the games as theirs, then drives the debug screens by
// script. The tests join a common start, in most cases the way to the debug screen, and their own
// steps into one script. They expect a run without logged errors, and some then check what the
// server has recorded.
class Makers : public HostedGame {
protected:
    Makers() {
        gateway.openToDevelopers();
        // popen() passes this process's environment on to the game, so this must be set before
        // play() is called.
        setenv("ZOL_DEVELOPER", "1", 1); // for the games, too
    }
    ~Makers() override { unsetenv("ZOL_DEVELOPER"); }

    // Goes on from the hub where kStart ends, so it has to come after it in a script.
    static constexpr const char* kToWorkshop = R"(
press pref_button
wait SettingsScreen 20
run 1
press old_debug_button
wait DebugScreen 20
run 1
)";
    static constexpr const char* kStart = "wait LoginScreen 60\npress play_button\nwait CombatHubScreen 240\nrun 2\n";
};

TEST_F(Makers, TwoMeetInALiveMatch) {
    const std::string script = std::string(kStart) + kToWorkshop + R"(
press battle_missions_button
wait MissionSelectScreen 20
run 1
press submitPvP
wait CardDeckScreen 20
run 2
press btn_start
wait BattleScreen 60
gone loading_text 240
run 3
)";
    // Runs on two threads at once; the player's name keeps the state folder, script and picture of
    // each game apart.
    const auto fight = [&](const std::string& player) {
        EXPECT_THAT(play(player, script + "picture " ZOL_BUILD_DIR "/pictures/makers_" + player + ".png\n"),
                    testing::IsEmpty());
    };
    std::thread other([&] { fight("bob"); });
    fight("ann");
    other.join();
}

TEST_F(Makers, WhatTheyGiveStays) {
    EXPECT_THAT(play("ann", std::string(kStart) + kToWorkshop + R"(
drag 50%,90% 50%,30% 1.2
run 1
drag 50%,90% 50%,50% 1.2
run 1
press hardc_coin_amount
text 7777
press coin_amount/submit
press give_goods_button
run 2
)"),
                testing::IsEmpty());
    // One device has played, so the first row is its account.
    const std::string player = accounts.database().run("SELECT id FROM account").front().front().value();
    EXPECT_EQ(accounts.section(player, "userDetails")->getLong("hardC", 0), 7777);
    EXPECT_GE(accounts.section(player, "inventory")->get("items").object()->get("wire").object()->getLong("c", 0), 100);
}

TEST_F(Makers, WhatTheyTryAgainIsPaidOnce) {
    EXPECT_THAT(play("ann", std::string(kStart) + R"(
open BattleScreen UI/BattleScreen.swf:BattleScreen {"campaignMissionID": "m1"}
wait edit_btn 60
run 3
press edit_btn
wait params_panel 60
run 1
press back_btn
wait pause_btn 60
run 3
press restart_battle_btn
run 3
)"),
                testing::IsEmpty());
    const std::string player = accounts.database().run("SELECT id FROM account").front().front().value();
    // One attempt costs 3 of the 20, which leaves 17; paying again for the restart would leave 14.
    EXPECT_EQ(accounts.section(player, "userDetails")->getLong("caEEnergy", 0), 20 - 3);
}

TEST_F(Makers, MapsAreKeptByTheServer) {
    // The steps are read from the source folder at run time, so a change to them needs no rebuild.
    std::stringstream script;
    script << std::ifstream(ZOL_SOURCE_DIR "/tests/app/maps.txt").rdbuf();
    EXPECT_THAT(play("ann", kStart + script.str()), testing::IsEmpty());
}

} // namespace
