// One attempt at a shooter mission, from loading to its result. The screen makes it and drives it:
//     auto mission = std::make_shared<ShooterManager>();
//     mission->startTime = ...;
//     mission->loadMission(campaign, trialWeapon, false, false);
//     mission->Update(frameTime);             // once a frame; getLoadState tells how far it is
//     mission->init();                        // once, when getCurState() is Ready
//     mission->destroy();
//
// Targets, the player and the objects of the level belong to it and live as long as it does: everybody refers to them
// by plain pointers. Lists grow while they are walked (an attack spawns others, a barrel adds bullets): take the count
// first, go by index, and keep no reference into a list across a call.
//
// What it does is sorted into files: ShooterFrame (states and steps), ShooterLoading, ShooterLevel (the objects of the
// mission's file), ShooterShots, ShooterHits, ShooterWaves (groups, waves, counts, who is where), ShooterModels,
// ShooterMeters (marked by the view, slowed by attacks), ShooterServer, ShooterPause.
#pragma once

#include "core/Chance.h"
#include "core/FixedVector3.h"
#include "core/FunctionRef.h"
#include "core/Scratch.h"
#include "platform/engine/drawing/Camera.h"
#include "platform/engine/physics/Physics.h"
#include "platform/navigation/NavGraph.h"
#include "shooter/defs/ShooterDefs.h"
#include "shooter/mission/AlertMeters.h"
#include "shooter/mission/MissionObject.h"
#include "shooter/mission/MissionRecorder.h"
#include "shooter/mission/ModelPool.h"
#include "shooter/mission/ShootEvent.h"
#include "shooter/mission/ShooterRandom.h"
#include "shooter/mission/TargetCounts.h"
#include "shooter/mission/TimeScales.h"
#include "shooter/mission/Waves.h"

#include <array>
#include <deque>
#include <map>
#include <unordered_map>

namespace navigation {
class NavSystem;
class PointGraph;
class TriangleGraph;
} // namespace navigation

namespace ZOL {

class ArmorData;
class BaseTarget;
class Bullet;
class BulletData;
class BulletTrail;
class Flyer;
class KitpartRenderers;
class MixerEffects;
class ModelsInSight;
class QrvoSimulator;
class Resource;
class RewardSummary;
class SGroup;
class SMeshLink;
class SoundPlaybackNode;
class SPath;
class SPathNode;
class SProp;
class SSpawnArea;
class STrigger;
class SWaypoint;
class ShooterModel;
class ShooterObjective;
class ShooterPlayer;
class Target;
class VoxelGraph;
class WeaponData;
class WeaponEquip;
class WinCamera;
struct BulletHitData;

enum class WaypointType : std::int32_t { Escape, FlightEscape, AttackPoint, PathTag, Count };

// Whom a target prefers to attack.
enum class TargetingCategory : std::int32_t { Default, PrioritisePlayer, ExclPlayer, PrioritiseFriendly };
const QuenCore::EnumTable& enumOf(TargetingCategory);

namespace ShooterConditions {
enum class ConditionReason : std::int32_t;
}

// Whose collider it is. By the colliders' numbers, as their addresses are used again.
template<class T>
class ColliderMap {
public:
    void put(const engine::Collider& collider, T& owner) { owners_[collider.number()] = &owner; }
    void remove(const engine::Collider* collider) {
        if (collider) owners_.erase(collider->number());
    }
    void clear() { owners_.clear(); }
    T* operator[](const engine::Collider* collider) const {
        const auto found = collider ? owners_.find(collider->number()) : owners_.end();
        return found == owners_.end() ? nullptr : found->second;
    }

private:
    std::unordered_map<std::uint32_t, T*> owners_;
};

// The server's answer to the mission's end.
struct ShootResult {
    std::shared_ptr<RewardSummary> rewardSummary; // null: no reward
};

class ShooterManager : public std::enable_shared_from_this<ShooterManager>, public TimeScales, public MissionRecorder {
public:
    static constexpr int kNeutralLayer = 10, kPlayerLayer = 11, kEnemyLayer = 12, kDynamicLayer = 20,
                         kViewModelLayer = 21, kBulletLayer = 22, kAreaLayer = 23, kMultiLayer = 24, kIgnoreLayer = 25;
    // What rays leave out: those that look for targets whose colliders must be brought up to date, and those that hit.
    static constexpr std::uint32_t kRefreshExcludes = 1u << kBulletLayer | 1u << kIgnoreLayer;
    static constexpr std::uint32_t kShotExcludes = 1u << kAreaLayer | 1u << kIgnoreLayer;
    static constexpr const char *kExplosiveDamageType = "explosive", *kMusicIdle = "kMUSHIdle",
                                *kMusicAlert = "kMUSHEngaged";

