// What a texture file holds, ready for the graphics card. Rows go from the bottom up, as texture coordinates do.
#pragma once

#include "core/Bytes.h"
#include "platform/engine/drawing/Texture.h"

#include <vector>

namespace device {

enum class TextureContainer { Pvr = 0, Dds = 1, WebP = 2 };

struct TextureImage {
    int width = 0, height = 0;
    engine::TextureFormat format = engine::TextureFormat::Rgba32; // or Dxt1, Dxt5
    std::vector<QuenCore::Bytes> levels; // the whole picture first, each next one half as wide and high

    // Size and format alone, without the pixels; both raise FormatError or EndOfDataError for a damaged file.
    static TextureImage readHeader(QuenCore::ByteView file, TextureContainer container);
    static TextureImage read(QuenCore::ByteView file, TextureContainer container);

    // For graphics cards that don't take the blocks.
    TextureImage toRgba() const;
};

} // namespace device
