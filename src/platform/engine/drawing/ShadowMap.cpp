/*
 * Keeps a depth texture and the framebuffer that draws into it. `start` makes both anew when the
 * size changes, otherwise reuses them, and clears the depths; drawings then land in the map until
 * another framebuffer is bound. After that `bind` puts the map into the texture slot that programs
 * sample, or `bindNone` puts a single pixel there. Both use the same slot, so the later call
 * counts.
 */
#include "platform/engine/drawing/ShadowMap.h"

#include "platform/engine/drawing/Gpu.h"
#include "platform/engine/drawing/Programs.h"

#include <epoxy/gl.h>

namespace engine {

namespace {

unsigned makeDepthTexture(int size) {
    unsigned texture;
    glGenTextures(1, &texture);
    gpu::bindTexture(Input::ShadowMap, texture);
    glTexStorage2D(GL_TEXTURE_2D, 1, GL_DEPTH_COMPONENT16, size, size);
    // Sampling compares a distance with the map and mixes the answers of four pixels.
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_COMPARE_FUNC, GL_LEQUAL);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
    return texture;
}

} // namespace

ShadowMap::~ShadowMap() {
    gpu::deleteTexture(texture_);
    gpu::deleteFramebuffer(framebuffer_);
}

void ShadowMap::start(int size) {
    // The texture's storage is fixed once made, so another size needs a new texture and a
    // framebuffer that points to it.
    if (size != size_) {
        gpu::deleteTexture(texture_);
        gpu::deleteFramebuffer(framebuffer_);
        size_ = size;
        texture_ = makeDepthTexture(size);
        glGenFramebuffers(1, &framebuffer_);
        gpu::bindFramebuffer(framebuffer_);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, texture_, 0);
        // No colours are attached, so writing and reading them is switched off.
        constexpr GLenum none = GL_NONE;
        glDrawBuffers(1, &none);
        glReadBuffer(GL_NONE);
    }
    bindNone(); // a map can't be read while it is drawn
    gpu::bindFramebuffer(framebuffer_);
    gpu::setViewport({0, 0, size, size});
    // A scissor left from earlier drawing would limit the clear too.
    gpu::unsetScissor();
    gpu::clear({.depth = true});
}

void ShadowMap::bind() const { gpu::bindTexture(Input::ShadowMap, texture_); }

void ShadowMap::bindNone() const {
    // One for all maps, made at the first call.
    static const unsigned empty = makeDepthTexture(1);
    gpu::bindTexture(Input::ShadowMap, empty);
}

} // namespace engine
