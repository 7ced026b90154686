/*
 * Turns texture files into OpenGL textures, either in one call or by reserving a handle that gets
 * its picture later. Both ways meet in fill, which sends the levels to the card. The map of
 * reserved handles links reserve, upload and free: a handle freed while it waits is only marked,
 * and is deleted when its reservation ends. The map has no lock, so these calls belong on the
 * thread with the OpenGL context.
 */
#include "platform/device/CardTextures.h"

#include "core/Errors.h"
#include "platform/engine/Files.h"
#include "platform/engine/drawing/Gpu.h"

#include <algorithm>
#include <bit>
#include <epoxy/gl.h>

using engine::TextureFormat;
using QuenCore::Bytes;
using QuenCore::ByteView;
using Native = engine::Texture::Native;

namespace device {
namespace {

// The answer is kept from the first call, which needs a current OpenGL context.
bool takesBlocks() {
    static const bool has = epoxy_has_gl_extension("GL_EXT_texture_compression_s3tc");
    return has;
}

int mipCount(const TextureImage& image, bool withMips) {
    if (!withMips) return 1;
    // Only a single uncompressed level gets generated ones: 256 x 64 makes 9, from 256 down to 1.
    const bool areMade = image.levels.size() <= 1 && image.format == TextureFormat::Rgba32;
    return areMade ? std::bit_width(unsigned(std::max(image.width, image.height))) : int(image.levels.size());
}

unsigned createTexture() {
    GLuint handle = 0;
    glGenTextures(1, &handle);
    if (handle == 0) throw QuenCore::Error("no texture from the graphics card");
    return handle;
}

void fill(unsigned handle, const TextureImage& image, int mips) {
    engine::gpu::bindTexture(0, handle);
    const GLenum blocks =
        image.format == TextureFormat::Dxt1 ? GL_COMPRESSED_RGBA_S3TC_DXT1_EXT : GL_COMPRESSED_RGBA_S3TC_DXT5_EXT;
    const int levels = std::min(mips, int(image.levels.size()));
    for (int i = 0; i < levels; i++) {
        const Bytes& pixels = image.levels[size_t(i)];
        // The shorter side reaches 0 first: 256 x 64 at level 7 would be 2 x 0, and has to be 2 x
        // 1.
        const int width = std::max(image.width >> i, 1), height = std::max(image.height >> i, 1);
        if (image.format == TextureFormat::Rgba32) {
            glTexImage2D(GL_TEXTURE_2D, i, GL_RGBA, width, height, 0, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
        } else {
            glCompressedTexImage2D(GL_TEXTURE_2D, i, blocks, width, height, 0, GLsizei(pixels.size()), pixels.data());
        }
    }
    // Without this limit OpenGL expects levels down to 1 x 1 and treats a texture that lacks them
    // as incomplete when its filter uses mipmaps. It also bounds what glGenerateMipmap makes.
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, mips - 1);
    if (levels < mips) glGenerateMipmap(GL_TEXTURE_2D);
}

} // namespace

Bytes CardTextures::readFile(const std::string& path) { return engine::Files::read(path); }

Native CardTextures::load(const std::string& path, TextureContainer container, bool withMips) {
    TextureImage image = TextureImage::read(readFile(path), container);
    if (!takesBlocks()) image = image.toRgba();
    const int mips = mipCount(image, withMips);
    const Native texture{createTexture(), image.width, image.height, image.format, mips};
    fill(texture.handle, image, mips);
    return texture;
}

Native CardTextures::reserve(ByteView file, TextureContainer container, bool withMips) {
    TextureImage header = TextureImage::readHeader(file, container);
    if (!takesBlocks()) header.format = TextureFormat::Rgba32;
    const unsigned handle = createTexture();
    fill(handle, {1, 1, TextureFormat::Rgba32, {Bytes(4)}}, 1);
    reserved[handle] = false;
    // The size is that of the coming picture, though the card holds a single pixel until then.
    return {handle, header.width, header.height, header.format, mipCount(header, withMips)};
}

void CardTextures::upload(const TextureImage& image, unsigned handle, bool withMips) {
    if (!endReservation(handle)) return;
    // The second pass finds no reservation any more, which counts as not freed, so it goes on to
    // fill.
    if (image.format != TextureFormat::Rgba32 && !takesBlocks()) return upload(image.toRgba(), handle, withMips);
    fill(handle, image, mipCount(image, withMips));
}

bool CardTextures::endReservation(unsigned handle) {
    const auto found = reserved.find(handle);
    const bool wasFreed = found != reserved.end() && found->second;
    // Erased before free is called, which would otherwise only mark the handle again and never
    // delete it.
    if (found != reserved.end()) reserved.erase(found);
    if (wasFreed) free(handle);
    return !wasFreed;
}

// The name of a texture whose picture is still under way stays taken, or another texture would get that picture.
void CardTextures::free(unsigned handle) {
    if (const auto found = reserved.find(handle); found != reserved.end()) {
        found->second = true;
    } else {
        engine::gpu::deleteTexture(handle);
    }
}

} // namespace device
