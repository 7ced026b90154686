// The real game while the server, the disk or its own files fail.
#include "tests/app/Faults.h"
#include "core/ClockShift.h"

#include <regex>

namespace {

// A copy of links, in which single files can be exchanged.
void linkAll(const fs::path& from, const fs::path& to) {
    // Who wants to change a file in the copy has to remove its link first, because writing through
    // the link would change the original. Folders come into being with the files in them, so an
    // empty one isn't copied.
    for (const auto& entry : fs::recursive_directory_iterator(from)) {
        const fs::path copy = to / entry.path().lexically_relative(from);
        fs::create_directories(copy.parent_path());
        // The target must be absolute, as a relative one would be looked up from the folder of the
        // link.
        if (entry.is_regular_file()) fs::create_symlink(fs::absolute(entry.path()), copy);
    }
}

// From the hub into the first hunt.
constexpr const char* kHunt = "close CombatHubScreen\n"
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

} // namespace

TEST_F(Faults, TheServerGoesAndComesBack) {
    // The game starts without a server here. The first OK therefore leads back to the login, and
    // the second one, after the player has been in the hub, leads to the hub again.
    stopServer();
    // Both remarks of a kind use the same entry. The new server has the port of the old one, so
    // the running game finds it without being told.
    play("wait LoginScreen 60\n"
         "press play_button\n"
         "read The server doesn't answer 60\n"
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
             "read The server doesn't answer 60\n" +
             picture("server_gone") +
             "# server comes\n"
             "run 1\n"
             "press ok_button\n"
             "wait HubScreen 240\n",
         {{"server comes", [this] { startServer(); }}, {"server goes", [this] { stopServer(); }}});
}

// His chat is asked for again and again, and nobody answers.
TEST_F(Faults, SomeSecondsWithoutANetworkEndNoBattle) {
    // The chat is opened and closed before the battle to set the repeated calls going. The server
    // is away for six seconds of the battle, and the last two lines check that the battle is still
    // there and that no message covers it. The line comes back with listen(), so the gateway
    // remembers the session.
    play("wait LoginScreen 60\n"
         "press play_button\n"
         "wait CombatHubScreen 240\n"
         "run 1\n"
         "press hud_chat_back\n"
         "wait ChatScreen 60\n"
         "run 1\n"
         "back\n"
         "gone ChatScreen 60\n"
         "run 1\n"
         "press btn_battlemap\n"
         "wait CombatCampaignMapScreen 60\n"
         "run 1\n"
         "press m1\n"
         "wait CAPreMissionModalScreen 60\n"
         "run 1\n"
         "press next_btn\n"
         "wait CardDeckScreen 60\n"
         "run 1\n"
         "press btn_start\n"
         "wait BattleScreen 60\n"
         "run 5\n"
         "# server goes\n"
         "run 6\n"
         "# server comes\n"
         "run 12\n"
         "wait BattleScreen 1\n"
         "gone PopupScreen 1\n",
         {{"server comes", [this] { listen(); }}, {"server goes", [this] { stopServer(); }}});
}

// In a lift or a tunnel he goes on, and what he has done there is kept.
TEST_F(Faults, HalfAMinuteWithoutANetworkCostsNothing) {
    // The button is pressed when the server has already gone, and its window closes all the same.
    // The payment has to wait in the game for half a minute, and six seconds with the server must
    // be enough to deliver it, without a message to the player.
    play("wait LoginScreen 60\n"
         "press play_button\n"
         "wait HubScreen 240\n"
         "press manage_btn\n"
         "wait CardDeckScreen 60\n"
         "run 1\n"
         "press Card.guard\n"
         "press action_btn\n"
         "wait CardInfoScreen 60\n"
         "run 1\n"
         "press gear0\n"
         "wait GadgetEquipScreen 60\n"
         "run 1\n"
         "# server goes\n"
         "press equipped_btn\n"
         "gone GadgetEquipScreen 60\n"
         "run 30 0.1\n"
         "# server comes\n"
         "run 6\n"
         "wait CardInfoScreen 1\n"
         "gone PopupScreen 1\n"
         "# it is paid\n",
         {{"server comes", [this] { listen(); }},
          {"server goes", [this] { stopServer(); }},
          {"it is paid", [this] {
               // The account starts with 500 and the part costs 100. A payment that was delivered
               // twice and counted twice would leave 300.
               EXPECT_EQ(warCoins(), 400);
               EXPECT_EQ(componentOf("guard", "armor"), 1);
           }}});
}

