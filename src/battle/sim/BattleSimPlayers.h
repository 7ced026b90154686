// Hands the recorded actions to the state in exactly the frame with which they are stamped.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

namespace ZOLBattle {

class BattleActionFrame;
class BattleSim;
class BattleState;

class BattleSimPlayers {
public:
    void doFrame(const BattleSim& sim, BattleState& bstate);

private:
    // Entries before the frame are passed over for good. Positions are kept: the lists may only grow at their ends.
    static void _injectActions(BattleState& bstate, const std::vector<std::shared_ptr<BattleActionFrame>>& actionFrames,
                               std::int64_t checkFrame, std::int32_t& lastInjectedFrameIdx);

    std::int32_t _lastInjectedFrameIdx = -1;
    std::int32_t _lastInjectedLocalFrameIdx = -1;
};

} // namespace ZOLBattle
