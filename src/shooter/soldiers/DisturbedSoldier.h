// A soldier whom hits on his signs disturb: he flinches, and begins again.
#pragma once

#include "shooter/hud/UIActionIcon.h"
#include "shooter/soldiers/TargetShooter.h"

namespace ZOL {

// Frame must bring a State with HitReact and Alert, and the hit handling extended here.
template<class Frame>
class DisturbedSoldier : public Frame {
public:
    using State = typename Frame::State;

    using Frame::Frame;
    bool tryPerformActionIconHitReact(SHGameComps::UIActionIcon& icon, const TargetHitResult* hitRes) override {
        // Frame decides first; if it refuses, state and timer stay untouched.
        if (!Frame::tryPerformActionIconHitReact(icon, hitRes)) return false;
        this->_gotoHitReact(icon.def->getHitReactDuration(*this), stateAfterwards());
        this->alertTimer.complete();
        return true;
    }
    void OnActionIconGroupFinished(const Text&, SHGameComps::UIActionIcon& lastHitIcon,
                                   const TargetHitResult& res) override {
        // A group that ends during a reaction doesn't start it over.
        if (this->state != State::HitReact) tryPerformActionIconHitReact(lastHitIcon, &res);
    }

protected:
    // Override to resume somewhere other than Alert.
    virtual State stateAfterwards() const { return State::Alert; }
};

} // namespace ZOL
