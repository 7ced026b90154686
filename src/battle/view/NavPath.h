// A way for a group of units, marked out in a scene: the children of "nodes" in their order, then "end", over whose
// area the group spreads in a grid of places. Its child "dir" tells where the units look there.
//     NavGroup group = path->makeGroup();
//     engine::Vector3 place;
//     group.allocateRandomSlot(place);
#pragma once

#include "platform/engine/Component.h"
#include "platform/engine/Maths.h"
#include "platform/engine/drawing/Material.h"
#include "platform/engine/drawing/Mesh.h"

#include <string>
#include <vector>

namespace ZOL {

using engine::Color, engine::Quaternion, engine::Vector3;

// One group on its way.
class NavGroup {
public:
    using Points = std::vector<Vector3>;

    void setSlots(Points slots, const Quaternion& slotDir, int slotCountW, int slotCountH);
    // The places in turn, again and again. −1 without any: then it is the way's end.
    int allocateRandomSlot(Vector3& pos);
    void freeSlot(int /*slotIdx*/) {} // all of them stay on offer

    int _unitGroupFlags = 0;
    Points _path, _pathExtent;          // at each node, how far the group reaches to its side
    std::vector<float> _pathExtentSize; // and its share of that
    Vector3 _pathSpawnFwdExtent, _endPos;
    int _slotCountW = 0, _slotCountH = 0;
    Points _slots;
    Quaternion _slotDir;
    Color _debugColorTint = Color::white;
    float _unitScale = 1;

private:
    std::vector<int> _freeSlots;
    std::size_t _nextFreeSlot = 0;
};

class NavPath : public engine::Component {
public:
    using Points = NavGroup::Points;

    void visitFields(engine::Fields& fields) override;
    void onStarted() override { _initMesh(); }

    NavGroup makeGroup() const;
    Points _calcPath() const;
    Points _calcPathExtent(std::vector<float>& extentSize, Vector3& spawnFwdExtent) const;
    Vector3 _calcEndPos() const;
    Points _calcSlotPositions(int& slotCountW, int& slotCountH) const; // row by row
    Quaternion _calcSlotDir() const;
    std::vector<std::string> _debugGetNodeNames() const;

    // Shows the way between two places, each as wide as its direction is long to both sides.
    void updatePathMesh(const Vector3& p1Center, const Vector3& p1Dir, const Vector3& p2Center, const Vector3& p2Dir,
                        const Color& color);
    const engine::MeshPtr& pathMesh() const { return _pathMesh; }
    static const engine::MaterialPtr& pathMaterial();

    bool showNodeIDs = false;
    float debugNodeRadius = 0.2f, debugNodeAlpha = 0.5f;
    float slotSeparation = 1; // between the middles of places
    Color debugColorTint = Color::white;

private:
    void _initMesh();
    const std::vector<engine::SceneObject*>& nodes() const;
    engine::SceneObject* end() const;

    engine::MeshPtr _pathMesh;
};

} // namespace ZOL
