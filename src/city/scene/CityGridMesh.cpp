#include "city/scene/CityGridMesh.h"

#include "content/ResourceManager.h"
#include "platform/engine/SceneObject.h"
#include "platform/engine/drawing/MeshRenderer.h"

#include <algorithm>

namespace ZOL {

using engine::Vector2;
using engine::Vector3;

namespace {

struct Edges {
    bool top = false, right = false, bottom = false, left = false; // top: larger z
};

class Quads {
public:
    // From the corner with the smaller x and larger z to the opposite one.
    void add(Vector2 topLeft, Vector2 bottomRight, float alpha) {
        const auto first = std::uint32_t(vertices.size());
        for (const Vector2 corner : {topLeft, {bottomRight.x, topLeft.y}, {topLeft.x, bottomRight.y}, bottomRight})
            vertices.push_back({corner.x, 0, corner.y});
        for (const Vector2 uv : {Vector2{0, 1}, {1, 1}, {0, 0}, {1, 0}}) uvs.push_back(uv);
        colors.insert(colors.end(), 4, engine::Color(1, 1, 1, alpha));
        for (const std::uint32_t corner : {0, 1, 2, 1, 3, 2}) indices.push_back(first + corner);
    }
    // Without the line along these edges.
    void addWithin(Vector2 topLeft, Vector2 bottomRight, const Edges& lines, float alpha) {
        constexpr float kLine = CityGridMesh::kOutline;
        add({topLeft.x + (lines.left ? kLine : 0), topLeft.y - (lines.top ? kLine : 0)},
            {bottomRight.x - (lines.right ? kLine : 0), bottomRight.y + (lines.bottom ? kLine : 0)}, alpha);
    }

    std::vector<Vector3> vertices;
    std::vector<Vector2> uvs;
    std::vector<engine::Color> colors;
    std::vector<std::uint32_t> indices;
};

void addTile(Quads& quads, const GridData& grid, int column, int row) {
    constexpr float kLine = CityGridMesh::kOutline, kFill = CityGridMesh::kFillAlpha,
                    kStrong = CityGridMesh::kOutlineAlpha;
    constexpr float kCorner = kFill + (kStrong - kFill) * (kStrong - kFill);
    const auto blocked = [&](int dx, int dz) { return grid.getData(column + dx, row + dz) != 0; };
    const Vector2 low{(float(column) - float(grid.width) * 0.5f) * CityGridMesh::kSpacing,
                      (float(row) - float(grid.length) * 0.5f) * CityGridMesh::kSpacing};
    const Vector2 high{low.x + CityGridMesh::kSpacing, low.y + CityGridMesh::kSpacing};
    const Edges edges{blocked(0, 1), blocked(1, 0), blocked(0, -1), blocked(-1, 0)};

    quads.addWithin({low.x, high.y}, {high.x, low.y}, edges, kFill);
    if (edges.top) quads.add({low.x, high.y}, {high.x, high.y - kLine}, kStrong);
    if (edges.bottom) quads.add({low.x, low.y + kLine}, {high.x, low.y}, kStrong);
    const Edges ends{.top = edges.top, .bottom = edges.bottom};
    if (edges.right) quads.addWithin({high.x - kLine, high.y}, {high.x, low.y}, ends, kStrong);
    if (edges.left) quads.addWithin({low.x, high.y}, {low.x + kLine, low.y}, ends, kStrong);

    if (!edges.top && !edges.left && blocked(-1, 1))
        quads.add({low.x, high.y}, {low.x + kLine, high.y - kLine}, kCorner);
    if (!edges.top && !edges.right && blocked(1, 1))
        quads.add({high.x - kLine, high.y}, {high.x, high.y - kLine}, kCorner);
    if (!edges.bottom && !edges.left && blocked(-1, -1))
        quads.add({low.x, low.y + kLine}, {low.x + kLine, low.y}, kCorner);
    if (!edges.bottom && !edges.right && blocked(1, -1))
        quads.add({high.x - kLine, low.y + kLine}, {high.x, low.y}, kCorner);
}

} // namespace

CityGridMesh::CityGridMesh(const GridData& grid) : _mesh(engine::create<engine::Mesh>()) {
    Quads quads;
    for (int row = 0; row < grid.length; ++row)
        for (int column = 0; column < grid.width; ++column)
            if (grid.getData(column, row) == 0) addTile(quads, grid, column, row);
    _mesh->name = "Grid";
    _mesh->setVertices(quads.vertices);
    _mesh->setColors(quads.colors);
    _mesh->setUv(quads.uvs);
    _mesh->setTriangles(quads.indices);
    _mesh->upload(false);
    const ResourcePtr unlit = ResourceManager::instance()->getResource("Materials/UnlitTransparent");
    if (unlit) material = unlit->peek<engine::Material>();
    if (!material) material = engine::create<engine::Material>(engine::Shader::find("Unlit/Transparent"));
}

std::unique_ptr<CityGridMesh> CityGridMesh::cloneMeshRef() const {
    std::unique_ptr<CityGridMesh> clone(new CityGridMesh);
    clone->_mesh = _mesh;
    clone->material = engine::create<engine::Material>(*material);
    clone->meshObj = engine::SceneObject::create("Grid");
    clone->meshObj->add<engine::MeshHolder>()->mesh = _mesh;
    auto* renderer = clone->meshObj->add<engine::MeshRenderer>();
    renderer->castsShadows = renderer->receivesShadows = false;
    renderer->setMaterial(clone->material);
    return clone;
}

CityGridMesh::~CityGridMesh() {
    if (meshObj) meshObj->destroy();
}

} // namespace ZOL