// His chat is what asks the server there.
TEST_F(Faults, ALostConnectionTakesNothingFromTheCity) {
    // Reads the time the server has noted for the city, which moves on when the game tells it
    // something.
    const auto toldAt = [this] { return accounts.section(account(), "cityData")->getLong("resT", 0); };
    std::int64_t before = 0;
    play("wait LoginScreen 60\npress play_button\nwait HubScreen 240\nrun 1\n"
         "press hud_chat_back\nwait ChatScreen 60\nrun 1\nback\ngone ChatScreen 20\n"
         "press menuitem_2\nwait CityScreen 60\nrun 4\n"
         "# server goes\n"
         "run 10\n"
         "read No connection 90\n"
         "# server comes\n"
         "press ok_button\n"
         "wait HubScreen 240\n"
         "# it has been told\n",
         {{"server goes",
           [&] {
               // The server is stopped before the time is read, so that no late call can move it
               // in between.
               stopServer();
               before = toldAt();
           }},
          {"server comes", [this] { listen(); }},
          {"it has been told", [&] { EXPECT_GT(toldAt(), before + 9); }}});
}

// The phone has ended the game meanwhile, and he starts it in vain first.
TEST_F(Faults, WhatIsDoneWithoutANetworkCountsHoursLater) {
    // This play ends while the server is still away, so the game is closed with a purchase that
    // nobody has heard of.
    play("wait LoginScreen 60\n"
         "press play_button\n"
         "wait HubScreen 240\n"
         "press manage_btn\n"
         "wait CardDeckScreen 60\n"
         "run 1\n"
         "press Card.guard\n"
         "press action_btn\n"
         "wait CardInfoScreen 60\n"
         "run 1\n"
         "press gear0\n"
         "wait GadgetEquipScreen 60\n"
         "run 1\n"
         "# server goes\n"
         "press equipped_btn\n"
         "gone GadgetEquipScreen 60\n",
         {{"server goes", [this] { stopServer(); }}});
    // Makes sure that the purchase hasn't reached the server yet. Otherwise the second half would
    // prove nothing.
    EXPECT_EQ(componentOf("guard", "armor"), 0);
    later = 5 * 3600;
    // Five hours are 18000 seconds for the game and 18000000 milliseconds here. The server lives
    // in this process and has to move along with the game, or the two would disagree about the
    // time.
    setClockShift(later * 1000);
    // The first OK is pressed in vain: the message goes and comes again. The purchase must survive
    // this failed start as well as the hours before it.
    play("read No connection 60\n"
         "press ok_button\n"
         "gone PopupScreen 60\n"
         "read No connection 60\n"
         "# server comes\n"
         "press ok_button\n"
         "wait HubScreen 240\n",
         {{"server comes", [this] { listen(); }}});
    // The shift holds for the whole process and would reach the tests after this one.
    setClockShift(0);
    EXPECT_EQ(warCoins(), 400);
    EXPECT_EQ(componentOf("guard", "armor"), 1);
}

