// Some packaged models get meshes from bundles that are downloaded later. "kitpart_mods.jsn" says which, in the order
// in which a walk through the model meets its meshes:
//     {"units/wolf": {"a": [{}, {"m": "WolfParts", "n": "body", "d": 1}]}}
#pragma once

#include "content/ResourceManager.h"
#include "core/ASObject.h"
#include "platform/engine/drawing/Mesh.h"

#include <vector>

namespace ZOL {

class MeshModAction {
public:
    enum Destination { kDest_MeshFilter = 0, kDest_SkinnedMeshRenderer = 1, kDest_MeshCollider = 2 };

    explicit MeshModAction(const QuenCore::ASObject& json);

    bool preload(bool asyncLoad);
    bool apply(engine::Component& component); // waits for the bundle
    void release();

private:
    static void _applyMesh(engine::Component& component, const engine::Ref<engine::Mesh>& mesh, int destType);

    std::string bundle, modelName;
    int destType;
    ResourcePtr _bundleRes;
};

class KitpartModNode {
public:
    using Nodes = std::map<std::string, std::shared_ptr<KitpartModNode>>; // by resource in lower case

    explicit KitpartModNode(const QuenCore::ASObject& json);
    static Nodes parse(const QuenCore::ASObject& json);

    void preload(bool asyncLoad);
    void apply(engine::SceneObject& root);
    void release(engine::SceneObject& root);

private:
    template<class Use>
    void walk(engine::SceneObject& root, const char* mismatch, const Use& use);

    std::vector<std::unique_ptr<MeshModAction>> actions; // null: that mesh stays
};

} // namespace ZOL
