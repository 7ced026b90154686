// What people bring home from outside.
#include "localserver/Trips.h"
#include "core/ASArray.h"
#include "core/Convert.h"
#include "core/Json.h"

#include <gtest/gtest.h>

#include <map>

using namespace QuenCore;

namespace {

// The sums of 400 trips of two encounters each.
std::map<std::string, std::int64_t> bring(double success) {
    const ObjectRef data = Json::decode(R"({"scavengeEventDefs": {"door": {"type": "search"}}, "scavengeLocationDefs":
        {"mall": {"time": 7200, "loot": {"cur": {"cSoftC": 50}, "items": {"cloth": 1, "paper": 3}}}}})")
                               .as<ObjectRef>();
    data->put("common", Json::decode(R"({"values": {"scavengeEventCycle": 7200}})"));
    data->put("scavengeTypeDefs", ASObject::make({{"search", ASObject::make({{"baseSuccess", success}})}}));
    ZOL::CityTables city;
    city.setFromJSONObject(*data);
    Chance chance(1);
    std::map<std::string, std::int64_t> found;
    for (int i = 0; i < 400; i++) {
        const auto trip = localserver::inventTrip(city, *city.scavengeLocations.find("mall"), {}, 5, chance);
        const ZOL::RewardSet rewards = localserver::sumOfTrip(trip).rewards;
        found["coins"] += rewards.cur.cSoftC().val;
        for (const auto& [item, count] : *rewards.items) found[std::string(item)] += Convert::toInt64(count);
    }
    return found;
}

} // namespace

// A dozen people are out twice a day: with more than a thing each, the store room is full within days.
TEST(Trips, BringOneOfAPlacesThings) {
    auto found = bring(1);
    EXPECT_EQ(found["coins"], 400 * 50);
    EXPECT_EQ(found["cloth"] + found["paper"], 400);
    EXPECT_NEAR(double(found["paper"]), 300, 40);
}

TEST(Trips, NobodyComesHomeWithEmptyHands) { EXPECT_EQ(bring(0)["coins"], 400 * 25); }
