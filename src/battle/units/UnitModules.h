// All movement, attack and AI modules, by the names that unit definitions give them.
#pragma once

#include "core/Namespaces.h"

namespace ZOLCore {
class UnitDefs;
}

namespace ZOLBattle {

// Before the definitions are read.
void registerUnitModules(UnitDefs& unitDefs);

} // namespace ZOLBattle
