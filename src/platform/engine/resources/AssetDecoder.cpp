/*
 * Chooses a kind by a file's ending and decodes the content in two stages. What needs no store is
 * done at once, so broken content throws there. The returned function does the rest when it is
 * called with a store, or just hands over an asset that is complete already.
 */
#include "platform/engine/resources/AssetDecoder.h"

#include "core/Errors.h"
#include "core/Json.h"
#include "core/Strings.h"
#include "platform/engine/drawing/Texture.h"
#include "platform/engine/resources/MaterialFile.h"
#include "platform/engine/resources/Template.h"
#include "platform/engine/resources/TextAsset.h"
#include "platform/engine/sound/AudioClip.h"
#include "platform/engine/sound/AudioMixer.h"
#include "platform/engine/templates/TemplateBuilder.h"

namespace engine {

using QuenCore::Bytes;

namespace {

QuenCore::ObjectRef readObject(const Bytes& content) {
    const QuenCore::Value root = QuenCore::Json::decode(QuenCore::textOf(content));
    if (!root.isObject()) throw QuenCore::FormatError("it holds no JSON object");
    return QuenCore::ObjectRef(root.object());
}

// For what is complete already.
FinishAsset give(Ref<Asset> asset, std::string name) {
    asset->name = std::move(name);
    return [asset = std::move(asset)](AssetStore&, const std::string&) { return asset; };
}

} // namespace

// Case doesn't matter: "Wolf.KITPART" is a template. An unknown ending, or none, gives text.
AssetKind kindOf(std::string_view path) {
    static constexpr struct {
        std::string_view ending;
        AssetKind kind;
    } kKinds[] = {
        {".glb", AssetKind::Template},      {".gltf", AssetKind::Template}, {".kitpart", AssetKind::Template},
        {".png", AssetKind::Texture},       {".webp", AssetKind::Texture},  {".wav", AssetKind::Sound},
        {".ogg", AssetKind::Sound},         {".mp3", AssetKind::Sound},     {".mixer", AssetKind::Mixer},
        {".material", AssetKind::Material},
    };
    const std::string lower = QuenCore::Strings::toLower(path);
    for (const auto& entry : kKinds) {
        if (lower.ends_with(entry.ending)) return entry.kind;
    }
    return AssetKind::Text;
}

FinishAsset decodeAsset(AssetKind kind, std::string name, Bytes content) {
    switch (kind) {
    case AssetKind::Template:
        return [name, parts = readTemplate(content)](AssetStore& store, const std::string& key) {
            const auto made = create<Template>(name);
            // Published before it is built, so that a lookup of the same key during the build can
            // find it.
            store.publish(key, made);
            TemplateBuilder(parts, store, key).build(*made);
            return made;
        };
    case AssetKind::Texture: {
        Image image = readImage(content, name);
        // An image that can't be read is no Error here: the finishing function gives null.
        if (image.empty()) return [](AssetStore&, const std::string&) { return nullptr; }; // the log has it
        return give(create<Texture>(std::move(image)), std::move(name));
    }
    case AssetKind::Sound: return give(AudioClip::decode(content), std::move(name));
    case AssetKind::Mixer: return give(create<AudioMixer>(*readObject(content)), std::move(name));
    case AssetKind::Material:
        // The JSON is read now, while the settings wait for the store, which they may need for
        // other assets.
        return [name, settings = readObject(content)](AssetStore& store, const std::string&) {
            const MaterialPtr material = makeMaterial(name, *settings, "Standard");
            applySettings(*material, *settings, store);
            return material;
        };
    case AssetKind::Text: return give(create<TextAsset>(std::move(content)), std::move(name));
    }
    // Reached only by a value outside the enum; the function returned is then empty and must not
    // be called.
    return {};
}

} // namespace engine
