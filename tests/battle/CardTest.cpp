// Every card of the game data, played alone against foes that only stand there: it does what its definition says.
#include "battle/ai/AIModule.h"
#include "battle/sim/ParticleState.h"
#include "battle/units/AttackModule.h"
#include "battle/units/SeekModule.h"
#include "defs/BattleDefs.h"
#include "defs/CardDef.h"
#include "tests/battle/CardField.h"

#include <gtest/gtest.h>

#include <set>

using namespace ZOLBattle;

namespace {

const DataSetRef& gameData() {
    static const DataSetRef data = gamebattle::data();
    return data;
}

std::shared_ptr<const UnitClass> classOf(const char* card) {
    return gameData()->unitDefs->getUnitDef(UnitClassIdentifier(card), *gameData());
}

struct GameField : CardField {
    GameField() : CardField(gameData()) {}
};

} // namespace

TEST(CardTest, UnitsAndFirstBlows) {
    struct Case {
        const char* card;
        std::size_t units;
        int distance;                      // of three foes, who stand side by side
        Fix64 (*damage)(const UnitClass&); // of a unit's first blow, to all of them
        const char* building = nullptr;    // in their place
    };
    constexpr auto toOne = [](const UnitClass& uc) { return uc.mainAttack().fpAttack; };
    constexpr auto toAll = [](const UnitClass& uc) { return Fix64::Three * uc.mainAttack().fpAttack; };
    const Case cases[] = {
        {"roamer", 2, 4, toOne},
        {"guard", 2, 4, toOne},
        {"hounds", 4, 4, toOne},
        {"scout", 2, 4, toOne},
        {"archer", 2, 6, toOne},
        {"firebomb", 1, 0, toAll},
        {"welder", 1, 4,
         [](const UnitClass& uc) {
             return Fix64::Three * uc.mainAttack().fpAttack * uc.damageMods->fpDamageModMult[0];
         },
         "barricade"},
        {"drone", 1, 4, toOne},
        {"turret", 1, 4, toOne},
        {"minefield", 2, 0, toAll},
        {"banner", 1, 1, [](const UnitClass&) { return Fix64::Zero; }},
        {"nest", 1, 4, [](const UnitClass&) { return classOf("roamer")->mainAttack().fpAttack; }},
        {"medic", 1, 4, toOne},
        {"bulwark", 1, 4, toOne},
        {"warrig", 1, 12, [](const UnitClass& uc) { return Fix64::Three * uc.maxChargeDmg; }},
        {"warden", 1, 4,
         [](const UnitClass& uc) {
             return uc.mainAttack().fpAttack + Fix64::Two * uc.contextAtkDefs[0].damage + uc.contextAtkDefs[1].damage;
         }},
    };
    EXPECT_EQ(std::size(cases), gameData()->unitDefs->getCardTypes().size());
    for (const Case& c : cases) {
        SCOPED_TRACE(c.card);
        GameField field;
        for (const int x : {8, 9, 10}) {
            if (c.building)
                field.add(c.building, BattleUnit::Flag_Opponent, x, 28 + c.distance);
            else
                field.addFoe(x, 28 + c.distance);
        }
        EXPECT_EQ(field.play(c.card).size(), c.units);
        Fix64 damage;
        for (int frame = 0; frame < 900 && damage == Fix64::Zero; ++frame) {
            field.sim.updateSim(1);
            damage = std::ranges::max(field.damages());
        }
        const auto uc = classOf(c.card);
        const Fix64 expected = c.damage(*uc), critical = expected + (uc->critMult - Fix64::One) * toOne(*uc);
        EXPECT_TRUE(damage == expected || (uc->hasBaseCritChance && damage == critical))
            << damage.ToString() << " instead of " << expected.ToString();
    }
}

