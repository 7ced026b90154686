// What a texture file holds, ready for the graphics card. Rows go from the bottom up, as texture coordinates do.
#pragma once

#include "core/Bytes.h"

#include <vector>

namespace device {

enum class TextureContainer { Pvr = 0, Dds = 1, WebP = 2 };

// The numbers are those by which the game names the formats.
enum class TextureFormat { Rgba = 4, Dxt1 = 10, Dxt5 = 12 };

struct TextureImage {
    int width = 0, height = 0;
    TextureFormat format = TextureFormat::Rgba;
    std::vector<QuenCore::Bytes> levels; // the whole picture first, each next one half as wide and high

    // Size and format alone, without the pixels; both raise FormatError or EndOfDataError for a damaged file.
    static TextureImage readHeader(QuenCore::ByteView file, TextureContainer container);
    static TextureImage read(QuenCore::ByteView file, TextureContainer container);

    // For graphics cards that don't take the blocks.
    TextureImage toRgba() const;
};

} // namespace device
