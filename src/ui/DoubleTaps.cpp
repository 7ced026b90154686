#include "ui/DoubleTaps.h"

#include "platform/engine/Clock.h"

#include <algorithm>

namespace ZOL {

using movie::DisplayObject;
using movie::MouseEvent;

namespace {

// What lies on a layer of the stage; null for the world.
std::shared_ptr<movie::EventDispatcher> screenOf(const MouseEvent& e) {
    auto* object = dynamic_cast<DisplayObject*>(e.target);
    while (object && object->parent() && object->parent()->parent() != e.currentTarget) object = object->parent();
    return object && object->parent() ? object->shared_from_this() : nullptr;
}

void listScreens(const movie::Stage& stage, std::vector<std::weak_ptr<movie::EventDispatcher>>& screens) {
    screens.clear();
    for (int i = 0; i < stage.childCount(); i++)
        if (const auto* layer = dynamic_cast<const movie::DisplayContainer*>(stage.childAt(i).get()))
            for (int k = 0; k < layer->childCount(); k++) screens.push_back(layer->childAt(k));
}

} // namespace

DoubleTaps::DoubleTaps(movie::Stage& stage) {
    stage.add("enterFrame", movie::Listener(this, &DoubleTaps::onFrame));
    stage.add("mouseDown", movie::Listener(this, &DoubleTaps::onDown), true);
    stage.add("mouseUp", movie::Listener(this, &DoubleTaps::onUp), true);
    stage.add("click", movie::Listener(this, &DoubleTaps::onClick), true);
}

void DoubleTaps::onFrame() {
    // While a screen is being made, the second tap waits as well. Where each picture takes long, all of them count.
    constexpr float kLongest = 0.07f;
    const float frame = engine::Clock::unscaledFrameTime();
    _sinceTap += std::min(frame, std::max(std::exchange(_lastFrame, frame), kLongest));
}

void DoubleTaps::onDown(MouseEvent& e) {
    // Whoever closes several windows knows what comes; what has just opened wants to be read.
    constexpr float kDoubleTap = 0.25f, kGlance = 0.5f, kNear = 0.1f; // s; of the stage's width
    const auto& stage = static_cast<const movie::Stage&>(*e.currentTarget);
    const auto screen = screenOf(e);
    const bool isNew = std::ranges::none_of(_there, [&](const Screen& former) { return former.lock() == screen; });
    const float reach = stage.screenWidth() * kNear;
    const bool isSecond =
        _sinceTap < (isNew ? kGlance : kDoubleTap) && (movie::Point{e.x, e.y} - _at).lengthSquared() < reach * reach;
    if (isSecond && _hadScreen && screen && screen != _tapped.lock()) {
        _ignored = e.touchId;
        return e.cancel();
    }
    if (_ignored == e.touchId) _ignored = -1;
    _tapped = screen;
    _hadScreen = screen != nullptr;
    listScreens(stage, _there);
}

void DoubleTaps::onUp(MouseEvent& e) {
    if (e.touchId == _ignored) return e.cancel();
    _at = {e.x, e.y};
    _sinceTap = _lastFrame = 0;
}

void DoubleTaps::onClick(MouseEvent& e) {
    if (e.touchId == _ignored) e.cancel();
}

} // namespace ZOL
