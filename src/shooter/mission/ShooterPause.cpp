// How a mission begins and ends to exist, stands still, and sounds.
#include "content/ResourceManager.h"
#include "core/Log.h"
#include "core/Seeds.h"
#include "net/ServerClock.h"
#include "platform/engine/Clock.h"
#include "platform/engine/Preferences.h"
#include "platform/navigation/NavSystem.h"
#include "render/GameAudioManager.h"
#include "render/camera/GameCamera.h"
#include "render/fx/DecalManager.h"
#include "render/fx/ParticleManager.h"
#include "shooter/level/SMeshLink.h"
#include "shooter/level/SProp.h"
#include "shooter/mission/BulletData.h"
#include "shooter/mission/ModelsInSight.h"
#include "shooter/mission/ShooterManager.h"
#include "shooter/mission/ShooterObjective.h"
#include "shooter/mission/WinCamera.h"
#include "shooter/model/KitpartRenderers.h"
#include "shooter/paths/QrvoSimulator.h"
#include "shooter/player/Bullet.h"
#include "shooter/player/BulletTrail.h"
#include "shooter/player/ShooterPlayer.h"
#include "shooter/targets/Target.h"
#include "tutorials/model/TutorialManager.h"
#include "ui/InputHandler.h"

#include <algorithm>

namespace ZOL {

namespace {

constexpr std::size_t kFirstTrails = 10;
// Before::ignored holds one flag per pair in this order; a pair added here is saved, switched off
// and restored without further changes.
constexpr std::pair<int, int> kWithoutContact[] = {
    {ShooterManager::kBulletLayer, ShooterManager::kAreaLayer},
    {ShooterManager::kMultiLayer, ShooterManager::kAreaLayer},
    {ShooterManager::kIgnoreLayer, ShooterManager::kBulletLayer},
    {ShooterManager::kIgnoreLayer, ShooterManager::kAreaLayer},
    {ShooterManager::kIgnoreLayer, ShooterManager::kMultiLayer},
    {ShooterManager::kIgnoreLayer, ShooterManager::kIgnoreLayer},
};

} // namespace

// The engine's settings, which the city and the battles want back.
struct ShooterManager::Before {
    // These initializers read the engine as it is when the object is made, so it has to exist
    // before the mission changes any setting.
    float fixedStep = engine::Clock::fixedStep(), largestFrameTime = engine::Clock::largestFrameTime();
    float sleepThreshold = engine::Physics::sleepThreshold();
    int solverIterations = engine::Physics::solverIterations();
    engine::Vector3 gravity = engine::Physics::gravity();
    std::array<bool, std::size(kWithoutContact)> ignored;

