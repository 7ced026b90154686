// Keeps the walkers of a mission from running through each other and through what stands around. See QrvoAgent.
#pragma once

#include "platform/navigation/TriangleGraph.h"
#include "shooter/defs/ShooterValues.h"
#include "shooter/paths/QRVOQuadtree.h"
#include "shooter/paths/QrvoAgent.h"

#include <array>

namespace ZOL {

// A place around an obstacle.
struct ObstaclePointTest {
    engine::Vector3 position;
    bool validPos = false; // no wall between it and the obstacle
};

// Something round that stands still.
class CheapObstacle {
public:
    explicit CheapObstacle(const engine::Vector3& position) : position(position) {}

    std::int32_t id = 0;
    engine::Vector3 position;
    float hardRadius = 0, softRadius = 0; // walkers are pushed out of the one, and turn aside before the other
    float height = 0;

private:
    friend class QrvoAgent;
    friend class QrvoSimulator;

    bool doPointCheck = false; // some of the places lie behind a wall
    std::array<ObstaclePointTest, 16> pointTests;
    std::vector<engine::Vector3> nearbyWalls; // two points for each
};

class QrvoSimulator {
public:
    // Obstacles look for walls on the ground that the constraint allows. Both must outlive the simulator.
    QrvoSimulator(const ShooterValues& values, const navigation::NavConstraint& ground)
        : values(values), _ground(ground) {}

    QrvoAgent* AddAgent(QrvoAgent* agent);
    void RemoveAgent(QrvoAgent* agent);
    void ClearAgents();
    const std::vector<QrvoAgent*>& GetAgents() const { return agents; }

    // Measures the walls around it: they stay as they are when it is moved.
    void AddCheapObstacle(CheapObstacle& o);
    void RemoveCheapObstacle(CheapObstacle& o) { std::erase(cheapObstacles, &o); }

    void Update(SFix dt); // agents and obstacles come and go between two of them

    const ShooterValues& values;

private:
    friend class QrvoAgent;

    static constexpr int numObstaclePointSamples = 16;

    void BuildQuadtree();
    void findWalls(CheapObstacle& o) const;

    const navigation::NavConstraint& _ground;
    std::vector<QrvoAgent*> agents;
    std::vector<CheapObstacle*> cheapObstacles;
    std::int32_t curObstacleID = 1;
    QRVOQuadtree quadtree;
};

// Whether the way of a second crosses one of the walls, which are pairs of points.
bool _isWallCulled(const engine::Vector3& myPos, const engine::Vector3& myVelocity,
                   std::span<const engine::Vector3> walls);
// Where the way from `start` crosses a wall, as a share of it; none: it doesn't.
std::optional<float> crossing(const engine::Vector3& start, const engine::Vector3& end,
                              const engine::Vector3& wallStart, const engine::Vector3& wallEnd);

} // namespace ZOL
