// The complete stat record of one unit variant, shared read-only by all who use the variant. UnitDefs builds it from
// the variant's merged properties.
#pragma once

#include "core/ColorRGBA.h"
#include "defs/AttackDef.h"
#include "defs/CostSet.h"
#include "defs/ProjectileParams.h"
#include "defs/SpawnerParams.h"
#include "defs/UnitClassIdentifier.h"

#include <array>
#include <optional>
#include <string>
#include <vector>

namespace ZOLCore {

class Reader;
class UnitDefs;
struct TypeHandle;

class UnitClass {
public:
    static constexpr std::int32_t kMaxAttackAnims = 3;
    static constexpr std::int32_t kMaxTracerCount = 4;
    enum : std::int32_t {
        kAbilityType_None,
        kAbilityType_Projectile,
        kAbilityType_Flare,
        kAbilityType_Spell,
        kAbilityType_Shield,
        kAbilityType_ProjSpell,
    };
    enum : std::int32_t { kAOEType_None, kAOEType_AOE, kAOEType_Capsule, kAOEType_Line, kAOEType_Cone };
    enum : std::int32_t {
        kContextSort_None,
        kContextSort_HealthMax,
        kContextSort_HealthMin,
        kContextSort_HealthShieldMax,
        kContextSort_HealthShieldMin,
        kContextSort_DistNear,
        kContextSort_DistFar,
    };
    // What a unit is; also what it prefers and never targets.
    static constexpr std::int32_t kUnitCategoriesMax = 16;
    enum : std::uint32_t {
        kCatFlag_Ground = 1,
        kCatFlag_Air = 2,
        kCatFlag_Hall = 4,
        kCatFlag_Structure = 8,
        kCatFlag_Trap = 16,
        kCatFlag_Wall = 32,
        kCatFlag_Destructible = 64,
        kCatFlag_Strike = 128,
        kCatFlag_Ranged = 256,
        kCatFlag_Melee = 512,
        kCatFlag_Spell = 1024,
        kCatFlag_Siege = 2048,
    };
    static constexpr std::uint32_t kCatFlagMask_GridBlockable = kCatFlag_Structure | kCatFlag_Wall;
    static constexpr std::uint32_t kCatFlagMask_UnitHashable =
        kCatFlag_Ground | kCatFlag_Air | kCatFlag_Trap | kCatFlag_Destructible;
    // What a unit is good for, as the computer players see it.
    enum : std::int32_t {
        kClassifyFlag_IsUnit = 0x1,
        kClassifyFlag_IsVantor = 0x2,
        kClassifyFlag_IsStrike = 0x4,
        kClassifyFlag_IsTurret = 0x8,
        kClassifyFlag_IsAbility = 0x10,
        kClassifyFlag_IsRanged = 0x20,
        kClassifyFlag_IsMelee = 0x40,
        kClassifyFlag_IsTrap = 0x80,
        kClassifyFlag_IsTank = 0x100,
        kClassifyFlag_IsDPS = 0x200,
        kClassifyFlag_IsSupport = 0x400,
        kClassifyFlag_IsSiege = 0x800,
        kClassifyFlag_IsAOE = 0x1000,
        kClassifyFlag_IsCharge = 0x2000,
        kClassifyFlag_IsReactivate = 0x4000,
        kClassifyFlag_IsShield = 0x8000,
        kClassifyFlag_IsSpawn = 0x10000,
        kClassifyFlag_IsFlying = 0x20000,
        kClassifyFlag_IsJump = 0x40000,
        kClassifyFlag_IsClim = 0x80000,
        kClassifyFlag_IsDebuff = 0x100000,
        kClassifyFlag_IsBuff = 0x200000,
        kClassifyFlag_IsDoT = 0x400000,
        kClassifyFlag_IsContextual = 0x800000,
        kClassifyFlag_IsFlare = 0x1000000,
        kClassifyFlag_IsTeleport = 0x2000000,
    };
    enum : std::int32_t { kModule_AI, kModule_Seek, kModule_Attack, kModuleNumOf };
    static constexpr std::array<const char*, kModuleNumOf> kModulePropNames = {"ai_mdl", "seek_mdl", "atk_mdl"};

    enum class Anim : std::int32_t {
        None = -1,
        Idle,
        Run,
        AttackStart,
        Attack,
        Attack2,
        Attack3,
        ReactAttackStart,
        ReactAttack,
        ChargeAttack,
        Die,
        Victory,
        Open,
        Close,
        JumpStart,
        Jump,
        JumpEnd,
        Stun,
        KnockBack,
        Spawn,
        Reload,
        HubStance,
        HubIntro,
        HubTap,
        NumOf,
    };
    static constexpr std::size_t kAnimCount = static_cast<std::size_t>(Anim::NumOf);
    // By animation: the key of its set, whether it loops, whether its clip starts at a forced time, and whether a
    // clip of the set is picked at random.
    static const std::array<const char*, kAnimCount> kAnimDefNames;
    static const std::array<bool, kAnimCount> kAnimWrapModes, kAnimForceSetTime, kAnimRandMode;

