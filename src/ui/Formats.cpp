#include "ui/Formats.h"

#include "core/ClockText.h"
#include "core/Culture.h"
#include "core/NumberText.h"
#include "core/Round.h"
#include "net/ServerClock.h"
#include "ui/LocaleManager.h"

#include <algorithm>

namespace ZOL::UIUtil {

namespace {

constexpr double kYear = 31'557'600, kDay = 86'400, kHour = 3600, kMinute = 60;

// Takes as many whole units as fit.
std::int64_t take(double& seconds, double unit) {
    const auto count = Round::towardZero<std::int64_t>(seconds / unit);
    seconds -= double(count) * unit;
    return count;
}

std::string twoDigits(std::int64_t number) { return (number >= 0 && number < 10 ? "0" : "") + std::to_string(number); }

struct Duration {
    explicit Duration(double seconds)
        : days(take(seconds, kDay)), hours(take(seconds, kHour)), minutes(take(seconds, kMinute)),
          seconds(take(seconds, 1)) {}
    std::int64_t days, hours, minutes, seconds;
};

std::string inLocale(const char* id, std::int64_t val) { return LocaleManager::text(id, {{"val", val}}); }

} // namespace

std::string formatThousandsK(std::int64_t amount) {
    if (amount < 1000) return std::to_string(amount);
    if (amount < 1'000'000) return NumberText::format(float(amount) / 1000, "0.0") + 'K';
    return NumberText::format(float(amount) / 1'000'000, "0.0") + 'M';
}

std::string formatCityHealingOrTrainingTime(std::int64_t timeLeft) { return QuenCore::clockText(timeLeft); }

std::string formatBattleTime(double timeSecs, char sep1, char sep2, bool showHundredths) {
    const std::int64_t minutes = take(timeSecs, kMinute), seconds = take(timeSecs, 1);
    std::string text = std::to_string(minutes) + sep1 + twoDigits(seconds);
    if (showHundredths) text += sep2 + twoDigits(Round::towardZero<std::int64_t>(timeSecs * 100));
    return text;
}

std::string formatHMS(double timeSecs, bool forceHours) {
    timeSecs = std::max(0.0, timeSecs);
    const std::int64_t hours = take(timeSecs, kHour), minutes = take(timeSecs, kMinute), seconds = take(timeSecs, 1);
    const std::string text = twoDigits(minutes) + ':' + twoDigits(seconds);
    return hours > 0 || forceHours ? twoDigits(hours) + ':' + text : text;
}

std::string formatDHMS(double timeSecs, bool forceDays, bool forceHours) {
    const std::int64_t days = take(timeSecs, kDay);
    const bool showDays = days > 0 || forceDays;
    const std::string text = formatHMS(timeSecs, forceHours || showDays);
    return showDays ? twoDigits(days) + ':' + text : text;
}

std::string formatShieldTime(double timeSecs) {
    if (timeSecs > kYear) return std::to_string(take(timeSecs, kYear)) + "yr";
    return formatActivityTime(timeSecs);
}

std::string formatActivityTime(double timeSecs, bool spaceUnits) {
    const Duration time(timeSecs);
    const auto text = [spaceUnits](std::int64_t count, const char* unit) {
        std::string text = Culture::duration(count, unit);
        const std::size_t end = text.find_last_of("0123456789") + 1;
        return spaceUnits && text[end] >= 'a' ? text.insert(end, 1, ' ') : text;
    };
    const auto pair = [&](std::int64_t large, const char* largeUnit, std::int64_t small, const char* smallUnit) {
        return text(large, largeUnit) + (small > 0 ? ' ' + text(small, smallUnit) : "");
    };
    if (time.days >= 1) return pair(time.days, "day", time.hours, "hour");
    if (time.hours >= 1) return pair(time.hours, "hour", time.minutes, "minute");
    if (time.minutes >= 1) return pair(time.minutes, "minute", time.seconds, "second");
    return text(time.seconds, "second");
}

std::string formatTimeSingleDigitGroup(double timeSecs) {
    const Duration time(timeSecs);
    if (time.days >= 1) return Culture::duration(time.days, "day");
    if (time.hours >= 1) return Culture::duration(time.hours, "hour");
    if (time.minutes >= 1) return Culture::duration(time.minutes, "minute");
    return Culture::duration(time.seconds, "second");
}

std::string formatEstTime(double timeSecs) {
    return timeSecs < 0 ? "calculating..." : formatTimeSingleDigitGroup(std::max(1.0, timeSecs));
}

std::string formatChatMessageTime(double timeSecs) {
    return timeSecs < kMinute ? "now" : formatTimeSingleDigitGroup(timeSecs);
}

std::string formatTimeAgo(std::int64_t finishTime) {
    const std::int64_t seconds = ServerClock::getOffsetNowSecs() - finishTime;
    const std::int64_t days = seconds / 86'400, hours = seconds / 3600, minutes = seconds / 60;
    if (days >= 1) return days >= 2 ? inLocale("days_ago", days) : LocaleManager::text("day_ago");
    if (hours >= 1) return hours >= 2 ? inLocale("hours_ago", hours) : LocaleManager::text("hour_ago");
    return minutes >= 2 ? inLocale("mins_ago", minutes) : LocaleManager::text("min_ago");
}

} // namespace ZOL::UIUtil
