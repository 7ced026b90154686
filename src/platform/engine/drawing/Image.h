// Plain pixels in memory and the picture files that they come from and go to.
#pragma once

#include "core/Bytes.h"

#include <string_view>

namespace engine {

// 8-bit red, green, blue, alpha; the first row is the bottom one, as textures have it.
struct Image {
    int width = 0;
    int height = 0;
    QuenCore::Bytes pixels;

    Image() = default;
    Image(int width, int height) : width(width), height(height), pixels(std::size_t(width) * height * 4) {}

    bool empty() const { return pixels.empty(); }
    const std::uint8_t* at(int x, int y) const { return &pixels[(std::size_t(y) * width + x) * 4]; }
    std::uint8_t* at(int x, int y) { return &pixels[(std::size_t(y) * width + x) * 4]; }
};

// Reads a PNG or WebP file, told apart by its bytes. Anything else, anything broken and anything wider or higher than
// the largest texture gives an empty image and one line in the log, which speaks of it by `name`.
Image readImage(QuenCore::ByteView file, std::string_view name);

// A PNG file with or without the alpha channel.
QuenCore::Bytes writePng(const Image& image, bool alpha = true);

} // namespace engine
