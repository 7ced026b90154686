// What happens to a villager who searches a place.
#pragma once

#include "city/defs/CityTables.h"
#include "core/Chance.h"

namespace localserver {

// The encounters, as the client reads them. Each that he wins brings a share of the place's coins and resources; the
// first one always is, so that nobody comes home with empty hands. The last brings one of the place's things: more than
// that would fill the store room. He comes back alive.
QuenCore::ArrayRef inventTrip(const ZOL::CityTables& defs, const ZOL::ScavengeLocationDef& location,
                              const ZOL::StatMap& stats, std::int32_t health, QuenCore::Chance& chance);

struct TripSum {
    ZOL::RewardSet rewards; // resources apart: the client counts those
    std::int64_t xp = 0;
    std::int32_t health = 0, metaScore = 0;
};
TripSum sumOfTrip(const QuenCore::Value& events);

} // namespace localserver
