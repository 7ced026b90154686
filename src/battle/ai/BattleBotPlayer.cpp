/*
 * Sets up a computer player from a BattlePlayer, copies it and records its state for verification.
 * The player itself holds only its index and side; everything that decides lies in the strategy,
 * which init picks by _aiType and which is then asked to set up, clone or record itself.
 */
#include "battle/ai/BattleBotPlayer.h"

#include "battle/ai/BattleBotUtils.h"
#include "battle/sim/BattleRunParams.h"
#include "battle/sim/VerifyRecord.h"

namespace ZOLBattle {

void BattleBotPlayer::init(const BattlePlayer& playerInfo) {
    _playerIdx = playerInfo._idx;
    _isAttacker = playerInfo._isAttacker;
    _curStrat = BattleBotUtils::createBotStrat(playerInfo._aiType);
    if (_curStrat) _curStrat->init(playerInfo);
}

std::unique_ptr<BattleBotPlayer> BattleBotPlayer::clone() const {
    auto copy = std::make_unique<BattleBotPlayer>();
    copy->_playerIdx = _playerIdx;
    copy->_isAttacker = _isAttacker;
    if (_curStrat) copy->_curStrat = _curStrat->clone();
    return copy;
}

BattleBotPlayer::List BattleBotPlayer::clonePlayers(const List& players) {
    List copies;
    for (const auto& player : players) copies.push_back(player->clone());
    return copies;
}

void BattleBotPlayer::WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const BattleBotPlayer* v, bool write) {
    VerifyRecord(b1, b2, v, write).fields<&BattleBotPlayer::_playerIdx, &BattleBotPlayer::_isAttacker>();
    // The strategy follows the player's own fields. It is handed over only when writing, and a
    // player without one passes null.
    BattleBotStrat::WriteVerifyBytes(b1, b2, write && v ? v->_curStrat.get() : nullptr, write);
}

} // namespace ZOLBattle
