#include "shooter/targets/TargetCounter.h"

namespace ZOL {

std::string TargetCounter::ToString() const {
    return "alive: " + std::to_string(numAlive) + ", escaped: " + std::to_string(numEscaped) +
           ", retreated: " + std::to_string(numRetreated) + ", dead: " + std::to_string(numDead) +
           ", explosive deaths: " + std::to_string(numExplosiveDeaths) +
           ", pending dead: " + std::to_string(numPendingDead) + ", pending alive: " + std::to_string(numPendingAlive) +
           ", pending explosive deaths: " + std::to_string(numPendingExplosiveDeaths);
}

} // namespace ZOL
