// A display object with children, drawn in their order: the last one lies on top.
#pragma once

#include "platform/movie/DisplayObject.h"

namespace movie {

class DisplayContainer : public DisplayObject {
public:
    DisplayContainer() = default;
    ~DisplayContainer() override;

    int childCount() const { return static_cast<int>(children_.size()); }
    // Null outside 0 .. count - 1.
    std::shared_ptr<DisplayObject> childAt(int index) const;
    int indexOf(const DisplayObject& child) const; // -1 if it is none
    // The first child of exactly that name.
    std::shared_ptr<DisplayObject> child(std::string_view name) const;
    // The same, if it is of that kind: child<MovieClip>("content").
    template<class T>
    std::shared_ptr<T> child(std::string_view name) const {
        return std::dynamic_pointer_cast<T>(child(name));
    }
    // Follows names joined by "/".
    std::shared_ptr<DisplayObject> find(std::string_view path) const;
    template<class T>
    std::shared_ptr<T> find(std::string_view path) const {
        return std::dynamic_pointer_cast<T>(find(path));
    }

    // On top. A child of another parent moves here with its x and y; one that is here already is raised.
    void addChild(const std::shared_ptr<DisplayObject>& child);
    void addChildAt(const std::shared_ptr<DisplayObject>& child, int index); // clamped; also moves a child
    // Keeps the child's place, scale and angle on the screen.
    void addChildInPlace(const std::shared_ptr<DisplayObject>& child);
    void removeChild(const std::shared_ptr<DisplayObject>& child);
    void removeAllChildren();

    bool mouseChildren = true; // false: presses on children count as presses on this object
    void setChildrenOverflow(Overflow overflow);
    // Drops what code has drawn and the pictures shown, here and below.
    void releaseGraphics();

    void broadcast(Event& event) override;

protected:
    Extent measure() const override;
    Extent measureSource() const override;
    void draw(Painter& painter) override;
    DisplayObject* pick(Point point) override;
    bool covers(Point point) const override;
    void addToMask(const Matrix& matrix, MaskOutline& mask) const override;
    void setStage(Stage* stage) override;
    void collect(std::vector<std::shared_ptr<DisplayObject>>& subtree) override;
    void findTicking(std::vector<std::shared_ptr<MovieClip>>& clips) final;
    // Adds this object if it is such a clip. Call `wake` when it may have become one.
    virtual void addIfTicking(std::vector<std::shared_ptr<MovieClip>>&) {}
    void wake();

    const std::vector<std::shared_ptr<DisplayObject>>& children() const { return children_; }
    // Without a word to anybody; `index` counts after the child has been taken out of its old place.
    void insert(std::shared_ptr<DisplayObject> child, int index);

private:
    friend class DisplayObject;
    void take(const std::shared_ptr<DisplayObject>& child);
    void cut(std::shared_ptr<DisplayObject> child);

    std::vector<std::shared_ptr<DisplayObject>> children_;
    bool asleep_ = false; // nothing here and below has anything to do at a tick
};

} // namespace movie
