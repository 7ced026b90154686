// The shooter moves its targets by tables and over ground that lie in files of their own: they must fit the models.
#include "core/Convert.h"
#include "core/Json.h"
#include "platform/engine/Files.h"
#include "platform/engine/drawing/ClipAnimator.h"
#include "platform/engine/drawing/MeshRenderer.h"
#include "platform/engine/physics/Physics.h"
#include "platform/engine/resources/AssetFiles.h"
#include "platform/engine/resources/AssetStore.h"
#include "platform/engine/resources/Resources.h"
#include "platform/engine/resources/Template.h"
#include "render/Components.h"
#include "tests/TempFolder.h"
#include "tests/platform/engine/SceneFixture.h"

using namespace engine;

namespace {

// Registers the render components and points Files at the data before a test loads anything. The
// second folder lies inside a temporary one owned by the fixture; as a member, it is built before
// the constructor's body uses it.
class TargetModels : public EmptyScene {
protected:
    TargetModels() {
        ZOL::registerRenderComponents();
        Files::setFolders(ZOL_DATA, folder_ / "own");
    }

    // Keeps the list's order and length. Callers index the result unchecked, so an rMove needs at
    // least three numbers and an rRot four.
    static std::vector<float> numbers(const QuenCore::Value& list) {
        std::vector<float> all;
        for (const QuenCore::Value& number : *list.array()) all.push_back(QuenCore::Convert::toFloat(number));
        return all;
    }

private:
    TempFolder folder_;
};

} // namespace

TEST_F(TargetModels, GoWhereTheirTablesSay) {
    const auto models = Resources::templatesIn("Shooter/Targets");
    EXPECT_FALSE(models.empty());
    for (const Ref<Template>& model : models) {
        const std::string file = ZOL_DATA "/../content/assets/streamingassets/anims/" + model->name + ".jsn";
        const auto table = QuenCore::Json::decode(Files::readText(file)).object();
        const SceneObject* target = Scene::instantiate(model->root());
        const SceneObject* root = target->find(table->get("root").text());
        auto* animator = target->get<ClipAnimator>();
        // A failure here leaves the whole test, so the models after the first broken one are not
        // checked.
        ASSERT_TRUE(root && animator) << model->name;
        for (const auto& [clip, entry] : *table->get("anims").object()) {
            ClipState* state = animator->find(clip);
            ASSERT_TRUE(state) << model->name << " has no clip " << clip;
            // Sampling at the full length gives the pose in which the clip ends. Clamp holds it
            // there, where a repeating mode could fold that time back to the start. The state is
            // switched off afterwards so that it doesn't mix into the next clip's pose.
            state->enabled = true;
            state->wrap = Wrap::Clamp;
            state->time = state->length();
            animator->sample();
            state->enabled = false;

            const std::vector<float> way = numbers(entry.object()->get("rMove"));
            EXPECT_LT(distance(root->localPosition(), {way[0], way[1], way[2]}), 0.001f) << model->name << " " << clip;
            // Without an rRot the root is held against a default Quaternion.
            Quaternion turn;
            if (const QuenCore::Value& given = entry.object()->get("rRot"); !given.isNull()) {
                const std::vector<float> q = numbers(given);
                turn = {q[0], q[1], q[2], q[3]};
            }
            EXPECT_LT(angle(root->localRotation(), turn), 0.5f) << model->name << " " << clip;
        }
        // What the tables mean to the game: x to the right, y up, z ahead.
        const auto leads = [&](const char* clip, int axis) {
            // Axis 0 is x, 1 is y and 2 is z. With an rMove of [0, 1.2, 0], climbUp gives 1.2 on
            // axis 1 and passes its limit of 0.5. The lookup is unchecked, so each model's table
            // must hold the clips named below.
            return numbers(table->get("anims").object()->get(clip).object()->get("rMove"))[size_t(axis)];
        };
        EXPECT_LT(leads("strafeLeft", 0), 0);
        EXPECT_GT(leads("strafeRight", 0), 0);
        EXPECT_GT(leads("climbUp", 1), 0.5f);
        EXPECT_LT(leads("jumpDown", 1), -0.5f);
        EXPECT_GT(leads("crawlUnder", 2), 0.5f);
    }
}

TEST_F(TargetModels, WalkWhereNothingStands) {
    Scene::instantiate(Resources::load<Template>("Shooter/Levels/street")->root());
    const auto files =
        std::make_shared<AssetStore>(std::make_unique<FolderFiles>(ZOL_DATA "/nav"), AssetStore::Names::Whole);
    const auto ground = Resources::as<Template>(files->load("street.glb"));
    ASSERT_TRUE(ground);
    // The ground is loaded but not instantiated: the rays are meant for the level, and the
    // vertices serve as world positions with no transform applied.
    const Mesh& mesh = *ground->root()->getBelow<MeshHolder>()->mesh;
    const auto corners = mesh.triangles();
    EXPECT_GT(corners.size(), 1000u);
    constexpr float kTall = 1.6f;
    for (size_t i = 0; i + 2 < corners.size(); i += 3) {
        const auto& all = mesh.vertices();
        const Vector3 middle = (all[corners[i]] + all[corners[i + 1]] + all[corners[i + 2]]) / 3;
        // Bare ground at the mesh's height lies 1.6 below the start, and 1.4 to 1.8 passes. A box
        // 0.5 high would give 1.1 and fail, as would ground 0.3 too low with 1.9. Only the
        // triangle's middle is probed.
        const auto hit = Physics::castRay({middle + Vector3{0, kTall, 0}, -Vector3::up});
        ASSERT_TRUE(hit) << middle.x << " " << middle.z;
        EXPECT_NEAR(hit->distance, kTall, 0.2f) << middle.x << " " << middle.z << " " << hit->object()->name;
    }
}
