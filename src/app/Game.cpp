#include "app/Game.h"

#include "app/LoadingScreen.h"
#include "app/LoginScreen.h"
#include "app/StartUp.h"
#include "battle/client/BattleScreen.h"
#include "city/screen/CityScreen.h"
#include "client/DeviceSettings.h"
#include "client/Devices.h"
#include "client/FileCache.h"
#include "client/JsonForms.h"
#include "client/LoadManager.h"
#include "client/MessageBridge.h"
#include "content/LoadProxy.h"
#include "content/QUENTextureManager.h"
#include "content/ResourceManager.h"
#include "core/Chance.h"
#include "core/Json.h"
#include "core/KVR.h"
#include "core/Log.h"
#include "core/Logger.h"
#include "core/Reflect.h"
#include "defs/CommonDefs.h"
#include "defs/DataDefs.h"
#include "hub/GameServicesManager.h"
#include "hub/NotificationManager.h"
#include "hub/ReviewScreens.h"
#include "net/ServerClock.h"
#include "platform/device/Absence.h"
#include "platform/engine/App.h"
#include "platform/engine/CallStack.h"
#include "platform/engine/Clock.h"
#include "platform/engine/Console.h"
#include "platform/engine/Files.h"
#include "platform/engine/MainThread.h"
#include "platform/engine/Preferences.h"
#include "platform/engine/Scene.h"
#include "platform/engine/WhileAlive.h"
#include "platform/engine/drawing/Camera.h"
#include "platform/engine/drawing/SceneLighting.h"
#include "platform/engine/resources/Resources.h"
#include "platform/engine/resources/TextAsset.h"
#include "platform/gestures/Gestures.h"
#include "platform/movie/MovieLibrary.h"
#include "platform/movie/StageHost.h"
#include "player/AnalyticsManager.h"
#include "player/LeaderboardManager.h"
#include "player/StatTracker.h"
#include "player/UserManager.h"
#include "render/Components.h"
#include "render/GameAudioManager.h"
#include "render/camera/CameraManager.h"
#include "render/camera/GameCamera.h"
#include "render/fx/DebugLines.h"
#include "render/fx/DecalManager.h"
#include "render/fx/ParticleManager.h"
#include "render/model/GPUSkinRenderer.h"
#include "shooter/defs/ShooterID.h"
#include "shooter/mission/ShooterManager.h"
#include "shooter/play/ShooterScreen.h"
#include "tutorials/model/LogToFileCommand.h"
#include "tutorials/model/TutorialManager.h"
#include "ui/HubKavelBackground.h"
#include "ui/IconAnimator.h"
#include "ui/InputHandler.h"
#include "ui/LocaleManager.h"
#include "ui/PopupDefs.h"
#include "ui/PopupManager.h"
#include "ui/ScreenManager.h"
#include "ui/TouchInputHelper.h"
#include "ui/UIUtil.h"
#include "ui/UiEvents.h"

#include <chrono>
#include <cstdlib>
#include <set>
#include <thread>

