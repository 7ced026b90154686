/*
 * Finds a screen's type by its class name in one map that add fills.
 */
#include "ui/ScreenType.h"

#include <map>

namespace ZOL {

namespace {

// Filled before main starts, in any order.
std::map<std::string, ScreenType, std::less<>>& types() {
    static std::map<std::string, ScreenType, std::less<>> types;
    return types;
}

} // namespace

const ScreenType* ScreenType::find(std::string_view className) {
    const auto found = types().find(className);
    return found == types().end() ? nullptr : &found->second;
}

// A name that is already known keeps its first type, and the result is false.
bool ScreenType::add(const char* className, ScreenType type) { return types().emplace(className, type).second; }

} // namespace ZOL
