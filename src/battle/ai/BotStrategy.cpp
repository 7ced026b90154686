/*
 * Divides the battlefield into 5 by 10 nodes and, on each update(), counts from zero how many
 * units of the target groups lie in each, once per side; init() must run first, as it sizes and
 * creates the nodes.
 */
#include "battle/ai/BotStrategy.h"

#include "battle/ai/BattleBotUtils.h"
#include "battle/sim/BattleState.h"

#include <algorithm>

namespace ZOLBattle {

void BotStrategy::init(const BattleState& bstate) {
    dX = bstate._fpGridSizeX / Fix64(kSizeX);
    dY = bstate._fpGridSizeY / Fix64(kSizeY);
    nodes.clear();
    // addGroup() relies on this order: node (2, 3) is found at 2 * 10 + 3 = 23.
    for (std::int32_t i = 0; i < kSizeX; ++i) {
        for (std::int32_t j = 0; j < kSizeY; ++j) nodes.emplace_back(i, j);
    }
}

void BotStrategy::update(const BattleState& bstate) {
    for (CoarseGridNode& node : nodes) node.reset();
    addGroup(bstate, CoarseGridNode::atk_index);
    addGroup(bstate, CoarseGridNode::opt_index);
}

// Groups at the field's far edge or beyond count for the nearest node.
void BotStrategy::addGroup(const BattleState& bstate, std::int32_t p_index) {
    // With nodes 10 cells wide, 34 falls in column 3, while 50 would be column 5 and is held at 4.
    const auto placeOf = [](Fix64 place, Fix64 size, std::int32_t count) {
        return std::clamp(static_cast<std::int32_t>(place / size), 0, count - 1);
    };
    bool moving = false;
    for (const TargetGroup& group :
         BattleBotUtils::findTargetGroups(bstate, p_index == CoarseGridNode::atk_index, false, moving)) {
        const std::int32_t i = placeOf(group.center.x, dX, kSizeX), j = placeOf(group.center.z, dY, kSizeY);
        // The whole group counts where its centre is, even if some units stand in a neighbouring
        // node.
        nodes[static_cast<std::size_t>(i * kSizeY + j)].units_count[static_cast<std::size_t>(p_index)] +=
            static_cast<std::int32_t>(group.units.size());
    }
}

} // namespace ZOLBattle
