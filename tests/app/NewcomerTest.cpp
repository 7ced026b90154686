// How the game is shown to a newcomer: whatever he does, he gets on, and always has something to press.
#include "core/Json.h"
#include "tests/app/Play.h"

using testing::HasSubstr;
using testing::IsEmpty;

class Newcomer : public Play {
protected:
    Newcomer() { setenv("ZOL_ACCOUNTS", "default", 1); }
    ~Newcomer() override { unsetenv("ZOL_ACCOUNTS"); }

    void change(const char* section, const char* key, const QuenCore::Value& value) const {
        localserver::Accounts accounts(folder + "/server");
        const std::string player = *accounts.database().run("SELECT id FROM account")[0][0];
        const QuenCore::ObjectRef record = accounts.section(player, section);
        record->put(key, value);
        accounts.store(player, section, record);
    }
    bool hasCookie(const char* cookie) const { return recorded("cookies").object()->hasOwnProperty(cookie); }
    void play(const std::string& script, int hoursLater = 0) {
        run(script, hoursLater);
        EXPECT_THAT(errors(), IsEmpty()) << script;
    }
    static constexpr const char* kLogin = "wait LoginScreen 60\npress play_button\nwait AnimatedPopupScreen 240\n";
    static constexpr const char* kIntro = "press yes_button\nrun 1\npress yes_button\nwait CombatHubScreen 60\n";
    // The arrow leads from the button for building to what is to be built, and to the tick beside it.
    static constexpr const char* kBuild =
        "press arrow\nwait BuildPanel 20\nrun 1\npress arrow\ngone BuildPanel 20\nrun 1\npress arrow\n";
    static constexpr const char* kBattle = "wait battle_begin 240\nrun 3\n";
    static constexpr const char* kWin = R"(
until PostCombatModalScreenCA 300 drag cardslot1/card_anchor 38%,56%; drag cardslot2/card_anchor 38%,56%; drag cardslot3/card_anchor 38%,56%; drag cardslot4/card_anchor 38%,56%
read VICTORY 60
until HubScreen 60 press 50%,20%; run 0.3
wait CombatCampaignMapScreen 60
)";
};

TEST_F(Newcomer, PressesWhatHeIsShown) {
    play(read(ZOL_SOURCE_DIR "/tests/app/newcomer.txt"));
    EXPECT_TRUE(hasCookie("flook")); // the lookout stands
    EXPECT_TRUE(hasCookie("hall_story") && hasCookie("horde_story"));
    // Nobody shows him that again; the lookout stands, and he is shown what it brings.
    play("wait CombatHubScreen 240\npress menuitem_2\nwait CityScreen 60\nread what the city needs next 20\nrun "
         "1\npress arrow\n"
         "wait ProjectsScreen 20\nrun 1\npress arrow\nwait arrow 20\nrun 1\npress arrow\nwait arrow 20\n",
         1);
    EXPECT_TRUE(hasCookie("first_project"));
}

TEST_F(Newcomer, ClosesTheGameAtEachStep) {
    const std::string start = "wait LoadingScreen 60\n", arrow = "wait arrow 60\nrun 1\npress arrow\n";
    play(kLogin);
    play(start + "wait AnimatedPopupScreen 240\npress yes_button\nrun 1\nwait yes_button 20\n");
    // A busy machine takes some seconds to begin with the music.
    play(start + "wait AnimatedPopupScreen 240\nhear " + folder + "/intro.wav\nrun 12\nhear " + folder + "/hub.wav\n" +
         kIntro);
    EXPECT_GT(peakOf("intro.wav"), 0.03f);
    // From the hub on, each time one press further.
    std::string way = start + "wait CombatHubScreen 240\n";
    for (const char* screen : {"CombatCampaignMapScreen", "CAPreMissionModalScreen", "CardDeckScreen", "BattleScreen"})
        play(way += arrow + "wait " + screen + " 60\n");
    play(way + kBattle + kWin + "wait StoryScreen 20\nhear " + folder + "/before.wav\nrun 2.5\nhear " + folder +
         "/comic.wav\nrun 2\n");
    EXPECT_GT(peakOf("comic.wav"), 0.03f) << "the music of the results, which is the same piece, takes it along";
    play(start + "wait CombatHubScreen 240\n" + arrow + "wait StoryScreen 60\ngone StoryScreen 60\n" + arrow +
         "wait CityScreen 60\nwait arrow 60\n");
    way = start + "wait CityScreen 240\n";
    play(way + arrow + "read build a lookout 20\n");
    play(way + "read build a lookout 60\n" + arrow + "wait BuildPanel 20\n"); // the field is empty now
    play(way + arrow + "wait BuildPanel 20\n" + arrow + "gone BuildPanel 20\nrun 1\n");
    play(way + arrow + "wait BuildPanel 20\n" + arrow + "gone BuildPanel 20\nrun 1\n" + arrow +
         "wait NarrativePopupScreen 20\nrun 2\n");
    EXPECT_TRUE(hasCookie("flook"));
    play(start + "wait NarrativePopupScreen 240\nback\nrun 1\npress skip_button\nwait arrow 20\n");
    EXPECT_TRUE(hasCookie("horde_story"));
    play(start + "wait CityScreen 240\n" + arrow + "wait CombatHubScreen 20\n" + arrow +
         "wait CombatCampaignMapScreen 20\n");
    play(start + "wait CombatHubScreen 240\npress btn_battlemap\n" + arrow + "wait CAPreMissionModalScreen 20\n");
}

