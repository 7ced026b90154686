// What units do by themselves: soldiers with all their modules, and abilities.
#include "Fighter.h"
#include "battle/ai/AbilityAI.h"
#include "battle/ai/BasicAI.h"
#include "battle/sim/KnockBack.h"
#include "battle/units/AttackModule.h"
#include "battle/units/PathFinder.h"
#include "battle/units/PatrolDef.h"
#include "battle/units/SeekModule.h"
#include "core/ASObject.h"
#include "defs/BattleDefs.h"
#include "defs/BattleMode.h"

#include <gtest/gtest.h>

#include <set>

using namespace ZOLBattle;
using Types = AICommand::Types;

namespace {

// Runs whole battles frame by frame and checks what units decide: whom they attack, which way they
// walk, and when abilities act and vanish. The helper here turns a soldier into an ability that
// stands still, is steered by AbilityAI and deals 10 within a radius of 2; tests change its type
// or add to it. Each test gets a new field from the fixture, adds units, gives commands where
// needed, and steps until a condition holds. Expected frame counts follow from sixty frames a
// second, and expected health from units that start with 100.
std::shared_ptr<UnitClass> ability(std::int32_t type) {
    auto uc = soldier("ability");
    uc->catFlags = UnitClass::kCatFlag_Spell;
    uc->dynamicUnit = false;
    uc->moduleTypes[UnitClass::kModule_AI] = modules().getUnitModuleType("AbilityAI");
    uc->abilityType = type;
    uc->prefFlags = 0xFFFF;
    uc->attacks[0].fpAttack = Fix64(10);
    uc->attacks[0].aoeType = UnitClass::kAOEType_AOE;
    uc->attacks[0].aoeRadius = Fix64(2);
    return uc;
}

class UnitAITest : public testing::Test {
protected:
    // The path finder is set up before any test adds units, so walls and buildings are placed into
    // a field it already knows.
    UnitAITest() { field.state._pathFinder->init(field.state); }

    static Fix64 distance(const BattleUnit& a, const FPVec3& b) { return Fix64::Sqrt(FPVec3::DistanceSq2D(a._pos, b)); }
    // Frames until it is so, or the most.
    template<class Condition>
    int framesUntil(const Condition& condition, int most = 1200) {
        int count = 0;
        for (; count < most && !condition(); ++count) field.frames(1);
        return count;
    }

    Field field;
};

} // namespace

TEST_F(UnitAITest, GoesForOneEnemyAfterTheOther) {
    BattleUnit& u = field.add(fighter(), Field::kAttacker, 5, 5);
    // IDs are kept instead of references, because a dead unit leaves the factory and its ID then
    // finds nothing.
    const std::int32_t near = field.add(soldier(), Field::kOpponent, 5, 9)._idkey;
    const std::int32_t far = field.add(soldier(), Field::kOpponent, 12, 20)._idkey;
    field.frames(2);
    EXPECT_EQ(u._ai->getCurTargetUnitID(), near);
    EXPECT_NEAR(framesUntil([&] { return !field.factory.getUnit(near); }), 330, 60);
    field.frames(31);                            // it looks around once in thirty
    EXPECT_EQ(u._ai->getCurTargetUnitID(), far); // out of sight, but there is nobody else
    EXPECT_LT(framesUntil([&] { return !field.factory.getUnit(far); }), 1000);
    EXPECT_EQ(u._health, Fix64(100));
}

TEST_F(UnitAITest, BreaksTheWallInItsWay) {
    const auto wall = building(1, 1);
    wall->catFlags = UnitClass::kCatFlag_Wall;
    std::vector<std::int32_t> walls;
    // The row fills the whole width at z 10, so there is no way round. One wall must fall, and
    // only one: 19 of 20 remain when the target is hit.
    for (std::int32_t x = 0; x < 20; ++x) walls.push_back(field.add(wall, Field::kOpponent, x, 10)._idkey);
    BattleUnit& u = field.add(fighter(), Field::kAttacker, 5, 5);
    BattleUnit& target = field.add(soldier(), Field::kOpponent, 5, 14);
    framesUntil([&] { return target._health < Fix64(100); });
    EXPECT_GT(u._pos.z, Fix64(11));
    const auto standing =
        std::ranges::count_if(walls, [&](std::int32_t id) { return field.factory.getUnit(id) != nullptr; });
    EXPECT_EQ(standing, 19);
}

