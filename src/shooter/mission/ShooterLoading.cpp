// A mission is loaded in stages, one a frame, so that the screen can show how far it is.
#include "client/FileCache.h"
#include "content/LoadProxy.h"
#include "content/ResourceManager.h"
#include "core/Log.h"
#include "platform/engine/Files.h"
#include "platform/engine/Scene.h"
#include "platform/engine/drawing/Graphics.h"
#include "platform/engine/drawing/Light.h"
#include "platform/engine/drawing/SceneLighting.h"
#include "platform/engine/resources/Template.h"
#include "platform/navigation/NavSystem.h"
#include "player/ShooterUser.h"
#include "player/UserManager.h"
#include "render/GameAudioManager.h"
#include "render/camera/GameCamera.h"
#include "render/scene/LightingUtils.h"
#include "render/sound/SoundSources.h"
#include "shooter/defs/ShooterMissionDefs.h"
#include "shooter/level/LevelData.h"
#include "shooter/level/SGroup.h"
#include "shooter/mission/ShooterManager.h"
#include "shooter/mission/ShooterObjective.h"
#include "shooter/paths/QrvoSimulator.h"
#include "shooter/paths/VoxelGraph.h"
#include "shooter/player/ShooterPlayer.h"
#include "shooter/targets/TargetTypes.h"
#include "tutorials/model/TutorialManager.h"

#include <algorithm>

