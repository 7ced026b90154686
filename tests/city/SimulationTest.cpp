// Thirty days of a city: the player comes four times a day, spends what he has, is attacked, and his clock is wrong at
// times. What he sees must be what the server has, always.
#include "city/activities/ActionActivities.h"
#include "city/activities/DefendEventActivity.h"
#include "city/activities/GenerationActivity.h"
#include "city/activities/ScavengeActivity.h"
#include "city/activities/VillagerGenActivity.h"
#include "city/activities/VillagerTasks.h"
#include "city/activities/ZombieSpawnActivity.h"
#include "tests/city/CityFixture.h"

namespace {

constexpr std::int64_t kHour = 3600, kDay = 24 * kHour;

class Month : public CityTest {
protected:
    void visit() {
        city->catchup(now());
        talk();
        moveIn();
        for (int minute = 0; minute < 3; minute++) {
            defend();
            welcome();
            work();
            teach();
            dress();
            care();
            spend();
            passSeconds(60);
            ASSERT_TRUE(fatal.empty()) << fatal.front();
        }
        city->finishSession(now());
        talk();
    }

    // Each time he would have it otherwise.
    void moveIn() {
        visits++;
        city->moveCityUnit(unitID("farm"), visits % 9, visits % 5);
        UserManager::instance()->setName("Ada " + std::to_string(visits));
        city->setVillagerName(city->villagers.keys().front(), "Eve " + std::to_string(visits));
        talk();
    }

    void defend() {
        if (const auto horde = city->findActivityOfType<ZombieSpawnActivity>()) {
            std::optional<CurrencySet> reward;
            while (horde->killZombieSpawn(reward)) {
            }
        }
        const auto attack = city->findActivityOfType<DefendEventActivity>();
        if (!attack || attack->state == DefendEventActivity::kDefendEventState_Inactive) return;
        attack->beginPlayDefendEvent();
        talk();
        attack->setNextOutcome(attacks++ % 4);
        attack->beginOutcomeDefendEvent();
        attack->finishDefendEvent();
        for (const auto& [villager, damage] : attack->getLastOutcomeVillagersHurtMap())
            travellersHurt += travellers.contains(villager->id.clientGuid());
        talk();
    }

    void welcome() {
        const auto gate = city->findActivityOfType<VillagerGenActivity>();
        for (const VillagerPtr& newcomer : std::vector(gate->genVillagers)) gate->hireVillager(nullptr, newcomer, true);
        for (const SGuid& id : city->villagers.keys()) {
            const VillagerPtr one = city->getVillager(id);
            if (one->isDead() && !city->canReviveVillager(id, false, {}))
                city->clearDeadVillager(id);
            else if (one->isDead() && canPay(one->getReviveCost()))
                city->reviveVillager(id, {});
            else if (city->canVillagerLevelUp(*one))
                city->villagerLevelUp(*one);
        }
    }

    void work() {
        for (const auto& maker : city->activitiesOfType<GenerationActivity>()) {
            maker->completeAction(now());
            for (const auto& [id, one] : city->villagers)
                if (static_cast<int>(maker->villagers.size()) < maker->unitType->maxVillagers && !one->unit &&
                    !one->isDead())
                    city->assignVillager(one->id, maker->unitGUID, false, true);
        }
        for (const auto& trip : city->activitiesOfType<ScavengeActivity>()) trips += trip->collectActivity(now());
        const auto& places = CityDefs::instance()->scavengeLocations;
        for (const auto& [id, one] : city->villagers)
            if (!one->unit && one->health > 3 && city->beginScavenging(one->id, places[places.keys()[built % 4]])) {
                travellers.insert(id.clientGuid());
                break;
            }
        talk(); // what happens on the trip
    }

    // As a villager's window does it: the server hears of the items together.
    void teach() {
        for (const std::string& name : CityDefs::instance()->xpItems) {
            const auto item = Inventory::definitionOf(name);
            const std::int64_t count = city->inventory().getItemCount(item);
            for (const auto& [id, one] : city->villagers) {
                if (count == 0 || one->isDead() || city->getVillagerXP(*one) >= one->getExperienceLimit()) continue;
                for (std::int64_t i = 0; i < count; i++) city->addBaseVillagerXP(*one, item->villagerXP);
                city->inventory().removeItem(item, count);
                city->send({"city/applyVillagerXPItems", "", ""},
                           {{"villagerID", Value::box(id)},
                            {"items", Json::encode(ASObject::make({{name, count}}))},
                            {"xp", city->getVillagerXP(*one)},
                            {"time", now()}});
                taught += count;
                break;
            }
        }
    }