TEST_F(UnitAITest, StrikesWhomItSeesWhenItCantWalk) {
    const auto tower = fighter();
    tower->moduleTypes[UnitClass::kModule_Seek] = nullptr;
    tower->dynamicUnit = false;
    tower->atkRange = tower->exitRange = Fix64(5);
    // This cell blocks the view from (5, 5) to (5, 8). By range alone the hidden soldier would be
    // hit, being 3 cells away where the other is 4, so sight must decide.
    field.state._squadGrid(5, 7).flags = GridNode::kGridFlag_LOS2;
    field.add(tower, Field::kAttacker, 5, 5);
    const BattleUnit& hidden = field.add(soldier(), Field::kOpponent, 5, 8);
    field.frames(60);
    EXPECT_EQ(hidden._health, Fix64(100));
    const BattleUnit& seen = field.add(soldier(), Field::kOpponent, 9, 5); // farther away
    EXPECT_LT(framesUntil([&] { return seen._health < Fix64(100); }), 90);
    EXPECT_EQ(hidden._health, Fix64(100));
}

TEST_F(UnitAITest, TurnsBackWhenTheWallFalls) {
    field.state._curBattleMode = std::make_shared<BattleMode>(); // only then does a wall's end count as an event
    const auto wall = building(1, 1);
    wall->catFlags = UnitClass::kCatFlag_Wall;
    std::vector<BattleUnit*> walls;
    // The walls cover x 0 to 6, which leaves the way round open from x 7 on. Passing x 6.5
    // therefore means he has chosen the detour.
    for (std::int32_t x = 0; x < 7; ++x) walls.push_back(&field.add(wall, Field::kOpponent, x, 10));
    const BattleUnit& u = field.add(fighter(), Field::kAttacker, 5, 8);
    field.add(soldier(), Field::kOpponent, 5, 14);
    framesUntil([&] { return u._pos.x > Fix64(6.5f); }); // on his way round its end
    // Opens the cell whose centre is (5.5, 10.5). Crossing the line near that point shows that he
    // gave up the detour and took the gap.
    field.hit(*walls[5], Fix64(100));
    framesUntil([&] { return u._pos.z > Fix64(10.5f); });
    EXPECT_LT(distance(u, FPVec3(5.5f, 0, 10.5f)), Fix64::One);
}

TEST_F(UnitAITest, IsOutOfReachUntilItIsDeployed) {
    const auto uc = fighter();
    uc->deployStun = Fix64::Half;
    uc->deployAttack.emplace();
    uc->deployAttack->fpAttack = Fix64(30);
    uc->deployAttack->aoeRadius = Fix64(2);
    BattleUnit& near = field.add(soldier(), Field::kOpponent, 6, 5);
    BattleUnit& u = field.add(uc, Field::kAttacker, 5, 5);
    const FPVec3 place = u._pos;
    // Half a second is 30 frames. After 20 he is still pending, so the hit costs him nothing;
    // after 35 he has landed and his deploy attack has struck once, 100 - 30 = 70. The 40 frames
    // that follow leave time for a search, which comes once in thirty.
    u.setCommand(field.state, Types::Deploy, Value::box(AICommand::DeployParams{false, Fix64::Half}));
    field.frames(20);
    field.hit(u, Fix64(50));
    EXPECT_EQ(u._health, Fix64(100));
    EXPECT_EQ(near._health, Fix64(100));
    field.frames(15);
    EXPECT_FALSE(u.checkAnyFlag(BattleUnit::Flag_PendingDeploy));
    EXPECT_EQ(near._health, Fix64(70)); // once
    EXPECT_EQ(u._ai->getCurTargetUnitID(), 0);
    field.frames(40);
    EXPECT_EQ(u._ai->getCurTargetUnitID(), near._idkey);
    EXPECT_LT(distance(u, place), Fix64::One);
}