    enum class State : std::int32_t {
        None,    // nothing loaded, or it failed
        Loading, // a stage in each frame
        Ready,   // waits for init
        LeadIn,  // the camera travels to the player
        Active,
        Paused,
        FinishingWin,
        FinishingWinBulletCam, // the camera flies with the last bullet
        FinishingLose,
        FinishedBlocked, // waits for the server
        Finished,
        Count,
    };

    using WeaponRef = std::shared_ptr<WeaponData>;
    using ArmorRef = std::shared_ptr<ArmorData>;
    using CampaignRef = std::shared_ptr<const ShooterCampaignDef>;
    using OnTargetCounterF = FunctionRef<void(TargetCounter& counter)>;
    using OnFindClosestWaypointF = FunctionRef<bool(SWaypoint& waypoint)>;
    using ClosestTargetFilter = FunctionRef<bool(BaseTarget& target)>;
    using OnHitTargetColliderF = FunctionRef<void(BaseTarget& target, const ShooterColliderDef& collider, bool killed)>;

    // Whether a story window stands over the mission.
    inline static Joint<bool()> isStoryShown{"ShooterManager::isStoryShown"};

    // The one under way; expired: none.
    inline static std::weak_ptr<ShooterManager> running;

    ShooterManager();
    ~ShooterManager();
    ShooterManager(const ShooterManager&) = delete;

    const std::shared_ptr<const ShooterDefs> defs = ShooterDefs::instance(); // the same all mission long

    // ---- for the screen (ShooterFrame, ShooterLoading, ShooterPause)
    void loadMission(const CampaignRef& campaignDef, WeaponRef trialWeaponData, bool isDebug, bool useAimBot);
    void Update(SFix originalDt); // real time, once a frame
    void init();
    State getCurState() const { return _curState; }
    struct LoadState {
        float percentage = 0; // a share
        std::string text;
    };
    LoadState getLoadState();
    void pause();
    void pauseWhenReady(); // as soon as it runs
    void resume();
    bool isPaused() const { return _curState == State::Paused; }
    bool isLastBulletFlying() const;
    void Forfiet();
    void destroy(); // everything of it; also done when it is deleted
    // What can't go on: the step under way ends there, the server is told, and the game starts over.
    [[noreturn]] static void fail(const std::string& message);
    // Waits until the end of a hunt that is just over lies with the main thread.
    static void finishPacking();
    bool isMissionWon();
    bool isMissionLost() { return _isMissionLost(); }
    std::int32_t calculateStarRating(bool missionWon);

    // ---- for tutorials
    void enableTargetLogic(bool enabled) { _targetsLogicDisabled = !enabled; }
    void enableTutorialEvents(bool enabled) { _tutorialEvents = enabled; }
    void disableObjectives(bool disabled) { _objectivesDisabled = disabled; }
    void disableGameCamera(bool disabled) { _gameCamFreeze = disabled; }
    void cheatForceFinishWin(); // with the next frame, unless it is over by then

