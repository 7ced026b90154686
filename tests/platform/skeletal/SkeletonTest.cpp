#include "platform/skeletal/SkeletonAnimation.h"

#include "platform/engine/App.h"
#include "platform/engine/Files.h"
#include "platform/engine/Scene.h"
#include "platform/engine/drawing/Camera.h"
#include "platform/engine/drawing/Display.h"
#include "platform/engine/resources/Resources.h"
#include "platform/engine/resources/Template.h"

#include "core/ASObject.h"
#include "core/Errors.h"
#include "tests/TempFolder.h"

#include <gtest/gtest.h>

namespace skeletal {
namespace {

constexpr const char* kFigure = R"({
    "bones": [{"name": "root", "x": 5, "y": 5}, {"name": "arm", "parent": "root", "x": 2, "rot": 90, "scale": 2}],
    "parts": [{"bone": "root", "image": "red", "w": 4, "h": 4}, {"bone": "arm", "image": "blue", "x": 1, "w": 1, "h": 1}],
    "animations": {"wave": {"length": 2, "bones": {"arm": [[0, {}], [2, {"rot": 90, "x": 2}]]},
                            "parts": {"0": [[1, null]]}}}})";

constexpr const char* kModel = R"({"asset": {"version": "2.0"}, "scenes": [{"nodes": [0]}], "nodes": [
    {"name": "Figure", "extras": {"components": [{"type": "SkeletonAnimation", "skeleton": "figure.json"}]}}]})";

TEST(SkeletonTest, BonesBlendAndPicturesStep) {
    const auto skeleton = Skeleton::parse(kFigure);
    Pose pose;
    const auto arm = [&] { return pose.bones[1].apply({1, 0}); };
    skeleton->pose(nullptr, 0, pose);
    EXPECT_EQ(arm(), engine::Vector2({7, 7}));
    skeleton->pose(skeleton->find("wave"), 2, pose);
    EXPECT_EQ(arm(), engine::Vector2({7, 5}));
    EXPECT_EQ(*pose.images[0], "");
    skeleton->pose(skeleton->find("wave"), 0.99f, pose);
    EXPECT_EQ(*pose.images[0], "red");
    EXPECT_NEAR(pose.bones[1].tx, 7.99f, 1e-4f);
    EXPECT_EQ(skeleton->find("run"), nullptr);
}

TEST(SkeletonTest, BrokenFilesAreRefused) {
    for (const char* text : {"", "[]", R"({"bones": 1})", R"({"bones": [{"name": "a", "parent": "b"}]})",
                             R"({"parts": [{"bone": "none"}]})",
                             R"({"bones": [{"name": "a"}], "animations": {"x": {"bones": {"a": [[0]]}}}})"})
        EXPECT_THROW(Skeleton::parse(text), QuenCore::Error) << text;
}

TEST(SkeletonTest, AFigurePlaysAndKeepsItsPoseWhenSwitchedOff) {
    const TempFolder folder;
    const auto write = [&](const std::string& name, QuenCore::ByteView file) {
        engine::Files::write(folder / ("resources/" + name), file);
    };
    const auto paint = [&](const std::string& name, const QuenCore::Bytes& color) {
        engine::Image image(1, 1);
        image.pixels = color;
        write(name, writePng(image));
    };
    write("figure.json", QuenCore::bytesOf(kFigure));
    write("figure.gltf", QuenCore::bytesOf(kModel));
    paint("red.png", {255, 0, 0, 255});
    paint("blue.png", {0, 0, 255, 255});
    registerComponents();
    engine::Files::setFolders(folder / "", folder / "own");
    engine::Display::open({"", 100, 100, 1, false});
    auto* eye = engine::SceneObject::create("Eye");
    eye->setPosition({5, 5, -1});
    auto* camera = eye->add<engine::Camera>();
    camera->orthographic = true;
    camera->size = 5;
    auto* object = engine::Scene::instantiate(engine::Resources::load<engine::Template>("figure")->root());
    auto* figure = object->get<SkeletonAnimation>();
    figure->setAnimation(0, "wave", false);
    const auto pixel = [](int x, int y) {
        const engine::Image picture = engine::Display::picture();
        const std::uint8_t* p = picture.at(x, y);
        return p[0] > 100 ? "red" : p[2] > 100 ? "blue" : "black";
    };
    engine::App::runFrame(0.1);
    EXPECT_STREQ(pixel(50, 50), "red");
    EXPECT_STREQ(pixel(72, 72), "blue");
    engine::App::runFrame(1);
    EXPECT_STREQ(pixel(50, 50), "black");
    figure->setAnimationName("wave");
    figure->setEnabled(false);
    engine::App::runFrame(5);
    EXPECT_STREQ(pixel(50, 50), "red");
    EXPECT_TRUE(figure->hasAnimation("wave"));
    object->destroyNow();
    eye->destroyNow();
}

} // namespace
} // namespace skeletal
