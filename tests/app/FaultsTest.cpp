// The real game while the server, the disk or its own files fail. The test is the server and acts on the script's
// remarks.
#include "core/Date.h"
#include "core/Log.h"
#include "localserver/HttpServer.h"
#include "tests/TempFolder.h"
#include "tests/localserver/Requests.h"

#include <gmock/gmock.h>

#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <functional>
#include <map>
#include <regex>
#include <sstream>

using namespace QuenCore;
namespace fs = std::filesystem;

namespace {

constexpr const char* kSecret = "2F8A7A0E-6A3D-4B7F-9C21-5D0E8A4B6F37";

// A copy of links, in which single files can be exchanged.
void linkAll(const fs::path& from, const fs::path& to) {
    for (const auto& entry : fs::recursive_directory_iterator(from)) {
        const fs::path copy = to / entry.path().lexically_relative(from);
        fs::create_directories(copy.parent_path());
        if (entry.is_regular_file()) fs::create_symlink(entry.path(), copy);
    }
}

class Faults : public testing::Test {
protected:
    Faults() { startServer(); }

    void startServer() {
        gateway = std::make_unique<localserver::Gateway>(accounts, *content, kSecret);
        gateway->setTemplate("seasoned");
        gateway->hurry();
        server = std::make_unique<localserver::HttpServer>(*gateway, *content, port);
        port = server->port();
    }
    void stopServer() { server.reset(); }
    void readContent(const fs::path& from) {
        stopServer();
        content = std::make_unique<localserver::ContentStore>(from);
        startServer();
    }

    // What the script remarks ("# name") happens here; the game goes on afterwards.
    using Events = std::map<std::string, std::function<void()>>;
    void play(const std::string& script, const Events& events = {}) {
        std::ofstream out(folder / "script");
        std::istringstream lines(script);
        int waits = 0;
        for (std::string text; std::getline(lines, text);) {
            out << text << "\n";
            if (text.starts_with("# ")) out << "file " << folder / ("happened" + std::to_string(waits++)) << " 60\n";
        }
        out.close();
        int happened = 0;
        const std::string address = "http://127.0.0.1:" + std::to_string(port) + "/";
        const std::string command = "ASAN_OPTIONS=detect_leaks=0 ZOL_SESSION_SECRET=" + std::string(kSecret) +
                                    " ZOL_SERVER=" + address + " ZOL_CONTENT=" + address +
                                    "content/ " ZOL_BUILD_DIR "/game --size 540x960 --state " + folder / "game" +
                                    " --data " + data + " --script " + folder / "script" + " 2>" + folder / "log";
        std::FILE* game = popen(command.c_str(), "r");
        ASSERT_TRUE(game);
        char line[1000];
        std::string printed;
        while (std::fgets(line, sizeof line, game)) {
            printed += line;
            const std::string text(line, std::string_view(line).find('\n'));
            if (!text.starts_with("# ")) continue;
            events.at(text.substr(2))();
            std::ofstream(folder / ("happened" + std::to_string(happened++)));
        }
        if (pclose(game) == 0) return;
        std::stringstream log;
        log << std::ifstream(folder / "log").rdbuf();
        FAIL() << printed << log.str();
    }

    // To be looked at by people.
    static std::string picture(const std::string& name) {
        return "run 1\npicture " ZOL_BUILD_DIR "/pictures/faults_" + name + ".png\n";
    }

    std::string account() { return *accounts.database().run("SELECT id FROM account")[0][0]; }
    // As the server has it.
    std::int64_t warCoins() { return accounts.section(account(), "userDetails")->getLong("caSoftC", 0); }
    std::int32_t componentOf(const char* card, const char* component) {
        const Value components = accounts.section(account(), "battleCards")->get(card).object()->get("comp");
        const Value own = components.isObject() ? components.object()->get(component) : Value();
        return own.isObject() ? own.object()->getInteger("level", 0) : 0;
    }

