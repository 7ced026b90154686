// Ways over the real street, as walkers follow them.
#include "core/Errors.h"
#include "platform/engine/physics/Physics.h"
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
        path->startEndConstraint.graphMask = ground->mask();
        path->run();
        if (!path->error()) {
            const auto onNode = UtilStartEndModifier::Exactness::ClosestOnNode;
            UtilStartEndModifier::Apply(path.get(), false, onNode, onNode);
        }
        return path;
    }

    // All corners of a way that lies on the ground, both ends included.
    std::vector<Vector3> cornersOf(const QuenABPath& found, const ShooterValues& values) {
        WalkerPath walk(values);
        walk.Initialize(found, true, FunnelSimplification::Iterative);
        std::vector<Vector3> corners{found.vectorPath.front()};
        bool isLast = false;
        auto* funnel = dynamic_cast<WalkerFunnel*>(walk.GetCurrentPart());
        EXPECT_TRUE(funnel && funnel->FindNextCorners(corners.front(), 0, corners, 1000, isLast) && isLast);
        return corners;
    }

    // The corners round which shortest ways can bend, and which of them see each other.
    void findBends() {
        ground->visitNodes([&](NavNode& node) {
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
        EXPECT_LT(share, 1.15) << from.x << " " << from.z << " to " << to.x << " " << to.z;
        sum += share;
    }
    EXPECT_LT(sum / kWays, 1.01);
}
