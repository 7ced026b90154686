/*
 * Checks how a unit's property object becomes a UnitClass and the smaller definitions it holds:
 * attacks, effects, projectiles, spawners, stat changes and deploy zones. The helper unit parses a
 * JSON literal against a minimal UnitDefs, and tables of cases compare one field of the result at
 * a time. Other tests call the parsers of the smaller types directly, with a key prefix or suffix
 * where they take one. Expected numbers are mostly exact Fix64 values, so they are written with
 * the same operations the parser has to use.
 */
#include "defs/UnitClass.h"
#include "core/ByteArray.h"
#include "core/Errors.h"
#include "defs/BattleTiming.h"
#include "defs/UnitDefs.h"
#include "tests/defs/Samples.h"

#include <gmock/gmock.h>

using namespace ZOLCore;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

const TypeHandle kRanged{"Ranged"}, kFlamer{"Flamer"};

// Builds evolution 2 of "tank" from its properties. The common values and both module types have
// to be in place before parseDef, which takes the default crit effect from there and recognizes
// atk_mdl by the registered names. The UnitDefs ends with this call, so the returned unit must not
// depend on it.
std::unique_ptr<UnitClass> unit(const char* props, bool showHP = false) {
    UnitDefs defs;
    defs.unitCommon = std::make_unique<UnitCommon>();
    defs.unitCommon->defCritFX = "crit";
    defs.unitCommon->enableAlwaysShowHP = showHP;
    defs.registerModuleType(kRanged);
    defs.registerModuleType(kFlamer);
    auto made = std::make_unique<UnitClass>();
    made->parseDef(defs, UnitClassIdentifier("tank", 2), *object(props));
    return made;
}

// One row of a table: properties, the member to look at and what it should hold. The
// type_identity_t keeps value out of template deduction, so T can follow from field alone and
// value merely converts to it.
template<class T>
struct Case {
    const char* props;
    T UnitClass::*field;
    std::type_identity_t<T> value;
};

// Taking the array by reference lets n follow from the braced list, but T has to be named by the
// caller, because a braced list of rows doesn't reveal it.
template<class T, std::size_t n>
void check(const Case<T> (&cases)[n]) {
    // The unique_ptr has no ->* operator, hence the dereference. The temporary unit lives until
    // the whole comparison is done.
    for (const auto& [props, field, value] : cases) EXPECT_EQ((*unit(props)).*field, value) << props;
}

Fix64 fix(float value) { return Fix64(value); }
const Fix64 kFrame = BattleTiming::kFrameTime;

} // namespace

