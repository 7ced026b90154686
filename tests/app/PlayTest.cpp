// The real game against the real local server, played by scripts.
#include "core/Digest.h"
#include "core/Json.h"
#include "core/Pack.h"
#include "localserver/Accounts.h"
#include "localserver/ContentStore.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <cstdint>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <functional>
#include <regex>
#include <sstream>

using testing::HasSubstr;
using testing::Not;

namespace {

class Play : public testing::Test {
protected:
    ~Play() override { std::filesystem::remove_all(folder); }

    // The state stays from one script to the next, as on a device. Nobody looks: nothing is rasterised. Server and game
    // may live so many hours later than this machine.
    void run(const std::string& script, int hours = 0) {
        std::filesystem::create_directories(folder);
        std::ofstream(folder + "/script") << script;
        const std::string command = "cd " ZOL_SOURCE_DIR
                                    " && ASAN_OPTIONS=detect_leaks=0 GALLIUM_NOOP=true ZOL_LATER=" +
                                    std::to_string(hours * 3600) + " ZOL_STATE=" + folder +
                                    "/server tools/play " ZOL_BUILD_DIR " --size 540x960 --state " + folder +
                                    "/game --script " + folder + "/script > " + folder + "/log 2>&1";
        if (std::system(command.c_str()) != 0) FAIL() << contentOf("log");
    }
    std::string contentOf(const std::string& file) const { return read(folder + "/" + file); }
    static std::string read(const std::string& path) {
        std::stringstream text;
        text << std::ifstream(path).rdbuf();
        return text.str();
    }
    std::vector<std::string> errors() const {
        std::vector<std::string> found;
        std::istringstream log(contentOf("log"));
        for (std::string line; std::getline(log, line);)
            for (const char* kind : {"error: ", "exception: ", "assertion failed: "})
                if (line.starts_with(kind)) found.push_back(line);
        return found;
    }

