#include "shooter/play/ShooterScreen.h"
#include "shooter/mission/ModelsInSight.h"

#include "client/DebugOptions.h"
#include "core/Strings.h"
#include "core/WhileAlive.h"
#include "defs/TutorialInterests.h"
#include "hub/ReplayKitManager.h"
#include "hub/ReviewScreens.h"
#include "net/ServerClock.h"
#include "platform/engine/Clock.h"
#include "platform/engine/drawing/SceneLighting.h"
#include "player/ShooterUser.h"
#include "player/StatTracker.h"
#include "player/UserManager.h"
#include "render/GameAudioManager.h"
#include "render/camera/GameCamera.h"
#include "shooter/mission/Conditions.h"
#include "shooter/play/ShooterHud.h"
#include "shooter/play/ShooterLoadingScreen.h"
#include "shooter/play/ShooterPauseScreen.h"
#include "shooter/soldiers/TargetSniper.h"
#include "tutorials/model/TutorialManager.h"
#include "ui/LocaleManager.h"
#include "ui/ScreenManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"
#include "ui/UiEvents.h"

namespace ZOL {

using ShooterConditions::ConditionReason;

SCREEN_TYPE(ShooterScreen);
DESCRIBE(ShooterScreen::ShooterScreenCreateParams, FIELD(campaignID), FIELD(weapon), FIELD(isDebug), FIELD(isRetry),
         FIELD(recordLevel));

namespace {

// Learnt once each; the lesson itself sets the cookie.
constexpr const char *kTutorialHordeID = "shoot_horde_near", *kTutorialHordeCookie = "sh_mod_horde",
                     *kTutorialSniperID = "shoot_sniper_focus", *kTutorialSniperCookie = "sh_mod_sniper",
                     *kTutorialLungeID = "shoot_lunge", *kTutorialLungeCookie = "sh_mod_lunge";
constexpr const char* kMissionDefeatPlayerDead = "shDefeatPlayerDead"; // a cookie

void stopRecording() {
    if (!ReplayKitManager::isRecording()) return;
    ReplayKitManager::stopRecording();
    ScreenManager::instance()->addScreenAtRoot(ReplaySharePopupScreen::factory());
}

} // namespace

// What the camera was like, for the world that comes after.
struct ShooterScreen::CameraBefore {
    GameCamera& camera = *GameCamera::instance();
    const float near = camera.getNearClip(), far = camera.getFarClip(), fieldOfView = camera.getFieldOfView();
    const engine::LayerMask mask = camera.vexoCam->mask;
    const float shadows = engine::sceneLighting().shadowDistance;