    // ---- who is there (ShooterWaves). In a mission with groups: those of the active ones.
    const std::vector<Target*>& getTargets() const { return _groups.empty() ? targets : _targetsSubset; }
    const std::vector<Target*>& getTargetsFull() const { return targets; }
    const std::vector<STrigger*>& getTriggers() const { return _groups.empty() ? triggers : _triggerSubset; }
    const std::vector<SSpawnArea*>& getSpawners() const { return _groups.empty() ? spawners : _spawnerSubset; }
    const std::vector<SProp*>& getProps() const { return _groups.empty() ? props : _propSubset; }
    const std::vector<SWaypoint*>& getWaypoints(WaypointType type) const {
        return (_groups.empty() ? waypoints : _waypointSubset)[static_cast<std::size_t>(type)];
    }
    // Null when there is none.
    Target* getTargetByDefId(std::string_view defID) const;
    Target* getTargetByID(ShooterID logicID) const;
    Target* getFirstTargetByCategory(std::int32_t catFlags) const;
    Target* getFirstTargetByType(std::string_view type) const;
    SGroup* getGroupByID(ShooterID logicID) const;
    SPath* getPath(ShooterID id) const;
    SPathNode* getPathNode(ShooterID id) const;
    // With any of the categories, into a list of the caller's. The second one adds the player, whatever they are.
    void getTargetsByCategory(std::int32_t orCategories, std::vector<Target*>& found) const;
    void getBaseTargetsByCategory(std::int32_t orCategories, std::vector<BaseTarget*>& found) const;
    void getTargetsByAreaSearch(const engine::Vector3& pos, float radius, std::vector<Target*>& found);
    // The hits of an explosion, before they are applied. They count for the weapon, if there is one.
    void bookBlast(std::vector<TargetHitResult> hits, WeaponEquip* attributeWeapon);
    SWaypoint* findClosestWaypoint(const Target& target, WaypointType type, const std::vector<ShooterID>& validIds = {},
                                   OnFindClosestWaypointF onFilter = {}) const;
    // Whom it should attack; null for nobody.
    BaseTarget* getClosestTarget(const Target& searchingTarget, ClosestTargetFilter filter = {});
    BaseTarget* getClosestTarget(const Target& searchingTarget, TargetingCategory targetingCategory,
                                 ClosestTargetFilter filter);
    BaseTarget* getClosestTarget(const BaseTarget& searchingTarget, const FixedVector3& pos, std::int32_t exclCatFlags,
                                 const std::vector<std::int32_t>& prefPriorities, ClosestTargetFilter filter,
                                 bool exclDisabled, TargetingCategory targetingCategory);

    TargetCounts counts; // how many there are

    // ---- targets come and go
    Target* addTarget(const std::shared_ptr<const TargetDef>& def, const ObjectRef& rules, const FixedVector3& pos,
                      const engine::Vector3& rot, SGroup* parentGroup, ShooterID forcedId);
    Target* addTarget(const ASObject& rules, SGroup* parentGroup);
    void notifyDeath(Target& target, const TargetHitResult& hitResult);
    void notifyEscape(Target& target);
    std::int32_t getMissionDisplayLevel() const { return curMission->displayLevel; }

    // ---- events. Persistent ones are told to those who come later, too.
    void addEvent(ShootEventRef ev, bool persistent = false);
    void addEvent(ShootEventType type, bool persistent = false) {
        addEvent(std::make_shared<ShootEvent>(type), persistent);
    }
    void addMedal(const std::shared_ptr<const KillFeedMedalDef>& medal);

    // ---- waves and groups
    void notifyGroupsChanged() { _needRebuildSubsets = true; }
    const Waves& waves() const { return _waves; }

    AlertMeters alertMeters{*this};
    void setFocusAttack(Target* attacker, BaseTarget* target, const TargetAttackDef& attackDef,
                        CustomTime::Callback onBegin, CustomTime::Callback onComplete);

    // ---- shots (ShooterShots, ShooterHits)
    void Shoot(WeaponEquip& equip, const engine::Ray& originalRay, const engine::Vector3& lookDir, bool isCritical,
               std::int32_t customIndex);
    void ResolveDeferredBullets(); // once all pellets of a shot are out
    Bullet& addBullet(std::shared_ptr<Bullet> newBullet);
    // All that a ray meets, the nearest first. Valid until the next question.
    std::span<const engine::RayHit> getAllHits(const engine::Ray& ray, float distance, std::uint32_t excludeLayers);
    std::span<const engine::RayHit> getAllHits(float distance, std::uint32_t excludeLayers); // in the view's middle
    std::optional<engine::RayHit> getClosestHit() const; // of the last such question
    float getDistanceToClosestHit() const { return distanceToClosestHit; }
    struct WeaponNotification {
        bool isWanted = false;
        std::string title, message;
    };
    const WeaponNotification& getWeaponNotification() const { return _weaponNotification; }

