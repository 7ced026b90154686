// The common part of AIs that don't fight like soldiers: they wait until their unit is deployed and then do one thing.
// Whatever else they are asked or told, they have nothing to say to it.
#pragma once

#include "battle/ai/AIModule.h"
#include "defs/UnitClass.h"

namespace ZOLBattle {

class DeployedAI : public AIModule {
public:
    // Own states follow from kFirstOwn on.
    static constexpr std::int32_t kIdle = 0;
    static constexpr std::int32_t kPendingDeploy = 1;
    static constexpr std::int32_t kDeploy = 2;
    static constexpr std::int32_t kFirstOwn = 3;

    void init(BattleState& bstate, BattleUnit& parent) override;
    void deinit(BattleState& /*bstate*/) override {}
    void onDeath(BattleState& /*bstate*/) override {}
    void onChildDeath(BattleUnit& /*childUnit*/) override {}
    void onDamaged(BattleState& /*bstate*/, BattleUnit* /*attacker*/, Fix64 /*atkDmg*/, bool /*atkrArmorPen*/,
                   const KnockBack* /*knockBack*/) override {}
    void update(BattleState& bstate) override;
    void updateDying(BattleState& /*bstate*/) override {}
    // Takes only Deploy, and says no even then.
    bool setCommand(BattleState& bstate, AICommand::Types cmd, const Value& cmdData) override;
    void resetCharge(BattleState& /*bstate*/) override {}
    Value query(BattleUnitQuery /*queryType*/, const Value& /*queryData*/) override { return {}; }
    std::int32_t getCurTargetUnitID() const override { return 0; }
    FPVec3 getCurPosTarget() const override { return FPVec3::Zero; }
    bool isEscortUnit() const override { return false; }
    Fix64 getAmmoRecharge(std::int32_t& ammo) const override {
        ammo = -1;
        return Fix64::NegOne;
    }
    Fix64 getPauseTime() const override { return Fix64::Zero; }
    Fix64 getPauseMaxTime() const override { return Fix64::Zero; }
    float visGetDeployStunTimeRatio() const override { return 1; }
    std::int32_t debugGetPatrolSetID() const override { return -1; }
    std::int32_t debugGetDamageDir() const override { return -1; }

    BattleUnit* _parentUnit = nullptr;
    std::int32_t _state = kIdle;
    Fix64 _timer;  // seconds of the state, down while the deployment is pending, then up
    Fix64 _timer2; // length of the deployment

protected:
    // The unit is there. Goes on to an own state.
    virtual void onDeployEnd(BattleState& bstate) = 0;
    virtual void act(BattleState& bstate) = 0; // one frame of an own state

    const UnitClass& myClass() const;
    static bool countDown(Fix64& timer); // one frame; whether it is over
    // The same module for another unit.
    template<class Module>
    static std::unique_ptr<AIModule> copyOf(const Module& module, BattleUnit& parent) {
        auto copy = std::make_unique<Module>(module);
        copy->_parentUnit = &parent;
        return copy;
    }

private:
    void startDeploy(BattleState& bstate);
};

} // namespace ZOLBattle
