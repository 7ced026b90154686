/*
 * Loads the city's rules from JSON into one set of tables and answers lookups on them.
 * setFromJSONObject drives the load: it fills the plain fields through the field list, sorts the
 * next actions, and ends with parseUnitDefs, which groups the unit entries by type and turns each
 * group into a linked chain of levels. The lookups hand out pointers into these tables, so a
 * pointer is good only until the table behind it is filled again. Broken unit data stop the load
 * with a CityDataError, while a lookup that finds nothing returns null or -1.
 */
#include "city/defs/CityTables.h"

#include "city/defs/ExactMap.h"
#include "core/Json.h"
#include "core/NumberText.h"
#include "core/Reflect.h"

#include <algorithm>

namespace ZOL {

// Key(...) gives the JSON name where it differs from the member's, as with "vDefs" for
// villagerDefs. unitDefs and nextActionPriority are absent because setFromJSONObject builds them
// itself.
DESCRIBE(CityTables, FIELD(initUnits), FIELD(forcedUnits), FIELD(cityRubble), FIELD(gridStages), FIELD(npcTypes),
         FIELD(xpItems), FIELD(resourceDefs), FIELD(villagerDefs, Key("vDefs")), FIELD(archetypes),
         FIELD(components, Key("componentDefs2")), FIELD(villagerPresets), FIELD(statDefs), FIELD(researchDefs),
         FIELD(recyclingDefs), FIELD(scavengeTypes, Key("scavengeTypeDefs")),
         FIELD(scavengeEvents, Key("scavengeEventDefs")), FIELD(scavengeLocations, Key("scavengeLocationDefs")),
         FIELD(defendEventDefs), FIELD(reliefDefs), FIELD(notificationDefs), FIELD(nextActionDefs),
         FIELD(villagerHealCost), FIELD(trainingRushCost), FIELD(healingRushCost), FIELD(recyclingRushCost),
         FIELD(researchRushCost), FIELD(scavengeFastCompleteCost), FIELD(trainingRushPeriod), FIELD(healingRushPeriod),
         FIELD(recyclingRushPeriod), FIELD(researchRushPeriod), FIELD(scavengeFastCompletePeriod),
         FIELD(villagerReviveCost), FIELD(workOrderResetCost), FIELD(workOrderRefreshCost), FIELD(zombieSpawnReward),
         FIELD(rushFailTime), FIELD(rushSuccessTime), FIELD(rushFailDamage), FIELD(rushEventTime),
         FIELD(baseMaxVillagers), FIELD(villagerHealTimeSecs), FIELD(villagerGenMax), FIELD(villagerGenTime),
         FIELD(villagerGenTimes), FIELD(unpoweredGateLowPopCount), FIELD(unpoweredGateLowPopRate),
         FIELD(infectedSpawnCooldown), FIELD(infectedDuration), FIELD(infectedSpawnPercentage),
         FIELD(infectedAttackDuration), FIELD(villagerNameMinLength), FIELD(villagerNameMaxLength),
         FIELD(villagerMaxHealth), FIELD(villagerRevivalHealth), FIELD(villagerMinStarvationHealth),
         FIELD(villagerLevelUpCurrencyBase), FIELD(villagerLevelUpCurrencyPerLevel),
         FIELD(researchEnabledVillagerCount), FIELD(villagerDeathTime), FIELD(villagerUserDeathTime),
         FIELD(villagerVisualSpawnPeriod), FIELD(villagerInjuredFlatVal), FIELD(villagerReviveInputDelay),
         FIELD(nearDeadBodyDist), FIELD(villagerStats), FIELD(luckStat), FIELD(trainingManual),
         FIELD(productionCurrencyChanceBase), FIELD(productionCurrencyChancePerBuildingLevel),
         FIELD(productionCurrencyChancePerLuck), FIELD(productionCurrencyAmountBase),
         FIELD(productionCurrencyAmountPerLevel), FIELD(productionCurrencyAmountPerBuildingLevel),
         FIELD(productionCurrencyAmountPerLevelPerBuildingLevel), FIELD(consumptionCycleTime), FIELD(buildersEnabled),
         FIELD(workOrderRerollTime), FIELD(workOrderCatVisOrder), FIELD(workOrderReplenish), FIELD(orderGoalReplenish),
         FIELD(scavengeReqResources), FIELD(scavengeEventCycle), FIELD(scavengeMinDisplayedChance),
         FIELD(scavengeMaxDisplayedChance), FIELD(zombieSpawnMax), FIELD(zombieSpawnRewardChance),
         FIELD(zombieSpawnCycleMin), FIELD(zombieSpawnCycleMax), FIELD(zombieEventTimer), FIELD(defendEventCycleMin),
         FIELD(defendEventCycleMax), FIELD(reliefCycleStartTime), FIELD(reliefCycleDuration),
         FIELD(reliefInitialDuration), FIELD(reliefInitialDelay), FIELD(reliefEventCycleTimes),
         FIELD(minResourceReqConst), FIELD(resourceUnitScale), FIELD(moraleMinPopulation), FIELD(moraleMinAmount),
         FIELD(moraleProductionBonus), FIELD(moraleChangeRateUp), FIELD(moraleChangeRateDown),
         FIELD(moraleForHappyIcon), FIELD(moraleForSadIcon), FIELD(serverResolvePeriod), FIELD(resumeTimeForCatchup),
         FIELD(offlineTimeStep), FIELD(offlineTimeMaxPop), FIELD(offlineTimeMaxVal), FIELD(offlineApplyPower),
         FIELD(offlineApplyHealth), FIELD(resEnabledCookie), FIELD(buildingCostPerMetaScore),
         FIELD(villagerStatMetaScore), FIELD(villagerHealthMetaScore), FIELD(villagerRarityMetaScore),
         FIELD(villagerRankMetaScore), FIELD(villagerLevelMetaScore), FIELD(redDotEnabled),
         FIELD(nextActionResDeltaMult));

// Fills the tables in two passes over the same field list: first from common/values, then from the
// root object. What is derived from the tables comes after both.
void CityTables::setFromJSONObject(const ASObject& data) {
    const Value common = Json::getSubObject(data, "common/values");
    // Thrown before any member is touched.
    if (!common.isObject()) throw CityDataError("The city's data have no common values");
    const ASObject& values = *common.object();
    Json::reflectJson(values, *this);
    // These prices are written as bare currencies, so each is read in that form after the general
    // pass and replaces whatever that pass left in the field.
    villagerHealCost = readCurrencyCost(values, "villagerHealCost");
    trainingRushCost = readCurrencyCost(values, "trainingRushCost");
    healingRushCost = readCurrencyCost(values, "healingRushCost");
    scavengeFastCompleteCost = readCurrencyCost(values, "scavengeFastCompleteCost");
    recyclingRushCost = readCurrencyCost(values, "recyclingRushCost");
    researchRushCost = readCurrencyCost(values, "researchRushCost");
    // A key that stands at the root is applied after its namesake in common/values.
    Json::reflectJson(data, *this);

    // The list points at the records inside nextActionDefs, so it can only be built once both
    // passes are done, and must be rebuilt whenever that map changes.
    nextActionPriority.clear();
    for (const auto& [id, action] : nextActionDefs) nextActionPriority.push_back(&action);
    // Ascending: the lowest priority number comes first, and actions with equal numbers keep the
    // map's order.
    std::ranges::stable_sort(nextActionPriority, {}, &NextActionDef::priority);
    parseUnitDefs(data);
}

namespace {

using Levels = std::vector<ObjectRef>; // null where one is missing

// Sorts the entries into one list per type, with the level as index. An entry's own key plays no
// part; its "type" and "lev" decide, and a missing "lev" means level 0.
ASMap<std::string, Levels> levelsByType(const ASObject& entries) {
    ASMap<std::string, Levels> types;
    for (const auto& [key, entry] : entries) {
        const ObjectRef json = entry.as<ObjectRef>();
        const std::string type = json->get("type").ToString();
        const std::int32_t level = json->getInteger("lev", 0);
        const std::string about = "type: " + type + ", level: " + std::to_string(level);
        // Levels lie side by side: one far above the number of entries can only be a mistake.
        if (type.empty() || level < 0 || level >= entries.size())
            throw CityDataError("Invalid city unit def entry: " + about);
        if (!types.find(type)) types.put(type, {});
        Levels& levels = *types.find(type);
        const auto place = static_cast<std::size_t>(level);
        // Entries may come in any order. If level 2 of "farm" comes first, the list grows to 3
        // with places 0 and 1 null; a place still null at the end is reported by chain.
        if (levels.size() <= place) levels.resize(place + 1);
        if (levels[place]) throw CityDataError("Duplicate city unit def: mapType: " + about);
        levels[place] = json;
    }
    return types;
}

// Builds the records of one type from level 0 up, each from its own entry laid over all those
// below. If level 0 has buildTime 10 and gridWidth 2, and level 1 has just buildTime 30, level 1
// gets 30 and 2.
std::vector<CityUnitDef> chain(const std::string& type, const Levels& levels) {
    // Sized once and never grown, because the records store pointers to each other. The finished
    // vector may be moved but not copied: a copy's links would still lead to the old records.
    std::vector<CityUnitDef> defs(levels.size());
    ObjectRef merged = ASObject::make();
    for (std::size_t i = 0; i < levels.size(); i++) {
        const auto level = static_cast<std::int32_t>(i);
        if (!levels[i]) throw CityDataError("Missing city unit def level: " + type + ", " + std::to_string(level));
        // Each level merges into a fresh deep copy, and its own entry is copied too, so that
        // neither the level below nor the input data are changed through shared nested objects.
        merged = merged->copyDeep();
        levels[i]->copyDeep()->mergeInto(merged.get());
        defs[i].setFromJSONObject(type, level, *merged);
        defs[i].minLevel = &defs.front();
        defs[i].maxLevel = &defs.back();
        // Level 0 has no level below to link with; its prevLevel stays null, as does nextLevel of
        // the last.
        if (i == 0) continue;
        defs[i].prevLevel = &defs[i - 1];
        defs[i - 1].nextLevel = &defs[i];
    }
    return defs;
}

} // namespace

void CityTables::parseUnitDefs(const ASObject& data) {
    // Cleared before the check, so data without a "unitDefs" object leave the table empty instead
    // of keeping the former one.
    unitDefs.clear();
    KeyWatch::key(data, "unitDefs");
    const Value& entries = data.get("unitDefs");
    if (!entries.isObject()) return;
    for (const auto& [type, levels] : levelsByType(*entries.object())) unitDefs.put(type, chain(type, levels));
}

// Splits at the last underscore, so a type may contain some itself: "big_farm_2" is level 2 of
// "big_farm". A name without an underscore means level 0, and one whose last part is no number,
// like "big_farm", gives null.
const CityUnitDef* CityTables::getUnitDef(std::string_view unitTypeFull) const {
    const std::size_t end = unitTypeFull.rfind('_');
    if (end == unitTypeFull.npos) return getUnitDef(unitTypeFull, 0);
    const auto level = NumberText::tryParse<std::int32_t>(unitTypeFull.substr(end + 1));
    return level ? getUnitDef(unitTypeFull.substr(0, end), *level) : nullptr;
}

const CityUnitDef* CityTables::getUnitDef(std::string_view unitType, std::int32_t level) const {
    const std::vector<CityUnitDef>* levels = unitDefs.find(unitType);
    const auto place = static_cast<std::size_t>(level);
    // The sign is tested on level itself, since a negative one has become a huge index in place.
    return levels && level >= 0 && place < levels->size() ? &(*levels)[place] : nullptr;
}

// Unlike getUnitDef, which takes "farm" as level 0, this tells a missing level apart by giving -1.
// A last part that is no number gives -1 too.
std::int32_t CityTables::getUnitTypeLevel(std::string_view unitTypeFull) {
    const std::size_t end = unitTypeFull.rfind('_');
    if (end == unitTypeFull.npos) return -1;
    return NumberText::tryParse<std::int32_t>(unitTypeFull.substr(end + 1)).value_or(-1);
}

// Cuts at the first underscore, not the last: "big_farm_2" gives "big". The result is a view into
// the caller's text and must not outlive it.
std::string_view CityTables::getUnitBaseType(std::string_view unitTypeFull) {
    return unitTypeFull.substr(0, unitTypeFull.find('_'));
}

// The stage is the index into cityRubble; a stage outside the list gives null.
const TempCityUnitDef* CityTables::getCityRubble(std::int32_t cityStage) const {
    const auto place = static_cast<std::size_t>(cityStage);
    return cityStage >= 0 && place < cityRubble.size() ? &cityRubble[place] : nullptr;
}

// Interpolates linearly between neighbouring entries of the two tables. With people 0, 10, 20 and
// seconds 100, 200, 400, a population of 15 gives 200 + 5 * 200 / 10 = 300. The populations must
// rise strictly, since their difference is the divisor.
std::int64_t CityTables::getOfflineTimeMax(std::int32_t population) const {
    const std::vector<std::int32_t>& people = offlineTimeMaxPop;
    // Finds the segment that holds the population, stopping at the last pair so that i + 1 stays a
    // valid index.
    std::size_t i = 0;
    while (i + 2 < people.size() && people[i + 1] < population) i++;
    // Above the last entry the result stays at its value: 50 people count as 20 in the example.
    // With fewer than two entries at() throws.
    const std::int64_t end = std::min(population, people.at(i + 1));
    // Multiplies before dividing, in 64 bits, so the whole-number division drops only the final
    // fraction.
    return offlineTimeMaxVal.at(i) +
           (end - people[i]) * (offlineTimeMaxVal.at(i + 1) - offlineTimeMaxVal[i]) / (people[i + 1] - people[i]);
}

// Works like tax brackets. With segments up to 100 for 20 percent and up to 200 for 30, a value of
// 150 covers the first fully and half of the second: 20 + 15 = 35, returned as 0.35. Beyond the
// last bound nothing more is added, and a value of 0 or less gives 0.
float CityTables::_convertValue(std::int64_t value, const ASArray& curveDefs) {
    float percent = 0;
    std::int64_t start = 0;
    for (const Value& segment : curveDefs) {
        const std::int64_t end = segment.object()->getLong("value", 0);
        if (value <= start) break;
        // A segment without width adds nothing, which also avoids dividing by zero.
        if (end > start)
            percent += segment.object()->getFloat("perc", 0) * float(std::min(value, end) - start) / float(end - start);
        start = end;
    }
    return percent * 0.01F;
}

} // namespace ZOL
