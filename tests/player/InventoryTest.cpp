#include "player/Inventory.h"

#include "core/Json.h"
#include "net/ServerClock.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using namespace ZOL;
using testing::ElementsAre;

namespace {

class InventoryTest : public testing::Test {
protected:
    InventoryTest() {
        const auto defs = std::make_shared<InventoryDefs>();
        defs->setFromJSONObject(*Json::decode(R"({"items": {
            "crate": {"storageType": "goods", "space": 3}, "flask": {"type": "drink", "expireTime": 50},
            "tag": [{"sort": 1}, {"sort": 2}],
            "rifle": {"unique": true, "storageType": "goods", "space": 4, "expireTime": 50, "type": "tool"},
            "saw": {"unique": true, "expireTime": 50}}})")
                                     .object());
        InventoryDefs::setInstance(defs);
        read(R"({"capacity": {"goods": 10}})");
    }
    ~InventoryTest() override { InventoryDefs::setInstance(std::make_shared<InventoryDefs>()); }

    void read(const char* json) { inventory.setFromJSONObject(*Json::decode(json).object()); }
    InventoryItem* add(std::string_view name, std::int64_t count, bool ignoreSpace = false) {
        return inventory.addItem(name, count, false, false, ignoreSpace);
    }

    Inventory inventory;
};

} // namespace

TEST_F(InventoryTest, IsReadFromTheLogin) {
    read(
        R"({"capacity": {"goods": 7}, "items": {"crate": {"c": 2, "lc": 5, "pc": 1}, "tag": {"c": 1}, "tag_0": {"c": 2},
             "tag_1": {"c": 4}, "nothing": {"c": 9}}, "unique": {"x": {"type": "rifle", "id": "r1", "exT": 5, "scope": "x4"}}})");
    EXPECT_EQ(inventory.getItemCapacity("goods"), 7);
    EXPECT_EQ(inventory.getItemCount("crate"), 2);
    EXPECT_EQ(inventory.getInventoryItem("crate")->lifeCount, 5);
    EXPECT_EQ(inventory.getItemCount("tag"), 3); // stored by both of its names
    EXPECT_EQ(inventory.getItemCount("tag_1"), 4);
    EXPECT_TRUE(inventory.removeItem("tag", 3));
    EXPECT_EQ(inventory.items.size(), 3);

    const UniqueItem* rifle = inventory.getUniqueItem(SGuid::newSGuid("r1", SGuid::kTypeItem));
    ASSERT_TRUE(rifle);
    EXPECT_TRUE(rifle->hasValidGuid());
    EXPECT_EQ(rifle->creationTime, 5);
    EXPECT_EQ(Json::encode(Value(rifle->data)), R"({"scope":"x4"})");
    EXPECT_EQ(inventory.getCapacityUsed("goods"), 2 * 3 + 4);

    const auto copy = inventory.clone();
    copy->getUniqueItem(rifle->id)->data->put("scope", "x8");
    EXPECT_EQ(rifle->data->get("scope"), Value("x4"));
}

TEST_F(InventoryTest, HasRoomForSoMuch) {
    ASSERT_TRUE(add("crate", 2));
    EXPECT_TRUE(inventory.hasFreeSpace(Inventory::definitionOf("crate"), 1));
    EXPECT_FALSE(add("crate", 2)); // 12 of 10
    EXPECT_EQ(inventory.getItemCount("crate"), 2);
    EXPECT_TRUE(add("crate", 2, true));
    EXPECT_EQ(inventory.getCapacityUsed("goods"), 12);
    EXPECT_TRUE(add("tag", 1000));
    EXPECT_FALSE(add("rifle", 1));
    EXPECT_FALSE(add("nothing", 1));

    std::vector<SGuid> guids;
    EXPECT_FALSE(inventory.addUniqueItem(guids, Inventory::definitionOf("rifle"), nullptr, false));
    const UniqueItem* saw = inventory.addUniqueItem(guids, Inventory::definitionOf("saw"), nullptr, false);
    ASSERT_TRUE(saw);
    EXPECT_FALSE(saw->hasValidGuid());
    EXPECT_THAT(guids, ElementsAre(saw->id));
    EXPECT_EQ(inventory.getItemCount("saw"), 1);
}

TEST_F(InventoryTest, GivesTheOldestFirst) {
    InventoryItem& flasks = *add("flask", 3);
    EXPECT_EQ(flasks.creationTimes.size(), 3u);
    flasks.creationTimes = {1, 2, 3};
    EXPECT_FALSE(inventory.removeItem("flask", 4));
    EXPECT_TRUE(inventory.removeItem("flask", 2));
    EXPECT_THAT(flasks.creationTimes, ElementsAre(3));
    EXPECT_TRUE(inventory.removeItem("flask", 1));
    EXPECT_TRUE(flasks.creationTimes.empty());
    EXPECT_EQ(flasks.lifeCount, 3);
}

TEST_F(InventoryTest, LosesWhatHasRunOut) {
    read(R"({"items": {"flask": {"c": 2, "exT": [40, 60]}},
             "unique": {"a": {"type": "saw", "id": "a", "exT": 40}, "b": {"type": "rifle", "id": "b", "exT": 40},
                        "c": {"type": "saw", "id": "c"}}})");
    const std::vector<std::string> tools = {"tool"};
    EXPECT_TRUE(inventory.clearExpiredItem(Inventory::definitionOf("rifle"), 90)); // not the saw of that second
    EXPECT_EQ(inventory.getItemCount("saw"), 2);
    EXPECT_FALSE(inventory.clearExpiredItems(100, tools));
    EXPECT_TRUE(inventory.clearExpiredItems(100, std::nullopt));
    EXPECT_EQ(inventory.getItemCount("flask"), 1);
    EXPECT_THAT(inventory.getInventoryItem("flask")->creationTimes, ElementsAre(60));
    EXPECT_EQ(inventory.getItemCount("saw"), 1);
    EXPECT_FALSE(inventory.clearExpiredItems(100, std::nullopt));
}
