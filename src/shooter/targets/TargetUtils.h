// Small things that targets, missions and lessons share.
#pragma once

#include "shooter/targets/Target.h"

namespace ZOL {

class BaseTarget;

namespace TargetUtils {

constexpr int kMaxPatrolTries = 5;

struct Patrol {
    engine::Vector3 startPos, lastPos;
    float moveRadius = 0, maxRadius = 0; // m: of a step, and around the start
    float minMovement = 0;
    SRange moveAngle; // degrees, from the way so far
};
// Where somebody who wanders goes next; where he is when he finds nothing.
engine::Vector3 getPatrolPoint(ShooterManager& shooterManager, const Target& parentTarget, const Patrol& patrol);

engine::Quaternion getRotation(const engine::Vector3& startPos, const engine::Vector3& targetPos); // back to the target
SFix getTargetDistSq(const BaseTarget& a, const BaseTarget& b);
float getXZDist(const engine::Vector3& v1, const engine::Vector3& v2);
float getXZDistSq(const engine::Vector3& v1, const engine::Vector3& v2);

// What a lesson's camera looks at: the first target of a kind, "lastFocusAttacker", "PlayerHead", or, without a name,
// the one with the id. "PlayerHead" is a place without a target.
struct Focus {
    Target* target = nullptr;
    engine::Vector3 pos;
};
Focus getFocusTarget(ShooterManager& shooterManager, const Text& focusDef, std::int32_t focusID);

// For developers.
void DrawCross(const engine::Vector3& p, float size, const engine::Color& col, float lifetime);
void DrawCircle(const engine::Vector3& p, float radius, const engine::Color& col, float lifetime);
void DrawCircle(const engine::Vector3& p, float radius, float a0, float a1, const engine::Color& col, float lifetime);
void DrawCylinder(const engine::Vector3& pos, float radius, float height, const engine::Color& colour, float lifetime);

} // namespace TargetUtils
} // namespace ZOL
