// What becomes of a city in four months when its player does what the game tells him, and how he finds back to that
// after a month of neglect. `tools/city-month` plays all cases and writes the rows that they print to
// docs/city-month.md; ./test plays those that differ most.
#include "tests/city/AdvisedPlayer.h"

#include <cstdio>

namespace {

using He = AdvisedPlayer;

// What he sees of his city's growth.
int progressOf(He& he) {
    int progress = he.city->research.size() + he.quests().questCompleteData.size();
    for (const auto& [id, unit] : he.city->cityDef.units) progress += 1 + unit->unitType->level;
    for (const auto& [id, one] : he.city->villagers) progress += one->rank;
    return progress;
}

class AdvisedMonths : public He, public testing::WithParamInterface<std::tuple<Habit, const char*>> {};

} // namespace

// Wherever his trips go, the city is worth living in, and there is always something new to come.
TEST_P(AdvisedMonths, AreWorthLiving) {
    constexpr int kDays = 120, kWorstMorale = 60, kDaysOfSavings = 10, kLongestWait = 7;
    const auto& [habit, where] = GetParam();
    place = where;
    int shortEvenings = 0, lowest = 100, progress = 0, waits = 0, longestWait = 0;
    std::string people;
    for (int day = 1; day <= kDays; day++) {
        spend(day, habit);
        ASSERT_TRUE(fatal.empty()) << fatal.front();
        shortEvenings += isShort();
        lowest = std::min(lowest, city->morale());
        const int before = std::exchange(progress, progressOf(*this));
        waits = progress > before ? 0 : waits + 1;
        longestWait = std::max(longestWait, waits);
        if (day % 30 == 0) people += (people.empty() ? "" : ", ") + std::to_string(city->countLiving());
    }
    std::printf("advised | %s | %s | %d | %d | %s | %d | %d, %d |\n", habit.name, *where ? where : "all in turn",
                shortEvenings, lowest, people.c_str(), longestWait, int(softCurrency()), int(earned / kDays));
    EXPECT_EQ(shortEvenings, 0) << "evenings with too little food, fuel or water";
    EXPECT_GE(lowest, kWorstMorale) << "morale";
    EXPECT_LE(longestWait, kLongestWait) << "days without anything new";
    EXPECT_LE(softCurrency(), kDaysOfSavings * earned / kDays) << "coins that he doesn't need";
    EXPECT_FALSE(city->isInventoryFull()) << "he has to sell things before he can go on";
    EXPECT_EQ(toldInVain(), "");
}
INSTANTIATE_TEST_SUITE_P(, AdvisedMonths,
                         testing::Combine(testing::Values(kTenMinutes, kThreeHalfHours), testing::Values("")));
INSTANTIATE_TEST_SUITE_P(DISABLED_ForThePage, AdvisedMonths,
                         testing::Combine(testing::Values(kTenMinutes, kThreeHalfHours),
                                          testing::Values("street", "suburb", "mall", "hospital")));

// ---- those who don't heed it

