/*
 * Draws off screen through EGL, without a window. The first canvas sets up one OpenGL ES context,
 * and each canvas then owns a framebuffer with a colour texture and a buffer for depth and
 * stencil. The constructor and clear leave that framebuffer bound, and pixels reads from whichever
 * one is bound, so a canvas is read while its own is current. save takes its rows from pixels and
 * hands them to libpng.
 */
#include "platform/movie/tools/Canvas.h"

#include "core/Errors.h"

#include <algorithm>
#include <epoxy/egl.h>
#include <epoxy/gl.h>
#include <png.h>

namespace {

void makeContext() {
    static bool made = false;
    if (made) return;
    made = true;
    const EGLDisplay display = eglGetPlatformDisplayEXT(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr);
    const EGLint wanted[] = {EGL_CONTEXT_MAJOR_VERSION, 3, EGL_NONE};
    if (!eglInitialize(display, nullptr, nullptr) || !eglBindAPI(EGL_OPENGL_ES_API))
        throw QuenCore::InvalidOperationError("no graphics");
    const EGLContext context = eglCreateContext(display, nullptr, EGL_NO_CONTEXT, wanted);
    // With no surface to draw to, the context can only draw into framebuffer objects, which is why
    // each canvas makes its own.
    if (!eglMakeCurrent(display, EGL_NO_SURFACE, EGL_NO_SURFACE, context))
        throw QuenCore::InvalidOperationError("no graphics context");
}

} // namespace

Canvas::Canvas(int width, int height) : width_(width), height_(height) {
    makeContext();
    glGenTextures(1, &color_);
    glBindTexture(GL_TEXTURE_2D, color_);
    glTexStorage2D(GL_TEXTURE_2D, 1, GL_RGBA8, width, height);
    glGenRenderbuffers(1, &stencil_);
    glBindRenderbuffer(GL_RENDERBUFFER, stencil_);
    glRenderbufferStorage(GL_RENDERBUFFER, GL_DEPTH24_STENCIL8, width, height);
    glGenFramebuffers(1, &framebuffer_);
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer_);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, color_, 0);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_RENDERBUFFER, stencil_);
}

Canvas::~Canvas() {
    glDeleteFramebuffers(1, &framebuffer_);
    glDeleteTextures(1, &color_);
    glDeleteRenderbuffers(1, &stencil_);
}

void Canvas::clear(float r, float g, float b, float a) {
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer_);
    glClearColor(r, g, b, a);
    glClear(GL_COLOR_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
}

std::vector<std::uint8_t> Canvas::pixels() const {
    const std::size_t row = static_cast<std::size_t>(width_) * 4;
    // Rows of four-byte pixels are always a multiple of four long, so OpenGL's default packing
    // adds no padding: a width of 3 gives 12 bytes.
    std::vector<std::uint8_t> read(row * static_cast<std::size_t>(height_)), result(read.size());
    glReadPixels(0, 0, width_, height_, GL_RGBA, GL_UNSIGNED_BYTE, read.data());
    // OpenGL gives the bottom row first. Turned over, row 0 of a picture 4 high lands in row 3.
    for (std::size_t y = 0; y < static_cast<std::size_t>(height_); ++y)
        std::copy_n(read.begin() + static_cast<long>(y * row), row,
                    result.begin() + static_cast<long>((static_cast<std::size_t>(height_) - 1 - y) * row));
    return result;
}

void Canvas::save(const std::string& path) const {
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = static_cast<png_uint_32>(width_);
    image.height = static_cast<png_uint_32>(height_);
    image.format = PNG_FORMAT_RGBA;
    // The temporary from pixels() lives until the call has returned. A stride of 0 tells libpng
    // that the rows follow each other without gaps.
    if (!png_image_write_to_file(&image, path.c_str(), 0, pixels().data(), 0, nullptr))
        throw QuenCore::InvalidOperationError("can't write " + path + ": " + image.message);
}
