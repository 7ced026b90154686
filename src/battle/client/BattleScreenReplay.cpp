// A recorded battle, played without the simulation: loaded by its number, or the one that has just been recorded.
#include "battle/client/BattlePlaces.h"
#include "battle/client/BattleScreen.h"
#include "content/LoadProxy.h"
#include "core/Log.h"
#include "core/Strings.h"
#include "core/WhileAlive.h"
#include "ui/UIUtil.h"

#include <utility>

namespace ZOL {

using Side = BattleDebugReplay::Side;

void BattleScreen::loadDbgReplaySeq() {
    constexpr const char* kLoaderID = "dbgReplayData";
    const std::string id = _args.dbgReplayID.str(), item = Strings::toLower(id);
    const std::string url = _args.dbgReplayURL.empty()
                                ? LoadProxy::instance()->makeUrl("kUrlCDN", "battleAnalysisMeta/" + id)
                                : _args.dbgReplayURL.str();
    const auto failed = [this, id] {
        Log::Error("failed to load dbg replay: " + id);
        _onDbgSimReplayLoaded(nullptr);
    };
    LoadProxy::instance()
        ->loadFiles({{.url = url, .props = {.id = item, .type = "binary", .caseKeep = true}}}, kLoaderID)
        ->done(whileAlive(this,
                          [=, this](const BulkLoaderPtr& loader) {
                              const auto loaded = loader->get(item);
                              const auto* bytes = loaded ? loaded->bytes() : nullptr;
                              const auto seq = bytes ? BattleDebugReplay::_createSeq(id, *bytes) : nullptr;
                              loader->removeAll();
                              seq ? _onDbgSimReplayLoaded(seq) : failed();
                          }))
        ->fail(whileAlive(this, [failed](const BulkLoaderPtr&) { failed(); }));
}

void BattleScreen::_onDbgSimReplayLoaded(std::shared_ptr<ZOLBattle::DbgReplaySeq> seq) {
    if (!seq || !_battle) return _backFromBattleButton();
    _showLoadingUI(false);
    showDbgReplay(std::move(seq));
}

void BattleScreen::_startDebugSimReplay() {
    auto& recorded = _battle->getBattleSim()._dbgReplaySeq;
    if (!recorded) return;
    recorded->debugDecode();
    if (recorded->hasError() || !BattleDebugReplay::initRecord(*recorded)) return;
    _battle->_resetVis(true);
    showDbgReplay(std::shared_ptr<ZOLBattle::DbgReplaySeq>(std::move(recorded)));
}

void BattleScreen::showDbgReplay(std::shared_ptr<ZOLBattle::DbgReplaySeq> seq) {
    _resetUI();
    updateObjectiveUI(false); // it isn't recorded
    UIUtil::setUIVisible(_rootPlayTop, "pause_btn", false);
    UIUtil::setUIVisible(_movie, "back_btn", true);
    const auto init = BattleDebugReplay::initRecord(*seq);
    _setupBattleMapEnv(Text(init->mapEnv));
    _setupBattleCamera(init->gridX, init->gridY);
    _dbgSimReplay = std::make_unique<BattleDebugReplay>(std::move(seq));
    _dbgSimReplay->startPlayback();
}

// The attacker sits on this side of the screen.
void BattleScreen::_updateDbgSimReplayBattleUI() {
    const BattleDebugReplay::ReplayBattleState& state = _dbgSimReplay->getBattleState();
    const float uiScale = _camera->_calcUnitUIScale();
    _unitUIUpdateID = !_unitUIUpdateID;
    for (const auto& [id, unit] : _dbgSimReplay->getReplayUnits()) {
        BattleUnitUI::Values values;
        values.health = static_cast<int>(unit._health);
        values.maxHealth = static_cast<int>(unit._initHealth);
        showUnitUI(id, *unit._unitClass, unit._unitFlags, values, unit._pos, uiScale);
    }
    _removeUnusedUnitUI();
    placeUnitsUI(uiScale);

    bool countDown = false;
    const float time = state.getBattleDisplayTimeSecs(countDown);
    _updateBattleTimeUI(time, countDown);
    if (state._battleInitFrame->maxAtkEnergy > 0)
        _atkEnergybar->setChargeAmount(state._attacker.energy, state._battleInitFrame->maxAtkEnergy);
    if (state._battleInitFrame->maxOpEnergy > 0)
        _opEnergybar->setChargeAmount(state._opponent.energy, state._battleInitFrame->maxOpEnergy);
    _cardSlotsUI->_updateCardSlotsUI(state._attacker.slotCards, {}, false);
    const bool showsOpponent = _debugLayers & OpCards;
    if (showsOpponent) _dbgOpCardSlotsUI->_updateCardSlotsUI(state._opponent.slotCards, {}, false);
    _setNextCard((showsOpponent ? state._opponent : state._attacker).nextCard);
}

} // namespace ZOL