    ~CameraBefore() {
        engine::sceneLighting().shadowDistance = shadows;
        if (!GameCamera::instance()) return;
        camera.setNearClip(near);
        camera.setFarClip(far);
        camera.setFieldOfView(fieldOfView);
        camera.vexoCam->mask = mask;
    }
};

ShooterScreen::ShooterScreen() = default;
ShooterScreen::~ShooterScreen() = default;

// ---- opening

std::shared_ptr<ShooterScreen> ShooterScreen::factory(BaseScreen& parentForEnergyPopup, const CampaignRef& campaignDef,
                                                      const WeaponRef& trialWeapnData, bool isDebug, bool recordLevel,
                                                      bool isRetry) {
    if (!isDebug) {
        if (!UserManager::user->canAffordCostSet(campaignDef->cost, false)) {
            offerEnergy(parentForEnergyPopup, campaignDef->cost);
            return nullptr;
        }
        const auto attempts = UserManager::shUser()->getDailyAttempts(*campaignDef);
        if (attempts.isDaily && attempts.curAttemptsLeft < 1) return nullptr;
        UserManager::user->doCostSetTransaction(campaignDef->cost);
    }
    ScreenManager::instance()->destroyAllScreens();
    Params params;
    params.campaignDef = campaignDef;
    params.trialWeapon = trialWeapnData;
    params.isDebug = isDebug;
    params.isRetry = isRetry;
    params.recordLevel = recordLevel;
    const auto screen =
        UIUtil::createScreen<ShooterScreen>("UI/ShooterScreen.swf:ShooterScreen", true, std::move(params));
    ScreenManager::instance()->addScreenAtRoot(screen);
    return screen;
}

void ShooterScreen::onMovieLoaded() {
    keepMovie(kComponentsShooterAsset);
    keepMovie(kComponentsMasksAsset);
    GameAudioManager* const audio = GameAudioManager::instance();
    audio->setSoundVolume(engine::clamp01(audio->getSoundVolume()));
    _bottom = find("c_bot");
    _top = find("c_top");
    _buttons = find("c_bot/buttons");
    if (_buttons) _buttons->gotoAndStop("middle");
    _hud = std::make_unique<ShooterHud>(_movie);
    bindControls();
}

void ShooterScreen::onAdded() {
    if (_loadingScreen || shooterManager) return;
    _creationParam = params<Params>();
    if (!_creationParam.campaignDef) takeNamedMission();
    addChild(_loadingScreen = ShooterLoadingScreen::factory());
    if (_creationParam.campaignDef) startPreloadTutorials();
}

// Opened by its name: nobody has closed the hub for it, or looked up what it is about.
void ShooterScreen::takeNamedMission() {
    for (const ScreenPtr& other : std::vector(getParent()->getChildren()))
        if (other.get() != this) other->destroyScreen();
    if (isDebug()) // the mission may stand on no map
        _creationParam.campaignDef =
            std::make_shared<const ShooterCampaignDef>(ShooterCampaignDef::kDebugID, _creationParam.campaignID, Text());
    else
        _creationParam.campaignDef = _defs->campaignMissions[_creationParam.campaignID.view()];
    if (_creationParam.weapon.isNull()) return;
    if (const auto weapon = _defs->getWeaponDef(_creationParam.weapon))
        _creationParam.trialWeapon = WeaponData::makeWeaponData(*weapon);
}

// ---- lessons before it

void ShooterScreen::startPreloadTutorials() {
    const auto onEnd = whileAlive(this, [this] {
        preloadTutorialsFinished = true;
        showAll(true);
    });
    preloadTutorialsFinished = !TutorialManager::instance()->startTutorials(campaignDef()->preloadTutorials, onEnd);
    if (!preloadTutorialsFinished) showAll(false);
}

void ShooterScreen::showAll(bool show) {
    showScreen(show);
    if (_loadingScreen) _loadingScreen->showScreen(show);
}

// ---- from frame to frame

void ShooterScreen::_startLoad() {
    showAll(true);
    _loadInteractionId = StatTracker::monitoring().begin("shooter_load");
    _cameraBefore = std::make_unique<CameraBefore>();
    shooterManager = std::make_shared<ShooterManager>();
    shooterManager->isRetry = _creationParam.isRetry;
    shooterManager->startTime = ServerClock::getOffsetNowSecs();
    shooterManager->loadMission(campaignDef(), trialWeaponData(), isDebug(), false);
    _hud->setMission(*shooterManager);

    GameCamera* const camera = GameCamera::instance();
    camera->setCameraMode(GameCamera::CameraMode::Custom);
    camera->setOrthographic(false);
    camera->setNearClip(0.1f);
    camera->setFarClip(900);
    camera->vexoCam->mask = ~engine::LayerMask::of(ShooterManager::kViewModelLayer);
    bindGestures();
}

void ShooterScreen::onUpdate(float dt) {
    releaseSliderFinger();
    if (!preloadTutorialsFinished || !campaignDef()) return;
    if (shooterManager)
        shooterManager->Update(SFix(engine::Clock::unscaledFrameTime()));
    else
        _startLoad();
    followState(dt);
    if (destroyed()) return;

    // The world stands still while the last bullet flies, but not the words on the screen.
    if (doneFinishingCleanup) dt = engine::Clock::unscaledFrameTime();
    GameCamera::instance()->manualLateUpdate();
    _updateShadowDistance();
    _hud->updateSigns(dt);
}

// As far as there is somebody to cast one.
void ShooterScreen::_updateShadowDistance() const {
    if (!_defs->shadowDistanceDynamic) return;
    const engine::Vector3 eye = GameCamera::instance()->getPosition();
    float farthest = 0;
    for (const auto& model : shooterManager->modelsInSight->all())
        if (model && model->isVisible()) farthest = std::max(farthest, (model->getWorldPos() - eye).length());
    engine::sceneLighting().shadowDistance = farthest + _defs->shadowDistanceDynamicBonus;
}

void ShooterScreen::followState(float dt) {
    const State state = shooterManager->getCurState();
    const bool isNew = state != _lastState;
    _lastState = state;
    switch (state) {
    case State::Loading: {
        const auto [share, text] = shooterManager->getLoadState();
        _loadingScreen->setLoadProgress(share);
        _loadingScreen->setLoadText(text);
        break;
    }
    case State::Ready:
        if (isNew) onReady();
        break;
    case State::Active:
        if (isNew && !shooterManager->pauseWhenActive) hideMovie(false);
        updateZoomControl();
        _hud->_updateUI(dt);
        _testTutorials();
        if (isNew) onActive();
        break;
    case State::FinishingWin:
    case State::FinishingWinBulletCam:
    case State::FinishingLose:
        if (!isNew) break;
        _hud->_showKillcamUI(true);
        if (!std::exchange(doneFinishingCleanup, true)) GameAudioManager::instance()->stopMusic();
        if (state == State::FinishingLose) onLose();
        break;
    case State::FinishedBlocked:
        if (!isNew) break;
        stopRecording();
        _busyScreen = UIUtil::showBusyCircle();
        break;
    case State::Finished:
        if (isNew) onFinished();
        break;
    default: break;
    }
}

void ShooterScreen::onReady() {
    if (_loadingScreen) _loadingScreen->destroyScreen();
    _loadingScreen = nullptr;
    if (player().weapons.size() < 2) _swapWeaponBtn->setEnabled(false);
    _hud->_setupUI();
    // A mouse can't turn the view and press the button at once.
    _tapToShoot = _defs->controlDefaultTapToShoot || gestures::Input::isMouse();
    initControlScheme();
    updateZoomControl();
    _hud->_updateUI(0);
    hideMovie(true);
    initShooter();
    StatTracker::monitoring().end(_loadInteractionId);
}

void ShooterScreen::initShooter() {
    shooterManager->init();
    StatTracker::startCriticalPoint("shoot_game");
    if (recordLevel() && ReplayKitManager::isRecordingSupported()) ReplayKitManager::startRecording();
    if (campaignDef()->modTutorialBlock) return;
    const User& user = *UserManager::user;
    _testHordeTutorial = shooterManager->curMission->hordeEnabled && !user.hasCookie(kTutorialHordeCookie);
    _testSniperTutorial = !user.hasCookie(kTutorialSniperCookie);
    _testLungeTutorial = !user.hasCookie(kTutorialLungeCookie);
    _tutorialHordeLastVal = shooterManager->alertMeters.GetHordeMeterRemaining();
}

void ShooterScreen::onActive() {
    TutorialManager::sendInterest(TutorialInterests::kShooterActive, nullptr);
    if (!std::exchange(shooterManager->pauseWhenActive, false)) return;
    shooterManager->pause(); // its window has been open since before
    _lastState = State::Paused;
}

void ShooterScreen::_testTutorials() {
    const auto start = [](bool& isPending, const char* tutorial) {
        isPending = false;
        TutorialManager::instance()->startTutorial(tutorial, true);
    };
    if (_testHordeTutorial) {
        const SFix left = shooterManager->alertMeters.GetHordeMeterRemaining();
        if (std::exchange(_tutorialHordeLastVal, left) != left && left > SFix::Zero &&
            left <= _defs->tutorialHordeMeter)
            start(_testHordeTutorial, kTutorialHordeID);
    }
    const Target* const attacker = player().lastFocusAttacker;
    if (!attacker) return;
    const bool isSniper = dynamic_cast<const TargetSniper*>(attacker);
    if (isSniper && _testSniperTutorial) start(_testSniperTutorial, kTutorialSniperID);
    if (!isSniper && _testLungeTutorial) start(_testLungeTutorial, kTutorialLungeID);
}

// ---- the end

void ShooterScreen::onLose() {
    const ConditionReason reason = shooterManager->lossReason;
    _lossClip =
        std::make_shared<movie::MovieClip>(reason == ConditionReason::PlayerDead ? "UI/ShooterScreen.swf:DeathBlood"
                                                                                 : "UI/ShooterScreen.swf:DeathGeneric");
    ScreenManager::instance()->hubScreen->addChild(_lossClip);
    const std::string name = Strings::toLower(enumOf(reason).nameOf(reason));
    UIUtil::setUIText(_lossClip, "textField", LocaleManager::text("sh_loss_" + name));
}

void ShooterScreen::onFinished() {
    stopRecording();
    if (_busyScreen) _busyScreen->destroyScreen();
    _busyScreen = nullptr;
    StatTracker::endCriticalPoint(false);
    _removeInputDelegates();
    if (_lossClip) _lossClip->setVisible(false);
    const bool diedHimself = !shooterManager->missionWon && shooterManager->lossReason == ConditionReason::PlayerDead;
    if (shooterManager->missionWon) {
        DebugOptions::setDebugOption(std::string(DebugOptions::kShooterMissionComplete) + campaignDef()->id, true);
        DebugOptions::setDebugOption(DebugOptions::kShooterHealthBoost, false);
    }
    showResults(*this);
    TutorialManager::sendInterest(TutorialInterests::kShowMissionResults, nullptr);
    if (diedHimself) UserManager::instance()->setCookie(kMissionDefeatPlayerDead);
    TutorialManager::sendInterest(TutorialInterests::kShooterEnd, nullptr);
}

void ShooterScreen::leaveShooterScreenForShooterHub(bool isDebug, bool isWeaponTrial, const WeaponRef& trialWeaponData,
                                                    const CampaignRef& trialShooterCampaignDef) {
    ScreenManager& screens = *ScreenManager::instance();
    screens.destroyAllScreens();
    GameCamera::instance()->SetEnabled(true);
    GameCamera::instance()->EnableCustomProjection(false);
    const auto tab = ASObject::make(
        {{"initState", "State_Shoot"}, {"initSubState", isDebug ? "Shooter_Debug" : "Shooter_Campaign"}});
    screens.addScreenAtRoot(UIUtil::reflectScreenSlow("HubScreen", "UI/MainHud.swf:MainScreen", true, tab.get()));
    if (isWeaponTrial) offerWeapon(trialWeaponData, trialShooterCampaignDef);
}

void ShooterScreen::onDestroy() {
    StatTracker::endCriticalPoint(false);
    if (_lossClip) _lossClip->detach();
    _removeInputDelegates();
    if (!shooterManager) return;
    shooterManager->destroy();
    shooterManager = nullptr;
    if (!doneFinishingCleanup) GameAudioManager::instance()->stopMusic(); // else it is that of the results
    UiEvents::releaseAssets();
    _cameraBefore = nullptr;
}

// ---- pause

void ShooterScreen::pause() {
    StatTracker::pauseCriticalPoint(true);
    if (!_isHeld) shooterManager->pauseWhenReady();
    if (_pauseScreen.expired()) {
        const auto window = ShooterPauseScreen::factory(*this);
        addChild(window);
        _pauseScreen = window;
        window->enableForfeit(_settingsBtn->visible() && _settingsBtn->enabled() && _top->visible());
    }
    hideMovie(!_hud->showsScope()); // without it the whole street would be as near as what he aims at
}

void ShooterScreen::resume() {
    _pauseScreen.reset();
    if (!_isHeld) shooterManager->resume();
    if (_isHeld || shooterManager->getCurState() == State::Active) hideMovie(false);
    StatTracker::pauseCriticalPoint(false);
}

void ShooterScreen::hold(bool isHeld) {
    if (_pauseScreen.expired()) isHeld ? shooterManager->pause() : shooterManager->resume();
    _isHeld = isHeld && shooterManager->isPaused();
}

void ShooterScreen::forfeit() {
    StatTracker::endCriticalPoint(false);
    stopRecording();
    shooterManager->Forfiet();
    leaveShooterScreenForShooterHub(isDebug(), false, nullptr, nullptr);
}

void ShooterScreen::pauseScreen(bool paused) {
    if (paused) {
        const State state = shooterManager ? shooterManager->getCurState() : State::None;
        if (state != State::Active && state != State::LeadIn) return;
        if (TutorialManager::instance()->runningTutorials.empty()) pause(); // no window opens over a lesson
    }
    BaseScreen::pauseScreen(paused);
}

void ShooterScreen::onBackPressed() {
    if (_isShooterActive()) pause();
}

void ShooterScreen::hideMovie(bool hide) { _movie->setVisible(!hide); }

std::string ShooterScreen::objectiveText() const { return _hud->objectiveText(); }
SHGameComps::AlertSystem* ShooterScreen::alertSystem() const { return _hud->alertSystem(); }

} // namespace ZOL
