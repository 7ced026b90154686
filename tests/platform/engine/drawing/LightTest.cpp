/*
 * Looks straight down on a ground whose top lies at y = 0 and compares how bright chosen points
 * come out. Tests change lights, shadows, fog or lightmaps, call draw(), then read the new picture
 * through lightAt or at. Grey under ambient light alone gives 0.2 * 0.5 * 255, about 26 in each
 * channel.
 */
#include "Stage.h"

using namespace engine;

namespace {

constexpr Color kGrey{0.5f, 0.5f, 0.5f};

} // namespace

// Seen from above: x to the right, z up.
class Lights : public Stage {
protected:
    MeshRenderer* ground = nullptr;

    void SetUp() override {
        Stage::SetUp();
        camera->object()->setPose({0, 20, 0}, Quaternion::euler(90, 0, 0));
        sceneLighting().ambient = Color(0.2f, 0.2f, 0.2f);
        ground = put({0, -1, 0}, kGrey, "Standard", {10, 2, 10});
    }
    int lightAt(float x, float z) const { return brightness(at({x, 0, z})); }
};

TEST_F(Lights, ShadowsFallAwayFromTheSun) {
    MeshRenderer* box = put({0, 1, 0}, kGrey, "Standard");
    Light* sun = putSun({1, -1, 0});
    for (const auto kind : {Light::Shadows::Hard, Light::Shadows::Soft}) {
        sun->shadows = kind;
        draw();
        // The light goes towards +x, so the shadow of the box, 2 high, reaches from its side at x
        // = 1 to x = 3.
        EXPECT_LT(lightAt(2, 0), lightAt(-2, 0) * 0.7) << "the box stands between";
        EXPECT_EQ(lightAt(2, 2), lightAt(-2, 0));
        EXPECT_EQ(lightAt(-4.5f, -4.5f), lightAt(4.5f, 4.5f));
    }

    const std::function<void(bool)> switches[] = {
        [&](bool on) { sun->shadows = on ? Light::Shadows::None : Light::Shadows::Hard; },
        [&](bool on) { box->castsShadows = !on; }, [&](bool on) { ground->receivesShadows = !on; },
        [&](bool on) { box->material()->setShader(Shader::find(on ? "Particle" : "Standard")); }, // writes no depth
        [&](bool on) { sceneLighting().shadowDistance = on ? 15 : 100; }};
    // Each switch turned on takes the shadow away, and off brings it back, which the next one
    // relies on. A shadow distance of 15 does so because the camera is 20 above the ground.
    for (const auto& change : switches) {
        change(true);
        draw();
        EXPECT_EQ(lightAt(2, 0), lightAt(-2, 0)) << &change - switches;
        change(false);
        draw();
        EXPECT_LT(lightAt(2, 0), lightAt(-2, 0)) << &change - switches;
    }
}

TEST_F(Lights, ReachTheirLayersOnly) {
    putSun({0, -1, 0})->mask = LayerMask::of(kLayerRenderTarget);
    draw();
    const int dark = lightAt(0, 0);
    EXPECT_EQ(dark, 3 * 26); // ambient light alone
    putSun({0, -1, 0})->intensity = 0.4f;
    draw();
    EXPECT_GT(lightAt(0, 0), dark);
}

TEST_F(Lights, LampsFadeWithTheirRange) {
    Light* lamp = SceneObject::create("Lamp")->add<Light>();
    lamp->kind = Light::Kind::Point;
    lamp->range = 3;
    lamp->object()->setLocalPosition({0, 1, 0});
    draw();
    EXPECT_GT(lightAt(0, 0), lightAt(1, 0));
    EXPECT_GT(lightAt(1, 0), lightAt(2, 0));
    // The lamp hangs 1 above the ground, so this point is about 3.16 away, past the range of 3.
    EXPECT_EQ(lightAt(3, 0), 3 * 26);
}

TEST_F(Lights, LightmapsReplaceAmbientAndBakedLight) {
    Image map(1, 1);
    map.pixels = {255, 0, 0, 255};
    sceneLighting().lightmaps = {create<Texture>(map)};
    putSun({0, -1, 0})->bakedIndex = 0;
    ground->lightmap = 0;
    draw();
    // Red 1 * 0.5 gives 128; ambient light or the sun would add green and blue.
    EXPECT_EQ(at({0, 0, 0}), Color32(128, 0, 0));
    ground->lightmap = 1; // there is none
    draw();
    EXPECT_GT(at({0, 0, 0}).g, 0);
}

TEST_F(Lights, FogCoversWhatIsFar) {
    sceneLighting().fog = {.on = true, .color = {0, 0, 1}, .start = 15, .end = 19};
    put({3, 4, 0}, kGrey, "Standard");
    draw();
    // The ground is 20 below the camera, past the end; the top of the box at y = 5 is 15 below,
    // where the fog only starts.
    EXPECT_EQ(at({0, 0, 0}), Color32(0, 0, 255));
    EXPECT_THAT(at({3, 5, 0}), looksLike(26, 26, 26));
}

TEST_F(Lights, ThereIsASecondOneForThoseWhoAskForIt) {
    Globals::setVector("_staticDirLight2", {0, 1, 0, 0}); // to the light
    Globals::setColor("_staticDirColor2", {0, 1, 0});
    Globals::setNumber("_staticDirLight2I", 1);
    draw();
    EXPECT_EQ(at({0, 0, 0}).g, 26);
    ground->material()->setKeyword("DIR_LIGHT_2", true);
    draw();
    // Ambient 0.2 plus the light's 1, times 0.5, is 0.6 or 153.
    EXPECT_EQ(at({0, 0, 0}), Color32(26, 153, 26));
    // Globals outlast the test, so the light is put out again.
    Globals::setNumber("_staticDirLight2I", 0);
}
