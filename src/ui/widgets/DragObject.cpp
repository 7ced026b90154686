/*
 * Lets a finger carry a part of a clip over a root layer and drop it on a target. A press moves
 * the part to the root; during the drag findTarget() sends a "dragQuery" to what lies under the
 * pointer, and a DragTarget that takes it writes itself into the event. On release a "dragDrop"
 * goes the same way, and only the target named in it acts. _stage is set from press to release, so
 * it also marks a press under way. init() must run after construction, or no press is heard.
 */
#include "ui/widgets/DragObject.h"

#include "core/Errors.h"
#include "platform/movie/Stage.h"

namespace ZOL {

using movie::MovieClip;

namespace {

// Falls back to the whole clip when it has no child of that name. It throws on null, before the
// constructor's own body runs.
DragObject::Clip partOf(const DragObject::Clip& clip, std::string_view name) {
    if (!clip) throw QuenCore::ArgumentError("nothing to drag");
    const auto part = clip->child<MovieClip>(name);
    return part ? part : clip;
}

} // namespace

// ---- what is dragged

DragObject::DragObject(std::shared_ptr<movie::DisplayContainer> root, const Clip& clip, std::string_view dragPart)
    : _movie(clip), _dragPart(partOf(clip, dragPart)), _root(std::move(root)) {
    if (!_root) throw QuenCore::ArgumentError("no layer to drag on");
}

DragObject::~DragObject() { leaveStage(); }

void DragObject::init() {
    _movie->buttonMode = true;
    _movie->add("mouseDown", movie::Listener(this, &DragObject::onMouseDown));
    onVisualStateChange(VisualState::NORMAL);
}

void DragObject::onVisualStateChange(VisualState state) {
    _dragPart->alpha = state == VisualState::DRAGGING ? 0.4f : state == VisualState::DRAGGING_CAN_DROP ? 0.8f : 1;
}

void DragObject::onMouseDown(movie::MouseEvent& e) {
    if (_stage || !_root->stage()) return; // by another finger
    _stage = std::static_pointer_cast<movie::Stage>(_root->stage()->shared_from_this());
    _finger = e.touchId;
    // What can't be picked up only looks pressed until release: it stays in its parent, and no
    // moves are listened to.
    if (!canPickup()) {
        onVisualStateChange(VisualState::PRESSED);
        _stage->add("mouseUp", movie::Listener(this, &DragObject::onPressEnd));
        return;
    }
    _hasDragged = false;
    _container = _dragPart->parent() ? std::static_pointer_cast<movie::DisplayContainer>(
                                           _dragPart->parent()->movie::EventDispatcher::shared_from_this())
                                     : nullptr;
    // Read before the part changes its parent, since restore() puts it back with coordinates that
    // count from the old one.
    _originalPosition = {_dragPart->x(), _dragPart->y()};
    _root->addChildInPlace(_dragPart);
    _lastTouchPos = _root->globalToLocal({e.x, e.y});
    _dragPart->mouseEnabled = false; // the finger reaches what lies below
    _stage->add("mouseMove", movie::Listener(this, &DragObject::onMouseMove));
    _stage->add("mouseUp", movie::Listener(this, &DragObject::onMouseUp));
    // With the same event the movement is zero, so the part stays put, but its look and target are
    // set at once.
    onMouseMove(e);
    onPickup();
    findTarget();
}

void DragObject::onPressEnd(movie::MouseEvent& e) {
    if (e.touchId != _finger) return;
    leaveStage();
    onVisualStateChange(VisualState::NORMAL);
}

void DragObject::onMouseMove(movie::MouseEvent& e) {
    if (e.touchId != _finger) return;
    findTarget();
    const movie::Point point = _root->globalToLocal({e.x, e.y}), movement = point - _lastTouchPos;
    // Moves by the difference, so the part keeps its distance to the finger: when that goes from
    // (100, 50) to (104, 53), a part at (20, 20) goes to (24, 23).
    _dragPart->setPosition(_dragPart->x() + movement.x, _dragPart->y() + movement.y);
    // The length is squared, so a single move of more than 0.1 counts; once true, it stays so
    // until the next pickup.
    if (movement.lengthSquared() > 0.01f) _hasDragged = true;
    _lastTouchPos = point;
    onMove();
}

// Asks what lies under the finger, and gives it.
std::shared_ptr<movie::DisplayObject> DragObject::findTarget() {
    if (!_stage) return nullptr;
    const auto under = _stage->objectUnder(_stage->pointer());
    std::shared_ptr<movie::EventDispatcher> accepted;
    if (under) {
        movie::DragEvent query("dragQuery");
        query.source = shared_from_this();
        under->dispatch(query);
        accepted = query.acceptedTarget;
    }
    setTarget(accepted);
    onVisualStateChange(_target ? VisualState::DRAGGING_CAN_DROP : VisualState::DRAGGING);
    return under;
}

void DragObject::setTarget(std::shared_ptr<movie::EventDispatcher> target) {
    if (target == _target) return;
    if (auto* old = dynamic_cast<DragTarget*>(_target.get())) old->OnVisualStateChange(DragTarget::VisualState::NORMAL);
    _target = std::move(target);
    if (auto* now = dynamic_cast<DragTarget*>(_target.get())) now->OnVisualStateChange(DragTarget::VisualState::HOVER);
}

void DragObject::onMouseUp(movie::MouseEvent& e) {
    if (e.touchId != _finger) return;
    const auto alive = shared_from_this(); // a drop may end the screen
    const auto under = findTarget();
    const bool success = under && _target;
    // Leaves the stage before the drop is sent, so its handlers run with the drag already over;
    // _target is still needed for the event.
    leaveStage();
    if (success) {
        movie::DragEvent drop("dragDrop");
        drop.source = alive;
        drop.acceptedTarget = _target;
        under->dispatch(drop);
        if (!drop.isCancelled()) dispatch(drop);
    }
    setTarget(nullptr);
    onDrop(success);
    _dragPart->mouseEnabled = true;
}

void DragObject::restore() {
    if (_container) {
        _container->addChild(_dragPart);
        _dragPart->setPosition(_originalPosition.x, _originalPosition.y);
    }
    onVisualStateChange(VisualState::NORMAL);
}

void DragObject::leaveStage() {
    if (!_stage) return;
    _stage->remove("mouseMove", movie::Listener(this, &DragObject::onMouseMove));
    _stage->remove("mouseUp", movie::Listener(this, &DragObject::onMouseUp));
    // Which listeners were added depends on canPickup(), so both kinds of release are taken off.
    _stage->remove("mouseUp", movie::Listener(this, &DragObject::onPressEnd));
    _stage = nullptr;
}

// ---- what takes it

DragTarget::DragTarget(const Clip& clip, std::string group) : _group(std::move(group)) { ExtendDragArea(clip); }

void DragTarget::ExtendDragArea(const Clip& extra) {
    if (!extra) return;
    extra->add("dragQuery", movie::Listener(this, &DragTarget::onQuery));
    extra->add("dragDrop", movie::Listener(this, &DragTarget::onDropped));
}

void DragTarget::onQuery(movie::DragEvent& e) {
    const auto* object = dynamic_cast<const DragObject*>(e.source.get());
    // Groups keep the two apart only when both have one: "a" and "b" don't match, but "a" and an
    // empty group do.
    if (object && !object->Group.empty() && !_group.empty() && object->Group != _group) return;
    if (e.source && canDropObject(*e.source)) e.acceptedTarget = shared_from_this();
}

void DragTarget::onDropped(movie::DragEvent& e) {
    if (e.acceptedTarget.get() != this || !e.source) return; // another target above or below this one has it
    dropObject(*e.source);
    dispatch(e);
}

} // namespace ZOL
