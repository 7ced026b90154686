#include "platform/gestures/Recognizer.h"

#include "platform/engine/Clock.h"
#include "platform/engine/Fields.h"

#include <algorithm>

namespace gestures {
namespace {

std::vector<Recognizer*> recognizers;

} // namespace

std::span<Recognizer* const> Recognizer::all() { return recognizers; }
void Recognizer::onEnabled() { recognizers.push_back(this); }
void Recognizer::onDisabled() { std::erase(recognizers, this); }
void Recognizer::visitFields(engine::Fields& fields) { fields("moveTolerance", moveTolerance); }

bool Recognizer::isBeyondTolerance(const Finger& finger) const {
    return (finger.position - finger.startPosition).length() > moveToleranceInPixels();
}

bool Recognizer::isMoving(const Finger& finger) const {
    return (finger.position - Gestures::restPlace(finger.index)).length() > moveToleranceInPixels();
}

// ---- taps

void TapRecognizer::visitFields(engine::Fields& fields) {
    Recognizer::visitFields(fields);
    fields("maxDuration", maxDuration);
    fields("isExclusive", isExclusive);
    fields("maxGestures", maxGestures);
}

void TapRecognizer::growPool(int size) {
    while (poolSize() < size) pool_.push_back(std::make_unique<Record>());
}

TapRecognizer::Record* TapRecognizer::find(int finger) {
    for (const auto& record : pool_)
        if (record->runs && record->gesture.find(finger)) return record.get();
    return nullptr;
}

// A thumb may rest on the glass: the finger that came last taps, unless others drag or pinch.
void TapRecognizer::fingerDown(const Finger& finger) {
    TapGesture gesture;
    gesture.recognizer = this;
    gesture.fingers = {finger};
    if (!canBegin(gesture, gesture.fingers)) return;
    growPool(1);
    if (isExclusive) {
        for (std::size_t i = 0; i < pool_.size(); ++i) // listeners may grow the pool
            if (pool_[i]->runs) finish(*pool_[i], Gesture::State::Failed);
        for (const Finger& other : Gestures::fingers())
            if (isMoving(other) && canBegin(gesture, {&other, 1})) return;
    }
    int running = 0;
    Record* free = nullptr;
    for (const auto& record : pool_) {
        running += record->runs;
        if (!record->runs && !free) free = record.get();
    }
    if (!free || running >= maxGestures) return;
    free->gesture = std::move(gesture);
    free->runs = true;
    onGesture(free->gesture);
}

void TapRecognizer::fingerMoved(const Finger& finger) {
    Record* const own = find(finger.index);
    if (own) own->gesture.fingers = {finger};
    if (own && isBeyondTolerance(finger)) return finish(*own, Gesture::State::Failed);
    TapGesture gesture;
    if (own || !isExclusive || !isMoving(finger) || !canBegin(gesture, {&finger, 1})) return;
    for (std::size_t i = 0; i < pool_.size(); ++i)
        if (pool_[i]->runs) finish(*pool_[i], Gesture::State::Failed);
}

void TapRecognizer::fingerUp(const Finger& finger, bool taken) {
    Record* const record = find(finger.index);
    if (!record) return;
    record->gesture.fingers = {finger};
    finish(*record, taken || isBeyondTolerance(finger) ? Gesture::State::Failed : Gesture::State::Ended);
}

void TapRecognizer::step(float seconds) {
    for (std::size_t i = 0; i < pool_.size(); ++i) { // listeners may grow the pool
        Record& record = *pool_[i];
        if (!record.runs) continue;
        record.gesture.seconds += seconds;
        if (maxDuration > 0 && record.gesture.seconds > maxDuration) finish(record, Gesture::State::Failed);
    }
}

void TapRecognizer::finish(Record& record, Gesture::State state) {
    record.runs = false;
    record.gesture.state = state;
    record.gesture.phase = Gesture::Phase::Ended;
    onGesture(record.gesture);
}

// ---- drags

// Beside fingers that only rest it may tap: it joins them once it moves.
void DragRecognizer::fingerDown(const Finger& finger) {
    if (!runs_) return;
    if (!canBegin(gesture_, {&finger, 1}))
        refused_.push_back(finger.index);
    else if (std::ranges::any_of(Gestures::fingers(),
                                 [this](const Finger& one) { return gesture_.find(one.index) && isMoving(one); }))
        gesture_.fingers.push_back(finger);
}

void DragRecognizer::fingerMoved(const Finger& finger) {
    if (Finger* own = runs_ ? gesture_.find(finger.index) : nullptr) {
        own->position = finger.position;
        return;
    }
    const auto isRefused = [this](const Finger& one) {
        return std::ranges::find(refused_, one.index) != refused_.end();
    };
    if (!isBeyondTolerance(finger) || isRefused(finger)) return;
    if (runs_) return gesture_.fingers.push_back(finger);
    gesture_ = {};
    gesture_.recognizer = this;
    for (const Finger& one : Gestures::fingers()) {
        if (isRefused(one)) continue;
        // Asked once for each finger: where it came down does not change.
        if (canBegin(gesture_, {&one, 1}))
            gesture_.fingers.push_back(one);
        else
            refused_.push_back(one.index);
    }
    if (!gesture_.find(finger.index)) return;
    runs_ = true;
    tell(Gesture::State::Started, Gesture::Phase::Started);
}

void DragRecognizer::fingerUp(const Finger& finger, bool taken) {
    std::erase(refused_, finger.index);
    // A thumb rolls while it lifts: that is no part of the way. But in a long frame it has gone a good part before.
    if (runs_ && !told_ && !taken && gesture_.find(finger.index) && engine::Clock::usualFrames() >= 2)
        tell(Gesture::State::InProgress, Gesture::Phase::Updated);
    Finger* const own = runs_ ? gesture_.find(finger.index) : nullptr;
    if (!own) return;
    own->position = finger.position;
    own->isDown = false;
    if (gesture_.fingers.size() > 1) {
        std::erase_if(gesture_.fingers, [&](const Finger& other) { return other.index == finger.index; });
        return;
    }
    runs_ = false;
    tell(taken ? Gesture::State::Failed : Gesture::State::Ended, Gesture::Phase::Ended);
}

void DragRecognizer::step(float seconds) {
    if (runs_) gesture_.seconds += seconds;
    if (runs_ && !told_) tell(Gesture::State::InProgress, Gesture::Phase::Updated);
    told_ = false;
}

void DragRecognizer::tell(Gesture::State state, Gesture::Phase phase) {
    gesture_.state = state;
    gesture_.phase = phase;
    gesture_.deltaMove = {};
    for (const Finger& finger : gesture_.fingers) gesture_.deltaMove += finger.movement();
    told_ = true;
    onGesture(gesture_);
    for (Finger& finger : gesture_.fingers) finger.previousPosition = finger.position;
}

// ---- pinches

void PinchRecognizer::fingerMoved(const Finger& finger) {
    const std::vector<Finger>& fingers = Gestures::fingers();
    if (runs_) {
        if (Finger* own = gesture_.find(finger.index)) own->position = finger.position;
        return;
    }
    if (refused_ || fingers.size() < 2 || !isMoving(finger)) return;
    if (finger.index != fingers[0].index && finger.index != fingers[1].index) return;
    gesture_ = {};
    gesture_.recognizer = this;
    gesture_.fingers = {fingers[0], fingers[1]};
    if (!canBegin(gesture_, gesture_.fingers)) {
        refused_ = true;
        return;
    }
    runs_ = true;
    tell(Gesture::State::Started, Gesture::Phase::Started);
}

void PinchRecognizer::fingerUp(const Finger& finger, bool taken) {
    if (Gestures::fingers().size() < 2) refused_ = false;
    Finger* const own = runs_ ? gesture_.find(finger.index) : nullptr;
    if (!own) return;
    own->position = finger.position;
    own->isDown = false;
    runs_ = false;
    tell(taken ? Gesture::State::Failed : Gesture::State::Ended, Gesture::Phase::Ended);
}

void PinchRecognizer::step(float seconds) {
    if (runs_) gesture_.seconds += seconds;
    if (runs_ && !told_) tell(Gesture::State::InProgress, Gesture::Phase::Updated);
    told_ = false;
}

void PinchRecognizer::tell(Gesture::State state, Gesture::Phase phase) {
    gesture_.state = state;
    gesture_.phase = phase;
    std::vector<Finger>& f = gesture_.fingers;
    gesture_.delta =
        (f[1].position - f[0].position).length() - (f[1].previousPosition - f[0].previousPosition).length();
    told_ = true;
    onGesture(gesture_);
    for (Finger& finger : f) finger.previousPosition = finger.position;
}

} // namespace gestures
