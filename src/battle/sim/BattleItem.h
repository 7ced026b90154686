// Something that lies on the battlefield until a unit picks it up.
#pragma once

#include "battle/sim/BlockRange.h"
#include "core/FPVec3.h"
#include "core/Namespaces.h"

#include <cstdint>
#include <memory>

namespace QuenCore {
class ByteArray;
}
namespace ZOLCore {
class BattleItemDef;
}

namespace ZOLBattle {

class BattleState;
class BattleUnitFactory;

class BattleItem {
public:
    // The side of the unit that dropped it, and its state.
    static constexpr std::int32_t ItemFlag_Attacker = 1;
    static constexpr std::int32_t ItemFlag_Opponent = 2;
    static constexpr std::int32_t ItemFlag_Neutral = 4;
    static constexpr std::int32_t ItemFlag_AttackSideMask = 7;
    static constexpr std::int32_t ItemFlag_Dead = 8;
    static constexpr std::int32_t ItemFlag_PickingUp = 16;

    // Draws two random numbers. An item used again keeps the pickup claim of its previous life.
    void init(BattleState& bstate, std::int32_t idkey, std::shared_ptr<const BattleItemDef> itemDef, const FPVec3& pos,
              std::int32_t itemFlags, std::int32_t spawnerUnitID);
    void setPos(BattleState& bstate, const FPVec3& p);
    const FPVec3& getPos() const { return _pos; }
    const FPVec3& getFacing() const { return _facing; }
    void onUpdate(BattleState& bstate);

    // After some seconds, or at once.
    void setPendingPickup(BattleState& bstate, std::int32_t pickupUnitID, Fix64 pendingTime);
    void pickup(BattleState& bstate, std::int32_t pickupUnitID);
    // Claims the item for the nearest of those who ask. Whether the caller already held the claim in one of the last
    // two frames: then it may take the item.
    bool updateCheckOptPickup(const BattleUnitFactory& unitFactory, std::int32_t callerUnitID, Fix64 minDistSq,
                              std::int64_t curFrame);

    std::unique_ptr<BattleItem> clone() const; // in no hash
    static void WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const BattleItem* v, bool write);

    std::int32_t _idkey = 0;
    std::int32_t _spawnerUnitID = 0; // 0: none
    std::shared_ptr<const BattleItemDef> _itemDef;
    std::int32_t _flags = 0;
    Fix64 _life; // seconds
    FPVec3 _pos;
    FPVec3 _facing; // for the view
    Fix64 _pendingPickupTime;
    std::int32_t _pendingPickupUnitID = 0;
    std::int32_t _optPickupUnitID = 0; // holds the claim; 0: none
    Fix64 _optPickupDistSq;
    std::int64_t _optPickupFrame = 0;
    BlockRange _hashNodes; // the blocks of the item hash that hold it
};

} // namespace ZOLBattle
