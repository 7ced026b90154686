// The frame of every kind that thinks: a state, what happens when it is entered, and what is done in it step by step.
//     class TargetGrunt : public StateTarget<TargetShooter, GruntState> {
//         void enter(State newState) override { switch (newState) ... }
//         void step(SFix dt) override { switch (state) ... }
//     };
// The kind's enumeration has at least None (0, before the first step), Error (for good), Idle, Alert, HitReact and
// Dead.
// `_stateTimer` starts at 0 and runs down: an entry sets it to the time that the state takes.
//
// Who is hit for the first time knows at once, and flinches before he goes on.
#pragma once

#include "shooter/targets/ActiveTarget.h"

namespace ZOL {

template<class Base, class Kind>
class StateTarget : public Base {
public:
    using State = Kind;

    using Base::Base;
    void init(std::uint16_t givenID, const ObjectRef& rules, const FixedVector3& pos, const engine::Vector3& rot,
              ShooterID forcedId) override {
        Base::init(givenID, rules, pos, rot, forcedId);
        alertTimer.reset(this->alertDuration);
        alertTimer.stop();
    }

    State state = State::None;
    STimer alertTimer; // until it is alert

    bool isAlert() const override { return alertTimer.isComplete(); }
    STimer* getAlertTimer() override { return &alertTimer; }
    std::string GetStateAsString() const override { return enumOf(state).nameOf(state); }
    void gotoAlert() override {
        if (!this->IsDead() && state != State::HitReact && this->canGoAlert()) _setState(State::Alert);
    }

    void logicUpdate(SFix dt) override {
        Base::logicUpdate(dt);
        if (this->_blockUpdate || !prepareStep(dt)) return;
        if (state == State::None)
            _setState(firstState());
        else if (state != State::Error)
            step(dt);
    }

    void OnHit(const TargetHitResult& hitResult) override {
        Base::OnHit(hitResult);
        if (!this->IsDead() && !alertTimer.isComplete() && canHitReact()) onFirstHit(hitResult);
    }
    void OnDeath(const TargetHitResult& hitResult) override {
        Base::OnDeath(hitResult);
        this->playSoundFromPool("death");
        _setState(State::Dead);
    }

protected:
    virtual State firstState() const { return State::Idle; }
    virtual void enter(State newState) = 0;
    virtual void step(SFix dt) = 0;
    // Before each step; false leaves it out.
    virtual bool prepareStep(SFix) { return true; }
    virtual void leave(State) {}

    virtual bool canHitReact() const { return state != State::HitReact; }
    virtual void onFirstHit(const TargetHitResult& hitResult) {
        alertTimer.complete();
        if (!this->tryPerformEarlyAlertHitReact(hitResult)) this->playAlertAnim();
        _gotoHitReact(this->targetDef->alertEarlyHitReactDuration, State::Alert);
    }

    void _setState(State newState) {
        if (state == State::Error) return;
        leave(state);
        _prevState = state;
        state = newState;
        this->_stateTimer = SFix::Zero;
        if (newState == State::Error) return enterError();
        enter(newState);
        if (state == newState) _prevState = newState; // the entry may have gone elsewhere
    }
    void _gotoHitReact(SFix duration, State nextState) {
        _setState(State::HitReact);
        this->_stateTimer = duration;
        _prevState = nextState;
    }
    void _throwError(const std::string& message) {
        this->logErrorTarget(message);
        _setState(State::Error);
    }

    bool isTimeUp() const { return this->_stateTimer <= SFix::Zero; }

    // ---- what most kinds do in the states that they share
    void enterError() { // a running clip would carry it away
        this->logErrorTarget("State Machine Error!");
        this->playIdleAnim();
    }
    void enterIdle() { enterIdle(this->_patrolIdleTime); }
    void enterIdle(const SRange& time) {
        this->playIdleAnim();
        this->_stateTimer = this->shooterManager.random.fixRange(time);
    }
    void enterAlert() { this->onDefaultSetAlertState(alertTimer, _prevState == State::None); }
    void enterDead() {
        if (!this->_isRagdolled) this->playAnimFromPool("death");
    }
    // True once it is alert; until then it begins to show.
    bool isAlertOver(SFix dt) {
        alertTimer.update(dt);
        if (alertTimer.isComplete()) return true;
        showAlert();
        return false;
    }
    void showAlert() {
        if (alertTimer.elapsed() >= this->alertAnimStartTime) this->playAlertAnim();
    }
    bool tryFlee() {
        if (!this->flee()) return false;
        _setState(State::Flee);
        return true;
    }
    void waitForHitReact() {
        if (isTimeUp()) _setState(_prevState);
    }
    // Every second it looks for somewhere to go.
    void tryPatrol(State patrol) {
        if (!isTimeUp()) return;
        this->_stateTimer = SFix::One;
        if (this->moveToNextPatrolPoint()) _setState(patrol);
    }
    // It stands again where the way ends, or where it can't get any farther.
    void stepPatrol(ActiveTarget::MoveResult moved) {
        using Moved = ActiveTarget::MoveResult;
        if (moved == Moved::Invalid || moved == Moved::OutOfRange || moved == Moved::Complete) _setState(State::Idle);
    }

    // While it changes: the state that it leaves. In HitReact: the one that follows.
    State _prevState = State::None;
};

} // namespace ZOL