// Nobody waits for ever: he fights when the server tells what was in the crate, and opens it when he is back.
TEST_F(Faults, ALateRewardDisturbsNoBattle) {
    // Just makes the account, so that there are quests to change.
    play("wait LoginScreen 60\npress play_button\nwait CombatHubScreen 240\nrun 1\n");
    const Value quests = accounts.value(account(), "quests");
    for (const Value& group : *quests.array())
        if (group.object()->get("group") == Value("daily_ca"))
            group.object()->put("quests", Json::decode(R"([{"open1": [1], "from": [0]}])"));
    accounts.store(account(), "quests", quests);
    // A held line is silence and not a failure: the call has been sent and no answer comes. The
    // player can leave the quests after eleven seconds and begin a battle. When the answer arrives
    // the crate must stay closed for three seconds of fighting, and it opens after he has quit.
    play("wait CombatHubScreen 240\nrun 1\npress menuitem_0\nwait QuestsScreen 20\nrun 1\n"
         "# the line is held\n"
         "press open1/collect_btn\nrun 11\n"
         "press menuitem_1\nwait CombatHubScreen 20\nrun 1\n"
         "press btn_battlemap\nwait CombatCampaignMapScreen 20\nrun 1\n"
         "press m1\nwait CAPreMissionModalScreen 20\nrun 1\n"
         "press next_btn\nwait CardDeckScreen 20\nrun 1\n"
         "press btn_start\nwait battle_begin 120\n"
         "# the line is free\n"
         "run 3\ngone GachaScreen 1\n"
         "back\nwait btn_quit 20\npress btn_quit\nrun 1\npress yes_button\n"
         "wait GachaScreen 60\n",
         {{"the line is held", [this] { hold(true); }}, {"the line is free", [this] { hold(false); }}});
}

// The few words of the first screens come with the program.
TEST_F(Faults, ANewcomerReadsHisOwnLanguageBeforeAnythingHasCome) {
    // The game inherits the environment of this process, so the language is set here and taken
    // back at the end for the other tests.
    setenv("LANG", "de_DE.UTF-8", 1);
    // With no server the German words can't have come from it.
    stopServer();
    play("wait LoginScreen 60\n"
         "read SPIELEN 1\n"
         "press play_button\n"
         "read Keine Verbindung 60\n"
         "read Der Server antwortet nicht 1\n");
    unsetenv("LANG");
}

TEST_F(Faults, TheServerEndsTheSession) {
    // Three ways to lose a session, with different outcomes. Maintenance shows the server's own
    // words until it is over, another device is told with a message, and a session the server no
    // longer knows is replaced without asking. The short absences make the game turn to the server
    // again.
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
               // Starting the server anew isn't enough for this, as the sessions are also kept
               // with the accounts and a game would go on with its own. The record is emptied
               // while the server is down, and the new gateway has nothing in memory either.
               accounts.store(account(), localserver::Server::kSessionSection, ASObject::make());
               startServer();
           }}});
}

// A new version of the server, for instance. The player doesn't notice, and both are paid.
TEST_F(Faults, ABattleAndAHuntOutliveTheServer) {
    // The gateway's memory is lost and the accounts stay, so whatever a running battle or hunt
    // needs for its payment has to be found there or come from the game.
    const auto startAnew = [this] {
        stopServer();
        startServer();
    };
    const std::string go = "# the server starts anew\n", end = "run 2\n# it is paid\n";
    // The server changes five seconds into the battle. After that the four cards are dragged onto
    // the field again and again until the result appears, for at most 300 seconds.
    play("wait LoginScreen 60\npress play_button\nwait CombatHubScreen 240\nrun 1\n"
         "press btn_battlemap\nwait CombatCampaignMapScreen 60\nrun 1\n"
         "press m1\nwait CAPreMissionModalScreen 60\nrun 1\n"
         "press next_btn\nwait CardDeckScreen 60\nrun 1\n"
         "press btn_start\nwait battle_begin 240\nrun 5\n" +
             go +
             "until PostCombatModalScreenCA 300 drag cardslot1/card_anchor 38%,56%; drag cardslot2/card_anchor "
             "38%,56%; drag cardslot3/card_anchor 38%,56%; drag cardslot4/card_anchor 38%,56%\n" +
             end,
         {{"the server starts anew", startAnew}, {"it is paid", [&] { EXPECT_EQ(winsOf("battleMission", "m1"), 1); }}});
    // The account exists by now, so this play starts in the hub without a login. Exactly one win
    // is expected, as a result that is told again mustn't be counted again.
    play("wait CombatHubScreen 240\nrun 1\n" + std::string(kHunt) + go + "hunt 200\nwait PostCombatModalScreenSH 60\n" +
             end,
         {{"the server starts anew", startAnew}, {"it is paid", [&] { EXPECT_EQ(winsOf("shootMission", "sh1"), 1); }}});
}