    // Another device with the same account.
    void logInElsewhere() {
        const std::string id = account();
        const std::int64_t now = Date::currentTimeMillis();
        const std::string proof = Util::MD5Hash(id + accounts.secretOf(id) + std::to_string(now));
        const std::string reply = gateway->answer("batch", loginBody(id, proof, now, {"", "", kSecret}, now));
        EXPECT_THAT(reply, testing::HasSubstr("sessionID"));
    }

    const TempFolder folder;
    std::string data = ZOL_DATA;
    std::unique_ptr<localserver::ContentStore> content = std::make_unique<localserver::ContentStore>(ZOL_CONTENT);
    localserver::Accounts accounts{""};
    std::unique_ptr<localserver::Gateway> gateway;
    std::unique_ptr<localserver::HttpServer> server;
    int port = 0;
};

} // namespace

TEST_F(Faults, TheServerGoesAndComesBack) {
    stopServer();
    play("wait LoginScreen 60\n"
         "press play_button\n"
         "read Failed to connect to server 60\n"
         "read No connection 1\n" +
             picture("no_server") +
             "# server comes\n"
             "press ok_button\n"
             "wait LoginScreen 60\n"
             "press play_button\n"
             "wait HubScreen 240\n"
             "# server goes\n"
             "run 1\n"
             "away 0.1\n"
             "read Failed to connect to server 60\n" +
             picture("server_gone") +
             "# server comes\n"
             "run 1\n"
             "press ok_button\n"
             "wait HubScreen 240\n",
         {{"server comes", [this] { startServer(); }}, {"server goes", [this] { stopServer(); }}});
}

// The few words of the first screens come with the program.
TEST_F(Faults, ANewcomerReadsHisOwnLanguageBeforeAnythingHasCome) {
    setenv("LANG", "de_DE.UTF-8", 1);
    stopServer();
    play("wait LoginScreen 60\n"
         "read SPIELEN 1\n"
         "press play_button\n"
         "read Keine Verbindung 60\n"
         "read Der Server antwortet nicht 1\n");
    unsetenv("LANG");
}

TEST_F(Faults, TheServerEndsTheSession) {
    play("wait LoginScreen 60\n"
         "press play_button\n"
         "wait HubScreen 240\n"
         "# maintenance\n"
         "away 0.1\n"
         "read Back at noon 60\n" +
             picture("maintenance") +
             "press ok_button\n" // still closed
             "gone PopupScreen 60\n"
             "read Back at noon 60\n"
             "# open again\n"
             "press ok_button\n"
             "wait HubScreen 240\n"
             "# another device\n"
             "away 0.1\n"
             "read Your session has ended 60\n" +
             picture("session_taken") +
             "press ok_button\n"
             "wait HubScreen 240\n"
             "# sessions forgotten\n"
             "away 0.1\n"
             "wait LoadingScreen 60\n" // by itself, without a question
             "wait HubScreen 240\n",
         {{"maintenance", [this] { gateway->setMaintenance("Back at noon"); }},
          {"open again", [this] { gateway->setMaintenance(""); }},
          {"another device", [this] { logInElsewhere(); }},
          {"sessions forgotten", [this] {
               stopServer();
               startServer();
           }}});
}

TEST_F(Faults, AFullDiskIsToldAndTheGameGoesOnWhenThereIsRoom) {
    // What the game writes first is the table of contents, each try under a name of its own until it is whole.
    const std::string table = folder / ("game/cache/" + content->tableName() + ".");
    fs::create_directories(folder / "game/cache");
    for (int i = 0; i < 100; i++) fs::create_symlink("/dev/full", table + std::to_string(i) + ".part");
    play("wait LoginScreen 60\n"
         "press play_button\n"
         "read Device storage is full 60\n" +
             picture("disk_full") +
             "# room\n"
             "press ok_button\n"
             "wait HubScreen 240\n",
         {{"room", [this] {
               for (const auto& entry : fs::directory_iterator(folder / "game/cache"))
                   if (entry.is_symlink()) fs::remove(entry);
           }}});
}