// Many fields depend on others, and the rows come in pairs to show where a fallback ends. A radius
// is half of footprintW unless it is given; exitRange is raised to atkRange; initChargeAttackDelay
// takes over initAttackDelay only if its own key is absent, so an explicit 0 stays 0. Attack
// speeds are summed up to the first gap: 1 + 2 is 3, and atkSpd4 isn't reached because atkSpd3 is
// missing.
TEST(UnitClass, DerivesNumbers) {
    // Armor is kept as the share of damage that gets through, held between 0 and 1: 0.25 becomes
    // 0.75, 1.5 becomes 0 and -1 becomes 1. Thresholds given as fractions are turned into health,
    // 200 * 0.5 = 100. The largest death boost is 1 + 3 * 0.5 = 2.5. A deploy cost of 8 is shared
    // by 4 troops, while a count of 0 or an empty list leaves it whole. Damage per second is 8 / 2
    // = 4, and 0 rather than a division by zero without a speed. Only a positive hpDecay is scaled
    // to the frame.
    check<Fix64>({
        {R"({"hpDecay": 6})", &UnitClass::hpDecay, Fix64(6) * kFrame},
        {R"({"hpDecay": -6})", &UnitClass::hpDecay, Fix64(-6)},
        {R"({"footprintW": 2})", &UnitClass::radius, Fix64(1)},
        {R"({"footprintW": 3, "footprintH": 1})", &UnitClass::radius, fix(1.5f)},
        {R"({"footprintW": 3, "radius": 4})", &UnitClass::radius, Fix64(4)},
        {R"({"exitRange": 2, "atkRange": 3})", &UnitClass::exitRange, Fix64(3)},
        {R"({})", &UnitClass::critMult, fix(1.5f)},
        {R"({"critBoost": 0})", &UnitClass::critMult, Fix64(1)},
        {R"({})", &UnitClass::armor, Fix64(1)},
        {R"({"armor": 0.25})", &UnitClass::armor, fix(0.75f)},
        {R"({"armor": 1.5})", &UnitClass::armor, Fix64(0)},
        {R"({"armor": -1})", &UnitClass::armor, Fix64(1)},
        {R"({"health": 200, "dmgScrapDropThresh": 0.5})", &UnitClass::dmgScrapDropThresh, Fix64(100)},
        {R"({"maxDeathCnt": 3, "deathHealthBoost": 0.5})", &UnitClass::deathHealthBoostMultMax, fix(2.5f)},
        {R"({"initAttackDelay": 2})", &UnitClass::initChargeAttackDelay, Fix64(2)},
        {R"({"initAttackDelay": 2, "initChargeAttackDelay": 0})", &UnitClass::initChargeAttackDelay, Fix64(0)},
        {R"({"initAttackHealthPercent": 0.5})", &UnitClass::initAttackHealthPercent, Fix64(0)},
        {R"({"atkSpd1": 1, "atkSpd2": 2, "atkSpd4": 4})", &UnitClass::totalAttackSpd, Fix64(3)},
        {R"({})", &UnitClass::maxFinishAtkTime, fix(0.25f)},
        {R"({})", &UnitClass::jumpSpdScale, Fix64(1)},
        {R"({})", &UnitClass::knockBackRecover, fix(0.5f)},
        {R"({})", &UnitClass::minAtkSpd, fix(0.01f)},
        {R"({"debuffTimeMod": 0.25})", &UnitClass::debuffTimeMod, fix(0.75f)},
        {R"({})", &UnitClass::debuffMultMod, Fix64(1)},
        {R"({"health": 10, "stateChangeDmg": 2.5})", &UnitClass::stateChangeDmgThresh, Fix64(8)},
        {R"({"deployCost": 8, "tcnt": [4]})", &UnitClass::avgDeployCost, Fix64(2)},
        {R"({"deployCost": 8, "tcnt": [0]})", &UnitClass::avgDeployCost, Fix64(8)},
        {R"({"deployCost": 8, "tcnt": []})", &UnitClass::avgDeployCost, Fix64(8)},
        {R"({"attack": 8, "atkSpd1": 2})", &UnitClass::dps, Fix64(4)},
        {R"({"attack": 8})", &UnitClass::dps, Fix64(0)},
        {R"({"attack": 8, "atkSpd1": 2, "abilityType": "projspell"})", &UnitClass::dps, Fix64(8)},
        // The smallest range of an area, within what the unit reaches.
        {R"({"aoeType": "aoe", "aoeRadius": 4, "attack2": 1, "aoeType2": "aoe", "aoeRadius2": 6, "atkRange": 1,
             "exitRange": 5})",
         &UnitClass::maxAOERange, Fix64(4)},
        {R"({"aoeType": "aoe", "aoeRadius": 4, "atkRange": 5})", &UnitClass::maxAOERange, Fix64(5)},
    });
    // A missing footprintH follows footprintW. The scrap drop is cleared unless a threshold comes
    // with it, and ability names are case-sensitive: "Poison" leaves the type at 0. An unknown
    // name in classifyTypeD is tolerated, whereas a value that isn't text makes the parser throw,
    // as a later test shows.
    check<std::int32_t>({
        {R"({"footprintW": 2})", &UnitClass::footprintH, 2},
        {R"({"health": 9, "dmgScrapDrop": 5})", &UnitClass::dmgScrapDrop, 0},
        {R"({"health": 9, "dmgScrapDrop": 5, "dmgScrapDropThresh": 0.1})", &UnitClass::dmgScrapDrop, 5},
        {R"({"abilityType": "poison"})", &UnitClass::abilityType, UnitClass::kAbilityType_Spell},
        {R"({"abilityType": "Poison"})", &UnitClass::abilityType, 0},
        {R"({"atk_mdl": "Flamer", "classifyTypeD": {"a": "melee", "b": "unknown"}})", &UnitClass::classifyFlags, 0x60},
        {R"({"cat1": 1})", &UnitClass::classifyFlags, UnitClass::kClassifyFlag_IsFlying},
        {R"({"abilityType": "projectile", "aoeRadius": 1})", &UnitClass::classifyFlags, 0x1024},
        {R"({"cat2": 1, "mainStructure": true})", &UnitClass::rbandBaseMatchFlags, 12},
    });
    // Without any ptgt key all bits are set, so a unit that names no preference isn't left with an
    // empty mask; ptgt3 alone gives 1 << 3 = 8. For categories, 0.4 counts as unset and 1.5 as
    // set. Category 15 is the last one read, so the mask is 1 << 2 plus 1 << 15, or 0x8004, and
    // cat16 adds nothing.
    check<std::uint32_t>({
        {R"({})", &UnitClass::prefFlags, 0xFFFFFFFF},
        {R"({"ptgt3": 1})", &UnitClass::prefFlags, 8},
        {R"({"cat1": 0.4, "cat2": 1.5, "cat15": 1, "cat16": 1})", &UnitClass::catFlags, 0x8004},
    });
    // A gate needs both cat5 and an active range, but cat5 alone already blocks the grid. A module
    // makes the unit offensive only if its name was registered in unit, so "Unknown" doesn't. An
    // empty animation list counts as no animation.
    check<bool>({
        {R"({"footprintW": 2})", &UnitClass::nonUniformFootprint, false},
        {R"({"footprintW": 3, "footprintH": 1})", &UnitClass::nonUniformFootprint, true},
        {R"({"cat5": 1, "visActiveRange": 1})", &UnitClass::isGate, true},
        {R"({"cat5": 1})", &UnitClass::isGate, false},
        {R"({"cat5": 1})", &UnitClass::gridBlockable, true},
        {R"({"staticCollide": true})", &UnitClass::gridBlockable, true},
        {R"({})", &UnitClass::escortOffensive, false},
        {R"({"abilityType": "flare"})", &UnitClass::escortOffensive, false},
        {R"({"abilityType": "shield"})", &UnitClass::escortOffensive, true},
        {R"({"atk_mdl": "Ranged"})", &UnitClass::escortOffensive, true},
        {R"({"atk_mdl": "Unknown"})", &UnitClass::escortOffensive, false},
        {R"({"animChargeAttack": []})", &UnitClass::hasChargeAtkAnim, false},
        {R"({"animChargeAttack": ["a"]})", &UnitClass::hasChargeAtkAnim, true},
    });
}