    // Whatever fits into an empty pocket.
    void dress() {
        for (const SGuid& id : city->villagers.keys())
            for (std::int32_t slot = 0; slot < 3; slot++)
                for (const std::string& name : city->inventory().items.keys()) {
                    Villager::ItemRef worn;
                    const auto item = Inventory::definitionOf(name);
                    if (!item || city->inventory().getItemCount(item) == 0 ||
                        !city->canEquipVillagerItem(id, slot, item, worn) || worn)
                        continue;
                    dressed += city->equipVillagerItem(id, slot, item, nullptr);
                    break;
                }
    }

    void care() {
        for (const auto& clinic : city->activitiesOfType<HealVillagerActivity>()) {
            if (clinic->canCollect()) healed += clinic->collectActivity();
            for (const auto& [id, one] : city->villagers)
                if (clinic->canStartHealing(one.get()) && canPay(clinic->getHealingCost(*one))) {
                    clinic->startHealing(one);
                    break;
                }
        }
        for (const auto& school : city->activitiesOfType<TrainingActivity>()) {
            if (school->canCollect()) trained += school->collectActivity();
            for (const auto& [id, one] : city->villagers)
                if (school->canStartTraining(one.get(), true) && canPay(one->getTrainingCost())) {
                    school->startTraining(one);
                    break;
                }
        }
        for (const auto& workshop : city->activitiesOfType<RecyclingActivity>()) {
            if (workshop->canCollect()) workshop->collectActivity();
            for (const auto& [id, one] : city->villagers)
                if (workshop->canStartRecycling(one.get(), "crowbar", true) &&
                    canPay(workshop->getRecyclingCost(one.get(), "crowbar"))) {
                    workshop->startRecycling(one, "crowbar");
                    break;
                }
        }
    }

    void spend() {
        for (const char* type : {"house", "lookout", "clinic", "workshop", "school", "store"})
            if (!city->isCityFull() && std::string_view(type) == "house")
                continue;
            else if (build(type))
                break;
        for (const auto& [id, def] : CityDefs::instance()->researchDefs)
            if (canPay(def.cost) && city->canBeginResearch(def, unitID("hall")) == CityActionResult::Ok)
                city->beginResearch(def, unitID("hall"));
        for (const SGuid& id : city->cityDef.units.keys())
            if (city->canUpgradeCityUnit(id) == CityActionResult::Ok &&
                canPay(city->cityDef.getUnit(id)->unitType->nextLevel->cost)) {
                city->upgradeCityUnit(id);
                upgraded++;
            }
    }

    void expectNothingImpossible() const {
        for (const auto& [id, amount] : city->cityData.resources) EXPECT_GE(amount, 0) << id;
        EXPECT_GE(softCurrency(), 0);
        for (const auto& [id, room] : city->getResourceMaxes()) EXPECT_EQ(city->cityData.maxResources[id], room) << id;
        for (const auto& [id, one] : city->villagers) EXPECT_LE(one->health, one->maxHealth) << one->name;
        for (const auto& action : city->activitiesOfType<ActionActivity>())
            EXPECT_LT(now() - action->startTime, 2 * kDay) << action->def->id << " never ends";
    }

    // Everything that both sides count, as text.
    static std::string summaryOf(const User& user) {
        const CityContext& city = *user.cityContext;
        std::set<std::string> lines;
        const auto add = [&lines](auto&&... parts) {
            std::string line;
            ((line += Value::of(parts).ToString() + ' '), ...);
            lines.insert(line);
        };
        for (const auto& [id, amount] : city.cityData.resources) add("resource", id, amount);
        for (const auto& [id, unit] : city.cityDef.units)
            add("unit", id.clientGuid(), unit->unitType->id, unit->x, unit->z);
        for (const auto& [id, one] : city.villagers)
            add("villager", id.clientGuid(), one->name, one->level, one->rank, one->health, one->_xpAmount,
                one->isDead(), one->unit.clientGuid(), one->activity.clientGuid(), one->stats["strength"]);
        for (const auto& [id, activity] : city.activities)
            add("activity", id.clientGuid(), activity->def->id, activity->unitGUID.clientGuid(), activity->paused);
        for (const auto& [id, done] : city.research) add("research", id);
        for (const auto& [name, item] : user.inventory->items)
            if (item.count > 0) add("item", name, item.count);
        const CurrencySet money = user.currency.getStaticCurrencySet();
        add("money", money.cSoftC().val, money.hardC().val);
        add("random", city.cityData.pairedRand);
        add("name", user.name);
        std::string all;
        for (const std::string& line : lines) all += line + '\n';
        return all;
    }
    std::string summaryOfServer() {
        const std::shared_ptr<User> mine = std::exchange(UserManager::user, std::make_shared<User>());
        UserManager::user->initData(record());
        UserManager::user->postInit();
        const std::string summary = summaryOf(*UserManager::user);
        UserManager::user = mine;
        return summary;
    }

