// Crowds on the real street: the simulator must push and turn everybody as the rules say, written down here for all
// pairs without any tree.
#include "shooter/paths/QrvoSimulator.h"
#include "tests/shooter/paths/Street.h"

using namespace ZOL;
using engine::Quaternion;
using engine::Vector3;

namespace {

// Gives the simulator a fixed place and rotation and notes what it is told. Nobody moves during an
// update, so the expected values can be worked out afterwards from the same places.
struct Agent : QrvoAgent {
    Vector3 getPos() const override { return place; }
    Quaternion getRot() const override { return rotation; }
    void onAgentCollision(QrvoAgent& agent) override { shovers.push_back(&agent); }
    void AvoidUpdate(SFix) override { steps++; }

    Vector3 place;
    Quaternion rotation;
    std::vector<QrvoAgent*> shovers; // those who pushed it aside
    int steps = 0;
};

// The walls lie two by two, the start and end of each piece, as crosses() reads them.
struct Obstacle {
    CheapObstacle own;
    std::vector<Vector3> walls;
};

// Length on the ground; height is judged separately.
float flat(const Vector3& v) { return std::hypot(v.x, v.z); }

class Crowd : public Street {
protected:
    Crowd() {
        values.softAvoidDot = 0.3f;
        values.softAvoidBias = 0.5f;
        values.softAvoidHalfDistMult = 0.4f;
        // The square of the 2 that wallsNear() uses; the two have to be changed together.
        values.obstacleWallDistSqr = 4;
    }

    // Looks at three moments, 0, 0.4 and 0.8 seconds ahead, and not at the way between them. At
    // speed 2 these are places 0, 0.8 and 1.6 further on.
    bool willCollide(const Vector3& place, const Vector3& velocity, const Vector3& other, float radius) const {
        for (const float seconds : {0.0f, values.softAvoidHalfDistMult, 2 * values.softAvoidHalfDistMult}) {
            if (flat(place + velocity * seconds - other) <= radius) return true;
        }
        return false;
    }

    // Degrees to turn before something: to the left where it stands to the right.
    float aside(const Agent& one, const Vector3& thing, const std::vector<Vector3>& walls, float softRadius) const {
        const Vector3 ahead = one.rotation * Vector3::forward, way = (thing - one.place).normalized();
        // Things too far to the side are left alone: 0.3 is an angle of about 73 degrees from
        // straight ahead.
        if (dot(way, ahead) < values.softAvoidDot) return 0;
        int all[2] = {}, blocked[2] = {}; // to the left, to the right
        for (int i = 0; i < 16; i++) {
            const float angle = float(i) * 22.5f * engine::kRadians;
            // Sixteen points around the thing show on which side there is room: a point is blocked
            // if a wall lies between it and the middle.
            const Vector3 point = thing + Vector3{std::sin(angle), 0, std::cos(angle)} * softRadius;
            const Vector3 to = point - one.place;
            // Looking along z with a point at x = 1 this is 0 * 0 - 1 * 1 = -1, so negative means
            // right. The answer serves as an index: 0 left, 1 right.
            const bool isRight = ahead.x * to.z - ahead.z * to.x < 0;
            all[isRight]++;
            blocked[isRight] += crosses(point, thing, walls);
        }
        if (blocked[0] + blocked[1] > 0) {
            // If all points lie on one side, the turn goes to the other, whatever is blocked.
            // Otherwise it goes away from the side with more blocked points, and to the left if
            // they are equal.
            if (all[0] == 0) return 10;
            if (all[1] == 0) return -10;
            return blocked[0] > blocked[1] ? 10 : -10;
        }
        // Without walls the thing's own side decides. Straight ahead is 0, which is below the bias
        // of 0.5, so it is passed on the left too.
        return engine::signedYaw({way.x, 0, way.z}, {ahead.x, 0, ahead.z}) <= values.softAvoidBias ? -10 : 10;
    }

