/*
 * Turns elapsed time into frames of one cached battle state, which is built on first use and only
 * moves forward; to go back, the state is dropped and simulated again from frame 0. updateSim runs
 * frames in the Battle state and counts down the preparation time in PreWave. When a wave change
 * pauses the battle, the caller leads it on: setWaveInited, then the countdown or skipPreBattle,
 * then setPreWaveComplete.
 */
#include "battle/sim/BattleSim.h"

#include "battle/sim/DbgReplaySeq.h"
#include "battle/units/BattleWaveDef.h"
#include "defs/BattleDefs.h"
#include "defs/BattleMode.h"
#include "defs/UnitClass.h"
#include "defs/UnitDefs.h"
#include "rules/BattleResult.h"

namespace ZOLBattle {

BattleSim::BattleSim(DataSetRef dataSet)
    : _battleDef(std::make_shared<BattleDef>()), _userPlayerActions(std::make_shared<BattleActionFrame::List>()),
      _dataSet(std::move(dataSet)) {}

// Defined here because the header merely declares DbgReplaySeq, and its unique_ptr needs the full
// type to destroy it.
BattleSim::~BattleSim() = default;

// The editor state is built from the def, so it is dropped here and built again by the next
// getSetupState. A null battleData removes the data set before.
bool BattleSim::setBattleDef(const BattleDef& battleDef, const BattleData* battleData) {
    _battleDef = battleDef.clone();
    _battleData = battleData ? battleData->clone() : nullptr;
    _cachedEditorState = nullptr;
    return true;
}

bool BattleSim::startBattle(const BattleRunParams& runParams, const BattleActionFrame::List* playerActions,
                            const BattleActionFrame::List* localActions) {
    if (isRunning()) return false;
    if (!_dataSet) throw NullReferenceError("a battle without game data");
    // The lists may be those of the battle before.
    const auto copyOf = [](const BattleActionFrame::List* list) {
        return list ? std::optional(BattleActionFrame::cloneFrames(*list)) : std::nullopt;
    };
    // Both copies are taken before resetBattle, which empties _localActions: a caller that passes
    // that very list would otherwise start without its local actions.
    auto ofPlayers = copyOf(playerActions), local = copyOf(localActions);
    // A start with no completed battle before it skips the reset and keeps a server list set
    // earlier. After a completed battle that list is replaced, so it must be set again once
    // startBattle returns.
    if (_complete) resetBattle();
    _sharedClientEventMonitor = nullptr;
    _dbgReplaySeq = nullptr; // of the battle before
    _runParams = runParams.clone();
    _rbandMods = _dataSet->battleDefs->buildRBandModList(_runParams._rband);
    _battleDef->_randomSeed = _runParams._randSeed;
    if (ofPlayers) _userPlayerActions = std::make_shared<BattleActionFrame::List>(std::move(*ofPlayers));
    if (local) _localActions = std::move(*local);
    _started = true;
    // Asks for the current state, which sets it up and runs frame 0. The seed, the mods and the
    // actions must be in place before this line.
    _setSimState(SimState::PreWave);
    advanceSim(0);
    return true;
}

bool BattleSim::resetBattle() {
    _sharedClientEventMonitor = nullptr;
    _pendingFrame = _simCurFrame = _serverMaxFrame = _adjFrameAccum = 0;
    _cachedCurState = nullptr;
    _cachedEditorState = nullptr;
    _started = _complete = _replay = _cu = false;
    _simState = SimState::None;
    _userPlayerActions = std::make_shared<BattleActionFrame::List>(); // the old one may be the server's
    _pendingPlayerActions.clear();
    _localActions.clear();
    _runParams.reset();
    _rbandMods = nullptr;
    _dbgLog.reset();
    return true;
}

// ---- moving forward

void BattleSim::updateSim(std::int64_t deltaFrames) {
    if (_simState == SimState::Battle) {
        advanceSim(deltaFrames);
    } else if (_simState == SimState::PreWave) {
        // If a frame lasted 0.05 s, 20 frames would take 1 s off. What goes below zero is dropped,
        // not carried into the battle.
        _preBattleTime -= Fix64(deltaFrames) * BattleDefs::kFrameTime;
        if (_preBattleTime > Fix64::Zero) return;
        _preBattleTime = Fix64::Zero;
        _simState = SimState::PreWaveReady;
    }
}

void BattleSim::advanceSim(std::int64_t deltaFrames) {
    advanceSim(deltaFrames, _dataSet ? _dataSet->battleDefs->maxIntegrateFrames : 15);
}

void BattleSim::advanceSim(std::int64_t deltaFrames, std::int64_t maxIntegrateFrames) {
    std::int64_t target = _simCurFrame + deltaFrames;
    if (live() && _dataSet) target = paceToServer(target);
    if (target < 0 || target == _simCurFrame) return;
    // With a cap of 15, frame 100 and 40 elapsed frames give 115; the other 25 are dropped and not
    // made up later.
    if (target >= _simCurFrame + maxIntegrateFrames) _pendingFrame = target = _simCurFrame + maxIntegrateFrames;

    const BattleState& state = seekFrame(target);
    // The state may stop before the target, at the end of the battle or at a wave pause, so the
    // frame reached is read back.
    _simCurFrame = state._curFrame;
    if (state._battleComplete)
        _complete = true;
    else if (state._wavePaused && _simState == SimState::Battle)
        _simState = SimState::WaveInit;
}

// Never past what the server has confirmed. Far behind it the battle runs fast; early in a battle it gains a frame now
// and then.
std::int64_t BattleSim::paceToServer(std::int64_t target) {
    const BattleDefs& defs = *_dataSet->battleDefs;
    // With a threshold of 30, a step of 5 and 200 frames confirmed, a target of 150 is below 170
    // and becomes 155.
    if (target < _serverMaxFrame - defs.dbgFastSpeedupFramesThresh) {
        target += defs.dbgFastSpeedupFrames;
    } else if (target < defs.dbgSpeedupFramesThresh && ++_adjFrameAccum >= defs.dbgSpeedupAccumFrames) {
        // The counter counts calls, not frames: with dbgSpeedupAccumFrames at 10, the tenth early
        // call adds one frame and the count starts over.
        _adjFrameAccum = 0;
        target++;
    }
    return std::min(target, _serverMaxFrame);
}

// For an earlier frame the state is returned as it stands. Once _cachedCurState has been dropped,
// the next seek simulates again from frame 0 towards the frame asked for.
BattleState& BattleSim::seekFrame(std::int64_t frame) {
    if (!_cachedCurState) {
        _cachedCurState = std::make_unique<BattleState>(_dataSet);
        _cachedCurState->setShareClientEventMonitor(_sharedClientEventMonitor);
    }
    if (!_cachedCurState->_battleComplete && _cachedCurState->_curFrame < frame)
        _cachedCurState->seekFrame(*this, frame, _runParams._pauseOnWaveChange);
    return *_cachedCurState;
}

// setupWave counts when the state is built; later calls return the same state until setBattleDef
// or resetBattle drops it.
BattleState& BattleSim::getSetupState(std::int32_t setupWave) {
    if (!_cachedEditorState) {
        _cachedEditorState = std::make_unique<BattleState>(_dataSet);
        _cachedEditorState->_initState(*this, setupWave);
        _simCurFrame = -1;
    }
    return *_cachedEditorState;
}

void BattleSim::setServerUserActions(std::shared_ptr<BattleActionFrame::List> actionsList) {
    // Null becomes an empty list, since other code follows _userPlayerActions without a check.
    _userPlayerActions = actionsList ? std::move(actionsList) : std::make_shared<BattleActionFrame::List>();
}

// ---- between waves

void BattleSim::_setSimState(SimState state) {
    BattleState& current = getCurState();
    _simState = state;
    if (state == SimState::PreWave)
        _preBattleTime = current._curBattleMode ? current._curBattleMode->prepTime : Fix64::Zero;
    else if (state == SimState::Battle)
        current.resumeWave();
}

void BattleSim::skipPreBattle() {
    if (isRunning() && _simState == SimState::PreWave) _simState = SimState::PreWaveReady;
}

void BattleSim::setWaveInited() {
    if (isRunning() && _simState == SimState::WaveInit) _setSimState(SimState::PreWave);
}

void BattleSim::setPreWaveComplete() {
    if (isRunning() && _simState == SimState::PreWaveReady) _setSimState(SimState::Battle);
}

MonitorEvents& BattleSim::eventMonitor() {
    if (!_sharedClientEventMonitor) {
        _sharedClientEventMonitor = std::make_shared<MonitorEvents>();
        // A monitor made before the state is handed over by seekFrame; one made after it must be
        // passed on here.
        if (_cachedCurState) _cachedCurState->setShareClientEventMonitor(_sharedClientEventMonitor);
    }
    return *_sharedClientEventMonitor;
}

// ---- editor and debugging

Text BattleSim::getNodeEditorBtreeId() const {
    if (!_battleDef) return {};
    // The first defender with an override wins over the scenario's tree, and that one over the
    // tree of wave 0.
    for (const BattlePlayer& player : _runParams._battlePlayers) {
        if (!player._isAttacker && !player._aiOverride.isNull()) return player._aiOverride;
    }
    const auto scenario = _dataSet ? _dataSet->battleDefs->getBattleScenario(_runParams._scenarioID) : nullptr;
    if (scenario && !scenario->btree.isNull()) return scenario->btree;
    const auto wave = _battleDef->getWave(0);
    return wave ? wave->getBTree() : Text();
}

bool BattleSim::_editorCanPlaceUnit(const UnitDefs& unitDefs, std::string_view unitType, std::int32_t x, std::int32_t y,
                                    std::int32_t visRot, bool setupPhase, std::int32_t setupWave) {
    const BattleState& state = setupPhase ? getSetupState(setupWave) : getCurState();
    if (state._battleComplete) return false;
    const auto unit = unitDefs.getUnitDef(UnitClassIdentifier::buildFromLegacyId(unitType), *_dataSet);
    return unit && state.canPlaceSquadGrid(unit->footprintW, unit->footprintH, x, y, visRot, -1);
}

bool BattleSim::_editorCanPlaceSquad(const UnitDefs& unitDefs, const BattleSquadDef& squadDef, bool setupPhase,
                                     std::int32_t setupWave, bool /*trySurround*/, std::int32_t& x, std::int32_t& y,
                                     std::int32_t visRot) {
    const BattleState& state = setupPhase ? getSetupState(setupWave) : getCurState();
    if (state._battleComplete) return false;
    std::int32_t footprintW = 0, footprintH = 0;
    for (const UnitTypeCount& entry : squadDef._unitTypeCounts) {
        const auto unit = entry.count > 0 ? unitDefs.getUnitDef(entry.id, *_dataSet) : nullptr;
        if (!unit) continue;
        // The squad's area takes the largest width and the largest height among its units: 2x1 and
        // 1x3 give 2x3.
        footprintW = std::max(footprintW, unit->footprintW);
        footprintH = std::max(footprintH, unit->footprintH);
    }
    // A squad without known units has no area and is accepted unchecked. Otherwise the given spot
    // is tried first, and a search follows if that fails.
    return footprintW < 1 || state.canPlaceSquadGrid(footprintW, footprintH, x, y, visRot, squadDef._squadID) ||
           state.tryFindSquadPlacement(footprintW, footprintH, x, y, visRot, squadDef._squadID);
}

bool BattleSim::debugReplay() {
    _sharedClientEventMonitor = nullptr;
    _battleDef->_randomSeed = _runParams._randSeed;
    _started = _replay = true;
    _complete = _cu = false;
    _pendingFrame = _adjFrameAccum = _simCurFrame = 0;
    // The run parameters and both action lists stay, as they are the recording. If the state
    // stayed too, the seek to frame 0 would not rewind it.
    _cachedCurState = nullptr;
    _dbgLog.reset();
    _setSimState(SimState::Battle);
    return true;
}

ObjectRef BattleSim::serialize() {
    return ASObject::make({{"battleDef", _battleDef->encodeJSON()},
                           {"runParams", _runParams.serialize()},
                           {"pactions", BattleActionFrame::encodeList(*_userPlayerActions)},
                           {"state", getCurState().serialize()}});
}

ObjectRef BattleSim::serializeAnalytics() { return getCurState().serializeAnalytics(*this); }

} // namespace ZOLBattle
