#include "shooter/defs/ShooterValues.h"

#include "core/EnumTable.h"
#include "core/Errors.h"
#include "core/Log.h"
#include "core/Reflect.h"
#include "core/Round.h"
#include "defs/Reader.h"

namespace ZOL {

DESCRIBE_ENUM(ShooterValues::ShadowType, NAME(None), NAME(DropShadow), NAME(DropShadowRaycast), NAME(DropShadowDecal),
              NAME(RealTime), NAME(RealTimeSoft));
DESCRIBE(XPFusionDefs, FIELD(gunLevelFactor), FIELD(nbItemsFactor), FIELD(xpFactor), FIELD(xpFusionItems));
DESCRIBE(ShooterPhysicsDefs, FIELD(deltaTime, Key("physicsDeltaTime")), FIELD(maxDeltaTime, Key("maxPhysicsDeltaTime")),
         FIELD(ragdollInterpolation, Key("physicsRagdollInterpolation")),
         FIELD(sleepThreshold, Key("physicsSleepThreshold")), FIELD(solverIterationCount, Key("physicsSolverCount")),
         FIELD(maxRagdolls, Key("physicsMaxRagdolls")),
         FIELD(ragdollPositionalForceScale, Key("physicsRagdollPositionalForceScale")),
         FIELD(ragdollRootBodyForceScale, Key("physicsRagdollRootBodyForceScale")));

namespace {

constexpr const char* kPhysicsKeys =
    "physicsDeltaTime,maxPhysicsDeltaTime,physicsRagdollInterpolation,physicsSleepThreshold,physicsSolverCount,"
    "physicsMaxRagdolls,physicsRagdollPositionalForceScale,physicsRagdollRootBodyForceScale";

} // namespace

DESCRIBE(
    ShooterValues, FIELD(baseFov), FIELD(weaponFov), FIELD(moveFriction), FIELD(minDragDist), FIELD(pinchDragBlockDist),
    FIELD(pinchDragMult), FIELD(tapMaxTime), FIELD(deltaPerInch), FIELD(accelerationMulti), FIELD(accelThreshold),
    FIELD(zoomDeltaPerInch), FIELD(zoomCatch), FIELD(xRestrict), FIELD(yRestrict), FIELD(gestureZoomPinch),
    FIELD(controlDefaultTapToShoot), FIELD(controlDefaultSliderAlignment), FIELD(controlDefaultPinchToZoom),
    FIELD(cameraPullSpeed), FIELD(cameraPullMaxTime), FIELD(pullFocusAttackOffset), FIELD(autoReload),
    FIELD(maxBulletRay), FIELD(extraRayDist), FIELD(bulletStepDist), FIELD(defaultHitArrSize), FIELD(hitArrGrowth),
    FIELD(maxDecals), FIELD(inaccuracyUnitsPerDegree), FIELD(hipAccuracyTransitionTime), FIELD(ejectMulti),
    FIELD(ejectMinimum), FIELD(miniBulletScale), FIELD(miniBulletTime), FIELD(insightTimeScale), FIELD(miniBulletSound),
    FIELD(abilitySFX), FIELD(maxDeltaTime), FIELD(logicDeltaTime), FIELD(frameInterval), FIELD(timeSwitchSpeed),
    FIELD(physics, Keys(kPhysicsKeys)), FIELD(gravity), FIELD(bulletGravity), FIELD(deathMomentumSample),
    FIELD(shadowType), FIELD(shadowRes), FIELD(shadowDistanceDynamic), FIELD(shadowDistanceDynamicBonus),
    FIELD(skipShaderWarm), FIELD(playerHealth), FIELD(playerNumMoveSlots), FIELD(playerSlotRadius),
    FIELD(playerSlotSearchRadius), FIELD(lifeStealBase), FIELD(lifeStealVitalMult), FIELD(lifeStealSkillMult),
    FIELD(lpfEnabled), FIELD(lpfPlayerHealthRange), FIELD(lpfPlayerFrequencyRange), FIELD(playerSfx),
    FIELD(playerDeathVFX), FIELD(armorSlots), FIELD(rangeDefinitions, Key("range")), FIELD(armAsset),
    FIELD(muzzleLocator), FIELD(muzzleLight), FIELD(scopeLocator), FIELD(attachLocator), FIELD(cachePaths),
    FIELD(footSearchDist), FIELD(modelFadeOutTime), FIELD(slotSanityDist), FIELD(focusAttackWeaponTimeScale),
    FIELD(focusAttackTransition), FIELD(softAvoidDot), FIELD(softAvoidBias), FIELD(softAvoidHalfDistMult),
    FIELD(obstacleWallDistSqr, Key("obstacleWallDist")), FIELD(funnelSkipSquared, Key("funnelSkip")),
    FIELD(funnelCount), FIELD(funnelOffSearch), FIELD(funnelMaxUpdates), FIELD(wallGetInterval), FIELD(wallGetDist),
    FIELD(cornerPushFactor), FIELD(offNavNudge), FIELD(meshLinkNudge), FIELD(pathEndGenDist), FIELD(pathStopEndGenDist),
    FIELD(pathEndForceRepathDist), FIELD(waypointTagSkipDistSqr, Key("waypointTagSkipDist")), FIELD(APCheckOccupyDist),
    FIELD(targetFacingDegrees), FIELD(queryWaitForAttackPoint), FIELD(queryWaitForTarget), FIELD(queryWaitForSlots),
    FIELD(maxEnemyCount), FIELD(feedingProps), FIELD(taggingEnabled), FIELD(tagScopeOnly), FIELD(tagIncSpeed),
    FIELD(tagDecSpeed), FIELD(tagUpdateTime), FIELD(tagShowTime), FIELD(damageShowTime), FIELD(healthFadeSpeed),
    FIELD(noCamEndTime), FIELD(defaultKillCam), FIELD(killCamDict), FIELD(defaultMissionWinSfx),
    FIELD(defaultMissionLostSfx), FIELD(allowMissionRetry), FIELD(sfxHordeActive), FIELD(sfxGlobalRetreat),
    FIELD(sfxDefaultBulletHitEnvironment), FIELD(hubMusic), FIELD(hubMusicVolume), FIELD(defaultMusicVolume),
    FIELD(pauseGameMusicVolume), FIELD(missionAudioFadeoutDuration), FIELD(uiScopeComponents), FIELD(uiScopeLookup),
    FIELD(defaultWaveTimeDelay), FIELD(defaultWaveSwitchLocale), FIELD(hordeThreatLocales), FIELD(tutorialHordeMeter),
    FIELD(multiAlertToastDuration), FIELD(pregameAlertToastDuration), FIELD(hitTextFollowTarget),
    FIELD(kfMaxHitTextsDisplayed), FIELD(kfHitTextsDecayQueueLen), FIELD(kfMedalsDecayQueueLen),
    FIELD(kfMaxHitTextsDecayMult), FIELD(kfHitTextsLerpSpeed), FIELD(kfHitTextsSpawnCooldown),
    FIELD(kfMaxMedalsDecayMult), FIELD(kfInitialMedalSpawnDelay), FIELD(killstreakExpireDuration),
    FIELD(maxKillstreakCount), FIELD(ui3dViewScene), FIELD(ui), FIELD(pveMissionTracks), FIELD(mapVantorHead),
    FIELD(mapVantorNameLoc), FIELD(dailyMissionUTCOffsetSeconds), FIELD(dailyMissionRefreshHC), FIELD(raidPerformCount),
    FIELD(energyHardBuyAmount), FIELD(energyPvpHardBuyAmount), FIELD(energyItemList), FIELD(xpFusion),
    FIELD(tutorialList), FIELD(tutorialListResults), FIELD(showDebugFilterBtn), FIELD(showUnlockAllBtn));

void ShooterValues::readMore(const ZOLCore::Reader& read) {
    for (const char* key : {"physicsRagdollInterpolation", "defaultKillCam"})
        if (!read.has(key)) throw KeyNotFoundError("the shooter's values have no " + std::string(key));
    for (float* distance : {&funnelSkipSquared, &obstacleWallDistSqr, &waypointTagSkipDistSqr}) *distance *= *distance;
    pathEndGenDistSqr = pathEndGenDist * pathEndGenDist;
    pathStopEndGenDistSqr = pathStopEndGenDist * pathStopEndGenDist;
    pathEndForceRepathDistSqr = pathEndForceRepathDist * pathEndForceRepathDist;
    exclPlayerCatMissions = missionTypesOf(read.get("exclPlayerCatMissions"));
    if (!lpfEnabled) lpfPlayerHealthRange = lpfPlayerFrequencyRange = {};

    const ObjectRef landmarks = read.object("mapLandmarks");
    if (!landmarks) Log::Error("No map landmarks found!");
    for (const std::string_view track : landmarks ? landmarks->keys() : std::vector<std::string_view>()) {
        const Value& marks = landmarks->get(track);
        if (marks.isArray())
            mapLandmarks.put(std::string(track), marks.array()->toList<std::string>());
        else
            Log::Error("ASArray expected in '" + std::string(track) + "', but got '" + marks.ToString() +
                       "' while parsing map landmarks");
    }

    const Value& pool = read.get("uiPool");
    if (!pool.isObject()) return;
    const ZOLCore::Reader assets(*pool.object());
    const std::pair<const char*, Assets*> lists[] = {{"alertIcons", &alertIcons},
                                                     {"hitTexts", &hitTexts},
                                                     {"hitIndicators", &hitIndicators},
                                                     {"enemyIndicators", &enemyIndicators},
                                                     {"friendlyIndicators", &friendlyIndicators},
                                                     {"toastDisplays", &toastDisplays},
                                                     {"targetHealthBars", &targetHealthBars},
                                                     {"fixPropIcons", &fixPropIcons},
                                                     {"actionIcons", &actionIcons},
                                                     {"killFeed", &killFeedAssets},
                                                     {"alertSystemDisplays", &alertSystemDisplays},
                                                     {"alertSystemIcons", &alertSystemIcons},
                                                     {"evoHeal", &evoHeal}};
    for (const auto& [key, list] : lists) *list = UIAssetDef::Deserialize(assets.get(key));
}

std::int32_t XPFusionDefs::calculateCost(std::int64_t level, std::int64_t count, std::int64_t xp) const {
    const float perItem = static_cast<float>(count) * nbItemsFactor + static_cast<float>(xp) * xpFactor;
    return Round::up<std::int32_t>(static_cast<float>(level) * gunLevelFactor * perItem);
}

} // namespace ZOL
