/*
 * Moves position, scale and alpha of display objects in a straight line from their present values
 * to new ones. to() starts a tween for each number given, and tick() moves them on by the elapsed
 * seconds and drops those that have ended or lost their object.
 */
#include "platform/movie/Tweener.h"

namespace movie {

Tweener& Tweener::shared() {
    static Tweener tweener;
    return tweener;
}

void Tweener::to(const std::shared_ptr<DisplayObject>& object, float seconds, const TweenTarget& target) {
    if (!object) return;
    if (target.x) start(object, Number::X, *target.x, seconds);
    if (target.y) start(object, Number::Y, *target.y, seconds);
    if (target.scale) start(object, Number::Scale, *target.scale, seconds);
    if (target.alpha) start(object, Number::Alpha, *target.alpha, seconds);
}

void Tweener::start(const std::shared_ptr<DisplayObject>& object, Number number, float to, float seconds) {
    std::erase_if(tweens_, [&](const Tween& t) { return t.address == object.get() && t.number == number; });
    // Scale starts from scaleX alone, and tick() writes it to both axes, so an unevenly scaled
    // object becomes even at its first tick.
    const float from = number == Number::X       ? object->x()
                       : number == Number::Y     ? object->y()
                       : number == Number::Scale ? object->scaleX()
                                                 : object->alpha;
    tweens_.push_back({object, object.get(), number, from, to, seconds, 0});
}

void Tweener::cancel(const DisplayObject& object) {
    std::erase_if(tweens_, [&](const Tween& tween) { return tween.address == &object; });
}

void Tweener::tick(float seconds) {
    for (Tween& tween : tweens_) {
        const std::shared_ptr<DisplayObject> object = tween.object.lock();
        tween.time += seconds;
        const bool ends = tween.time >= tween.seconds;
        if (object) {
            // Going from 10 to 20 in 2 seconds gives 12.5 after half a second. A duration of 0 has
            // ended by now and isn't divided by.
            const float value = ends ? tween.to : std::lerp(tween.from, tween.to, tween.time / tween.seconds);
            switch (tween.number) {
            case Number::X: object->setX(value); break;
            case Number::Y: object->setY(value); break;
            case Number::Scale: object->setScale(value, value); break;
            case Number::Alpha: object->alpha = value; break;
            }
        }
        // Only marked here and erased after the loop, which would otherwise lose its place.
        if (ends || !object) tween.address = nullptr;
    }
    std::erase_if(tweens_, [](const Tween& tween) { return !tween.address; });
}

} // namespace movie
