#include "render/scene/DynamicMeshPosUV.h"

#include "platform/engine/drawing/MeshRenderer.h"

namespace ZOL {

using namespace engine;

DynamicMeshPosUV::DynamicMeshPosUV(std::span<const Vector3> vertices, std::span<const Vector2> uv,
                                   std::span<const std::uint32_t> triangles, MaterialPtr material)
    : _gameObject(SceneObject::create("Mesh Quad")) {
    const MeshPtr mesh = create<Mesh>();
    mesh->setVertices(vertices);
    mesh->setUv(uv);
    mesh->setTriangles(triangles);
    _gameObject->add<MeshHolder>()->mesh = mesh;
    auto* drawn = _gameObject->add<MeshRenderer>();
    drawn->castsShadows = drawn->receivesShadows = false;
    drawn->setMaterial(std::move(material));
}

std::unique_ptr<DynamicMeshPosUV> DynamicMeshPosUV::factoryRect(float x, float y, float width, float height,
                                                                float depth, MaterialPtr material) {
    const Vector3 vertices[] = {
        {x, y, depth}, {x, y + height, depth}, {x + width, y, depth}, {x + width, y + height, depth}};
    constexpr Vector2 uvs[] = {{0, 0}, {0, 1}, {1, 0}, {1, 1}};
    constexpr std::uint32_t triangles[] = {0, 1, 2, 2, 1, 3};
    return std::make_unique<DynamicMeshPosUV>(vertices, uvs, triangles, std::move(material));
}

std::unique_ptr<DynamicMeshPosUV> DynamicMeshPosUV::factoryLineCollection(std::span<const LineData> lineDataArray,
                                                                          float depth, MaterialPtr material,
                                                                          float textureWidth, float textureHeight,
                                                                          float textureToUnitScale) {
    std::vector<Vector3> vertices;
    std::vector<Vector2> uvs;
    std::vector<std::uint32_t> triangles;
    for (const auto& [start, end] : lineDataArray) {
        const Vector2 way = end - start;
        const float length = way.length(), u = length / (textureWidth * textureToUnitScale);
        const Vector2 along = length > 0 ? way / length : way;
        const Vector2 side = Vector2{along.y, -along.x} * (textureHeight * textureToUnitScale * 0.5f);
        const auto first = std::uint32_t(vertices.size());
        for (const Vector2 corner : {start + side, start - side, end + side, end - side})
            vertices.push_back({corner.x, corner.y, depth});
        uvs.insert(uvs.end(), {{0, 0}, {0, 1}, {u, 0}, {u, 1}});
        triangles.insert(triangles.end(), {first, first + 1, first + 2, first + 2, first + 1, first + 3});
    }
    return std::make_unique<DynamicMeshPosUV>(vertices, uvs, triangles, std::move(material));
}

void DynamicMeshPosUV::detach() {
    if (_gameObject) _gameObject->destroy();
    _gameObject = nullptr;
}

void DynamicMeshPosUV::setPos(const Vector3& position) {
    if (_gameObject) _gameObject->setPosition(position);
}

void DynamicMeshPosUV::setVisible(bool visible) {
    if (_gameObject) _gameObject->get<MeshRenderer>()->setEnabled(visible);
}

} // namespace ZOL
