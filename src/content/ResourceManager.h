// Models, materials, sounds and other assets by name, shared and counted:
//     const ResourcePtr house = ResourceManager::instance()->loadResource("CitySim/Units/House");
//     if (house) ... house->peek<engine::Template>() ...
//     ResourceManager::instance()->unloadResource(house);
// What nobody uses any more stays until releaseUnusedAssets, unless it is forced out. Assets come with the game, or in
// a bundle that was downloaded.
#pragma once

#include "client/VexoSingleton.h"
#include "core/Joint.h"
#include "platform/engine/Scene.h"
#include "platform/engine/drawing/Material.h"
#include "platform/engine/resources/AssetBundle.h"
#include "platform/engine/resources/Resources.h"
#include "platform/engine/resources/Template.h"

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

namespace ZOL {

class KitpartModNode;

enum class ResourceLoadFlags : unsigned {
    Default = 0,
    SkipPostLoad = 1,  // no managed textures, no modifications
    AsyncLoad = 2,     // poll `checkIfLoaded`
    AsyncTextures = 4, // their pictures may come later
    AllowMissing = 8,  // no error in the log
    UseAssetBundle = 16
};
constexpr ResourceLoadFlags operator|(ResourceLoadFlags a, ResourceLoadFlags b) {
    return ResourceLoadFlags(unsigned(a) | unsigned(b));
}
constexpr bool has(ResourceLoadFlags flags, ResourceLoadFlags flag) { return unsigned(flags) & unsigned(flag); }

class Resource {
public:
    using ResourceUnloadCallback = std::function<void(Resource&)>;

    Resource(const std::string& resourceName, bool loadAsync, bool useAssetBundle);

    // Whether its asset can be used. Ask until it says yes; the asset may be missing then.
    bool checkIfLoaded();
    bool isAsync() const { return request != nullptr; }
    const engine::Ref<engine::Asset>& peek() const { return resource; }
    template<class T>
    engine::Ref<T> peek() const {
        return engine::Resources::as<T>(resource);
    }

    static std::string getAssetBundleLocalPath(const std::string& name);

    std::string name; // empty once destroyed
    int refCount = 0;
    std::int64_t loadTime = 0; // ms
    ResourceUnloadCallback unloadCallback;

private:
    friend class ResourceManager;

    void finish(); // closes the bundle, unless it is a sound's
    void destroy();

    engine::Ref<engine::Asset> resource;
    std::shared_ptr<engine::AssetRequest> request;
    std::unique_ptr<engine::AssetBundle> assetBundle;
    std::shared_ptr<KitpartModNode> modNode;
    bool postLoadHandle = false, asyncTextures = false; // when the request ends
};
using ResourcePtr = std::shared_ptr<Resource>;

class ResourceManager : public ClientCore::VexoSingleton<ResourceManager> {
public:
    ResourceManager();
    ~ResourceManager() override;

    void init(); // once all managers exist

    // Null when there is nothing of that name.
    ResourcePtr loadResource(const std::string& name, ResourceLoadFlags flags = ResourceLoadFlags::Default);
    ResourcePtr getResource(const std::string& name) const;
    bool unloadResource(const std::string& name, bool forceRelease = false);
    bool unloadResource(const ResourcePtr& resource, bool forceRelease = false) {
        return resource && unloadResource(resource->name, forceRelease);
    }
    void releaseUnusedAssets();
    void setReleaseImmediate(bool val);

    // Copies in the scene, with managed textures, which destroyGameObject gives back.
    engine::SceneObject* instantiateGameObject(const engine::SceneObject* base);
    void destroyGameObject(engine::SceneObject& copy);
    engine::SceneObject* tempLoadGameObject(const std::string& name); // null when there is none
    void handleGameObjectUnload(const engine::SceneObject& object);

    // From now on materials get their managed textures, and movies come from the file cache where it has them.
    void handleTextureDefLoad();

    // Objects made while the game runs, which are to end with it.
    void trackObjectForRelease(const engine::Ref<engine::Asset>& object) { _extraTrackedResources.push_back(object); }
    void untrackObjectForRelease(const engine::Ref<engine::Asset>& object) {
        std::erase(_extraTrackedResources, object);
    }

    void dumpResources() const;
    // How many effects are made from one: shown, and in all.
    inline static QuenCore::Joint<std::pair<int, int>(const ResourcePtr& resource)> countEffects{
        "ResourceManager.countEffects"};
    void printResourceLoadTimes() const;

    void onDestroyed() override;

private:
    friend class Resource;

    engine::Ref<engine::Asset> handleResourceLoad(Resource& resource, bool asyncLoad);
    void handleGameObjectLoad(const engine::SceneObject& object, bool asyncLoad);
    static void handleMaterialLoad(engine::Material& material, bool asyncLoad);
    static void handleMaterialUnload(engine::Material& material);
    void unload(Resource& resource);
    // For pictures in movies: a managed texture's id stands behind a "/", all else is a resource.
    engine::TexturePtr _requestTexKestro(const std::string& uri);
    bool _releaseTexKestro(const engine::TexturePtr& texture, const std::string& uri);

    std::map<std::string, ResourcePtr> resources; // by name as it was given
    std::map<std::string, std::shared_ptr<KitpartModNode>> _kitpartMods;
    std::vector<engine::Ref<engine::Asset>> _extraTrackedResources;
    bool _releaseImmediate = false, _texturesInitialized = false, _unloadingAssets = false;
};

} // namespace ZOL
