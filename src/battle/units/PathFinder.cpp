/*
 * Finds routes over the grid with a best-first search (A*) that weighs the cost so far plus the
 * distance to the goal. findPath lets noteGrid compare the battlefield with a stored copy, then
 * sideOf rebuilds the costs and links of the side that asks if they are out of date; run searches
 * over them, and extract follows the prev links back. init has to come first, as it sizes the
 * nodes and draws the random costs. Nodes aren't cleared between searches; a stamp with the search
 * number tells which are current.
 */
#include "battle/units/PathFinder.h"

#include "battle/sim/BattleState.h"
#include "battle/sim/BattleUnit.h"
#include "battle/sim/VerifyRecord.h"
#include "defs/UnitDefs.h"

#include <algorithm>

namespace ZOLBattle {

namespace {

struct Link {
    std::int32_t dx, dy;
    bool diagonal;
};
// Neighbours are tried in this order.
constexpr Link kLinks[] = {{-1, 0, false}, {1, 0, false}, {0, -1, false}, {0, 1, false},
                           {-1, 1, true},  {1, 1, true},  {-1, -1, true}, {1, -1, true}};
constexpr std::int32_t kNumLinks = 8;

// Links along which a ramp of each direction can be left or entered, a bit per link.
constexpr std::uint8_t kValidRampDownLinks[] = {1 << 0, 1 << 1, 1 << 2, 1 << 3};
// Bit k stands for kLinks[k]. A ramp of type 0 rises toward +x, so it is left at its top along
// link 1 (+x) and at its foot along link 0 (−x).
constexpr std::uint8_t kValidRampUpLinks[] = {1 << 1, 1 << 0, 1 << 3, 1 << 2};
// Side by side, across the slope: ramps along x join through the links in y, and the other way
// round.
constexpr std::uint8_t kValidRampToRampSameLevLinks[] = {1 << 2 | 1 << 3, 1 << 2 | 1 << 3, 1 << 0 | 1 << 1,
                                                         1 << 0 | 1 << 1};

// What a cell is to a side. One that is untouchable is a target that can't be attacked.
constexpr std::uint8_t kFree = 1, kTarget = 2, kUntouchable = 4;

// The four kinds fit in two bits, so rateCells can pack two of them into a byte. They index
// kStepCosts, where a wall costs as much as 4 plain cells.
enum Cost : std::uint8_t { kPlain, kPathHint, kWall, kAvoid };
// By kind: straight, diagonal.
constexpr Fix64 kStepCosts[4][2] = {{Fix64(1.0f), Fix64(1.1f)},
                                    {Fix64(0.15f), Fix64(0.16f)},
                                    {Fix64(4) * Fix64(1.0f), Fix64(4) * Fix64(1.1f)},
                                    {Fix64(25) * Fix64(1.0f), Fix64(25) * Fix64(1.1f)}};

constexpr std::uint8_t kSearchFlag_Jump = 1;             // the cell is crossed by a jump
constexpr std::uint8_t kSearchFlag_StartInCollision = 2; // the route still escapes from a blocked start

// Deployment areas don't bear on routes, so a change there need not throw the built sides away.
constexpr std::int32_t kWatchedFlags = ~GridNode::kGridFlagMask_DeployMask;

// The mask of ramps has three bits, so types above 3 can be expressed; the bound keeps them from
// reading past the tables. The caller rules out −1.
bool allowed(const std::uint8_t (&links)[4], std::int32_t rampType, std::int32_t link) {
    return rampType <= GridNode::kMaxRampDir && (links[rampType] >> link & 1);
}

// Whether heights and ramps let a unit step from one cell to its neighbour.
bool levelsMeet(std::int32_t fromRamp, std::int32_t fromHeight, std::int32_t toRamp, std::int32_t toHeight,
                std::int32_t link) {
    // A ramp's height is that of its foot. Onto a ramp from the same level the way leads up its
    // slope, from a higher level down it; a step off a ramp to lower flat ground is refused. The
    // tables hold straight links only, so no diagonal step joins a ramp and flat ground.
    const std::int32_t rise = toHeight - fromHeight;
    if (fromRamp >= 0 && toRamp >= 0) {
        if (fromRamp != toRamp) return false;
        return rise == 0 ? allowed(kValidRampToRampSameLevLinks, fromRamp, link) : std::abs(rise) <= 1;
    }
    if (fromRamp >= 0) {
        if (rise < 0) return false;
        return allowed(rise > 0 ? kValidRampUpLinks : kValidRampDownLinks, fromRamp, link);
    }
    if (toRamp >= 0) {
        if (rise > 0) return false;
        return allowed(rise == 0 ? kValidRampUpLinks : kValidRampDownLinks, toRamp, link);
    }
    return rise == 0;
}

// Whether units of a side break through the cell rather than walk around it.
bool isWallTarget(std::int32_t flags, std::uint32_t attackerFlags) {
    if (flags & GridNode::kGridFlag_Gate) return true;
    const std::int32_t wall = flags & GridNode::kGridFlagMask_Walls;
    if (wall == 0) return false;
    if (BattleUnit::isNeutral(attackerFlags) || wall == GridNode::kGridFlag_WallNeutral) return true;
    if (BattleUnit::isAttacker(attackerFlags)) return wall == GridNode::kGridFlag_WallOp;
    return BattleUnit::isOpponent(attackerFlags) && wall == GridNode::kGridFlag_WallAtk;
}

std::int32_t hintMask(std::uint32_t attackerFlags) {
    if (BattleUnit::isAttacker(attackerFlags)) return GridNode::kGridFlag_PathHintAtk;
    if (BattleUnit::isOpponent(attackerFlags)) return GridNode::kGridFlag_PathHintOp;
    return GridNode::kGridFlag_PathHintAtk | GridNode::kGridFlag_PathHintOp;
}

std::int32_t avoidMask(std::uint32_t attackerFlags) {
    if (BattleUnit::isNeutral(attackerFlags)) return GridNode::kGridFlag2Mask_Avoid;
    return BattleUnit::isAttacker(attackerFlags) ? GridNode::kGridFlag2_AvoidAtk : GridNode::kGridFlag2_AvoidOp;
}

} // namespace

// What one search needs beyond the nodes. It lives for one findPath call and refers to the side's
// tables, which must not be rebuilt meanwhile.
struct PathFinder::Search {
    const Side& side;
    std::int32_t costShift; // where the side's costs lie
    std::int32_t maxJumpLen;
    bool randCostScale;
    std::int32_t randOffset;
    bool startInCollision;
    std::int16_t start, end;
    FPVec3 goal;
    std::int16_t closest = -1; // to the goal, of all cells seen
    Fix64 closestH = Fix64::MaxValue;

