/*
 * Turns the merged properties of one unit variant into its record and translates the words of the
 * data into numbers. parseDef drives the work: it resolves the modules, runs the parse steps for
 * the combat values, then those for targeting and looks, and ends with classify, which derives
 * flags from what the earlier steps stored. The word tables share one lookup, valueOf, behind both
 * the static getters and classify. Several steps append to lists or add bits to flags, so parseDef
 * must run once, on a fresh object.
 */
#include "defs/UnitClass.h"

#include "core/Errors.h"
#include "defs/RBandDef.h"
#include "defs/Reader.h"
#include "defs/UnitDefs.h"

#include <algorithm>
#include <span>

namespace ZOLCore {

// Several words share one kind: "poison", "rage", "freeze" and the others down to "spawn" are all
// plain spells here. The array size, as in the tables below, must equal the number of entries: a
// surplus slot would hold a null word, which valueOf can't compare.
const std::array<UnitClass::Word, 12> UnitClass::_abilityTypeMap = {{
    {"projectile", kAbilityType_Projectile},
    {"flare", kAbilityType_Flare},
    {"spell", kAbilityType_Spell},
    {"shield", kAbilityType_Shield},
    {"projspell", kAbilityType_ProjSpell},
    {"poison", kAbilityType_Spell},
    {"rage", kAbilityType_Spell},
    {"freeze", kAbilityType_Spell},
    {"stun", kAbilityType_Spell},
    {"burn", kAbilityType_Spell},
    {"area", kAbilityType_Spell},
    {"spawn", kAbilityType_Spell},
}};

const std::array<UnitClass::Word, 5> UnitClass::_aoeTypeMap = {{
    {"none", kAOEType_None},
    {"aoe", kAOEType_AOE},
    {"capsule", kAOEType_Capsule},
    {"line", kAOEType_Line},
    {"cone", kAOEType_Cone},
}};

const std::array<UnitClass::Word, 7> UnitClass::_contextSortTypeMap = {{
    {"none", kContextSort_None},
    {"healthmax", kContextSort_HealthMax},
    {"healthmin", kContextSort_HealthMin},
    {"healthshieldmax", kContextSort_HealthShieldMax},
    {"healthshieldmin", kContextSort_HealthShieldMin},
    {"distnear", kContextSort_DistNear},
    {"distfar", kContextSort_DistFar},
}};

// Each value is a single bit, so results of several lookups can be joined with a bitwise or. The
// bit positions are also the numbers k that parseTargeting reads from keys such as "cat5".
const std::array<UnitClass::Word, 12> UnitClass::categoryFlagMap = {{
    {"ground", kCatFlag_Ground},
    {"air", kCatFlag_Air},
    {"hall", kCatFlag_Hall},
    {"structure", kCatFlag_Structure},
    {"trap", kCatFlag_Trap},
    {"wall", kCatFlag_Wall},
    {"destructible", kCatFlag_Destructible},
    {"strike", kCatFlag_Strike},
    {"ranged", kCatFlag_Ranged},
    {"melee", kCatFlag_Melee},
    {"spell", kCatFlag_Spell},
    {"siege", kCatFlag_Siege},
}};

const std::array<UnitClass::Word, 26> UnitClass::classifyTypeFlagMap = {{
    {"unit", kClassifyFlag_IsUnit},
    {"vantor", kClassifyFlag_IsVantor},
    {"strike", kClassifyFlag_IsStrike},
    {"turret", kClassifyFlag_IsTurret},
    {"ability", kClassifyFlag_IsAbility},
    {"ranged", kClassifyFlag_IsRanged},
    {"melee", kClassifyFlag_IsMelee},
    {"trap", kClassifyFlag_IsTrap},
    {"tank", kClassifyFlag_IsTank},
    {"dps", kClassifyFlag_IsDPS},
    {"support", kClassifyFlag_IsSupport},
    {"siege", kClassifyFlag_IsSiege},
    {"aoe", kClassifyFlag_IsAOE},
    {"charge", kClassifyFlag_IsCharge},
    {"reactivate", kClassifyFlag_IsReactivate},
    {"shield", kClassifyFlag_IsShield},
    {"spawn", kClassifyFlag_IsSpawn},
    {"flying", kClassifyFlag_IsFlying},
    {"jump", kClassifyFlag_IsJump},
    {"climb", kClassifyFlag_IsClim},
    {"debuff", kClassifyFlag_IsDebuff},
    {"buff", kClassifyFlag_IsBuff},
    {"dot", kClassifyFlag_IsDoT},
    {"contextual", kClassifyFlag_IsContextual},
    {"flare", kClassifyFlag_IsFlare},
    {"teleport", kClassifyFlag_IsTeleport},
}};

namespace {

// Searches linearly and compares the text exactly. 0 is also the value of the "none" words, so a
// caller can't tell a misspelt word from "none"; for flags, 0 adds nothing.
std::int32_t valueOf(std::span<const UnitClass::Word> words, std::string_view word) {
    const auto found = std::ranges::find(words, word, &UnitClass::Word::word);
    return found == words.end() ? 0 : found->value;
}

} // namespace

std::int32_t UnitClass::getAOEType(std::string_view aoeStr) { return valueOf(_aoeTypeMap, aoeStr); }
std::int32_t UnitClass::getContextSortType(std::string_view t) { return valueOf(_contextSortTypeMap, t); }
std::int32_t UnitClass::findCatTypeFlag(std::string_view t) { return valueOf(categoryFlagMap, t); }
std::int32_t UnitClass::getClassifyFlag(std::string_view classifyStr) {
    return valueOf(classifyTypeFlagMap, classifyStr);
}

// The order of the calls matters. For example, parseAttacks needs salvo, radius and the ranges,
// parseCharge needs the initial damage and speed from parseAttackTiming, and parseTargeting needs
// visActiveRange from parseDefence.
void UnitClass::parseDef(const UnitDefs& unitDefs, const UnitClassIdentifier& identifier, const ASObject& props) {
    const Reader read(props);
    id = identifier;
    // Comes before the parse steps because parseCharge and classify test whether the unit has an
    // attack module.
    for (std::size_t i = 0; i < moduleTypes.size(); ++i) {
        moduleTypes[i] = unitDefs.getUnitModuleType(read.text(kModulePropNames[i]));
    }
    name = read.text("name");

    parseBody(read);
    parseRanges(read);
    parseAttacks(read);
    parseCrits(read);
    parseDefence(read);
    parseScrap(read);
    parseDeath(read);
    parseBattlefield(read);
    parseDeployAndJump(read);
    parseAttackTiming(read);
    parseCharge(read);
    parseBuffs(read);
    parseDeployZones(read);
    parseSpecials(read);

    parseTargeting(read);
    parseEffects(read, unitDefs);
    parseModels(read);
    parseAnimations(read);
    // Comes after parseTargeting for catFlags, and after parseSpecials because it replaces the dps
    // of projectiles.
    classify(read);
    // Relies on catFlags and isGate from parseTargeting, and on unitCommon being loaded already.
    alwaysShowHP = unitDefs.unitCommon->enableAlwaysShowHP && ((catFlags & kCatFlag_Wall) || isGate);
    hasNeutralUI = read.flag("hasNeutralUI");
}

void UnitClass::parseTargeting(const Reader& read) {
    deploy = read.whole("deploy") != 0;
    battle = read.whole("battle") != 0;
    editPlace = read.whole("editPlace") != 0;
    editPatrol = read.flag("editPatrol");
    // Bit k comes from the keys ending in k: a "cat5" other than 0 sets 1 << 5 = 32, the wall
    // flag. The keys run from 0 to 15, though the named categories end at 11.
    for (std::int32_t k = 0; k < kUnitCategoriesMax; ++k) {
        const std::string number = std::to_string(k);
        if (read.whole("cat" + number) != 0) catFlags |= 1u << k;
        if (read.whole("ptgt" + number) != 0) prefFlags |= 1u << k;
        if (read.whole("excl" + number) != 0) exclFlags |= 1u << k;
    }
    // A unit without preferences prefers everything; left at 0, the mask would match no category.
    if (prefFlags == 0) prefFlags = ~0u;
    friendly = read.flag("friendly");
    // A gate is a wall with a positive visActiveRange.
    isGate = (catFlags & kCatFlag_Wall) && visActiveRange > Fix64::Zero;
}

void UnitClass::classify(const Reader& read) {
    abilityType = valueOf(_abilityTypeMap, read.text("abilityType"));
    classifyType = read.object("classifyTypeD");
    // Structures and walls block the grid even without "staticCollide".
    gridBlockable = read.flag("staticCollide") || (catFlags & kCatFlagMask_GridBlockable);

    if (classifyType) {
        // The keys of the object don't matter, just the words; an unknown word adds no bit.
        for (const auto& [key, word] : *classifyType) classifyFlags |= getClassifyFlag(word.text());
    }
    // The flags below are added to those the data declare and take none away. The module is
    // compared by its written name, so this doesn't depend on the entry in moduleTypes.
    const Text attackModule = read.text(kModulePropNames[kModule_Attack]);
    if (attackModule == "Ranged" || attackModule == "Flamer") classifyFlags |= kClassifyFlag_IsRanged;
    if (mainAttack().aoeRadius > Fix64::Zero) classifyFlags |= kClassifyFlag_IsAOE;
    if (catFlags & kCatFlag_Air) classifyFlags |= kClassifyFlag_IsFlying;
    // A projectile's damage counts as a single strike, not per second. With damage 200 and an
    // attack time of 2, parseSpecials stored 100 and this makes it 200.
    if (isProjectile()) {
        classifyFlags |= kClassifyFlag_IsStrike | kClassifyFlag_IsRanged;
        dps = mainAttack().fpAttack;
    }
    // A flare doesn't count as acting, but a unit with an attack module is offensive whatever its
    // ability.
    const bool acts = abilityType != kAbilityType_None && abilityType != kAbilityType_Flare;
    escortOffensive = acts || moduleTypes[kModule_Attack] != nullptr;
    // The hall bit, 4, is carried over by its number, so renumbering kCatFlag_Hall would change
    // the match flags too.
    rbandBaseMatchFlags = static_cast<std::int32_t>(catFlags & kCatFlag_Hall);
    if (mainStructure) rbandBaseMatchFlags |= RBandDef::kMatchFlags_MainStructure;
}

// Works from the exclusions alone. Buildings are named when ground is excluded and at least one of
// the four building kinds isn't: exclFlags 1 gives air and buildings, while 1 + 4 + 8 + 16 + 32 =
// 61 gives air alone. With air excluded as well, 63, the list is empty.
std::vector<std::string> UnitClass::getAllowedTargetLocales() const {
    constexpr std::uint32_t kBuildings = kCatFlag_Hall | kCatFlag_Structure | kCatFlag_Trap | kCatFlag_Wall;
    std::vector<std::string> locales;
    const bool ground = !(exclFlags & kCatFlag_Ground);
    if (ground) locales.emplace_back("unit_class_ground");
    if (canAttackAir()) locales.emplace_back("unit_class_air");
    if (!ground && (exclFlags & kBuildings) != kBuildings) locales.emplace_back("unit_class_group_building");
    return locales;
}

std::string UnitClass::ToString() const {
    // A null type is written as the word "null"; a type "x" of evolution 2 gives "x_2".
    return (id.baseType.isNull() ? "null" : id.baseType.str()) + "_" + std::to_string(id.evolution);
}

} // namespace ZOLCore