namespace ZOL {

namespace {

constexpr int kFrameRate = 30;
constexpr float kGameServiceWait = 4; // s
constexpr std::chrono::seconds kPatienceAtEnd{2};

struct Environment {
    const char *name, *setting; // the addresses come from the build's settings under this prefix
};
constexpr Environment kEnvironments[] = {
    {"ENV_PROD", "prod"},       {"ENV_PREPROD", "preprod"}, {"ENV_RELEASE", "release"},
    {"ENV_UAT", "uat"},         {"ENV_TEST2", "test2"},     {"ENV_TEST", "test"},
    {"ENV_NIGHTLY", "nightly"}, {"ENV_STAGING", "staging"}, {"ENV_DEV", "dev"}};

std::shared_ptr<PopupScreen> loginMessage(const std::string& heading, const std::string& body) {
    const auto popup = UIUtil::createScreen<PopupScreen>("UI/Modal_Login.swf:Modal_Login", false,
                                                         {.heading = heading,
                                                          .body = body,
                                                          .flags = PopupScreen::kShowOKButton,
                                                          .bgCancel = false,
                                                          .templated = false,
                                                          .headerTextFieldName = "header"});
    ScreenManager::instance()->addScreenAtRoot(popup);
    return popup;
}

} // namespace

// ---- starting and starting over

void Game::buildScene() {
    using engine::SceneObject;
    constexpr engine::LayerMask kBackground = engine::LayerMask::of(engine::kLayerBackground);
    SceneObject* all = SceneObject::create(HubKavelBackground::KavelCam::kCamParentName);

    SceneObject* main = SceneObject::create("Main Camera", all);
    main->tag = "main";
    main->add<engine::Camera>()->mask = ~kBackground;

    // Draws the animated backgrounds of hubs; they switch it on.
    SceneObject* background = SceneObject::create(HubKavelBackground::KavelCam::kCamName, all);
    background->setActive(false);
    auto* camera = background->add<engine::Camera>();
    camera->orthographic = true;
    camera->mask = kBackground;
    camera->clear = engine::Camera::Clear::Depth; // a map may lie behind

    SceneObject* ui = SceneObject::create("UICam", all);
    ui->add<movie::StageHost>();
    ui->add<TouchInputHelper>();
    SceneObject::create("Game", all)->add<Game>();
}

// Of the game that has started over.
static void forgetData() {
    DataDefs::reset();
    CommonDefs::setInstance(nullptr);
    ShooterID::Factory::Clear();
    // A fight that was cut off hasn't put these back.
    engine::sceneLighting() = {};
    gestures::Gestures::filter = nullptr;
}

void Game::onStarted() {
    engine::App::setFrameRate(kFrameRate);
    Chance::shared() = Chance();
    launchCount++;
    Shell::pendingResumeCount = 0;
    Shell::pauseResetCheck = false;
    initEnvVars();
    initEnvironment();
    if (launchCount == 1) onFirstLaunch();
    forgetData();
    object()->add<ClientCore::Globals>();
    createManagers();
    _hasManagers = true;
}

void Game::resetGame() {
    Log::Info("resetGame Start");
    if (LoadProxy* content = LoadProxy::instance()) content->stopDecoding();
    if (Gateway* gateway = Gateway::instance()) gateway->discardAllCalls();
    if (GameCamera* camera = GameCamera::instance()) camera->onGameReset();
    engine::Clock::setTimeScale(1);
    engine::Scene::reload(); // after this frame, in which the screens still read the data
    Log::Info("resetGame End");
}

void Game::resetToPreset(const std::string& preset, bool showPopup) {
    ScreenManager& screens = *ScreenManager::instance();
    screens.destroyAllScreens();
    engine::Preferences::remove("gameLaunch");
    if (showPopup) screens.addScreenAtRoot(PopupScreen::factory({.heading = "Resetting account", .bgCancel = false}));
    Gateway::instance()->callAsUser("debug/resetAccount", {{"template", preset}},
                                    [](GatewayCall&, const Value&) { resetGame(); });
}

void Game::initEnvVars() {
    ASObject& environment = KVR::envVars();
    // Where a login has sent it counts until the game starts over, what a developer has chosen until it ends.
    const Value chosen = environment.get("chosenEnvironment");
    environment.put("kEnvironment", chosen.isNull() ? Value("ENV_PROD") : chosen);
    const auto info = engine::Resources::load<engine::TextAsset>("buildinfo.jsn");
    const Value decoded = info ? Json::decode(info->text()) : Value();
    if (decoded.isObject())
        for (const auto& [key, value] : *decoded.object()) environment.put("build_" + std::string(key), value);
    const char* secret = std::getenv("ZOL_SESSION_SECRET"); // of another server than the build's
    environment.put("kSessionSecret", secret ? Value(secret) : environment.get("build_secret"));
}

void Game::initEnvironment() {
    const std::string name = UserManager::getCurrentEnvironment();
    const Environment* chosen = std::end(kEnvironments) - 1;
    for (const Environment& environment : kEnvironments)
        if (name == environment.name) chosen = &environment;

    ASObject& variables = KVR::envVars();
    const auto address = [&](const char* kind, const char* variable) {
        const char* own = std::getenv(variable); // another server than the build's
        return own ? Value(own) : variables.get("build_" + std::string(chosen->setting) + kind);
    };
    variables.put("kUrlBase", address("_url", "ZOL_SERVER"));
    variables.put("kUrlCometBase", variables.get("kUrlBase"));
    variables.put("kUrlCDN", address("_content", "ZOL_CONTENT"));
    variables.put("kEnvironment", chosen->name);
}

void Game::onFirstLaunch() {
    using VexoLog::LogLevel;
    namespace Logger = VexoLog::Logger;
    Logger::onExceptionCallback = onExceptionLogged;
    // Everything is printed; the logger keeps the latest lines for error reports.
    const auto sink = [](LogLevel level) {
        return [level](std::string_view message) { engine::Console::write(level, message); };
    };
    Log::setLogger(sink(LogLevel::Log), sink(LogLevel::Warning), sink(LogLevel::Error));
    engine::Console::setCallback(Logger::logCallback);
    RegisterTypeReflections();
    DeviceSettings::initSettings();
    startSocialNetwork();
    MessageBridge::init();
    AndroidNotificationBridge::init();
    GameServicesManager::init();

    Shell::onFatalError = onFatalError;
    Shell::resetGame = resetGame;
    UiEvents::releaseAssets = releaseAssets;
    UserManager::initEnvironment = initEnvironment;
    UserManager::onClientReqUpdate = onClientReqUpdate;
    StartUp::connectLayers();
}

void Game::RegisterTypeReflections() {
    ClientCore::registerJsonForms();
    SGuid::registerJsonForm();
}

void Game::createManagers() {
    Log::Info("Creating singletons/managers.");
    ClientCore::FileCache::setPaths(engine::Files::dataFolder(), engine::Files::persistentFolder());
    ClientCore::Globals& globals = *ClientCore::Globals::instance();
    globals.addSingleton(this);
    globals.createSingleton<ClientCore::LoadManager>();
    globals.createSingleton<NotificationManager>();
    LoadProxy* content = globals.createSingleton<LoadProxy>();
    content->onDataDecoded.add(StartUp::onDataDecoded);
    content->onReady.add(StartUp::openFirstScreen);
    content->onAllAssetsLoaded.add(StartUp::onAllAssetsLoaded);
    globals.createSingleton<Gateway>()->setDataSet(engine::Preferences::getInt("debugDataSet")); // of the workshop
    globals.createSingleton<ResourceManager>();
    globals.createSingleton<QUENTextureManager>();
    globals.createSingleton<GameAudioManager>();
    globals.createSingleton<LocaleManager>();
    globals.createSingleton<TutorialManager>();
    globals.createSingleton<UserManager>();
    globals.createSingleton<LeaderboardManager>();
    globals.createSingleton<ScreenManager>();
    globals.createSingleton<PopupManager>();
    globals.createSingleton<PopupDefs>();
    globals.createSingleton<CameraManager>();
    createRenderManagers(globals);
    globals.createSingleton<IconAnimator>();
    globals.createSingleton<InputHandler>();
    globals.addSingleton(engine::Camera::main()->object()->add<GameCamera>());
    makeManagers(globals);
    DebugLines::init();
    SGuid::resetGuidList();
    NotificationManager::instance()->checkForNotifications();
    StatTracker::init();
    Log::Info("End creating singletons/managers.");
    ResourceManager::instance()->init();
    checkReviewReward();
}

// ---- getting in

void Game::decideLogin() {
    const UserManager& users = *UserManager::instance();
    const bool isInTutorial = TutorialManager::onBootTutorial && UserManager::getCurrentEnvironment() != "ENV_PROD";
    if (!users._hasFBAccount() && !users._hasLoginSecret() && !isInTutorial) {
        ScreenManager::instance()->addScreenAtRoot(
            UIUtil::createScreen<LoginScreen>("UI/LoadingScreen.swf:LoadingScreen", true));
        return;
    }
    showLoadingScreen();
    if (users._hasLocalAccount()) {
        _login();
    } else {
        _loginTimeout = kGameServiceWait;
        const auto goOn = engine::whileAlive(this, [this] { loginOnce(); });
        const DeferredPtr answer = Deferred::create();
        answer->then(goOn, goOn, goOn); // whatever it says
        GameServicesManager::authenticate(false, answer, true);
    }
}

void Game::showLoadingScreen() {
    ScreenManager& screens = *ScreenManager::instance();
    if (screens.getFirstScreen<LoadingScreen>()) return;
    screens.addScreenAtRoot(UIUtil::createScreen<LoadingScreen>("UI/LoadingScreen.swf:LoadingScreen", true));
}

void Game::loginOnce() {
    _loginTimeout = -1;
    if (!std::exchange(_launchedLogin, true)) _login();
}

void Game::_login() {
    showLoadingScreen();
    UserManager::instance()
        ->login()
        ->done([] {
            LoadProxy* content = LoadProxy::instance();
            content->init(true)->done([content] { content->loadGameData(); })->fail(_loadError);
        })
        ->fail(_loginError);
}

// ---- frames

void Game::onFrame() {
    if (!_hasManagers) return; // it is about to start over
    DecalManager::instance()->startFrame();
    if (++updated == 2) decideLogin();
    const float dt = engine::Clock::frameTime();
    if (_loginTimeout > 0) {
        _loginTimeout -= dt;
        if (_loginTimeout <= 0) {
            Log::Info("time out on game service login");
            loginOnce();
        }
    }
    ServerClock::updateCurrentFrame();
    holdFights();
    ScreenManager::instance()->update();
    ParticleManager::instance()->update(dt);
    GameAudioManager::instance()->onUpdate(dt);
    ClientCore::LoadManager::instance()->tick(engine::Clock::unscaledFrameTime());
    LoadProxy::instance()->update();
    ClientCore::FileCache::updateBackground();
    const bool isLoading = ScreenManager::instance()->getFirstScreen<LoadingScreen>();
    StatTracker::recordPrintFrameStats(engine::Clock::unscaledFrameTime(), isLoading);
    updateModes(dt);
}

void Game::onLateFrame() {
    if (!_hasManagers) return;
    ScreenManager::instance()->lateUpdate();
    GPUSkinRenderer::updateSkinGlobals();
}

// ---- coming and going

bool Game::wasAwayTooLong() const {
    const auto defs = CommonDefs::instance();
    if (Shell::pauseResetCheck || _exitTime <= 0 || !defs || !defs->maxSessionRefresh) return false;
    const std::int64_t longest = defs->maxSessionRefresh->seconds;
    return longest > 0 && ServerClock::getOffsetNowSecs() - _exitTime > longest;
}

void Game::onPause(bool paused) {
    Shell::pauseChangedCounter++;
    if (!_hasManagers) return; // it is about to start over
    if (paused) {
        _exitTime = ServerClock::getOffsetNowSecs();
        // By what he has done meanwhile: a reminder may have become untrue, another one true.
        if (UserManager::user && UserManager::user->store)
            NotificationManager::instance()->scheduleAllLocalNotifications(true);
    } else {
        NotificationManager::instance()->refreshNotificationsEnabled();
        AnalyticsManager::RestartSession();
        if (wasAwayTooLong()) {
            resetGame();
            return;
        }
        if (Gateway::instance()->hasSession()) checkSession();
    }
    ScreenManager::instance()->pauseAllScreens(paused);
    if (paused) finishCalls();
}

void Game::checkSession() {
    Shell::pendingResumeCount++;
    const std::int64_t now = ServerClock::getOffsetNowMS();
    Log::Info("Calling resumeSession at time " + std::to_string(now));
    Gateway::instance()->callAsUser(
        "user/resumeSession", {{"clientTime", now}},
        [](GatewayCall& call, const Value& result) {
            if (result.isObject() && result.object()->hasOwnProperty("fail")) {
                onFatalError({.message = result.object()->get("fail").ToString(), .showRestart = true});
                return;
            }
            ServerClock::setServerTime(call.serverTime, 0);
            Shell::pendingResumeCount--;
        },
        [](GatewayCall&, const Value&) { resetGame(); });
}

void Game::onFocus(bool focused) {
    Shell::focusChangedCounter++;
    if (focused && _hasManagers) checkReviewReward();
}

// At a computer the game isn't put away when its player turns away from it. A fight waits for him all the same.
void Game::holdFights() {
    const bool wasAway = std::exchange(_isPlayerAway, device::isPlayerAway());
    if (!_isPlayerAway && !wasAway) return;
    const ScreenManager& screens = *ScreenManager::instance(); // each frame: a fight may begin meanwhile
    if (auto* battle = screens.getFirstScreen<BattleScreen>()) battle->pauseScreen(_isPlayerAway);
    if (auto* hunt = screens.getFirstScreen<ShooterScreen>()) hunt->pauseScreen(_isPlayerAway);
}

// The phone may end the game there, without a word.
void Game::finishCalls() {
    using Clock = std::chrono::steady_clock;
    constexpr std::chrono::duration<float> kStep{0.005f};
    const Clock::time_point end = Clock::now() + kPatienceAtEnd;
    ShooterManager::finishPacking();
    engine::deliverToMainThread();
    Gateway::instance()->keepUnanswered();
    while (Gateway::instance()->pendingCount() > 0 && Clock::now() < end) {
        std::this_thread::sleep_for(kStep);
        engine::deliverToMainThread();
        ClientCore::LoadManager::instance()->tick(kStep.count());
    }
    Gateway::instance()->keepUnanswered();
}

// Whoever closes the window leaves as for any absence: the screens tell the server what it doesn't know yet.
void Game::onQuit() {
    if (_hasManagers) {
        ScreenManager::instance()->pauseAllScreens(true);
        finishCalls();
    }
    VexoSingleton::onQuit();
}

bool Game::onMessage(std::string_view method, const std::string&) {
    constexpr float MemoryWarningCooldown = 60; // s
    if (method == "applicationDidEnterBackground") {
        StatTracker::recordAppBackground();
        return true;
    }
    if (method != "applicationDidReceiveMemoryWarning") return false;
    const float now = engine::Clock::realTime();
    if (now - m_lastMemoryWarningTime < MemoryWarningCooldown) return true;
    StatTracker::recordMemoryWarning();
    m_lastMemoryWarningTime = now;
    releaseUnused();
    return true;
}

void Game::releaseAssets() {
    Log::Info("Releasing assets");
    if (ParticleManager* effects = ParticleManager::instance()) effects->unpoolAll();
    releaseUnused();
}

// Sounds that nobody plays, movies of screens that are closed, and the rest: all come again when they are asked for.
void Game::releaseUnused() {
    if (GameAudioManager* audio = GameAudioManager::instance()) audio->releaseAudioClips();
    movie::MovieLibrary::shared().purge(); // before the pictures that only they show
    if (ResourceManager* resources = ResourceManager::instance()) resources->releaseUnusedAssets();
}

// ---- a reward for a review

void Game::checkReviewReward() {
    using Review = AskForReviewScreen;
    const auto isDue = [] {
        return engine::Preferences::getInt(Review::kDidReviewApp, Review::HASNT) == Review::DID_REVIEW_BUT_NOT_REWARDED;
    };
    PopupManager* popups = PopupManager::instance();
    if (!isDue() || !popups) return;
    popups->enqueuePopup([isDue]() -> ScreenPtr {
        if (!isDue()) return nullptr; // several may have waited
        const auto defs = CommonDefs::instance();
        const auto* reward = defs ? defs->rewardDefs.find("reward_review_app") : nullptr;
        if (!reward) return nullptr; // whoever publishes the game may not be allowed to give one
        const auto popup = PopupScreen::factory({.heading = LocaleManager::text("review_reward_heading"),
                                                 .body = LocaleManager::text("review_reward_body"),
                                                 .flags = PopupScreen::kShowOKButton});
        engine::Preferences::set(Review::kDidReviewApp, Review::DID_AND_HAS_BEEN_REWARDED);
        popup->onClose.add([reward = *reward] {
            UserManager::instance()->applyRewardSet(*reward, nullptr);
            Gateway::instance()->callAsUser("user/didReviewApp", {});
        });
        return popup;
    });
}

// ---- the end of a game in progress

namespace {

constexpr float kSoon = 60; // s
float lastError = -kSoon;   // that has ended the game
// Whether the game has started over because of an error just before. One that comes with each start would otherwise
// go on for ever, with nothing for the player to read.
bool hasJustStartedOver() { return engine::Clock::realTime() - lastError < kSoon; }

// The first refusal of what the game tells by itself starts it over, and it takes over what the server has. When that
// hasn't helped, no further start would, and the player can do nothing: the game goes on without the call.
bool isRefusedAgain(const FatalError& error) {
    static std::set<std::string> known;
    return error.isRefusal && (!known.insert(error.message).second || hasJustStartedOver());
}

} // namespace

void Game::onFatalError(const FatalError& error) {
    if (!error.showRestart) {
        const std::string stack = error.stackTrace.empty() ? engine::Console::callStack() : error.stackTrace;
        Gateway::logError(error.message, stack);
        StatTracker::recordError(error.message, stack);
        if (isRefusedAgain(error)) return;
        const bool hasJustStarted = hasJustStartedOver();
        lastError = engine::Clock::realTime();
        if (hasJustStarted) {
            _loadError();
            return;
        }
    }
    ScreenManager* screens = ScreenManager::instance();
    // A lost connection is an absence, too: the next start tells the server what it doesn't know yet of the city.
    CityScreen* const city = screens && error.showRestart ? screens->getFirstScreen<CityScreen>() : nullptr;
    if (city) city->pauseScreen(true);
    if (Gateway* gateway = Gateway::instance()) gateway->discardAllCalls();
    if (!LogToFileCommand::msgs.empty()) LogToFileCommand::doCommit(true);
    if (LoadProxy* content = LoadProxy::instance()) content->stopDecoding(); // the popup needs texts and sounds
    if (TutorialManager* tutorials = TutorialManager::instance()) tutorials->destroyActiveTutorial(true);
    if (screens) screens->destroyAllScreens();
    if (!error.showRestart || !screens || !screens->rootScreens) {
        resetGame();
        return;
    }
    // What the lower layers say is its own key.
    loginMessage(LocaleManager::text(error.title.empty() ? "DATA_UPDATE" : error.title),
                 LocaleManager::text(error.message))
        ->addResponseCallback([](unsigned) { resetGame(); });
}

void Game::_loadError() {
    onFatalError(
        {.message = "Failed to load data.\nPlease check internet connection and try again", .showRestart = true});
}

void Game::_loginError() {
    onFatalError({.message = "Failed to login.\nPlease check internet connection and try again", .showRestart = true});
}

void Game::onExceptionLogged(std::string_view logString, std::string_view stackTrace) {
    try {
        onFatalError({.message = std::string(logString), .stackTrace = std::string(stackTrace)});
    } catch (const std::exception&) {
        resetGame(); // the rest of the frame can't mend it
    }
}

void Game::onClientReqUpdate(const ASObject& reply) {
    TutorialManager::instance()->destroyActiveTutorial(true);
    Gateway::instance()->discardAllCalls();
    ScreenManager::instance()->destroyAllScreens();
    InputHandler::instance()->setIgnoreInput(false);
    const auto popup = loginMessage(reply.get("heading").ToString(), reply.get("reqUpdateMsg").ToString());
    if (Button* ok = popup->button(PopupScreen::kShowOKButton)) ok->setText(reply.get("btnTitle").ToString());
    popup->addResponseCallback([url = reply.get("url").ToString()](unsigned) {
        ClientCore::bridge().openUrl(url);
        resetGame();
    });
}

} // namespace ZOL
