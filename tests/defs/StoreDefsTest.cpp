/*
 * Checks store definitions that are parsed from JSON literals: when a time window counts as open,
 * how a weekly cycle closes it, and how running tests change an item. The time functions get the
 * moment as a plain number of seconds, so no clock has a say in the results. Items come out of
 * StoreDefs by name or group and go through processStoreTests, with a callback deciding which
 * tests apply.
 */
#include "defs/StoreDefs.h"
#include "tests/LogLines.h"
#include "tests/defs/Samples.h"

#include <gmock/gmock.h>

using namespace ZOL;
using testing::ElementsAre;

namespace {

constexpr std::int64_t kHour = 3600, kDay = 24 * kHour, kWeek = 7 * kDay;
// 1 January 1970 was a Thursday, so Monday starts after four days, at second 345600. The JSON
// windows write that number out as startTime.
constexpr std::int64_t kMonday = 4 * kDay; // the first one of 1970

TimeWindow window(const char* json) { return filled<TimeWindow>(json); }

} // namespace

TEST(TimeWindow, OpensOnItsDays) {
    // A remaining time of -1 means closed, while 0 is still open: two hours from 10 o'clock
    // include the second of 12:00 itself. Each digit of availableDays is a weekday, 1 for Monday.
    // Saturday's window of two days is cut on Sunday, which isn't among its days. Both startTime
    // and endTime are exclusive.
    const struct {
        const char* window;
        std::int64_t time, remaining;
    } cases[] = {
        {R"({"availableDays": 1234567, "startHour": 10, "duration": {"h": 2}})", kMonday + 10 * kHour - 1, -1},
        {R"({"availableDays": 1234567, "startHour": 10, "duration": {"h": 2}})", kMonday + 10 * kHour, 7200},
        {R"({"availableDays": 1234567, "startHour": 10, "duration": {"h": 2}})", kMonday + 12 * kHour, 0},
        {R"({"availableDays": 1234567, "startHour": 10, "duration": {"h": 2}})", kMonday + 12 * kHour + 1, -1},
        {R"({"availableDays": 6, "startDay": 6, "duration": {"d": 2}})", kMonday + 5 * kDay + 60, 2 * kDay - 60},
        {R"({"availableDays": 6, "startDay": 6, "duration": {"d": 2}})", kMonday + 6 * kDay, -1},
        {R"({"duration": {"d": 1}})", kMonday, -1},
        {R"({"availableDays": 1, "duration": {"d": 1}, "startTime": 345600})", kMonday, -1},
        {R"({"availableDays": 1, "duration": {"d": 1}, "startTime": 345600})", kMonday + 1, kDay - 1},
        {R"({"availableDays": 1, "duration": {"d": 1}, "endTime": 345610})", kMonday + 1, kDay - 1},
        {R"({"availableDays": 1, "duration": {"d": 1}, "endTime": 345610})", kMonday + 10, -1},
    };
    for (const auto& [json, time, remaining] : cases) {
        EXPECT_EQ(StoreDefs::getTimeRemainingSec(window(json), time), remaining) << json << ' ' << time;
    }
    const TimeWindow ending = window(R"({"availableDays": 1, "duration": {"d": 1}, "endTime": 345610})");
    // The end time wins over the day's length here, although the remaining time in the table above
    // still counts the whole day.
    EXPECT_EQ(StoreDefs::getCloseTime(ending, kMonday), 345610);
    // Day 7 seen from a Wednesday is the Sunday before, not the coming one.
    EXPECT_EQ(StoreDefs::getDayOpenTime(window(R"({"startDay": 7})"), kMonday + 2 * kDay + 5), kMonday - kDay);
    EXPECT_EQ(window(R"({"duration": {"h": 1, "m": 30}})").duration.seconds, 5400);
}

TEST(TimeWindow, ClosesForWeeks) {
    const TimeWindow cycle = window(R"({"availableDays": 1234567, "duration": {"d": 1}, "startTime": 345600,
        "openWeeks": 1, "closedWeeks": 2, "occurrences": 2})");
    std::string open;
    // A cycle lasts three weeks, so the two occurrences begin in weeks 0 and 3, and weeks 6 and 7
    // stay closed. The extra 60 seconds step past the exclusive startTime.
    for (std::int64_t week = 0; week < 8; ++week) {
        open += StoreDefs::timeWindowActive(cycle, kMonday + week * kWeek + 60) ? 'o' : '-';
    }
    EXPECT_EQ(open, "oo-oo---");
}

TEST(StoreDefs, TestsChangeItems) {
    StoreDefs defs;
    defs.setFromJSONObject(*object(R"({
        "groups": {"daily": {"enabled": 1, "loop": "Shooter", "time": {"availableDays": 1, "duration": {"d": 1}}}},
        "items": {"a": {"group": "daily", "cost": {"cur": {"softC": 100}}, "tests": ["x", "none", "y"],
                        "iap": {"google": "g"}}, "b": {"group": "other"}, "c": {"group": "daily"}},
        "content": {"k": {"reward": {"cardXP": 5}}}, "categories": {"m": {"id": "n", "order": 2}},
        "tests": {"x": {"tests": [{"type": "def"}], "action": {"percentage": {"cost": {"cur": {"softC": 0.1}}}}},
                  "y": {"action": {"percentage": {"cost": {"cur": {"softC": 0.1}}}, "relative": {"order": 3},
                                   "absolute": {"icon": "new"}}}}})"));
    EXPECT_EQ(defs.groups["daily"]->loop, HubLoop::Shooter);
    EXPECT_TRUE(StoreDefs::storeGroupAvailable(*defs.groups["daily"], kMonday));
    EXPECT_EQ(defs.content["k"]->reward.cardXP, 5);
    EXPECT_EQ(defs.categories["m"]->id, "n");
    const StoreDefs::ItemRef item = defs.getStoreItem("a");
    EXPECT_THAT(defs.getStoreItems("daily"), ElementsAre(item, defs.getStoreItem("c")));
    EXPECT_EQ(item->id, "a");
    EXPECT_EQ(item->iap->google, "g");

    const auto pass = [](const std::vector<ConditionChecksTest>&) { return true; };
    for (int time = 0; time < 2; ++time) { // the definitions stay as they are
        const StoreDefs::ItemRef changed = defs.processStoreTests(item, pass);
        EXPECT_EQ(changed->id, "a");
        // Fractions of both tests are added before they apply: 100 * (1 + 0.1 + 0.1) is 120, where
        // one after the other would give 121. The name "none" has no definition and changes
        // nothing.
        EXPECT_EQ(changed->cost.cur.softC().val, 120);
        EXPECT_EQ(changed->order, 3);
        EXPECT_EQ(changed->icon, "new");
    }
    EXPECT_EQ(item->cost.cur.softC().val, 100);
    // Only x has a condition in its list, so this callback leaves y out and the price becomes 110.
    const auto first = [](const std::vector<ConditionChecksTest>& tests) { return !tests.empty(); };
    EXPECT_EQ(defs.processStoreTests(item, first)->cost.cur.softC().val, 110);
    // An item without tests comes back as the same reference, not as a copy.
    EXPECT_EQ(defs.processStoreTests(defs.getStoreItem("c"), pass), defs.getStoreItem("c"));

    LogLines log;
    // An empty name finds nothing and logs no warning; an unknown one does.
    EXPECT_FALSE(defs.getStoreItem(""));
    EXPECT_FALSE(defs.getStoreItem("z"));
    EXPECT_THAT(log.warnings, ElementsAre("no store item with that name (z)"));
}
