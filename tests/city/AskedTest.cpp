// What others hear from the city, and may ask of it.
#include "city/activities/DefendEventActivity.h"
#include "city/activities/GenerationActivity.h"
#include "city/activities/ScavengeActivity.h"
#include "city/activities/VillagerGenActivity.h"
#include "player/ConditionChecks.h"
#include "tests/city/CityFixture.h"

namespace {

struct Ear {
    void once(CityEvent& evt) {
        heard += "1";
        city.removeEventListener(evt.eventName, this, &Ear::once);
    }
    void always(CityEvent&) { heard += "2"; }
    void last(CityEvent&) { heard += "3"; }

    CityContext& city;
    std::string heard = {};
};

} // namespace

TEST_F(CityTest, EventsReachTheirListenersInOrder) {
    constexpr const char* kEvent = CityEvent::CITY_MORALE_CHANGE;
    Ear ear{*city};
    EXPECT_TRUE(city->addEventListener(kEvent, &ear, &Ear::once));
    EXPECT_TRUE(city->addEventListener(kEvent, &ear, &Ear::always));
    EXPECT_TRUE(city->addEventListener(kEvent, &ear, &Ear::last));
    EXPECT_FALSE(city->addEventListener(kEvent, &ear, &Ear::last)) << "twice";
    city->dispatchEvent(CityEvent(kEvent));
    EXPECT_EQ(ear.heard, "13") << "the second one moved up while the first was called";
    city->dispatchEvent(CityEvent(kEvent));
    EXPECT_EQ(ear.heard, "1323");
    EXPECT_TRUE(city->removeEventListener(kEvent, &ear, &Ear::always));
    city->dispatchEvent(CityEvent(kEvent), "other");
    EXPECT_EQ(ear.heard, "1323") << "somebody else's";
}

TEST_F(CityTest, TutorialsAskForWhatIsThere) {
    const ObjectRef found = ASObject::make();
    const auto holds = [&](const char* check, const char* target, const char* op, int count) {
        return ConditionChecks::checkCondition(*found, target, check, count, op);
    };
    EXPECT_TRUE(holds("workersUnassigned", "", "==", 5));
    EXPECT_TRUE(holds("gateWorkers", "", "==", 3));
    EXPECT_TRUE(holds("resCollect", "farm", "ge", 1)) << "the farm is full";
    EXPECT_TRUE(holds("resCollect", "school", "lt", 1));
    EXPECT_FALSE(holds("resCollect", "farm", "==", 1)) << "long numbers have an order, but equal no count";
    EXPECT_FALSE(holds("dragons", "", "==", 0));
}

TEST_F(CityTest, WhoIsBackFromATripIsNotAwayAnyMore) {
    const auto away = [](int count) {
        return ConditionChecks::checkCondition(*ASObject::make(), "", "workersAway", count, "==");
    };
    EXPECT_TRUE(away(0));
    const auto trip = std::make_shared<ScavengeActivity>();
    city->activities.put(SGuid::newSGuid(SGuid::kTypeUnit), trip);
    EXPECT_TRUE(away(1));
    trip->returnedFromScavenging = true;
    EXPECT_TRUE(away(0));
}

// By raiders, while he was out.
TEST_F(CityTest, WhoIsHurtToDeathOnATripIsDeadWhenHeIsBack) {
    std::vector<SGuid> guids;
    const auto trip = createLocalActivity<ScavengeActivity>(*city, &guids, {}, nullptr);
    const VillagerPtr one = city->villagers[city->villagers.keys()[0]];
    trip->location = &CityDefs::instance()->scavengeLocations[CityDefs::instance()->scavengeLocations.keys()[0]];
    trip->events.emplace();
    trip->villagers.push_back(one);
    one->activity = trip->id;
    one->addHealth(-one->health);
    EXPECT_FALSE(one->isDead());
    trip->startTime = 1;
    EXPECT_TRUE(trip->collectActivity(now()));
    EXPECT_TRUE(one->isDead());
}

