// When something else than its own way moves a target: a link that it crosses, a fall from there, somebody who pushes
// it aside.
#include "shooter/level/SMeshLink.h"
#include "shooter/targets/ActiveTarget.h"
#include "shooter/targets/Walker.h"

namespace ZOL {

using engine::Vector3;

// --- Over a link

namespace {

// One that fits the way between the link's ends.
bool playTraverseAnim(ActiveTarget& target, const TraverseInfo& info) {
    constexpr Target::Axes kUpright{.x = false, .y = true, .z = false}, kForward{.x = false, .y = false, .z = true};
    const Vector3 way = info.endTarget - info.startPos;
    switch (info.parent.action()) {
    case TraverseAction::ClimbUp: return target.playRootMoveAnim("traverseClimbUp", kUpright, way);
    case TraverseAction::JumpDown:
    case TraverseAction::QuadJumpDown: return target.playRootMoveAnim("traverseJumpDown", kUpright, way);
    case TraverseAction::CrawlUnder: return target.playRootMoveAnim("traverseCrawlUnder", kForward, way);
    case TraverseAction::MagicTeleport: return false;
    default: target.logErrorTarget("An off mesh link has an unsupported traversal type!"); return false;
    }
}

} // namespace

bool ActiveTarget::onTraverse(TraverseState state, TraverseInfo& info) {
    _traverseInfo = &info;
    switch (state) {
    case TraverseState::Setup:
        _traverseAnimFound = playTraverseAnim(*this, info);
        startTraversal(info);
        return true;
    case TraverseState::Updating:
        if (_primaryLooped) return true;
        if (_traverseAnimFound) return false;
        curPos = FixedVector3(info.endTarget); // without a motion it is there at once
        return true;
    case TraverseState::Ended: endTraversal(); return true;
    default: return true;
    }
}

void ActiveTarget::startTraversal(TraverseInfo&) { _isTraversing = _blockUpdate = true; }

void ActiveTarget::endTraversal() {
    _isTraversing = _blockUpdate = false;
    _traverseInfo = nullptr;
}

// --- Dying there: the body falls to the link's lower end.

void ActiveTarget::playDeathAnim(std::string_view name) {
    if (_isTraversing) {
        curPos = FixedVector3(interpPos);
        curRot = interpRot;
        _isFalling = true;
        _fallingTarget = curPos;
        _fallingVel = {};
        if (_traverseInfo) {
            const bool isDownhill = _traverseInfo->startPos.y > _traverseInfo->endTarget.y;
            const FixedVector3 floor(isDownhill ? _traverseInfo->endTarget : _traverseInfo->startPos);
            if (floor.y < curPos.y) _fallingTarget = floor;
        }
        endTraversal();
    }
    Target::playDeathAnim(name);
}

void ActiveTarget::fall(SFix dt) {
    if (curPos.y <= _fallingTarget.y) return;
    _fallingVel = _fallingVel + FixedVector3(shooterManager.defs->gravity) * dt;
    curPos = curPos + _fallingVel * dt;
    curPos.y = std::max(curPos.y, _fallingTarget.y);
}

// --- Pushed aside

bool ActiveTarget::gotoShove(const BaseTarget& shover, OnShoveComplete onShoveComplete) {
    if (_isShoved) return false;
    walker->enabled = false;
    _isShoved = true;
    const Vector3 left = cross(getForwardDir(), Vector3::up);
    const Vector3 towards = (Vector3(shover.curPos) - position()).normalized();
    playAnimFromPool(dot(left, towards) >= 0 ? "shoveLeft" : "shoveRight", true);
    _onShoveComplete = std::move(onShoveComplete);
    const SFix given = targetDef->shoveDuration;
    _shoveCooldownTimer = (given > SFix::Zero ? given : SFix(getAnimDuration())) + kShoveCooldown;
    onGotoShove();
    return true;
}

void ActiveTarget::shoveComplete() {
    if (!_isShoved) return;
    _isShoved = false;
    walker->enabled = true;
    gotoAlert();
    if (const auto onComplete = std::exchange(_onShoveComplete, {})) onComplete();
}

bool ActiveTarget::canShove() const { return isMoving() && !_isShoved && targetDef->canShove && isAlert(); }

bool ActiveTarget::canBeShoved() const {
    return targetDef->isShovable && _shoveCooldownTimer <= SFix::Zero && !_isShoved;
}

} // namespace ZOL