// Phones do that when they run out of room.
TEST_F(Faults, FilesThatHaveGoneMeanwhileAreFetchedAgain) {
    play("wait LoginScreen 60\n"
         "press play_button\n"
         "wait CombatHubScreen 240\n"
         "run 1\n"
         "# the cache is cleared\n"
         "press menuitem_2\n"
         "read ground is missing 60\n"
         "press ok_button\n"
         "wait HubScreen 240\n"
         "press menuitem_2\n"
         "wait CityScreen 60\n"
         "press farm_0\n",
         {{"the cache is cleared", [this] { fs::remove_all(folder / "game/cache"); }}});
}

// An error in a frame is reported and starts the game over; one that comes again is told.
TEST_F(Faults, ErrorsThatComeWithEachStartAreTold) {
    std::vector<std::string> reports;
    Log::setLogger({}, {}, [&](std::string_view line) { reports.emplace_back(line); });
    const std::string damaged = folder / "content";
    linkAll(ZOL_CONTENT, damaged);
    fs::remove(damaged + "/quests.jsn");
    std::ofstream(damaged + "/quests.jsn") << "{ no JSON";
    readContent(damaged);
    play("wait LoginScreen 60\n"
         "press play_button\n"
         "read Failed to load data 240\n" +
             picture("damaged_data") +
             "# mended\n"
             "press ok_button\n"
             "wait HubScreen 240\n",
         {{"mended", [this] { readContent(ZOL_CONTENT); }}});
    Log::setLogger({}, {}, {});
    EXPECT_THAT(reports, testing::Contains(testing::HasSubstr("JSON line")));
}

TEST_F(Faults, AScreenWithoutItsFilesDoesNotStopTheGame) {
    data = folder / "data";
    linkAll(ZOL_DATA, data);
    ASSERT_TRUE(fs::remove(data + "/resources/UI/Global_Settings.swf"));
    play("wait LoginScreen 60\n"
         "press play_button\n"
         "wait HubScreen 240\n"
         "press pref_button\n" +
         picture("missing_movie") +
         "press close_button\n"
         "gone SettingsScreen 60\n"
         "open BattleScreen UI/BattleScreen.swf:BattleScreen {\"preset\": \"nowhere\"}\n"
         "wait CombatCampaignMapScreen 60\n");
}

