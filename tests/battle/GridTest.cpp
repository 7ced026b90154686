// What stands on the cells, where each side may deploy, how high the ground is, and what lies on it.
#include "battle/ai/GateAI.h"
#include "battle/sim/ParticleState.h"
#include "battle/sim/UIState.h"
#include "tests/battle/Field.h"

#include <gtest/gtest.h>

using namespace ZOLBattle;
using G = GridNode;

namespace {

FPVec3 on(float x, float z) { return FPVec3(x, 0, z); }

// A cell counts if it has at least one bit of the mask. The list runs row by row, so expected
// cells must be given by y first and then by x: (1, 0) before (0, 1).
std::vector<std::pair<int, int>> cellsWith(const BattleState& state, std::int32_t mask) {
    std::vector<std::pair<int, int>> cells;
    for (int y = 0; y < state._gridSizeY; ++y) {
        for (int x = 0; x < state._gridSizeX; ++x) {
            if (state._squadGrid(x, y).flags & mask) cells.emplace_back(x, y);
        }
    }
    return cells;
}
using Cells = std::vector<std::pair<int, int>>;

// The wall flag is added to that of a structure. LOSself of 2 is what the cells later show as
// kGridFlag_LOS2.
std::shared_ptr<UnitClass> wall() {
    const auto uc = building(3, 1);
    uc->catFlags |= UnitClass::kCatFlag_Wall;
    uc->LOSself = 2;
    return uc;
}

// Facing +z, whichever side it belongs to.
BattleUnit& place(Field& field, const std::shared_ptr<UnitClass>& uc, std::uint32_t side, int x, int z) {
    return field.factory.spawnUnit(field.state, uc, -1, -1, 0, 0, side, x, z, false, {}, true, {}, false, {});
}

} // namespace

TEST(BattleGrid, WallsMarkTheirCells) {
    Field field;
    BattleState& state = field.state;
    // Set before the wall is there, to see that placing it adds to a cell's flags instead of
    // replacing them.
    state._squadGrid(10, 4).flags = G::kGridFlag_PathHintAtk | G::kGridFlag_RampPosX;
    // Three cells with zones 9, 10 and 11, so the wall should note three, the last being 11.
    for (int x = 9; x < 12; ++x) state._pathZones(x, 4) = static_cast<std::uint8_t>(x);
    BattleUnit& u = place(field, wall(), Field::kOpponent, 10, 4);
    EXPECT_EQ(cellsWith(state, G::kGridFlagMask_UnitID), (Cells{{9, 4}, {10, 4}, {11, 4}}));
    // Compares the whole word: the unit's id shares it with the flags, so a stray bit in either
    // would fail here.
    EXPECT_EQ(state._squadGrid(10, 4).flags,
              u._idkey | G::kGridFlag_LOS2 | G::kGridFlag_WallOp | G::kGridFlag_PathHintAtk | G::kGridFlag_RampPosX);
    EXPECT_EQ(u._numZones, 3);
    EXPECT_EQ(u._pathZones[2], 11);

    EXPECT_TRUE(state.isGridUnitOccupied(on(10, 4), 1, 0));
    // The last argument is an id to overlook, so that a unit is not blocked by itself.
    EXPECT_FALSE(state.isGridUnitOccupied(on(10, 4), 1, u._idkey));
    // A size of 1 looks at the given cell and the one before: 11 and 12 across, 4 and 5 down. The
    // wall's end at (11, 4) is among them.
    EXPECT_EQ(state.findGridUnit({Fix64(12), Fix64(5)}, 1), u._idkey);
    EXPECT_EQ(state.findGridUnit({Fix64(8), Fix64(5)}, 1), 0); // looks at 7 and 8 only
    u.setNonTargetable(state, true);
    EXPECT_TRUE(state._squadGrid(9, 4).flags & G::kGridFlag_NonTargetWall);
    // Looked up at the wall's end, to see that the change reaches more than the cell in its
    // middle.
    state.removeUnitFromGrid(u, u._pos);
    // The path hint belongs to the ground and must outlive the wall.
    EXPECT_EQ(state._squadGrid(10, 4).flags & 0x607FFFFF, G::kGridFlag_PathHintAtk);

    // A quarter turn makes 3 by 1 into 1 by 3, so the cells now run along y from 3 to 5.
    state._updateSquadGridUnit(on(10.5f, 4.5f), 3, 1, 2, u._idkey, u); // turned
    EXPECT_EQ(cellsWith(state, G::kGridFlagMask_UnitID), (Cells{{10, 3}, {10, 4}, {10, 5}}));
    // The next wave's grid is larger, but the cells are still the old ones.
    state._gridSizeX = 200;
    // Nine cells around 20 are 16 to 24, of which the old grid has only those up to 19. The limit
    // must therefore come from the cells that exist, not from _gridSizeX.
    EXPECT_NO_THROW(state._updateSquadGridUnit(on(20, 4), 9, 1, 0, 0, u));
}