    // A word and the number that the data mean by it.
    struct Word {
        const char* word;
        std::int32_t value;
    };
    static const std::array<Word, 12> _abilityTypeMap;
    static const std::array<Word, 5> _aoeTypeMap;
    static const std::array<Word, 7> _contextSortTypeMap;
    static const std::array<Word, 12> categoryFlagMap;
    static const std::array<Word, 26> classifyTypeFlagMap;

    // 0 for null and unknown words. Letter case counts.
    static std::int32_t getAOEType(std::string_view aoeStr);
    static std::int32_t getContextSortType(std::string_view t);
    static std::int32_t findCatTypeFlag(std::string_view t);
    static std::int32_t getClassifyFlag(std::string_view classifyStr);

    UnitClass() = default;
    UnitClass(const UnitClass&) = delete;
    UnitClass& operator=(const UnitClass&) = delete;
    void parseDef(const UnitDefs& unitDefs, const UnitClassIdentifier& id, const ASObject& props);

    bool canAttackAir() const { return !(exclFlags & kCatFlag_Air); }
    // Locale keys of what the unit may attack.
    std::vector<std::string> getAllowedTargetLocales() const;
    bool isProjectile() const {
        return abilityType == kAbilityType_Projectile || abilityType == kAbilityType_ProjSpell;
    }
    std::string ToString() const; // type_evolution
    const AttackDef& mainAttack() const { return attacks.front(); }

    // ---- identity
    UnitClassIdentifier id;
    Text name;
    std::array<const TypeHandle*, kModuleNumOf> moduleTypes{}; // null: the unit lacks the module
    std::int32_t maxLevel = 0;
    ZOL::CostSet rankUpCost;
    Text allowedTargets;

    // ---- what the simulation computes with; times in seconds, ranges in cells
    Fix64 fpHealth;
    Fix64 hpDecay;    // per frame when above 0
    Fix64 hpLifetime; // shown on the card
    std::int32_t footprintW = 0, footprintH = 0;
    bool nonUniformFootprint = false;
    Fix64 radius;
    std::int32_t salvo = 0; // shots, 0 for no salvo
    Fix64 salvoDelay, reload;
    Fix64 atkRange, exitRange;
    bool stopInExitRange = false;
    Fix64 visRange, switchRange, switchRangeSq;
    Fix64 deadRange;
    bool hasDeadZone = false;
    std::vector<AttackDef> attacks; // the main attack first
    bool hasAOEAttackRange = false;
    Fix64 maxAOERange; // the smallest positive area range of all attacks, within the unit's ranges
    std::vector<ContextAttackDef> contextAtkDefs;
    bool hasContextAttack = false;
    std::optional<AttachAttackDef> attachAttack;
    Fix64 critChance, critMult;
    bool hasBaseCritChance = false;
    Fix64 critAfterSpellRange, critAfterSpellMult;
    bool critAfterSpell = false;
    Fix64 visActiveRange, visActiveRangeSq;
    Fix64 trigRange, trigRangeSq;
    bool dormantHall = false;
    bool mainStructure = false;
    Fix64 armor; // the share of damage that comes through
    bool armorPen = false;
    Fix64 shield;
    bool collectScrap = false;
    Fix64 scrapShieldInc;
    std::int32_t scrapMax = 0;
    Fix64 scrapPickRadius, pickScrapDelay;
    Text scrapDropTypeID;
    std::int32_t deathScrapDrop = 0, shieldScrapDrop = 0, dmgScrapDrop = 0;
    Fix64 dmgScrapDropThresh; // lost health
    bool dmgScrapDropOnce = false;
    FPVec3 targetEffectOffset, targetEffectExt;
    std::int32_t ammoCap = 0;
    Fix64 ammoCharge;
    bool dieOnNoAmmo = false;
    bool deathCountContrib = false;
    Fix64 deathHealthBoostMult, deathDmgBoostMult;
    std::int32_t maxDeathCnt = 0;
    Fix64 deathHealthBoostMultMax, deathDmgBoostMultMax;
    bool hasDeathCountStatMod = false;
    std::optional<DeathActionDef> deathAction;
    bool deathReactCharge = false;
    Fix64 reactivateAttackTime, reactivateInitAttackDelay;
    Fix64 resBonusAtk, resBonusOp, resBonusNeutral;
    bool capResBonusAtk = false, capResBonusOp = false, capResBonusNeutral = false;
    bool LOSignore = false;   // attacks without a line of sight
    std::int32_t LOSlev = 0;  // level of its own sight
    std::int32_t LOSself = 0; // level up to which the cells it stands on block sight
    Fix64 deployRadius;
    bool noDeployZone = false;
    Fix64 deployStun;
    bool deployStunOnInit = false;
    Fix64 deployRandVisJitter;
    std::optional<AttackDef> deployAttack;
    Fix64 moveDelay;
    std::int32_t jumpDist = 0;
    Fix64 jumpSpdScale, jumpHeight, jumpUpSpd, jumpDownSpd;
    bool canJump = false;
    std::optional<AttackDef> jumpLandAOEAttack;
    Fix64 initAttackDelay, initChargeAttackDelay;
    bool hasInitAttackDmg = false;
    Fix64 initAttackDmg, initAttackHealthPercent;
    std::vector<Fix64> attackSpds; // never empty
    Fix64 totalAttackSpd, mainAttackSpd, maxFinishAtkTime;
    Fix64 fpMoveSpeed;
    bool dynamicUnit = false; // it moves
    Fix64 flyHeight;
    bool nocollide = false;
    bool organicPaths = false;
    Fix64 mass;
    bool canCharge = false;
    Fix64 chargeDmgMult;
    bool keepChargeUntilAtk = false, contCharge = false;
    Fix64 maxChargeDmg, maxInitChargeDmg, maxChargeSpd;
    Fix64 chargeDmgRate, chargeInitDmgRate, chargeSpdRate; // per frame
    Fix64 contChargeDamageThresh;
    Fix64 shieldChargeBonusMult;
    bool hasShieldChargeBonus = false;
    bool noKnockBack = false;
    Fix64 knockBackRecover;
    StatBuf statBuf;
    std::optional<StatBuf> deployBuf;
    Fix64 minAtkSpd, minMoveSpd;
    std::vector<UnitDeployZone> deployZones; // four orientations or none
    std::optional<UnitDamageMod> damageMods, resistDmgMods;
    bool isDamageGate = false, dmgGateBlocker = false;
    std::int32_t stateChanges = 0;
    Fix64 stateChangeDmg, stateChangeDmgThresh;
    std::optional<ProjectileParams> projParams;
    std::optional<SpawnerParams> spawnerParams;
    Fix64 debuffMultMod, debuffTimeMod;
    Fix64 deathTime, corpseTime, fadeoutTime;
    Fix64 avgDeployCost; // of one unit of the card's squad
    Fix64 dps;

