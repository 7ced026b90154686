// The commands of the makers' tools: refused by a server for players, recorded by one for developers.
#include "defs/BattleDefs.h"
#include "tests/localserver/PlayedHunt.h"
#include "tests/localserver/ServerFixture.h"

using namespace QuenCore;

namespace {

struct Change {
    const char *method, *arguments;
    const char* section;  // that changes,
    const char* contains; // and what its text has then
};
constexpr Change kChanges[] = {
    {"setCurrency", R"({"currency": {"hardC": 4321, "caEEnergy": 7}})", "userDetails", R"("hardC":4321)"},
    {"giveItems", R"({"items": {"wire": 100}, "permanent": true})", "inventory", R"("wire":{"c":10)"},
    {"debugAddCardXP", R"({"card": "guard", "xp": "77777"})", "battleCards", R"("xp":77777)"},
    {"unlockAllCards", "{}", "battleCards", R"("warden")"},
    {"setXPForAllCards", R"({"xp": "4567"})", "battleCards", R"("xp":4567)"},
    {"debugUnlockMission", R"({"missionID": "sh3"})", "shootMission", R"("sh2")"},
    {"debugCombatSetProgress", R"({"campaignID": "m1"})", "battleMission", R"("m1")"},
    {"cityCompleteResearch", "{}", "research", ":1"},
    {"addVillagerXP", R"({"xp": "1000"})", "villagers", R"("xp":1000)"},
    {"resetVillagerDesc", "{}", "villagers", R"("bio")"},
    {"resetAccount", R"({"template": "seasoned"})", "cookies", R"("seasoned")"},
};

class Developers : public GameServerTest {
protected:
    std::string stored() { return Json::encode(accounts.sections(user)); }
};

TEST_F(Developers, OnlyTheirOwnServerObeysThem) {
    for (const Change& change : kChanges) {
        const std::string before = stored();
        EXPECT_TRUE(isRefused(change.method, Json::decode(change.arguments).as<ObjectRef>(), "debug")) << change.method;
        EXPECT_EQ(stored(), before) << change.method;
    }
    for (const char* method :
         {"editorPushBattleMapsToAssets", "debugSaveBattlePreset", "debugDelBattlePreset", "verifyBattleDeterminism"})
        EXPECT_TRUE(isRefused(method, ASObject::make({{"presetName", "yard1"}}), "battle")) << method;
    const ObjectRef live = ASObject::make({{"scenario", "duel"}, {"ver", ZOLCore::BattleDefs::kClientBattleVersion}});
    EXPECT_TRUE(isRefused("hackFindMatch", ASObject::make({{"battleParams", live}})))
        << "two accounts of one player would pay each other";
    EXPECT_FALSE(isRefused("logMessageToDump", ASObject::make({{"data", "a line"}}), "debug")); // changes nothing

    gateway->openToDevelopers();
    for (const Change& change : kChanges) {
        ASSERT_FALSE(isRefused(change.method, Json::decode(change.arguments).as<ObjectRef>(), "debug"))
            << change.method;
        EXPECT_NE(Json::encode(accounts.sections(user)->get(change.section)).find(change.contains), std::string::npos)
            << change.method << ": " << Json::encode(accounts.sections(user)->get(change.section));
    }
}

// What the client sends is all that there is: the next price must find it.
TEST_F(Developers, CurrenciesAreThoseOfTheClient) {
    gateway->openToDevelopers();
    call("setCurrency", ASObject::make({{"currency", ASObject::make({{"softC", 12}, {"sEEnergy", 3}})}}), "debug");
    EXPECT_EQ(owned("softC"), 12);
    EXPECT_EQ(owned("sEEnergy"), 3);
    EXPECT_EQ(owned("hardC"), 0);
}

// Their battles run at up to eight times the speed, and their hunts are won at once.
TEST_F(Developers, WhatTheyPlayFasterThanTheClockCounts) {
    constexpr int kHunts = 30; // of 24 s each
    gateway->openToDevelopers();
    for (int i = 0; i < kHunts; i++) {
        call("setCurrency", ASObject::make({{"currency", ASObject::make({{"sEEnergy", 20}})}}), "debug");
        call("startShoot", ASObject::make({{"campaignID", "sh1"}}), "shooter");
        call("endShoot", PlayedHunt{user, "sh1"}.report(), "shooter");
    }
    EXPECT_EQ(accounts.section(user, "shootMission")->get("sh1").object()->getInteger("wins", 0), kHunts);
}

} // namespace