TEST(BattleGrid, UnitsNoteTheirLowestZones) {
    Field field;
    const std::uint8_t zones[] = {9, 3, 12, 0, 5};
    for (int x = 0; x < 5; ++x) field.state._pathZones(x, 0) = zones[x];
    BattleUnit& u = place(field, building(5, 1), Field::kAttacker, 2, 0);
    // The building covers x from 0 to 4 with zones 9, 3, 12, 0 and 5. They are sorted and the four
    // lowest kept, so 12 drops out.
    EXPECT_EQ(u._pathZones, (std::vector<std::uint8_t>{0, 3, 5, 9}));
    field.state._pathZones(0, 1) = 200; // no zone of any unit
    EXPECT_EQ(field.add(building(1, 1), Field::kAttacker, 0, 1)._numZones, 0);
}

TEST(BattleGrid, RampsRiseEvenly) {
    Field field;
    BattleState& state = field.state;
    for (int y = 0; y < 30; ++y) state._terHeight(6, y) = 1;
    state._squadGrid(5, 5).flags = G::kGridFlag_RampPosX;
    // The ramp climbs towards +x, from 0 to the height 1 of column 6. A quarter of the way into
    // cell 5 it is at 0.25.
    EXPECT_EQ(state.getTerrainHeightWorldInterp(Fix64(5.25f), Fix64(5), 5, 5), Fix64(0.25f));
    EXPECT_EQ(state.getTerrainRampType(5, 5), 0);
    state._terHeight(6, 6) = 1;
    state._squadGrid(7, 6).flags = G::kGridFlag_RampNegX;
    // This one climbs towards -x, to the same column from the other side, so a quarter of the way
    // in it has come down from 1 to 0.75.
    EXPECT_EQ(state.getTerrainHeightWorldInterp(Fix64(7.25f), Fix64(6), 7, 6), Fix64(0.75f));
    // The field has only four height levels, so 77 is taken as the last, which is 3 high. The
    // position (-5, -5) is likewise moved to the nearest cell, (0, 0).
    state._terHeight(0, 0) = 77;
    EXPECT_EQ(state.getTerrainHeightWorld(-5, -5), Fix64(3));
}

TEST(BattleGrid, FindsRoomForASquad) {
    Field field;
    const BattleState& state = field.state;
    const auto fits = [&](int x, int y) { return state.canPlaceSquadGrid(2, 3, x, y, 2, -1); }; // turned: 3 by 2
    // Three cells are centred on x, and two end at y: (1, 1) takes x 0 to 2 and y 0 to 1, and (18,
    // 29) just reaches the far corner. The three below each stick out by one cell.
    EXPECT_TRUE(fits(1, 1) && fits(18, 29));
    EXPECT_FALSE(fits(0, 5) || fits(19, 5) || fits(5, 0));

    field.add(building(3, 3), Field::kAttacker, 10, 10);
    // Both the start and the result of the search. It starts in the middle of a building that
    // covers 9 to 11, so the nearest free cells are two away: 8 or 12 in the row, 8 or 12 in the
    // column. The left one wins.
    std::int32_t x = 10, y = 10;
    EXPECT_TRUE(state.tryFindSquadPlacement(1, 1, x, y, 0, -5)); // all four are as near
    EXPECT_EQ(std::pair(x, y), std::pair(8, 10));
    // Blocks the whole row and the whole column through (4, 3). The search fails although (5, 4)
    // is free, so it goes along straight lines only. On failure x and y keep their values.
    for (int column = 0; column < 20; ++column) field.state._squadGrid(column, 3).flags = G::kGridFlag_Unwalkable;
    for (int row = 0; row < 30; ++row) field.state._squadGrid(4, row).flags = G::kGridFlag_Unwalkable;
    x = 4, y = 3;
    EXPECT_FALSE(state.tryFindSquadPlacement(1, 1, x, y, 0, -5));
    EXPECT_EQ(std::pair(x, y), std::pair(4, 3));
}

