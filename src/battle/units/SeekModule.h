// How a unit moves. Its AI steers it through this interface and nothing else.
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
class BattleUnitFactory;
class KnockBack;

class SeekModule {
public:
    virtual ~SeekModule() = default;

    virtual std::int32_t getTypeID() const = 0; // SeekModuleUtil::kTypeID_…
    // `initOutWorld`: the unit may start outside the grid until it has fully entered it.
    virtual void init(BattleUnit& parent, bool initOutWorld) = 0;
    virtual void deinit() = 0;
    virtual void onDeath() = 0;
    virtual void setMass(Fix64 m) = 0;
    // For the coming update: without `allowUpdate` nothing happens at all, without `allowSeek` the unit still avoids
    // others and falls, but doesn't go on towards its target.
    virtual void setUpdateFlags(BattleState& bstate, bool allowUpdate, bool allowSeek) = 0;
    virtual void update(BattleState& bstate) = 0;
    virtual std::unique_ptr<SeekModule> clone(BattleUnit& parent) const = 0;
    virtual void ejectCollision(BattleState& bstate) = 0; // out of a blocked cell
    virtual void initSoftAvoid(BattleState& bstate) = 0;  // out of its neighbours, once

    virtual void clearTarget(BattleState& bstate) = 0;
    // `genTargetOffset` picks a random point beside a new target. These two are always true.
    virtual bool seekTarget(BattleState& bstate, BattleUnit& target, bool genTargetOffset) = 0;
    virtual bool seekTarget(BattleState& bstate, const FPVec3& targetPos) = 0;
    virtual FPVec3 getTargetOffset() const = 0;
    virtual void setTargetOffset(const FPVec3& offset) = 0;
    virtual void enablePathHints(bool enable) = 0;

    virtual bool wasPushed() const = 0; // since the last update
    virtual void onPushed() = 0;
    virtual void setMaxSpeed(Fix64 spd) = 0; // cells a second
    virtual Fix64 getSpeed() const = 0;      // of the last update, cells a second

    virtual std::int32_t getJumpState() const = 0; // SeekModuleUtil::kJumpState_…
    virtual bool isJumping() const = 0;
    virtual Fix64 getJumpHeight() const = 0;
    virtual void deathJumpFall() = 0;
    // The next hostile wall or gate on the way, or null. Forgets those that are gone.
    virtual BattleUnit* getNextWallTarget(BattleUnitFactory& unitFactory) = 0;

    virtual void enableKnockBack(bool enable) = 0;
    virtual bool setKnockBack(BattleState& bstate, const KnockBack& knockBack) = 0; // false when refused
    virtual bool isKnockBack() const = 0;
};

struct SeekModuleUtil {
    static constexpr std::int32_t kTypeID_Null = 0;
    static constexpr std::int32_t kTypeID_Walker = 1;
    static constexpr std::int32_t kTypeID_Flyer = 2;

    static constexpr std::int32_t kJumpState_None = 0;
    static constexpr std::int32_t kJumpState_Up = 1;
    static constexpr std::int32_t kJumpState_Apex = 2;
    static constexpr std::int32_t kJumpState_Down = 3;
    static constexpr std::int32_t kJumpState_LandPause = 4;
    static constexpr std::int32_t kJumpState_DeathFall = 5;

    // The kind, then the module's own record. `v` may be null.
    static void WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const SeekModule* v, bool write);
};

} // namespace ZOLBattle
