#include "ui/widgets/ScrollArea.h"

#include "core/Errors.h"
#include "platform/engine/Clock.h"
#include "platform/movie/StageHost.h"
#include "ui/ScreenManager.h"

namespace ZOL {

using movie::MovieClip;

namespace {

constexpr float kSwipeMomentum = 2000; // squared
constexpr float kElasticCoeff = 0.3f;
constexpr float kStill = 0.01f;

movie::Point times(movie::Point a, movie::Point b) { return {a.x * b.x, a.y * b.y}; }
float squaredLength(movie::Point p) { return p.x * p.x + p.y * p.y; }

movie::Point factorsOf(ScrollArea::Direction direction) {
    using Direction = ScrollArea::Direction;
    return {direction == Direction::HORIZONTAL || direction == Direction::BOTH ? 1.0f : 0.0f,
            direction == Direction::VERTICAL || direction == Direction::BOTH ? 1.0f : 0.0f};
}

// The one on which the finger goes on when it leaves the area.
std::shared_ptr<movie::Stage> stageOf(const MovieClip& movie) {
    const ScreenManager* screens = ScreenManager::instance();
    if (screens && screens->mainClip()) return screens->mainClip()->stage();
    return movie.stage() ? std::static_pointer_cast<movie::Stage>(movie.stage()->shared_from_this()) : nullptr;
}

} // namespace

void releaseButtons(const movie::Event& mouseUp, const movie::DisplayObject& top) {
    std::vector<std::shared_ptr<movie::EventDispatcher>> pressed;
    for (auto* object = dynamic_cast<movie::DisplayObject*>(mouseUp.target); object; object = object->parent()) {
        const auto* sprite = dynamic_cast<movie::Sprite*>(object);
        if (sprite && sprite->buttonMode) {
            pressed.push_back(object->shared_from_this());
            // A button that takes its presses on a "collider" listens one level up.
            if (object->parent()) pressed.push_back(object->parent()->shared_from_this());
        }
        if (object == &top) break;
    }
    for (const auto& object : pressed) {
        movie::MouseEvent leave("mouseLeave", false);
        object->dispatch(leave);
    }
}

bool isScroll(movie::Point way) { return way.length() > movie::Stage::kSlip * movie::Screen::current().scale(); }

ScrollArea::ScrollArea(const Clip& movie, Direction direction, bool hardClampOnDrag)
    : Contents(movie ? movie->child<MovieClip>("contents") : nullptr), hardClampOnDrag(hardClampOnDrag), _movie(movie),
      dragDeltaMultiplier(factorsOf(direction)) {
    if (!Contents) throw ArgumentError("a scroll area needs a clip \"contents\"");
    _movie->add("removedFromStage", movie::Listener(this, &ScrollArea::onRemoved));
    if (const auto bar = _movie->child<MovieClip>("scroll_bar")) bar->setVisible(false);
    Contents->mouseEnabled = Contents->mouseChildren = true;
    Contents->hitsWholeArea = true; // gaps between rows too
    Contents->setOwner(this);
    Reset();
    if (const auto window = _movie->child("clip")) {
        SetClipRect(window->bounds(*_movie));
        window->alpha = 0;
        _window = window;
        _windowHeight = window->height();
    } else {
        clipRect = Clamp;
    }
    setEnabled(true);
}

ScrollArea::~ScrollArea() { setEnabled(false); }

// ---- limits

void ScrollArea::Reset() {
    updateClamp();
    JumpToLocal({Clamp.x, Clamp.y});
    _dragging = _dragged = _clamping = false;
    lerpTime = 0;
    dragMomentum = swipeDirection = {};
}

void ScrollArea::updateClamp() {
    Point window{clipRect.width, clipRect.height};
    if (!hasClipRect) {
        const movie::Stage* stage = _movie->stage();
        window = stage ? fromGlobal({stage->screenWidth(), stage->screenHeight()}) : Point{};
    }
    Clamp = {0, 0, std::max(0.0f, Contents->width() - window.x), std::max(0.0f, Contents->height() - window.y)};
    _spare = std::max(0.0f, window.y - Contents->height());
}

// Owners may have set the clip and the limit by hand: both change by as much as the window has grown with the screen.
void ScrollArea::followWindow() {
    if (!_window || _window->height() == _windowHeight) return;
    const float growth = _window->height() - std::exchange(_windowHeight, _window->height());
    Rect clip = clipRect;
    clip.height += growth;
    SetClipRect(clip);
    Clamp.height = (Clamp.height == 0 ? -_spare : Clamp.height) - growth;
    onMoveTo(Position()); // rows for the new part
    ForceJumpToLocal(Position(), true, true);
}

void ScrollArea::SetClipRect(const Rect& rect) {
    clipRect = rect;
    hasClipRect = true;
    _movie->setClipRect(rect);
}

ScrollArea::Point ScrollArea::ClampLocal(Point position) const {
    return {std::clamp(position.x, Clamp.x, Clamp.x + std::max(0.0f, Clamp.width)),
            std::clamp(position.y, Clamp.y, Clamp.y + std::max(0.0f, Clamp.height))};
}

// ---- moves

ScrollArea::Point ScrollArea::fromGlobal(Point global) const {
    const auto* parent = Contents->parent();
    return parent ? parent->globalToLocal(global) : global;
}

void ScrollArea::ForceJumpToLocal(Point position, bool useDragDeltaMultiplier, bool doClamp) {
    if (doClamp) position = ClampLocal(position);
    if (!useDragDeltaMultiplier || dragDeltaMultiplier.x > 0) Contents->setX(-position.x);
    if (!useDragDeltaMultiplier || dragDeltaMultiplier.y > 0) Contents->setY(-position.y);
    onMoveTo(Position());
}

void ScrollArea::JumpToLocal(Point position) {
    _lerping = false;
    ForceJumpToLocal(position, true, true);
}

void ScrollArea::reveal(const movie::DisplayObject& part) {
    for (const movie::DisplayObject* clip = &part; clip; clip = clip->parent()) {
        auto* area = dynamic_cast<ScrollArea*>(clip->owner());
        if (!area) continue;
        const Rect place = part.bounds(*area->Contents), &window = area->clipRect;
        const Point offset = Point{place.x, place.y} - area->Position();
        const bool isInWindow = offset.x >= 0 && offset.x + place.width <= window.width && offset.y >= 0 &&
                                offset.y + place.height <= window.height;
        // The hub's bar may lie over the window's end.
        if (!isInWindow || (part.stage() && ScreenManager::coverOf(part)))
            area->JumpToLocal(
                {place.x + (place.width - window.width) / 2, place.y + (place.height - window.height) / 2});
    }
}

void ScrollArea::DragToLocal(Point position) {
    const Point inside = ClampLocal(position);
    ForceJumpToLocal(inside + (position - inside) * kElasticCoeff, true, false);
}

void ScrollArea::moveByDrag(Point position) {
    if (hardClampOnDrag)
        JumpToLocal(position);
    else
        DragToLocal(position);
}

void ScrollArea::TweenToLocal(Point position, float lerpScale, bool doClamp) {
    const Point target = doClamp ? ClampLocal(position) : position;
    if (target == Position()) return;
    smoothTarget = target;
    _lerping = true;
    lerpTime = 0;
    this->lerpScale = lerpScale;
    dragMomentum = {};
}

// ---- each frame

void ScrollArea::onUpdate(float dt) {
    followWindow();
    if (_dragging) {
        _lerping = false;
        lerpTime = 0;
        lerpScale = 1;
        // The movement of the last two updates.
        dragMomentum =
            times(Position() - dragPanelLastPositions[1], dragDeltaMultiplier) * (1 / engine::Clock::usualFrames());
        dragPanelLastPositions = {Position(), dragPanelLastPositions[0]};
    } else if (!_lerping || !advanceLerp(dt)) {
        coast();
    }
    doAfterUpdate();
}

bool ScrollArea::advanceLerp(float dt) {
    lerpTime += lerpScale * dt;
    ForceJumpToLocal(Position() + (smoothTarget - Position()) * std::min(lerpTime, 1.0f), true, !_bounceBack);
    if (lerpTime <= 1) return true;
    lerpTime = 0;
    _lerping = _clamping = false;
    return false;
}

void ScrollArea::coast() {
    const Point inside = ClampLocal(Position());
    // An axis that can't move can't come back either.
    const Point outside = times(Position() - inside, dragDeltaMultiplier);
    _bounceBack = std::abs(outside.x) > kStill || std::abs(outside.y) > kStill;
    if (_bounceBack) {
        _clamping = true;
        _dragged = false;
        TweenToLocal(inside, 1.5f);
    } else if (squaredLength(dragMomentum) > kStill) {
        constexpr float kDragMomentumFalloff = 0.83f;
        const float kept = std::pow(kDragMomentumFalloff, engine::Clock::usualFrames());
        const Point way = dragMomentum * ((1 - kept) * kDragMomentumFalloff / (1 - kDragMomentumFalloff));
        dragMomentum = dragMomentum * kept;
        moveByDrag(Position() + way);
    } else {
        _dragged = false;
    }
}

// ---- finger

void ScrollArea::setEnabled(bool enabled) {
    if (enabled == Enabled()) return;
    const movie::Listener begin(this, &ScrollArea::dragBegin);
    const movie::Listener release(this, &ScrollArea::onMouseUp), click(this, &ScrollArea::onClick);
    const movie::Listener update(this, &ScrollArea::dragUpdate), end(this, &ScrollArea::onFingerUp);
    const movie::Listener wheel(this, &ScrollArea::onWheel);
    if (enabled) {
        _stage = stageOf(*_movie);
        if (!_stage) return;
        _movie->add("mouseDown", begin);
        _movie->add("mouseUp", release, true); // before the rows hear of it
        _movie->add("click", click, true);
        _movie->add("mouseWheel", wheel);
        _stage->add("mouseMove", update);
        _stage->add("mouseUp", end);
    } else {
        _movie->remove("mouseDown", begin);
        _movie->remove("mouseUp", release, true);
        _movie->remove("click", click, true);
        _movie->remove("mouseWheel", wheel);
        _stage->remove("mouseMove", update);
        _stage->remove("mouseUp", end);
        _stage = nullptr;
        _dragging = false; // the release won't be heard
    }
}

void ScrollArea::EnableClipDrag(const Clip& clip) {
    if (clip) clip->add("mouseDown", movie::Listener(this, &ScrollArea::dragBegin));
}

void ScrollArea::dragBegin(movie::MouseEvent& e) {
    if (_dragging && e.touchId != _finger && _dragged) return; // one that only rests gives way
    _finger = e.touchId;
    _lerping = _dragged = false;
    _dragging = true;
    dragMouseStartPosition = {e.x, e.y};
    dragPanelStartPosition = Position();
    dragMomentum = swipeDirection = {};
    dragPanelLastPositions = {Position(), Position()};
}

void ScrollArea::dragUpdate(movie::MouseEvent& e) {
    if (!_dragging || e.touchId != _finger) return;
    const Point finger{e.x, e.y};
    _dragged = _dragged || isScroll(finger - dragMouseStartPosition);
    const Point offset = fromGlobal(dragMouseStartPosition) - fromGlobal(finger);
    moveByDrag(filterDragMovement(dragDeltaMultiplier, dragPanelStartPosition, offset));
}

ScrollArea::Point ScrollArea::filterDragMovement(Point dragDeltaMultiplier, Point start, Point offset) const {
    return times(start + offset, dragDeltaMultiplier);
}

void ScrollArea::onFingerUp(movie::MouseEvent& e) {
    if (!_dragging || e.touchId == _finger) dragEnd();
}

void ScrollArea::dragEnd() {
    if (_dragging) {
        _dragging = false;
        if (!_dragged) dragMomentum = {}; // a tap leaves the list where it is
        if (squaredLength(dragMomentum) > kSwipeMomentum) setSwipeDirection();
    }
    onDragEnd(Position());
}

void ScrollArea::setSwipeDirection() {
    const auto [x, y] = dragMomentum;
    if (std::abs(x) > std::abs(y))
        swipeDirection = {x > 0 ? -1.0f : 1.0f, 0};
    else if (std::abs(y) > std::abs(x))
        swipeDirection = {0, y > 0 ? -1.0f : 1.0f};
    else
        swipeDirection = dragMomentum = {};
}

// At its end a list leaves the wheel to the one that it lies in.
void ScrollArea::onWheel(movie::MouseEvent& e) {
    constexpr float kNotch = 160;
    if (_dragging) return;
    const Point before = Position();
    const float way = -e.notches * kNotch;
    dragMomentum = {};
    JumpToLocal(before + (dragDeltaMultiplier.y > 0 ? Point{0, way} : Point{way, 0}));
    if (Position() != before) e.cancel();
}

// Buttons act on the release, other rows on the click after it.
void ScrollArea::onMouseUp(movie::Event& e) {
    if (_dragging && _dragged) releaseButtons(e, *_movie);
}

void ScrollArea::onClick(movie::Event& e) {
    if (_dragged) e.cancel();
}

} // namespace ZOL
