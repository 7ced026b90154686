// What one or more fingers do together. Points are pixels from the lower left corner of the screen.
#pragma once

#include "platform/gestures/Input.h"

#include <vector>

namespace gestures {

class Recognizer;

struct Finger {
    int index = 0; // stays the same while it is down
    Point position;
    Point previousPosition; // at the gesture's last event
    Point startPosition;
    bool isDown = true;
    Point movement() const { return position - previousPosition; }
    bool isMoving() const { return !(position == previousPosition); }
};

// Records are used again: what a listener gets is good until it returns.
struct Gesture {
    enum class State : std::uint8_t { Started = 1, InProgress = 2, Failed = 3, Ended = 4 }; // ended: recognised
    enum class Phase : std::uint8_t { Started = 1, Updated = 2, Ended = 3 };

    State state = State::Started;
    Phase phase = Phase::Started;
    float seconds = 0; // since it began
    Recognizer* recognizer = nullptr;
    std::vector<Finger> fingers; // in order of touching

    Point position() const; // the middle of the fingers
    Finger* find(int index);
};

struct TapGesture : Gesture {};

struct DragGesture : Gesture {
    Point deltaMove; // of all fingers since the last event, summed
};

struct PinchGesture : Gesture {
    float delta = 0; // change of the fingers' distance since the last event, in pixels
};

} // namespace gestures
