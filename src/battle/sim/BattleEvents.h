// What happened to units during a frame. The unit AI reads it one frame later.
#pragma once

#include "core/Namespaces.h"

#include <cstdint>

namespace QuenCore {
class ByteArray;
}

namespace ZOLBattle {

class BattleEvents {
public:
    static constexpr std::int32_t kUnitEvent_AttackUnitsDropped = 1;
    static constexpr std::int32_t kUnitEvent_OpUnitsDropped = 2;
    static constexpr std::int32_t kUnitEvent_WallDestroyed = 4;
    static constexpr std::int32_t kUnitEvent_DeathCountChanged = 8;
    static constexpr std::int32_t kUnitEvent_DamageGateChanged = 16;

    void reset() { unitEventFlags = _nextUnitEventFlags = 0; }
    void advanceNextUnitEvents() {
        unitEventFlags = _nextUnitEventFlags;
        _nextUnitEventFlags = 0;
    }
    void addUnitEvent(std::int32_t eflag) { _nextUnitEventFlags |= eflag; }
    BattleEvents clone() const { return *this; }
    static void WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const BattleEvents* v, bool write);

    std::int32_t unitEventFlags = 0;      // of this frame
    std::int32_t _nextUnitEventFlags = 0; // raised now, for the next one
};

} // namespace ZOLBattle
