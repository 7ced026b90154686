// The game as a whole: its start, all of its screens, long sessions.
#include "tests/app/Play.h"
#include "core/Json.h"
#include "localserver/ContentStore.h"

#include <regex>

using testing::HasSubstr;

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
press menuitem_2
run 1
press player_avatar
wait PlayerInfoScreen 60
run 1
back
gone PlayerInfoScreen 60
)");
    for (const char* line : {"to State_Village", "to State_Store", "recordLoadPoint",
                             "scheduleLocalNotification 15 for -1"}) // nothing is left to load
        EXPECT_THAT(contentOf("log"), HasSubstr(line));
    // The device is known by now: no question, straight to the city, once its clouds have parted. Another language
    // starts the game over.
    run(R"(
wait LoadingScreen 60
wait HubScreen 240
run 4
press pref_button
wait SettingsScreen 60
drag bar_music -10%,0%
drag bar_sfx -10%,0%
press btn_language
wait RegionSelectModal 60
press Deutsch
wait LoadingScreen 60
wait HubScreen 240
run 4
press pref_button
wait SettingsScreen 60
read Sprache 10
press close_button
gone SettingsScreen 60
open AccountChoiceScreen UI/AccountChoiceScreen.swf:AccountChoicePopup {"currentUser": {"name": "Ada"}, "linkedUser": {"user": "3f2a"}}
read Ada 60
press cancel_button
gone AccountChoiceScreen 60
)");
    const std::string kept = contentOf("game/preferences.json");
    EXPECT_THAT(kept, testing::ContainsRegex(R"("kMusicVolumeKey":\[0\.[1-4])"));
    EXPECT_THAT(kept, testing::ContainsRegex(R"("kSoundVolumeKey":\[0\.[1-8])"));
}

TEST_F(Play, EveryScreenOpensByItsName) {
    const std::string script = read(ZOL_SOURCE_DIR "/tests/app/screens.txt");
    std::vector<std::string> forgotten; // to be named in screens.txt
    const std::regex type(R"(\nSCREEN_TYPE\((?:\w+::)*(\w+)\))");
    for (const auto& file : std::filesystem::recursive_directory_iterator(ZOL_SOURCE_DIR "/src")) {
        if (file.path().extension() != ".cpp") continue;
        const std::string source = read(file.path());
        for (std::sregex_iterator found(source.begin(), source.end(), type), end; found != end; ++found)
            if (!std::regex_search(script, std::regex(" " + found->str(1) + "[ \n]")))
                forgotten.push_back(found->str(1));
    }
    EXPECT_THAT(forgotten, testing::IsEmpty());
    run(script);
    EXPECT_THAT(errors(), testing::IsEmpty());
}

// What a player does in each mode. Whoever adds something to the game adds it to its mode's file, or a file for a new
// one.
class PlaySession : public Play, public testing::WithParamInterface<std::string> {
public:
    static std::vector<std::string> names() {
        std::vector<std::string> names;
        for (const auto& file : std::filesystem::directory_iterator(ZOL_SOURCE_DIR "/tests/app/sessions"))
            names.push_back(file.path().stem());
        std::ranges::sort(names);
        return names;
    }
};
INSTANTIATE_TEST_SUITE_P(Of, PlaySession, testing::ValuesIn(PlaySession::names()),
                         [](const auto& info) { return info.param; });

TEST_P(PlaySession, LogsNoError) {
    run("wait LoginScreen 60\npress play_button\nwait CombatHubScreen 240\nrun 2\ncheck joints\n" +
        read(ZOL_SOURCE_DIR "/tests/app/sessions/" + GetParam() + ".txt"));
    EXPECT_THAT(errors(), testing::IsEmpty());
    run("wait HubScreen 240\nrun 3\n"); // the next day
    EXPECT_THAT(errors(), testing::IsEmpty());
}

// On a machine without speakers: with some, it would be they that play.
TEST_F(Play, IsHeard) {
    run(R"(
wait LoginScreen 60
press play_button
wait HubScreen 240
hear )" +
        folder + R"(/music.wav
run 5
press manage_btn
wait CardDeckScreen 20
run 1
press resource02/add_button
wait StoreScreen 20
run 2
back
gone StoreScreen 20
run 1
hear )" +
        folder + R"(/after_store.wav
