#include "battle/client/BattleEnergyBarUI.h"

#include "ui/LocaleManager.h"

#include <cmath>
#include <numbers>
#include <utility>

namespace ZOL {

using movie::MovieClip;

BattleEnergyBarUI::BattleEnergyBarUI(Clip clip)
    : _root(std::move(clip)), fill(_root->child<MovieClip>("fill")), usage(_root->child<MovieClip>("bar_usage")),
      barIncr(_root->child<MovieClip>("bar_incr")), barAdd(_root->child<MovieClip>("bar_add")),
      barSub(_root->child<MovieClip>("bar_sub")), energyLabel(_root->child<movie::TextField>("energy_label")),
      energyMaxLabel(_root->child<movie::TextField>("energy_max_label")) {
    origFillScaleX = fill->scaleX();
    _fullWidth = fill->bounds().width * origFillScaleX;
    sizeOverlap_Usage = std::abs(2 * (usage->x() - fill->x()));
    origSizeX_Usage = usage->width() - sizeOverlap_Usage;
    for (const Clip& hidden : {usage, barAdd, barSub}) hidden->setVisible(false);
    fill->setScaleX(0);
}

void BattleEnergyBarUI::setChargeAmount(float curVal, float maxVal) {
    constexpr float kGlide = 0.65f; // of the way, each frame
    fCurEnergy = curVal;
    barMaxEnergy = maxVal;
    const int whole = static_cast<int>(curVal);
    if (std::exchange(_shown, whole) != whole) energyLabel->setText(std::to_string(whole));
    if (const int limit = static_cast<int>(maxVal); std::exchange(_shownMax, limit) != limit)
        energyMaxLabel->setText(LocaleManager::text("combat_max_energy", {{"value", limit}}));

    const float share = std::max(0.0f, static_cast<float>(whole) / maxVal);
    fill->setScaleX(fill->scaleX() + (origFillScaleX * share - fill->scaleX()) * kGlide);
    barIncr->setVisible(curVal >= 0);
    barIncr->setScaleX(origFillScaleX * (curVal - static_cast<float>(whole)) / maxVal);
    barIncr->setX(fill->x() + _fullWidth * share);
}

void BattleEnergyBarUI::SetUsageBar(float share, bool visible) {
    usage->setVisible(visible);
    usage->setWidth(sizeOverlap_Usage + origSizeX_Usage * share);
}

// ---- changes

std::optional<float> BattleEnergyBarUI::_updateDiffBar(const Clip& bar, const Change& change,
                                                       std::int64_t curFrame) const {
    constexpr std::int64_t kFrames = 30;
    const bool isShown = change.frame >= 0 && curFrame - change.frame < kFrames;
    bar->setVisible(isShown);
    if (!isShown) return std::nullopt;
    const float min = float(change.min) / barMaxEnergy, max = float(change.max) / barMaxEnergy;
    bar->setScaleX(origFillScaleX * (max - min));
    bar->setX(fill->x() + _fullWidth * min);
    return static_cast<float>(curFrame - change.frame) / static_cast<float>(kFrames);
}

void BattleEnergyBarUI::updateAddBar(const Change& change, std::int64_t curFrame) {
    if (const auto time = _updateDiffBar(barAdd, change, curFrame))
        barAdd->setScaleY(1 + std::sin(std::numbers::pi_v<float> * *time)); // swells
}

void BattleEnergyBarUI::updateSubBar(const Change& change, std::int64_t curFrame) {
    if (const auto time = _updateDiffBar(barSub, change, curFrame))
        barSub->setScaleY(std::cos(std::numbers::pi_v<float> / 2 * *time)); // shrinks away
}

} // namespace ZOL
