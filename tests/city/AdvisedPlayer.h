// Somebody who does what the game tells him: he taps what is ready, follows the note, and GO in the projects when the
// note brings nothing new. A test gives him habits of his own with `own`.
#pragma once

#include "city/activities/ActionActivities.h"
#include "city/activities/DefendEventActivity.h"
#include "city/activities/GenerationActivity.h"
#include "city/activities/ScavengeActivity.h"
#include "city/activities/VillagerGenActivity.h"
#include "city/activities/VillagerTasks.h"
#include "quests/Quests.h"
#include "tests/city/CityFixture.h"

constexpr std::int64_t kMinute = 60, kHour = 60 * kMinute, kDay = 24 * kHour;

// When he comes to the city each day, and how long he stays, in seconds. The rest of his time he fights.
struct Habit {
    const char* name;
    std::vector<std::int64_t> comes;
    std::int64_t stays;
};
inline void PrintTo(const Habit& habit, std::ostream* out) { *out << habit.name; }
inline const Habit kTenMinutes{"ten minutes", {0, 10 * kHour}, 150},
    kThreeHalfHours{"three half hours",
                    {0, 20 * kMinute, 6 * kHour, 6 * kHour + 20 * kMinute, 13 * kHour, 13 * kHour + 20 * kMinute},
                    300};

constexpr const char* kStores[] = {"resource01", "resource02", "resource03"}; // food, fuel, water

class AdvisedPlayer : public CityTest {
public:
    using CityTest::city, CityTest::build, CityTest::now, CityTest::softCurrency;

    AdvisedPlayer() {
        server.server.chance =
            Chance(std::uint64_t(GTEST_FLAG_GET(random_seed))); // --gtest_random_seed=N: another city
        city->initUnits();
    }

    // ---- what he can do; each tells whether something has changed

    bool collect() {
        bool did = false;
        for (const auto& maker : city->activitiesOfType<GenerationActivity>())
            if (maker->canCompleteAction(now(), true) && maker->hasRoom()) did |= maker->completeAction(now());
        return did;
    }
    bool tapWhatIsReady() {
        const std::int64_t before = softCurrency();
        city->consumeInventoryResources(); // by itself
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
        attack->setNextOutcome(losesAll ? 0 : 1 + attacks++ % 3); // he wins, with one to three stars
        attack->beginOutcomeDefendEvent();
        attack->finishDefendEvent();
        return true;
    }
    bool read() {
        const char* what = has("letters") > 0 ? "letters" : "memoir";
        const auto writing = Inventory::definitionOf(what);
        for (const auto& [id, one] : city->villagers) {
            if (one->isDead() || city->getVillagerXP(*one) >= one->getExperienceLimit()) continue;
            city->addBaseVillagerXP(*one, writing->villagerXP);
            city->inventory().removeItem(writing, 1);
            city->send({"city/applyVillagerXPItems", "", ""}, {{"villagerID", Value::box(id)},
                                                               {"items", Json::encode(ASObject::make({{what, 1}}))},
                                                               {"xp", city->getVillagerXP(*one)},
                                                               {"time", now()}});
            return true;
        }
        return false;
    }
    bool equip() {
        for (const auto& [id, one] : city->villagers)
            for (const char* thing : {"crowbar", "paddedcoat"})
                for (int slot = 0; slot < 2; slot++)
                    if (const auto item = Inventory::definitionOf(thing);
                        !one->isDead() && !one->activity && !one->getSlotItem(slot) &&
                        city->equipVillagerItem(SGuid(id), slot, item, nullptr))
                        return true;
        return false;
    }
    bool sell() {
        for (const char* thing : {"crowbar", "paddedcoat"})
            if (has(thing) >= 20) return UserManager::instance()->sellItems({{thing, 15}}, "cs");
        return false;
    }
    bool heal() { // whoever is hurt worst is the first in the clinic's list
        VillagerPtr worst;
        for (const auto& clinic : city->activitiesOfType<HealVillagerActivity>()) {
            for (const auto& [id, one] : city->villagers)
                if (!one->unit && clinic->canStartHealing(one.get()) && (!worst || one->health < worst->health))
                    worst = one;
            if (!worst || !canPay(clinic->getHealingCost(*worst))) continue;
            clinic->startHealing(worst);
            return true;
        }
        return false;
    }
    bool teach() { // those who know most, as far as he can pay
        for (const auto& school : city->activitiesOfType<TrainingActivity>()) {
            VillagerPtr best;
            for (const auto& [id, one] : city->villagers)
                if (!one->unit && school->canStartTraining(one.get(), true) && canPay(one->getTrainingCost()) &&
                    (!best || one->rank > best->rank))
                    best = one;
            if (!best) continue;
            school->startTraining(best);
            return true;
        }
        return false;
    }
    bool bury() {
        for (const auto& [id, one] : city->villagers)
            if (one->isDead()) return city->clearDeadVillager(SGuid(id));
        return false;
    }
    bool research() {
        return std::ranges::any_of(CityDefs::instance()->researchDefs.keys(),
                                   [this](const std::string& one) { return learn(one); });
    }
    bool buildSomethingNew() {
        return std::ranges::any_of(std::array{"clinic", "store", "workshop", "school", "radio"},
                                   [this](const char* one) { return build(one); });
    }
    // In the workshop: of what he has the material for, what he has least of; or just this.
    bool make(const std::string& wanted) {
        const VillagerPtr one = idle();
        for (const auto& workshop : city->activitiesOfType<RecyclingActivity>()) {
            std::string rarest;
            for (const auto& [thing, recipe] : CityDefs::instance()->recyclingDefs)
                if (one && (wanted.empty() || thing == wanted) && workshop->canStartRecycling(one.get(), thing, true) &&
                    canPay(workshop->getRecyclingCost(one.get(), thing)) &&
                    (rarest.empty() || has(thing) < has(rarest)))
                    rarest = thing;
            if (rarest.empty()) continue;
            workshop->startRecycling(one, rarest);
            return true;
        }
        return false;
    }
    std::int64_t has(const std::string& thing) const { return city->inventory().getItemCount(thing); }

