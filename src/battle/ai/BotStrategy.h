// A coarse survey of the battlefield: how many hostile units each side faces, and where.
#pragma once

#include "core/Fix64.h"
#include "core/Namespaces.h"

#include <array>
#include <cstdint>
#include <vector>

namespace ZOLBattle {

class BattleState;

class CoarseGridNode {
public:
    // Whose enemies are counted.
    static constexpr std::int32_t atk_index = 0;
    static constexpr std::int32_t opt_index = 1;
    static constexpr std::int32_t neutral_index = 2; // nobody's so far

    CoarseGridNode(std::int32_t i, std::int32_t j) : index_i(i), index_j(j) {}
    void reset() { units_count.fill(0); }

    std::array<std::int32_t, 3> units_count{};
    std::int32_t index_i, index_j; // column and row
};

class BotStrategy {
public:
    static constexpr std::int32_t kSizeX = 5;
    static constexpr std::int32_t kSizeY = 10;

    void init(const BattleState& bstate);
    void update(const BattleState& bstate);

    Fix64 dX{1}, dY{1}; // the size of a node in cells
    std::vector<CoarseGridNode> nodes;

private:
    void addGroup(const BattleState& bstate, std::int32_t p_index);
};

} // namespace ZOLBattle
