// The shooter's figures as its missions use them: they walk by their clips, lose their heads, fall, lie, and return.
#include "shooter/model/ShooterModel.h"

#include "client/FileCache.h"
#include "content/LoadProxy.h"
#include "core/ASArray.h"
#include "platform/engine/App.h"
#include "platform/engine/Files.h"
#include "platform/engine/drawing/Camera.h"
#include "platform/engine/drawing/Display.h"
#include "platform/engine/drawing/Light.h"
#include "platform/engine/drawing/SceneLighting.h"
#include "platform/engine/physics/Physics.h"
#include "render/Components.h"

#include <gtest/gtest.h>

#include <cstdlib>

using namespace engine;
using namespace ZOL;

namespace {

constexpr int kFigures = 20; // the layer of a mission's figures
constexpr SFix kStep(1 / 30.0f);

class Figures : public testing::Test {
protected:
    // Scene, display and cache are global, so every test starts from an emptied scene and builds
    // ground, light and camera anew.
    Figures() {
        Scene::clear();
        Display::open({"", 480, 480, 1, false});
        startForTools(ZOL_DATA);
        FileCache::initCacheDir();
        for (const char* name : kNames) {
            const std::string path = std::string("assets/streamingassets/anims/target_") + name + ".jsn";
            // The clips are put into the cache under the address that the loader makes for them,
            // so they come from the disk and not over the network.
            FileCache::addCachedFile(LoadProxy::instance()->makeUrl("kUrlCDN", path),
                                     Files::read(ZOL_DATA "/../content/" + path));
        }
        // Figures don't collide with their own layer, so the parts of a falling body can't push
        // each other apart.
        Physics::ignoreContacts(kFigures, kFigures);
        SceneObject* ground = SceneObject::create("Ground");
        // The cube is 1 high around its middle, so its top lies at height 0, where the feet are.
        ground->setPosition({0, -0.5f, 0});
        ground->setLocalScale({30, 1, 30});
        ground->add<BoxCollider>();
        ground->add<MeshHolder>()->mesh = Mesh::cube();
        ground->add<MeshRenderer>()->setMaterial(create<Material>(Shader::find("Standard")));
        ground->get<MeshRenderer>()->material()->setMainColor({0.4f, 0.42f, 0.45f});
        auto* sun = SceneObject::create("Sun")->add<Light>();
        sun->object()->setLocalRotation(Quaternion::look({-0.5f, -0.7f, -0.6f}));
        sceneLighting().ambient = {{0.5f, 0.55f, 0.65f}, {0.4f, 0.45f, 0.5f}, {0.3f, 0.3f, 0.3f}};
        auto* camera = SceneObject::create("Camera")->add<Camera>();
        camera->clear = Camera::Clear::Color;
        camera->background = {0.2f, 0.25f, 0.3f};
        camera->fieldOfView = 34;
        camera->object()->setPose({2.2f, 1.7f, 3.8f}, Quaternion::euler(13, 205, 0));
        App::runFrame(0);
    }
    ~Figures() override { Scene::clear(); }

    static constexpr const char* kNames[] = {"roamer", "runner", "digger", "brute", "survivor_male", "survivor_female"};

    // Models are made on the fixture's common kitparts, which lets copies of one figure share
    // their meshes.
    std::shared_ptr<ShooterModel> make(const std::string& name) {
        const auto model = std::make_shared<ShooterModel>(kitparts);
        EXPECT_TRUE(model->create("Shooter/Targets/target_" + name, {{"target_" + name}}, nullptr, kFigures));
        model->merge("full", {}, nullptr);
        // Parts without a body of their own become triggers, so they don't hold anything up; those
        // with one stay solid and can come to lie on the ground.
        for (const engine::Ref<Collider>& collider : model->getColliderArr()) // as targets do
            if (!collider->object()->get<RigidBody>()) collider->isTrigger = true;
        return model;
    }

    // Into the folder that the environment names, to be looked at.
    static Image look(const std::string& name) {
        if (const char* folder = std::getenv("ZOL_PICTURES"))
            Files::write(std::string(folder) + "/" + name + ".png", Display::png());
        return Display::picture();
    }
    // The model moves first and the frame is drawn after it, by the same step. As kStep is rounded
    // down, 15 steps stay just short of half a second and a sixteenth is made.
    static void run(ShooterModel& model, float seconds) {
        for (float time = 0; time < seconds; time += float(kStep)) {
            model.update(kStep);
            App::runFrame(float(kStep));
        }
    }
    // The share of pixels whose first two channels together differ by more than 24, which lets
    // small differences in shading pass. Both pictures must have the same size, as one index runs
    // through both.
    static float difference(const Image& a, const Image& b) {
        int differ = 0;
        for (std::size_t i = 0; i < a.pixels.size(); i += 4)
            differ += std::abs(a.pixels[i] - b.pixels[i]) + std::abs(a.pixels[i + 1] - b.pixels[i + 1]) > 24;
        return float(differ) / float(a.pixels.size() / 4);
    }

    KitpartRenderersPtr kitparts = std::make_shared<KitpartRenderers>();
};

} // namespace

