// A texture that cameras draw into. It can be shown before its first picture: it is transparent then.
#pragma once

#include "platform/engine/drawing/Surface.h"
#include "platform/engine/drawing/Texture.h"

#include <memory>

namespace engine {

class RenderTexture : public Texture {
public:
    // The first two numbers are part of the game's data.
    enum class Format : std::uint8_t { Argb32 = 0, Argb4444 = 5, R8 = 16 };

    RenderTexture(int width, int height, int depthBits = 24, Format format = Format::Argb32, int samples = 1);

    int samples; // counts when the texture is made on the GPU
    int depthBits() const { return depthBits_; }
    Format renderFormat() const { return format_; }

    // Made on the GPU by the first drawing, and again by the next one after a release.
    const Surface& surface();
    bool create(); // the same, ahead of time; false once destroyed
    bool isCreated() const { return surface_ != nullptr; }
    void releaseContents(); // the object stays usable
    void destroy() override;

    const char* kindName() const override { return "RenderTexture"; }
    bool isMultiplied() const override { return true; }

private:
    Format format_;
    int depthBits_;
    std::unique_ptr<Surface> surface_;
};

using RenderTexturePtr = Ref<RenderTexture>;

} // namespace engine
