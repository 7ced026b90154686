// Waves as their authors make them: map layers, squads and patrols, and their stored forms.
#include "battle/units/BattleWaveDef.h"
#include "battle/units/GridNode.h"
#include "core/Errors.h"
#include "core/Json.h"
#include "core/Pack.h"
#include "defs/BattleDefs.h"

#include <gtest/gtest.h>

using namespace ZOLBattle;

namespace {

using Layer = BattleMapDef::Layer;

ObjectRef json(const char* text) { return Json::decode(text).object(); }

BattleMapDef mapOf(const char* text) {
    BattleMapDef map;
    map.decodeObj(*json(text));
    return map;
}

FPVec3 on(float x, float z) { return FPVec3(x, 0, z); }

} // namespace

TEST(BattleMapDef, ReadsOldFlagsAndRefusesBrokenLayers) {
    const BattleMapDef old = mapOf(R"({"x": 2, "y": 2, "unwalk": [5], "pathhint": [2], "pathhintop": [2]})");
    EXPECT_EQ(old._gridFlags, (Layer{1, 0x30, 1, 0}));
    EXPECT_EQ(old._areaHints, Layer(4));

    const auto withLayer = [](std::size_t cells) {
        const Layer layer(cells, 7);
        return ASObject::make({{"x", 3}, {"y", 2}, {"pzone", Util::Base64encodeToString(layer, true, true)}});
    };
    BattleMapDef map;
    EXPECT_THROW(map.decodeObj(*withLayer(5)), FormatError);
    map.decodeObj(*withLayer(7)); // turning the map turns all that is stored
    EXPECT_EQ(map._pathZones, Layer(7, 7));
    EXPECT_THROW(map.decodeObj(*withLayer(std::size_t{2} << 20)), OverflowError);
    EXPECT_THROW(map.decodeObj(*json(R"({"x": 3, "y": 2, "pzone": 4})")), CastError);
    EXPECT_THROW(map.decodeObj(*json(R"({"x": -3, "y": 2})")), RangeError);
    EXPECT_THROW(map.decodeObj(*json(R"({"x": 3, "y": 2, "ahintExtX": 100000})")), RangeError);
}

TEST(BattleMapDef, IsPaintedAndTurned) {
    BattleMapDef map = mapOf(R"({"x": 2, "y": 1})");
    map.setGridFlag(0, GridNode::kGridFlag_Unwalkable | GridNode::kGridFlag_PathHintAtk);
    map.setGridFlag(0, GridNode::kGridFlag_RampPosY);
    EXPECT_EQ(map._gridFlags[0], 0x10); // a ramp is no blocker
    EXPECT_EQ(map._gridFlags2[0], 3);
    map.rotate180();
    EXPECT_EQ(map._gridFlags2, (Layer{0, 4}));
    map.clearGridFlag(1, GridNode::kGridFlag_PathHintAtk);
    EXPECT_EQ(map._gridFlags[1], 0);
    EXPECT_EQ(map._gridFlags2[1], 4);
    map.clearGridFlag(1, GridNode::kGridFlag_Unwalkable); // clears ramps too
    EXPECT_EQ(map._gridFlags2[1], 0);

    map._pathZones = {0, 3, 3, 1, 0};
    EXPECT_EQ(map.calcZoneList(), (std::vector<std::int32_t>{0, 3, 1}));
    EXPECT_EQ(map.calcCurMaxZone(), 3);
    map.reorderPathZones({{3, 2}, {0, 5}});
    EXPECT_EQ(map._pathZones, (Layer{5, 2, 2, 0, 5}));
}

