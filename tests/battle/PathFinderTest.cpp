// Routes must be the same on every device, down to the order of ties. So the finder, which keeps much of its work from
// search to search, is compared with a plain search that follows the rules one by one.
#include "battle/units/PathFinder.h"
#include "tests/battle/Field.h"

#include <gtest/gtest.h>

#include <random>

using namespace ZOLBattle;

namespace {

using G = GridNode;

// One question, put to both searches in the same form. side is a set of bits: with 1 or 2 only
// certain walls may be broken, with 4 every kind, see wallTarget. A jump below 1 means that
// blocked cells can't be jumped over at all.
struct Ask {
    FPVec3 start, goal;
    std::uint32_t side = 1;
    bool hints = false;
    std::int32_t jump = 0;
    bool organic = false;
};

// The route runs backwards, from the goal to the first step after the start, and walls has the
// same order.
struct Answer {
    PathFinder::Route route;
    std::vector<std::int32_t> walls;
    Fix64 cost;
};

// ---- the plain search

class PlainSearch {
public:
    // nodes_ is sized from w_ and h_, so these must stay declared before it. The search keeps
    // pointers into nodes_, so it must not grow later.
    PlainSearch(const BattleState& state, const std::array<Fix64, 47>& randCosts)
        : state_(state), randCosts_(randCosts), w_(state._gridSizeX), h_(state._gridSizeY),
          nodes_(static_cast<std::size_t>(w_ * h_)) {
        for (int i = 0; i < w_ * h_; ++i) at(i % w_, i / w_).x = i % w_, at(i % w_, i / w_).y = i / w_;
    }

