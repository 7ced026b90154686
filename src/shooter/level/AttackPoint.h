// A place to attack from, for one target at a time. Whoever holds it says so again in every step: after two without
// that it is free.
#pragma once

#include "core/SFix.h"
#include "platform/engine/Maths.h"

namespace ZOL {

class Target;

class AttackPoint {
public:
    explicit AttackPoint(const engine::Vector3& place) : curPos(place), centerPos(place) {}
    virtual ~AttackPoint() = default;

    virtual bool isOccupied() const { return _occupied; }
    virtual bool isOccupiedBy(const Target* target) const { return _occupyTarget == target; }
    void occupy(Target* target);
    void unoccupy();
    void update(SFix dt);

    engine::Vector3 curPos, centerPos;
    float distToSelfTarget = 0, distToCurTarget = 0; // for who chooses one

private:
    bool _occupied = false;
    std::int32_t _occupyReleaseCount = 0; // steps since the holder said so
    Target* _occupyTarget = nullptr;
};

// On a path: everybody who comes by may stand there.
class PathNodeAttackPoint : public AttackPoint {
public:
    using AttackPoint::AttackPoint;

    bool isOccupied() const override { return false; }
    bool isOccupiedBy(const Target*) const override { return true; }
};

} // namespace ZOL
