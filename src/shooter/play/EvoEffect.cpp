/*
 * Shows a glow that swells and fades within a second, and starts sparks at random places in a
 * rectangle. The constructor finds the glow and measures the rectangle from three anchors; pulse
 * starts both, and update moves the glow on. While _playPulse is set a further pulse is ignored,
 * and while it isn't update does nothing. The sparks are moved on by their pool, apart from the
 * glow.
 */
#include "shooter/play/EvoEffect.h"

#include "core/Chance.h"
#include "shooter/defs/ShooterDefs.h"

namespace ZOL {

EvoEffect::EvoEffect(const std::shared_ptr<movie::MovieClip>& containerBottom, HealPool evoHealPool,
                     const std::vector<UIAssetDef>& sparks)
    : _evoBg(containerBottom ? containerBottom->child("evobg") : nullptr), _evoHealPool(std::move(evoHealPool)),
      _sparks(sparks) {
    if (_evoBg) _evoBg->setVisible(false);
    const auto anchor = [&](const char* name) -> std::optional<movie::Point> {
        const auto object = containerBottom ? containerBottom->child(name) : nullptr;
        return object ? std::optional(object->localToGlobal({0, 0})) : std::nullopt;
    };
    const auto origin = anchor("anchor_evo_origin"), right = anchor("anchor_evo_right"), top = anchor("anchor_evo_top");
    if (!origin) return;
    // The height keeps its sign: an origin at y 600 and a top at 400 give -200, so the rows go up
    // from the origin.
    _area = {origin->x, origin->y, right ? right->x - origin->x : 0, top ? top->y - origin->y : 0};
}

void EvoEffect::pulse() {
    // Without the glow there are no sparks either.
    if (_playPulse || !_evoBg) return;
    _playPulse = true;
    _time = 0;
    _evoBg->alpha = 0;
    _evoBg->setVisible(true);
    _addHealIcons();
}

void EvoEffect::update(float deltaTime) {
    if (!_playPulse) return;
    _time += deltaTime;
    if (_time > 1) {
        _evoBg->setVisible(false);
        _playPulse = false;
        return;
    }
    // Runs from -1 to 1, which makes the alpha a parabola: 0 at both ends, 0.375 after a quarter
    // of a second, 0.5 at the middle.
    const float x = 2 * (_time - 0.5f);
    _evoBg->alpha = (1 - x * x) * 0.5f;
}

// Three columns of two.
void EvoEffect::_addHealIcons() {
    using QuenCore::Chance;
    constexpr int kColumns = 3, kRows = 2;
    const float width = _area.width / kColumns, height = _area.height / kRows;
    for (int i = 0; i < kColumns * kRows; i++) {
        const auto spark = _evoHealPool->getFree(ShooterDefs::getUIAsset(_sparks, 0));
        if (!spark) return;
        // Spark 3 gets column 1 and row 1; the random part keeps it within that cell.
        const float column = float(i / kRows), row = float(i % kRows);
        const float x = _area.x + width * Chance::shared().real(column, column + 1);
        const float y = _area.y + height * Chance::shared().real(row, row + 1);
        spark->reset(x, y, Chance::shared().real());
    }
}

} // namespace ZOL
