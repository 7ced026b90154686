// How figures find their way and keep clear of each other.
#include "city/scene/City.h"
#include "city/scene/DynamicUnit.h"
#include "city/state/CityDefs.h"
#include "core/Round.h"
#include "render/camera/GameCamera.h"

#include <cmath>
#include <limits>

namespace ZOL {

using namespace QuenCore;
using engine::Vector2;

namespace {

constexpr float kNear = 0.65f;       // tiles: from here on straight for the waypoint
constexpr float kTurnRate = 270;     // degrees a second, while walking
constexpr float kLastTurnRate = 180; // at the end

float yaw(const Quaternion& rotation) { return rotation.toEuler().y; }

Vector3 flat(const Vector3& v) { return {v.x, 0, v.z}; }

} // namespace

// ---- the way

std::vector<Vector3> DynamicUnit::findPath(const Vector3& target, PathType pathType) const {
    if (pathType == PathType::Direct || (pathType == PathType::Interior && isStraightInside(target))) return {target};
    const std::uint8_t blocked = pathType == PathType::Gate         ? CityGridFlags::BlockGatePathing
                                 : pathType == PathType::ZombieWall ? CityGridFlags::BlockZombiePathing
                                                                    : CityGridFlags::BlockPathing;
    return city->pathFinder.findPath(city->grid, localPosition, target, pathType == PathType::Interior, blocked)
        .value_or(std::vector<Vector3>());
}

bool DynamicUnit::isStraightInside(const Vector3& target) const {
    const auto isCovered = [&](const Vector3& place) {
        return city->grid.getWorldPosNodeFlags(place, CityGridFlags::None) & CityGridFlags::Building;
    };
    if (distance(localPosition, target) <= 1 || !isCovered(localPosition) || !isCovered(target)) return false;
    for (const CityUnitRef& unit : city->units) {
        const auto* building = unit->isBuilding() ? dynamic_cast<const SequenceUnit*>(unit.get()) : nullptr;
        if (!building) continue;
        const bool holdsStart = building->isWithinGrid(localPosition), holdsEnd = building->isWithinGrid(target);
        if (holdsStart != holdsEnd) return false;
        if (holdsStart) return !_checkCollision(localPosition, target, building->obstructions);
    }
    return false;
}

bool DynamicUnit::_checkCollision(const Vector3& start, const Vector3& target,
                                  std::span<const BuildingObstructionInfo> obstructions) {
    constexpr float kInfinity = std::numeric_limits<float>::infinity();
    for (const BuildingObstructionInfo& o : obstructions) {
        const Vector2 s = o.inside(start), d = o.inside(target) - s;
        // Where the line enters and leaves the strip between two sides, in its lengths.
        const auto strip = [&](float from, float along, float half) {
            if (std::abs(along) <= engine::kSmallest) return Vector2{-kInfinity, kInfinity};
            const float inv = 1 / along, e = engine::sign(inv) * half;
            return Vector2{inv * (-e - from), inv * (e - from)};
        };
        const Vector2 across = strip(s.x, d.x, o.xlen), down = strip(s.y, d.y, o.ylen);
        if (across.x <= down.y && down.x <= across.y && std::min(across.y, down.y) > 0 &&
            std::max(across.x, down.x) < 1)
            return true;
    }
    return false;
}

// ---- the steps of a frame

void DynamicUnit::onUpdate(float dt) {
    CityUnit::onUpdate(dt);
    if (_paused) return;
    scaleCollider();
    if (_animInstance) _animInstance->update(dt);
    if (_isInterrupted) {
        if (_animInstance && _animInstance->primaryAnimTime() < _animInstance->primaryAnimLength()) return;
        _isInterrupted = false;
        _playAnim(std::exchange(_interruptedAnim, {}), 1);
        return;
    }
    if (!_target || _moveTowardsTarget(dt) == Step::Running) return;
    Step rest = _rotateTowardsTarget(dt);
    if (rest == Step::None) rest = _animateUnit(dt);
    if (rest != Step::Running) _onTargetReached();
}

// Figures stay easy to touch from far away.
void DynamicUnit::scaleCollider() {
    const GameCamera* camera = GameCamera::instance();
    if (!camera || !unitCollider) return;
    const CityDefs& defs = cityDefs();
    const float least = camera->getMinPanZoom(), span = camera->getMaxPanZoom() - least;
    const float share = span != 0 ? (camera->getPanZoom() - least) / span : 0;
    unitCollider->setSize(colliderSize * (defs.villagerColliderMinScale +
                                          share * (defs.villagerColliderMaxScale - defs.villagerColliderMinScale)));
}

DynamicUnit::Step DynamicUnit::_moveTowardsTarget(float dt) {
    if (!_target->endPos) return Step::None;
    std::vector<Vector3>& path = _target->path;
    const bool isLast = path.size() <= 1;
    const Vector3 waypoint = isLast ? *_target->endPos : path.back();
    const Vector3 way = waypoint - localPosition;
    if (way.lengthSquared() >= _target->radiusSqr) {
        if (_target->moveType == kAnim_Slide)
            setPosition(engine::moveTowards(localPosition, waypoint, _moveSpeed * dt));
        else
            walk(waypoint, dt);
    }
    if ((localPosition - waypoint).lengthSquared() < _target->radiusSqr) {
        if (isLast) return Step::Done;
        path.pop_back();
    } else {
        takeShortcut();
    }
    return Step::Running;
}

void DynamicUnit::walk(const Vector3& waypoint, float dt) {
    const Vector3 way = waypoint - localPosition, ground = flat(way);
    const float distance = ground.length();
    if (distance <= engine::kSmallest) { // right above or below it
        setPosition(engine::moveTowards(localPosition, waypoint, _moveSpeed * dt));
        return;
    }
    const Vector3 dir = ground / distance;
    setRotation(engine::rotateTowards(localRotation, Quaternion::look(dir), kTurnRate * dt));
    const Vector3 facing = localRotation * Vector3::forward;
    const float speed = std::max(distance >= kNear ? 0.2f : 0.0f, dot(facing, dir)) * _moveSpeed;

    const Vector3 straight = way / way.length();
    Vector3 moveDir = lerp({facing.x, straight.y, facing.z}, straight, std::max(0.0f, 1 - distance / kNear)), push;
    for (const auto* units : {&city->units, &city->tempUnits}) {
        for (const CityUnitRef& unit : *units) {
            if (!unit || unit.get() == this) continue;
            if (!unit->isBuilding())
                avoid(*unit, dir, distance, moveDir, push);
            else if (const auto& place = static_cast<const SequenceUnit&>(*unit);
                     distance >= 1 && place.isWithinGrid(localPosition))
                leaveObstructions(place, push);
        }
    }
    if (const float length = moveDir.length(); length > engine::kSmallest)
        moveDir *= std::min(distance, speed * dt) / length;
    setPosition(localPosition + moveDir + push);
}

// Others are passed at a distance, the less so the nearer the waypoint is.
void DynamicUnit::avoid(const CityUnit& other, const Vector3& dir, float distance, Vector3& moveDir,
                        Vector3& push) const {
    const Vector3 diff = localPosition - other.localPosition;
    const float reach = getCollisionRadius() + other.getCollisionRadius(), farthest = 1.5f * reach;
    const float squared = diff.lengthSquared();
    if (squared <= engine::kSmallest || squared > farthest * farthest) return;
    if (!dynamic_cast<const DynamicUnit*>(&other)) return;
    const float gap = std::sqrt(squared);
    const Vector3 away = diff / gap;
    const float weight = engine::clamp01((distance - reach) / reach);
    const Vector3 side = dot(away, dir) < -0.9f ? cross(Vector3::up, dir) : away; // straight ahead: past it
    moveDir += side * ((farthest - gap) / farthest * weight);
    if (gap < 0.5f * reach) push += away * ((0.5f * reach - gap) / 2 * weight * 0.1f);
}

void DynamicUnit::leaveObstructions(const SequenceUnit& unit, Vector3& push) const {
    for (const BuildingObstructionInfo& o : unit.obstructions) {
        const Vector3& p = localPosition;
        if (p.x < o.minBounds.x || p.x > o.maxBounds.x || p.z < o.minBounds.y || p.z > o.maxBounds.y) continue;
        const Vector2 at = o.inside(p);
        const float ex = o.xlen + o.OBSTRUCTION_RADIUS, ey = o.ylen + o.OBSTRUCTION_RADIUS;
        if (std::abs(at.x) > ex || std::abs(at.y) > ey) continue;
        // Along the line from its centre to its edge.
        const float k = std::min(ex / std::max(engine::kSmallest, std::abs(at.x)),
                                 ey / std::max(engine::kSmallest, std::abs(at.y)));
        const Vector2 out = at * k - at, move = (o.xdir * out.x + o.ydir * out.y) * 0.1f;
        push += {move.x, 0, move.y};
    }
}

// Leaves out a waypoint that would be a detour by now.
void DynamicUnit::takeShortcut() {
    std::vector<Vector3>& path = _target->path;
    if (path.size() < 3 || (localPosition - path.back()).lengthSquared() > 1) return;
    const auto directionTo = [&](const Vector3& place) { return (place - localPosition).normalized(); };
    const Vector3 toEnd = directionTo(*_target->endPos), toThis = directionTo(path.back()),
                  toNext = directionTo(path[path.size() - 2]);
    if (dot(toThis, toEnd) < dot(toNext, toEnd) && dot(toThis, toEnd) < 0.707f) path.pop_back();
}

DynamicUnit::Step DynamicUnit::_rotateTowardsTarget(float dt) {
    if (_target->moveType == kAnim_Slide) return Step::Done;
    if (!_target->rotation) return Step::None;
    setRotation(engine::rotateTowards(localRotation, *_target->rotation, kLastTurnRate * dt));
    return std::abs(yaw(localRotation) - yaw(*_target->rotation)) <= NEAR_ANGLE ? Step::Done : Step::Running;
}

DynamicUnit::Step DynamicUnit::_animateUnit(float dt) {
    if (_target->animationDuration > 0 && (_target->animationDuration -= dt) <= 0) {
        _target->animationDuration = 0;
        return Step::Done;
    }
    return _target->animation.empty() ? Step::None : Step::Running;
}

bool DynamicUnit::isAtLocation(const Vector3& targetPos, const Quaternion& targetRot) const {
    return (localPosition - targetPos).lengthSquared() <= QueueTarget::DEFAULT_RADIUS_SQ &&
           std::abs(yaw(localRotation) - yaw(targetRot)) <= NEAR_ANGLE;
}

} // namespace ZOL
