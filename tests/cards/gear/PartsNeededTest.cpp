#include "cards/gear/GadgetEquipHelper.h"
#include "core/Json.h"
#include "defs/BattleCampaignDef.h"
#include "defs/BattleDefs.h"
#include "defs/CommonDefs.h"
#include "defs/DataDefs.h"
#include "player/Inventory.h"
#include "player/UserManager.h"
#include "rules/BattleMissionData.h"
#include "tests/LogLines.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using namespace ZOL;
using testing::ElementsAre;
using Arrow = GadgetEquipScreen::ArrowToParent;
using Data = GadgetEquipScreen::PartsNeededData;

namespace {

class PartsNeeded : public testing::Test {
protected:
    PartsNeeded() {
        const auto items = std::make_shared<InventoryDefs>();
        items->setFromJSONObject(*Json::decode(R"({"items": {
            "gate": {"cost": {"cur": {"caSoftC": 60}, "items": {"a": 1, "b": 1, "ghost": 1, "c": 1, "d": 1, "e": 2, "f": 1}}},
            "a": {}, "b": {}, "c": {}, "d": {}, "e": {}, "f": {},
            "hen": {"cost": {"items": {"egg": 1}}}, "egg": {"cost": {"items": {"hen": 1}}}}})")
                                      .object());
        InventoryDefs::setInstance(items);
        const auto common = std::make_shared<CommonDefs>();
        const auto reward = [&common](const char* id, const char* json) {
            common->rewardDefs.put(id, std::make_shared<RewardSet>(Json::decode(json).object().get()));
        };
        reward("pays a", R"({"items": {"a": 1}})");
        reward("pays b", R"({"items": {"b": 1}})");
        CommonDefs::setInstance(common);
        DataDefs::reset();
        const auto battles = std::make_shared<ZOLCore::BattleDefs>();
        battles->campaignTracks = Json::decode(R"(["here"])").as<ArrayRef>();
        DataDefs::data()->battleDefs = battles;
        const auto mission = [&battles](const char* id, const char* json) {
            const auto def = std::make_shared<ZOLCore::BattleCampaignDef>();
            def->setFromJSONObject(id, *Json::decode(json).object(), int(battles->battleCampaignsMap.size()));
            battles->battleCampaignsMap.put(id, def);
        };
        const std::string here = R"("campaignTrack": "here", )";
        const auto story = [&](const char* id, const std::string& rest) {
            mission(id, ("{" + here + R"("campaignType": "STORY", )" + rest + "}").c_str());
        };
        story("far", R"("arrayRewardID": ["pays a"], "cost": {"cur": {"caEEnergy": 1}}, "prerequisitesAll": ["dear"])");
        story("dear", R"("arrayRewardID": ["pays a", "pays b"], "cost": {"cur": {"caEEnergy": 9}})");
        story("cheap", R"("arrayRewardID": ["pays b"], "cost": {"cur": {"caEEnergy": 3}})");
        story("elite", R"("arrayRewardID": ["pays a"], "difficulty": "HARD")");
        mission("again", ("{" + here + R"("campaignType": "COMBAT_GRIND", "arrayRewardID": ["pays a"],
                                          "prerequisitesAll": ["cheap"]})")
                             .c_str());
        UserManager::user = std::make_shared<User>();
        UserManager::user->inventory = std::make_shared<Inventory>();
        hold(R"({"a": {"c": 1}, "e": {"c": 1}})");
    }
    ~PartsNeeded() override {
        UserManager::user = nullptr;
        DataDefs::reset();
        CommonDefs::setInstance(nullptr);
        InventoryDefs::setInstance(std::make_shared<InventoryDefs>());
    }

    static void hold(const std::string& items) {
        UserManager::user->inventory->setFromJSONObject(*Json::decode(R"({"items": )" + items + "}").object());
    }
    static std::unique_ptr<Data> partsOf(const std::string& item) {
        return GadgetEquipHelper::getPanelData(ItemSources::Flavour::COMBAT_ARMY, item, 1);
    }
    static std::vector<std::string> placesOf(const std::string& item) {
        std::vector<std::string> places;
        const auto data = partsOf(item);
        if (data->collectData)
            for (const auto& tile : data->collectData->arraySubData)
                places.push_back(tile.campaignID + (tile.locked ? " (locked)" : ""));
        return places;
    }
};

std::vector<Arrow> arrowsOf(const Data& row) {
    std::vector<Arrow> arrows;
    for (const auto& part : row.arraySubData) arrows.push_back(part.partsNeededData->arrowToParent);
    return arrows;
}

} // namespace

TEST_F(PartsNeeded, StandFourToARow) {
    const auto gate = partsOf("gate");
    EXPECT_THAT(arrowsOf(*gate), ElementsAre(Arrow::PART_0, Arrow::PART_1, Arrow::PART_2, Arrow::PART_3));
    ASSERT_TRUE(gate->overflowData);
    EXPECT_THAT(arrowsOf(*gate->overflowData), ElementsAre(Arrow::PART_0, Arrow::PART_1)); // nobody knows ghosts
    EXPECT_FALSE(gate->overflowData->buttonVisible);
    EXPECT_TRUE(gate->buttonVisible);
    EXPECT_FALSE(gate->buttonEnabled);
    EXPECT_EQ(gate->buttonTextB, "60");
    EXPECT_EQ(gate->arraySubData[0].state, GearSlot::Status::EQUIPPED);
    EXPECT_EQ(gate->overflowData->arraySubData[0].state, GearSlot::Status::GET); // one of two
    EXPECT_EQ(partsOf("ghost"), nullptr);
}

TEST_F(PartsNeeded, ARecipeThatAsksForItselfEnds) {
    LogLines log;
    const auto hen = partsOf("hen");
    EXPECT_THAT(log.takeErrors(), ElementsAre("the recipe of hen asks for itself"));
    const auto& egg = *hen->arraySubData[0].partsNeededData;
    EXPECT_TRUE(egg.arraySubData[0].partsNeededData->arraySubData.empty());
}

TEST_F(PartsNeeded, AreFoundWhereMissionsPayThem) {
    const auto win = [](const char* mission, std::int32_t times) {
        const auto won = std::make_shared<BattleMissionData>(mission);
        won->winCount = times;
        UserManager::user->battleMissionData.put(mission, won);
        return won;
    };
    // What only the repetition of a mission pays is found in that one, once it is won. What is closed comes last.
    EXPECT_THAT(placesOf("a"), ElementsAre("dear", "far (locked)"));
    win("cheap", 1);
    EXPECT_THAT(placesOf("a"), ElementsAre("cheap", "dear", "far (locked)"));
    EXPECT_THAT(placesOf("b"), ElementsAre("cheap"));
    EXPECT_THAT(placesOf("c"), ElementsAre());

    const auto won = win("dear", 5);
    EXPECT_THAT(placesOf("a"), ElementsAre("far", "cheap")); // the last reward goes on
    EXPECT_THAT(placesOf("b"), ElementsAre("cheap", "dear"));
    won->stars = BattleMissionData::kStarsRequiredForRaid;
    EXPECT_THAT(placesOf("b"), ElementsAre("cheap"));
}
