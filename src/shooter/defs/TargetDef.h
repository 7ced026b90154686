// A kind of thing in the shooter's missions that can be shot or acts on its own. All targets of the kind share it.
// Metres, seconds, degrees.
#pragma once

#include "core/ASArray.h"
#include "core/ASMap.h"
#include "core/Reflected.h"
#include "core/SFix.h"
#include "core/Vec2.h"
#include "core/Vec3.h"
#include "shooter/defs/SRange.h"
#include "shooter/defs/ShooterMissionType.h"
#include "shooter/defs/TargetAttackDef.h"

#include <optional>

namespace ZOL {

// The classes that bring the kinds to life.
enum class TargetClass : std::int32_t {
    Target,
    TargetWalker,
    TargetProp,
    TargetBarrel,
    TargetSurvivor,
    TargetGrunt,
    TargetSniper,
    TargetRiotShield,
    TargetMinigunner,
    TargetBayoneter,
    TargetWorker,
    TargetGasChamber,
};
const QuenCore::EnumTable& enumOf(TargetClass);

enum class TargetFactionType : std::int32_t {
    None,
    Infected,
    Animals,
    Survivor,
    ES_Military,
    ES_Science,
    Scavenger,
    Forties,
    Props,
    Count,
};
const QuenCore::EnumTable& enumOf(TargetFactionType);

enum class TargetAbility : std::int32_t { None, SimplePrepareAttack, GroupSpawn, Buff };
const QuenCore::EnumTable& enumOf(TargetAbility);

class TargetDef {
public:
    void readMore(const ZOLCore::Reader& read);
    // Those that it names, the most urgent first.
    void findAttacks(const ASMap<std::string, std::vector<std::shared_ptr<const TargetAttackDef>>>& attacks);
    bool canLimp() const { return limpSpeed >= SFix::Zero; }

    Text id;
    std::optional<TargetClass> classType; // none: the data name no such class, and all else is empty
    TargetFactionType factionType = TargetFactionType::None;

    // ---- damage that it takes
    SFix defaultDamageMod = SFix::One;
    std::optional<SFix> friendDamageMod;                       // the only one for hits by friends
    ASMap<std::string, SFix> damageTypeMods;                   // "default" serves all others
    ASMap<std::string, ASMap<std::string, SFix>> locModifiers; // damage type → collider → factor
    SFix weakspotResistanceDamageMult = SFix::One;             // of a hit beside the weak spots, while there are any
    bool ricochet = false, ragdoll = false, canLifeSteal = false, canTag = false, doesCountAsEscape = false;
    SFix extraLifeSteal;
    bool isRestrained = false;
    SFix breakRestrainsDuration;

    // ---- categories, as bits of TargetCategories
    std::int32_t categoryFlags = 0;
    std::vector<std::int32_t> categories, idxCategories;                   // the bits one by one, and their places
    std::int32_t exclCatFlags = 0, friendCatFlags = 0, buffCategories = 0; // never aimed at; friends; helped
    std::vector<std::int32_t> prefPriorities;                              // by place; empty: all alike
    std::int32_t prefCatFlags = 0;

    // ---- moving
    SFix walkSpeed, runSpeed, fastRunSpeed;
    float fastRunDistSq = 0;     // so near it runs fast; 0: never
    SFix limpSpeed = -SFix::One; // below 0: it never limps
    SFix patrolFollowingSpeed, strafeSpeed;
    SRange flyingSpeed;
    float ySpeed = 0, rotSpeed = 0, rotAllowance = 0, rotActiveAllowance = 0;
    float radius = 0, softRadius = 0, mass = 1, height = 0;
    float claimDist = 0, waitDist = 0;      // from its place beside the victim, and from its goal without one
    std::int32_t actionFlags = 0;           // bit i: it takes mesh links of action i + 1
    std::int32_t constraintActionFlags = 0; // the tags of ground that it may tread on

    std::int32_t numPinSlots = 0, numMoveSlots = 0; // places around it
    bool enableMoveSlotCollisionTest = false;
    float slotRadius = 0, slotSearchRadius = 0;
    std::int32_t shovePriority = 0;
    SFix shoveDuration;
    bool canShove = false, isShovable = false, canPinDown = false, isPinnable = false;

    // ---- on screen
    std::int32_t displayRank = 0;
    bool noLevelDisplay = false, isHealthBarHidden = false, isLowTarget = false;
    std::int32_t healthBarGraphic = 0;
    Vec3 healthBarOffset, alertIconOffset, alertIconBoneOffset, hitTextOffset, hitTextBoneOffset;
    Text alertIconAttachBone, hitTextAttachBone;

    // ---- models. One is drawn from each list; the first is the body. Names of what isn't defined leave it when drawn.
    mutable std::vector<std::vector<std::string>> modelPool;
    Text primaryAnimOverride;
    bool mergeSubModelColliders = false, disableSubModelColliders = false;
    ASMap<std::string, std::vector<std::string>> animKeys;
    ArrayRef impactEffects, bigImpactEffects, killCams;
    bool disableInternals = false, isFeeding = false;

    // ---- attacks
    std::vector<std::string> attackIDs;
    std::vector<std::shared_ptr<const TargetAttackDef>> attackDefs;
    TargetAbility ability = TargetAbility::None;
    Vec2 fireOffsetX, fireOffsetY;
    float missedFireOffsetX = 0;
    bool canFireRanged = false;
    SFix idleFireCrouchChance;
    struct Scrapper {
        SFix queryAttackPointDelay;

        REFLECTED(Scrapper);
    } scrapper;
    SRange maxAPTime, retreatMaxAPTime; // at one attack point
    std::int32_t maxAPVisits = 0, escapeAfterNumPoints = 0;
    SRange crouchWaitTime;
    float minNextAPDist = 0, minCloserAPDist = 0;
    bool enabledAPCrouching = false;
    SFix strafeDistance, strafeDuration;
    float strafeMinDistance = 0, pullFovOffset = 0;
    SRange pullDirOffset;

    // ---- what it does when
    SRange alertDuration, alertAnimStartTime, retreatAlertDelay;
    SFix alertEarlyHitReactDuration;
    bool allowPatrolFollowing = false;
    SRange patrolFollowingIdleTime, patrolFollowingDistance;
    SRange cowerGetUpTime, pinnedGetUpTime;
    SFix minCowerTime;
    std::vector<ShooterMissionType> neverRunAwayMissions;

    // ---- flying
    std::optional<SRange> flyingTime, glidingTime;
    Vec3 liftOffLow, liftOffHigh;
    float liftOffLowRadius = 0, liftOffHighRadius = 0;
    bool enableHighLiftOff = false;

    // ---- what it gives to those that it helps
    SFix buffMoveSpeedMultiplier, buffRotaSpeedMultiplier, buffAttackMultiplier, buffArmourMultiplier;

    ObjectRef param; // inputs of every such target, all numbers as floats; missions may say otherwise
    ObjectRef defaultRules;

    REFLECTED(TargetDef);
};

} // namespace ZOL