    // Good for one search per object, since nodes_ and best_ are never cleared. It is an A* whose
    // estimate can be too high, and it stops as soon as the goal is looked at, so the route need
    // not be the cheapest. What counts is that each step and each tie is settled in a fixed order.
    // r shifts the random costs and matters only for organic routes.
    Answer find(const Ask& ask, int r, bool startCheck) {
        ask_ = ask;
        // Positions off the map are moved to the nearest edge cell: on a map 7 wide, x = 7.5 gives
        // column 6.
        const auto cell = [&](const FPVec3& p) -> Node* {
            return &at(std::clamp(static_cast<int>(p.x), 0, w_ - 1), std::clamp(static_cast<int>(p.z), 0, h_ - 1));
        };
        Node *start = cell(ask.start), *end = cell(ask.goal);
        start->H = start->f = heuristic(start);
        // Bit 2 lets a unit that stands in a blocked cell out again. It is handed on from blocked
        // cell to blocked cell and ends where search is reset, at the first cell that isn't
        // blocked. The jump checks below still hold for it.
        if (startCheck && flags(start) & G::kGridFlagMask_Blocked) start->search = 2;
        open_ = {start};
        start->seen = true;
        if (start == end) return extract(start, false);
        while (!open_.empty()) {
            Node* n = pop();
            n->open = false;
            // The count is taken from the cell before n, not from n itself. So with jump = 2 a
            // first and a second blocked cell in a row both get 1 and pass, while a third gets 2
            // and is refused.
            const int jumpBase = n->prev && ask.jump >= 1 ? n->prev->jumpLen : 0;
            const int moveX = n->prev ? n->x - n->prev->x : 0, moveY = n->prev ? n->y - n->prev->y : 0;
            // Over a blocked cell a unit can't turn: it has to go on in the direction in which it
            // came.
            const bool jumping = n->prev && ask.jump >= 1 && n->search & 1;
            const bool escaping = n->search & 2;
            // The order decides which of two equally good routes is found. The index matters too:
            // levels names the links by number, and those from 4 on are diagonal.
            static constexpr int links[8][2] = {{-1, 0}, {1, 0}, {0, -1}, {0, 1}, {-1, 1}, {1, 1}, {-1, -1}, {1, -1}};
            for (int k = 0; k < 8; ++k) {
                const auto [dx, dy] = links[k];
                if (n->x + dx < 0 || n->y + dy < 0 || n->x + dx >= w_ || n->y + dy >= h_) continue;
                Node* m = &at(n->x + dx, n->y + dy);
                // The marks are rewritten at every look, before the checks and even for cells
                // already done, so moving these lines below a check could change later routes.
                m->jumpLen = 0;
                m->search = 0;
                const bool target = wallTarget(m);
                if (target && flags(m) & G::kGridFlag_NonTargetWall) continue;
                const int blocked = flags(m) & G::kGridFlagMask_Blocked;
                if (blocked && !target) {
                    if (ask.jump < 1) continue;
                    // Only these three values can be jumped. With any other bit of the mask set,
                    // the cell can be entered only while escaping.
                    const bool low = blocked == 0x10000 || blocked == 0x20000 || blocked == 0x30000;
                    if (!low && !escaping) continue;
                    m->search = escaping ? 3 : 1;
                    m->jumpLen = jumpBase + 1;
                    if (m->jumpLen >= ask.jump) continue;
                }
                if (jumping && (dx != moveX || dy != moveY)) continue;
                if (!levels(n, m, k)) continue;
                // A diagonal step also needs both cells beside it: from 2,2 to 3,3 these are 3,2
                // and 2,3.
                if (k >= 4 && !(corner(&at(m->x, n->y), n, m, blocked, escaping) &&
                                corner(&at(n->x, m->y), n, m, blocked, escaping)))
                    continue;
                Fix64 cost = stepCost(m, target, k >= 4);
                // This depends on the cell left, not on the one entered. From 3,4 with r = 45 it
                // is entry (7 + 45) % 47 = 5.
                if (ask.organic) cost += randCosts_[static_cast<std::size_t>((n->x + n->y + r) % 47)];
                if (m == end) {
                    m->prev = n;
                    m->g = n->g + cost;
                    return extract(m, false);
                }
                const Fix64 g = n->g + cost;
                // At equal cost the way found first stays. A cell already popped is opened again
                // if a cheaper way turns up, which can happen because the estimate isn't a lower
                // bound.
                if (m->seen && m->g <= g) continue;
                const bool wasOpen = m->open;
                m->seen = m->open = true;
                m->prev = n;
                m->g = g;
                m->H = heuristic(m);
                m->f = m->g + m->H;
                if (!wasOpen) open_.push_back(m);
                // Moves m up the heap, as its f is new or has become smaller. It also passes a
                // parent with the same f, which settles ties together with the comparisons in pop.
                for (std::size_t i = static_cast<std::size_t>(std::ranges::find(open_, m) - open_.begin()); i > 0;) {
                    const std::size_t parent = (i + 1) / 2 - 1;
                    if (open_[i]->f > open_[parent]->f) break;
                    std::swap(open_[i], open_[parent]);
                    i = parent;
                }
            }
        }
        // Nothing led to the goal, so the route goes to the nearest cell that was reached and then
        // names the goal itself.
        return extract(best_, true);
    }

private:
    // search has bit 1 for a blocked cell that was entered and bit 2 while escaping. seen means
    // that the cell has been given a place in the search, open that it is in open_ now.
    struct Node {
        int x = 0, y = 0, jumpLen = 0, search = 0;
        bool seen = false, open = false;
        Fix64 f, g, H;
        Node* prev = nullptr;
    };
    Node& at(int x, int y) { return nodes_[static_cast<std::size_t>(y * w_ + x)]; }
    int flags(const Node* n) const { return state_._squadGrid(n->x, n->y).flags; }
    int ramp(const Node* n) const { return G::getRampType(flags(n) & G::kGridFlagMask_Ramp); }

