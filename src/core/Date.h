// Points in time, as milliseconds since 1970-01-01 00:00 UTC, and their calendar fields. Months count from 0, as the
// data and the server count them.
#pragma once

#include <compare>
#include <cstdint>
#include <limits>
#include <string>
#include <string_view>

namespace QuenCore {

// The difference of two dates. Fractions count: 36 hours are 1.5 days.
struct TimeSpan {
    std::int64_t milliseconds = 0;

    double totalDays() const { return double(milliseconds) / 86'400'000; }
    double totalHours() const { return double(milliseconds) / 3'600'000; }
    double totalMinutes() const { return double(milliseconds) / 60'000; }
};

class Date {
public:
    // Unset: the first moment of the year 1.
    Date() = default;
    // Now, whatever the flag.
    explicit Date(bool init);

    static std::int64_t currentTimeMillis();
    static std::int64_t currentTimeSecs() { return currentTimeMillis() / 1000; }

    // 00:00 UTC of that day, in milliseconds. What is out of range rolls over: month 12 is the next January, day 0 the
    // last day of the month before. RangeError outside the years 1 to 9999, here as in the setters.
    static std::int64_t UTC(std::int64_t year, std::int64_t month, std::int64_t dayOfMonth);

    std::int64_t time() const { return milliseconds; }
    void setTime(std::int64_t milliseconds);
    std::int64_t timeSecs() const { return milliseconds / 1000; }
    void setTimeSecs(std::int64_t seconds);

    std::int64_t fullYearUTC() const;
    std::int64_t monthUTC() const; // 0 to 11
    std::int64_t dateUTC() const;  // from 1
    std::int64_t hourUTC() const;
    std::int64_t minutesUTC() const;
    std::int64_t secsUTC() const;
    int dayOfWeek() const; // 0 Sunday to 6 Saturday, in UTC

    // To 00:00 UTC of the same day, or of the current one.
    void floorDay();
    void today();

    // "2017/03/05 09:07", in UTC or the device's local time; the short form is "09:07".
    std::string formatTimeStrUTC() const;
    std::string formatTimeStrLocal() const;
    std::string formatTimeStrLocalShort() const;

    // The local time after a pattern: "yyyyMMddHHmmss", "d. MMMM yyyy, HH:mm". Letters: y M d (day, weekday name) H h m
    // s f and tt; names follow Culture.h. Other characters, and what stands in quotes, stay as they are.
    std::string formatTimeStrLocal(std::string_view format) const;

    friend auto operator<=>(const Date&, const Date&) = default;
    friend TimeSpan operator-(Date a, Date b) { return {a.milliseconds - b.milliseconds}; }

private:
    std::int64_t milliseconds = -62'135'596'800'000;
};

// A moment split up, in UTC or local time.
struct CalendarTime {
    int year, month, day; // month and day from 1
    int hour, minute, second, millisecond;
    int weekday; // 0 Sunday

    static CalendarTime utc(Date date);
    static CalendarTime local(Date date);
};

} // namespace QuenCore

namespace ZOL {
using QuenCore::Date;
}