namespace ZOL {

using engine::Vector3;

void ShooterManager::loadMission(const CampaignRef& campaignDef, WeaponRef trialWeapon, bool isDebug, bool useAimBot) {
    running = weak_from_this();
    isAimBot = useAimBot;
    isQuickMission = false;
    isDebugMission = isDebug;
    ShooterID::Factory::Clear();
    auto mission = ShooterMissionDefs::instance().getMissionDef(campaignDef->missionId.str());
    if (!mission) fail("Mission " + campaignDef->missionId.str() + " doesn't exist");
    _loadMission(campaignDef, mission, trialWeapon, false);
}

void ShooterManager::_loadUpdate() {
    switch (_loadState) {
    case 0:
        _initReplay(UserManager::user->userID(), curCampaign->id);
        _startShootServer();
        _loadMission(curCampaign, curMission, trialWeaponData, true);
        _loadState++;
        break;
    case 1:
        _loadState++;
        loadGIInfo();
        break;
    case 2:
        _loadNavigation();
        _loadState++;
        break;
    case 3:
        if (navSystem->isScanning()) return;
        _loadMissionTargets();
        _loadState++;
        break;
    case 4: _loadThisPlayer(); break;
    case 5:
        _loadState++;
        _activeUpdate(SFix::Zero);
        break;
    case 6:
        if (!defs->skipShaderWarm) engine::Graphics::warmUp();
        _loadState++;
        break;
    case 7:
        ResourceManager::instance()->releaseUnusedAssets();
        _loadState++;
        break;
    case 8:
        _curState = State::Ready;
        _placeGameCamera();
        _refreshGameMusic();
        break;
    }
}

void ShooterManager::_loadMission(const CampaignRef& campaign, const std::shared_ptr<ShooterMissionDef>& mission,
                                  const WeaponRef& trialWeaponDataParam, bool loadNow) {
    _curState = State::Loading;
    curCampaign = campaign;
    curMission = mission;
    trialWeaponData = trialWeaponDataParam;
    if (!loadNow) return;

    _setBalanceMultipliers();
    alertMeters.begin();
    Chance::shared() = chance = Chance(static_cast<std::uint64_t>(random.seed()));
    _missionObjective = std::make_shared<ShooterObjective>(mission->objDef);
    curObjective = _missionObjective.get();
    counts.begin(mission->isWaveMission);
    const Vec3& gravity = mission->gravity ? *mission->gravity : defs->gravity;
    engine::Physics::setGravity({gravity.x, gravity.y, gravity.z});
    _waves.keepsEarlier = mission->objDef->type == static_cast<std::int32_t>(ShooterMissionType::RESERVED3) ||
                          mission->keepPrevWavesActive;
    _loadLevel();
}

void ShooterManager::_setBalanceMultipliers() {
    enemyHealthMult = curMission->enemyHealthMult;
    enemyDamageMult = curMission->enemyDamageMult;
    friendHealthMult = curMission->friendHealthMult > SFix::Zero ? curMission->friendHealthMult : enemyHealthMult;
    enemyHealthMultMultiplier = enemyDamageMultMultiplier = friendHealthMultMultiplier = SFix::One;

    if (curCampaign->rangeType.empty()) return; // outside the campaign nothing asks for power
    const WeaponRef weapon = UserManager::shUser()->getWeaponDataForRange(curCampaign->rangeType, 0);
    const auto& rows = defs->powerScale;
    if (!weapon || !weapon->power() || rows.empty()) return;
    const SFix gate = std::max(SFix(static_cast<float>(curCampaign->powergateSoft)), SFix::One);
    const SFix ratio = SFix(static_cast<float>(weapon->power()->atk)) / gate;
    // The last row is never reached.
    std::size_t row = 0;
    while (row + 2 < rows.size() && ratio < rows[row].powerPercentage) row++;
    enemyHealthMultMultiplier = rows[row].enemyHealthMod;
    enemyDamageMultMultiplier = rows[row].enemyDamageMod;
    friendHealthMultMultiplier = rows[row].friendHealthMod;
    enemyHealthMult *= enemyHealthMultMultiplier;
    enemyDamageMult *= enemyDamageMultMultiplier;
    friendHealthMult *= friendHealthMultMultiplier;
}

void ShooterManager::_loadLevel() {
    _mapDef = defs->mapDefs[curMission->map.view()];
    if (!_mapDef) {
        _curState = State::None;
        fail("No map definition for " + curMission->map.str());
    }
    _levelResource = ResourceManager::instance()->loadResource(_mapDef->asset.str());
    const auto level = _levelResource ? _levelResource->peek<engine::Template>() : nullptr;
    if (!level) {
        _curState = State::None;
        fail("Failed to load map " + curMission->map.str());
    }
    _levelRootObject = ResourceManager::instance()->instantiateGameObject(level->root());
    _playRegionAudio();

    GameAudioManager* const audio = GameAudioManager::instance();
    if (const auto mixer = defs->lpfEnabled ? audio->getOrLoadMixer("SimpleMixer") : nullptr) {
        mixerEffects = audio->getOrCreateEffects(mixer, "LowPass");
        setAllGroupMixerEffects(false);
    }
}

void ShooterManager::_playRegionAudio() {
    const engine::SceneObject* const region = engine::Scene::find("regionAudio");
    if (!region) return;
    for (const AudioSourceDynamic* source : region->getAllBelow<AudioSourceDynamic>()) {
        const std::string& name = source->data.eventName;
        if (auto node = GameAudioManager::instance()->playSoundEvent(name, source->object()))
            _missionAudio.push_back(std::move(node));
        else
            Log::Error("Could not play region sound " + name);
    }
}

void ShooterManager::setAllGroupMixerEffects(bool includeMusic) {
    if (!mixerEffects) return;
    GameAudioManager* const audio = GameAudioManager::instance();
    for (const auto& [name, group] : audio->groups) {
        const bool isClear =
            name == GameAudioManager::kSoundGroup_UI || (name == GameAudioManager::kSoundGroup_Music && !includeMusic);
        audio->setGroupMixer(name, isClear ? nullptr : mixerEffects->group());
    }
}

// ---- light

void ShooterManager::loadGIInfo() {
    if (!_mapDef->giInfo) return Log::Error("Somehow have a null GIInfo");
    _giInfo = std::make_unique<ZOLCore::GIInfo>(*_mapDef->giInfo); // it is written into
    LightingUtils::loadGIInfo(_giInfo.get(), _lightingResources);
    _applyLights();
}

void ShooterManager::_applyLights() {
    using Type = ShooterValues::ShadowType;
    auto shadows = engine::Light::Shadows::None;
    if (defs->shadowType == Type::RealTime) shadows = engine::Light::Shadows::Hard;
    if (defs->shadowType == Type::RealTimeSoft) shadows = engine::Light::Shadows::Soft;
    if (shadows != engine::Light::Shadows::None) engine::sceneLighting().shadowResolution = defs->shadowRes;
    for (engine::Light* light : engine::Light::all()) light->shadows = shadows;
}

void ShooterManager::_clearGIInfo() {
    for (const ResourcePtr& resource : _lightingResources) ResourceManager::instance()->unloadResource(resource);
    _lightingResources.clear();
    LightingUtils::clearGIInfo();
}

// ---- ground

namespace {

// Mission files come from the server: they mustn't lead out of the folder.
bool isPlainName(std::string_view name) {
    return !name.starts_with('/') && name.find("..") == name.npos && name.find_first_of("\\:") == name.npos;
}

} // namespace

void ShooterManager::_loadNavigation() {
    navSystem = std::make_unique<navigation::NavSystem>();
    if (const std::string name = curMission->graph.str(); !name.empty()) {
        std::optional<Bytes> bytes;
        if (isPlainName(name)) bytes = _loadAssetGraph(name);
        if (!bytes && isPlainName(name)) bytes = _loadLocalGraph(name);
        if (!bytes) Log::Error("Graph doesn't exist!");
        if (bytes && navSystem->load(*bytes, {&VoxelGraph::kKind, 1})) {
            recastGraph = navSystem->firstGraph<navigation::TriangleGraph>();
            voxelGraph = navSystem->firstGraph<VoxelGraph>();
        }
    }
    // Without a ground this allows nothing.
    exclLinksRecastConstraint = {.graphMask = recastGraph ? recastGraph->mask() : 0,
                                 .tagMask = allLinkActionFlags & 0xFF'FFFF};
    rvoSimulator = std::make_unique<QrvoSimulator>(*defs, exclLinksRecastConstraint);
}

std::optional<Bytes> ShooterManager::_loadAssetGraph(const std::string& graphName) const {
    const std::string url = LoadProxy::instance()->makeUrl("kUrlCDN", "shooter/nav/" + graphName);
    if (!ClientCore::FileCache::hasCachedFile(url)) return std::nullopt;
    return ClientCore::FileCache::getCachedFile(url);
}

std::optional<Bytes> ShooterManager::_loadLocalGraph(const std::string& graphName) const {
    const std::string path = engine::Files::dataFolder() + "/nav/" + graphName;
    if (!engine::Files::exists(path)) return std::nullopt;
    return engine::Files::read(path);
}

// ---- the player

std::vector<ShooterManager::WeaponRef>
ShooterManager::GetEquippedWeaponsForMission(const ShooterCampaignDef& campaignDef, const ShooterMissionDef& missionDef,
                                             const WeaponRef& trialWeaponData, bool isQuickMission,
                                             bool isDebugMission) {
    if (trialWeaponData) return {trialWeaponData};
    const bool byCampaign = !campaignDef.rangeType.empty() && !isQuickMission && !isDebugMission;
    const Text& range = byCampaign ? campaignDef.rangeType : missionDef.weaponType;
    const auto defs = ShooterDefs::instance();
    const auto* slots = defs->rangeDefinitions.find(range.view());
    if (!slots) fail("Invalid range type (weaponSlot) defined: " + range.str());
    std::vector<WeaponRef> weapons;
    for (std::size_t slot = 0; slot < slots->size(); slot++)
        if (auto weapon = UserManager::shUser()->getWeaponDataForRange(range, slot)) weapons.push_back(weapon);
    return weapons;
}

void ShooterManager::_loadThisPlayer() {
    _equippedWeaponData =
        GetEquippedWeaponsForMission(*curCampaign, *curMission, trialWeaponData, isQuickMission, isDebugMission);
    _equippedArmorData = UserManager::shUser()->getAllEquippedArmor();
    thisPlayer = add<ShooterPlayer>(std::vector{defs->armAsset.str()}, _equippedWeaponData, _equippedArmorData);
    thisPlayer->id = 1;
    players.push_back(thisPlayer);
    const Vec3& feet = curMission->feetPos;
    thisPlayer->curPos = FixedVector3(feet);
    thisPlayer->headPos = Vector3(thisPlayer->curPos) + Vector3::up * curMission->playerHeight;
    thisPlayer->isFirstPerson = true;
    _loadState++;

    thisPlayer->objectiveUpdate(*curObjective);
    const Vec3& look = curObjective->def->lookDir;
    thisPlayer->lookDirection = {look.x, look.y, look.z};
    thisPlayer->update(SFix::Zero);
}

// ---- targets

Target* ShooterManager::_createTarget(const ASObject& rules, SGroup* parentGroup) {
    const std::string kind = rules.get("t").ToString();
    const auto def = defs->targets[kind];
    if (!def) fail("Invalid target def of type " + kind + " in mission");
    return _createTarget(def, ObjectRef(const_cast<ASObject*>(&rules)), FixedVector3(readVector(rules.get("p"))),
                         readVector(rules.get("r")), parentGroup, {});
}

Target* ShooterManager::_createTarget(const std::shared_ptr<const TargetDef>& targetDef, const ObjectRef& rules,
                                      const FixedVector3& pos, const Vector3& rot, SGroup* parentGroup,
                                      ShooterID forcedId) {
    if (!parentGroup) parentGroup = &_getAssignedGroup(rules.get());
    const std::uint16_t id = _curTargetId++;
    const std::shared_ptr<Target> made = makeTarget(*this, targetDef);
    if (!made) return nullptr;
    _objects.push_back(made);
    made->init(id, rules, pos, rot, forcedId);
    Target& target = *made;

    targets.push_back(&target);
    parentGroup->targets.push_back(&target);
    if (_curState == State::Active && !_groups.empty() && parentGroup->isActive) _targetsSubset.push_back(&target);

    changeCounts(target, [&](TargetCounter& counter) {
        if (target.escaped) {
            counter.numEscaped++;
            if (target.retreatEscaped) counter.numRetreated++;
        } else if (target.IsDead()) {
            counter.numDead++;
        } else if (counter.numPendingAlive > 0) {
            counter.numPendingAlive--; // counted when it was announced
        } else {
            counter.numAlive++;
        }
    });
    for (std::size_t i = 0; i < persistentEvents.size(); i++) {
        const ShootEventRef event = persistentEvents[i];
        target.onShootEvent(*event);
    }
    recordCreation(targetDef->id.str());
    return &target;
}

// ---- the start

void ShooterManager::init() {
    if (_curState != State::Ready) {
        Log::Error("Shooter not ready to start!");
        return;
    }
    constexpr std::string_view kWithoutTutorials[] = {ShooterCampaignDef::kDebugID, "quickLaunch", "quickMission"};
    TutorialManager* const tutorials = TutorialManager::instance();
    if (curCampaign && std::ranges::find(kWithoutTutorials, curCampaign->id) == std::end(kWithoutTutorials)) {
        tutorials->destroyActiveTutorial(true);
        for (const std::string& id : curCampaign->startTutorials) tutorials->queueActiveTutorial(id);
    } else if (!curMission->debugTutorialID.empty()) {
        tutorials->startTutorial(curMission->debugTutorialID.str(), true);
    }
    const bool hasFriend = getFirstTargetByCategory(bitOf(TargetCategories::Friendly));
    if (hasFriend && curMission->enableLeadIn)
        _startLeadIn();
    else
        _goActive();
}

} // namespace ZOL