TEST(CardTest, WhatElseTheyDo) {
    const auto guard = classOf("guard"), turret = classOf("turret"), bulwark = classOf("bulwark");
    {
        GameField field; // it falls apart
        field.play("turret");
        const std::size_t all = field.units().size();
        const Fix64 lifeTime = turret->deployStun + turret->fpHealth / turret->hpDecay * BattleDefs::kFrameTime;
        field.run(lifeTime - Fix64::One);
        EXPECT_EQ(field.units().size(), all);
        field.run(Fix64::Two);
        EXPECT_EQ(field.units().size(), all - 1);
    }
    {
        GameField field; // more only come when some have died
        field.play("nest");
        const std::size_t before = field.units().size();
        field.run(Fix64(60));
        EXPECT_EQ(field.units().size() - before, static_cast<std::size_t>(classOf("nest")->spawnerParams->spawnCap));
    }
    {
        GameField field; // what burns goes on burning
        field.addFoe(9, 28);
        field.play("firebomb");
        field.run(Fix64(8));
        const UnitClass& bomb = *classOf("firebomb");
        const StatBuf& fire = bomb.statBuf;
        const auto times = static_cast<std::int32_t>(fire.autoAffectTime / fire.autoAffectAttackSpd);
        EXPECT_EQ(std::ranges::max(field.damages()), bomb.mainAttack().fpAttack + Fix64(times) * fire.autoAffectAttack);
    }
    {
        GameField field; // those beside her strike faster
        const BattleUnit* friendly = field.play("guard").front();
        field.play("medic");
        field.run(Fix64(4));
        EXPECT_EQ(friendly->_curAttackSpdMult, Fix64::One + classOf("medic")->attachAttack->statBuf.atkSpdMult);
    }
    {
        GameField field; // calls those before it, who wait for a third
        const std::int32_t banner = field.play("banner").front()->_idkey;
        const std::vector<BattleUnit*> called = field.play("guard", 9, 30);
        field.run(Fix64(4));
        for (const BattleUnit* u : called) EXPECT_EQ(u->_ai->getCurTargetUnitID(), banner);
        field.play("guard", 9, 30);
        field.run(Fix64(4));
        for (const BattleUnit* u : called) EXPECT_NE(u->_ai->getCurTargetUnitID(), banner);
    }
    {
        GameField field; // a run-up ends where one waits
        const BattleUnit& rig = *field.play("warrig", 9, 24).front();
        field.play("banner");
        field.run(Fix64(8));
        EXPECT_FALSE(rig._attackModule->isCharged());
    }
    {
        GameField field; // blows meet the shield, then the armour
        BattleUnit& u = *field.play("bulwark").front();
        field.run(Fix64::Two);
        const auto strike = [&](Fix64 dmg) {
            u.doDamage(field.state(), nullptr, 0, BattleUnit::Flag_Opponent, dmg, false, nullptr, false);
            return u._curMaxHealth - u._health;
        };
        EXPECT_EQ(strike(bulwark->shield * Fix64::Two), Fix64::Zero);
        EXPECT_EQ(strike(Fix64(100)), Fix64(100) * bulwark->armor);
        EXPECT_LT(bulwark->armor, guard->armor);
    }
}