namespace {

bool follow(He& he) { return he.follow(); }

struct Neglect {
    const char* name;
    void (*begin)(He&) = nullptr;
    bool (*does)(He&) = follow; // tells whether something has changed
    bool (*comes)(int day) = [](int) { return true; };
    const Habit& habit = kTenMinutes;
};
void PrintTo(const Neglect& neglect, std::ostream* out) { *out << neglect.name; }

void loseAll(He& he) { he.losesAll = true; }

bool tapOnly(He& he) {
    const auto attack = he.city->findActivityOfType<DefendEventActivity>();
    const bool areInside = attack->state == DefendEventActivity::kDefendEventState_Running; // nobody has stopped them
    return (areInside && he.defend()) || he.tapWhatIsReady() || he.takeRewards();
}
bool sendAway(He& he, int most) {
    if (he.city->villagers.size() <= most) return false;
    for (const auto& [id, one] : he.city->villagers)
        if (!one->activity)
            return one->unit ? he.city->unassignVillager(SGuid(id), true) : he.city->dismissVillager(SGuid(id));
    return false;
}
bool refuseNewcomers(He& he) {
    const auto gate = he.city->findActivityOfType<VillagerGenActivity>();
    return !gate->genVillagers.empty() && gate->hireVillager(nullptr, VillagerPtr(gate->genVillagers.front()), false);
}
bool buildAnything(He& he) {
    return std::ranges::any_of(CityDefs::instance()->unitDefs.keys(),
                               [&](const std::string& one) { return he.build(one); });
}
bool tearDown(He& he) {
    for (const auto& [id, unit] : he.city->cityDef.units)
        if (he.city->canDemolishCityUnit(id) == CityActionResult::Ok)
            return he.city->demolishCityUnit(SGuid(id)) == CityActionResult::Ok;
    return false;
}

const Neglect kNeglects[] = {{"loses each defence", loseAll},
                             {"only taps what is ready, and lets raiders in", loseAll, tapOnly},
                             {"takes in everybody, and only builds houses", loseAll,
                              [](He& he) { return he.welcome() || he.build("house") || tapOnly(he); }},
                             {"tears down what he can", loseAll, [](He& he) { return tearDown(he) || tapOnly(he); }},
                             {"is gone after nine days", {}, follow, [](int day) { return day < 10; }}};
const Neglect kMoreNeglects[] = {
    {"loses each defence in three half hours a day", loseAll, follow, [](int) { return true; }, kThreeHalfHours},
    {"is away in the second week", {}, follow, [](int day) { return day < 8 || day > 14; }},
    {"comes on weekends", {}, follow, [](int day) { return day % 7 < 2; }},
    {"has the game killed on each visit", [](He& he) { he.breaksOff = true; }},
    {"plays for one day, then only taps what is ready", loseAll,
     [](He& he) { return he.now() < he.first + kDay ? he.follow() : tapOnly(he); }},
    {"takes in nobody", {}, [](He& he) { return refuseNewcomers(he) || (he.note() != "welcome" && he.follow()); }},
    {"sends everybody away", loseAll, [](He& he) { return sendAway(he, 0) || tapOnly(he); }},
    {"sends away all but one", {}, [](He& he) { return sendAway(he, 1) || he.follow(); }},
    {"never searches", {}, [](He& he) { return he.note() != "search" && he.follow(); }},
    {"only searches", loseAll, [](He& he) { return he.build("lookout") || he.search() || tapOnly(he); }},
    {"spends all he has on anything", {}, [](He& he) {
         return buildAnything(he) || he.upgrade("") || he.research() || he.follow();
     }}};

class NeglectedCity : public He, public testing::WithParamInterface<Neglect> {};

} // namespace

// Whatever he has done to his city for a month, the advice alone leads him back.
TEST_P(NeglectedCity, FindsBack) {
    constexpr int kNeglected = 30, kAdvised = 15, kMostDays = 7, kWellMorale = 60, kFewest = 6;
    const Neglect& neglect = GetParam();
    if (neglect.begin) neglect.begin(*this);
    own = neglect.does;
    for (int day = 1; day <= kNeglected; day++)
        if (neglect.comes(day)) spend(day, neglect.habit);
    const int living = city->countLiving(), dead = city->villagers.size() - living, morale = city->morale();
    const bool wasShort = isShort();

    own = &He::follow;
    losesAll = breaksOff = false;
    vain.clear();
    int lastBad = 0;
    for (int day = 1; day <= kAdvised; day++) {
        spend(kNeglected + day, neglect.habit);
        ASSERT_TRUE(fatal.empty()) << fatal.front();
        if (isShort() || city->morale() < kWellMorale || city->countLiving() < kFewest) lastBad = day;
    }
    std::printf("neglected | %s | %d, %d | %d | %s | %d |\n", neglect.name, living, dead, morale,
                wasShort ? "yes" : "no", lastBad + 1);
    EXPECT_LT(lastBad, kMostDays) << "days until all is well";
    EXPECT_EQ(toldInVain(), "");
}
INSTANTIATE_TEST_SUITE_P(, NeglectedCity, testing::ValuesIn(kNeglects));
INSTANTIATE_TEST_SUITE_P(DISABLED_ForThePage, NeglectedCity, testing::ValuesIn(kMoreNeglects));
