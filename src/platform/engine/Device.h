// What the game asks about the device it runs on. Texts are never empty unless said otherwise.
#pragma once

#include <string>

namespace engine::Device {

float pixelsPerInch(); // never 0
std::string model();
std::string systemName();
int memoryMegabytes();
std::string cpuInfo(); // the system's own text; empty where there is none

// Made once and kept apart from the preferences, so that deleting these doesn't change it.
const std::string& uniqueId();

// The player's language as its place in this list, 42 for any other: af ar eu be bg ca zh cs da nl en et fo fi fr de el
// he hu is id it ja ko lv lt no pl pt-br ro ru hr sk sl es sv th tr uk vi zh-cn zh-tw.
int language();
int languageNumber(std::string_view language, std::string_view country); // "pt", "BR"

inline constexpr const char* kEngineVersion = "1.0";

void keepScreenOn(bool on);

} // namespace engine::Device
