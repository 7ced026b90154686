// A battle live against another player. The server finds him and passes on what each of the two does; both simulate the
// same battle, never past the frame that the server has reached.
#include "battle/client/BattleScreen.h"
#include "battle/sim/BattleAction.h"
#include "core/Json.h"
#include "core/Log.h"
#include "core/WhileAlive.h"
#include "defs/BattleDefs.h"
#include "defs/BattleScenario.h"
#include "defs/DataError.h"
#include "player/BattleCards.h"
#include "player/BattleUserStore.h"
#include "player/UserManager.h"
#include "ui/LocaleManager.h"
#include "ui/PopupScreen.h"
#include "ui/ScreenManager.h"
#include "ui/UIUtil.h"

namespace ZOL {

auto BattleScreen::onReply(void (BattleScreen::*handler)(const Value& r)) {
    return whileAlive(this, [this, handler](GatewayCall&, const Value& r) { (this->*handler)(r); });
}

// ---- to the start

void BattleScreen::findMatch() {
    if (_pauseButton) _pauseButton->setVisible(false); // nobody can hold the battle
    const User& user = *UserManager::user;
    ZOLBattle::MatchUserInfo own;
    own._userID = user.userID();
    own._clanID = user.clanID;
    own._name = user.name;
    own._isAttacker = true;
    own._cardDeck = user.battleCards->getDeckCardIDs();
    own._vehicleXP = user.battleUserStore ? user.battleUserStore->battleVehicleXP : 0;

    _loadingState = LoadingState::FindingMatch;
    const ObjectRef battle = ASObject::make({{"preset", _args.preset},
                                             {"scenario", _args.scenario ? Value(_args.scenario->id) : Value()},
                                             {"matchUser", own.encode(true)},
                                             {"ver", ZOLCore::BattleDefs::kClientBattleVersion}});
    Gateway::instance()->callAsUser("battle/hackFindMatch", {{"battleParams", battle}},
                                    onReply(&BattleScreen::_onFindMatch), onReply(&BattleScreen::leave));
}

void BattleScreen::_onFindMatch(const Value& r) {
    const std::string answer = BattleReport::answerOf(r);
    const Value ban = r.isObject() ? r.object()->get("ban") : Value();
    if (answer != "ok") {
        Log::Error(ban.isNull() ? answer : Json::encode(r));
        return ban.isNull() ? showError("Find Match Error", answer)
                            : showError(LocaleManager::text("banned"), ban.ToString());
    }
    _matchInfo = std::make_shared<ZOLBattle::MatchInfo>();
    _matchInfo->decode(ZOLCore::needObject(r.object()->get("matchInfo"), "matchInfo"));
    _showLoadingUI(true, "Found oppponent: " + opponentID() + "\nLoading Map...");
    _loadingState = LoadingState::LoadingMap;
    _args.preset = _matchInfo->_preset;
    _args.scenario = DataDefs::data()->battleDefs->getBattleScenario(_matchInfo->_scenario);
    _battleLoader->loadBattlePreset(_args.preset.str(), treesOfBattle(), {},
                                    [this](BattleLoader& loader) { _onPVPPresetLoaded(loader); });
}

void BattleScreen::_onPVPPresetLoaded(BattleLoader& loader) {
    const auto preset = loader.failed() ? nullptr : loader.getPresetData(_args.preset.str(), treesOfBattle(), true);
    if (!preset) return _backFromBattleButton();
    _applyPreset(preset);
    _waitPVPPlayers();
}

void BattleScreen::_waitPVPPlayers() {
    _loadingState = LoadingState::WaitingReady;
    _showLoadingUI(true, "Found oppponent: " + opponentID() + "\nWaiting Players Ready...");
    Gateway::instance()->callAsUser("battle/hackWaitBattleReady", {{"battleID", _matchInfo->_battleID}},
                                    onReply(&BattleScreen::_onBattlePlayersReady), onReply(&BattleScreen::leave));
}

void BattleScreen::_onBattlePlayersReady(const Value& r) {
    const std::string answer = BattleReport::answerOf(r);
    if (answer != "ok") return showError("Connecting Players Error", answer);
    _showLoadingUI(false);
    _loadingState = LoadingState::Done;
    endLoadInteraction();
    startBtnPressed(_matchInfo->_randSeed);
    if (_battle && _battle->isRunning()) _battle->getBattleSim().skipPreBattle();
}

std::string BattleScreen::opponentID() const { return (_isAttacker() ? _matchInfo->_opID : _matchInfo->_atkID).str(); }

void BattleScreen::showError(const std::string& heading, const std::string& body) {
    PopupScreen::showMessage(heading, body, whileAlive(this, [this](unsigned) { _backFromBattleButton(); }),
                             PopupScreen::kShowOKButton);
}

// ---- frames

// One request is on its way at any time: the next one goes with the first frame after its answer.
void BattleScreen::_updatePVPBattle() {
    if (_loadingState != LoadingState::Done || !_battle) return;
    if (!std::exchange(_pvpServerUpdate, true)) {
        const ObjectRef actions = ASObject::make();
        auto& pending = _battle->getBattleSim()._pendingPlayerActions;
        if (!pending.empty()) actions->put("userActions", ZOLBattle::BattleActionFrame::encodeList(pending));
        pending.clear();
        Gateway::instance()->callAsUser(
            "battle/hackUpdateBattle", {{"battleID", _matchInfo->_battleID}, {"battleActions", actions}},
            onReply(&BattleScreen::_onPVPBattleUpdate), onReply(&BattleScreen::_onPVPBattleUpdateFail));
    }
    _battle->update();
    _preview.updatePendingServerVisUnits(_battle->getBattleSim()._simCurFrame);
}

void BattleScreen::_onPVPBattleUpdate(const Value& r) {
    _pvpServerUpdate = false;
    if (BattleReport::answerOf(r) != "ok" || !_battle) return;
    _matchInfo->decode(ZOLCore::needObject(r.object()->get("matchInfo"), "matchInfo"));
    if (!_matchInfo->_activeInfo) return;
    ZOLBattle::BattleSim& sim = _battle->getBattleSim();
    const auto& active = *_matchInfo->_activeInfo;
    if (active._userActions && active._userActions->length() > 0) {
        auto frames = std::make_shared<ZOLBattle::BattleActionFrame::List>(
            ZOLBattle::BattleActionFrame::decodeList(*active._userActions, *DataDefs::data()));
        for (const auto& frame : *frames)
            for (const auto& action :
                 frame->frame > sim._serverMaxFrame ? frame->actions : ZOLBattle::BattleAction::List())
                if (action->getType() == ZOLBattle::BattleAction::kAction_PlaceSquad) {
                    const auto& placed = static_cast<const ZOLBattle::BattleAction_Card&>(*action);
                    _preview.clearPendingServerVisUnit(placed.getPlayerIdx(), placed.getSCInstanceID(), frame->frame);
                }
        sim.setServerUserActions(std::move(frames));
    }
    sim.setServerMaxFrame(active._curFrame);
}

} // namespace ZOL
