// What the client sends by itself isn't refused: at the next start it would send the same again.
#include "city/activities/ActionActivities.h"
#include "city/activities/DefendEventActivity.h"
#include "city/activities/GenerationActivity.h"
#include "core/Pack.h"
#include "tests/city/CityFixture.h"

TEST_F(CityTest, WhatAnUpdateTakesOutLocksNobodyOut) {
    city->initUnits();
    talk();
    const Value layout = Json::decode(
        textOf(Util::Base64decodeToBytes(server.accounts.value(account, "village").ToString(), true, true)));
    layout.object()->put("old", ASObject::make({{"t", "cinema_0"}, {"x", 5}, {"z", 5}}));
    server.accounts.store(account, "village", Util::Base64encodeToString(bytesOf(Json::encode(layout)), true, true));
    const Value activities = server.accounts.value(account, "activities");
    for (const Value& activity : *activities.array())
        if (activity.object()->get("t") == Value("defend_evt"))
            for (const auto& [key, value] : std::initializer_list<std::pair<const char*, Value>>{
                     {"ste", 2}, {"eID", "flood"}, {"otcs", ASArray::make()}})
                activity.object()->put(key, value);
    server.accounts.store(account, "activities", activities);

    open(record());
    city->catchup(now());
    city->findActivityOfType<DefendEventActivity>()->beginOutcomeDefendEvent();
    talk();
    EXPECT_THAT(fatal, testing::IsEmpty());
}

