/*
 * Loads the real data files and checks that the ids in them lead somewhere. One test builds every
 * unit; the other follows the references from scenarios, missions and decks to their targets.
 * Expectations don't stop the test, so one run reports all broken references, each with the id of
 * its owner.
 */
#include "tests/defs/GameData.h"

#include "defs/BattleCampaignDef.h"
#include "defs/BattleScenario.h"
#include "defs/CardDef.h"
#include "defs/UnitClass.h"

#include <gtest/gtest.h>

using namespace ZOLCore;

TEST(GameData, EveryUnitCanBeBuilt) {
    // Nothing is registered, so the data must be buildable without any unit modules or trigger
    // classes.
    const DataSetRef data = gamedata::load([](DataSet&) {});
    for (const auto& [type, control] : data->unitDefs->controls)
        EXPECT_TRUE(data->unitDefs->getUnitDef(UnitClassIdentifier(QuenCore::Text(type)), *data)) << type;
}

TEST(GameData, MissionsNameWhatThereIs) {
    const DataSetRef data = gamedata::load([](DataSet&) {});
    const BattleDefs& battle = *data->battleDefs;
    // Reward ids are resolved in the common settings, which aren't part of the data set and are
    // read separately.
    ZOL::CommonDefs common;
    common.setFromJSONObject(*gamedata::json("common.jsn"));
    // An empty id means that nothing is referenced and passes; any other must be a key of the map.
    const auto isKnown = [](const auto& map, const auto& id) { return id.empty() || map.find(id); };

    for (const auto& [id, scenario] : battle.battleScenarios) {
        EXPECT_TRUE(isKnown(data->cardDefs->cardDeckDefsMap, scenario->aiDeck)) << id << ' ' << scenario->aiDeck.view();
        EXPECT_TRUE(isKnown(battle.battleModesMap, scenario->btlMode)) << id << ' ' << scenario->btlMode.view();
        EXPECT_TRUE(isKnown(battle.battleBTreeDefsMap, scenario->btree)) << id << ' ' << scenario->btree.view();
        for (const auto& [name, set] : scenario->strategyMap) {
            for (const std::string& strategy : set._strategy_id)
                EXPECT_TRUE(isKnown(battle.battleStrategyMap, strategy)) << id << ' ' << strategy;
        }
    }
    for (const auto& [id, mission] : battle.battleCampaignsMap) {
        EXPECT_TRUE(isKnown(battle.battleScenarios, mission->scenario)) << id << ' ' << mission->scenario.view();
        // The prerequisites are ids of other missions, so they are looked up in the map being
        // walked.
        for (const auto* ids : {&mission->prerequisitesAll, &mission->prerequisitesAny}) {
            for (const std::string& other : *ids) EXPECT_TRUE(isKnown(battle.battleCampaignsMap, other)) << id;
        }
        for (const auto* ids : {&mission->arrayRewardID, &mission->arrayFailRewardID}) {
            for (const std::string& reward : *ids)
                EXPECT_TRUE(isKnown(common.rewardDefs, reward)) << id << ' ' << reward;
        }
    }
    for (const auto& deck : data->cardDefs->cardDeckDefsList) {
        for (const UnitClassIdentifier& card : deck->cardsList)
            EXPECT_TRUE(data->unitDefs->getCardDef(card, *data)) << deck->id << ' ' << card.ToString();
    }
}
