// What the city's windows announce, and what then happens: with the game's own data, the numbers that the windows show,
// and the real server's commands. A new building, upgrade, research or place is held to its own words here.
#include "city/activities/ActionActivities.h"
#include "city/activities/GenerationActivity.h"
#include "city/activities/VillagerTasks.h"
#include "city/villagers/ScavengeDanger.h"
#include "city/windows/BuildingUpgradeScreen.h"
#include "localserver/Trips.h"
#include "tests/city/CityFixture.h"

#include <cmath>
#include <set>

namespace {

constexpr const char *kCoins = "cSoftC", *kMorale = "morale";

// A rich city in which enough people have lived for anything.
class Promises : public CityTest {
protected:
    Promises() {
        const ObjectRef data = server.accounts.section(account, "cityData"),
                        details = server.accounts.section(account, "userDetails");
        data->put("vmx", 99);
        details->put(kCoins, 1'000'000);
        server.accounts.store(account, "cityData", data);
        server.accounts.store(account, "userDetails", details);
        open(record());
        city->initUnits();
        city->setCityResource(kMorale, 0, true); // nobody works better for his good mood
        talk();
    }

    void wait(std::int64_t seconds) {
        setTime(now() + seconds);
        city->update(now());
        talk();
    }
    const CityUnitDef& typeOf(const SGuid& unit) const { return *city->cityDef.getUnit(unit)->unitType; }
    template<class Activity>
    std::shared_ptr<Activity> at(const SGuid& unit) const {
        return city->findActivityForUnit<Activity>(unit);
    }

    SGuid find(const CityUnitDef& type) const {
        for (const auto& [id, unit] : city->cityDef.units)
            if (unit->unitType->type == type.type) return id;
        return {};
    }
    // It is there already, or costs what the list of buildings says.
    SGuid have(const CityUnitDef& type) {
        if (const SGuid there = find(type)) return there;
        const std::int64_t price = city->getUnitBuildCost(type).cur.cSoftC().val, before = softCurrency();
        if (!build(type.type)) return {};
        talk();
        EXPECT_EQ(before - softCurrency(), price) << type.id;
        wait(type.buildTime);
        return find(type);
    }

    // What the building does now, as its upgrade's window counts it.
    std::int64_t measure(const SGuid& building, const BuildingUpgradeScreen::StatData& row) {
        const std::string_view title = row.title;
        const CityUnitDef& type = typeOf(building);
        if (title == "building_upgrade_title_production") return harvest(building).first;
        if (title == "building_upgrade_title_storage")
            return city->cityData.maxResources[type.resourceFocus] / cityDefs().resourceUnitScale;
        if (title == "building_upgrade_title_speed") return timeSaved(building);
        if (title == "building_upgrade_title_capacity")
            return type.hasSubType(CityUnitDef::kType_Housing)
                       ? city->getMaxVillagers()
                       : city->inventory().getItemCapacity(CityContext::kStorageType);
        ADD_FAILURE() << "nothing holds " << type.id << " to its " << title;
        return 0;
    }

