// Decks of players that exist only for a battle: cards as good as a real player's of that level, and the battle vehicle
// that they would have given him.
#pragma once

#include "defs/UnitClassIdentifier.h"

#include <vector>

namespace ZOLCore {
class UnitDefs;
}

namespace ZOL {

// With all the evolutions before it, and at most the highest there is.
void setCardLevel(const ZOLCore::UnitDefs& units, ZOLCore::UnitClassIdentifier& card, std::int32_t level);
std::int64_t vehicleXPOf(const ZOLCore::UnitDefs& units, const std::vector<ZOLCore::UnitClassIdentifier>& deck);

} // namespace ZOL
