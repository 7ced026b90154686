// Small values that last: settings, what the player has seen, the account. They survive resets and restarts. Reading
// with another type than stored gives the default. Main thread only.
#pragma once

#include <string>
#include <string_view>

namespace engine::Preferences {

bool has(std::string_view key);
int getInt(std::string_view key, int otherwise = 0);
float getFloat(std::string_view key, float otherwise = 0);
std::string getText(std::string_view key, std::string otherwise = {});

void set(std::string_view key, int value);
void set(std::string_view key, float value);
void set(std::string_view key, std::string value);

void remove(std::string_view key);
void removeAll();

// Writes the file if anything has changed since. Every frame ends with this.
void save();

} // namespace engine::Preferences
