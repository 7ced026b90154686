// Ways over the real street, as walkers follow them.
#include "core/Errors.h"
#include "platform/engine/physics/Physics.h"
#include "platform/navigation/NavLink.h"
#include "shooter/paths/WalkerPath.h"
#include "tests/shooter/paths/Street.h"

#include <queue>

using namespace ZOL;
using engine::Vector3;
using navigation::NavNode;

namespace {

float groundDistance(const Vector3& a, const Vector3& b) { return std::hypot(a.x - b.x, a.z - b.z); }

class Ways : public Street {
protected:
    navigation::Pooled<QuenABPath> search(const Vector3& from, const Vector3& to, const LinkUser* who = nullptr) {
        auto path = QuenABPath::Construct(from, to, {}, who);
        path->startEndConstraint.graphMask = 1; // the ground
        path->run();
        if (!path->error()) {
            const auto onNode = UtilStartEndModifier::Exactness::ClosestOnNode;
            UtilStartEndModifier::Apply(path.get(), false, onNode, onNode);
        }
        return path;
    }

    // All corners of a way that lies on the ground, both ends included.
    std::vector<Vector3> cornersOf(const QuenABPath& found, const ShooterValues& values) {
        WalkerPath walk(values, chance);
        walk.Initialize(found, true, FunnelSimplification::Iterative);
        std::vector<Vector3> corners{found.vectorPath.front()};
        bool isLast = false;
        auto* funnel = dynamic_cast<WalkerFunnel*>(walk.GetCurrentPart());
        EXPECT_TRUE(funnel && funnel->FindNextCorners(corners.front(), 0, corners, 1000, isLast) && isLast);
        return corners;
    }

    // The corners round which shortest ways can bend, and which of them see each other.
    void findBends() {
        ground->GetNodes([&](NavNode& node) {
            const auto& triangle = *node.triangle();
            for (int i = 0; i < 3; i++) {
                if (triangle.neighbour(i)) continue;
                for (const Vector3& end : {triangle.corner(i), triangle.corner(triangle.after(i))}) {
                    if (std::ranges::find(bends, end) == bends.end()) bends.push_back(end);
                }
            }
            return true;
        });
        for (size_t i = 0; i < bends.size(); i++) {
            for (size_t k = 0; k < i; k++) {
                if (!ground->blockedAt(bends[i], bends[k])) sees[i].push_back(k), sees[k].push_back(i);
            }
        }
    }

    // By trying all.
    float shortest(const Vector3& from, const Vector3& to) {
        if (!ground->blockedAt(from, to)) return groundDistance(from, to);
        using Open = std::pair<float, size_t>;
        std::priority_queue<Open, std::vector<Open>, std::greater<>> open;
        std::map<size_t, float> best, last;
        for (size_t i = 0; i < bends.size(); i++) {
            if (!ground->blockedAt(from, bends[i])) open.push({groundDistance(from, bends[i]), i});
            if (!ground->blockedAt(to, bends[i])) last[i] = groundDistance(to, bends[i]);
        }
        float length = std::numeric_limits<float>::infinity();
        while (!open.empty()) {
            const auto [soFar, i] = open.top();
            open.pop();
            if (!best.emplace(i, soFar).second) continue;
            if (const auto end = last.find(i); end != last.end()) length = std::min(length, soFar + end->second);
            for (const size_t next : sees[i]) open.push({soFar + groundDistance(bends[i], bends[next]), next});
        }
        return length;
    }

    std::vector<Vector3> bends;
    std::map<size_t, std::vector<size_t>> sees;
};

} // namespace