    // The loudest sample of a recording, 0 to 1.
    float peakOf(const std::string& recording) const {
        std::ifstream file(folder + "/" + recording, std::ios::binary);
        constexpr int kHeader = 44;
        file.seekg(kHeader);
        int peak = 0;
        for (std::int16_t sample; file.read(reinterpret_cast<char*>(&sample), sizeof sample);)
            peak = std::max(peak, std::abs(int(sample)));
        return float(peak) / 32768;
    }
    // The server's records of the only player, between two scripts.
    QuenCore::Value recorded(const char* section) const {
        localserver::Accounts accounts(folder + "/server");
        return accounts.sections(*accounts.database().run("SELECT id FROM account")[0][0])->get(section);
    }
    // As if he had trained his cards for long: he wins whatever comes.
    void strengthenCards() const {
        localserver::Accounts accounts(folder + "/server");
        const std::string player = *accounts.database().run("SELECT id FROM account")[0][0];
        const QuenCore::ObjectRef cards = accounts.section(player, "battleCards");
        for (const auto& [type, card] : *cards) {
            card.object()->put("evo", 2);
            card.object()->put("xp", 100'000);
        }
        accounts.store(player, "battleCards", cards);
    }
    // As if the player had moved the bars.
    void setVolumes(const std::string& music, const std::string& sounds) const {
        const std::string file = folder + "/game/preferences.json";
        std::string own = contentOf("game/preferences.json");
        own.resize(own.rfind('}'));
        std::ofstream(file) << own << R"(,"kMusicVolumeKey":[)" << music << R"(],"kSoundVolumeKey":[)" << sounds
                            << "]}";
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
    for (const char* tab : {"to State_Village", "to State_Store"}) EXPECT_THAT(contentOf("log"), HasSubstr(tab));
    // The device is known by now: no question, straight to the city, once its clouds have parted. Another language
    // starts the game over.
    run(R"(
wait LoadingScreen 60
wait HubScreen 240
run 4
press pref_button
wait SettingsScreen 60
drag bar_music -10%,0%
press btn_language
wait RegionSelectModal 60
press Deutsch
wait LoadingScreen 60
wait HubScreen 240
run 4
press pref_button
wait SettingsScreen 60
press close_button
gone SettingsScreen 60
open AccountChoiceScreen UI/AccountChoiceScreen.swf:AccountChoicePopup {"currentUser": {"name": "Ada"}, "linkedUser": {"user": "3f2a"}}
read Ada 60
press cancel_button
gone AccountChoiceScreen 60
)");
    EXPECT_THAT(contentOf("game/preferences.json"), testing::ContainsRegex(R"("kMusicVolumeKey":\[0\.[1-4])"));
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

// It grows with the game.
TEST_F(Play, AWholeSessionLogsNoError) {
    run(read(ZOL_SOURCE_DIR "/tests/app/session.txt"));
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
)");
    EXPECT_GT(peakOf("music.wav"), 0.03f);

    const std::string pressTab = R"(
wait HubScreen 240
run 2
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

TEST_F(Play, ABattleRunsIsHeldAndGivenUp) {
    run(R"(
wait LoginScreen 60
press play_button
wait HubScreen 240
press btn_battlemap
wait CombatCampaignMapScreen 60
press m1
read Raiders let the dead loose on our yard 60
press next_btn
wait CardDeckScreen 60
press btn_start
read Bring their hall down 60
back
wait CombatPauseScreen 60
run 1
press btn_resume
gone CombatPauseScreen 60
read 2:5 60
press cardslot1/card_anchor
press 50%,45%
drag cardslot2/card_anchor 50%,50% 0.2
read LEVEL 1 15
back
wait CombatPauseScreen 60
run 1
press btn_quit
wait CombatCampaignMapScreen 60
)");
}

TEST_F(Play, ABattleThatTheServerRefusesEndsAtOnce) {
    run(R"(
wait LoginScreen 60
press play_button
wait HubScreen 240
open BattleScreen UI/BattleScreen.swf:BattleScreen {"campaignMissionID": "m7"}
wait PopupScreen 60
press ok_button
wait CombatCampaignMapScreen 60
)");
}

// The server keeps what was used, paid and gained: it is the same after a new start.
TEST_F(Play, ACardIsTrainedEquippedAndPromoted) {
    run(R"(
wait LoginScreen 60
press play_button
wait HubScreen 240
press manage_btn
wait CardDeckScreen 60
run 1
press Card.guard
press action_btn
wait CardInfoScreen 60
read 340 10
press card_stats_btn
wait CardStatScreen 60
back
gone CardStatScreen 60
run 0.5
press xp_bar/add_btn
wait ItemSelectionScreen 60
run 0.5
press btn_use
run 0.5
back
gone ItemSelectionScreen 60
read 367 10
press gear0
wait GadgetEquipScreen 60
run 0.5
press equipped_btn
gone GadgetEquipScreen 60
read 381 10
press card_promote_btn
wait ConfirmUpgradeScreen 60
run 0.5
press Global_CardModal_ConfirmUpgrade/upgradesc_btn
wait CardUpgradeScreen 60
back
gone CardUpgradeScreen 60
read 401 10
run 1
)");
    run(R"(
wait HubScreen 240
press manage_btn
wait CardDeckScreen 60
run 1
press Card.guard
press info_btn
wait CardInfoScreen 60
read 401 10
)");
}

// Gear on a card and on a weapon, both trained; what a third one lacks is looked for where it is found; and something
// is sold. All of it is there after a new login.
TEST_F(Play, GearIsPutOnFoundAndSold) {
    const auto page = [](const std::string& card, const std::string& button = "action_btn") {
        return "press Card." + card + "\npress " + button + "\nwait CardInfoScreen 60\nrun 1\n";
    };
    const std::string toDeck = "wait HubScreen 240\npress manage_btn\nwait CardDeckScreen 60\nrun 1\n",
                      toRifle =
                          "open CardInfoScreen UI/Global_CardManagement.swf:CardInfoContent {\"weapon\": \"rifle\"}\n"
                          "wait CardInfoScreen 60\nrun 1\n",
                      toStoreRoom = "open InventoryScreen UI/InventoryScreen.swf:InventoryScreen\n"
                                    "wait InventoryScreen 60\nrun 1\n";
    const std::string putOn = R"(
press gear0
wait GadgetEquipScreen 60
run 1
press equipped_btn
gone GadgetEquipScreen 60
)",
                      train = R"(
press xp_bar/add_btn
wait ItemSelectionScreen 60
run 1
press btn_use
run 1
back
gone ItemSelectionScreen 60
)",
                      find = R"(
press rank_bar/add_btn
wait CardFindComponentScreen 60
run 1
press btn_raid
wait CAPreMissionModalScreen 60
back
gone CAPreMissionModalScreen 60
back
gone CardFindComponentScreen 60
)",
                      leave = "back\ngone CardInfoScreen 60\nrun 1\n";
    run("wait LoginScreen 60\npress play_button\n" + toDeck + page("guard") + putOn + train + "read 381 10\n" + find +
        leave + page("roamer") + putOn + leave + page("hounds", "info_btn") + R"(
press gear0
wait GadgetEquipScreen 60
read 0/1 10
press GadgetEquip_Find/btn_raid
wait CAPreMissionModalScreen 60
read The Scrap Yard 10
back
gone CAPreMissionModalScreen 60
back
gone GadgetEquipScreen 60
)" + leave +
        toRifle + "read 100 10\n" + putOn + train + "read 111 10\n" + R"(
press gear4
wait GadgetEquipScreen 60
read 0/2 10
press upgrade_soft_btn
read 1/2 10
back
gone GadgetEquipScreen 60
)" + leave +
        toStoreRoom + R"(
press item_0
wait SellItemScreen 60
run 1
press btn_sc
gone SellItemScreen 60
read 203 10
run 1
)");
    EXPECT_THAT(errors(), testing::IsEmpty());
    run(toDeck + page("guard") + "read 381 10\n" + leave + toRifle + "read 111 10\n" + leave + toStoreRoom +
        "read 203 10\n");
}