    // ---- models (ShooterModels)
    ModelPool modelPool;
    std::unique_ptr<ModelsInSight> modelsInSight;
    void poolModel(const std::shared_ptr<ShooterModel>& model, Target* target); // or the end of one that serves once
    engine::SceneObject* createDecal(const std::string& resName);

    // ---- sound
    void setAllGroupMixerEffects(bool includeMusic);

    // What the player takes along: the trial weapon, or those he wears for the mission's range.
    static std::vector<WeaponRef> GetEquippedWeaponsForMission(const ShooterCampaignDef& campaignDef,
                                                               const ShooterMissionDef& missionDef,
                                                               const WeaponRef& trialWeaponData, bool isQuickMission,
                                                               bool isDebugMission);

    // Makes an object that lives as long as the mission, and calls its init with the arguments.
    template<class T, class... Arguments>
    T* add(Arguments&&... arguments) {
        const auto object = std::make_shared<T>(*this);
        object->init(std::forward<Arguments>(arguments)...);
        _objects.push_back(object);
        return object.get();
    }

    // ---- the mission
    std::int64_t startTime = 0; // s of the server
    bool isRetry = false, isQuickMission = false, isDebugMission = false, isAimBot = false;
    CampaignRef curCampaign;
    std::shared_ptr<ShooterMissionDef> curMission;
    WeaponRef trialWeaponData;
    ShooterObjective* curObjective = nullptr; // the mission's, or that of the wave that runs
    ShooterRandom random;
    Chance chance;                       // of what the weapon and the ways draw for themselves: spread, kick, corners
    std::shared_ptr<ShootResult> result; // null until the server has answered
    bool missionWon = false, missionLost = false;
    ShooterConditions::ConditionReason lossReason{};

    // ---- who and what is in it
    ShooterPlayer* thisPlayer = nullptr;
    std::vector<ShooterPlayer*> players;
    std::vector<Target*> targets; // in the order in which they came
    template<class T>
    using ByType = std::array<std::vector<T>, static_cast<std::size_t>(WaypointType::Count)>;
    ByType<SWaypoint*> waypoints;
    std::vector<SSpawnArea*> spawners;
    std::vector<STrigger*> triggers;
    std::vector<SProp*> props;
    std::vector<SMeshLink*> links;
    std::vector<SPath*> paths;
    std::vector<Flyer*> flyerAgents;                        // they join and leave by themselves
    std::vector<std::shared_ptr<ShooterModel>> looseModels; // without a target; only moved on
    std::vector<std::shared_ptr<Bullet>> bullets;
    ColliderMap<Target> colliderToTarget;
    ColliderMap<Bullet> colliderToBullet;

    // ---- the ground. All of it may be missing: then nobody finds a way.
    std::unique_ptr<navigation::NavSystem> navSystem;
    navigation::TriangleGraph* recastGraph = nullptr;
    VoxelGraph* voxelGraph = nullptr;                    // the air
    navigation::PointGraph* pointGraph = nullptr;        // of the links
    navigation::NavConstraint exclLinksRecastConstraint; // on the ground, but on no link
    std::unique_ptr<QrvoSimulator> rvoSimulator;
    static constexpr std::uint32_t allLinkActionFlags = 0xFFFFFFC1; // the tags of nodes that belong to no link

    // ---- events
    std::vector<ShootEventRef> notifyPendingEvents; // not yet told
    std::vector<ShootEventRef> persistentEvents;    // for those who come later
    std::vector<ShootEventRef> uiEvents;            // told; the screen takes them out

    // ---- balance
    SFix enemyHealthMult = SFix::One, enemyDamageMult = SFix::One, friendHealthMult = SFix::One;
    SFix enemyHealthMultMultiplier = SFix::One, enemyDamageMultMultiplier = SFix::One,
         friendHealthMultMultiplier = SFix::One;

    // ---- time
    float realTotalTime = 0; // s in play, whatever the speed
    SFix totalTime, lastTime = -SFix::One, endTime;
    SFix deltaTime, weaponDeltaTime, realDeltaTime; // of this frame: the world's, the player's, the real one
    bool pauseWhenActive = false;

