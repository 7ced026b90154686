/*
 * Checks calendar arithmetic, the fields and text forms of Date, and the number and date forms of
 * Culture. Dates are counted in milliseconds from 1970 in UTC, and local forms depend on the TZ
 * variable, which a TimeZone object holds for the length of a test. The chosen culture is shared
 * state too: the Culture test sets one after another, and its checks depend on that order.
 */
#include "core/Date.h"
#include "core/Culture.h"
#include "core/Errors.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <ctime>

using namespace QuenCore;

namespace {

Date at(std::int64_t milliseconds) {
    Date date;
    date.setTime(milliseconds);
    return date;
}

constexpr std::int64_t kMarch5 = 1'488'672'000'000; // 2017-03-05 00:00 UTC, a Sunday

// Sets the device's time zone for one test.
struct TimeZone {
    // The C library takes up a changed TZ for certain only after tzset.
    explicit TimeZone(const char* name) {
        setenv("TZ", name, 1);
        tzset();
    }
    // TZ is removed, not put back to what it was before.
    ~TimeZone() {
        unsetenv("TZ");
        tzset();
    }
};

} // namespace

// Months count from 0, so month 12 is the next January and month -1 the December before; day 0 is
// the last day of the previous month.
TEST(Date, CountsCalendarDatesWithRollOver) {
    const struct {
        std::int64_t year, month, day, milliseconds;
    } cases[] = {
        {1970, 0, 1, 0},
        {2017, 2, 5, kMarch5},
        {2016, 12, 1, 1'483'228'800'000}, // the next January
        {2017, 0, 1, 1'483'228'800'000},
        {2017, -1, 32, 1'483'228'800'000},
        {2016, 2, 0, 1'456'704'000'000}, // 29 February
        {1, 0, 1, -62'135'596'800'000},
        {(std::int64_t(1) << 32) + 1970, 0, 1, 0}, // arguments count as 32 bits
    };
    for (const auto& c : cases)
        EXPECT_EQ(Date::UTC(c.year, c.month, c.day), c.milliseconds) << c.year << " " << c.month;
    // The year is tested before the months roll over: month 12 of year 0 would be January of year
    // 1, yet it throws.
    EXPECT_THROW(Date::UTC(0, 12, 1), RangeError);
    EXPECT_THROW(Date::UTC(1, 0, 0), RangeError);
    EXPECT_THROW(Date::UTC(9999, 12, 1), RangeError);
    EXPECT_THROW(Date::UTC(9999, 11, 32), RangeError);
    EXPECT_THROW(at(253'402'300'800'000), RangeError);
    // Turning this many seconds into milliseconds would overflow 64 bits.
    EXPECT_THROW(Date().setTimeSecs(INT64_MAX / 10), RangeError);
}

TEST(Date, HasUtcFields) {
    const Date date = at(kMarch5 + 13 * 3'600'000 + 7 * 60'000 + 9'999);
    EXPECT_EQ(date.fullYearUTC(), 2017);
    EXPECT_EQ(date.monthUTC(), 2);
    EXPECT_EQ(date.dateUTC(), 5);
    EXPECT_EQ(date.hourUTC(), 13);
    EXPECT_EQ(date.minutesUTC(), 7);
    EXPECT_EQ(date.secsUTC(), 9);
    EXPECT_EQ(date.dayOfWeek(), 0);
    // 1.5 seconds before 1970 is 23:59:58.5 on a Wednesday. The clock fields round down to 58,
    // while timeSecs cuts -1.5 toward zero.
    const Date before = at(-1500);
    EXPECT_EQ(before.timeSecs(), -1);
    EXPECT_EQ(before.secsUTC(), 58);
    EXPECT_EQ(before.dayOfWeek(), 3);
    EXPECT_EQ(Date().time(), -62'135'596'800'000);
    EXPECT_GT(Date(false).time(), kMarch5);
    const TimeSpan span = at(kMarch5 + 129'600'000) - at(kMarch5);
    EXPECT_EQ(span.totalDays(), 1.5);
    EXPECT_EQ(span.totalHours(), 36);
    EXPECT_EQ(span.totalMinutes(), 2160);
}

