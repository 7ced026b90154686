#include "ui/widgets/ProgressBar.h"

#include "core/Log.h"
#include "platform/movie/TextField.h"
#include "ui/UIUtil.h"

namespace ZOL {

using movie::MovieClip;
using movie::TextField;

namespace {

template<class T = MovieClip>
std::shared_ptr<T> childOf(const ProgressBar::Clip& clip, std::string_view name) {
    return clip ? clip->child<T>(name) : nullptr;
}

} // namespace

ProgressBar::ProgressBar(const Clip& barClip, float initialAmountNormalised, bool enabled)
    : _barText(UIFlexLayout::factoryNTextUnderText(childOf<TextField>(barClip, "txt"), UIFlexLayout::Alignment::Right,
                                                   2, 0, UIFlexLayout::ItemAlignmentVertical::Bottom)),
      _barClip(barClip), _bar(childOf(barClip, "bar")) {
    _barText.changeSize(1.25f, 0);
    _barText.changeColor({0.8f, 0.8f, 0.8f, 1}, 1);
    if (_bar) _bar->gotoAndStop("active");
    if (_barClip) _barClip->gotoAndStop("init");
    setAmountNormalised(initialAmountNormalised);
    setEnabled(enabled);
}

void ProgressBar::setAmountNormalised(float amount) {
    amount = amount > 0 ? std::min(amount, 1.0f) : 0; // also what is not a number
    if (std::exchange(_amountNormalised, amount) != amount) UIUtil::setProgressBar(_barClip, amount);
}

void ProgressBar::setEnabled(bool enabled) {
    if (std::exchange(_enabled, enabled) != enabled && _bar) _bar->gotoAndStop(enabled ? "active" : "inactive");
}

ProgressBarAdd::ProgressBarAdd(const ProgressBar::Clip& clip, Button::DelegateClick click)
    : _button(childOf(clip, "add_btn"), std::move(click)), _progressBar(clip) {}

ProgressBarAdd::ProgressBarAdd(const ProgressBar::Clip& parent, std::string_view name, Button::DelegateClick click)
    : ProgressBarAdd(childOf(parent, name), std::move(click)) {}

// ---- ring

RadialFillBar::RadialFillBar(const ProgressBar::Clip& radialClip, float startPoint)
    : leftTicker(childOf(radialClip, "left_half")), rightTicker(childOf(radialClip, "right_half")) {
    if (!radialClip) QuenCore::Log::Error("No Radial Mask Found");
    for (const auto& half : {leftTicker, rightTicker})
        if (const auto masked = half ? half->child("_masked") : nullptr) masked->setMask(half->child("_mask"));
    SetRadialFillAmount(startPoint);
}

void RadialFillBar::SetRadialFillAmount(float value, bool inverted) {
    if (!leftTicker || !rightTicker) return;
    const int left = leftTicker->totalFrames(), right = rightTicker->totalFrames(), total = left + right;
    const float share = value > 0 ? std::min(value, 1.0f) : 0;
    int frame = static_cast<int>(share * static_cast<float>(total));
    if (inverted) frame = total - frame;
    const bool inLeft = frame > right;
    rightTicker->setVisible(!inLeft);
    rightTicker->gotoAndStop(inLeft ? right : frame);
    leftTicker->setVisible(true);
    leftTicker->gotoAndStop(inLeft ? frame - right : 1);
}

} // namespace ZOL
