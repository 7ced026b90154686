/*
 * Steers a target along a smoothed path through the air, or straight at a point, and moves it.
 * moveTo searches the path and lays a Bézier curve through its places; moveDirect needs neither.
 * In each step tickStarted must come before update, which turns by the time stored there. update
 * sets the target's rotation and desiredVelocity, and Update makes a new place of that velocity.
 * The flyer stands in the manager's flyerAgents until kill, so the manager must outlive it.
 */
#include "shooter/targets/Flyer.h"

#include "core/Log.h"
#include "platform/navigation/NavSystem.h"
#include "shooter/mission/ShooterManager.h"
#include "shooter/paths/VoxelGraph.h"
#include "shooter/targets/Target.h"

namespace ZOL {

using engine::Quaternion;
using engine::Vector3;

Flyer::Flyer(Target& target) : parentTarget(target), shooterManager(target.shooterManager) {
    const navigation::NavSystem* system = shooterManager.navSystem.get();
    const auto* air = system ? system->firstGraph<VoxelGraph>() : nullptr;
    constraint.graphMask = air ? air->mask() : 0;
    shooterManager.flyerAgents.push_back(this);
}

// --- Where it goes

void Flyer::moveTo(const Vector3& startPos, const Vector3& startSearchPos, const Vector3& targetPos) {
    auto path = QuenABPath::Construct(startSearchPos, targetPos, {}, nullptr);
    path->nnConstraint = path->startEndConstraint = constraint;
    path->run();
    _curPathIdx = 0;
    _pathComplete = _movingDirect = false;
    if (path->error()) {
        Log::Error("path error occurred. log: " + path->errorLog());
        return;
    }
    constexpr auto kOnNode = UtilStartEndModifier::Exactness::ClosestOnNode;
    UtilStartEndModifier::Apply(path.get(), false, kOnNode, kOnNode);
    _activePath = std::move(path);
    lastPathStartPos = startSearchPos;
    lastPathEndPos = targetPos;
    constexpr std::uint32_t kFlownBefore = 10000; // others rather take another way
    for (navigation::NavNode* node : _activePath->path) node->addPenalty(kFlownBefore);

    // The curve starts at startPos even if the search began elsewhere, so that the flight is led
    // from there.
    pathPoints.assign(1, startPos);
    pathPoints.insert(pathPoints.end(), _activePath->vectorPath.begin(), _activePath->vectorPath.end());
    controlPoints = getBezierControlPoints(pathPoints, kBezierSmoothness);
    _moveToNextNode();
}

void Flyer::moveDirect(const Vector3& targetPos) {
    _pathComplete = false;
    _curPathIdx = 0;
    _movingDirect = true;
    _targetPathPos = targetPos;
    _toTargetDir = (targetPos - parentTarget.position()).normalized();
}

// Places that lie on each other are left out.
void Flyer::_moveToNextNode() {
    if (_movingDirect) return;
    do {
        _pathComplete = _curPathIdx >= pathPoints.size();
        _targetPathPos = _pathComplete ? lastPathEndPos : pathPoints[_curPathIdx];
        // The first line runs from where the target is now to startPos; if it is there already,
        // the loop goes straight on to the second place.
        _lastNodePos = _curPathIdx == 0 ? parentTarget.position() : pathPoints[_curPathIdx - 1];
        _toTargetDir = (_targetPathPos - _lastNodePos).normalized();
        _curPathIdx++;
    } while (!_pathComplete && _targetPathPos == _lastNodePos);
}

// --- Each step

void Flyer::tickStarted(SFix dt) {
    _lastDeltaTime = dt;
    // A kill takes effect only here, so an update still to come in the same step runs as usual.
    if (_killPending) _isKilled = true;
}

bool Flyer::update() {
    if (_isKilled || !enabled || !hasActivePath()) return false;
    if (_pathComplete) return true;
    const Vector3 place = parentTarget.position();
    const float climb = parentTarget.getForwardDir().y; // from -1 to 1
    // Straight up gives minSpeed and straight down maxSpeed; with 4 and 10, level flight gives 7.
    _speed = minSpeed + (maxSpeed - minSpeed) * (1 - (climb + 1) * 0.5f);
    _isTurnDetected = false;

    Quaternion rotation = parentTarget.curRot;
    if (_movingDirect) {
        const Vector3 way = _targetPathPos - place;
        // It has arrived once it crosses the plane through the goal, square to the first
        // direction, so passing beside the point also ends the flight.
        _pathComplete = dot(_toTargetDir, way) <= 0;
        rotation = rotateTowards(rotation, Quaternion::look(way.normalized()), float(_lastDeltaTime) * rotSpeed);
    } else {
        _pathComplete = followPath(place, rotation);
    }
    if (_pathComplete) return true;
    desiredVelocity = rotation * Vector3::forward * _speed;
    parentTarget.curRot = rotation;
    return false;
}

// Looks a little ahead on the curve. True at its end.
bool Flyer::followPath(const Vector3& place, Quaternion& rotation) {
    constexpr float kAlmostThere = 0.05f;
    const float done = getClosestPointOnLineTime(_lastNodePos, _targetPathPos, place);
    if (done + kAlmostThere >= 1) {
        _moveToNextNode();
        if (_pathComplete) return true;
    }
    // _curPathIdx is one past the goal: from place 0 to place 1 it is 2, which gives piece 0. On
    // the way to place 0 the piece is -1, and the rotation stays until the look-ahead reaches the
    // curve.
    const float piece = float(_curPathIdx) - 2;
    const float ahead = done + kLookAheadThreshold + piece;
    if (ahead < 0 || ahead >= float(pathPoints.size())) return false;
    const auto wayTo = [&](float lookAhead) {
        return getBezierPoint(std::max(done + lookAhead, 0.0f) + piece) - place;
    };
    // Compares the directions to two points on the curve, 0.1 and 0.5 of a piece ahead; 30 degrees
    // between them make a sharp turn.
    _isTurnDetected = angle(wayTo(kTurnDetectMinLookAhead), wayTo(kTurnDetectMaxLookAhead)) >= kTurnDetectAngle;
    const Vector3 direction = (getBezierPoint(ahead) - place).normalized();
    rotation = rotateTowards(rotation, Quaternion::look(direction), float(_lastDeltaTime) * rotSpeed);
    return false;
}

void Flyer::Update(SFix dt) {
    parentTarget.curPos = parentTarget.curPos + FixedVector3(desiredVelocity * float(dt));
    // The velocity lasts for one step: unless update sets it again, the target stays where it is.
    desiredVelocity = {};
}

void Flyer::kill() {
    if (_isKilled || _killPending) return;
    _killPending = true;
    std::erase(shooterManager.flyerAgents, this);
}

// --- Questions

bool Flyer::canMoveToPos(const Target& target, const Vector3& targetPos, const navigation::NavConstraint& constraint,
                         float maxDistance) {
    const navigation::NavSystem* system = target.shooterManager.navSystem.get();
    if (!system) return false;
    // Both places are judged by their nearest nodes: these must share an area, and maxDistance
    // limits the straight line between them, not the length of a way.
    const navigation::NavNode* start = system->GetNearest(target.position(), constraint).node;
    const navigation::NavNode* end = system->GetNearest(targetPos, constraint).node;
    return start && end && distance(Vector3(start->position), Vector3(end->position)) < maxDistance &&
           start->area == end->area;
}

float Flyer::getClosestPointOnLineTime(const Vector3& lineStart, const Vector3& lineEnd, const Vector3& point) {
    const Vector3 line = lineEnd - lineStart;
    const float length = line.lengthSquared();
    // A line without length counts as flown, which also avoids dividing by 0.
    return length > 0 ? engine::clamp01(dot(point - lineStart, line) / length) : 1;
}

Vector3 Flyer::getBezierPoint(float t) const {
    if (controlPoints.empty()) return pathPoints.empty() ? Vector3() : pathPoints.front();
    // Stops short of the last place so that four control points remain: with 3 places t ends at
    // 1.99, in piece 1, which uses points 3 to 6 of 7.
    const float onCurve = engine::clamp(t, 0.0f, float(pathPoints.size()) - 1.01f);
    const auto piece = std::size_t(onCurve);
    const Vector3* const control = &controlPoints[piece * 3];
    return ZOL::getBezierPoint(onCurve - float(piece), control[0], control[1], control[2], control[3]);
}

std::vector<Vector3> getBezierControlPoints(std::span<const Vector3> segmentPoints, float scale) {
    const std::size_t count = segmentPoints.size();
    if (count <= 1) return {};
    const auto& p = segmentPoints;
    // Places at 0, 10 and 20 on a line with scale 0.2 give 0, 2, 8, 10, 12, 18, 20.
    std::vector<Vector3> points{p[0], p[0] + (p[1] - p[0]) * scale};
    for (std::size_t i = 1; i + 1 < count; i++) {
        // Both handles of an inner place lie along the line between its neighbours, so that the
        // curve has no kink there; each is as long as its own side allows.
        const Vector3 along = (p[i + 1] - p[i - 1]).normalized() * scale;
        points.push_back(p[i] - along * distance(p[i], p[i - 1]));
        points.push_back(p[i]);
        points.push_back(p[i] + along * distance(p[i + 1], p[i]));
    }
    points.push_back(p[count - 1] - (p[count - 1] - p[count - 2]) * scale);
    points.push_back(p[count - 1]);
    return points;
}

Vector3 getBezierPoint(float t, const Vector3& p0, const Vector3& p1, const Vector3& p2, const Vector3& p3) {
    const float s = 1 - t;
    return p0 * (s * s * s) + p1 * (3 * s * s * t) + p2 * (3 * s * t * t) + p3 * (t * t * t);
}

} // namespace ZOL