    // Counts steps along the axes only: from cell (2, 1) to a goal at (5.5, 3.5) it gives 3 + 2 =
    // 5. Diagonals and hints can cost less than that, so a found route need not be the cheapest.
    // It also notes the closest cell, so each cell that is opened has to pass through here.
    Fix64 heuristic(std::int16_t cell, std::int32_t x, std::int32_t y) {
        const Fix64 h =
            Fix64::FastAbs(goal.x - (Fix64(x) + Fix64::Half)) + Fix64::FastAbs(goal.z - (Fix64(y) + Fix64::Half));
        if (h < closestH) {
            closestH = h;
            closest = cell;
        }
        return h;
    }
};

// ---- set-up

void PathFinder::init(BattleState& bstate) {
    // Coordinates go into a byte and cell numbers into 16 signed bits, so the field can have at
    // most 256 cells a side and 32768 in all.
    sizeX_ = bstate._gridSizeX;
    sizeY_ = bstate._gridSizeY;
    search_ = 0;
    const auto cells = static_cast<std::size_t>(sizeX_) * static_cast<std::size_t>(sizeY_);
    nodes_.assign(cells, {});
    for (std::size_t cell = 0; cell < cells; ++cell) {
        nodes_[cell].x = static_cast<std::uint8_t>(cell % static_cast<std::size_t>(sizeX_));
        nodes_[cell].y = static_cast<std::uint8_t>(cell / static_cast<std::size_t>(sizeX_));
    }
    heap_.clear();
    heap_.reserve(cells);
    // The empty copy no longer fits the field, so the next noteGrid takes a new one and
    // invalidates the sides.
    cells_.clear();
    heights_.clear();
    const Fix64 scale = bstate._dataSet->unitDefs->unitCommon->randPathCostScale;
    // Drawn from the battle's own random source: a change in the number of draws shifts those that
    // come after.
    for (Fix64& cost : _randCosts) cost = bstate._random.nextFPFloat() * scale;
}

std::unique_ptr<PathFinder> PathFinder::clone() const { return std::make_unique<PathFinder>(*this); }

void PathFinder::WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const PathFinder* v, bool write) {
    VerifyRecord(b1, b2, v, write).values<&PathFinder::_randCosts>();
}