    // ---- placement and targeting
    bool deploy = false, battle = false, editPlace = false, editPatrol = false;
    std::uint32_t catFlags = 0;  // its own categories
    std::uint32_t prefFlags = 0; // preferred targets
    std::uint32_t exclFlags = 0; // never targeted
    bool friendly = false;
    bool isGate = false;
    bool gridBlockable = false;
    std::int32_t rbandBaseMatchFlags = 0;

    // ---- classification
    std::int32_t abilityType = 0;
    ObjectRef classifyType;
    std::int32_t classifyFlags = 0;
    bool escortOffensive = false;

    // ---- what only pictures and screens read
    float healthBarUIOffset = 0;
    EffectRef critFX, shieldEffect, stunEffect;
    float uiBarModifier = 0;
    bool levelInvisible = false;
    EffectRef reactivateAttackEffect, reactivateProjEffect, effectReactCharge, deployEffect;
    Text speedText;
    EffectRef chargeEffect, chargeEffectStatic, chargeEffectFull;
    Text persistentSound;
    EffectRef effectImpact, effectDeath, victoryEffect;
    std::int32_t dbgShape = 0;
    std::optional<ColorRGBA> dbgColor;
    std::vector<std::string> models;
    float modelScale = 0, dbgModelHeight = 0;
    float visFacingSlerpRate = 0, visAttackFacingSlerpRate = 0;
    bool noShear = false;
    Text shieldMeshNode, shieldBone, turretBone;
    FPVec3 turretRot;
    std::array<ArrayRef, kAnimCount> animSets, animSetsNoShield;
    bool hasChargeAtkAnim = false;
    Text corpseModel;
    std::array<float, kAnimCount> animPlayLen{}; // seconds, 0 for the clip's own
    std::int32_t atkAnimLoops = 0;
    Text faction, roleLocale, roleIcon;
    EffectRef trailEffect, attackImpactEffect, persistFX;
    bool alwaysShowHP = false, hasNeutralUI = false;

private:
    // One per group of properties, in the order in which parseDef calls them: later ones build on earlier ones.
    void parseBody(const Reader& read);
    void parseRanges(const Reader& read);
    void parseAttacks(const Reader& read);
    void parseCrits(const Reader& read);
    void parseDefence(const Reader& read);
    void parseScrap(const Reader& read);
    void parseDeath(const Reader& read);
    void parseBattlefield(const Reader& read);
    void parseDeployAndJump(const Reader& read);
    void parseAttackTiming(const Reader& read);
    void parseCharge(const Reader& read);
    void parseBuffs(const Reader& read);
    void parseDeployZones(const Reader& read);
    void parseSpecials(const Reader& read);
    void parseTargeting(const Reader& read);
    void parseEffects(const Reader& read, const UnitDefs& unitDefs);
    void parseModels(const Reader& read);
    void parseAnimations(const Reader& read);
    void classify(const Reader& read);
};

using UnitClassRef = std::shared_ptr<const UnitClass>;

} // namespace ZOLCore
