// A side that the computer plays.
#pragma once

#include "battle/ai/BattleBotStrat.h"

#include <vector>

namespace ZOLBattle {

// The strategy is held by unique_ptr, so a player can be moved but not copied; clone() makes the
// copy, strategy included. Call init first: as long as _curStrat is null, reset and doFrame do
// nothing.
class BattleBotPlayer {
public:
    using List = std::vector<std::unique_ptr<BattleBotPlayer>>;

    void init(const BattlePlayer& playerInfo);
    void reset(BattleSim& sim, const BattleDef& bdef, DataSet& dataSet, std::int32_t setupWave) {
        if (_curStrat) _curStrat->reset(sim, bdef, dataSet, setupWave);
    }
    void doFrame(BattleSim& sim, BattleState& bstate) {
        if (_curStrat) _curStrat->update(sim, bstate);
    }
    std::unique_ptr<BattleBotPlayer> clone() const;
    static List clonePlayers(const List& players);
    static void WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const BattleBotPlayer* v, bool write);

    std::int32_t _playerIdx = 0;
    bool _isAttacker = false;
    std::unique_ptr<BattleBotStrat> _curStrat; // null: it does nothing
};

} // namespace ZOLBattle
