// A gate: it opens, closes, and may damage who stands in it.
#pragma once

#include "battle/ai/AIModule.h"

namespace ZOLBattle {

class GateAI : public AIModule {
public:
    bool isDamageGateActive() const;
    // The cells that it damages: columns bx1 to bx2 − 1, rows by1 to by2 − 1. Whether there are any.
    bool getDamageAvoidBounds(std::int32_t& bx1, std::int32_t& by1, std::int32_t& bx2, std::int32_t& by2) const;
};

} // namespace ZOLBattle