// He has begun and won it in a tunnel, and the phone has ended the game there.
TEST_F(Faults, ABattleWithoutANetworkCounts) {
    // The line is held before the battle is started, so neither its beginning nor its end is
    // answered. The play ends with the result on the screen and the line still held.
    play("wait LoginScreen 60\npress play_button\nwait CombatHubScreen 240\nrun 1\n"
         "press btn_battlemap\nwait CombatCampaignMapScreen 60\nrun 1\n"
         "press m1\nwait CAPreMissionModalScreen 60\nrun 1\n"
         "press next_btn\nwait CardDeckScreen 60\nrun 2\n"
         "# the tunnel begins\n"
         "press btn_start\nwait battle_begin 240\n"
         "until PostCombatModalScreenCA 300 drag cardslot1/card_anchor 38%,56%; drag cardslot2/card_anchor "
         "38%,56%; drag cardslot3/card_anchor 38%,56%; drag cardslot4/card_anchor 38%,56%\n",
         {{"the tunnel begins", [this] { hold(true); }}});
    // Has to come before the next play, whose calls would wait as well.
    hold(false);
    // Nothing is pressed: starting the game and reaching the hub is enough for the win to be on
    // the account.
    play("wait CombatHubScreen 240\n");
    EXPECT_EQ(winsOf("battleMission", "m1"), 1);
}

// It may have other rules, so the battle doesn't count, and he reads why. The next game has what came last.
TEST_F(Faults, NewContentEndsABattle) {
    const std::string next = folder / "content";
    linkAll(ZOL_CONTENT, next);
    // The battle is under way when the content changes, and the script gives the game up to 600
    // seconds to notice. The content changes a second time while the message is open. After OK and
    // a short absence no further message may come, which shows that the game has fetched the
    // latest content and not the one it was told about.
    play("wait LoginScreen 60\npress play_button\nwait CombatHubScreen 240\nrun 1\n"
         "press btn_battlemap\nwait CombatCampaignMapScreen 60\nrun 1\n"
         "press m1\nwait CAPreMissionModalScreen 60\nrun 1\n"
         "press next_btn\nwait CardDeckScreen 60\nrun 1\n"
         "press btn_start\nwait battle_begin 240\nrun 5\n"
         "# new content\n"
         "until PopupScreen 600 run 20 0.2\n"
         "read There is new content 1\n"
         "# newer content\n"
         "press ok_button\n"
         "wait CombatHubScreen 240\n"
         "away 0.1\n"
         "run 1\n"
         "gone PopupScreen 1\n"
         "# it is there\n",
         {{"new content",
           [&] {
               // One more file makes it new content. The second version has another word of the
               // same length, so the size alone doesn't tell the two apart.
               std::ofstream(next + "/news") << "some";
               readContent(next);
           }},
          {"newer content",
           [&] {
               std::ofstream(next + "/news") << "more";
               readContent(next);
           }},
          {"it is there", [&] { EXPECT_TRUE(fs::exists(folder / ("game/cache/" + content->tableName()))); }}});
}

TEST_F(Faults, AFullDiskIsToldAndTheGameGoesOnWhenThereIsRoom) {
    // What the game writes first is the table of contents, each try under a name of its own until it is whole.
    const std::string table = folder / ("game/cache/" + content->tableName() + ".");
    // The folder must be there before the links, since the game hasn't run yet and hasn't made it.
    fs::create_directories(folder / "game/cache");
    // Writing to /dev/full fails as on a disk without room. The names are those of the first
    // hundred tries, so trying again under the next number doesn't help the game either.
    for (int i = 0; i < 100; i++) fs::create_symlink("/dev/full", table + std::to_string(i) + ".part");
    play("wait LoginScreen 60\n"
         "press play_button\n"
         "read This device is full 60\n" +
             picture("disk_full") +
             "# room\n"
             "press ok_button\n"
             "wait HubScreen 240\n",
         {{"room", [this] {
               // Takes away just the links and leaves what the game may have written itself. The
               // next try then meets an ordinary folder with room.
               for (const auto& entry : fs::directory_iterator(folder / "game/cache"))
                   if (entry.is_symlink()) fs::remove(entry);
           }}});
}

