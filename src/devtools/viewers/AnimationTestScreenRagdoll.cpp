// The model as a ragdoll: it falls, is pushed where it was touched, or thrown by an explosion.
#include "core/EnumTable.h"
#include "devtools/viewers/AnimationForceSettingsScreen.h"
#include "devtools/viewers/AnimationTestScreen.h"
#include "devtools/viewers/AnimationTestSettingsScreen.h"
#include "platform/engine/Clock.h"
#include "platform/engine/Primitives.h"
#include "platform/engine/drawing/MeshRenderer.h"
#include "platform/engine/physics/Collider.h"
#include "render/camera/GameCamera.h"
#include "shooter/defs/ShooterDefs.h"
#include "ui/UIUtil.h"

namespace ZOL {

using namespace engine;

// ---- settings

// The hunt counts in multiples of a bullet's force, this screen in shares of its own.
void AnimationTestScreen::takePhysics() {
    // Works on this screen's own settings. Scales of 3 and 1 add up to 4 and become 0.75 and 0.25,
    // while a sum of 1 or less is kept. The sum is taken before either is divided, so both use the
    // same one.
    physicsSettings = ShooterDefs::instance()->physics;
    float &hit = physicsSettings.ragdollPositionalForceScale, &root = physicsSettings.ragdollRootBodyForceScale;
    const float sum = hit + root;
    if (sum > 1) hit /= sum, root /= sum;
}

// Clock and Physics settings are global to the engine, so they reach beyond this screen. Bodies
// carry their own sleep threshold and interpolation, hence the extra call at the end.
void AnimationTestScreen::refreshSettings() {
    Clock::setTimeScale(previewSettings.timeScale);
    Clock::setFixedStep(physicsSettings.deltaTime);
    Clock::setLargestFrameTime(physicsSettings.maxDeltaTime);
    Physics::setGravity({0, -9.81f, 0});
    Physics::setSleepThreshold(physicsSettings.sleepThreshold);
    Physics::setSolverIterations(physicsSettings.solverIterationCount);
    // The last argument says whether to ignore contacts, so the setting is inverted. All of the
    // model is on this one layer, which makes it a switch for limbs hitting each other.
    Physics::ignoreContacts(ragdollLayer, ragdollLayer, !previewSettings.ragdollCollisionsActive);
    refreshModelSettings();
}

void AnimationTestScreen::refreshSettings(const ForceSettings& force) {
    previewSettings.ragdollForce = force.ragdollForce;
    previewSettings.positionForce = force.positionForce;
    physicsSettings.ragdollPositionalForceScale = force.ragdollScale;
    // The root gets what the touched body does not, so the two shares add up to 1: 0.7 leaves 0.3.
    physicsSettings.ragdollRootBodyForceScale = 1 - force.ragdollScale;
    refreshSettings();
}

void AnimationTestScreen::refreshSettings(const ShooterPhysicsDefs& physics, const AnimationPreviewSettings& preview) {
    physicsSettings = physics;
    previewSettings = preview;
    refreshSettings();
}

// Bodies on inactive objects count too, so none misses a setting. Without a model the list is
// empty and callers can loop over it unchecked.
std::vector<RigidBody*> AnimationTestScreen::bodies() const {
    return _currentObject ? _currentObject->getAllBelow<RigidBody>(Inactive::Include) : std::vector<RigidBody*>();
}

void AnimationTestScreen::refreshModelSettings() {
    using Interpolation = RigidBody::Interpolation;
    // The setting is stored as a name. One that the enum doesn't know turns interpolation off.
    const auto named = enumOf(Interpolation()).find(physicsSettings.ragdollInterpolation.view());
    const Interpolation interpolation = named ? Interpolation(*named) : Interpolation::None;
    for (RigidBody* body : bodies()) {
        body->interpolation = interpolation;
        body->sleepThreshold = physicsSettings.sleepThreshold;
    }
}

void AnimationTestScreen::_onForceSettingsPressed() { addChild(AnimationForceSettingsScreen::factory(*this)); }
void AnimationTestScreen::_onRagdollSettingsPressed() { addChild(AnimationTestSettingsScreen::factory(*this)); }

// ---- markers

void AnimationTestScreen::makeMarkers() {
    const auto make = [](Primitive kind, SceneObject* parent, const Color& color) {
        SceneObject* made = makePrimitive(kind);
        // Markers must not be solid: they would stop the rays of later taps and get in the way of
        // falling limbs.
        made->get<Collider>()->setEnabled(false);
        made->get<MeshRenderer>()->material()->setMainColor(color);
        made->setParent(parent, Keep::LocalPose);
        return made;
    };
    constexpr Color kPush{0.88f, 0.34f, 0.2f}, kExplosion{0.96f, 0.61f, 0.2f, 0.5f};
    _forceMarker = make(Primitive::Sphere, _rootObject.get(), kPush);
    _forceMarker->setLocalScale(Vector3::one * 0.15f);
    // The bar is a child of the sphere, so it is scaled with it and turns with it. After lookAt()
    // in setForcePoint() it shows where the push comes from.
    SceneObject* bar = make(Primitive::Cube, _forceMarker.get(), kPush);
    bar->move({0, 0, 0.1f});
    bar->setLocalScale({0.2f, 0.2f, 0.9f});
    _forceMarker->setActive(false);
    _explosionMarker = make(Primitive::Cylinder, _rootObject.get(), kExplosion);
    _explosionMarker->get<MeshRenderer>()->material()->setShader(Shader::find("Debug/TransparentCube"));
    _explosionMarker->setLocalScale(Vector3::one * 0.5f);
    _explosionMarker->move(Vector3::forward);
}

// Passes the wish on to the marker that suits the present mode and hides the other. The bar is a
// separate renderer, so it is switched along with the sphere.
void AnimationTestScreen::_setForceMarkerVisible(bool value) {
    for (auto* renderer : _forceMarker->getAllBelow<MeshRenderer>(Inactive::Include))
        renderer->setEnabled(value && !previewSettings.explosionMode);
    _setExplosionMarkerVisible(value && previewSettings.explosionMode);
}

void AnimationTestScreen::_setExplosionMarkerVisible(bool value) {
    _explosionMarker->get<MeshRenderer>()->setEnabled(value);
}

// ---- modes

void AnimationTestScreen::_changeAninMode() {
    if (!_currentObject) return;
    // Everything below depends on the mode just entered. Going to the ragdoll freezes the present
    // pose until play is pressed. Going back restarts the chosen clip from 0, or builds the model
    // anew if no clip is chosen.
    _isRagdollMode = !_isRagdollMode;
    _resetForcePoint();
    _modeButton->setText(_isRagdollMode ? "Animate" : "Ragdoll");
    _playingRagdoll = PlayState::STOPPED;
    // With the hit areas off, a tap's ray can reach the limbs behind them. That matters because
    // only a hit on something with a body can become a force point.
    setHitAreasEnabled(!_isRagdollMode);
    if (_isRagdollMode) {
        _setCurrentRigidbodyEnabled(false, false);
        _setupRagdollControls();
        return;
    }
    if (_selectedAnimState) {
        _selectedAnimState->time = 0;
        setPlaying(false);
        _setCurrentRigidbodyEnabled(false, true);
    } else {
        _ragdollHardReset();
        // The rebuilt bodies come fresh from the template and have to be held still again.
        _setCurrentRigidbodyEnabled(false, false);
    }
    _setupAnimationControls();
}

void AnimationTestScreen::_setupRagdollControls() {
    for (const MovieClipPtr& strip : {_playControls, _header})
        if (strip) strip->gotoAndStop("ragdoll");
    showRagdollLabel();
}

void AnimationTestScreen::showRagdollLabel() {
    _ragdollPlayButton->setText(_playingRagdoll == PlayState::STOPPED ? "Play Ragdoll" : "Pause Ragdoll");
}

// A kinematic body is not moved by physics. Bodies are switched before the pose is put back, so on
// a reset they are already held when their objects move.
void AnimationTestScreen::_setCurrentRigidbodyEnabled(bool value, bool resetPosition) {
    if (!_currentObject) return;
    for (RigidBody* body : bodies()) body->setKinematic(!value);
    if (!resetPosition) return;
    _currentObject->setPosition(_objectStartPoint);
    for (const Joint& joint : _builtPose)
        if (joint.object) joint.object->setLocalPose(joint.position, joint.rotation);
}

// Where shots hit a living model. A limp one is what its limbs are.
void AnimationTestScreen::setHitAreasEnabled(bool enabled) {
    // A model without bodies has nothing else to be hit on and keeps its colliders as they are.
    // Otherwise only colliders without a body on the same object are switched.
    if (bodies().empty()) return;
    for (Collider* collider : _currentObject->getAllBelow<Collider>())
        if (!collider->object()->get<RigidBody>()) collider->setEnabled(enabled);
    showCollisionMarkers();
}

// ---- where it is pushed

void AnimationTestScreen::_onUpdateRagdollControls() {
    if (!_currentObject) return;
    const Ray ray = GameCamera::instance()->vexoCam->screenRay(_controlTapPosition);
    const auto hit = Physics::castRay(ray);
    // A running or paused ragdoll can't be aimed at, as its limbs no longer stand where the next
    // start will find them.
    if (!hit || _playingRagdoll != PlayState::STOPPED) return;
    if (!previewSettings.explosionMode && _objectIsChildOfCurrentModel(*hit->object())) {
        // The push needs a body to act on, so a tap on any other part of the model leaves the
        // earlier point in place.
        if (!hit->body()) return;
        setForcePoint(ray, *hit);
        setPlaying(false);
    } else if (previewSettings.explosionMode && _objectIsChildOfCurrentScene(*hit->object())) {
        _explosionMarker->setPosition(hit->point);
    }
}

// Keeps the whole ray and not just the point, because _ragdollHardReset() casts it again at a
// rebuilt model and push() applies its impulse from the origin.
void AnimationTestScreen::setForcePoint(const Ray& ray, const RayHit& hit) {
    _forcePointActive = true;
    _forcePoint = hit.point;
    _forcePointOrigin = ray.origin;
    _forceDirection = ray.direction;
    _forceBody = hit.body();
    _forceMarker->setActive(true);
    _forceMarker->setPosition(hit.point);
    _forceMarker->lookAt(ray.origin);
}

void AnimationTestScreen::_resetForcePoint() {
    _forcePoint = _forcePointOrigin = _forceDirection = {};
    _forcePointActive = false;
    _forceBody = nullptr;
    _forceMarker->setActive(false);
}

void AnimationTestScreen::_onExplosionModePressed() {
    previewSettings.explosionMode = !previewSettings.explosionMode;
    // A point picked for a push has no meaning for an explosion, so it does not survive the change
    // of mode.
    _resetForcePoint();
    onPress(_header, "explosion_mode_button", previewSettings.explosionMode ? "ON" : "OFF",
            &AnimationTestScreen::_onExplosionModePressed);
}

bool AnimationTestScreen::_objectIsChildOfCurrentModel(const SceneObject& object) const {
    return _currentObject && object.isWithin(_currentObject.get());
}
bool AnimationTestScreen::_objectIsChildOfCurrentScene(const SceneObject& object) const {
    return _animScene && object.isWithin(_animScene.get());
}

// ---- falling

// How far the clip moves the root in one step of its own.
void AnimationTestScreen::_sampleAnimationForce(float step) {
    // Samples the clip twice, one step back and then at its own time, which also leaves the right
    // pose behind. At 0.50 with a step of 0.02 it compares the root at 0.48 and 0.50. At time 0
    // both samples are the same and the movement is zero. The caller has to make sure that an
    // animator and a state are set.
    if (!_ragdollRootObject) return;
    const float time = _selectedAnimState->time;
    _selectedAnimState->time = std::max(0.0f, time - step);
    _selectedAnimation->sample();
    const Vector3 before = _ragdollRootObject->position();
    _selectedAnimState->time = time;
    _selectedAnimation->sample();
    _animationPositionDelta = _ragdollRootObject->position() - before;
}

void AnimationTestScreen::_ragdollDoPlay() {
    const PlayState before = _playingRagdoll;
    // Stopped and paused both lead to playing, and playing leads to paused.
    _playingRagdoll = before == PlayState::PLAYING ? PlayState::PAUSED : PlayState::PLAYING;
    showRagdollLabel();
    const bool moves = _playingRagdoll == PlayState::PLAYING;
    if (moves && _playingAnim) setPlaying(false);
    // Bodies have to be released before the forces below, since a kinematic body doesn't respond
    // to them.
    _setCurrentRigidbodyEnabled(moves, false);
    if (previewSettings.conserveAnimationForce && _animationPositionDelta != Vector3()) {
        for (RigidBody* body : bodies())
            body->addForce(_animationPositionDelta * AnimationPreviewSettings::kAnimationForceMulti);
    }
    // The push or explosion belongs to the start of a fall. Going on after a pause must not repeat
    // it.
    if (before != PlayState::STOPPED) return;
    if (_forcePointActive && !previewSettings.explosionMode)
        push();
    else if (!_forcePointActive && previewSettings.explosionMode)
        explode();
}

void AnimationTestScreen::push() {
    if (!_forceBody) return _resetForcePoint();
    const Vector3 force = _forceDirection * previewSettings.ragdollForce;
    // Without a position the impulse moves the body but gives it no turn.
    if (!previewSettings.positionForce) return _forceBody->addImpulse(force);
    // Anywhere on the ray's line it turns the body as much as where that was hit.
    _forceBody->addImpulse(force * physicsSettings.ragdollPositionalForceScale, _forcePointOrigin);
    // With a force of 100 and shares of 0.75 and 0.25, the touched body gets 75 and the root a
    // quarter of the horizontal part. Leaving out y keeps the root from being lifted or pressed
    // down. If several names match, the last body is used, and if none does, that share is not
    // applied.
    RigidBody* root = nullptr;
    for (RigidBody* body : bodies())
        if (body->object()->name.find("ROOT") != std::string::npos) root = body;
    if (root)
        root->addImpulse(Vector3(force.x, 0, force.z) * physicsSettings.ragdollRootBodyForceScale, root->position());
}

void AnimationTestScreen::explode() {
    constexpr float kStrength = 60, kRadius = 9, kLift = 2;
    // Each body gets the same call, with the marker as the centre of the blast.
    for (RigidBody* body : bodies()) body->addExplosion(kStrength, _explosionMarker->position(), kRadius, kLift);
}

void AnimationTestScreen::_onRagdollStopPressed() {
    _playingRagdoll = PlayState::STOPPED;
    showRagdollLabel();
    if (_selectedAnimation && _selectedAnimState) {
        // The built pose is put back before the clip is sampled. Bones that the clip doesn't move
        // would otherwise stay as they fell. The clip's time is unchanged, so the model returns to
        // the pose it fell from.
        _setCurrentRigidbodyEnabled(false, true);
        _selectedAnimation->sample();
    } else {
        _ragdollHardReset();
        _setCurrentRigidbodyEnabled(false, false);
    }
}

void AnimationTestScreen::_onRagdollResetPressed() {
    _resetForcePoint();
    // The time is set before the stop handler, which samples the clip and so shows its first pose.
    if (_selectedAnimState) _selectedAnimState->time = 0;
    _onRagdollStopPressed();
    _resetForcePoint(); // a new model is aimed at again
}

void AnimationTestScreen::_ragdollHardReset() {
    if (_models.empty() || !_currentObject) return;
    _visAttach.reset(); // its mesh goes
    _rebuildModel(_models[std::size_t(_modelSelection->getCurrentIdx())]);
    // The old animator went with the old object, so the clips are taken from the new one.
    takeAnimation();
    if (!_forcePointActive) return;
    // _forceBody belonged to the destroyed model. Casting the remembered ray again finds the
    // matching body on the new one, and if it hits no body there, the point is given up.
    const Ray ray{_forcePointOrigin, _forceDirection};
    const auto hit = Physics::castRay(ray);
    if (hit && hit->body() && _objectIsChildOfCurrentModel(*hit->object()))
        setForcePoint(ray, *hit);
    else
        _resetForcePoint();
}

} // namespace ZOL
