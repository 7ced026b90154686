#include "client/DebugOptions.h"

#include "platform/engine/Preferences.h"

#include <cstdlib>

namespace ZOL::DebugOptions {

bool isForDevelopers() { return std::getenv("ZOL_DEVELOPER") != nullptr; }

void setDebugOption(std::string_view key, bool value) { engine::Preferences::set(key, value ? 1 : 0); }
void setDebugOption(std::string_view key, int value) { engine::Preferences::set(key, value); }
bool getDebugOption(std::string_view key, bool otherwise) {
    return engine::Preferences::getInt(key, otherwise ? 1 : 0) != 0;
}

} // namespace ZOL::DebugOptions
