// What the shooter is tuned by. Metres, seconds and degrees; screens measure drags in inches.
#pragma once

#include "core/ASArray.h"
#include "core/ASMap.h"
#include "core/Vec2.h"
#include "core/Vec3.h"
#include "shooter/defs/KillFeedMedalDef.h"
#include "shooter/defs/SRange.h"
#include "shooter/defs/ShooterMissionType.h"
#include "shooter/defs/UIAssetDef.h"

namespace ZOL {

class ShooterPhysicsDefs {
public:
    float deltaTime = 0, maxDeltaTime = 0, sleepThreshold = 0;
    std::int32_t solverIterationCount = 0, maxRagdolls = 0; // who falls beyond that doesn't become one
    Text ragdollInterpolation;                              // "Interpolate", "Extrapolate"; else none
    float ragdollPositionalForceScale = 0, ragdollRootBodyForceScale = 0;

    REFLECTED(ShooterPhysicsDefs);
};

// What it would cost to feed items to a weapon.
class XPFusionDefs {
public:
    std::int32_t calculateCost(std::int64_t level, std::int64_t count, std::int64_t xp) const; // level from 1

    float gunLevelFactor = 0, nbItemsFactor = 0, xpFactor = 0;
    std::vector<std::string> xpFusionItems; // the first three give a card its sign

    REFLECTED(XPFusionDefs);
};

class ShooterValues {
public:
    enum class ShadowType : std::int32_t {
        None,
        DropShadow,
        DropShadowRaycast,
        DropShadowDecal,
        RealTime,
        RealTimeSoft,
    };
    using Names = std::vector<std::string>;
    using Assets = std::vector<UIAssetDef>;

    void readMore(const ZOLCore::Reader& read);

    // ---- view and touch. Three numbers are the least, the most and the usual.
    mutable float baseFov = 0; // a screen may change it while a mission runs
    float weaponFov = 0, moveFriction = 0;
    float minDragDist = 0, pinchDragBlockDist = 0, pinchDragMult = 0, tapMaxTime = 0;
    std::vector<float> deltaPerInch, accelerationMulti, accelThreshold;
    float zoomDeltaPerInch = 0, zoomCatch = 0, xRestrict = 0, yRestrict = 0;
    bool gestureZoomPinch = false;
    std::int32_t controlDefaultTapToShoot = 0, controlDefaultSliderAlignment = 0, controlDefaultPinchToZoom = 0;
    float cameraPullSpeed = 0; // towards an attacker
    SFix cameraPullMaxTime;
    SRange pullFocusAttackOffset;

    // ---- shots
    bool autoReload = false;
    float maxBulletRay = 0, extraRayDist = 0, bulletStepDist = 0;
    std::int32_t defaultHitArrSize = 0, hitArrGrowth = 0, maxDecals = 0;
    float inaccuracyUnitsPerDegree = 0, hipAccuracyTransitionTime = 0;
    float ejectMulti = 0, ejectMinimum = 0;
    SFix miniBulletScale, miniBulletTime, insightTimeScale; // slow motion
    Text miniBulletSound;
    std::vector<std::string> abilitySFX; // by the ability's number

    // ---- time and physics
    SFix maxDeltaTime, logicDeltaTime, frameInterval;
    SFix timeSwitchSpeed = SFix::One;
    ShooterPhysicsDefs physics;
    Vec3 gravity, bulletGravity;
    float deathMomentumSample = 0;

    // ---- light
    ShadowType shadowType = ShadowType::RealTime;
    std::int32_t shadowRes = 0; // 0 to 3
    bool shadowDistanceDynamic = false;
    float shadowDistanceDynamicBonus = 0;
    bool skipShaderWarm = false;

    // ---- the player
    SFix playerHealth;
    std::int32_t playerNumMoveSlots = 0; // places around him for attackers
    float playerSlotRadius = 0, playerSlotSearchRadius = 0;
    SFix lifeStealBase, lifeStealVitalMult, lifeStealSkillMult; // of a kill
    bool lpfEnabled = false; // muffled when he is hurt: health, and the frequency that goes with it
    Vec2 lpfPlayerHealthRange, lpfPlayerFrequencyRange;
    ASMap<std::string, std::string> playerSfx, playerDeathVFX;
    Names armorSlots;
    ASMap<std::string, std::vector<Names>> rangeDefinitions; // range → slots → types of weapons
    Text armAsset, muzzleLocator, muzzleLight, scopeLocator, attachLocator;

