// Births, deaths and copies of units, and how they are found.
#include "tests/battle/Field.h"

#include <gtest/gtest.h>

using namespace ZOLBattle;

namespace {

// Checks the unit factory's bookkeeping: where units are placed, when the dead leave its lists,
// how much randomness a spawn uses, and whether a copy equals its source. Tests add units through
// Field, whose IDs count up from 1, so lists can be compared as plain ID sequences by this helper.
// The order matters in those comparisons, because the unit hash has to return units in a
// repeatable order.
std::vector<std::int32_t> idsOf(const auto& units) {
    std::vector<std::int32_t> ids;
    for (const auto& u : units) ids.push_back(u->_idkey);
    return ids;
}
using Ids = std::vector<std::int32_t>;

} // namespace

// An even side centres on the cell's edge and an odd one on its middle; no footprint at all counts
// as odd. A visRot of 2 swaps the sides, so 1 by 2 moves from (4.5, 7) to (4, 7.5).
TEST(BattleUnitFactory, PlacesFootprintsOnCells) {
    const struct {
        std::int32_t width, depth, visRot;
        float x, z;
    } cases[] = {{2, 2, 0, 4, 7}, {1, 1, 0, 4.5f, 7.5f}, {0, 0, 0, 4.5f, 7.5f}, {1, 2, 0, 4.5f, 7}, {1, 2, 2, 4, 7.5f}};
    for (const auto& c : cases)
        EXPECT_EQ(BattleUnitFactory::getPlacePos(*building(c.width, c.depth), 4, 7, c.visRot), FPVec3(c.x, 0, c.z));
}

TEST(BattleUnitFactory, PlacesBuildingsBesideEachOther) {
    Field field;
    field.add(building(2, 2), Field::kAttacker, 5, 5);
    EXPECT_EQ(field.add(building(2, 2), Field::kAttacker, 5, 5)._pos, FPVec3(5, 0, 5)); // no corner of its cell is free
    // The first building covers cells 4 and 5, so at x 6 the new one would overlap it. It moves to
    // 7 and covers 6 and 7, which still includes the cell asked for.
    EXPECT_EQ(field.add(building(2, 2), Field::kAttacker, 6, 5)._pos, FPVec3(7, 0, 5));
}

TEST(BattleUnitFactory, RetiresTheDead) {
    Field field;
    const auto hall = building(2, 2);
    hall->mainStructure = true;
    hall->critAfterSpell = true;
    BattleUnit& a = field.add(hall, Field::kAttacker, 5, 5, "gate");
    BattleUnit& b = field.add(soldier(), Field::kOpponent, 9, 9, "gate");
    EXPECT_EQ(field.factory.getUnitByName("gate"), &a);
    EXPECT_TRUE(b._name.isNull());
    EXPECT_EQ(field.factory._mainStructureCountAtk, 1);
    EXPECT_EQ(idsOf(field.factory.getStructures()), Ids{1});

    field.hit(a, Fix64(100));
    EXPECT_TRUE(a.checkFlags(BattleUnit::Flag_PendingDeath));
    // Dying is a state of its own. Like death it takes effect in the next frame, when the unit
    // leaves the lookups, but it stays in the dying list until the mark is taken back and another
    // frame has run.
    b._setDying(field.state, true);
    EXPECT_EQ(field.factory.getUnit(1), &a);
    field.frames(1);
    EXPECT_EQ(field.factory.getUnit(1), nullptr);
    EXPECT_EQ(field.factory.getUnit(2), nullptr);
    EXPECT_EQ(field.factory.getUnitByName("gate"), nullptr);
    EXPECT_EQ(field.factory._mainStructureCountAtk, 0);
    EXPECT_TRUE(field.factory.getUnits().empty() && field.factory.getStructures().empty());
    EXPECT_TRUE(field.factory.getGiveCritUnits().empty());
    EXPECT_FALSE(field.state.gridNodeHasUnit(5, 5));
    EXPECT_EQ(idsOf(field.factory.getDyingUnits()), Ids{2});
    b._setDying(field.state, false);
    field.frames(1);
    EXPECT_TRUE(field.factory.getDyingUnits().empty());

    // IDs of removed units are not used again; init starts the count afresh.
    EXPECT_EQ(field.add(soldier(), Field::kAttacker, 1, 1)._idkey, 3);
    field.factory.init(field.state);
    EXPECT_EQ(field.add(soldier(), Field::kAttacker, 1, 1)._idkey, 1);
}

TEST(BattleUnitFactory, DrawsOnlyForWhatIsRandom) {
    // Each call uses a new field, so the count covers this spawn alone. A needless draw would
    // shift every random number after it. Rotation takes 2 draws; radius and jitter together add
    // 3, but only when they are above zero.
    const auto drawsOf = [](const std::shared_ptr<UnitClass>& uc, bool randPos, bool randRot) {
        Field field;
        field.factory.spawnUnit(field.state, uc, -1, -1, 0, 0, Field::kAttacker, 5, 5, randPos, {}, true, {}, randRot,
                                {});
        return field.state._random._callCount;
    };
    const auto uc = soldier();
    EXPECT_EQ(drawsOf(uc, true, false), 0);
    EXPECT_EQ(drawsOf(uc, false, true), 2);
    uc->deployRadius = uc->deployRandVisJitter = Fix64::One;
    EXPECT_EQ(drawsOf(uc, true, true), 5);
}

