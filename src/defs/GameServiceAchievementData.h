// An achievement of the outside game service that a quest reports its progress to.
#pragma once

#include "core/Reflected.h"
#include "core/Text.h"

namespace ZOL {

struct GameServiceAchievementData {
    QuenCore::Text serviceID, googleServiceID; // its id on the other service, and on this platform's
    std::int32_t steps = 0;                    // 0: it is reached at once

    REFLECTED(GameServiceAchievementData);
};

} // namespace ZOL
