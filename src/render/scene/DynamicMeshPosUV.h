// Flat textured shapes in the world, made by code: a rectangle, or a band along lines.
#pragma once

#include "platform/engine/SceneObject.h"
#include "platform/engine/drawing/Material.h"
#include "platform/engine/drawing/Mesh.h"

#include <memory>
#include <span>

namespace ZOL {

class DynamicMeshPosUV {
public:
    struct LineData {
        engine::Vector2 start, end;
    };

    DynamicMeshPosUV(std::span<const engine::Vector3> vertices, std::span<const engine::Vector2> uv,
                     std::span<const std::uint32_t> triangles, engine::MaterialPtr material);

    static std::unique_ptr<DynamicMeshPosUV> factoryRect(float x, float y, float width, float height, float depth,
                                                         engine::MaterialPtr material);
    // The texture keeps its size and repeats along each line.
    static std::unique_ptr<DynamicMeshPosUV> factoryLineCollection(std::span<const LineData> lineDataArray, float depth,
                                                                   engine::MaterialPtr material, float textureWidth,
                                                                   float textureHeight, float textureToUnitScale);

    void detach(); // it is gone then
    void setPos(const engine::Vector3& position);
    void setVisible(bool visible);
    engine::SceneObject* object() const { return _gameObject; }

private:
    engine::Ref<engine::SceneObject> _gameObject;
};

} // namespace ZOL