TEST(UnitClass, TheLastAttackGetsTheSalvo) {
    // Reading stops at the first missing attack, so attack4 is ignored and two attacks remain.
    // Only the last of them is divided by the salvo: 90 / 3 = 30.
    const auto tank = unit(R"({"attack": 90, "attack2": 90, "attack4": 1, "salvo": 3})");
    ASSERT_EQ(tank->attacks.size(), 2u);
    EXPECT_EQ(tank->attacks[0].fpAttack, Fix64(90));
    EXPECT_EQ(tank->attacks[1].fpAttack, Fix64(30));
}

TEST(UnitClass, ChargesByTheFrame) {
    // Charging raises damage from 10 to 10 * 3 = 30 and speed from 2 to 2 * 2 = 4 within one
    // second. The rates are therefore 20 and 2 per second, divided down to a single frame.
    const auto tank = unit(R"({"attack": 10, "spd": 2, "chargeTime": 1, "chargeDmgMult": 3, "chargeSpdMult": 2,
        "atk_mdl": "Ranged", "shield": 1, "shieldChargeBonus": 1})");
    EXPECT_TRUE(tank->canCharge);
    EXPECT_TRUE(tank->hasShieldChargeBonus);
    EXPECT_EQ(tank->maxChargeDmg, Fix64(30));
    EXPECT_EQ(tank->chargeDmgRate, Fix64(20) / BattleTiming::kRFrameTime);
    EXPECT_EQ(tank->chargeSpdRate, Fix64(2) / BattleTiming::kRFrameTime);
    // Half of the largest charge damage: 30 / 2 here, and 10 / 2 for the plain unit below.
    EXPECT_EQ(tank->contChargeDamageThresh, Fix64(15));

    // Without a chargeTime the multiplier has no effect: the largest damage stays at the plain
    // attack, and the rate is zero instead of a division by a missing time.
    const auto plain = unit(R"({"attack": 10, "chargeDmgMult": 3})");
    EXPECT_FALSE(plain->canCharge);
    EXPECT_EQ(plain->maxChargeDmg, Fix64(10));
    EXPECT_EQ(plain->chargeDmgRate, Fix64::Zero);
    EXPECT_EQ(plain->contChargeDamageThresh, Fix64(5));
}

