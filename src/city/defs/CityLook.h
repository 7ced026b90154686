// How the city looks, sounds and feels under the finger: what of city.jsn only the client needs. Plain data, so that
// the data check reads it too; client/Util.h makes the engine's values of it.
#pragma once

#include "city/defs/CityRecords.h"
#include "city/defs/VillagerDef.h"
#include "core/ASArray.h"
#include "core/FPVec3.h"

#include <string>
#include <string_view>
#include <vector>

namespace ZOL {

// Something that a villager holds.
class PropComponentDef {
public:
    // Plain names, so reading this record loads no mesh and touches no skeleton. They have to be
    // resolved before the prop can be drawn.
    std::string id, meshName, boneName;
    Vec3 offset, rotation;                       // degrees
    std::vector<std::string> excludedComponents; // that aren't drawn with it

    // Declares the description that a DESCRIBE in a source file gives field by field, as
    // CityRecords.cpp does for its records. A member added to a class like this one stays unknown
    // to that description until it is listed there too.
    REFLECTED(PropComponentDef);
};

// A still taken from an animation: which animation, and the moment in it at which to hold. Several
// poses can therefore share one animation and differ only in their time.
class PoseDef {
public:
    std::string id, animName;
    float time = 0; // seconds into the animation

    REFLECTED(PoseDef);
};

// From where a portrait is taken.
class WorkerViewInfo {
public:
    Vec3 camPos, camRot;
    // A camera with an opening angle of 0 shows nothing, so the 0 here means "not filled in" and
    // isn't a default to work with.
    float camFOV = 0;

    REFLECTED(WorkerViewInfo);
};

// Somebody with a task for the player.
class NpcDef {
public:
    std::string id, name, desc, icon;
    std::int32_t age = 0;
    std::string occupation, buildingType, buildingPoint, questID;
    // The camera is kept as FPVec3 here but as Vec3 in WorkerViewInfo. Mind the difference before
    // sharing code between the two records.
    FPVec3 camPosition, camRotation;
    float camFOV = 0;
    std::string sequence, prop, displayAnimation;

    REFLECTED(NpcDef);
};

// How a figure moves.
class CityUnitAnimDef {
public:
    std::string animName;
    // Two speeds that are set apart from each other: how fast the animation plays and how fast the
    // figure travels. Change one alone and the steps may no longer fit the ground covered.
    float animSpeed = 0, unitSpeed = 0; // cells a second

    REFLECTED(CityUnitAnimDef);
};

// Scenery. It changes between the two distances of its range.
class CityStaticObject {
public:
    std::string path;
    bool loadAsync = false;
    // Size has its own pair of zoom limits, and so has alpha on the next line. The two ranges
    // needn't coincide, so an object can fade over another stretch of zoom than the one over which
    // it is scaled.
    float scaleZoomMin = 0, scaleZoomMax = 0, scaleMin = 0, scaleMax = 0;
    float toggleZoomMin = 0, toggleZoomMax = 0, alphaMin = 0, alphaMax = 0;
    Vec3 fromPos, toPos;

    REFLECTED(CityStaticObject);
};

// One whole number for each edge of the screen. CityLook uses it both for a viewport offset and
// for bounds, so the type itself doesn't say whether a value is a distance from the edge or a
// position.
class ScreenEdges {
public:
    std::int32_t left = 0, right = 0, top = 0, bottom = 0;

    REFLECTED(ScreenEdges);
};

// One object holds all of these settings as public fields, and screens may read them directly. The
// getters are there for lookups by key or index, where an entry may be missing and the answer to
// that should be the same everywhere.
class CityLook {
public:
    // Has to run before anything is read. Until then the numbers are 0, the flags false and the
    // maps empty, so that a lookup by id finds nothing.
    void setFromJSONObject(const ASObject& data);