run 4
run 20 0.2
)");
    EXPECT_GT(peakOf("music.wav"), 0.03f);
    EXPECT_GT(peakOf("after_store.wav"), 0.03f);
    EXPECT_NEAR(secondsOf("after_store.wav"), 24, 0.3) << "the game's seconds, however long the machine takes for them";

    const std::string pressTab = R"(
wait HubScreen 240
run 5
hear )" + folder + R"(/rest.wav
run 2
hear )" + folder + R"(/press.wav
press pref_button
run 2
)";
    setVolumes("0", "1");
    run(pressTab);
    EXPECT_LT(peakOf("rest.wav"), 0.001f);
    EXPECT_GT(peakOf("press.wav"), 0.03f);

    setVolumes("0", "0");
    run(pressTab);
    EXPECT_LT(peakOf("press.wav"), 0.001f);
}

// A mission lets go of all sounds at its end: the next one asks for them again. Without music, and long enough for each
// sound's variations.
TEST_F(Play, SecondMissionsAreHeardToo) {
    const auto battle = [](const std::string& fight) {
        return R"(
open BattleScreen UI/BattleScreen.swf:BattleScreen {"campaignMissionID": "m1"}
wait battle_begin 240
)" + fight +
               R"(
back
wait CombatPauseScreen 60
press btn_quit
press yes_button
gone BattleScreen 60
)";
    };
    const auto hunt = [](const std::string& fight) {
        return R"(
open ShooterScreen UI/ShooterScreen.swf:ShooterScreen {"campaignID": "sh1", "weapon": "rifle", "isDebug": true}
wait fireBtn 60
)" + fight +
               R"(
back
wait ShooterPauseScreen 60
press btn_quit
press yes_button
gone ShooterScreen 60
)";
    };
    const auto hear = [this](const std::string& name) { return "\nhear " + folder + "/" + name + ".wav\n"; };
    const std::string cards = "drag cardslot1/card_anchor 38%,56%\ndrag cardslot2/card_anchor 60%,56%\n";
    std::string shots;
    for (int i = 0; i < 4; i++) shots += "press fireBtn\n";
    run(R"(
wait LoginScreen 60
press play_button
wait HubScreen 240
press pref_button
wait SettingsScreen 60
drag bar_music -60%,0%
back
gone SettingsScreen 60
)" + battle(cards + "run 1\nrun 9 0.1") +
        battle(hear("battle") + cards + "run 3" + hear("rest")) +
        hunt(shots + shots + "run 1\n" + shots + "run 3 0.1") +
        hunt(hear("hunt") + shots + "run 1\n" + shots + hear("rest")));
    EXPECT_GT(loudnessOf("battle.wav"), -29) << "more than a few sounds";
    EXPECT_GT(peakOf("hunt.wav"), 0.35f) << "more than the street's own noises";
}

// Whoever has played goes to bed with more than he began with, and finds even more in the morning.
TEST_F(Play, AnEveningAndTheMorningAfter) {
    const localserver::ContentStore content(ZOL_CONTENT);
    const QuenCore::Value first = QuenCore::Json::decode(*content.read("resets/default.jsn"));

    run(read(ZOL_SOURCE_DIR "/tests/app/evening.txt"));
    EXPECT_THAT(errors(), testing::IsEmpty());
    for (const auto& [type, card] : *first.object()->get("battleCards").object())
        EXPECT_GT(recorded("battleCards").object()->get(type).object()->getLong("xp", 0), 0) << type;

    run(read(ZOL_SOURCE_DIR "/tests/app/morning.txt"), 8);
    EXPECT_THAT(errors(), testing::IsEmpty());
    const QuenCore::Value purse = recorded("userDetails"), firstPurse = first.object()->get("userDetails");
    for (const char* currency : {"hardC", "caSoftC", "teamXP"})
        EXPECT_GE(purse.object()->getLong(currency, 0), firstPurse.object()->getLong(currency, 0)) << currency;
    const QuenCore::Value supplies = recorded("cityData").object()->get("res");
    for (const char* supply : {"resource01", "resource02", "resource03"})
        EXPECT_GE(supplies.object()->getLong(supply, 0), 150'000) << supply;
}
