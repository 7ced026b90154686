// A kind that may begin in chains. A shot or a trigger takes them off: they hold for a moment, then it breaks free.
#pragma once

#include "shooter/targets/StateTarget.h"

namespace ZOL {

template<class Kind>
class RestrainedTarget : public StateTarget<ActiveTarget, Kind> {
    using Frame = StateTarget<ActiveTarget, Kind>;

public:
    using State = Kind; // with Restrained, RestrainedDelay and BreakRestrains

    using Frame::Frame;
    void init(std::uint16_t givenID, const ObjectRef& rules, const FixedVector3& pos, const engine::Vector3& rot,
              ShooterID forcedId) override {
        Frame::init(givenID, rules, pos, rot, forcedId);
        _isCurRestrained = this->targetDef->isRestrained;
        if (!_isCurRestrained) return;
        this->setActive(false);
        if (!restrainedChainModel()) this->logErrorTarget("Could not find static chain model!");
    }
    void gotoAlert() override {
        if (!_isCurRestrained) Frame::gotoAlert();
    }
    bool canBeShoved() const override { return Frame::canBeShoved() && !_isCurRestrained; }
    void onShootEvent(const ShootEvent& e) override {
        Frame::onShootEvent(e);
        if (!this->IsDead() && _isCurRestrained && this->state == State::Restrained && this->isValidUnrestrainEvent(e))
            this->_setState(State::RestrainedDelay);
    }

protected:
    State firstState() const override { return _isCurRestrained ? State::Restrained : State::Idle; }
    bool canHitReact() const override { return Frame::canHitReact() && !_isCurRestrained; }
    // Some have motions of their own for those who lie there.
    virtual std::string restrainPool(const std::string& pool) const { return pool; }

    void enterRestrained() { this->playAnimFromPool(restrainPool("restrained")); }
    void enterRestrainedDelay() {
        this->playAnimFromPool(restrainPool("restrainedTriggered"));
        _restrainDelayTimer.reset(this->unrestrainExtraDelay);
        this->_stateTimer = this->unrestrainExtraDelay;
    }
    void enterBreakRestrains() {
        _destroyRestrainedChains();
        this->playAnimFromPool(restrainPool("breakRestrains"));
        this->_stateTimer = this->targetDef->breakRestrainsDuration;
        if (!this->isTimeUp()) return;
        this->_stateTimer = SFix(this->getAnimDuration());
        this->logErrorTarget("No break restrained duration specified. Falling back to animation duration.");
    }
    void stepRestrainedDelay(SFix dt) {
        _restrainDelayTimer.update(dt);
        if (this->isTimeUp()) this->_setState(State::BreakRestrains);
    }
    void stepBreakRestrains() {
        if (!this->isTimeUp()) return;
        this->setActive(true);
        _isCurRestrained = false;
        this->alertTimer.complete();
        gotoAlert();
    }
    void _destroyRestrainedChains() {
        if (ShooterModel* chains = restrainedChainModel(); _isCurRestrained && chains) chains->destroy();
    }

    ShooterModel* restrainedChainModel() const {
        return this->staticModels.size() > 1 ? this->staticModels[1].get() : nullptr;
    }

    bool _isCurRestrained = false;
    STimer _restrainDelayTimer;
};

} // namespace ZOL