    // Null for what isn't there.
    const CityIconDef* getWorldSpaceDef(std::string_view id) const { return cityIconDefs.find(id); }
    // The pointer leads to the entry inside the map and isn't a copy: the caller doesn't own it
    // and must not keep it beyond this object or a change of the map.
    const StatIconInfo* getStatIconInfo(std::string_view key) const { return statIconInfo.find(key); }
    // Both keys have to match, since unitAnimDefs keeps a separate map of animations for each unit
    // group. An animation that only another group has counts as missing.
    const CityUnitAnimDef* getUnitAnimDef(std::string_view unitGroup, std::string_view anim) const;
    // The gender is a position in villagerPoses, not a key, so the order of that list in the data
    // matters. The same holds for villagerBoneRoots and the next getter.
    const std::string* getVillagerPose(std::int32_t gender) const;
    const std::string* getVillagerBoneRoot(std::int32_t gender) const;
    // The nearest one for a rarity that isn't there.
    const std::string& getRarityLocale(std::int32_t rarity) const;
    // A reference, unlike the pointers above: the caller has no null to test for, and can't tell
    // from the result whether the rarity itself was there.
    const std::string& getRarityFrame(std::int32_t rarity) const;

    // ---- records
    ASMap<std::string, StatIconInfo> statIconInfo;
    ASMap<std::string, CityIconDef> cityIconDefs;
    ASMap<std::string, PropComponentDef> propDefs;
    ASMap<std::string, PoseDef> poseDefs;
    // WorkerViewInfo has no id of its own, and neither has StatIconInfo. The map's key alone tells
    // which entry it is, so pass it along where that matters.
    ASMap<std::string, WorkerViewInfo> workerViewInfo;
    ASMap<std::string, NpcDef> npcDefs;
    // A generic array rather than a vector of records: no type here says what its elements hold,
    // so whoever reads them must check their fields. The described people themselves are in
    // npcDefs.
    ArrayRef npcUnits;
    // Two units may use the same animation name with different speeds, because the name is only
    // looked up within its group.
    ASMap<std::string, ASMap<std::string, CityUnitAnimDef>> unitAnimDefs; // by unit group and animation
    // A list and not a map, as CityStaticObject has no id. An entry can be told from the others
    // only by its place or its path.
    std::vector<CityStaticObject> villageStaticObjects;

    // ---- texts, sounds, icons, tutorials
    std::string combatCityTutorial, shooterCityTutorial, survivorArrivalAlert, villagerDeathAlert,
        defendOutcomeBlockmodeStartAlert, newStoryQuestAlert, scavengeCollectReadyAlert, healingCompletedAlert,
        trainingCompletedAlert, researchCompletedAlert;
    ASMap<std::string, std::string> tutorials, initialFilter;
    std::vector<std::string> dismissCookies;
    ASMap<std::string, std::string> resEmoji, eventEmoji;
    std::string injuredEmoji;
    // Reached by two keys, one after the other; the number is found only if the outer entry exists
    // and has the inner one.
    ASMap<std::string, ASMap<std::string, float>> emojiModifiers;
    std::vector<std::int32_t> moraleLowPass;
    std::vector<float> moraleLowPassFreq;
    float narrativeVolumeRampTime = 0, citizenButtonPulseDelay = 0;
    // The fourth component is alpha, so colours start as opaque black. With 0 there, a colour
    // missing from the data would be invisible instead of plainly wrong.
    ColorRGBA workOrderInsufficientRes{0, 0, 0, 1}, workOrderSufficientRes{0, 0, 0, 1};

    // ---- scavenging
    float scavengeTransitionShift = 0, scavengeTransitionTime = 0, scavengeCollectRotation = 0,
          scavengeCollectNextAnimSpeed = 0, scavengeCollectNextWalkSpeed = 0, scavengeCollectNextCameraSpeed = 0;
    std::string scavengeSuccessIcon, scavengeFailIcon, scavengeCurrencyIcon, scavengeHealthIcon, scavengeXPIcon,
        scavengeMetaIcon, scavengingIcon, gateIcon;
    std::string scavengeInterstitialSeq, scavengeEndAliveSeq, scavengeEndDeadSeq;

