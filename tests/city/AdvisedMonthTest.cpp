// Whoever does what the game tells him, and nothing else, has a city worth living in: for a month, wherever his trips
// go. He taps what is ready, follows the note, and GO in the projects when the note brings nothing new.
// `tools/city-month` writes the rows that this prints to docs/city-month.md.
#include "city/activities/ActionActivities.h"
#include "city/activities/DefendEventActivity.h"
#include "city/activities/GenerationActivity.h"
#include "city/activities/ScavengeActivity.h"
#include "city/activities/VillagerGenActivity.h"
#include "city/activities/VillagerTasks.h"
#include "quests/Quests.h"
#include "tests/city/CityFixture.h"

#include <cstdio>

namespace {

constexpr std::int64_t kMinute = 60, kHour = 60 * kMinute, kDay = 24 * kHour;
constexpr int kDays = 30;

// When he comes to the city each day, and how long he stays, in seconds. The rest of his time he fights.
struct Habit {
    const char* name;
    std::vector<std::int64_t> comes;
    std::int64_t stays;
};
const Habit kHabits[] = {{"ten minutes", {0, 10 * kHour}, 150},
                         {"three half hours",
                          {0, 20 * kMinute, 6 * kHour, 6 * kHour + 20 * kMinute, 13 * kHour, 13 * kHour + 20 * kMinute},
                          300}};
void PrintTo(const Habit& habit, std::ostream* out) { *out << habit.name; }

constexpr const char* kStores[] = {"resource01", "resource02", "resource03"}; // food, fuel, water

class AdvisedMonth : public CityTest, public testing::WithParamInterface<std::tuple<Habit, const char*>> {
protected:
    // ---- what he can do; each tells whether something has changed

    bool collect() {
        bool did = false;
        for (const auto& maker : city->activitiesOfType<GenerationActivity>())
            if (maker->canCompleteAction(now(), true) && maker->hasRoom()) did |= maker->completeAction(now());
        return did;
    }
    bool tapWhatIsReady() {
        const std::int64_t before = softCurrency();
        bool did = collect();
        for (const auto& task : city->activitiesOfType<AssignActionActivity>())
            if (task->canCollect()) did |= task->collectActivity();
        for (const auto& trip : city->activitiesOfType<ScavengeActivity>()) did |= trip->collectActivity(now());
        for (const auto& [id, one] : city->villagers)
            if (city->canVillagerLevelUp(*one)) did |= city->villagerLevelUp(*one);
        earned += softCurrency() - before;
        return did;
    }
    VillagerPtr idle() const {
        for (const auto& [id, one] : city->villagers)
            if (!one->unit && !one->activity && !one->isDead()) return one;
        return nullptr;
    }
    bool putToWork(const std::string& building) {
        for (const auto& maker : city->activitiesOfType<GenerationActivity>())
            if (maker->unitType->type == building && std::ssize(maker->villagers) < maker->unitType->maxVillagers)
                if (const VillagerPtr one = idle()) return city->assignVillager(one->id, maker->unitGUID, false, true);
        return false;
    }
    bool search() {
        const VillagerPtr one = idle();
        const auto& places = CityDefs::instance()->scavengeLocations;
        return one && city->beginScavenging(one->id, place.empty() ? places[places.keys()[trips++ % places.size()]]
                                                                   : places[place]);
    }
    bool welcome() {
        const auto gate = city->findActivityOfType<VillagerGenActivity>();
        if (gate->genVillagers.empty() || city->isCityFull()) return false;
        const VillagerPtr first = gate->genVillagers.front();
        return gate->hireVillager(nullptr, first, true);
    }
    bool learn(const std::string& what) {
        const auto* research = CityDefs::instance()->researchDefs.find(what);
        if (!research || !canPay(research->cost) ||
            city->canBeginResearch(*research, unitID("hall")) != CityActionResult::Ok)
            return false;
        city->beginResearch(*research, unitID("hall"));
        return true;
    }
    // The cheapest that can be had; of this kind, or of any. What it waits for is in its window.
    bool upgrade(const std::string& building) {
        CityUnitPtr best;
        const auto price = [](const UserCityDef::Unit& unit) {
            return unit.unitType->nextLevel->cost.cur.cSoftC().val;
        };
        for (const auto& [id, unit] : city->cityDef.units) {
            if (!building.empty() && unit->unitType->type != building) continue;
            const CityUnitDef* next = unit->unitType->nextLevel;
            if (next && !building.empty() && learn(next->reqResearch)) return true;
            if (city->canUpgradeCityUnit(id) == CityActionResult::Ok && (!best || price(*unit) < price(*best)))
                best = unit;
        }
        if (!best || !canPay(best->unitType->nextLevel->cost)) return false;
        city->upgradeCityUnit(best->unitGUID);
        return true;
    }
    bool defend() {
        const auto attack = city->findActivityOfType<DefendEventActivity>();
        attack->beginPlayDefendEvent();
        talk();
        attack->setNextOutcome(1 + attacks++ % 3); // he wins, with one to three stars
        attack->beginOutcomeDefendEvent();
        attack->finishDefendEvent();
        return true;
    }
    bool read() {
        const auto letters = Inventory::definitionOf("letters");
        for (const auto& [id, one] : city->villagers) {
            if (one->isDead() || city->getVillagerXP(*one) >= one->getExperienceLimit()) continue;
            city->addBaseVillagerXP(*one, letters->villagerXP);
            city->inventory().removeItem(letters, 1);
            city->send({"city/applyVillagerXPItems", "", ""},
                       {{"villagerID", Value::box(id)},
                        {"items", Json::encode(ASObject::make({{"letters", 1}}))},
                        {"xp", city->getVillagerXP(*one)},
                        {"time", now()}});
            return true;
        }
        return false;
    }
    // In the workshop: whatever he has the material for, or just this.
    bool make(const std::string& wanted) {
        const VillagerPtr one = idle();
        for (const auto& workshop : city->activitiesOfType<RecyclingActivity>())
            for (const auto& [thing, recipe] : CityDefs::instance()->recyclingDefs)
                if (one && (wanted.empty() || thing == wanted) && workshop->canStartRecycling(one.get(), thing, true) &&
                    canPay(workshop->getRecyclingCost(one.get(), thing))) {
                    workshop->startRecycling(one, thing);
                    return true;
                }
        return false;
    }

