// Whatever can stand in a movie: it has a place, a size and a look, and takes part in events.
//
// Lengths are units of the parent, x to the right, y down; angles are degrees clockwise. "Global" means pixels of the
// screen area that the stage fills, from its upper left corner.
#pragma once

#include "platform/movie/Color.h"
#include "platform/movie/Event.h"
#include "platform/movie/Geometry.h"

#include <map>
#include <optional>

namespace movie {

class DisplayContainer;
class MovieClip;
class Painter;
class Stage;
struct Lengths;
struct MaskOutline;

enum class Overflow : std::uint8_t {
    EXTEND_BOUNDS, // counts in the size of the parent
    VISIBLE,       // is drawn, but does not count
};

using UserData = std::map<std::string, std::string>;

class DisplayObject : public EventDispatcher {
public:
    DisplayObject() = default;
    ~DisplayObject() override;

    Name name; // not unique; an empty one is never found

    // Both null when detached.
    DisplayContainer* parent() const { return parent_; }
    Stage* stage() const { return stage_; }
    // Takes this object out of its parent.
    void detach();
    bool isInside(const DisplayObject& other) const; // also true for the object itself

    // ---- place
    float x() const { return x_; }
    float y() const { return y_; }
    float scaleX() const { return scaleX_; }
    float scaleY() const { return scaleY_; }
    float rotation() const { return rotation_; } // never wrapped
    void setX(float x);
    void setY(float y);
    void setPosition(float x, float y);
    void setScaleX(float scale);
    void setScaleY(float scale);
    void setScale(float x, float y);
    void setRotation(float degrees);
    const Matrix& matrix() const; // to the parent's space
    void setMatrix(const Matrix& matrix);
    Matrix globalMatrix() const;

    Point localToGlobal(Point point) const;
    Point globalToLocal(Point point) const;
    // The pointer in this object's space.
    virtual float mouseX() const;
    virtual float mouseY() const;

    // ---- size: the extent of what is visible now, own visibility left aside
    virtual float width() const;
    virtual float height() const;
    void setWidth(float width); // changes the scale; no effect without content
    void setHeight(float height);
    // The extent of the authored content alone, times the own scale.
    float sourceWidth() const;
    float sourceHeight() const;

    float left() const;
    float top() const;
    float right() const;
    float bottom() const;
    void setLeft(float left);
    void setTop(float top);
    void setRight(float right);
    void setBottom(float bottom);

    float globalX() const;
    float globalY() const;
    float globalWidth() const;
    float globalHeight() const;
    void setGlobalX(float x);
    void setGlobalY(float y);
    void setGlobalWidth(float width); // changes the horizontal scale only
    void setGlobalHeight(float height);

    Rect bounds() const; // in its own space: the unscaled size
    Rect bounds(const DisplayObject& space) const;
    const Extent& extent() const;

    // ---- look
    bool visible() const { return visible_; }
    void setVisible(bool visible);
    // Not drawn and not hit, but measured and ticking.
    bool culled = false;
    float alpha = 1;
    float gray = 0; // 0 to 1; a subtree takes the largest value above it
    const ColorTransform& colorTransform() const;
    void setColorTransform(const ColorTransform& transform);
    Overflow overflow() const { return overflow_; }
    void setOverflow(Overflow overflow);
    // Shows this object only where the mask's drawing covers it. The mask itself is not drawn any more.
    std::shared_ptr<DisplayObject> mask() const;
    void setMask(const std::shared_ptr<DisplayObject>& mask);
    // In its own space; nothing outside is drawn or hit.
    const Rect* clipRect() const;
    void setClipRect(const std::optional<Rect>& rect);

    // ---- input
    bool mouseEnabled = true; // false takes the whole subtree out: presses reach what lies below
    bool blocksCamera = true; // a touch on it is kept from the 3D world; false on an ancestor wins
    bool isPressed() const;   // a press that began on or below it is still held
    bool takesCamera() const; // whether blocksCamera holds for it and all its ancestors

    // ---- for game code
    DisplayOwner* owner() const; // null once the owner is gone
    void setOwner(DisplayOwner* owner);
    const UserData* userData() const;
    void setUserData(std::shared_ptr<const UserData> data);
    std::string ToString() const; // for dumps of the display tree

    // Dispatches to all below, deepest first, then here.
    virtual void broadcast(Event& event);

protected:
    friend class DisplayContainer;
    friend class Layout;
    friend class MovieClip;
    friend class Painter;
    friend class Sprite;
    friend class Stage;

    void setPlace(float x, float y, float scaleX, float scaleY, float rotation, float skew);
    void setAngles(float rotation, float skew);

    // What this object covers, in its own space.
    virtual Extent measure() const = 0;
    virtual Extent measureSource() const { return extent(); }
    virtual void draw(Painter& painter) = 0;
    // The object that a press at this point goes to, null if it misses. Look, masks and flags have been checked.
    virtual DisplayObject* pick(Point point) = 0;
    // Whether something is drawn there, for masks.
    virtual bool covers(Point point) const = 0;
    virtual void addToMask(const Matrix& matrix, MaskOutline& mask) const = 0;
    // Writing a size: what has a box of its own changes that instead of its scale.
    virtual bool resize(std::optional<float> width, std::optional<float> height);
    virtual void setStage(Stage* stage) { stage_ = stage; }
    virtual void collect(std::vector<std::shared_ptr<DisplayObject>>& subtree);
    virtual void releaseOwnGraphics() {}
    // The clips here and below that have something to do at the next tick, parents first.
    virtual void findTicking(std::vector<std::shared_ptr<MovieClip>>&) {}
    // Events that bubble go down from the stage, here, and up again; others go here alone.
    void route(Event& event) override;

    // Call when the own extent may have changed.
    void invalidate();
    DisplayObject* pickIn(Point parentPoint);
    Lengths* lengths() const;
    void setLengths(std::unique_ptr<Lengths> lengths);

private:
    // What few objects have.
    struct Extras {
        ColorTransform colorTransform;
        std::optional<Rect> clipRect;
        std::weak_ptr<DisplayObject> mask;
        DisplayOwner* owner = nullptr;
        std::weak_ptr<const void> ownerLife;
        std::shared_ptr<const UserData> userData;
        std::unique_ptr<Lengths> lengths;
        ~Extras();
    };

    Extras& extras();
    void placeChanged();
    Rect extentInParent() const;

    DisplayContainer* parent_ = nullptr;
    Stage* stage_ = nullptr;
    float x_ = 0, y_ = 0, scaleX_ = 1, scaleY_ = 1, rotation_ = 0, skew_ = 0;
    mutable Matrix matrix_;
    mutable Extent extent_;
    mutable bool matrixStale_ = false, extentStale_ = true;
    bool visible_ = true;
    Overflow overflow_ = Overflow::EXTEND_BOUNDS;
    int masks_ = 0; // how many objects it is the mask of
    std::unique_ptr<Extras> extras_;
};

} // namespace movie