void PathFinder::ResNode::WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const ResNode* v, bool write) {
    VerifyRecord(b1, b2, v, write).fields<&ResNode::pos, &ResNode::flags>();
}

// ---- the grid

// Compares the grid with the one that the sides were built from: much cheaper than to build them for each search, and
// nobody who changes a cell has to tell.
void PathFinder::noteGrid(const BattleState& bstate) {
    const std::size_t count = nodes_.size();
    const GridNode* now = &*bstate._squadGrid.begin();
    const std::uint8_t* heights = &*bstate._terHeight.begin();
    if (cells_.size() == count) {
        std::int32_t changes = 0;
        for (std::size_t i = 0; i < count; ++i)
            changes |= ((now[i].flags ^ cells_[i].flags) & kWatchedFlags) | (now[i].flags2 ^ cells_[i].flags2);
        if (changes == 0 && std::equal(heights_.begin(), heights_.end(), heights)) return;
    }
    cells_.assign(now, now + count);
    heights_.assign(heights, heights + count);
    for (Side& side : sides_) side.valid = false;
}

const PathFinder::Side& PathFinder::sideOf(std::uint32_t attackerFlags) {
    Side& side = sides_[attackerFlags & BattleUnit::Flag_AttackSideMask];
    if (!side.valid) {
        // In this order, as linkCells reads the kinds that rateCells sets.
        rateCells(side, attackerFlags);
        linkCells(side);
        side.valid = true;
    }
    return side;
}

void PathFinder::rateCells(Side& side, std::uint32_t attackerFlags) const {
    const std::size_t count = cells_.size();
    side.costs.resize(count);
    side.kinds.resize(count);
    for (std::size_t i = 0; i < count; ++i) {
        const GridNode& cell = cells_[i];
        const bool target = isWallTarget(cell.flags, attackerFlags);
        const bool untouchable = target && cell.flags & GridNode::kGridFlag_NonTargetWall;
        const bool free = !(cell.flags & GridNode::kGridFlagMask_Blocked);
        side.kinds[i] =
            static_cast<std::uint8_t>((free ? kFree : 0) | (target ? kTarget : 0) | (untouchable ? kUntouchable : 0));
        const Cost plain = target ? kWall : kPlain;
        const bool avoid = cell.flags2 & avoidMask(attackerFlags);
        const bool hint = cell.flags & hintMask(attackerFlags);
        // The lower two bits hold the kind without path hints, the next two that with them. A wall
        // with a hint becomes 2 | 1 << 2 = 6: a straight step costs 4, or 0.15 with hints. Avoided
        // cells override both.
        side.costs[i] =
            static_cast<std::uint8_t>(avoid ? kAvoid | kAvoid << 2 : plain | (hint ? kPathHint : plain) << 2);
    }
}

// links are for walkers and need open cells; jumpLinks need only fitting levels and no untouchable
// cell, as tryJump judges the rest during the search. Whether the cell that is left is blocked
// isn't tested, so a unit inside one can still get out.
void PathFinder::linkCells(Side& side) const {
    const std::size_t count = cells_.size();
    const auto& kinds = side.kinds;
    side.links.assign(count, 0);
    side.jumpLinks.assign(count, 0);
    const auto rampOf = [&](std::size_t i) {
        return GridNode::getRampType(cells_[i].flags & GridNode::kGridFlagMask_Ramp);
    };
    for (std::size_t from = 0; from < count; ++from) {
        const std::int32_t x = nodes_[from].x, y = nodes_[from].y;
        const std::int32_t ramp = rampOf(from);
        for (std::int32_t k = 0; k < kNumLinks; ++k) {
            const auto [dx, dy, diagonal] = kLinks[k];
            if (x + dx < 0 || y + dy < 0 || x + dx >= sizeX_ || y + dy >= sizeY_) continue;
            const auto to = static_cast<std::size_t>((y + dy) * sizeX_ + x + dx);
            const std::int32_t toRamp = rampOf(to);
            if (kinds[to] & kUntouchable || !levelsMeet(ramp, heights_[from], toRamp, heights_[to], k)) continue;
            bool open = kinds[to] & (kFree | kTarget);
            if (diagonal) {
                // The two cells a diagonal step squeezes between: from (5, 5) to (6, 6) these are
                // (6, 5) and (5, 6). Both have to be ramps if both ends are, and neither may be
                // otherwise, so a route can't cut across the edge of a ramp.
                const std::size_t corners[] = {static_cast<std::size_t>(y * sizeX_ + x + dx),
                                               static_cast<std::size_t>((y + dy) * sizeX_ + x)};
                const bool onRamps = ramp >= 0 && toRamp >= 0;
                if (std::ranges::any_of(corners, [&](std::size_t corner) {
                        return kinds[corner] & kUntouchable || (rampOf(corner) >= 0) != onRamps;
                    }))
                    continue;
                open = open && kinds[corners[0]] & (kFree | kTarget) && kinds[corners[1]] & (kFree | kTarget);
            }
            const auto bit = static_cast<std::uint8_t>(1 << k);
            side.jumpLinks[from] |= bit;
            if (open) side.links[from] |= bit;
        }
    }
}

