/*
 * Serves the packaged resources from one store over the "resources" folder in the data folder, and
 * adds the shaders, which are found by name without that store. The calls here go to the store
 * that fits the data folder of the moment.
 */
#include "platform/engine/resources/Resources.h"

#include "core/Errors.h"
#include "platform/engine/Component.h"
#include "platform/engine/Files.h"
#include "platform/engine/drawing/Shader.h"
#include "platform/engine/resources/Template.h"

namespace engine::Resources {

namespace {

// Made when first needed, and again when the program's folder is another one. Never destroyed: at the end of the
// process the graphics library may be gone before us.
AssetStore& store() {
    static auto& folder = *new std::string;
    static auto& instance = *new std::shared_ptr<AssetStore>;
    if (!instance || folder != Files::dataFolder()) {
        folder = Files::dataFolder();
        // Must be owned by a shared_ptr, as loadLater() calls shared_from_this(). Requests under
        // way keep the former store until they are done.
        instance = std::make_shared<AssetStore>(std::make_unique<FolderFiles>(folder + "/resources"),
                                                AssetStore::Names::Short);
    }
    return *instance;
}

} // namespace

Ref<Asset> load(std::string_view name) {
    const Ref<Asset> asset = store().load(name);
    return asset ? asset : Ref<Asset>(Shader::find(name));
}

void refuseKind(const Asset& asset, const std::type_info& wanted) {
    throw QuenCore::CastError(asset.name + " is a " + asset.kindName() + ", not a " + ComponentType::nameOf(wanted));
}

std::shared_ptr<AssetRequest> loadLater(std::string_view name) {
    const ShaderPtr shader = Shader::find(name);
    // A shader is there already, so its request is done from the start.
    return shader ? std::make_shared<AssetRequest>(shader) : store().loadLater(name);
}

std::vector<Ref<Template>> templatesIn(std::string_view folder) {
    std::vector<Ref<Template>> templates;
    for (const std::string& name : store().templatesIn(folder)) {
        // Broken files give none and are left out; the store has logged them.
        if (Ref<Template> found = load<Template>(name)) templates.push_back(std::move(found));
    }
    return templates;
}

// An asset from another store isn't found here and stays as it is.
void unload(const Asset* asset) { store().unload(asset); }
void unloadUnused() { store().unloadUnused(); }

} // namespace engine::Resources