TEST(BattleMapDef, GetsAMarginWithTheFirstHintOutside) {
    BattleMapDef map = mapOf(R"({"x": 4, "y": 4})");
    EXPECT_TRUE(map._updateAreaHint(true, 1, 2, 0));
    EXPECT_FALSE(map._updateAreaHint(true, -9, 0, 2));
    EXPECT_FALSE(map._updateAreaHint(true, 0, 0, -1));
    EXPECT_EQ(map._areaHintExtX, 0);
    EXPECT_TRUE(map._updateAreaHint(true, -1, 0, 2));
    ASSERT_EQ(map._areaHints.size(), 400u);
    EXPECT_EQ(map._areaHints[7 + 8 * 20], 4);
    EXPECT_EQ(map._areaHints[9 + 10 * 20], 1);

    map.setGridSize(2, 5); // the hints stay where they were
    EXPECT_EQ(map._areaHints.size(), 18u * 21);
    EXPECT_EQ(map._areaHints[9 + 10 * 18], 1);
    BattleMapDef copy;
    copy.decodeObj(*map.encodeObj());
    EXPECT_EQ(copy._areaHints, map._areaHints);
    EXPECT_TRUE(copy._mapEnvID.isNull());
}

TEST(BattleMapDef, KeepsWhatLiesInBothSizes) {
    BattleMapDef map = mapOf(R"({"x": 3, "y": 3})");
    map._terHeight = {1, 2, 3, 4, 5, 6, 7, 8, 9};
    map.setGridSize(2, 4);
    EXPECT_EQ(map._terHeight, (Layer{1, 2, 4, 5, 7, 8, 0, 0}));
}

TEST(BattleSquadDef, ReadsOlderForms) {
    BattleSquadDef squad;
    squad.decodeObj(*json(R"({"sid": 4, "utypeCnts": [{"t": "wall_2", "c": 3, "r": 3}]})"));
    EXPECT_EQ(squad._unitFlags, 2u);
    const UnitTypeCount& unit = squad._unitTypeCounts.front();
    EXPECT_EQ(unit.id.baseType, "wall");
    EXPECT_EQ(unit.id.evolution, 2);
    EXPECT_EQ(unit.visRot, 6);
    EXPECT_EQ(squad._patrolSetID, -1);
    squad.decodeObj(*json(R"({"atk": 1, "utypeCnts": [], "ptrl": {"s": 2, "n": -1}})"));
    EXPECT_EQ(squad._unitFlags, 1u);
    EXPECT_EQ(squad._patrolNodeID, -1);
    const ObjectRef stored = squad.encodeObj();
    EXPECT_TRUE(stored->hasOwnProperty("f") && !stored->hasOwnProperty("atk"));
    EXPECT_THROW(squad.decodeObj(*json("{}")), KeyNotFoundError);
}

TEST(BattleSquadDef, TurnsItsUnits) {
    BattleSquadDef squad;
    EXPECT_FALSE(squad.rotFirstUnit());
    squad.addSquadUnits("gate", 1);
    squad.addSquadUnits("gate", 2);
    ASSERT_EQ(squad._unitTypeCounts.size(), 1u);
    UnitTypeCount& unit = squad._unitTypeCounts.front();
    EXPECT_EQ(unit.count, 3);
    const std::pair<int, int> straight[] = {{3, 4}, {6, 0}, {7, 0}};
    for (const auto& [from, to] : straight) {
        unit.visRot = from;
        unit.visRotUnit(true);
        EXPECT_EQ(unit.visRot, to) << from;
    }
    unit.visRot = 7;
    squad.visRotFirstUnit(false);
    EXPECT_EQ(unit.visRot, 0);

    const auto copy = squad.clone();
    squad.rot180();
    EXPECT_EQ(unit.getDmgDir(), 2);
    EXPECT_EQ(unit.visRot, 4);
    const auto second = squad.clone();
    second->dmgDirRotFirstUnit();
    EXPECT_EQ(unit.getDmgDir(), 2); // a copy has parameters of its own
    squad.setFirstUnitInitParam("ntgt", 1);
    EXPECT_EQ(squad._unitFlags, 8u);
    squad.setFirstUnitInitParam("ntgt", false);
    EXPECT_EQ(squad._unitFlags, 0u);
}

