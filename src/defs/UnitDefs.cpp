/*
 * Loads the unit tables from one JSON tree and answers lookups in them. The common values come
 * first, because their limits cap how many evolutions and rarities are read. A control record ties
 * a unit type to ids in the static, evolution, level and rarity tables, so those lookups go from
 * type to control record to table entry, and then by index to a row; components are found directly
 * by name. The getters hand out plain pointers into the tables, so a reload makes earlier results
 * unusable.
 */
#include "defs/UnitDefs.h"

#include "core/Errors.h"
#include "core/Json.h"
#include "core/Reflect.h"
#include "defs/DataError.h"
#include "defs/Reader.h"

#include <algorithm>
#include <limits>

namespace ZOLCore {

namespace {

// Names a row for at(): row 3 becomes "[3]".
std::string place(std::int32_t row) { return '[' + std::to_string(row) + ']'; }

// Calls read(id, value) for each entry of a section.
template<class Read>
void forEach(const ASObject& section, const Read& read) {
    // The callback receives its own copy of the id, which lets the readers move it into their
    // tables.
    for (const auto& [id, value] : section) at(id, [&, &id = id, &value = value] { read(std::string(id), value); });
}

// A section that must be there.
const ASObject& section(const ASObject& root, std::string_view path) {
    // A path such as "common/values" descends through nested objects. A value of another kind
    // counts as missing, so callers can use the result without a check.
    const Value value = Json::getSubObject(root, path);
    const ASObject* object = value.object();
    if (!object) throw KeyNotFoundError("the unit data lack \"" + std::string(path) + "\"");
    return *object;
}

// A value that isn't an object gives a row of defaults instead of an error. A null row therefore
// keeps its place, and the rows after it keep their index.
template<class Row>
Row rowOf(const Value& value) {
    Row row;
    if (const ASObject* object = value.object()) Json::reflectJson(*object, row);
    return row;
}

// The entry for the id that a control record names.
template<class Map>
auto* entryOf(const Map& map, const UnitClassControlDef* control, Text UnitClassControlDef::*id) {
    // Yields null at each gap: no control record, an empty id or an id without an entry. The map
    // stores smart pointers, hence the second step from the found slot to the object itself.
    const auto* found = control && !(control->*id).empty() ? map.find((control->*id).view()) : nullptr;
    return found ? found->get() : nullptr;
}

// Indexes count from 0. With three rows, 2 is the last valid index, and -1 or 3 gives null, as
// does a missing table.
template<class Row>
const Row* rowAt(const std::vector<Row>* rows, std::int32_t index) {
    return rows && index >= 0 && index < std::ssize(*rows) ? &(*rows)[static_cast<std::size_t>(index)] : nullptr;
}

} // namespace

void UnitCommon::setFromJSONObject(const ASObject& values) {
    const Reader read(values);
    flareGoalThresh = read.fixed("flareGoalThresh");
    flareEndPause = read.fixed("flareEndPause");
    patrolGoalThresh = read.fixed("patrolGoalThresh");
    escortGoalThreshMin = read.fixed("escortGoalThreshMin");
    escortGoalThresh = read.fixed("escortGoalThresh");
    // Derived, so it must follow both reads above: a threshold of 8 with a minimum of 5 gives a
    // range of 3.
    escortGoalThreshRange = escortGoalThresh - escortGoalThreshMin;
    escortGoalHorzScale = read.fixed("escortGoalHorzScale");
    knockBackMaxTime = read.fixed("knockBackMaxTime");
    knockBackDecel = read.fixed("knockBackDecel");
    knockBackEndSpeed = read.fixed("knockBackEndSpeed");
    knockBackMinMass = read.fixed("knockBackMinMass");
    knockBackMaxMass = read.fixed("knockBackMaxMass");
    switchStructureTargetExt = read.fixed("switchStructureTargetExt");
    defCritFX = read.text("defCritFX");
    unitShearScale = read.real("unitShearScale");
    unitShearShrink = read.real("unitShearShrink");
    // The data give a radius, but the field holds the full width: 0.5 becomes 1.
    pathJitter = read.fixed("pathJitterRadius") * Fix64::Two;
    pathStartCollisionCheck = read.flag("pathStartCollisionCheck");
    randPathCostScale = read.fixed("randPathCostScale");
    jumpLandPause = read.fixed("jumpLandPause");
    elevationAtkMult = read.fixed("elevationAtkMult");
    maxAttackHeight = read.whole("maxAttackHeight");
    clearEffectTimeout = read.fixed("clearEffectTimeout");
    enableAlwaysShowHP = read.flag("enableAlwaysShowHP");
    maxEvos = read.whole("maxEvos");
    maxRarity = read.whole("maxRarity");
    componentStatIcons = read.object("componentStatIcons");
    excludedStats = read.object("excludedStats");
}

// Replaces the tables section by section. An exception leaves the sections before it already
// replaced, so a failed load isn't rolled back.
void UnitDefs::setFromJSONObject(const ASObject& jsonObj) {
    unitCommon = std::make_unique<UnitCommon>();
    at("common.values", [&] { unitCommon->setFromJSONObject(section(jsonObj, "common/values")); });
    at("control", [&] { readControls(section(jsonObj, "control")); });
    at("battleunits", [&] { readEvolutions(section(jsonObj, "battleunits")); });
    at("static", [&] {
        staticDefs = {};
        forEach(section(jsonObj, "static"),
                [this](std::string id, const Value& stats) { staticDefs.put(std::move(id), stats.as<ObjectRef>()); });
    });
    // Levels have no limit of their own, so the largest integer makes the row count decide.
    // Rarities stop at maxRarity, which is why the common values must be read before this.
    at("levels", [&] { readRows(section(jsonObj, "levels"), std::numeric_limits<std::int32_t>::max(), levels); });
    at("rarities", [&] { readRows(section(jsonObj, "rarities"), unitCommon->maxRarity, rarities); });
    at("components", [&] { readComponents(section(jsonObj, "components")); });
}

void UnitDefs::readControls(const ASObject& control) {
    controls = {};
    forEach(control, [this](std::string unitType, const Value& value) {
        if (value.isNull()) throw NullReferenceError("the control record is null");
        auto record = std::make_shared<UnitClassControlDef>(rowOf<UnitClassControlDef>(value));
        // The type is copied here before the next line moves it into the table.
        if (record->isCard) cardTypes.push_back(unitType);
        controls.put(std::move(unitType), std::move(record));
    });
}

// Fills two tables in step: the merged JSON objects and the typed rows parsed from them, with
// equal indexes for the same evolution. maxEvos caps both.
void UnitDefs::readEvolutions(const ASObject& units) {
    evolutions = {};
    evolutionDefs = {};
    forEach(units, [this](const std::string& baseStatID, const Value& value) {
        const ASArray* rows = value.array();
        if (!rows) throw NullReferenceError("the evolutions are null");
        std::vector<ObjectRef> objects;
        std::vector<UnitClassEvolutionDef> defs;
        for (std::int32_t i = 0; i < std::min(unitCommon->maxEvos, rows->length()); ++i) {
            const ASObject* row = rows->get(i).object();
            // Later evolutions build on the first, so it must be an object. A later row that isn't
            // one simply repeats the evolution before it.
            if (i == 0 && !row) throw NullReferenceError("there is no first evolution");
            // Each evolution has all keys of the one before it and states only what changes.
            ObjectRef evolution = i == 0 ? row->copyDeep() : objects.back()->copyDeep();
            // With {"maxLevel": 10, "vehicleXP": 5} followed by {"maxLevel": 20}, the second
            // evolution has maxLevel 20 and vehicleXP 5. The deep copy above keeps this merge from
            // changing the previous evolution or the source data.
            if (i > 0 && row) evolution->mergeWith(row);
            defs.push_back(at(place(i), [&] { return rowOf<UnitClassEvolutionDef>(evolution); }));
            // Maps the items of a rank-up cost back to this entry for getBaseTypeFromDna. Items
            // inherited from the previous evolution are put again under the same id, which changes
            // nothing.
            for (const auto& [item, count] : *defs.back().rankUpCost.items) {
                dnaNameToBaseType.put(std::string(item), Text(baseStatID));
            }
            // Moved last, since the typed row is parsed from it; the next pass starts from this
            // object.
            objects.push_back(std::move(evolution));
        }
        evolutions.put(baseStatID, std::make_shared<std::vector<ObjectRef>>(std::move(objects)));
        evolutionDefs.put(baseStatID, std::make_shared<std::vector<UnitClassEvolutionDef>>(std::move(defs)));
    });
}

// Shared by levels and rarities. With a limit of 4 and six rows, rows 0 to 3 are read and the
// others ignored.
template<class Row>
void UnitDefs::readRows(const ASObject& section, std::int32_t most, Table<Row>& table) {
    table = {};
    forEach(section, [&](std::string id, const Value& value) {
        const ASArray* rows = value.array();
        if (!rows) throw NullReferenceError("the rows are null");
        auto read = std::make_shared<std::vector<Row>>();
        for (std::int32_t i = 0; i < std::min(most, rows->length()); ++i)
            read->push_back(at(place(i), [&] { return rowOf<Row>(rows->get(i)); }));
        table.put(std::move(id), std::move(read));
    });
}

void UnitDefs::readComponents(const ASObject& section) {
    components = {};
    forEach(section, [this](std::string name, const Value& value) {
        // Entries that aren't arrays are skipped without an error, unlike in the other row tables.
        if (!value.isArray()) return;
        auto rows = std::make_shared<std::vector<UnitClassComponentDef>>();
        for (std::int32_t i = 0; i < value.array()->length(); ++i) {
            rows->push_back(at(place(i), [&] { return rowOf<UnitClassComponentDef>(value.array()->get(i)); }));
            // Set after parsing, so the section key and the row index win over any id or level in
            // the data. A row's level therefore always equals its index, which getUnitComponentDef
            // relies on.
            rows->back().id = Text(name);
            rows->back().level = i;
        }
        components.put(std::move(name), std::move(rows));
    });
}

const TypeHandle* UnitDefs::getUnitModuleType(std::string_view typeName) const { return _unitModuleMap[typeName]; }

const UnitClassControlDef* UnitDefs::getUnitControlDef(std::string_view unitType) const {
    return controls[unitType].get();
}
// The static table is keyed by staticStatID, not by unit type, so several types can share one
// entry. The evolution, level and rarity getters below work the same way with their own ids.
const ASObject* UnitDefs::getUnitStaticDef(std::string_view unitType) const {
    return entryOf(staticDefs, getUnitControlDef(unitType), &UnitClassControlDef::staticStatID);
}
const std::vector<UnitClassEvolutionDef>* UnitDefs::getUnitEvolutions(std::string_view unitType) const {
    return entryOf(evolutionDefs, getUnitControlDef(unitType), &UnitClassControlDef::baseStatID);
}
const std::vector<UnitClassLevelDef>* UnitDefs::getUnitLevels(std::string_view unitType) const {
    return entryOf(levels, getUnitControlDef(unitType), &UnitClassControlDef::levelsID);
}
const std::vector<UnitClassRarityDef>* UnitDefs::getUnitRarities(std::string_view unitType) const {
    return entryOf(rarities, getUnitControlDef(unitType), &UnitClassControlDef::raritiesID);
}
const std::vector<UnitClassComponentDef>* UnitDefs::getUnitComponents(std::string_view componentName) const {
    return components[componentName].get();
}
// The evolution is the row index, so 0 is the first. An unknown type and an index out of range
// both give null.
const UnitClassEvolutionDef* UnitDefs::getUnitEvolutionDef(std::string_view unitType, std::int32_t evolution) const {
    return rowAt(getUnitEvolutions(unitType), evolution);
}
const UnitClassLevelDef* UnitDefs::getUnitLevelDef(std::string_view unitType, std::int32_t level) const {
    return rowAt(getUnitLevels(unitType), level);
}
const UnitClassRarityDef* UnitDefs::getUnitRarityDef(std::string_view unitType, std::int32_t rarity) const {
    return rowAt(getUnitRarities(unitType), rarity);
}

const UnitClassComponentDef* UnitDefs::getUnitComponentDef(std::string_view componentName, std::int32_t level) const {
    return rowAt(getUnitComponents(componentName), level);
}

// "tank_2_5" gives "tank". A name without an underscore gives empty text, not the name itself, so
// a caller with a bare type must handle that case.
Text UnitDefs::getUnitBaseType(std::string_view unitTypeLev) {
    const std::size_t end = unitTypeLev.find('_');
    return end == std::string_view::npos ? Text() : Text(unitTypeLev.substr(0, end));
}

// The result is a key of the "battleunits" section, the id that control records hold as
// baseStatID. It need not be a unit type that getUnitControlDef knows.
Text UnitDefs::getBaseTypeFromDna(std::string_view dnaName) const { return dnaNameToBaseType[dnaName]; }

// These lists give reflection the fields of the row types that rowOf fills. A new member has to be
// added here as well to be read from the data.
DESCRIBE(UnitClassControlDef, FIELD(isCard), FIELD(name), FIELD(baseStatID), FIELD(staticStatID), FIELD(levelsID),
         FIELD(raritiesID), FIELD(summonEvolution), FIELD(components), FIELD(displayStats),
         FIELD(displayComponentIcons));
DESCRIBE(UnitClassEvolutionDef, FIELD(maxLevel), FIELD(rankUpCost), FIELD(vehicleXP));
DESCRIBE(UnitClassLevelDef, FIELD(xp), FIELD(stats), FIELD(vehicleXP));
DESCRIBE(UnitClassRarityDef, FIELD(stats), FIELD(promotionCost), FIELD(vehicleXP));
DESCRIBE(UnitClassComponentDef, FIELD(id), FIELD(level), FIELD(unlockLevel), FIELD(unlockRarity), FIELD(icon),
         FIELD(rarity), FIELD(nameLocale), FIELD(descLocale), FIELD(statLocale), FIELD(upgradeStatLocale),
         FIELD(statValueLocale), FIELD(cost), FIELD(stats));

} // namespace ZOLCore