// ---- where sides may deploy

TEST(DeployZones, FollowUnitsAndAreas) {
    Field field;
    BattleState& state = field.state;
    const auto uc = building(1, 1);
    UnitDeployZone zone;
    zone.deployZone = BitFlags(9);
    // Bits count row by row through the 3 by 3 zone: 0 to 2 are its first row, 4 the middle, 8 the
    // last corner. An uneven shape shows up a zone that is shifted or turned.
    for (const int bit : {0, 1, 2, 4, 8}) zone.deployZone.setBit(bit);
    zone.deployZoneW = zone.deployZoneH = 3;
    zone.deployZoneOffX = zone.deployZoneOffZ = 1;
    uc->deployZones.assign(4, zone);

    // Each value is a set of areas, one bit for each: 4 is area 2, and 5 is areas 0 and 2.
    state._deployAtkAreas(0, 0) = 4;
    state._deployAtkAreas(1, 0) = 5;
    BattleUnit& corner = field.add(uc, Field::kAttacker, 0, 0); // of whose zone two rows and columns are inside
    // The offset of 1 puts the zone's middle on the unit. Its first row falls to y -1, outside,
    // which leaves bit 4 at (0, 0) and bit 8 at (1, 1). The areas set above do not show before the
    // refresh.
    EXPECT_EQ(cellsWith(state, G::kGridFlag_DeployAtk), (Cells{{0, 0}, {1, 1}}));
    state._refreshEntireDeployZone();
    EXPECT_EQ(cellsWith(state, G::kGridFlag_DeployAtk), (Cells{{0, 0}, {1, 0}, {1, 1}}));
    // Without area 2, (1, 0) still has area 0, and (0, 0) is held by the unit's zone. Once area 0
    // goes as well, (1, 0) is lost.
    state.clearDeployArea(true, 2);
    EXPECT_EQ(cellsWith(state, G::kGridFlag_DeployAtk), (Cells{{0, 0}, {1, 0}, {1, 1}}));
    state.clearDeployArea(true, 0);
    EXPECT_EQ(cellsWith(state, G::kGridFlag_DeployAtk), (Cells{{0, 0}, {1, 1}}));

    field.add(uc, Field::kAttacker, 1, 1);
    field.add(uc, Field::kNeutral, 10, 10);
    // Both zones cover (0, 0) and (1, 1), so taking the first unit away must leave these marked
    // for the second. The neutral one has marked nothing for the attacker.
    state.removeUnitFromGrid(corner, corner._pos);
    EXPECT_EQ(cellsWith(state, G::kGridFlag_DeployAtk), (Cells{{0, 0}, {1, 0}, {2, 0}, {1, 1}, {2, 2}}));
    EXPECT_EQ(state._deployZoneAtkDirtyFrame, 1);
    // A cell in the attacker's zone is closed to the opponent and open to the attacker.
    EXPECT_FALSE(state.canDeploy(2, 0, false));
    EXPECT_TRUE(state.canDeploy(2, 0, true));
}

