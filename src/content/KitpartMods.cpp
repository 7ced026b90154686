#include "content/KitpartMods.h"

#include "core/ASArray.h"
#include "core/Log.h"
#include "platform/engine/drawing/MeshRenderer.h"
#include "platform/engine/physics/Collider.h"

#include <chrono>
#include <thread>

namespace ZOL {

using namespace QuenCore;
using engine::MeshCollider;
using engine::MeshHolder;
using engine::SceneObject;
using engine::SkinnedRenderer;

MeshModAction::MeshModAction(const ASObject& json)
    : bundle(json.get("m").ToString()), modelName(json.get("n").ToString()), destType(json.getInteger("d", 0)) {}

bool MeshModAction::preload(bool asyncLoad) {
    if (!_bundleRes)
        _bundleRes = ResourceManager::instance()->loadResource(
            bundle, ResourceLoadFlags::UseAssetBundle |
                        (asyncLoad ? ResourceLoadFlags::AsyncLoad : ResourceLoadFlags::Default));
    return _bundleRes != nullptr;
}

bool MeshModAction::apply(engine::Component& component) {
    if (!_bundleRes) return false;
    while (!_bundleRes->checkIfLoaded()) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    const auto* model = dynamic_cast<const engine::Template*>(_bundleRes->peek().get());
    if (!model) {
        Log::Error("Failed to find correct resource for assetbundle: " + bundle);
        return false;
    }
    const SceneObject* part = model->root()->find(modelName);
    if (!part) {
        Log::Error("Failed to find model object in assetbundle: " + bundle + "/" + modelName);
        return false;
    }
    if (const auto* holder = part->get<MeshHolder>()) _applyMesh(component, holder->mesh, destType);
    return true;
}

void MeshModAction::_applyMesh(engine::Component& component, const engine::Ref<engine::Mesh>& mesh, int destType) {
    const auto put = [](auto* target, const char* missing, const auto& set) {
        if (target)
            set(*target);
        else
            Log::Error(missing);
    };
    const auto setMesh = [&mesh](auto& target) { target.mesh = mesh; };
    switch (destType) {
    case kDest_MeshCollider:
        put(dynamic_cast<MeshCollider*>(&component), "Missing collider for kitpart action",
            [&mesh](MeshCollider& target) { target.setMesh(mesh); });
        break;
    case kDest_SkinnedMeshRenderer:
        put(dynamic_cast<SkinnedRenderer*>(&component), "Missing skinned renderer for kitpart action", setMesh);
        break;
    case kDest_MeshFilter:
        put(dynamic_cast<MeshHolder*>(&component), "Missing mesh filter for kitpart action", setMesh);
        break;
    default: Log::Error("Bad dest type for kitpart action");
    }
}

void MeshModAction::release() {
    if (const ResourcePtr held = std::exchange(_bundleRes, nullptr)) ResourceManager::instance()->unloadResource(held);
}

// ---- all of one model

KitpartModNode::KitpartModNode(const ASObject& json) {
    const Value& list = json.get("a");
    if (!list.isArray()) return;
    for (const Value& action : *list.array())
        actions.push_back(action.isObject() && action.object()->size() > 0
                              ? std::make_unique<MeshModAction>(*action.object())
                              : nullptr);
}

KitpartModNode::Nodes KitpartModNode::parse(const ASObject& json) {
    Nodes nodes;
    for (const auto& [name, node] : json)
        if (node.isObject()) nodes[std::string(name)] = std::make_shared<KitpartModNode>(*node.object());
    return nodes;
}

void KitpartModNode::preload(bool asyncLoad) {
    for (const auto& action : actions)
        if (action) action->preload(asyncLoad);
}

template<class Use>
void KitpartModNode::walk(SceneObject& root, const char* mismatch, const Use& use) {
    std::size_t index = 0;
    const auto next = [&](engine::Component* component) {
        if (!component) return;
        if (index < actions.size() && actions[index]) use(*actions[index], *component);
        if (index < actions.size()) ++index;
    };
    const auto visit = [&](const auto& self, SceneObject& object) -> void {
        next(object.get<MeshHolder>());
        next(object.get<SkinnedRenderer>());
        next(object.get<MeshCollider>());
        for (SceneObject* child : object.children()) self(self, *child);
    };
    visit(visit, root);
    if (index != actions.size()) Log::ErrorFormat(mismatch, int(index), int(actions.size()), root.name);
}

void KitpartModNode::apply(SceneObject& root) {
    walk(root, "Failed to apply all nodes in kitpart ({0} vs {1}) for {2}",
         [](MeshModAction& action, engine::Component& component) { action.apply(component); });
}

void KitpartModNode::release(SceneObject& root) {
    walk(root, "Failed to release all nodes in kitpart ({0} vs {1}) for {2}",
         [](MeshModAction& action, engine::Component&) { action.release(); });
}

} // namespace ZOL
