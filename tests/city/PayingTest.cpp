// What the city does for gems, while the player may be away to buy them.
#include "city/activities/ActionActivities.h"
#include "city/activities/GenerationActivity.h"
#include "city/activities/ScavengeActivity.h"
#include "city/activities/VillagerTasks.h"
#include "core/Json.h"
#include "core/Pack.h"
#include "tests/city/CityFixture.h"

TEST_F(CityTest, NobodyPaysForWhatHasEndedMeanwhile) {
    const DeferredPtr purchase = Deferred::create();
    UserData::offerMissingFunds = [&](const auto&) -> PromisePtr { return purchase; };
    const CityUnitPtr farm = city->cityDef.findUnits("farm").front();
    auto work = createLocalActivity<UpgradeActivity>(*city, nullptr, farm->unitGUID, farm->unitType);
    const SGuid id = work->id;
    const auto gems = [] { return UserManager::user->currency.getStaticCurrencySet().hardC().val; };
    const std::int64_t before = gems();

    CurrencySet price;
    price.setCurrency(CurrencySet::CurrencyType::hardC, before + 10);
    const CostSet cost = CostSet::createFromCurrency(price);
    const DeferredPtr done = work->complete(now(), &cost);
    EXPECT_TRUE(done->isPending());
    work.reset();
    city->removeActivity(id);

    CurrencySet bought;
    bought.setCurrency(CurrencySet::CurrencyType::hardC, 100);
    city->doCurrencyTransaction(bought, false);
    purchase->resolve();
    EXPECT_TRUE(done->isRejected());
    EXPECT_EQ(gems(), before + 100);
    UserData::offerMissingFunds = nullptr;
    EXPECT_TRUE(fatal.empty());
}

TEST_F(CityTest, WhoHasExactlyThePriceCanPay) {
    const auto shop = std::make_shared<UserCityDef::Unit>();
    shop->unitGUID = SGuid::newSGuid(SGuid::kTypeUnit);
    shop->unitType = CityDefs::instance()->getUnitDef("workshop", 0);
    city->cityDef.units.put(shop->unitGUID, shop);
    const auto bench = createLocalActivity<RecyclingActivity>(*city, nullptr, shop->unitGUID, shop->unitType);
    const VillagerPtr worker = villager("v1");
    const CostSet price = bench->getRecyclingCost(worker.get(), "crowbar");
    ASSERT_TRUE(city->canAffordCostSet(price)) << "a new player has just enough for one";
    EXPECT_TRUE(bench->startRecycling(worker, "crowbar")->isResolved());
    EXPECT_TRUE(bench->isActive());
    EXPECT_FALSE(city->canAffordCostSet(price)) << "the parts are used up";
}

namespace {

class InSchool : public CityTest {
protected:
    // One building, and in it a lesson that has begun so long ago.
    void openSchool(std::int64_t begunBefore) {
        const ObjectRef layout =
            ASObject::make({{"school", ASObject::make({{"t", "school_0"}, {"x", -1}, {"z", -6}})}});
        server.accounts.store(account, "village",
                              Util::Base64encodeToString(bytesOf(Json::encode(layout)), true, true));
        const ArrayRef activities = ASArray::make();
        activities->push(ASObject::make({{"t", "training"},
                                         {"activityID", "t1"},
                                         {"unt", "school"},
                                         {"untT", "school_0"},
                                         {"vgs", ASArray::make()},
                                         {"staT", begunBefore == 0 ? 0 : now() - begunBefore}}));
        server.accounts.store(account, "activities", activities);
        reopen();
    }
    void reopen() {
        open(record());
        city->initUnits();
        school = city->findActivityOfType<TrainingActivity>();
    }

    std::shared_ptr<TrainingActivity> school;
};

} // namespace