TEST(DeployZones, MoveARequestToTheNearestCell) {
    Field field;
    BattleState& state = field.state;
    for (int y = 10; y < 30; ++y) {
        for (int x = 0; x < 20; ++x) state._squadGrid(x, y).flags = G::kGridFlag_DeployOp;
    }
    std::int32_t x = 0, y = 0;
    bool clipped = false;
    EXPECT_TRUE(state.canDeploy(-3, 5, true, true, x, y, clipped));
    EXPECT_TRUE(clipped);
    EXPECT_EQ(std::pair(x, y), std::pair(0, 5));
    // Without leave to move the request it is refused; with it, as below, it goes to row 9, the
    // last before the opponent's zone.
    EXPECT_FALSE(state.canDeploy(5, 12, true));
    EXPECT_TRUE(state.canDeploy(5, 12, true, true, x, y, clipped));
    EXPECT_EQ(std::pair(x, y), std::pair(5, 9));
    for (int row = 0; row < 10; ++row) state._squadGrid(5, row).flags = G::kGridFlag_Unwalkable;
    EXPECT_TRUE(state.canDeploy(5, 9, true, true, x, y, clipped)); // of two neighbours the left one
    EXPECT_EQ(std::pair(x, y), std::pair(4, 9));
    for (int column = 0; column < 20; ++column) state._squadGrid(column, 0).flags = G::kGridFlag_Unwalkable;
    EXPECT_FALSE(state.canDeploy(5, 0, true, true, x, y, clipped)); // never looks behind the row

    // Reset, since it is still true from the first request and would make the check below pass by
    // itself.
    clipped = false;
    EXPECT_FALSE(state.canDeploy(25, -2, true, true, x, y, clipped));
    EXPECT_TRUE(clipped); // computer players then take the edge of the field
    EXPECT_EQ(std::pair(x, y), std::pair(19, 0));
}

// ---- levels of the opponent

TEST(OpponentLevels, AreUsedUp) {
    Field field;
    UnitDefs& defs = *field.state._dataSet->unitDefs;
    for (const char* type : {"tank", "soldier"}) {
        // Six levels, 0 to 5, so 5 is the most that a draw may return, even where a band says 50.
        defs.levels.put(type, std::make_shared<std::vector<UnitClassLevelDef>>(6));
        auto control = std::make_shared<UnitClassControlDef>();
        control->levelsID = type;
        defs.controls.put(type, control);
    }
    // The bare 5 is no band and is skipped, which leaves two. The first serves tanks and only
    // twice; the second names no types and no count.
    const auto json =
        ASArray::make({ASObject::make({{"types", ASArray::make({"tank"})}, {"min", 2}, {"max", 3}, {"count", 2}}), 5,
                       ASObject::make({{"min", 9}, {"max", 4}})});
    auto bands = BattleOPLevels::buildOpLevels(json.get());
    ASSERT_EQ(bands.size(), 2u);
    BattleRandom random;
    random.init(3);
    const auto draw = [&](const char* type) { return BattleState::getOpponentLevel(type, random, bands, defs); };
    // The tank band does not apply, so the second does. Its min of 9 lies above its max of 4: the
    // result is 4, and no random number is spent on it.
    EXPECT_EQ(draw("soldier"), 4);
    EXPECT_EQ(random._callCount, 0);
    EXPECT_EQ(draw("nobody"), 0);
    // Each is at least 2, so a sum of 4 means 2 both times. That uses up the band's count of 2, so
    // it is removed and the next tank falls to the second band.
    EXPECT_EQ(draw("tank") + draw("tank"), 4);
    EXPECT_EQ(random._callCount, 2);
    EXPECT_EQ(draw("tank"), 4);
    EXPECT_EQ(bands.size(), 1u);
    bands[0].min = bands[0].max = 50;
    EXPECT_EQ(draw("tank"), 5);
}

// ---- items

