// Damage, lasting effects, places and deaths of units.
#include "Field.h"

#include <gtest/gtest.h>

using namespace ZOLBattle;

TEST(BattleUnit, TakesDamageOnShieldOrHealth) {
    Field field;
    const auto uc = soldier();
    uc->armor = Fix64::Half;
    uc->shieldScrapDrop = 2;
    BattleUnit& u = field.add(uc, Field::kAttacker, 5, 5);
    BattleUnit& above = field.add(uc, Field::kOpponent, 6, 5);

    u._shield = u._maxShield = Fix64(3);
    field.hit(u, Fix64(20)); // what the shield can't take is lost
    EXPECT_EQ(u._shield, Fix64::Zero);
    EXPECT_EQ(u._health, Fix64(100));
    EXPECT_EQ(field.state._itemFactory->getItems().size(), 2u);

    above._curTerHeight = 1;
    u.doDamage(field.state, &above, above._idkey, Field::kOpponent, Fix64(20), false, nullptr, true);
    EXPECT_EQ(u._health, Fix64(80)); // half by armor, double from above
    u.doDamage(field.state, &above, above._idkey, Field::kOpponent, Fix64(20), true, nullptr, false);
    EXPECT_EQ(u._health, Fix64(60));
    field.hit(u, Fix64(-1000));
    EXPECT_EQ(u._health, Fix64(100));

    u._flags |= BattleUnit::Flag_PendingDeploy;
    field.hit(u, Fix64(1000));
    EXPECT_EQ(u._health, Fix64(100));
}

TEST(BattleUnit, DropsScrapAsItLosesHealth) {
    for (const bool once : {false, true}) {
        Field field;
        const auto uc = soldier();
        uc->dmgScrapDrop = 2;
        uc->dmgScrapDropThresh = Fix64(10);
        uc->dmgScrapDropOnce = once;
        BattleUnit& u = field.add(uc, Field::kAttacker, 5, 5);
        field.hit(u, Fix64(35));
        field.hit(u, Fix64(4));
        field.hit(u, Fix64(1));
        EXPECT_EQ(field.state._itemFactory->getItems().size(), once ? 2u : 8u);
        field.hit(u, Fix64(100)); // a lethal hit drops none
        EXPECT_EQ(field.state._itemFactory->getItems().size(), once ? 2u : 8u);
    }
}

TEST(BattleUnit, ScalesDamageByCategories) {
    const auto attacker = soldier(), target = soldier();
    target->fpHealth = Fix64(200);
    attacker->damageMods = UnitDamageMod();
    attacker->damageMods->validCatTypeMask = UnitClass::kCatFlag_Ground | UnitClass::kCatFlag_Air;
    attacker->damageMods->damageModCatTypes = {UnitClass::kCatFlag_Ground, UnitClass::kCatFlag_Air};
    attacker->damageMods->fpDamageModMult = {Fix64(3), Fix64(5)};
    target->catFlags |= UnitClass::kCatFlag_Air;
    const auto modified = [&](const UnitClass* uc, Fix64 ratio) {
        return BattleUnit::calcModifiedDamage(uc, *target, ratio, Fix64(10));
    };
    EXPECT_EQ(modified(attacker.get(), Fix64::Zero), Fix64(30)); // the first that fits
    EXPECT_EQ(modified(attacker.get(), Fix64::Half), Fix64(330));
    EXPECT_EQ(modified(nullptr, Fix64::Half), Fix64(110));
    target->resistDmgMods = attacker->damageMods;
    EXPECT_EQ(modified(attacker.get(), Fix64::Zero), Fix64(90));
}

TEST(BattleUnit, StrikesCritically) {
    Field field;
    const auto uc = soldier();
    uc->critMult = Fix64(10);
    BattleUnit& u = field.add(uc, Field::kAttacker, 5, 5);
    const std::int64_t draws = field.state._random._callCount;
    bool isCrit = false;
    u.setNextCrit(Fix64(2));
    u.setNextCrit(Fix64(3));
    u.setNextCrit(Fix64::Half);
    EXPECT_EQ(u.calcCurDamage(field.state, Fix64(10)), Fix64(10));
    EXPECT_EQ(u.calcCurDamage(field.state, Fix64(10), true, isCrit), Fix64(30));
    EXPECT_TRUE(isCrit);
    EXPECT_EQ(u.calcCurDamage(field.state, Fix64(10), true, isCrit), Fix64(10));
    EXPECT_FALSE(isCrit);
    EXPECT_EQ(field.state._random._callCount, draws); // no chance, no draw

    u.addCritChanceBonus(field.state, 7, Fix64::One, 100);
    EXPECT_EQ(u.calcCurDamage(field.state, Fix64(10), true, isCrit), Fix64(10)); // not before the unit's own update
    field.frames(1);
    EXPECT_EQ(u.calcCurDamage(field.state, Fix64(10), true, isCrit), Fix64(100));
    EXPECT_EQ(field.state._random._callCount, draws + 1);
}