// ---- the search

Fix64 PathFinder::findPath(BattleState& bstate, const FPVec3& startPos, const FPVec3& targetPos,
                           std::uint32_t attackerFlags, bool usePathHint, std::int32_t maxJumpLen, bool randCostScale,
                           Route& route, std::vector<std::int32_t>& wallIDs) {
    auto startX = static_cast<std::int32_t>(startPos.x), startY = static_cast<std::int32_t>(startPos.z);
    auto endX = static_cast<std::int32_t>(targetPos.x), endY = static_cast<std::int32_t>(targetPos.z);
    // Keeps points outside the field from indexing past the grid; the goal's position itself stays
    // as it was given.
    bstate._clipCoordsExclusive(startX, startY, endX, endY);
    noteGrid(bstate);

    Search search{.side = sideOf(attackerFlags),
                  .costShift = usePathHint ? 2 : 0,
                  .maxJumpLen = maxJumpLen,
                  .randCostScale = randCostScale,
                  .randOffset = randCostScale ? bstate._random.nextInt(kNumRandCosts) : 0,
                  .startInCollision = false,
                  .start = static_cast<std::int16_t>(startY * sizeX_ + startX),
                  .end = static_cast<std::int16_t>(endY * sizeX_ + endX),
                  .goal = targetPos};
    search.startInCollision = bstate._dataSet->unitDefs->unitCommon->pathStartCollisionCheck &&
                              cells_[static_cast<std::size_t>(search.start)].flags & GridNode::kGridFlagMask_Blocked;
    // When the counter wraps, old stamps could equal new ones, so they are wiped and counting
    // starts again at 1.
    if (++search_ == 0) {
        for (Node& node : nodes_) node.search = 0;
        search_ = 1;
    }
    // A cell other than the goal's means that no way was found; extract then puts that cell into
    // the route, to be walked to before the goal's point.
    const std::int16_t end = maxJumpLen < 1 ? run<false>(search) : run<true>(search);
    return extract(search, end, end != search.end, route, wallIDs);
}