TEST_F(Newcomer, PressesTheWrongThingFirst) {
    play(std::string(kLogin) + R"(
back
press 50%,20%
run 1
press 50%,20%
wait CombatHubScreen 60
wait arrow 20
open TeamLevelUpScreen UI/Global_Card_Fullscreen.swf:Global_Card_Fullscreen
run 2
press 50%,50%
gone TeamLevelUpScreen 10
press 90%,97%
back
press 50%,80%
run 1
press arrow
wait CombatCampaignMapScreen 60
wait arrow 20
press 60%,95%
back
press 58%,67%
run 1
press arrow
wait CAPreMissionModalScreen 60
run 1
press back_button
gone CAPreMissionModalScreen 20
wait arrow 20
run 1
press arrow
wait CAPreMissionModalScreen 60
run 1
press arrow
wait CardDeckScreen 60
run 1
press back_button
gone CardDeckScreen 20
wait arrow 20
run 1
press arrow
wait CardDeckScreen 60
run 1
press arrow
)" + kBattle +
         "press 50%,40%\n" + kWin +
         R"(
wait StoryScreen 20
back
press skip_button
wait arrow 20
press 20%,50%
back
run 1
press arrow
wait CityScreen 60
wait arrow 60
run 2
press hud_build
press menuitem_1
wait CombatHubScreen 60
gone arrow 20
press menuitem_2
wait CityScreen 60
wait arrow 60
run 2
press arrow
read build a lookout 20
press 50%,95%
back
open PopupScreen UI/Popup.swf:MessagePopup {"heading": "A window over the lesson"}
gone MaraSays 5
back
wait MaraSays 5
run 1
press arrow
wait BuildPanel 20
run 1
back
press 88%,12%
press arrow
gone BuildPanel 20
run 1
press cancel_btn
read build a lookout 20
)" + kBuild +
         R"(
wait NarrativePopupScreen 20
until arrow 60 press 50%,30%; run 0.3
read the next street is waiting 20
press arrow
wait CombatHubScreen 20
run 1
press menuitem_1
run 1
press arrow
wait CombatCampaignMapScreen 20
)");
    EXPECT_TRUE(hasCookie("flook"));
}

// Who looks at the city before his first battle is sent back to it after the victory.
TEST_F(Newcomer, SeesTheCityFirst) {
    play(std::string(kLogin) + kIntro +
         "press arrow\nwait CombatCampaignMapScreen 60\nrun 1\npress arrow\nwait CAPreMissionModalScreen 60\nrun 1\n"
         "press menuitem_2\nwait InterstitialScreen 20\npress yes\nwait CityScreen 60\nwait arrow 60\nrun 1\n");
    change("battleMission", "m1", QuenCore::ASObject::make({{"attempts", 1}, {"wins", 1}}));
    play("wait LoadingScreen 60\nwait CityScreen 240\nwait arrow 60\nrun 2\npress menuitem_1\nwait CombatHubScreen "
         "60\nrun 1\npress btn_battlemap\n"
         "read people need a roof 60\nrun 1\npress arrow\nwait CityScreen 60\n");
}

// A project leads him out of the city's first lesson to another building. The lesson comes back as soon as that stands,
// and he is free until then.
TEST_F(Newcomer, BuildsSomethingElseFirst) {
    play(std::string(kLogin) + kIntro);
    change("battleMission", "m1", QuenCore::ASObject::make({{"attempts", 1}, {"wins", 1}}));
    change("cookies", "hall_story", 1);
    play(R"(
wait LoadingScreen 60
wait CombatHubScreen 240
press btn_battlemap
read people need a roof 60
run 1
press arrow
wait CityScreen 60
read The field is ripe 60
press hud_quests
wait ProjectsScreen 20
run 1
press scrollarea/roofs/action_btn
gone ProjectsScreen 20
wait arrow 20
run 1
press arrow
wait BuildPanel 20
run 1
press arrow
gone BuildPanel 20
run 1
press confirm_btn
run 1
press menuitem_1
wait CombatHubScreen 20
run 1
press menuitem_2
wait CityScreen 20
read The field is ripe 60
run 2
press arrow
gone arrow 20
run 2
press hud_button_nextaction
wait arrow 20
press hud_citizens
wait VillagerPanel 20
run 1
back
read build a lookout 120
run 1
)" + std::string(kBuild) +
         R"(
wait NarrativePopupScreen 20
)");
    EXPECT_TRUE(hasCookie("flook"));
}

