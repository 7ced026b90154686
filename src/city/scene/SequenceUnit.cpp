/*
 * Builds, whenever a unit's model is set up, the lookup tables that scripted scenes use to find
 * places on it. Marker objects below the model become lists of points keyed by name, and
 * rectangles become obstructions measured in the ground plane. Point queries then read those
 * lists, so they find nothing until the model is set up, and setting it up again drops earlier
 * claims and invalidates pointers into the lists.
 */
#include "city/scene/SequenceUnit.h"

#include "city/scene/VillagerUnit.h"
#include "core/NumberText.h"
#include "core/Round.h"
#include "platform/engine/Fields.h"

#include <algorithm>
#include <cmath>

namespace ZOL {

using namespace QuenCore;
using engine::Vector2;

void BuildingPoint::visitFields(engine::Fields& fields) { fields("radius", radius); }

void BuildingObstructionInfo::refreshPosition() {
    const engine::SceneObject& node = *gameObject->object();
    const Vector3 p = node.position(), right = node.right(), forward = node.forward();
    centre = {p.x, p.z};
    xdir = {right.x, right.z};
    ydir = {forward.x, forward.z};
    xlen = node.localScale().x * 0.5f;
    ylen = node.localScale().z * 0.5f;
    // The box must hold the widened rectangle at whatever angle it stands, hence the sum of both
    // axes' shares. A 4 by 2 object has half sizes 2 and 1, widened to 2.5 and 1.5; turned by 45
    // degrees it reaches about 2.83 each way.
    const Vector2 ex = xdir * (xlen + OBSTRUCTION_RADIUS), ey = ydir * (ylen + OBSTRUCTION_RADIUS);
    const Vector2 reach{std::abs(ex.x) + std::abs(ey.x), std::abs(ex.y) + std::abs(ey.y)};
    minBounds = centre - reach;
    maxBounds = centre + reach;
}

Vector2 BuildingObstructionInfo::inside(const Vector3& position) const {
    const Vector2 from = Vector2{position.x, position.z} - centre;
    return {dot(from, xdir), dot(from, ydir)};
}

BuildingPoint* CitySequenceTarget::getPoint(std::string_view name, int index) {
    const BuildingPointInfo* info = getPointInfo(name, index);
    return info ? info->point.get() : nullptr;
}

BuildingPoint* CitySequenceTarget::getFreePoint(std::string_view name, int index) {
    const BuildingPointInfo* info = getPointInfo(name, index);
    return info && !info->currentSequence ? info->point.get() : nullptr;
}

void SequenceUnit::destroy(bool instant) {
    villagers.clear();
    CityUnit::destroy(instant);
}

void SequenceUnit::postInitUnitModels() {
    CityUnit::postInitUnitModels();
    pointInfo.clear();
    if (!unitModels) return;
    const auto add = [&](std::string_view name, BuildingPoint* point, int index) {
        std::vector<BuildingPointInfo>* list = pointInfo.find(name);
        (list ? *list : pointInfo.put(std::string(name), {})).push_back({point, index});
    };
    // "Point_Work_2" is listed under its full name with index 0 and under "Point_Work" with index
    // 2; a name without a numeric ending gets only the first entry.
    for (BuildingPoint* point : unitModels->getAllBelow<BuildingPoint>()) {
        const std::string_view name = point->object()->name;
        add(name, point, 0);
        const std::size_t end = name.rfind('_');
        if (end == std::string_view::npos) continue;
        if (const auto number = NumberText::tryParse<std::int32_t>(name.substr(end + 1)))
            add(name.substr(0, end), point, *number);
    }
    for (auto&& [name, list] : pointInfo) std::ranges::stable_sort(list, {}, &BuildingPointInfo::pointIndex);
    obstructions.clear();
    for (BuildingObstruction* obstruction : unitModels->getAllBelow<BuildingObstruction>())
        obstructions.emplace_back(obstruction);
}

// The index is a position in the sorted list, not the number in the name: with only "Point_Work_1"
// and "Point_Work_3", index 1 gives the latter.
BuildingPointInfo* SequenceUnit::getPointInfo(std::string_view name, int index) {
    std::vector<BuildingPointInfo>* list = pointInfo.find(name);
    return list && index >= 0 && index < int(list->size()) ? &(*list)[std::size_t(index)] : nullptr;
}

bool SequenceUnit::isWithinGrid(int posX, int posZ) const {
    return posX >= x && posX < x + unitDef->gridWidth && posZ >= z && posZ < z + unitDef->gridLength;
}

// Cell 3 has its middle at 3.5, so 3.2 becomes 2.7 and rounds to 3.
bool SequenceUnit::isWithinGrid(const Vector3& pos) const {
    return isWithinGrid(Round::halvesToEven<int>(pos.x - 0.5f), Round::halvesToEven<int>(pos.z - 0.5f));
}

} // namespace ZOL
