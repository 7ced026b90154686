// Targets, lines of sight, shapes and projectiles.
#include "Field.h"
#include "battle/ai/AttackUtil.h"
#include "battle/units/AttackModule.h"

#include <gtest/gtest.h>

using namespace ZOLBattle;

namespace {

// The sixteen low bits are set. It serves as the preference mask of the search and as the caster's
// prefFlags further down, so that distance and health decide these tests.
constexpr std::uint32_t kAnything = 0xFFFF;

// Searches on behalf of the attacker's side from (x, z) with a sight of 4. The pointer it returns
// lets a test tell two alike soldiers apart by identity.
BattleUnit* targetOf(Field& field, float x, float z, Fix64 deadRadius = {}, std::int32_t zone = -1) {
    return AttackUtil::findClosestAttackTarget(field.state, field.factory, Field::kAttacker, zone, kAnything, 0,
                                               Fix64(4), deadRadius, FPVec3(x, 0, z), true, true, true, true);
}

} // namespace

// The field fills up step by step, and an expectation depends on the units added before it. The
// soldier at (5, 5) is the nearest of all but on the searcher's own side, so it doesn't turn up as
// an answer.
TEST(AttackUtil, FindsTheNearestEnemy) {
    Field field;
    field.add(soldier(), Field::kAttacker, 5, 5);
    BattleUnit& far = field.add(soldier(), Field::kNeutral, 5, 20);
    EXPECT_EQ(targetOf(field, 5.5f, 5.5f), &far); // out of sight, but the only one
    BattleUnit& house = field.add(building(2, 2), Field::kOpponent, 8, 20);
    EXPECT_EQ(targetOf(field, 5.5f, 5.5f), &house); // structures are seen from everywhere
    field.add(building(1, 1), Field::kNeutral, 5, 12);
    EXPECT_EQ(targetOf(field, 5.5f, 5.5f), &house); // but what belongs to nobody isn't worth a journey
    BattleUnit& near = field.add(soldier(), Field::kOpponent, 7, 5);
    // Units stand in the middle of their cells, so 7.5 and 3.5 are both 2 away from 5.5. The tie
    // goes to the soldier added later: the order of adding isn't what settles it.
    BattleUnit& nearToo = field.add(soldier(), Field::kOpponent, 3, 5);
    EXPECT_EQ(targetOf(field, 5.5f, 5.5f), &nearToo); // as near, but met first
    nearToo.setNonTargetable(field.state, true);
    EXPECT_EQ(targetOf(field, 5.5f, 5.5f), &near);
    // A dead radius of 3 rules out the soldier 2 away and leaves the house far up the field. With
    // 2.5 the soldier still passes, so more than the distance between centres counts.
    EXPECT_EQ(targetOf(field, 5.5f, 5.5f, Fix64(3)), &house); // too near
    EXPECT_EQ(targetOf(field, 5.5f, 5.5f, Fix64(2.5f)), &near);
}

// The grid is refilled between the two additions. By the time of the search it holds 1 everywhere,
// so what tells the houses apart was taken from it when they were added. Without a zone the nearer
// one wins; zone 0 finds the one added while the grid held 1, 10 cells farther off.
TEST(AttackUtil, PrefersStructuresOfItsZone) {
    Field field;
    field.state._pathZones.fill(3);
    BattleUnit& near = field.add(building(2, 2), Field::kOpponent, 5, 10);
    field.state._pathZones.fill(1);
    BattleUnit& far = field.add(building(2, 2), Field::kOpponent, 5, 20);
    EXPECT_EQ(targetOf(field, 5, 5), &near);
    EXPECT_EQ(targetOf(field, 5, 5, {}, 0), &far);
}

