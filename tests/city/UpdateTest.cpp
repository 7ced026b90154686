// What the client sends by itself isn't refused: at the next start it would send the same again.
#include "city/activities/ActionActivities.h"
#include "city/activities/DefendEventActivity.h"
#include "city/activities/GenerationActivity.h"
#include "core/Pack.h"
#include "tests/city/CityFixture.h"

namespace {

class UpdateTest : public CityTest {
protected:
    // A building of which the data know nothing any more.
    void keepBuilding(const char* type) {
        city->initUnits();
        talk();
        const ObjectRef all = layout();
        all->put("old", ASObject::make({{"t", type}, {"x", 5}, {"z", 5}}));
        server.accounts.store(account, "village", Util::Base64encodeToString(bytesOf(Json::encode(all)), true, true));
    }
    ObjectRef layout() {
        const std::string packed = server.accounts.value(account, "village").ToString();
        return Json::decode(textOf(Util::Base64decodeToBytes(packed, true, true))).as<ObjectRef>();
    }
    // An attack that has come so far.
    void beAttackedBy(const char* event, std::int32_t state) {
        const Value activities = server.accounts.value(account, "activities");
        for (const Value& activity : *activities.array())
            if (activity.object()->get("t") == Value("defend_evt"))
                for (const auto& [key, value] : std::initializer_list<std::pair<const char*, Value>>{
                         {"ste", state}, {"eID", event}, {"otcs", ASArray::make()}})
                    activity.object()->put(key, value);
        server.accounts.store(account, "activities", activities);
    }
    void beRich() {
        RewardSet gift;
        gift.cur.setCurrency(CurrencySet::CurrencyType::cSoftC, 100'000);
        receive(gift);
    }
    void researchAnything() {
        for (const auto& [id, research] : CityDefs::instance()->researchDefs)
            if (city->canBeginResearch(research, unitID("hall")) == CityActionResult::Ok)
                city->beginResearch(research, unitID("hall"));
    }
};

} // namespace

TEST_F(UpdateTest, WhatAnUpdateTakesOutLocksNobodyOut) {
    keepBuilding("cinema_0");
    beAttackedBy("flood", 2);

    open(record());
    city->catchup(now());
    const auto attack = city->findActivityOfType<DefendEventActivity>();
    attack->beginOutcomeDefendEvent();
    attack->finishDefendEvent();
    talk();
    EXPECT_THAT(fatal, testing::IsEmpty());

    // What a trip has found, or an attack has taken, may be gone, too.
    const Value reply = server.run("city/awardRes", {{"res", R"({"oil": {"newval": 5, "maxval": 9, "xtime": 0}})"},
                                                     {"time", std::to_string(now())}});
    EXPECT_FALSE(reply.object()->hasOwnProperty("fail")) << reply.ToString();
}

// Neither does what was going on there keep the only builder, the hall and somebody busy.
TEST_F(UpdateTest, WhatAnUpdateTakesOutKeepsNobodyBusy) {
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
    beRich();

    open(record());
    EXPECT_TRUE(build("house"));
    researchAnything();
    EXPECT_TRUE(city->findActivityOfType<ResearchActivity>());
    EXPECT_TRUE(city->assignVillager(SGuid::fromKey(traveller.ToString()), unitID("farm"), false, true));
    talk();
    EXPECT_THAT(fatal, testing::IsEmpty());
}

// Nor whoever was in a building of which a rank is gone, or who has built there; and such a one can be built again. The
// old one stays on record, should another update bring it back.
TEST_F(UpdateTest, WhoIsInABuildingThatAnUpdateTakesOutIsFree) {
    keepBuilding("clinic_99");
    const ArrayRef activities = server.accounts.value(account, "activities").as<ArrayRef>(),
                   villagers = server.accounts.value(account, "villagers").as<ArrayRef>();
    const Value patient = villagers->get(0).object()->get("id"), other = villagers->get(1).object()->get("id");
    villagers->get(0).object()->put("unt", "old");
    villagers->get(0).object()->put("untT", "clinic_99");
    const auto begin = [&](const char* kind, const char* type, const ArrayRef& people) {
        activities->push(ASObject::make(
            {{"t", kind}, {"activityID", kind}, {"unt", "old"}, {"untT", type}, {"vgs", people}, {"staT", now()}}));
    };
    begin("healing", "clinic_99", ASArray::make({patient}));
    begin("upgrade_building", "clinic_1", ASArray::make());
    server.accounts.store(account, "activities", activities);
    server.accounts.store(account, "villagers", villagers);
    beRich();

    open(record());
    EXPECT_TRUE(build("clinic"));
    EXPECT_TRUE(city->assignVillager(SGuid::fromKey(other.ToString()), unitID("farm"), false, true));
    EXPECT_TRUE(city->swapVillagers(villager(patient.ToString().c_str()), villager(other.ToString().c_str())));
    talk();
    EXPECT_THAT(fatal, testing::IsEmpty());
    EXPECT_TRUE(layout()->hasOwnProperty("old"));
}

// The client tells all that has happened since its last call. Times that go back win nothing.
TEST_F(UpdateTest, ABuildingIsSwitchedOffAndOnAgainInOneCall) {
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
TEST_F(UpdateTest, ARushThatAnAttackEndsDoesNotWaitForTheCityToWorkAgain) {
    beAttackedBy("raid", 2);
    open(record());
    ASSERT_TRUE(city->findActivityForUnit<GenerationActivity>(unitID("farm"))->beginRush(now()));
    city->findActivityOfType<DefendEventActivity>()->beginOutcomeDefendEvent();
    talk();
    EXPECT_THAT(fatal, testing::IsEmpty());
    EXPECT_THAT(server.commands, testing::Contains("activities/rushGeneration"));
    EXPECT_LE(server.accounts.section(account, "cityData")->getLong("lstT", 0), now() + 10);
}

// Else the generator would stay dark when it works again: no power ever comes back to it.
TEST_F(UpdateTest, WhoComesBackWhileTheCityRestsFindsItLit) {
    beAttackedBy("raid", 2);
    open(record());
    city->catchup(now());
    city->findActivityOfType<DefendEventActivity>()->beginOutcomeDefendEvent();
    passSeconds(1);
    city->catchup(now());
    EXPECT_TRUE(city->cityDef.getUnit(unitID("generator"))->powered);
}

// The fuel has run out while it was being built.
TEST_F(UpdateTest, WhatIsFinishedInTheDarkWaitsForPower) {
    city->catchup(now());
    ASSERT_TRUE(build("pump"));
    talk();
    const SGuid pump = city->cityDef.units.keys().back();
    city->setCityResource("resource02", 0, true);
    passSeconds(5);
    EXPECT_FALSE(city->cityDef.getUnit(pump)->powered);
    ASSERT_FALSE(city->findActivityForUnit<GenerationActivity>(pump));
    passSeconds(city->cityDef.getUnit(pump)->unitType->buildTime);
    const auto work = city->findActivityForUnit<GenerationActivity>(pump);
    ASSERT_TRUE(work);
    EXPECT_TRUE(work->paused);
    city->setCityResource("resource02", 150'000, true);
    passSeconds(2);
    EXPECT_FALSE(work->paused);
    EXPECT_THAT(fatal, testing::IsEmpty());
}

// Else it would go on without power until the game starts anew.
TEST_F(UpdateTest, WhatLosesItsPowerWhileItRestsStandsStill) {
    beAttackedBy("raid", 2);
    open(record());
    city->catchup(now());
    city->findActivityOfType<DefendEventActivity>()->beginOutcomeDefendEvent();
    city->setCityResource("resource02", 0, true);
    setTime(now() + 5);
    city->catchup(now()); // he is back from the fight
    passSeconds(100);
    const auto stands = [this] {
        const auto farm = city->findActivityForUnit<GenerationActivity>(unitID("farm"));
        return farm->paused && !farm->isResting();
    };
    EXPECT_TRUE(stands());
    open(record());
    EXPECT_TRUE(stands()) << "on the server";
    EXPECT_THAT(fatal, testing::IsEmpty());
}

// Else the game would go on as if he had it.
TEST_F(UpdateTest, WhatAPlayerPaysForIsNotToldByItself) {
    std::vector<bool> told;
    Shell::onFatalError = [&](const FatalError& error) { told.push_back(error.isRefusal); };
    beRich();
    researchAnything();
    talk();
    RewardSet gems;
    gems.cur.setCurrency(CurrencySet::CurrencyType::hardC, 1'000'000);
    UserManager::instance()->applyRewardSet(gems, nullptr); // which the server doesn't know
    const CostSet price = CostSet::createFromCurrency(gems.cur);
    city->findActivityOfType<ResearchActivity>()->complete(now(), &price);
    talk();
    EXPECT_EQ(told, std::vector{false});
}

// Else the sign that the game waits would stay for good.
TEST_F(UpdateTest, WhoIsRefusedAnAttackWaitsForNothing) {
    beAttackedBy("raid", 1);
    open(record());
    beAttackedBy("raid", 0); // which the client doesn't know
    const auto attack = city->findActivityOfType<DefendEventActivity>();
    attack->outcomes = nullptr;
    attack->beginPlayDefendEvent();
    EXPECT_TRUE(attack->awaitsOutcomes()) << "the answer is on its way";
    talk();
    EXPECT_EQ(fatal.size(), 1);
    EXPECT_FALSE(attack->awaitsOutcomes());
}