TEST(UnitClass, TurnsItsDeployZone) {
    // Cells 0 and 4 of three columns and two rows: the first one, and the middle of the second row.
    const auto tank = unit(R"({"footprintW": 2, "deployZoneW": 3, "deployZoneH": 2, "deployZone": [17]})");
    // Cells are numbered row by row, so a cell is row * width + column, and 17 has bits 0 and 4
    // set. A quarter turn swaps width and height and moves column c, row r to column height - 1 -
    // r, row c. Cell 4 at (1, 1) goes to (0, 1), which is cell 2 in a zone two wide, and cell 0
    // goes to cell 1. The offsets move with the turned corner.
    const struct {
        std::int32_t w, h, x, z;
        std::vector<std::int32_t> cells;
    } expected[] = {{3, 2, 0, 0, {0, 4}}, {2, 3, 2, 0, {1, 2}}, {3, 2, 3, 2, {1, 5}}, {2, 3, 0, 3, {3, 4}}};
    ASSERT_EQ(tank->deployZones.size(), 4u);
    for (std::size_t i = 0; i < 4; ++i) {
        const UnitDeployZone& zone = tank->deployZones[i];
        EXPECT_EQ(zone.deployZoneW, expected[i].w) << i;
        EXPECT_EQ(zone.deployZoneH, expected[i].h) << i;
        EXPECT_EQ(zone.deployZoneOffX, expected[i].x) << i;
        EXPECT_EQ(zone.deployZoneOffZ, expected[i].z) << i;
        std::vector<std::int32_t> cells;
        // Bits are visited in rising order, so the expected lists must be sorted. Both shapes have
        // 3 * 2 = 6 cells.
        for (std::int32_t bit = 0; bit < 6; ++bit) {
            if (zone.deployZone.getBit(bit)) cells.push_back(bit);
        }
        EXPECT_EQ(cells, expected[i].cells) << i;
    }
    // A zone without a cell mask covers its whole rectangle, checked at the last cell of a turned
    // one. If one of the two sizes is missing there are no zones at all, not even empty ones.
    EXPECT_TRUE(unit(R"({"deployZoneW": 3, "deployZoneH": 2})")->deployZones[1].deployZone.getBit(5)); // all
    EXPECT_THAT(unit(R"({"deployZoneW": 3})")->deployZones, IsEmpty());
}

TEST(UnitClass, SaysWhatItAttacks) {
    // Buildings get an entry of their own only once excl0 has removed the ground entry; the
    // further exclusions of the last row take that entry away too.
    const std::pair<const char*, std::vector<std::string>> cases[] = {
        {R"({})", {"unit_class_ground", "unit_class_air"}},
        {R"({"excl0": 1})", {"unit_class_air", "unit_class_group_building"}},
        {R"({"excl0": 1, "excl2": 1, "excl3": 1, "excl4": 1, "excl5": 1})", {"unit_class_air"}},
    };
    for (const auto& [props, locales] : cases) EXPECT_EQ(unit(props)->getAllowedTargetLocales(), locales) << props;
    // The helper always asks for evolution 2, and a unit that was never parsed still has a
    // printable name.
    EXPECT_EQ(unit("{}")->ToString(), "tank_2");
    EXPECT_EQ(UnitClass().ToString(), "null_0");
}

