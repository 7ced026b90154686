// The volumes of music and sounds, as settings and pauses show them in their clip "audio".
#pragma once

#include "platform/movie/MovieClip.h"

#include <functional>
#include <memory>
#include <string_view>

namespace ZOL {

// A bar whose frames are how far it is set, from empty to full.
class BarSlider : public movie::DisplayOwner {
public:
    using Clip = std::shared_ptr<movie::MovieClip>;
    using DelegateSetValue = std::function<void(float value)>; // 0 to 1

    BarSlider(Clip clip, float value, DelegateSetValue setValue);
    // Null when there is no such clip.
    static std::unique_ptr<BarSlider> factory(const Clip& parentClip, std::string_view movieClipName, float value,
                                              DelegateSetValue setValue);

private:
    void show(float value);
    void take();
    void onMouseDown(movie::MouseEvent& e);
    void onMouseMove(movie::MouseEvent& e);
    void onMouseUp(movie::MouseEvent& e);

    const Clip _movieClip;
    const DelegateSetValue _delegateSetValue;
    std::weak_ptr<movie::EventDispatcher> pressedOn; // the stage, while it is held
    int finger = 0;                                  // that holds it
};

class VolumeBars {
public:
    explicit VolumeBars(const BarSlider::Clip& audio);

private:
    std::unique_ptr<BarSlider> _barMusic, _barSound;
};

} // namespace ZOL
