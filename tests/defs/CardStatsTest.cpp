// The stats of chosen card variants, worked out by hand from the rows of the data below. Fractions of all rows add up
// and apply once to the evolution's value; amounts are added after that; static values replace everything.
#include "defs/BattleTiming.h"
#include "defs/CardDef.h"
#include "defs/UnitClass.h"
#include "defs/UnitDefs.h"
#include "tests/defs/Samples.h"

#include <gtest/gtest.h>

using namespace ZOLCore;

namespace {

constexpr const char* kData = R"({
  "common": {"values": {"maxEvos": 3, "maxRarity": 5}},
  "control": {
    "soldier":  {"isCard": true, "baseStatID": "soldier",  "levelsID": "troop", "raritiesID": "troop"},
    "bomb":     {"isCard": true, "baseStatID": "bomb",     "levelsID": "troop", "raritiesID": "troop"},
    "trap":     {"isCard": true, "baseStatID": "trap",     "levelsID": "troop", "raritiesID": "troop"},
    "flag":     {"isCard": true, "baseStatID": "flag",     "levelsID": "troop", "raritiesID": "troop"},
    "spawner":  {"isCard": true, "baseStatID": "spawner",  "levelsID": "troop", "raritiesID": "troop"},
    "truck":    {"isCard": true, "baseStatID": "truck",    "levelsID": "troop", "raritiesID": "troop"},
    "hall":     {"baseStatID": "hall", "staticStatID": "building", "levelsID": "hall"}},
  "battleunits": {
    "soldier":  [{"health": 180, "attack": 24, "atkSpd1": 1.5, "atkRange": 4.5, "critChance": 0.1, "armor": 0.1,
                  "troops": ["soldier"], "tcnt": [2], "deployCost": 3, "maxLevel": 3},
                 {"attack": 30, "maxLevel": 7}],
    "bomb":     [{"health": 1, "abilityType": "projectile", "attack": 130, "aoeType": "aoe", "aoeRadius": 2.2,
                  "projSpeed": 18, "autoAffectTime": 3, "autoAffectAttack": 8, "troops": ["bomb"], "tcnt": [1]}],
    "trap":     [{"health": 60, "cat4": 1, "trigRange": 1.3, "attack": 150, "salvo": 4, "knockBackDist": 1.2,
                  "troops": ["trap"], "tcnt": [2]}],
    "flag":     [{"health": 380, "hpDecay": 12, "attachRadius": 4, "attachApplySpd": 0.25, "attachDPS": 10,
                  "attachFriendly": true, "attachAtkSpdMult": 1.2, "troops": ["flag"], "tcnt": [1]}],
    "spawner":  [{"health": 650, "footprintW": 3, "spawnType": ["soldier", "truck"], "spawnCnt": [1, 2],
                  "spawnRate": [4.0], "spawnCap": 6, "troops": ["spawner"], "tcnt": [1]}],
    "truck":    [{"health": 1700, "attack": 110, "spd": 1.2, "atk_mdl": "Melee", "chargeTime": 2.5,
                  "chargeDmgMult": 2, "deathAOE": "aoe", "deathAtkDmg": 80, "deathActDelay": 0.6, "troops": ["truck"],
                  "tcnt": [1]}],
    "hall":     [{"health": 3400, "cat2": 1, "mainStructure": true, "mass": 5}]},
  "static": {"building": {"mass": 900}},
  "levels": {
    "troop": [{}, {"stats": {"percentage": {"health": 0.08, "attack": 0.08}}},
              {"stats": {"percentage": {"health": 0.16, "attack": 0.16}, "relative": {"atkRange": 0.25}}}],
    "hall":  [{}, {"stats": {"percentage": {"health": 0.1}, "relative": {"health": 60}}}]},
  "rarities": {"troop": [{}, {}, {"stats": {"percentage": {"health": 0.13, "attack": 0.13}}}]},
  "components": {"armor": [{"stats": {"percentage": {"health": 0.05}, "relative": {"armor": 0.15}}}]}})";

class CardStats : public testing::Test {
protected:
    CardStats() {
        set.unitDefs = std::make_shared<UnitDefs>();
        set.unitDefs->registerModuleType(melee);
        set.unitDefs->setFromJSONObject(*object(kData));
    }
    std::shared_ptr<const UnitClass> unit(const char* type, std::int32_t evolution, std::int32_t level,
                                          std::int32_t rarity,
                                          std::shared_ptr<const UnitClassIdentifier::Components> components = {}) {
        return set.unitDefs->getUnitDef(UnitClassIdentifier(type, evolution, level, rarity, std::move(components)),
                                        set);
    }

