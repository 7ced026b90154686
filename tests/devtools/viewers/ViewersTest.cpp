#include "devtools/viewers/CollisionVis.h"
#include "devtools/viewers/MovieClipsExplorer.h"
#include "devtools/viewers/SceneScripts.h"
#include "devtools/viewers/TestAssetBundle.h"
#include "platform/engine/Files.h"
#include "platform/engine/drawing/MeshRenderer.h"
#include "platform/engine/physics/Collider.h"
#include "tests/LogLines.h"
#include "tests/TempFolder.h"
#include "tests/platform/engine/GltfWriter.h"
#include "tests/platform/engine/SceneFixture.h"
#include "tests/platform/engine/Zip.h"

#include <filesystem>

using namespace ZOL;
using namespace engine;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class ViewersTest : public EmptyScene {
protected:
    ViewersTest() : before(std::filesystem::current_path()) { std::filesystem::current_path(folder / ""); }
    ~ViewersTest() override { std::filesystem::current_path(before); }

    TempFolder folder;
    const std::filesystem::path before;
};

TEST_F(ViewersTest, MarkersHaveTheShapesOfColliders) {
    const std::string shape = R"("nodes": [{"name": "a"}], "scenes": [{"nodes": [0]}])";
    for (const char* name : {"Capsule", "Cube", "Sphere"})
        Files::write(folder / "resources/Tests/CollisionMarker/CollisionMarker" + std::string(name) + ".gltf",
                     QuenCore::bytesOf(GltfWriter().file(shape)));
    Files::setFolders(folder / "", folder / "own");

    SceneObject* model = SceneObject::create("model");
    SceneObject* limb = SceneObject::create("limb", model);
    auto* ball = limb->add<SphereCollider>();
    ball->setRadius(2);
    auto* box = limb->add<BoxCollider>();
    box->setCenter({0, 0.5f, 0});
    box->setSize({2, 1, 4});
    auto* capsule = model->add<CapsuleCollider>();
    capsule->setRadius(0.5f);
    capsule->setHeight(3);
    capsule->setAxis(2);
    model->add<MeshCollider>(); // of no simple shape

    const auto markers = CollisionVis::create(*model, true);
    ASSERT_EQ(markers.size(), 3u) << "capsules first, then boxes, then balls";
    EXPECT_EQ(markers[0]->localScale(), Vector3(1, 1.5f, 1));
    EXPECT_NEAR(dot(markers[0]->up(), Vector3::forward), 1, 1e-5f) << "it lies along z";
    EXPECT_EQ(markers[1]->localScale(), Vector3(2, 1, 4));
    EXPECT_EQ(markers[1]->localPosition(), Vector3(0, 0.5f, 0));
    EXPECT_EQ(markers[2]->localScale(), Vector3(4, 4, 4));
    for (const auto& marker : markers) EXPECT_EQ(marker->name, "ColliderVis");
}

TEST_F(ViewersTest, PicturesBeyondTheirBorderAreNoticedForGood) {
    SceneObject* thing = SceneObject::create("thing");
    const MeshPtr mesh = create<Mesh>();
    thing->add<MeshHolder>()->mesh = mesh;
    mesh->setUv(std::vector<Vector2>{{0, 0}, {1, 1}});
    auto* check = thing->add<CheckUVs>();
    runFrame();
    EXPECT_FALSE(check->hasInvalidUVs) << "the border itself belongs to it";
    mesh->setUv(std::vector<Vector2>{{0.5f, 1.01f}});
    runFrame();
    EXPECT_TRUE(check->hasInvalidUVs);
    mesh->setUv(std::vector<Vector2>{{0.5f, 0.5f}});
    runFrame();
    EXPECT_TRUE(check->hasInvalidUVs);
    EXPECT_EQ(check->maxUV, Vector2(0.5f, 0.5f));
}

TEST_F(ViewersTest, AnotherFogLeavesTheSkyAsItWas) {
    auto* light = SceneObject::create("tools")->add<CharacterLightEditor>();
    light->enableCustomFog = true;
    runFrame();
    EXPECT_EQ(Globals::number("_fogEnd"), 300);
    light->enableCustomFog = false;
    runFrame();
    EXPECT_EQ(Globals::number("_fogEnd"), Globals::number("_fogStart"))
        << "skies have this fog whenever it has a range";
}

TEST_F(ViewersTest, ClipsAreFoundByTheirNames) {
    const auto top = std::make_shared<NodeInfo>("Stage", true);
    for (const char* name : {"btn_Play", "title", "btn_stop"}) top->AddChild(std::make_shared<NodeInfo>(name));
    top->AddChild(nullptr);
    const NodeInfo &first = *top->FirstChild(), &last = *top->LastChild();
    EXPECT_EQ(first.NextSibling()->name, "title");
    EXPECT_EQ(first.PrevSibling(), nullptr);
    EXPECT_EQ(last.NextSibling(), nullptr);
    EXPECT_EQ(last.PrevSibling()->name, "title");
    EXPECT_EQ(first.LastSibling(), &last);
    EXPECT_EQ(last.MyIndex(), 2);
    EXPECT_TRUE(!top->NextSibling() && !top->PrevSibling() && !top->LastSibling());

    top->HighlightByName("PLAY");
    EXPECT_TRUE(first.highlight && !last.highlight && !top->highlight);
    top->HighlightByName("");
    EXPECT_FALSE(first.highlight);
}

TEST_F(ViewersTest, TellsWhatBundlesHold) {
    LogLines log;
    const auto check = [](const char* names) {
        auto* object = SceneObject::create("check");
        object->setActive(false); // it looks when it is switched on
        object->add<TestAssetBundle>()->assetName = names;
        object->setActive(true);
    };
    check("Tank");
    EXPECT_THAT(log.takeErrors(), ElementsAre("Missing bundle_hash.jsn file"));

    const std::string model = R"("nodes": [{"name": "a"}], "scenes": [{"nodes": [0]}])";
    Files::write(folder / "bundle_hash.jsn",
                 QuenCore::bytesOf(R"({"bundles/tank": "built/bundles/ab12", "bundles/truck": "gone"})"));
    Files::write(folder / "AssetBundles/ab12", zip({{"Tank.gltf", GltfWriter().file(model)}, {"z.txt", "x"}}, true));
    check("Tank, Truck,truck");
    EXPECT_THAT(log.warnings,
                ElementsAre("Loaded asset bundle AssetBundles//ab12 with 2 assets", " Resource = Tank type Template"));
    EXPECT_THAT(log.takeErrors(), ElementsAre("Failed to find bundles/ truck in bundle_hash.jsn file",
                                              "Failed to load AssetBundles/gone as asset bundle"));
}

} // namespace