    int visits = 0, upgraded = 0, trips = 0, healed = 0, trained = 0, attacks = 0, dressed = 0, travellersHurt = 0;
    std::set<std::string> travellers; // whoever has ever been away
    std::int64_t taught = 0;
};

} // namespace

TEST_F(Month, EndsAsTheServerHasIt) {
    city->initUnits();
    for (int i = 0; i < 30 * 4; i++) {
        visit();
        if (HasFatalFailure()) return;
        expectNothingImpossible();
        ASSERT_EQ(summaryOf(*UserManager::user), summaryOfServer()) << "after visit " << i;
        const std::int64_t wrongClock = i % 17 == 5 ? -2 * kHour : i % 17 == 11 ? 3 * kDay : 0;
        setTime(now() + 6 * kHour + wrongClock);
    }
    EXPECT_GT(built, 8);
    EXPECT_GT(upgraded, 8);
    EXPECT_GT(trips, 20);
    EXPECT_GT(healed + trained, 10);
    EXPECT_GT(taught, 3);
    EXPECT_GT(dressed, 3);
    EXPECT_GT(attacks, 10);
    EXPECT_GT(travellersHurt, 0);
    EXPECT_GT(city->villagers.size(), 12);
    EXPECT_TRUE(fatal.empty());
}

// Calls take a minute, and the phone's clock is five minutes ahead. What he does, and when, is chance:
// --gtest_random_seed=N gives another game.
class HurriedWeek : public Month {
protected:
    void makeLineBad() {
        device::Transfer::carrier = [this, carry = device::Transfer::carrier](const auto& transfer) {
            underWay.emplace_back(now() + 60, [this, carry, transfer] {
                setClockShift(shift - 300'000);
                carry(transfer);
                setClockShift(shift);
            });
        };
    }
    // Time passes until all is answered, as long as he doesn't do something else meanwhile.
    void talk() override {
        while (!underWay.empty() && underWay.front().first <= now()) {
            const auto arrive = std::move(underWay.front().second);
            underWay.pop_front();
            arrive();
        }
        for (int i = 0; i < 3; i++) runFrame();
        if (isBusy) return;
        isBusy = true;
        constexpr int kTwoCalls = 130; // s: what has waited for the one on its way is answered, too
        for (int i = 0; i < kTwoCalls && gateway->pendingCount() > 0; i++) passSeconds(1);
        isBusy = false;
    }
    // An extra shift, and whatever a few gems can finish. Whoever spends more of them gets presents.
    void hurry() {
        constexpr std::int64_t kFirstPresent = 50;
        const auto buys = [this](const CostSet& price) {
            if (!canPay(price) || gemsSpent + price.cur.hardC().val >= kFirstPresent) return false;
            gemsSpent += price.cur.hardC().val;
            return ++hurried > 0;
        };
        for (const auto& maker : city->activitiesOfType<GenerationActivity>())
            if (!maker->villagers.empty() && maker->beginRush(now())) break;
        for (const auto& task : city->activitiesOfType<AssignActionActivity>()) {
            const auto recycling = std::dynamic_pointer_cast<RecyclingActivity>(task);
            if (task->isActive() && !task->canCollect() && !(recycling && recycling->waitingForRewards) &&
                buys(task->getRushCost()))
                task->rushCollectActivity(task->getRushCost());
        }
        for (const auto& trip : city->activitiesOfType<ScavengeActivity>())
            if (now() < trip->getFinishTimeSecs() && buys(trip->getFastCompleteCost()))
                trip->fastComplete(trip->getFastCompleteCost());
        for (const auto& research : city->activitiesOfType<ResearchActivity>())
            if (const CostSet price = research->getRushCost(); buys(price)) research->complete(now(), &price);
    }

    void doSomething() {
        switch (chance.integer(0, 8)) {
        case 0: return defend();
        case 1: return welcome();
        case 2: return work();
        case 3: return teach();
        case 4: return dress();
        case 5: return care();
        case 6: return hurry();
        default: return spend();
        }
    }

    Chance chance{std::uint64_t(GTEST_FLAG_GET(random_seed))};
    std::deque<std::pair<std::int64_t, std::function<void()>>> underWay; // when each call arrives
    bool isBusy = false;
    int hurried = 0;
    std::int64_t gemsSpent = 0;
};

TEST_F(HurriedWeek, IsNeverRefused) {
    city->initUnits();
    makeLineBad();
    for (const std::int64_t end = now() + 7 * kDay; now() < end;) {
        city->catchup(now());
        for (int deeds = chance.integer(1, 30); deeds > 0; deeds--) {
            doSomething();
            isBusy = true;
            passSeconds(chance.integer(0, 40));
            isBusy = false;
            ASSERT_TRUE(fatal.empty()) << fatal.front();
        }
        city->finishSession(now());
        for (isBusy = true; gateway->pendingCount() > 0; talk()) setTime(now() + 1); // he has left the city
        isBusy = false;
        ASSERT_TRUE(fatal.empty()) << fatal.front();
        expectNothingImpossible();
        ASSERT_EQ(summaryOf(*UserManager::user), summaryOfServer());
        setTime(now() + chance.integer(60, 20 * kHour));
    }
    EXPECT_GT(hurried, 0);
}

TEST_F(Month, AWeekAwayCostsNoMoreThanTheLongestTime) {
    city->initUnits();
    visit();
    const std::int64_t start = now();
    const ObjectRef left = record();
    const auto after = [&](std::int64_t seconds) {
        setTime(start + seconds);
        open(left->copyDeep());
        city->catchup(now());
        std::string rest;
        for (const auto& [id, amount] : city->cityData.resources) rest += std::to_string(amount) + ' ';
        for (const auto& [id, one] : city->villagers) rest += std::to_string(one->health) + ' ';
        return rest;
    };
    const std::int64_t longest = CityDefs::instance()->getOfflineTimeMax(std::int32_t(city->villagers.size()));
    ASSERT_LT(longest, 7 * kDay);
    const std::string rest = after(longest);
    EXPECT_EQ(after(7 * kDay), rest);
    EXPECT_NE(after(1), rest) << "it does cost something";
}

// The game was closed before the battle, or in the middle of it: the attack waits, and costs what any other does.
TEST_F(Month, ANightOfflineDuringAnAttack) {
    using Attack = DefendEventActivity;
    city->initUnits();
    for (const bool hasBegun : {false, true}) {
        const auto attack = [this] { return city->findActivityOfType<Attack>(); };
        setTime(std::max(now(), attack()->startTime));
        passSeconds(2);
        ASSERT_EQ(attack()->state, Attack::kDefendEventState_Triggered);
        if (hasBegun) attack()->beginPlayDefendEvent();
        talk();

        setTime(now() + 9 * kHour);
        open(record());
        city->catchup(now());
        passSeconds(2);
        ASSERT_EQ(attack()->state, Attack::kDefendEventState_Running);
        ASSERT_TRUE(attack()->canBeginOutcome());
        attack()->setNextOutcome(0);
        attack()->beginOutcomeDefendEvent();
        attack()->finishDefendEvent();
        talk();
        EXPECT_GT(attack()->startTime, now());
        city->finishSession(now());
        talk();
        EXPECT_EQ(summaryOf(*UserManager::user), summaryOfServer());
        expectNothingImpossible();
    }
    EXPECT_TRUE(fatal.empty()) << fatal.front();
}

// The phone's clock may have gone back a little: then he has worked some seconds more than the server knows.
TEST_F(CityTest, WhoHasLearnedEnoughByTheGamesClockIsNotRefused) {
    const ArrayRef villagers = server.accounts.value(account, "villagers").as<ArrayRef>(),
                   activities = server.accounts.value(account, "activities").as<ArrayRef>();
    ASObject& pupil = *villagers->get(0).object();
    for (const auto& [key, value] : std::initializer_list<std::pair<const char*, Value>>{
             {"xp", 100}, {"unt", "farm"}, {"untT", "farm_0"}, {"xpT", now()}})
        pupil.put(key, value);
    for (const Value& activity : *activities)
        if (activity.object()->get("t") == Value("generation") && activity.object()->get("unt") == Value("farm"))
            activity.object()->put("prd", 0), activity.object()->put("staT", now());
    server.accounts.store(account, "villagers", villagers);
    server.accounts.store(account, "activities", activities);
    const auto isRefused = [&](const char* xp) {
        const Value reply =
            server.run("city/levelUpVillager",
                       {{"villager", pupil.get("id").ToString()}, {"xp", xp}, {"time", std::to_string(now())}});
        return reply.object()->hasOwnProperty("fail");
    };
    EXPECT_FALSE(isRefused("120"));
    EXPECT_TRUE(isRefused("360")) << "minutes of work";
}
