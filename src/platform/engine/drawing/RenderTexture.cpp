/*
 * Ties a texture to a GPU surface that is made late. The first call of surface() builds it from
 * the stored size, format, depth and samples and passes its texture on as this object's handle;
 * create() takes the same way. Releasing drops the surface but keeps those settings, so the next
 * call can build it again.
 */
#include "platform/engine/drawing/RenderTexture.h"

#include <algorithm>

namespace engine {

namespace {

Surface::Format surfaceFormat(RenderTexture::Format format) {
    switch (format) {
    case RenderTexture::Format::Argb4444: return Surface::Format::Rgba4;
    case RenderTexture::Format::R8: return Surface::Format::Red8;
    case RenderTexture::Format::Argb32: break;
    }
    return Surface::Format::Rgba8;
}

} // namespace

// A width or height below 1 is raised to 1.
RenderTexture::RenderTexture(int width, int height, int depthBits, Format format, int samples)
    : Texture(Native{.width = std::max(width, 1), .height = std::max(height, 1)}), samples(samples), format_(format),
      depthBits_(depthBits) {
    wrap = Wrap::Clamp;
}

const Surface& RenderTexture::surface() {
    ++changes_; // whoever asks for it draws into it
    if (!surface_) {
        surface_ = std::make_unique<Surface>(Surface::Form{.width = width(),
                                                           .height = height(),
                                                           .format = surfaceFormat(format_),
                                                           .depthBits = depthBits_,
                                                           .samples = samples});
        setHandle(surface_->texture());
    }
    return *surface_;
}

bool RenderTexture::create() {
    // Without this check a destroyed texture would get a new surface.
    if (isDestroyed()) return false;
    surface();
    return true;
}

void RenderTexture::releaseContents() {
    setHandle(0);
    surface_.reset();
}

void RenderTexture::destroy() {
    surface_.reset();
    Texture::destroy();
}

} // namespace engine
