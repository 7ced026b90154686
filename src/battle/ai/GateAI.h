// A gate. A plain one opens for units of its own side. A damage gate opens for nobody: while it is active it hurts
// whoever stands in front of it, and others avoid that area.
#pragma once

#include "battle/ai/StationaryAI.h"

namespace ZOLBattle {

enum class GateState : std::int32_t {
    None = 0,
    PendingDeploy = 1,
    Deploy = 2,
    Closed = 3,
    Open = 4,
    DamageGateClosed = 5,
    DamageGateOpen = 6, // the damage is on
    Dying = 7,
    Dead = 8
};

class GateAI final : public DeployedAI<GateState> {
public:
    std::string ToString() const override;
    std::int32_t getTypeID() const override { return AIModuleUtil::kTypeID_GateAI; }
    void init(BattleState& bstate, BattleUnit& parent) override;
    void deinit(BattleState& bstate) override { leaveDamageGates(bstate); }
    void onDeath(BattleState& bstate) override;
    void onDamaged(BattleState& bstate, BattleUnit* attacker, Fix64 atkDmg, bool atkrArmorPen,
                   const KnockBack* knockBack) override;
    void update(BattleState& bstate) override;
    std::unique_ptr<AIModule> clone(BattleUnit& parent) const override;
    std::int32_t debugGetDamageDir() const override { return _dmgDir; }
    static void WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const GateAI* v, bool write);

    struct Closest { // null when there is none
        BattleUnit* enemy = nullptr;
        BattleUnit* friendly = nullptr;
    };
    static Closest findClosestTriggerTargets(BattleState& bstate, std::uint32_t myAttackerFlag,
                                             std::uint32_t prefTargets, std::uint32_t excludeTargets,
                                             Fix64 visRadiusFriendly, Fix64 visRadiusEnemy, const FPVec3& checkPos);

    bool isDamageGateActive() const { return _state == State::DamageGateOpen; }
    // The cells that it damages: columns bx1 to bx2 − 1, rows by1 to by2 − 1. Whether there are any.
    bool getDamageAvoidBounds(std::int32_t& bx1, std::int32_t& by1, std::int32_t& bx2, std::int32_t& by2) const;

    bool _triggered = false;         // lost health has switched it; that happens once
    std::int32_t _dmgDir = 0;        // BattleUnitFactory::DmgDirRotType
    std::int32_t _dmgFxID = 0;       // 0: none
    std::int32_t _startDmgState = 0; // not 0: the damage is on from the start
    bool _linkedDamageGate = false;  // the unit factory lists it
    Fix64 _attackDelay;              // seconds to the next damage
    bool _hasSalvo = false;          // these three never change
    Fix64 _salvoDelay;
    std::int32_t _salvoCount = 0;

private:
    void deploy(BattleState& bstate, const AICommand::DeployParams& params) override;
    void onDeployEnd(BattleState& bstate) override;
    void setOpen(BattleState& bstate, bool open);
    void updateOpenClosed(BattleState& bstate);

    // ---- damage (GateDamage.cpp)
    const FPVec3& damageDir() const;
    FPVec3 damageEdge(Fix64 ahead = {}) const; // a point on the ground in front of the gate
    void setDamage(BattleState& bstate, bool on);
    void _enableDamageGate(BattleState& bstate, bool enable);
    void _createDamageFX(BattleState& bstate);
    void _clearDamageFX(BattleState& bstate);
    void leaveDamageGates(BattleState& bstate);
    void _updateDamageGateOpen(BattleState& bstate);
    void doDoTAttack(BattleState& bstate);
};

} // namespace ZOLBattle
