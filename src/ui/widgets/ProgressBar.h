// Bars that show a share from 0 to 1. Each change shows at once.
#pragma once

#include "ui/Button.h"
#include "ui/widgets/UIFlexLayout.h"

namespace ZOL {

// A clip whose frames are how full it is, with "bar" (labels "active", "inactive") and "txt" in it. The text has two
// parts, a large one and a grey one: "12" and "/20".
class ProgressBar {
public:
    using Clip = ButtonBase::Clip;

    explicit ProgressBar(const Clip& barClip, float initialAmountNormalised = 0, bool enabled = true);

    float amountNormalised() const { return _amountNormalised; }
    void setAmountNormalised(float amount); // clamped
    bool enabled() const { return _enabled; }
    void setEnabled(bool enabled);
    void setTextA(std::string_view text) { _barText.changeText(text, 0); }
    void setTextB(std::string_view text) { _barText.changeText(text, 1); }

private:
    bool _enabled = true;
    float _amountNormalised = 0;
    UIFlexLayout _barText;
    const Clip _barClip, _bar;
};

// With a button "add_btn" to fill it up.
class ProgressBarAdd {
public:
    ProgressBarAdd(const ProgressBar::Clip& clip, Button::DelegateClick click);
    // On a child of that clip.
    ProgressBarAdd(const ProgressBar::Clip& parent, std::string_view name, Button::DelegateClick click);

    ProgressBar& bar() { return _progressBar; }
    Button& button() { return _button; }

private:
    Button _button;
    ProgressBar _progressBar;
};

// A ring of two halves, "left_half" and "right_half", whose frames count down: the right one is the last to fill.
class RadialFillBar {
public:
    // Without a clip, which the log tells, it does nothing.
    explicit RadialFillBar(const ProgressBar::Clip& radialClip, float startPoint = 0);

    // Inverted: full at 1. Otherwise it is empty then.
    void SetRadialFillAmount(float value, bool inverted = true);

private:
    ProgressBar::Clip leftTicker, rightTicker;
};

} // namespace ZOL