TEST(PatrolDef, PutsNewNodesWhereTheyFit) {
    PatrolDef patrol;
    patrol.addNode(on(2, 2));
    EXPECT_EQ(patrol._nodes[0]._crossDir, FPVec3::PosX);
    patrol.addNode(on(6, 2));
    EXPECT_EQ(patrol._nodes[1]._distToPrev, Fix64(4));
    EXPECT_EQ(patrol._nodes[0]._crossDir, patrol._nodes[1]._crossDir);
    patrol.insertNode(on(1, 2));
    patrol.insertNode(on(4, 5));
    patrol.insertNode(on(9, 2));
    std::vector<int> order;
    for (const auto& node : patrol._nodes) order.push_back(static_cast<int>(node._pos.x));
    EXPECT_EQ(order, (std::vector<int>{1, 2, 4, 6, 9}));

    EXPECT_EQ(patrol.findClosestNode(on(1.5f, 2), Fix64(9)), 0); // both are as near
    EXPECT_EQ(patrol.findClosestNode(on(9, 4), Fix64(2)), -1);
    EXPECT_EQ(patrol.delClosestNode(on(20, 2), Fix64::One), -1);
    EXPECT_EQ(patrol.delClosestNode(on(9, 3), Fix64(2)), 4);
    EXPECT_EQ(patrol.getNode(4), nullptr);
}

TEST(PatrolDef, GivesSquadsTheirPlace) {
    PatrolDef patrol;
    for (const FPVec3& pos : {on(5, 5), on(9, 5), on(9, 12)}) patrol.addNode(pos);
    BattleSquadDef squad;
    squad._posX = 11;
    squad._posY = 8;
    patrol.assignUnitNode(3, squad);
    EXPECT_EQ(squad._patrolSetID, -1); // nobody to walk
    squad.addSquadUnits("soldier", 1);
    patrol.assignUnitNode(3, squad);
    EXPECT_EQ(squad._patrolSetID, 3);
    EXPECT_EQ(squad._patrolNodeID, 1);
    squad._posX = 1;
    squad._posY = 5;
    patrol.assignUnitNode(3, squad);
    EXPECT_EQ(squad._patrolNodeID, -1);

    PatrolDef copy;
    patrol._nodes[1]._nodeID = 7;
    copy.decodeObj(2, *patrol.encodeObj());
    EXPECT_EQ(copy._nodes[1]._pos, on(9, 5));
    EXPECT_EQ(copy._nodes[1]._nodeID, 7);
    EXPECT_EQ(copy._nodes[2]._nodeID, -1);
}

TEST(BattleWaveDef, KeepsSquadsAndPatrolsTogether) {
    BattleWaveDef wave;
    wave.setGridSize(6, 6);
    for (int set = 0; set < 3; ++set) {
        wave.addPatrolDef(set).addNode(on(1, 1));
        BattleSquadDef& squad = wave.addSquadDef(set, set, 1);
        squad.addSquadUnits("soldier", 1);
        squad._patrolSetID = set;
    }
    wave.delPatrolDef(1);
    EXPECT_EQ(wave.getSquadDef(1), nullptr);
    EXPECT_EQ(wave.getSquadDef(2)->_patrolSetID, 1);
    EXPECT_EQ(wave._patrols[1]->_id, 1);
    wave.addSquadDef(5, 0, 2);
    wave.addPatrolDef(4);
    wave.setGridSize(5, 5);
    EXPECT_EQ(wave.getSquadDef(3), nullptr);

    const auto copy = wave.clone();
    BattleWaveDef read;
    read.setScript("old");
    read.decodeObj(*wave.encodeObj());
    EXPECT_EQ(wave._patrols.size(), 2u); // the empty ones behind went
    EXPECT_EQ(copy->_patrols.size(), 5u);
    EXPECT_TRUE(read.getScript().isNull());
    EXPECT_EQ(read._squads.size(), 2u);
    EXPECT_EQ(read._nextSquadDefID, 4);
    EXPECT_EQ(Json::encode(read.encodeObj()), Json::encode(wave.encodeObj()));

    wave.setGridSize(1000, 1000);
    EXPECT_NO_THROW(BattleMapDef::checkGridSize(wave._gridX, wave._gridY));
    EXPECT_THROW(BattleMapDef::checkGridSize(256, 200), RangeError);
    EXPECT_THROW(wave.setGridFlag(-1, 0, 0, -1, 2), RangeError);
}
