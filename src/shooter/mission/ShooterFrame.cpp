// The mission from frame to frame: its states, the order of a step, victory and defeat.
#include "core/Log.h"
#include "core/Scratch.h"
#include "defs/TutorialInterests.h"
#include "platform/engine/Clock.h"
#include "player/ShooterUser.h"
#include "player/UserManager.h"
#include "render/camera/GameCamera.h"
#include "shooter/level/SGroup.h"
#include "shooter/level/SMeshLink.h"
#include "shooter/level/SPath.h"
#include "shooter/level/SProp.h"
#include "shooter/level/SSpawnArea.h"
#include "shooter/level/STrigger.h"
#include "shooter/level/SWaypoint.h"
#include "shooter/mission/ModelsInSight.h"
#include "shooter/mission/ShooterManager.h"
#include "shooter/mission/ShooterObjective.h"
#include "shooter/mission/WinCamera.h"
#include "shooter/paths/QrvoSimulator.h"
#include "shooter/player/BulletTrail.h"
#include "shooter/player/ShooterPlayer.h"
#include "shooter/targets/Flyer.h"
#include "shooter/targets/Target.h"
#include "tutorials/model/TutorialManager.h"
#include "ui/InputHandler.h"
#include "ui/LocaleManager.h"

#include <algorithm>
#include <cmath>

