// Through this the battle client hears of what happens, as it happens. It must not change the battle.
#pragma once

#include "core/Listeners.h"
#include "core/Namespaces.h"

#include <cstdint>

namespace ZOLBattle {

class BattleState;
class BattleUnit;

class MonitorEvents {
public:
    enum class Type : std::int32_t { kUnitDied = 1 };

    Listeners<BattleState&, Type, BattleUnit*> onEvent;
};

} // namespace ZOLBattle