TEST(UnitClass, ReadsWhatScreensShow) {
    // Absent keys get defaults, which the tank below contrasts with explicit values: its
    // modelScale of 0 must not be mistaken for a missing one.
    const auto plain = unit("{}");
    EXPECT_EQ(plain->critFX->effectName, "crit");
    EXPECT_EQ(plain->modelScale, 1);
    EXPECT_EQ(plain->visAttackFacingSlerpRate, 0.5f);
    EXPECT_FALSE(plain->dbgColor);

    const auto tank = unit(R"({"modelScale": 0, "dbgColor": [0.5], "animIdle": ["a"], "animRun": ["b"],
        "NSanimRun": ["c"], "atkSpd1": 1, "atkSpd2": 2, "atkAnimLoops": 3, "deployStun": 1.5, "cat5": 1})",
                           true);
    EXPECT_EQ(tank->modelScale, 0);
    // Channels missing from the list are filled with 1, so a single number sets just the red one.
    EXPECT_EQ(*tank->dbgColor, ColorRGBA(0.5f, 1, 1, 1));
    // The idle slot has no shieldless animation and falls back to the ordinary set, while running
    // has its own through NSanimRun.
    EXPECT_EQ(tank->animSetsNoShield[0], tank->animSets[0]);
    EXPECT_NE(tank->animSetsNoShield[1], tank->animSets[1]);
    EXPECT_TRUE(tank->alwaysShowHP);
    const auto length = [](const UnitClass& of, UnitClass::Anim anim) {
        return of.animPlayLen[static_cast<std::size_t>(anim)];
    };
    using enum UnitClass::Anim;
    // The first attack lasts atkSpd1 times the loops, 1 * 3. The loops don't stretch the second
    // one, and the third, having no speed, takes the last one given, 2. Spawning lasts as long as
    // deployStun.
    EXPECT_EQ(length(*tank, Attack), 3);
    EXPECT_EQ(length(*tank, Attack2), 2);
    EXPECT_EQ(length(*tank, Attack3), 2);
    EXPECT_EQ(length(*tank, Spawn), 1.5f);

    const auto salvo = unit(R"({"atkSpd1": 1, "salvo": 2, "salvoDelay": 0.5, "atkAnimLoops": 3, "deployStun": 1.5,
        "animSpawnAutoScale": 0, "cat5": 1})");
    // With a salvo the first attack no longer lasts speed times loops, which would be 3. Turning
    // off animSpawnAutoScale clears the spawn length although deployStun is set.
    EXPECT_EQ(length(*salvo, Attack), 1.5f);
    EXPECT_EQ(length(*salvo, Attack2), 1);
    EXPECT_EQ(length(*salvo, Spawn), 0);
    // Same category as the tank above, but the common switch is off, so cat5 alone doesn't keep
    // the health bar visible.
    EXPECT_FALSE(salvo->alwaysShowHP);
}

TEST(UnitClass, RefusesValuesOfTheWrongKind) {
    // Wrong kinds have to throw rather than turn into defaults. The last row has the right kinds
    // but one count for two spawn types, and lists that don't match are refused as well.
    for (const char* props :
         {R"({"name": 5})", R"({"health": "much"})", R"({"tcnt": 4})", R"({"trailEffect": "smoke"})",
          R"({"classifyTypeD": {"a": 5}})", R"({"deployZone": 7})", R"({"spawnType": ["a", "b"], "spawnCnt": [1]})"}) {
        EXPECT_ANY_THROW(unit(props)) << props;
    }
}

TEST(AttackDef, ReadsAreas) {
    AttackDef attack;
    // The suffix "2" picks the keys, so the plain "attack" of 1 is ignored. The 3 divides the
    // damage and the 0.5 is added to the cone's length, 4 + 0.5. The quotient is written as a
    // division because a rounded decimal might not compare equal.
    attack.init("2", *object(R"({"attack": 1, "attack2": 100, "aoeType2": "cone", "aoeLen2": 4, "aoeArc2": 90,
        "effectTracerArr2": ["a", "b", "c", "d", "e", "f"], "effectFire2": "flash", "effectFireBaseSize2": 2,
        "effectOffset2": [1, 0, 0], "knockBackForce2": 5})"),
                3, fix(0.5f));
    EXPECT_EQ(attack.fpAttack, Fix64(100) / Fix64(3));
    EXPECT_EQ(attack.aoeCone->_coneLen, fix(4.5f));
    // An arc of 90 degrees reaches 45 to each side of the z axis, so the cosine and both parts of
    // the edge direction have the size of the root of one half. The tolerance leaves room for
    // fixed-point trigonometry.
    const double edge = std::sqrt(0.5);
    EXPECT_NEAR(double(attack.aoeCone->_coneCosAngle), edge, 0.01);
    EXPECT_NEAR(double(attack.aoeCone->_coneArcSeg1Dir.x), -edge, 0.01);
    EXPECT_NEAR(double(attack.aoeCone->_coneArcSeg1Dir.z), edge, 0.01);
    // Six tracers are given, and no more than four are kept.
    EXPECT_EQ(attack.effectTracerArr.size(), 4u);
    EXPECT_EQ(attack.effectFire->baseSize, Fix64(2));
    EXPECT_EQ(attack.effectFire->lifetime, Fix64::Half);
    // The attack's effectOffset2 doesn't set the effect's own offset, and a knock-back force alone
    // doesn't make a knock-back.
    EXPECT_FALSE(attack.effectFire->hasOffset());
    EXPECT_FALSE(attack.knockBack);

    // With radius 1 and length 3, a capsule reaches 3 + 1 = 4, a line or cone just its length and
    // a plain area its radius. An unknown type has no area and reaches 0.
    const std::pair<const char*, std::int32_t> ranges[] = {
        {"aoe", 1}, {"capsule", 4}, {"line", 3}, {"cone", 3}, {"x", 0}};
    for (const auto& [type, range] : ranges) {
        const ObjectRef props = object(R"({"aoeRadius": 1, "aoeLen": 3})");
        props->put("aoeType", type);
        // The same attack is read again for each type, so init has to clear the shape of the round
        // before; otherwise "x" would still report the cone.
        attack.init("", *props, 0, Fix64::Zero);
        EXPECT_EQ(attack.calcAOERange(), Fix64(range)) << type;
    }
}