TEST(Date, FloorsToTheDay) {
    Date date = at(1'488'718'799'999);
    date.floorDay();
    EXPECT_EQ(date.time(), kMarch5);
    // One millisecond before 1970 belongs to 31 December, so the day is floored downward and not
    // cut toward zero.
    date = at(-1);
    date.floorDay();
    EXPECT_EQ(date.time(), -86'400'000);
    date.today();
    EXPECT_EQ(date.time() % 86'400'000, 0);
}

TEST(Date, HasTextForms) {
    // The rule starts summer time on the second Sunday in March, the 12th in 2017, so New York is
    // still five hours behind UTC.
    const TimeZone zone("EST5EDT,M3.2.0,M11.1.0");
    const Date date = at(kMarch5 + 4 * 60'000 + 5'067); // the evening before, in New York
    EXPECT_EQ(date.formatTimeStrUTC(), "2017/03/05 00:04");
    EXPECT_EQ(date.formatTimeStrLocal(), "2017/03/04 19:04");
    EXPECT_EQ(date.formatTimeStrLocalShort(), "19:04");
    EXPECT_EQ(at(-62'135'596'800'000).formatTimeStrUTC(), "0001/01/01 00:00");
    // A single letter gives no leading zero, quoted text is taken as it stands, and a quote left
    // open runs to the end.
    const struct {
        const char *format, *text;
    } cases[] = {
        {"yyyyMMddHHmmss", "20170304190405"},
        {"d.M.yy H:m:s.fff", "4.3.17 19:4:5.067"},
        {"dddd, d MMMM", "Saturday, 4 March"},
        {"ddd d MMM h:mm tt", "Sat 4 Mar 7:04 PM"},
        {"HH 'h' mm 'min'", "19 h 04 min"},
        {"", ""},
        {"'open", "open"},
    };
    for (const auto& c : cases) EXPECT_EQ(date.formatTimeStrLocal(c.format), c.text);
}

TEST(Culture, ShowsNumbersAndDatesInThePlayersLanguage) {
    const TimeZone zone("UTC0");
    const Date date = at(kMarch5 + 9 * 3'600'000 + 7 * 60'000);
    EXPECT_EQ(Culture::number(-1'234'567), "-1,234,567");
    EXPECT_EQ(Culture::number(1234.25, 1), "1,234.3");
    // The double nearest 2.675 lies slightly below it, so the rounding must follow the decimal
    // digits to reach 2.68.
    EXPECT_EQ(Culture::number(2.675, 2), "2.68");
    EXPECT_EQ(Culture::number(-0.4, 0), "0");
    EXPECT_EQ(Culture::percent(1), "100.00%");
    EXPECT_EQ(Culture::dateAndTime(date), "3/5/17, 9:07:00\u202FAM");
    EXPECT_GT(Culture::compare("Zebra", "Äpfel"), 0);

    Culture::set("de-DE");
    EXPECT_EQ(Culture::number(1234.25, 1), "1.234,3");
    for (const auto& [plain, shown] :
         {std::pair("-1234567.5%", "-1.234.567,5%"), {"+0.05", "+0,05"}, {"999", "999"}, {"close", "close"}, {"", ""}})
        EXPECT_EQ(Culture::localized(plain), shown);
    EXPECT_EQ(Culture::dateAndTime(date), "05.03.17, 09:07:00");
    EXPECT_EQ(date.formatTimeStrLocal("d. MMMM"), "5. März");

    EXPECT_EQ(Culture::withoutGroups("-1.234.567,5"), "-1234567,5");
    // A dot groups digits in German, but these must keep theirs, even 0.125 with three digits
    // behind it.
    for (const char* fraction : {"2.5", "0.125"}) EXPECT_EQ(Culture::withoutGroups(fraction), fraction);

    // Polish leaves four digits ungrouped and starts grouping at five; localized has to agree with
    // number on both.
    Culture::set("pl-PL");
    for (const char* number : {"1234", "12345"})
        EXPECT_EQ(Culture::localized(number), Culture::number(std::atoi(number)));

    Culture::set("sv-SE");
    EXPECT_LT(Culture::compare("Zebra", "Äpfel"), 0);

    // An unknown name falls back to the English forms and does not keep the Swedish ones.
    Culture::set("no culture at all");
    EXPECT_EQ(Culture::number(1234), "1,234");
    // The number has 309 digits before the point, which a short fixed buffer could not hold.
    EXPECT_FALSE(Culture::number(1e308, 2).empty());
}