TEST_F(CityTest, LettersAreForThoseWhoCanStillLearn) {
    const auto canLearn = [](int count) {
        return ConditionChecks::checkCondition(*ASObject::make(), "", "workersToRead", count, "==");
    };
    const int all = city->villagers.size();
    EXPECT_TRUE(canLearn(all));
    const VillagerPtr dead = city->villagers[city->villagers.keys()[0]];
    dead->deathTime = now();
    EXPECT_TRUE(canLearn(all - 1));
    for (const auto& [id, villager] : city->villagers)
        if (villager != dead) villager->addBaseExperience(villager->getExperienceLimit());
    EXPECT_TRUE(canLearn(0));
}

TEST_F(CityTest, ThirstLowersMorale) {
    CityDefs::instance()->moraleMinPopulation = std::int32_t(city->villagers.size());
    city->catchup(now());
    city->setCityResource("resource03", 0, true);
    const std::int32_t before = city->morale();
    passSeconds(300);
    EXPECT_LT(city->morale(), before);
}

TEST_F(CityTest, AdvisesWhatIsMostUrgent) {
    const auto advice = [this] {
        setTime(now() + 1);
        const NextActionDef* action = city->getNextAction();
        return action ? action->id : "";
    };
    city->catchup(now());
    const auto attack = city->findActivityOfType<DefendEventActivity>();
    attack->state = DefendEventActivity::kDefendEventState_Triggered; // in an hour
    EXPECT_EQ(advice(), "basket");
    for (const auto& maker : city->activitiesOfType<GenerationActivity>()) maker->completeAction(now());
    EXPECT_EQ(advice(), "defend");
    attack->state = DefendEventActivity::kDefendEventState_Inactive;
    EXPECT_EQ(advice(), "lookout");
    UserManager::user->addCookie("flook");
    EXPECT_EQ(advice(), "fields");
    city->setCityResource("resource01", city->cityData.maxResources["resource01"], false);
    EXPECT_EQ(advice(), "wells") << "there is enough food";
    city->setCityResource("resource02", 0, false);
    EXPECT_EQ(advice(), "dark");
    city->setCityResource("resource02", 100'000, false);
    city->setCityResource("resource01", 100'000, false);
    for (const auto& [id, villager] : city->villagers) villager->activity = SGuid::newSGuid(SGuid::kTypeUnit);
    EXPECT_NE(advice(), "fields") << "all are out";
}

namespace {

// So many live there, and lie dead there.
void populate(CityContext& city, int living, int dead) {
    city.villagers.clear();
    for (int i = 0; i < living + dead; i++) {
        const auto villager = std::make_shared<Villager>();
        villager->id = SGuid::newSGuid("p" + std::to_string(i), SGuid::kTypeUnit);
        villager->deathTime = i < living ? 0 : ServerClock::getOffsetNowFrame();
        city.addVillager(villager);
    }
    city.recalcVillagerCount();
}

} // namespace

TEST_F(CityTest, WhatAGrowingCityUnlocksIsToldOnce) {
    const auto told = [this] {
        std::string names;
        for (const CityUnitDef* unit : std::exchange(city->pendingUnitUnlocks, {})) names += unit->type + ' ';
        return names;
    };
    populate(*city, 5, 0);
    EXPECT_EQ(told(), "");
    populate(*city, 6, 0);
    EXPECT_EQ(told(), "store ");
    populate(*city, 5, 0);
    populate(*city, 6, 0);
    EXPECT_EQ(told(), "") << "somebody has left, and another one has come";
}

TEST_F(CityTest, TheDeadDontKeepTheGateShut) {
    city->cityData.resourceRefCrossoverTime.put("resource02", now()); // the fuel has run out
    populate(*city, 20, 0);
    EXPECT_EQ(calculateGatePower(*city), GatePower::UnpoweredClosed);
    populate(*city, 1, 19);
    EXPECT_EQ(calculateGatePower(*city), GatePower::UnpoweredOpen);
}