    // ---- what is seen
    Target* lookAtTarget = nullptr;          // the first one in the view's middle
    float distanceToClosestHit = 0;          // there; −1: nothing
    engine::Ref<engine::Camera> _viewCamera; // of the weapon in hand
    bool globalRetreatActive = false;
    MixerEffects* mixerEffects = nullptr;
    std::shared_ptr<KitpartRenderers> kitpartRenderers; // for each model that is made here

private:
    friend class WinCamera;

    struct FocusAttack {
        BaseTarget *attacker, *target;
        CustomTimeRef customTimeScale;
    };
    struct DeferredBullet {
        std::shared_ptr<BulletData> bullet;
        WeaponEquip* weapon;
    };
    using HitList = std::vector<BulletHitData>;
    struct Before; // what the engine was set to

    // ShooterFrame
    void _loadUpdate();
    void _activeUpdate(SFix dt);
    void _fixedSteps();
    void _logicStep(SFix dt);
    void _updateLogic(SFix dt);
    void _updateFlyers(SFix dt);
    void _updateTargets(SFix dt);
    void _updateTargetsVis(SFix interpVal);
    void _updateTrails(SFix dt);
    void _latchAlert(SFix dt);
    void _trackTutorial();
    void _notifyEvents();
    void _rebuildSubsets();
    void _switchWaves(SFix dt);
    bool _canSwitchWave();
    bool _isMissionLost();
    void _startLeadIn();
    void _leadInUpdate(SFix dt);
    static void _animateOnly(Target& target, SFix dt);
    void _goActive();
    void _placeGameCamera();
    void _viewDirCheck();
    void _enterWinState();
    void _enterLoseState();
    void _finishingWin();
    void _finishingLose();
    void _placeDeathCamera();
    void finish();

    // ShooterLoading
    void _loadMission(const CampaignRef& campaign, const std::shared_ptr<ShooterMissionDef>& mission,
                      const WeaponRef& trialWeaponDataParam, bool loadNow);
    void _setBalanceMultipliers();
    void _loadLevel();
    void _playRegionAudio();
    void loadGIInfo();
    void _applyLights();
    void _clearGIInfo();
    void _loadNavigation();
    std::optional<Bytes> _loadAssetGraph(const std::string& graphName) const;
    std::optional<Bytes> _loadLocalGraph(const std::string& graphName) const;
    void _loadThisPlayer();
    Target* _createTarget(const ASObject& rules, SGroup* parentGroup);
    Target* _createTarget(const std::shared_ptr<const TargetDef>& targetDef, const ObjectRef& rules,
                          const FixedVector3& pos, const engine::Vector3& rot, SGroup* parentGroup, ShooterID forcedId);

    // ShooterLevel
    void _loadMissionTargets();
    void _beginWaves();

    // ShooterWaves
    SGroup& _getAssignedGroup(const ASObject* def) const;
    void _advanceWave();
    static void _takeAway(const SGroup& group);
    void _activateGroup(SGroup& sgroup);
    void _onTargetAdded(Target& target);
    void changeCounts(const BaseTarget& target, OnTargetCounterF change);

    // ShooterModels
    void forgetColliders(const Target& target);
    void destroyLastDecal();

    // ShooterMeters
    void _updateTagging(SFix dt);
    void _endFocusAttacks(const Target& attacker);

    // ShooterShots
    void _updateBullets(SFix dt);
    bool _updateBullet(Bullet& bullet, SFix dt);
    std::shared_ptr<BulletTrail> _getFreeTrail();
    void _addTrail(const DeferredBullet& bullet, const HitList& hitData);
    void _miniBulletTime();

