// What the city does for gems, while the player may be away to buy them.
#include "city/activities/ActionActivities.h"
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

// Somebody died in the school: whoever is sent there next has learnt nothing yet.
TEST_F(CityTest, NobodyGetsWhatADeadPupilHasPaidFor) {
    const ObjectRef layout = ASObject::make({{"school", ASObject::make({{"t", "school_0"}, {"x", -1}, {"z", -6}})}});
    server.accounts.store(account, "village", Util::Base64encodeToString(bytesOf(Json::encode(layout)), true, true));
    const ArrayRef activities = ASArray::make();
    activities->push(ASObject::make({{"t", "training"},
                                     {"activityID", "t1"},
                                     {"unt", "school"},
                                     {"untT", "school_0"},
                                     {"vgs", ASArray::make()},
                                     {"staT", now() - 99'999}}));
    server.accounts.store(account, "activities", activities);
    open(record());
    city->initUnits();

    const auto school = city->findActivityOfType<TrainingActivity>();
    ASSERT_TRUE(school);
    const VillagerPtr pupil = villager("v1");
    ASSERT_TRUE(city->assignVillager(pupil->id, school->unitGUID, false, true));
    EXPECT_FALSE(school->isActive());
    EXPECT_TRUE(school->startTraining(pupil)->isResolved());
    EXPECT_FALSE(school->canCollect());
    talk();
    EXPECT_TRUE(fatal.empty()) << fatal.front();
}
