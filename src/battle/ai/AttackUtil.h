// Who can be attacked, and what an attack does to those it hits.
#pragma once

#include "core/FPVec3.h"
#include "core/Namespaces.h"

#include <cstdint>

namespace ZOLBattle {

class BattleState;
class BattleUnit;
class BattleUnitFactory;

struct AttackUtil {
    // The nearest enemy of a side, outside the dead radius. `myPathZone` −1: of any zone. Null when there is none.
    static BattleUnit* findClosestAttackTarget(BattleState& bstate, const BattleUnitFactory& unitFactory,
                                               std::uint32_t myAttackerFlag, std::int32_t myPathZone,
                                               std::uint32_t prefTargets, std::uint32_t excludeTargets, Fix64 visRadius,
                                               Fix64 deadRadius, const FPVec3& checkPos, bool dynamicUnits,
                                               bool structures, bool searchUnitsOnNone, bool checkNonTargetable);
};

} // namespace ZOLBattle