    // Tells whether this side may break through n instead of going round it. A negative flags
    // value, with the top bit set, is a target for all sides even without a wall. The 0 at the end
    // matches nothing, as wall isn't 0 there.
    bool wallTarget(const Node* n) const {
        const int wall = flags(n) & G::kGridFlagMask_Walls;
        if (flags(n) < 0) return true;
        if (wall == 0) return false;
        if (ask_.side & 4 || wall == G::kGridFlag_WallNeutral) return true;
        return wall == (ask_.side & 1 ? G::kGridFlag_WallOp : ask_.side & 2 ? G::kGridFlag_WallAtk : 0);
    }
    // For each ramp type the tables hold the links that lead down, up and along it. Type 0 rises
    // with x: from a ramp at 4,2 with height 0, link 1 leads to 5,2 at height 1 and link 0 to 3,2
    // at height 0, so a ramp has the height of its lower end. As the tables name only links 0 to
    // 3, the step between a ramp and flat ground is never diagonal. Two ramps must have the same
    // type, and may differ by one in height.
    bool levels(const Node* n, const Node* m, int k) const {
        static constexpr int down[4][2] = {{0, 0}, {1, 1}, {2, 2}, {3, 3}}, up[4][2] = {{1, 1}, {0, 0}, {3, 3}, {2, 2}},
                             same[4][2] = {{2, 3}, {2, 3}, {0, 1}, {0, 1}};
        const auto valid = [&](const int(&table)[4][2], int type) {
            return type < 4 && (k == table[type][0] || k == table[type][1]);
        };
        const int hN = state_._terHeight(n->x, n->y), hM = state_._terHeight(m->x, m->y);
        const int rN = ramp(n), rM = ramp(m);
        if (rN >= 0 && rM >= 0) return rN == rM && (hM == hN ? valid(same, rN) : std::abs(hM - hN) <= 1);
        if (rN >= 0) return hM >= hN && (hM > hN ? valid(up, rN) : valid(down, rN));
        if (rM >= 0) return hM <= hN && (hM == hN ? valid(up, rM) : valid(down, rM));
        return hM == hN;
    }
    // c is one of the two cells beside a diagonal step. The value 0x30000, which find counts as
    // low, passes here only while escaping or if m has the same value. The last line wants c to be
    // a ramp exactly when both n and m are.
    bool corner(const Node* c, const Node* n, const Node* m, int blockedM, bool escaping) const {
        const bool target = wallTarget(c);
        if (target && flags(c) & G::kGridFlag_NonTargetWall) return false;
        const int blocked = flags(c) & G::kGridFlagMask_Blocked;
        if (blocked && !target) {
            if (ask_.jump < 1) return false;
            if (blocked != 0x10000 && blocked != 0x20000 && !escaping && blockedM != 0x30000) return false;
        }
        return (ramp(n) >= 0 && ramp(m) >= 0) == (ramp(c) >= 0);
    }
    // The first match decides, so a hinted wall costs no more than a hinted cell. With 32 fraction
    // bits the straight steps cost 25, 0.15, 4 and 1 in the order of the lines below, the diagonal
    // ones about 27.5, 0.16, 4.4 and 1.1.
    Fix64 stepCost(const Node* m, bool target, bool diagonal) const {
        const int avoid = ask_.side & 4 ? 3 : ask_.side & 1 ? 1 : 2;
        const int hint = !ask_.hints ? 0 : ask_.side & 1 ? 0x100000 : ask_.side & 2 ? 0x200000 : 0x300000;
        const auto raw = [](std::int64_t straight, std::int64_t slant, bool d) {
            return Fix64::FromRaw(d ? slant : straight);
        };
        if (state_._squadGrid(m->x, m->y).flags2 & avoid) return raw(0x1900000000, 0x1B80000A00, diagonal);
        if (flags(m) & hint) return raw(0x26666680, 0x28F5C280, diagonal);
        if (target) return raw(0x400000000, 0x466666800, diagonal);
        return raw(0x100000000, 0x119999A00, diagonal);
    }
    // Adds the distances along x and z from the middle of the cell, so a diagonal step that costs
    // 1.1 can count as 2. It also keeps best_ up to date, and of equally near cells the first one
    // stays.
    Fix64 heuristic(Node* n) {
        const Fix64 h =
            Fix64::Abs(ask_.goal.x - Fix64(n->x) - Fix64::Half) + Fix64::Abs(ask_.goal.z - Fix64(n->y) - Fix64::Half);
        if (!best_ || h < best_->H) best_ = n;
        return n->H = h;
    }
    // Needs a heap that isn't empty. The last cell goes to the top and sinks, also below equal
    // ones, and of two equal children the right one comes up. Changing either >= changes the order
    // of ties.
    Node* pop() {
        Node* head = open_.front();
        open_.front() = open_.back();
        open_.pop_back();
        for (std::size_t a = 0, count = open_.size(); 2 * a + 1 < count;) {
            const std::size_t l = 2 * a + 1, r = l + 1;
            std::size_t c = open_[a]->f >= open_[l]->f ? l : a;
            if (r < count && open_[c]->f >= open_[r]->f) c = r;
            if (c == a) break;
            std::swap(open_[a], open_[c]);
            a = c;
        }
        return head;
    }
    // Walks back along prev. If the goal was reached, its exact position stands for the cell x;
    // otherwise withIt adds x as a point of its own before the goal.
    Answer extract(const Node* x, bool withIt) const {
        Answer answer{{{ask_.goal, 0}}, {}, x->g};
        const auto wall = [&](const Node* c) {
            if (flags(c) & G::kGridFlagMask_Walls) answer.walls.push_back(flags(c) & 0xFFFF);
        };
        wall(x);
        for (const Node* c = withIt ? x : x->prev; c; c = c->prev) {
            wall(c);
            // route.back() is the point that follows c on the way, so the landing is marked too: a
            // jump over 3,0 gives "3,0^ 4,0^".
            if (c->search & 1) answer.route.back().flags |= 65536;
            answer.route.push_back(
                {FPVec3(Fix64(c->x) + Fix64::Half, Fix64::Zero, Fix64(c->y) + Fix64::Half), c->search & 1 ? 65536 : 0});
        }
        // Drops the start cell, unless the goal is the only point.
        if (answer.route.size() > 1) answer.route.pop_back();
        return answer;
    }