TEST(BattleUnit, CombinesSpeedsOfSeveralSources) {
    Field field;
    const auto uc = soldier();
    uc->minMoveSpd = Fix64(0.25f);
    BattleUnit& u = field.add(uc, Field::kAttacker, 5, 5);
    const auto change = [&](std::int32_t source, float mult, std::int64_t end, std::uint32_t flags = 0) {
        u.addMoveSpdMult(field.state, source, Fix64(mult), Fix64::One, end, flags);
    };
    const auto speed = [&] { return u.calcModMoveSpd(Fix64(8)); };
    EXPECT_EQ(speed(), Fix64(8));
    change(1, -0.25f, 10);
    change(2, -0.5f, 5);
    change(3, 0.25f, 10);
    change(3, 0.75f, 12); // lasts longer, but keeps its strength
    change(4, 0.125f, 10);
    change(5, -1, 10); // no place left
    EXPECT_EQ(speed(), Fix64::Zero);
    field.frames(1);
    EXPECT_EQ(speed(), Fix64(6));
    field.frames(5); // frame 5 was the last one of the stronger slowing
    EXPECT_EQ(speed(), Fix64(6));
    field.frames(1);
    EXPECT_EQ(speed(), Fix64(8));
    change(5, -2, 8);
    field.frames(1);
    EXPECT_EQ(speed(), Fix64(2)); // the class's least

    field.frames(6);
    EXPECT_EQ(speed(), Fix64(8));
    change(1, 0, 15, StatMult::Flag_Stun);
    field.frames(1);
    EXPECT_EQ(speed(), Fix64::Zero);
    EXPECT_EQ(u.calcModAttackSpdFrameMult(), Fix64::One); // only with an effect on attacks
    change(2, 1, 30);
    EXPECT_EQ(u._moveSpdMults.count, 1u);
    field.frames(3);
    EXPECT_EQ(speed(), Fix64(8));
}

TEST(BattleUnit, ClassesShapeWhatSlowsThem) {
    Field field;
    const auto uc = soldier();
    uc->debuffTimeMod = Fix64(2);
    BattleUnit& u = field.add(uc, Field::kAttacker, 5, 5);
    u.addAttackSpdMult(field.state, 1, Fix64(-0.5f), Fix64::One, 59, 0);
    u.addAttackSpdMult(field.state, 2, Fix64(0.5f), Fix64::One, 59, 0);
    EXPECT_EQ(u._attackSpdMults.entries[0]._endFrame, 119);
    EXPECT_EQ(u._attackSpdMults.entries[1]._endFrame, 59);
    uc->debuffMultMod = Fix64::Zero;
    u.addAttackSpdMult(field.state, 3, Fix64(-0.5f), Fix64::One, 59, 0);
    EXPECT_EQ(u._attackSpdMults.count, 2u);
}

TEST(BattleUnit, IsHurtAtIntervals) {
    Field field;
    BattleUnit& u = field.add(soldier(), Field::kAttacker, 5, 5);
    EXPECT_TRUE(u.addAutoAttack(field.state, 99, Field::kOpponent, Fix64(10), Fix64::One, Fix64::Half, {}));
    field.frames(1);
    EXPECT_EQ(u._health, Fix64(90));
    field.frames(29);
    EXPECT_EQ(u._health, Fix64(90));
    field.frames(60);
    EXPECT_EQ(u._health, Fix64(80));
    EXPECT_TRUE(u._autoAttacks.empty());
    EXPECT_FALSE(field.add(building(2, 2), Field::kAttacker, 9, 9)
                     .addAutoAttack(field.state, 99, Field::kOpponent, Fix64(10), Fix64::One, Fix64::Half, {}));
}

TEST(BattleUnit, StandsOnTheTerrain) {
    Field field;
    field.state._terHeight.fill(1);
    const auto flyer = soldier("flyer");
    flyer->catFlags = UnitClass::kCatFlag_Air;
    flyer->flyHeight = Fix64(4);
    EXPECT_EQ(field.add(soldier(), Field::kAttacker, 0, 0)._pos.y, Fix64::Zero); // peers do so too
    BattleUnit& u = field.add(soldier(), Field::kAttacker, 3, 3);
    EXPECT_EQ(u._pos, FPVec3(3.5f, 1, 3.5f));
    u.setPos(field.state, FPVec3(-4, 9, 100)); // outside, where the nearest cell counts
    EXPECT_EQ(u._pos, FPVec3(-4, 1, 100));
    EXPECT_EQ(field.add(flyer, Field::kAttacker, 3, 3)._pos.y, Fix64(4));

    const std::size_t before = field.factory._unitHash->findUnits(FPVec3(3, 0, 3), Fix64::One).size();
    u._flags |= BattleUnit::Flag_PendingDeploy;
    u.setPos(field.state, FPVec3(3, 0, 3));
    EXPECT_EQ(field.factory._unitHash->findUnits(FPVec3(3, 0, 3), Fix64::One).size(), before);
    BattleUnit& house = field.add(building(2, 2), Field::kAttacker, 10, 10);
    EXPECT_TRUE(field.state.gridNodeHasUnit(9, 9));
    EXPECT_TRUE(house._hashNodes.empty());
}

TEST(BattleUnit, GrowsWithTheBattlesDeaths) {
    Field field;
    const auto uc = soldier();
    uc->hasDeathCountStatMod = true;
    uc->deathHealthBoostMult = Fix64(0.25f);
    uc->deathHealthBoostMultMax = Fix64(1.5f);
    uc->deathDmgBoostMult = Fix64::One;
    uc->deathDmgBoostMultMax = Fix64(3);
    BattleUnit& u = field.add(uc, Field::kAttacker, 5, 5);
    field.hit(u, Fix64(50));
    u.onDeathCountChanged(1, Fix64(1));
    EXPECT_EQ(u._health, Fix64(62.5f));
    EXPECT_EQ(u.getMaxHealth(), Fix64(125));
    EXPECT_EQ(u.calcCurDamage(field.state, Fix64(8)), Fix64(10)); // by the health's factor
    u.onDeathCountChanged(6, Fix64(6));
    EXPECT_EQ(u.getMaxHealth(), Fix64(150));
    EXPECT_EQ(u.calcCurDamage(field.state, Fix64(8)), Fix64(20));
}
