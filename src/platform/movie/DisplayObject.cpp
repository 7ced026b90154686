#include "platform/movie/DisplayObject.h"

#include "core/Scratch.h"
#include "platform/engine/ComponentType.h"
#include "platform/movie/DisplayContainer.h"
#include "platform/movie/Layout.h"
#include "platform/movie/Stage.h"

#include <numbers>

namespace movie {
namespace {

constexpr float kDegree = std::numbers::pi_v<float> / 180;

// The scale that gives `wanted` where a scale of 1 gives `unscaled` and other axes add `rest`. Keeps the direction.
float scaleFor(float wanted, float unscaled, float rest, float now) {
    return std::copysign(std::max(wanted - rest, 0.0f) / unscaled, now);
}

} // namespace

DisplayObject::Extras::~Extras() = default;

DisplayObject::~DisplayObject() { DisplayObject::setMask(nullptr); }

DisplayObject::Extras& DisplayObject::extras() {
    if (!extras_) extras_ = std::make_unique<Extras>();
    return *extras_;
}

void DisplayObject::detach() {
    if (parent_) parent_->cut(std::static_pointer_cast<DisplayObject>(shared_from_this()));
}

bool DisplayObject::isInside(const DisplayObject& other) const {
    for (const DisplayObject* object = this; object; object = object->parent_)
        if (object == &other) return true;
    return false;
}

void DisplayObject::collect(std::vector<std::shared_ptr<DisplayObject>>& subtree) {
    subtree.push_back(std::static_pointer_cast<DisplayObject>(shared_from_this()));
}

// ---- place

void DisplayObject::placeChanged() {
    matrixStale_ = true;
    if (parent_) parent_->invalidate();
}

void DisplayObject::setX(float x) { setPosition(x, y_); }
void DisplayObject::setY(float y) { setPosition(x_, y); }

void DisplayObject::setPosition(float x, float y) {
    if (x == x_ && y == y_) return;
    x_ = x;
    y_ = y;
    placeChanged();
}

void DisplayObject::setScaleX(float scale) { setScale(scale, scaleY_); }
void DisplayObject::setScaleY(float scale) { setScale(scaleX_, scale); }

void DisplayObject::setScale(float x, float y) {
    if (x == scaleX_ && y == scaleY_) return;
    scaleX_ = x;
    scaleY_ = y;
    placeChanged();
}

void DisplayObject::setRotation(float degrees) { setAngles(degrees, skew_); }

void DisplayObject::setAngles(float rotation, float skew) {
    if (rotation == rotation_ && skew == skew_) return;
    rotation_ = rotation;
    skew_ = skew;
    placeChanged();
}

void DisplayObject::setPlace(float x, float y, float scaleX, float scaleY, float rotation, float skew) {
    setPosition(x, y);
    setScale(scaleX, scaleY);
    setAngles(rotation, skew);
}

const Matrix& DisplayObject::matrix() const {
    if (!matrixStale_) return matrix_;
    matrixStale_ = false;
    matrix_ = placeMatrix(x_, y_, scaleX_, scaleY_, rotation_, skew_);
    return matrix_;
}

void DisplayObject::setMatrix(const Matrix& m) {
    x_ = m.tx;
    y_ = m.ty;
    scaleX_ = std::hypot(m.a, m.b);
    scaleY_ = std::hypot(m.c, m.d);
    // A mirror image is kept in the scale that leaves the smaller angle.
    const bool mirrored = m.determinant() < 0;
    if (mirrored && m.a < 0)
        scaleX_ = -scaleX_;
    else if (mirrored)
        scaleY_ = -scaleY_;
    const float first = scaleX_ == 0 ? 0 : std::atan2(m.b / scaleX_, m.a / scaleX_) / kDegree;
    const float second = scaleY_ == 0 ? first : std::atan2(-m.c / scaleY_, m.d / scaleY_) / kDegree;
    rotation_ = std::abs(first) < 1e-3f ? 0 : first;
    skew_ = std::abs(second - rotation_) < 1e-3f ? 0 : second - rotation_;
    placeChanged();
}

Matrix DisplayObject::globalMatrix() const { return parent_ ? parent_->globalMatrix() * matrix() : matrix(); }
Point DisplayObject::localToGlobal(Point point) const { return globalMatrix().apply(point); }
Point DisplayObject::globalToLocal(Point point) const { return globalMatrix().inverse().apply(point); }

float DisplayObject::mouseX() const { return stage_ ? globalToLocal(stage_->pointer()).x : 0; }
float DisplayObject::mouseY() const { return stage_ ? globalToLocal(stage_->pointer()).y : 0; }

// ---- size

const Extent& DisplayObject::extent() const {
    if (extentStale_) {
        extentStale_ = false;
        extent_ = measure();
    }
    return extent_;
}

void DisplayObject::invalidate() {
    // Whoever counts in a parent that has been measured since has been measured too: nothing above needs to hear twice.
    if (extentStale_) return;
    extentStale_ = true;
    if (parent_) parent_->invalidate();
}

Rect DisplayObject::extentInParent() const { return extent().empty() ? Rect{} : matrix().apply(extent_.rect()); }
Rect DisplayObject::bounds() const { return extent().rect(); }

Rect DisplayObject::bounds(const DisplayObject& space) const {
    if (&space == this) return bounds();
    if (&space == parent_) return matrix().apply(bounds());
    return (space.globalMatrix().inverse() * globalMatrix()).apply(bounds());
}

float DisplayObject::width() const { return extentInParent().width; }
float DisplayObject::height() const { return extentInParent().height; }
float DisplayObject::sourceWidth() const { return measureSource().rect().width * std::abs(scaleX_); }
float DisplayObject::sourceHeight() const { return measureSource().rect().height * std::abs(scaleY_); }

void DisplayObject::setWidth(float width) {
    if (resize(width, std::nullopt) || extent().empty()) return;
    const Rect r = extent_.rect();
    const float c = std::abs(std::cos(rotation_ * kDegree)), s = std::abs(std::sin(rotation_ * kDegree));
    // Turned on its side, the height makes the width.
    if (c >= s && r.width > 0)
        setScaleX(scaleFor(width, r.width * c, r.height * s * std::abs(scaleY_), scaleX_));
    else if (c < s && r.height > 0)
        setScaleY(scaleFor(width, r.height * s, r.width * c * std::abs(scaleX_), scaleY_));
}

void DisplayObject::setHeight(float height) {
    if (resize(std::nullopt, height) || extent().empty()) return;
    const Rect r = extent_.rect();
    const float c = std::abs(std::cos(rotation_ * kDegree)), s = std::abs(std::sin(rotation_ * kDegree));
    if (c >= s && r.height > 0)
        setScaleY(scaleFor(height, r.height * c, r.width * s * std::abs(scaleX_), scaleY_));
    else if (c < s && r.width > 0)
        setScaleX(scaleFor(height, r.width * s, r.height * c * std::abs(scaleY_), scaleX_));
}

bool DisplayObject::resize(std::optional<float>, std::optional<float>) { return false; }

float DisplayObject::left() const { return extent().empty() ? x_ : extentInParent().x; }
float DisplayObject::top() const { return extent().empty() ? y_ : extentInParent().y; }
float DisplayObject::right() const { return extent().empty() ? x_ : extentInParent().xMax(); }
float DisplayObject::bottom() const { return extent().empty() ? y_ : extentInParent().yMax(); }
void DisplayObject::setLeft(float to) { setX(x_ + to - left()); }
void DisplayObject::setTop(float to) { setY(y_ + to - top()); }
void DisplayObject::setRight(float to) { setX(x_ + to - right()); }
void DisplayObject::setBottom(float to) { setY(y_ + to - bottom()); }

float DisplayObject::globalX() const { return globalMatrix().tx; }
float DisplayObject::globalY() const { return globalMatrix().ty; }
float DisplayObject::globalWidth() const { return globalMatrix().apply(bounds()).width; }
float DisplayObject::globalHeight() const { return globalMatrix().apply(bounds()).height; }

void DisplayObject::setGlobalX(float x) {
    const Point place{x, globalY()}, local = parent_ ? parent_->globalToLocal(place) : place;
    setPosition(local.x, local.y);
}

void DisplayObject::setGlobalY(float y) {
    const Point place{globalX(), y}, local = parent_ ? parent_->globalToLocal(place) : place;
    setPosition(local.x, local.y);
}

void DisplayObject::setGlobalWidth(float width) {
    const float sign = std::copysign(1.0f, scaleX_);
    if (extent().empty()) return;
    setScaleX(sign);
    if (const float unscaled = globalWidth(); unscaled > 0) setScaleX(sign * width / unscaled);
}

void DisplayObject::setGlobalHeight(float height) {
    const float sign = std::copysign(1.0f, scaleY_);
    if (extent().empty()) return;
    setScaleY(sign);
    if (const float unscaled = globalHeight(); unscaled > 0) setScaleY(sign * height / unscaled);
}

// ---- look

void DisplayObject::setVisible(bool visible) {
    if (visible == visible_) return;
    visible_ = visible;
    if (parent_) parent_->invalidate();
}

void DisplayObject::setOverflow(Overflow overflow) {
    if (overflow == overflow_) return;
    overflow_ = overflow;
    if (parent_) parent_->invalidate();
}

const ColorTransform& DisplayObject::colorTransform() const {
    static const ColorTransform unchanged;
    return extras_ ? extras_->colorTransform : unchanged;
}

void DisplayObject::setColorTransform(const ColorTransform& transform) {
    if (!(transform == colorTransform())) extras().colorTransform = transform;
}

std::shared_ptr<DisplayObject> DisplayObject::mask() const { return extras_ ? extras_->mask.lock() : nullptr; }

void DisplayObject::setMask(const std::shared_ptr<DisplayObject>& mask) {
    const auto old = this->mask();
    if (old == mask) return;
    if (old) --old->masks_;
    if (mask) ++mask->masks_;
    extras().mask = mask;
}

const Rect* DisplayObject::clipRect() const { return extras_ && extras_->clipRect ? &*extras_->clipRect : nullptr; }

void DisplayObject::setClipRect(const std::optional<Rect>& rect) {
    if (rect || extras_) extras().clipRect = rect;
}

// ---- input

bool DisplayObject::isPressed() const { return stage_ && stage_->isPressed(*this); }

bool DisplayObject::takesCamera() const {
    for (const DisplayObject* object = this; object; object = object->parent_)
        if (!object->blocksCamera) return false;
    return true;
}

DisplayObject* DisplayObject::pickIn(Point parentPoint) {
    if (!visible_ || culled || !mouseEnabled || masks_ > 0 || matrix().determinant() == 0) return nullptr;
    const Point point = matrix().inverse().apply(parentPoint);
    if (const Rect* clip = clipRect(); clip && !clip->contains(point)) return nullptr;
    if (const auto shown = mask()) {
        const Point global = localToGlobal(point);
        // Only the mask's drawing counts, not whether it could be pressed.
        if (!shown->covers(shown->globalToLocal(global))) return nullptr;
    }
    return pick(point);
}

// ---- for game code

DisplayOwner* DisplayObject::owner() const {
    return extras_ && !extras_->ownerLife.expired() ? extras_->owner : nullptr;
}

void DisplayObject::setOwner(DisplayOwner* owner) {
    if (!owner && !extras_) return;
    extras().owner = owner;
    extras().ownerLife = owner ? owner->life() : std::weak_ptr<const void>();
}

const UserData* DisplayObject::userData() const { return extras_ ? extras_->userData.get() : nullptr; }

void DisplayObject::setUserData(std::shared_ptr<const UserData> data) {
    if (data || extras_) extras().userData = std::move(data);
}

std::string DisplayObject::ToString() const {
    std::string kind = engine::ComponentType::nameOf(typeid(*this));
    if (const std::size_t dot = kind.rfind('.'); dot != std::string::npos) kind.erase(0, dot + 1);
    return kind + " \"" + name.text() + "\"" + (visible_ ? "" : ", hidden");
}

Lengths* DisplayObject::lengths() const { return extras_ ? extras_->lengths.get() : nullptr; }
void DisplayObject::setLengths(std::unique_ptr<Lengths> lengths) { extras().lengths = std::move(lengths); }

void DisplayObject::route(Event& event) {
    if (!event.bubbles) return EventDispatcher::route(event);
    // Handlers may take the tree apart: the way of the event is settled, and alive, before the first one runs.
    QuenCore::Scratch<std::shared_ptr<EventDispatcher>> path;
    for (DisplayObject* object = parent_; object; object = object->parent_) path->push_back(object->shared_from_this());
    const auto deliverAt = [&](std::size_t i, Phase phase) {
        static_cast<DisplayObject&>(*(*path)[i]).deliver(event, phase);
    };
    for (std::size_t i = path->size(); i-- > 0;) deliverAt(i, Phase::Capture);
    EventDispatcher::route(event);
    for (std::size_t i = 0; i < path->size(); ++i) deliverAt(i, Phase::Target);
}

void DisplayObject::broadcast(Event& event) { dispatch(event); }

} // namespace movie
