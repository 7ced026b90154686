#include "render/scene/MaterialEffects.h"

#include "platform/engine/Clock.h"
#include "platform/engine/Fields.h"

namespace ZOL {

using namespace engine;

// ---- running textures

void UVScroll::visitFields(Fields& fields) {
    fields("BoneTransform", BoneTransform);
    fields("BoneDirection", BoneDirection);
    fields("UV", UV);
    fields("TimeScale", TimeScale);
    fields("WorldSpace", WorldSpace);
    fields("TargetMaterialSlot", TargetMaterialSlot);
    fields("TextureName", TextureName);
}

Vector3 UVScroll::bonePosition() const {
    const SceneObject* bone = BoneTransform ? BoneTransform.get() : object();
    return WorldSpace ? bone->position() : bone->localPosition();
}

void UVScroll::onCreated() {
    _basePosition = bonePosition();
    _renderer = object()->get<Renderer>();
}

void UVScroll::onFrame() {
    if (!_renderer || TargetMaterialSlot < 0 || size_t(TargetMaterialSlot) >= _renderer->materials().size()) return;
    _time += Clock::frameTime();
    const float way = dot(bonePosition() - _basePosition, BoneDirection) + _time * TimeScale;
    if (const MaterialPtr& material = _renderer->ownMaterials()[size_t(TargetMaterialSlot)])
        material->setTextureOffset(TextureName.empty() ? Property::MainTexture : propertyId(TextureName), UV * way);
}

void ScrollOffset::visitFields(Fields& fields) { fields("speed", speed); }

void ScrollOffset::onStarted() {
    if (auto* drawn = object()->get<MeshRenderer>()) _mat = drawn->ownMaterial();
}

void ScrollOffset::onFrame() {
    if (!_mat) return;
    const Vector2 offset = _mat->textureOffset();
    _mat->setTextureOffset(Property::MainTexture, {offset.x + Clock::frameTime() * speed, offset.y});
}

// ---- boxes

void CubeUV::visitFields(Fields& fields) { fields("mult", mult); }

void CubeUV::onFrame() {
    const Vector3& scale = object()->localScale();
    auto* holder = object()->get<MeshHolder>();
    if (scale == _currentScale || !holder) return;
    _currentScale = scale;

    const float x = mult * scale.x, y = mult * scale.y, z = mult * scale.z;
    const Vector2 uvs[] = {
        {0, 0}, {x, 0}, {0, y}, {x, y}, // the first side; the next two share the numbers from 4 to 11
        {x, 0}, {0, 0}, {x, 0}, {0, 0}, {x, z}, {0, z}, {x, y}, {0, y}, {x, z}, {x, 0}, {0, 0}, {0, z}, // below
        {0, 0}, {0, y}, {z, y}, {z, 0},                                                                 // left
        {0, 0}, {0, y}, {z, y}, {z, 0},                                                                 // right
    };
    const auto mesh = create<Mesh>(*Mesh::cube());
    mesh->name = "Cube Instance";
    mesh->setUv(uvs);
    holder->mesh = mesh;
    const auto* drawn = object()->get<Renderer>();
    if (const TexturePtr texture = drawn && drawn->material() ? drawn->material()->mainTexture() : nullptr)
        texture->wrap = Texture::Wrap::Repeat;
}

} // namespace ZOL