// With fingers alone: put to work, built, moved, looked at; and the server has agreed to all of it.
TEST_F(Play, ACityIsRun) {
    run(R"(
wait LoginScreen 60
press play_button
wait HubScreen 240
press menuitem_2
wait CityScreen 60
run 2.5
drag villager house_0 0.5 1
press pump_0
run 1
press pump_0
run 1.5
drag villager pump_0 0.8 1
press pump_0
run 1
read 1/2 5
press btn_HUDCircle_Population
wait WorkerAssignScreen 60
back
gone WorkerAssignScreen 60
press hud_build
wait BuildPanel 60
run 1
press house
gone BuildPanel 60
run 1
press confirm_btn
run 2
press menuitem_1
wait CombatHubScreen 60
)");
    const std::string log = contentOf("log");
    for (const char* answer : {"Resolve generation success", "Build unit success"})
        EXPECT_THAT(log, HasSubstr(std::string(answer) + ": (QuenCore.ASObject) : ret : ok")) << answer;
    for (const char* fault : {"Leaking event listener", "could not find movie clip", "Missing icon type"})
        EXPECT_THAT(log, Not(HasSubstr(fault)));
}

// Each login finds what was done before.
TEST_F(Play, ACityGrowsAndSurvivesAnAttack) {
    run(R"(
wait LoginScreen 60
press play_button
wait HubScreen 240
press menuitem_2
wait CityScreen 60
run 3
# people are put to work
press pump_0
run 1
press pump_0
run 1
press btn_HUDCircle_Population
wait WorkerAssignScreen 60
run 1
press Iris Vane
run 1
press use_btn
run 1
back
gone WorkerAssignScreen 60
run 1
press pump_0
run 1
read 1/2 5
# who waits at the gate is let in
press hall_0
run 1
drag 25%,70% 85%,30%
run 1
press gate_0
run 1.5
press 50%,65%
run 1
drag villager 85%,35% 0.5 1.2
run 5
drag villager 85%,35% 0.5 1.2
run 5
drag villager 85%,35% 0.5 1.2
run 5
# which is enough for research
press hall_0
run 1
press btn_HUDCircle_Research
wait ResearchMenuScreen 20
run 1
press farm_0/button_research
run 1
press button_completenow
wait CurrencyConfirmScreen 60
run 1
press buymidhc_btn
gone CurrencyConfirmScreen 60
run 1
back
gone ResearchMenuScreen 20
run 1
# a house moves, a lookout rises
press house_0
run 1
drag house_0 +2%,-15% 0.8 1.2
run 1
press hud_build
wait BuildPanel 60
run 1
press lookout
gone BuildPanel 60
run 1
press confirm_btn
run 2
read Lookout 5
)");
    for (const char* answer : {"Villager assign", "Hire villager", "Activity complete", "Unit move", "Build unit"})
        EXPECT_THAT(contentOf("log"), HasSubstr(std::string(answer) + " success: (QuenCore.ASObject) : ret : ok"));

    std::string fight;
    for (int i = 0; i < 12; i++)
        fight += "drag cardslot" + std::to_string(i % 4 + 1) + "/card_anchor " + std::to_string(30 + i % 3 * 20) +
                 "%,66% 0.2\nframes 90\n";
    run(R"(
wait HubScreen 240
press menuitem_2
wait CityScreen 60
run 3
drag 25%,70% 85%,30%
run 1
press raid
run 1
read The dead are coming 5
press 70%,61%
wait BattleScreen 60
run 4
)" + fight +
            R"(
frames 4200
wait PostCombatModalScreenCA 60
run 3
press 50%,20%
run 3
press 50%,20%
wait CityScreen 60
read After the raid 100
press close_button
run 1
press farm_0
run 1
press farm_0
run 1
press btn_HUDCircle_Upgrade
wait BuildingUpgradeScreen 20
run 1
press upgrade_btn
gone BuildingUpgradeScreen 20
run 1
)",
        25);
    EXPECT_THAT(errors(), testing::IsEmpty());

    run(R"(
wait HubScreen 240
press menuitem_2
wait CityScreen 60
run 3
press lookout_0
run 1
read Lookout 5
press farm_1
run 1
press farm_1
run 1
read Rank 2 5
press hud_citizens
wait VillagerPanel 60
read 8/8 5
)",
        50);
    const auto worksAtTheWell = [](const QuenCore::Value& one) {
        return one.object()->get("unt").ToString() == "pump";
    };
    EXPECT_EQ(std::ranges::count_if(*recorded("villagers").array(), worksAtTheWell), 1);
    EXPECT_THAT(errors(), testing::IsEmpty());
}

