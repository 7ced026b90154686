// Switches for whoever makes the game. Most are kept on the device and survive restarts.
#pragma once

#include <string>
#include <string_view>

namespace ZOL::DebugOptions {

// Started with ./run --developer: battles show their tools, and the settings lead to all others. The server must have
// been started so, too: it refuses their commands otherwise.
bool isForDevelopers();

inline constexpr const char* kHomePressToggle = "kHomePressToggle";
inline constexpr const char* kShooterHealthBoost = "khealthBoostSet";
inline constexpr const char* kShooterHitBoxes = "kShooterHitBoxes";         // hunts show where targets can be hit
inline constexpr const char* kTutorialEnabled = "kTutorialEnabled";         // set again by each start
inline constexpr const char* kSHLastMissionSelect = "kSHLastMissionSelect"; // a text: a mission's id
inline constexpr const char* kShooterMissionComplete = "kMissionComplete";  // and directly behind it a mission's id

void setDebugOption(std::string_view key, bool value);
void setDebugOption(std::string_view key, int value);
bool getDebugOption(std::string_view key, bool otherwise);

} // namespace ZOL::DebugOptions
