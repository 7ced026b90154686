// The real game against the real local server, played by scripts.
#include "core/Digest.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <sstream>

namespace {

class Play : public testing::Test {
protected:
    ~Play() override { std::filesystem::remove_all(folder); }

    // The state stays from one script to the next, as on a device.
    void run(const std::string& script) {
        std::filesystem::create_directories(folder);
        std::ofstream(folder + "/script") << script;
        const std::string command = "cd " ZOL_SOURCE_DIR " && ASAN_OPTIONS=detect_leaks=0 ZOL_STATE=" + folder +
                                    "/server tools/play " ZOL_BUILD_DIR " --size 540x960 --state " + folder +
                                    "/game --script " + folder + "/script > " + folder + "/log 2>&1";
        std::stringstream log;
        if (std::system(command.c_str()) != 0) {
            log << std::ifstream(folder + "/log").rdbuf();
            FAIL() << log.str();
        }
    }

    const std::string folder = (std::filesystem::temp_directory_path() / QuenCore::Util::newGuid()).string();
};

} // namespace

TEST_F(Play, FromTheFirstStartToTheHubAndBackAgain) {
    run(R"(
wait LoginScreen 60
press play_button
wait LoadingScreen 60
wait HubScreen 240
check joints
check models
press menuitem_2
run 1
press menuitem_4
run 1
press player_avatar
wait PopupScreen 60
run 1
press ok_button
gone PopupScreen 60
)");
    // The device is known by now: no question, straight to the hub. Another language starts the game over.
    run(R"(
wait LoadingScreen 60
wait HubScreen 240
press pref_button
wait SettingsScreen 60
press bar_music
press btn_language
wait RegionSelectModal 60
press Deutsch
wait LoadingScreen 60
wait HubScreen 240
press pref_button
wait SettingsScreen 60
press close_button
gone SettingsScreen 60
open AccountChoiceScreen UI/AccountChoiceScreen.swf:AccountChoicePopup {"currentUser": {"name": "Ada"}, "linkedUser": {"user": "3f2a"}}
read Ada 60
press cancel_button
gone AccountChoiceScreen 60
)");
}
