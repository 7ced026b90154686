#include "ui/CardStatRows.h"

#include "core/Culture.h"
#include "tests/defs/GameData.h"

#include <gtest/gtest.h>

using namespace ZOL;

// Rows are compared by their numbers: "23,3" would be ten times as much.
TEST(CardStatRows, NumbersKnowNoLanguage) {
    DataDefs::reset();
    DataDefs::data()->unitDefs = std::make_shared<ZOLCore::UnitDefs>();
    DataDefs::data()->unitDefs->setFromJSONObject(*gamedata::json("zo_units.jsn"));
    QuenCore::Culture::set("de-DE");
    const auto damage = CardStatManager::damage(ZOLCore::UnitClassIdentifier("guard", 0, 0, 1));
    EXPECT_EQ(damage.value, "23,3");
    EXPECT_EQ(damage.number, "23.3");
    QuenCore::Culture::set("en-US");
    DataDefs::reset();
}
