// Figures say that the game's own renderer moves their skins. This one stands in for it in tools and tests: it hands
// the bones to the materials whenever a camera is about to draw the figure.
#pragma once

#include "platform/engine/Fields.h"
#include "platform/engine/drawing/MeshRenderer.h"

namespace engine {

class GPUSkinRenderer : public Component {
public:
    std::vector<Ref<SceneObject>> bones; // in the order of the mesh's bind poses
    std::string projAdjust;              // this and the next are for battles alone
    float projShearFactor = 0;
    bool localBoneCalculation = false; // the bones move with the model, not only the node that draws

    void onWillDraw(Camera&) override {
        if (auto* drawn = object()->get<MeshRenderer>()) refresh(drawn->ownMaterials());
    }

    void refresh(const std::vector<MaterialPtr>& materials) {
        const auto* holder = object()->get<MeshHolder>();
        if (!holder || !holder->mesh || holder->mesh->bindPoses().size() != bones.size()) return;
        const Matrix toLocal = localBoneCalculation ? object()->toLocal() : Matrix();
        places_.clear(), rotations_.clear();
        for (size_t i = 0; i < bones.size(); i++) {
            const Matrix moved = toLocal * bones[i]->toWorld() * holder->mesh->bindPoses()[i];
            places_.emplace_back(moved.position(), 1);
            rotations_.push_back(vectorOf(moved.rotation()));
        }
        for (const MaterialPtr& material : materials) {
            if (!material) continue;
            material->setVectors(Property::BonePlaces, places_);
            material->setVectors(Property::BoneRotations, rotations_);
            material->setVector(Property::ModelRotation, vectorOf(object()->rotation()));
        }
    }

    void visitFields(Fields& fields) override {
        fields("bones", bones);
        fields("projAdjust", projAdjust);
        fields("projShearFactor", projShearFactor);
        fields("localBoneCalculation", localBoneCalculation);
    }

private:
    static Vector4 vectorOf(const Quaternion& q) { return {q.x, q.y, q.z, q.w}; }

    std::vector<Vector4> places_, rotations_;
};

} // namespace engine
