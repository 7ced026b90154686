/*
 * Gives a figure its animations, the prop in its hand and its current target. Each queue method
 * fills a QueueTarget and passes it to start(), which replaces the old target without calling its
 * callback and picks the clip and speed. On arrival _onTargetReached() takes the target out, asks
 * the callback and usually falls back to idle. Clips for targets, idling and interruptions go
 * through _playAnim(), which holds them back while an interrupting animation runs. The models have
 * to be initialised before clips can play.
 */
#include "city/scene/DynamicUnit.h"

#include "city/scene/CitySequence.h"
#include "city/state/CityDefs.h"
#include "client/Util.h"
#include "core/Chance.h"
#include "core/Log.h"
#include "render/camera/GameCamera.h"
#include "render/model/AnimDefs.h"
#include "render/model/GPUSkinRenderer.h"
#include "render/scene/TransformLink.h"

namespace ZOL {

using namespace QuenCore;

// ---- model

void DynamicUnit::initUnitModels() {
    // A copy is needed: setProp() takes a reference, and destroyProp() clears _propName before
    // that reference is used again.
    const std::string prop = _propName;
    CityUnit::initUnitModels();
    setProp(prop);
}

void DynamicUnit::postInitUnitModels() {
    CityUnit::postInitUnitModels();
    _findGPUSkinRenderer();
    _animation = unitModels ? unitModels->getBelow<engine::ClipAnimator>(engine::Inactive::Include) : nullptr;
    // Made even without a model, so that later calls find an instance; _animation is null then.
    _animInstance =
        std::make_shared<ModelAnimInstance>(_animation, std::make_shared<ModelAnimDef>(unitObj->name), this);
    if (!unitModels) {
        Log::Error("Missing model for " + unitDef->ToString());
    } else if (auto* renderer = unitModels->getBelow<GPUSkinRenderer>(engine::Inactive::Include)) {
        // With this renderer the pose is sampled when it renders, for the object that it sits on.
        _animInstance->sampleMode = ModelAnimInstance::SamplingMode::SampleFromRender;
        _animInstance->transform = renderer->object();
        renderer->animInstance = _animInstance;
    }
    _moveSpeed = 1;
    const CityUnitAnimDef* idle = cityDefs().getUnitAnimDef(unitDef->animUnitGroup, kAnim_Idle);
    if (!idle) Log::Error("Missing city unit anim def for: " + unitDef->animUnitGroup + " > Idle");
    _defaultIdleAnimation = idle ? idle->animName : "";
    _animInstance->playAnim(idle ? _defaultIdleAnimation : "Idle_01");
    // A step of no time and one sample put the figure into its idle pose now, not at its next
    // update.
    _animInstance->update(0);
    _animInstance->sampleAnimation(false);
}

void DynamicUnit::destroyUnitModels() {
    // The prop hangs on transform, not on unitModels, so it wouldn't go with the model. It goes
    // first because its link points into the model.
    destroyProp();
    CityUnit::destroyUnitModels();
}

void DynamicUnit::destroy(bool instant) {
    if (_sequence) {
        Log::Warn("Force destroying sequence " + _sequence->ToString() + " due to unit " + ToString() + " destroy");
        // Stopped before the base class destroys the unit, while the scene can still reach a whole
        // figure.
        _sequence->owner->stopSequence(_sequence, true);
    }
    CityUnit::destroy(instant);
}

void DynamicUnit::setSequence(CitySequenceInstance* newsequence) {
    // Null detaches the unit without a message. A second sequence is reported but still takes the
    // place of the first.
    if (newsequence && _sequence)
        Log::Error("Replacing sequence " + _sequence->def->name + " with new sequence " + newsequence->def->name);
    _sequence = newsequence;
}

// ---- animations

bool DynamicUnit::_playAnim(const std::string& animationName, float speed) {
    if (!_animInstance) return false;
    // The queues are emptied even if the clip turns out to be unknown or is held back below.
    _animInstance->queuedAnim.clear();
    _animInstance->queuedAnimList.clear();
    if (!_animation || !_animation->find(animationName)) return false;
    // During an interruption the clip is only noted as the one to go on with. False means that it
    // hasn't started.
    if (_isInterrupted) {
        _interruptedAnim = animationName;
        return false;
    }
    playAnim(animationName, speed);
    onAnimationPlayed(animationName);
    return true;
}

// The direct way: it neither checks that the clip exists nor waits for an interruption to end.
void DynamicUnit::playAnim(const std::string& animationName, float speed) {
    _currentAnim = animationName;
    if (_animInstance) _animInstance->playAnim(animationName, 0, false, speed, false);
}

void DynamicUnit::playInterruptAnim(const std::string& animationName, float speed) {
    // Saved first, because _playAnim() overwrites _currentAnim. If Walk was playing,
    // _interruptedAnim ends up as Walk; a Run asked for meanwhile replaces it.
    const std::string before = _currentAnim;
    if (_isInterrupted || !_playAnim(animationName, speed)) {
        Log::Warn("Did not play interrupt anim " + animationName);
        return;
    }
    // Set only after the clip has started, or _playAnim() would hold back the interrupting clip
    // itself. A second interruption is refused while this one lasts.
    _isInterrupted = true;
    _interruptedAnim = before;
}

float DynamicUnit::getRandomAnimationSpeed() {
    // The setting is the full width of the range: 0.2 gives speeds from 0.9 to 1.1, so that
    // figures don't move in step.
    const float variation = cityDefs().villagerAnimationSpeedVariation / 2;
    return Chance::shared().real(1 - variation, 1 + variation);
}

void DynamicUnit::playIdle() {
    _occupied = false;
    if (_animation) _playAnim(_defaultIdleAnimation, getRandomAnimationSpeed());
}

void DynamicUnit::playOccupied(const std::string& animationName) {
    playOccupied(animationName, getRandomAnimationSpeed());
}

void DynamicUnit::playOccupied(const std::string& animationName, float animSpeed) {
    if (animationName.empty() || !_animation) return;
    _playAnim(animationName, animSpeed);
    // Both flags are needed: isOccupied() reads the target's while there is one, and _occupied
    // outlasts the target and keeps the unit from idling on arrival.
    _occupied = true;
    if (_target) _target->occupied = true;
}

void DynamicUnit::setWalkSpeed(std::string_view moveType, float multiplier) {
    const CityUnitAnimDef* def = cityDefs().getUnitAnimDef(unitDef->animUnitGroup, moveType);
    // Slide has no entry, so the clip and the speed from before stay in force.
    if (!def) return;
    _playAnim(def->animName, def->animSpeed * multiplier);
    // The multiplier scales clip and movement alike, to keep the steps matched to the ground: a
    // unitSpeed of 0.8 at 1.5 gives 1.2 tiles a second. During an interruption the speed changes
    // at once, the clip later.
    _moveSpeed = def->unitSpeed * multiplier;
}

// ---- something in its hand

void DynamicUnit::setProp(const std::string& propName) {
    // The same name goes on if its object is lacking, which is how initUnitModels() gets the prop
    // back.
    if (propName == _propName && (_propObject || propName.empty())) return;
    destroyProp();
    // Kept even when there is no model yet; initUnitModels() makes the prop from it later.
    _propName = propName;
    if (propName.empty() || !unitModels) return;
    const PropComponentDef* def = cityDefs().propDefs.find(propName);
    if (!def) {
        Log::Error("Unknown prop " + propName);
        return;
    }
    const std::string name = CityDefs::kPropPrefix + def->meshName;
    const ResourcePtr resource = ResourceManager::instance()->getResource(name);
    const auto source = resource ? resource->peek<engine::Template>() : nullptr;
    if (!source) {
        Log::Warn("Failed to create prop resource: " + name);
        return;
    }
    _propObject = ResourceManager::instance()->instantiateGameObject(source->root());
    _propObject->setParent(transform, engine::Keep::LocalPose); // which moves, while the figure's bones stay
    auto* link = _propObject->add<TransformLink>();
    link->target =
        def->boneName.empty() ? unitModels.get() : ClientCore::Util::findChildByNameOrSelf(unitModels, def->boneName);
    link->offsetPos = VexoUtil::ToVector3(def->offset);
    link->offsetRot = VexoUtil::ToVector3(def->rotation);
}

void DynamicUnit::destroyProp() {
    if (_propObject) ResourceManager::instance()->destroyGameObject(*_propObject);
    _propObject = nullptr;
    _propName.clear();
}

// ---- targets

DynamicUnit::QueueTarget DynamicUnit::walkTo(const Vector3& endPoint, std::string moveType,
                                             QueueTargetCallback callback, PathType pathType) const {
    QueueTarget target;
    target.endPos = endPoint;
    // Searched once, from where the unit is now. The target takes effect only in start().
    target.path = findPath(endPoint, pathType);
    target.moveType = std::move(moveType);
    target.occupied = pathType == PathType::Gate;
    target.onTargetReached = std::move(callback);
    return target;
}

void DynamicUnit::start(QueueTarget target) {
    _target = std::move(target);
    if (_target->moveType == kAnim_Rotate) return; // as it is
    if (_target->endPos || _target->rotation) {
        if (!_animation) return;
        // Walking ends what playOccupied() began; from here the target's own flag says whether the
        // unit is busy.
        _occupied = false;
        setWalkSpeed(_target->moveType.empty() ? kAnim_Walk : _target->moveType, 1);
    } else if (!_target->animation.empty()) {
        _playAnim(_target->animation, 1);
    }
}

void DynamicUnit::queueSeek(const Vector3& endPoint, std::string moveType, QueueTargetCallback callback,
                            PathType pathType, float radSquare) {
    QueueTarget target = walkTo(endPoint, std::move(moveType), std::move(callback), pathType);
    // The default of 0.0225 is 0.15 tiles squared and acts as a lower bound: 0.01 is raised to it,
    // 0.25 is taken.
    target.radiusSqr = std::max(target.radiusSqr, radSquare);
    start(std::move(target));
}

void DynamicUnit::queueSeek(const Vector3& endPoint, const Quaternion& endRot, std::string moveType,
                            QueueTargetCallback callback, PathType pathType) {
    QueueTarget target = walkTo(endPoint, std::move(moveType), std::move(callback), pathType);
    target.rotation = endRot;
    start(std::move(target));
}

void DynamicUnit::queueSeek(const Vector3& endPoint, BuildingPoint* point, std::string moveType,
                            QueueTargetCallback callback, PathType pathType) {
    QueueTarget target = walkTo(endPoint, std::move(moveType), std::move(callback), pathType);
    if (point) target.rotation = point->object()->localRotation();
    start(std::move(target));
}

void DynamicUnit::queueSeek(CityUnit* unit, std::string moveType, QueueTargetCallback callback, PathType pathType) {
    // Goes to where the other unit stands at this moment; the end point doesn't follow it. The
    // unit must not be null.
    QueueTarget target = walkTo(unit->localPosition, std::move(moveType), std::move(callback), pathType);
    // The squares are added: a collision radius of 0.5 gives 0.0225 + 0.25 = 0.2725, about 0.52
    // tiles from the centre.
    target.radiusSqr += unit->getCollisionRadius() * unit->getCollisionRadius();
    start(std::move(target));
}

void DynamicUnit::queueSeek(CitySequenceTarget& place, std::string moveType, BuildingPoint& point,
                            QueueTargetCallback callback, PathType pathType) {
    // The point's position is relative to its place, so the two are added.
    QueueTarget target = walkTo(place.getLocalPosition() + point.object()->localPosition(), std::move(moveType),
                                std::move(callback), pathType);
    target.rotation = point.object()->localRotation();
    target.radiusSqr = std::max(target.radiusSqr, point.radius * point.radius);
    start(std::move(target));
}

void DynamicUnit::queueAnimation(std::string animation, float duration, QueueTargetCallback callback) {
    QueueTarget target;
    target.animation = std::move(animation);
    target.animationDuration = duration;
    target.occupied = true;
    target.onTargetReached = std::move(callback);
    start(std::move(target));
}

// Drops the target without calling its callback. With idle false the current clip plays on.
void DynamicUnit::cancelActions(bool idle) {
    if (idle) playIdle();
    _occupied = false;
    _target.reset();
}

void DynamicUnit::_onTargetReached() {
    const CityUnitRef alive = this; // the callback may end it
    // Taken out before the callback runs, so that a target queued in there isn't lost afterwards.
    // There must be a target when this is called.
    const QueueTarget target = *std::exchange(_target, std::nullopt);
    // A callback that gives the unit something new to do has to return false, or idle is played
    // over the new clip.
    if (target.onTargetReached && !target.onTargetReached()) return;
    // _occupied is set if the callback called playOccupied(). After a turn or a slide the clip
    // goes on, as neither started one of its own.
    if (!alive || _occupied || target.moveType == kAnim_Rotate || target.moveType == kAnim_Slide) return;
    playIdle();
}

} // namespace ZOL
