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

template<class Module, class Interface>
std::unique_ptr<Interface> make() {
    return std::make_unique<Module>();
}

const UnitModuleType kUnitModules[] = {
    {{"BasicAI"}, make<BasicAI, AIModule>},
    {{"AbilityAI"}, make<AbilityAI, AIModule>},
    {{"SpawnerAI"}, make<SpawnerAI, AIModule>},
    {{"TrapAI"}, make<TrapAI, AIModule>},
    {{"RallyAI"}, make<RallyAI, AIModule>},
    {{"GateAI"}, make<GateAI, AIModule>},
    {{"Melee"}, nullptr, nullptr, make<Melee, AttackModule>},
    {{"Ranged"}, nullptr, nullptr, make<Ranged, AttackModule>},
    {{"Flamer"}, nullptr, nullptr, make<Flamer, AttackModule>},
    {{"Walker"}, nullptr, make<Walker, SeekModule>},
    {{"Flyer"}, nullptr, make<Flyer, SeekModule>},
};

} // namespace

void registerUnitModules(UnitDefs& unitDefs) {
    for (const UnitModuleType& type : kUnitModules) unitDefs.registerModuleType(type);
}

} // namespace ZOLBattle
