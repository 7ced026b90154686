// Two games on this machine fight a battle against each other, over a line that is slow and loses calls.
#include "localserver/HttpServer.h"
#include "tests/TempFolder.h"

#include <gmock/gmock.h>

#include <cstdlib>
#include <fstream>
#include <sstream>
#include <thread>

using namespace QuenCore;
using localserver::Line;

namespace {

constexpr const char* kSecret = "2F8A7A0E-6A3D-4B7F-9C21-5D0E8A4B6F37";

class LiveMatch : public testing::Test {
protected:
    // A player who drags his cards into the middle until the battle is over.
    void play(const std::string& player, const std::string& scenario) const {
        std::ostringstream script;
        script << "wait LoginScreen 60\npress play_button\nwait CombatHubScreen 240\n"
               << R"(open BattleScreen UI/BattleScreen.swf:BattleScreen {"pvp": true, "scenarioID": ")" << scenario
               << "\"}\nwait atk_energy_bar 240\n";
        for (int card = 0; card < 12; card++) {
            const int place = card % 4;
            script << "drag " << 25 + 20 * place << "%,87% " << 30 + 13 * place << "%,55% 0.4\nrun 3\n";
            if (card == 4) script << "picture " ZOL_BUILD_DIR "/pictures/live_" << player << ".png\n";
        }
        script << "wait PostCombatModalScreenCA 600\nrun 2\npicture " ZOL_BUILD_DIR "/pictures/live_end_" << player
               << ".png\n";
        std::ofstream(folder / (player + ".txt")) << script.str();
        const std::string address = "http://127.0.0.1:" + std::to_string(server.port()) + "/";
        const std::string command =
            "ASAN_OPTIONS=detect_leaks=0 ZOL_SESSION_SECRET=" + std::string(kSecret) + " ZOL_SERVER=" + address +
            " ZOL_CONTENT=" + address + "content/ " ZOL_BUILD_DIR "/game --size 270x480 --state " + folder / player +
            " --script " + folder / (player + ".txt") + " > " + folder / (player + ".log") + " 2>&1";
        const int result = std::system(command.c_str());
        std::stringstream log;
        log << std::ifstream(folder / (player + ".log")).rdbuf();
        EXPECT_EQ(result, 0) << log.str();
        log.clear();
        log.seekg(0);
        for (std::string line; std::getline(log, line);) // but for those of the line
            EXPECT_FALSE(line.starts_with("error: ") && line.find("returned error: 503") == line.npos) << line;
    }

    const TempFolder folder;
    localserver::ContentStore content{ZOL_CONTENT};
    localserver::Accounts accounts{""};
    localserver::Gateway gateway{accounts, content, kSecret};
    localserver::HttpServer server{gateway, content, 0, Line{.delay = 200, .lost = 5}};
};

} // namespace

TEST_F(LiveMatch, BothSeeTheSameEnd) {
    std::thread other([this] { play("bob", "blitz"); });
    play("ann", "blitz");
    other.join();
    // A battle counts for a player when it comes out as he says once it is run again with what the server has kept.
    EXPECT_EQ(accounts.database().run("SELECT DISTINCT player FROM battle").size(), 2u);
}