// Gives the goal's cell, or the closest one when there is no way to it. Only jumps ask what blocks a cell: without
// them the links of the side say all.
template<bool Jumps>
std::int16_t PathFinder::run(Search& search) {
    Node* const nodes = nodes_.data();
    Node& start = nodes[search.start];
    start.g = Fix64::Zero;
    start.search = search_;
    start.prev = start.heapPos = -1;
    start.jumpLen = 0;
    start.flags = search.startInCollision ? kSearchFlag_StartInCollision : 0;
    // Before the loop, so that closest is at least the start when nothing can be reached.
    const Fix64 startH = search.heuristic(search.start, start.x, start.y);
    if (search.start == search.end) return search.end;
    heap_.clear();
    addOpen(search.start, startH);

    while (!heap_.empty()) {
        const std::int16_t cell = removeOpenHead();
        const Node& node = nodes[cell];
        const std::int32_t x = node.x, y = node.y;
        const Fix64 g = node.g;
        const std::int16_t prev = node.prev;
        std::int32_t jumpBase = 0, jumpX = 0, jumpY = 0;
        const bool jumping = Jumps && prev >= 0 && node.flags & kSearchFlag_Jump;
        const bool escaping = Jumps && node.flags & kSearchFlag_StartInCollision;
        if (Jumps && prev >= 0) {
            jumpBase = nodes[prev].jumpLen;
            // The step that led here gives the direction of a jump, which can't turn: after (3, 4)
            // to a jumped cell (4, 4), only +x goes on.
            jumpX = x - nodes[prev].x;
            jumpY = y - nodes[prev].y;
        }
        // Depends on the cell that is left, so it is the same for all its steps in a search; cells
        // with equal x + y share it.
        const Fix64 randCost = search.randCostScale
                                   ? _randCosts[static_cast<std::size_t>((x + y + search.randOffset) % kNumRandCosts)]
                                   : Fix64::Zero;
        const std::uint32_t links = (Jumps ? search.side.jumpLinks : search.side.links)[static_cast<std::size_t>(cell)];

        for (std::int32_t k = 0; k < kNumLinks; ++k) {
            const auto [dx, dy, diagonal] = kLinks[k];
            const auto next = static_cast<std::int16_t>(cell + dy * sizeX_ + dx);
            if constexpr (Jumps) {
                // Needed before tryJump, which writes to the next node. Without jumps the links
                // already end at the border.
                if (x + dx < 0 || y + dy < 0 || x + dx >= sizeX_ || y + dy >= sizeY_) continue;
                if (!tryJump(search, cell, next, k, jumpBase, escaping)) continue;
                if (jumping && (dx != jumpX || dy != jumpY)) continue;
            }
            if (!(links >> k & 1)) continue;
            const Fix64 cost =
                kStepCosts[search.side.costs[static_cast<std::size_t>(next)] >> search.costShift & 3][diagonal];
            const Fix64 toG = g + (cost + randCost);
            Node& to = nodes[next];
            // Ends as soon as the goal is touched, without waiting for a cheaper way in. Its node
            // gets just prev and g, since extract reads nothing else of a goal that was reached.
            if (next == search.end) {
                to.prev = cell;
                to.g = toG;
                return next;
            }
            // A cheaper way also reopens a cell already taken off the heap: its heapPos is −1, so
            // addOpen enters it anew.
            if (to.search == search_) {
                if (to.g <= toG) continue;
            } else {
                to.search = search_;
                // A position left from an earlier search would point into the new heap.
                to.heapPos = -1;
                if constexpr (!Jumps) to.flags = 0;
            }
            to.prev = cell;
            to.g = toG;
            addOpen(next, toG + search.heuristic(next, x + dx, y + dy));
        }
    }
    return search.closest;
}

// Notes on the next cell whether and how far it is jumped; that stays even when the step isn't taken.
bool PathFinder::tryJump(const Search& search, std::int16_t cell, std::int16_t next, std::int32_t link,
                         std::int32_t jumpBase, bool escaping) {
    const auto blockers = [&](std::int32_t at) {
        return cells_[static_cast<std::size_t>(at)].flags & GridNode::kGridFlagMask_Blocked;
    };
    const auto kind = [&](std::int32_t at) { return search.side.kinds[static_cast<std::size_t>(at)]; };
    Node& to = nodes_[static_cast<std::size_t>(next)];
    to.jumpLen = 0;
    to.flags = 0;
    if (kind(next) & kUntouchable) return false;
    const std::int32_t blocked = blockers(next);
    if (!(kind(next) & (kFree | kTarget))) {
        // Compares the whole masked value, so a structure's ID or a ramp blocker on the cell rules
        // a jump out, as does the greatest height; only an escape gets past that.
        const bool low = blocked == GridNode::kGridFlag_Unwalkable || blocked == GridNode::kGridFlag_LOS1 ||
                         blocked == GridNode::kGridFlag_LOS2;
        if (!low && !escaping) return false;
        // The escape is passed on from blocked cell to blocked cell; the first open one keeps its
        // flags at 0 and ends it.
        to.flags = static_cast<std::uint8_t>(kSearchFlag_Jump | (escaping ? kSearchFlag_StartInCollision : 0));
        to.jumpLen = static_cast<std::int16_t>(jumpBase + 1);
        if (to.jumpLen >= search.maxJumpLen) return false;
    }
    if (!kLinks[link].diagonal) return true;

    // A corner must be open or low. It doesn't matter during an escape or when the next cell
    // itself blocks at LOS2, the greatest height that can be jumped.
    const auto passes = [&](std::int32_t corner) {
        if (kind(corner) & (kFree | kTarget) || escaping || blocked == GridNode::kGridFlag_LOS2) return true;
        return blockers(corner) == GridNode::kGridFlag_Unwalkable || blockers(corner) == GridNode::kGridFlag_LOS1;
    };
    return passes(cell + kLinks[link].dx) && passes(cell + kLinks[link].dy * sizeX_);
}

