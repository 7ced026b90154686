// A movie clip that can be pressed. The artist decides what it has; every part may be missing:
//   labels "init", "pressed", "released", "alert"    what it plays
//   "collider"                                       where it takes presses; without it everywhere
//   "content"                                        its face, with labels "active", "selected", "disabled", and in it
//     "txt", "txt_amount", "txt_time"                texts (the first and the last may also lie in the clip itself)
//     "icn"                                          an icon, with labels for currencies
//     "cta"                                          a dot that calls for attention
#pragma once

#include "ui/widgets/UIFlexLayout.h"

#include <functional>
#include <memory>
#include <optional>
#include <string>

namespace movie {
class TextField;
}

namespace ZOL {

// What a press does to a clip, whatever kind of button it belongs to.
class ButtonBase : public movie::DisplayOwner {
public:
    enum class Animation { INVALID = 0, INIT = 1, PRESSED = 2, RELEASED = 3, ALERT = 4 };
    using Clip = std::shared_ptr<movie::MovieClip>;

    explicit ButtonBase(Clip clip, Clip hitArea);
    virtual ~ButtonBase();
    ButtonBase(const ButtonBase&) = delete;

    const Clip& movieClip() const { return _movieClip; }
    void detach(); // takes no presses any more
    // Leaves it to its clip, with which it ends.
    static void giveToClip(std::unique_ptr<ButtonBase> button);

    bool enabled() const { return _enabled; }
    void setEnabled(bool enabled); // a disabled one still tells of its clicks
    bool visible() const { return _movieClip && _movieClip->visible(); }
    void setVisible(bool visible);
    bool interactive() const { return _interactive; }
    void setInteractive(bool interactive);

    // Sound events for a press. The movie and the common settings may have set them.
    std::string soundEnabled, soundDisabled;
    bool doAnalytics = true; // tells the statistics of clicks

protected:
    virtual bool takesTaps() const { return true; } // else it is as if there had been none
    virtual void clicked() = 0;
    virtual void stateChanged() = 0;  // enabled, pressed or alert
    bool updateAnimation(bool alert); // whether it has changed
    static Animation calculateAnimationState(bool mouseDown, bool alert, Animation previous);
    void updateAnimationDisplay();

    Clip _movieClip, _hitArea;
    Animation _animation = Animation::INVALID;
    bool _mouseDown = false;

private:
    void attach();
    void initSound();
    void onMouseDown();
    void awaitRelease();
    void onMouseUp();
    void onMouseLeave();
    static std::string _getDisplayObjectPath(const movie::DisplayObject& object);

    bool _enabled = true, _interactive = true;
};

class Button : public ButtonBase {
public:
    enum class Status { INVALID = 0, ACTIVE = 1, SELECTED = 2, DISABLED = 3 };
    enum class CtaState { INVALID = 0, INIT = 1, ANIMATED = 2, ON = 3, OFF = 4 };
    enum class Currency { INVALID = 0, SH = 1, CS = 2, CA = 3 };
    using DelegateClick = std::function<void(bool enabled)>;
    using DelegateStateChange = std::function<void(Animation animation, Status status)>;

    // A button without a clip does nothing.
    explicit Button(const Clip& clip, DelegateClick click = {}, DelegateStateChange stateChange = {});

    bool selected() const { return _selected; }
    void setSelected(bool selected);
    void setAlert(bool alert);
    // How long an alert rests before it plays again; the owner calls updateAlertDelay every frame.
    void setAlertAnimDelay(float seconds);
    void updateAlertDelay(float dt);

    const std::string& text() const { return _textValue; }
    void setText(std::string text);
    void overrideTextSize(std::optional<float> size);
    void setTextAmount(std::string amount); // without a currency it may be gems, and a double tap counts once
    void setTextAmountColor(const movie::Color& color);
    void setTextTime(std::string time);
    void setCurrency(Currency currency);
    // What a press costs or brings. Without a currency the movie's own sign stands beside it.
    void setPrice(std::int64_t amount, Currency currency = Currency::INVALID);
    void waitToBeSeen();               // a tap of the next half second was meant for what lay there before
    void setIcon(const Clip& newIcon); // in the place of "icn", as large as that one
    void setCtaState(CtaState state);
    void setCtaText(std::string text);

private:
    bool takesTaps() const override;
    void clicked() override;
    void stateChanged() override;
    bool mayCostGems() const { return _textAmountValue && _currency == Currency::INVALID && enabled(); }
    void rest();
    bool updateStatus();
    void redraw(); // what a frame of the content may have replaced
    void buildAmountRow();
    std::shared_ptr<movie::TextField> label(const char* name) const;
    Clip content(const char* name) const { return _content ? _content->child<movie::MovieClip>(name) : nullptr; }

    const Clip _content;
    UIFlexLayout _amountRow; // "icn", a gap and "txt_amount", together in the middle, if there are both
    Clip _icon;              // that setIcon has put there
    DelegateClick _delegateClick;
    DelegateStateChange _delegateStateChange;
    Status _status = Status::INVALID;
    bool _selected = false, _alert = false;
    float _alertAnimDelay = 0, _currentAlertAnimDelay = 0;
    movie::Listener _alertScript;
    CtaState _ctaState = CtaState::INVALID;
    std::string _textValue, _ctaText;
    std::optional<std::string> _textAmountValue, _textTimeValue;
    std::optional<float> _textSize;
    std::optional<movie::Color> _textAmountColor;
    float _restsUntil = 0, _seenFrom = 0;
    bool _hasPaid = false; // since it got this price
    Currency _currency = Currency::INVALID;
};

// What a screen asks another one to make a button of.
struct ButtonData {
    std::function<void()> cb, cbDisabled;
    std::string label, textAmount;
    Button::Currency currency = Button::Currency::INVALID;
};

// Two buttons of which one is selected: "l_btn" and "r_btn".
class ButtonToggle {
public:
    enum class State { INVALID = 0, TOGGLE_LEFT = 1, TOGGLE_RIGHT = 2 };
    using DelegateStateChange = std::function<void(State state)>;

    ButtonToggle(const ButtonBase::Clip& movie, State state, DelegateStateChange stateChange);

    void setState(State state);
    Button& left() { return _leftButton; }
    Button& right() { return _rightButton; }

private:
    void press(State side);

    State _state = State::INVALID;
    bool _isSwitch; // with a knob: it turns wherever it is pressed
    Button _leftButton, _rightButton;
    DelegateStateChange _delegateStateChange;
};

// The red dot on buttons and tabs. In one run of the game it catches the eye once for each thing, until it goes off.
namespace CallToActionDotUtil {
enum class State { INIT = 0, ON = 1, OFF = 2 };
void SetState(const ButtonBase::Clip& ctaClip, State state, const std::string& thing);
// The same for the dot of that name in `parent`, which is returned.
ButtonBase::Clip GetRedDotAndSetState(const ButtonBase::Clip& parent, State state, const std::string& thing,
                                      std::string_view ctaName);
} // namespace CallToActionDotUtil

} // namespace ZOL
