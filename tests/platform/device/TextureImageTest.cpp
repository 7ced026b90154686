#include "platform/device/TextureImage.h"

#include "core/Errors.h"

#include <gmock/gmock.h>
#include <webp/encode.h>

#include <array>

using namespace device;
using engine::TextureFormat;
using QuenCore::Bytes;

namespace {

struct FileBuilder {
    Bytes bytes;

    explicit FileBuilder(size_t headerSize) : bytes(headerSize) {}
    FileBuilder& number(size_t at, std::uint32_t value) {
        for (size_t i = 0; i < 4; i++) bytes[at + i] = std::uint8_t(value >> (8 * i));
        return *this;
    }
    FileBuilder& text(size_t at, std::string_view letters) {
        std::copy(letters.begin(), letters.end(), bytes.begin() + std::ptrdiff_t(at));
        return *this;
    }
    FileBuilder& add(std::initializer_list<int> more) {
        for (int value : more) bytes.push_back(std::uint8_t(value));
        return *this;
    }
};

FileBuilder ddsHeader(std::uint32_t width, std::uint32_t height, std::uint32_t levels) {
    return FileBuilder(128).text(0, "DDS ").number(12, height).number(16, width).number(28, levels);
}

std::array<int, 4> pixel(const TextureImage& image, int x, int y) {
    const std::uint8_t* at = &image.levels.at(0).at(size_t(y * image.width + x) * 4);
    return {at[0], at[1], at[2], at[3]};
}

using Pixel = std::array<int, 4>;

} // namespace

TEST(TextureImage, TurnsWebPOver) {
    const std::uint8_t rgba[] = {255, 0, 0, 255, 0, 255, 0, 128}; // 1 x 2: red above half-clear green
    std::uint8_t* encoded = nullptr;
    const size_t size = WebPEncodeLosslessRGBA(rgba, 1, 2, 4, &encoded);
    Bytes file(encoded, encoded + size);
    WebPFree(encoded);

    const TextureImage image = TextureImage::read(file, TextureContainer::WebP);
    EXPECT_EQ(image.width, 1);
    EXPECT_EQ(image.height, 2);
    EXPECT_EQ(pixel(image, 0, 0), (Pixel{0, 255, 0, 128}));
    EXPECT_EQ(pixel(image, 0, 1), (Pixel{255, 0, 0, 255}));
    file.resize(size / 2);
    EXPECT_THROW(TextureImage::read(file, TextureContainer::WebP), QuenCore::FormatError);
}

TEST(TextureImage, ReadsBlocksWithTheirLevels) {
    // A 5 x 4 picture takes two blocks, its 2 x 2 and 1 x 1 levels one each.
    auto file = ddsHeader(5, 4, 3).number(80, 4).text(84, "DXT1");
    // Red, blue and two mixes; the indices of a row run from its lowest bits.
    file.add({0x00, 0xF8, 0x1F, 0x00, 0b11100100, 0, 0, 0});
    for (int block = 0; block < 3; block++) file.add({0, 0, 0, 0, 0xFF, 0xFF, 0xFF, 0xFF});

    const TextureImage image = TextureImage::read(file.bytes, TextureContainer::Dds);
    EXPECT_EQ(image.format, TextureFormat::Dxt1);
    ASSERT_EQ(image.levels.size(), 3u);
    EXPECT_EQ(image.levels[0].size(), 16u);
    EXPECT_EQ(image.levels[2].size(), 8u);

    const TextureImage plain = image.toRgba();
    EXPECT_EQ(plain.levels[1].size(), 2u * 2 * 4);
    EXPECT_EQ(pixel(plain, 0, 0), (Pixel{255, 0, 0, 255}));
    EXPECT_EQ(pixel(plain, 1, 0), (Pixel{0, 0, 255, 255}));
    EXPECT_EQ(pixel(plain, 2, 0), (Pixel{170, 0, 85, 255}));
    EXPECT_EQ(pixel(plain, 3, 0), (Pixel{85, 0, 170, 255}));
    EXPECT_EQ(pixel(plain, 4, 3), (Pixel{0, 0, 0, 0})) << "the fourth colour is clear when the first isn't larger";

    file.bytes.pop_back();
    EXPECT_THROW(TextureImage::read(file.bytes, TextureContainer::Dds), QuenCore::EndOfDataError);
}

TEST(TextureImage, ReadsPvrWithSmoothAlpha) {
    auto file =
        FileBuilder(52).text(0, "PVR\x03").number(8, 11).number(24, 4).number(28, 4).number(44, 1).number(48, 3);
    file.add({1, 2, 3}); // metadata
    file.add({200, 60, 0b10'001'000, 0, 0, 0, 0, 0b111'00000}).add({0xFF, 0xFF, 0, 0, 0, 0, 0, 0});
    const TextureImage plain = TextureImage::read(file.bytes, TextureContainer::Pvr).toRgba();
    EXPECT_EQ(pixel(plain, 0, 0), (Pixel{255, 255, 255, 200}));
    EXPECT_EQ(pixel(plain, 1, 0)[3], 60);
    EXPECT_EQ(pixel(plain, 2, 0)[3], 180);
    EXPECT_EQ(pixel(plain, 3, 3)[3], 80);
}

TEST(TextureImage, ReadsPlainPixelsInBothOrders) {
    auto dds = ddsHeader(1, 1, 0).number(88, 32).number(92, 0xFF0000).add({1, 2, 3, 4});
    EXPECT_EQ(pixel(TextureImage::read(dds.bytes, TextureContainer::Dds), 0, 0), (Pixel{3, 2, 1, 4}));
    dds.number(92, 0xFF);
    EXPECT_EQ(pixel(TextureImage::read(dds.bytes, TextureContainer::Dds), 0, 0), (Pixel{1, 2, 3, 4}));
}

TEST(TextureImage, RefusesWhatIsNoPicture) {
    const auto refused = [](const FileBuilder& file, TextureContainer container) {
        EXPECT_THROW(TextureImage::read(file.bytes, container), QuenCore::Error);
    };
    refused(FileBuilder(0), TextureContainer::Dds);
    refused(FileBuilder(200), TextureContainer::Pvr);
    refused(FileBuilder(200), TextureContainer::WebP);
    refused(FileBuilder(200), TextureContainer(255));
    refused(ddsHeader(0, 4, 1).number(88, 32), TextureContainer::Dds);
    refused(ddsHeader(8192, 8192, 1).number(88, 32), TextureContainer::Dds);
    refused(ddsHeader(4, 4, 1).number(80, 4).text(84, "ATC "), TextureContainer::Dds);
}
