/*
 * Turns the marker objects of a scene into the data that a group moves by. makeGroup() reads the
 * nodes, their sideways reach, the end and its places once and stores copies in a NavGroup, so
 * markers moved later don't change a group made before. From then on the group deals out places
 * from its own list and cursor. The rest draws one stretch of the way for developers, as a quad
 * whose corners are rewritten in place.
 */
#include "battle/view/NavPath.h"

#include "platform/engine/Fields.h"
#include "platform/engine/SceneObject.h"

#include <array>
#include <numeric>

namespace ZOL {

using engine::SceneObject;

// ---- a group

void NavGroup::setSlots(Points slots, const Quaternion& slotDir, int slotCountW, int slotCountH) {
    _slots = std::move(slots);
    _slotDir = slotDir;
    _slotCountW = slotCountW;
    _slotCountH = slotCountH;
    // The list holds the slot numbers 0 to n−1. The cursor goes back to 0, as an old one could lie
    // past the end of a shorter list.
    _freeSlots.resize(_slots.size());
    std::iota(_freeSlots.begin(), _freeSlots.end(), 0);
    _nextFreeSlot = 0;
}

int NavGroup::allocateRandomSlot(Vector3& pos) {
    pos = _endPos;
    if (_freeSlots.empty()) return -1;
    const int slot = _freeSlots[_nextFreeSlot];
    // With three slots the calls give 0, 1, 2, 0. The check for an empty list also keeps this from
    // dividing by zero.
    _nextFreeSlot = (_nextFreeSlot + 1) % _freeSlots.size();
    pos = _slots[static_cast<std::size_t>(slot)];
    return slot;
}

// ---- the way

void NavPath::visitFields(engine::Fields& fields) {
    fields("showNodeIDs", showNodeIDs);
    fields("debugNodeRadius", debugNodeRadius);
    fields("debugNodeAlpha", debugNodeAlpha);
    fields("slotSeparation", slotSeparation);
    fields("debugColorTint", debugColorTint);
}

const std::vector<SceneObject*>& NavPath::nodes() const {
    static const std::vector<SceneObject*> kNone;
    const SceneObject* nodes = object()->find("nodes");
    return nodes ? nodes->children() : kNone;
}

SceneObject* NavPath::end() const { return object()->find("end"); }

NavGroup NavPath::makeGroup() const {
    NavGroup group;
    group._path = _calcPath();
    group._pathExtent = _calcPathExtent(group._pathExtentSize, group._pathSpawnFwdExtent);
    group._endPos = _calcEndPos();
    int width = 0, height = 0;
    Points slots = _calcSlotPositions(width, height);
    // Not a plain assignment: setSlots() also fills the private list that allocateRandomSlot()
    // deals from.
    group.setSlots(std::move(slots), _calcSlotDir(), width, height);
    group._debugColorTint = debugColorTint;
    return group;
}

NavPath::Points NavPath::_calcPath() const {
    Points path;
    for (const SceneObject* node : nodes()) path.push_back(node->position());
    return path;
}

std::vector<std::string> NavPath::_debugGetNodeNames() const {
    std::vector<std::string> names;
    for (const SceneObject* node : nodes()) names.push_back(node->name);
    return names;
}

NavPath::Points NavPath::_calcPathExtent(std::vector<float>& extentSize, Vector3& spawnFwdExtent) const {
    extentSize.clear();
    spawnFwdExtent = {};
    Points extents;
    const auto& way = nodes();
    for (std::size_t i = 0; i < way.size(); i++) {
        const SceneObject& node = *way[i];
        // A node looks to the one after it, the last to the end, or along its own forward axis
        // when there is no end.
        const Vector3 next = i + 1 < way.size() ? way[i + 1]->position()
                             : end()            ? end()->position()
                                                : node.position() + node.localRotation() * Vector3::forward;
        const Vector3 ahead = next - node.position();
        // The cross product with up gives a level direction at right angles to the way, cut to
        // length 1 so that the distance between nodes doesn't matter. The node's own rotation is
        // applied on top.
        extents.push_back(node.localRotation() * cross(ahead, Vector3::up).normalized());
        extentSize.push_back(node.localScale().x);
        if (i == 0) spawnFwdExtent = ahead.normalized() * node.localScale().z;
    }
    return extents;
}

// ---- its end

Vector3 NavPath::_calcEndPos() const { return end() ? end()->position() : Vector3(); }

Quaternion NavPath::_calcSlotDir() const {
    const SceneObject* area = end();
    if (!area) return {};
    const SceneObject* direction = area->find("dir");
    return direction ? direction->rotation() : area->rotation();
}

NavPath::Points NavPath::_calcSlotPositions(int& slotCountW, int& slotCountH) const {
    slotCountW = slotCountH = 0;
    Points slots;
    const SceneObject* area = end();
    if (slotSeparation <= 0 || !area) return slots;
    const Vector3 half = area->scale() / 2;
    const float first = slotSeparation / 2;
    // Places sit in the middle of their cells: an area 4 wide and 2 deep at a separation of 1
    // gives x from −1.5 to 1.5 and z from −0.5 to 0.5, so 4 by 2. A width of 4.5 still gives 4.
    // With a separation of 0 the loop would not end, hence the check above.
    for (float z = first - half.z; z <= half.z - first; z += slotSeparation) {
        slotCountW = 0;
        for (float x = first - half.x; x <= half.x - first; x += slotSeparation) {
            slots.push_back(area->position() + area->rotation() * Vector3(x, 0, z));
            slotCountW++;
        }
        slotCountH++;
    }
    return slots;
}

// ---- for developers

const engine::MaterialPtr& NavPath::pathMaterial() {
    static const engine::MaterialPtr material =
        engine::create<engine::Material>(engine::Shader::find("Debug/DebugLines"));
    return material;
}

void NavPath::_initMesh() {
    // updatePathMesh() calls this too, as it may run before onStarted(); the mesh is built only
    // once.
    if (_pathMesh) return;
    constexpr std::array<std::uint32_t, 6> kTriangles{0, 1, 2, 1, 3, 2};
    _pathMesh = engine::create<engine::Mesh>();
    _pathMesh->name = "navmesh";
    _pathMesh->setVertices(std::array<Vector3, 4>{});
    _pathMesh->setColors(std::array<engine::Color32, 4>{});
    _pathMesh->setTriangles(kTriangles);
}

void NavPath::updatePathMesh(const Vector3& p1Center, const Vector3& p1Dir, const Vector3& p2Center,
                             const Vector3& p2Dir, const Color& color) {
    _initMesh();
    const engine::Color32 c(color);
    // The order must fit kTriangles, whose two triangles share the edge between corners 1 and 2.
    _pathMesh->setVertices(std::array{p2Center - p2Dir, p1Center - p1Dir, p2Center + p2Dir, p1Center + p1Dir});
    _pathMesh->setColors(std::array{c, c, c, c});
    _pathMesh->recalculateBounds();
}

} // namespace ZOL
