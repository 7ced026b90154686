// A clip that the player picks up and drags, and the clips that take it.
//
// While it is dragged, the object under the finger gets "dragQuery" with the dragged thing as source; whoever would
// take it puts itself into the event as `acceptedTarget`. The release sends "dragDrop" there.
#pragma once

#include "platform/movie/MovieClip.h"

#include <memory>
#include <string>

namespace ZOL {

// Both are event sources of their own ("dragDrop"): make them with std::make_shared, then call init.
class DragObject : public movie::EventDispatcher, public movie::DisplayOwner {
public:
    enum class VisualState { NORMAL = 0, PRESSED = 1, DRAGGING = 2, DRAGGING_CAN_DROP = 3 };
    using Clip = std::shared_ptr<movie::MovieClip>;

    // `clip` takes the press; its child `dragPart`, or all of it, moves on the layer `root`.
    DragObject(std::shared_ptr<movie::DisplayContainer> root, const Clip& clip, std::string_view dragPart = {});
    ~DragObject() override;
    void init();

    std::shared_ptr<movie::EventDispatcher> getTarget() const { return _target; } // that would take it now
    void restore();                                                               // puts the part back
    bool hasDragged() const { return _hasDragged; }

    std::string Group; // targets of another group refuse it; an empty one fits all

protected:
    virtual void onVisualStateChange(VisualState state);
    virtual bool canPickup() { return true; }
    virtual void onPickup() {}
    virtual void onDrop(bool success) {
        if (!success) restore();
    }
    virtual void onMove() {}

    const Clip _movie, _dragPart;

private:
    void onMouseDown(movie::MouseEvent& e);
    void onPressEnd(movie::MouseEvent& e);
    void onMouseMove(movie::MouseEvent& e);
    void onMouseUp(movie::MouseEvent& e);
    std::shared_ptr<movie::DisplayObject> findTarget();
    void setTarget(std::shared_ptr<movie::EventDispatcher> target);
    void leaveStage();

    const std::shared_ptr<movie::DisplayContainer> _root;
    std::shared_ptr<movie::Stage> _stage; // while it is pressed
    int _finger = 0;                      // that presses it; others change nothing
    std::shared_ptr<movie::DisplayContainer> _container;
    movie::Point _originalPosition, _lastTouchPos;
    std::shared_ptr<movie::EventDispatcher> _target;
    bool _hasDragged = false;
};

class DragTarget : public movie::EventDispatcher, public movie::DisplayOwner {
public:
    enum class VisualState { NORMAL = 0, DRAG = 1, HOVER = 2 };
    using Clip = std::shared_ptr<movie::MovieClip>;

    explicit DragTarget(const Clip& clip, std::string group = {});
    void ExtendDragArea(const Clip& extra); // that clip answers for this target too

    virtual bool canDropObject(movie::EventDispatcher& /*object*/) { return true; }
    virtual void dropObject(movie::EventDispatcher& /*object*/) {}
    virtual void OnVisualStateChange(VisualState /*visualState*/) {}

private:
    void onQuery(movie::DragEvent& e);
    void onDropped(movie::DragEvent& e);

    const std::string _group;
};

} // namespace ZOL