// From the villager's own page to the school, and two hours later out of it with another star.
TEST_F(Play, AVillagerLearns) {
    using namespace QuenCore;
    const std::string city = "wait HubScreen 240\npress menuitem_2\nwait CityScreen 60\nrun 2\n",
                      ok = " success: (QuenCore.ASObject) : ret : ok";
    const auto change = [this](const std::function<void(localserver::Accounts&, const std::string& id)>& what) {
        localserver::Accounts accounts(folder + "/server");
        what(accounts, *accounts.database().run("SELECT id FROM account")[0][0]);
    };
    run("wait LoginScreen 60\npress play_button\n" + city);
    change([](localserver::Accounts& accounts, const std::string& id) {
        const ObjectRef all = accounts.sections(id);
        const ObjectRef layout =
            Json::decode(textOf(Util::Base64decodeToBytes(all->get("village").text(), true, true))).as<ObjectRef>();
        layout->put("school", ASObject::make({{"t", "school_0"}, {"x", -1}, {"z", -6}}));
        accounts.store(id, "village", Util::Base64encodeToString(bytesOf(Json::encode(layout)), true, true));
        const ArrayRef activities = all->get("activities").as<ArrayRef>();
        activities->push(
            ASObject::make({{"t", "training"}, {"activityID", "t1"}, {"unt", "school"}, {"untT", "school_0"}}));
        accounts.store(id, "activities", activities);
    });
    run(city + R"(
press hud_citizens
wait VillagerPanel 60
press Ada Moss
press info_btn
wait WorkerInfoScreen 60
press card_evolve_btn
wait CityConfirmTrainScreen 60
press heal_btn
gone CityConfirmTrainScreen 60
run 2
)");
    EXPECT_THAT(contentOf("log"), HasSubstr("Begin Training" + ok));
    change([](localserver::Accounts& accounts, const std::string& id) {
        const ArrayRef activities = accounts.sections(id)->get("activities").as<ArrayRef>();
        for (const Value& activity : *activities)
            if (activity.object()->get("t").ToString() == "training")
                activity.object()->put("staT", activity.object()->getLong("staT", 0) - 7200);
        accounts.store(id, "activities", activities);
    });
    run(city + "wait ready_train 60\npress ready_train\nread Ada Moss 60\nrun 1\n");
    EXPECT_THAT(contentOf("log"), HasSubstr("Collect Training" + ok));
}

TEST_F(Play, TheCitysWindowsReachTheServerAndCloseWithTheirSubjects) {
    run(R"(
wait LoginScreen 60
press play_button
wait HubScreen 240
press menuitem_2
wait CityScreen 60
run 2
press hud_quests
read Eyes on the road 60
back
gone ProjectsScreen 60
open ResearchMenuScreen UI/CS_ResearchMenu.swf:ResearchMenu {"unit": "hall"}
run 1
press farm_0/button_research
read Opens rank 2 60
press button_completenow
wait CurrencyConfirmScreen 60
run 1
press buymidhc_btn
gone CurrencyConfirmScreen 60
run 1
open BuildingUpgradeScreen UI/CS_ModalBuildingUpgrade.swf:UpgradeModal {"unit": "nowhere"}
gone BuildingUpgradeScreen 60
open CityConfirmHealScreen UI/CS_ModalHealing.swf:ModalHealing {"villager": "nobody", "building": "farm"}
gone CityConfirmHealScreen 60
open MoraleScreen UI/MoraleScreen.swf:Morale
read Content people make more 60
)");
    const std::string log = contentOf("log");
    for (const char* answer : {"Begin research success", "Activity complete success"})
        EXPECT_THAT(log, HasSubstr(std::string(answer) + ": (QuenCore.ASObject) : ret : ok")) << answer;
    EXPECT_THAT(log, Not(HasSubstr("could not find movie clip")));
}

