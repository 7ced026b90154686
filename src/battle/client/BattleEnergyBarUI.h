// The energy of one side: whole units fill the bar, a thin one grows towards the next. It shows what the chosen card
// would cost, and lights up what has just come or gone.
#pragma once

#include "core/Fix64.h"
#include "platform/movie/MovieClip.h"
#include "platform/movie/TextField.h"

#include <cstdint>
#include <memory>

namespace ZOL {

class BattleEnergyBarUI {
public:
    explicit BattleEnergyBarUI(std::shared_ptr<movie::MovieClip> clip);

    void setChargeAmount(float curVal, float maxVal); // every frame: the bar glides
    float curEnergy() const { return fCurEnergy; }
    float maxEnergy() const { return barMaxEnergy; }
    void SetUsageBar(float share, bool visible); // of the costliest card
    void setVisible(bool show) { _root->setVisible(show); }

    // The last gain or payment, from one amount to the other; frame −1: none.
    struct Change {
        std::int64_t frame = -1;
        QuenCore::Fix64 min, max;
    };
    void updateAddBar(const Change& change, std::int64_t curFrame);
    void updateSubBar(const Change& change, std::int64_t curFrame);

    const std::shared_ptr<movie::MovieClip>& root() const { return _root; }

private:
    using Clip = std::shared_ptr<movie::MovieClip>;
    // How much of its time has passed; none when it is over. Covers the changed part of the bar.
    std::optional<float> _updateDiffBar(const Clip& bar, const Change& change, std::int64_t curFrame) const;

    Clip _root, fill, usage, barIncr, barAdd, barSub;
    std::shared_ptr<movie::TextField> energyLabel, energyMaxLabel;
    float origFillScaleX, _fullWidth;         // of the filled bar
    float sizeOverlap_Usage, origSizeX_Usage; // the latter for the costliest card
    float fCurEnergy = 0, barMaxEnergy = 1;
    int _shown = -1, _shownMax = -1;
};

} // namespace ZOL