    const TypeHandle melee{"Melee"};
    DataSet set;
};

// Numbers pass through single precision, which has some seven digits.
void expect(Fix64 value, double byHand) { EXPECT_NEAR(static_cast<double>(value), byHand, byHand * 1e-6); }

} // namespace

TEST_F(CardStats, Soldier) {
    expect(unit("soldier", 0, 0, 0)->fpHealth, 180);
    expect(unit("soldier", 0, 1, 0)->fpHealth, 180 * (1 + 0.08));
    expect(unit("soldier", 0, 2, 2)->fpHealth, 180 * (1 + 0.16 + 0.13)); // not 180 * 1.16 * 1.13
    const auto veteran = unit("soldier", 1, 2, 2); // the second evolution has the first one's health
    expect(veteran->fpHealth, 180 * (1 + 0.16 + 0.13));
    expect(veteran->mainAttack().fpAttack, 30 * (1 + 0.16 + 0.13));
    expect(veteran->dps, 30 * (1 + 0.16 + 0.13) / 1.5);
    expect(veteran->atkRange, 4.5 + 0.25);
    expect(veteran->avgDeployCost, 3 / 2.0);

    // Armor is kept as the share of damage that comes through.
    const auto armor =
        std::make_shared<UnitClassIdentifier::Components>(UnitClassIdentifier::Components{{std::string("armor"), 0}});
    const auto armored = unit("soldier", 0, 1, 0, armor);
    expect(armored->fpHealth, 180 * (1 + 0.08 + 0.05));
    expect(armored->armor, 1 - (0.1 + 0.15));
}

TEST_F(CardStats, Spell) {
    const auto bomb = unit("bomb", 0, 1, 2);
    expect(bomb->mainAttack().fpAttack, 130 * (1 + 0.08 + 0.13));
    expect(bomb->dps, 130 * (1 + 0.08 + 0.13)); // it strikes once
    expect(bomb->mainAttack().calcAOERange(), 2.2);
    expect(bomb->statBuf.autoAffectAttack, 8); // not among the levels' changes
    expect(bomb->critMult, 1.5);               // what a unit has without a bonus of its own
}

TEST_F(CardStats, Trap) {
    const auto trap = unit("trap", 0, 2, 0);
    expect(trap->mainAttack().fpAttack, 150 * (1 + 0.16) / 4); // by four shots
    expect(trap->trigRangeSq, 1.3 * 1.3);
    expect(trap->mainAttack().knockBack->knockBackDist, 1.2);
}

TEST_F(CardStats, RallyFlag) {
    const auto flag = unit("flag", 0, 1, 0);
    expect(flag->fpHealth, 380 * (1 + 0.08));
    expect(flag->hpDecay, 12 / 60.0);                                // a frame
    expect(flag->attachAttack->damage, 10 * 0.25);                   // each time
    expect(flag->attachAttack->statBuf.statModTime, 0.5 + 2 / 60.0); // at least half a second, and two frames
}

TEST_F(CardStats, Spawner) {
    const auto spawner = unit("spawner", 0, 2, 2);
    expect(spawner->fpHealth, 650 * (1 + 0.16 + 0.13));
    expect(spawner->radius, 3 / 2.0); // of its footprint
    const auto& queues = spawner->spawnerParams->spawnQueues;
    ASSERT_EQ(queues.size(), 2u);
    EXPECT_EQ(queues[1].count, 2);
    expect(queues[0].spd, 4);
    EXPECT_EQ(queues[1].spd, Fix64::Zero); // the list of rates is shorter
}

TEST_F(CardStats, Vehicle) {
    const auto truck = unit("truck", 0, 2, 2);
    const double attack = 110 * (1 + 0.16 + 0.13);
    expect(truck->maxChargeDmg, attack * 2);
    expect(truck->chargeDmgRate, (attack * 2 - attack) / 2.5 / 60); // from frame to frame
    expect(truck->contChargeDamageThresh, attack * 2 / 2);
    expect(truck->deathAction->_attackDmg, 80);
    EXPECT_EQ(truck->deathAction->_delayFrames, 35); // 0.6 s at a little less than 60 frames a second, rounded down
}

TEST_F(CardStats, Hall) {
    const auto hall = unit("hall", 0, 1, 0);
    expect(hall->fpHealth, 3400 * (1 + 0.1) + 60); // the amount isn't raised
    expect(hall->mass, 900);
}