TEST(AttackDef, ChainsContextAttacks) {
    // The auto return type makes this a copy, which is needed because the unit is gone when the
    // lambda returns.
    const auto chain = [](const char* props) { return unit(props)->contextAtkDefs; };
    // A link needs a radius as well as targets. Links are also read without gaps: below, the third
    // one is ignored because there is no second.
    EXPECT_THAT(chain(R"({"contextTargets": 3})"), IsEmpty());
    const auto links = chain(R"({"attack": 7, "contextTargets": 3, "contextRadius": 2, "contextSort": "distfar",
        "contextTargets3": 3, "contextRadius3": 2})");
    ASSERT_EQ(links.size(), 1u);
    // The link has no damage of its own and takes that of the unit's attack.
    EXPECT_EQ(links[0].damage, Fix64(7));
    EXPECT_EQ(links[0].sortType, UnitClass::kContextSort_DistFar);
    EXPECT_EQ(chain(R"({"contextTargets": 1, "contextRadius": 2, "contextTargets2": 1, "contextRadius2": 2})").size(),
              2u);
}

TEST(AttackDef, ReadsDeathAndAttachedAttacks) {
    // No death key at all gives null instead of an empty definition.
    EXPECT_FALSE(DeathActionDef::parseDeathActionDef(*object("{}")));
    const auto death = DeathActionDef::parseDeathActionDef(*object(R"({"deathSpawn": "rat", "deathActDelay": 0.5})"));
    EXPECT_EQ(death->_flags, DeathActionDef::kFlag_TypeSpawn);
    EXPECT_EQ(death->_delayFrames, 29);
    // The key's presence sets the flag, even when its value is null.
    EXPECT_EQ(DeathActionDef::parseDeathActionDef(*object(R"({"deathAOE": null})"))->_flags, 1);

    // A radius alone does nothing, so no definition is made.
    EXPECT_FALSE(AttachAttackDef::createNew(*object(R"({"attachRadius": 1})")));
    const auto attached = AttachAttackDef::createNew(
        *object(R"({"attachRadius": 1, "attachApplySpd": 0.25, "attachDPS": 8, "attachAtkSpdMult": 0.5})"));
    // Damage per second is turned into damage per application: 8 * 0.25 = 2. The stat change
    // outlasts the 0.25 between two applications, so it doesn't lapse while the target stays in
    // range.
    EXPECT_EQ(attached->damage, Fix64(2));
    EXPECT_EQ(attached->statBuf.statModTime, Fix64::Half + Fix64(2) * kFrame);
    EXPECT_TRUE(attached->statBuf.hasAttackEffects);
    EXPECT_FALSE(attached->statBuf.hasMoveSpdStatMult);
}