// What once kept people from fighting, though an enemy was there.
TEST(CardTest, NobodyIsLeftStanding) {
    {
        GameField field; // two banners don't hand them to and fro
        for (const int x : {7, 11}) field.play("banner", x, 28);
        std::vector<BattleUnit*> guards;
        for (const int x : {7, 9, 11}) std::ranges::copy(field.play("guard", x, 29), std::back_inserter(guards));
        field.run(Fix64(15));
        for (const BattleUnit* u : guards) EXPECT_GT(u->_pos.z, Fix64(35));
    }
    {
        GameField field; // a banner waits until the medic is there, or she would never help
        field.play("banner");
        field.run(Fix64::One);
        field.play("medic", 9, 30);
        const BattleUnit& friendly = field.add("guard", BattleUnit::Flag_Attacker, 9, 30);
        field.run(Fix64(4));
        EXPECT_GT(friendly._curAttackSpdMult, Fix64::One);
    }
    {
        GameField field; // a drone over a wreck can be hit
        field.state()._squadGrid(9, 33).flags |= GridNode::kGridFlag_LOS1;
        const BattleUnit& drone = field.add("drone", BattleUnit::Flag_Opponent, 9, 33);
        field.play("guard", 9, 31);
        field.run(Fix64(5));
        EXPECT_LT(drone._health, drone._curMaxHealth);
    }
    {
        GameField field; // who jumps over wrecks doesn't land in the one below it, where nobody could hit him
        for (const int x : {8, 9})
            for (const int z : {33, 34}) field.state()._squadGrid(x, z).flags |= GridNode::kGridFlag_LOS1;
        const BattleUnit& flyer = field.addFoe(9, 34, UnitClass::kCatFlag_Air);
        const BattleUnit& jumper = *field.play("bulwark", 9, 29).front();
        field.run(Fix64(7));
        EXPECT_LT(flyer._health, flyer._curMaxHealth);
        EXPECT_TRUE(field.state().canDeploy(static_cast<int>(jumper._pos.x), static_cast<int>(jumper._pos.z), true));
    }
    {
        GameField field; // a building that is put in their way doesn't stop them
        const BattleUnit& guard = field.add("guard", BattleUnit::Flag_Attacker, 9, 28);
        field.run(Fix64::One);
        field.play("nest", 9, 32);
        field.run(Fix64(12));
        EXPECT_GT(guard._pos.z, Fix64(36));
    }
    {
        GameField field; // on whom an enemy's building is put steps out of it and strikes it
        field.play("welder");
        const BattleUnit& banner = field.add("banner", BattleUnit::Flag_Opponent, 9, 28);
        field.run(Fix64(4));
        EXPECT_LT(banner._health, banner._curMaxHealth);
    }
    {
        GameField field; // who is called back through a wall goes on instead
        field.addWallAcross(30);
        const BattleUnit& guard = field.add("guard", BattleUnit::Flag_Attacker, 9, 32);
        field.play("banner");
        field.run(Fix64(6));
        EXPECT_GT(guard._pos.z, Fix64(36));
    }
    for (const char* type : {"roamer", "guard", "hounds"}) {
        GameField field; // from a hall's corner it can be struck
        BattleUnit &hall = field.add("hq", BattleUnit::Flag_Opponent, 9, 40),
                   &fighter = field.add(type, BattleUnit::Flag_Attacker, 12, 37);
        fighter.setPos(field.state(), {hall._pos.x + Fix64(2.1f), Fix64::Zero, hall._pos.z - Fix64(2.1f)});
        EXPECT_TRUE(fighter._attackModule->isInRange(field.state(), hall, false, false, true)) << type;
    }
    for (const bool attacks : {true, false}) {
        GameField field; // who aims at a hall hits it, from below and from above
        const std::uint32_t side = attacks ? BattleUnit::Flag_Attacker : BattleUnit::Flag_Opponent;
        const BattleUnit& hall = field.add("hq", BattleUnit::getEnemyFlags(side) & 3, 9, 30);
        const BattleUnit& welder = field.add("welder", side, 9, attacks ? 22 : 38);
        for (int i = 0; i < 600 && !welder._attackModule->isAttackingTarget(); ++i) field.sim.updateSim(1);
        field.run(Fix64::One);
        EXPECT_LT(hall._health, hall._curMaxHealth) << attacks;
        const auto isFlame = [](const auto& effect) {
            return effect && (effect->_flags & ParticleElem::kFlag_HasStartSize) && effect->_startSize > Fix64::Zero;
        };
        EXPECT_TRUE(std::ranges::any_of(field.state()._particleState->_elems, isFlame)) << "it can be seen";
    }
}

