// When a unit strikes the target that its AI gave it, and what the strike does.
#pragma once

#include "core/FPVec3.h"
#include "core/Namespaces.h"

#include <cstdint>
#include <memory>

namespace QuenCore {
class ByteArray;
}

namespace ZOLBattle {

class BattleState;
class BattleUnit;

// The last answer to a module's question whether something blocks its sight, kept for the two cells that it was asked
// for. It doesn't notice that a wall has fallen.
class LOSResultCache {
public:
    static void WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const LOSResultCache* v, bool write);

    std::int32_t cX = 0, cZ = 0; // the attacker's cell
    std::int32_t eX = 0, eZ = 0; // the target's
    bool result = false;         // a cell between them blocks the sight
    bool dirty = true;           // no answer yet
};

class AttackModule {
public:
    virtual ~AttackModule() = default;

    virtual std::int32_t getTypeID() const = 0; // AttackModuleUtil::kTypeID_…
    virtual void init(BattleUnit& parent) = 0;
    virtual void deinit(BattleState& bstate) = 0;
    virtual void onDeath(BattleState& bstate) = 0;
    virtual void onKnockBack(BattleState& bstate) = 0;
    // One frame; whether it struck. With `rangeCheck` a target out of range ends the frame.
    virtual bool update(BattleState& bstate, bool rangeCheck) = 0;
    virtual std::unique_ptr<AttackModule> clone(BattleUnit& parent) const = 0;

    virtual bool isCharged() const = 0;
    virtual void setMainAtkDamage(Fix64 dmg, Fix64 initAtkDmg, bool isCharged) = 0;
    // Asking may change whether the module counts as engaged, and the memo of its sight.
    virtual bool isInRange(BattleState& bstate, BattleUnit& u, bool checkExitRange, bool updateExitRange,
                           bool LOScheck) = 0;
    virtual void clearTarget(BattleState& bstate, bool finishAttack) = 0;
    virtual bool setTarget(BattleState& bstate, BattleUnit& target) = 0;
    virtual bool setTargetPos(BattleState& bstate, const FPVec3& pos) = 0; // false: it can't attack points
    virtual std::int32_t getCurTargetID() const = 0;                       // −1: none
    virtual bool isAttackingTarget() const = 0;
    virtual bool isFinishingAttack() const = 0;

    virtual std::int32_t getAmmo() const = 0; // −1: unlimited
    // −1 while there are shots left, else the seconds recharged so far. Also tells the shots.
    virtual Fix64 getAmmoRecharge(std::int32_t& ammo) const = 0;
    virtual Fix64 dbgCalcCurAtkDelay(Fix64& maxDelay) const = 0; // what remains of the delay, and all of it
};

struct AttackModuleUtil {
    static constexpr std::int32_t kTypeID_Null = 0;
    static constexpr std::int32_t kTypeID_Melee = 1;
    static constexpr std::int32_t kTypeID_Ranged = 2;
    static constexpr std::int32_t kTypeID_Flamer = 3;

    // The kind, then the module's own record. `v` may be null.
    static void WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const AttackModule* v, bool write);
};

} // namespace ZOLBattle
