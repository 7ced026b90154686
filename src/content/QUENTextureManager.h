// The textures that "textures.jsn" names, each loaded from the file cache when first asked for, shared, and freed with
// its last user.
#pragma once

#include "client/Jobs.h"
#include "client/VexoSingleton.h"
#include "core/ASObject.h"
#include "core/Reflected.h"
#include "platform/device/CardTextures.h"
#include "platform/engine/drawing/Material.h"
#include "platform/engine/drawing/RenderTexture.h"

#include <map>
#include <optional>
#include <vector>

namespace ZOL {

using namespace QuenCore;

struct TextureDef {
    static constexpr const char* kMaterialTexturesTag = "tx"; // of a material: "_MainTex,wolf_d,_Mask,wolf_m"

    std::string texture; // its id, as the file writes it
    std::string path;    // of the content server; the ending tells the container
    std::string wrap;    // "clamp"; anything else repeats
    std::string filter;  // "bilinear" or "trilinear"; anything else is sharp
    std::string type;    // by which a platform has settings of its own
    float mipbias = 0;   // for a texture as high as the screen
    bool mipmap = false;

    int sharedReferences = 0;
    engine::TexturePtr sharedTexture; // while it is loaded

    REFLECTED(TextureDef);
};

class QUENTextureManager : public ClientCore::VexoSingleton<QUENTextureManager> {
public:
    // On the decoding thread. `settings`: the platform's, whose "cust" changes textures by their type. An id that comes
    // twice is an ArgumentError.
    void initializeTextureDefs(const ASObject& defs, const ASObject* settings);

    // One more user. Null for an unknown id, and when the file isn't there. Asynchronously the texture is transparent
    // until its picture has been prepared.
    engine::TexturePtr getTexture(std::string_view id, bool asyncLoad = false);
    void releaseTexture2D(const engine::TexturePtr& texture); // others than ours are left alone
    // The managed copy of `replacement`, in the place of `target`, which is given back.
    engine::TexturePtr releaseAssign(const engine::TexturePtr& target, const engine::TexturePtr& replacement);
    void forceAsync(bool force) { _forceAsync = force; }

    // Where the file of a texture lies on this device, for those who put pictures together. None without a definition.
    std::optional<std::string> getTextureCachePath(std::string_view textureName);
    // In which they keep the result: no compressed format can be written here.
    static engine::TextureFormat getCacheImageFormat() { return engine::TextureFormat::Rgba32; }

    // For previews of 3D things. They go with this manager at the latest.
    engine::Ref<engine::RenderTexture> getRenderTexture(int width, int height, int depthBits,
                                                        engine::RenderTexture::Format format, int samples);
    void releaseRenderTexture(const engine::Ref<engine::RenderTexture>& texture);

    // Sets the property beside a texture's that shifts its mip levels.
    static void setTextureBias(engine::Material* material, const engine::Texture* texture, std::string_view property);

    const std::map<std::string, TextureDef>& defs() const { return textureDefs; }

    void onDestroyed() override;

private:
    struct Job { // a picture on its way to the graphics card
        Bytes file;
        device::TextureContainer container;
        bool withMips;
        unsigned handle;
        std::string id;
    };

    TextureDef* find(std::string_view id);
    static std::string urlOf(const TextureDef& def); // empty, with a warning, when the content has no such file
    engine::TexturePtr load(const TextureDef& def, bool asyncLoad);
    void prepareLater(Job job);
    void release(TextureDef& def, bool force);

    std::map<std::string, TextureDef> textureDefs; // by id in lower case
    std::vector<engine::Ref<engine::RenderTexture>> _renderTextures;
    bool _forceAsync = false;
    device::CardTextures card;
    ClientCore::Jobs preparing{"textures"};
};

} // namespace ZOL
