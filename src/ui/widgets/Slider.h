// A knob, the child "slider", on a line between two values. Its owner tells it of the finger.
#pragma once

#include "platform/movie/MovieClip.h"

#include <functional>

namespace ZOL {

class Slider {
public:
    enum class Direction { HORIZONTAL = 0, VERTICAL = 1 };
    using Clip = std::shared_ptr<movie::MovieClip>;
    using OnValueChanged = std::function<void(float newValue)>;
    using OnSlideReleased = std::function<void()>;

    // The second value may be the smaller one.
    Slider(const Clip& movie, OnValueChanged onValueChanged, OnSlideReleased onSlideReleased, Direction direction,
           float minValue, float maxValue);

    float Value() const { return _value; }
    void setValue(float value); // these two don't tell of the change
    void updateSliderPosWithValue(float fraction);

    void onPress() { _dragActive = true; }
    void onRelease();
    void updateSliderPos(movie::Point position);        // in the movie's own units
    void updateSliderPosGlobal(movie::Point screenPos); // pixels from the lower left corner

    const Clip& getMovieClip() const { return _movie; }

private:
    void updateSlider();
    float valueAt(float fraction) const { return _minValue + (_maxValue - _minValue) * fraction; }

    const Clip _movie, _slider;
    const OnValueChanged _onValueChanged;
    const OnSlideReleased _onSlideReleased;
    const Direction _direction;
    const float _minValue, _maxValue;
    float _value = 0;
    float _travel = 0; // of the knob
    bool _dragActive = false;
};

} // namespace ZOL
