// What lies on the ground for one frame, and how a world is lit.
#include "core/Json.h"
#include "core/Reflect.h"
#include "platform/engine/drawing/SceneLighting.h"
#include "render/fx/DecalManager.h"
#include "render/scene/LightingUtils.h"
#include "tests/render/World.h"

using namespace ZOL;
using namespace engine;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class DecalsTest : public World {
protected:
    DecalManager& decals = *DecalManager::instance();
    MaterialPtr shadow = create<Material>(Shader::find("Flat"));

    DecalsTest() { shadow->name = "shadow"; }

    // The numbers of vertices in what is drawn, by mesh.
    static std::vector<size_t> shown() {
        std::vector<size_t> counts;
        for (const SceneObject* root : Scene::roots())
            if (root->name.starts_with("decalmesh_") && root->isActive())
                counts.push_back(root->get<MeshHolder>()->mesh->vertices().size());
        return counts;
    }
};

} // namespace

TEST_F(DecalsTest, ShareAFewMeshesAndLastForOneFrame) {
    for (const int count : {300, 1, 200}) {
        decals.startFrame();
        for (int i = 0; i < count; i++) decals.getMesh(*shadow).addFlatDecal({float(i), 0, 0}, {1, 0, 1});
        decals.endFrame();
        size_t all = 0;
        for (const size_t vertices : shown()) all += vertices;
        EXPECT_EQ(all, size_t(count) * 4);
        EXPECT_EQ(shown().size(), count > 166 ? 2u : 1u);
    }
    decals.startFrame();
    decals.endFrame();
    EXPECT_THAT(shown(), IsEmpty());

    for (SceneObject* root : std::vector(Scene::roots()))
        if (root->name.starts_with("decalmesh_")) root->destroyNow(); // another scene is loaded
    decals.startFrame();
    decals.getMesh(*shadow).addFlatDecal({}, {1, 0, 1});
    decals.endFrame();
    EXPECT_THAT(shown(), ElementsAre(4));

    LogLines log;
    decals.getMesh("nothing").addFlatDecal({}, {1, 0, 1});
    decals.getMesh("nothing");
    EXPECT_THAT(log.errors, ElementsAre("Couldn't load resource: nothing", "Failed to find decal material nothing"));
}

TEST_F(DecalsTest, LieOverTheLevelsGround) {
    // A floor with a step: higher from x = 0 on.
    SceneObject* level = SceneObject::create("Factory");
    for (const float x : {-5.0f, 5.0f}) {
        SceneObject* part = SceneObject::create("part", level);
        part->setLocalScale({10, 1, 10});
        part->setPosition({x, x > 0 ? -0.25f : -0.5f, 0});
        part->add<MeshCollider>()->setMesh(Mesh::cube());
    }
    decals.startFrame();
    decals.getMesh(*shadow).addMeshDecal({0, 0, 0}, 1);
    decals.endFrame();
    ASSERT_EQ(shown().size(), 1u);
    const Mesh& mesh = *Scene::find("decalmesh_0")->get<MeshHolder>()->mesh;
    bool hasLow = false, hasHigh = false;
    for (size_t i = 0; i < mesh.vertices().size(); i++) {
        const Vector3& place = mesh.vertices()[i];
        EXPECT_LE(std::max(std::abs(place.x), std::abs(place.z)), 1.001f);
        EXPECT_NEAR(mesh.uv()[i].x, place.x / 2 + 0.5f, 0.001f);
        hasLow |= std::abs(place.y - 0.01f) < 0.001f && mesh.colors()[i].a == 255;
        hasHigh |= std::abs(place.y - 0.26f) < 0.001f && mesh.colors()[i].a == 191;
    }
    EXPECT_TRUE(hasLow && hasHigh);
}

TEST_F(DecalsTest, WorldsAreLitByTheirRecordAndItsFile) {
    LogLines log;
    ClientCore::FileCache::addCachedFile("http://content/assets/streamingassets/light/dusk.jsn", QuenCore::bytesOf(R"(
        {"ambientColour": [0.5, 0.5, 0.5], "fogMode": "Linear", "fogStartDistance": 10, "fogEndDistance": 50})"));
    LightingUtils::GIInfo info;
    QuenCore::Json::reflectJson(*QuenCore::Json::decode(R"({"filePath": "light/dusk.jsn", "ambientIntensity": 2,
        "lightMap": ["nothing"], "enableDirLight2": true, "enableCustomFog": true, "customFogStart": 10,
        "customFogEnd": 50})")
                                     .object(),
                                info);
    std::vector<ResourcePtr> loaded;
    LightingUtils::loadGIInfo(&info, loaded);
    EXPECT_EQ(sceneLighting().ambient.sky, Color(1, 1, 1, 2));
    EXPECT_TRUE(sceneLighting().fog.on && sceneLighting().fog.end == 50);
    EXPECT_EQ(engine::Globals::vector("_staticDirLight2"), Vector4(0, 0, -1, 0));
    EXPECT_EQ(engine::Globals::vector("_staticFogComponents"), Vector4(-0.025f, 1.25f, 0, 0));
    EXPECT_THAT(loaded, IsEmpty());
    EXPECT_THAT(log.errors, ElementsAre("Couldn't load resource: nothing", "Invalid lightmap for: nothing"));
    LightingUtils::clearGIInfo();
    EXPECT_FALSE(sceneLighting().fog.on);
    EXPECT_TRUE(LightingUtils::featureEnabledDirLight2);
}
