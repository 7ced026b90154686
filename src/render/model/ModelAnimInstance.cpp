/*
 * Plays the clips of a ClipAnimator on its own clock. It keeps time, speed and weights for each
 * clip in _anims and copies time and weight to the animator's states, which are switched on just
 * for sampling. One clip is primary, known by its index in _anims; others may fade out, overlay it
 * or blend in beside it. The starting methods mostly set targets and times, and updateTime then
 * carries them out: queue, fade, advance, events. The pose is sampled last, so it shows the
 * weights and times of the same step.
 */
#include "render/model/ModelAnimInstance.h"

#include "core/Log.h"
#include "core/NumberText.h"
#include "render/Missing.h"

#include <algorithm>

namespace ZOL {

using engine::ClipState;

namespace {

constexpr float kFadeAhead = 0.3f; // s: a queued clip that fades in begins so long before the end
// The most that an instant switch may set the new clip's start back.
constexpr float kOneFrame = 1 / 30.0f;

// The first definition that knows the clip wins, so the order of defs is a ranking. Empty entries
// are skipped, and a clip in none of them plays without a definition.
std::shared_ptr<const AnimDef> findDef(const std::vector<ModelAnimDefPtr>& defs, const std::string& clip) {
    for (const ModelAnimDefPtr& def : defs) {
        if (!def) continue;
        if (auto found = def->getAnimDef(clip)) return found;
    }
    return nullptr;
}

} // namespace

ModelAnimInstance::ModelAnimInstance(engine::ClipAnimator* anim, const std::vector<ModelAnimDefPtr>& defs,
                                     IAnimEventHandler* handler)
    : transform(anim ? anim->object() : nullptr), _animator(anim), _eventHandler(handler),
      _fxGroupStopEvents(defs.empty() ? nullptr : defs.front()) {
    // Without an animator _anims stays empty, and the lookups answer as for a missing clip.
    if (!anim) return;
    for (const auto& state : anim->states()) _anims.emplace_back(state.get(), findDef(defs, state->name));
    // Only after the loop above, because the check looks the names up in _anims.
    for (const ModelAnimDefPtr& def : defs)
        if (def) warnOfMissingClips(*def);
}

void ModelAnimInstance::warnOfMissingClips(const ModelAnimDef& def) const {
    for (const auto& [clip, anim] : def.anims)
        if (!find(clip))
            Log::WarnFormat("Anim def {0} has entry for animation {1} that doesn't exist", def.defName, clip);
}

// ---- finding clips

int ModelAnimInstance::getAnimIndex(std::string_view animName) const {
    const AnimInstance* found = find(animName);
    // Works because _anims is one contiguous vector. The primary clip is kept as such an index, so
    // adding, removing or reordering entries would make it point at another clip.
    return found ? int(found - _anims.data()) : -1;
}

// Of two clips with one name the later one counts.
const AnimInstance* ModelAnimInstance::find(std::string_view animName) const {
    if (!_animator) return nullptr;
    const auto found = std::find_if(_anims.rbegin(), _anims.rend(),
                                    [&](const AnimInstance& anim) { return anim.animState->name == animName; });
    return found != _anims.rend() ? &*found : nullptr;
}

AnimInstance* ModelAnimInstance::findToPlay(std::string_view animName) {
    AnimInstance* found = find(animName);
    // Only the starting methods report a missing clip; getters and setters use find and stay
    // silent. Without an animator nothing is reported, as there is no object to name.
    if (!found && _animator) tellMissing("clip", animName, _animator->object()->name);
    return found;
}

const AnimInstance* ModelAnimInstance::primary() const {
    // Null also when the animator is gone while the index is still set, so callers test this
    // rather than the index.
    return _animator && _primaryAnimIndex >= 0 ? &_anims[size_t(_primaryAnimIndex)] : nullptr;
}

std::shared_ptr<const AnimDef> ModelAnimInstance::getAnimDef(std::string_view animName) const {
    const AnimInstance* anim = find(animName);
    return anim ? anim->animDef : nullptr;
}

void ModelAnimInstance::setAnimSpeed(std::string_view animName, float speed) {
    if (AnimInstance* anim = find(animName)) anim->speed = speed;
}

float ModelAnimInstance::getAnimSpeed(std::string_view animName) const {
    const AnimInstance* anim = find(animName);
    return anim ? anim->speed : -1;
}

float ModelAnimInstance::getAnimLength(std::string_view animName) const {
    const AnimInstance* anim = find(animName);
    return anim ? anim->length() : 0;
}

float ModelAnimInstance::getAnimTime(std::string_view animName) const {
    const AnimInstance* anim = find(animName);
    // Reads the state, not the instance: a start time set by playAnim shows here only once
    // updateTime has copied it.
    return anim ? anim->animState->time : -1;
}

void ModelAnimInstance::setPrimaryAnimSpeed(float speed) {
    if (AnimInstance* main = primary()) main->speed = speed;
}

void ModelAnimInstance::setPrimaryAnimTime(float time) {
    if (AnimInstance* main = primary()) main->time = time;
}

bool ModelAnimInstance::isOnlyPrimaryPlaying() const {
    const AnimInstance* main = primary();
    // With no primary clip every weight must be 0, so this is also true when nothing plays. A
    // primary that has no weight yet doesn't count against it.
    return std::ranges::all_of(_anims,
                               [main](const AnimInstance& anim) { return &anim == main || anim.currentWeight == 0; });
}

// ---- starting and stopping

bool ModelAnimInstance::playAnim(std::string_view animName, float time, bool forceSetTime, float speed,
                                 bool instantblend) {
    // Must run before the primary index changes, because the stop events are looked up by the clip
    // that is still primary. They fire even if animName turns out to be missing.
    _triggerGroupStopEvents();
    AnimInstance* next = findToPlay(animName);
    if (!next) return false;

    float start = time;
    if (AnimInstance* last = primary()) {
        // last and next are the same clip when the primary is played again. The zeros are
        // therefore written first and the ones after, or the clip would fade itself out.
        last->targetWeight = 0;
        if (instantblend) {
            // It may have run beyond its end by now, or end within this frame: the next one takes that over.
            start += std::clamp(last->time - last->length(), -kOneFrame, 0.0f);
            last->currentWeight = 0;
            next->currentWeight = 1;
        }
    } else {
        // There is no primary to fade from, so the clip has full weight at once.
        next->currentWeight = 1;
    }
    _primaryAnimIndex = int(next - _anims.data());
    next->targetWeight = 1;
    next->speed = speed;
    // A looping clip that has weight at this point runs on from its present time unless forced,
    // which avoids a jump when it is called back during its fade. A Once clip always starts anew.
    if (forceSetTime || next->currentWeight == 0 || next->animState->wrapMode() == engine::Wrap::Once)
        next->time = start;
    // The clip may have been an overlay before, and updateTime would cut an additive one off at
    // its end.
    next->animState->blend = ClipState::Blend::Mean;
    return true;
}

// Starts at full weight without a fade and leaves the primary alone. updateTime takes it off when
// it reaches its length.
bool ModelAnimInstance::addOverlayAnim(std::string_view animName, float time, float speed) {
    AnimInstance* anim = findToPlay(animName);
    if (!anim) return false;
    anim->speed = speed;
    anim->currentWeight = anim->targetWeight = 1;
    anim->time = time;
    anim->animState->blend = ClipState::Blend::Additive;
    return true;
}

bool ModelAnimInstance::blendSecondaryAnim(std::string_view animName, float strength, float speed) {
    AnimInstance* anim = findToPlay(animName);
    if (!anim) return false;
    // Only the target is set, so the weight moves there in later updates and the clip goes on from
    // the time it had. playAnim lowers only the old primary, so blend with strength 0 to fade this
    // one out.
    anim->targetWeight = strength;
    anim->speed = speed;
    return true;
}

void ModelAnimInstance::stopAllAnimations() {
    // The events and the target both need the primary, so the index is reset after them.
    // finishFades then drops the clip at once instead of letting it fade.
    _triggerGroupStopEvents();
    if (AnimInstance* main = primary()) main->targetWeight = 0;
    _primaryAnimIndex = -1;
    finishFades();
}

void ModelAnimInstance::finishFades() {
    for (AnimInstance& anim : _anims) anim.currentWeight = anim.targetWeight;
}

// The effects that last only as long as the main clip.
void ModelAnimInstance::_triggerGroupStopEvents() {
    const AnimInstance* main = primary();
    if (!main || !_eventHandler || !_fxGroupStopEvents) return;
    const auto* stops = _fxGroupStopEvents->fxGroupStopEvents.find(main->animState->name);
    if (!stops) return;
    for (const AnimEventRef& event : *stops) _eventHandler->triggerEvent(*event);
}

// ---- each frame

void ModelAnimInstance::update(float delta) {
    updateTime(delta);
    // In another sampling mode the times still move and events still fire here, but the pose is
    // left to whoever calls sampleAnimation.
    if (sampleMode == SamplingMode::SampleFromUpdate) sampleAnimation(false);
}

void ModelAnimInstance::startQueued(float delta) {
    const AnimInstance* main = primary();
    if (!main) return;
    const float end = main->time + delta, length = main->length();
    if (!queuedAnim.empty()) {
        // A clip of 2 s with cross-fade gives way once this step would reach 1.7 s, otherwise at 2
        // s. While queuedAnim waits, the list is not looked at.
        if (end < (crossFadeQueued ? length - kFadeAhead : length)) return;
        // The name is taken out before playAnim runs, so it starts once, and a clip queued by a
        // stop event during the call is kept.
        playAnim(std::exchange(queuedAnim, {}), 0, true, 1, !crossFadeQueued);
    } else if (!queuedAnimList.empty() && end >= length) {
        // The one after the main clip; the first one if that isn't in the list.
        const auto now = std::ranges::find(queuedAnimList, main->animState->name);
        // In a list of three the last has index 2, and 3 % 3 leads back to 0. The first match
        // counts, so a name listed twice goes on from its first place.
        const auto next = now == queuedAnimList.end() ? 0 : now - queuedAnimList.begin() + 1;
        playAnim(queuedAnimList[size_t(next) % queuedAnimList.size()], 0, true, 1, true);
    }
}

void ModelAnimInstance::updateTime(float delta) {
    // Comes first so that a clip started now is faded and advanced within this same step.
    startQueued(delta);
    for (AnimInstance& anim : _anims) {
        if (!_animator) return; // an event may have ended the model
        anim.fade(delta);
        // Tested before advancing: an overlay of 1 s that moves from 0.99 to 1.02 is still sampled
        // there and goes at the next update.
        if (anim.isAdditive() && anim.currentWeight != 0 && anim.time >= anim.length())
            anim.currentWeight = anim.targetWeight = 0;
        // Written before the skip below, so that a clip which has just faded out leaves 0 in its
        // state. Its time then stands still and its events don't fire.
        anim.animState->weight = anim.currentWeight;
        if (anim.currentWeight == 0) continue;
        const float last = anim.time;
        anim.advance(delta);
        anim.animState->time = anim.time;
        // Gets the times before and after the step to find the events between them. It comes last
        // because a handler may end the model.
        anim.updateEvents(last, anim.time, _eventHandler, transform);
    }
}

// The states are on only while the pose is worked out, so that the animator never moves them by itself.
void ModelAnimInstance::sampleAnimation(bool primaryOnly) {
    if (!_animator) return;
    const AnimInstance* main = primary();
    // primaryOnly leaves out overlays and clips that are fading; without a primary no state is on.
    for (const AnimInstance& anim : _anims)
        anim.animState->enabled = anim.currentWeight != 0 && (!primaryOnly || &anim == main);
    _animator->sample();
    for (const AnimInstance& anim : _anims) anim.animState->enabled = false;
}

// ---- events

void ModelAnimInstance::addEventSuffix(const std::string& suffix) {
    for (AnimInstance& anim : _anims) anim.addSuffix(suffix);
}

void ModelAnimInstance::addDynamicSoundEvent(std::string_view animName, const std::string& soundName, float animTime) {
    // With two clips of one name the sound goes to the one that find picks, which is also the one
    // that plays.
    AnimInstance* anim = find(animName);
    if (!anim) return;
    const auto event = std::make_shared<AnimEvent>();
    event->type = AnimEventType::sound;
    event->defStr = soundName;
    event->time = animTime;
    anim->addAnimEvent(event);
}

void ModelAnimInstance::clearDynamicEvents() {
    for (AnimInstance& anim : _anims) anim.clearDynamicEvents();
}

std::string ModelAnimInstance::ToString() const {
    // The fallback words serve an instance without animator, like the one a Model holds before
    // create.
    return NumberText::fillWith(
        "{0} playing  {1} ({2} / {3})", _animator ? _animator->object()->name : std::string("unknown"),
        primary() ? primaryAnimName() : std::string("none"), primaryAnimTime(), primaryAnimLength());
}

} // namespace ZOL
