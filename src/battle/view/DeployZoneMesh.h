// The cells of the field that one side holds: a see-through cover over the ground, with edges, steps and ramps. It is
// built anew when the simulation changes the side's cells.
#pragma once

#include "battle/sim/Grid.h"
#include "battle/units/GridNode.h"
#include "content/ResourceManager.h"
#include "platform/engine/drawing/MeshRenderer.h"

#include <span>
#include <string>

namespace ZOL {

class DeployZoneMesh {
public:
    static constexpr engine::Color kAtkColor{80 / 255.0f, 1, 80 / 255.0f}, kOpColor{1, 80 / 255.0f, 80 / 255.0f};
    static constexpr int kRenderQueue_DeployZone = 2005; // above the ground, below the units

    // Invisible at first.
    DeployZoneMesh(int gridX, int gridY, const std::string& objName, const std::string& meshName,
                   const std::string& matName, bool isAttacker);
    ~DeployZoneMesh();
    DeployZoneMesh(const DeployZoneMesh&) = delete;
    DeployZoneMesh& operator=(const DeployZoneMesh&) = delete;

    // The terrain's levels by cell, and how high each level is.
    void _updateDeployZone(const ZOLBattle::Grid<ZOLBattle::GridNode>& squadGrid,
                           const ZOLBattle::Grid<std::uint8_t>& terHeight, std::span<const float> visTerHeightDist,
                           bool isAttacker);

    void setVisible(bool show);
    bool isVisible() const { return _go && _go->isActive(); }
    void setAlpha(float alpha);
    int gridX() const { return _gridX; }
    int gridY() const { return _gridY; }
    const engine::MeshPtr& mesh() const { return _mesh; }

private:
    int _gridX, _gridY;
    engine::Ref<engine::SceneObject> _go;
    engine::MeshPtr _mesh;
    ResourcePtr _matRes;
    engine::MaterialPtr _mat; // a copy of its own; none when it couldn't be loaded
    engine::Color _meshTint;
};

} // namespace ZOL