    // ---- camera and fingers
    bool camDragSmoothEnabled = false, camPinchSmoothEnabled = false, camPinchGranular = false,
         camSinglePinchJump = false, camScaleBounds = false, buildingCameraLerp = false, camMoveBuildingPan = false,
         camMoveVillagerPan = false;
    float camDragSmoothSpeed = 0, camPinchSmoothSpeed = 0, camFieldOfView = 0, camNearPlane = 0, camFarPlane = 0,
          camRotationY = 0, camZoomPerInch = 0, camDefaultZoomLevel = 0;
    float looseBoundsDist = 0, villageEdgePanSpeed = 0, villageEdgeZoomSpeed = 0, villageMoveTimerSelected = 0,
          villageMoveTimerDeselected = 0, villageMoveTapTimeout = 0;
    float zoomOutTriggerZoom = 0, zoomOutTargetZoom = 0, camAssignZoom = 0, camAssignRotationX = 0, camMoveZoom = 0,
          camMoveRotationX = 0, buildingCamLerpTime = 0, buildPanelDragThresh = 0;
    std::int32_t iconScreenTopMargin = 0, iconScreenBottomMargin = 0, iconScreenLeftMargin = 0,
                 iconScreenRightMargin = 0;
    std::int32_t regionZoomLevel = 0, cityZoomLevel = 0, buildFreeSpaceCheckRadius = 0;
    std::int64_t doubleTapZoomMS = 0;
    // Two independent sets of edges of the same type. The icon margins above are four separate
    // fields instead, so a change to ScreenEdges doesn't reach them.
    ScreenEdges camViewportOffset, dismissBounds;
    std::vector<ColorRGBA> camBackground;
    Vec2 camStartPosition, camResMapStartPosition, villageEdgePanBorder, villageEdgeZoomBorder;
    std::vector<float> villageTransitionZoomIn, villageTransitionZoomOut;

    // ---- loading
    std::int32_t preloadAsyncAssets = 0;
    std::string loadingCloudsModel, defaultFootprintResource, propMeshPath;
    float loadingCloudsFadeTime = 0, loadingCloudsMoveRate = 0;

    // ---- light and colours
    ColorRGBA ambientLight{0, 0, 0, 1}, workerViewCamLight{0, 0, 0, 1}, villagerAmbient{0, 0, 0, 1},
        villagerLight1{0, 0, 0, 1}, villagerLight2{0, 0, 0, 1};
    ColorRGBA villagerAssignedColour{0, 0, 0, 1};
    ColorRGBA buildingLockedColor{0, 0, 0, 1}, buildingUnlockedColor{0, 0, 0, 1}, rubbleLockedColor{0, 0, 0, 1},
        rubbleUnlockedColor{0, 0, 0, 1}, equipStatTint{0, 0, 0, 1}, moveBuildingOk{0, 0, 0, 1},
        moveBuildingBad{0, 0, 0, 1}, assignBuildingColor{0, 0, 0, 1}, debrisBuildingColor{0, 0, 0, 1},
        buildingAmbient{0, 0, 0, 1}, buildingSelect{0, 0, 0, 1}, selectedTargetColor{0, 0, 0, 1},
        selectedLineColor{0, 0, 0, 1};
    float villagerLight2Intensity = 0, pulseSpeed = 0, selectedScale = 0;
    Vec3 villageLight1Rot, villageLight2Rot; // degrees

