#include "ui/Button.h"

#include "core/Culture.h"
#include "defs/CommonDefs.h"
#include "platform/engine/Clock.h"
#include "platform/movie/TextField.h"
#include "ui/ScreenManager.h"
#include "ui/UiEvents.h"

#include <set>

namespace ZOL {

using movie::DisplayObject;
using movie::MovieClip;
using movie::TextField;

// ---- presses

static void endPress(MovieClip& clip) {
    for (const char* type : {"mouseUp", "mouseLeave"}) clip.removeAll(type);
}

ButtonBase::ButtonBase(Clip clip, Clip hitArea) : _movieClip(std::move(clip)), _hitArea(std::move(hitArea)) {
    if (!_movieClip) return;
    initSound();
    attach();
}

ButtonBase::~ButtonBase() {
    if (_hitArea && _hitArea->owner() == this) detach();
}

void ButtonBase::giveToClip(std::unique_ptr<ButtonBase> button) {
    const Clip clip = button->_movieClip;
    if (!clip) return;
    const auto unowned = [&clip](Clip& part) {
        if (part == clip) part = Clip(Clip(), clip.get()); // or the two would hold each other
    };
    unowned(button->_movieClip);
    unowned(button->_hitArea);
    clip->keep(std::move(button));
}

void ButtonBase::attach() {
    if (!_hitArea) return;
    detach(); // whoever had it before
    _hitArea->setOwner(this);
    _hitArea->buttonMode = true;
    _hitArea->add("mouseDown", movie::Listener(this, &ButtonBase::onMouseDown));
    // Screens make their buttons anew or hide and show them at any time, also under the finger.
    if (_hitArea->isPressed()) {
        _mouseDown = true;
        awaitRelease();
    }
}

void ButtonBase::detach() {
    if (!_hitArea) return;
    _hitArea->setOwner(nullptr);
    _hitArea->buttonMode = false;
    for (const char* type : {"mouseDown", "mouseUp", "mouseLeave"}) _hitArea->removeAll(type);
}

// The clip's own sounds, those of its parent, and above all those of the common settings.
void ButtonBase::initSound() {
    const auto take = [this](const auto& sounds, const std::string& enabled, const std::string& disabled) {
        if (const auto sound = sounds(enabled)) soundEnabled = *sound;
        if (const auto sound = sounds(disabled)) soundDisabled = *sound;
    };
    for (const DisplayObject* object :
         {static_cast<DisplayObject*>(_movieClip.get()), static_cast<DisplayObject*>(_movieClip->parent())}) {
        const movie::UserData* data = object ? object->userData() : nullptr;
        if (!data) continue;
        take(
            [data](const std::string& key) {
                const auto found = data->find(key);
                return found == data->end() ? std::nullopt : std::optional(found->second);
            },
            "buttonSoundEnabled", "buttonSoundDisable");
    }
    if (const auto defs = CommonDefs::instance()) {
        const std::string path = _getDisplayObjectPath(*_movieClip);
        take(
            [&defs](const std::string& key) {
                const std::string* found = defs->buttonSounds.find(key);
                return found ? std::optional(*found) : std::nullopt;
            },
            path + "/enabled", path + "/disabled");
    }
}

// From the screen's own clip on: "/MessagePopup/ok_button".
std::string ButtonBase::_getDisplayObjectPath(const DisplayObject& object) {
    if (object.name.text().starts_with("ScreenManager.")) return "";
    return object.parent() ? _getDisplayObjectPath(*object.parent()) + '/' + object.name.text() : object.name.text();
}

void ButtonBase::onMouseDown() {
    if (!takesTaps()) return;
    const std::string& sound = _enabled ? soundEnabled : soundDisabled;
    if (!sound.empty()) UiEvents::playSound(sound);
    awaitRelease();
    if (!std::exchange(_mouseDown, true)) stateChanged();
}

void ButtonBase::awaitRelease() {
    _movieClip->add("mouseUp", movie::Listener(this, &ButtonBase::onMouseUp));
    _movieClip->add("mouseLeave", movie::Listener(this, &ButtonBase::onMouseLeave));
}

void ButtonBase::onMouseUp() {
    const auto alive = life(); // a click may be the end of the screen, and of this button
    endPress(*_movieClip);     // or make another one on the same clip
    if (takesTaps()) {
        if (ScreenManager* manager = ScreenManager::instance(); manager && doAnalytics)
            manager->logUIEvent(_movieClip.get());
        clicked();
    }
    if (!alive.expired()) onMouseLeave();
}

void ButtonBase::onMouseLeave() {
    endPress(*_movieClip);
    if (std::exchange(_mouseDown, false)) stateChanged();
}

void ButtonBase::setEnabled(bool enabled) {
    if (std::exchange(_enabled, enabled) != enabled) stateChanged();
}

void ButtonBase::setVisible(bool visible) {
    if (_movieClip) _movieClip->setVisible(visible);
    setInteractive(visible);
}

void ButtonBase::setInteractive(bool interactive) {
    if (std::exchange(_interactive, interactive) == interactive) return;
    if (interactive)
        attach();
    else
        detach();
}

bool ButtonBase::updateAnimation(bool alert) {
    const Animation next = calculateAnimationState(_mouseDown, alert, _animation);
    if (std::exchange(_animation, next) == next) return false;
    if (_movieClip) updateAnimationDisplay();
    return true;
}

ButtonBase::Animation ButtonBase::calculateAnimationState(bool mouseDown, bool alert, Animation previous) {
    if (mouseDown) return Animation::PRESSED;
    if (previous == Animation::INVALID) return Animation::INIT;
    if (alert) return Animation::ALERT;
    return previous == Animation::PRESSED ? Animation::RELEASED : Animation::INVALID;
}

void ButtonBase::updateAnimationDisplay() {
    switch (_animation) {
    case Animation::PRESSED: _movieClip->gotoAndPlay("pressed"); break;
    case Animation::RELEASED: _movieClip->gotoAndPlay("released"); break;
    case Animation::ALERT: _movieClip->gotoAndPlay("alert"); break;
    default: _movieClip->gotoAndStop("init");
    }
}

// ---- button

namespace {

ButtonBase::Clip colliderOf(const ButtonBase::Clip& clip) {
    const auto collider = clip ? clip->child<MovieClip>("collider") : nullptr;
    return collider ? collider : clip;
}

} // namespace

Button::Button(const Clip& clip, DelegateClick click, DelegateStateChange stateChange)
    : ButtonBase(clip, colliderOf(clip)), _content(clip ? clip->child<MovieClip>("content") : nullptr),
      _delegateClick(std::move(click)), _delegateStateChange(std::move(stateChange)) {
    Button::stateChanged();
}

// A double tap pays gems once. What it costs next may only come with the server's answer, and has to be read first,
// too.
bool Button::takesTaps() const {
    const float now = engine::Clock::gameTime();
    return now >= _seenFrom && (now >= _restsUntil || !mayCostGems());
}

void Button::clicked() {
    if (mayCostGems()) {
        _hasPaid = true;
        rest();
    }
    if (const DelegateClick click = _delegateClick) click(enabled());
}

void Button::waitToBeSeen() {
    constexpr float kGlance = 0.5f; // s
    _seenFrom = engine::Clock::gameTime() + kGlance;
}

void Button::rest() {
    constexpr float kRest = 1; // s
    _restsUntil = engine::Clock::gameTime() + kRest;
}

void Button::stateChanged() {
    const bool animated = updateAnimation(_alert), changed = updateStatus();
    if ((animated || changed) && _delegateStateChange) _delegateStateChange(_animation, _status);
}

bool Button::updateStatus() {
    const Status status = !enabled() ? Status::DISABLED : _selected ? Status::SELECTED : Status::ACTIVE;
    if (std::exchange(_status, status) == status) return false;
    if (_content) {
        const bool showsSelected = status == Status::SELECTED && _content->hasLabel("selected");
        _content->gotoAndStop(status == Status::DISABLED ? "disabled" : showsSelected ? "selected" : "active");
        buildAmountRow();
        redraw();
    }
    return true;
}

namespace {
constexpr int kRowIcon = 0, kRowAmount = 2;
}

void Button::buildAmountRow() {
    _amountRow = {};
    const Clip icon = content("icn");
    const auto amount = _content->child<TextField>("txt_amount");
    if (!icon || !amount) return;
    amount->removeAllChildren(); // the last row, maybe that of an earlier button on this clip
    _amountRow = UIFlexLayout::factoryIconText(icon, amount, UIFlexLayout::Alignment::Middle, 5);
    if (_icon) _amountRow.setMovieClip(_icon, kRowIcon);
}

std::shared_ptr<TextField> Button::label(const char* name) const {
    auto field = _content ? _content->child<TextField>(name) : nullptr;
    return field || !_movieClip ? field : _movieClip->child<TextField>(name);
}

void Button::redraw() {
    if (const auto field = label("txt")) {
        field->setScaleToFit(!_textSize);
        if (_textSize) field->format().setSize(*_textSize);
        field->setText(_textValue);
    }
    const auto color = enabled() ? _textAmountColor : std::nullopt; // else its movie greys it
    const Clip rowIcon = std::dynamic_pointer_cast<MovieClip>(_amountRow.getMovieClip(kRowIcon));
    if (const Clip icon = rowIcon ? rowIcon : content("icn"); icon && _currency != Currency::INVALID)
        icon->gotoAndStop(_currency == Currency::CS ? "cs" : _currency == Currency::CA ? "ca" : "sh");
    if (rowIcon) {
        if (color) _amountRow.changeColor(*color, kRowAmount);
        if (_textAmountValue) _amountRow.changeText(*_textAmountValue, kRowAmount);
    } else if (const auto field = label("txt_amount")) {
        if (color) field->format().setColor(*color);
        if (_textAmountValue) field->setText(*_textAmountValue);
    }
    if (const auto field = label("txt_time"); field && _textTimeValue) field->setText(*_textTimeValue);
    if (const auto dot = content("cta"); dot && _ctaState != CtaState::INVALID)
        if (const auto field = dot->find<TextField>("cta_dot/txt")) field->setText(_ctaText);
}

void Button::setSelected(bool selected) {
    if (std::exchange(_selected, selected) != selected) stateChanged();
}
void Button::setAlert(bool alert) {
    if (std::exchange(_alert, alert) != alert) stateChanged();
}

void Button::setAlertAnimDelay(float seconds) {
    _alertAnimDelay = seconds;
    if (!_movieClip) return;
    if (_alertScript) _movieClip->removeFrameScript("alert", _alertScript);
    _alertScript = {};
    if (seconds <= 0) return;
    _alertScript = movie::Listener(life(), [this] {
        if (!_alert) return;
        _movieClip->stop();
        _currentAlertAnimDelay = _alertAnimDelay;
    });
    _movieClip->addFrameScript("alert", _alertScript);
}

void Button::updateAlertDelay(float dt) {
    if (!_alert || _currentAlertAnimDelay <= 0) return;
    _currentAlertAnimDelay -= dt;
    if (_currentAlertAnimDelay < 0 && _movieClip) _movieClip->gotoAndPlay("alert");
}

void Button::setText(std::string text) {
    _textValue = std::move(text);
    redraw();
}
void Button::overrideTextSize(std::optional<float> size) {
    _textSize = size;
    redraw();
}
void Button::setTextAmount(std::string amount) {
    if (_textAmountValue != amount && std::exchange(_hasPaid, false)) rest();
    _textAmountValue = std::move(amount);
    redraw();
}
void Button::setTextAmountColor(const movie::Color& color) {
    if (_textAmountColor == color) return;
    _textAmountColor = color;
    redraw();
}
void Button::setTextTime(std::string time) {
    _textTimeValue = std::move(time);
    redraw();
}
void Button::setCurrency(Currency currency) {
    _currency = currency;
    redraw();
}
void Button::setPrice(std::int64_t amount, Currency currency) {
    if (currency != Currency::INVALID) _currency = currency;
    setTextAmount(QuenCore::Culture::number(amount));
}
void Button::setCtaText(std::string text) {
    _ctaText = std::move(text);
    redraw();
}

void Button::setIcon(const Clip& newIcon) {
    if (!_content) return;
    if (newIcon && _amountRow.getMovieClip(kRowIcon)) {
        _icon = newIcon;
        _amountRow.setMovieClip(newIcon, kRowIcon);
        return;
    }
    const Clip old = content("icn");
    if (newIcon) newIcon->name = "icn";
    if (old) {
        const float width = old->width(), height = old->height();
        if (newIcon) {
            newIcon->setPosition(old->x(), old->y());
            if (newIcon->width() > 0 && newIcon->height() > 0) {
                const float scale = std::max(width / newIcon->width(), height / newIcon->height());
                newIcon->setScale(scale, scale);
            }
        }
        _content->removeChild(old);
    }
    if (newIcon) _content->addChild(newIcon);
    buildAmountRow();
    redraw();
}

void Button::setCtaState(CtaState state) {
    if (std::exchange(_ctaState, state) == state) return;
    using Dot = CallToActionDotUtil::State;
    const Dot dot = state == CtaState::ANIMATED || state == CtaState::ON ? Dot::ON
                    : state == CtaState::OFF                             ? Dot::OFF
                                                                         : Dot::INIT;
    CallToActionDotUtil::SetState(content("cta"), dot, "Button" + _textValue);
    redraw();
}

// ---- toggle

ButtonToggle::ButtonToggle(const ButtonBase::Clip& movie, State state, DelegateStateChange stateChange)
    : _isSwitch(movie && movie->userData() && movie->userData()->contains("isSwitch")),
      _leftButton(movie ? movie->child<MovieClip>("l_btn") : nullptr,
                  [this](bool enabled) {
                      if (enabled) press(State::TOGGLE_LEFT);
                  }),
      _rightButton(movie ? movie->child<MovieClip>("r_btn") : nullptr, [this](bool enabled) {
          if (enabled) press(State::TOGGLE_RIGHT);
      }) {
    setState(state);
    _delegateStateChange = std::move(stateChange);
}

void ButtonToggle::press(State side) {
    const State other = side == State::TOGGLE_LEFT ? State::TOGGLE_RIGHT : State::TOGGLE_LEFT;
    setState(_isSwitch && side == _state ? other : side);
}

void ButtonToggle::setState(State state) {
    if (std::exchange(_state, state) == state) return;
    _leftButton.setSelected(state == State::TOGGLE_LEFT);
    _rightButton.setSelected(state == State::TOGGLE_RIGHT);
    if (_delegateStateChange) _delegateStateChange(state);
}

// ---- dot

void CallToActionDotUtil::SetState(const ButtonBase::Clip& ctaClip, State state, const std::string& thing) {
    static std::set<std::string> seen;
    if (!ctaClip || !ctaClip->visible()) return;
    if (state == State::INIT) {
        ctaClip->gotoAndPlay("init");
    } else if (state == State::OFF) {
        seen.erase(thing);
        ctaClip->gotoAndPlay("off");
    } else if (seen.insert(thing).second) {
        ctaClip->gotoAndPlay("animated");
        UiEvents::playSound("kUICallToAction");
    } else {
        ctaClip->gotoAndPlay("on");
    }
}

ButtonBase::Clip CallToActionDotUtil::GetRedDotAndSetState(const ButtonBase::Clip& parent, State state,
                                                           const std::string& thing, std::string_view ctaName) {
    const auto dot = parent ? parent->child<MovieClip>(ctaName) : nullptr;
    SetState(dot, state, thing);
    return dot;
}

} // namespace ZOL
