// Routes of ground units over the cells of the battlefield: A* with eight neighbours.
//
// Every device must find the same route, so the order in which neighbours are tried and how ties are settled are part
// of the result. Searches can't be kept or put off: each sees the grid as it is and may draw a random number.
#pragma once

#include "battle/sim/Grid.h"
#include "battle/units/GridNode.h"
#include "core/FPVec3.h"
#include "core/Namespaces.h"

#include <array>
#include <cstdint>
#include <memory>
#include <vector>

namespace QuenCore {
class ByteArray;
}

namespace ZOLBattle {

class BattleState;

class PathFinder {
public:
    static constexpr std::int32_t kNumRandCosts = 47;

    class ResNode {
    public:
        static constexpr std::int32_t kPathResNodeFlag_MaskUnitID = 65535;
        static constexpr std::int32_t kPathResNodeFlag_Jump = 65536; // the unit jumps to here

        static void WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const ResNode* v, bool write);

        FPVec3 pos;
        std::int32_t flags = 0;
    };
    // Backward: the goal first, the next step last. Walkers drop what they have passed; empty means no route.
    using Route = std::vector<ResNode>;

    void init(BattleState& bstate); // for a wave; draws 47 random numbers

    // Replaces the route and gives its cost. Without a way to the goal it leads to the cell that comes closest, and
    // then to the goal. The ids of all walls on it, from the goal back, are appended to `wallIDs`. `attackerFlags` has
    // the unit's side; `randCostScale` asks for a route of its own and draws one random number.
    Fix64 findPath(BattleState& bstate, const FPVec3& startPos, const FPVec3& targetPos, std::uint32_t attackerFlags,
                   bool usePathHint, std::int32_t maxJumpLen, bool randCostScale, Route& route,
                   std::vector<std::int32_t>& wallIDs);

    std::unique_ptr<PathFinder> clone() const; // with the same random costs
    static void WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const PathFinder* v, bool write);

    std::array<Fix64, kNumRandCosts> _randCosts;

private:
    struct Search;
    struct Node {                 // a cell in the current search
        Fix64 g;                  // the cost from the start
        std::uint32_t search = 0; // the last one that saw the cell
        std::int16_t prev = -1;
        std::int16_t heapPos = -1; // −1: not open
        std::int16_t jumpLen = 0;
        std::uint8_t flags = 0;
        std::uint8_t x = 0, y = 0;
    };
    struct Open {
        Fix64 f; // the cost from the start and the least to the goal
        std::int16_t cell;
    };
    // What units of one side can do on each cell. Valid as long as the grid is.
    struct Side {
        bool valid = false;
        std::vector<std::uint8_t> kinds;
        std::vector<std::uint8_t> links;     // to where a walker can step, a bit per neighbour
        std::vector<std::uint8_t> jumpLinks; // the same as far as blocked cells don't matter
        std::vector<std::uint8_t> costs;     // kind of cost: the low bits without path hints, the high bits with them
    };

    void noteGrid(const BattleState& bstate);
    const Side& sideOf(std::uint32_t attackerFlags);
    void rateCells(Side& side, std::uint32_t attackerFlags) const; // kinds and costs
    void linkCells(Side& side) const;                              // by the kinds
    template<bool Jumps>
    std::int16_t run(Search& search);
    bool tryJump(const Search& search, std::int16_t cell, std::int16_t next, std::int32_t link, std::int32_t jumpBase,
                 bool escaping);
    void addOpen(std::int16_t cell, Fix64 f);
    std::int16_t removeOpenHead();
    Fix64 extract(const Search& search, std::int16_t end, bool addEnd, Route& route,
                  std::vector<std::int32_t>& wallIDs) const;

    std::int32_t sizeX_ = 0, sizeY_ = 0;
    std::uint32_t search_ = 0;
    std::vector<Node> nodes_;
    std::vector<Open> heap_;
    // The grid as the sides were built from it, without what doesn't matter to routes.
    std::vector<GridNode> cells_;
    std::vector<std::uint8_t> heights_;
    std::array<Side, 8> sides_; // by side flags
};

} // namespace ZOLBattle
