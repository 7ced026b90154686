// Puts the pictures of texture files on the graphics card, at once or in steps, of which the slow one may run on
// another thread. What it binds on the way stays bound: the renderer forgets its cached state afterwards. Errors tell
// what is wrong; for a missing file the text has "can't open file".
#pragma once

#include "platform/device/TextureImage.h"

#include <map>
#include <string>

namespace device {

struct CardTexture {
    unsigned handle = 0; // OpenGL's name of the texture
    int width = 0, height = 0;
    TextureFormat format = TextureFormat::Rgba;
};

class CardTextures {
public:
    // All names of OpenGL extensions that the game's choice of texture formats depends on.
    static constexpr const char* kExtensions = "GL_OES_depth24 GL_EXT_texture_compression_s3tc";

    // At once.
    CardTexture load(const std::string& path, TextureContainer container, bool withMips);

    // In steps: read the file and reserve a texture, which is transparent until its picture comes; prepare the picture
    // on any thread; upload it. When the texture was freed meanwhile, the picture is dropped.
    static QuenCore::Bytes readFile(const std::string& path);
    CardTexture reserve(QuenCore::ByteView file, TextureContainer container);
    static TextureImage prepare(QuenCore::ByteView file, TextureContainer container) {
        return TextureImage::read(file, container);
    }
    void upload(const TextureImage& image, unsigned handle, bool withMips);

    void free(unsigned handle);

private:
    static unsigned createTexture();

    std::map<unsigned, bool> reserved; // handles without a picture yet, and whether they were freed
};

} // namespace device