TEST(BattleUnitFactory, BlastsAfterADeath) {
    Field field;
    const auto bomb = soldier("bomb");
    bomb->deathAction.emplace();
    bomb->deathAction->_flags = DeathActionDef::kFlag_TypeDamage;
    bomb->deathAction->_delayFrames = 3;
    bomb->deathAction->_attackDmg = Fix64(30);
    bomb->deathAction->_aoeType = UnitClass::kAOEType_AOE;
    bomb->deathAction->_aoeRadius = Fix64(2);
    BattleUnit& enemy = field.add(soldier(), Field::kOpponent, 6, 5);
    BattleUnit& house = field.add(building(2, 2), Field::kOpponent, 5, 7);
    BattleUnit& friendly = field.add(soldier(), Field::kAttacker, 5, 5);
    field.hit(field.add(bomb, Field::kAttacker, 5, 5), Fix64(200));
    // A delay of 3 means that three frames pass without harm and the blast comes in the fourth.
    field.frames(3);
    EXPECT_EQ(enemy._health, Fix64(100));
    field.frames(1);
    EXPECT_EQ(enemy._health, Fix64(70));
    EXPECT_EQ(house._health, Fix64(70));
    EXPECT_EQ(friendly._health, Fix64(100));
}

TEST(BattleUnitFactory, CopiesGoOnAlike) {
    Field field;
    BattleUnit& lure = field.add(soldier(), Field::kAttacker, 3, 3, "lure");
    BattleUnit& u = field.add(soldier(), Field::kOpponent, 4, 4);
    field.add(building(3, 3), Field::kOpponent, 10, 10);
    field.factory._linkFlareUnit(lure);
    field.factory._linkFlareUnit(u);
    u.addMoveSpdMult(field.state, 1, Fix64(-0.5f), Fix64::One, 50, 0);
    u.addAutoAttack(field.state, 1, Field::kAttacker, Fix64(1), Fix64(5), Fix64::One, {});
    field.frames(2);
    // The order within a block is part of the state, so the copy must keep it too.
    lure.setPos(field.state, lure._pos); // last in its blocks now

    const auto copy = field.factory.clone();
    EXPECT_EQ(streamOf(*copy).toArray(), streamOf(field.factory).toArray());
    EXPECT_EQ(copy->getUnitByName("lure"), copy->getUnit(1));
    ByteArray a = streamOf(field.factory), b = streamOf(*copy);
    BattleUnitFactory::WriteVerifyBytes(a, &b, nullptr, false);
    EXPECT_EQ(a.UnreadLen(), 0);
    // The smallest possible difference must be noticed. Both streams are written anew, since the
    // first comparison has read them to the end.
    copy->getUnit(2)->_health -= Fix64::Epsilon;
    a = streamOf(field.factory), b = streamOf(*copy);
    EXPECT_THROW(BattleUnitFactory::WriteVerifyBytes(a, &b, nullptr, false), CompareBufferException);

    u._setDying(field.state, true);
    field.frames(1);
    const auto later = field.factory.clone(); // who is dying is no flare in a copy
    EXPECT_EQ(later->getFlares(), (std::vector<BattleUnit*>{later->getUnit(1), nullptr}));
    EXPECT_NO_THROW(streamOf(*later));
}

TEST(UnitHash, GivesUnitsBlockByBlock) {
    Field field;
    const auto large = soldier();
    large->radius = Fix64(1.5f);
    UnitHash& hash = *field.factory._unitHash;
    BattleUnit& a = field.add(large, Field::kAttacker, 3, 3); // in nine blocks
    // From 1.7 to 4.7 on both axes it touches blocks 0, 1 and 2, three by three.
    a.setPos(field.state, FPVec3(3.2f, 0, 3.2f));
    field.add(soldier(), Field::kAttacker, 2, 2);
    field.add(soldier(), Field::kAttacker, 0, 5);
    EXPECT_EQ(idsOf(hash.findUnits(FPVec3(3.2f, 0, 3.2f), Fix64::Zero)), (Ids{1, 2}));
    // The range covers x 1 to 3 and z 2 to 4, so four blocks are read, x running fastest: first
    // {1}, then {1, 2}, then {1, 3}, then {1}.
    EXPECT_EQ(idsOf(hash.findUnits(FPVec3(2, 0, 3), Fix64::One)), (Ids{1, 1, 2, 1, 3, 1}));
    EXPECT_EQ(idsOf(hash.findUnitsUnique(FPVec3(3, 0, 3), Fix64(3))), (Ids{1, 2, 3}));
    a.setPos(field.state, FPVec3(3.3f, 0, 3.2f)); // the same blocks, but last in each
    EXPECT_EQ(idsOf(hash.findUnitsUnique(FPVec3(3, 0, 3), Fix64::Zero)), (Ids{2, 1}));
    Ids times(4); // each once, with the number of blocks
    hash.visitEach(FPVec3(2, 0, 3), Fix64::One, [&](const BattleUnit& u) {
        // Adding up shows both counts at once: a second visit to the large unit would make its 4
        // an 8.
        times[static_cast<std::size_t>(u._idkey)] += hash.timesFound(FPVec3(2, 0, 3), Fix64::One, u);
    });
    EXPECT_EQ(times, (Ids{0, 4, 1, 1}));
    a.setPos(field.state, FPVec3(-50, 0, -50)); // beyond the edge is in the first block
    EXPECT_EQ(idsOf(hash.findUnits(FPVec3::Zero, Fix64::Zero)), (Ids{1}));

    const auto outer = hash.findUnits(FPVec3(2, 0, 2), Fix64::Zero);
    const auto inner = hash.findUnits(FPVec3(0, 0, 5), Fix64::Zero); // lists in use don't disturb each other
    EXPECT_EQ(idsOf(outer), (Ids{2}));
    EXPECT_EQ(idsOf(inner), (Ids{3}));

    Field narrow(1, 8); // too narrow for a block
    narrow.add(soldier(), Field::kAttacker, 0, 3);
    EXPECT_TRUE(narrow.factory._unitHash->findUnits(FPVec3::Zero, Fix64(9)).empty());
}
