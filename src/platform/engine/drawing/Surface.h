// A colour buffer on the GPU, with or without depth and stencil, that can be drawn into and then read as a texture.
// The screen and every render texture are one.
#pragma once

#include "platform/engine/drawing/Gpu.h"
#include "platform/engine/drawing/Image.h"

namespace engine {

class Surface {
public:
    enum class Format : std::uint8_t { Rgba8, Rgba4, Red8 };
    struct Form {
        int width = 0, height = 0;
        Format format = Format::Rgba8;
        int depthBits = 24; // 0: neither depth nor stencil; all others give 24 and 8
        int samples = 1;
        bool operator==(const Form&) const = default;
    };

    // Starts out transparent.
    explicit Surface(const Form& form);
    ~Surface();
    Surface(const Surface&) = delete;
    Surface& operator=(const Surface&) = delete;

    const Form& form() const { return form_; }
    // The colours, once `finish` has gathered the samples.
    unsigned texture() const { return texture_; }

    void startDrawing() const;
    // Draws over the finished colours, without depth, stencil and samples: for what is smooth by itself.
    void startDrawingOver() const;
    // Draws into the colours of both and the depth of this one. Neither may have samples.
    void startDrawingWith(const Surface& second) const;
    void finish() const; // gathers the samples, if there are new ones

    Image read(const gpu::Area& area) const; // pixels outside are transparent
    // Into the framebuffer bound for drawing, of the same size.
    void copyTo(unsigned framebuffer) const;

private:
    Form form_;
    unsigned texture_ = 0, framebuffer_ = 0;        // the finished colours
    unsigned samples_ = 0, sampledFramebuffer_ = 0; // what is drawn into, if it has samples
    unsigned depth_ = 0;
    mutable unsigned pairFramebuffer_ = 0;
    mutable bool gathered_ = false; // the samples are in the finished colours
};

} // namespace engine
