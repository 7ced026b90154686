#include "city/screen/CityScreen.h"

#include "cards/info/UpgradeScreens.h"
#include "city/inventory/InventoryScreen.h"
#include "city/scene/VillagerMeshGen.h"
#include "city/state/CityContext.h"
#include "city/state/CityLinks.h"
#include "city/villagers/TrainingScreen.h"
#include "city/windows/CityWindows.h"
#include "client/DebugOptions.h"
#include "client/Devices.h"
#include "client/Shell.h"
#include "core/Date.h"
#include "net/ServerClock.h"
#include "platform/gestures/Input.h"
#include "player/StatTracker.h"
#include "player/UserManager.h"
#include "render/GameAudioManager.h"
#include "render/camera/GameCamera.h"
#include "render/scene/LightingUtils.h"
#include "tutorials/model/TutorialManager.h"
#include "ui/LocaleManager.h"
#include "ui/PopupDefs.h"
#include "ui/PopupScreen.h"
#include "ui/ScreenManager.h"
#include "ui/ScreenType.h"
#include "ui/UIUtil.h"

#include <algorithm>

namespace ZOL {

SCREEN_TYPE(CityScreen);

using movie::MovieClip;

namespace {

using Cta = Button::CtaState;

constexpr const char* kSharedMovies[] = {"UI/KestroComponents_shared.swf", "UI/ComponentsCity_shared.swf",
                                         "UI/ComponentsCards_shared.swf"};

// All that there is, for developers: with the D key.
void openDebugInventory(CityScreen& city) {
    constexpr const char* kName = "InventoryScreen_DebugAll";
    if (!DebugOptions::isForDevelopers() || !gestures::Input::wentDown(gestures::Key('d')) ||
        ScreenManager::instance()->getScreenByTypeName(kName))
        return;
    if (const ScreenPtr items = UIUtil::reflectScreenSlow(kName, "UI/InventoryScreen.swf:InventoryScreen", true))
        city.addChild(items);
}

// Notes how long a step took, from where it is made to the end of the block.
class Timed {
public:
    Timed(std::vector<std::pair<std::string, std::int64_t>>& times, const char* step) : _times(times), _step(step) {}
    ~Timed() { _times.emplace_back(_step, Date::currentTimeMillis() - _start); }

private:
    std::vector<std::pair<std::string, std::int64_t>>& _times;
    const char* _step;
    const std::int64_t _start = Date::currentTimeMillis();
};

} // namespace

ScreenPtr CityScreen::factory(HubScreen::TabStates previousState, const ObjectRef& initData) {
    return UIUtil::createScreen<CityScreen>(
        "UI/CityScreen.swf:CityScreen", true,
        CityScreenCreationParams{.previousState = previousState, .initData = initData});
}

// ---- loading: the clouds come at once, the city in the third frame, the screen in the fourth

void CityScreen::onMovieLoaded() {
    _loadStartTimeMs = Date::currentTimeMillis();
    _loadStartPauseChanged = Shell::pauseChangedCounter;
    _loadStartFocusChanged = Shell::focusChangedCounter;
    const Timed timed(_loadTimes, "MovieLoadedTime");
    _movie->setVisible(false);
    keepMovies(kSharedMovies);
    LightingUtils::clearGIInfo();
    _city = std::make_unique<City>();
    _city->initCamera();
    ScreenManager::instance()->hubScreen->mouseEnabled = false; // until the city is there
    loadClouds();
}

void CityScreen::loadClouds() {
    const ResourcePtr clouds = ResourceManager::instance()->loadResource(cityDefs().loadingCloudsModel);
    const auto model = clouds ? clouds->peek<engine::Template>() : nullptr;
    if (model) _loadingClouds = ResourceManager::instance()->instantiateGameObject(model->root());
}

void CityScreen::fadeClouds(float dt) {
    if (!_loadingClouds) return;
    const float fadeTime = cityDefs().loadingCloudsFadeTime, way = cityDefs().loadingCloudsMoveRate * dt;
    if (_loadTime >= fadeTime) {
        ResourceManager::instance()->destroyGameObject(*_loadingClouds);
        _loadingClouds = nullptr;
        return;
    }
    for (engine::Renderer* renderer : _loadingClouds->getAllBelow<engine::Renderer>(engine::Inactive::Include)) {
        for (const engine::MaterialPtr& material : renderer->ownMaterials()) {
            if (!material) continue;
            engine::Color tint = material->color("_TintColor");
            tint.a = 1 - _loadTime / fadeTime;
            material->setColor("_TintColor", tint);
        }
        engine::SceneObject& cloud = *renderer->object();
        const float direction = cloud.name == "MoveEast" ? 1.0f : cloud.name == "MoveWest" ? -1.0f : 0.0f;
        cloud.setLocalPosition(cloud.localPosition() + Vector3(direction * way, 0, 0));
    }
}

void CityScreen::_loadCityAssets() {
    const Timed timed(_loadTimes, "LoadCityTime");
    _context = UserManager::user->cityContext;
    _context->initUnits();
    _context->recalcBuildingMetaScore(); // older records lack them
    _context->recalcVillagerMetaScore();
    _city->initCity(_context);
    _city->setBlockInteraction(true); // until there is a screen that shows what comes of it
    _context->addSelfListeners();
    _cityMixer = std::make_unique<CityMixer>(*_city);
    _cityMixer->setupMixer();
    {
        const Timed packing(_loadTimes, "PackVillagerTime");
        _city->packVillagerTextures();
    }
    {
        const Timed loading(_loadTimes, "LoadResourcesTime");
        while (!_city->isLoaded()) _city->loadNextItem();
    }
    _city->onUnitSelected.add(this, &CityScreen::onUnitSelected);
    _city->onUnitDeselected.add(this, &CityScreen::onUnitDeselected);
    _city->onMoveRefused.add([this] { refuseWhileBlocked(); });
    _city->onMoveUnitBegin.add(this, &CityScreen::onMoveUnitBegin);
    _city->onMoveUnitEnd.add(this, &CityScreen::onMoveUnitEnd);
    _city->onMoveUnitPosition.add(this, &CityScreen::onMoveUnitPosition);
    _city->onVillagerDragAssign.add(this, &CityScreen::onVillagerDragAssign);
    StatTracker::startCriticalPoint("city");
}

void CityScreen::listen(bool isOn) {
    const auto hear = [&](const char* event, auto method) {
        if (isOn)
            _context->addEventListener(event, this, method);
        else
            _context->removeEventListener(event, this, method);
    };
    hear(CityEvent::ACTIVITY_RUSH_SUCCESS, &CityScreen::_onRushSuccess);
    hear(CityEvent::ACTIVITY_RUSH_FAIL, &CityScreen::_onRushFail);
    hear(CityEvent::CITY_HIRE_FAIL, &CityScreen::_onHireFail);
    hear(CityEvent::VILLAGER_LEVEL_UP, &CityScreen::onVillagerLevelUp);
    hear(CityEvent::VILLAGER_DEAD, &CityScreen::onVillagerDead);
    hear(CityEvent::VILLAGER_ASSIGN, &CityScreen::_onVillagerAssigned);
    hear(CityEvent::VILLAGER_REWARDED, &CityScreen::_onVillagerRewarded);
    hear(CityEvent::ACTIVITY_UPDATED, &CityScreen::_onActivityUpdated);
    hear(CityEvent::ACTIVITY_DEFEND_TRIGGER_COUNTDOWN, &CityScreen::_onDefendTriggerCountdown);
    hear(CityEvent::ACTIVITY_DEFEND_LAST_CHANCE, &CityScreen::_onDefendLastChance);
    hear(CityEvent::ACTIVITY_REWARD_RELIEF, &CityScreen::_onReliefReward);
    hear(CityEvent::BLOCK_MODE_STARTED, &CityScreen::_onBlockModeStart);
    hear(CityEvent::BLOCK_MODE_ENDED, &CityScreen::_onBlockModeEnd);
    hear(CityEvent::UNIT_UPGRADED, &CityScreen::_onUnitUpgraded);
    hear(CityEvent::UNIT_RESOURCE_COLLECTED, &CityScreen::_onResourceCollected);
    hear(CityEvent::CITY_RESOURCE_ENABLED, &CityScreen::_onResourceEnabled);
    hear(CityEvent::RESOURCE_DROPPED_BELOW_THRESHOLD, &CityScreen::_onResourceDroppedBelowThresh);
    hear(CityEvent::RESOURCE_PENALTY, &CityScreen::_onResourcePenalty);
    hear(CityEvent::SCAVENGE_READY_TO_COLLECT, &CityScreen::_onScavengeReadyToCollect);
    hear(CityEvent::CLINIC_COLLECT_READY, &CityScreen::_onHealingCompleted);
    hear(CityEvent::TRAINING_COMPLETE, &CityScreen::_onTrainingCompleted);
    hear(CityEvent::RECYCLING_COLLECTED, &CityScreen::_onRecycled);
    hear(CityEvent::RESEARCH_COMPLETE, &CityScreen::_onResearched);
}

void CityScreen::_loadMainScreen() {
    const Timed timed(_loadTimes, "LoadMainScreenTime");
    const std::string measurement = StatTracker::monitoring().begin("cityLoadMainScreen");
    makeHud();
    makeIcons();
    listen(true); // answers that come while the city is loaded would find no bars and no news
    GameCamera::instance()->onPreRender.add(this, &CityScreen::_onPreRender);
    UserManager::user->quests->onQuestAdded.add(this, &CityScreen::onQuestAdded);
    _context->catchup(ServerClock::getOffsetNowFrame());
    _supplies->update(0);
    StatTracker::monitoring().end(measurement);
}

void CityScreen::makeHud() {
    for (const char* part : {"villager_select", "debug", "zone_ui_anchor"}) UIUtil::setUIVisible(_movie, part, false);
    _news = std::make_unique<CityNews>(find("w_notification"));
    _supplies = std::make_unique<SupplyBars>(*this, find("resources"), *_context);
    const auto make = [this](const char* path, void (CityScreen::*click)(), const char* label) {
        return UIUtil::createButton(_movie, path, LocaleManager::text(label), [this, click] { (this->*click)(); });
    };
    _objectivesButton = make("hud_r/hud_quests", &CityScreen::objectivesButtonClick, "quests");
    _citizensButton = make("hud_r/hud_citizens", &CityScreen::villagerClick, "city_citizen");
    _buildButton = make("hud_l/hud_build", &CityScreen::_onBuildClicked, "build_button_label");
    _nextActionButton = UIUtil::createButton(_movie, "hud_button_nextaction", [this] { _onNextActionPressed(); });
    UIUtil::setUITextMultiline(_movie, "hud_button_nextaction/content/message_txt", true);
}

// The first whole frame.
void CityScreen::finishLoad() {
    ScreenManager::instance()->hubScreen->mouseEnabled = true;
    _city->startAsyncPreloading();
    const std::int64_t total = Date::currentTimeMillis() - _loadStartTimeMs;
    _loadTimes.emplace_back("VillagerGenTime", _city->villagerMeshGen->accumulatedGenTime());
    _loadStartTimeMs = 0;
    device::EventParameters report{
        {"TotalTime", std::to_string(total)},
        {"VillagerCount", std::to_string(_city->villagers.size())},
        {"PauseChanged", std::to_string(Shell::pauseChangedCounter - _loadStartPauseChanged)},
        {"FocusChanged", std::to_string(Shell::focusChangedCounter - _loadStartFocusChanged)}};
    std::string text = "Finished city loading after " + std::to_string(total) + " ms:\n";
    for (const auto& [step, time] : _loadTimes) {
        report.emplace_back(step, std::to_string(time));
        text += " " + step + " = " + std::to_string(time) + "\n";
    }
    StatTracker::addDeviceDetails(report);
    StatTracker::monitoring().record("ZolCityLoad", report);
    Log::Warn(text);
    ResourceManager::instance()->printResourceLoadTimes();

    _context->consumeInventoryResources();
    if (!_checkForReturningEvent()) startFirstTutorial();
    startQuestTutorial();
    if (!destroyed() && !TutorialManager::instance()->isTutorialActive()) _checkFullInventory();
}

void CityScreen::startFirstTutorial() {
    if (!CityDefs::startingTutorial || !TutorialManager::instance()->runningTutorials.empty()) return;
    const HubScreen::TabStates from = params<CityScreenCreationParams>().previousState;
    const std::string& tutorial = from == HubScreen::State_Combat  ? cityDefs().combatCityTutorial
                                  : from == HubScreen::State_Shoot ? cityDefs().shooterCityTutorial
                                                                   : "city_tutorial_1";
    TutorialManager::instance()->startTutorial(tutorial, true);
}

// Of the first project that has one, unless another leads the player already.
void CityScreen::startQuestTutorial() {
    TutorialManager& tutorials = *TutorialManager::instance();
    for (const auto& [group, quests] : UserManager::user->quests->questBuckets) {
        for (const Quests::QuestPtr& quest : quests.quests) {
            const QuestDef* def = quest->def();
            if (tutorials.isTutorialActive()) return;
            if (def && def->category == "cs" && !def->resumeTutorial.empty())
                tutorials.startTutorial(def->resumeTutorial, true);
        }
    }
}

void CityScreen::onQuestAdded(const Quests::QuestPtr& quest) {
    const QuestDef* def = quest->def();
    if (!def || def->category != "cs" || Quests::getQuestType(*quest) != QuestType::Story) return;
    _news->_queueNotification(cityDefs().newStoryQuestAlert,
                              ASObject::make({{"quest", LocaleManager::text(def->name)}}),
                              [id = quest->id] { return !UserManager::user->quests->isOpen(id); });
    playSound("kCSNewProject");
}

// ---- every frame

void CityScreen::onUpdate(float dt) {
    _loadTime += dt;
    switch (_loadState) {
    case LoadState::Initial:
        if (_loadTime > dt) _loadState = LoadState::CityLoadNextAsset;
        return;
    case LoadState::CityLoadNextAsset:
        _loadCityAssets();
        _loadState = LoadState::MainScreenLoad;
        return;
    case LoadState::MainScreenLoad:
        _loadMainScreen();
        _city->setBlockInteraction(false);
        _movie->setVisible(true);
        _loadState = LoadState::Finished;
        _loadTime = 0;
        playSound("kCSCloudsPart");
        return;
    case LoadState::Finished: break;
    }
    showScreen(!ScreenManager::instance()->isShowingFullScreenUI());
    if (_loadStartTimeMs != 0) finishLoad();
    if (destroyed()) return; // a tutorial has begun elsewhere; the same below
    fadeClouds(dt);
    checkSession();
    _buildingInfo->onUpdate();
    _cityMixer->onUpdate(dt);
    _mainUpdate(dt);
    if (destroyed()) return;
    openDebugInventory(*this);
    _city->update();
    updateMoveTimer();
    for (const auto& card : _trainedCards) card->update(dt);
    if (isNavFocus()) _news->update(dt);
    if (_levelNotice && !_levelNotice->update(dt)) _levelNotice.reset();
    _hasFocus = getChildren().empty() && !_buildMode && !_city->isMoving();
    _updateQuestButton();
    _updateCitizensButton(dt);
    _updateBuildCount();
}

// Back from the background the server is asked first: the city stands still until it has answered.
void CityScreen::checkSession() {
    if (Shell::pendingResumeCount != 0) {
        if (_context->startBlockMode(CityBlockMode::ResumeSession, 0))
            UIUtil::showBusyCircle([] { return Shell::pendingResumeCount == 0; }, {});
    } else if (_context->getGameEvent() == CityBlockMode::ResumeSession) {
        _context->endBlockMode();
        _context->resumeSession(ServerClock::getOffsetNowFrame());
    }
}

// Round the finger, while it waits for a building or a villager to follow it.
void CityScreen::updateMoveTimer() {
    const bool isHeld = _city->isHoldingMove();
    _moveTimer->targetUnit = isHeld ? _city->getMoveTarget() : nullptr;
    _moveTimer->setVisible(isHeld);
    if (isHeld)
        UIUtil::setProgressBar(UIUtil::findUIElem<MovieClip>(_moveTimer->movieClip, "TimeCircle"),
                               _city->getHoldMoveProgress());
}

void CityScreen::_updateQuestButton() {
    const int done = CityLinks::collectableCityQuests(), open = CityLinks::unfinishedCityQuests();
    _objectivesButton->setCtaState(done > 0 ? Cta::ANIMATED : open > 0 ? Cta::INIT : Cta::OFF);
    _objectivesButton->setCtaText(std::to_string(done > 0 ? done : open));
}

void CityScreen::_updateCitizensButton(float dt) {
    UIUtil::setUIText(_citizensButton->movieClip(), "content/worker_text", std::to_string(_context->villagers.size()));
    _citizensButton->setCtaState(_villagersAtGate > 0 ? Cta::ON : Cta::OFF);
    _citizensButton->setAlert(_villagersAtGate > 0);
    if (_villagersAtGate > 0) _citizensButton->setAlertAnimDelay(cityDefs().citizenButtonPulseDelay);
    _citizensButton->updateAlertDelay(dt);
    _citizensButton->setCtaText(std::to_string(_villagersAtGate));
}

void CityScreen::_updateBuildCount() {
    const std::size_t unlocked = _context->pendingUnitUnlocks.size();
    _buildButton->setCtaState(unlocked > 0 ? Cta::ANIMATED : Cta::INIT);
    if (unlocked > 0) _buildButton->setCtaText(std::to_string(unlocked));
}

void CityScreen::_onNextActionPressed() {
    if (_city) _city->deselectUnit(); // the advice may be about another building
    if (_nextAction) CityWindows::showWay(_nextAction->tutorial);
}

// ---- before and behind other screens

void CityScreen::onScreenShown(bool show) {
    if (_city) _city->showCity(show);
}

// Who leaves the game from here may never come back to it: the server learns what he has.
void CityScreen::pauseScreen(bool paused) {
    const bool isSettled =
        _loadState == LoadState::Finished && _context->getGameEvent() != CityBlockMode::ResumeSession;
    if (paused && isSettled) _context->finishSession(ServerClock::getOffsetNowFrame());
    BaseScreen::pauseScreen(paused);
}

void CityScreen::onNavFocusAdded() {
    GameAudioManager::instance()->continueMusic(kHubMusic, kHubMusicVolume);
    MainHudTopWrapper::show(*this, HubLoop::City, {.backButton = false, .pveEnergy = true});
    if (_buildingInfo && !_buildMode) _buildingInfo->setTarget(_selectedUnit);
    if (_news) _news->show(true);
    PopupDefs::instance()->enqueueUnseenPopups();
}

void CityScreen::onNavFocusRemoved() {
    if (_news) _news->show(false);
}

void CityScreen::onChildDestroyed(BaseScreen& screen) {
    if (screen.isNavFocus() && getParent() && !destroyed()) ScreenManager::instance()->setNavScreen(getParent());
    if (_loadState != LoadState::Finished || destroyed()) return;
    if (dynamic_cast<const CardUpgradeScreen*>(&screen)) _trainedCards.clear();
    const bool wasInventory = dynamic_cast<const InventoryScreen*>(&screen);
    const auto* school = dynamic_cast<const TrainingScreen*>(&screen);
    const bool wasAboutSelected = school && _selectedUnit && school->targetUnit() == _selectedUnit.get();
    if ((wasInventory || wasAboutSelected) && !_city->isMoving()) _city->deselectUnit();
    if (wasInventory || getChildren().size() > 1) return;
    _context->consumeInventoryResources();
    if (std::exchange(_pendingInventoryCheck, false)) _checkFullInventory();
}

void CityScreen::flagInventoryFullCheck() {
    if (auto* city = ScreenManager::instance()->getFirstScreen<CityScreen>()) city->_pendingInventoryCheck = true;
}

// A sale leads on. Only the back key of the phone puts it off, until the next check; makers, who may have more than
// they could ever choose, can close it.
void CityScreen::_checkFullInventory() {
    if (!_context->isInventoryFull()) return;
    const auto popup = PopupScreen::factory({.heading = LocaleManager::text("popup_inventory_full_hdr"),
                                             .body = LocaleManager::text("popup_inventory_full_body"),
                                             .flags = PopupScreen::kShowOKButton,
                                             .bgCancel = DebugOptions::isForDevelopers()});
    ScreenManager::instance()->addScreenAtRoot(popup);
    popup->addResponseCallback(whileAlive(this, [this](unsigned answer) {
        if (answer == PopupScreen::kActionOK) addChild(InventoryScreen::factoryToSell(true));
    }));
}

void CityScreen::onBackPressed() {
    UIUtil::ConfirmationPanelFormated(this, "Exit", "confirm_exit_message", [] { ClientCore::bridge().goToHome(); });
}

void CityScreen::onHubPress() {
    if (_loadState != LoadState::Finished) return;
    if (_buildMode) _cancelPlaceUnit();
    _city->deselectUnit();
    for (const ScreenPtr& child : std::vector(getChildren())) _tryClearScreen(child);
}

// The deepest screens go first; one that stays keeps those below it.
void CityScreen::_tryClearScreen(const ScreenPtr& screen) {
    for (const ScreenPtr& child : std::vector(screen->getChildren())) _tryClearScreen(child);
    if (screen->getChildren().empty() && !screen->destroyed()) screen->onBackPressed();
}

// ---- its end

// When the whole game ends, nobody has destroyed the windows, which refer to the city.
CityScreen::~CityScreen() {
    while (!getChildren().empty()) removeChild(*getChildren().front());
}

void CityScreen::onDestroy() {
    ScreenManager::instance()->hubScreen->mouseEnabled = true;
    if (_city) _city->cancelMoveUnit(true); // what he has in hand asks the city where it may stand
    if (_loadState == LoadState::Finished) _context->finishSession(ServerClock::getOffsetNowFrame());
    StatTracker::endCriticalPoint(false);
    GameAudioManager::instance()->fadeMusic();
    if (_loadingClouds) ResourceManager::instance()->destroyGameObject(*_loadingClouds);
    ResourceManager::instance()->unloadResource(cityDefs().loadingCloudsModel);
    _trainedCards.clear();
    if (_icons) _hideVillagerSelect();
    GameCamera::instance()->onPreRender.remove(this, &CityScreen::_onPreRender);
    UserManager::user->quests->onQuestAdded.remove(this, &CityScreen::onQuestAdded);
    if (_context) {
        listen(false);
        _context->removeSelfListeners();
    }
    if (_cityMixer) _cityMixer->restoreMixer();
    _cityMixer.reset();
    _selectedUnit = _contextUnit = nullptr;
    _city.reset();
    if (_context) _context->dumpEventListeners();
    _news.reset();
    _levelNotice.reset();
    _supplies.reset();
    _icons.reset();
}

} // namespace ZOL
