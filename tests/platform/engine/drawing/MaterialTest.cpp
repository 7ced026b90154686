/*
 * Sets values, keywords and shaders on materials and checks what look() makes of them, without
 * drawing anything. A value is sought in the material first, then among the globals, then in the
 * defaults. Globals and sceneLighting() are shared by the tests, so those that change them switch
 * the light or fog off again at the end.
 */
#include "platform/engine/drawing/Material.h"
#include "platform/engine/drawing/SceneLighting.h"

#include <gtest/gtest.h>

using namespace engine;

TEST(Material, OwnValuesBeatGlobalOnesBeatDefaults) {
    Material material(Shader::find("Custom/gpuskin_card"));
    EXPECT_EQ(material.number("_opacity"), 1);
    EXPECT_EQ(material.look().main.secondColor, Vector3::zero);

    Globals::setVector("_staticDirLight2", {0, 2, 0, 0});
    Globals::setColor("_staticDirColor2", {1, 0.5f, 0});
    Globals::setNumber("_staticDirLight2I", 2);
    // The direction comes out with length 1, and the colour is multiplied by the strength: (1,
    // 0.5, 0) * 2.
    EXPECT_EQ(material.look().main.secondDirection, Vector3::up);
    EXPECT_EQ(material.look().main.secondColor, Vector3(2, 1, 0));
    EXPECT_EQ(Globals::number("_staticDirLight2I"), 2);

    material.setNumber("_staticDirLight2I", 4);
    // Only the strength is the material's own; the colour still comes from the global one.
    EXPECT_EQ(material.look().main.secondColor, Vector3(4, 2, 0));
    EXPECT_EQ(Globals::vector("_neverSet").x, 0);
    Globals::setNumber("_staticDirLight2I", 0);
}

TEST(Material, KeepsItsValuesWhenTheShaderChanges) {
    Material material(Shader::find("Unit"));
    const ShaderPtr old = material.shader();
    material.setColor("_flashColor", {1, 1, 0});
    material.setNumber("_city", 7);
    EXPECT_TRUE(material.has("_flashColor"));
    EXPECT_TRUE(material.look().isOutlined);

    material.setShader(Shader::find("Skinned"));
    // has() goes by the shader, color() by the stored values, so a value the present shader
    // doesn't know waits for one that does.
    EXPECT_FALSE(material.has("_flashColor"));
    EXPECT_EQ(material.look().main.addColor, Vector3::zero);
    EXPECT_EQ(material.color("_flashColor"), Color(1, 1, 0));

    material.setShader(nullptr); // a missing one changes nothing
    material.setShader(old);
    EXPECT_EQ(material.look().main.addColor, Vector3(1, 1, 0));
    EXPECT_EQ(material.number("_city"), 7);
    EXPECT_EQ(Shader::find("Nowhere"), nullptr);
    EXPECT_EQ(Material(nullptr).shader()->name, "Standard");
}

TEST(Material, FiguresTurnSeeThroughAndBack) {
    Material material(Shader::find("Skinned"));
    EXPECT_FALSE(material.look().state.blends());
    EXPECT_EQ(material.drawnQueue(), 2000);

    material.setNumber("_SrcBlend", 5);
    material.setNumber("_DstBlend", 10);
    material.setNumber("_opacity", 0.25f);
    material.queue = 3000;
    EXPECT_TRUE(material.look().state.blends());
    EXPECT_TRUE(material.look().state.writesDepth);
    EXPECT_EQ(material.look().main.alphaBase, 0.25f);

    material.setNumber("_SrcBlend", 1);
    material.setNumber("_DstBlend", 0);
    // -1 hands the queue back to the shader. The opacity is still 0.25, but counts only while the
    // material blends.
    material.queue = -1;
    EXPECT_FALSE(material.look().state.blends());
    EXPECT_EQ(material.look().main.alphaBase, 1);
    EXPECT_EQ(material.drawnQueue(), 2000);
}

TEST(Material, FogComesFromTheSceneOrTheKeyword) {
    Material material(Shader::find("Building"));
    // The share of its own colour that a thing keeps; look() is asked each time, to take in the
    // latest settings.
    const auto shareAt = [&material](float distance) {
        const MaterialBlock& block = material.look().main;
        return clamp01(distance * block.fogSlope + block.fogStart);
    };
    EXPECT_EQ(shareAt(1000), 1);
    sceneLighting().fog = {.on = true, .color = {0.5f, 0, 0}, .start = 10, .end = 30};
    EXPECT_FLOAT_EQ(shareAt(10), 1);
    // The slope is -1 / (30 - 10) = -0.05 and the start 1.5, so 20 keeps 0.5.
    EXPECT_FLOAT_EQ(shareAt(20), 0.5f);
    EXPECT_FLOAT_EQ(shareAt(30), 0);
    EXPECT_EQ(material.look().main.fogColor, Vector3(0.5f, 0, 0));

    Globals::setVector("_staticFogComponents", {-0.025f, 1.25f, 0, 0});
    material.setKeyword("CUSTOM_FOG", true);
    EXPECT_FLOAT_EQ(shareAt(10), 1);
    EXPECT_FLOAT_EQ(shareAt(50), 0);
    EXPECT_EQ(material.look().main.fogColor, Vector3::zero);
    sceneLighting().fog = {};

    Globals::setNumber("_fogEnd", 10);
    material.setKeyword("TEST_FOG", true);
    EXPECT_FLOAT_EQ(shareAt(15), 0);
    Globals::setNumber("_fogEnd", 20); // a maker pulls at it
    // Both keywords are set and TEST_FOG wins: (20 - 15) / 20 = 0.25, where the other fog would
    // leave 0.875.
    EXPECT_FLOAT_EQ(shareAt(15), 0.25f);
    Globals::setNumber("_fogEnd", 0);
}
