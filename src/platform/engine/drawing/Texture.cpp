/*
 * Holds pixels in main memory until they are needed on the GPU. `setPixels` stores an image and
 * marks it stale; `apply` uploads it and drops the copy, after which `pixels` has to read it back.
 * `bind` and `handle` call `apply` themselves, so pending pixels arrive at first use. A handle can
 * also come from outside: `owned_` tells the two kinds apart, and `release` deletes just what
 * `apply` has made.
 */
#include "platform/engine/drawing/Texture.h"

#include "platform/engine/drawing/Gpu.h"

#include <epoxy/gl.h>

#include <algorithm>
#include <bit>

namespace engine {

namespace {

// No pixels yet: nothing of it shows.
unsigned transparentTexture() {
    static unsigned texture = 0;
    if (!texture) {
        glGenTextures(1, &texture);
        gpu::bindTexture(0, texture);
        glTexStorage2D(GL_TEXTURE_2D, 1, GL_RGBA8, 1, 1);
        constexpr std::uint8_t pixel[4] = {};
        glTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, 1, 1, GL_RGBA, GL_UNSIGNED_BYTE, pixel);
    }
    return texture;
}

GLint minFilter(Texture::Filter filter, bool mips) {
    switch (filter) {
    case Texture::Filter::Point: return mips ? GL_NEAREST_MIPMAP_NEAREST : GL_NEAREST;
    case Texture::Filter::Bilinear: return mips ? GL_LINEAR_MIPMAP_NEAREST : GL_LINEAR;
    // Differs from Bilinear only with mips: it mixes two levels instead of taking the nearer one.
    case Texture::Filter::Trilinear: return mips ? GL_LINEAR_MIPMAP_LINEAR : GL_LINEAR;
    }
    return GL_LINEAR;
}

} // namespace

const char* nameOf(TextureFormat format) {
    switch (format) {
    case TextureFormat::None: return "none";
    case TextureFormat::Alpha8: return "Alpha8";
    case TextureFormat::Rgb24: return "RGB24";
    case TextureFormat::Rgba32: return "RGBA32";
    case TextureFormat::Dxt1: return "DXT1";
    case TextureFormat::Dxt5: return "DXT5";
    case TextureFormat::Rgba4444: return "RGBA4444";
    case TextureFormat::PvrtcRgba2: return "PVRTC_RGBA2";
    case TextureFormat::PvrtcRgb4: return "PVRTC_RGB4";
    case TextureFormat::PvrtcRgba4: return "PVRTC_RGBA4";
    case TextureFormat::EtcRgb4: return "ETC_RGB4";
    case TextureFormat::AtcRgb4: return "ATC_RGB4";
    case TextureFormat::AtcRgba8: return "ATC_RGBA8";
    }
    return "unknown";
}

// Sizes below 1 become 1, as storage needs at least one pixel. It starts out stale, so the first
// `apply` makes the texture even if no pixels were set.
Texture::Texture(int width, int height, TextureFormat format)
    : native_{.width = std::max(width, 1), .height = std::max(height, 1), .format = format},
      image_(native_.width, native_.height), stale_(true) {}

Texture::Texture(Image image, bool mips) : mips_(mips) {
    native_ = {.width = image.width, .height = image.height, .format = TextureFormat::Rgba32};
    // Levels down to a single pixel: for 256 x 64, bit_width(256) gives 9, from 256 to 1 along the
    // longer side. The size must be set before `setPixels`, which compares with it.
    if (mips) native_.mipCount = std::bit_width(unsigned(std::max(image.width, image.height)));
    setPixels(std::move(image));
}

Texture& Texture::white() {
    static Texture& texture = *[] {
        Image pixel(1, 1);
        pixel.pixels.assign(4, 255);
        return new Texture(std::move(pixel)); // never taken down: the graphics library may be gone before us
    }();
    return texture;
}

Texture::~Texture() { release(); }

unsigned Texture::handle() {
    apply();
    return native_.handle;
}

// The new name stays the property of whoever made it, since `release` clears `owned_`. Size and
// format are kept as they were.
void Texture::setHandle(unsigned handle) {
    release();
    native_.handle = handle;
    ++changes_;
}

// Gives the waiting image if there is one, else reads the GPU's first level through a temporary
// framebuffer. That changes the bound framebuffer, so a caller in the midst of drawing must bind
// its own again.
Image Texture::pixels() {
    if (!image_.empty()) return image_;
    if (!native_.handle) return {};
    unsigned framebuffer;
    glGenFramebuffers(1, &framebuffer);
    gpu::bindFramebuffer(framebuffer);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, native_.handle, 0);
    Image image;
    // A format that can't be drawn into leaves the framebuffer incomplete, and the image empty.
    if (glCheckFramebufferStatus(GL_FRAMEBUFFER) == GL_FRAMEBUFFER_COMPLETE) {
        image = Image(native_.width, native_.height);
        glReadPixels(0, 0, image.width, image.height, GL_RGBA, GL_UNSIGNED_BYTE, image.pixels.data());
    }
    gpu::deleteFramebuffer(framebuffer);
    return image;
}

void Texture::setPixels(Image image) {
    // An image of another size is ignored, and `changes_` doesn't count it.
    if (image.width != native_.width || image.height != native_.height) return;
    image_ = std::move(image);
    stale_ = true;
    ++changes_;
}

void Texture::apply() {
    if (!stale_ || isDestroyed()) return;
    stale_ = false;
    if (native_.format == TextureFormat::Rgb24) {
        // The storage has alpha whatever the format says, so every fourth byte (3, 7, 11 and so
        // on) is made opaque.
        for (size_t i = 3; i < image_.pixels.size(); i += 4) image_.pixels[i] = 255;
    }
    // Later uploads reuse the storage, which fits because `setPixels` keeps the size.
    if (!native_.handle) {
        glGenTextures(1, &native_.handle);
        owned_ = true;
        sampling_ = -1;
        gpu::bindTexture(0, native_.handle);
        glTexStorage2D(GL_TEXTURE_2D, native_.mipCount, GL_RGBA8, native_.width, native_.height);
    }
    gpu::bindTexture(0, native_.handle);
    glTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, native_.width, native_.height, GL_RGBA, GL_UNSIGNED_BYTE,
                    image_.pixels.data());
    // Just the first level was uploaded; the smaller ones must follow it each time.
    if (mips_) glGenerateMipmap(GL_TEXTURE_2D);
    image_ = {};
}

void Texture::bind(int unit) {
    // Comes before the binding below, as an upload binds the texture to unit 0.
    const unsigned texture = handle();
    gpu::bindTexture(unit, texture ? texture : transparentTexture());
    // Wrap has two values, so each pair gets its own number, from 0 to 5: Trilinear with Clamp is
    // 2 * 2 + 1 = 5. The -1 of a new handle matches none, which forces the settings through.
    const int sampling = int(filter) * 2 + int(wrap);
    if (!texture || sampling_ == sampling) return;
    sampling_ = sampling;
    const GLint around = wrap == Wrap::Clamp ? GL_CLAMP_TO_EDGE : GL_REPEAT;
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, minFilter(filter, native_.mipCount > 1));
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, filter == Filter::Point ? GL_NEAREST : GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, around);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, around);
}

void Texture::destroy() {
    release();
    image_ = {};
    stale_ = false;
    Asset::destroy();
}

void Texture::release() {
    if (owned_) gpu::deleteTexture(native_.handle);
    native_.handle = 0;
    owned_ = false;
    sampling_ = -1;
}

} // namespace engine
