/*
 * Turns a place on a line into a value and back. Touches come in through updateSliderPos, which
 * tells the owner of a new value, while setValue moves the knob silently. Both finish in
 * updateSlider, which derives the knob's place from the value. The owner calls onPress before
 * onRelease, or the release isn't told.
 */
#include "ui/widgets/Slider.h"

#include "core/Log.h"
#include "platform/movie/StageHost.h"
#include "ui/ScreenManager.h"

namespace ZOL {

Slider::Slider(const Clip& movie, OnValueChanged onValueChanged, OnSlideReleased onSlideReleased, Direction direction,
               float minValue, float maxValue)
    : _movie(movie), _slider(movie ? movie->child<movie::MovieClip>("slider") : nullptr),
      _onValueChanged(std::move(onValueChanged)), _onSlideReleased(std::move(onSlideReleased)), _direction(direction),
      _minValue(minValue), _maxValue(maxValue) {
    if (!_slider) {
        Log::Error("couldn't find slider slider");
        return;
    }
    // Without a knob this stays 0, and updateSliderPos then ignores the finger.
    _travel = direction == Direction::HORIZONTAL ? movie->width() - _slider->width() * 0.5f
                                                 : movie->height() - _slider->height() * 0.5f;
    movie->stop();
}

void Slider::updateSlider() {
    if (!_slider) return;
    const float range = _maxValue - _minValue;
    // With limits of 10 and 0, value 5 gives -5 / -10 = 0.5, half of the travel. Equal limits
    // would divide by zero, so the knob rests at 0.
    const float place = range != 0 ? std::clamp((_value - _minValue) / range, 0.0f, 1.0f) * _travel : 0;
    if (_direction == Direction::HORIZONTAL)
        _slider->setX(place);
    else
        _slider->setY(place);
}

void Slider::setValue(float value) {
    _value = value;
    updateSlider();
}

void Slider::updateSliderPosWithValue(float fraction) { setValue(valueAt(fraction)); }

void Slider::updateSliderPos(movie::Point position) {
    constexpr float kSmallestChange = 0.005f;
    if (_travel <= 0) return;
    const float along = _direction == Direction::HORIZONTAL ? position.x : position.y;
    const float value = valueAt(std::clamp(along / _travel, 0.0f, 1.0f));
    // Compared with the last value told, so tiny moves add up until they count.
    if (std::abs(value - _value) > kSmallestChange) {
        _value = value;
        if (_onValueChanged) _onValueChanged(value);
    }
    updateSlider();
}

void Slider::updateSliderPosGlobal(movie::Point screenPos) {
    const ScreenManager* screens = ScreenManager::instance();
    if (_movie && screens) updateSliderPos(_movie->globalToLocal(screens->mainClip()->toStage(screenPos)));
}

void Slider::onRelease() {
    if (std::exchange(_dragActive, false) && _onSlideReleased) _onSlideReleased();
}

} // namespace ZOL
