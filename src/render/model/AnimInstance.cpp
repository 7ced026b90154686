/*
 * Moves one clip's weight and time forward and sets off the events passed on the way. The time
 * isn't wrapped at the clip's end, so both the round and the place in it can be worked out from
 * it, and a stretch of time is cut into one window for each round it touches. Events of the
 * definition and those added by code take the same path; sounds are played here, the rest goes to
 * the handler.
 */
#include "render/model/AnimInstance.h"

#include "core/NumberText.h"
#include "render/GameAudioManager.h"

#include <cmath>

namespace ZOL {

namespace {

constexpr float kFadeTime = 0.3f;        // between nothing and all
constexpr float kShortestClip = 0.0001f; // a shorter one has no moments

// Of one round of the clip: from the lower time on, before the upper one.
struct Window {
    float lower, upper;
    bool isFirstRound;

    bool takes(const AnimEvent& event) const {
        return event.time >= lower && (isFirstRound || !event.has(AnimEvent::PlayOnce));
    }
};

// A looping clip of length 2 that goes from 1.5 to 4.5 gives the windows 1.5 to 2, 0 to 2 and 0 to
// 0.5. The upper time is left out because the next call begins with it.
template<class Take>
void forEachRound(const engine::ClipState& clip, float lastTime, float newTime, const Take& take) {
    const float length = clip.length();
    if (length < kShortestClip) return;
    const float last = std::max(0.0f, lastTime), now = std::max(0.0f, newTime);
    const int first = int(last / length);
    int end = int(now / length);
    float upper = std::fmod(now, length);
    // A clip that doesn't loop has only round 0. Its window closes at the length, and in calls
    // that begin beyond it `first` is above `end`, so nothing is triggered again.
    if (clip.wrapMode() != engine::Wrap::Loop && end >= 1) upper = length, end = 0;
    for (int round = first; round <= end; round++)
        take(Window{round == first ? std::fmod(last, length) : 0, round == end ? upper : length, round == 0});
}

} // namespace

void AnimInstance::fade(float delta) {
    // A full fade takes kFadeTime, so 0.03 seconds move the weight by a tenth; it stops at the
    // target instead of passing it.
    const float step = delta / kFadeTime;
    currentWeight = currentWeight < targetWeight ? std::min(currentWeight + step, targetWeight)
                                                 : std::max(currentWeight - step, targetWeight);
}

void AnimInstance::advance(float delta) { time = std::max(0.0f, time + speed * delta); }

void AnimInstance::updateEvents(float lastTime, float newTime, IAnimEventHandler* handler,
                                engine::SceneObject* transform) const {
    if (!animState) return;
    const auto trigger = [&](const std::vector<AnimEventRef>& events) {
        if (events.empty()) return;
        forEachRound(*animState, lastTime, newTime, [&](const Window& window) {
            for (const AnimEventRef& event : events) {
                // Right only for a list in order of time, which addAnimEvent leaves to its
                // callers.
                if (event->time >= window.upper) break;
                if (window.takes(*event)) _triggerEvent(*event, handler, transform);
            }
        });
    };
    if (animDef) trigger(animDef->events);
    trigger(dynamicEventList);
}

void AnimInstance::_triggerEvent(const AnimEvent& curEvent, IAnimEventHandler* handler,
                                 engine::SceneObject* transform) const {
    if (curEvent.type == AnimEventType::sound)
        playSound(curEvent, transform);
    else if (handler)
        handler->triggerEvent(curEvent);
}

void AnimInstance::playSound(const AnimEvent& event, engine::SceneObject* transform) const {
    GameAudioManager* audio = GameAudioManager::instance();
    if (!audio) return;
    const bool hasVariants = event.allowSuffix && !suffixes.empty(); // then nobody minds which ones are missing
    if (hasVariants) {
        // The first variant that plays ends the search; the plain name is tried after all of them.
        for (const std::string& suffix : suffixes)
            if (audio->playSoundEvent(event.defStr + suffix, transform, 1, true)) return;
    }
    audio->playSoundEvent(event.defStr, transform, 1, hasVariants);
}

std::string AnimInstance::ToString() const {
    return NumberText::fillWith("anim = {0}, time = ({1} / {2}), weight = {3}",
                                animState ? animState->name : std::string("null"), time, length(), currentWeight);
}

} // namespace ZOL
