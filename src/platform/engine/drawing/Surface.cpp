/*
 * Owns a colour texture and, if the form asks for them, a depth buffer and a colour buffer with
 * several samples per pixel. Without samples, drawing goes straight into the texture. With them it
 * goes into the sampled buffer, and `finish` has to copy the result into the texture before that
 * is sampled, read or copied. `gathered_` links the two: `startDrawing` resets it, and `finish`
 * sets it, so that repeated calls cost nothing.
 */
#include "platform/engine/drawing/Surface.h"

#include <epoxy/gl.h>

#include <algorithm>

namespace engine {

namespace {

GLenum internalFormat(Surface::Format format) {
    switch (format) {
    case Surface::Format::Rgba8: return GL_RGBA8;
    case Surface::Format::Rgba4: return GL_RGBA4;
    case Surface::Format::Red8: return GL_R8;
    }
    return GL_RGBA8;
}

unsigned makeBuffer(GLenum format, const Surface::Form& form) {
    unsigned buffer;
    glGenRenderbuffers(1, &buffer);
    glBindRenderbuffer(GL_RENDERBUFFER, buffer);
    // One sample is asked for as 0, which means plain storage. Colour and depth buffers get their
    // count here from the same form, since a framebuffer needs them to agree.
    glRenderbufferStorageMultisample(GL_RENDERBUFFER, form.samples > 1 ? form.samples : 0, format, form.width,
                                     form.height);
    return buffer;
}

unsigned makeFramebuffer() {
    unsigned framebuffer;
    glGenFramebuffers(1, &framebuffer);
    gpu::bindFramebuffer(framebuffer);
    return framebuffer;
}

void attachTexture(GLenum place, unsigned texture) {
    glFramebufferTexture2D(GL_FRAMEBUFFER, place, GL_TEXTURE_2D, texture, 0);
}

void attachBuffer(GLenum place, unsigned buffer) {
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, place, GL_RENDERBUFFER, buffer);
}

} // namespace

Surface::Surface(const Form& form) : form_(form) {
    glGenTextures(1, &texture_);
    gpu::bindTexture(0, texture_);
    glTexStorage2D(GL_TEXTURE_2D, 1, internalFormat(form.format), form.width, form.height);
    if (form.depthBits > 0) depth_ = makeBuffer(GL_DEPTH24_STENCIL8, form);

    framebuffer_ = makeFramebuffer();
    attachTexture(GL_COLOR_ATTACHMENT0, texture_);
    if (form.samples > 1) {
        samples_ = makeBuffer(internalFormat(form.format), form);
        sampledFramebuffer_ = makeFramebuffer();
        attachBuffer(GL_COLOR_ATTACHMENT0, samples_);
    }
    // Goes to the framebuffer bound last: the sampled one if there is one, else that of the
    // texture.
    if (depth_) attachBuffer(GL_DEPTH_STENCIL_ATTACHMENT, depth_);

    startDrawing();
    gpu::unsetScissor();
    constexpr float transparent[4] = {};
    gpu::clear({.color = transparent, .depth = true, .stencil = true});
    // Carries the cleared samples over, so the texture is transparent even before the first
    // drawing.
    finish();
}

Surface::~Surface() {
    for (unsigned framebuffer : {framebuffer_, sampledFramebuffer_, pairFramebuffer_}) {
        gpu::deleteFramebuffer(framebuffer);
    }
    gpu::deleteRenderbuffer(samples_);
    gpu::deleteRenderbuffer(depth_);
    gpu::deleteTexture(texture_);
}

void Surface::startDrawing() const {
    gpu::bindFramebuffer(samples_ ? sampledFramebuffer_ : framebuffer_);
    gpu::setViewport({0, 0, form_.width, form_.height});
    gathered_ = false;
}

void Surface::startDrawingOver() const {
    // Must come first: gathering later would overwrite what is drawn here. As `gathered_` then
    // stays true, further calls of `finish` leave these drawings alone until `startDrawing`.
    finish();
    gpu::bindFramebuffer(framebuffer_);
    gpu::setViewport({0, 0, form_.width, form_.height});
}

void Surface::startDrawingWith(const Surface& second) const {
    // Made at the first call and kept, with this surface's colours and depth attached for good.
    // The second surface may differ from call to call, so it is attached each time.
    if (pairFramebuffer_) {
        gpu::bindFramebuffer(pairFramebuffer_);
    } else {
        pairFramebuffer_ = makeFramebuffer();
        attachTexture(GL_COLOR_ATTACHMENT0, texture_);
        if (depth_) attachBuffer(GL_DEPTH_STENCIL_ATTACHMENT, depth_);
    }
    attachTexture(GL_COLOR_ATTACHMENT1, second.texture_);
    constexpr GLenum both[] = {GL_COLOR_ATTACHMENT0, GL_COLOR_ATTACHMENT1};
    glDrawBuffers(2, both);
    gpu::setViewport({0, 0, form_.width, form_.height});
}

void Surface::finish() const {
    if (!samples_ || gathered_) return;
    gathered_ = true;
    gpu::bindFramebuffer(framebuffer_); // for drawing; the samples are then bound for reading alone
    glBindFramebuffer(GL_READ_FRAMEBUFFER, sampledFramebuffer_);
    // A scissor would cut the copy as it cuts drawings.
    gpu::unsetScissor();
    glBlitFramebuffer(0, 0, form_.width, form_.height, 0, 0, form_.width, form_.height, GL_COLOR_BUFFER_BIT,
                      GL_NEAREST);
    // Reading returns to the finished colours, so that later reads don't hit the samples.
    glBindFramebuffer(GL_READ_FRAMEBUFFER, framebuffer_);
}

Image Surface::read(const gpu::Area& area) const {
    Image image(std::max(area.width, 0), std::max(area.height, 0));
    if (image.empty()) return image;
    gpu::bindFramebuffer(framebuffer_);
    // What lies outside would be undefined.
    const int left = std::clamp(area.x, 0, form_.width), right = std::clamp(area.x + area.width, left, form_.width);
    // For example, x = -2 and width 10 on a surface 100 wide give left 0 and right 8: eight
    // columns, written from column 2 of the image on. An area wholly outside shrinks to nothing.
    const int low = std::clamp(area.y, 0, form_.height), high = std::clamp(area.y + area.height, low, form_.height);
    if (left == right || low == high) return image;
    // The part read may be narrower than the image, whose rows still lie area.width pixels apart.
    glPixelStorei(GL_PACK_ROW_LENGTH, area.width);
    glReadPixels(left, low, right - left, high - low, GL_RGBA, GL_UNSIGNED_BYTE, image.at(left - area.x, low - area.y));
    glPixelStorei(GL_PACK_ROW_LENGTH, 0);
    return image;
}

// Copies the finished colours, so samples have to be gathered before.
void Surface::copyTo(unsigned framebuffer) const {
    gpu::bindFramebuffer(framebuffer);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, framebuffer_);
    gpu::unsetScissor();
    glBlitFramebuffer(0, 0, form_.width, form_.height, 0, 0, form_.width, form_.height, GL_COLOR_BUFFER_BIT,
                      GL_NEAREST);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, framebuffer);
}

} // namespace engine
