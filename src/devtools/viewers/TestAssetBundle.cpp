#include "devtools/viewers/TestAssetBundle.h"

#include "core/ASObject.h"
#include "core/Errors.h"
#include "core/Json.h"
#include "core/Log.h"
#include "core/NumberText.h"
#include "core/Strings.h"
#include "platform/engine/Fields.h"
#include "platform/engine/Files.h"
#include "platform/engine/drawing/MeshRenderer.h"
#include "platform/engine/resources/AssetBundle.h"
#include "platform/engine/resources/Template.h"

namespace ZOL {

using namespace QuenCore;

namespace {

constexpr const char* kTable = "bundle_hash.jsn";

// Null when there is none.
ObjectRef readTable() {
    if (!engine::Files::exists(kTable)) {
        Log::Error("Missing bundle_hash.jsn file");
        return nullptr;
    }
    try {
        const Value table = Json::decode(engine::Files::readText(kTable));
        return table.isObject() ? table.as<ObjectRef>() : nullptr;
    } catch (const Error&) {
        Log::Error("Failed to parse bundle_hash.jsn file");
        return nullptr;
    }
}

void logMeshes(const engine::SceneObject& object) {
    for (const auto* holder : object.getAllBelow<engine::MeshHolder>()) {
        const engine::Mesh* mesh = holder->mesh.get();
        if (!mesh) continue;
        Log::Warn(NumberText::fillWith("Mesh {0}: {1} verts, {2} colors, {3} uv, {4} uv2, {5} uv3, {6} uv4", mesh->name,
                                       int(mesh->vertices().size()), int(mesh->colors().size()),
                                       int(mesh->uv(0).size()), int(mesh->uv(1).size()), int(mesh->uv(2).size()),
                                       int(mesh->uv(3).size())));
    }
}

void checkBundle(const std::string& path) {
    const auto bundle = engine::AssetBundle::open(path);
    if (!bundle) return Log::Error("Failed to load " + path + " as asset bundle");
    const std::vector<std::string> names = bundle->names();
    Log::Warn("Loaded asset bundle " + path + " with " + std::to_string(names.size()) + " assets");
    const engine::Ref<engine::Asset> first = names.empty() ? nullptr : bundle->load(names.front());
    if (!first) return;
    Log::Warn(" Resource = " + first->name + " type " + first->kindName());
    if (const auto* model = dynamic_cast<const engine::Template*>(first.get())) logMeshes(*model->root());
}

} // namespace

void TestAssetBundle::visitFields(engine::Fields& fields) { fields("assetName", assetName); }

void TestAssetBundle::onCreated() {
    if (assetName.empty()) return;
    const ObjectRef table = readTable();
    if (!table) return;
    for (const std::string_view part : Strings::split(assetName, ',')) {
        const std::string key = "bundles/" + Strings::toLower(part);
        if (!table->hasOwnProperty(key)) {
            Log::Error("Failed to find " + key + " in bundle_hash.jsn file");
            continue;
        }
        constexpr std::string_view kBuilt = "built/bundles";
        std::string file = table->get(key).ToString();
        if (file.starts_with(kBuilt)) file.erase(0, kBuilt.size());
        checkBundle("AssetBundles/" + file);
    }
}

} // namespace ZOL