TEST(AttackDef, KeepsOnlyMultipliersThatMatter) {
    // A multiplier of 1 changes nothing and category 16 is beyond those read, so nothing is left
    // and the result is null.
    EXPECT_FALSE(UnitDamageMod::createFromObjPrefix("dmod", *object(R"({"dmod1": 1, "dmod16": 3})")));
    const auto mods = UnitDamageMod::createFromObjPrefix("dmod", *object(R"({"dmod3": 2, "dmod1": 1.0, "dmod0": 0})"));
    // Categories 0 and 3 give the mask 1 + 8 = 9. The two lists run in parallel, in order of
    // category and not of the keys; a multiplier of 0 matters and is kept.
    EXPECT_EQ(mods->validCatTypeMask, 9u);
    EXPECT_THAT(mods->damageModCatTypes, ElementsAre(1u, 8u));
    EXPECT_THAT(mods->fpDamageModMult, ElementsAre(Fix64(0), Fix64(2)));
}

TEST(StatBuf, SwitchesWhatLasts) {
    const Fix64 two = Fix64(2) * kFrame;
    // A modTime of 0 falls back to the standard time, and 0.2 is raised to one half; two frames
    // are added to both. Without any time, multipliers and bonuses are switched off, but a stun
    // still takes hold and marks both speeds as changed. The stunChance key counts even when null,
    // with a chance of 0, while autoAffectAttack needs a value other than 0.
    const struct {
        const char* props;
        Fix64 standard, time, stunChance;
        std::uint32_t flags;
        bool atkSpd, moveSpd, crit, autoAttack;
    } cases[] = {
        {R"({"modTime": 0, "critBonus": 0.1})", Fix64(2), Fix64(2) + two, Fix64(0), 0, false, false, true, false},
        {R"({"modTime": 0.2, "atkSpdMult": 2})", Fix64(2), Fix64::Half + two, Fix64(0), 0, true, false, false, false},
        {R"({"atkSpdMult": 2, "critBonus": 1})", Fix64(0), Fix64(0), Fix64(0), 0, false, false, false, false},
        {R"({"stun": true})", Fix64(0), Fix64(0), Fix64(1), 1, true, true, false, false},
        {R"({"stunChance": 0.5})", Fix64(0), Fix64(0), Fix64::Half, 1, true, true, false, false},
        {R"({"stunChance": null})", Fix64(0), Fix64(0), Fix64(0), 1, true, true, false, false},
        {R"({"autoAffectTime": 2, "autoAffectAttack": 0})", Fix64(0), Fix64(0), Fix64(0), 0, false, false, false,
         false},
        {R"({"autoAffectTime": 2, "autoAffectAttack": 1})", Fix64(0), Fix64(0), Fix64(0), 0, false, false, false, true},
    };
    for (const auto& expected : cases) {
        StatBuf buf;
        buf.parseObj("", *object(expected.props), expected.standard);
        EXPECT_EQ(buf.statModTime, expected.time) << expected.props;
        EXPECT_EQ(buf.stunChance, expected.stunChance) << expected.props;
        EXPECT_EQ(buf.statMultFlags, expected.flags) << expected.props;
        EXPECT_EQ(buf.hasAtkSpdStatMult, expected.atkSpd) << expected.props;
        EXPECT_EQ(buf.hasMoveSpdStatMult, expected.moveSpd) << expected.props;
        EXPECT_EQ(buf.hasCritChanceBonus, expected.crit) << expected.props;
        EXPECT_EQ(buf.hasAutoAffectAttack, expected.autoAttack) << expected.props;
        // The summary flag has to be true exactly when one of the four others is.
        EXPECT_EQ(buf.hasAttackEffects, expected.atkSpd || expected.moveSpd || expected.crit || expected.autoAttack)
            << expected.props;
    }
}

TEST(StatMult, IsWrittenAndCompared) {
    StatMult mult;
    mult.init(7, Fix64(0), Fix64::Half, 600, StatMult::Flag_Stun);
    ByteArray first, second;
    // The same function writes and verifies: with true it appends the object's bytes, with false
    // it reads both arrays and throws where they differ. The two records differ only in the end
    // frame, 600 against 601.
    StatMult::WriteVerifyBytes(first, nullptr, &mult, true);
    EXPECT_EQ(first.Length(), 32);
    mult._endFrame = 601;
    StatMult::WriteVerifyBytes(second, nullptr, &mult, true);
    // Writing leaves the position at the end, so both arrays have to be rewound before they are
    // read.
    first.setPosition(0);
    second.setPosition(0);
    EXPECT_ANY_THROW(StatMult::WriteVerifyBytes(first, &second, nullptr, false));
}

