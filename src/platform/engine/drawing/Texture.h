// A picture on the GPU. Row 0 and v = 0 are at the bottom. Colours are stored as they are, without conversion to linear
// light.
//
// Textures are shared and compared by identity: only the very same object releases a reference.
#pragma once

#include "platform/engine/Asset.h"
#include "platform/engine/drawing/Image.h"

namespace engine {

// The numbers are those of the texture library.
enum class TextureFormat : std::uint8_t {
    None = 0,
    Alpha8 = 1,
    Rgb24 = 3,
    Rgba32 = 4,
    Dxt1 = 10,
    Dxt5 = 12,
    Rgba4444 = 13,
    PvrtcRgba2 = 31,
    PvrtcRgb4 = 32,
    PvrtcRgba4 = 33,
    EtcRgb4 = 34,
    AtcRgb4 = 35,
    AtcRgba8 = 36,
};

const char* nameOf(TextureFormat format); // for the log

class Texture : public Asset {
public:
    enum class Filter : std::uint8_t { Point, Bilinear, Trilinear };
    enum class Wrap : std::uint8_t { Repeat, Clamp };

    // One that others have put on the GPU, and that they delete.
    struct Native {
        unsigned handle = 0;
        int width = 0, height = 0;
        TextureFormat format = TextureFormat::Rgba32;
        int mipCount = 1;
    };

    Texture() = default; // no pixels yet
    Texture(int width, int height, TextureFormat format = TextureFormat::Rgba32);
    explicit Texture(Image image, bool mips = false);
    explicit Texture(const Native& native) : native_(native) {}
    static Texture& white(); // of one pixel
    ~Texture() override;

    const char* kindName() const override { return "Texture"; }
    Filter filter = Filter::Bilinear;
    Wrap wrap = Wrap::Repeat;
    float mipBias = 0; // for materials: see the property "_MainTexBias"

    int width() const { return native_.width; }
    int height() const { return native_.height; }
    TextureFormat format() const { return native_.format; }
    int mipCount() const { return native_.mipCount; }

    // Its OpenGL name, 0 for none. Pointing it elsewhere frees what this object has put on the GPU itself.
    unsigned handle();
    void setHandle(unsigned handle);

    // All pixels. What is written shows after `apply`. Compressed formats can't be read: they give an empty image.
    Image pixels();
    void setPixels(Image image);
    void apply();

    // Whether colours are already multiplied by alpha, as in everything that was drawn.
    virtual bool isMultiplied() const { return false; }
    // Counts up whenever its pixels may have changed.
    unsigned changes() const { return changes_; }
    // For the drawing code: the texture unit then samples it as filter and wrap say.
    void bind(int unit);

    void destroy() override;

protected:
    Native native_;
    unsigned changes_ = 0;

private:
    void release();

    Image image_;        // what the GPU doesn't have yet
    bool stale_ = false; // whether there is something to upload
    bool mips_ = false;  // to be made from the first level
    bool owned_ = false; // the GPU's copy is ours
    int sampling_ = -1;  // filter and wrap as the GPU has them
};

using TexturePtr = Ref<Texture>;

} // namespace engine
