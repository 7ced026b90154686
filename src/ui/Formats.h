// Durations in seconds, and amounts, as the player reads them. Nothing is rounded up; a clock stands still at 0.
#pragma once

#include <cstdint>
#include <string>

namespace ZOL::UIUtil {

std::string formatThousandsK(std::int64_t amount);                                        // 1.5K, 2.0M
std::string formatCityHealingOrTrainingTime(std::int64_t timeLeft);                       // 01:02:03; "--" for -1
std::string formatBattleTime(double timeSecs, char sep1, char sep2, bool showHundredths); // 1'05"50
std::string formatHMS(double timeSecs, bool forceHours = false);                          // 01:02:03, 02:03
std::string formatDHMS(double timeSecs, bool forceDays = false, bool forceHours = false);
std::string formatShieldTime(double timeSecs);                            // 2yr, else as the next
std::string formatActivityTime(double timeSecs, bool spaceUnits = false); // the two largest units: 1h 2m
std::string formatTimeSingleDigitGroup(double timeSecs);                  // the largest one: 1h
std::string formatEstTime(double timeSecs);                               // the same, at least 1s; below 0 unknown
std::string formatChatMessageTime(double timeSecs);                       // the same; "now" below a minute
std::string formatTimeAgo(std::int64_t finishTime);                       // s since 1970

} // namespace ZOL::UIUtil