TEST(UnitEffectDef, IsANameOrAnObject) {
    // A bare text is a name and also turns the offset on, while an object has one only if it says
    // so. The printed text is the name, then the sound, then a fixed phrase. Null and unknown
    // entries in flags are skipped without an error.
    const struct {
        const char* json;
        const char* text;
        bool hasOffset;
        std::int32_t lifetime; // in halves
        std::int32_t flags;
    } cases[] = {
        {R"("smoke")", "smoke", true, 1, 1},
        {R"({"name": "smoke"})", "smoke", false, 1, 0},
        {R"({"sound": "boom", "lifetime": 2, "offset": [0, 1, 0]})", "boom", true, 4, 1},
        {R"({"flags": [null, "other", "KILL_TRACER"]})", "unnamed effect", false, 1, 2},
    };
    for (const auto& [json, text, hasOffset, lifetime, flags] : cases) {
        const EffectRef effect = UnitEffectDef::parseObj(value(json));
        ASSERT_TRUE(effect) << json;
        EXPECT_EQ(effect->ToString(), text);
        EXPECT_EQ(effect->hasOffset(), hasOffset) << json;
        EXPECT_EQ(effect->lifetime, Fix64(lifetime) * Fix64::Half) << json;
        EXPECT_EQ(effect->flags, flags) << json;
    }
    // Values that are neither text nor object give null, but an object with a malformed offset
    // throws.
    for (const char* json : {"null", "5", "[\"smoke\"]", "true"}) {
        EXPECT_FALSE(UnitEffectDef::parseObj(value(json))) << json;
    }
    EXPECT_ANY_THROW(UnitEffectDef::parseObj(value(R"({"offset": [1, 2]})")));
}

TEST(ProjectileParams, FlyStraightOrInAnArc) {
    // A negative vertical velocity drops the speed: 12 becomes 0 in the first row. The second row
    // has no such velocity and keeps it.
    const struct {
        const char* props;
        std::int32_t speed, initVelY, flags;
    } cases[] = {
        {R"({"projSpeed": 12, "projInitVelY": -3})", 0, -3, 0},
        {R"({"projSpeed": 12, "projArc": 1, "projCollide": true})", 12, 0, 5},
        {R"({"projInitVelY": 3, "projImpact": 1, "projFireOffset": null})", 0, 3, 10},
    };
    for (const auto& [props, speed, initVelY, flags] : cases) {
        const auto params = ProjectileParams::tryCreateFromObject(*object(props));
        ASSERT_TRUE(params) << props;
        EXPECT_EQ(params->speed, Fix64(speed)) << props;
        EXPECT_EQ(params->initVelY, Fix64(initVelY)) << props;
        EXPECT_EQ(params->flags, flags) << props;
    }
    // With no speed and a downward velocity nothing would fly, so there are no parameters; an
    // upward velocity, as in the last row above, is enough without a speed.
    EXPECT_FALSE(ProjectileParams::tryCreateFromObject(*object(R"({"projSpeed": 0, "projInitVelY": -1})")));
}

TEST(SpawnerParams, HasAQueuePerKind) {
    const auto spawner = unit(R"({"spawnType": ["rat", "dog"], "spawnCnt": [1, 2], "spawnRate": [3],
        "spawnTrigUIOffset": [1, 2, 3]})")
                             ->spawnerParams;
    // The lists are joined by index. A rate missing for the second kind becomes 0, whereas a
    // missing count throws, as seen in the test of wrong kinds.
    ASSERT_EQ(spawner->spawnQueues.size(), 2u);
    EXPECT_EQ(spawner->spawnQueues[0].spd, Fix64(3));
    EXPECT_EQ(spawner->spawnQueues[1].type, "dog");
    EXPECT_EQ(spawner->spawnQueues[1].count, 2);
    EXPECT_EQ(spawner->spawnQueues[1].spd, Fix64(0));
    EXPECT_EQ(spawner->spawnTrigUIOffset.z, Fix64(3));
    // Types without any list of counts make no spawner, and this isn't an error.
    EXPECT_FALSE(unit(R"({"spawnType": ["rat"]})")->spawnerParams);
}
