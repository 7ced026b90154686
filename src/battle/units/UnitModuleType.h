// The kinds of movement, attack and AI modules that unit definitions name. Each kind fills one slot of a unit.
#pragma once

#include "core/Namespaces.h"
#include "defs/TypeHandle.h"

#include <memory>

namespace ZOLBattle {

class AIModule;
class AttackModule;
class SeekModule;

// What UnitClass::moduleTypes points to. A kind that doesn't fit the slot in which the data name it makes nothing.
struct UnitModuleType : TypeHandle {
    std::unique_ptr<AIModule> (*makeAI)() = nullptr;
    std::unique_ptr<SeekModule> (*makeSeek)() = nullptr;
    std::unique_ptr<AttackModule> (*makeAttack)() = nullptr;
};

} // namespace ZOLBattle
