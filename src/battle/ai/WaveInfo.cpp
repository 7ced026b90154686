#include "battle/ai/WaveInfo.h"

#include "battle/sim/VerifyRecord.h"

#include <algorithm>

namespace ZOLBattle {

void WaveInfo::init(std::shared_ptr<const Def> wd) {
    const bool isNew = isNewWave;
    *this = WaveInfo();
    isNewWave = isNew;
    myWaveDef = std::move(wd);
}

bool WaveInfo::next() {
    const auto waves = static_cast<std::int32_t>(myWaveDef->numberOfUnits.size());
    if (currentWave >= waves) return false;
    if (unitsDeployed < size()) return true;
    if (++currentWave >= waves) return false;
    setsDeployed = unitsDeployed = nextWaveUnitsIdx = 0;
    nextWaveUnitsSetup = nextWaveUnitsWarningShown = subWaveDelayStarted = false;
    isNewWave = true;
    return true;
}

bool WaveInfo::increaseCount(std::int32_t n) {
    unitsDeployed += n;
    return unitsDeployed < size();
}

std::int32_t WaveInfo::unitsDeployLeft() const { return std::max(size() - unitsDeployed, 0); }

void WaveInfo::WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const WaveInfo* v, bool write) {
    using W = WaveInfo;
    const VerifyRecord verify(b1, b2, v, write);
    verify.fields<&W::currentWave, &W::unitsDeployed, &W::nextWaveUnitsIdx, &W::nextWaveUnitsSetup,
                  &W::nextWaveUnitsWarningShown, &W::subWaveDelayStarted, &W::lastWaveUnitsWarnAreaHintID,
                  &W::lastWaveUnitsWarnFrame, &W::lastWaveUnitsWarnPos, &W::setsDeployed, &W::countDown, &W::timer,
                  &W::delay, &W::isNewWave>();
    verify.record<&W::myWaveDef>();
}

} // namespace ZOLBattle
