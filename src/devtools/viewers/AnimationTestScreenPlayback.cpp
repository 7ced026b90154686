// Clips with what happens in them, and the camera that fingers turn round the model.
#include "client/Util.h"
#include "core/NumberText.h"
#include "devtools/viewers/AnimationTestScreen.h"
#include "platform/gestures/Input.h"
#include "platform/movie/TextField.h"
#include "render/camera/GameCamera.h"
#include "render/fx/ParticleManager.h"
#include "ui/UIUtil.h"

#include <cmath>

namespace ZOL {

using namespace engine;

void AnimationTestScreen::onUpdate(float dt) {
    BaseScreen::onUpdate(dt);
    // Events look ahead from the clip's present time, so they must run before advance() moves it.
    runEvents(dt);
    if (_visAttach) _visAttach->update(nullptr);
    // While the ragdoll plays or is paused no clip is sampled, since sampling would overwrite the
    // pose that physics gave the limbs.
    if (_playingRagdoll == PlayState::STOPPED) advance(dt);
    if (_forcePointActive)
        _setForceMarkerVisible(_playingRagdoll == PlayState::STOPPED);
    else
        _setExplosionMarkerVisible(previewSettings.explosionMode && _isRagdollMode);
    // The camera is placed before this frame's drag is taken in, so a drag shows one update later.
    // A tap handled below is cast from the camera as placed here.
    placeCamera();
    if (_controlDragAmount.length() != 0 || _controlPinchAmount != 0) _updateControls();
    if (_isRagdollMode && _controlDidTap) _onUpdateRagdollControls();
    // Gestures add up between updates and are dropped here, used or not. A tap made outside the
    // ragdoll mode therefore does not act later.
    _controlDidTap = false;
    _controlTapPosition = _controlDragAmount = {};
    _controlPinchAmount = 0;
    _controlFingerAmount = 0;
}

// ---- clips

void AnimationTestScreen::_onAnimChanged(ClipState* state) {
    // The old state is disabled first, so that this screen leaves just one clip enabled for
    // sampling.
    if (_selectedAnimState) _selectedAnimState->enabled = false;
    _selectedAnimState = state;
    _animInstance.reset();
    // No clip is ever at -1, so runEvents() also handles the events at time 0.
    _eventsDoneAt = -1;
    if (!state) return;
    state->time = 0;
    state->enabled = true;
    state->speed = state->weight = 1;
    _animInstance = std::make_unique<AnimInstance>(state, _animDef ? _animDef->getAnimDef(state->name) : nullptr);
}

// Hands on the events between the present time and the one expected after this update. At 0.50 s,
// with both speeds 1 and a dt of 0.02, that is 0.50 to 0.52. A paused clip keeps its time, which
// then equals _eventsDoneAt, so its events don't fire again on each update.
void AnimationTestScreen::runEvents(float dt) {
    if (!_animInstance) return;
    const ClipState& state = *_selectedAnimState;
    const float next = state.time + state.speed * previewSettings.animationSpeed * dt;
    if (std::exchange(_eventsDoneAt, state.time) != state.time)
        _animInstance->updateEvents(state.time, std::min(next, state.length()), this, nullptr);
    // This is checked before advance() sends the time back to 0, after which the end could no
    // longer be seen.
    if (_animChained && next >= state.length()) chain();
}

// Intro, then the clips with numbers, and these again.
void AnimationTestScreen::chain() {
    // "Hit_Intro" leads to "Hit_C1". "Hit_C2" tries "Hit_C3" and then goes back to "Hit_C1". Only
    // one digit is read: "Hit_C9" can lead to "Hit_C10", but that name does not match here, so it
    // simply repeats. If neither candidate exists, the present clip repeats too.
    constexpr std::string_view kIntro = "_Intro";
    std::string base = _selectedAnimState->name;
    int number = 0;
    if (base.ends_with(kIntro)) {
        base.resize(base.size() - kIntro.size());
    } else if (base.size() > 2 && base[base.size() - 2] == 'C' &&
               std::isdigit(static_cast<unsigned char>(base.back()))) {
        number = base.back() - '0';
        // Drops the underscore, the C and the digit. The size check above guarantees these three
        // characters.
        base.resize(base.size() - 3);
    } else {
        return;
    }
    for (const int next : {number + 1, 1}) {
        const std::string clip = NumberText::fillWith("{0}_C{1}", base, next);
        if (_selectedAnimation->find(clip) && _animSelection->setCurrentOption(clip)) return;
    }
}

// The root's movement is measured even while paused, so that _ragdollDoPlay() finds it ready. Past
// its end a clip restarts at exactly 0 and the excess is dropped: with a length of 1, 0.99 plus
// 0.02 gives 0. The last sample runs in any case, which makes a time set by the slider or step()
// visible.
void AnimationTestScreen::advance(float dt) {
    if (_selectedAnimation && _selectedAnimState) {
        const float step = previewSettings.animationSpeed * dt;
        _sampleAnimationForce(step);
        if (_playingAnim) {
            _selectedAnimState->time += step;
            if (_selectedAnimState->time > _selectedAnimState->length()) _selectedAnimState->time = 0;
        }
    }
    showTime();
    if (_selectedAnimation) _selectedAnimation->sample();
}

void AnimationTestScreen::showTime() {
    const MovieClipPtr bar = UIUtil::findUIElem<movie::MovieClip>(_playControls, "seek_bar");
    const float time = _selectedAnimState ? _selectedAnimState->time : 0;
    const float length = _selectedAnimState ? _selectedAnimState->length() : 0;
    UIUtil::setUIText(bar, "current_time", NumberText::fillWith("{0:0.000}", time));
    UIUtil::setUIText(bar, "end_time", NumberText::fillWith("{0:0.000}", length));
    // A clip of no length would divide by zero. 0.75 s of 1.5 fills half the bar, and a share of
    // exactly 1 shows as 0, like the start.
    const float played = length > 0 ? time / length : 0;
    UIUtil::setProgressBar(bar, played - std::floor(played));
}

// Only effects are shown here. A stop event whose bone can't be found is applied to the whole
// model.
void AnimationTestScreen::triggerEvent(const AnimEvent& event) {
    if (event.type != AnimEventType::effect || !_currentObject) return;
    ParticleManager& particles = *ParticleManager::instance();
    if (event.has(AnimEvent::StopEffect)) {
        const SceneObject* bone = ClientCore::Util::findChildByName(_currentObject.get(), event.path);
        particles.stopEffect(event.defStr, bone ? bone : _currentObject.get());
        return;
    }
    ParticleCreateFlags flags = ParticleCreateFlags::None;
    if (event.has(AnimEvent::Detached)) flags = flags | ParticleCreateFlags::Detached;
    if (event.has(AnimEvent::PlayForever)) flags = flags | ParticleCreateFlags::PlayForever;
    particles.addEffectOnBone(event.defStr, event.path, _currentObject.get(), event.offset, event.rotOffset, flags);
}

// ---- buttons: they wait while the ragdoll moves

void AnimationTestScreen::setPlaying(bool playing) {
    // Changes the flag and the button together. The text names what the next press does, not the
    // present state.
    _playingAnim = playing;
    _playButton->setText(playing ? "Pause" : "Play");
}

void AnimationTestScreen::_onPlayPressed() {
    if (_playingRagdoll != PlayState::STOPPED) return;
    // The force point belongs to the pose it was picked on, which playing changes.
    _resetForcePoint();
    setPlaying(!_playingAnim);
}

void AnimationTestScreen::_onStopPressed() {
    if (_playingRagdoll != PlayState::STOPPED) return;
    if (_selectedAnimState) _selectedAnimState->time = 0;
    setPlaying(false);
}

void AnimationTestScreen::step(int direction) {
    constexpr float kStep = 0.02f;
    if (_playingRagdoll != PlayState::STOPPED) return;
    setPlaying(false);
    if (!_selectedAnimState) return;
    const float length = _selectedAnimState->length(), time = _selectedAnimState->time + float(direction) * kStep;
    // Wraps at both ends: a step back from 0.01 goes to the clip's end, and a step beyond the end
    // goes to 0.
    _selectedAnimState->time = time < 0 ? length : time > length ? 0 : time;
}

void AnimationTestScreen::_onSliderMoved(float share) {
    if (_playingRagdoll != PlayState::STOPPED) return;
    if (_selectedAnimState) _selectedAnimState->time = clamp01(share) * _selectedAnimState->length();
    setPlaying(false);
}

void AnimationTestScreen::_onResetPositionPressed() {
    if (_playingRagdoll != PlayState::STOPPED) return;
    // Clearing the flag lets measure() centre the next model again. Angle and distance stay as
    // they are.
    _hasPanned = false;
    _panOffset = _currentModelCenter;
}

// ---- fingers and camera

void AnimationTestScreen::_onDrag(gestures::DragGesture& drag) {
    // Several drag events may come before one update. Their moves are summed, while the finger
    // count is that of the latest.
    _controlDragAmount += drag.deltaMove;
    _controlFingerAmount = int(drag.fingers.size());
}

void AnimationTestScreen::_onPinch(gestures::PinchGesture& pinch) { _controlPinchAmount += pinch.delta; }

void AnimationTestScreen::_onTap(gestures::TapGesture& tap) {
    if (tap.state != gestures::Gesture::State::Ended) return;
    _controlDidTap = true;
    _controlTapPosition = tap.position();
}

// Rotation is set first because the position is worked out from the new forward direction. The
// camera stands _orbitDistance behind _panOffset and so looks straight at it.
void AnimationTestScreen::placeCamera() const {
    GameCamera& camera = *GameCamera::instance();
    camera.setRotation(_orbitY, _orbitX, 0);
    camera.setPosition(_panOffset - camera.object()->forward() * _orbitDistance);
}

void AnimationTestScreen::_updateControls() {
    const Vector2& drag = _controlDragAmount;
    const float moved = drag.length(), pinched = std::abs(_controlPinchAmount);
    // Two fingers both drag and pinch, so the larger amount decides. A single finger always counts
    // as a drag.
    if (_controlFingerAmount == 1 || moved >= pinched) {
        if (gestures::Input::isHeld(gestures::Key('p')) || _controlFingerAmount == 2) {
            // The camera moves against the drag, so the model seems to follow the fingers.
            // Sideways it moves along its own right, but up and down along the world's y.
            _panOffset -= GameCamera::instance()->object()->right() * (drag.x * _panSpeed);
            _panOffset.y -= drag.y * _panSpeed;
            _hasPanned = true;
        } else {
            constexpr float kDegrees = 0.2f; // for a pixel
            _orbitX += drag.x * kDegrees;
            // A drag of 100 pixels turns by 20 degrees. The limit keeps the camera from tipping
            // over the top and showing the model upside down.
            _orbitY = clamp(_orbitY + drag.y * kDegrees, -90.0f, 90.0f);
        }
    }
    if (moved < pinched) {
        // Zooming is quicker from afar: the factor is 4 at a distance of 25, 1.2 at 15 and 0.8 at
        // 5. The distance never falls below 1, which keeps the camera from passing through the
        // point it looks at.
        const float factor = _orbitDistance > 20 ? 4 : _orbitDistance < 10 ? 0.8f : 1.2f;
        _orbitDistance = std::max(1.0f, _orbitDistance - _controlPinchAmount * factor * _orbitDistanceDelta);
    }
}

} // namespace ZOL
