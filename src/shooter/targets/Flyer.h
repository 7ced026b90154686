// Moves a target through the air: along a curve through the places of its way, or straight to a point. It climbs slowly
// and dives fast. Its target steers it with `update`; the mission then moves it.
//     Flyer flyer(target);
//     flyer.moveTo(from, from, goal);
//     flyer.tickStarted(dt), isThere = flyer.update();   // each step
#pragma once

#include "core/SFix.h"
#include "platform/navigation/Pool.h"
#include "shooter/paths/QuenABPath.h"

#include <span>

namespace ZOL {

class ShooterManager;
class Target;

class Flyer {
public:
    explicit Flyer(Target& target);
    ~Flyer() { kill(); }
    Flyer(const Flyer&) = delete;

    // Searched from the second place, flown from the first.
    void moveTo(const engine::Vector3& startPos, const engine::Vector3& startSearchPos,
                const engine::Vector3& targetPos);
    void moveDirect(const engine::Vector3& targetPos);
    bool update(); // true once it has arrived
    void Update(SFix dt);
    void tickStarted(SFix dt);
    void kill();

    bool isPathComplete() const { return _pathComplete; }
    bool hasActivePath() const { return _movingDirect || _activePath; }
    bool hasTurnBeenDetected() const { return _isTurnDetected; } // a sharp one lies right ahead

    engine::Vector3 getBezierPoint(float t) const; // 1 is the second place of the way
    // As a share of the line.
    static float getClosestPointOnLineTime(const engine::Vector3& lineStart, const engine::Vector3& lineEnd,
                                           const engine::Vector3& point);
    static bool canMoveToPos(const Target& target, const engine::Vector3& targetPos,
                             const navigation::NavConstraint& constraint, float maxDistance);

    float minSpeed = 0, maxSpeed = 0; // metres a second: straight up, straight down
    float rotSpeed = 0;               // degrees a second
    bool enabled = true;
    engine::Vector3 desiredVelocity; // for the next step
    navigation::NavConstraint constraint;

private:
    static constexpr float kTurnDetectMinLookAhead = 0.1f, kTurnDetectMaxLookAhead = 0.5f; // shares of a piece
    static constexpr float kTurnDetectAngle = 30, kLookAheadThreshold = 0.125f, kBezierSmoothness = 0.2f;

    void _moveToNextNode();
    bool followPath(const engine::Vector3& place, engine::Quaternion& rotation);

    Target& parentTarget;
    ShooterManager& shooterManager;
    float _speed = 0;
    SFix _lastDeltaTime;
    navigation::Pooled<QuenABPath> _activePath;
    std::vector<engine::Vector3> pathPoints, controlPoints; // of the curve: three for each piece, and the end
    engine::Vector3 lastPathStartPos, lastPathEndPos;
    std::size_t _curPathIdx = 0; // the place behind the one that it flies to
    engine::Vector3 _lastNodePos, _targetPathPos, _toTargetDir;
    bool _pathComplete = false, _movingDirect = false, _isTurnDetected = false;
    bool _isKilled = false, _killPending = false;
};

// A smooth curve through places: the control points of its pieces, and a point of one piece.
std::vector<engine::Vector3> getBezierControlPoints(std::span<const engine::Vector3> segmentPoints, float scale);
engine::Vector3 getBezierPoint(float t, const engine::Vector3& p0, const engine::Vector3& p1, const engine::Vector3& p2,
                               const engine::Vector3& p3);

} // namespace ZOL
