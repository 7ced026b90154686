// What all recognizers share: the fingers that they may use, and lengths on the glass.
#pragma once

#include "platform/gestures/Gesture.h"

#include <functional>

namespace gestures {

inline constexpr int kMostFingers = 10;

namespace Gestures {

// Asked for each finger that comes down. A refused one is unknown to all recognizers until it lifts. Empty: all pass.
extern std::function<bool(int finger, Point point)> filter;

float centimetersToPixels(float centimeters);
float pixelsToInches(float pixels);

// Each change of a finger, oldest first; then the frame's own step.
void touch(const Touch& touch);
void tick(float seconds);

// Those that are down and not refused, in order of touching.
const std::vector<Finger>& fingers();
// Where this one last lay still for a moment; at first where it came down.
Point restPlace(int finger);

} // namespace Gestures

} // namespace gestures
