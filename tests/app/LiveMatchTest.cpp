// Two games on this machine fight a battle against each other, over a line that is slow and loses calls.
#include "tests/app/HostedGame.h"

#include <sstream>
#include <thread>

namespace {

class LiveMatch : public HostedGame {
protected:
    LiveMatch() : HostedGame({.delay = 200, .lost = 5}) { gateway.openToDevelopers(); }

    // A player who drags his cards into the middle until the battle is over.
    void play(const std::string& player, const std::string& scenario) const {
        std::ostringstream script;
        script << "wait LoginScreen 60\npress play_button\nwait CombatHubScreen 240\n"
               << R"(open BattleScreen UI/BattleScreen.swf:BattleScreen {"pvp": true, "scenarioID": ")" << scenario
               << "\"}\nwait BattleScreen 60\ngone loading_text 240\n";
        for (int card = 0; card < 12; card++) {
            const int place = card % 4;
            script << "drag " << 25 + 20 * place << "%,87% " << 30 + 13 * place << "%,55% 0.4\nrun 3\n";
            if (card == 4) script << "picture " ZOL_BUILD_DIR "/pictures/live_" << player << ".png\n";
        }
        script << "wait PostCombatModalScreenCA 3000\nrun 2\npicture " ZOL_BUILD_DIR "/pictures/live_end_" << player
               << ".png\n";
        for (const std::string& error : HostedGame::play(player, script.str()))
            EXPECT_NE(error.find("returned error: 503"), error.npos) << error; // but for those of the line
    }
};

} // namespace

TEST_F(LiveMatch, BothSeeTheSameEnd) {
    std::thread other([this] { play("bob", "blitz"); });
    play("ann", "blitz");
    other.join();
    // A battle counts for a player when it comes out as he says once it is run again with what the server has kept.
    EXPECT_EQ(accounts.database().run("SELECT DISTINCT player FROM battle").size(), 2u);
}