    const BattleState& state_;
    const std::array<Fix64, 47>& randCosts_;
    int w_, h_;
    std::vector<Node> nodes_;
    std::vector<Node*> open_;
    Node* best_ = nullptr;
    Ask ask_;
};

// ---- fields

struct PathField : Field {
    explicit PathField(std::int32_t w = 20, std::int32_t h = 30) : Field(w, h) {
        state._dataSet->unitDefs->unitCommon->randPathCostScale = Fix64(0.5f);
        state._pathFinder->init(state);
    }
    Answer find(const Ask& ask) {
        Answer answer;
        answer.cost = state._pathFinder->findPath(state, ask.start, ask.goal, ask.side, ask.hints, ask.jump,
                                                  ask.organic, answer.route, answer.walls);
        return answer;
    }
    int& flags(int x, int y) { return state._squadGrid(x, y).flags; }
};

FPVec3 on(float x, float z) { return FPVec3(x, 0, z); }

// Tells cells only: a point at 2.5, 0.5 becomes "2,0 ". The exact position of the goal has to be
// compared separately.
std::string told(const PathFinder::Route& route) { // from the start on
    std::string text;
    for (auto node = route.rbegin(); node != route.rend(); ++node) {
        text += std::to_string(static_cast<int>(node->pos.x)) + "," + std::to_string(static_cast<int>(node->pos.z));
        text += node->flags & PathFinder::ResNode::kPathResNodeFlag_Jump ? "^ " : " ";
    }
    return text;
}

} // namespace

// One finder serves all 60 searches of a map while PlainSearch starts afresh each time, so
// anything the finder keeps for too long shows as a difference.
TEST(PathFinder, FindsWhatThePlainSearchFinds) {
    std::mt19937 random(5);
    const auto upTo = [&](int n) { return static_cast<int>(random() % static_cast<unsigned>(n)); };
    int jumps = 0, wallsPassed = 0, unreached = 0;
    for (int map = 0; map < 60; ++map) {
        const int w = 3 + upTo(18), h = 3 + upTo(25);
        PathField field(w, h);
        field.state._dataSet->unitDefs->unitCommon->pathStartCollisionCheck = map % 2;
        const int density = 2 + upTo(8);
        static constexpr int kinds[] = {0x10000,
                                        0x20000,
                                        0x30000,
                                        0x40000,
                                        5,
                                        0x100000,
                                        0x200000,
                                        0x1000000,
                                        0x2000000,
                                        0x3000000,
                                        0x4000000,
                                        0x400000,
                                        6 | 0x20020000,
                                        7 | 0x40020000,
                                        8 | 0x60020000,
                                        9 | 0x60820000,
                                        10 | INT32_MIN | 0x40020000,
                                        0x7000000};
        const auto change = [&] {
            GridNode& cell = field.state._squadGrid(upTo(w), upTo(h));
            cell.flags = kinds[upTo(std::size(kinds))];
            if (upTo(4) == 0) cell.flags2 = upTo(4);
        };
        for (int i = 0; i < w * h / density; ++i) change();
        // The right half lies one level higher, so on these maps only ramps join the halves.
        if (map % 3 == 0) {
            for (int y = 0; y < h; ++y)
                for (int x = w / 2; x < w; ++x) field.state._terHeight(x, y) = 1;
        }
        for (int search = 0; search < 60; ++search) {
            if (search % 7 == 0) change(); // in the middle of a battle
            // Starts lie on the map in quarter steps. Goals also reach 1 before it and 0.75 beyond
            // it in x, so that they have to be clamped.
            Ask ask{on(static_cast<float>(upTo(w * 4)) / 4, static_cast<float>(upTo(h * 4)) / 4),
                    on(static_cast<float>(upTo(w * 4 + 8)) / 4 - 1, static_cast<float>(upTo(h * 4)) / 4),
                    1u << upTo(3),
                    upTo(2) == 0,
                    upTo(2) * upTo(5),
                    upTo(3) == 0};
            // The copy draws the number that the finder will draw from the state, so it must be
            // taken before field.find. The counts compared below show that the finder draws once
            // for an organic route and otherwise not at all.
            BattleRandom same = field.state._random;
            const int r = ask.organic ? same.nextInt(47) : 0;
            const Answer expected =
                PlainSearch(field.state, field.state._pathFinder->_randCosts)
                    .find(ask, r, field.state._dataSet->unitDefs->unitCommon->pathStartCollisionCheck);
            const Answer found = field.find(ask);
            ASSERT_EQ(told(found.route), told(expected.route)) << "map " << map << ", search " << search;
            ASSERT_EQ(found.route.front().pos, ask.goal);
            ASSERT_EQ(found.walls, expected.walls);
            ASSERT_EQ(found.cost, expected.cost);
            ASSERT_EQ(field.state._random._callCount, same._callCount);
            jumps += told(found.route).find('^') != std::string::npos;
            wallsPassed += !found.walls.empty();
            // route[1] is the last cell before the goal. Beside a goal that was reached, even one
            // off the map, the squared distance is at most 2.5 * 2.5 + 1.5 * 1.5 = 8.5, so more
            // than 9 means that it wasn't.
            unreached += found.route.size() > 1 && found.route[1].pos != ask.goal &&
                         FPVec3::DistanceSq2D(found.route[1].pos, ask.goal) > Fix64(9);
        }
    }
    EXPECT_GT(jumps, 50); // the maps had something of everything
    EXPECT_GT(wallsPassed, 50);
    EXPECT_GT(unreached, 50);
}