// He has lost so often that he must buy energy: the window that sells it works, and the lesson goes on.
TEST_F(Newcomer, RunsOutOfEnergy) {
    play(std::string(kLogin) + kIntro);
    change("userDetails", "caEEnergy", 0);
    change("userDetails", "caEEnergyTime", std::int64_t(4'000'000'000)); // none comes back for long
    play(R"(
wait LoadingScreen 60
wait CombatHubScreen 240
run 1
press arrow
wait CombatCampaignMapScreen 60
run 1
press arrow
wait CAPreMissionModalScreen 60
run 1
press arrow
wait EnergyPopupScreen 20
run 1
press btn_item
run 1
back
gone EnergyPopupScreen 20
wait arrow 20
press arrow
wait CardDeckScreen 60
run 1
press arrow
)" + std::string(kBattle) +
         kWin);
}

// Once he is good enough for the hunt: whom to aim at, how to fire, and what makes the gun better.
TEST_F(Newcomer, GoesHunting) {
    play(std::string(kLogin) + kIntro);
    change("userDetails", "teamXP", 150); // level 3: the offer for the next one would lie over the hub
    change("battleMission", "m1", QuenCore::ASObject::make({{"attempts", 1}, {"wins", 1}}));
    const std::string start = "wait LoadingScreen 60\n", arrow = "wait arrow 60\nrun 1\npress arrow\n";
    play(start + "wait CombatHubScreen 240\npress menuitem_3\nwait InterstitialScreen 20\npress no\n" +
         "gone InterstitialScreen 20\npress menuitem_3\nwait InterstitialScreen 20\npress yes\n" +
         "wait ShooterHubScreen 60\n" + arrow + "wait ShooterCampaignMapScreen 60\n" + arrow +
         "wait SHPreMissionModalScreen 60\n" + arrow + R"(
wait ShooterScreen 60
read They don't move yet 60
run 1
elsewhere 1
until arrow 30 drag 20%,50% 80%,50% 0.3
read The head is worth most 20
wait arrow 20
press arrow
gone arrow 20
run 1
back
wait btn_quit 20
press btn_quit
press yes_button
wait CardInfoScreen 60
)");
    // Who hasn't won it betters his gun, and is free to do more of that before he tries again.
    play(start + "wait CardInfoScreen 240\n" + arrow + "wait GadgetEquipScreen 20\n" + arrow +
         "gone GadgetEquipScreen 20\nrun 1\n" + // the page goes with its tab
         "press menuitem_1\nwait CombatHubScreen 20\ngone CardInfoScreen 10\n" +
         "press menuitem_3\nwait ShooterHubScreen 20\n" +
         "run 1\npress weapons_btn\nwait ShooterManagementScreen 20\nrun 1\nback\ngone ShooterManagementScreen 20\n" +
         arrow + "wait ShooterCampaignMapScreen 20\n" + arrow + "wait SHPreMissionModalScreen 20\n");
    EXPECT_TRUE(hasCookie("gear1"));
}

// All that an older account says of its first hunt is how it ended. It isn't led there once more, and misses no lesson.
TEST_F(Newcomer, HasHuntedBefore) {
    play(std::string(kLogin) + kIntro);
    change("userDetails", "teamXP", 150);
    change("battleMission", "m1", QuenCore::ASObject::make({{"attempts", 1}, {"wins", 1}}));
    change("cookies", "shooting_interstitial", 1);
    for (const int wins : {0, 1}) {
        change("shootMission", "sh1", QuenCore::ASObject::make({{"attempts", 1}, {"wins", wins}}));
        play("wait LoadingScreen 60\nwait HubScreen 240\npress menuitem_3\nwait CardInfoScreen 60\n");
    }
}

// The first of the seven days that tools/week plays: all modes, one after the other.
TEST_F(Newcomer, SpendsADayInAllModes) {
    std::filesystem::create_directories(folder);
    const std::string command =
        "cd " ZOL_SOURCE_DIR " && ASAN_OPTIONS=detect_leaks=0 tools/week --days 1 --build " ZOL_BUILD_DIR " --state " +
        folder + "/server > " + folder + "/log 2>&1";
    EXPECT_EQ(std::system(command.c_str()), 0) << contentOf("log");
}
