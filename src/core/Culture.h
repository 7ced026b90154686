// How numbers, dates and names look to the player, by the language chosen in the game. For the screen and the main
// thread only: nothing made here is parsed, compared, stored or sent.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace QuenCore {

class Date;

namespace Culture {

// A language entry's culture name, such as "de-DE". English until it is first called, and for a name that isn't known.
void set(std::string_view name);

// Digits in groups: 1234.5 with one decimal is "1,234.5" in English, "1.234,5" in German.
std::string number(std::int64_t value);
std::string number(double value, int decimals);
// What NumberText has written, with the language's signs: "-1234.5%" is "-1.234,5%" in German.
std::string localized(std::string_view number);
// To calculate with what `number` has written: "12.345" is "12345" in German.
std::string withoutGroups(std::string_view number);

// 1 is one hundred per cent.
std::string percent(double value, int decimals = 2);

// So many of a "day", "hour", "minute" or "second", as short as the language has it: "4h", "4 Std.".
std::string duration(std::int64_t count, const std::string& unit);

// Short date and time with seconds, in the device's local time: "3/5/17, 9:07:00 AM".
std::string dateAndTime(Date date);

std::string monthName(int month, bool isShort); // from 1
std::string dayName(int weekday, bool isShort); // from 0, Sunday

// The order of names in lists that the player reads: below, equal to or above 0.
int compare(std::string_view a, std::string_view b);

} // namespace Culture
} // namespace QuenCore
