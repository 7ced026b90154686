/*
 * Loads named assets once, shares them through counted entries, and keeps idle entries until they
 * are forced out or swept. A load runs from the Resource constructor to handleResourceLoad, which
 * puts in managed textures and applies the kitpart modifications; unload gives these back before
 * the asset is destroyed. An asynchronous load does that second half inside checkIfLoaded, so
 * somebody has to poll it. Modifications are found only for loads after init, and models keep the
 * textures they came with until handleTextureDefLoad has run. The movie library is served from the
 * same entries through hooks set here.
 */
#include "content/ResourceManager.h"

#include "client/FileCache.h"
#include "content/KitpartMods.h"
#include "content/LoadProxy.h"
#include "content/QUENTextureManager.h"
#include "core/Date.h"
#include "core/Errors.h"
#include "core/Json.h"
#include "core/Log.h"
#include "core/Strings.h"
#include "platform/engine/drawing/Renderer.h"
#include "platform/engine/resources/TextAsset.h"
#include "platform/engine/sound/AudioClip.h"
#include "platform/movie/MovieLibrary.h"

#include <algorithm>
#include <vector>

namespace ZOL {

using engine::Asset;
using engine::Material;
using engine::SceneObject;
using engine::Template;
using engine::Texture;

// ---- one resource

std::string Resource::getAssetBundleLocalPath(const std::string& name) {
    // "CitySim/Units/House" becomes "bundles/house". Without a slash, rfind gives npos and npos +
    // 1 is 0, so the whole name is taken. The folder is dropped, so names that differ only in
    // their folder lead to the same bundle.
    const std::string file = name.substr(name.rfind('/') + 1);
    return "bundles/" + Strings::toLower(file.substr(0, file.rfind('.')));
}

Resource::Resource(const std::string& resourceName, bool loadAsync, bool useAssetBundle) : name(resourceName) {
    const std::int64_t start = Date::currentTimeMillis();
    if (useAssetBundle) {
        // A bundle is used only if it lies in the file cache already; nothing is downloaded here.
        // Otherwise assetBundle stays null and the asset is looked for among those that come with
        // the game.
        const std::string url = LoadProxy::instance()->makeUrl("kUrlCDN", getAssetBundleLocalPath(name));
        if (!url.empty() && ClientCore::FileCache::hasCachedFile(url))
            assetBundle = engine::AssetBundle::open(ClientCore::FileCache::getCacheFilePathName(url)->path);
    }
    if (assetBundle) {
        const std::vector<std::string> names = assetBundle->names();
        // The asset in a bundle of one is taken whatever it is called. In a larger bundle it has
        // to lie under the full path built here.
        const std::string own = names.size() == 1 ? names[0] : "assets/resourcesbundled/" + name + ".kitpart";
        if (loadAsync)
            request = assetBundle->loadLater(own);
        else
            resource = assetBundle->load(own);
    } else if (loadAsync) {
        request = engine::Resources::loadLater(name);
    } else {
        resource = engine::Resources::load(name);
    }
    // An asynchronous request still reads from the bundle, so closing it has to wait for
    // checkIfLoaded.
    if (!loadAsync) finish();
    // For an asynchronous load this covers starting the request, not the reading itself.
    loadTime = Date::currentTimeMillis() - start;
}

void Resource::finish() {
    // A missing asset fails the cast as well, so its bundle is closed too. For sounds the bundle
    // stays open until destroy().
    if (!dynamic_cast<engine::AudioClip*>(resource.get())) assetBundle.reset();
}

bool Resource::checkIfLoaded() {
    if (!request) return true;
    if (!request->isDone()) return false;
    // The request is cleared before anything else happens, so isAsync() is false from here on and
    // later calls return true at once. That way the textures below are taken a single time.
    resource = std::exchange(request, nullptr)->asset();
    finish();
    if (postLoadHandle && resource) resource = ResourceManager::instance()->handleResourceLoad(*this, asyncTextures);
    return true;
}

void Resource::destroy() {
    // Models share pictures and materials without being counted here: those go when nobody refers to them any more.
    if (assetBundle)
        assetBundle->unloadAll();
    else if (dynamic_cast<engine::AudioClip*>(resource.get()))
        engine::Resources::unload(resource.get());
    resource = nullptr;
    request.reset();
    assetBundle.reset();
    // The empty name marks the entry as destroyed. Someone who still holds the pointer can pass it
    // to unloadResource, which then returns false without touching a newer entry of the same name.
    name.clear();
    refCount = 0;
}

// ---- all of them

ResourceManager::ResourceManager() = default;
ResourceManager::~ResourceManager() = default;

void ResourceManager::init() {
    movie::MovieLibrary& movies = movie::MovieLibrary::shared();
    // The hooks look the manager up at each call instead of capturing this, because the movie
    // library may call them after the manager has gone. They answer null or false then.
    movies.loadTexture = [](const std::string& uri) {
        ResourceManager* manager = instance();
        return manager ? manager->_requestTexKestro(uri) : nullptr;
    };
    movies.releaseTexture = [](const engine::TexturePtr& texture, const std::string& uri) {
        ResourceManager* manager = instance();
        return manager && manager->_releaseTexKestro(texture, uri);
    };
    const auto file = engine::Resources::load<engine::TextAsset>("kitpart_mods.jsn");
    // The movie hooks are in place by now, so returning early costs nothing but the modifications.
    if (!file) {
        Log::Info("ResoureManager no kitpart_mods.jsn");
        return;
    }
    const Value mods = Json::decode(file->text());
    if (mods.isObject()) _kitpartMods = KitpartModNode::parse(*mods.object());
    Log::InfoFormat("ResourceManager loaded {0} from kitpart_mods.jsn", int(_kitpartMods.size()));
}

ResourcePtr ResourceManager::getResource(const std::string& name) const {
    // The name is compared exactly as given: "House" and "house" would be two entries with counts
    // of their own.
    const auto found = resources.find(name);
    return found == resources.end() ? nullptr : found->second;
}

ResourcePtr ResourceManager::loadResource(const std::string& name, ResourceLoadFlags flags) {
    if (name.empty()) {
        Log::Error("Trying to load invalid resource name");
        return nullptr;
    }
    // The flags matter only to the load that creates the entry. Whoever asks again shares it as it
    // is, so a plain load can return an entry whose request is still running.
    if (ResourcePtr known = getResource(name)) {
        if (known->resource || known->isAsync())
            known->refCount++;
        else
            Log::Error("Can't retain a destroyed resource: " + name);
        return known;
    }
    const bool isAsync = has(flags, ResourceLoadFlags::AsyncLoad);
    const auto resource = std::make_shared<Resource>(name, isAsync, has(flags, ResourceLoadFlags::UseAssetBundle));
    // Modifications are looked up in lower case, unlike the entries themselves.
    const auto mods = _kitpartMods.find(Strings::toLower(name));
    Log::InfoFormat("Loading resource {0} with flags {1}: kitpart mobs = {2}", name, int(flags),
                    mods != _kitpartMods.end());
    if (mods != _kitpartMods.end()) {
        resource->modNode = mods->second;
        resource->modNode->preload(isAsync);
    }
    // Only a synchronous load can know by now that the asset is missing. An asynchronous one is
    // registered all the same, and its users find a null asset once checkIfLoaded says yes.
    if (!isAsync && !resource->resource) {
        if (!has(flags, ResourceLoadFlags::AllowMissing)) Log::Error("Couldn't load resource: " + name);
        return nullptr;
    }
    resource->refCount = 1;
    resources[name] = resource;
    const bool handles = !has(flags, ResourceLoadFlags::SkipPostLoad);
    const bool asyncTextures = has(flags, ResourceLoadFlags::AsyncTextures);
    // There is no asset to work on yet, so the choices are stored for checkIfLoaded to carry out.
    if (isAsync) {
        resource->postLoadHandle = handles;
        resource->asyncTextures = asyncTextures;
    } else if (handles) {
        resource->resource = handleResourceLoad(*resource, asyncTextures);
    }
    return resource;
}

bool ResourceManager::unloadResource(const std::string& name, bool forceRelease) {
    if (name.empty()) return false;
    const ResourcePtr resource = getResource(name);
    if (!resource) {
        Log::Warn("Unload resource " + name + " not found");
        return false;
    }
    // The caller may have passed resource->name itself, as the overload for pointers does.
    // destroy() clears that string, so erasing by it afterwards would miss the entry.
    const std::string key = name; // the resource forgets its own
    // Force doesn't override other users: with a count of 2 a forced release leaves 1 and the
    // asset stays. When the count reaches 0 without force, the entry waits with its asset for
    // releaseUnusedAssets.
    if (resource->refCount < 1)
        Log::WarnFormat("Trying to release {0} with refCount {1}", name, resource->refCount);
    else if (--resource->refCount == 0 && (_releaseImmediate || forceRelease || _unloadingAssets))
        unload(*resource);
    // During a sweep the entry stays in the map, and releaseUnusedAssets erases it at the end.
    if (!resource->resource && resource->refCount == 0 && !_unloadingAssets) resources.erase(key);
    return true;
}

void ResourceManager::releaseUnusedAssets() {
    // While this is set, a release made from within an unload, such as by a callback, frees its
    // resource at once if it was the last use.
    _unloadingAssets = true;
    // The loop runs over a copy, which keeps the entries alive and lets callbacks change the real
    // map. Something freed by such a nested release turns up here with an empty name and is passed
    // over.
    for (const auto& [name, resource] : std::map(resources))
        if (resource->refCount < 1 && !resource->name.empty()) unload(*resource);
    // What is still being read has users, who look for it by its name.
    std::erase_if(resources, [](const auto& entry) { return !entry.second->resource && !entry.second->isAsync(); });
    _unloadingAssets = false;
    // This comes after our own references are dropped, since assets we still held would count as
    // used.
    engine::Resources::unloadUnused();
}

void ResourceManager::setReleaseImmediate(bool val) {
    _releaseImmediate = val;
    // Entries that were already idle get no further release that could free them, so they are
    // swept now.
    if (val) releaseUnusedAssets();
}

void ResourceManager::onDestroyed() {
    VexoSingleton::onDestroyed();
    Log::InfoFormat("ResourceManager OnDestroy: destroying {0} tracked objects.", int(_extraTrackedResources.size()));
    for (const auto& object : _extraTrackedResources) object->destroy();
    _extraTrackedResources.clear();
    Log::InfoFormat("ResourceManager OnDestroy: destroying {0} resources.", int(resources.size()));
    // This goes straight to destroy(), so unload callbacks don't run and managed textures aren't
    // given back one by one.
    for (const auto& [name, resource] : resources) {
        Log::Info("unloading: " + name);
        resource->destroy();
    }
    resources.clear();
    Log::Info("ResourceManager OnDestroy: end");
}

// ---- for the movies

engine::TexturePtr ResourceManager::_requestTexKestro(const std::string& uri) {
    // "cards/wolf_d" asks for the managed texture "wolf_d". Without a slash, or when that id gives
    // nothing, the whole uri is loaded as a resource, which adds a use to its entry.
    if (const std::size_t slash = uri.rfind('/'); slash != uri.npos)
        if (const engine::TexturePtr managed = QUENTextureManager::instance()->getTexture(uri.substr(slash + 1)))
            return managed;
    const ResourcePtr resource = loadResource(uri);
    return resource ? resource->peek<Texture>() : nullptr;
}

bool ResourceManager::_releaseTexKestro(const engine::TexturePtr& texture, const std::string& uri) {
    QUENTextureManager* textures = QUENTextureManager::instance();
    if (!textures) return false;
    // Asking getResource first avoids the warning that unloadResource logs for unknown names. A
    // uri without an entry must have been served by the texture manager, so the texture goes back
    // there.
    if (!getResource(uri) || !unloadResource(uri, true)) textures->releaseTexture2D(texture);
    return true;
}

void ResourceManager::handleTextureDefLoad() {
    _texturesInitialized = true;
    movie::MovieLibrary& movies = movie::MovieLibrary::shared();
    // "UI/Popup.swf" is looked for as "assets/resources/UI/Popup.swf.bytes". Nothing is returned
    // when there is no address, the file isn't cached or it can't be read.
    movies.readFile = [](const std::string& uri) -> std::optional<std::string> {
        Log::Info("trying to load:" + uri);
        const LoadProxy* proxy = LoadProxy::instance();
        const std::string url = proxy ? proxy->makeUrl("kUrlCDN", "assets/resources/" + uri + ".bytes") : "";
        if (url.empty() || !ClientCore::FileCache::hasCachedFile(url)) return std::nullopt;
        const auto bytes = ClientCore::FileCache::getCachedFile(url);
        return bytes ? std::optional(std::string(textOf(*bytes))) : std::nullopt;
    };
    // The preloading has to follow the assignment of readFile, or these movies couldn't come from
    // the file cache.
    for (const char* shared : {"UI/KestroComponents_shared.swf", "UI/Components_Global_MainBackground.swf",
                               "UI/ComponentsCards_shared.swf", "UI/ComponentsGlobal.swf", "UI/Popup.swf"})
        movies.preload(shared);
}

// ---- managed textures and modifications

namespace {

// Each shader property with the id of its texture.
template<class Use>
void eachTaggedTexture(const Material& material, const Use& use) {
    // "_MainTex,wolf_d,_Mask,wolf_m" makes two calls. A last part without a partner is dropped:
    // with three parts, i = 2 fails the test 3 < 3.
    const auto tag = material.tags.find(TextureDef::kMaterialTexturesTag);
    if (tag == material.tags.end()) return;
    const std::vector<std::string_view> parts = Strings::split(tag->second, ',');
    for (std::size_t i = 0; i + 1 < parts.size(); i += 2) use(std::string(parts[i]), std::string(parts[i + 1]));
}

// Inactive objects are included so that loading and unloading meet the same renderers, even if
// parts were switched on or off in between. A material used by two renderers is visited twice,
// both times, which keeps the texture counts even.
template<class Use>
void eachMaterial(const SceneObject& object, const Use& use) {
    for (const engine::Renderer* renderer : object.getAllBelow<engine::Renderer>(engine::Inactive::Include))
        for (const engine::MaterialPtr& material : renderer->materials())
            if (material) use(*material);
}

} // namespace

engine::Ref<Asset> ResourceManager::handleResourceLoad(Resource& resource, bool asyncLoad) {
    const engine::Ref<Asset>& asset = resource.resource;
    // The modifications come after the managed textures, so they work on a model that already has
    // them.
    if (const auto* model = dynamic_cast<Template*>(asset.get())) {
        handleGameObjectLoad(*model->root(), asyncLoad);
        if (resource.modNode) resource.modNode->apply(*model->root());
    } else if (auto* material = dynamic_cast<Material*>(asset.get())) {
        handleMaterialLoad(*material, asyncLoad);
    } else if (dynamic_cast<Texture*>(asset.get())) {
        // The managed texture of the same name takes the place of the loaded one. asyncLoad isn't
        // passed on, so AsyncTextures makes no difference to a lone texture.
        if (const engine::TexturePtr managed = QUENTextureManager::instance()->getTexture(asset->name)) return managed;
    }
    return asset;
}

void ResourceManager::handleGameObjectLoad(const SceneObject& object, bool asyncLoad) {
    if (_texturesInitialized)
        eachMaterial(object, [asyncLoad](Material& material) { handleMaterialLoad(material, asyncLoad); });
}

// This needs no check of _texturesInitialized, because the texture manager leaves textures alone
// that aren't its own.
void ResourceManager::handleGameObjectUnload(const SceneObject& object) { eachMaterial(object, handleMaterialUnload); }

void ResourceManager::handleMaterialLoad(Material& material, bool asyncLoad) {
    eachTaggedTexture(material, [&](const std::string& property, const std::string& id) {
        // Each property takes one use of its texture, which handleMaterialUnload gives back. A
        // texture that can't be had leaves the old one in place.
        const engine::TexturePtr texture = QUENTextureManager::instance()->getTexture(id, asyncLoad);
        if (texture) {
            Log::Info("Setting " + material.name + "." + property + ": " + id);
            material.setTexture(property, texture);
        } else {
            const engine::TexturePtr old = material.texture(property);
            Log::Info("Missing " + material.name + "." + property + " texture " + id +
                      " not found, old texture: " + (old ? old->name : ""));
        }
        QUENTextureManager::setTextureBias(&material, texture.get(), property);
    });
}

void ResourceManager::handleMaterialUnload(Material& material) {
    // What is released is the texture the property holds now, not the one its tag names. Code that
    // puts another texture there has to give the managed one back itself.
    eachTaggedTexture(material, [&](const std::string& property, const std::string&) {
        QUENTextureManager::instance()->releaseTexture2D(material.texture(property));
    });
}

void ResourceManager::unload(Resource& resource) {
    Log::InfoFormat("Handling resource unload: {0}", resource.name);
    // The callback runs first, while name and asset are still there. It is called through a copy,
    // so it may replace or clear unloadCallback while it runs.
    if (const auto tell = resource.unloadCallback) tell(resource);
    if (const auto* model = dynamic_cast<Template*>(resource.resource.get())) {
        handleGameObjectUnload(*model->root());
        if (resource.modNode) resource.modNode->release(*model->root());
    } else if (auto* material = dynamic_cast<Material*>(resource.resource.get())) {
        handleMaterialUnload(*material);
    } else if (dynamic_cast<Texture*>(resource.resource.get())) {
        QUENTextureManager::instance()->releaseTexture2D(engine::Resources::as<Texture>(resource.resource));
    }
    // Destroying comes last, since the steps above reach the textures through the asset. A request
    // still running has no asset yet and comes straight here.
    resource.destroy();
}

// ---- copies

SceneObject* ResourceManager::instantiateGameObject(const SceneObject* base) {
    SceneObject* copy = engine::Scene::instantiate(base);
    // The copy takes uses of its own, so its textures stay when the resource it was made from is
    // unloaded first.
    handleGameObjectLoad(*copy, false);
    return copy;
}

void ResourceManager::destroyGameObject(SceneObject& copy) {
    // The textures have to be given back while the copy still has its renderers.
    handleGameObjectUnload(copy);
    copy.destroy();
}

SceneObject* ResourceManager::tempLoadGameObject(const std::string& name) {
    const ResourcePtr resource = loadResource(name);
    if (!resource) return nullptr;
    const auto model = resource->peek<Template>();
    SceneObject* copy = model ? engine::Scene::instantiate(model->root()) : nullptr;
    // The copy must exist before this, because with _releaseImmediate the model may be destroyed
    // right here. Unlike instantiateGameObject, this method takes no textures on behalf of the
    // copy.
    unloadResource(resource);
    return copy;
}

// ---- for developers

void ResourceManager::dumpResources() const {
    std::string dump = "Resource Dump:\n";
    // Idle entries with a count of 0 are listed too, as they still hold their assets.
    for (const auto& [name, resource] : resources) {
        dump += "Resource " + name + " still loaded (refcount " + std::to_string(resource->refCount) + ')';
        if (const auto [shown, all] = countEffects(resource); all > 0)
            dump += " - active particle systems " + std::to_string(shown) + " / " + std::to_string(all);
        dump += '\n';
    }
    Log::Info(dump);
}

void ResourceManager::printResourceLoadTimes() const {
    std::vector<ResourcePtr> sorted;
    for (const auto& [name, resource] : resources) sorted.push_back(resource);
    // The slowest come first, and equal times stay in the order of their names, which the map
    // supplies.
    std::ranges::stable_sort(sorted, std::greater(), [](const ResourcePtr& one) { return one->loadTime; });
    std::string times = "Resource Load Times:\n";
    // "(Async)" appears only while the request is running; a finished one looks like any other,
    // though its time covers just the start.
    for (const ResourcePtr& one : sorted)
        times += one->name + " = " + std::to_string(one->loadTime) + (one->isAsync() ? " (Async)" : "") + ",\n";
    Log::Warn(times);
}

} // namespace ZOL
