// What people bring home from outside.
#include "localserver/Trips.h"
#include "core/ASArray.h"
#include "core/Convert.h"
#include "core/Json.h"

#include <gtest/gtest.h>

#include <map>

using namespace QuenCore;

// Dozens of people are out twice a day: with more than a thing each, the store room is full within days.
TEST(Trips, BringAllOfAPlacesCoinsAndOneOfItsThings) {
    ZOL::CityTables city;
    const ObjectRef data = Json::decode(R"({"scavengeTypeDefs": {"search": {"baseWeight": 1.0, "baseSuccess": 1.0}},
        "scavengeEventDefs": {"door": {"type": "search"}},
        "scavengeLocationDefs": {"mall": {"time": 7200, "loot": {"cur": {"cSoftC": 50}, "items": {"cloth": 1, "paper": 3}}}}})")
                               .as<ObjectRef>();
    data->put("common", Json::decode(R"({"values": {"scavengeEventCycle": 3600}})"));
    city.setFromJSONObject(*data);
    Chance chance(1);
    std::map<std::string, std::int64_t> found;
    for (int i = 0; i < 400; i++) {
        const auto sum =
            localserver::sumOfTrip(localserver::inventTrip(city, *city.scavengeLocations.find("mall"), {}, 5, chance));
        EXPECT_EQ(sum.rewards.cur.cSoftC().val, 50);
        for (const auto& [item, count] : *sum.rewards.items) found[std::string(item)] += Convert::toInt64(count);
    }
    EXPECT_EQ(found["cloth"] + found["paper"], 400);
    EXPECT_NEAR(double(found["paper"]), 300, 40);
}