// Somebody died in the school: whoever is sent there next has learnt nothing yet.
TEST_F(InSchool, NobodyGetsWhatADeadPupilHasPaidFor) {
    openSchool(99'999);
    ASSERT_TRUE(school);
    const VillagerPtr pupil = villager("v1");
    ASSERT_TRUE(city->assignVillager(pupil->id, school->unitGUID, false, true));
    EXPECT_FALSE(school->isActive());
    EXPECT_TRUE(school->startTraining(pupil)->isResolved());
    EXPECT_FALSE(school->canCollect());
    talk();
    EXPECT_TRUE(fatal.empty()) << fatal.front();
}

TEST_F(CityTest, WhatCantBeHadIsPaidBack) {
    RewardSet found;
    found.items->put("crowbar", 2);
    receive(found);
    CostSet price;
    price.cur.setCurrency(CurrencySet::CurrencyType::cSoftC, 10);
    price.items->put("crowbar", 2);
    const auto owned = [&] { return std::pair(softCurrency(), city->inventory().getItemCount("crowbar")); };
    const auto before = owned();
    const PromisePtr bought = city->buy(price, {}, [&] {
        EXPECT_EQ(owned(), std::pair(before.first - 10, before.second - 2));
        return false;
    });
    EXPECT_TRUE(bought->isRejected());
    EXPECT_EQ(owned(), before);
}

// Nothing goes on in a building that is gone, and those who have worked there are free.
TEST_F(CityTest, AFarmIsTornDown) {
    RewardSet found;
    found.items->put("crowbar", 1);
    receive(found);
    city->catchup(now());
    const CityUnitPtr farm = city->cityDef.findUnits("farm").front(), pump = city->cityDef.findUnits("pump").front();
    const SGuid gone = farm->unitGUID;
    const VillagerPtr worker = villager("v1");
    ASSERT_TRUE(city->assignVillager(worker->id, gone, false, true));
    passSeconds(10);
    const std::int64_t before = softCurrency(), refund = farm->unitType->refund.cSoftC().val;
    ASSERT_GT(refund, 0);
    ASSERT_EQ(city->demolishCityUnit(gone), CityActionResult::Ok);

    EXPECT_EQ(softCurrency(), before + refund);
    EXPECT_FALSE(worker->unit);
    EXPECT_TRUE(city->getActivitiesForUnit(gone).empty());
    EXPECT_TRUE(city->assignVillager(worker->id, pump->unitGUID, false, true));
    EXPECT_TRUE(city->equipVillagerItem(worker->id, 0, Inventory::definitionOf("crowbar"), nullptr));
    passSeconds(10);
    ASSERT_TRUE(fatal.empty()) << fatal.front();

    open(record());
    EXPECT_EQ(softCurrency(), before + refund);
    EXPECT_FALSE(city->cityDef.getUnit(gone));
    EXPECT_TRUE(city->getActivitiesForUnit(gone).empty());
    EXPECT_EQ(villager("v1")->unit, pump->unitGUID);
    EXPECT_TRUE(villager("v1")->getSlotItem(0));
}

// What the stores can't take waits in the farm; nobody is called to collect it.
TEST_F(CityTest, AHarvestWaitsForRoom) {
    city->catchup(now());
    const SGuid farm = city->cityDef.findUnits("farm").front()->unitGUID;
    const auto harvest = city->findActivityForUnit<GenerationActivity>(farm);
    ASSERT_TRUE(harvest->canCompleteAction(now(), true)) << "a new city's farm is ripe";
    const std::int64_t most = city->cityData.maxResources["resource01"];
    for (const auto& [room, fits] : {std::pair(1'000, false), std::pair(15'000, true)}) {
        city->setCityResource("resource01", most - room, true);
        EXPECT_EQ(harvest->hasRoom(), fits) << room;
        EXPECT_EQ(city->getResourcesCollectable()["farm"], fits) << room;
    }
}

// Who has left to buy gems for the rest keeps them when it ends before he is back.
TEST_F(InSchool, WhatHasEndedCantBeHurried) {
    openSchool(0);
    ASSERT_TRUE(school->startTraining(villager("v1"))->isResolved());
    const auto trip = createLocalActivity<ScavengeActivity>(*city, nullptr, {}, nullptr);
    trip->location = &CityDefs::instance()->scavengeLocations[CityDefs::instance()->scavengeLocations.keys()[0]];
    trip->events.emplace();
    trip->startTime = now();
    const auto gems = [] { return UserManager::user->currency.getStaticCurrencySet().hardC().val; };
    const auto hurry = [&](TimedActivity& activity, const auto& rush) {
        const DeferredPtr purchase = Deferred::create();
        UserData::offerMissingFunds = [&](const auto&) -> PromisePtr { return purchase; };
        CurrencySet price;
        price.setCurrency(CurrencySet::CurrencyType::hardC, gems() + 10);
        const PromisePtr done = rush(CostSet::createFromCurrency(price));
        EXPECT_TRUE(done->isPending());
        city->doCurrencyTransaction(price, false);
        const std::int64_t before = gems();
        activity.startTime -= 99'999;
        purchase->resolve();
        EXPECT_TRUE(done->isRejected());
        EXPECT_EQ(gems(), before);
        UserData::offerMissingFunds = nullptr;
    };
    hurry(*school, [&](const CostSet& price) { return school->rushCollectActivity(price); });
    hurry(*trip, [&](const CostSet& price) { return trip->fastComplete(price); });
}

// In the dark nobody learns, but what he has learnt stays.
TEST_F(InSchool, APowerCutCostsNoLesson) {
    openSchool(0);
    ASSERT_TRUE(school);
    city->catchup(now());
    ASSERT_TRUE(school->startTraining(villager("v1"))->isResolved());
    passSeconds(100);
    const std::int64_t left = school->getActualTimeLeft();
    city->setCityResource("resource02", 0, true);
    passSeconds(50);
    EXPECT_TRUE(school->paused);
    EXPECT_NEAR(school->getActualTimeLeft(), left, 1);
    city->setCityResource("resource02", 150'000, true);
    passSeconds(2);
    EXPECT_FALSE(school->paused);
    const std::int64_t after = school->getActualTimeLeft();
    EXPECT_NEAR(after, left - 2, 2);
    reopen();
    EXPECT_EQ(school->getActualTimeLeft(), after);
    EXPECT_TRUE(fatal.empty());
}
