// A window onto longer content that the finger moves. The movie has the clip "contents", which moves, and "clip", whose
// extent is the window. After a drag it coasts; beyond an end it stretches and eases back.
//
//     _list = std::make_unique<ScrollArea>(find("scrollarea"), ScrollArea::Direction::VERTICAL);
//     ... add rows to _list->Contents ...
//     _list->Reset();          // measures them
//     _list->onUpdate(dt);     // every frame, from the screen's own onUpdate
//
// Positions grow towards the end of the content; (0, 0) shows its start.
#pragma once

#include "platform/movie/MovieClip.h"

#include <array>
#include <memory>

namespace ZOL {

// At the release of a drag, before the buttons hear of it: none between the finger and `top` counts as pressed.
void releaseButtons(const movie::Event& mouseUp, const movie::DisplayObject& top);

// Whether a finger that has gone that way, in pixels, scrolls. It also slips a little while it taps.
bool isScroll(movie::Point way);

class ScrollArea : public movie::DisplayOwner {
public:
    enum class Direction { NONE = 0, HORIZONTAL = 1, VERTICAL = 2, BOTH = 3 };
    using Clip = std::shared_ptr<movie::MovieClip>;
    using Point = movie::Point;
    using Rect = movie::Rect;

    // An ArgumentError without "contents". With `hardClampOnDrag` the ends don't stretch.
    ScrollArea(const Clip& movie, Direction direction, bool hardClampOnDrag = false);
    ~ScrollArea() override;
    ScrollArea(const ScrollArea&) = delete;

    // Measures the content anew and shows its start.
    void Reset();
    void updateClamp(); // measures only
    void onUpdate(float dt);

    // Whether it follows the finger and the mouse's wheel. Leaving the stage ends that.
    bool Enabled() const { return _stage != nullptr; }
    void setEnabled(bool enabled);
    // A press on that clip moves the content too.
    void EnableClipDrag(const Clip& clip);
    // Ends a drag by hand: before a question opens, say.
    void dragEnd();

    bool dragging() const { return _dragging; }
    bool dragged() const { return _dragged; } // too far for a click
    bool lerping() const { return _lerping; }
    bool clamping() const { return _clamping; } // eases back from beyond an end

    // ---- place
    Point Position() const { return {-Contents->x(), -Contents->y()}; }
    const Rect& ClipRect() const { return clipRect; }
    void SetClipRect(const Rect& rect); // call updateClamp or Reset afterwards
    Point ClampLocal(Point position) const;

    // Scrolls to it at once when it lies in a list and can't be seen there.
    static void reveal(const movie::DisplayObject& part);
    // At once, kept within the limits. An axis that can't be dragged stays as it is.
    void JumpToLocal(Point position);
    void JumpToScreen(Point global) { JumpToLocal(fromGlobal(global)); }
    // Smoothly, in 1 / `lerpScale` seconds.
    void TweenToLocal(Point position, float lerpScale, bool doClamp = true);
    void TweenToScreen(Point global, float lerpScale) { TweenToLocal(fromGlobal(global), lerpScale); }

    Clip Contents;
    Rect Clamp;           // the limits of the position; owners may widen them. Below 0: there is room left
    Point swipeDirection; // of the last fast swipe: of length 1, or zero
    bool hardClampOnDrag;
    const Clip _movie;

protected:
    virtual void doAfterUpdate() {}
    virtual void onMoveTo(Point /*position*/) {}
    virtual void onDragEnd(Point /*position*/) {}
    // Where a drag that began at `start` leads.
    virtual Point filterDragMovement(Point dragDeltaMultiplier, Point start, Point offset) const;

    void ForceJumpToLocal(Point position, bool useDragDeltaMultiplier, bool doClamp);
    void DragToLocal(Point position); // stretches beyond the ends

    bool hasClipRect = false;

private:
    void followWindow();
    Point fromGlobal(Point global) const;
    void dragBegin(movie::MouseEvent& e);
    void dragUpdate(movie::MouseEvent& e);
    void onFingerUp(movie::MouseEvent& e);
    void onWheel(movie::MouseEvent& e);
    void onMouseUp(movie::Event& e);
    void onClick(movie::Event& e);
    void onRemoved() { setEnabled(false); }
    void moveByDrag(Point position);
    bool advanceLerp(float dt); // whether it goes on
    void coast();
    void setSwipeDirection();

    std::shared_ptr<movie::DisplayObject> _window; // the movie's "clip"
    float _windowHeight = 0;                       // as last seen
    float _spare = 0;                              // of the window, below all that was measured
    Rect clipRect;
    const Point dragDeltaMultiplier; // 0: that axis stays
    Point dragPanelStartPosition, dragMouseStartPosition;
    std::array<Point, 2> dragPanelLastPositions{}; // the newer one first
    Point dragMomentum;                            // for each update
    bool _dragging = false, _dragged = false;
    int _finger = 0; // that drags; others change nothing
    bool _lerping = false, _clamping = false, _bounceBack = false;
    float lerpTime = 0, lerpScale = 1;
    Point smoothTarget;
    std::shared_ptr<movie::Stage> _stage; // while enabled
};

} // namespace ZOL
