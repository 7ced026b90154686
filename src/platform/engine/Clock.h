// Time. What is sampled keeps its value for the whole frame; seconds unless said otherwise.
#pragma once

#include <cstdint>

namespace engine::Clock {

// Since the last frame: cut to the largest frame time, times the time scale. 0 in the first frame and while the scale
// is.
float frameTime();
float unscaledFrameTime(); // neither scaled nor cut
float gameTime();          // the sum of all frame times
float realTime();          // since the start, now; runs on in the background
std::int64_t now();        // ms since 1970 UTC

// What goes the same share of its way in each frame means 30 frames a second. In a long one it goes as far as in
// several of those:
float usualFrames();              // so many, at least 1
float shareNow(float usualShare); // of the way; one or two long frames mean that a screen has been made: no jump then

// Any value can be written and is read back; it counts from the next frame on. Governs frame time, physics, clips and
// particles that run by themselves; not sound and movies.
float timeScale();
void setTimeScale(float scale);

float fixedStep(); // 0.02 at first
void setFixedStep(float seconds);
float largestFrameTime(); // 0.333 at first; limits the fixed steps of one frame too
void setLargestFrameTime(float seconds);

std::int64_t frameCount(); // begun so far

// For App: a frame begins, so long after the last one; then whether there is scaled time left for one more fixed step.
void beginFrame(double seconds);
bool takeFixedStep();
float fixedShare(); // how much of the next step has passed, 0 to 1

} // namespace engine::Clock
