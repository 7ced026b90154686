/*
 * Keeps one clip at another's place, pushed back inside the screen, and shows it while it is both
 * enabled and in sight. Moving and enabling each end in updateVisible, which touches the clip only
 * when the combined result changes. The mouse variant drives the enabled flag: a press on the
 * subject sets it and a release anywhere on the stage clears it.
 */
#include "ui/Popup.h"

#include "platform/movie/Layout.h"
#include "platform/movie/Stage.h"

namespace ZOL {

Popup::Popup(Clip subject, Clip popup) : _subject(std::move(subject)), _popup(std::move(popup)) {
    if (!_popup) return;
    _popup->setVisible(false);
    _popup->mouseEnabled = false;
    updatePopupLocation();
}

void Popup::setEnabled(bool enabled) {
    _enabled = enabled;
    updateVisible();
}

void Popup::updatePopupLocation() {
    if (!_popup || !_popup->parent()) return;
    const movie::Point place = _subject ? _subject->localToGlobal({0, 0}) : movie::Point{};
    const movie::Point own = _popup->parent()->globalToLocal(place);
    _popup->setPosition(own.x, own.y);
    // The flag is stored before updateVisible reads it. Without a popup clip it stays false, so
    // updateVisible never reaches the null clip.
    _popupOnScreen = fitIntoScreen();
    updateVisible();
}

bool Popup::fitIntoScreen() {
    const movie::Layout* layout = _popup->layout();
    if (!layout) return false;
    const movie::Point screen = layout->localScreenSize();
    const movie::Rect box = _popup->bounds(*_popup->parent());
    // With a size of 800, a box from 750 to 830 moves by -30 and one from -20 to 60 by 20.
    const auto inside = [](float start, float end, float size) { // how far to move
        return end > size ? size - end : start < 0 ? -start : 0;
    };
    _popup->setPosition(_popup->x() + inside(box.x, box.xMax(), screen.x),
                        _popup->y() + inside(box.y, box.yMax(), screen.y));
    // The box is the one measured before the move: a popup wholly outside is pulled in but stays
    // hidden.
    return box.xMax() >= 0 && box.yMax() >= 0 && box.x <= screen.x && box.y <= screen.y;
}

void Popup::updateVisible() {
    const bool visible = _enabled && _popupOnScreen;
    if (std::exchange(_visible, visible) == visible) return;
    _popup->setVisible(visible);
    if (visible) _popup->gotoAndPlay("open");
}

// ---- while pressed

PopupMouseEvents::PopupMouseEvents(const Clip& subject, const Clip& popup) : Popup(subject, popup) {
    if (subject) subject->add("mouseDown", movie::Listener(this, &PopupMouseEvents::onMouseDown));
}

PopupMouseEvents::~PopupMouseEvents() = default;

void PopupMouseEvents::onMouseDown() {
    // A press that is still held keeps its stage, so the release listener isn't added twice.
    if (_stage || !_subject->stage()) return;
    setEnabled(true);
    _stage = _subject->stage()->shared_from_this();
    _stage->add("mouseUp", movie::Listener(this, &PopupMouseEvents::onMouseUp));
}

void PopupMouseEvents::onMouseUp() {
    setEnabled(false);
    std::exchange(_stage, nullptr)->remove("mouseUp", movie::Listener(this, &PopupMouseEvents::onMouseUp));
}

} // namespace ZOL
