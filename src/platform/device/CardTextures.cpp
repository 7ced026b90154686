#include "platform/device/CardTextures.h"

#include "core/Errors.h"
#include "platform/device/FileReader.h"

#include <algorithm>
#include <epoxy/gl.h>

using QuenCore::Bytes;
using QuenCore::ByteView;

namespace device {
namespace {

bool takesBlocks() {
    static const bool has = epoxy_has_gl_extension("GL_EXT_texture_compression_s3tc");
    return has;
}

void fill(const TextureImage& image, bool withMips) {
    const GLenum blockFormat =
        image.format == TextureFormat::Dxt1 ? GL_COMPRESSED_RGBA_S3TC_DXT1_EXT : GL_COMPRESSED_RGBA_S3TC_DXT5_EXT;
    const size_t levels = withMips ? image.levels.size() : 1;
    for (size_t i = 0; i < levels; i++) {
        const Bytes& pixels = image.levels[i];
        const int width = std::max(image.width >> i, 1), height = std::max(image.height >> i, 1);
        if (image.format == TextureFormat::Rgba) {
            glTexImage2D(GL_TEXTURE_2D, GLint(i), GL_RGBA, width, height, 0, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
        } else {
            glCompressedTexImage2D(GL_TEXTURE_2D, GLint(i), blockFormat, width, height, 0, GLsizei(pixels.size()),
                                   pixels.data());
        }
    }
    const bool makesMips = withMips && levels == 1 && image.format == TextureFormat::Rgba;
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, makesMips ? 1000 : GLint(levels) - 1);
    if (makesMips) glGenerateMipmap(GL_TEXTURE_2D);
}

} // namespace

Bytes CardTextures::readFile(const std::string& path) {
    Bytes content;
    device::readFile(path, [&](ByteView piece) { content.insert(content.end(), piece.begin(), piece.end()); });
    return content;
}

unsigned CardTextures::createTexture() {
    GLuint handle = 0;
    glGenTextures(1, &handle);
    if (handle == 0) throw QuenCore::Error("no texture from the graphics card");
    glBindTexture(GL_TEXTURE_2D, handle);
    return handle;
}

CardTexture CardTextures::load(const std::string& path, TextureContainer container, bool withMips) {
    TextureImage image = TextureImage::read(readFile(path), container);
    if (!takesBlocks()) image = image.toRgba();
    const CardTexture texture{createTexture(), image.width, image.height, image.format};
    fill(image, withMips);
    return texture;
}

CardTexture CardTextures::reserve(ByteView file, TextureContainer container) {
    const TextureImage header = TextureImage::readHeader(file, container);
    const CardTexture texture{createTexture(), header.width, header.height,
                              takesBlocks() ? header.format : TextureFormat::Rgba};
    const std::uint32_t clear = 0;
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA, 1, 1, 0, GL_RGBA, GL_UNSIGNED_BYTE, &clear);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, 0);
    reserved[texture.handle] = false;
    return texture;
}

void CardTextures::upload(const TextureImage& image, unsigned handle, bool withMips) {
    const auto found = reserved.find(handle);
    const bool wasFreed = found != reserved.end() && found->second;
    if (found != reserved.end()) reserved.erase(found);
    if (wasFreed) return free(handle);
    glBindTexture(GL_TEXTURE_2D, handle);
    fill(takesBlocks() ? image : image.toRgba(), withMips);
}

// The name of a texture whose picture is still under way stays taken, or another texture would get that picture.
void CardTextures::free(unsigned handle) {
    if (const auto found = reserved.find(handle); found != reserved.end()) {
        found->second = true;
    } else {
        glDeleteTextures(1, &handle);
    }
}

} // namespace device
