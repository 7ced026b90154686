// The tiles of one building on the ground: the free ones, with a line where they end. The mesh is made once for each
// size and shared; each building has its own object and colour.
#pragma once

#include "city/scene/GridData.h"
#include "platform/engine/SceneObject.h"
#include "platform/engine/drawing/Material.h"
#include "platform/engine/drawing/Mesh.h"

#include <memory>

namespace ZOL {

class CityGridMesh {
public:
    static constexpr float kSpacing = 1, kOutline = 0.1f, kFillAlpha = 0.5f, kOutlineAlpha = 0.8f;

    explicit CityGridMesh(const GridData& grid); // only the mesh
    ~CityGridMesh();
    CityGridMesh(const CityGridMesh&) = delete;
    std::unique_ptr<CityGridMesh> cloneMeshRef() const; // with an object that shows it

    engine::Ref<engine::SceneObject> meshObj;
    engine::MaterialPtr material;

    const engine::MeshPtr& mesh() const { return _mesh; }

private:
    CityGridMesh() = default;

    engine::MeshPtr _mesh;
};

} // namespace ZOL