TEST(PathFinder, WalksAroundBreaksThroughAndJumps) {
    PathField field(7, 5);
    for (int y = 0; y < 4; ++y) field.flags(3, y) = G::kGridFlag_LOS1; // leaves a gap at the top
    const Ask ask{on(1.5f, 0.5f), on(5.25f, 0.75f)};
    EXPECT_EQ(field.find(ask).route.back().flags, 0);
    EXPECT_NE(told(field.find(ask).route).find("3,4"), std::string::npos);
    EXPECT_EQ(told(field.find({ask.start, ask.start}).route), "1,0 ");

    Ask jumper = ask;
    jumper.jump = 1; // never enough
    EXPECT_EQ(told(field.find(jumper).route).find('^'), std::string::npos);
    jumper.jump = 2;
    EXPECT_EQ(told(field.find(jumper).route), "2,0 3,0^ 4,0^ 5,0 ");

    // This closes the gap as well, so the only way is through the wall. The low bits are the ids
    // that come back in walls.
    for (int y = 0; y < 5; ++y) field.flags(3, y) = (40 + y) | G::kGridFlag_WallOp | G::kGridFlag_LOS1;
    const Answer through = field.find(ask);
    EXPECT_EQ(told(through.route), "2,0 3,0 4,0 5,0 ");
    EXPECT_EQ(through.walls, std::vector<std::int32_t>{40});
    // Columns 2, 4 and 5 cost 1 each, the wall in column 3 costs 4.
    EXPECT_EQ(through.cost, Fix64(7));
    Ask owner = ask;
    owner.side = Field::kOpponent; // its own wall is in the way: as near as can be, then the goal
    // Cell 2,0 is 2.75 + 0.25 = 3 from the goal and 2,1 already 3.5, so the way ends at 2,0.
    EXPECT_EQ(told(field.find(owner).route), "2,0 5,0 ");
    EXPECT_TRUE(field.find(owner).walls.empty());
}

// The clone is made before the first search and swapped in for the second. The random source is
// set back so that both searches draw the same shift, and equal routes then rest on the costs in
// the clone.
TEST(PathFinder, KeepsItsRandomCostsInCopies) {
    PathField field;
    const Ask ask{on(1, 1), on(18, 28), 1, false, 0, true};
    const auto copy = field.state._pathFinder->clone();
    const BattleRandom before = field.state._random;
    const std::string route = told(field.find(ask).route);
    field.state._random = before;
    std::swap(*field.state._pathFinder, *copy);
    EXPECT_EQ(told(field.find(ask).route), route);
    EXPECT_EQ(streamOf(*copy).Length(), 4 + 47 * 8);
}