    // Two pieces cross if the ends of each lie on different sides of the other, seen from above. A
    // touch counts, as a product of 0 passes. With no movement, from equals to, and nothing is
    // crossed unless that point is in line with a wall.
    static bool crosses(const Vector3& from, const Vector3& to, const std::vector<Vector3>& walls) {
        const auto side = [](const Vector3& a, const Vector3& b, const Vector3& p) {
            return double(b.x - a.x) * (p.z - a.z) - double(b.z - a.z) * (p.x - a.x);
        };
        for (size_t i = 0; i < walls.size(); i += 2) {
            const Vector3 &a = walls[i], &b = walls[i + 1];
            if (side(a, b, from) * side(a, b, to) <= 0 && side(from, to, a) * side(from, to, b) <= 0) return true;
        }
        return false;
    }

    // The borders of all ground that hangs together with the place and has its middle near it.
    std::vector<Vector3> wallsNear(const Vector3& place) {
        std::vector<navigation::NavNode*> near{system.GetNearest(place).node};
        // The list grows while it is walked through, so it goes by index; an iterator would break
        // when the list moves. Ground whose middle is more than 2 away is neither added nor
        // searched further.
        for (size_t i = 0; i < near.size(); i++) {
            for (const auto& way : near[i]->connections) {
                if ((Vector3(way.node->position) - place).length() <= 2 && std::ranges::count(near, way.node) == 0)
                    near.push_back(way.node);
            }
        }
        std::vector<Vector3> walls;
        for (navigation::NavNode* node : near) {
            for (int edge = 0; edge < 3; edge++) {
                const auto& triangle = *node->triangle();
                // An edge with a triangle behind it can be walked over, so only open edges are
                // walls.
                if (triangle.neighbour(edge)) continue;
                walls.insert(walls.end(), {triangle.corner(edge), triangle.corner((edge + 1) % 3)});
            }
        }
        return walls;
    }

    ShooterValues values;
    navigation::NavConstraint anyGround;
};

} // namespace