TEST_F(Play, ResultsLeadBackToTheMap) {
    const std::string results = "open PostCombatModalScreenCA UI/Global_PostgameModal.swf:PostgameModal ";
    run(R"(
wait LoginScreen 60
press play_button
wait HubScreen 240
)" + results +
        R"({"won": true, "numStars": 2, "serverObj": {"reward": {"baseRewardSet": {"cardXP": 40, "cur": {"caSoftC": 70}, "items": {"can": 3}}}}}
read VICTORY 60
run 1
press 50%,20%
read 70 60
press 50%,20%
wait CombatCampaignMapScreen 60
)" + results +
        R"({"serverObj": {"ret": "the battle doesn't count"}}
read DEFEAT 60
press 50%,20%
wait CombatCampaignMapScreen 60
)");
}

TEST_F(Play, RivalsRanksAndPrizesAreThere) {
    run(R"(
wait LoginScreen 60
press play_button
wait HubScreen 240
press btn_pvp
wait PvpHubScreen 60
read 6 of 6 still stand 60
press btn1
read 1 60
press btn2
read RANKS 2 - 10 60
press view_all_btn
wait PvpRewardInfoScreen 60
run 0.5
back
gone PvpRewardInfoScreen 60
press btn3
read to the next prize 60
press btn0
press refresh_btn
read 6 of 6 still stand 60
run 2
press 82%,46%
wait PrePvpCombatScreen 60
read You can win 60
back
gone PrePvpCombatScreen 60
)");
}

// The first three missions, a raid and a rival, and what they have brought; it is all there again the next day, and the
// event that has ended meanwhile pays its prize.
TEST_F(Play, ACampaignIsWonRaidedAndRemembered) {
    const std::string fight = R"(
wait BattleScreen 60
until PostCombatModalScreenCA 200 drag cardslot1/card_anchor 38%,52% 0.1; run 1 0.2; drag cardslot2/card_anchor 60%,52% 0.1; run 1 0.2
read VICTORY 30
run 1
press 50%,20%
run 1
press 50%,20%
)";
    const auto mission = [&](const std::string& id) {
        return "wait CombatCampaignMapScreen 60\nrun 0.5\npress " + id +
               "\nwait CAPreMissionModalScreen 60\nrun 0.5\npress next_btn\nwait CardDeckScreen 60\nrun 0.5\npress "
               "btn_start" +
               fight;
    };
    run(R"(
wait LoginScreen 60
press play_button
wait CombatHubScreen 240
press btn_pvp
wait PvpHubScreen 60
read 6 of 6 still stand 60
)"); // the rivals are as strong as he is now
    strengthenCards();
    run("wait CombatHubScreen 240\nrun 1\npress btn_battlemap\n" + mission("m1") + mission("m2") + mission("m3") + R"(
wait CombatCampaignMapScreen 60
run 0.5
press m1
wait CAPreMissionModalScreen 60
run 0.5
press btn_raid
wait RaidScreen 60
run 0.5
press raid_tickets_anchor/[0]/btn_raid
wait RaidResultsScreen 60
read RAID 1 60
run 2
press close_button
gone RaidResultsScreen 60
run 0.5
back
gone CAPreMissionModalScreen 60
back
gone CombatCampaignMapScreen 60
run 0.5
press btn_pvp
wait PvpHubScreen 60
read 6 of 6 still stand 60
run 0.5
press 82%,46%
wait PrePvpCombatScreen 60
run 0.5
press btn_start)" +
        fight + R"(
wait PvpHubScreen 60
read 5 of 6 still stand 60
read BEATEN 60
)");
    EXPECT_THAT(errors(), testing::IsEmpty());
    // As if he had fought all day.
    localserver::Accounts(folder + "/server").database().run("UPDATE score SET score = 500");
    run(R"(
wait HubScreen 240
read YOUR RANK 60
run 1
press close_button
gone PvpRewardRecievedScreen 60
press btn_battlemap
wait CombatCampaignMapScreen 60
run 0.5
press m4
wait CAPreMissionModalScreen 60
)",
        25);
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