// Neither does what was going on there keep the only builder, the hall and somebody busy.
TEST_F(CityTest, WhatAnUpdateTakesOutKeepsNobodyBusy) {
    const std::int64_t start = now();
    const ArrayRef activities = server.accounts.value(account, "activities").as<ArrayRef>(),
                   villagers = server.accounts.value(account, "villagers").as<ArrayRef>();
    const Value traveller = villagers->get(0).object()->get("id");
    villagers->get(0).object()->put("act", "trip");
    for (const ObjectRef& gone :
         {ASObject::make({{"t", "upgrade_building"}, {"activityID", "rank"}, {"unt", "farm"}, {"untT", "farm_99"}}),
          ASObject::make({{"t", "research"}, {"activityID", "idea"}, {"unt", "hall"}, {"rsch", "cinema"}}),
          ASObject::make({{"t", "scavenge"}, {"activityID", "trip"}, {"svgL", "cinema"}, {"vgs", {}}})}) {
        gone->put("staT", start);
        activities->push(gone);
    }
    server.accounts.store(account, "activities", activities);
    server.accounts.store(account, "villagers", villagers);
    RewardSet gift;
    gift.cur.setCurrency(CurrencySet::CurrencyType::cSoftC, 100'000);
    receive(gift);

    open(record());
    EXPECT_TRUE(build("house"));
    for (const auto& [id, research] : CityDefs::instance()->researchDefs)
        if (city->canBeginResearch(research, unitID("hall")) == CityActionResult::Ok)
            city->beginResearch(research, unitID("hall"));
    EXPECT_TRUE(city->findActivityOfType<ResearchActivity>());
    EXPECT_TRUE(city->assignVillager(SGuid::fromKey(traveller.ToString()), unitID("farm"), false, true));
    talk();
    EXPECT_THAT(fatal, testing::IsEmpty());
}

// Nor whoever was in a building of which a rank is gone; and such a one can be built again.
TEST_F(CityTest, WhoIsInABuildingThatAnUpdateTakesOutIsFree) {
    city->initUnits();
    talk();
    const Value layout = Json::decode(
        textOf(Util::Base64decodeToBytes(server.accounts.value(account, "village").ToString(), true, true)));
    layout.object()->put("old", ASObject::make({{"t", "clinic_99"}, {"x", 5}, {"z", 5}}));
    server.accounts.store(account, "village", Util::Base64encodeToString(bytesOf(Json::encode(layout)), true, true));
    const ArrayRef activities = server.accounts.value(account, "activities").as<ArrayRef>(),
                   villagers = server.accounts.value(account, "villagers").as<ArrayRef>();
    const Value patient = villagers->get(0).object()->get("id"), other = villagers->get(1).object()->get("id");
    villagers->get(0).object()->put("unt", "old");
    villagers->get(0).object()->put("untT", "clinic_99");
    activities->push(ASObject::make({{"t", "healing"},
                                     {"activityID", "h"},
                                     {"unt", "old"},
                                     {"untT", "clinic_99"},
                                     {"vgs", ASArray::make({patient})},
                                     {"staT", now()}}));
    server.accounts.store(account, "activities", activities);
    server.accounts.store(account, "villagers", villagers);
    RewardSet gift;
    gift.cur.setCurrency(CurrencySet::CurrencyType::cSoftC, 100'000);
    receive(gift);

    open(record());
    EXPECT_TRUE(build("clinic"));
    EXPECT_TRUE(city->assignVillager(SGuid::fromKey(other.ToString()), unitID("farm"), false, true));
    EXPECT_TRUE(city->swapVillagers(villager(patient.ToString().c_str()), villager(other.ToString().c_str())));
    talk();
    EXPECT_THAT(fatal, testing::IsEmpty());
}

// The client tells all that has happened since its last call. Times that go back win nothing.
TEST_F(CityTest, ABuildingIsSwitchedOffAndOnAgainInOneCall) {
    const std::int64_t start = now();
    const ArrayRef activities = server.accounts.value(account, "activities").as<ArrayRef>();
    activities->push(ASObject::make({{"t", "healing"}, {"activityID", "h"}, {"unt", "farm"}, {"staT", start}}));
    server.accounts.store(account, "activities", activities);
    const std::string off = std::to_string(-start - 300), on = std::to_string(start);
    const Value reply = server.run("city/setUnitPower", {{"units", R"(["farm", "farm", "farm", "farm"])"},
                                                         {"times", '[' + off + ',' + on + ',' + off + ',' + on + ']'}});
    EXPECT_FALSE(reply.object()->hasOwnProperty("fail")) << reply.ToString();
    const ArrayRef after = server.accounts.value(account, "activities").as<ArrayRef>();
    EXPECT_EQ(after->get(after->length() - 1).object()->getLong("staT", 0), start);
}

// Else the server's clock would be a minute ahead: whoever is about to learn something then lacks experience there.
TEST_F(CityTest, ARushThatAnAttackEndsDoesNotWaitForTheCityToWorkAgain) {
    const ArrayRef activities = server.accounts.value(account, "activities").as<ArrayRef>();
    for (const Value& activity : *activities)
        if (activity.object()->get("t") == Value("defend_evt"))
            for (const auto& [key, value] : std::initializer_list<std::pair<const char*, Value>>{
                     {"ste", 2}, {"eID", "raid"}, {"otcs", ASArray::make()}})
                activity.object()->put(key, value);
    server.accounts.store(account, "activities", activities);
    open(record());
    ASSERT_TRUE(city->findActivityForUnit<GenerationActivity>(unitID("farm"))->beginRush(now()));
    city->findActivityOfType<DefendEventActivity>()->beginOutcomeDefendEvent();
    talk();
    EXPECT_THAT(fatal, testing::IsEmpty());
    EXPECT_THAT(server.commands, testing::Contains("activities/rushGeneration"));
    EXPECT_LE(server.accounts.section(account, "cityData")->getLong("lstT", 0), now() + 10);
}

// Else the game would go on as if he had it.
TEST_F(CityTest, WhatAPlayerPaysForIsNotToldByItself) {
    std::vector<bool> told;
    Shell::onFatalError = [&](const FatalError& error) { told.push_back(error.isRefusal); };
    RewardSet coins, gems;
    coins.cur.setCurrency(CurrencySet::CurrencyType::cSoftC, 100'000);
    gems.cur.setCurrency(CurrencySet::CurrencyType::hardC, 1'000'000);
    receive(coins);
    for (const auto& [id, research] : CityDefs::instance()->researchDefs)
        if (city->canBeginResearch(research, unitID("hall")) == CityActionResult::Ok)
            city->beginResearch(research, unitID("hall"));
    talk();
    UserManager::instance()->applyRewardSet(gems, nullptr); // which the server doesn't know
    const CostSet price = CostSet::createFromCurrency(gems.cur);
    city->findActivityOfType<ResearchActivity>()->complete(now(), &price);
    talk();
    EXPECT_EQ(told, std::vector{false});
}