TEST_F(Crowd, IsPushedAndTurnedAsTheRulesSay) {
    int pushes = 0, turns = 0, shoves = 0;
    for (int round = 0; round < 60; round++) {
        QrvoSimulator simulator(values, anyGround);
        std::vector<Obstacle> obstacles;
        for (int i = 0; i < 4; i++) {
            const Vector3 place = anywhere();
            obstacles.push_back({CheapObstacle(place), wallsNear(place)});
        }
        // A second loop, because adding to the list may move its elements; what the simulator is
        // given must stay where it is.
        for (Obstacle& one : obstacles) {
            one.own.hardRadius = chance.real(0.3f, 0.6f);
            one.own.softRadius = one.own.hardRadius + 0.4f;
            one.own.height = 1;
            simulator.AddCheapObstacle(one.own);
        }
        // Created in full size for the same reason: the simulator gets pointers to the agents.
        std::vector<Agent> agents(size_t(chance.integer(1, 60)));
        const Vector3 middle = anywhere();
        for (Agent& agent : agents) {
            agent.place = middle + Vector3{chance.real(-4, 4), 0, chance.real(-4, 4)};
            // Some are put right beside the first obstacle, or touching it would be too rare.
            if (chance.integer(0, 3) == 0)
                agent.place = obstacles[0].own.position + Vector3{chance.real(), 0, chance.real()};
            if (chance.integer(0, 8) == 0) agent.place.y += 3; // on another floor
            agent.rotation = Quaternion::euler(0, chance.real(0, 360), 0);
            agent.desiredVelocity = agent.rotation * Vector3{0, 0, chance.real(0, 2)};
            agent.radius = chance.real(0.3f, 0.5f);
            agent.height = 1.8f;
            agent.mass = chance.real(0.5f, 2);
            agent.priority = chance.integer(0, 3);
            agent.immovable = chance.integer(0, 5) == 0;
            agent.hidePresence = chance.integer(0, 10) == 0;
            agent.enableMovement = chance.integer(0, 10) != 0;
            simulator.AddAgent(&agent);
        }
        simulator.Update(SFix(0.05f));

        // For each agent those expected to shove it. This can be compared only after the loop, as
        // the entries are made while the shovers are looked at, not the shoved.
        std::map<const Agent*, std::vector<const QrvoAgent*>> shovers;
        for (Agent& one : agents) {
            // Exactly one step for those who may move, and none for the others.
            EXPECT_EQ(one.steps, one.enableMovement);
            Vector3 push;
            float turn = 0;
            if (one.enableMovement && !one.immovable) {
                std::vector<Agent*> near;
                for (Agent& other : agents)
                    if (&other != &one && !other.hidePresence) near.push_back(&other);
                // The ten nearest are chosen before heights are compared, so somebody on another
                // floor can take one of the ten places. Filtering first would give other results.
                std::ranges::sort(near, {}, [&](const Agent* other) { return flat(other->place - one.place); });
                if (near.size() > 10) near.resize(10);
                for (Agent* other : near) {
                    if (std::abs(other->place.y - one.place.y) > 1.8f) continue;
                    const float distance = flat(one.place - other->place), reach = one.radius + other->radius;
                    if (other->immovable) {
                        // Who can't be moved is walked around, not pushed against. The last
                        // argument has no effect, as without walls no point can be blocked.
                        if (willCollide(one.place, one.desiredVelocity, other->place, one.radius + other->softRadius))
                            turn += aside(one, other->place, {}, 1);
                    } else if (distance <= reach && one.priority > other->priority) {
                        // The higher priority isn't pushed; the other one is told instead. With
                        // equal priority both are pushed.
                        shovers[other].push_back(&one);
                    } else if (distance <= reach) {
                        // How deep they overlap, as a share of the own radius and at most 1,
                        // weighted by mass. With radius 0.4 each, 0.6 apart and the other twice as
                        // heavy: 0.2 / 0.4 * 2 = 1.
                        const float depth = std::min(reach - distance, one.radius) / one.radius;
                        const Vector3 away = one.place - other->place;
                        push += Vector3{away.x, 0, away.z}.normalized() * depth * (other->mass / one.mass);
                    }
                }
                for (const Obstacle& thing : obstacles) {
                    const Vector3 away = one.place - thing.own.position;
                    // Passes over what is below the feet or above the head: the obstacle is 1
                    // high, the agent 1.8.
                    if (away.y > 1 || away.y < -1.8f) continue;
                    const bool touches = flat(away) <= one.radius + thing.own.hardRadius;
                    // Full strength at any touch, without regard to depth or mass.
                    if (touches) push += Vector3{away.x, 0, away.z}.normalized();
                    // An obstacle that it will come too close to is still ignored if a wall stops
                    // it on its way within one second.
                    if (willCollide(one.place, one.desiredVelocity, thing.own.position,
                                    one.radius + thing.own.softRadius) &&
                        !crosses(one.place, one.place + one.desiredVelocity, thing.walls))
                        turn = (touches ? 0 : turn) + aside(one, thing.own.position, thing.walls, thing.own.softRadius);
                }
            }
            pushes += push.length() > 0;
            turns += turn != 0;
            ASSERT_LT((one.hardImpulses - push).length(), 1e-4f) << round;
            ASSERT_LT(angle(one.softRotation, Quaternion::euler(0, turn, 0)), 0.1f) << round << " " << turn;
        }
        for (Agent& one : agents) {
            std::vector<const QrvoAgent*> told(one.shovers.begin(), one.shovers.end());
            // The order in which the simulator finds its pairs is left open.
            ASSERT_THAT(told, testing::UnorderedElementsAreArray(shovers[&one])) << round;
            shoves += int(told.size());
        }
    }
    // The crowds are random, so these make sure that each rule was really put to use and the
    // comparisons weren't all of nothing with nothing.
    EXPECT_GT(pushes, 100);
    EXPECT_GT(turns, 100);
    EXPECT_GT(shoves, 100);
}
