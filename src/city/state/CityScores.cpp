// What the city is worth, and what the player could do next.
#include "city/defs/CityRules.h"
#include "city/state/CityContext.h"
#include "city/state/CityLinks.h"
#include "core/Convert.h"
#include "core/Round.h"
#include "net/ServerClock.h"
#include "player/ConditionChecks.h"

#include <algorithm>

namespace ZOL {

// Added up on each call from three parts that are updated separately, so there is no stored total
// to keep in step.
std::int64_t CityContext::getCityMetaScore() const {
    return cityData.buildingMetaScore + cityData.villagerMetaScore + cityData.persistentMetaScore;
}

// The member pointer selects which part to replace. The new value is stored before the event,
// because the event carries the new total: a part going from 40 to 55 in a city worth 100 reports
// 115 and a delta of 15. An equal score sends nothing.
void CityContext::changeMetaScore(std::int64_t CityData::*part, std::int64_t score) {
    const std::int64_t delta = score - cityData.*part;
    if (delta == 0) return;
    cityData.*part = score;
    dispatchEvent(CityMetaEvent(CityEvent::META_SCORE_CHANGED, getCityMetaScore(), delta));
}

// Counts all units afresh and scores them together, so it needs no knowledge of what was built or
// removed.
void CityContext::recalcBuildingMetaScore() {
    CityRules::BuildingWorth worth;
    cityDef.eachUnit([&](const UserCityDef::Unit& unit) { worth.add(*unit.unitType); });
    changeMetaScore(&CityData::buildingMetaScore, worth.score(cityDefs()));
}

void CityContext::recalcVillagerMetaScore() {
    std::int64_t total = 0;
    for (const auto& [id, villager] : villagers)
        total += CityRules::villagerWorth(cityDefs(), villager->stats, villager->maxHealth, villager->rarity,
                                          villager->rank, villager->level);
    changeMetaScore(&CityData::villagerMetaScore, total);
}

// Unlike the other two parts this one accumulates, and it cannot be rebuilt from the city's
// contents here.
void CityContext::addPersistentMetaScore(std::int64_t score) {
    changeMetaScore(&CityData::persistentMetaScore, cityData.persistentMetaScore + score);
}

const NextActionDef* CityContext::getNextAction() {
    // The last answer, null included, is reused while the clock value stays the same. A change in
    // conditions therefore shows up only once the clock has moved on.
    if (std::exchange(_nextActionTime, ServerClock::getOffsetNowFrame()) == ServerClock::getOffsetNowFrame())
        return _nextAction;
    const ObjectRef stateData = ASObject::make();
    const auto holds = [&](const ConditionChecksTest& test) {
        return ConditionChecks::checkCondition(*stateData, test.scope, test.type, Convert::toInt32(test.val),
                                               test.cond);
    };
    const auto& actions = cityDefs().nextActionPriority;
    // The list order is the priority, and the first action whose conditions all hold wins. An
    // action with no conditions always matches, so nothing behind it is reached.
    const auto first = std::ranges::find_if(
        actions, [&](const NextActionDef* action) { return std::ranges::all_of(action->conditions, holds); });
    return _nextAction = first == actions.end() ? nullptr : *first;
}

std::int32_t CityContext::getUnfinishedCityQuests() const { return CityLinks::unfinishedCityQuests(); }

ASMap<std::string, std::int32_t> CityContext::getResMinPercent() const {
    // At least 1, as it is used as a divisor below.
    const std::int32_t scale = std::max(1, cityDefs().resourceUnitScale);
    ASMap<std::string, std::int32_t> percents;
    for (const auto& [id, def] : cityDefs().resourceDefs) {
        // Both values are cut to whole units before the ratio is taken. With scale 100, max 2050
        // and min 590 become 20 and 5, which gives 25 percent. A max below one unit becomes 0 and
        // yields 0 percent instead of a division by zero.
        const std::int64_t max = cityData.maxResources[id] / scale, min = cityData.minResources[id] / scale;
        percents.put(
            id,
            max == 0 ? 0 : Round::towardZero<std::int32_t>(static_cast<float>(min) / static_cast<float>(max) * 100));
    }
    return percents;
}

} // namespace ZOL
