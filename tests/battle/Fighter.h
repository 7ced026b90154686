// A soldier with all its modules: for fields on which units act by themselves.
#pragma once

#include "battle/units/UnitModules.h"
#include "tests/battle/Field.h"

namespace ZOLBattle {

inline const UnitDefs& modules() {
    static const UnitDefs defs = [] {
        UnitDefs all;
        registerUnitModules(all);
        return all;
    }();
    return defs;
}

// Walks three cells a second and strikes ten points twice a second.
inline std::shared_ptr<UnitClass> fighter() {
    auto uc = soldier("fighter");
    uc->moduleTypes = {modules().getUnitModuleType("BasicAI"), modules().getUnitModuleType("Walker"),
                       modules().getUnitModuleType("Melee")};
    uc->prefFlags = 0xFFFF;
    uc->visRange = Fix64(6);
    uc->atkRange = uc->exitRange = Fix64::Half;
    uc->fpMoveSpeed = Fix64(3);
    uc->mass = Fix64::One;
    uc->attackSpds = {Fix64::Half};
    uc->totalAttackSpd = uc->mainAttackSpd = Fix64::Half;
    uc->attacks[0].fpAttack = Fix64(10);
    return uc;
}

} // namespace ZOLBattle