    // ---- what he is told

    bool obey(const std::string& advice) {
        static const std::map<std::string, std::function<bool(AdvisedPlayer&)>> kDeeds = {
            {"defend", &AdvisedPlayer::defend},
            {"reward", &AdvisedPlayer::takeRewards},
            {"collect", &AdvisedPlayer::collect},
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
            {"search", &AdvisedPlayer::search},
            {"welcome", &AdvisedPlayer::welcome},
            {"read", &AdvisedPlayer::read},
            {"equip", &AdvisedPlayer::equip},
            {"sell", &AdvisedPlayer::sell},
            {"heal", &AdvisedPlayer::heal},
            {"teach", &AdvisedPlayer::teach},
            {"bury", &AdvisedPlayer::bury},
            {"research", &AdvisedPlayer::research},
            {"build", &AdvisedPlayer::buildSomethingNew},
            {"nofuel", [](auto& he) { return he.build("generator"); }},
            {"nowater", [](auto& he) { return he.build("pump"); }},
            {"nofood", [](auto& he) { return he.build("farm"); }},
            {"make", [](auto& he) { return he.make(""); }},
            {"projects", &AdvisedPlayer::goOn},
            {"calm", [](auto&) { return false; }}}; // he goes to a battle
        const auto deed = kDeeds.find(advice);
        if (deed == kDeeds.end()) ADD_FAILURE() << "what does he do when the note says " << advice << "?";
        return deed != kDeeds.end() && deed->second(*this);
    }
    bool goFor(const std::string& aim) {
        const std::string what = aim.substr(aim.find('_') + 1);
        if (aim == "people") return welcome() || (city->isCityFull() && build("house"));
        if (aim == "research") return research();
        if (aim == "made_crowbar") return make("crowbar");
        if (aim == "scavenge") return search();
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

    // ---- his days

    std::string note() { return std::string(city->getNextAction()->locale.substr(std::string_view("advice_").size())); }
    bool follow() {
        if (tapWhatIsReady()) return true;
        const std::string advice = note();
        if (obey(advice)) return true;
        if (advice != "projects" && advice != "calm") vain.insert(advice); // these wait for coins and people, too
        return takeRewards() || goOn();
    }
    std::string toldInVain() const {
        std::string told;
        for (const std::string& advice : vain) told += (told.empty() ? "" : ", ") + advice;
        return told;
    }

    void live(std::int64_t seconds) {
        setTime(now() + seconds);
        city->updateResources(now(), true);
        city->update(now());
        talk();
    }
    void visit(std::int64_t stays) {
        constexpr std::int64_t kDeed = 8; // s: he looks, taps, and closes a window
        const std::int64_t end = now() + stays;
        if (breaksOff) open(record());
        city->catchup(now());
        talk();
        live(2);
        while (now() < end && fatal.empty()) {
            // While raiders are inside, the note only tells for how long.
            if (!city->hasBlockMode() && !own(*this)) break;
            live(kDeed);
        }
        if (!breaksOff) city->finishSession(now());
        talk();
    }
    // `day` begins with 1.
    void spend(int day, const Habit& habit) {
        if (first == 0) first = now();
        for (const std::int64_t comes : habit.comes) {
            setTime(std::max(now(), first + (day - 1) * kDay + comes));
            visit(habit.stays);
        }
    }

    bool isShort() const { // of food, fuel or water
        const auto stocks = city->getResourceStocks();
        return std::ranges::any_of(kStores, [&](const char* store) { return stocks[store] < 0; });
    }

    std::function<bool(AdvisedPlayer&)> own = &AdvisedPlayer::follow; // tells whether something has changed
    bool losesAll = false;                                            // raiders always win
    bool breaksOff = false;                                           // the game is killed while he plays
    std::string place;                                                // of all trips; empty: each time another one
    std::size_t trips = 0;
    int attacks = 0;
    std::int64_t first = 0;     // when his first day began
    std::int64_t earned = 0;    // coins
    std::set<std::string> vain; // advice that he couldn't follow
};
