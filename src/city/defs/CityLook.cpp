/*
 * Fills the settings for how the city looks and moves from JSON, and answers lookups in them. The
 * descriptions tie members to keys, and setFromJSONObject uses them to read two places of the same
 * data into one CityLook. The getters then read the loaded tables, so they are of use only after
 * that. They differ in how they treat a miss: an unknown animation gives null, while a rarity out
 * of range is moved to the nearest entry.
 */
#include "city/defs/CityLook.h"

#include "core/Json.h"
#include "core/Reflect.h"

#include <algorithm>

namespace ZOL {

// Records with an id of their own read it from "#id". Those without one, such as WorkerViewInfo or
// ScreenEdges, are plain groups of values inside a larger record.
DESCRIBE(PropComponentDef, FIELD(id, Key("#id")), FIELD(meshName), FIELD(boneName), FIELD(offset), FIELD(rotation),
         FIELD(excludedComponents));
DESCRIBE(PoseDef, FIELD(id, Key("#id")), FIELD(animName), FIELD(time));
DESCRIBE(WorkerViewInfo, FIELD(camPos), FIELD(camRot), FIELD(camFOV));
// The camera here is camPosition and camRotation, but camPos and camRot in WorkerViewInfo. The
// members' names serve as keys, so giving both the same spelling would need either a Key or a
// change in the data.
DESCRIBE(NpcDef, FIELD(id, Key("#id")), FIELD(name), FIELD(desc), FIELD(icon), FIELD(age), FIELD(occupation),
         FIELD(buildingType), FIELD(buildingPoint), FIELD(questID), FIELD(camPosition), FIELD(camRotation),
         FIELD(camFOV), FIELD(sequence), FIELD(prop), FIELD(displayAnimation));
// Has no id because its name is the key under which it is filed: getUnitAnimDef finds it by group
// and then by animation. animName is a value of the record and takes no part in that search.
DESCRIBE(CityUnitAnimDef, FIELD(animName), FIELD(animSpeed), FIELD(unitSpeed));
DESCRIBE(CityStaticObject, FIELD(path), FIELD(loadAsync), FIELD(scaleZoomMin), FIELD(scaleZoomMax), FIELD(scaleMin),
         FIELD(scaleMax), FIELD(toggleZoomMin), FIELD(toggleZoomMax), FIELD(alphaMin), FIELD(alphaMax), FIELD(fromPos),
         FIELD(toPos));
DESCRIBE(ScreenEdges, FIELD(left), FIELD(right), FIELD(top), FIELD(bottom));
// A few members differ from their keys and name them with Key: cityIconDefs reads
// "worldSpaceDefs", unitAnimDefs reads "animDefs", villageStaticObjects reads "villageStaticObjs"
// and villagerAssignedColour reads the all-lowercase "villagerassigned". These members can be
// renamed freely as long as the Key stays. For the rest the member's name is the key, so a rename
// here and in the class must go along with one in the data, or the setting is no longer found.
DESCRIBE(CityLook, FIELD(statIconInfo), FIELD(cityIconDefs, Key("worldSpaceDefs")), FIELD(propDefs), FIELD(poseDefs),
         FIELD(workerViewInfo), FIELD(npcDefs), FIELD(npcUnits), FIELD(unitAnimDefs, Key("animDefs")),
         FIELD(villageStaticObjects, Key("villageStaticObjs")), FIELD(combatCityTutorial), FIELD(shooterCityTutorial),
         FIELD(survivorArrivalAlert), FIELD(villagerDeathAlert), FIELD(defendOutcomeBlockmodeStartAlert),
         FIELD(newStoryQuestAlert), FIELD(scavengeCollectReadyAlert), FIELD(healingCompletedAlert),
         FIELD(trainingCompletedAlert), FIELD(researchCompletedAlert), FIELD(tutorials), FIELD(initialFilter),
         FIELD(dismissCookies), FIELD(resEmoji), FIELD(eventEmoji), FIELD(injuredEmoji), FIELD(emojiModifiers),
         FIELD(moraleLowPass), FIELD(moraleLowPassFreq), FIELD(narrativeVolumeRampTime), FIELD(citizenButtonPulseDelay),
         FIELD(workOrderInsufficientRes), FIELD(workOrderSufficientRes), FIELD(scavengeTransitionShift),
         FIELD(scavengeTransitionTime), FIELD(scavengeCollectRotation), FIELD(scavengeCollectNextAnimSpeed),
         FIELD(scavengeCollectNextWalkSpeed), FIELD(scavengeCollectNextCameraSpeed), FIELD(scavengeSuccessIcon),
         FIELD(scavengeFailIcon), FIELD(scavengeCurrencyIcon), FIELD(scavengeHealthIcon), FIELD(scavengeXPIcon),
         FIELD(scavengeMetaIcon), FIELD(scavengingIcon), FIELD(gateIcon), FIELD(scavengeInterstitialSeq),
         FIELD(scavengeEndAliveSeq), FIELD(scavengeEndDeadSeq), FIELD(camDragSmoothEnabled),
         FIELD(camPinchSmoothEnabled), FIELD(camPinchGranular), FIELD(camSinglePinchJump), FIELD(camScaleBounds),
         FIELD(buildingCameraLerp), FIELD(camMoveBuildingPan), FIELD(camMoveVillagerPan), FIELD(camDragSmoothSpeed),
         FIELD(camPinchSmoothSpeed), FIELD(camFieldOfView), FIELD(camNearPlane), FIELD(camFarPlane),
         FIELD(camRotationY), FIELD(camZoomPerInch), FIELD(camDefaultZoomLevel), FIELD(looseBoundsDist),
         FIELD(villageEdgePanSpeed), FIELD(villageEdgeZoomSpeed), FIELD(villageMoveTimerSelected),
         FIELD(villageMoveTimerDeselected), FIELD(villageMoveTapTimeout), FIELD(zoomOutTriggerZoom),
         FIELD(zoomOutTargetZoom), FIELD(camAssignZoom), FIELD(camAssignRotationX), FIELD(camMoveZoom),
         FIELD(camMoveRotationX), FIELD(buildingCamLerpTime), FIELD(buildPanelDragThresh), FIELD(iconScreenTopMargin),
         FIELD(iconScreenBottomMargin), FIELD(iconScreenLeftMargin), FIELD(iconScreenRightMargin),
         FIELD(regionZoomLevel), FIELD(cityZoomLevel), FIELD(buildFreeSpaceCheckRadius), FIELD(doubleTapZoomMS),
         FIELD(camViewportOffset), FIELD(dismissBounds), FIELD(camBackground), FIELD(camStartPosition),
         FIELD(camResMapStartPosition), FIELD(villageEdgePanBorder), FIELD(villageEdgeZoomBorder),
         FIELD(villageTransitionZoomIn), FIELD(villageTransitionZoomOut), FIELD(preloadAsyncAssets),
         FIELD(loadingCloudsModel), FIELD(defaultFootprintResource), FIELD(propMeshPath), FIELD(loadingCloudsFadeTime),
         FIELD(loadingCloudsMoveRate), FIELD(ambientLight), FIELD(workerViewCamLight), FIELD(villagerAmbient),
         FIELD(villagerLight1), FIELD(villagerLight2), FIELD(villagerAssignedColour, Key("villagerassigned")),
         FIELD(buildingLockedColor), FIELD(buildingUnlockedColor), FIELD(rubbleLockedColor), FIELD(rubbleUnlockedColor),
         FIELD(equipStatTint), FIELD(moveBuildingOk), FIELD(moveBuildingBad), FIELD(assignBuildingColor),
         FIELD(debrisBuildingColor), FIELD(buildingAmbient), FIELD(buildingSelect), FIELD(selectedTargetColor),
         FIELD(selectedLineColor), FIELD(villagerLight2Intensity), FIELD(pulseSpeed), FIELD(selectedScale),
         FIELD(villageLight1Rot), FIELD(villageLight2Rot), FIELD(villagerPoses), FIELD(villagerBoneRoots),
         FIELD(villagerComponentNames), FIELD(villagerRarityFrames), FIELD(villagerRarityLocales),
         FIELD(villagerIconOffsets), FIELD(villagerCamDistFull), FIELD(villagerCamDistBust),
         FIELD(villagerAnimationSpeedVariation), FIELD(infectedDeathDuration), FIELD(villagerScale),
         FIELD(villagerColliderMinScale), FIELD(villagerColliderMaxScale), FIELD(villagerAssignScale),
         FIELD(levelUpNotificationDuration), FIELD(villagerTextureSize), FIELD(villagerTextureMapSize),
         FIELD(villagerTextureMapMips), FIELD(villagerTextureMapPacked), FIELD(villagerBaseShader),
         FIELD(villagerSelectedShader), FIELD(villagerPanelShader), FIELD(villagerDragShader),
         FIELD(villagerBaseShaderProps), FIELD(villagerSelectedShaderProps), FIELD(villagerDragShaderProps),
         FIELD(villagerAnimationIdle), FIELD(villagerAnimationCheer), FIELD(villagerAnimationScavengeDefault),
         FIELD(infectedAnimationDeath), FIELD(villagerAnimationPreRankUp), FIELD(villagerAnimationPostRankUp),
         FIELD(villagerDropShadow), FIELD(injuredParticlesKitpart), FIELD(levelUpParticle),
         FIELD(villagerPanelRotation), FIELD(villagerLevelUpNotificationOffset), FIELD(rushAnimSpeed),
         FIELD(rushWalkSpeed), FIELD(villagerDragBaseAnimName), FIELD(villagerDragMoveAnimName),
         FIELD(villagerDragOutlineNormalColor), FIELD(villagerDragOutlineSuccessColor),
         FIELD(villagerDragOutlineFailureColor), FIELD(villagerDragDirColor), FIELD(villagerDragAmbientColor),
         FIELD(villagerDragSmoothedPosRate), FIELD(villagerDragTurnFacingRate), FIELD(villagerDragMinVel),
         FIELD(villagerDragMaxVel), FIELD(villagerDragChangeVelRateUp), FIELD(villagerDragChangeVelRateDown),
         FIELD(villagerDragMoveAnimMinSpeed), FIELD(villagerDragMoveAnimMaxSpeed), FIELD(villagerDragMoveAnimMaxWeight),
         FIELD(collectionEffectMinNum), FIELD(collectionEffectMaxNum), FIELD(collectionEffectScatterTimeFirst),
         FIELD(collectionEffectScatterTimeNext), FIELD(collectionEffectMainTimeFirst),
         FIELD(collectionEffectMainTimeNext), FIELD(collectionEffectScatterDist), FIELD(collectionEffectScatterSpread),
         FIELD(collectionEffectScatterStartRate), FIELD(collectionEffectScatterEndRate),
         FIELD(collectionEffectMainStartRate), FIELD(collectionEffectMainEndRate),
         FIELD(collectionEffectScatterStartScale), FIELD(collectionEffectScatterEndScale),
         FIELD(collectionEffectMainStartScale), FIELD(collectionEffectMainEndScale), FIELD(collectionEffectSwayMinTime),
         FIELD(collectionEffectSwayMaxTime), FIELD(collectionEffectSwayMinDist), FIELD(collectionEffectSwayMaxDist),
         FIELD(powerOnFlashCount), FIELD(powerOnFlashCycleTime), FIELD(powerOnFlashActiveTime),
         FIELD(powerOnFlashRampTime), FIELD(powerOnColor), FIELD(powerOffFlashCount), FIELD(powerOffFlashCycleTime),
         FIELD(powerOffFlashActiveTime), FIELD(powerOffFlashRampTime), FIELD(powerOffColor),
         FIELD(powerOffParticleKitpart), FIELD(floatingBuildingHeight), FIELD(floatingBuildingDropDuration),
         FIELD(demolishBuildingDuration), FIELD(demolishBuildingDrop), FIELD(demolishBuildingShakeRate),
         FIELD(demolishBuildingShakeMin), FIELD(demolishBuildingShakeMax), FIELD(demolishBuildingShakeDir));

void CityLook::setFromJSONObject(const ASObject& data) {
    // The shared values are optional: if there is no object at that place, this step is skipped
    // and the top level alone fills the settings.
    if (const Value values = Json::getSubObject(data, "common/values"); values.isObject())
        Json::reflectJson(*values.object(), *this);
    // Read second on purpose of order: a key that stands both in the shared values and at the top
    // level ends with the top level's value. Swapping the two reads would turn that round.
    Json::reflectJson(data, *this);
    // Makes the background colours opaque whatever alpha the data gives. It has to follow both
    // reads, since either of them may set camBackground and bring another alpha back.
    for (ColorRGBA& colour : camBackground) colour.a = 1;
}

// Looks up in two steps, first the unit group and then the animation within it. The result belongs
// to this CityLook, so callers must neither free it nor keep it beyond a reload.
const CityUnitAnimDef* CityLook::getUnitAnimDef(std::string_view unitGroup, std::string_view anim) const {
    const auto* group = unitAnimDefs.find(unitGroup);
    // An unknown group ends the search here, before its missing table is touched, so callers get
    // the same null for an unknown group as for an unknown animation and needn't tell them apart.
    return group ? group->find(anim) : nullptr;
}

// Returns a reference, so there is no way to report a miss; an index outside the list gets the
// closest end instead. With four entries, -1 gives the first, 2 the third and 9 the last. The list
// needs at least one entry.
static const std::string& nearest(const std::vector<std::string>& list, std::int32_t index) {
    // The size is made signed before clamping so that a negative index compares as below 0.
    // Converted to size_t first, -1 would become a huge number and land on the last entry. After
    // the clamp the index can't be negative, and the cast back loses nothing.
    return list.at(static_cast<std::size_t>(std::clamp(index, 0, static_cast<std::int32_t>(list.size()) - 1)));
}

// A gender isn't clamped as a rarity is, because the neighbouring entry would be the pose of
// another gender rather than a close match. The same goes for the bone root below.
const std::string* CityLook::getVillagerPose(std::int32_t gender) const { return entryAt(villagerPoses, gender); }
const std::string* CityLook::getVillagerBoneRoot(std::int32_t gender) const {
    return entryAt(villagerBoneRoots, gender);
}
// Rarities are ordered, so one above the end of the list can borrow the highest text. The list of
// frames is clamped by its own length, so if the two lists differ in size, a high rarity may stop
// at different steps in each.
const std::string& CityLook::getRarityLocale(std::int32_t rarity) const {
    return nearest(villagerRarityLocales, rarity);
}
const std::string& CityLook::getRarityFrame(std::int32_t rarity) const { return nearest(villagerRarityFrames, rarity); }

} // namespace ZOL
