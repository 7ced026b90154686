// What is read of a city's record, and what an unreadable one must not do.
#include "city/activities/VillagerGenActivity.h"
#include "core/Pack.h"
#include "tests/city/CityFixture.h"

namespace {

class LoadingTest : public CityTest {
protected:
    static Value packed(std::string_view layout) { return Util::Base64encodeToString(bytesOf(layout), true, true); }
    bool wasLogged(std::string_view text) {
        return std::ranges::any_of(log.errors, [&](const std::string& line) { return line.find(text) != line.npos; });
    }
};

} // namespace

TEST_F(LoadingTest, ANewCityIsThatOfTheData) {
    EXPECT_EQ(city->cityDef.units.size(), CityDefs::instance()->initUnits->length());
    EXPECT_EQ(city->villagers.size(), 5);
    EXPECT_GT(city->cityData.resources["resource01"], 0);
    log.takeErrors();
    city->setFromJSONObject(*record());
    EXPECT_TRUE(log.errors.empty()) << log.errors.front();
    city->initUnits();
    talk();
    EXPECT_EQ(server.commands.back(), "city/initUnits");
}

TEST_F(LoadingTest, WhatTheDataDoesNotKnowIsNamedAndLeftOut) {
    const ObjectRef all = record();
    all->put("village", packed(R"({"hall":{"t":"hall_0","x":1,"z":1},"odd":{"t":"castle_7","x":9,"z":9}})"));
    all->get("villagers").array()->get(0).object()->put("unt", "moat");
    all->get("villagers").array()->get(1).object()->put("def", "wizard");
    all->get("villagers").array()->get(2).object()->put("act", "x3");
    all->put("activities", Json::decode(R"([{"t":"joust","activityID":"x1"},
        {"t":"generation","activityID":"x2","unt":"moat","untT":"moat_0"},
        {"t":"scavenge","activityID":"x3","vgs":["v3"],"svgL":"atlantis"}])"));
    open(all);
    EXPECT_EQ(city->villagers.size(), 5);
    EXPECT_FALSE(villager("v1")->unit);
    EXPECT_FALSE(villager("v3")->activity);
    EXPECT_TRUE(city->activities.empty());
    for (const char* unknown : {"castle_7", "moat", "joust", "atlantis"}) EXPECT_TRUE(wasLogged(unknown)) << unknown;

    passSeconds(30);
    city->catchup(now() + 7200);
    city->finishSession(now());
    talk();
    EXPECT_TRUE(fatal.empty()) << fatal.front();
}

TEST_F(LoadingTest, ADamagedLayoutNeverReplacesThePlayersCity) {
    for (const char* text : {R"({"hall":{"t":"hall_0")", "[1, 2]", R"({"hall": 7})"}) {
        fatal.clear();
        server.commands.clear();
        const ObjectRef all = record();
        all->put("village", packed(text));
        open(all);
        city->initUnits();
        talk();
        EXPECT_EQ(fatal.size(), 1U) << text;
        EXPECT_EQ(std::ranges::count(server.commands, "city/initUnits"), 0) << text;
    }
}

TEST_F(CityTest, TheTutorialAtTheGateBeginsOnce) {
    const ObjectRef cookies = server.accounts.section(account, "cookies");
    cookies->delete_("cts");
    server.accounts.store(account, "cookies", cookies);
    for (const bool begins : {true, false}) {
        open(record());
        EXPECT_EQ(city->findActivityOfType<VillagerGenActivity>()->beginVillagerGenTut(), begins);
        talk();
    }
    EXPECT_TRUE(fatal.empty());
}
