/*
 * Reads a marked place from the level data and, if its type is AttackPoint, owns an AttackPoint
 * that it moves on in time with update.
 */
#include "shooter/level/SWaypoint.h"

#include "shooter/level/LevelData.h"

namespace ZOL {

void SWaypoint::init(const ASObject& data) {
    pos = readVector(data.get("p"));
    radius = Convert::toFloat(data.get("r"));
    type = static_cast<WaypointType>(required(data, "type").as<std::int32_t>());
    // Count only marks the end of the kinds and is refused too.
    if (type < WaypointType::Escape || type >= WaypointType::Count)
        throw ArgumentError("there is no kind " + data.get("type").ToString());
    id = registerID(data.get("id"));
    if (type == WaypointType::AttackPoint) attackPoint = std::make_unique<AttackPoint>(pos);
    filters.Deserialize(data.get("filters"));
}

void SWaypoint::update(SFix dt) {
    if (attackPoint) attackPoint->update(dt);
}

} // namespace ZOL
