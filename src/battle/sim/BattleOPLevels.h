// The levels that the opponent's units get outside battles against players: one band of them.
#pragma once

#include "core/ASObject.h"
#include "core/Namespaces.h"

#include <cstdint>
#include <memory>
#include <set>
#include <string>
#include <vector>

namespace QuenCore {
class ByteArray;
}

namespace ZOLBattle {

class BattleOPLevels {
public:
    BattleOPLevels() = default;
    explicit BattleOPLevels(const ASObject& opLevelDef);
    static std::vector<BattleOPLevels> buildOpLevels(const ASArray* opLevelDefs);
    BattleOPLevels clone() const { return *this; }
    static void WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const BattleOPLevels* v, bool write);

    std::int32_t min = 1;
    std::int32_t max = 1;    // not reached when above min
    std::int32_t count = -1; // units that it may still serve; below 1 at the start: any number
    std::shared_ptr<const std::set<std::string>> types; // base types; null for all
};

} // namespace ZOLBattle
