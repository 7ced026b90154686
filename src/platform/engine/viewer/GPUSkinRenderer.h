// Models say that the game's own renderer draws their skins. Here the layer's plain one stands in for it.
#pragma once

#include "platform/engine/Fields.h"
#include "platform/engine/drawing/MeshRenderer.h"

namespace engine {

class GPUSkinRenderer : public Component {
public:
    std::vector<Ref<SceneObject>> bones;
    std::string projAdjust; // this and the rest are for battles alone
    float projShearFactor = 0;
    bool localBoneCalculation = false;

    void onCreated() override {
        auto* drawn = object()->get<MeshRenderer>();
        const auto* holder = object()->get<MeshHolder>();
        if (!drawn || !holder || bones.empty()) return;
        auto* skin = object()->add<SkinnedRenderer>();
        skin->mesh = holder->mesh;
        skin->bones = bones;
        skin->setMaterials(drawn->materials());
        drawn->setEnabled(false);
    }

    void visitFields(Fields& fields) override {
        fields("bones", bones);
        fields("projAdjust", projAdjust);
        fields("projShearFactor", projShearFactor);
        fields("localBoneCalculation", localBoneCalculation);
    }
};

} // namespace engine
