#include "platform/device/TextureImage.h"

#include "core/Errors.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <string>
#include <webp/decode.h>

using engine::TextureFormat;
using QuenCore::Bytes;
using QuenCore::ByteView;
using QuenCore::FormatError;

namespace device {
namespace {

constexpr std::uint32_t kLargestSide = 8192;
constexpr std::uint32_t kMostPixels = 4096 * 8192; // 128 MB when unpacked

std::uint32_t number(ByteView file, size_t at) {
    if (at + 4 > file.size()) throw QuenCore::EndOfDataError("texture file ends too early");
    return file[at] | file[at + 1] << 8 | file[at + 2] << 16 | std::uint32_t(file[at + 3]) << 24;
}

constexpr std::uint32_t code(const char (&letters)[5]) {
    return letters[0] | letters[1] << 8 | letters[2] << 16 | letters[3] << 24;
}

size_t levelSize(TextureFormat format, int width, int height) {
    const size_t blocks = size_t(width + 3) / 4 * (size_t(height + 3) / 4);
    switch (format) {
    case TextureFormat::Dxt1: return blocks * 8;
    case TextureFormat::Dxt5: return blocks * 16;
    default: return size_t(width) * size_t(height) * 4;
    }
}

// What a file tells about itself before the pixels begin.
struct Header {
    std::uint32_t width, height, levels;
    TextureFormat format;
    bool isBgra;
    size_t size;
};

Header readDds(ByteView file) {
    constexpr std::uint32_t kHasCode = 4;
    if (number(file, 0) != code("DDS ")) throw FormatError("no DDS file");
    Header header{number(file, 16), number(file, 12), std::max(number(file, 28), 1u), {}, false, 128};
    if (number(file, 80) & kHasCode) {
        const std::uint32_t compression = number(file, 84);
        if (compression == code("DXT1")) {
            header.format = TextureFormat::Dxt1;
        } else if (compression == code("DXT5")) {
            header.format = TextureFormat::Dxt5;
        } else {
            throw FormatError("DDS file with unknown compression");
        }
    } else if (number(file, 88) == 32) {
        header.format = TextureFormat::Rgba32;
        header.isBgra = number(file, 92) == 0xFF0000; // the red mask
    } else {
        throw FormatError("DDS file without 32-bit pixels");
    }
    return header;
}

Header readPvr(ByteView file) {
    if (number(file, 0) != code("PVR\x03")) throw FormatError("no PVR file");
    Header header{number(file, 28), number(file, 24), std::max(number(file, 44), 1u), {}, false, 52};
    header.size += number(file, 48);
    const std::uint32_t low = number(file, 8), high = number(file, 12);
    if (high == 0 && low == 7) {
        header.format = TextureFormat::Dxt1;
    } else if (high == 0 && low == 11) {
        header.format = TextureFormat::Dxt5;
    } else if (low == code("rgba") && high == 0x08080808) {
        header.format = TextureFormat::Rgba32;
    } else {
        throw FormatError("PVR file with unknown pixel format");
    }
    return header;
}

Header readWebP(ByteView file) {
    int width = 0, height = 0;
    if (!WebPGetInfo(file.data(), file.size(), &width, &height)) throw FormatError("no WEBP file");
    return {std::uint32_t(width), std::uint32_t(height), 1, TextureFormat::Rgba32, false, 0};
}

Header readAny(ByteView file, TextureContainer container) {
    Header header = container == TextureContainer::Pvr   ? readPvr(file)
                    : container == TextureContainer::Dds ? readDds(file)
                    : container == TextureContainer::WebP
                        ? readWebP(file)
                        : throw FormatError("unknown texture container " + std::to_string(int(container)));
    if (header.width < 1 || header.height < 1 || header.width > kLargestSide || header.height > kLargestSide ||
        header.width * header.height > kMostPixels) {
        throw FormatError("texture of " + std::to_string(header.width) + " x " + std::to_string(header.height));
    }
    header.levels = std::min(header.levels, 15u); // halving the largest side gives no more
    return header;
}

Bytes copyLevel(ByteView rest, size_t size, bool isBgra) {
    if (size > rest.size()) throw QuenCore::EndOfDataError("texture file ends too early");
    Bytes pixels(rest.begin(), rest.begin() + std::ptrdiff_t(size));
    if (isBgra) {
        for (size_t i = 0; i + 3 < size; i += 4) std::swap(pixels[i], pixels[i + 2]);
    }
    return pixels;
}

using Colour = std::array<std::uint8_t, 4>;

Colour from565(std::uint32_t packed) {
    const auto widen = [](std::uint32_t value, int bits) {
        return std::uint8_t(value << (8 - bits) | value >> (2 * bits - 8));
    };
    return {widen(packed >> 11, 5), widen(packed >> 5 & 63, 6), widen(packed & 31, 5), 255};
}

// The four colours that a block's pixels choose from.
std::array<Colour, 4> coloursOf(const std::uint8_t* block, bool mayBeClear) {
    const std::uint32_t first = block[0] | block[1] << 8, second = block[2] | block[3] << 8;
    std::array<Colour, 4> colours{from565(first), from565(second)};
    const bool hasFour = first > second || !mayBeClear;
    for (size_t i = 0; i < 3; i++) {
        const int a = colours[0][i], b = colours[1][i];
        colours[2][i] = std::uint8_t(hasFour ? (2 * a + b) / 3 : (a + b) / 2);
        colours[3][i] = std::uint8_t(hasFour ? (a + 2 * b) / 3 : 0);
    }
    colours[2][3] = 255;
    colours[3][3] = hasFour ? 255 : 0;
    return colours;
}

std::array<std::uint8_t, 8> alphasOf(const std::uint8_t* block) {
    std::array<std::uint8_t, 8> alphas{block[0], block[1]};
    const int a = block[0], b = block[1], steps = a > b ? 7 : 5;
    for (int i = 1; i < steps; i++) alphas[size_t(i) + 1] = std::uint8_t(((steps - i) * a + i * b) / steps);
    if (steps == 5) alphas[7] = 255;
    return alphas;
}

void decodeBlock(const std::uint8_t* block, TextureFormat format, std::array<Colour, 16>& pixels) {
    const bool hasAlpha = format == TextureFormat::Dxt5;
    const std::uint8_t* const colourBlock = hasAlpha ? block + 8 : block;
    const auto colours = coloursOf(colourBlock, !hasAlpha);
    std::uint64_t alphaBits = 0;
    for (int i = 7; hasAlpha && i >= 2; i--) alphaBits = alphaBits << 8 | block[i];
    for (size_t i = 0; i < 16; i++) {
        pixels[i] = colours[colourBlock[4 + i / 4] >> (i % 4 * 2) & 3];
        if (hasAlpha) pixels[i][3] = alphasOf(block)[alphaBits >> (i * 3) & 7];
    }
}

Bytes decodeBlocks(const Bytes& blocks, TextureFormat format, int width, int height) {
    Bytes pixels(size_t(width) * size_t(height) * 4);
    const std::uint8_t* block = blocks.data();
    for (int top = 0; top < height; top += 4) {
        for (int left = 0; left < width; left += 4) {
            std::array<Colour, 16> decoded;
            decodeBlock(block, format, decoded);
            block += format == TextureFormat::Dxt5 ? 16 : 8;
            for (int y = top; y < std::min(top + 4, height); y++) {
                const size_t count = size_t(std::min(4, width - left)) * 4;
                std::memcpy(&pixels[(size_t(y) * size_t(width) + size_t(left)) * 4], &decoded[size_t(y - top) * 4],
                            count);
            }
        }
    }
    return pixels;
}

} // namespace

TextureImage TextureImage::readHeader(ByteView file, TextureContainer container) {
    const Header header = readAny(file, container);
    return {int(header.width), int(header.height), header.format, {}};
}

TextureImage TextureImage::read(ByteView file, TextureContainer container) {
    const Header header = readAny(file, container);
    TextureImage image{int(header.width), int(header.height), header.format, {}};
    if (container == TextureContainer::WebP) {
        engine::Image decoded = engine::readImage(file, "texture file");
        if (decoded.empty()) throw FormatError("damaged WEBP file");
        image.levels.push_back(std::move(decoded.pixels));
        return image;
    }
    ByteView rest = file.subspan(std::min(header.size, file.size()));
    int width = image.width, height = image.height;
    for (std::uint32_t i = 0; i < header.levels; i++) {
        const size_t size = levelSize(image.format, width, height);
        image.levels.push_back(copyLevel(rest, size, header.isBgra));
        rest = rest.subspan(size);
        if (width == 1 && height == 1) break;
        width = std::max(width / 2, 1);
        height = std::max(height / 2, 1);
    }
    return image;
}

TextureImage TextureImage::toRgba() const {
    if (format == TextureFormat::Rgba32) return *this;
    TextureImage plain{width, height, TextureFormat::Rgba32, {}};
    for (size_t i = 0; i < levels.size(); i++) {
        plain.levels.push_back(decodeBlocks(levels[i], format, std::max(width >> i, 1), std::max(height >> i, 1)));
    }
    return plain;
}

} // namespace device
