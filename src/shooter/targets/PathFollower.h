// A kind that does things at the nodes of its path: it waits, shoots, repairs. What it has begun there goes on when it
// would only be alert.
#pragma once

#include "shooter/level/SPath.h"
#include "shooter/targets/StateTarget.h"

namespace ZOL {

template<class Frame>
class PathFollower : public Frame {
public:
    using State = typename Frame::State;

    using Frame::Frame;
    using Frame::tryPerformPathAction;
    bool tryPerformPathAction(ActiveTarget::ActivePathActionInfo& pathInfo, const SPathAction& action) override {
        if (!Frame::tryPerformPathAction(pathInfo, action)) return false;
        if (pathInfo.actionState >= 0) this->_setState(State(pathInfo.actionState));
        return true;
    }

protected:
    void enterAlert() {
        if (!_pathAction.active) return Frame::enterAlert();
        if (this->canFinishAction(_pathAction)) {
            if (this->tryPerformNextPathAction(_pathAction)) return;
        } else if (_pathAction.actionState >= 0) {
            return this->_setState(State(_pathAction.actionState));
        } else {
            this->onFinishPathActions(_pathAction);
        }
        Frame::enterAlert();
    }

    // In each step while something is under way.
    void followPathAction(SFix dt) {
        if (!_pathAction.active) return;
        this->setImmovable(true);
        _pathAction.idleTimer.update(dt);
    }
    bool _onVisitPathNode(const SPathNode* node) {
        return node && !node->actions.empty() && this->tryPerformPathAction(_pathAction, node->actions.front());
    }
    // Standing at a node: true for those that are about waiting, with the state for it.
    bool beginIdleNode(const SPathAction& action, std::int32_t& actionState, State idleNode) {
        if (!SPathAction::isIdleWaitAction(action.type)) return false;
        if (action.type == PathNodeAction::IdleForTime)
            _pathAction.idleTimer.reset(this->shooterManager.random.fixRange(action.idleTime));
        actionState = std::int32_t(idleNode);
        return true;
    }
    void enterIdleNode() {
        if (this->hasAnimPool(_pathAction.idleAnim))
            this->playAnimFromPool(_pathAction.idleAnim);
        else
            this->playIdleAnim();
    }
    void stepIdleNode(SFix dt) {
        if (_pathAction.node && _pathAction.node->enableRotation) this->rotateTowards(_pathAction.node->rotation, dt);
        goOnWhenDone();
    }
    // Out of the mission, doing on the way what its nodes ask.
    void stepFlee() {
        using Moved = ActiveTarget::MoveResult;
        switch (this->updateMovement(this->_targetMovePos)) {
        case Moved::Invalid:
        case Moved::OutOfRange: return this->_setState(State::Alert);
        case Moved::MovingFunnelComplete: _onVisitPathNode(this->getLastFinishedPathNode()); return;
        case Moved::Complete: return this->escape();
        default: return;
        }
    }
    void goOnWhenDone() {
        if (this->canFinishAction(_pathAction) && !this->tryPerformNextPathAction(_pathAction))
            this->_setState(State::Alert);
    }

    ActiveTarget::ActivePathActionInfo _pathAction;
};

} // namespace ZOL
