#include "city/scene/CitySequenceCondition.h"

#include "city/scene/City.h"
#include "city/scene/CitySequence.h"
#include "city/scene/VillagerUnit.h"
#include "city/state/CityContext.h"
#include "core/Log.h"
#include "core/Reflect.h"

#include <algorithm>

namespace ZOL {

using namespace QuenCore;

DESCRIBE_FROM_STRING(CitySequenceCondition, name, FIELD(name));

namespace {

const Villager* villagerOf(const DynamicUnit* unit) {
    const auto* figure = dynamic_cast<const VillagerUnit*>(unit);
    return figure ? figure->villager.get() : nullptr;
}

bool hasMorale(const CitySequenceOwner& owner) { return owner.city().getContext()->isResourceEnabled("morale"); }

const struct {
    std::string_view name;
    bool (*check)(const CitySequenceOwner& owner, const DynamicUnit* unit);
} kChecks[] = {
    {"LowHealth",
     [](const CitySequenceOwner&, const DynamicUnit* unit) {
         const Villager* villager = villagerOf(unit);
         return villager && float(villager->health) < cityDefs().villagerInjuredFlatVal;
     }},
    {"WalkedToScavengeBuilding",
     [](const CitySequenceOwner&, const DynamicUnit* unit) {
         const auto* figure = dynamic_cast<const VillagerUnit*>(unit);
         return figure && figure->hasWalkedToScavengeBuilding();
     }},
    {"OnRoad",
     [](const CitySequenceOwner& owner, const DynamicUnit* unit) {
         return unit &&
                owner.city().grid.getWorldPosNodeFlags(unit->localPosition, CityGridFlags::None) == CityGridFlags::Path;
     }},
    {"DeadAtGate",
     [](const CitySequenceOwner&, const DynamicUnit* unit) {
         const Villager* villager = villagerOf(unit);
         return villager && villager->gateUnit && villager->isDead();
     }},
    {"HasToolItem",
     [](const CitySequenceOwner&, const DynamicUnit* unit) {
         const Villager* villager = villagerOf(unit);
         return villager && villager->getItemOfType(Villager::kItemType_Tool) != nullptr;
     }},
    {"HasProp", [](const CitySequenceOwner&, const DynamicUnit* unit) { return unit && !unit->getPropName().empty(); }},
    {"HighMorale",
     [](const CitySequenceOwner& owner, const DynamicUnit*) {
         return !hasMorale(owner) || owner.city().getContext()->morale() > cityDefs().moraleForHappyIcon;
     }},
    {"LowMorale",
     [](const CitySequenceOwner& owner, const DynamicUnit*) {
         return hasMorale(owner) && owner.city().getContext()->morale() < cityDefs().moraleForSadIcon;
     }},
};

} // namespace

void CitySequenceCondition::deserialised() {
    _isNegated = name.starts_with('!');
    const auto known =
        std::ranges::find(kChecks, std::string_view(name).substr(_isNegated), [](const auto& c) { return c.name; });
    _check = known == std::end(kChecks) ? nullptr : known->check;
    if (!_check) Log::Warn("Unknown condition of a city sequence: " + name);
}

} // namespace ZOL
