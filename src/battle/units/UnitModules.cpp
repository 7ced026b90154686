#include "battle/units/UnitModules.h"

#include "battle/ai/AbilityAI.h"
#include "battle/ai/BasicAI.h"
#include "battle/ai/RallyAI.h"
#include "battle/ai/SpawnerAI.h"
#include "battle/units/AttackModule.h"
#include "battle/units/Flyer.h"
#include "battle/units/UnitModuleType.h"
#include "battle/units/Walker.h"
#include "defs/UnitDefs.h"

namespace ZOLBattle {

namespace {

template<class Module, class Interface>
std::unique_ptr<Interface> make() {
    return std::make_unique<Module>();
}

const UnitModuleType kUnitModules[] = {
    {{"Walker"}, nullptr, make<Walker, SeekModule>}, {{"Flyer"}, nullptr, make<Flyer, SeekModule>},
    {{"BasicAI"}, make<BasicAI, AIModule>},          {{"AbilityAI"}, make<AbilityAI, AIModule>},
    {{"RallyAI"}, make<RallyAI, AIModule>},          {{"SpawnerAI"}, make<SpawnerAI, AIModule>},
};

} // namespace

void registerUnitModules(UnitDefs& unitDefs) {
    for (const UnitModuleType& type : kUnitModules) unitDefs.registerModuleType(type);
}

} // namespace ZOLBattle