    // ---- what he is told

    bool obey(const std::string& advice) {
        static const std::map<std::string, std::function<bool(AdvisedMonth&)>> kDeeds = {
            {"defend", &AdvisedMonth::defend},
            {"reward", &AdvisedMonth::takeRewards},
            {"collect", &AdvisedMonth::collect},
            {"dark", [](auto& he) { return he.putToWork("generator"); }},
            {"thirsty", [](auto& he) { return he.putToWork("pump"); }},
            {"hungry", [](auto& he) { return he.putToWork("farm"); }},
            {"engines", [](auto& he) { return he.putToWork("generator"); }},
            {"wells", [](auto& he) { return he.putToWork("pump"); }},
            {"fields", [](auto& he) { return he.putToWork("farm"); }},
            {"fuel", [](auto& he) { return he.upgrade("generator"); }},
            {"water", [](auto& he) { return he.upgrade("pump"); }},
            {"food", [](auto& he) { return he.upgrade("farm"); }},
            {"improve", [](auto& he) { return he.upgrade(""); }},
            {"lookout", [](auto& he) { return he.build("lookout"); }},
            {"house", [](auto& he) { return he.build("house"); }},
            {"search", &AdvisedMonth::search},
            {"welcome", &AdvisedMonth::welcome},
            {"read", &AdvisedMonth::read},
            {"make", [](auto& he) { return he.make(""); }},
            {"projects", &AdvisedMonth::goOn}};
        const auto deed = kDeeds.find(advice);
        if (deed == kDeeds.end()) ADD_FAILURE() << "what does he do when the note says " << advice << "?";
        return deed != kDeeds.end() && deed->second(*this);
    }
    bool goFor(const std::string& aim) {
        const std::string what = aim.substr(aim.find('_') + 1);
        if (aim == "people") return welcome() || (city->isCityFull() && build("house"));
        if (aim == "research") return learn("farm_1") || learn("pump_1");
        if (aim == "made_crowbar") return make("crowbar");
        return aim.starts_with("have_") ? build(what) : aim.starts_with("rank_") && upgrade(what);
    }
    // GO in the projects.
    bool goOn() {
        for (const QuestPtr& project : quests().questBuckets["city_story"].quests)
            for (std::size_t i = 0; i < project->def()->conditions.size(); i++)
                if (const QuestCondition& aim = project->def()->conditions[i];
                    (i >= project->stats.size() || project->stats[i] < aim.val) && goFor(aim.type))
                    return true;
        return false;
    }
    bool takeRewards() {
        const std::int64_t before = softCurrency();
        bool did = false;
        for (const auto& [id, group] : quests().questBuckets)
            for (const QuestPtr& quest : std::vector(group.quests)) did |= quests().collectQuest(quest);
        earned += softCurrency() - before;
        return did;
    }
    static Quests& quests() { return *UserManager::user->quests; }