TEST_F(UnitAITest, WalksItsPatrol) {
    const auto patrol = std::make_shared<PatrolDef>();
    patrol->_id = 4;
    for (const float z : {5.5f, 9.5f, 13.5f}) patrol->addNode(FPVec3(5.5f, 0, z));
    patrol->_nodes[1]._pauseSecs = Fix64(2);
    patrol->_nodes[1]._nodeID = 1;
    const std::shared_ptr<const PatrolDef> def = patrol;
    const ObjectRef command = ASObject::make({{"def", Value::box(def)}, {"snode", 0}});

    BattleUnit& u = field.add(fighter(), Field::kAttacker, 5, 5);
    u.setCommand(field.state, Types::Patrol, command);
    EXPECT_EQ(u.debugGetPatrolSetID(), 4);
    EXPECT_NEAR(framesUntil([&] { return u._ai->getPauseTime() > Fix64::Zero; }), 70, 20);
    KnockBack push;
    // The push and the damage come while he pauses at the middle node. He must still go on to the
    // last node and from there back to the first.
    push.init(FPVec3(5.5f, 0, 12), Fix64(5), Fix64(2));
    u.doDamage(field.state, nullptr, 0, Field::kOpponent, Fix64::One, false, &push, false);
    framesUntil([&] { return distance(u, patrol->_nodes[2]._pos) < Fix64::One; });
    framesUntil([&] { return distance(u, patrol->_nodes[0]._pos) < Fix64::One; }); // round and round
    BattleUnit& enemy = field.add(soldier(), Field::kOpponent, 6, 8);
    field.frames(61); // looks up, then for a target
    EXPECT_EQ(u._ai->getCurTargetUnitID(), enemy._idkey);

    command->put("escort", true);
    command->put("escortMass", Value::box(Fix64(5)));
    BattleUnit& escort = field.add(fighter(), Field::kOpponent, 5, 5, "convoy");
    // Both are removed before the convoy sets out, so that nobody fights it on its way. The frame
    // is needed because a hit marks a unit dead and the next frame takes it out.
    field.hit(enemy, Fix64(100));
    field.hit(u, Fix64(100));
    field.frames(1);
    escort.setCommand(field.state, Types::Patrol, command);
    EXPECT_EQ(field.state._escortUnits, std::vector<std::string>{"convoy"});
    EXPECT_EQ(escort.queryUnit(BattleUnit::Query::EscortComplete), Value(false));
    framesUntil([&] { return escort.queryUnit(BattleUnit::Query::EscortComplete) == Value(true); });
    EXPECT_LT(distance(escort, patrol->_nodes[2]._pos), Fix64::One);
    EXPECT_EQ(field.state._missionState._opStats._waypointsReached, 1);
    // The set names the patrols to end. This one has ID 4, so it is among them, and the escort no
    // longer counts as complete.
    escort.setCommand(field.state, Types::PatrolEnd, Value::box(std::set<std::int32_t>{3, 4}));
    EXPECT_EQ(escort.queryUnit(BattleUnit::Query::EscortComplete), Value(false));
}

TEST_F(UnitAITest, ChargesOnTheMove) {
    const auto uc = fighter();
    uc->canCharge = true;
    uc->chargeDmgRate = Fix64::One;
    uc->maxChargeDmg = Fix64(40);
    BattleUnit& u = field.add(uc, Field::kAttacker, 5, 5);
    BattleUnit& target = field.add(soldier(), Field::kOpponent, 5, 12);
    framesUntil([&] { return u._attackModule->isCharged(); });
    EXPECT_EQ(target._health, Fix64(100));
    framesUntil([&] { return target._health < Fix64(100); });
    // The charged blow takes the maximum of 40, with nothing added for the normal attack. It uses
    // up the charge, so the next blow takes the usual 10.
    EXPECT_EQ(target._health, Fix64(60));
    framesUntil([&] { return target._health < Fix64(60); });
    EXPECT_EQ(target._health, Fix64(50));
}

TEST_F(UnitAITest, FollowsFlares) {
    BattleUnit& house = field.add(building(2, 2), Field::kOpponent, 14, 20);
    BattleUnit& u = field.add(fighter(), Field::kAttacker, 5, 5);
    BattleUnit& near = field.add(soldier(), Field::kOpponent, 5, 12);
    const auto flareClass = ability(UnitClass::kAbilityType_Flare);
    // The flare finds the house under it as soon as it is added. It outranks the nearer soldier,
    // who stays unhurt until the house falls and the flare is spent.
    BattleUnit& flare = field.add(flareClass, Field::kAttacker, 14, 20);
    EXPECT_EQ(flare._ai->getCurTargetUnitID(), house._idkey);
    framesUntil([&] { return house._health < Fix64(100); });
    EXPECT_LT(distance(u, house._pos), Fix64(3));
    EXPECT_EQ(near._health, Fix64(100));
    const std::int32_t flareID = flare._idkey;
    field.hit(house, Fix64(100));
    field.frames(2);
    EXPECT_EQ(field.factory.getUnit(flareID), nullptr); // spent
    EXPECT_TRUE(field.factory.getFlares().empty());
    framesUntil([&] { return near._health < Fix64(100); });
    EXPECT_LT(near._health, Fix64(100));
}