TEST(AttackUtil, SeesOverLowCells) {
    Field field;
    field.state._squadGrid(5, 8).flags = GridNode::kGridFlag_LOS2;
    // Each look gets a fresh cache, because a kept one would go on giving its first answer after
    // the ground is changed, as the end of this test shows.
    const auto blocked = [&](float x1, float z1, float x2, float z2, std::int32_t level) {
        LOSResultCache fresh;
        return AttackUtil::intersectCells(FPVec3(x1, 0, z1), FPVec3(x2, 0, z2), field.state, level, fresh);
    };
    EXPECT_TRUE(blocked(5.5f, 2.5f, 5.5f, 12.5f, 1));
    EXPECT_TRUE(blocked(5.5f, 12.5f, 5.5f, 2.5f, 1));
    EXPECT_FALSE(blocked(5.5f, 2.5f, 5.5f, 12.5f, 2));
    EXPECT_FALSE(blocked(6.5f, 2.5f, 6.5f, 12.5f, 1));
    EXPECT_TRUE(blocked(2.5f, 5.5f, 5.5f, 8.5f, 1)); // the target's own cell counts
    // Start and end share the flagged cell, and then it doesn't block, even at level 0.
    EXPECT_FALSE(blocked(5.2f, 8.2f, 5.8f, 8.8f, 0));
    // The ground under the start, cell (5, 2), rises by 1. Level 1 now sees over the cell that
    // stopped it before, as level 2 did from below.
    field.state._terHeight(5, 2) = 1;
    EXPECT_FALSE(blocked(5.5f, 2.5f, 5.5f, 12.5f, 1)); // from higher ground
    EXPECT_TRUE(blocked(-3.5f, 8.5f, 30.5f, 8.5f, 1)); // through the field from outside

    LOSResultCache memo;
    const FPVec3 from(5.5f, 0, 5.5f), to(5.5f, 0, 12.5f);
    EXPECT_TRUE(AttackUtil::intersectCells(from, to, field.state, 0, memo));
    field.state._squadGrid(5, 8).flags = 0;
    EXPECT_TRUE(AttackUtil::intersectCells(from, to, field.state, 0, memo)); // it doesn't notice
    // Another end point isn't covered by the remembered answer, so the grid is read again and the
    // cleared cell lets the look pass.
    EXPECT_FALSE(AttackUtil::intersectCells(from, FPVec3(5.5f, 0, 13), field.state, 0, memo));
}

TEST(AttackUtil, KnowsWhatShapesMeet) {
    const auto capsule = [](float x, float z, bool roundEnd) { // from (0, 0) to (0, 4), one wide to each side
        return AttackUtil::collideCircleCapsule2D(FPVec3(x, 0, z), Fix64::Half, FPVec3::Zero, FPVec3(0, 0, 4),
                                                  Fix64::One, roundEnd);
    };
    // The circle has a radius of 0.5, so its centre may be 1 + 0.5 = 1.5 off the axis. Touching
    // counts as a hit.
    EXPECT_TRUE(capsule(1.5f, 2, false));
    EXPECT_FALSE(capsule(1.6f, 2, false));
    // At the flat end the limit is 4 + 0.5 = 4.5. The round end adds its own radius of 1, which
    // makes 5.5.
    EXPECT_TRUE(capsule(0, 4.5f, false));
    EXPECT_FALSE(capsule(0, 4.6f, false));
    EXPECT_TRUE(capsule(0, 5.5f, true));
    // The corner is at (1, 4). The offset (0.3, 0.3) is about 0.42 long, less than the circle's
    // 0.5.
    EXPECT_TRUE(capsule(1.3f, 4.3f, false)); // a corner
    EXPECT_FALSE(capsule(0, -0.6f, true));   // round only at the far end

    // The angle, a quarter of pi, lies between the axis and one edge, so both halves together span
    // a quarter of a circle.
    const ConeParam quarter(Fix64(4), Fix64(0.7853982f), Fix64::Zero);
    const auto cone = [&](float x, float z) {
        return AttackUtil::collideConeCircle2D(FPVec3(x, 0, z), Fix64::Half, FPVec3::Zero, FPVec3::PosZ, quarter);
    };
    // A circle centred exactly on the tip is no hit, while one centred just behind it is.
    EXPECT_FALSE(cone(0, 0));
    EXPECT_TRUE(cone(0.1f, -0.1f));
    EXPECT_TRUE(cone(1, 2));
    // The edge is the line x = z. From (2.6, 2) it is 0.6 / 1.41 = 0.42 away, within the circle's
    // 0.5; from (3, 2) it is 0.71.
    EXPECT_TRUE(cone(2.6f, 2) && cone(-2.6f, 2)); // over an edge
    EXPECT_FALSE(cone(3, 2) || cone(-3, 2));
    EXPECT_TRUE(cone(0, 4.5f));
    EXPECT_FALSE(cone(0, 4.6f) || cone(0, -1));
}

