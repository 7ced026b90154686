// Somebody who walks among others. Before each frame of the QrvoSimulator he says where he wants to go; after it he
// finds how he is pushed and turned, goes, and clears both.
//
// Nobody looks for a better speed here: whoever overlaps another is pushed out, and everybody turns a little aside
// before what stands in his way.
#pragma once

#include "core/SFix.h"
#include "platform/engine/Maths.h"

#include <span>
#include <vector>

namespace ZOL {

class CheapObstacle;
class QrvoSimulator;
struct ObstaclePointTest;

class QrvoAgent {
public:
    virtual ~QrvoAgent() = default;

    virtual engine::Vector3 getPos() const = 0;
    virtual engine::Quaternion getRot() const = 0;
    // One of higher priority overlaps him.
    virtual void onAgentCollision(QrvoAgent& /*agent*/) {}
    // His step, with what the frame has brought.
    virtual void AvoidUpdate(SFix /*dt*/) {}

    QrvoSimulator* simulator = nullptr;

    float radius = 0.5f;
    float softRadius = 1; // around it others turn aside while he is immovable
    float height = 0.5f;  // above his place; those on other floors don't count
    float mass = 1;
    std::int32_t priority = 0;  // the lower one of two is pushed; equal ones both are
    bool immovable = false;     // stands like a rock
    bool enableMovement = true; // takes part himself
    bool hidePresence = false;  // nobody sees him
    std::int32_t maxNeighbours = 10;
    float neighbourDist = 15;

    engine::Vector3 desiredVelocity; // metres a second
    engine::Vector3 velocity;        // his own note
    engine::Vector3 newVelocity;     // what an immovable one wanted
    engine::Vector3 hardImpulses;    // away from whom he overlaps
    engine::Quaternion softRotation; // a yaw, aside from what stands ahead

private:
    friend class QrvoSimulator;
    friend class QRVOQuadtree;

    void CalculateNeighbours();
    void CalculateVelocity();
    float InsertAgentNeighbour(QrvoAgent& agent, float rangeSq); // what is further away needs no look any more
    void avoid(QrvoAgent& other, const engine::Vector3& place, const engine::Vector3& forward);
    void avoid(const CheapObstacle& obstacle, const engine::Vector3& place, const engine::Vector3& forward);
    engine::Quaternion _softAvoidCheck(const engine::Vector3& curPosition, const engine::Vector3& forwardVec,
                                       const engine::Vector3& obstaclePos,
                                       std::span<const ObstaclePointTest> pointTests) const;

    struct Neighbour {
        QrvoAgent* agent;
        float distance; // squared, on the ground
    };
    std::vector<Neighbour> neighbours; // the nearest first
    QrvoAgent* next = nullptr;         // in the same leaf of the tree
};

} // namespace ZOL