TEST(BattleItems, GoToTheNearestWhoAsksTwice) {
    Field field;
    BattleState& state = field.state;
    BattleItemFactory& items = *state._itemFactory;
    BattleUnit& near = field.add(soldier(), Field::kAttacker, 5, 5);
    BattleUnit& far = field.add(soldier(), Field::kOpponent, 9, 5);
    // There is no such definition in plainData(). The failure uses up no id either, as the scrap
    // after it gets 1.
    EXPECT_EQ(items.spawnItem(state, "gold", on(6, 5), 1, 0), nullptr);
    BattleItem* scrap = items.spawnItem(state, "scrap", on(6, 5), 1, 77);
    ASSERT_EQ(scrap->_idkey, 1);
    // Asks with a claim, at a frame of its own, because claims are judged by how old they are.
    const auto ask = [&](const BattleUnit& unit, int frame) {
        state._curFrame = frame;
        return items.findClosestItem(state, BattleItemDef::IType::Scrap, 0, unit._idkey, true, unit._pos, Fix64(5));
    };
    // A first request only leaves a claim. The nearer unit takes it over at frame 11, so the
    // farther one fails at 12, and at 13 the nearer one is given the scrap.
    EXPECT_EQ(ask(far, 10), nullptr);
    EXPECT_EQ(ask(near, 11), nullptr); // takes the claim over
    EXPECT_EQ(ask(far, 12), nullptr);
    EXPECT_EQ(ask(near, 13), scrap);
    EXPECT_EQ(ask(near, 14), nullptr); // a claim holds for two frames
    // Who dropped an item does not get it back.
    scrap->_spawnerUnitID = near._idkey;
    EXPECT_EQ(items.findClosestItem(state, BattleItemDef::IType::Scrap, 0, near._idkey, false, near._pos, Fix64(5)),
              nullptr);

    // Taken while the scrap is still there. It must find its own item 1 below, after the original
    // has lost its one.
    const auto copy = items.clone();
    EXPECT_EQ(streamOf(*copy).toArray(), streamOf(items).toArray());
    // The pickup takes one second, 60 frames, and the item goes away even though there is no unit
    // 99.
    scrap->setPendingPickup(state, 99, Fix64::One); // by somebody who is gone
    for (int i = 0; i < 60; ++i) items.doFrame(state);
    EXPECT_TRUE(items.getItems().empty());
    EXPECT_EQ(copy->findClosestItem(state, BattleItemDef::IType::Scrap, 0, 0, false, on(6, 5), Fix64::One),
              copy->getItem(1));
    // The removed scrap is used again under a new id, but the claim on it stays. That is why a
    // copy which is to compute alike needs the same scraps for reuse.
    BattleItem* again = items.spawnItem(state, "scrap", on(2, 2), 1, 0);
    EXPECT_EQ(again->_idkey, 2);
    EXPECT_EQ(again->_optPickupUnitID, near._idkey); // of its earlier life
    // Ten seconds are 600 frames, and one more puts the item past its time.
    for (int i = 0; i < 601; ++i) items.doFrame(state);
    EXPECT_EQ(items.getItem(2), nullptr);
}

// ---- effects

TEST(BattleEffects, EndInTime) {
    ParticleState effects;
    auto def = std::make_shared<UnitEffectDef>();
    def->lifetime = Fix64::One;
    def->offset = FPVec3::PosY;
    const std::int32_t timed = effects.addElem(def, 3, on(1, 1), 100, 0);
    // Has the same lifetime as the other but is not ended by it: it is still there after
    // update(159).
    const std::int32_t kept = effects.addElem(def, 3, on(1, 1), 100, ParticleElem::kFlag_ManualLifetime);
    EXPECT_EQ(effects.getElem(timed)->_pos, FPVec3(1.0f, 1.0f, 1.0f));
    // Begun at frame 100 with a second to live, 60 frames, so 158 still shows it and 159 no longer
    // does.
    effects.update(158);
    EXPECT_TRUE(effects.getElem(timed));
    effects.update(159);
    EXPECT_FALSE(effects.getElem(timed));
    // Removes the effect from a copy that is thrown away at once; the original must not notice.
    effects.clone()->removeElem(kept);
    EXPECT_TRUE(effects.getElem(kept));
    effects.clear();
    effects.removeElem(kept);
    // Two ids were given out before. Counting goes on after clear(), so an id from before it
    // cannot hit a new effect.
    EXPECT_EQ(effects.addElem(def, 3, on(1, 1), 100, 0), 3);

    UIState ui;
    ui._addUIElem(UIElem::Type::Default, 0, "Msg", "label", "a", {}, "bob", 0, {}, Fix64::One, 5, 9);
    ui._addUIElem(UIElem::Type::Default, 0, "Msg", "label", "b", {}, {}, 0, {}, Fix64::One, 5, 10);
    // Naming no unit removes nothing, not even the message that belongs to none.
    ui._removeUIElemForUnit({});
    EXPECT_EQ(ui._uiElems.size(), 2u);
    // The first message has 9 as its end and is gone at that frame; the second, with 10, is still
    // there.
    ui.update(9);
    ASSERT_EQ(ui._uiElems.size(), 1u);
    EXPECT_EQ(ui._uiElems[0]->_labelText, "b");
}