// Phones do that when they run out of room.
TEST_F(Faults, FilesThatHaveGoneMeanwhileAreFetchedAgain) {
    // The cache vanishes under the running game, which notices when it opens the city. The server
    // is there the whole time, so OK leads to a fresh start and the city opens at the second
    // attempt.
    play("wait LoginScreen 60\n"
         "press play_button\n"
         "wait CombatHubScreen 240\n"
         "run 1\n"
         "# the cache is cleared\n"
         "press menuitem_2\n"
         "read city couldn't be loaded 60\n"
         "press ok_button\n"
         "wait HubScreen 240\n"
         "press menuitem_2\n"
         "wait CityScreen 60\n"
         "press farm_0\n",
         {{"the cache is cleared", [this] { fs::remove_all(folder / "game/cache"); }}});
}

// The briefing waits for it. He taps twice while nothing seems to happen, and then on what gives him more hunts.
TEST_F(Faults, ABriefingWhoseFileHasGoneOpensOnce) {
    play("wait LoginScreen 60\npress play_button\nwait HubScreen 240\n");
    // The hunt has been won before and its extra attempts are used up, so the briefing offers
    // btn_reset. Without this record the script would have nothing to press there.
    accounts.store(account(), "shootMission",
                   ASObject::make({{"sh1", ASObject::make({{"stars", 7}, {"wins", 1}, {"attempts", 1}})},
                                   {"shloot", ASObject::make({{"time", Date::currentTimeSecs()}, {"count", 3}})}}));
    // The file stays away until the second remark, so both taps fall into the time of waiting. The
    // drags over no distance are two quick taps, on the reset button and on a point of the page.
    // At the end a single "back" must close the briefing: a second one beneath it would still be
    // showing.
    play("wait HubScreen 240\nclose CombatHubScreen\n"
         "open ShooterHubScreen UI/Global_Hub.swf:HubScreen_SH\nrun 1\n"
         "press btn_battlemap\nwait ShooterCampaignMapScreen 60\nrun 1\n"
         "# the file is gone\n"
         "press sh1\nrun 1\npress 31%,69%\n"
         "# it can be fetched\n"
         "wait btn_reset 60\nrun 1\n"
         "drag btn_reset +0%,+0% 0.1\ndrag 67%,79% +0%,+0% 0.1\nrun 1\n"
         "read 3 of 3 left 5\n"
         "back\ngone SHPreMissionModalScreen 5\n",
         {{"the file is gone",
           [this] {
               // With the cache gone and the server stopped the briefing's file can be had from
               // nowhere, so it has to wait.
               fs::remove_all(folder / "game/cache");
               stopServer();
           }},
          {"it can be fetched", [this] { startServer(); }}});
}

// An error in a frame is reported and starts the game over; one that comes again is told.
TEST_F(Faults, ErrorsThatComeWithEachStartAreTold) {
    std::vector<std::string> reports;
    // The game is a process of its own, so what is collected here was logged on the server's side.
    // The list belongs to this test, and the logger has to be taken back before it goes.
    Log::setLogger({}, {}, [&](std::string_view line) { reports.emplace_back(line); });
    const std::string damaged = folder / "content";
    linkAll(ZOL_CONTENT, damaged);
    // The link is removed first, otherwise the broken text would be written into the original
    // content.
    fs::remove(damaged + "/quests.jsn");
    std::ofstream(damaged + "/quests.jsn") << "{ no JSON";
    readContent(damaged);
    // OK is pressed after the content has been mended. Before that each start would meet the same
    // broken file and end with the same message.
    play("wait LoginScreen 60\n"
         "press play_button\n"
         "read data couldn't be loaded 240\n" +
             picture("damaged_data") +
             "# mended\n"
             "press ok_button\n"
             "wait HubScreen 240\n",
         {{"mended", [this] { readContent(ZOL_CONTENT); }}});
    Log::setLogger({}, {}, {});
    EXPECT_THAT(reports, testing::Contains(testing::HasSubstr("JSON line")));
}

