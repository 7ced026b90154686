// Draws the mesh that the MeshHolder of its object refers to.
#pragma once

#include "platform/engine/drawing/Mesh.h"
#include "platform/engine/drawing/Renderer.h"

namespace engine {

class MeshHolder : public Component {
public:
    Ref<Mesh> mesh;

    void visitFields(Fields& fields) override;
};

class MeshRenderer : public Renderer {
public:
    Bounds bounds() const override;

protected:
    void draw(Picture& picture) override;

private:
    Mesh* mesh() const; // none: nothing to draw

    mutable Ref<MeshHolder> holder_;
};

// Draws a mesh that follows its bones: at most 31 of them, without scales. They alone place it.
class SkinnedRenderer : public Renderer {
public:
    Ref<Mesh> mesh;
    std::vector<Ref<SceneObject>> bones; // in the order of the mesh's bind poses
    Ref<SceneObject> rootBone;

    Bounds bounds() const override;
    void visitFields(Fields& fields) override;

protected:
    void draw(Picture& picture) override;

private:
    bool isComplete() const;
};

} // namespace engine
