#include "platform/gestures/Gestures.h"

#include "platform/engine/Device.h"
#include "platform/gestures/Input.h"
#include "platform/gestures/Recognizer.h"

#include <algorithm>
#include <map>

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

// A thumb that rests drifts a little.
struct Stillness {
    Point restPlace, place; // the earlier one, and where it may be resting now,
    float seconds = 0;      // for so long
};
std::map<int, Stillness> stillness;
constexpr float kDrift = 0.1f; // centimetres
constexpr float kRest = 0.5f;  // seconds

// Recognizers may come and go in their own events.
template<class Call>
void each(Call call) {
    const std::span<Recognizer* const> all = Recognizer::all();
    for (const engine::Ref<Recognizer>& recognizer : std::vector<engine::Ref<Recognizer>>(all.begin(), all.end()))
        if (recognizer) call(*recognizer);
}

} // namespace

const std::vector<Finger>& fingers() { return known; }
Point restPlace(int finger) { return stillness[finger].restPlace; }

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
        stillness[touch.finger] = {touch.point, touch.point};
        each([finger = known.back()](Recognizer& recognizer) { recognizer.fingerDown(finger); });
        return;
    }
    const auto found =
        std::find_if(known.begin(), known.end(), [&](const Finger& f) { return f.index == touch.finger; });
    if (found == known.end()) return;
    found->previousPosition = found->position;
    found->position = touch.point;
    if (Stillness& still = stillness[touch.finger]; (touch.point - still.place).length() > centimetersToPixels(kDrift))
        still = {still.restPlace, touch.point};
    Finger finger = *found;
    if (touch.phase == Touch::Phase::Move) return each([&](Recognizer& recognizer) { recognizer.fingerMoved(finger); });
    finger.isDown = false;
    known.erase(found);
    stillness.erase(touch.finger);
    each([&](Recognizer& recognizer) { recognizer.fingerUp(finger, touch.phase == Touch::Phase::Cancel); });
}

void tick(float seconds) {
    for (const Finger& finger : known) {
        Stillness& still = stillness[finger.index];
        still.seconds += seconds;
        if (still.seconds >= kRest) still = {finger.position, finger.position};
    }
    each([&](Recognizer& recognizer) { recognizer.step(seconds); });
}

} // namespace Gestures

} // namespace gestures