// The gate has one rank only: that it is through with the next is told by itself, refused, and told by each start.
TEST_F(Faults, WhatTheCityTellsByItselfEndsTheGameOnce) {
    // Makes the account, whose activities are then changed while no game is running.
    play("wait LoginScreen 60\n"
         "press play_button\n"
         "wait HubScreen 240\n");
    const ArrayRef activities = accounts.value(account(), "activities").as<ArrayRef>();
    // An upgrade that began at time 1 is long over, so the game takes it for finished as soon as
    // it opens the city.
    activities->push(ASObject::make(
        {{"t", "upgrade_building"}, {"activityID", "x"}, {"unt", "gate"}, {"untT", "gate_0"}, {"staT", 1}}));
    accounts.store(account(), "activities", activities);
    // The loading screen must come once, after the refusal. The game is then back in the city, and
    // eight seconds later it must still be there, so the same news hasn't ended it again.
    play("wait HubScreen 240\n"
         "run 1\n"
         "press menuitem_2\n"
         "wait LoadingScreen 60\n"
         "wait CityScreen 240\n"
         "run 8\n"
         "wait CityScreen 1\n");
}

TEST_F(Faults, AScreenWithoutItsFilesDoesNotStopTheGame) {
    // The game gets this folder as its data when play() builds the command, so it has to be set
    // before.
    data = folder / "data";
    linkAll(ZOL_DATA, data);
    // Stops the test if there was no such file, as it would then show nothing about a missing one.
    ASSERT_TRUE(fs::remove(data + "/resources/UI/Global_Settings.swf"));
    // Two kinds of missing things: a window without its movie still opens and can be closed, and a
    // battle whose preset doesn't exist is told and leads to the map after OK.
    play("wait LoginScreen 60\n"
         "press play_button\n"
         "wait HubScreen 240\n"
         "press pref_button\n" +
         picture("missing_movie") +
         "press close_button\n"
         "gone SettingsScreen 60\n"
         "open BattleScreen UI/BattleScreen.swf:BattleScreen {\"preset\": \"nowhere\"}\n"
         "read data couldn't be loaded 60\n"
         "press ok_button\n"
         "wait CombatCampaignMapScreen 60\n");
}

// What the player sees and what he pays follow from what the server has, whatever has changed since he looked.
TEST_F(Faults, GearIsPaidForOnce) {
    // The steps from the hub to the first piece of gear of a card. The game has to stand in the
    // hub, which is why the script goes back several times between two cards.
    const auto pageOf = [](const std::string& card) {
        return "press manage_btn\nwait CardDeckScreen 60\nrun 1\npress Card." + card +
               "\npress action_btn\nwait CardInfoScreen 60\nrun 1\npress gear0\nwait GadgetEquipScreen 60\nrun 1\n";
    };
    const fs::path dearer = folder / "content";
    linkAll(ZOL_CONTENT, dearer);
    std::stringstream units;
    // Read completely before the link is removed, since the new file is written under the same
    // name.
    units << std::ifstream(dearer / "zo_units.jsn").rdbuf();
    fs::remove(dearer / "zo_units.jsn");
    std::ofstream(dearer / "zo_units.jsn")
        << std::regex_replace(units.str(), std::regex(R"("caSoftC": 100\}, "items")"), R"("caSoftC": 200}, "items")");

    // The money tells the story: 500 at first, and still 500 when the old price is refused. Then
    // 200 are paid, which leaves 300. The other device leaves 250, making a part takes 60 of them,
    // and the remaining 190 are too little for the last price of 200.
    play("wait LoginScreen 60\npress play_button\nwait HubScreen 240\n" + pageOf("guard") +
             "# the price rises\n"
             "press equipped_btn\n"
             "read There is new content 60\n"
             "press ok_button\n"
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
               // The player had agreed to 100, so the dearer price mustn't be taken without his
               // seeing it.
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
               // The other login ends the game's session, and the record changes while the page
               // still offers the part. The press must therefore be refused, and the reloaded page
               // shows it in place.
               logInElsewhere();
               const auto change = [this](const char* section, const std::string& from, const std::string& to) {
                   std::string text = Json::encode(accounts.section(account(), section));
                   // Works on the encoded text. If the expected piece isn't found, replace()
                   // throws, so a record that looks different is noticed here and not by a
                   // puzzling result later.
                   text.replace(text.find(from), from.size(), to);
                   accounts.store(account(), section, Json::decode(text));
               };
               change("battleCards", R"("roamer":{)", R"("roamer":{"comp":{"edge":{"level":1}},)");
               // The 300 must be what the purchase before has left, or the text isn't found.
               change("userDetails", R"("caSoftC":300)", R"("caSoftC":250)");
               change("inventory", R"("items":{)", R"("items":{"unitplate":{"c":4},"screws":{"c":9},"strap":{"c":9},)");
           }},
          {"too little is left", [this] {
               // The part for roamer is there from the other device, and the game's own press
               // hasn't been paid for on top.
               EXPECT_EQ(warCoins(), 190);
               EXPECT_EQ(componentOf("roamer", "edge"), 1);
               EXPECT_EQ(componentOf("hounds", "edge"), 0);
           }}});
}