// What the player sees and what he pays follow from what the server has, whatever has changed since he looked.
TEST_F(Faults, GearIsPaidForOnce) {
    const auto pageOf = [](const std::string& card) {
        return "press manage_btn\nwait CardDeckScreen 60\nrun 1\npress Card." + card +
               "\npress action_btn\nwait CardInfoScreen 60\nrun 1\npress gear0\nwait GadgetEquipScreen 60\nrun 1\n";
    };
    const fs::path dearer = folder / "content";
    linkAll(ZOL_CONTENT, dearer);
    std::stringstream units;
    units << std::ifstream(dearer / "zo_units.jsn").rdbuf();
    fs::remove(dearer / "zo_units.jsn");
    std::ofstream(dearer / "zo_units.jsn")
        << std::regex_replace(units.str(), std::regex(R"("caSoftC": 100\}, "items")"), R"("caSoftC": 200}, "items")");

    play("wait LoginScreen 60\npress play_button\nwait HubScreen 240\n" + pageOf("guard") +
             "# the price rises\n"
             "press equipped_btn\n"
             "wait LoadingScreen 60\n" // the server doesn't know him any more: he comes again, with the new data
             "wait HubScreen 240\n"
             "# nothing is paid\n" +
             pageOf("guard") +
             "press equipped_btn\n"
             "gone GadgetEquipScreen 60\n"
             "read 300 10\n"
             "run 1\n"
             "# the new price is paid\n"
             "back\nrun 1\nback\nrun 1\n" +
             pageOf("roamer") +
             "# another device puts it on\n"
             "press equipped_btn\n"
             "read Your session has ended 60\n"
             "press ok_button\n"
             "wait HubScreen 240\n" +
             pageOf("roamer") +
             "read IN PLACE 10\n"
             "back\nrun 1\nback\nrun 1\nback\nrun 1\n" +
             pageOf("hounds") +
             "press upgrade_soft_btn\n" // what it costs to make one is missing afterwards
             "read 190 10\n"
             "press equipped_btn\n"
             "wait InsufficientFundsScreen 60\n"
             "run 1\n"
             "# too little is left\n",
         {{"the price rises", [&] { readContent(dearer); }},
          {"nothing is paid",
           [this] {
               EXPECT_EQ(warCoins(), 500);
               EXPECT_EQ(componentOf("guard", "armor"), 0);
           }},
          {"the new price is paid",
           [this] {
               EXPECT_EQ(warCoins(), 300);
               EXPECT_EQ(componentOf("guard", "armor"), 1);
           }},
          {"another device puts it on",
           [this] {
               logInElsewhere();
               const auto change = [this](const char* section, const std::string& from, const std::string& to) {
                   std::string text = Json::encode(accounts.section(account(), section));
                   text.replace(text.find(from), from.size(), to);
                   accounts.store(account(), section, Json::decode(text));
               };
               change("battleCards", R"("roamer":{)", R"("roamer":{"comp":{"edge":{"level":1}},)");
               change("userDetails", R"("caSoftC":300)", R"("caSoftC":250)");
               change("inventory", R"("items":{)", R"("items":{"unitplate":{"c":4},"screws":{"c":9},"strap":{"c":9},)");
           }},
          {"too little is left", [this] {
               EXPECT_EQ(warCoins(), 190);
               EXPECT_EQ(componentOf("roamer", "edge"), 1);
               EXPECT_EQ(componentOf("hounds", "edge"), 0);
           }}});
}

// What he has done on the other device is kept, and the next hunt starts as usual.
TEST_F(Faults, AWeaponIsImprovedElsewhereDuringAHunt) {
    const std::string hunt = "close CombatHubScreen\n"
                             "open ShooterHubScreen UI/Global_Hub.swf:HubScreen_SH\n"
                             "run 1\n"
                             "press btn_battlemap\n"
                             "wait ShooterCampaignMapScreen 60\n"
                             "run 1\n"
                             "press sh1\n"
                             "wait SHPreMissionModalScreen 60\n"
                             "run 1\n"
                             "press btn_next\n"
                             "wait fireBtn 60\n"
                             "run 3\n";
    play("wait LoginScreen 60\npress play_button\nwait HubScreen 240\nrun 1\n" + hunt +
             "# improved elsewhere\n"
             "hunt 200\n"
             "read Your session has ended 60\n"
             "press ok_button\n"
             "wait CombatHubScreen 240\n"
             "run 1\n"
             "# kept\n" +
             hunt + "hunt 200\nwait PostCombatModalScreenSH 60\nrun 2\n# won\n",
         {{"improved elsewhere",
           [this] {
               logInElsewhere();
               const ObjectRef gear = accounts.section(account(), "shooter")->copyDeep();
               gear->get("rifle").object()->put("evoLvl", 1);
               accounts.store(account(), "shooter", gear);
           }},
          {"kept",
           [this] {
               EXPECT_EQ(accounts.section(account(), "shooter")->get("rifle").object()->get("evoLvl"), Value(1));
               EXPECT_FALSE(accounts.section(account(), "shootMission")->hasOwnProperty("sh1"));
           }},
          {"won", [this] {
               EXPECT_EQ(accounts.section(account(), "shooter")->get("rifle").object()->get("evoLvl"), Value(1));
               EXPECT_TRUE(accounts.section(account(), "shootMission")->hasOwnProperty("sh1"));
           }}});
}
