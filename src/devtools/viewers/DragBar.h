// A bar over which a finger moves: it tells where, as a share of its width.
#pragma once

#include "platform/movie/MovieClip.h"
#include "platform/movie/Stage.h"

#include <functional>
#include <memory>

namespace ZOL {

// The press is heard on the bar but the release on the stage, so a drag also ends when the finger
// has left the bar.
class DragBar : public movie::DisplayOwner {
public:
    DragBar(std::shared_ptr<movie::MovieClip> bar, std::function<void(float share)> onMoved)
        : _bar(std::move(bar)), _onMoved(std::move(onMoved)) {
        if (_bar) _bar->add("mouseDown", {this, &DragBar::begin});
    }

private:
    void begin(movie::MouseEvent& e) {
        _bar->add("mouseMove", {this, &DragBar::move});
        _bar->stage()->add("mouseUp", {this, &DragBar::end});
        // The press itself already reports a place, so a tap without any movement counts.
        move(e);
    }
    // The local x knows nothing of the bar's own scale but width() includes it: x 50 on a bar of
    // scale 2 and width 200 gives 2 * 50 / 200 = 0.5. The share isn't clamped.
    void move(movie::MouseEvent& e) { _onMoved(_bar->scaleX() * _bar->globalToLocal({e.x, e.y}).x / _bar->width()); }
    void end() {
        _bar->remove("mouseMove", {this, &DragBar::move});
        if (_bar->stage()) _bar->stage()->remove("mouseUp", {this, &DragBar::end});
    }

    const std::shared_ptr<movie::MovieClip> _bar;
    const std::function<void(float)> _onMoved;
};

} // namespace ZOL