namespace ZOL {

using engine::Quaternion;
using engine::Vector3;

namespace {

// Stands for a timer that isn't running. _timeToNextRecord is then not counted at all, while an
// _endTimer of this value lets the mission finish at once.
constexpr SFix kNone = -SFix::One;       // of timers
constexpr SFix kLoseTime = SFix(3.5f);   // s from the defeat to the end
constexpr SFix kLeadInTime = SFix(3.0f); // s
constexpr float kBesideFriend = 1.6f;    // m from where he is seen at first

struct Stage {
    float progress;
    const char* text;
};
// _loadState is the index, so the order here has to follow the steps of loading.
constexpr Stage kStages[] = {
    {0, "sh_load_level"},       {0.3f, "sh_load_lighting"}, {0.4f, "sh_load_navigation"},
    {0.45f, "sh_load_targets"}, {0.65f, "sh_load_player"},  {0.75f, "sh_load_tick"},
    {0.9f, "sh_load_shaders"},  {0.95f, "sh_load_garbage"}, {1, "sh_load_ready"},
};

} // namespace

// One frame: first the clocks, then the work of the current state, and lastTime at the end. There
// are several clocks because slow motion may treat the world and the weapon differently.
void ShooterManager::Update(SFix originalDt) {
    // A long frame is cut short: with a maximum of 0.1 s, a hitch of 0.5 s moves the mission by
    // 0.1 s. A maximum of zero switches this off.
    const SFix dt = defs->maxDeltaTime > SFix::Zero ? std::min(originalDt, defs->maxDeltaTime) : originalDt;
    _frameTime = static_cast<float>(originalDt);
    // Cut like the others but not scaled, so the end timers that count with it take no notice of
    // slow motion.
    realDeltaTime = dt;
    deltaTime = dt * curTimeScale;
    weaponDeltaTime = dt * curWeaponTimeScale;
    const bool clockRuns = _curState == State::LeadIn || !_objectivesDisabled; // the lead-in itself waits for it
    // This and other tests here compare states by their order, so a new state has to be put at the
    // right place in the enum.
    if (_curState >= State::LeadIn && _curState != State::Paused && clockRuns) totalTime += deltaTime;

    // Ahead of the switch, so the new state is already served in this frame. The wish is cleared
    // even when it comes too late to matter.
    if (std::exchange(_isWinForced, false) && _curState < State::FinishingWin) _enterWinState();
    switch (_curState) {
    case State::Loading: _loadUpdate(); break;
    case State::LeadIn: _leadInUpdate(deltaTime); break;
    case State::Active: _activeUpdate(deltaTime); break;
    case State::FinishingWin: _finishingWin(); break;
    case State::FinishingWinBulletCam: _winCamera->_winCamUpdate(deltaTime); break;
    case State::FinishingLose: _finishingLose(); break;
    case State::FinishedBlocked:
        if (result) finish();
        break;
    default: break;
    }
    // After the state's work, because _fixedSteps needs the time of the previous frame.
    lastTime = totalTime;
    TutorialManager::sendInterest(TutorialInterests::kShooterUpdated, nullptr);
}

ShooterManager::LoadState ShooterManager::getLoadState() {
    if (_curState == State::Ready) return {1, "Ready"};
    // A _loadState outside the table counts as no progress.
    const bool isStage = _loadState >= 0 && _loadState < std::int32_t(std::size(kStages));
    const Stage stage = isStage ? kStages[_loadState] : Stage{0, ""};
    // The text is looked up again only when the stage has changed.
    if (_lastLoadLocale != stage.text) {
        _lastLoadLocale = stage.text;
        _cachedLoadLocale = LocaleManager::text(stage.text);
    }
    return {stage.progress, _cachedLoadLocale};
}

// ---- in play

void ShooterManager::_activeUpdate(SFix dt) {
    realTotalTime += _frameTime;
    // Runs down once, asks for a recording and then rests at kNone until somebody sets it again.
    if (_timeToNextRecord >= SFix::Zero) {
        _timeToNextRecord -= dt;
        if (_timeToNextRecord <= SFix::Zero) {
            needRecordFrame = true;
            _timeToNextRecord = kNone;
        }
    }
    _trackTutorial();
    // _rebuildSubsets keeps the dead as long as they aren't disabled, so a target is let go here,
    // once its body has faded. Its colliders are forgotten first.
    modelPool.update(dt, defs->modelFadeOutTime, [this](Target& dead) {
        forgetColliders(dead);
        dead.Disable();
    });
    _updateTimeScale(realDeltaTime);

    if (defs->logicDeltaTime > SFix::Zero) {
        _fixedSteps();
    } else {
        // Before the step, so that _notifyEvents passes the alert on in this same frame.
        _latchAlert(dt);
        _logicStep(dt);
        _updateTargetsVis(SFix::One);
        if (!_objectivesDisabled) {
            curObjective->curTime += deltaTime;
            // After the step, so that whoever died in it already counts for the wave.
            _switchWaves(dt);
        }
    }

    if (!isPaused()) { // a lesson may just have stopped it: then this waits until it goes on
        // Defeat is asked first: when both come true in one frame, the mission is lost.
        if (_isMissionLost()) return _enterLoseState();
        if (isMissionWon()) return _enterWinState();
    }

    _updateTrails(dt);
    thisPlayer->update(weaponDeltaTime);
    // A burst's later shot may have won: the player stands where the bullet's camera sees him.
    if (_curState == State::FinishingWinBulletCam) return _winCamera->_winCamUpdate(deltaTime);
    thisPlayer->visUpdate(weaponDeltaTime, *_viewCamera);
    if (!_gameCamFreeze) {
        // The camera has to be in place first, since _viewDirCheck sends its ray from it.
        _placeGameCamera();
        _viewDirCheck();
        _updateTagging(dt);
    }
    // At the end, so that the recording holds everything this frame has added. A frame that
    // returns early above leaves needRecordFrame set.
    if (needRecordFrame) _recordFrame();
}

void ShooterManager::_trackTutorial() {
    const auto& tutorial = TutorialManager::instance()->activeTutorial;
    const std::string id = tutorial ? tutorial->id : std::string();
    // Once for each lesson that begins, not in every frame. As the id is also remembered when
    // there is no lesson, the same one is noted again if it comes back after a break.
    if (!id.empty() && id != _lastActiveTutorial) _getFrame().actions.emplace_back(ShootAction_Tutorial{id});
    _lastActiveTutorial = id;
}

void ShooterManager::_latchAlert(SFix dt) {
    if (alertMeters.raiseAlert(dt)) {
        addEvent(ShootEventType::Alert, true);
        _refreshGameMusic();
        // The flag tells the two kinds apart in the recording: false for the alert, true for the
        // horde.
        _getFrame().actions.emplace_back(ShootAction_Alert{false});
    }
    if (alertMeters.raiseHorde()) {
        addEvent(ShootEventType::HordeActive, true);
        _getFrame().actions.emplace_back(ShootAction_Alert{true});
    }
}

// Whole steps, as many as fit between the last frame and this one. Alert, horde, waves and the objective's clock stand.
void ShooterManager::_fixedSteps() {
    const SFix step = defs->logicDeltaTime;
    // Counts the step marks that lie before a time. With steps of 0.05 s, a frame from 0.12 to
    // 0.21 s gives 5 - 3 = 2 steps, for the marks at 0.15 and 0.20.
    const auto stepsUntil = [&](SFix time) { return static_cast<int>(std::ceil(static_cast<float>(time / step))); };
    const int before = stepsUntil(lastTime);
    // A lastTime of a whole step or more below zero has no marks to count from, so one step is
    // made.
    const int steps = before < 0 ? 1 : stepsUntil(totalTime) - before;
    for (int i = 0; i < steps; i++) {
        Log::Error("Alert and horde events need to be updated to work with fixed time steps");
        _logicStep(step);
        Log::Error("For fixed step mode spawner disable and waves need to be re-implemeted");
    }
    // How far the time has gone beyond the last mark, as a share of a step: 0.21 s with steps of
    // 0.05 gives 0.2.
    _updateTargetsVis(totalTime % step / step);
}

// The order matters: what triggers and spawners raise is heard in the same step, before anybody
// moves. What targets and bullets raise after that waits for the next step.
void ShooterManager::_logicStep(SFix dt) {
    _updateLogic(dt);
    _notifyEvents();
    rvoSimulator->Update(dt);
    _updateFlyers(dt);
    _updateTargets(dt);
    _updateBullets(dt);
}

void ShooterManager::_updateLogic(SFix dt) {
    // The subsets are only built anew later, in _notifyEvents.
    const auto& allTriggers = getTriggers();
    // The count is taken beforehand, so whatever is added during the loop gets its first update in
    // the next step. Going by index also survives a list that grows and moves.
    for (std::size_t i = 0, count = allTriggers.size(); i < count; i++) allTriggers[i]->Update(dt);
    const auto& allSpawners = getSpawners();
    for (std::size_t i = 0, count = allSpawners.size(); i < count; i++) allSpawners[i]->update(dt);
    for (std::size_t i = 0, count = links.size(); i < count; i++) links[i]->update(dt);
    for (int type = 0; type < static_cast<int>(WaypointType::Count); type++)
        for (SWaypoint* waypoint : getWaypoints(static_cast<WaypointType>(type))) waypoint->update(dt);
    for (SProp* prop : getProps()) prop->update(dt);
}

void ShooterManager::_updateFlyers(SFix dt) {
    Scratch<Flyer*> flyers;
    *flyers = flyerAgents; // one that has arrived takes itself out
    // Looked up again each time, because a flyer updated before may have taken others out of the
    // list too.
    for (Flyer* flyer : *flyers)
        if (std::ranges::find(flyerAgents, flyer) != flyerAgents.end()) flyer->Update(dt);
}

void ShooterManager::_updateTargets(SFix dt) {
    modelsInSight->update();
    const std::vector<Target*>& all = getTargets();
    const std::size_t count = all.size();
    if (_targetsLogicDisabled) {
        for (std::size_t i = 0; i < count; i++)
            if (!all[i]->IsRagdolled()) _animateOnly(*all[i], dt);
    } else {
        for (std::size_t i = 0; i < count; i++) {
            Target& target = *all[i];
            // The dead go on being updated until they are disabled, but their colliders are no
            // longer marked as out of date.
            if (target.escaped || target.disabled) continue;
            if (!target.IsDead()) target.dirtyColliders();
            target.update(dt);
            target.tagUpdate(dt);
        }
    }
    for (const auto& model : looseModels) model->update(dt);
}

// The clips run, and nobody gets anywhere.
void ShooterManager::_animateOnly(Target& target, SFix dt) {
    for (const auto& model : target.models) {
        Vector3 movement;
        Quaternion rotation;
        model->update(dt);
        // Fetched and thrown away: the movement in the clip isn't applied to the target.
        model->getRootMovement(movement, rotation);
    }
}

void ShooterManager::_updateTargetsVis(SFix interpVal) {
    const std::vector<Target*>& all = getTargets();
    for (std::size_t i = 0, count = all.size(); i < count; i++)
        if (!all[i]->escaped) all[i]->visUpdate(interpVal);
}

void ShooterManager::_updateTrails(SFix dt) {
    // The index stays when a trail is taken out, because the next one has moved into its place.
    // Trails that are done are kept in _freeTrails.
    for (std::size_t i = 0; i < _activeTrails.size();) {
        if (!_activeTrails[i]->Update(dt)) {
            i++;
            continue;
        }
        _freeTrails.push_back(std::move(_activeTrails[i]));
        _activeTrails.erase(_activeTrails.begin() + std::ptrdiff_t(i));
    }
}

// ---- events

void ShooterManager::addEvent(ShootEventRef ev, bool persistent) {
    // This copy has to come first: the next line moves the pointer away and would leave null to be
    // stored here.
    if (persistent) persistentEvents.push_back(ev);
    notifyPendingEvents.push_back(std::move(ev));
}

void ShooterManager::_notifyEvents() {
    // What is raised meanwhile only reaches the screen.
    Scratch<ShootEventRef> events;
    *events = notifyPendingEvents;
    // The groups hear all events before anybody else. That may switch groups on or off, and the
    // subsets built next settle which targets, spawners, triggers and paths hear the same events.
    for (const ShootEventRef& event : *events)
        for (SGroup* group : _groups) group->onShootEvent(*event);
    _rebuildSubsets();

    Scratch<Target*> all;
    *all = getTargets();
    // One event goes to everybody before the next one begins, so all hear them in the order in
    // which they happened.
    for (const ShootEventRef& event : *events) {
        if (event->eventType == ShootEventType::GlobalRetreat) globalRetreatActive = true;
        for (Target* target : *all)
            if (!target->escaped && !target->IsDead()) target->onShootEvent(*event);
        for (SSpawnArea* spawner : spawners) spawner->onShootEvent(*event);
        for (STrigger* trigger : triggers) trigger->onShootEvent(*event);
        for (SPath* path : paths) path->onShootEvent(*event);
    }
    if (_tutorialEvents)
        for (const ShootEventRef& event : *events)
            TutorialManager::sendInterest(TutorialInterests::kShooterEvent,
                                          ASObject::make({{"event", Value::of(event)}}));
    // The list was only copied above, so it still holds the events just passed on, followed by
    // those raised meanwhile. All of them go to the screen, and clearing it means that the latter
    // aren't heard in the next step.
    std::ranges::move(notifyPendingEvents, std::back_inserter(uiEvents));
    notifyPendingEvents.clear();
}

// Gathers those who take part now: the default group and every active one. Whoever drops out
// compared with the previous list is disabled, except for the dead whose bodies still lie there.
void ShooterManager::_rebuildSubsets() {
    if (!_needRebuildSubsets) return;
    Scratch<Target*> previous;
    *previous = _targetsSubset;
    _targetsSubset.clear();
    _spawnerSubset.clear();
    _triggerSubset.clear();
    _propSubset.clear();
    for (auto& list : _waypointSubset) list.clear();

    const auto append = [](auto& list, const auto& more) { list.insert(list.end(), more.begin(), more.end()); };
    const auto take = [&](const SGroup& group) {
        append(_targetsSubset, group.targets);
        append(_spawnerSubset, group.spawners);
        append(_triggerSubset, group.triggers);
        append(_propSubset, group.props);
        for (std::size_t type = 0; type < _waypointSubset.size(); type++)
            append(_waypointSubset[type], group.waypoints[type]);
    };
    take(*_defaultGroup);
    for (const SGroup* group : _groups)
        if (group->isActive) take(*group);
    // The highest priority first; equal ones keep the order of their groups.
    std::ranges::stable_sort(_spawnerSubset, std::greater(), &SSpawnArea::priority);
    // Cleared before targets are enabled and disabled below, so that a new request made by one of
    // them isn't lost.
    _needRebuildSubsets = false;
    // Before the dead of former groups are appended, so they don't count for the wave.
    counts.recountWave(_targetsSubset);

    // Who was switched off with his group goes on with it. Those of later waves have lent their models until then.
    for (Target* target : _targetsSubset)
        if (target->disabled && !target->IsDead() && !target->escaped && !target->models.empty()) target->Enable();

    // The dead stay until their bodies are gone.
    for (Target* target : *previous) {
        if (std::ranges::find(_targetsSubset, target) != _targetsSubset.end()) continue;
        if (target->IsDead() && !target->disabled) {
            _targetsSubset.push_back(target);
            continue;
        }
        // Reached by the living whose group is no longer active and by the dead who are disabled
        // already.
        target->Disable();
        _endFocusAttacks(*target);
    }
}

// ---- victory and defeat

void ShooterManager::_switchWaves(SFix dt) {
    const auto stopSpawners = [](const std::vector<SSpawnArea*>& all) {
        // Horde spawners go on, whatever the objective says.
        for (SSpawnArea* spawner : all)
            if (!spawner->isHordeSpawner) spawner->logicActive = false;
    };
    if (!curMission->isWaveMission) {
        if (curObjective->tryDisableSpawners(*this)) stopSpawners(spawners);
        return;
    }
    // During the pause between two waves nothing else is decided here, neither a further change
    // nor the stopping of spawners.
    if (_waves.isPausing()) {
        if (_waves.endPause(dt)) _advanceWave();
        return;
    }
    if (_canSwitchWave()) {
        const ShooterObjectiveDef& next = *_waves.next().objective->def;
        // It is the next wave's objective that asks for the pause, and it needs both switches. Its
        // own delay goes before the default one.
        if (next.enableRestrictions && next.enableDelay)
            _waves.pause(next.enableCustomDelay ? SFix(next.customTimeDelay) : defs->defaultWaveTimeDelay);
        else
            _advanceWave();
    }
    // Each active group is judged by its own objective, which stops the spawners of that group
    // alone.
    for (SGroup* group : _waves.groups())
        if (group->isActive && group->objective->tryDisableSpawners(*this)) stopSpawners(group->spawners);
}

bool ShooterManager::_canSwitchWave() { return !_waves.isLast() && curObjective->isObjectiveWon(*this); }

bool ShooterManager::isMissionWon() {
    // Until the subsets are rebuilt the counts are still those of the former targets, so no
    // victory is read from them.
    return _waves.isLast() && !_needRebuildSubsets && curObjective->isObjectiveWon(*this);
}

bool ShooterManager::_isMissionLost() {
    using Reason = ShooterConditions::ConditionReason;
    // A defeat is final: once noted, the objective isn't asked again and the reason stays.
    if (missionLost) return true;
    const auto reason = curObjective->isObjectiveLost(*this);
    if (!reason) return false;
    // While it isn't clear who takes part, and once a wave is won, only the player's death counts.
    if ((_needRebuildSubsets || _waves.isPausing()) && *reason != Reason::PlayerDead) return false;
    if (*reason == Reason::Unknown) Log::Error("Lost without a reason!");
    lossReason = *reason;
    return missionLost = true;
}

bool ShooterManager::isLastBulletFlying() const {
    return _curState == State::FinishingWinBulletCam && !_winCamera->hasHit();
}

void ShooterManager::cheatForceFinishWin() {
    if (!thisPlayer || _curState < State::Ready || _curState >= State::FinishingWin) return;
    if (isPaused()) resume();
    _isWinForced = true; // lessons ask for it in the middle of a step
}

void ShooterManager::_enterWinState() {
    if (_curState == State::Loading)
        Log::Error("Won mission instantly. Please check your mission over, something is likely borked");
    addEvent(ShootEventType::MissionWon);
    _curState = State::FinishingWin;
    missionWon = true;
    InputHandler::instance()->locked = true;
    _endTimer = defs->noCamEndTime;
    // Last, so that nothing here overwrites a state or a timer which it sets, such as those for
    // the bullet's camera. The defeat below keeps the same order.
    _onBeginFinish(true);
}

void ShooterManager::_enterLoseState() {
    if (_curState == State::Loading)
        Log::Error("Lost mission instantly. Please check your mission over, something is likely borked");
    addEvent(ShootEventType::MissionLost);
    TutorialManager::instance()->destroyActiveTutorial(true);
    endTime = totalTime;
    // The defeat may come in slow motion; both scales go back to normal, so that the end runs at
    // full speed.
    forceTimeScale(SFix::One);
    engine::Clock::setTimeScale(1);
    _curState = State::FinishingLose;
    _endTimer = kLoseTime;
    InputHandler::instance()->locked = true;
    _onBeginFinish(false);
}

void ShooterManager::_finishingWin() {
    _viewCamera->setEnabled(false);
    // The targets move with the scaled time while the timer counts the unscaled one: slow motion
    // stretches their movements, not the wait.
    if (_endTimer != kNone) {
        _updateTargets(deltaTime);
        _endTimer -= realDeltaTime;
    }
    // finish leaves this state in any case, so it is called once from here. The lines below still
    // complete the frame.
    if (_endTimer <= SFix::Zero) finish();
    _updateTargetsVis(SFix::One);
    _updateBullets(deltaTime);
    _updateTrails(deltaTime);
}

void ShooterManager::_finishingLose() {
    _viewCamera->setEnabled(false);
    const bool isPlayerDead = thisPlayer->IsDead();
    if (_endTimer != kNone) {
        // With the player dead the targets stand still, and the camera's fall is all that moves.
        if (!isPlayerDead) _updateTargets(deltaTime);
        _endTimer -= realDeltaTime;
    }
    if (_endTimer <= SFix::Zero) finish();
    if (isPlayerDead) _placeDeathCamera();
}

// He sinks and falls forward, his head aside, and the sights from his eye.
void ShooterManager::_placeDeathCamera() {
    // Goes from 0 to 1 in the first second: the timer starts at 3.5, at 3.0 the share is 0.5, and
    // from 2.5 on it stays at 1.
    const float share = std::min(std::abs(static_cast<float>(_endTimer - kLoseTime)), 1.0f);
    GameCamera* const camera = GameCamera::instance();
    camera->setFieldOfView(engine::lerp(defs->baseFov / thisPlayer->getZoomLevel(), defs->baseFov, share));
    camera->setPosition(thisPlayer->headPos - Vector3::up * share);
    camera->setRotation(Quaternion::euler(thisPlayer->lookDirection + Vector3{25, 0, 60} * share));
}

// Without a result the mission waits in FinishedBlocked, from where Update calls this again as
// soon as there is one.
void ShooterManager::finish() {
    stopAudio();
    engine::Clock::setTimeScale(1); // the last shot may have slowed it; the results don't wait
    if (result) {
        _curState = State::Finished;
        return;
    }
    _curState = State::FinishedBlocked;
    Log::Warn("Blocked on response from server");
}

// The stars are bits, one for each of the three, and those won earlier are kept. A record of 1 and
// a third star won now give 1 | 4 = 5; after a defeat the record is returned as it was.
std::int32_t ShooterManager::calculateStarRating(bool won) {
    thisPlayer->CheckKillingHits();
    thisPlayer->KillstreakConsume();
    const auto record = UserManager::shUser()->missionsData[curCampaign->id];
    std::int32_t stars = record ? record->stars : 0;
    if (!won) return stars;
    for (std::int32_t i = 0; i < 3; i++) {
        if (stars & 1 << i) continue;
        const auto condition = ShooterObjective::getStarCondition(curMission.get(), i);
        // Without a condition the first star is given for the victory itself, the other two not at
        // all. No objective is passed, so a condition looks at the whole mission and not at the
        // last wave.
        if (condition ? condition->IsConditionTrue(nullptr, *this) : i == 0) stars |= 1 << i;
    }
    return stars;
}

// ---- before it begins: the camera travels from those who need help to the player

void ShooterManager::_startLeadIn() {
    engine::Clock::setTimeScale(1);
    _curState = State::LeadIn;
    GameCamera::instance()->SetEnabled(true);
    // No time passes: this puts the camera at the start of its way before the first frame is seen.
    _leadInUpdate(SFix::Zero);
    addEvent(ShootEventType::StartLeadIn);
    // By hand, since the lead-in has no logic steps that would pass the events on.
    _notifyEvents();
}

void ShooterManager::_leadInUpdate(SFix dt) {
    const Target* const friendly = getFirstTargetByCategory(bitOf(TargetCategories::Friendly));
    // With nobody to help there is no journey, and play begins at once.
    if (friendly) {
        for (std::size_t i = 0, count = targets.size(); i < count; i++) _animateOnly(*targets[i], dt);
        // Half way after 1.5 s, at the player after 3 s.
        const float share = engine::clamp(static_cast<float>(totalTime) / 3, 0.01f, 1.0f);
        const Vector3 inside(friendly->getCenterPosition()), way = thisPlayer->headPos - inside;
        // The way starts 1.6 m from the friend's centre towards the player. If the player stands
        // nearer than that, it starts at his head instead of behind it.
        const Vector3 beside = inside + way.normalized() * std::min(kBesideFriend, way.length());
        GameCamera::instance()->setPosition(engine::lerp(beside, thisPlayer->headPos, share));
        if (totalTime < kLeadInTime) return;
    }
    _goActive();
    addEvent(ShootEventType::EndLeadIn);
}

void ShooterManager::_goActive() {
    // The time of play starts from zero, so the seconds of the lead-in don't count against time
    // limits.
    totalTime = SFix::Zero;
    _viewCamera->setEnabled(true);
    engine::Clock::setTimeScale(1);
    _curState = State::Active;
    GameCamera::instance()->SetEnabled(true);
    // So that lookAtTarget is known before the first active frame asks for it.
    _viewDirCheck();
}

// ---- what the player sees

void ShooterManager::_placeGameCamera() {
    GameCamera* const camera = GameCamera::instance();
    // Zoom narrows the view: a base of 60 degrees at zoom 2 gives 30.
    camera->setFieldOfView(defs->baseFov / thisPlayer->getZoomLevel());
    camera->setPosition(thisPlayer->headPos);
    camera->setRotation(Quaternion::euler(thisPlayer->getRotation()));
}

void ShooterManager::_viewDirCheck() {
    const bool hasInsight =
        thisPlayer->IsAbilityActive() && thisPlayer->GetAbility() == ShooterWeaponsStatsDef::Ability::Insight;
    const engine::Ray ray = GameCamera::instance()->getRayAtViewportPoint({0.5f, 0.5f, 0.5f});
    // The colliders along the ray are brought up to date first, or the hits would be those of old
    // positions.
    _refreshColliders(ray, defs->maxBulletRay);

    lookAtTarget = nullptr;
    Scratch<Target*> seen;
    const auto hits = getAllHits(defs->maxBulletRay, kShotExcludes);
    // -1 when the ray meets nothing. Otherwise the first hit counts as the closest, so this and
    // lookAtTarget rely on the hits coming in order of distance.
    distanceToClosestHit = hits.empty() ? -1 : hits.front().distance;
    for (const engine::RayHit& hit : hits) {
        Target* const target = colliderToTarget[hit.collider.get()];
        // What belongs to no target is passed over, and a target hit on several colliders is taken
        // once.
        if (!target || std::ranges::find(*seen, target) != seen->end()) continue;
        if (!lookAtTarget) lookAtTarget = target;
        seen->push_back(target);
    }
    // With Insight everyone along the ray is tested, not just the first one, so those who stand
    // behind others are reached too.
    if (hasInsight)
        for (Target* target : *seen) target->InstinctTest(ray);
}

} // namespace ZOL
