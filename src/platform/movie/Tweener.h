// Moves numbers of display objects evenly to new values.
#pragma once

#include "platform/movie/DisplayObject.h"

#include <vector>

namespace movie {

struct TweenTarget {
    std::optional<float> x, y, scale, alpha;
};

class Tweener {
public:
    static Tweener& shared();

    // From the present values. A later tween of a number takes it over; one whose object is gone ends silently.
    void to(const std::shared_ptr<DisplayObject>& object, float seconds, const TweenTarget& target);
    void cancel(const DisplayObject& object);
    void tick(float seconds);

private:
    enum class Number : std::uint8_t { X, Y, Scale, Alpha };
    struct Tween {
        std::weak_ptr<DisplayObject> object;
        const DisplayObject* address;
        Number number;
        float from, to, seconds, time;
    };
    void start(const std::shared_ptr<DisplayObject>& object, Number number, float to, float seconds);

    std::vector<Tween> tweens_;
};

} // namespace movie
