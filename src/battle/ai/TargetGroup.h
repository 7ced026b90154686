// What a computer player sees of units that stand together: where they are and what they are worth.
#pragma once

#include "core/FPVec3.h"
#include "core/Namespaces.h"

#include <cstdint>
#include <vector>

namespace QuenCore {
class ByteArray;
}

namespace ZOLBattle {

class BattleState;
class BattleUnit;

class TargetGroup {
public:
    static constexpr Fix64 kRadiusExt = Fix64::Half;

    void init(const BattleState& bstate, const BattleUnit& u); // of one unit
    // Takes the other group in when the two touch.
    bool tryMerge(const BattleState& bstate, const TargetGroup& g);
    TargetGroup clone() const { return *this; }
    static void WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const TargetGroup* v, bool write); // `v` may be null

    std::int32_t classifyFlags = 0, catFlags = 0; // of all members together
    std::vector<std::int32_t> units;              // ids
    FPVec3 center;
    Fix64 radius;
    std::int32_t pathZone = -1;
    Fix64 totalDPS, totalAttack, totalHealth;
    Fix64 totalCost;                                          // deployment energy that their remaining health is worth
    bool isStructure = false, isTrap = false, isHall = false; // the first member
    bool isFlyingOnly = false;
    bool noAirAttack = true;
};

} // namespace ZOLBattle
