#include "battle/client/BattleEnergyBarUI.h"

#include "ui/LocaleManager.h"

#include <cmath>
#include <numbers>
#include <utility>

namespace ZOL {

using movie::MovieClip;

BattleEnergyBarUI::BattleEnergyBarUI(Clip clip)
    : _root(std::move(clip)), _fill(_root->child<MovieClip>("fill")), _usage(_root->child<MovieClip>("bar_usage")),
      _next(_root->child<MovieClip>("bar_incr")), _gain(_root->child<MovieClip>("bar_add")),
      _loss(_root->child<MovieClip>("bar_sub")), _label(_root->child<movie::TextField>("energy_label")),
      _maxLabel(_root->child<movie::TextField>("energy_max_label")) {
    _fullScale = _fill->scaleX();
    _fullWidth = _fill->bounds().width * _fullScale;
    _usageBorder = std::abs(2 * (_usage->x() - _fill->x()));
    _usageWidth = _usage->width() - _usageBorder;
    for (const Clip& hidden : {_usage, _gain, _loss}) hidden->setVisible(false);
    _fill->setScaleX(0);
}

void BattleEnergyBarUI::setChargeAmount(float current, float max) {
    constexpr float kGlide = 0.65f; // of the way, each frame
    _energy = current;
    _max = max;
    const int whole = static_cast<int>(current);
    if (std::exchange(_shown, whole) != whole) _label->setText(std::to_string(whole));
    if (const int limit = static_cast<int>(max); std::exchange(_shownMax, limit) != limit)
        _maxLabel->setText(LocaleManager::text("combat_max_energy", ASObject::make({{"value", limit}}).get()));

    const float share = std::max(0.0f, static_cast<float>(whole) / max);
    _fill->setScaleX(_fill->scaleX() + (_fullScale * share - _fill->scaleX()) * kGlide);
    _next->setVisible(current >= 0);
    _next->setScaleX(_fullScale * (current - static_cast<float>(whole)) / max);
    _next->setX(_fill->x() + _fullWidth * share);
}

void BattleEnergyBarUI::SetUsageBar(float share, bool visible) {
    _usage->setVisible(visible);
    _usage->setWidth(_usageBorder + _usageWidth * share);
}

// ---- changes

std::optional<float> BattleEnergyBarUI::placeFlash(const Clip& bar, const Change& change, std::int64_t curFrame) const {
    constexpr std::int64_t kFrames = 30;
    const bool isShown = change.frame >= 0 && curFrame - change.frame < kFrames;
    bar->setVisible(isShown);
    if (!isShown) return std::nullopt;
    const float min = float(change.min) / _max, max = float(change.max) / _max;
    bar->setScaleX(_fullScale * (max - min));
    bar->setX(_fill->x() + _fullWidth * min);
    return static_cast<float>(curFrame - change.frame) / static_cast<float>(kFrames);
}

void BattleEnergyBarUI::updateAddBar(const Change& change, std::int64_t curFrame) {
    if (const auto time = placeFlash(_gain, change, curFrame))
        _gain->setScaleY(1 + std::sin(std::numbers::pi_v<float> * *time)); // swells
}

void BattleEnergyBarUI::updateSubBar(const Change& change, std::int64_t curFrame) {
    if (const auto time = placeFlash(_loss, change, curFrame))
        _loss->setScaleY(std::cos(std::numbers::pi_v<float> / 2 * *time)); // shrinks away
}

} // namespace ZOL
