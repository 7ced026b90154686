/*
 * Lends out textures by id, shared between users and counted, and keeps a list of the render
 * textures it creates. Definitions come first, through initializeTextureDefs; getTexture then
 * finds the definition, loads the file from the cache on first use and counts the user, and
 * releaseTexture2D counts down and frees the card's memory at zero. WebP pictures can be decoded
 * on another thread: the texture gets a reserved handle at once, and its picture is uploaded later
 * on the main thread. A texture's name is its definition's id, which is how it finds the way back.
 */
#include "content/QUENTextureManager.h"

#include "client/FileCache.h"
#include "client/Shell.h"
#include "content/LoadProxy.h"
#include "core/Errors.h"
#include "core/Log.h"
#include "core/Reflect.h"
#include "core/Strings.h"
#include "platform/engine/MainThread.h"
#include "platform/engine/WhileAlive.h"
#include "platform/engine/drawing/Display.h"

namespace ZOL {

// The fields that JSON may set. The id isn't among them: it comes from the definition's key.
DESCRIBE(TextureDef, FIELD(path), FIELD(wrap), FIELD(filter), FIELD(type), FIELD(mipbias), FIELD(mipmap));

using device::TextureContainer;
using engine::Texture;
using engine::TexturePtr;

namespace {

std::optional<TextureContainer> containerOf(std::string_view ending) {
    if (ending == "pvr") return TextureContainer::Pvr;
    if (ending == "dds") return TextureContainer::Dds;
    if (ending == "webp") return TextureContainer::WebP;
    return {};
}

// A file that isn't there will be asked for again; anything else is a broken game.
void reportFailure(const std::string& id, const std::string& error) {
    // Depends on the wording of the error: if that text changes where it is thrown, a missing file
    // becomes fatal.
    if (error.find("can't open file") != error.npos)
        Log::Warn("failed to load texture: " + id + " error message - " + error);
    else
        Shell::onFatalError({.message = "failed to load texture: " + id + " error message - " + error});
}

} // namespace

// ---- definitions

void QUENTextureManager::initializeTextureDefs(const ASObject& defs, const ASObject* settings) {
    const ASObject* own = settings ? settings->get("cust").object() : nullptr;
    // Filled apart from the table in use, so that an exception leaves the old definitions as they
    // were.
    std::map<std::string, TextureDef> read;
    for (const auto& [id, value] : defs) {
        TextureDef def;
        if (value.isObject()) Json::reflectJson(*value.object(), def);
        def.texture = id;
        // Second layer, chosen by the type just read: if the definition says filter "bilinear" and
        // "cust" has "point" under its type, "point" wins.
        if (own && own->get(def.type).isObject()) Json::reflectJson(*own->get(def.type).object(), def);
        // Ids are compared in lower case, so "Wolf" and "wolf" clash.
        if (!read.emplace(Strings::toLower(id), std::move(def)).second)
            throw ArgumentError("two textures with the id " + std::string(id));
    }
    textureDefs = std::move(read);
}

// The pointer leads into the table and ends when initializeTextureDefs replaces that.
TextureDef* QUENTextureManager::find(std::string_view id) {
    const auto found = textureDefs.find(Strings::toLower(id));
    return found == textureDefs.end() ? nullptr : &found->second;
}

// ---- users

TexturePtr QUENTextureManager::getTexture(std::string_view id, bool asyncLoad) {
    if (textureDefs.empty()) Log::Warn("warning no texture defs for " + std::string(id));
    TextureDef* def = find(id);
    if (!def) return nullptr;
    // Only the call that loads decides between now and later; others get the shared texture as it
    // is. After a failed load this stays null, and the next call tries again.
    if (!def->sharedTexture) def->sharedTexture = load(*def, asyncLoad || _forceAsync);
    def->sharedReferences++;
    return def->sharedTexture;
}

std::string QUENTextureManager::urlOf(const TextureDef& def) {
    std::string url = LoadProxy::instance()->makeUrl("kUrlCDN", Strings::toLower(def.path));
    if (url.empty()) Log::Warn("warning no texture exists in toc for " + def.texture);
    // Cuts the 5 characters of ".gzip": "a.webp.gzip" becomes "a.webp", whose ending tells load()
    // the container.
    if (url.ends_with(".gzip")) url.resize(url.size() - 5);
    return url;
}

std::optional<std::string> QUENTextureManager::getTextureCachePath(std::string_view textureName) {
    // Takes a bare id or a path: "ui/wolf" looks for "wolf". Without a slash, npos + 1 is 0 and
    // the whole name is used.
    const TextureDef* def = find(textureName.substr(textureName.rfind('/') + 1));
    const auto place = def ? ClientCore::FileCache::getCacheFilePathName(urlOf(*def)) : std::nullopt;
    return place ? std::optional(place->path) : std::nullopt;
}

TexturePtr QUENTextureManager::load(const TextureDef& def, bool asyncLoad) {
    const std::string url = urlOf(def);
    if (url.empty()) return nullptr;
    const std::string ending = url.substr(url.rfind('.') + 1);
    const auto container = containerOf(ending);
    const auto place = ClientCore::FileCache::getCacheFilePathName(url);
    if (!container || !place) {
        Log::Error("unsupported container: " + ending);
        return nullptr;
    }
    try {
        Texture::Native native;
        // Only WebP is put off; other containers are loaded right here even when asyncLoad is set.
        // The file is read on this thread in both cases, and only the decoding moves away.
        if (asyncLoad && container == TextureContainer::WebP) {
            Bytes file = device::CardTextures::readFile(place->path);
            native = card.reserve(file, *container, def.mipmap);
            // The bytes are moved into the job, so this has to follow reserve(), which still reads
            // them.
            prepareLater({std::move(file), *container, def.mipmap, native.handle, def.texture});
        } else {
            native = card.load(place->path, *container, def.mipmap);
        }
        const TexturePtr texture = engine::create<Texture>(native);
        // releaseTexture2D and releaseAssign find the definition by this name.
        texture->name = def.texture;
        texture->filter = def.filter == "bilinear"    ? Texture::Filter::Bilinear
                          : def.filter == "trilinear" ? Texture::Filter::Trilinear
                                                      : Texture::Filter::Point;
        texture->wrap = def.wrap == "clamp" ? Texture::Wrap::Clamp : Texture::Wrap::Repeat;
        // Scales the bias with the screen: 0.5 on a display 1024 high, with a texture 512 high,
        // gives 1.
        texture->mipBias = def.mipbias * float(engine::Display::height()) / float(texture->height());
        return texture;
    } catch (const Error& error) {
        reportFailure(def.texture, error.text());
        return nullptr;
    }
}

void QUENTextureManager::release(TextureDef& def, bool force) {
    // Of two users, the first to release leaves a count of 1 and the texture stays; the second
    // brings it to 0 and frees it. With force the count doesn't matter.
    if (--def.sharedReferences >= 1 && !force) return;
    def.sharedReferences = 0;
    if (!def.sharedTexture) return;
    const unsigned handle = def.sharedTexture->handle();
    // Others may still hold the texture object; they then see handle 0 rather than one that has
    // been freed.
    def.sharedTexture->setHandle(0);
    card.free(handle);
    Log::Info("setting shared texture to null " + def.texture);
    def.sharedTexture = nullptr;
}

void QUENTextureManager::releaseTexture2D(const TexturePtr& texture) {
    TextureDef* def = texture ? find(texture->name) : nullptr;
    // The name alone isn't enough: a texture from elsewhere may bear the same one, and must not
    // use up a reference.
    if (def && def->sharedTexture == texture) release(*def, false);
}

TexturePtr QUENTextureManager::releaseAssign(const TexturePtr& target, const TexturePtr& replacement) {
    // Taken before the target is released. If both are the same texture with one user, the count
    // goes from 1 to 2 and back to 1, instead of the texture being freed and loaded again. A
    // replacement without a definition is returned as it is.
    const TexturePtr managed = replacement ? getTexture(replacement->name) : nullptr;
    releaseTexture2D(target);
    return managed ? managed : replacement;
}

// ---- pictures that take their time

void QUENTextureManager::prepareLater(Job job) {
    preparing.add([job = std::move(job)] {
        try {
            const auto image =
                std::make_shared<device::TextureImage>(device::CardTextures::prepare(job.file, job.container));
            // The card is used on the main thread only, so the decoded image travels there. By
            // then the manager may be gone, hence the look at instance().
            engine::callOnMainThread([image, handle = job.handle, withMips = job.withMips] {
                if (QUENTextureManager* manager = instance()) manager->card.upload(*image, handle, withMips);
            });
        } catch (const Error& error) {
            engine::callOnMainThread([id = job.id, handle = job.handle, text = error.text()] {
                // The handle was reserved in load() and gets no picture now, so the reservation is
                // ended before the failure is reported.
                if (QUENTextureManager* manager = instance()) manager->card.endReservation(handle);
                reportFailure(id, text);
            });
        }
    });
}

// ---- previews

engine::Ref<engine::RenderTexture> QUENTextureManager::getRenderTexture(int width, int height, int depthBits,
                                                                        engine::RenderTexture::Format format,
                                                                        int samples) {
    // Makes a new one for each call. The list keeps a reference until releaseRenderTexture or
    // onDestroyed.
    _renderTextures.push_back(engine::create<engine::RenderTexture>(width, height, depthBits, format, samples));
    _renderTextures.back()->create();
    return _renderTextures.back();
}

void QUENTextureManager::releaseRenderTexture(const engine::Ref<engine::RenderTexture>& texture) {
    if (!texture) return;
    std::erase(_renderTextures, texture);
    texture->destroy();
}

void QUENTextureManager::setTextureBias(engine::Material* material, const Texture* texture, std::string_view property) {
    // For the property "_MainTex" the number is "_MainTexBias"; materials without it are left
    // alone.
    const std::string bias = std::string(property) + "Bias";
    if (material && texture && material->has(bias)) material->setNumber(bias, texture->mipBias);
}

void QUENTextureManager::onDestroyed() {
    VexoSingleton::onDestroyed();
    Log::Info("QUENTextureManager OnDestroy: destroying " + std::to_string(textureDefs.size()) + " Texture2D objects");
    // Forced, as users may not have given back their references; definitions that were never
    // loaded just pass through.
    for (auto& [id, def] : textureDefs) release(def, true);
    Log::InfoFormat("destroying {0} render textures", int(_renderTextures.size()));
    for (const auto& texture : _renderTextures) texture->destroy();
    _renderTextures.clear();
}

} // namespace ZOL
