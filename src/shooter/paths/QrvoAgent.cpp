/*
 * Works out how an agent is pushed and turned in a frame. CalculateNeighbours asks the simulator's
 * tree, which offers candidates back through InsertAgentNeighbour; CalculateVelocity then takes
 * these neighbours and all cheap obstacles and lets `avoid` add to hardImpulses and softRotation.
 * The neighbours must be gathered first, and the agent must belong to a simulator. What is added
 * stays until the agent's owner clears it.
 */
#include "shooter/paths/QrvoAgent.h"

#include "shooter/paths/QrvoSimulator.h"

#include <algorithm>

namespace ZOL {

using engine::Quaternion;
using engine::Vector3;

namespace {

Vector3 onGround(const Vector3& v) { return {v.x, 0, v.z}; }

// Now, or soon at this speed: looked at in two steps of `halfStep` seconds.
bool _willCollide(const Vector3& myPos, const Vector3& myVelocity, const Vector3& otherPos, float radius,
                  float halfStep) {
    // At 4 metres a second and a half step of 0.5 seconds, the places looked at are 0, 2 and 4
    // metres ahead. What lies between them is not looked at.
    const auto isClose = [&](float seconds) {
        return onGround(myPos + myVelocity * seconds - otherPos).lengthSquared() <= radius * radius;
    };
    if (isClose(0)) return true;
    if (myVelocity == Vector3::zero) return false;
    return isClose(halfStep) || isClose(2 * halfStep);
}

bool isOnFloor(const Vector3& a, float aHeight, const Vector3& b, float bHeight) {
    // The two height ranges must overlap or touch: 0 to 2 and 1.5 to 3.5 do, 0 to 2 and 3 to 5
    // don't.
    return std::min(a.y + aHeight, b.y + bHeight) >= std::max(a.y, b.y);
}

// On the ground, -180 to 180; above 0 where `to` lies clockwise.
float headingDifference(const Vector3& from, const Vector3& to) {
    const float difference = (std::atan2(to.x, to.z) - std::atan2(from.x, from.z)) / engine::kRadians;
    // Takes the short way round: from 170 to -170 the plain difference is -340, which becomes 20.
    return std::remainder(difference, 360.0f);
}

Quaternion turn(float degrees) { return Quaternion::euler(0, degrees, 0); }

} // namespace

void QrvoAgent::CalculateNeighbours() {
    neighbours.clear();
    // InsertAgentNeighbour relies on this: with a limit of 0 an empty list would count as full,
    // and it would read the last of none.
    if (maxNeighbours < 1) return;
    const Vector3 place = getPos();
    simulator->quadtree.Query({place.x, place.z}, neighbourDist, *this);
}

// Returns the squared range within which others still matter. With room for two and a range of
// 225, distances 100, 25 and 64 return 225, 100 and 64: the third drives out the first.
float QrvoAgent::InsertAgentNeighbour(QrvoAgent& agent, float rangeSq) {
    if (&agent == this) return rangeSq;
    const float distance = onGround(agent.getPos() - getPos()).lengthSquared();
    if (distance >= rangeSq) return rangeSq;
    const auto isFull = [&] { return int(neighbours.size()) == maxNeighbours; };
    if (isFull()) {
        if (distance >= neighbours.back().distance) return neighbours.back().distance;
        neighbours.pop_back();
    }
    neighbours.insert(std::ranges::upper_bound(neighbours, distance, {}, &Neighbour::distance), {&agent, distance});
    return isFull() ? neighbours.back().distance : rangeSq;
}

void QrvoAgent::CalculateVelocity() {
    if (immovable) {
        newVelocity = desiredVelocity;
        return;
    }
    const Vector3 place = getPos(), forward = getRot() * Vector3::forward;
    for (const Neighbour& neighbour : neighbours) avoid(*neighbour.agent, place, forward);
    // Obstacles come after the neighbours, because touching one discards the turns gathered so
    // far.
    for (const CheapObstacle* obstacle : simulator->cheapObstacles) avoid(*obstacle, place, forward);
}

void QrvoAgent::avoid(QrvoAgent& other, const Vector3& place, const Vector3& forward) {
    const Vector3 otherPlace = other.getPos();
    if (!isOnFloor(place, height, otherPlace, other.height)) return;
    if (other.immovable) {
        const float lookAhead = simulator->values.softAvoidHalfDistMult;
        // An immovable one only turns him aside, at its soft radius, and adds no push.
        if (_willCollide(place, desiredVelocity, otherPlace, radius + other.softRadius, lookAhead)) {
            softRotation = softRotation * _softAvoidCheck(place, forward, otherPlace, {});
        }
        return;
    }
    const float reach = radius + other.radius;
    if (!_willCollide(place, {}, otherPlace, reach, 0)) return;
    // The higher one isn't pushed, he only tells the other. The lower one gets his push when his
    // own turn to calculate comes.
    if (priority > other.priority) {
        other.onAgentCollision(*this);
        return;
    }
    const Vector3 away = onGround(place - otherPlace);
    // The share of his own radius that is overlapped, at most 1. Two of radius 0.5 that stand 0.8
    // apart give 0.2 / 0.5 = 0.4, and 0.8 if the other is twice as heavy. A radius of 0 counts as
    // full depth and avoids the division.
    const float depth = radius > 0 ? std::min(reach - away.length(), radius) / radius : 1;
    hardImpulses += away.normalized() * depth * (other.mass / mass);
}

void QrvoAgent::avoid(const CheapObstacle& obstacle, const Vector3& place, const Vector3& forward) {
    if (!isOnFloor(place, height, obstacle.position, obstacle.height)) return;
    // Who touches it turns aside, too, and heeds nobody else: else whoever runs straight at it stands there, pushed
    // back as fast as he comes, or held between it and others.
    const float lookAhead = simulator->values.softAvoidHalfDistMult;
    const bool touches = _willCollide(place, {}, obstacle.position, radius + obstacle.hardRadius, 0);
    if (touches)
        hardImpulses += onGround(place - obstacle.position).normalized();
    else if (!_willCollide(place, desiredVelocity, obstacle.position, radius + obstacle.softRadius, lookAhead))
        return;
    // A wall on his way of the next second makes the turn needless, but a push from touching
    // remains.
    if (_isWallCulled(place, desiredVelocity, obstacle.nearbyWalls)) return;
    if (touches) softRotation = {};
    std::span<const ObstaclePointTest> tests;
    if (obstacle.doPointCheck) tests = obstacle.pointTests;
    softRotation = softRotation * _softAvoidCheck(place, forward, obstacle.position, tests);
}

// To the side where there is more room; nothing while the obstacle isn't ahead.
Quaternion QrvoAgent::_softAvoidCheck(const Vector3& curPosition, const Vector3& forwardVec, const Vector3& obstaclePos,
                                      std::span<const ObstaclePointTest> pointTests) const {
    constexpr float kTurn = 10; // degrees
    const Vector3 towards = (obstaclePos - curPosition).normalized();
    if (dot(towards, forwardVec) < simulator->values.softAvoidDot) return {};
    if (pointTests.empty()) {
        // The difference runs from the obstacle to his heading. With a bias of 0, an obstacle at
        // 20 degrees and a heading of 0 give -20, so he turns by -10, away from it.
        return turn(headingDifference(towards, forwardVec) <= simulator->values.softAvoidBias ? -kTurn : kTurn);
    }
    struct Side {
        int all = 0, blocked = 0;
    } left, right;
    for (const ObstaclePointTest& point : pointTests) {
        const Vector3 way = point.position - curPosition;
        // Looking along z, a point at x = -2 gives 2 and is on the left. Points exactly in line
        // count as left, too.
        Side& side = forwardVec.x * way.z - forwardVec.z * way.x >= 0 ? left : right;
        side.all++;
        side.blocked += !point.validPos;
    }
    if (left.all == 0) return turn(kTurn);
    if (right.all == 0) return turn(-kTurn);
    return turn(left.blocked > right.blocked ? kTurn : -kTurn);
}

} // namespace ZOL
