#include "platform/engine/drawing/Display.h"
#include "platform/engine/drawing/RenderTexture.h"

#include <gmock/gmock.h>

using namespace engine;

namespace {

class Textures : public testing::Test {
protected:
    void SetUp() override { Display::open({.width = 8, .height = 8, .samples = 1, .visible = false}); }
};

Image picture() {
    Image image(2, 2);
    image.pixels = {1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16};
    return image;
}

} // namespace

TEST_F(Textures, PixelsComeBackFromTheGpu) {
    Texture texture(picture());
    EXPECT_EQ(texture.pixels().pixels, picture().pixels);
    EXPECT_NE(texture.handle(), 0u);
    EXPECT_EQ(texture.pixels().pixels, picture().pixels);

    Image changed = texture.pixels();
    *changed.at(1, 1) = 99;
    texture.setPixels(changed);
    texture.apply();
    EXPECT_EQ(*texture.pixels().at(1, 1), 99);

    Texture opaque(2, 2, TextureFormat::Rgb24);
    opaque.setPixels(picture());
    opaque.apply();
    EXPECT_EQ(opaque.pixels().at(1, 0)[3], 255);
}

TEST_F(Textures, ForeignOnesAreShownButNotFreed) {
    Texture owner(picture());
    auto shown = std::make_unique<Texture>(Texture::Native{.handle = owner.handle(), .width = 2, .height = 2});
    EXPECT_EQ(shown->pixels().pixels, picture().pixels);
    shown->setHandle(0);
    EXPECT_TRUE(shown->pixels().empty());
    shown->bind(0); // nothing to see, no fault
    shown->setHandle(owner.handle());
    shown.reset();
    EXPECT_EQ(owner.pixels().pixels, picture().pixels);
}

TEST_F(Textures, RenderTexturesOutliveTheirContents) {
    for (const int samples : {1, 4}) {
        RenderTexture texture(4, 3, 24, RenderTexture::Format::Argb32, samples);
        texture.bind(0);
        const float half[] = {1, 0, 0, 0.6f};
        texture.surface().startDrawing();
        gpu::clear({.color = half});
        texture.surface().finish();
        EXPECT_EQ(texture.pixels().at(3, 2)[3], 153);

        texture.releaseContents();
        EXPECT_FALSE(texture.isCreated());
        EXPECT_TRUE(texture.pixels().empty());
        EXPECT_TRUE(texture.create());
        EXPECT_EQ(texture.pixels().at(3, 2)[3], 0);

        texture.destroy();
        EXPECT_FALSE(texture.create());
        texture.bind(0);
    }
}
