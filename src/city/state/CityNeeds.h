// What the player's city still lacks for something, as the screens tell it.
#pragma once

#include "city/defs/CityRules.h"
#include "city/state/CityContext.h"

namespace ZOL {

template<class Wanted>
CityActionResult unmetNeed(const CityContext& city, const Wanted& wanted) {
    const auto hasResearch = [&city](const std::string& id) { return city.hasResearch(id); };
    switch (CityRules::unmetNeed(wanted, city.cityData.maxVillagerCount, hasResearch)) {
    case CityRules::Need::People: return CityActionResult::PopulationLow;
    case CityRules::Need::Research: return CityActionResult::NeedResearch;
    default: return CityActionResult::Ok;
    }
}

} // namespace ZOL