// ---- the open cells, a heap by what a route through them costs at least
//
// A cell rises above a parent with the same cost, and the one that comes to the top sinks below children with the same
// cost, to the right one of two equal ones.

void PathFinder::addOpen(std::int16_t cell, Fix64 f) {
    // A cell already on the heap comes back only with a lower cost, so it can only rise and needs
    // no sinking.
    std::int32_t at = nodes_[static_cast<std::size_t>(cell)].heapPos;
    if (at < 0) {
        at = static_cast<std::int32_t>(heap_.size());
        heap_.emplace_back();
    }
    Open* const heap = heap_.data();
    while (at > 0) {
        const std::int32_t parent = (at - 1) / 2;
        if (f > heap[parent].f) break;
        heap[at] = heap[parent];
        nodes_[static_cast<std::size_t>(heap[at].cell)].heapPos = static_cast<std::int16_t>(at);
        at = parent;
    }
    heap[at] = {f, cell};
    nodes_[static_cast<std::size_t>(cell)].heapPos = static_cast<std::int16_t>(at);
}

std::int16_t PathFinder::removeOpenHead() {
    const std::int16_t head = heap_.front().cell;
    nodes_[static_cast<std::size_t>(head)].heapPos = -1;
    const Open moved = heap_.back();
    heap_.pop_back();
    // The head was the only cell; going on would write it back into an empty heap.
    if (heap_.empty()) return head;

    Open* const heap = heap_.data();
    const auto count = static_cast<std::int32_t>(heap_.size());
    std::int32_t at = 0;
    while (2 * at + 1 < count) {
        const std::int32_t left = 2 * at + 1, right = left + 1;
        const std::int32_t child = right < count && heap[left].f >= heap[right].f ? right : left;
        if (moved.f < heap[child].f) break;
        heap[at] = heap[child];
        nodes_[static_cast<std::size_t>(heap[at].cell)].heapPos = static_cast<std::int16_t>(at);
        at = child;
    }
    heap[at] = moved;
    nodes_[static_cast<std::size_t>(moved.cell)].heapPos = static_cast<std::int16_t>(at);
    return head;
}

// ---- the route

Fix64 PathFinder::extract(const Search& search, std::int16_t end, bool addEnd, Route& route,
                          std::vector<std::int32_t>& wallIDs) const {
    // Appends to what wallIDs holds, and nothing filters repeats, so the caller has to clear the
    // list and expect an ID more than once.
    const auto noteWall = [&](std::int16_t cell) {
        const std::int32_t flags = cells_[static_cast<std::size_t>(cell)].flags;
        if (flags & GridNode::kGridFlagMask_Walls) wallIDs.push_back(flags & GridNode::kGridFlagMask_UnitID);
    };
    // The route runs from the goal back, so the point to walk to next is at its end.
    route.clear();
    route.push_back({search.goal, 0});
    noteWall(end);
    const Node& last = nodes_[static_cast<std::size_t>(end)];
    for (std::int16_t cell = addEnd ? end : last.prev; cell >= 0; cell = nodes_[static_cast<std::size_t>(cell)].prev) {
        const Node& node = nodes_[static_cast<std::size_t>(cell)];
        noteWall(cell);
        std::int32_t flags = 0;
        // Marks the point after it in walking order too, where the jump lands or goes on.
        if (node.flags & kSearchFlag_Jump) flags = route.back().flags |= ResNode::kPathResNodeFlag_Jump;
        route.push_back({{Fix64(node.x) + Fix64::Half, Fix64::Zero, Fix64(node.y) + Fix64::Half}, flags});
    }
    // The start's cell was added last. When start and goal share a cell, only the goal's point is
    // there, and it has to stay.
    if (route.size() > 1) route.pop_back(); // where the unit stands
    return last.g;
}

} // namespace ZOLBattle
