// What a broken file makes of the game's own data: each reader names the place.
#include "core/Errors.h"
#include "tests/LogLines.h"
#include "tests/defs/GameData.h"
#include "tests/defs/Samples.h"

#include <gtest/gtest.h>

using namespace ZOLCore;

namespace {

// Plants one bad value in otherwise good game data and checks that the error text starts with the
// path of that value. errorOf picks the readers by file name and turns the first Error into text;
// an empty string means the data was accepted. The first test does this for each row of its table,
// the second for a fault that reading lets pass and that shows when a unit is built.
std::string errorOf(const std::string& file, ASObject& json) {
    try {
        if (file == "common.jsn") {
            ZOL::CommonDefs().setFromJSONObject(json);
        } else if (file == "zo_battle.jsn") {
            BattleDefs().setFromJSONObject(json);
        } else {
            // One file serves three readers in turn, and the first to throw keeps the later ones
            // from running.
            UnitDefs().setFromJSONObject(json);
            CardDefs().setFromJSONObject(json);
            BattleItemDefs().setFromJSONObject(json);
        }
    } catch (const QuenCore::Error& error) {
        return error.what();
    }
    return "";
}

} // namespace

TEST(BadData, IsNamed) {
    const struct {
        const char *file, *path, *value, *error;
    } cases[] = {
        {"zo_units.jsn", "control/scout", "5", "control.scout: "},
        {"zo_units.jsn", "battleunits/scout", "[{}, 5]", "battleunits.scout: "},
        {"zo_units.jsn", "battleunits/scout", R"([{"maxLevel": "x"}])", "battleunits.scout[0].maxLevel: "},
        {"zo_units.jsn", "levels/troop", R"([{}, {"xp": "x"}])", "levels.troop[1].xp: "},
        {"zo_units.jsn", "components/gun", "[5]", "components.gun[0]: "},
        {"zo_units.jsn", "cardscommon/values/maxCards", R"("x")", "cardscommon.values.maxCards: "},
        {"zo_units.jsn", "carddecks/raiders/card", "5", "carddecks.raiders.card: "},
        {"zo_units.jsn", "items/scrap/type", "5", "items.scrap.type: "},
        {"zo_battle.jsn", "battle/values/projLaunchAtkY", R"("x")", "battle.values.projLaunchAtkY: "},
        {"zo_battle.jsn", "modes/duel/resStart", R"("x")", "modes.duel.resStart: "},
        {"zo_battle.jsn", "maps/yard/giInfo", R"({"fogColor": 5})", "maps.yard.giInfo.fogColor: "},
        {"zo_battle.jsn", "campaigns/m3/arrayRewardID", "5", "campaigns.m3.arrayRewardID: "},
        {"zo_battle.jsn", "scenarios2/m7/wave_def/a/wave_units", "5", "scenarios2.m7.wave_def.a.wave_units: "},
        {"zo_battle.jsn", "strategy", R"([{"name": 5}])", "strategy[0].name: "},
        {"zo_battle.jsn", "btree/rush", "null", "btree.rush: "},
        {"zo_battle.jsn", "rband/foe/statsmin", "5", "rband.foe.statsmin: "},
        {"common.jsn", "rewardDefs/win2/cardXP", R"("x")", "rewardDefs.win2.cardXP: "},
        {"common.jsn", "rewards/crate/tableChance", R"("x")", "rewards.crate.tableChance: "},
        {"common.jsn", "teamLevels", R"([{"xp": "x"}])", "Exception reflecting CommonDefs.teamLevels[0].xp "},
    };
    const LogLines log; // triggers are unknown here
    for (const auto& [file, path, broken, error] : cases) {
        const ObjectRef json = gamedata::json(file);
        // The unbroken data has to pass first, or a later message might stem from something other
        // than the planted value.
        EXPECT_EQ(errorOf(file, *json), "") << file;
        const ObjectRef again = gamedata::json(file);
        QuenCore::Json::putSubObject(again, path, value(broken));
        // Compares only as much text as the row gives, so the reason after the place stays open.
        // Accepted data gives an empty text and fails here.
        EXPECT_EQ(errorOf(file, *again).substr(0, std::string_view(error).size()), error);
    }
}

TEST(BadData, AUnitThatCantBeReadIsNamed) {
    const LogLines log;
    const DataSetRef data = gamedata::load([](DataSet&) {});
    const ObjectRef json = gamedata::json("zo_units.jsn");
    json->get("battleunits").object()->get("scout").array()->get(0).object()->put("models", 5);
    data->unitDefs = std::make_shared<UnitDefs>();
    // Stands outside the try block because the bad value must get through reading; a throw here
    // fails the test.
    data->unitDefs->setFromJSONObject(*json);
    try {
        data->unitDefs->getUnitDef(UnitClassIdentifier("scout", 1, 2), *data);
        ADD_FAILURE();
    } catch (const QuenCore::Error& error) {
        // The name puts the level before the evolution: evolution 1, level 2 and rarity 0 give
        // scout_2_1_0.
        EXPECT_STREQ(error.what(), "scout_2_1_0.models: CastError: Int32 isn't ASArray");
    }
}
