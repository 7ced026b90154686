// Puts the pictures of texture files on the graphics card, at once or in steps, of which the slow one may run on
// another thread. Errors tell what is wrong; for a missing file the text has "can't open file".
#pragma once

#include "platform/device/TextureImage.h"

#include <map>
#include <string>

namespace device {

class CardTextures {
public:
    // The names of OpenGL extensions on which the game's choice of texture formats depends.
    static constexpr const char* kExtensions = "GL_OES_depth24 GL_EXT_texture_compression_s3tc";

    // At once. Smaller levels are made where the file has none.
    engine::Texture::Native load(const std::string& path, TextureContainer container, bool withMips);

    // In steps: read the file and reserve a texture, which is transparent until its picture comes; prepare the picture
    // on any thread; upload it. When the texture was freed meanwhile, the picture is dropped.
    static QuenCore::Bytes readFile(const std::string& path);
    engine::Texture::Native reserve(QuenCore::ByteView file, TextureContainer container, bool withMips);
    static TextureImage prepare(QuenCore::ByteView file, TextureContainer container) {
        return TextureImage::read(file, container);
    }
    void upload(const TextureImage& image, unsigned handle, bool withMips);
    // No picture will come. False when the texture was freed meanwhile.
    bool endReservation(unsigned handle);

    void free(unsigned handle);

private:
    std::map<unsigned, bool> reserved; // handles without a picture yet, and whether they were freed
};

} // namespace device
