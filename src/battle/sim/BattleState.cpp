// Setting a battle up, and the order of one frame.
#include "battle/sim/BattleState.h"

#include "battle/ai/BattleBotPlayer.h"
#include "battle/sim/BattleItemFactory.h"
#include "battle/sim/BattleSim.h"
#include "battle/sim/BattleUnitFactory.h"
#include "battle/sim/CardDeck.h"
#include "battle/sim/DbgReplaySeq.h"
#include "battle/sim/DebugVisAOEHit.h"
#include "battle/sim/KnockBack.h"
#include "battle/sim/ParticleState.h"
#include "battle/sim/UIState.h"
#include "battle/units/BattleWaveDef.h"
#include "battle/units/DeployZone.h"
#include "battle/units/PathFinder.h"
#include "battle/units/ProjectileFactory.h"
#include "battle/units/TriggerSource.h"
#include "core/Log.h"
#include "defs/BattleCampaignDef.h"
#include "defs/BattleDefs.h"
#include "defs/BattleMode.h"
#include "defs/CardDefs.h"
#include "defs/UnitDefs.h"

namespace ZOLBattle {

BattleState::BattleState(DataSetRef dataSet)
    : _unitFactory(std::make_unique<BattleUnitFactory>()), _projFactory(std::make_unique<ProjectileFactory>()),
      _itemFactory(std::make_unique<BattleItemFactory>()), _pathFinder(std::make_unique<PathFinder>()),
      _opDeck(std::make_unique<CardDeck>()), _atkDeck(std::make_unique<CardDeck>()),
      _uiState(std::make_unique<UIState>()), _particleState(std::make_unique<ParticleState>()),
      _dataSet(std::move(dataSet)) {
    // Without a data set the two attack values below keep their defaults.
    if (!_dataSet) return;
    const UnitCommon& common = *_dataSet->unitDefs->unitCommon;
    _elevationBonusAtkMult = common.elevationAtkMult;
    _maxAttackHeight = common.maxAttackHeight;
}

BattleState::~BattleState() = default;

// ---- set-up

void BattleState::_initState(BattleSim& sim, std::int32_t setupWave) {
    const BattleRunParams& params = sim._runParams;
    _sharedClientEventMonitor = sim._sharedClientEventMonitor;
    _random = {};
    _random.init(sim._battleDef->_randomSeed);
    // A second sequence from the same seed: numbers drawn from one do not shift the other.
    _visRandom = _random;
    _stats = BattleStats(params._recordStats);
    _totalDamageAtk = _totalDamageOp = _fpDeathCount = Fix64::Zero;
    _deathCount = _opStructCount = _atkStructCount = 0;
    _verify = params._verify;
    _useCardVerifyFailFrame = -1;
    _syncPVP = params._pvpClient;
    _events.reset();
    _disableDeployZoneUpdate = false;
    // The number names the last finished frame, so frame 0 comes next.
    _curFrame = _curWave = -1;
    _waveFrames.clear();
    _battleTimeExtFrames = 0;
    _rbandMods = sim._rbandMods;
    _rbandVal = params._rband;
    _rbandUnitClassCache = {};
    _rbandCardDefCache = {};
    if (params._opLevels) _battleOpLevels = BattleOPLevels::buildOpLevels(params._opLevels.get());
    _atkVehicleXP = params.vehicleXPOf(0);
    _opVehicleXP = params.vehicleXPOf(1);
    // Reads _syncPVP, which is set above, and sets the wave def, the scenario and the campaign
    // that initDecks needs below, so it has to stay between them.
    initRules(sim, setupWave);
    _pendingTriggers.clear();
    _prevTriggerList.clear();
    _battleComplete = _battleTimeOver = false;
    _winner = kWinResultNone;
    _maxPathZoneID = 0;

    _nextWave(sim, *sim._battleDef, setupWave, false);
    initDecks(sim, setupWave);
    // Emptied before doFrame, which fills in the actions of frame 0; clearing them later would
    // lose these.
    _actionFrames.clear();
    _activeActions.clear();
    _nextActionID = 1;
    _actionStartSearchIdx = 0;
    _lastActionFrame = -1;
    _battleSimPlayers.doFrame(sim, *this);
    initBots(sim, setupWave);
}

void BattleState::initRules(const BattleSim& sim, std::int32_t setupWave) {
    const BattleRunParams& params = sim._runParams;
    const BattleDefs& defs = *_dataSet->battleDefs;
    _curWaveDef = sim._battleDef->getWave(setupWave);
    _curScenario = defs.getBattleScenario(params._scenarioID);
    // Without a wave def there is no battle mode, and then neither preparation time nor a time
    // limit.
    _curBattleMode =
        _curWaveDef ? _curWaveDef->getBattleMode(defs, _curScenario ? _curScenario->btlMode : Text()) : nullptr;
    _curCampaign = !params._campaignID.isNull() ? defs.battleCampaignsMap[params._campaignID] : nullptr;
    _opRarity = _curCampaign ? _curCampaign->opRarity : 0;

    // A PVP scenario run without the live client counts as asynchronous, so the two flags are
    // never set together.
    _asyncPVP = !_syncPVP && _curScenario && _curScenario->missionType == MissionState::MissionType::PVP;
    if (!_curScenario) return;
    _missionState.init(_curScenario);
    _triggerListeners.clear();
    for (const auto& [type, triggers] : _curScenario->buildTriggerSrcMap())
        _triggerListeners[type].assign(triggers.begin(), triggers.end());
}

void BattleState::initDecks(BattleSim& sim, std::int32_t setupWave) {
    const CardDefs& cardDefs = *_dataSet->cardDefs;
    const CardDeckDef* aiDeck = nullptr;
    // The defending side takes the first deck found: the scenario's, then the wave's, then the
    // cards of player 1. An unknown scenario deck is logged and the search goes on.
    if (_curScenario && !_curScenario->aiDeck.isNull()) {
        aiDeck = cardDefs.getCardDeckDef(_curScenario->aiDeck);
        if (!aiDeck) Log::Error("Error: Unable to find deck '" + _curScenario->aiDeck.str() + "'");
    }
    if (!aiDeck && _curWaveDef) aiDeck = _curWaveDef->getAIDeckDef(cardDefs);
    _atkDeck->init(sim, this, true, sim._runParams.cardsOf(0), setupWave, _curFrame,
                   _curCampaign ? &_curCampaign->reqForceHand : nullptr);
    _opDeck->init(sim, this, false, aiDeck ? aiDeck->cardsList : sim._runParams.cardsOf(1), setupWave, _curFrame,
                  nullptr);
}

void BattleState::initBots(BattleSim& sim, std::int32_t setupWave) {
    _botPlayers.clear();
    for (const BattlePlayer& player : sim._runParams._battlePlayers) {
        // Players without an AI type get no bot. The others act in the order of this list, frame
        // by frame.
        if (player._aiType == BotType::None) continue;
        auto bot = std::make_unique<BattleBotPlayer>();
        bot->init(player);
        bot->reset(sim, *sim._battleDef, *_dataSet, setupWave);
        _botPlayers.push_back(std::move(bot));
    }
}

// ---- frames

void BattleState::seekFrame(BattleSim& sim, std::int64_t frame, bool pauseOnWaveChange) {
    if (_battleComplete) return;
    _dbgReplayRecord = sim._runParams._dbgReplayRecord;
    // A negative number marks a state that has not run yet. Set-up leaves it at -1, and the loop
    // below starts with frame 0. That loop can end before the target, on completion or a wave
    // pause, so callers must read _curFrame afterwards.
    if (_curFrame < 0) {
        _initState(sim, 0);
        // A recording is started once per battle, after the set-up and before frame 0 runs.
        if (_dbgReplayRecord && !sim._dbgReplaySeq) {
            const auto& players = sim._runParams._battlePlayers;
            sim._dbgReplaySeq =
                std::make_unique<DbgReplaySeq>("TODO", Text(), players.empty() ? Text() : players.front()._userID);
            sim._dbgReplaySeq->startRecording(*this);
        }
    }
    while (_curFrame < frame && !_battleComplete && !_wavePaused) runFrame(sim, pauseOnWaveChange);
}

// Until its end, _curFrame still is the frame before.
void BattleState::runFrame(BattleSim& sim, bool pauseOnWaveChange) {
    const std::int64_t frame = _curFrame + 1;
    if (_curFrame >= 0) simulateFrame(sim, frame); // the set-up has injected the actions of frame 0
    // The battle can end inside simulateFrame. The frame still counts, but pending actions, the
    // wave check and the time limit are left out.
    if (_battleComplete) {
        _curFrame = frame;
    } else {
        applyPendingActions(sim, frame);
        updateBattleCompletion(sim, *sim._battleDef, pauseOnWaveChange);
        _curFrame = frame;
        // Compares _curFrame with the limit, so it must follow the line that raises it.
        checkTimeLimit();
    }
    recordReplay(sim);
}

void BattleState::simulateFrame(BattleSim& sim, std::int64_t frame) {
    // The order of these steps is part of the result: a rerun from the same seed and actions, as
    // in debugReplay, can match the first run only if each step finds what the same steps before
    // it left.
    _events.advanceNextUnitEvents();
    _updateDebugVisAOEHits();
    _battleSimPlayers.doFrame(sim, *this);
    for (const auto& bot : _botPlayers) bot->doFrame(sim, *this);
    _unitFactory->doFrame(*this);
    _projFactory->doFrame(*this);
    _itemFactory->doFrame(*this);
    _updateActionFrames(sim, _curFrame);
    TrigSrcBattleFrame::sendEvent(*this);
    _processTriggerEvents();
    _unitFactory->postFrame(*this);
    _atkDeck->update(*this);
    _opDeck->update(*this);
    _refreshEntireAvoidZone();
    // These two get the new number as an argument, because _curFrame is raised after this method
    // returns.
    _uiState->update(frame);
    _particleState->update(frame);
}

void BattleState::checkTimeLimit() {
    static constexpr std::int64_t kNoticeFrames = 120;
    if (_battleComplete || !_curBattleMode) return;
    // The extension is 0 until sudden death is granted: with 3600 frames and a bonus of 600, the
    // limit is first 3600 and then 4200.
    std::int64_t limit = _curBattleMode->maxFrames + _battleTimeExtFrames;
    if (_curFrame < limit) return;

    const std::int64_t suddenDeath = _curBattleMode->timeoutBonusFrames;
    // Granted once at most, and only while both sides have the same number of main structures. A
    // bonus of 0 turns it off.
    if (_battleTimeExtFrames == 0 && suddenDeath > 0 &&
        _unitFactory->_mainStructureCountOp == _unitFactory->_mainStructureCountAtk) {
        _battleTimeExtFrames = suddenDeath;
        limit = _curBattleMode->maxFrames + suddenDeath;
        const auto seconds = static_cast<std::int64_t>(Fix64(suddenDeath) * BattleDefs::kFrameTime);
        _uiState->_addUIElem(UIElem::Type::NormalizedUISpace, 0, "SuddenDeath", "label", "SUDDEN DEATH +{t}s",
                             ASObject::make({{"t", seconds}}), {}, 0, {Fix64::Half, Fix64::Half, Fix64::Zero},
                             Fix64::One, _curFrame, _curFrame + kNoticeFrames);
    }
    // Checked again because the limit may just have moved; without an extension the battle ends in
    // this same frame.
    if (_curFrame < limit) return;
    _calcResults(true);
    _battleTimeOver = true;
    _setBattleComplete();
}

void BattleState::recordReplay(BattleSim& sim) {
    if (!_dbgReplayRecord || !sim._dbgReplaySeq) return;
    sim._dbgReplaySeq->updateRecord(*this);
    if (!_battleComplete) return;
    // Follows updateRecord, so the last frame is still part of the recording.
    sim._dbgReplaySeq->stopRecording(*this, _curFrame);
    // seekFrame copies this flag from the run parameters, so a rerun after the end does not record
    // again.
    sim._runParams._dbgReplayRecord = false;
}

} // namespace ZOLBattle
