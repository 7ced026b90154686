#include "platform/device/CardTextures.h"

#include "core/Errors.h"
#include "platform/device/FileCheck.h"

#include <epoxy/egl.h>
#include <epoxy/gl.h>
#include <gmock/gmock.h>
#include <webp/encode.h>

#include <array>
#include <filesystem>
#include <fstream>

using namespace device;

namespace {

// A drawing context without a window.
struct CardTexturesTest : testing::Test {
    static void SetUpTestSuite() {
        display = eglGetPlatformDisplayEXT(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr);
        ASSERT_TRUE(eglInitialize(display, nullptr, nullptr));
        ASSERT_TRUE(eglBindAPI(EGL_OPENGL_ES_API));
        const EGLint wanted[] = {EGL_RENDERABLE_TYPE, EGL_OPENGL_ES3_BIT, EGL_SURFACE_TYPE, EGL_PBUFFER_BIT, EGL_NONE};
        EGLConfig config;
        EGLint count = 0;
        ASSERT_TRUE(eglChooseConfig(display, wanted, &config, 1, &count) && count == 1);
        const EGLint version[] = {EGL_CONTEXT_MAJOR_VERSION, 3, EGL_NONE};
        const EGLContext context = eglCreateContext(display, config, EGL_NO_CONTEXT, version);
        ASSERT_TRUE(eglMakeCurrent(display, EGL_NO_SURFACE, EGL_NO_SURFACE, context));
    }
    static void TearDownTestSuite() { eglTerminate(display); }

    static inline EGLDisplay display;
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

    // The first pixel of a level, through a frame buffer.
    static std::array<int, 4> pixelOf(unsigned handle, int level = 0) {
        GLuint frame = 0;
        glGenFramebuffers(1, &frame);
        glBindFramebuffer(GL_FRAMEBUFFER, frame);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, handle, level);
        std::uint8_t rgba[4] = {1, 2, 3, 4};
        glReadPixels(0, 0, 1, 1, GL_RGBA, GL_UNSIGNED_BYTE, rgba);
        glDeleteFramebuffers(1, &frame);
        EXPECT_EQ(glGetError(), GLenum(GL_NO_ERROR));
        return {rgba[0], rgba[1], rgba[2], rgba[3]};
    }
};

using Pixel = std::array<int, 4>;

} // namespace

TEST_F(CardTexturesTest, LoadsAFileAtOnce) {
    const std::string path = testing::TempDir() + "red.webp";
    const QuenCore::Bytes file = redPicture(8);
    std::ofstream(path, std::ios::binary).write((const char*)file.data(), std::streamsize(file.size()));
    const CardTexture texture = textures.load(path, TextureContainer::WebP, true);
    EXPECT_EQ(texture.width, 8);
    EXPECT_EQ(pixelOf(texture.handle), (Pixel{255, 0, 0, 255}));
    EXPECT_EQ(pixelOf(texture.handle, 3), (Pixel{255, 0, 0, 255})) << "the smallest level";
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
    const CardTexture texture = textures.reserve(file, TextureContainer::WebP);
    EXPECT_EQ(texture.height, 4);
    EXPECT_EQ(pixelOf(texture.handle), (Pixel{0, 0, 0, 0}));
    textures.upload(CardTextures::prepare(file, TextureContainer::WebP), texture.handle, false);
    EXPECT_EQ(pixelOf(texture.handle), (Pixel{255, 0, 0, 255}));
    textures.free(texture.handle);
}

TEST_F(CardTexturesTest, KeepsTheNameOfATextureUntilItsPictureHasCome) {
    const QuenCore::Bytes file = redPicture(4);
    const CardTexture freed = textures.reserve(file, TextureContainer::WebP);
    textures.free(freed.handle);
    const CardTexture next = textures.reserve(file, TextureContainer::WebP);
    EXPECT_NE(next.handle, freed.handle);
    textures.upload(CardTextures::prepare(file, TextureContainer::WebP), freed.handle, false);
    EXPECT_FALSE(glIsTexture(freed.handle));
    EXPECT_EQ(pixelOf(next.handle), (Pixel{0, 0, 0, 0}));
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
    const CardTexture texture = textures.load(path, TextureContainer::Dds, true);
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
