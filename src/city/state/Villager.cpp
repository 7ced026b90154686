#include "city/state/Villager.h"

#include "city/defs/CityRules.h"
#include "city/state/CityDefs.h"

namespace ZOL {

namespace {

std::string textOf(const ASObject& obj, std::string_view key) {
    const Value& value = obj.get(key);
    return value.isText() ? std::string(value.text()) : std::string();
}

std::vector<std::string> textsOf(const ASObject& obj, std::string_view key) {
    const Value& value = obj.get(key);
    return value.isArray() ? value.array()->toList<std::string>() : std::vector<std::string>();
}

} // namespace

void Villager::setFromJSONObject(CityContext& owner, const ASObject& obj) {
    const CityDefs& defs = cityDefs();
    context = &owner;
    id = SGuid::newSGuid(SGuid::clientGuidFromServer(textOf(obj, "id")), SGuid::kTypeUnit);
    setName(textOf(obj, "name"));
    deathTime = obj.getLong("dthT", 0);
    if (obj.hasOwnProperty("bio")) {
        occupation = textOf(obj, "occ");
        iconPose = textOf(obj, "icn");
        attitude = textOf(obj, "att");
        age = obj.getInteger("age", 0);
        bioList = textsOf(obj, "bio");
    }
    if (const Value& worn = obj.get("slot"); worn.isArray()) {
        slots.clear();
        for (const Value& item : *worn.array())
            slots.push_back(item.isNull() ? nullptr : InventoryDefs::instance()->getItemDef(item.ToString(), 0));
    }
    if (const std::string building = textOf(obj, "unt"); !building.empty())
        unit = SGuid::newSGuid(building, SGuid::kTypeUnit);
    if (obj.hasOwnProperty("untT")) unitType = defs.getUnitDef(textOf(obj, "untT"));
    assignTime = obj.getLong("assT", 0);
    gateUnit = {};
    if (const std::string holder = textOf(obj, "act"); !holder.empty())
        activity = SGuid::newSGuid(holder, SGuid::kTypeActivity);
    def = defs.getVillagerDef(obj.get("def").isNull() ? "standard" : textOf(obj, "def"));
    _xpAmount = obj.getLong("xp", 0);
    _xpTime = obj.getLong("xpT", 0);
    rarity = obj.getInteger("rart", 0);
    rank = obj.getInteger("rank", 0);
    level = obj.getInteger("lev", 0);
    baseStats.clear();
    for (const std::string& stat : defs.villagerStats) baseStats.put(stat, obj.getInteger(stat, 0));
    gender = obj.getInteger("gdr", 0);
    race = obj.getInteger("rce", 0);
    components = textsOf(obj, "cAp");
    gateComponents = textsOf(obj, "gAp");
    archetype = defs.getArchetype(textOf(obj, "atyp"));
}

void Villager::setName(std::string newName) {
    name = std::move(newName);
    firstName = name.substr(0, name.find_first_of(" \t\r\n"));
}

void Villager::evaluateStats() {
    CityRules::VillagerStats now = CityRules::evaluateStats(cityDefs(), def, archetype, level, baseStats, slots);
    stats = std::move(now.stats);
    equipStats = std::move(now.equipStats);
    maxHealth = now.maxHealth;
}

bool Villager::canTrain() const { return def && archetype && rank < def->getMaxTrainingLevel(); }

CostSet Villager::getTrainingCost() const {
    return def ? CityRules::trainingCost(cityDefs(), *def, archetype, rank) : CostSet();
}

CostSet Villager::getReviveCost() const { return CityRules::reviveCost(cityDefs(), def, level, rarity); }

const std::string* Villager::getComponent(std::int32_t index) const {
    const std::vector<std::string>& worn = gateComponents.empty() ? components : gateComponents;
    const auto place = static_cast<std::size_t>(index);
    return index >= 0 && place < worn.size() ? &worn[place] : nullptr;
}

std::int32_t Villager::getTotalBuildingStats(const CityUnitDef* building) const {
    std::int32_t total = 0;
    if (!building) return total;
    for (const std::string& stat : building->primaryStats) total += stats[stat];
    for (const std::string& stat : building->secondaryStats) total += stats[stat];
    return total;
}

} // namespace ZOL
