#include "platform/engine/Clock.h"

#include "core/Date.h"

#include <algorithm>
#include <array>
#include <chrono>
#include <cmath>

namespace engine::Clock {

namespace {

using Instant = std::chrono::steady_clock::time_point;

constexpr float kLargestScale = 100; // that counts: physics must keep up

const Instant start = std::chrono::steady_clock::now();

// Kept exactly: the program runs for hours.
struct {
    double frame = 0, unscaled = 0, game = 0;
    std::array<double, 2> before{}; // unscaled
    double fixedLeft = 0;           // scaled time that no fixed step has used yet
    std::int64_t frames = 0;
    float scale = 1;
    float fixedStep = 0.02f;
    float largest = 0.333f;
} state;

} // namespace

float frameTime() { return float(state.frame); }
float unscaledFrameTime() { return float(state.unscaled); }
float gameTime() { return float(state.game); }
float realTime() { return std::chrono::duration<float>(std::chrono::steady_clock::now() - start).count(); }

std::int64_t now() { return QuenCore::Date::currentTimeMillis(); }

static float usualFramesIn(double seconds) { return std::max(float(seconds) * 30, 1.0f); }
float usualFrames() { return usualFramesIn(state.unscaled); }
float shareNow(float usualShare) {
    const double pace = std::min({state.unscaled, state.before[0], state.before[1]});
    return 1 - std::pow(1 - usualShare, usualFramesIn(pace));
}

float timeScale() { return state.scale; }
void setTimeScale(float scale) { state.scale = scale; }
float fixedStep() { return state.fixedStep; }
void setFixedStep(float seconds) { state.fixedStep = seconds; }
float largestFrameTime() { return state.largest; }
void setLargestFrameTime(float seconds) { state.largest = seconds; }
std::int64_t frameCount() { return state.frames; }

void beginFrame(double seconds) {
    state.before = {state.unscaled, state.before[0]};
    state.unscaled = state.frames++ ? std::max(seconds, 0.0) : 0;
    const double scale = state.scale > 0 ? std::min(state.scale, kLargestScale) : 0; // not a number: 0 too
    state.frame = std::min(state.unscaled, double(state.largest)) * scale;
    state.game += state.frame;
    state.fixedLeft += state.frame;
}

bool takeFixedStep() {
    if (state.fixedStep <= 0 || state.fixedLeft < state.fixedStep) return false;
    state.fixedLeft -= state.fixedStep;
    return true;
}

float fixedShare() { return state.fixedStep > 0 ? float(state.fixedLeft / state.fixedStep) : 0; }

} // namespace engine::Clock