TEST_F(Ways, StayOnTheGroundAndAreShort) {
    engine::Scene::instantiate(engine::Resources::load<engine::Template>("Shooter/Levels/street")->root());
    findBends();
    ShooterValues values;
    double sum = 0;
    constexpr int kWays = 1000;
    for (int i = 0; i < kWays; i++) {
        const Vector3 from = anywhere(), to = anywhere();
        const auto found = search(from, to);
        ASSERT_FALSE(found->error()) << found->errorLog();

        float length = 0;
        const std::vector<Vector3> corners = cornersOf(*found, values);
        for (size_t k = 1; k < corners.size(); k++) {
            const Vector3 way = corners[k] - corners[k - 1];
            length += groundDistance(corners[k], corners[k - 1]);
            const int steps = int(way.length() / 0.1f) + 1;
            for (int s = 0; s <= steps; s++) {
                ASSERT_LT(offGround(corners[k - 1] + way * (float(s) / float(steps))), 0.005f) << i << " " << k;
            }
            // Nothing of the street stands there either.
            const engine::Ray ahead{corners[k - 1] + Vector3::up * 0.8f, way};
            ASSERT_FALSE(way.length() > 0.1f && engine::Physics::hitsAnything(ahead, way.length())) << i << " " << k;
        }
        const double share = length / std::max(shortest(from, to), 0.01f);
        EXPECT_LT(share, 1.25) << from.x << " " << from.z << " to " << to.x << " " << to.z;
        sum += share;
    }
    EXPECT_LT(sum / kWays, 1.01);
}

// A player mostly stands on whole metres, where triangles meet.
TEST_F(Ways, LeadStraightToAPlaceOnAnEdge) {
    for (const float x : {-0.24f, 0.24f})
        EXPECT_EQ(cornersOf(*search({x, 0, 16.65f}, {0, 0, 1.8f}), {}).size(), 2u) << x;
}

// Somebody who is pushed about all the time still gets there, and the corridor never has a hole.
TEST_F(Ways, ThePushedFindTheirWay) {
    ShooterValues values;
    values.funnelOffSearch = 4;
    values.funnelMaxUpdates = 8;
    values.cornerPushFactor = 0.4f;
    int takenIn = 0, newWays = 0;
    for (int i = 0; i < 100; i++) {
        const Vector3 to = anywhere();
        Vector3 place = anywhere();
        WalkerPath walk(values, chance);
        const auto plan = [&] {
            newWays++;
            walk.Initialize(*search(place, to), true, FunnelSimplification::Iterative);
        };
        const auto clamp = [&] {
            const Vector3 on = system.GetNearest(place).node->triangle()->ClosestPointOnNodeXZ(place);
            place = on + Vector3{on.x - place.x, 0, on.z - place.z}.normalized() * 0.05f;
        };
        plan();
        std::vector<Vector3> corners;
        for (int steps = 0; groundDistance(place, to) > 0.2f; steps++) {
            ASSERT_LT(steps, 3000) << "from " << place.x << " " << place.z << " to " << to.x << " " << to.z;
            auto* funnel = static_cast<WalkerFunnel*>(walk.GetCurrentPart());
            corners.clear();
            const WalkerFunnel::Step step = funnel->Update(place, corners, 3);
            takenIn += step.requiresWallUpdate;
            if (step.requiresRepath) {
                if (step.requiresNavClamp) clamp();
                plan();
                continue;
            }
            const auto& nodes = funnel->DebugGetNodes();
            for (size_t k = 1; k < nodes.size(); k++) ASSERT_GE(nodes[k - 1]->sharedEdge(*nodes[k]), 0) << steps;

            const Vector3 way = corners.front() - place;
            place += Vector3{way.x, 0, way.z}.normalized() * std::min(0.1f, way.length());
            if (steps % 10 == 0) place += Vector3{chance.real(-1, 1), 0, chance.real(-1, 1)};
            clamp();
        }
    }
    EXPECT_GT(takenIn, 100);
    EXPECT_LT(newWays, 2000);
}

namespace {

struct Ladder : navigation::NavLink {
    Ladder(const Vector3& from, const Vector3& to) {
        start = from, end = to, oneWay = true;
        connect();
    }
};
struct Climber : LinkUser {
    bool canUse(const navigation::NavLink&) const override { return mayClimb; }
    bool mayClimb = true;
};

} // namespace

