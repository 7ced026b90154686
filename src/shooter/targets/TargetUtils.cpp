/*
 * Helpers for targets: choosing the next point of a patrol, measuring distances, finding what to
 * focus on, and drawing debug lines. Patrol points are drawn at random and tested, and after too
 * many failures the target stays where it is. The functions keep no state of their own, but
 * patrols use up numbers from the manager's random source.
 */
#include "shooter/targets/TargetUtils.h"

#include "platform/engine/drawing/DebugLines.h"
#include "platform/navigation/TriangleGraph.h"
#include "shooter/player/ShooterPlayer.h"

#include <cmath>

namespace ZOL::TargetUtils {

using namespace engine;

// ---- patrols

namespace {

Vector3 along(float angle, float distance) { return {std::cos(angle) * distance, 0, std::sin(angle) * distance}; }

std::optional<Vector3> _getPatrolPoint(ShooterManager& manager, const Target& parentTarget, const Patrol& patrol) {
    constexpr float kCrowded = 3; // times a target's radius
    const Vector3 away = patrol.lastPos - patrol.startPos;
    const float angle = std::atan2(away.z, away.x);
    Vector3 centre = patrol.lastPos;
    // Both radii work as diameters. With a maximum of 10 and a move of 4, a target 3 m or more
    // from the start gets a centre 3 m from it. A step adds at most 2 m, so the point stays within
    // 5 m.
    if (2 * away.length() + patrol.moveRadius >= patrol.maxRadius)
        centre = patrol.startPos + along(angle, (patrol.maxRadius - patrol.moveRadius) / 2);
    centre.y = patrol.lastPos.y;

    // In degrees from here on, until along needs radians again.
    float heading = angle / kRadians;
    if (centre == patrol.lastPos) {
        heading += manager.random.fRange(patrol.moveAngle);
    } else { // back to where it began; the farther it is away, the wider the choice
        // The spread is 45 degrees to either side at no distance. With a move radius of 4, it is
        // 112.5 at 2 m, and at 4 m every direction is open.
        const float spread = getXZDist(centre, patrol.lastPos) / patrol.moveRadius * 135 + 45;
        heading += 180 + manager.random.fRange(-spread, spread);
    }
    // Capped by the move radius, so that a large minimum can't carry the point out of the patrol's
    // area.
    const float least = std::min(patrol.minMovement, patrol.moveRadius);
    const float step = std::max(manager.random.valueF() * patrol.moveRadius, least);
    const Vector3 point = centre + along(heading * kRadians, step / 2);

    if (manager.recastGraph) {
        const auto blocked = manager.recastGraph->blockedAt(patrol.lastPos, point);
        // Only a block closer than the least movement rejects the point. One farther off is
        // accepted, and the point isn't shortened to it.
        if (blocked && distance(*blocked, patrol.lastPos) < least) return {};
    }
    for (const Target* other : manager.getTargets())
        if (other != &parentTarget &&
            distance(Vector3(other->getCenterPosition()), point) < kCrowded * other->targetDef->radius)
            return {};
    return point;
}

} // namespace

Vector3 getPatrolPoint(ShooterManager& shooterManager, const Target& parentTarget, const Patrol& patrol) {
    for (int i = 0; i < kMaxPatrolTries; i++)
        if (const auto point = _getPatrolPoint(shooterManager, parentTarget, patrol)) return *point;
    return patrol.lastPos;
}

// ---- places

Quaternion getRotation(const Vector3& startPos, const Vector3& targetPos) {
    // The direction runs from targetPos to startPos, so swapping the arguments turns the result
    // round.
    return Quaternion::look(startPos - targetPos);
}

// Squared, so compare it with a squared range.
SFix getTargetDistSq(const BaseTarget& a, const BaseTarget& b) { return FixedVector3::LengthSq(a.curPos - b.curPos); }

float getXZDist(const Vector3& v1, const Vector3& v2) { return std::sqrt(getXZDistSq(v1, v2)); }

float getXZDistSq(const Vector3& v1, const Vector3& v2) {
    const float x = v1.x - v2.x, z = v1.z - v2.z;
    return x * x + z * z;
}

Focus getFocusTarget(ShooterManager& shooterManager, const Text& focusDef, std::int32_t focusID) {
    Target* target = nullptr;
    const ShooterPlayer* player = shooterManager.thisPlayer;
    if (!focusDef.isNull()) {
        // A real target with this id goes before the two special names. If nothing fits, focusID
        // isn't tried, as it counts only when focusDef is null.
        target = shooterManager.getTargetByDefId(focusDef);
        if (!target && player && focusDef == "lastFocusAttacker") target = player->lastFocusAttacker;
        // The head is a place without a target, so callers can't take a null target to mean that
        // nothing was found.
        if (!target && player && focusDef == "PlayerHead") return {nullptr, Vector3(player->getHeadPosition())};
    } else if (focusID != -1) {
        target = ShooterID::Factory::GetObjectByID<Target>(ShooterID::ExplicitID(focusID), true).get();
    }
    return target ? Focus{target, Vector3(target->getCenterPosition())} : Focus{};
}

// ---- for developers

void DrawCross(const Vector3& p, float size, const Color& col, float lifetime) {
    for (const Vector3& axis : {Vector3::right, Vector3::forward})
        DebugLines::add(p - axis * size, p + axis * size, col, lifetime);
}

void DrawCircle(const Vector3& p, float radius, const Color& col, float lifetime) {
    DrawCircle(p, radius, 0, 2 * kPi, col, lifetime);
}

void DrawCircle(const Vector3& p, float radius, float a0, float a1, const Color& col, float lifetime) {
    // Before drawing, the start is turned back by full circles until it isn't past the end: from
    // 350 to 10 degrees becomes -10 to 10, a short arc across zero.
    constexpr int kSteps = 40;
    while (a1 < a0) a0 -= 2 * kPi;
    for (int i = 0; i < kSteps; i++)
        DebugLines::add(p + along(lerp(a0, a1, float(i) / kSteps), radius),
                        p + along(lerp(a0, a1, float(i + 1) / kSteps), radius), col, lifetime);
}

void DrawCylinder(const Vector3& pos, float radius, float height, const Color& colour, float lifetime) {
    // One upright line for each half metre of radius, but from 4 to 20: a radius of 3 gives 6
    // lines, 60 degrees apart.
    const float count = clamp(2 * radius, 4.0f, 20.0f);
    const Vector3 half = Vector3::up * (height / 2);
    DrawCircle(pos - half, radius, colour, lifetime);
    DrawCircle(pos + half, radius, colour, lifetime);
    for (int i = 1; float(i - 1) < count; i++) {
        const Vector3 side = pos + along(float(i) / count * 2 * kPi, radius);
        DebugLines::add(side - half, side + half, colour, lifetime);
    }
}

} // namespace ZOL::TargetUtils