    // ---- villagers' figures
    std::vector<std::string> villagerPoses, villagerBoneRoots; // by gender
    std::vector<std::string> villagerComponentNames, villagerRarityFrames, villagerRarityLocales;
    std::vector<float> villagerIconOffsets;
    float villagerCamDistFull = 0, villagerCamDistBust = 0, villagerAnimationSpeedVariation = 0,
          infectedDeathDuration = 0, villagerScale = 0, villagerColliderMinScale = 0, villagerColliderMaxScale = 0,
          villagerAssignScale = 0, levelUpNotificationDuration = 0;
    std::int32_t villagerTextureSize = 0, villagerTextureMapSize = 0, villagerTextureMapMips = 0,
                 villagerTextureMapPacked = 0;
    std::string villagerBaseShader, villagerSelectedShader, villagerPanelShader, villagerDragShader;
    // Generic property objects for the base, selected and drag shaders. villagerPanelShader has no
    // such object, so code that treats the four shaders alike must allow for that.
    ObjectRef villagerBaseShaderProps, villagerSelectedShaderProps, villagerDragShaderProps;
    std::string villagerAnimationIdle, villagerAnimationCheer, villagerAnimationScavengeDefault, infectedAnimationDeath;
    std::vector<std::string> villagerAnimationPreRankUp, villagerAnimationPostRankUp;
    std::string villagerDropShadow, injuredParticlesKitpart, levelUpParticle;
    Vec3 villagerPanelRotation;
    Vec2 villagerLevelUpNotificationOffset;
    float rushAnimSpeed = 0, rushWalkSpeed = 0;

    // ---- a villager who is dragged
    std::string villagerDragBaseAnimName, villagerDragMoveAnimName;
    ColorRGBA villagerDragOutlineNormalColor{0, 0, 0, 1}, villagerDragOutlineSuccessColor{0, 0, 0, 1},
        villagerDragOutlineFailureColor{0, 0, 0, 1}, villagerDragDirColor{0, 0, 0, 1},
        villagerDragAmbientColor{0, 0, 0, 1};
    // Limits come in pairs, and the change of velocity has one rate for rising and one for
    // falling. Keep each minimum at or below its maximum when changing the data.
    float villagerDragSmoothedPosRate = 0, villagerDragTurnFacingRate = 0, villagerDragMinVel = 0,
          villagerDragMaxVel = 0, villagerDragChangeVelRateUp = 0, villagerDragChangeVelRateDown = 0,
          villagerDragMoveAnimMinSpeed = 0, villagerDragMoveAnimMaxSpeed = 0, villagerDragMoveAnimMaxWeight = 0;

    // ---- what is collected flies to its bar
    std::int32_t collectionEffectMinNum = 0, collectionEffectMaxNum = 0;
    float collectionEffectScatterTimeFirst = 0, collectionEffectScatterTimeNext = 0, collectionEffectMainTimeFirst = 0,
          collectionEffectMainTimeNext = 0, collectionEffectScatterDist = 0, collectionEffectScatterSpread = 0;
    float collectionEffectScatterStartRate = 0, collectionEffectScatterEndRate = 0, collectionEffectMainStartRate = 0,
          collectionEffectMainEndRate = 0;
    float collectionEffectScatterStartScale = 0, collectionEffectScatterEndScale = 0,
          collectionEffectMainStartScale = 0, collectionEffectMainEndScale = 0;
    // Each of the four is a list, while the other collection settings are single numbers. A
    // minimum belongs to the maximum at the same position, so the lists should be of equal length.
    std::vector<float> collectionEffectSwayMinTime, collectionEffectSwayMaxTime, collectionEffectSwayMinDist,
        collectionEffectSwayMaxDist;

    // ---- buildings that lose power, are moved or torn down
    float powerOnFlashCount = 0, powerOnFlashCycleTime = 0, powerOnFlashActiveTime = 0, powerOnFlashRampTime = 0,
          powerOnColor = 0;
    // The same five settings as for power that comes on, so that both can be played by the same
    // code. The colour is a single float in both sets, not a ColorRGBA; only the loss of power
    // also names a particle.
    float powerOffFlashCount = 0, powerOffFlashCycleTime = 0, powerOffFlashActiveTime = 0, powerOffFlashRampTime = 0,
          powerOffColor = 0;
    std::string powerOffParticleKitpart;
    float floatingBuildingHeight = 0, floatingBuildingDropDuration = 0, demolishBuildingDuration = 0,
          demolishBuildingDrop = 0, demolishBuildingShakeRate = 0, demolishBuildingShakeMin = 0,
          demolishBuildingShakeMax = 0;
    Vec3 demolishBuildingShakeDir;

    REFLECTED(CityLook);
};

} // namespace ZOL
