// The city's tables: what is merged, found and counted.
#include "city/defs/CityLook.h"
#include "city/defs/CityRules.h"
#include "city/defs/CityTables.h"
#include "core/Json.h"
#include "tests/defs/GameData.h"

#include <gtest/gtest.h>

using namespace ZOL;

namespace {

struct Tables : CityTables {
    explicit Tables(const char* text) {
        const ObjectRef json = Json::decode(text).as<ObjectRef>();
        json->put("common", ASObject::make({{"values", ASObject::make()}}));
        setFromJSONObject(*json);
    }
};

} // namespace

TEST(CityDefs, LevelsInheritFromTheOneBelow) {
    const Tables city(R"({"unitDefs": {
        "b": {"type": "hut", "lev": 1, "buildTime": 9},
        "a": {"type": "hut", "buildTime": 4, "maxVillagers": 2, "subTypes": ["housing"]}}})");
    const CityUnitDef* second = city.getUnitDef("hut_1");
    ASSERT_TRUE(second);
    EXPECT_EQ(second->id, "hut_1");
    EXPECT_EQ(second->buildTime, 9);
    EXPECT_EQ(second->maxVillagers, 2);
    EXPECT_EQ(second->prevLevel, city.getUnitDef("hut"));
    EXPECT_EQ(second->nextLevel, nullptr);
    EXPECT_EQ(city.getUnitDef("hut_2"), nullptr);
    EXPECT_EQ(city.getUnitDef("hut_x"), nullptr);
}

TEST(CityDefs, BrokenLevelsAreAnError) {
    EXPECT_THROW(Tables(R"({"unitDefs": {"b": {"type": "hut", "lev": 1}, "c": {"type": "den"}}})"), CityDataError);
    EXPECT_THROW(Tables(R"({"unitDefs": {"b": {"type": "hut"}, "c": {"type": "hut"}}})"), CityDataError);
    EXPECT_THROW(Tables(R"({"unitDefs": {"b": {"type": "hut", "lev": 2000000000}}})"), CityDataError);
    EXPECT_THROW(Tables(R"({"unitDefs": {"b": {"lev": 0}}})"), CityDataError);
}

TEST(CityDefs, NamesOfKindsAreTakenApart) {
    EXPECT_EQ(CityTables::getUnitTypeLevel("hut"), -1);
    EXPECT_EQ(CityTables::getUnitTypeLevel("hut_3"), 3);
    EXPECT_EQ(CityTables::getUnitBaseType("big_hut_3"), "big");
}

TEST(CityDefs, UrgentAdviceComesFirst) {
    const Tables city(R"({"nextActionDefs": {"a": {"priority": 3}, "b": {"priority": 3}, "c": {"priority": 1}}})");
    ASSERT_EQ(city.nextActionPriority.size(), 3U);
    EXPECT_EQ(city.nextActionPriority[0]->id, "c");
    EXPECT_EQ(city.nextActionPriority[1]->id, "a");
}

TEST(CityDefs, CyclesBeginOnTheirClock) {
    TimeCycleDef cycle;
    cycle.start = 100;
    cycle.duration = 50;
    EXPECT_EQ(TimeCycleDef::getNextResolveTime({cycle}, 180), 200);
    EXPECT_EQ(TimeCycleDef::getClosestResolveTime({cycle}, 140, 180), 150);
    EXPECT_EQ(TimeCycleDef::getClosestResolveTime({cycle}, 150, 180), 0);
}

TEST(CityDefs, CurvesCountCoveredSegments) {
    const ArrayRef curve = Json::decode(R"([{"value": 100, "perc": 10}, {"value": 300, "perc": 20}])").as<ArrayRef>();
    EXPECT_FLOAT_EQ(CityTables::_convertValue(0, *curve), 0);
    EXPECT_FLOAT_EQ(CityTables::_convertValue(150, *curve), 0.15F);
    EXPECT_FLOAT_EQ(CityTables::_convertValue(900, *curve), 0.3F);
}