TEST_F(UnitAITest, AbilitiesActAndAreGone) {
    BattleUnit& enemy = field.add(soldier(), Field::kOpponent, 6, 5);
    BattleUnit& friendly = field.add(soldier(), Field::kAttacker, 5, 6);
    const std::int32_t spell = field.add(ability(UnitClass::kAbilityType_Spell), Field::kAttacker, 5, 5)._idkey;
    field.frames(1);
    EXPECT_EQ(enemy._health, Fix64(90));
    EXPECT_EQ(friendly._health, Fix64(100));
    EXPECT_EQ(field.factory.getUnit(spell), nullptr);

    // With friendly set, the attack value of 10 is given as a shield to the own side instead of
    // taken as health from the other.
    const auto shield = ability(UnitClass::kAbilityType_Shield);
    shield->friendly = true;
    field.add(shield, Field::kAttacker, 5, 5);
    field.frames(2);
    EXPECT_EQ(friendly._shield, Fix64(10));
    EXPECT_EQ(enemy._shield, Fix64::Zero);

    const auto lasting = ability(UnitClass::kAbilityType_Spell);
    lasting->hpDecay = Fix64(2); // lives 50 frames
    // Half a second between strikes is 30 frames, so about 50 frames of life allow two, near
    // frames 1 and 31. A third would be due near 61, when it is gone: 90 - 2 * 10 = 70.
    lasting->mainAttackSpd = Fix64(0.5f);
    field.add(lasting, Field::kAttacker, 5, 5);
    field.frames(70);
    EXPECT_EQ(enemy._health, Fix64(70));
}

// Who profits is told by the blocks of two by two cells that the range touches.
TEST_F(UnitAITest, AbilitiesMakeTheNextHitsCritical) {
    const auto giver = soldier("giver");
    giver->critAfterSpell = true;
    giver->critAfterSpellRange = Fix64::One;
    giver->critAfterSpellMult = Fix64::Three;
    // He stands at about (10.5, 10.5), and a range of 1 touches x and z from 9.5 to 11.5. That
    // reaches the blocks starting at 8 and 10, so the unit at (8, 8) profits although it is
    // farther away than 1. The one at x 14 is in a block beyond.
    const BattleUnit& self = field.add(giver, Field::kAttacker, 10, 10);
    const BattleUnit& sameBlock = field.add(soldier(), Field::kAttacker, 8, 8);
    const BattleUnit& farther = field.add(soldier(), Field::kAttacker, 14, 10);
    const BattleUnit& enemy = field.add(soldier(), Field::kOpponent, 11, 10);
    // Cast far from the giver: what counts is that his side used an ability, not where.
    field.add(ability(UnitClass::kAbilityType_Spell), Field::kAttacker, 2, 25);
    field.frames(1);
    EXPECT_EQ(self._nextCritMult, Fix64::Three);
    EXPECT_EQ(sameBlock._nextCritMult, Fix64::Three);
    EXPECT_EQ(farther._nextCritMult, Fix64::One);
    EXPECT_EQ(enemy._nextCritMult, Fix64::One);
}

TEST_F(UnitAITest, AbilitiesStrikeFromTheEdge) {
    field.state._dataSet->battleDefs = std::make_shared<BattleDefs>();
    // Must be set before the strike is added, since its place is worked out on the spot. It starts
    // 3 beyond the edge, at z -3, and in the middle of the width, at x 10, whatever cell was asked
    // for.
    field.state._dataSet->battleDefs->projLaunchAtkY = Fix64(3);
    BattleUnit& enemy = field.add(soldier(), Field::kOpponent, 6, 15);
    const auto strike = ability(UnitClass::kAbilityType_Projectile);
    strike->projParams.emplace();
    strike->projParams->flags = ProjectileParams::kFlag_CollideImpact;
    strike->projParams->speed = Fix64(20);
    strike->salvo = 3;
    strike->salvoDelay = Fix64::Half;
    BattleUnit& u = field.add(strike, Field::kAttacker, 6, 15);
    EXPECT_EQ(u._pos.x, Fix64(10));
    EXPECT_EQ(u._pos.z, Fix64(-3));
    const std::int32_t id = u._idkey;
    // Three shots half a second apart leave near frames 1, 31 and 61, and the launcher goes with
    // the last. They took IDs 1 to 3, so the next is 4.
    EXPECT_NEAR(framesUntil([&] { return !field.factory.getUnit(id); }), 61, 2);
    EXPECT_EQ(field.state._projFactory->_nextProjID, 4);
    // The flight is about 19 cells at 20 a second, just under 60 frames, so the last shot has
    // landed too.
    field.frames(90);
    EXPECT_EQ(enemy._health, Fix64(70));
}

TEST_F(UnitAITest, CopiesGoOnAlike) {
    field.add(fighter(), Field::kAttacker, 5, 5);
    field.add(fighter(), Field::kOpponent, 9, 15);
    field.add(ability(UnitClass::kAbilityType_Flare), Field::kAttacker, 9, 9);
    field.frames(30);
    // Thirty frames in, targets, paths and timers are under way, so the copy has more to reproduce
    // than fresh units would.
    const auto copy = field.factory.clone();
    EXPECT_EQ(streamOf(*copy).toArray(), streamOf(field.factory).toArray());
    ByteArray a = streamOf(*copy), b = streamOf(field.factory);
    EXPECT_NO_THROW(BattleUnitFactory::WriteVerifyBytes(a, &b, nullptr, false));
    EXPECT_EQ(a.UnreadLen(), 0);
}
