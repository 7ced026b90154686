// A unit that spawns other units, from one queue per kind.
#pragma once

#include "core/FPVec3.h"
#include "core/Fix64.h"
#include "core/Namespaces.h"
#include "core/Value.h"

#include <vector>

namespace ZOLCore {

class SpawnerQueueDef {
public:
    // Element `idx` of each list. Rates and ranges may be missing or shorter.
    void init(std::int32_t idx, const ASArray& types, const ASArray& counts, const ASArray* rates,
              const ASArray* trigRanges);

    Text type; // of the spawned unit
    std::int32_t count = 0;
    Fix64 spd;
    Fix64 trigRange;
};

class SpawnerParams {
public:
    // Only for objects that have both "spawnType" and "spawnCnt".
    void parseObj(const ASObject& o);

    Fix64 spawnDelay;
    std::vector<SpawnerQueueDef> spawnQueues;
    std::int32_t spawnCap = 0;
    std::int32_t spawnAmmoCap = 0;
    Fix64 spawnAmmoCharge;
    Fix64 spawnTrigUITime;
    Text spawnTrigUI;
    FPVec3 spawnTrigUIOffset;
    Fix64 spawnTrigUIScale;
    bool spawnFixed = false;
};

} // namespace ZOLCore
