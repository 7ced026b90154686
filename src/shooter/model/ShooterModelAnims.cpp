// The model's clips, and what they do in each frame.
#include "client/RenderTextureUtil.h"
#include "core/Log.h"
#include "render/fx/ParticleManager.h"
#include "shooter/model/ShooterModel.h"

namespace ZOL {

using namespace engine;

namespace {

// How often a clip has gone round by then.
int rounds(float time, float length) { return length > 0 ? int(time / length) : 0; }

} // namespace

// Starts the record afresh with the last root pose at zero, so that a new clip's travel counts
// from its origin. `name` and `pool` must not view this record's own strings, which are emptied
// first.
void ShooterModel::PrimaryAnimInfo::reset(std::string_view name, std::string_view pool) {
    *this = {};
    animName = name;
    animPool = pool;
}

// ---- starting clips

bool ShooterModel::canPlay(std::string_view animName) const {
    return _animator && !_isStolen && _animator->find(animName);
}

// A speed of 0 is taken as none set and becomes 1, or the clip would start standing still.
float ShooterModel::ownSpeed(std::string_view animName) const {
    const float speed = getAnimSpeed(animName);
    return speed == 0 ? 1 : speed;
}

bool ShooterModel::playAnim(std::string_view animName, std::string_view poolName, bool restartAnim) {
    if (!_animator || _isStolen) return false;
    // The clip that is already primary goes on undisturbed and counts as success; its pool name
    // stays the earlier one.
    if (!restartAnim && animName == _primaryInfo.animName) return true;
    if (!canPlay(animName)) return false;
    _modelAnimInstance->playAnim(animName, 0, true, ownSpeed(animName), false);
    _modelAnimInstance->finishFades();
    _primaryInfo.reset(animName, poolName);
    return true;
}

bool ShooterModel::playAnimCrossFade(std::string_view animName, float, std::string_view poolName,
                                     float targetMagnitude) {
    if (!_animator || _isStolen) return false;
    if (animName == _primaryInfo.animName) return true;
    if (!canPlay(animName)) return false;
    _modelAnimInstance->playAnim(animName, 0, true, ownSpeed(animName), false);
    _primaryInfo.reset(animName, poolName);
    const auto def = _modelAnimInstance->primaryAnimDef();
    // Comes after reset, which would wipe out the lastSetMagnitude that travelAt stores. Both 0
    // and −1 leave the clip at its own speed.
    if (targetMagnitude != 0 && targetMagnitude != -1 && hasTravel(def)) travelAt(targetMagnitude, *def);
    return true;
}

bool ShooterModel::hasTravel(const std::shared_ptr<const AnimDef>& def) const {
    return def && def->totalMove.length() > 0 && getPrimaryAnimLength() > 0;
}

void ShooterModel::travelAt(float magnitude, const AnimDef& def) {
    // Wanted speed over the clip's own: one that goes 3 m in 2 s makes 1.5 m/s, so for 3 m/s it is
    // played at 2. hasTravel must have been true, as it rules out a division by zero.
    setPrimaryAnimSpeed(magnitude / (def.totalMove.length() / getPrimaryAnimLength()));
    _primaryInfo.lastSetMagnitude = magnitude;
}

void ShooterModel::updateAnimMagnitude(float targetMagnitude) {
    const auto def = _modelAnimInstance->primaryAnimDef();
    if (targetMagnitude != _primaryInfo.lastSetMagnitude && hasTravel(def)) travelAt(targetMagnitude, *def);
}

// The primary clip shows already. On top of itself it would take its place, and end.
bool ShooterModel::addAnim(std::string_view animName) {
    if (!canPlay(animName)) return false;
    return animName == _primaryInfo.animName || _modelAnimInstance->addOverlayAnim(animName, 0, 1);
}

bool ShooterModel::queueAnim(std::string_view) {
    Log::Error("ANIMATION QUEUEING NOT IMPLEMENTED");
    return false;
}

void ShooterModel::stopAnims() {
    Model::stopAnims();
    _modelAnimInstance->stopAllAnimations();
    _primaryInfo.doRootControl = false;
}

// ---- lengths

bool ShooterModel::setAnimDuration(std::string_view animName, float duration) {
    const float length = _modelAnimInstance->getAnimLength(animName);
    if (length != 0 && duration > 0) setAnimSpeed(animName, length / duration);
    return false;
}

bool ShooterModel::setPrimaryRemainingAnimDuration(float duration) {
    if (!hasPrimaryAnim()) return false;
    // What is left of the clip over the time it may take: 1 s into a 3 s clip, with 4 s to fill,
    // the speed becomes 0.5.
    if (duration > 0) setPrimaryAnimSpeed((getPrimaryAnimLength() - _modelAnimInstance->primaryAnimTime()) / duration);
    return true;
}

float ShooterModel::getAnimDuration(std::string_view animName) const {
    const float length = _modelAnimInstance->getAnimLength(animName), speed = getAnimSpeed(animName);
    return speed == 0 ? length : length / speed;
}

float ShooterModel::getPrimaryAnimDuration() const {
    return hasPrimaryAnim() ? getPrimaryAnimLength() / _modelAnimInstance->primaryAnimSpeed() : -1;
}

float ShooterModel::getPrimaryAnimNormalizedTime() const {
    return _modelAnimInstance->primaryAnimTime() / _modelAnimInstance->primaryAnimSpeed();
}

bool ShooterModel::primaryHasMovement() const {
    const auto def = _modelAnimInstance->primaryAnimDef();
    return def && !(def->totalMove == Vector3::zero);
}

// ---- effects of the clips, on the bones that they name

void ShooterModel::triggerEvent(const AnimEvent& curEvent) {
    using Flags = ParticleCreateFlags;
    ParticleManager* effects = ParticleManager::instance();
    if (curEvent.type != AnimEventType::effect || !effects) return;
    if (curEvent.has(AnimEvent::StopEffect)) return effects->stopEffect(curEvent.defStr, _transform);
    const Flags flags = (curEvent.has(AnimEvent::Detached) ? Flags::Detached : Flags::None) |
                        (curEvent.has(AnimEvent::PlayForever) ? Flags::PlayForever : Flags::None);
    const ParticleObjectPtr effect = effects->addEffectOnBone(curEvent.defStr, curEvent.path, _transform,
                                                              curEvent.offset, curEvent.rotOffset, flags);
    if (effect) RenderTextureUtil::updateLayer(*effect->effect, std::max(_modelLayer, 0));
}

// ---- each frame

bool ShooterModel::update(SFix dt) {
    if (!_animator) return false;
    // Steal sets the count to 0. The first update after it makes 1; a second one without a renewal
    // makes 2 and ends the loan.
    if (_isStolen && ++_stealCounter > 1) {
        _isStolen = false;
        Log::Error("Auto unstole model, something didn't cleanup!");
    }
    // Under root control the way is counted from the clip's beginning in each frame. What an
    // earlier clip left uncollected would be added to it.
    if (isSpecialRootActive()) {
        _pendingRootMovement = {};
        _pendingRootRotation = {};
    }
    const float before = _modelAnimInstance->primaryAnimTime();
    _modelAnimInstance->updateTime(float(dt));
    if (!_animator) return false; // something that happened in a clip may have ended the model
    const float length = getPrimaryAnimLength();
    // A wrap shows as a higher round count: with a length of 2, going from 3.9 to 4.1 is going
    // from round 1 to 2.
    const bool hasWrapped =
        hasPrimaryAnim() && rounds(before, length) < rounds(_modelAnimInstance->primaryAnimTime(), length);
    if (!_worldBone) {
        _modelAnimInstance->sampleAnimation(false);
        return hasWrapped;
    }

    // Only the primary clip moves the figure.
    const bool isAlone = _modelAnimInstance->isOnlyPrimaryPlaying();
    // With other clips on top the pose is sampled twice: first to read the primary clip's travel
    // from the world bone, then for the pose that shows. Alone, one sampling serves both.
    _modelAnimInstance->sampleAnimation(!isAlone);
    _extractRootMovement(hasWrapped);
    if (!isAlone) _modelAnimInstance->sampleAnimation(false);
    // The travel now lies in the pending movement. If it stayed in the bone as well, the figure
    // would go the way twice.
    if (isSpecialRootActive())
        stretchRootMovement(hasWrapped);
    else
        _worldBone->setLocalPose({}, {});
    return hasWrapped;
}

void ShooterModel::_extractRootMovement(bool hasLooped) {
    const auto def = _modelAnimInstance->primaryAnimDef();
    if (!def) return;
    const Vector3 position = _worldBone->localPosition();
    const Quaternion rotation = _worldBone->localRotation();
    Vector3 moved = position - _primaryInfo.lastRootPos;
    Quaternion turned = rotation * _primaryInfo.lastRootRot.inverse();
    const ClipState* clip = _modelAnimInstance->primaryAnimState();
    // After a wrap the pose has jumped back to the start, and a whole round makes up for it: with
    // a round of 2 m, from 1.9 to 0.1 is −1.8 + 2 = 0.2. Root control is left out, as it measures
    // from the clip's beginning.
    if (hasLooped && clip->wrapMode() == Wrap::Loop && !_primaryInfo.doRootControl) {
        moved += def->totalMove;
        turned = turned * def->totalRotation;
    }
    _pendingRootMovement += moved;
    _pendingRootRotation = (_pendingRootRotation * turned).normalized();
    _primaryInfo.lastRootPos = position;
    _primaryInfo.lastRootRot = rotation;
}

// Empties the account: the movement of several updates adds up until someone asks, and a second
// call right after gets nothing.
void ShooterModel::getRootMovement(Vector3& movement, Quaternion& rotation) {
    movement = std::exchange(_pendingRootMovement, {});
    rotation = std::exchange(_pendingRootRotation, {});
}

// ---- root control: the way of a clip, stretched so that it ends where it should

bool ShooterModel::playAnimRootControl(std::string_view animName, bool axisX, bool axisY, bool axisZ,
                                       const Vector3& animSpaceDelta) {
    if (!_animator || _isStolen) return false;
    if (!canPlay(animName)) {
        Log::Error("MISSING ROOT MOVEMENT ANIMATION " + std::string(animName) + ", VERY BAD THING");
        return false;
    }
    _modelAnimInstance->playAnim(animName, 0, false, ownSpeed(animName), false);
    _primaryInfo.reset(animName, {});
    const auto def = _modelAnimInstance->primaryAnimDef();
    if (!def) return true;

    _primaryInfo.doRootControl = true;
    // Splits the clip's travel into the part that is stretched, `inner`, and what lies before and
    // after it, `outer`. A total of 5, stretched from 1 to 4, gives 2 outside and 3 inside.
    const Vector3 outer = def->scaleStartPos + (def->totalMove - def->scaleEndPos), inner = def->totalMove - outer;
    const auto share = [&](bool isFlagged, float wanted, float outside, float inside) {
        // To end at 8, the inner 3 must cover 8 − 2 = 6, a factor of 2. An axis that isn't
        // flagged, or has no inner travel, keeps 1. A clip that doesn't scale ignores the flags.
        if (def->doesScale) return isFlagged && inside != 0 ? (wanted - outside) / inside : 1.0f;
        return outside != 0 ? wanted / outside : 1.0f;
    };
    _primaryInfo.rootMulti = {share(axisX, animSpaceDelta.x, outer.x, inner.x),
                              share(axisY, animSpaceDelta.y, outer.y, inner.y),
                              share(axisZ, animSpaceDelta.z, outer.z, inner.z)};
    _primaryInfo.scaleStartToScaleEnd = scale(inner, _primaryInfo.rootMulti);
    return true;
}

// The figure shows its way inside itself, and hands it over as a whole when the clip ends.
void ShooterModel::stretchRootMovement(bool hasWrapped) {
    Vector3 moved = _pendingRootMovement;
    const auto def = _modelAnimInstance->primaryAnimDef();
    const float time = _modelAnimInstance->primaryAnimTime();
    // The parts join without a jump. With the factor 2 between 1 and 4, 0.5 stays 0.5, 3 becomes 1
    // + 2 × 2 = 5, and 4.5 becomes 1 + 6 + 0.5 = 7.5.
    if (!def || !def->doesScale)
        moved = scale(moved, _primaryInfo.rootMulti);
    else if (time >= def->scaleEndTime)
        moved = def->scaleStartPos + _primaryInfo.scaleStartToScaleEnd + (moved - def->scaleEndPos);
    else if (time >= def->scaleStartTime)
        moved = def->scaleStartPos + scale(moved - def->scaleStartPos, _primaryInfo.rootMulti);

    const Quaternion turned = _pendingRootRotation;
    const auto place = [this](const Vector3& position, const Quaternion& rotation) {
        _worldBone->setLocalPose(position, rotation);
        if (_meshContainer) _meshContainer->setLocalPose(position, rotation);
    };
    // The bone goes back to zero while the whole way stays pending for getRootMovement. Whoever
    // moves the figure has to fetch it after this update, or the figure would jump back.
    if (hasWrapped) {
        _pendingRootMovement = moved;
        place({}, {});
        _primaryInfo.doRootControl = false;
        return;
    }
    place(moved, turned);
    // With the last pose at zero the next difference is again the full way from the beginning, and
    // getRootMovement hands out nothing while the clip runs.
    _pendingRootMovement = _primaryInfo.lastRootPos = {};
    _pendingRootRotation = _primaryInfo.lastRootRot = {};
}

} // namespace ZOL
