// Small components that content puts on things whose surface changes: pictures that run, and boxes whose picture keeps
// its size.
#pragma once

#include "platform/engine/SceneObject.h"
#include "platform/engine/drawing/Material.h"
#include "platform/engine/drawing/MeshRenderer.h"

#include <string>

namespace ZOL {

// A texture that runs along with a bone, with time, or with both: tracks of a vehicle.
class UVScroll : public engine::Component {
public:
    engine::Ref<engine::SceneObject> BoneTransform; // none: the object itself
    engine::Vector3 BoneDirection;                  // what of its way counts
    engine::Vector2 UV;                             // how far the texture runs for each unit
    float TimeScale = 0;                            // units a second
    bool WorldSpace = false;                        // the bone's way in the world, not below its parent
    int TargetMaterialSlot = 0;
    std::string TextureName; // empty: the main one

    void visitFields(engine::Fields& fields) override;
    void onCreated() override;
    void onFrame() override;

private:
    engine::Vector3 bonePosition() const;

    engine::Vector3 _basePosition;
    engine::Ref<engine::Renderer> _renderer;
    float _time = 0;
};

class ScrollOffset : public engine::Component {
public:
    float speed = 1; // widths of the texture a second

    void visitFields(engine::Fields& fields) override;
    void onStarted() override;
    void onFrame() override;

private:
    engine::MaterialPtr _mat;
};

// Repeats the texture of a box by its size.
class CubeUV : public engine::Component {
public:
    float mult = 1; // repeats for each unit

    void visitFields(engine::Fields& fields) override;
    void onStarted() override { onFrame(); }
    void onFrame() override;

private:
    engine::Vector3 _currentScale;
};

} // namespace ZOL
