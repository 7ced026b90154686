#include "platform/movie/DisplayContainer.h"

#include "platform/movie/draw/Painter.h"

namespace movie {

DisplayContainer::~DisplayContainer() {
    for (const auto& child : children_) {
        child->parent_ = nullptr;
        child->setStage(nullptr);
    }
}

std::shared_ptr<DisplayObject> DisplayContainer::childAt(int index) const {
    return index >= 0 && index < childCount() ? children_[static_cast<std::size_t>(index)] : nullptr;
}

int DisplayContainer::indexOf(const DisplayObject& child) const {
    for (std::size_t i = 0; i < children_.size(); ++i)
        if (children_[i].get() == &child) return static_cast<int>(i);
    return -1;
}

std::shared_ptr<DisplayObject> DisplayContainer::child(std::string_view name) const {
    if (name.empty()) return nullptr;
    for (const auto& child : children_)
        if (child->name == name) return child;
    return nullptr;
}

std::shared_ptr<DisplayObject> DisplayContainer::find(std::string_view path) const {
    const std::size_t slash = path.find('/');
    const std::shared_ptr<DisplayObject> first = child(path.substr(0, slash));
    if (slash == std::string_view::npos) return first;
    const auto* container = dynamic_cast<const DisplayContainer*>(first.get());
    return container ? container->find(path.substr(slash + 1)) : nullptr;
}

void DisplayContainer::addChild(const std::shared_ptr<DisplayObject>& child) { addChildAt(child, childCount()); }

void DisplayContainer::addChildAt(const std::shared_ptr<DisplayObject>& child, int index) {
    if (!child || isInside(*child)) return;
    const std::shared_ptr<DisplayObject> kept = child; // the caller's may be the one in the old parent's list
    if (kept->parent_) kept->parent_->take(kept);
    insert(kept, index);
}

void DisplayContainer::insert(std::shared_ptr<DisplayObject> child, int index) {
    index = std::clamp(index, 0, childCount());
    child->parent_ = this;
    if (child->stage() != stage()) child->setStage(stage());
    children_.insert(children_.begin() + index, std::move(child));
    wake();
    invalidate();
}

void DisplayContainer::addChildInPlace(const std::shared_ptr<DisplayObject>& child) {
    if (!child) return;
    const Matrix place = child->globalMatrix();
    addChild(child);
    child->setMatrix(globalMatrix().inverse() * place);
}

void DisplayContainer::take(const std::shared_ptr<DisplayObject>& child) {
    std::erase(children_, child);
    child->parent_ = nullptr;
    invalidate();
}

// Takes a child away for good: its whole subtree hears of leaving the stage, when the link is cut already.
void DisplayContainer::cut(std::shared_ptr<DisplayObject> child) {
    const bool leaves = child->stage() != nullptr;
    take(child);
    if (!leaves) return;
    child->setStage(nullptr);
    std::vector<std::shared_ptr<DisplayObject>> subtree;
    child->collect(subtree);
    static const Name removed("removedFromStage");
    for (const auto& object : subtree) {
        if (!object->hasListener(removed)) continue;
        Event event(removed);
        object->dispatch(event);
    }
}

void DisplayContainer::removeChild(const std::shared_ptr<DisplayObject>& child) {
    if (child && child->parent_ == this) cut(child);
}

void DisplayContainer::removeAllChildren() {
    const auto all = children_; // handlers may add new ones
    for (const auto& child : all)
        if (child->parent_ == this) cut(child);
}

void DisplayContainer::setChildrenOverflow(Overflow overflow) {
    for (const auto& child : children_) child->setOverflow(overflow);
}

void DisplayContainer::releaseGraphics() {
    releaseOwnGraphics();
    for (const auto& child : children_) {
        if (auto* container = dynamic_cast<DisplayContainer*>(child.get()))
            container->releaseGraphics();
        else
            child->releaseOwnGraphics();
    }
}

void DisplayContainer::broadcast(Event& event) {
    const auto all = children_;
    for (const auto& child : all) {
        if (event.isCancelled()) return;
        child->broadcast(event);
    }
    if (!event.isCancelled()) dispatch(event);
}

Extent DisplayContainer::measure() const {
    Extent extent;
    for (const auto& child : children_) {
        if (!child->visible() || child->overflow() == Overflow::VISIBLE || child->extent().empty()) continue;
        extent.add(child->extentInParent());
    }
    return extent;
}

Extent DisplayContainer::measureSource() const { return {}; }

void DisplayContainer::draw(Painter& painter) {
    for (const auto& child : children_) painter.draw(*child);
}

DisplayObject* DisplayContainer::pick(Point point) {
    for (std::size_t i = children_.size(); i-- > 0;)
        if (DisplayObject* hit = children_[i]->pickIn(point)) return mouseChildren ? hit : this;
    return nullptr;
}

bool DisplayContainer::covers(Point point) const {
    for (const auto& child : children_)
        if (child->visible() && child->covers(child->matrix().inverse().apply(point))) return true;
    return false;
}

void DisplayContainer::addToMask(const Matrix& matrix, MaskOutline& mask) const {
    for (const auto& child : children_)
        if (child->visible()) child->addToMask(matrix * child->matrix(), mask);
}

void DisplayContainer::setStage(Stage* stage) {
    DisplayObject::setStage(stage);
    for (const auto& child : children_) child->setStage(stage);
}

void DisplayContainer::findTicking(std::vector<std::shared_ptr<MovieClip>>& clips) {
    if (asleep_) return;
    const std::size_t before = clips.size();
    addIfTicking(clips);
    for (const auto& child : children_) child->findTicking(clips);
    asleep_ = clips.size() == before;
}

// Above somebody awake nobody sleeps.
void DisplayContainer::wake() {
    for (DisplayContainer* object = this; object && object->asleep_; object = object->parent()) object->asleep_ = false;
}

void DisplayContainer::collect(std::vector<std::shared_ptr<DisplayObject>>& subtree) {
    DisplayObject::collect(subtree);
    for (const auto& child : children_) child->collect(subtree);
}

} // namespace movie
