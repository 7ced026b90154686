/*
 * Links the module names used in unit definitions to functions that create the modules. A static
 * table holds one entry per name, and registerUnitModules() hands each entry to the definitions.
 */
#include "battle/units/UnitModules.h"

#include "battle/ai/AbilityAI.h"
#include "battle/ai/BasicAI.h"
#include "battle/ai/GateAI.h"
#include "battle/ai/RallyAI.h"
#include "battle/ai/SpawnerAI.h"
#include "battle/ai/TrapAI.h"
#include "battle/units/Flamer.h"
#include "battle/units/Flyer.h"
#include "battle/units/Ranged.h"
#include "battle/units/UnitModuleType.h"
#include "battle/units/Walker.h"
#include "defs/UnitDefs.h"

namespace ZOLBattle {

namespace {

// Returns the interface pointer, so that the function fits the matching pointer in UnitModuleType.
template<class Module, class Interface>
std::unique_ptr<Interface> makeModule() {
    return std::make_unique<Module>();
}

// The functions go by position: AI, seek, attack. An attack module therefore needs two nulls
// before it, while those left out at the end stay null.
const UnitModuleType kUnitModules[] = {
    {{"BasicAI"}, makeModule<BasicAI, AIModule>},
    {{"AbilityAI"}, makeModule<AbilityAI, AIModule>},
    {{"SpawnerAI"}, makeModule<SpawnerAI, AIModule>},
    {{"TrapAI"}, makeModule<TrapAI, AIModule>},
    {{"RallyAI"}, makeModule<RallyAI, AIModule>},
    {{"GateAI"}, makeModule<GateAI, AIModule>},
    {{"Melee"}, nullptr, nullptr, makeModule<Melee, AttackModule>},
    {{"Ranged"}, nullptr, nullptr, makeModule<Ranged, AttackModule>},
    {{"Flamer"}, nullptr, nullptr, makeModule<Flamer, AttackModule>},
    {{"Walker"}, nullptr, makeModule<Walker, SeekModule>},
    {{"Flyer"}, nullptr, makeModule<Flyer, SeekModule>},
};

} // namespace

void registerUnitModules(UnitDefs& unitDefs) {
    // Passed by reference: the entries are static, so pointers to them stay valid while units are
    // made.
    for (const UnitModuleType& type : kUnitModules) unitDefs.registerModuleType(type);
}

} // namespace ZOLBattle
