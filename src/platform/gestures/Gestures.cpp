#include "platform/gestures/Gestures.h"

#include "platform/engine/Device.h"
#include "platform/gestures/Input.h"
#include "platform/gestures/Recognizer.h"

#include <algorithm>

namespace gestures {

Point Gesture::position() const {
    Point sum;
    for (const Finger& finger : fingers) sum += finger.position;
    return fingers.empty() ? sum : sum / static_cast<float>(fingers.size());
}

Finger* Gesture::find(int index) {
    for (Finger& finger : fingers)
        if (finger.index == index) return &finger;
    return nullptr;
}

namespace Gestures {

std::function<bool(int finger, Point point)> filter;

namespace {

std::vector<Finger> known;

// Recognizers may come and go in their own events.
template<class Call>
void each(Call call) {
    const std::span<Recognizer* const> all = Recognizer::all();
    for (const engine::Ref<Recognizer>& recognizer : std::vector<engine::Ref<Recognizer>>(all.begin(), all.end()))
        if (recognizer) call(*recognizer);
}

} // namespace

const std::vector<Finger>& fingers() { return known; }

// Some screens don't tell their density, and a thumb slips as far there: they count as a large phone's.
float centimetersToPixels(float centimeters) {
    constexpr float kWidest = 11.25f; // centimetres
    const Point size = Input::screenSize();
    return centimeters * std::max(engine::Device::pixelsPerInch() / 2.54f, std::min(size.x, size.y) / kWidest);
}
float pixelsToInches(float pixels) { return pixels / engine::Device::pixelsPerInch(); }

void touch(const Touch& touch) {
    if (touch.phase == Touch::Phase::Down) {
        if (filter && !filter(touch.finger, touch.point)) return;
        known.push_back({touch.finger, touch.point, touch.point, touch.point, true});
        each([finger = known.back()](Recognizer& recognizer) { recognizer.fingerDown(finger); });
        return;
    }
    const auto found =
        std::find_if(known.begin(), known.end(), [&](const Finger& f) { return f.index == touch.finger; });
    if (found == known.end()) return;
    found->previousPosition = found->position;
    found->position = touch.point;
    Finger finger = *found;
    if (touch.phase == Touch::Phase::Move) return each([&](Recognizer& recognizer) { recognizer.fingerMoved(finger); });
    finger.isDown = false;
    known.erase(found);
    each([&](Recognizer& recognizer) { recognizer.fingerUp(finger, touch.phase == Touch::Phase::Cancel); });
}

void tick(float seconds) {
    each([&](Recognizer& recognizer) { recognizer.step(seconds); });
}

} // namespace Gestures

} // namespace gestures
