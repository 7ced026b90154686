#include "platform/device/CardTextures.h"

#include "core/Errors.h"
#include "platform/device/FileCheck.h"
#include "platform/engine/drawing/Display.h"

#include <epoxy/gl.h>
#include <gmock/gmock.h>
#include <webp/encode.h>

#include <array>
#include <filesystem>
#include <fstream>

using namespace device;

namespace {

struct CardTexturesTest : testing::Test {
    static void SetUpTestSuite() { engine::Display::open({.visible = false}); }

    CardTextures textures;

    static QuenCore::Bytes redPicture(int size) {
        const std::vector<std::uint8_t> pixels = [&] {
            std::vector<std::uint8_t> rgba;
            for (int i = 0; i < size * size; i++) rgba.insert(rgba.end(), {255, 0, 0, 255});
            return rgba;
        }();
        std::uint8_t* encoded = nullptr;
        const size_t length = WebPEncodeLosslessRGBA(pixels.data(), size, size, size * 4, &encoded);
        const QuenCore::Bytes file(encoded, encoded + length);
        WebPFree(encoded);
        return file;
    }

    static std::array<int, 4> pixelOf(const engine::Texture::Native& native) {
        const engine::Image image = engine::Texture(native).pixels();
        EXPECT_EQ(glGetError(), GLenum(GL_NO_ERROR));
        if (image.empty()) return {-1};
        return {image.at(0, 0)[0], image.at(0, 0)[1], image.at(0, 0)[2], image.at(0, 0)[3]};
    }
};

using Pixel = std::array<int, 4>;

} // namespace

TEST_F(CardTexturesTest, LoadsAFileAtOnce) {
    const std::string path = testing::TempDir() + "red.webp";
    const QuenCore::Bytes file = redPicture(8);
    std::ofstream(path, std::ios::binary).write((const char*)file.data(), std::streamsize(file.size()));
    const engine::Texture::Native texture = textures.load(path, TextureContainer::WebP, true);
    EXPECT_EQ(texture.width, 8);
    EXPECT_EQ(pixelOf(texture), (Pixel{255, 0, 0, 255}));
    EXPECT_EQ(texture.mipCount, 4);
    textures.free(texture.handle);
    EXPECT_FALSE(glIsTexture(texture.handle));
    std::filesystem::remove(path);
    try {
        textures.load(path, TextureContainer::WebP, false);
        FAIL();
    } catch (const QuenCore::Error& error) {
        EXPECT_THAT(error.what(), testing::HasSubstr("can't open file"));
    }
}

TEST_F(CardTexturesTest, FillsAReservedTextureLater) {
    const QuenCore::Bytes file = redPicture(4);
    const engine::Texture::Native texture = textures.reserve(file, TextureContainer::WebP, false);
    EXPECT_EQ(texture.height, 4);
    EXPECT_TRUE(glIsTexture(texture.handle));
    textures.upload(CardTextures::prepare(file, TextureContainer::WebP), texture.handle, false);
    EXPECT_EQ(pixelOf(texture), (Pixel{255, 0, 0, 255}));
    textures.free(texture.handle);
}

TEST_F(CardTexturesTest, KeepsTheNameOfATextureUntilItsPictureHasCome) {
    const QuenCore::Bytes file = redPicture(4);
    const engine::Texture::Native freed = textures.reserve(file, TextureContainer::WebP, false);
    textures.free(freed.handle);
    const engine::Texture::Native next = textures.reserve(file, TextureContainer::WebP, false);
    EXPECT_NE(next.handle, freed.handle);
    textures.upload(CardTextures::prepare(file, TextureContainer::WebP), freed.handle, false);
    EXPECT_FALSE(glIsTexture(freed.handle));
    EXPECT_TRUE(glIsTexture(next.handle));
}

TEST_F(CardTexturesTest, ShowsBlocksOnEveryCard) {
    const std::string path = testing::TempDir() + "red.dds";
    QuenCore::Bytes file(128 + 8);
    const auto put = [&](size_t at, std::string_view bytes) {
        std::copy(bytes.begin(), bytes.end(), file.begin() + std::ptrdiff_t(at));
    };
    put(0, "DDS ");
    put(12, "\4");
    put(16, "\4");
    put(80, "\4");
    put(84, "DXT1");
    put(129, "\xF8"); // red
    std::ofstream(path, std::ios::binary).write((const char*)file.data(), std::streamsize(file.size()));
    const engine::Texture::Native texture = textures.load(path, TextureContainer::Dds, true);
    EXPECT_EQ(texture.width, 4);
    EXPECT_EQ(glGetError(), GLenum(GL_NO_ERROR));
    std::filesystem::remove(path);
}

TEST(FileCheck, WantsTheFileWhole) {
    const std::string path = testing::TempDir() + "checked";
    std::ofstream(path) << "abc";
    EXPECT_EQ(verifyFile(path, "900150983cd24fb0d6963f7d28e17f72"), FileCheck::Good);
    EXPECT_EQ(verifyFile(path, ""), FileCheck::Good);
    EXPECT_EQ(verifyFile(path, "900150983cd24fb0d6963f7d28e17f73"), FileCheck::WrongDigest);
    EXPECT_EQ(verifyFile(path + "x", ""), FileCheck::NoFile);
    EXPECT_EQ(verifyFile(testing::TempDir(), ""), FileCheck::NoFile);
    std::filesystem::remove(path);
}
