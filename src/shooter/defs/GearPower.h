// What a player's gear is worth, from the server's records of it.
#pragma once

#include "core/ASObject.h"

#include <cstdint>

namespace ZOL {

class ShooterArmorDefs;
class ShooterDefs;

// The power of all weapons and armor. `equipped` tells which pieces are worn: some do something for weapons.
std::int64_t gearPower(const QuenCore::ASObject& pieces, const QuenCore::ASObject& equipped, const ShooterDefs& shooter,
                       const ShooterArmorDefs& armor);

// Of one weapon; 0 for what is none.
std::int64_t weaponPower(const QuenCore::Value& piece, const QuenCore::ASObject& pieces,
                         const QuenCore::ASObject& equipped, const ShooterDefs& shooter, const ShooterArmorDefs& armor);

} // namespace ZOL
