// What a unit does: it chooses targets and tells the unit's movement and attack modules.
#pragma once

#include "battle/ai/AICommand.h"
#include "battle/sim/BattleUnitQuery.h"
#include "core/FPVec3.h"
#include "core/Value.h"

#include <memory>
#include <string>

namespace QuenCore {
class ByteArray;
}

namespace ZOLBattle {

class BattleState;
class BattleUnit;
class KnockBack;

class AIModule {
public:
    virtual ~AIModule() = default;

    virtual std::string ToString() const { return {}; } // for logs
    virtual std::int32_t getTypeID() const = 0;         // AIModuleUtil::kTypeID_…
    virtual void init(BattleState& bstate, BattleUnit& parent) = 0;
    virtual void deinit(BattleState& bstate) = 0;
    virtual void onDeath(BattleState& bstate) = 0;
    virtual void onChildDeath(BattleUnit& childUnit) = 0;
    // After each hit. `attacker` and `knockBack` may be null.
    virtual void onDamaged(BattleState& bstate, BattleUnit* attacker, Fix64 atkDmg, bool atkrArmorPen,
                           const KnockBack* knockBack) = 0;
    virtual void update(BattleState& bstate) = 0;
    virtual void updateDying(BattleState& bstate) = 0;
    virtual std::unique_ptr<AIModule> clone(BattleUnit& parent) const = 0;

    // Whether the unit took it. AICommand.h tells what `cmdData` is.
    virtual bool setCommand(BattleState& bstate, AICommand::Types cmd, const Value& cmdData) = 0;
    virtual void resetCharge(BattleState& bstate) = 0;
    virtual Value query(BattleUnitQuery queryType, const Value& queryData) = 0; // null when there is no answer
    virtual std::int32_t getCurTargetUnitID() const = 0;                        // 0: none
    virtual FPVec3 getCurPosTarget() const = 0;
    virtual bool isEscortUnit() const = 0;
    // −1 while there are shots left, else the seconds recharged so far. Also tells the shots. Both −1: it has none.
    virtual Fix64 getAmmoRecharge(std::int32_t& ammo) const = 0;

    // For the view.
    virtual Fix64 getPauseTime() const = 0; // seconds left in a patrol's pause
    virtual Fix64 getPauseMaxTime() const = 0;
    virtual float visGetDeployStunTimeRatio() const = 0;  // how much of it is over, 1 when not deploying
    virtual std::int32_t debugGetPatrolSetID() const = 0; // −1: none
    virtual std::int32_t debugGetDamageDir() const = 0;   // of a gate, −1 for others
};

struct AIModuleUtil {
    static constexpr std::int32_t kTypeID_Null = 0;
    static constexpr std::int32_t kTypeID_BasicAI = 1;
    static constexpr std::int32_t kTypeID_AbilityAI = 2;
    static constexpr std::int32_t kTypeID_GateAI = 3;
    static constexpr std::int32_t kTypeID_RallyAI = 4;
    static constexpr std::int32_t kTypeID_SpawnerAI = 5;
    static constexpr std::int32_t kTypeID_TrapAI = 6;

    // The kind, then the module's own record. `v` may be null.
    static void WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const AIModule* v, bool write);
};

} // namespace ZOLBattle