// Legs are joined at places and links; whoever may not take a link goes round.
TEST_F(Ways, LeadOverLinks) {
    ShooterValues values;
    const Vector3 from{0, 0, -4}, to{0, 0, 43};
    const Ladder ladder({1, 0, -4}, {1, 0, 42});
    system.floodFill();
    Climber climber;
    const auto nodeAt = [&](const Vector3& place) {
        return system.GetNearest(place, {.graphMask = ground->mask()}).node;
    };
    EXPECT_EQ(nodeAt(from)->originArea, nodeAt(to)->originArea);
    EXPECT_NE(ladder.startNode()->originArea, nodeAt(from)->originArea); // there, but not back

    // The cost of a link counts: it isn't worth more than it saves.
    for (auto* node : {ladder.startNode(), ladder.endNode()}) node->connections.front().cost = 1000;
    WalkerPath walk(values, chance);
    walk.Initialize(*search(from, to, &climber), true, FunnelSimplification::Iterative);
    ASSERT_EQ(walk.NumPartsLeft(), 3);
    const auto& link = dynamic_cast<WalkerSpecial&>(*walk.GetPathAt(1));
    EXPECT_EQ(link.nodeLink, &ladder);
    EXPECT_FALSE(link.reverse);
    EXPECT_TRUE(link.toSecondVec == Vector3::forward);
    const auto& last = dynamic_cast<WalkerFunnel&>(*walk.GetPathAt(2));
    EXPECT_LT(groundDistance(last.exactStart, ladder.end), 1);
    EXPECT_TRUE(walk.GetCurrentEndPoint() == last.exactEnd);

    climber.mayClimb = false;
    EXPECT_TRUE(search(from, to, &climber)->path.size() > 30);

    // A leg to a place, one to the link, one behind it: the last corridor begins at the link's end.
    const Vector3 between{-3, 0, 2};
    std::vector<NavNode*> nodes;
    std::vector<WalkerPath::Split> splits;
    const auto add = [&](const Vector3& a, const Vector3& b) {
        const auto leg = search(a, b, &climber);
        nodes.insert(nodes.end(), leg->path.begin(), leg->path.end());
    };
    add(from, between);
    splits.push_back({int(nodes.size()), between});
    add(between, ladder.start);
    nodes.insert(nodes.end(), {ladder.startNode(), ladder.endNode()});
    add(ladder.end, to);
    walk.Initialize(nodes, from, to, true, FunnelSimplification::Iterative, splits);
    ASSERT_EQ(walk.NumPartsLeft(), 4);
    const auto funnelAt = [&](int i) -> WalkerFunnel& { return dynamic_cast<WalkerFunnel&>(*walk.GetPathAt(i)); };
    EXPECT_TRUE(funnelAt(0).isSplitFunnel);
    EXPECT_LT(groundDistance(funnelAt(0).exactEnd, between), 0.01f);
    EXPECT_LT(groundDistance(funnelAt(1).exactStart, between), 0.01f);
    EXPECT_LT(groundDistance(funnelAt(3).exactStart, ladder.end), 0.01f);

    // Looked at on every tenth call only; within the last triangle the way bends along.
    for (int i = 1; i < 10; i++) EXPECT_FALSE(walk.NeedReseek(from));
    EXPECT_TRUE(walk.NeedReseek(from));
    const Vector3 near = Vector3(nodes.back()->position);
    for (int i = 1; i <= 10; i++) EXPECT_FALSE(walk.NeedReseek(near));
    EXPECT_TRUE(walk.GetCurrentEndPoint() == near);
}

// Whatever a file holds, its ground takes no more room than it needs.
TEST_F(Ways, KnowFarPlaces) {
    constexpr int kFar = 2'000'000'000; // thousandths of a metre
    const std::vector<navigation::IntPoint> corners{{0, 0, 0},       {0, 0, 1000},           {1000, 0, 0},
                                                    {kFar, 0, kFar}, {kFar, 0, kFar + 1000}, {kFar + 1000, 0, kFar}};
    const auto both = std::make_shared<navigation::TriangleGraph>(corners, 0);
    EXPECT_EQ(both->GetNearest({-5, 0, -5}, {}).node->number(), 0u);
    EXPECT_EQ(both->GetNearest({1.5e6f, 0, 1.9e6f}, {}).node->number(), 1u);
}

// Files come from the network, too.
TEST_F(Ways, EndWithTheirGround) {
    const auto triangle = system.GetNearest({}).node->graph().shared_from_this();
    NavNode* node = system.GetNearest({}).node;
    EXPECT_FALSE(system.load(QuenCore::Bytes{1, 2, 3}));
    EXPECT_EQ(takeLog().size(), 2u);
    EXPECT_TRUE(node->isDestroyed());
    EXPECT_FALSE(system.GetNearest({}));
    EXPECT_EQ(search({}, {0, 0, 5})->errorLog(), "Couldn't find close nodes to the start point or the end point");
}
