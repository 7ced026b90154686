/*
 * Converts between milliseconds since 1970, calendar fields and text. The setters and UTC check
 * their results against the years 1 to 9999. Reading goes through CalendarTime, which splits a
 * moment by UTC or the device's zone, and the getters and formatters pick from that split. The
 * current time is the system clock plus one shift shared by all threads, so a new shift moves
 * later readings of the clock but no Date already made.
 */
#include "core/Date.h"

#include "core/ClockShift.h"
#include "core/Culture.h"
#include "core/Errors.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <ctime>

namespace QuenCore {
namespace {

constexpr std::int64_t kDayMS = 86'400'000;
// Also the value of an unset Date. It lies a whole number of days before 1970, which floorDay
// relies on.
constexpr std::int64_t kFirst = -62'135'596'800'000; // 0001-01-01 00:00
constexpr std::int64_t kLast = 253'402'300'799'999;  // the end of 9999-12-31

std::atomic<std::int64_t> clockShift = 0;

std::int64_t inRange(std::int64_t milliseconds) {
    if (milliseconds < kFirst || milliseconds > kLast) {
        throw RangeError("date outside the years 1 to 9999: " + std::to_string(milliseconds) + " ms");
    }
    return milliseconds;
}

std::string padded(int number, size_t digits) {
    std::string text = std::to_string(number);
    return text.size() < digits ? std::string(digits - text.size(), '0') + text : text;
}

std::string dateAndTime(const CalendarTime& t) {
    return padded(t.year, 4) + "/" + padded(t.month, 2) + "/" + padded(t.day, 2) + " " + padded(t.hour, 2) + ":" +
           padded(t.minute, 2);
}

// One run of the same letter: "yyyy", "M".
std::string formatField(const CalendarTime& t, char letter, size_t count) {
    // Hours 0 and 12 both show as 12, and 13 shows as 1.
    const int hour12 = t.hour % 12 == 0 ? 12 : t.hour % 12;
    switch (letter) {
    // 2017 is "17" for "yy" and "2017" for "yyyy".
    case 'y': return count <= 2 ? padded(t.year % 100, count) : padded(t.year, count);
    case 'M': return count <= 2 ? padded(t.month, count) : Culture::monthName(t.month, count == 3);
    case 'd': return count <= 2 ? padded(t.day, count) : Culture::dayName(t.weekday, count == 3);
    case 'H': return padded(t.hour, std::min<size_t>(count, 2));
    case 'h': return padded(hour12, std::min<size_t>(count, 2));
    case 'm': return padded(t.minute, std::min<size_t>(count, 2));
    case 's': return padded(t.second, std::min<size_t>(count, 2));
    // Cut, not rounded: 987 ms is "9" for "f" and "98" for "ff". The added zeros allow up to seven
    // digits.
    case 'f': return (padded(t.millisecond, 3) + "0000").substr(0, count);
    case 't': return std::string(t.hour < 12 ? "AM" : "PM").substr(0, count);
    default: return std::string(count, letter);
    }
}

} // namespace

Date::Date(bool) : milliseconds(currentTimeMillis()) {}

std::int64_t Date::currentTimeMillis() {
    using namespace std::chrono;
    return duration_cast<std::chrono::milliseconds>(system_clock::now().time_since_epoch()).count() + clockShift;
}

void setClockShift(std::int64_t milliseconds) { clockShift = milliseconds; }

void moveClockTo(std::int64_t secondOfDay) {
    // Moves forward only, by less than a day: from 10:00 to 09:00 the shift grows by 23 hours. It
    // is added to because currentTimeMillis already contains the old shift.
    clockShift += (secondOfDay * 1000 - Date::currentTimeMillis() % kDayMS + kDayMS) % kDayMS;
}

std::int64_t Date::UTC(std::int64_t year, std::int64_t month, std::int64_t dayOfMonth) {
    using namespace std::chrono;
    const auto wholeYear = std::int32_t(year), wholeMonth = std::int32_t(month), day = std::int32_t(dayOfMonth);
    // Year 2017 with month 12 gives 24204 months, which split into year 2018 and month 0, January.
    // The year must be valid by itself: year 0 is refused even with month 12.
    const std::int64_t months = (std::int64_t(wholeYear) - 1) * 12 + wholeMonth; // since January of the year 1
    if (wholeYear < 1 || wholeYear > 9999 || months < 0 || months >= 9999 * 12) {
        throw RangeError("no date: year " + std::to_string(wholeYear) + ", month " + std::to_string(wholeMonth));
    }
    const auto firstOfMonth = sys_days(std::chrono::year(int(months / 12) + 1) / int(months % 12 + 1) / 1);
    // Days are counted on from the first of the month, so day 0 of March is the last of February.
    // They can still lead out of the calendar, hence the second check.
    return inRange((firstOfMonth.time_since_epoch().count() + std::int64_t(day) - 1) * kDayMS);
}

void Date::setTime(std::int64_t value) { milliseconds = inRange(value); }

void Date::setTimeSecs(std::int64_t seconds) {
    // Both limits lie one second outside the range, so setTime still throws for a clamped value
    // instead of taking the nearest valid date.
    setTime(std::clamp(seconds, kFirst / 1000 - 1, kLast / 1000 + 1) * 1000); // clamped: the product could overflow
}

CalendarTime CalendarTime::utc(Date date) {
    using namespace std::chrono;
    const sys_time<milliseconds> time{milliseconds(date.time())};
    // Rounds down, not towards zero: 1 ms before 1970 belongs to 1969-12-31, at 23:59:59.999.
    // Otherwise the time of day would be negative.
    const auto days = floor<std::chrono::days>(time);
    const year_month_day ymd(days);
    const hh_mm_ss clock(time - days);
    return {int(ymd.year()),
            int(unsigned(ymd.month())),
            int(unsigned(ymd.day())),
            int(clock.hours().count()),
            int(clock.minutes().count()),
            int(clock.seconds().count()),
            int(clock.subseconds().count()),
            int(std::chrono::weekday(days).c_encoding())};
}

CalendarTime CalendarTime::local(Date date) {
    // The UTC split supplies the milliseconds, which localtime_r doesn't know, and is the answer
    // when the local year is outside 1 to 9999.
    CalendarTime result = utc(date);
    // Without the milliseconds the division leaves no remainder, so moments before 1970 don't slip
    // to the next second.
    const std::time_t seconds = (date.time() - result.millisecond) / 1000;
    std::tm fields{};
    localtime_r(&seconds, &fields);
    const int year = fields.tm_year + 1900;
    if (year >= 1 && year <= 9999) { // else the zone leads out of the calendar
        result = {year,          fields.tm_mon + 1, fields.tm_mday,     fields.tm_hour,
                  fields.tm_min, fields.tm_sec,     result.millisecond, fields.tm_wday};
    }
    return result;
}

std::int64_t Date::fullYearUTC() const { return CalendarTime::utc(*this).year; }
// Counts from 0 again, as UTC takes its months.
std::int64_t Date::monthUTC() const { return CalendarTime::utc(*this).month - 1; }
std::int64_t Date::dateUTC() const { return CalendarTime::utc(*this).day; }
std::int64_t Date::hourUTC() const { return CalendarTime::utc(*this).hour; }
std::int64_t Date::minutesUTC() const { return CalendarTime::utc(*this).minute; }
std::int64_t Date::secsUTC() const { return CalendarTime::utc(*this).second; }
int Date::dayOfWeek() const { return CalendarTime::utc(*this).weekday; }

void Date::floorDay() {
    // Measured from kFirst, not from 1970, so the remainder is never negative and earlier dates
    // are also floored downwards.
    const std::int64_t intoDay = (milliseconds - kFirst) % kDayMS;
    milliseconds -= intoDay;
}

void Date::today() {
    *this = Date(true);
    floorDay();
}

std::string Date::formatTimeStrUTC() const { return dateAndTime(CalendarTime::utc(*this)); }
std::string Date::formatTimeStrLocal() const { return dateAndTime(CalendarTime::local(*this)); }

std::string Date::formatTimeStrLocalShort() const {
    const CalendarTime t = CalendarTime::local(*this);
    return padded(t.hour, 2) + ":" + padded(t.minute, 2);
}

std::string Date::formatTimeStrLocal(std::string_view format) const {
    const CalendarTime local = CalendarTime::local(*this);
    std::string text;
    for (size_t i = 0; i < format.size();) {
        const char c = format[i];
        if (c == '\'' || c == '"') {
            // A quote that is never closed runs to the end of the pattern.
            const size_t end = std::min(format.find(c, i + 1), format.size());
            text += format.substr(i + 1, end - i - 1);
            i = end + 1;
        } else {
            const size_t end = std::min(format.find_first_not_of(c, i), format.size());
            text += formatField(local, c, end - i);
            i = end;
        }
    }
    return text;
}

} // namespace QuenCore