    // ShooterHits
    void _refreshColliders(const engine::Ray& ray, float distance);
    void _resolveBullet(BulletData& bulletData, float maxDistance, HitList& hitDataList);
    void _resolveBulletRay(BulletData& bulletData, float rayDistance, HitList& hitDataList);
    BulletHitData _resolveTargetHit(BulletData& bulletData, Target& hitTarget, std::size_t firstHitIndex);
    BulletHitData _resolveHitBullet(BulletData& bulletData, Bullet& bullet, std::size_t firstHitIndex);
    void _beginBooking();
    void _applyHitsPending(const HitList& hitDataList, WeaponEquip* attributeWeapon, bool multiResolve);
    void _applyHitResultPending(const TargetHitResult& hitResult, WeaponEquip* attributeWeapon,
                                std::vector<TargetHitResult>& caused);
    void _bookInTurn(std::vector<TargetHitResult> hits, WeaponEquip* attributeWeapon);
    void _applyHits(const BulletData& bulletData, const HitList& hitDataList, OnHitTargetColliderF onHitTargetCollider);
    void _applyHitsInRange(const BulletData& bulletData, const HitList& hitDataList, std::size_t startIndex,
                           std::size_t endIndex, OnHitTargetColliderF onHitTargetCollider);
    void _applyImpact(const BulletData& bulletData, const BulletHitData& hitData);
    std::size_t _getAllSphereCollisionHits(const engine::Vector3& pos, float radius, std::uint32_t includeLayers);
    const ShooterColliderDef* _colliderDefOf(const TargetHitResult& hitResult) const;

    // ShooterServer
    void _startShootServer();
    void _onBeginFinish(bool won);
    void _recordFinalFrame(std::int32_t starRating, bool won);
    void _recordFrame();
    void _sendReplay(const char* command, bool needsAnswer);
    void _onEndSuccess(const Value& res);

    // ShooterPause
    void _refreshGameMusic();
    void _mutePauseSoundGroups(bool muted);
    void stopAudio();

    State _curState = State::None;
    std::int32_t _loadState = 0;
    std::string _lastLoadLocale, _cachedLoadLocale;
    std::unique_ptr<Before> _before;
    bool _destroyed = false;

    std::vector<std::shared_ptr<MissionObject>> _objects; // all that belongs to it
    std::shared_ptr<ShooterObjective> _missionObjective;
    std::uint16_t _curTargetId = 2; // the player has 1

    SGroup* _defaultGroup = nullptr;
    std::vector<SGroup*> _groups;
    Waves _waves;
    bool _needRebuildSubsets = false;
    std::vector<Target*> _targetsSubset;
    std::vector<SSpawnArea*> _spawnerSubset;
    std::vector<STrigger*> _triggerSubset;
    std::vector<SProp*> _propSubset;
    ByType<SWaypoint*> _waypointSubset;

    SFix _tagUpdate;
    std::vector<FocusAttack> _focusAttacks;

    bool _targetsLogicDisabled = false, _tutorialEvents = false, _objectivesDisabled = false, _gameCamFreeze = false;
    bool _isWinForced = false;
    std::string _lastActiveTutorial;
    float _frameTime = 0; // s, real and uncut
    float _resumeTimeScale = 0;
    SFix _endTimer = -SFix::One; // −1: none
    SFix _timeToNextRecord;      // −1: one is due
    bool needRecordFrame = false;

    std::deque<engine::Ref<engine::SceneObject>> decals; // the oldest first

    std::vector<DeferredBullet> _deferredBullets;
    std::vector<HitList> _bulletHitData; // the paths of a shot's pellets
    std::vector<std::shared_ptr<BulletTrail>> _activeTrails, _freeTrails;
    std::vector<BaseTarget*> __baseTargetPool; // whose projected health has begun to fall
    std::vector<engine::RayHit> _hits;
    std::size_t _numHits = 0;
    std::vector<engine::Ref<engine::Collider>> _colHits;
    WeaponNotification _weaponNotification;
    std::unique_ptr<WinCamera> _winCamera;

    std::vector<WeaponRef> _equippedWeaponData;
    std::vector<ArmorRef> _equippedArmorData;

    std::shared_ptr<const ShooterMapDef> _mapDef;
    std::shared_ptr<Resource> _levelResource;
    engine::Ref<engine::SceneObject> _levelRootObject;
    std::unique_ptr<ZOLCore::GIInfo> _giInfo;
    std::vector<std::shared_ptr<Resource>> _lightingResources;
    std::vector<std::shared_ptr<SoundPlaybackNode>> _missionAudio;
};

} // namespace ZOL
