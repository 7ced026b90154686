// What the AIs of units that stay where they were placed have in common: gates, traps, rally points, spawners.
#pragma once

#include "battle/ai/AIModule.h"
#include "defs/UnitClass.h"

namespace ZOLBattle {

class StationaryAI : public AIModule {
public:
    void deinit(BattleState&) override {}
    void onDeath(BattleState&) override {}
    void onChildDeath(BattleUnit&) override {}
    void onDamaged(BattleState&, BattleUnit*, Fix64, bool, const KnockBack*) override {}
    void updateDying(BattleState&) override {}
    bool setCommand(BattleState& bstate, AICommand::Types cmd, const Value& cmdData) override; // heeds Deploy only
    void resetCharge(BattleState&) override {}
    Value query(BattleUnitQuery, const Value&) override { return {}; }
    std::int32_t getCurTargetUnitID() const override { return 0; }
    FPVec3 getCurPosTarget() const override { return {}; }
    bool isEscortUnit() const override { return false; }
    Fix64 getAmmoRecharge(std::int32_t& ammo) const override;
    Fix64 getPauseTime() const override { return {}; }
    Fix64 getPauseMaxTime() const override { return {}; }
    float visGetDeployStunTimeRatio() const override { return 1; }
    std::int32_t debugGetPatrolSetID() const override { return -1; }
    std::int32_t debugGetDamageDir() const override { return -1; }

    BattleUnit* _parentUnit = nullptr;
    Fix64 _timer;  // of the current state, seconds
    Fix64 _timer2; // all of the deploy stun

protected:
    virtual void deploy(BattleState& bstate, const AICommand::DeployParams& params) = 0;

    // Waiting to be deployed: on no grid, and nothing can hit it.
    void beginPendingDeploy(BattleState& bstate, Fix64 delay);
    bool pendingDeployEnds(BattleState& bstate);
    void beginDeploy(BattleState& bstate, bool showEffect = true);
    bool deployEnds();
    bool timerEnds();                                                    // counts it down by a frame
    void setAnim(const BattleState& bstate, UnitClass::Anim anim) const; // from this frame on
};

// The states with which all of them begin: none, perhaps a delay, then the deploy stun. `States` has these as 0,
// PendingDeploy and Deploy, and more for the unit's work.
template<class States>
class DeployedAI : public StationaryAI {
public:
    using State = States;
    State _state{};

protected:
    virtual void onDeployEnd(BattleState& bstate) = 0; // enters the first of the other states
    virtual void startDeploy(BattleState& bstate) {
        _state = State::Deploy;
        beginDeploy(bstate);
    }
    void startPendingDeploy(BattleState& bstate, Fix64 delay) {
        _state = State::PendingDeploy;
        beginPendingDeploy(bstate, delay);
    }
    void deploy(BattleState& bstate, const AICommand::DeployParams& params) override {
        if (params.skipDeploy)
            onDeployEnd(bstate);
        else if (params.addDeployDelay > Fix64::Zero)
            startPendingDeploy(bstate, params.addDeployDelay);
        else
            startDeploy(bstate);
    }
    // A frame of these states. False in all others.
    bool updateDeploy(BattleState& bstate) {
        if (_state == State::PendingDeploy) {
            if (pendingDeployEnds(bstate)) startDeploy(bstate);
            return true;
        }
        if (_state != State::Deploy) return false;
        if (deployEnds()) onDeployEnd(bstate);
        return true;
    }
};

} // namespace ZOLBattle
