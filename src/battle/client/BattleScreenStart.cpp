// The start of a battle: it begins here at once, while the server hears of it.
#include "battle/client/BattleScreen.h"
#include "battle/sim/CardDeck.h"
#include "battle/units/BattleWaveDef.h"
#include "client/Shell.h"
#include "core/WhileAlive.h"
#include "defs/BattleCampaignDef.h"
#include "defs/BattleDefs.h"
#include "defs/BattleScenario.h"
#include "net/ServerClock.h"
#include "player/BattleCards.h"
#include "player/BattleUserStore.h"
#include "player/StatTracker.h"
#include "player/UserManager.h"
#include "rules/BattleMissionData.h"
#include "ui/UIUtil.h"

#include <algorithm>
#include <utility>

namespace ZOL {

using ZOLBattle::BattleActionFrame;
using ZOLBattle::BattlePlayer;
using ZOLBattle::BattleRunParams;
using ZOLBattle::BotType;

// Starts a battle on the screen: clears the last run, checks the daily attempts, reports the start
// and runs the simulation without waiting for the reply. The parameters come from a recorded
// replay if there is one, otherwise buildRunParams puts them together from seed, scenario,
// campaign and the two players. A refusal that comes later ends the running battle through
// endRefused. The attempts are checked before anything is reported, and the report begins before
// the simulation, so the order of these steps matters.
void BattleScreen::startBtnPressed(std::int64_t randSeed) {
    if (!_battle || !_battleData) return;
    // The match brings its own seed, which takes the place of the caller's.
    if (_args.eventMatchInfo) randSeed = _args.eventMatchInfo->_randSeed;
    _dbgSimReplay = nullptr;
    armRun();
    _updateBattleDef();

    // For a trial this stays empty, and with no campaign in it the attempt check below is passed
    // over too.
    BattleReport::Battle reported;
    if (!isTrial())
        reported = {campaignDef(), _args.campaignMissionID, _args.eventMatchInfo, _args.payVPMult, _isAttacker()};
    const std::int64_t now = ServerClock::getOffsetNowSecs();
    if (reported.campaign && !_checkForValidAttemptCount(*reported.campaign, now)) // which ends all screens
        return Shell::onFatalError({"Does not have valid attempt count for battle " + reported.campaign->id});
    _report = std::make_shared<BattleReport>(std::move(reported));
    _report->begin(now, whileAlive(this, [this] { endRefused(); }));

    // Taken out of the arguments, so a replay runs once and the next press builds its own
    // parameters. A replay's parameters are used as recorded: the seed chosen above has no effect
    // on them.
    const auto replayed = std::exchange(_args.debugReplayRunParams, nullptr);
    _args.debugReplayAnalyseParams = nullptr;
    BattleRunParams params = replayed ? *replayed : buildRunParams(randSeed);
    const auto& store = UserManager::user->battleUserStore;
    if (_editor || (store && store->chmon)) params._dbgReplayRecord = true;

    // Gives nothing if there are no recorded actions or the key holds no list, which is not the
    // same as an empty list.
    const auto recorded = [&](const char* key) -> std::optional<BattleActionFrame::List> {
        const auto& actions = _args.debugReplayBattleActions;
        const ASArray* list = actions ? actions->get(key).array() : nullptr;
        return list ? std::optional(BattleActionFrame::decodeList(*list, *DataDefs::data())) : std::nullopt;
    };
    // Kept in locals because startBattle gets pointers to the lists inside them; without a list it
    // gets null.
    const auto userActions = recorded("userActions"), localActions = recorded("localActions");
    _battle->setPlayerSide(_isAttacker());
    const auto stopped = [this](ZOLBattle::BattleSim* sim) { _onBattleStoppedCallback(sim); };
    if (_battle->startBattle(params, userActions ? &*userActions : nullptr, localActions ? &*localActions : nullptr,
                             stopped)) {
        _onBattleStarted();
        _camera->approach();
    }
    StatTracker::startCriticalPoint("battle");
}

// What the last battle has left behind.
void BattleScreen::armRun() {
    _replay = false;
    _losses.clear();
    _notificationDelay = kResultScreenDelay;
    _showResultsScreen = true;
    _LastMinuteTimer = kLastMinuteTime;
    _isLastMinute = _lastMinutePlaying = false;
    _lastBattleTimeAtUIUpdate = INFINITY;
    _trackIndex = -1;
    _hasPlayedSuddenDeathMusic = false;
    _curNumStarsAtk = 0;
    _starsUITime = 0;
    // The flags for the last minute are cleared above, so its sign has to go as well.
    UIUtil::setUIVisible(_rootPlayCenter, "last_minute", false);
    UIUtil::setUIVisible(_movie, "root_play_bottom", true);
}

// ---- who plays, and with what

BattleRunParams BattleScreen::buildRunParams(std::int64_t randSeed) const {
    // Outside a campaign the campaign's fields keep their defaults, and so does the scenario's id
    // without a scenario.
    BattleRunParams params;
    params._battleDefID = _battleData->_battleDefID;
    if (_args.scenario) params._scenarioID = _args.scenario->id;
    params._randSeed = randSeed;
    params._pvpClient = _args.pvp;
    // The user's side gets no bot; only the opponent may be played by one.
    params._battlePlayers = _createPlayers(BotType::None, _getOpBotTypeForBattle());
    params._verifyUserID = UserManager::user->userID();
    if (const auto campaign = campaignDef()) {
        params._rband = rubberBandOf(*campaign, UserManager::user->battleMissionData, UserManager::user->rbandStore);
        params._opLevels = campaign->opLevels;
        params._campaignID = _args.campaignMissionID;
    }
    return params;
}

// Gives exactly two players. In pvp both come from the match info with their own places and sides.
// Otherwise the user comes first, at place 0 and as attacker, and the opponent takes place 1.
std::vector<BattlePlayer> BattleScreen::_createPlayers(BotType atkBotType, BotType opBotType) const {
    using ZOLBattle::MatchUserInfo;
    const auto cards = [](const std::vector<ZOLCore::UnitClassIdentifier>& deck) {
        // Copies the deck, so the player's list doesn't change when the user edits his own later.
        return std::make_shared<const BattlePlayer::CardList>(deck);
    };
    const auto playerOf = [&](const MatchUserInfo& side, int place, bool isAttacker, BotType bot) {
        return BattlePlayer(place, side._userID, isAttacker, bot, side._aiShift, cards(side._cardDeck),
                            side._vehicleXP);
    };
    if (_args.pvp && _matchInfo) {
        const MatchUserInfo &attacker = _matchInfo->_atkUserInfo, &opponent = _matchInfo->_opUserInfo;
        return {playerOf(attacker, attacker._playerIdx, attacker._isAttacker, BotType::None),
                playerOf(opponent, opponent._playerIdx, opponent._isAttacker, BotType::None)};
    }
    const User& user = *UserManager::user;
    // An event match is played with the user's own deck, even if a preset one is given.
    const bool isPreset = !_args.eventMatchInfo && !_args.presetDeck.empty();
    const BattlePlayer own(0, user.userID(), true, atkBotType, {},
                           cards(isPreset ? _args.presetDeck : user.battleCards->getDeckCardIDs()),
                           user.battleUserStore ? user.battleUserStore->battleVehicleXP : 0);
    if (_args.eventMatchInfo) return {own, playerOf(_args.eventMatchInfo->_opUserInfo, 1, false, opBotType)};
    const auto deck = ZOLBattle::CardDeck::genDebugOpCardDeck(*DataDefs::data()); // the scenario's takes its place
    return {own, BattlePlayer(1, "cpu", false, opBotType, {}, cards(deck), 0)};
}

// A bot named in the arguments wins. Otherwise a behaviour tree in any one of three places is
// enough: the match opponent, the scenario or a single wave. The waves are looked through only if
// the first two have none.
BotType BattleScreen::_getOpBotTypeForBattle() const {
    if (_args.opbot != BotType::None) return _args.opbot;
    const auto names = [](const auto& wave) { return !wave->getBTree().isNull(); };
    const bool hasTree = (_args.eventMatchInfo && !_args.eventMatchInfo->_opUserInfo._aiShift.isNull()) ||
                         (_args.scenario && !_args.scenario->btree.isNull()) ||
                         std::ranges::any_of(_dbgBattleDef->_waves, names);
    return hasTree ? BotType::BTree : BotType::None;
}

// Without a record nothing limits the battle. The limit is read only when there is a record, so
// dailyAttemptsOf must give both together. One attempt left passes, none left doesn't.
bool BattleScreen::_checkForValidAttemptCount(const ZOLCore::BattleCampaignDef& campaignDef, std::int64_t curTime) {
    const auto& defs = DataDefs::battles();
    const auto [limit, record] = dailyAttemptsOf(campaignDef, UserManager::user->battleMissionData, defs);
    return !record || record->getDailyAttemptAvailiable(curTime, limit->dailyMaxAttempts, defs) > 0;
}

} // namespace ZOL
