/*
 * For the frame about to run, walks the players' list and then the local list, each from where it
 * was left, and passes the matching actions to the state.
 */
#include "battle/sim/BattleSimPlayers.h"

#include "battle/sim/BattleSim.h"

namespace ZOLBattle {

void BattleSimPlayers::doFrame(const BattleSim& sim, BattleState& bstate) {
    // _curFrame still names the last finished frame here; during set-up it is -1, which gives
    // frame 0.
    const std::int64_t frame = bstate._curFrame + 1;
    _injectActions(bstate, *sim._userPlayerActions, frame, _lastInjectedFrameIdx);
    _injectActions(bstate, sim._localActions, frame, _lastInjectedLocalFrameIdx);
}

void BattleSimPlayers::_injectActions(BattleState& bstate,
                                      const std::vector<std::shared_ptr<BattleActionFrame>>& actionFrames,
                                      std::int64_t checkFrame, std::int32_t& lastInjectedFrameIdx) {
    for (auto next = static_cast<std::size_t>(lastInjectedFrameIdx + 1); next < actionFrames.size(); ++next) {
        const BattleActionFrame& entry = *actionFrames[next];
        // The position is not moved, so this entry is looked at again in the next frame.
        if (entry.frame > checkFrame) return;
        if (entry.frame == checkFrame) {
            for (const auto& action : entry.actions) bstate._addAction(checkFrame, action);
        }
        lastInjectedFrameIdx = static_cast<std::int32_t>(next);
    }
}

} // namespace ZOLBattle
