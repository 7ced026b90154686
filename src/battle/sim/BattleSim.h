// Drives one card battle from start to end: keeps its set-up and the players' actions, moves its state forward, holds
// it still while a wave is introduced, and in a live battle against a player keeps pace with the server.
#pragma once

#include "battle/sim/BattleAction.h"
#include "battle/sim/BattleDbgLog.h"
#include "battle/sim/BattleDef.h"
#include "battle/sim/BattleRunParams.h"
#include "battle/sim/BattleState.h"
#include "battle/sim/MonitorEvents.h"

#include <memory>

namespace ZOLBattle {

class BattleSquadDef;
class DbgReplaySeq;

class BattleSim {
public:
    enum class SimState : std::int32_t { None = 0, WaveInit = 1, PreWave = 2, PreWaveReady = 3, Battle = 4 };
    using MissionType = BattleScenario::MissionType;
    using ActionTest = BattleState::ActionTest;
    static constexpr std::int32_t kNonDetDbgOpt_AtkNoDamage = 1;
    static constexpr std::int32_t kNonDetDbgOpt_OpNoDamage = 2;
    static constexpr std::int32_t kNonDetDbgOpt_ShowDebugAOE = 4;
    static constexpr std::int32_t kMaxDbgLogEntries = 0;

    explicit BattleSim(DataSetRef dataSet = {});
    ~BattleSim();

    const DataSetRef& getDataSet() const { return _dataSet; }
    bool setBattleDef(const BattleDef& battleDef, const BattleData* battleData); // copies both
    // With the actions when a recorded battle is run again. False while a battle runs.
    bool startBattle(const BattleRunParams& runParams, const BattleActionFrame::List* playerActions = nullptr,
                     const BattleActionFrame::List* localActions = nullptr);
    bool resetBattle();
    bool isRunning() const { return _started && !_complete; }

    // Once per screen update, with the whole frames that have passed.
    void updateSim(std::int64_t deltaFrames);
    void advanceSim(std::int64_t deltaFrames);
    void advanceSim(std::int64_t deltaFrames, std::int64_t maxIntegrateFrames);
    BattleState& seekFrame(std::int64_t frame); // never backward
    BattleState& getCurState() { return seekFrame(_simCurFrame); }
    BattleState& getSetupState(std::int32_t setupWave); // for the editor

    // ---- live battles against a player
    void setServerMaxFrame(std::int64_t frame) { _serverMaxFrame = frame; }
    // The list itself is kept. It may only grow at its end.
    void setServerUserActions(std::shared_ptr<BattleActionFrame::List> actionsList);
    void resetPendingFrame() { _pendingFrame = _simCurFrame; }
    static std::int64_t _calcMaxKeyFrame(std::int64_t curKeyFrame, std::int64_t maxFrame) {
        return maxFrame < curKeyFrame ? -1 : maxFrame;
    }

    // ---- actions of the user
    bool userPlaceSquad(BattleState& curBattleState, std::int32_t slotIdx, Fix64 x, Fix64 y, bool isAttacker,
                        std::int32_t playerIdx, bool isPVP, Fix64 addDeployDelay);
    bool _hasPendingUserAction(std::int64_t curCheckFrameExcl, std::int64_t maxCheckFrameIncl, std::int32_t actionType,
                               ActionTest actionCmp) const;
    bool _hasLocalAction(std::int32_t actionType, ActionTest actionCmp) const;
    // At the next frame at the earliest. Whether it was added: not behind later ones.
    bool _addUserAction(std::int64_t addFrame, std::shared_ptr<BattleAction> action, BattleActionFrame::List& dstList);
    void debugForceComplete(MissionType missionType);
    bool debugKillUnit(const BattleState& curBattleState, std::int32_t unitKeyID);
    bool debugPlaceUnit(const BattleState& curBattleState, bool isItem, std::int32_t itemFlags, std::string unitType,
                        std::uint32_t unitFlags, const FPVec3& pos);

    // ---- steps between waves; each does nothing in the wrong state
    void skipPreBattle();
    void setWaveInited();
    void setPreWaveComplete();

    // ---- who listens (until the next start or reset)
    MonitorEvents& eventMonitor();
    template<class... Callback>
    auto addEventMonitor(Callback&&... callback) {
        return eventMonitor().onEvent.add(std::forward<Callback>(callback)...);
    }
    template<class... Callback>
    void removeEventMonitor(Callback&&... callback) {
        if (_sharedClientEventMonitor) _sharedClientEventMonitor->onEvent.remove(std::forward<Callback>(callback)...);
    }

    // ---- editor and debugging
    void setNonDetDebugOptions(std::int32_t, std::int32_t) {}
    Text getNodeEditorBtreeId() const;
    bool _editorCanPlaceUnit(const UnitDefs& unitDefs, std::string_view unitType, std::int32_t x, std::int32_t y,
                             std::int32_t visRot, bool setupPhase, std::int32_t setupWave);
    bool _editorCanPlaceSquad(const UnitDefs& unitDefs, const BattleSquadDef& squadDef, bool setupPhase,
                              std::int32_t setupWave, bool trySurround, std::int32_t& x, std::int32_t& y,
                              std::int32_t visRot);
    bool debugReplay(); // runs the battle again from its recorded actions
    bool _debugReplaySkip(std::int32_t) { return false; }
    std::string localVerifyDeterminism(bool testClones); // "ok" or what went wrong
    ObjectRef serialize();
    ObjectRef serializeAnalytics();

    std::int64_t _pendingFrame = 0;   // where the last capped advance stopped
    std::int64_t _serverMaxFrame = 0; // the last frame that the server has confirmed
    std::int64_t _adjFrameAccum = 0;
    bool _started = false, _complete = false;
    bool _replay = false; // runs a recorded battle
    bool _cu = false;     // debug commands were used
    SimState _simState = SimState::None;
    Fix64 _preBattleTime; // seconds
    std::int64_t _simCurFrame = 0;
    std::unique_ptr<BattleState> _cachedCurState;
    std::shared_ptr<MonitorEvents> _sharedClientEventMonitor;
    BattleRunParams _runParams;
    std::shared_ptr<BattleDef> _battleDef;
    std::shared_ptr<const BattleData> _battleData;               // may be null
    std::shared_ptr<BattleActionFrame::List> _userPlayerActions; // never null
    std::shared_ptr<const BattleState::RBandMods> _rbandMods;
    BattleActionFrame::List _pendingPlayerActions; // live: not sent to the server yet
    BattleActionFrame::List _localActions;         // only this client simulates them
    DataSetRef _dataSet;
    BattleDbgLog _dbgLog{kMaxDbgLogEntries};
    std::unique_ptr<BattleState> _cachedEditorState;
    std::unique_ptr<DbgReplaySeq> _dbgReplaySeq;

private:
    void _setSimState(SimState state);
    std::int64_t paceToServer(std::int64_t target);
    bool canPay(const CardDeck& deck, const SlotCard& card, bool isAttacker, bool isPVP) const;
    BattleActionFrame::List& userActionTarget();
    bool live() const { return _runParams._pvpClient && !_runParams._verify; }
};

} // namespace ZOLBattle