TEST_F(Figures, TheDeadLieAndComeAgain) {
    for (const std::string name : kNames) {
        const auto model = make(name);
        model->playAnimCrossFade("idle", "idle");
        run(*model, 0.5f);
        const Image before = look(name + "_new");

        model->playAnimCrossFade("run", "run");
        run(*model, 0.4f);
        // From here the body is moved by physics, so the loop below runs frames without updating
        // the model by its clips.
        model->setPhysicsEnabled(true);
        for (const engine::Ref<RigidBody>& body : model->getRigidBodies()) {
            // The second push is given at a point and slightly sideways, so the body can also
            // twist as it falls.
            if (body->object()->name == "ROOTSHJnt") body->addImpulse({0, 0, -45});
            if (body->object()->name == "chest") body->addImpulse({4, 0, -40}, {0.1f, 1.3f, 0.2f});
        }
        // Three seconds, time enough to come to rest.
        for (int i = 0; i < 90; i++) {
            App::runFrame(1 / 30.0);
            if (i == 10 || i == 20 || i == 40) look(name + "_falls" + std::to_string(i));
        }
        const Image lying = look(name + "_dead");
        // Checked in two ways: the head must be low, and the picture must really have changed,
        // which a figure that moves without being drawn wouldn't achieve.
        EXPECT_LT(model->findBone("head")->position().y, 0.6f) << name;
        EXPECT_GT(difference(lying, before), 0.03f) << name;

        // Its body is cleared away, loses its head once more, and is used for somebody else.
        model->merge("decapitated", {}, ASArray::make({"Head"}).get());
        App::runFrame(0);
        look(name + "_headless");
        model->getRenderer()->enableTransparency(true);
        // Left nearly invisible on purpose: the comparison at the end succeeds only if the reuse
        // also restores the opacity.
        model->getRenderer()->setOpacity(0.1f);
        model->setVisible(false);
        model->setVisible(true);
        EXPECT_TRUE(model->switchToMerge("full"));
        model->reset();
        // The fall has carried the figure away, so it is put back to the origin, or the pictures
        // couldn't match.
        model->getModel()->setPose({}, {});
        model->playAnimCrossFade("idle", "idle");
        // As long as before the first picture, so that both show the same moment of the clip.
        run(*model, 0.5f);
        EXPECT_LT(difference(look(name + "_again"), before), 0.002f) << name;
        // Must go before the next name, or two figures would stand in its pictures.
        model->destroy();
    }
}

// A round of a walk leads as far as its table says, however the frames fall; a stretched one ends where it should.
TEST_F(Figures, ClipsLeadTheWay) {
    const auto model = make("roamer");
    // Adds up the movement that the clips ask for, fetched after each update. The figure itself
    // isn't moved here, and no frame is run.
    const auto walked = [&](int frames) {
        Vector3 whole, moved;
        Quaternion turned;
        for (int i = 0; i < frames; i++) {
            model->update(kStep);
            model->getRootMovement(moved, turned);
            whole += moved;
        }
        return whole;
    };
    model->playAnimCrossFade("run", ShooterModel::kFadeTime, "run", 2.4f);
    // About ten seconds at 2.4 per second make 24. The tolerance covers the rounded step and the
    // fading in.
    EXPECT_NEAR(walked(300).z, 24, 0.2f);
    // Changes the speed of the running clip without starting it again: half the speed, half the
    // way.
    model->updateAnimMagnitude(1.2f);
    EXPECT_NEAR(walked(300).z, 12, 0.2f);

    const Vector3 wall{0, 1.7f, 0.4f};
    ASSERT_TRUE(model->playAnimRootControl("climbUp", false, true, false, wall));
    Vector3 climbed, moved;
    Quaternion turned;
    // Waits at most three seconds for the first movement that isn't zero. The climb is handed over
    // in one piece, so this single value must already have the full height of the wall.
    for (int i = 0; i < 90 && climbed == Vector3::zero; i++) {
        model->update(kStep);
        model->getRootMovement(climbed, turned);
    }
    EXPECT_NEAR(climbed.y, wall.y, 0.01f);
    // The clip gives up control of the root together with that movement.
    EXPECT_FALSE(model->isSpecialRootActive());
}

// All copies share what they are merged to, and hand themselves back when whoever took them forgets them.
TEST_F(Figures, CopiesShareTheirMesh) {
    const auto one = make("roamer"), other = make("roamer");
    // The same pointer, not just equal meshes: the merge is done once in the common kitparts.
    EXPECT_EQ(one->getRenderer()->mesh(), other->getRenderer()->mesh());
    // Switching finds merges made before; it doesn't make one.
    EXPECT_FALSE(one->switchToMerge("unknown"));

    const auto* thief = reinterpret_cast<const BaseTarget*>(one.get());
    other->Steal(thief);
    // While it is taken, a model refuses clips from its former user.
    EXPECT_FALSE(other->playAnim("idle"));
    other->update(kStep);
    // One update doesn't end the hold, so the thief has time to call Steal again; after a second
    // one without that the model is free.
    EXPECT_TRUE(other->IsStolen());
    other->update(kStep);
    EXPECT_TRUE(other->playAnim("idle"));
}
