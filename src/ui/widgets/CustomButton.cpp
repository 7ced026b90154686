/*
 * Two buttons that turn their state into a frame of a clip. CustomButton shows the frame named by
 * its status while enabled and "disabled" otherwise, and passes a press on together with whether
 * it was enabled. PushButton listens to its clip itself, keeps pressed, on and enabled as separate
 * flags, and lets updateState() pick one frame from the three after a change.
 */
#include "ui/widgets/CustomButton.h"

#include "core/Log.h"
#include "platform/movie/TextField.h"

namespace ZOL {

using movie::MovieClip;
using movie::TextField;

// ---- free face

CustomButton::CustomButton(const Clip& clip, std::string status, DelegateClick click)
    : ButtonBase(clip, clip), _delegateClick(std::move(click)), _status(std::move(status)) {
    // Sets the first face and text here, because the base constructor can't reach this override:
    // this part of the object doesn't exist yet.
    CustomButton::stateChanged();
}

void CustomButton::clicked() {
    if (const DelegateClick click = _delegateClick) click(enabled());
}

void CustomButton::stateChanged() {
    updateAnimation(false);
    redrawFace();
    redrawText();
}

void CustomButton::setStatus(std::string status) {
    if (status == _status) return;
    _status = std::move(status);
    redrawFace();
    redrawText(); // the new frame may have another field
}

void CustomButton::setText(std::string text) {
    _textValue = std::move(text);
    redrawText();
}

void CustomButton::redrawFace() {
    // The status is kept while the button is disabled: set to "max" then, it shows only at a
    // redraw after enabling.
    if (const Clip content = _movieClip ? _movieClip->child<MovieClip>("content") : nullptr)
        content->gotoAndStop(enabled() ? _status : "disabled");
}

void CustomButton::redrawText() {
    if (const auto field = _movieClip ? _movieClip->find<TextField>("content/txt") : nullptr)
        field->setText(_textValue);
}

// ---- switch

PushButton::PushButton(const Clip& root, std::string_view movieClipName, DelegateInputChangeToggle changed,
                       std::string_view textFieldName)
    : _movieClip(root ? root->child<MovieClip>(movieClipName) : nullptr),
      _delegateInputChangeToggle(std::move(changed)) {
    if (_movieClip) {
        _textField = _movieClip->child<TextField>(textFieldName);
        _movieClip->buttonMode = true;
        _movieClip->add("mouseDown", movie::Listener(this, &PushButton::onMouseDown));
        _movieClip->add("click", movie::Listener(this, &PushButton::onClick));
    }
    updateState();
}

PushButton::~PushButton() = default;

void PushButton::detach() {
    if (!_movieClip) return;
    for (const char* type : {"mouseDown", "click", "mouseUp", "mouseLeave"}) _movieClip->removeAll(type);
}

void PushButton::onMouseDown() {
    if (!_enabled) return;
    _mouseDown = true;
    updateState();
    // These two listen only during a press; finishPress() takes them off again, so they don't pile
    // up from press to press.
    _movieClip->add("mouseUp", movie::Listener(this, &PushButton::finishPress));
    _movieClip->add("mouseLeave", movie::Listener(this, &PushButton::finishPress));
}

void PushButton::finishPress() {
    _mouseDown = false;
    _movieClip->removeAll("mouseUp");
    _movieClip->removeAll("mouseLeave");
    updateState();
}

void PushButton::onClick() {
    if (!_enabled) return;
    // Switched before the callback runs, so that toggle() gives it the new value.
    setToggle(!_toggle);
    if (const DelegateInputChangeToggle changed = _delegateInputChangeToggle) changed(*this);
}

void PushButton::updateState() {
    // Disabled wins over pressed, and pressed over on: a switch that is on shows "pressed" under
    // the finger, and "active" again after release if no click turns it off.
    const State state = !_enabled    ? State::DISABLED
                        : _mouseDown ? State::PRESSED
                        : _toggle    ? State::ACTIVE
                                     : State::INIT;
    // _state starts as INVALID, so the call from the constructor gets through and sets the first
    // frame; later calls that change nothing stop here.
    if (std::exchange(_state, state) == state || !_movieClip) return;
    _movieClip->gotoAndStop(state == State::DISABLED  ? "disabled"
                            : state == State::PRESSED ? "pressed"
                            : state == State::ACTIVE  ? "active"
                                                      : "init");
    onStateChange(state);
}

void PushButton::setToggle(bool toggle) {
    _toggle = toggle;
    updateState();
}

void PushButton::setEnabled(bool enabled) {
    _enabled = enabled;
    updateState();
}

bool PushButton::visible() const { return _movieClip && _movieClip->visible(); }
void PushButton::setVisible(bool visible) {
    if (_movieClip) _movieClip->setVisible(visible);
}

std::string PushButton::text() const { return _textField ? _textField->text() : std::string(); }
void PushButton::setText(std::string_view text) {
    if (_textField)
        _textField->setText(text);
    else
        QuenCore::Log::Error("Cannot set text, no label found on button");
}

} // namespace ZOL
