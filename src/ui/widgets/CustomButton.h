// A button whose face is a free frame of its "content", and a switch.
#pragma once

#include "ui/Button.h"

namespace ZOL {

// Presses are those of Button. While it is enabled, "content" shows the frame that `status` names: "timeon", "max".
class CustomButton : public ButtonBase {
public:
    using DelegateClick = std::function<void(bool enabled)>;

    // A button without a clip does nothing.
    CustomButton(const Clip& clip, std::string status, DelegateClick click = {});

    const std::string& status() const { return _status; }
    void setStatus(std::string status);
    const std::string& text() const { return _textValue; }
    void setText(std::string text); // into "txt" of the content

private:
    void clicked() override;
    void stateChanged() override;
    void redrawFace();
    void redrawText();

    DelegateClick _delegateClick;
    std::string _status, _textValue;
};

// Each click turns it on or off. Its clip has the labels "init", "pressed", "active" (on) and "disabled".
class PushButton : public movie::DisplayOwner {
public:
    enum class State { INVALID = 0, INIT = 1, PRESSED = 2, RELEASE = 3, ACTIVE = 4, DISABLED = 5 };
    using Clip = ButtonBase::Clip;
    using DelegateInputChangeToggle = std::function<void(PushButton&)>;

    // A child of `root`, with its label.
    PushButton(const Clip& root, std::string_view movieClipName, DelegateInputChangeToggle changed,
               std::string_view textFieldName = {});
    ~PushButton() override;

    bool toggle() const { return _toggle; }
    void setToggle(bool toggle);
    bool enabled() const { return _enabled; }
    void setEnabled(bool enabled);
    bool visible() const;
    void setVisible(bool visible);
    std::string text() const;
    void setText(std::string_view text);
    void detach(); // takes no presses any more

protected:
    virtual void onStateChange(State /*state*/) {}

private:
    void onMouseDown();
    void finishPress();
    void onClick();
    void updateState();

    Clip _movieClip;
    std::shared_ptr<movie::TextField> _textField;
    DelegateInputChangeToggle _delegateInputChangeToggle;
    State _state = State::INVALID;
    bool _mouseDown = false, _enabled = true, _toggle = false;
};

} // namespace ZOL