    // ---- targets
    bool cachePaths = false;
    float footSearchDist = 0;
    SFix modelFadeOutTime, slotSanityDist;
    SFix focusAttackWeaponTimeScale, focusAttackTransition;
    float softAvoidDot = 0, softAvoidBias = 0, softAvoidHalfDistMult = 0, obstacleWallDistSqr = 0;
    float funnelSkipSquared = 0;
    std::int32_t funnelCount = 0, funnelOffSearch = 0, funnelMaxUpdates = 0, wallGetInterval = 0;
    float wallGetDist = 0, cornerPushFactor = 0, offNavNudge = 0, meshLinkNudge = 0;
    float pathEndGenDist = 0, pathEndGenDistSqr = 0, pathStopEndGenDist = 0, pathStopEndGenDistSqr = 0;
    float pathEndForceRepathDist = 0, pathEndForceRepathDistSqr = 0, waypointTagSkipDistSqr = 0;
    float APCheckOccupyDist = 0, targetFacingDegrees = 0;
    SFix queryWaitForAttackPoint, queryWaitForTarget, queryWaitForSlots;
    std::int32_t maxEnemyCount = 0;                        // of a horde
    std::vector<ShooterMissionType> exclPlayerCatMissions; // in which nobody looks for the player
    Names feedingProps;

    // ---- tags and health bars
    bool taggingEnabled = false, tagScopeOnly = false;
    SFix tagIncSpeed, tagDecSpeed, tagUpdateTime;
    float tagShowTime = 0, damageShowTime = 0, healthFadeSpeed = 0;

    // ---- the mission's end
    SFix noCamEndTime;
    KillCamParams defaultKillCam;
    ASMap<std::string, KillCamParams> killCamDict;
    Text defaultMissionWinSfx, defaultMissionLostSfx;
    bool allowMissionRetry = false;

    // ---- sounds
    Text sfxHordeActive, sfxGlobalRetreat, sfxDefaultBulletHitEnvironment, hubMusic;
    float hubMusicVolume = 0, defaultMusicVolume = 0, pauseGameMusicVolume = 0, missionAudioFadeoutDuration = 0;

    // ---- on screen
    Names uiScopeComponents;
    ASMap<std::string, Names> uiScopeLookup; // which of them a sight shows
    SFix defaultWaveTimeDelay;
    Text defaultWaveSwitchLocale;
    Names hordeThreatLocales;
    SFix tutorialHordeMeter;
    float multiAlertToastDuration = 0, pregameAlertToastDuration = 0;
    bool hitTextFollowTarget = false;
    std::int32_t kfMaxHitTextsDisplayed = 0, kfHitTextsDecayQueueLen = 0, kfMedalsDecayQueueLen = 0;
    float kfMaxHitTextsDecayMult = 0, kfHitTextsLerpSpeed = 0, kfHitTextsSpawnCooldown = 0, kfMaxMedalsDecayMult = 0,
          kfInitialMedalSpawnDelay = 0;
    SFix killstreakExpireDuration;
    std::int32_t maxKillstreakCount = 0;
    Text ui3dViewScene;
    ObjectRef ui;
    Assets alertIcons, hitTexts, hitIndicators, enemyIndicators, friendlyIndicators, toastDisplays, targetHealthBars,
        fixPropIcons, actionIcons, killFeedAssets, alertSystemDisplays, alertSystemIcons, evoHeal;

    // ---- the campaign
    Names pveMissionTracks;
    ASMap<std::string, Names> mapLandmarks;
    std::string mapVantorHead, mapVantorNameLoc;
    std::int64_t dailyMissionUTCOffsetSeconds = 0;   // when the shooter's day begins
    std::vector<std::int64_t> dailyMissionRefreshHC; // the price of each further refresh of a day
    std::vector<std::int32_t> raidPerformCount;
    std::int64_t energyHardBuyAmount = 0, energyPvpHardBuyAmount = 0;
    Names energyItemList;
    XPFusionDefs xpFusion;
    ArrayRef tutorialList, tutorialListResults;
    bool showDebugFilterBtn = false, showUnlockAllBtn = false;

    REFLECTED(ShooterValues);
};
const QuenCore::EnumTable& enumOf(ShooterValues::ShadowType);

} // namespace ZOL
