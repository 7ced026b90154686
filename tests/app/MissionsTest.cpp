// Every mission is lost by a player who does nothing and won by one who drags strong cards onto the field. The server
// runs each battle again: it counts only when it comes out as the screen has shown it.
#include "tests/app/HostedGame.h"
#include "tests/app/WonMissions.h"

#include "core/ASObject.h"

#include <sstream>

namespace {

class Missions : public HostedGame {
protected:
    using HostedGame::HostedGame;

    std::string account() { return *accounts.database().run("SELECT id FROM account")[0][0]; }

    void strengthen() {
        const std::string id = account();
        const ObjectRef cards = accounts.section(id, "battleCards"), details = accounts.section(id, "userDetails");
        for (const auto& [type, card] : *cards) {
            card.object()->put("xp", 30000);
            card.object()->put("evo", 2);
        }
        for (const char* energy : {"caEEnergy", "caEEnergyMax"}) details->put(energy, 900);
        accounts.store(id, "battleCards", cards);
        accounts.store(id, "userDetails", details);
    }

    void winAllBefore(int mission) {
        accounts.store(account(), "battleMission", wonBefore("m" + std::to_string(mission), content));
    }

    static std::string begin(const std::string& mission) {
        return R"(open BattleScreen UI/BattleScreen.swf:BattleScreen {"campaignMissionID": ")" + mission +
               "\"}\nwait battle_begin 240\n";
    }
    static std::string end(const std::string& picture) {
        return "run 3\npicture " ZOL_BUILD_DIR "/pictures/" + picture + ".png\n";
    }
};

struct Chapter {
    int first, last;
};
void PrintTo(const Chapter& chapter, std::ostream* out) { *out << 'm' << chapter.first << " to m" << chapter.last; }
class Chapters : public Missions, public testing::WithParamInterface<Chapter> {};

// Every third call or its answer gets lost.
class MissionsOverABadLine : public Missions {
protected:
    MissionsOverABadLine() : Missions({.delay = 100, .lost = 33}) {}
};

} // namespace

TEST_P(Chapters, AreLostAndWonOnScreen) {
    play("phone", "wait LoginScreen 60\npress play_button\nwait CombatHubScreen 240\n");
    strengthen();
    const auto [first, last] = GetParam();
    winAllBefore(first);
    std::ostringstream script;
    script << "wait HubScreen 240\nrun 1\n";
    for (int i = first; i <= last; i++) {
        const std::string mission = "m" + std::to_string(i);
        script << begin(mission) << "until PostCombatModalScreenCA 200 run 2 0.1\n" << end(mission + "_lost");
        script << begin(mission) << "run 4 0.1\nuntil PostCombatModalScreenCA 200 drag 25%,87% 40%,55% 0.2; run 1 0.1; "
               << "drag 45%,87% 60%,55% 0.2; run 1 0.1; drag 65%,87% 40%,55% 0.2; run 1 0.1; "
               << "drag 85%,87% 60%,55% 0.2; run 1 0.1\n"
               << end(mission + "_won");
    }
    EXPECT_THAT(play("phone", script.str()), testing::IsEmpty());
    const ObjectRef records = accounts.section(account(), "battleMission");
    for (int i = first; i <= last; i++) {
        const std::string mission = "m" + std::to_string(i);
        ASSERT_TRUE(records->get(mission).isObject()) << mission;
        EXPECT_EQ(records->get(mission).object()->getInteger("attempts", 0), 2) << mission;
        EXPECT_EQ(records->get(mission).object()->getInteger("wins", 0), 1) << mission;
    }
}

INSTANTIATE_TEST_SUITE_P(Missions, Chapters,
                         testing::Values(Chapter{1, 5}, Chapter{6, 10}, Chapter{11, 14}, Chapter{15, 18}));

TEST_F(Missions, TheMapOpensWhereItGoesOn) {
    play("phone", "wait LoginScreen 60\npress play_button\nwait CombatHubScreen 240\n");
    for (const int next : {8, 11}) { // the elite's first one, and the next chapter's
        winAllBefore(next);
        EXPECT_THAT(play("phone", "wait CombatHubScreen 240\npress btn_battlemap\npress m" + std::to_string(next) +
                                      "\nwait CAPreMissionModalScreen 20\n"),
                    testing::IsEmpty());
    }
}

// One is fought to its end, although its cards go meanwhile, another one left: each is paid for once, and only the
// first one counts, once.
TEST_F(MissionsOverABadLine, CountOnce) {
    play("phone", "wait LoginScreen 60\npress play_button\nwait CombatHubScreen 240\n");
    const ObjectRef before = accounts.section(account(), "userDetails");
    before->put("caEEnergy", 40); // more than there is room for: so none comes back, however long this takes
    accounts.store(account(), "userDetails", before);
    const auto loseCards = [this] { accounts.store(account(), "battleCards", ASObject::make()); };
    for (const std::string& error :
         play("phone",
              "wait CombatHubScreen 240\n" + begin("m1") +
                  "run 3\n# the cards go\nuntil PostCombatModalScreenCA 200 run 2 0.1\n"
                  "press 50%,93%\n" + // before the server has answered
                  end("m1_bad_line") +
                  begin("m1") +
                  "run 6\ndrag 45%,87% 47%,89% 0.5\nrun 1\n" // a card goes back into the hand
                  "press pause_btn\nwait CombatPauseScreen 60\npress btn_quit\npress yes_button\n"
                  "wait CombatCampaignMapScreen 60\nread 34/20 20\n", // as the server has it
              loseCards))
        EXPECT_NE(error.find("returned error: 503"), error.npos) << error;
    const ObjectRef details = accounts.section(account(), "userDetails");
    EXPECT_EQ(details->getInteger("caEEnergy", 0), 40 - 2 * 3);
    EXPECT_EQ(accounts.section(account(), "battleMission")->get("m1").object()->getInteger("attempts", 0), 1);
    EXPECT_EQ(accounts.database().run("SELECT id FROM battle").size(), 1u);
}