    // ---- a month

    void live(std::int64_t seconds) {
        setTime(now() + seconds);
        city->updateResources(now(), true);
        city->update(now());
        talk();
    }
    void visit(std::int64_t stays) {
        constexpr std::int64_t kDeed = 8; // s: he looks, taps, and closes a window
        const std::int64_t end = now() + stays;
        city->catchup(now());
        talk();
        live(2);
        while (now() < end && fatal.empty()) {
            if (city->hasBlockMode()) { // raiders are inside, and the note only tells for how long
                live(kDeed);
                continue;
            }
            bool did = tapWhatIsReady();
            if (!did) {
                const std::string advice = city->getNextAction()->locale.substr(std::string_view("advice_").size());
                did = obey(advice);
                if (!did && advice != "projects") vain.insert(advice); // these wait for coins and people, too
            }
            if (!did && !takeRewards() && !goOn()) break;
            live(kDeed);
        }
        city->finishSession(now());
        talk();
    }

    std::string place; // of all trips; empty: each time another one
    std::size_t trips = 0;
    int attacks = 0;
    std::int64_t earned = 0;    // coins
    std::set<std::string> vain; // advice that he couldn't follow
};

} // namespace

TEST_P(AdvisedMonth, IsWorthLiving) {
    constexpr int kWorstMorale = 60, kDaysOfSavings = 5;
    const auto& [habit, where] = GetParam();
    place = where;
    server.server.chance = Chance(std::uint64_t(GTEST_FLAG_GET(random_seed))); // --gtest_random_seed=N: another month
    city->initUnits();
    const std::int64_t first = now();
    int shortEvenings = 0, inARow = 0, mostInARow = 0, lowest = 100, lastProject = 0;
    for (int day = 1; day <= kDays; day++) {
        for (const std::int64_t comes : habit.comes) {
            setTime(std::max(now(), first + (day - 1) * kDay + comes));
            visit(habit.stays);
            ASSERT_TRUE(fatal.empty()) << fatal.front();
        }
        const auto stocks = city->getResourceStocks();
        const bool isShort = std::ranges::any_of(kStores, [&](const char* store) { return stocks[store] < 0; });
        shortEvenings += isShort;
        mostInARow = std::max(mostInARow, inARow = isShort ? inARow + 1 : 0);
        lowest = std::min(lowest, city->morale());
        if (lastProject == 0 && quests().questBuckets["city_story"].quests.empty()) lastProject = day;
    }
    std::string told;
    for (const std::string& advice : vain) told += (told.empty() ? "" : ", ") + advice;
    std::printf("| %s | %s | %d | %d | %s | %d | %d, %d |\n", habit.name, *where ? where : "all in turn", shortEvenings,
                lowest, lastProject ? std::to_string(lastProject).c_str() : "never", city->villagers.size(),
                int(softCurrency()), int(earned / kDays));
    EXPECT_LT(mostInARow, 2) << "evenings with too little food, fuel or water";
    EXPECT_GE(lowest, kWorstMorale) << "morale";
    EXPECT_GT(lastProject, 0) << "the last project isn't reached";
    bool saves = false; // for what costs more than he has
    for (const auto& [id, unit] : city->cityDef.units)
        if (const CityUnitDef* next = unit->unitType->nextLevel) saves |= next->cost.cur.cSoftC().val > softCurrency();
    EXPECT_TRUE(saves || softCurrency() <= kDaysOfSavings * earned / kDays) << "coins that he doesn't need";
    EXPECT_EQ(told, "") << "he was told to do what he can't";
}
INSTANTIATE_TEST_SUITE_P(, AdvisedMonth,
                         testing::Combine(testing::ValuesIn(kHabits),
                                          testing::Values("street", "suburb", "mall", "hospital", "")));