// Both links look for the weakest enemy within 3, the first from the caster, the second from
// whoever the first one struck.
TEST(AttackUtil, ChainsFromTargetToTarget) {
    Field field;
    const auto caster = soldier("caster");
    caster->hasContextAttack = true;
    caster->prefFlags = kAnything;
    caster->contextAtkDefs.resize(2);
    for (ContextAttackDef& link : caster->contextAtkDefs) {
        link.sortType = UnitClass::kContextSort_HealthMin;
        link.numTargets = 1;
        link.radius = Fix64(3);
        link.damage = Fix64(10);
    }
    BattleUnit& me = field.add(caster, Field::kAttacker, 5, 5);
    BattleUnit& whole = field.add(soldier(), Field::kOpponent, 6, 5);
    BattleUnit& hurt = field.add(soldier(), Field::kOpponent, 8, 5);
    BattleUnit& last = field.add(soldier(), Field::kOpponent, 11, 5); // as healthy as the first, but younger
    // With 95 left this soldier is weaker than its neighbour, so the first link takes it, down to
    // 85. Though it is then the weakest around, the second link doesn't strike it again.
    field.hit(hurt, Fix64(5));
    const AttackUtil::Hit hit{.attacker = &me, .attackerID = me._idkey, .attackerClass = caster.get()};
    const auto struck = AttackUtil::doContextAttack(field.state, hit, Field::kOpponent, me._pos);
    // What comes back is the catch of the last link, not of the whole chain.
    EXPECT_EQ(struck, AttackUtil::Units{&last});
    EXPECT_EQ(hurt._health, Fix64(85));
    EXPECT_EQ(last._health, Fix64(90));
    EXPECT_EQ(whole._health, Fix64(100));
}

TEST(Projectile, LandsWhereItWasAimed) {
    // A shot covers 6 cells, from x = 3 to x = 9, so a speed of 6 takes one second or 60 frames.
    const struct {
        std::int32_t flags;
        float speed, initVelY, arc, endY;
        int frames; // until it lands
    } cases[] = {
        {0, 6, 0, 0, 0, 60},                           // thrown
        {ProjectileParams::kFlag_Arc, 6, 0, 2, 1, 60}, // an arc that ends higher
        {0, 0, 9.8f, 0, 0, 120},                       // lobbed: up for a second, down for another
        {0, 0, 0, 0, 0, 1},                            // nowhere to fly
    };
    for (const auto& c : cases) {
        Field field;
        const auto shooter = soldier("shooter");
        shooter->projParams.emplace();
        shooter->projParams->flags = c.flags;
        shooter->projParams->speed = Fix64(c.speed);
        shooter->projParams->initVelY = Fix64(c.initVelY);
        shooter->projParams->arc = Fix64(c.arc);
        BattleUnit& target = field.add(soldier(), Field::kOpponent, 9, 5);
        const FPVec3 end(9, c.endY, 5);
        ProjectileFactory& factory = *field.state._projFactory;
        Projectile& shot = factory.addProjectile(field.state, 0, FPVec3(3, 0, 5), end, Fix64(10), shooter,
                                                 Field::kAttacker, 77, target._idkey, false, false, false, false);
        int flown = 0;
        // The limit makes a shot that doesn't land fail the frame count below instead of hanging
        // the test.
        while (!factory.getProjectiles().empty() && flown < 1000) {
            field.frames(1);
            flown++;
        }
        EXPECT_NEAR(flown, c.frames, 1);
        EXPECT_EQ(target._health, Fix64(90));
        // The shot with nowhere to fly does its damage without having to reach the end point, so
        // its position isn't checked.
        if (c.speed > 0 || c.initVelY > 0) {
            FPVec3 miss = shot._curPos; // the record waits for the next shot
            miss.Sub(end);
            EXPECT_LT(static_cast<float>(miss.Magnitude()), 0.3f);
        }
        EXPECT_EQ(field.state._projFactory->_nextProjID, 2);
    }
}
