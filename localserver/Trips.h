// What happens to a villager who searches a place.
#pragma once

#include "city/defs/CityTables.h"
#include "core/Chance.h"

namespace localserver {

// The encounters, as the client reads them, with a share of the place's coins and resources for each that he wins, and
// one of its things for the last: more than that would fill the store room. He comes back alive.
QuenCore::ArrayRef inventTrip(const ZOL::CityTables& defs, const ZOL::ScavengeLocationDef& location,
                              const ZOL::StatMap& stats, std::int32_t health, QuenCore::Chance& chance);

struct TripSum {
    ZOL::RewardSet rewards; // resources apart: the client counts those
    std::int64_t xp = 0;
    std::int32_t health = 0, metaScore = 0;
};
TripSum sumOfTrip(const QuenCore::Value& events);

} // namespace localserver
