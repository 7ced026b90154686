/*
 * Shows a list of any length through a small set of clips made from one prototype. UpdateElements
 * measures the elements and lays them out from the start. After that MoveTo is the way to every
 * other place: it clamps the position, finds the element that begins there, renders the clips
 * again if that element is a new one and shifts "contents" by the rest. The drag handlers and the
 * coasting in update both end in MoveTo. The position isn't stored but read back from the clip, so
 * the base position and the shift of "contents" must change together.
 */
#include "ui/widgets/ScrollAreaTiled.h"

#include "core/Errors.h"
#include "platform/movie/Stage.h"
#include "ui/widgets/ScrollArea.h"

#include <numeric>

namespace ZOL {

using movie::MovieClip;

ScrollAreaTiled::ScrollAreaTiled(const Clip& movie, Direction direction, Callbacks callbacks, float padding,
                                 float elementSize)
    : _movie(movie), Contents(movie ? movie->child<MovieClip>("contents") : nullptr), direction(direction),
      callbacks(std::move(callbacks)), padding(padding), elementFixedSize(elementSize) {
    const Clip prototype = movie ? movie->child<MovieClip>("item") : nullptr;
    const Clip window = movie ? movie->child<MovieClip>("clip") : nullptr;
    if (!Contents || !prototype || !window)
        throw QuenCore::ArgumentError("a tiled list needs \"contents\", \"item\", \"clip\"");
    const bool isHorizontal = direction == Direction::HORIZONTAL;
    if (elementFixedSize <= 0) elementFixedSize = isHorizontal ? prototype->width() : prototype->height();
    // The count of clips below divides by this size, so zero must not get past here.
    if (elementFixedSize <= 0) throw QuenCore::ArgumentError("the elements of a tiled list have no size");
    const movie::Rect clipRect = window->bounds(*movie);
    viewport = isHorizontal ? clipRect.width : clipRect.height;
    movie->setClipRect(clipRect);
    // The local pointers keep both clips alive; the prototype is still copied in the loop below.
    movie->removeChild(prototype);
    movie->removeChild(window);

    // Two clips more than fill the window, as the first may be partly scrolled out. A window of
    // 100 and elements of 30 give 4 + 2 = 6; scrolled by 29, the window touches five of them.
    const int count = static_cast<int>(std::ceil(viewport / elementFixedSize)) + 2;
    for (int i = 0; i < count; i++) {
        const Clip item = prototype->newInstance();
        Contents->addChild(item);
        item->add("click", movie::Listener(this, &ScrollAreaTiled::onItemClicked));
        // The parameter of the same name has been moved from, so this must be the member.
        if (this->callbacks.prepare) this->callbacks.prepare(item);
        item->setVisible(false);
        items.push_back(item);
    }

    movie->add("mouseDown", movie::Listener(this, &ScrollAreaTiled::dragBegin));
    movie->add("mouseUp", movie::Listener(this, &ScrollAreaTiled::onMouseUp), true); // before the elements hear of it
    movie->add("click", movie::Listener(this, &ScrollAreaTiled::onClick), true);
    movie->add("removedFromStage", movie::Listener(this, &ScrollAreaTiled::leaveStage));
    if (!movie->stage()) return;
    // Held so that leaveStage can still take the listeners off after the movie has left its stage.
    _stage = std::static_pointer_cast<movie::Stage>(movie->stage()->shared_from_this());
    // A finger may leave the movie during a drag, so its moves and its release are heard on the
    // stage.
    _stage->add("mouseMove", movie::Listener(this, &ScrollAreaTiled::dragUpdate));
    _stage->add("mouseUp", movie::Listener(this, &ScrollAreaTiled::dragEnd));
    _stage->add("enterFrame", movie::Listener(this, &ScrollAreaTiled::update));
}

ScrollAreaTiled::~ScrollAreaTiled() { leaveStage(); }

// Runs when the movie leaves the stage and again from the destructor; the null pointer makes the
// second call do nothing. Without it the stage would go on calling a dead object.
void ScrollAreaTiled::leaveStage() {
    if (!_stage) return;
    _stage->remove("mouseMove", movie::Listener(this, &ScrollAreaTiled::dragUpdate));
    _stage->remove("mouseUp", movie::Listener(this, &ScrollAreaTiled::dragEnd));
    _stage->remove("enterFrame", movie::Listener(this, &ScrollAreaTiled::update));
    _stage = nullptr;
}

// ---- elements

float ScrollAreaTiled::extentOf(int index) const {
    // layOut also asks for places behind the last element, which get the fixed size.
    const bool isKnown = index >= 0 && index < static_cast<int>(elementSizes.size());
    return (isKnown ? elementSizes[static_cast<std::size_t>(index)] : elementFixedSize) + padding;
}

void ScrollAreaTiled::UpdateElements(int numElements) {
    elementSizes.clear();
    for (int i = 0; callbacks.calcSize && i < numElements; i++) elementSizes.push_back(callbacks.calcSize(i));
    numActiveElements = numElements;
    // Three elements of 30 with a padding of 5 give -5 + 3 * 35 = 100. An empty list gives -5,
    // which MoveTo evens out.
    totalSize = -padding; // none behind the last one
    for (int i = 0; i < numElements; i++) totalSize += extentOf(i);
    // MoveTo(0) wouldn't do instead: it renders nothing while the first index stays the same, and
    // new data would not show.
    currentBaseIndex = 0;
    currentBasePosition = 0;
    layOut(true);
    moveContents(0);
}

void ScrollAreaTiled::layOut(bool showsSelected) {
    // Places count from the base element, not from the start of the list, so the first clip is at
    // 0. Sizes of 30 and 50 with a padding of 5 put the next two at 35 and 90, or at -35 and -90
    // when the list grows upwards.
    float place = 0;
    int index = currentBaseIndex;
    for (const Clip& item : items) {
        item->setPosition(direction == Direction::HORIZONTAL ? place : 0, direction == Direction::VERTICAL ? place
                                                                          : direction == Direction::VERTICAL_INVERSE
                                                                              ? -place
                                                                              : 0);
        const bool exists = index < numActiveElements;
        item->setVisible(exists);
        if (exists && callbacks.render) callbacks.render(index, showsSelected && index == currentSelectedIndex, item);
        place += extentOf(index++);
    }
}

ScrollAreaTiled::Place ScrollAreaTiled::findIndex(float position) const {
    Place place{0, 0};
    // With equal elements a division is enough: at 80 with an extent of 35 the index is 2 and the
    // base 70. The loop below then has nothing to do. Expects a position that isn't negative,
    // which MoveTo sees to.
    if (elementSizes.empty()) {
        place.index = static_cast<int>(position / extentOf(0));
        place.base = static_cast<float>(place.index) * extentOf(0);
    }
    // Extents of 35, 55 and 25 take position 80 to index 1 with base 35, as the next element
    // begins at 90. The last element is never passed.
    while (place.index + 1 < static_cast<int>(elementSizes.size()) && place.base + extentOf(place.index) <= position)
        place.base += extentOf(place.index++);
    return place;
}

int ScrollAreaTiled::FindIndexOf(const movie::DisplayObject& clip) const {
    for (std::size_t i = 0; i < items.size(); i++)
        if (items[i].get() == &clip) return static_cast<int>(i) + currentBaseIndex;
    return -1;
}

// ---- position

void ScrollAreaTiled::moveContents(float offset) {
    if (direction == Direction::HORIZONTAL)
        Contents->setX(-offset);
    else
        Contents->setY(direction == Direction::VERTICAL ? -offset : offset);
}

float ScrollAreaTiled::Position() const {
    const float offset = direction == Direction::HORIZONTAL ? -Contents->x()
                         : direction == Direction::VERTICAL ? -Contents->y()
                                                            : Contents->y();
    return currentBasePosition + offset;
}

void ScrollAreaTiled::MoveTo(float position) {
    // A list shorter than its window would have an upper limit below 0, which std::clamp doesn't
    // allow; it stays at 0 instead.
    position = std::clamp(position, 0.0f, std::max(0.0f, totalSize - viewport));
    const Place place = findIndex(position);
    currentBasePosition = place.base;
    if (std::exchange(currentBaseIndex, place.index) != place.index) layOut(false);
    moveContents(position - place.base);
}

void ScrollAreaTiled::update() {
    if (dragActive) {
        // The way covered since the last frame. A finger that rests before it lets go leaves no
        // momentum.
        dragMomentum = Position() - dragLastPosition;
        dragLastPosition = Position();
    } else if (std::abs(dragMomentum) > 0.01f) {
        constexpr float kDragMomentumFalloff = 0.85f;
        // A last step of 10 goes on with 8.5, then 7.2 and so on, about 57 in sum.
        dragMomentum *= kDragMomentumFalloff;
        MoveTo(Position() + dragMomentum);
    }
}

// ---- finger

// Grows against the direction in which the list does.
float ScrollAreaTiled::pointerAt(const movie::MouseEvent& e) const {
    const movie::Point point = _movie->globalToLocal({e.x, e.y});
    return direction == Direction::HORIZONTAL ? -point.x : direction == Direction::VERTICAL ? -point.y : point.y;
}

void ScrollAreaTiled::dragBegin(movie::MouseEvent& e) {
    if (dragActive) return;
    dragActive = true;
    dragTouchID = e.touchId;
    dragMouseStartPosition = dragMouseLastPosition = pointerAt(e);
    // Starts both from the present place, so that the first frame of the drag doesn't take an
    // older position for movement.
    dragPanelStartPosition = dragLastPosition = Position();
}

void ScrollAreaTiled::dragUpdate(movie::MouseEvent& e) {
    if (!dragActive || e.touchId != dragTouchID) return;
    dragMouseLastPosition = pointerAt(e);
    // Reckoned from where the drag began and not from the last move: a finger that went beyond an
    // end and returns finds the list under it as before.
    MoveTo(dragPanelStartPosition + dragMouseLastPosition - dragMouseStartPosition);
}

void ScrollAreaTiled::dragEnd(movie::MouseEvent& e) {
    if (!dragActive || e.touchId != dragTouchID) return;
    dragActive = false;
    // Kept for the click that follows the release, which onClick then cancels once.
    if (isBeyondClick()) dragged = true;
}

bool ScrollAreaTiled::isBeyondClick() const {
    constexpr float kMouseClickCancelThreshold = 8;
    return std::abs(dragMouseLastPosition - dragMouseStartPosition) > kMouseClickCancelThreshold;
}

void ScrollAreaTiled::onMouseUp(movie::Event& e) {
    // Needs dragActive, so it has to run before dragEnd clears it.
    if (dragActive && isBeyondClick()) releaseButtons(e, *_movie);
}

void ScrollAreaTiled::onClick(movie::Event& e) {
    if (std::exchange(dragged, false)) e.cancel();
}

void ScrollAreaTiled::onItemClicked(movie::Event& e) {
    if (const auto* clip = dynamic_cast<movie::DisplayObject*>(e.currentTarget))
        currentSelectedIndex = FindIndexOf(*clip);
}

} // namespace ZOL
