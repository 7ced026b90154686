// What data or callers name and a model lacks: told once each, and the game goes on without it.
#pragma once

#include <string_view>

namespace ZOL {

// tellMissing("clip", "victory", "turret")
void tellMissing(std::string_view kind, std::string_view name, std::string_view owner);

} // namespace ZOL