// Of those cards whose text says more than how many come and how they strike.
TEST(CardTest, KeepWhatTheirTextsPromise) {
    constexpr std::uint32_t kOwn = BattleUnit::Flag_Attacker, kFoe = BattleUnit::Flag_Opponent;
    const auto isHurt = [](const BattleUnit& u) { return u._health < u._curMaxHealth; };
    {
        GameField field; // "Goes for buildings": past a soldier
        const BattleUnit &tower = field.add("tower", kFoe, 9, 34), &soldier = field.addFoe(11, 30);
        field.play("welder");
        for (int i = 0; i < 20 && !isHurt(tower); ++i) field.run(Fix64::One);
        EXPECT_TRUE(isHurt(tower));
        EXPECT_FALSE(isHurt(soldier));
    }
    for (const char* card : {"bulwark", "drone"}) { // "Jumps over wrecks", "Flies over every wall"
        GameField field;
        const bool flies = card == std::string_view("drone");
        if (flies) field.addWallAcross(32);
        for (int x = 0; !flies && x < 18; ++x) field.state()._squadGrid(x, 32).flags |= GridNode::kGridFlag_LOS1;
        const BattleUnit& beyond = field.addFoe(9, 36);
        field.play(card);
        for (int i = 0; i < 20 && !isHurt(beyond); ++i) field.run(Fix64::One);
        EXPECT_TRUE(isHurt(beyond)) << card;
        EXPECT_TRUE(field.areWallsWhole()) << card;
    }
    {
        GameField field; // where he lands the ground shakes
        for (int x = 0; x < 18; ++x) field.state()._squadGrid(x, 32).flags |= GridNode::kGridFlag_LOS1;
        const BattleUnit &near = field.addFoe(8, 34), &far = field.addFoe(14, 34);
        const BattleUnit& u = *field.play("bulwark", 9, 30).front();
        std::set<std::int32_t> states;
        for (int i = 0; i < 900 && !states.contains(SeekModuleUtil::kJumpState_LandPause); ++i) {
            field.sim.updateSim(1);
            states.insert(u._seeker->getJumpState());
        }
        EXPECT_TRUE(states.contains(SeekModuleUtil::kJumpState_Up) && states.contains(SeekModuleUtil::kJumpState_Down));
        field.run(Fix64(0.1f));
        EXPECT_EQ(near._curMaxHealth - near._health, u._unitClass->jumpLandAOEAttack->fpAttack);
        EXPECT_FALSE(isHurt(far));
        EXPECT_EQ(u._seeker->getJumpHeight(), Fix64::Zero);
    }
    {
        GameField field; // called off as he takes off, he comes down again
        for (int x = 0; x < 18; ++x) field.state()._squadGrid(x, 32).flags |= GridNode::kGridFlag_LOS1;
        field.addFoe(8, 34);
        const BattleUnit& u = *field.play("bulwark", 9, 30).front();
        for (int i = 0; i < 900 && !u._seeker->isJumping(); ++i) field.sim.updateSim(1);
        ASSERT_TRUE(u._seeker->isJumping());
        u._seeker->clearTarget(field.state());
        field.run(Fix64(2));
        EXPECT_FALSE(u._seeker->isJumping());
    }
    {
        GameField field; // "Waits in the ground for the first who steps on it": nobody shoots it from afar
        const std::vector<BattleUnit*> mines = field.play("minefield");
        field.add("archer", kFoe, 9, 33);
        field.run(Fix64(2));
        EXPECT_EQ(mines.front()->_health, mines.front()->_curMaxHealth);
    }
    for (const char* card : {"turret", "nest", "banner"}) { // what stands on the field can be fought
        GameField field;
        const std::int32_t id = field.play(card).front()->_idkey;
        field.run(classOf(card)->deployStun + Fix64(0.1f)); // the nest is still empty
        const BattleUnit& foe = field.add("guard", kFoe, 9, 31);
        field.run(Fix64::Half);
        EXPECT_EQ(foe._ai->getCurTargetUnitID(), id) << card;
    }
    {
        GameField field; // the best archers slow whom they hit
        BattleUnit& victim = field.add("roamer", kFoe, 9, 34);
        victim._health = Fix64(10000);
        field.add("archer", kOwn, 9, 29, 2);
        for (int i = 0; i < 60 && !isHurt(victim); ++i) field.run(Fix64(0.1f));
        field.run(Fix64(0.1f));
        EXPECT_LT(victim._curMoveSpdMult, Fix64::One);
    }
    {
        GameField field; // a gate lets friends through, and nobody else
        for (int x = 0; x < 18; x += 2) field.walls.push_back(&field.add("gate", kOwn, x, 32));
        const BattleUnit &friendly = field.add("guard", kOwn, 9, 29), &beyond = field.addFoe(9, 36);
        for (int i = 0; i < 12 && !isHurt(beyond); ++i) field.run(Fix64::One);
        EXPECT_GT(friendly._pos.z, Fix64(33));
    }
}
