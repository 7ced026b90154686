#include "battle/view/Battle.h"

#include "defs/BattleTiming.h"
#include "defs/DataDefs.h"
#include "platform/engine/Clock.h"

#include <utility>

namespace ZOL {

Battle::Battle() : _battleSim(std::make_unique<ZOLBattle::BattleSim>(DataDefs::data())) {
    auto view = std::make_unique<BattleVisDebug2D>();
    _vis2D = view.get();
    _vis.push_back(std::move(view));
}

void Battle::destroy() {
    _resetVis(false);
    eachView(&BattleVis::destroy);
    _vis.clear();
    _vis2D = nullptr;
}

void Battle::reInit() {
    _accumTime = 0;
    _resetVis(false);
}

void Battle::_resetVis(bool resetDebugModels) {
    for (const auto& view : _vis) {
        view->reset();
        if (resetDebugModels) view->resetBlockTerrainModels();
    }
}

// ---- the battle

void Battle::setBattleDef(const ZOLBattle::BattleDef& battleDef, const ZOLBattle::BattleData* battleData) {
    resetBattle();
    _battleSim->setBattleDef(battleDef, battleData);
    reInit();
}

void Battle::resetBattle() {
    _onBattleStopped(nullptr);
    _battleSim->resetBattle();
}

bool Battle::startBattle(const ZOLBattle::BattleRunParams& runParams, const Actions* replayPlayerActions,
                         const Actions* replayLocalActions, StoppedCallback onBattleStopped) {
    if (!_battleSim->startBattle(runParams, replayPlayerActions, replayLocalActions)) return false;
    _resetVis(false);
    _onBattleStoppedCallback = std::move(onBattleStopped);
    return !_battleSim->_complete;
}

bool Battle::debugReplay(StoppedCallback onBattleStopped) {
    reInit();
    if (!_battleSim->debugReplay()) return false;
    _onBattleStoppedCallback = std::move(onBattleStopped);
    return true;
}

// The callback may begin the next battle, which brings its own.
void Battle::_onBattleStopped(ZOLBattle::BattleSim* sim) {
    if (const auto callback = std::exchange(_onBattleStoppedCallback, {})) callback(sim);
}

// ---- frames

void Battle::update() {
    if (_paused) return;
    _updateBattleSim();
    for (const auto& view : _vis) view->update(*_battleSim);
}

void Battle::_updateBattleSim() {
    if (!isRunning()) return;
    _accumTime += engine::Clock::frameTime() * _timeScale;
    if (_accumTime < BattleTiming::kFrameSeconds) return;
    const auto frames = static_cast<std::int64_t>(_accumTime / BattleTiming::kFrameSeconds);
    _accumTime -= BattleTiming::kFrameSeconds * static_cast<float>(frames);
    _battleSim->updateSim(frames);
    if (_battleSim->_complete) _onBattleStopped(_battleSim.get());
}

void Battle::lateUpdate() {
    for (const auto& view : _vis) view->render(*_battleSim);
}

void Battle::setTimeScale(float s) {
    _accumTime = 0;
    _timeScale = s;
    _battleSim->resetPendingFrame();
}

float Battle::convBattleTimeSecs(std::int64_t frames) {
    return static_cast<float>(frames) * BattleTiming::kFrameSeconds;
}

} // namespace ZOL
