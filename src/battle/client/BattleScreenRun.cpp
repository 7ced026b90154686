// A battle from its first frame to its end: what the screen does meanwhile, its pause, and the check that it computes
// the same here and elsewhere.
#include "battle/client/BattleScreen.h"
#include "battle/client/CombatPauseScreen.h"
#include "battle/client/PostCombatModalScreenCA.h"
#include "battle/editor/BattleEditor.h"
#include "battle/sim/BattleDeterminismVerifyTask.h"
#include "battle/sim/BattleUnit.h"
#include "battle/units/BattleWaveDef.h"
#include "core/Log.h"
#include "core/WhileAlive.h"
#include "defs/BattleCampaignDef.h"
#include "defs/BattleScenario.h"
#include "defs/TutorialInterests.h"
#include "defs/UnitClass.h"
#include "platform/engine/Clock.h"
#include "platform/movie/Stage.h"
#include "player/StatTracker.h"
#include "player/UserManager.h"
#include "render/GameAudioManager.h"
#include "rules/BattleResult.h"
#include "tutorials/model/TutorialManager.h"
#include "ui/LocaleManager.h"
#include "ui/PopupScreen.h"
#include "ui/ScreenManager.h"
#include "ui/UIUtil.h"

#include <atomic>

namespace ZOL {

using ZOLBattle::BattleSim;
using ZOLBattle::BattleState;
using SimState = BattleSim::SimState;

// ---- frames

void BattleScreen::onUpdate(float dt) {
    if (!initialised) return;
    _preview._updateDyingPreviewUnits();
    if (_dbgSimReplay) return _dbgSimReplay->update();
    if (_args.pvp)
        _updatePVPBattle();
    else if (_battle && !gamePaused)
        _battle->update();
    if (_battle && !gamePaused) _preview._updatePreviewAOE(engine::Clock::frameTime() * _battle->getTimeScale());
    _cardSlotsUI->onUpdate(dt);
    if (_screenMode == ScreenMode::Edit) _editor->onUpdate();
    _checkVerifyDeterminismCompletion();
    if (!_battle) return;
    const BattleSim& sim = _battle->getBattleSim();
    if (sim._started) TutorialManager::sendInterest(TutorialInterests::kBattleLoaded, nullptr);
    if (sim._complete && _showResultsScreen) showResults(dt);
    if (_isLastMinute) showLastMinute(dt);
}

// The camera stands: what lies over the field can be placed.
void BattleScreen::_onCamLateUpdate(engine::Camera&) {
    _camera->update(_screenMode == ScreenMode::Play && (gamePaused || (_battle && _battle->isPaused())));
    if (_dbgSimReplay) return _updateDbgSimReplayBattleUI();
    if (!_battle) return;
    if (_screenMode == ScreenMode::Play && _battle->isRunning()) {
        updateHud(_battle->getBattleSim().getCurState());
        advancePhase();
    }
    _updateBattleUI();
    _battle->lateUpdate();
}

// Before the battle and between its waves the simulation waits for the screen.
void BattleScreen::advancePhase() {
    BattleSim& sim = _battle->getBattleSim();
    const auto timeLeft = static_cast<float>(sim._preBattleTime);
    switch (sim._simState) {
    case SimState::WaveInit: {
        BattleState& state = sim.getCurState();
        if (const auto wave = _dbgBattleDef->getWave(state._curWave)) _initPlayBattleWaveAssets(sim, state, *wave);
        _showPreBattleElem(true, timeLeft);
        _resetUnitsUI(); // each wave counts its units anew
        return sim.setWaveInited();
    }
    case SimState::PreWave: return _showPreBattleElem(true, timeLeft);
    case SimState::PreWaveReady:
        _showPreBattleElem(false, 0);
        sim.setPreWaveComplete();
        return TutorialManager::sendInterest(TutorialInterests::kBattleStarted, nullptr);
    default: return;
    }
}

void BattleScreen::_initPlayBattleWaveAssets(const BattleSim& sim, BattleState& bstate,
                                             const ZOLBattle::BattleWaveDef& wave) {
    _setupBattleMapEnv(bstate.getVisualMapEnvID());
    _setupBattleCamera(wave._gridX, wave._gridY);
    _resources->_preloadWave(sim, bstate, wave);
}

void BattleScreen::CreateResultsScreen(const BattleState& state) {
    const auto& [own, others] = _isAttacker() ? std::tie(state._missionState._atkStats, state._missionState._opStats)
                                              : std::tie(state._missionState._opStats, state._missionState._atkStats);
    const auto results = PostCombatModalScreenCA::factory({.won = _result.won,
                                                           .draw = _result.draw,
                                                           .timeover = _result.timeover,
                                                           .numStars = _result.numStars,
                                                           .kills = others._unitsDead,
                                                           .unitsDeployed = own._unitsDeployed,
                                                           .scenario = _args.scenario,
                                                           .campaignDef = campaignDef(),
                                                           .eventMatchInfo = _args.eventMatchInfo});
    addChild(results);
    results->showScreen(false);
}

void BattleScreen::showResults(float dt) {
    _notificationDelay -= dt;
    if (_notificationDelay > 0) return;
    _showResultsScreen = false;
    showOutcome(false);
    auto* results = getFirstChild<PostCombatModalScreenCA>();
    if (!results) return;
    for (const char* part : {"root_play_top", "root_play_bottom", "mission_pvp"})
        UIUtil::setUIVisible(_movie, part, false);
    results->showScreen(true);
    TutorialManager::sendInterest(TutorialInterests::kShowMissionResults, nullptr);
}

void BattleScreen::showLastMinute(float dt) {
    const auto banner = UIUtil::findUIElem<movie::MovieClip>(_rootPlayCenter, "last_minute");
    if (!banner) return;
    if (!_lastMinutePlaying) {
        banner->setVisible(true);
        UIUtil::setUIText(_rootPlayCenter, "last_minute/label", LocaleManager::text("combat_last_minute"));
        banner->gotoAndPlay(1);
        _lastMinutePlaying = true;
    } else if (_LastMinuteTimer <= 0) {
        banner->setVisible(false);
    }
    _LastMinuteTimer -= dt;
}

// ---- begin and end

void BattleScreen::_onBattleStarted() {
    BattleSim& sim = _battle->getBattleSim();
    BattleState& state = sim.getCurState();
    if (const auto wave = sim._battleDef->getWave(0)) _initPlayBattleWaveAssets(sim, state, *wave);
    _resources->_preloadResourcesForDeck(*state._atkDeck);
    _resources->_preloadResourcesForDeck(*state._opDeck);
    _resetUI();
    _showDeployZone(false);
    UIUtil::setUIVisible(_movie, "back_btn", _replay); // to its end
    sim.addEventMonitor(this, &BattleScreen::_onBattleMonitorEventCallback);
}

void BattleScreen::_onBattleMonitorEventCallback(BattleState&, ZOLBattle::MonitorEvents::Type eventType,
                                                 ZOLBattle::BattleUnit* unit) {
    if (eventType != ZOLBattle::MonitorEvents::Type::kUnitDied || !unit) return;
    TutorialManager::sendInterest(TutorialInterests::kUnitDied,
                                  ASObject::make({{"target", unit->_unitClass->id.baseType}}));
}

// `sim` is null when the battle was reset.
void BattleScreen::_onBattleStoppedCallback(BattleSim* sim) {
    if (sim && sim->getCurState()._battleComplete && !_replay && !isTrial()) reportEnd(*sim);
    StatTracker::endCriticalPoint(false);
    if (_drag) _cardDragEnd({}, false);
    _popupMessage->setVisible(false);
    _preview.clear();
    _resetCards();
    _resetUnitsUI();
    UIUtil::setUIVisible(_movie, "root_play_bottom", false);
    _isLastMinute = false;
    UIUtil::setUIVisible(_rootPlayCenter, "last_minute", false);
    _showPreBattleElem(false, 0);
    if (!sim) return;
    sim->removeEventMonitor(this, &BattleScreen::_onBattleMonitorEventCallback);
    const BattleState& state = sim->getCurState();
    if (!state._battleComplete) return;

    const bool isUserAttacker = _isAttacker();
    const ZOLBattle::BattleResult result = state.buildUserResult(isUserAttacker);
    updateObjectiveUI(true);
    TutorialManager::sendInterest(TutorialInterests::kBattleEnded, nullptr);
    TutorialManager::sendInterest(result.won ? TutorialInterests::kBattleWon : TutorialInterests::kBattleLost, nullptr);
    GameAudioManager::instance()->stopMusic();
    const bool isReplay = std::exchange(_replay, false); // the server has heard of it
    if (isTrial()) return showTrialEnd(result);
    if (!isReplay) {
        _result = result;
        CreateResultsScreen(state);
        showOutcome(true);
    }
    _showReplayBtn(false);
}

// Before all else that is sent when a battle ends, statistics and what lessons tell: behind them it would wait for
// their answer, and a server that hangs then would cost the victory.
void BattleScreen::reportEnd(BattleSim& sim) {
    _report->end(sim, sim.getCurState().buildUserResult(_isAttacker()), [this](const ASObject* reply) {
        if (auto* results = getFirstChild<PostCombatModalScreenCA>()) results->onEndBattleResult(reply);
    });
}

// It would bring nothing.
void BattleScreen::endRefused() {
    if (!_battle || !_battle->isRunning()) return;
    _battle->resetBattle();
    PopupScreen::showMessage(LocaleManager::text("battle_refused_hdr"), LocaleManager::text("battle_refused_body"),
                             whileAlive(this, [this](unsigned) { _backFromBattleButton(); }),
                             PopupScreen::kShowOKButton);
}

CostSet BattleScreen::cost() const {
    const auto mission = campaignDef();
    return mission ? mission->cost : CostSet();
}

// True in everything but a live battle, which the other player may have begun.
bool BattleScreen::_isAttacker() const {
    return !_args.pvp || !_matchInfo || _matchInfo->_atkID == UserManager::user->userID();
}

void BattleScreen::resetBattleBtnPressed() {
    if (_battle) _battle->resetBattle();
}

void BattleScreen::viewReplayBtnPressed() {
    if (!_battle || !_battle->debugReplay([this](BattleSim* sim) { _onBattleStoppedCallback(sim); })) return;
    armRun();
    _replay = true;
    _onBattleStarted();
}

void BattleScreen::_backFromBattleButton() {
    if (_replay && _battle) {
        BattleSim& sim = _battle->getBattleSim();
        while (_battle->isRunning()) {
            sim.setWaveInited(); // between two waves it waits for this screen
            sim.skipPreBattle();
            sim.setPreWaveComplete();
            _battle->_updateBattleSim();
        }
        return;
    }
    const auto leave = [this] {
        StatTracker::endCriticalPoint(false);
        backToHub(homeOf(campaignDef().get(), _args.eventMatchInfo != nullptr), _report != nullptr);
    };
    if (_editor) return _editor->presets.askToDrop(leave);
    leave();
}

BattleScreen::Home BattleScreen::homeOf(const BattleCampaignDef* mission, bool isOfEvent) {
    return isOfEvent ? Home::Rivals : mission && mission->cityEvent ? Home::City : Home::Campaign;
}

void BattleScreen::backToHub(Home home, bool hasFought) {
    ScreenManager::instance()->destroyAllScreens();
    const bool toCity = home == Home::City; // which goes on with the attack
    const auto opens = !toCity     ? ASObject::make({{"opens", home == Home::Rivals ? "rivals" : "campaign"}})
                       : hasFought ? ASObject::make({{"eventState", "fought"}})
                                   : ASObject::make();
    const auto params = ASObject::make({{"initState", toCity ? "State_Village" : "State_Combat"}, {"initData", opens}});
    ScreenManager::instance()->addScreenAtRoot(
        UIUtil::reflectScreenSlow("HubScreen", "UI/MainHud.swf:MainScreen", true, params.get()));
}

void BattleScreen::cheatWinBattle() {
    using MissionType = BattleSim::MissionType;
    if (_battle)
        _battle->getBattleSim().debugForceComplete(_args.scenario ? _args.scenario->missionType : MissionType::Destroy);
}

// ---- pause

void BattleScreen::onBackPressed() {
    if (_screenMode == ScreenMode::Edit) return _editor->onBackPressed();
    const bool waitsForPlayer =
        _loadingState == LoadingState::FindingMatch || _loadingState == LoadingState::WaitingReady;
    if (waitsForPlayer || (_backButton && _backButton->visible())) return _backFromBattleButton();
    if (_pauseButton && _pauseButton->visible()) pause();
}

// No window opens over those: it would hide their arrow.
bool BattleScreen::isLesson() { return !TutorialManager::instance()->runningTutorials.empty(); }

// While it runs, and nobody else is in it.
bool BattleScreen::canWait() const {
    return !_args.pvp && _battle && _battle->getBattleSim()._started &&
           !_battle->getBattleSim().getCurState()._battleComplete;
}

void BattleScreen::pauseScreen(bool paused) {
    if (paused && !canWait()) return;
    if (paused) pause();
    BaseScreen::pauseScreen(paused);
}

void BattleScreen::pause() {
    if (!canWait() || isLesson()) return;
    auto window = _pauseWindow.lock();
    if (!window || window->isLeft()) {
        _pauseWindow = window = CombatPauseScreen::factory(*this);
        addChild(window);
    }
    window->enableForfeit(_pauseButton && _pauseButton->enabled() && _pauseButton->visible());
    BaseScreen::pauseScreen(true);
    gamePaused = true;
}

// Above the hand, where he looks, and not over the fight.
void BattleScreen::firePopupMessage(const std::string& msg) {
    if (!_battle || !_battle->isRunning() || !_popupMessage || !_popupMessage->stage()) return;
    constexpr float kScale = 0.75f, kAboveCards = 115;
    constexpr int kLastSecond = 16; // the frame with which it begins
    const auto textHolder = std::dynamic_pointer_cast<movie::MovieClip>(_popupMessage->childAt(0));
    UIUtil::setUIText(textHolder, "txt", msg);
    const movie::Point size = UIUtil::getGlobalScreenSize(_popupMessage->stage());
    const auto cards = _rootPlayBottom->child("card_anchor");
    const movie::Point place =
        _popupMessage->parent()->globalToLocal({size.x / 2, cards->localToGlobal({0, -kAboveCards}).y});
    _popupMessage->setPosition(place.x, place.y);
    _popupMessage->setScale(kScale, kScale);
    _popupMessage->setVisible(true);
    _popupMessage->gotoAndPlay(kLastSecond);
    _popupMessage->parent()->addChild(_popupMessage); // on top
}

// ---- is it the same everywhere?

struct BattleScreen::Verification {
    ZOLBattle::BattleDeterminismVerifyTask task;
    std::string report; // written before `isComplete`
    std::atomic<bool> isComplete = false;
    std::jthread thread; // last: it ends before the rest goes
};

void BattleScreen::verifyDeterminism() {
    if (_verification || !_battle) return;
    const auto check = _verification = std::make_shared<Verification>();
    const auto askServer = [&](BattleSim& sim, bool isAttacker) {
        const ObjectRef battle = ZOLBattle::BattleUtils::createVerifyObj(sim, nullptr, isAttacker, false);
        CallArgs args;
        for (const char* key : {"battleParams", "battleActions", "verifyFrame", "verifyData", "battleVer"})
            args.emplace_back(key, battle->get(key));
        Gateway::instance()->callAsUser(
            "battle/verifyBattleDeterminism", std::move(args),
            whileAlive(check, [check = check.get()](GatewayCall&,
                                                    const Value& r) { check->task._onVerifyServerDeterminism(r); }),
            whileAlive(check, [check = check.get()](GatewayCall&, const Value&) {
                check->task._onVerifyServerDeterminismFail();
            }));
    };
    check->task.init(
        _battle->getBattleSim(), _isAttacker(),
        [check = check.get()](const std::string& report, bool) {
            check->report = report;
            check->isComplete = true;
        },
        askServer);
    check->thread = std::jthread([check = check.get()](std::stop_token stop) { check->task.exec(std::move(stop)); });
    Log::Info("Verifying determinism check...");
}

void BattleScreen::_checkVerifyDeterminismCompletion() {
    if (!_verification || !_verification->isComplete) return;
    Log::Info(_verification->report);
    if (_editor) UIUtil::InfoPanel(nullptr, LocaleManager::text("dbg verify"), _verification->report);
    _verification = nullptr;
}

} // namespace ZOL
