/*
 * Fills the record of one unit type at one level from JSON and answers questions about what the
 * unit is for. The caller passes the object already merged with the lower levels, so nothing is
 * looked up in another record here. Plain fields go through the field list; prices, maps and the
 * tint are then read by hand. The links between levels are set afterwards by the code that builds
 * the whole chain.
 */
#include "city/defs/CityUnitDef.h"

#include "city/defs/ExactMap.h"
#include "core/Log.h"
#include "core/Reflect.h"

#include <algorithm>

namespace ZOL {

// Some JSON names differ from the members, such as "class" for classType. A new price or map in
// the form that setFromJSONObject reads by hand belongs there, not in this list.
DESCRIBE(CityUnitDef, FIELD(uiGroup), FIELD(animUnitGroup), FIELD(classType, Key("class")), FIELD(name), FIELD(desc),
         FIELD(workerIcon), FIELD(subTypes), FIELD(applyMetaScore), FIELD(showLockType), FIELD(refund),
         FIELD(reqVillagers), FIELD(reqResearch), FIELD(buildTime), FIELD(maxBuildingCount),
         FIELD(baseFailProbability, Key("rushBaseFailProb")), FIELD(previousRushFailIncrease), FIELD(rushProbDecayRate),
         FIELD(prevRushFailMax), FIELD(rushFailProbMin), FIELD(luckScale, Key("rushLuckScale")),
         FIELD(currencyBonusMultiplier, Key("rushCurrencyBonusMulti")), FIELD(rushFailDamage), FIELD(maxRushHurtCount),
         FIELD(rushXP), FIELD(populationImpact), FIELD(trainDurModifier), FIELD(minVillagers), FIELD(maxVillagers),
         FIELD(hideVillagers), FIELD(bindVillagers), FIELD(assignHighlight), FIELD(xpGainRate), FIELD(primaryStats),
         FIELD(secondaryStats), FIELD(buildable), FIELD(removable), FIELD(sort), FIELD(rooted), FIELD(nonInteractable),
         FIELD(planeCollision), FIELD(collisionRadius), FIELD(gridWidth), FIELD(gridLength), FIELD(customGrid),
         FIELD(gridOffsetX), FIELD(gridOffsetZ), FIELD(models), FIELD(tempModels), FIELD(createEffect),
         FIELD(destroyEffect), FIELD(createBuildingDelay), FIELD(unitScale), FIELD(notifType), FIELD(notifObject),
         FIELD(unlockNofif, Key("unlockNotif")), FIELD(footprint), FIELD(noFootprint), FIELD(focusOnSelect),
         FIELD(focusZoom), FIELD(focusZoomMin), FIELD(focusZoomMax), FIELD(hasZoomMin), FIELD(hasZoomMax), FIELD(icon),
         FIELD(deselectOnPan), FIELD(focusOffsetX), FIELD(focusOffsetZ), FIELD(visExtents), FIELD(productionPool),
         FIELD(productionSkillFactor), FIELD(resFirstGenCookie), FIELD(freeFirstBuildCookie), FIELD(resourceFocus),
         FIELD(selectedSFX), FIELD(startActivitySFX), FIELD(collectSFX), FIELD(ambientSFX), FIELD(activitySFX),
         FIELD(destroySFX), FIELD(modularTutorial));

namespace {

// The values that "class" may have. A name that isn't listed here is dropped on loading, so a new
// scene class must be added before data can use it.
constexpr std::string_view kSceneClasses[] = {"BuildingUnit", "VillagerUnit", "GateUnit", "ZombieUnit",
                                              "SniperUnit",   "CityNpcUnit",  "TempUnit", "SequenceUnit"};

// Bytes count as well as fractions.
float channel(const ASObject& colour, std::string_view key, float otherwise) {
    // Each channel is judged alone: 128 becomes about 0.5, while 0.5 and 1 stay as they are.
    const float value = colour.getFloat(key, otherwise);
    return value > 1 ? value / 255 : value;
}

} // namespace

// Type and level come from the arguments, not from json.
void CityUnitDef::setFromJSONObject(std::string_view unitType, std::int32_t unitLevel, const ASObject& json) {
    type = unitType;
    level = unitLevel;
    // The same form that CityTables::getUnitDef takes apart: type "farm" at level 2 gives
    // "farm_2".
    id = type + '_' + std::to_string(level);
    Json::reflectJson(json, *this);
    for (const char* key : {"type", "lev"}) KeyWatch::key(json, key);
    // An unknown class is logged and emptied but doesn't stop the load. An empty one passes
    // silently, so later code sees both cases alike.
    if (!classType.empty() && std::ranges::find(kSceneClasses, classType) == std::end(kSceneClasses)) {
        Log::Error("Invalid city unit def class name: " + classType);
        classType.clear();
    }
    cost = readCurrencyCost(json, "cost");
    additionalCostPerUnit = readCurrencyCost(json, "additionalCostPerUnit");
    // Each of these calls replaces its map, with an empty one if the key is missing. A higher
    // level therefore inherits a map only through the merged json.
    readExactMap(json, "invCapacity", invCapacity);
    readExactMap(json, "resConsumption", resConsumption);
    readExactMap(json, "anims", anims);
    readExactMap(json, "effects", effects);
    readExactMap(json, "materials", materials);
    readExactMap(json, "resPlaceInitial", resPlaceInitial);
    readExactMap(json, "resPlaceAdditional", resPlaceAdditional);
    readExactMap(json, "resFirstGen", resFirstGen);
    readExactMap(json, "resFirstRush", resFirstRush);
    readExactMap(json, "resGen", resGen);
    readExactMap(json, "resMax", resMax);
    KeyWatch::key(json, "tintColor");
    // Without a tint object the colour stays as it was, white in a new record. A missing channel
    // counts as full and alpha is always 1, so {"r": 128} gives about 0.5, 1, 1, 1.
    if (const Value& tint = json.get("tintColor"); tint.isObject())
        tintColor = {channel(*tint.object(), "r", 1), channel(*tint.object(), "g", 1), channel(*tint.object(), "b", 1),
                     1};
}

bool CityUnitDef::hasSubType(std::string_view subType) const {
    return std::ranges::find(subTypes, subType) != subTypes.end();
}

// A unit without any subTypes fails even for an empty list, while one that has some passes it.
// With "housing" and "storage", asking for "storage" succeeds, but "storage" and "exit" together
// fail.
bool CityUnitDef::hasSubTypes(const std::vector<std::string>& checkTypes) const {
    return !subTypes.empty() && std::ranges::all_of(checkTypes, [this](const auto& t) { return hasSubType(t); });
}

// One of the four is enough, whatever other subTypes the unit has: "storage" with "healing" gives
// true.
bool CityUnitDef::onlyAssignWhenActive() const {
    return hasSubType(kType_Training) || hasSubType(kType_Healing) || hasSubType(kType_Scavenging) ||
           hasSubType(kType_Recycling);
}

} // namespace ZOL
