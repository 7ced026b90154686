/*
 * Checks how item definitions are read when an item is one object or a list of levels, and how a
 * level is looked up. Each level takes over what the one before it set.
 */
#include "defs/InventoryDefs.h"
#include "tests/LogLines.h"
#include "tests/defs/Samples.h"

#include <gtest/gtest.h>

using namespace ZOL;

TEST(InventoryDefs, LevelsBuildOnEachOther) {
    InventoryDefs defs;
    defs.setFromJSONObject(*object(R"({"common": {}, "items": {
        "can": {"type": "energy_consumable_ca", "subType": "food", "cost": {"cur": {"hardC": 5}}},
        "coat": [{"type": "v_gear", "space": 1, "villagerStats": {"a": 3, "b": 7, "c": -1}}, {"space": 2}, {"rarity": 1}]
    }})"));
    const auto can = defs.getItemDef("can");
    ASSERT_TRUE(can && can->cost);
    EXPECT_EQ(can->itemNameFull(), "can");
    const std::string food[] = {"food"};
    EXPECT_TRUE(can->isValidForSlot(food));
    EXPECT_FALSE(can->isValidForSlot({}));

    // Levels count from 0, so this is the third entry. It sets just rarity; space 2 comes from the
    // second and the type from the first.
    const auto coat = defs.getItemDef("coat", 2);
    ASSERT_TRUE(coat);
    EXPECT_EQ(coat->itemNameFull(), "coat_2");
    EXPECT_EQ(coat->type, "v_gear");
    EXPECT_EQ(coat->space, 2);
    EXPECT_EQ(coat->rarity, 1);
    // The largest of 3, 7 and -1, also inherited from the first level.
    EXPECT_EQ(coat->highestVillagerStat, 7);
    EXPECT_FALSE(coat->cost);
    EXPECT_EQ(defs.getItemDefs("coat")->size(), 3u);

    LogLines log;
    // A level past the end and an unknown item both give null and log one error each.
    EXPECT_FALSE(defs.getItemDef("can", 1));
    EXPECT_FALSE(defs.getItemDef("tin"));
    EXPECT_EQ(log.errors.size(), 2u);
}