    Before() {
        for (std::size_t i = 0; i < ignored.size(); i++)
            ignored[i] = engine::Physics::ignoresContacts(kWithoutContact[i].first, kWithoutContact[i].second);
    }
    // Contacts get their old flag back rather than being switched on, because a pair may have been
    // ignored before the mission. Gravity is included although the constructor doesn't touch it.
    void restore() const {
        engine::Clock::setFixedStep(fixedStep);
        engine::Clock::setLargestFrameTime(largestFrameTime);
        engine::Physics::setSleepThreshold(sleepThreshold);
        engine::Physics::setSolverIterations(solverIterations);
        engine::Physics::setGravity(gravity);
        for (std::size_t i = 0; i < ignored.size(); i++)
            engine::Physics::ignoreContacts(kWithoutContact[i].first, kWithoutContact[i].second, ignored[i]);
    }
};

// _before is made in the initializer list, thus ahead of the body, which overwrites the settings
// it saves.
ShooterManager::ShooterManager()
    : TimeScales(ShooterDefs::instance()->timeSwitchSpeed), random(QuenCore::newSeed(ServerClock::getOffsetNowFrame())),
      kitpartRenderers(std::make_shared<KitpartRenderers>()), _before(std::make_unique<Before>()) {
    TargetHitResult::curStaticID = TargetHitResult::kFirstID;
    // At least one slot, even if the defs say 0 or less; a negative number would otherwise become
    // a huge size.
    const auto firstHits = static_cast<std::size_t>(std::max(defs->defaultHitArrSize, 1));
    _hits.resize(firstHits);
    _colHits.resize(firstHits);
    _bulletHitData.emplace_back();

    for (const auto& [layer, other] : kWithoutContact) engine::Physics::ignoreContacts(layer, other);
    engine::Clock::setFixedStep(defs->physics.deltaTime);
    engine::Clock::setLargestFrameTime(defs->physics.maxDeltaTime);
    engine::Physics::setSleepThreshold(defs->physics.sleepThreshold);
    engine::Physics::setSolverIterations(defs->physics.solverIterationCount);

    _viewCamera = engine::SceneObject::create("viewCamera")->add<engine::Camera>();
    // Clearing only the depth keeps the picture of the level and draws the view model over it, so
    // walls close by can't cover the weapon.
    _viewCamera->clear = engine::Camera::Clear::Depth;
    _viewCamera->mask = engine::LayerMask::of(kViewModelLayer);
    _viewCamera->depth = 1;
    _viewCamera->fieldOfView = defs->weaponFov;
    _viewCamera->near = 0.0001f;
    _viewCamera->far = 3;
    _viewCamera->pointerEvents = false;
    // Stays off until something switches it on.
    _viewCamera->setEnabled(false);
    GameCamera::instance()->setViewport(0, 0, 1, 1);

    modelsInSight = std::make_unique<ModelsInSight>(*GameCamera::instance()->vexoCam);
    _winCamera = std::make_unique<WinCamera>(*this);
    for (std::size_t i = 0; i < kFirstTrails; i++) _freeTrails.push_back(std::make_shared<BulletTrail>());
}

ShooterManager::~ShooterManager() { destroy(); }

template<class List>
static void destroyAll(List& list) {
    // Destroy() must not add to or remove from this same list, as the loop is still running over
    // it.
    for (const auto& one : list) one->Destroy();
    list.clear();
}

// Runs once, whether called directly or by the destructor; a second call returns at once. The
// singletons are tested for null since some may be gone by then. The order matters: users of
// models go before the pool, and references to assets before the assets are released.
void ShooterManager::destroy() {
    if (std::exchange(_destroyed, true)) return;
    running.reset();
    _mutePauseSoundGroups(false);
    if (auto* audio = GameAudioManager::instance()) { // it may end while it is paused
        audio->initVolumes();
        audio->pauseSoundGroup(GameAudioManager::kSoundGroup_Music, false);
    }
    if (auto* tutorials = TutorialManager::instance()) tutorials->destroyActiveTutorial(true);
    ShooterID::Factory::Clear();
    // Emptied ahead of the targets, so no collider leads to one that is being destroyed.
    colliderToTarget.clear();
    destroyAll(targets);
    links.clear();
    for (auto& list : waypoints) list.clear();
    spawners.clear();
    triggers.clear();
    destroyAll(props);
    destroyAll(bullets);
    _winCamera->destroy(); // its bullets, too, give their models to the pool
    while (!decals.empty()) destroyLastDecal();
    for (const auto& model : looseModels) model->destroy();
    looseModels.clear();
    // Comes after the targets, props, bullets and win camera, so that models they put back on
    // their way out are destroyed with the rest.
    modelPool.destroy();
    stopAudio();
    if (_viewCamera) _viewCamera->object()->destroy();
    destroyAll(players);
    thisPlayer = nullptr;
    // poolModel() uses it without a null test, so it has to outlive whoever may still give a model
    // back.
    modelsInSight = nullptr;
    destroyAll(_activeTrails);
    destroyAll(_freeTrails);
    *kitpartRenderers = {};
    if (auto* particles = ParticleManager::instance()) particles->unpoolAll();
    if (auto* marks = DecalManager::instance()) marks->clear();

    // Who still refers to one of them, the screen's events for instance, has to have let go by now.
    uiEvents.clear();
    notifyPendingEvents.clear();
    persistentEvents.clear();
    _objects.clear();
    rvoSimulator = nullptr;
    recastGraph = nullptr;
    pointGraph = nullptr;
    navSystem = nullptr;

    if (auto* resources = ResourceManager::instance()) {
        // Needs the root alive, so the object itself is destroyed only further down.
        if (_levelRootObject) resources->handleGameObjectUnload(*_levelRootObject);
        resources->unloadResource(_levelResource);
        _clearGIInfo();
    }
    _levelResource = nullptr;
    if (_levelRootObject) _levelRootObject->destroy();
    if (auto* camera = GameCamera::instance()) camera->vexoCam->clear = engine::Camera::Clear::Color;
    if (auto* audio = GameAudioManager::instance()) {
        if (mixerEffects) {
            mixerEffects->resetLowPass();
            for (const auto& [name, group] : audio->groups) audio->setGroupMixer(name, nullptr);
        }
        audio->releaseAudioClips();
    }
    // Only now, with the level, its models and the audio clips let go, can their assets count as
    // unused.
    if (auto* resources = ResourceManager::instance()) resources->releaseUnusedAssets();
    if (auto* input = InputHandler::instance()) input->locked = false;
    // A mission that ends while paused or slowed would otherwise leave the clock at that scale, 0
    // in the first case.
    engine::Clock::setTimeScale(1);
    _before->restore();
}

// ---- pause

void ShooterManager::pause() {
    // The sound is handled before the state is checked, so it changes even if the mission isn't
    // active and the clock runs on. During a story the idle music plays; during a tutorial the
    // sound stays as it is.
    GameAudioManager* const audio = GameAudioManager::instance();
    if (isStoryShown()) {
        audio->continueMusic(kMusicIdle, 1);
    } else if (!TutorialManager::instance()->isTutorialActive()) {
        _mutePauseSoundGroups(true);
        // A negative volume in the defs stops the music altogether. Otherwise the lower value
        // counts, so that a pause never makes it louder: a player's 0.3 stays 0.3 when the defs
        // say 0.5.
        if (defs->pauseGameMusicVolume < 0)
            audio->pauseSoundGroup(GameAudioManager::kSoundGroup_Music, true);
        else
            audio->setGroupVolume(GameAudioManager::kSoundGroup_Music,
                                  std::min(GameAudioManager::getMusicVolume(), defs->pauseGameMusicVolume));
    }
    if (_curState != State::Active) {
        Log::Info("Can only pause while shooter is active!");
        return;
    }
    _curState = State::Paused;
    // Time may be slowed at this moment: a scale of 0.25 is kept and given back by resume(). As a
    // second pause() has already returned above, it can't overwrite this with 0.
    _resumeTimeScale = engine::Clock::timeScale();
    engine::Clock::setTimeScale(0);
}

// Before the mission is active the wish is only noted in pauseWhenActive; a resume() in the
// meantime withdraws it.
void ShooterManager::pauseWhenReady() {
    if (_curState == State::Active)
        pause();
    else
        pauseWhenActive = true;
}

// Sound and the noted wish are reset in any state, matching pause(), which changes the sound in
// any state. Only the clock depends on having really been paused.
void ShooterManager::resume() {
    _mutePauseSoundGroups(false);
    _refreshGameMusic();
    pauseWhenActive = false;
    if (_curState != State::Paused) {
        Log::Info("Can only resume while shooter is paused!");
        return;
    }
    _curState = State::Active;
    engine::Clock::setTimeScale(_resumeTimeScale);
}

// ---- sound

void ShooterManager::_mutePauseSoundGroups(bool muted) {
    GameAudioManager* const audio = GameAudioManager::instance();
    if (!audio) return;
    audio->muteGroup(GameAudioManager::kSoundGroup_Targets, muted);
    audio->muteGroup(GameAudioManager::kSoundGroup_Ambient, muted);
}

// Reads the volume afresh from the preferences, so a change made during the pause takes effect,
// and starts the music group again if it was paused. Needs curMission to be set.
void ShooterManager::_refreshGameMusic() {
    GameAudioManager* const audio = GameAudioManager::instance();
    const float volume = engine::Preferences::getFloat(GameAudioManager::kMusicVolumeKey, defs->defaultMusicVolume);
    audio->setMusicVolume(engine::clamp01(volume));
    audio->pauseSoundGroup(GameAudioManager::kSoundGroup_Music, false);
    // The mission's own track comes before the alert; without one, the alert decides between the
    // two standard tracks.
    const std::string track = !curMission->musicOverrideEv.empty() ? curMission->musicOverrideEv.str()
                              : alertMeters.isAlerted()            ? kMusicAlert
                                                                   : kMusicIdle;
    audio->continueMusic(track, 1);
}

void ShooterManager::stopAudio() {
    // The list is emptied before the first node is stopped, so a second call finds nothing to stop
    // twice.
    for (const auto& node : std::exchange(_missionAudio, {})) {
        // Only a negative duration cuts the sound off; 0 still goes through fadeOut().
        if (defs->missionAudioFadeoutDuration >= 0)
            node->fadeOut(defs->missionAudioFadeoutDuration);
        else
            node->stop();
    }
}

} // namespace ZOL