// What he has done on the other device is kept, and the next hunt starts as usual.
TEST_F(Faults, AWeaponIsImprovedElsewhereDuringAHunt) {
    // The first hunt is played to its end although the session was lost at its start, and the
    // player hears of it afterwards. The second one is played with a new session and has to count.
    play("wait LoginScreen 60\npress play_button\nwait HubScreen 240\nrun 1\n" + std::string(kHunt) +
             "# improved elsewhere\n"
             "hunt 200\n"
             "read Your session has ended 60\n"
             "press ok_button\n"
             "wait CombatHubScreen 240\n"
             "run 1\n"
             "# kept\n" +
             kHunt + "hunt 200\nwait PostCombatModalScreenSH 60\nrun 2\n# won\n",
         {{"improved elsewhere",
           [this] {
               logInElsewhere();
               // A deep copy, so the record the server has changes with store() and not bit by bit
               // before it.
               const ObjectRef gear = accounts.section(account(), "shooter")->copyDeep();
               gear->get("rifle").object()->put("evolution", 1);
               accounts.store(account(), "shooter", gear);
           }},
          {"kept",
           [this] {
               // The game began its hunt with the older weapon. Its late report must neither put
               // that one back nor count the hunt.
               EXPECT_EQ(accounts.section(account(), "shooter")->get("rifle").object()->get("evolution"), Value(1));
               EXPECT_FALSE(accounts.section(account(), "shootMission")->hasOwnProperty("sh1"));
           }},
          {"won", [this] {
               // The new star must also survive a hunt that is paid, when the game's own state is
               // sent to the server.
               EXPECT_EQ(accounts.section(account(), "shooter")->get("rifle").object()->get("evolution"), Value(1));
               EXPECT_TRUE(accounts.section(account(), "shootMission")->hasOwnProperty("sh1"));
           }}});
}

// What a server doesn't take is told once: a payment that came back with each start would lock him out.
TEST_F(Faults, APaymentThatIsRefusedDoesNotComeBack) {
    // The game inherits this and offers the test shop. It is taken back below, so that the other
    // tests play without it.
    setenv("ZOL_TEST_SHOP", "1", 1);
    // The refusal sends the player through the loading screen to the hub. The three seconds after
    // that give the game time to bring the payment up again, if it still had it.
    play("wait LoginScreen 60\n"
         "press play_button\n"
         "wait HubScreen 240\n"
         "run 1\n"
         "press menuitem_4\n"
         "wait StoreScreen 30\n"
         "run 1\n"
         "drag 50%,75% 50%,25%\n"
         "run 1\n"
         "press gems1\n"
         "wait PopupScreen 20\n"
         "run 1\n"
         "press yes_button\n"
         "wait LoadingScreen 60\n"
         "wait HubScreen 240\n"
         "run 3\n");
    unsetenv("ZOL_TEST_SHOP");
    std::stringstream own;
    own << std::ifstream(folder / "game/preferences.json").rdbuf();
    // An open payment would stand in the game's own preferences with its productId and be sent at
    // the next start. After the refusal no trace of it may be left.
    EXPECT_THAT(own.str(), testing::Not(testing::HasSubstr("productId")));
}
