// A marked place of the level: where one escapes, whence one attacks, where paths pass.
#pragma once

#include "shooter/level/AttackPoint.h"
#include "shooter/level/SObjFilters.h"
#include "shooter/mission/ShooterManager.h"

namespace ZOL {

class SWaypoint : public MissionObject {
public:
    static constexpr const char* kTypeName = "SWaypoint";

    using MissionObject::MissionObject;
    void init(const ASObject& data);

    void update(SFix dt);
    bool canUse(const Target& target) const { return filters.canUse(target); }
    std::string ToString() const override { return "waypoint " + id.ToString(); }

    ShooterID id;
    WaypointType type = WaypointType::Escape;
    engine::Vector3 pos;
    float radius = 0;
    SObjFilters filters;
    std::unique_ptr<AttackPoint> attackPoint; // of that type only
};

} // namespace ZOL