    // What two people bring into an empty store, and after how many seconds. Always the same two.
    std::pair<std::int64_t, std::int64_t> harvest(const SGuid& maker) {
        for (const char* id : {"v1", "v2"})
            if (villager(id)->unit != maker) {
                city->unassignVillager(villager(id)->id, true);
                city->assignVillager(villager(id)->id, maker, false, true);
            }
        const auto production = at<GenerationActivity>(maker);
        production->completeAction(now());
        const std::int64_t start = now();
        wait(production->getProductionTimeLeft());
        while (!production->canCompleteAction(now(), true) && now() < start + 100'000) wait(1);
        const std::string resource = typeOf(maker).resourceFocus;
        city->setCityResource(resource, 0, true);
        EXPECT_TRUE(production->completeAction(now())) << typeOf(maker).id;
        talk();
        return {city->cityData.resources[resource] / cityDefs().resourceUnitScale, now() - start};
    }
    double madeInAnHour(const SGuid& maker) {
        if (!at<GenerationActivity>(maker)) return 0;
        const auto [amount, seconds] = harvest(maker);
        return double(amount) * 3600 / double(seconds);
    }

    // Percent of the usual time, with whoever has something to do there. He pays what the window says, and gets it.
    std::int64_t timeSaved(const SGuid& building) {
        const VillagerPtr who = villager(("v" + std::to_string(3 + tasks++ % 3)).c_str());
        StatMap stats = who->stats;
        std::int64_t usual = 0;
        const auto begin = [&](const CostSet& cost, std::int64_t duration, const auto& start) {
            give(*cost.items);
            usual = duration;
            const std::int64_t before = softCurrency();
            start();
            talk();
            EXPECT_EQ(before - softCurrency(), cost.cur.cSoftC().val) << typeOf(building).id;
        };
        if (const auto clinic = at<HealVillagerActivity>(building)) {
            city->changeVillagerHealth(who->id, -2, now(), true);
            passSeconds(1); // tells the server
            begin(HealVillagerActivity::getHealingCost(*who), cityDefs().getHealDuration(*who),
                  [&] { clinic->startHealing(who); });
        } else if (const auto school = at<TrainingActivity>(building)) {
            for (const auto& [stat, bonus] : who->def->calculateTrainingBonus(who->rank, who->archetype))
                stats.put(stat, stats[stat] + bonus);
            begin(TrainingActivity::getTrainingCost(*who), who->def->getTrainingTime(who->rank),
                  [&] { school->startTraining(who); });
        } else if (const auto workshop = at<RecyclingActivity>(building)) {
            const auto& recipe = *cityDefs().recyclingDefs.begin();
            begin(recipe.value.cost, recipe.value.duration, [&] { workshop->startRecycling(who, recipe.key); });
        }
        const auto task = at<AssignActionActivity>(building);
        if (!task || !task->isActive()) {
            ADD_FAILURE() << "nobody can begin anything in " << typeOf(building).id;
            return 0;
        }
        const std::int64_t start = now();
        for (const std::int64_t step : {1000, 100, 10, 1})
            while (task->getActualTimeLeft() >= step) wait(step);
        EXPECT_TRUE(task->collectActivity());
        talk();
        EXPECT_EQ(who->health, who->maxHealth);
        for (const auto& [stat, value] : stats) EXPECT_EQ(who->stats[stat], value) << stat;
        return 100 - (now() - start) * 100 / usual;
    }
    void give(const ASObject& items) {
        RewardSet found;
        found.items = items.shallowClone();
        receive(found);
    }

    // Does the research that is missing, and holds it to its own words.
    void research(const CityUnitDef& next, const std::vector<BuildingUpgradeScreen::StatData>& gains,
                  const SGuid& building) {
        const ResearchDef* step = cityDefs().researchDefs.find(next.reqResearch);
        if (!step) return;
        EXPECT_EQ(city->canUpgradeCityUnit(building), CityActionResult::NeedResearch);
        city->beginResearch(*step, unitID("hall"));
        talk();
        wait(step->time);
        EXPECT_EQ(step->level, next.level + 1);
        ASSERT_FALSE(step->statValues.empty() || gains.empty());
        EXPECT_EQ(step->statValues.front(), gains.front().next - gains.front().now) << step->id;
    }
    void upgrade(const SGuid& building) {
        const CityUnitDef& next = *typeOf(building).nextLevel;
        const std::int64_t before = softCurrency();
        ASSERT_EQ(city->canUpgradeCityUnit(building), CityActionResult::Ok) << next.id;
        city->upgradeCityUnit(building);
        talk();
        EXPECT_EQ(before - softCurrency(), next.cost.cur.cSoftC().val) << next.id;
        wait(next.buildTime);
        ASSERT_EQ(&typeOf(building), &next);
    }

    int tasks = 0;
};

} // namespace

TEST_F(Promises, AnUpgradeBringsWhatItsWindowSays) {
    int upgrades = 0;
    for (const auto& [type, levels] : cityDefs().unitDefs) {
        if (levels.size() < 2) continue;
        const SGuid building = have(levels.front());
        ASSERT_TRUE(building) << type;
        while (const CityUnitDef* next = typeOf(building).nextLevel) {
            const auto rows = BuildingUpgradeScreen::gains(typeOf(building), *next);
            std::vector<std::int64_t> before;
            for (const auto& row : rows) before.push_back(measure(building, row));
            const double hour = madeInAnHour(building);
            research(*next, rows, building);
            upgrade(building);
            if (HasFatalFailure()) return;
            for (std::size_t i = 0; i < rows.size(); i++) {
                EXPECT_GT(rows[i].next, rows[i].now) << next->id << ' ' << rows[i].title;
                EXPECT_EQ(measure(building, rows[i]) - before[i], rows[i].next - rows[i].now)
                    << next->id << ' ' << rows[i].title;
            }
            EXPECT_GE(madeInAnHour(building), hour) << next->id << ": the same people make less";
            upgrades++;
            ASSERT_TRUE(fatal.empty()) << fatal.front();
        }
    }
    EXPECT_GT(upgrades, 15);
    EXPECT_EQ(server.accounts.section(account, "userDetails")->getLong(kCoins, 0), softCurrency());
}

// Each resource that can be won is used up or asked for by somebody, and so is each thing.
TEST_F(Promises, NothingIsFoundInVain) {
    const CityDefs& defs = cityDefs();
    std::set<std::string, std::less<>> wanted{defs.xpItems.begin(), defs.xpItems.end()}, found;
    const auto add = [](auto& names, const ASObject& amounts) {
        for (const auto& [name, amount] : amounts) names.emplace(name);
    };
    for (const auto& [id, def] : defs.resourceDefs)
        if (!def.consumptionType.empty()) wanted.insert(id);
    for (const auto& [id, def] : defs.reliefDefs)
        for (const ReliefSlot& slot : def.slots) wanted.insert(slot.item.empty() ? slot.resource : slot.item);
    for (const auto& [stat, manual] : defs.trainingManual) wanted.insert(manual);
    for (const auto& [id, recipe] : defs.recyclingDefs) {
        add(wanted, *recipe.cost.items);
        add(found, *recipe.rewards.items);
    }
    for (const auto& [id, place] : defs.scavengeLocations) {
        add(found, *place.loot.items);
        add(found, *place.loot.resources);
    }
    for (const auto& [type, levels] : defs.unitDefs)
        for (const CityUnitDef& level : levels)
            for (const auto& [resource, amount] : level.resGen) found.insert(resource);

    std::set<std::string, std::less<>> slots;
    for (const auto& [id, def] : defs.villagerDefs)
        for (const auto& rarity : def.rarities)
            for (const auto& slot : rarity.slotTypes) slots.insert(slot.begin(), slot.end());
    ASSERT_GT(found.size(), 10U);
    for (const std::string& name : found) {
        const auto item = InventoryDefs::instance()->getItemDef(name);
        const bool isWorn = item && slots.contains(item->type.str()),
                   isStored = item && std::ranges::any_of(item->resources, [&](const auto&resource) {
                                  return wanted.contains(std::string(resource.key));
                              });
        EXPECT_TRUE(wanted.contains(name) || isWorn || isStored) << "nobody needs " << name;
    }
}

// The danger that is shown is the share of his health that he loses there, on average.
TEST_F(Promises, TripsAreAsDangerousAsTheyLook) {
    constexpr int kTrips = 4000;
    Chance chance(7);
    for (const auto& [id, place] : cityDefs().scavengeLocations)
        for (const char* who : {"v1", "v3"}) {
            const VillagerPtr traveller = villager(who);
            double lost = 0;
            for (int i = 0; i < kTrips; i++) {
                const auto trip =
                    localserver::inventTrip(cityDefs(), place, traveller->stats, traveller->health, chance);
                lost -= double(localserver::sumOfTrip(trip).health) / traveller->health / kTrips;
            }
            EXPECT_NEAR(calculateLocationDanger(*traveller, place), lost, 0.01 + lost / 8) << id << ' ' << who;
        }
}

TEST_F(Promises, LuckBringsMoreThanWasPlannedInTheWorkshop) {
    constexpr int kTimes = 200;
    const SGuid bench = have(*cityDefs().getUnitDef("workshop"));
    const VillagerPtr worker = villager("v4");
    const auto workshop = at<RecyclingActivity>(bench);
    const RecyclingDef& recipe = *cityDefs().recyclingDefs.find("crowbar");
    const std::int64_t luck = worker->stats[cityDefs().luckStat];
    ASSERT_GT(luck, 5);
    std::int64_t made = 0;
    for (int i = 0; i < kTimes; i++) {
        give(*recipe.cost.items);
        workshop->startRecycling(worker, recipe.id);
        talk();
        ASSERT_TRUE(workshop->currentRewards);
        made += workshop->currentRewards->allRewards().items->getLong("crowbar", 0);
        wait(workshop->getActualTimeLeft());
        ASSERT_TRUE(workshop->collectActivity());
        talk();
    }
    const double expected = kTimes * double(luck) / 100, spread = std::sqrt(expected);
    EXPECT_NEAR(double(made - kTimes), expected, 4 * spread);
    EXPECT_TRUE(fatal.empty()) << fatal.front();
}

// A rush pays what its window shows, or fails; a few seconds later the city goes on.
TEST_F(Promises, ARushPaysWhatItsWindowShows) {
    constexpr std::int64_t kSoon = 20; // s
    const SGuid farm = unitID("farm");
    harvest(farm);
    const auto production = at<GenerationActivity>(farm);
    int won = 0, last = 0;
    for (int i = 0; i < 8; i++) {
        const std::int32_t risk = production->getRushFailProbability(now());
        EXPECT_GT(risk, last) << "each one makes the next riskier";
        last = risk;
        const std::int64_t coins = softCurrency(), prize = risk * typeOf(farm).currencyBonusMultiplier;
        ASSERT_TRUE(production->beginRush(now()));
        passSeconds(kSoon);
        EXPECT_FALSE(city->hasBlockMode());
        const bool hasWon = softCurrency() > coins;
        EXPECT_EQ(softCurrency() - coins, hasWon ? prize : 0);
        EXPECT_FALSE(hasWon && risk >= 100);
        won += hasWon;
        city->changeVillagerHealth(villager("v1")->id, 9, now(), true);
        city->changeVillagerHealth(villager("v2")->id, 9, now(), true);
        passSeconds(1);
        ASSERT_TRUE(fatal.empty()) << fatal.front();
    }
    EXPECT_LT(won, 8);
}
