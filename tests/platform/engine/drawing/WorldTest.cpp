#include "platform/engine/drawing/World.h"

#include "Stage.h"

using namespace engine;

namespace {

constexpr Color kRed{1, 0, 0}, kGreen{0, 1, 0}, kBlue{0, 0, 1};

// Lies behind the camera's things.
struct Ground : Component {
    RenderTexture picture{kSide, kSide, 0};

    void onBeforeRender(Camera&) override { Graphics::fill(picture.surface()); }
    static constexpr int kSide = 1000;
};

} // namespace

class SmallWorld : public Stage {
protected:
    void SetUp() override {
        Stage::SetUp();
        Display::resize(Ground::kSide, Ground::kSide);
        World::setSmall(true);
    }
    void TearDown() override {
        World::setSmall(false);
        Stage::TearDown();
    }
};

TEST_F(SmallWorld, EnlargesEachThingToWhereItIs) {
    EXPECT_LT(World::surface().form().width, Ground::kSide * 3 / 4);
    put({0, 0, 0}, kRed);
    camera->background = kBlue;
    auto* corner = SceneObject::create("Corner")->add<Camera>();
    corner->object()->setLocalPosition({0, 0, 100}); // sees nothing
    corner->viewport = {0.75f, 0.75f, 0.25f, 0.25f};
    corner->background = kGreen;
    corner->depth = 1;
    draw();
    for (const float side : {-1.0f, 1.0f}) {
        EXPECT_THAT(at({0.97f * side, 0, 0}), looksLike(255, 0, 0));
        EXPECT_THAT(at({0, 0.97f * side, 0}), looksLike(255, 0, 0));
        EXPECT_THAT(at({1.03f * side, 0, 0}), looksLike(0, 0, 255));
        EXPECT_THAT(at({0, 1.03f * side, 0}), looksLike(0, 0, 255));
    }
    EXPECT_THAT(at({2.53f, 2.53f, 0}), looksLike(0, 255, 0));
    EXPECT_THAT(at({2.47f, 2.53f, 0}), looksLike(0, 0, 255));
}

TEST_F(SmallWorld, KeepsEachPixelOfItsGround) {
    put({0, 0, 0}, kRed);
    camera->clear = Camera::Clear::Depth;
    auto* ground = camera->object()->add<Ground>();
    ground->picture.surface().startDrawing();
    for (int y = 0; y < 100; y++) { // stripes, one pixel high
        gpu::setScissor({0, y * 2, Ground::kSide, 1});
        gpu::clear({.color = &kGreen.r});
    }
    gpu::unsetScissor();
    draw();
    EXPECT_THAT(at({0, 0, 0}), looksLike(255, 0, 0));
    for (const float y : {4.0f, 100.0f, 198.0f}) {
        const float unit = 10.0f / Ground::kSide, low = -5 + (y + 0.5f) * unit;
        EXPECT_THAT(at({-3, low, 0}), looksLike(0, 255, 0));
        EXPECT_THAT(at({-3, low + unit, 0}), looksLike(0, 0, 0));
    }
}
