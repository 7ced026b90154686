// How many targets of a category there are: in the whole mission, or in the wave that runs.
#pragma once

#include <cstdint>

namespace ZOL {

struct TargetCounter {
    std::int32_t numAlive = 0, numEscaped = 0, numRetreated = 0, numDead = 0, numExplosiveDeaths = 0;
    // Counted above already, though it is still to happen: bullets fly, spawns are on their way.
    std::int32_t numPendingDead = 0, numPendingAlive = 0, numPendingExplosiveDeaths = 0;
};

} // namespace ZOL
