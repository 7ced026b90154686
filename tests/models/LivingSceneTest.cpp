// What the game builds from this layer while it runs: villagers dressed from parts, targets merged from their pieces,
// portraits of living figures, and the dead that go limp. Each must look like what it is made of.
#include "platform/engine/Fields.h"
#include "platform/engine/Files.h"
#include "platform/engine/drawing/ClipAnimator.h"
#include "platform/engine/physics/Collider.h"
#include "platform/engine/physics/Physics.h"
#include "platform/engine/physics/RigidBody.h"
#include "platform/engine/resources/Resources.h"
#include "platform/engine/resources/Template.h"
#include "platform/engine/sound/AudioMixer.h"
#include "platform/skeletal/SkeletonAnimation.h"
#include "render/Components.h"
#include "render/model/GPUSkinRenderer.h"
#include "tests/TempFolder.h"
#include "tests/platform/engine/drawing/Stage.h"

#include <cstdlib>

using namespace engine;

// The least of the game's component that says who is to be put together in its place.
class VillagerMeshSetup : public Component {
public:
    int gender = 0;
    std::vector<std::string> components;
    std::vector<Ref<Clip>> animations;

    void visitFields(Fields& fields) override {
        fields("gender", gender);
        fields("components", components);
        fields("animations", animations);
    }
};

namespace {

using Names = std::vector<std::string>;

class LivingScene : public Stage {
protected:
    static constexpr int kWide = 480, kHigh = 480;

    RenderTexturePtr target = create<RenderTexture>(kWide, kHigh);

    void SetUp() override {
        Stage::SetUp();
        Files::setFolders(ZOL_DATA, folder_ / "own");
        ZOL::registerRenderComponents();
        sceneLighting().ambient = {{0.5f, 0.56f, 0.65f}, {0.42f, 0.46f, 0.54f}, {0.3f, 0.3f, 0.34f}};
        putSun({-0.55f, -0.62f, -0.42f})->color = {0.7f, 0.56f, 0.4f};
        camera->target = target;
        camera->size = 1.1f;
        camera->object()->setPose({0, 0.9f, 20}, Quaternion::euler(0, 180, 0)); // figures face +z
    }

    static const SceneObject& load(const std::string& name) {
        const Ref<Template> found = Resources::load<Template>(name);
        if (!found) throw std::runtime_error("there is no " + name);
        return *found->root();
    }

    // What the camera sees now. With the variable PICTURES set to a folder one can look at it too.
    Image look(const std::string& name) {
        camera->render();
        return keep(target->pixels(), name);
    }
    static Image keep(Image image, const std::string& name) {
        if (const char* folder = std::getenv("PICTURES")) {
            const QuenCore::Bytes png = writePng(image, false);
            std::ofstream(std::string(folder) + "/" + name + ".png", std::ios::binary)
                .write(reinterpret_cast<const char*>(png.data()), std::streamsize(png.size()));
        }
        return image;
    }

    // Shares of the picture: what shows anything at all, and what clearly differs between two.
    static float filled(const Image& image, const Rect& part = {0, 0, 1, 1}) {
        return share(image, part, [](const Color32& c) { return c.a > 0; });
    }
    static float difference(const Image& a, const Image& b) {
        int differ = 0;
        for (size_t i = 0; i < a.pixels.size(); i += 4) {
            int most = 0;
            for (size_t k = 0; k < 4; k++) most = std::max(most, std::abs(a.pixels[i + k] - b.pixels[i + k]));
            differ += most > 12;
        }
        return float(differ) / float(a.pixels.size() / 4);
    }
    template<class Test>
    static float share(const Image& image, const Rect& part, const Test& test) {
        int count = 0, all = 0;
        for (int y = int(part.y * float(image.height)); y < int(part.yMax() * float(image.height)); y++) {
            for (int x = int(part.x * float(image.width)); x < int(part.xMax() * float(image.width)); x++) {
                count += test(colorOf(image, x, y));
                all++;
            }
        }
        return float(count) / float(all);
    }

    static void pose(SceneObject* model, const std::string& clip, float time) {
        auto* animator = model->get<ClipAnimator>();
        animator->stop();
        ClipState* state = animator->find(clip);
        ASSERT_TRUE(state) << clip;
        state->enabled = true;
        state->time = time;
        animator->sample();
        state->enabled = false;
    }

private:
    TempFolder folder_;
};

// ---- a villager put together from parts

const std::string kParts = "CitySim/Villagers/Parts/";

std::string pathBelow(const SceneObject* bone, const SceneObject* top) {
    if (bone == top) return "";
    return bone->parent() == top ? bone->name : pathBelow(bone->parent(), top) + "/" + bone->name;
}

// The picture of a part within one that several parts share.
struct Place {
    MaterialPtr material;
    Rect area;
};

// The part's picture as it is, or copied into a corner of a larger one.
Place placeOf(const Texture& picture, bool isShared) {
    static TexturePtr whole, shared;
    const MaterialPtr material = create<Material>(*Resources::load<Material>("Materials/CitySim/Villagers/BaseMat"));
    if (!isShared) {
        whole = const_cast<Texture*>(&picture);
        material->setMainTexture(whole);
        return {material, {0, 0, 1, 1}};
    }
    const Image from = const_cast<Texture&>(picture).pixels();
    Image all(from.width * 2, from.height * 2);
    for (int y = 0; y < from.height; y++) {
        std::copy_n(from.at(0, y), from.width * 4, all.at(from.width, from.height + y));
    }
    shared = create<Texture>(all.width, all.height);
    shared->setPixels(all);
    shared->apply();
    material->setMainTexture(shared);
    return {material, {0.5f, 0.5f, 0.5f, 0.5f}};
}

MeshPtr mergeParts(const Names& parts, const std::vector<Matrix>& bindPoses, std::vector<MaterialPtr>& materials) {
    std::vector<Vector3> vertices, normals;
    std::vector<Vector2> uvs;
    std::vector<Color32> colors;
    std::vector<std::vector<std::uint32_t>> triangles(2);
    std::vector<Place> places;
    for (size_t n = 0; n < parts.size(); n++) {
        const auto* worn = Resources::load<Template>(kParts + parts[n])->root()->getBelow<SkinnedRenderer>();
        const Mesh& mesh = *worn->mesh;
        const TexturePtr picture = worn->material()->mainTexture();
        if (places.size() < 2) places.push_back(placeOf(*picture, places.size() == 1));
        const Place& place = places[n % 2];

        const auto first = std::uint32_t(vertices.size());
        for (const std::uint32_t corner : mesh.triangles()) triangles[n % 2].push_back(first + corner);
        vertices.insert(vertices.end(), mesh.vertices().begin(), mesh.vertices().end());
        normals.insert(normals.end(), mesh.normals().begin(), mesh.normals().end());
        colors.insert(colors.end(), mesh.colors().begin(), mesh.colors().end());
        for (const Vector2& uv : mesh.uv()) {
            uvs.push_back({place.area.x + uv.x * place.area.width, place.area.y + uv.y * place.area.height});
        }
    }
    auto merged = create<Mesh>();
    merged->setBindPoses(bindPoses);
    merged->setVertices(vertices);
    merged->setNormals(normals);
    merged->setUv(uvs);
    merged->setColors(std::span<const Color32>(colors));
    merged->setSubMeshCount(2);
    for (int i = 0; i < 2; i++) merged->setTriangles(triangles[size_t(i)], i);
    merged->upload(false);
    for (const Place& place : places) materials.push_back(place.material);
    return merged;
}

// The bones of the base model with its clips, and one mesh with a material for each of two pictures.
SceneObject* makeVillager(const SceneObject& base, const Names& parts) {
    const auto* skin = base.getBelow<ZOL::GPUSkinRenderer>(Inactive::Include);
    const SceneObject* boneRoot = skin->bones[0];
    SceneObject* villager = SceneObject::create("villager");
    SceneObject* bones = Scene::instantiate(boneRoot, villager);
    bones->name = boneRoot->name;

    SceneObject* drawn = SceneObject::create("villager", villager);
    std::vector<MaterialPtr> materials;
    drawn->add<MeshHolder>()->mesh = mergeParts(parts, skin->object()->get<MeshHolder>()->mesh->bindPoses(), materials);
    drawn->add<MeshRenderer>()->setMaterials(materials);
    auto* renderer = drawn->add<ZOL::GPUSkinRenderer>();
    for (const SceneObject* bone : skin->bones) renderer->bones.push_back(bones->find(pathBelow(bone, boneRoot)));

    auto* animator = villager->add<ClipAnimator>();
    for (const auto& state : base.getBelow<ClipAnimator>(Inactive::Include)->states()) {
        animator->add(state->clip, state->clip->name);
    }
    return villager;
}

const Names kDressed{"body_b", "hair_short_brown", "top_coat_rust", "legs_denim", "hat_cap", "extra_scarf"};

} // namespace

TEST_F(LivingScene, VillagersLookLikeTheirParts) {
    const SceneObject& base = load("CitySim/Villagers/male");
    SceneObject* villager = makeVillager(base, kDressed);
    SceneObject* apart = SceneObject::create("apart");
    for (const std::string& part : kDressed) {
        SceneObject* worn = Scene::instantiate(&load(kParts + part), apart);
        auto* animator = worn->add<ClipAnimator>();
        for (const auto& state : base.getBelow<ClipAnimator>(Inactive::Include)->states()) animator->add(state->clip);
    }
    Image before;
    for (const auto& [clip, time] : {std::pair{"idle", 0.0f}, {"walk", 0.3f}, {"cheer", 0.45f}}) {
        apart->setActive(false), villager->setActive(true);
        pose(villager, clip, time);
        const Image merged = look("villager_" + std::string(clip));
        apart->setActive(true), villager->setActive(false);
        for (SceneObject* worn : apart->children()) pose(worn, clip, time);
        const Image pieces = look("villager_apart_" + std::string(clip));
        EXPECT_GT(filled(merged), 0.1f) << clip;
        EXPECT_LT(difference(merged, pieces), 0.002f) << clip;
        if (!before.empty()) {
            EXPECT_GT(difference(merged, before), 0.02f) << "it moves";
        }
        before = merged;
    }
    // The node that draws is enough to place it.
    villager->setActive(true), apart->setActive(false);
    villager->child(1)->setPosition({0, 5, 0});
    EXPECT_EQ(filled(look("villager_away")), 0);
}

TEST_F(LivingScene, StrangersAreDressedAsTheirModelsSay) {
    ComponentType::add<VillagerMeshSetup>();
    Resources::unloadUnused(); // what was read before this type was known lacks it
    std::vector<SceneObject*> strangers;
    for (const char* name : {"trader", "refugee"}) {
        const SceneObject* stranger = Scene::instantiate(&load(std::string("CitySim/Units/") + name));
        const auto* setup = stranger->get<VillagerMeshSetup>();
        ASSERT_TRUE(setup && !setup->animations.empty()) << name;
        const SceneObject& base = load(setup->gender == 0 ? "CitySim/Villagers/male" : "CitySim/Villagers/female");
        SceneObject* dressed = makeVillager(base, setup->components);
        auto* animator = dressed->get<ClipAnimator>();
        for (const Ref<Clip>& clip : setup->animations) {
            ASSERT_TRUE(clip) << name;
            EXPECT_TRUE(animator->find(clip->name)) << clip->name;
        }
        pose(dressed, setup->animations.front()->name, 0);
        dressed->child(1)->setLocalPosition({strangers.empty() ? -0.45f : 0.45f, 0, 0});
        strangers.push_back(dressed);
    }
    const Image both = look("strangers");
    EXPECT_GT(filled(both, {0, 0, 0.5f, 1}), 0.1f);
    EXPECT_GT(filled(both, {0.5f, 0, 0.5f, 1}), 0.1f);
}

// ---- a target merged from its pieces

namespace {

using Skin = ZOL::GPUSkinRenderer;

// One mesh of all pieces but some, on the bones of the model, drawn by hand.
Skin* mergePieces(const SceneObject& source, SceneObject& model, const Names& without) {
    const std::vector<Skin*> pieces = source.getAllBelow<Skin>(Inactive::Include);
    std::vector<Mesh::Piece> chosen;
    std::vector<BoneWeight> weights;
    for (const Skin* piece : pieces) {
        if (std::ranges::find(without, piece->object()->name) != without.end()) continue;
        const MeshPtr mesh = piece->object()->get<MeshHolder>()->mesh;
        chosen.push_back({mesh, piece->object()->toWorld()});
        weights.insert(weights.end(), mesh->boneWeights().begin(), mesh->boneWeights().end());
    }
    std::vector<Matrix> bindPoses;
    for (const SceneObject* bone : pieces[0]->bones) bindPoses.push_back(bone->toLocal());

    SceneObject* merged = SceneObject::create("merged", &model);
    const MeshPtr mesh = Mesh::combine(chosen);
    mesh->setBoneWeights(weights);
    mesh->setBindPoses(bindPoses);
    merged->add<MeshHolder>()->mesh = mesh;
    merged->add<MeshRenderer>()->setMaterial(pieces[0]->object()->get<MeshRenderer>()->material());
    merged->get<MeshRenderer>()->setEnabled(false);
    auto* skin = merged->add<Skin>();
    skin->bones = model.getBelow<Skin>()->bones;
    skin->localBoneCalculation = true;
    return skin;
}

// Until the next frame, as the game draws them.
void drawByHand(Skin& skin, SceneObject& followed) {
    skin.EnableManualDraw(&followed, {});
    skin.onLateFrame();
    skin.SetVisible(false);
}

} // namespace

TEST_F(LivingScene, MergedTargetsLookLikeTheirPieces) {
    const SceneObject& source = load("Shooter/Targets/target_roamer");
    SceneObject* model = Scene::instantiate(&source);
    for (RigidBody* body : model->getAllBelow<RigidBody>()) body->setKinematic(true);
    model->setPose({0.2f, 0, 1}, Quaternion::euler(0, 25, 0));
    Skin* whole = mergePieces(source, *model, {});
    Skin* headless = mergePieces(source, *model, {"Head"});
    const std::vector<Skin*> pieces = model->getAllBelow<Skin>();
    SceneObject* root = model->find("WORLDSHJnt/ROOTSHJnt");
    ASSERT_TRUE(root);

    for (const float time : {0.0f, 0.5f}) {
        const auto showPieces = [&](bool shown) {
            for (size_t i = 0; i + 2 < pieces.size(); i++) pieces[i]->object()->get<MeshRenderer>()->setEnabled(shown);
        };
        const std::string when = time > 0 ? "_later" : "";
        pose(model, "attack", time);
        showPieces(true);
        const Image apart = look("target_apart" + when);
        showPieces(false);
        drawByHand(*whole, *root);
        const Image merged = look("target" + when);
        App::runFrame(0); // what was drawn by hand is forgotten
        EXPECT_GT(filled(merged), 0.1f);
        EXPECT_LT(difference(merged, apart), 0.002f);

        drawByHand(*headless, *root);
        const Image rest = look("target_headless" + when);
        App::runFrame(0);
        EXPECT_LT(filled(rest), filled(merged) - 0.01f);
        EXPECT_GT(filled(rest), filled(merged) * 0.7f);
    }
}

// ---- a portrait of a living figure

namespace {

void setLayer(SceneObject* top, int layer) {
    top->layer = layer;
    for (SceneObject* child : top->children()) setLayer(child, layer);
}

struct Sheet {
    Camera* camera;
    RenderTexturePtr texture = create<RenderTexture>(1024, 1024);

    Sheet() : camera(SceneObject::create("renderCam")->add<Camera>()) {
        camera->orthographic = true;
        camera->near = -15, camera->far = 15;
        camera->size = 0.35f;
        camera->mask = LayerMask::of(kLayerDynRenderTarget);
        camera->clear = Camera::Clear::Color;
        camera->target = texture;
        camera->setEnabled(false);
        camera->render();
    }
    static Rect slot(int index) {
        constexpr float side = 204 / 1024.0f;
        return {float(index % 5) * side, float(index / 5) * side, side, side};
    }
};

// Borrows a figure of the scene for one picture and puts it back as it was.
void takePortrait(Sheet& sheet, int slot, SceneObject* figure, const std::string& clip, float time) {
    SceneObject* drawn = figure->child(1);
    auto* animator = figure->get<ClipAnimator>();
    const auto ambient = sceneLighting().ambient;
    sceneLighting().ambient = Color(0.8f, 0.8f, 0.8f);
    SceneObject* parent = figure->parent();
    const bool wasActive = figure->isActive();
    const int layer = figure->layer;
    setLayer(figure, kLayerDynRenderTarget);
    figure->setParent(nullptr);
    figure->setActive(true);
    const Quaternion rotation = drawn->rotation();
    const Vector3 scale = drawn->localScale();
    drawn->setRotation(Quaternion::euler(0, 200, 0));
    drawn->setLocalScale(Vector3::one);
    const std::vector<MaterialPtr> materials = drawn->get<MeshRenderer>()->ownMaterials();
    const ShaderPtr shader = materials[0]->shader();
    for (const MaterialPtr& material : materials) material->setShader(Shader::find("Villager/Panel"));

    std::vector<ClipState*> playing;
    for (const auto& state : animator->states()) {
        if (std::exchange(state->enabled, false)) playing.push_back(state.get());
    }
    animator->setEnabled(false);
    ClipState* state = animator->find(clip);
    state->addLimit(figure);
    state->enabled = true;
    const float before = std::exchange(state->time, time);
    animator->sample();

    SceneObject* camera = sheet.camera->object();
    camera->setPose(drawn->position() + drawn->up() * 1.5f + drawn->forward(),
                    drawn->rotation() * Quaternion::euler(0, 180, 0));
    sheet.camera->viewport = Sheet::slot(slot);
    sheet.camera->render();

    animator->setEnabled(true);
    state->time = before;
    state->removeLimit(figure);
    state->enabled = false;
    for (ClipState* one : playing) one->enabled = true;
    figure->setParent(parent);
    figure->setActive(wasActive);
    for (const MaterialPtr& material : materials) material->setShader(shader);
    drawn->setLocalScale(scale);
    drawn->setRotation(rotation);
    setLayer(figure, layer);
    sceneLighting().ambient = ambient;
}

} // namespace

TEST_F(LivingScene, PortraitsBorrowLivingFigures) {
    const SceneObject& base = load("CitySim/Villagers/female");
    SceneObject* city = SceneObject::create("City");
    std::vector<SceneObject*> people;
    const Names hair{"hair_bun_black", "hair_long_red", "hair_short_grey"};
    for (int i = 0; i < 3; i++) {
        Names parts{"body_c", hair[size_t(i)], "top_shirt_orange", "legs_olive_dark"};
        people.push_back(makeVillager(base, parts));
        people.back()->setParent(city);
        people.back()->child(1)->setLocalPosition({float(i) * 0.7f - 0.7f, 0, 0});
        people.back()->get<ClipAnimator>()->find("walk")->enabled = true;
    }
    people[1]->setActive(false); // someone inside a house
    Sheet sheet;
    App::runFrame(0.3);
    const Image before = look("city_before");
    for (int i = 0; i < 3; i++) takePortrait(sheet, i * 7, people[size_t(i)], "talk", 0.4f * float(i));
    EXPECT_FALSE(people[1]->isActive());
    for (SceneObject* one : people) one->get<ClipAnimator>()->sample();
    EXPECT_LT(difference(look("city_after"), before), 0.001f);

    const Image portraits = keep(sheet.texture->pixels(), "portraits");
    for (int slot = 0; slot < 25; slot++) {
        const float there = filled(portraits, Sheet::slot(slot));
        const bool isTaken = slot % 7 == 0 && slot < 15;
        EXPECT_TRUE(isTaken ? there > 0.25f : there == 0) << slot << " " << there;
    }
    App::runFrame(0.3);
    EXPECT_GT(difference(look("city_later"), before), 0.02f) << "life goes on";
}

// ---- the dead

TEST_F(LivingScene, TheDeadGoLimp) {
    SceneObject* ground = SceneObject::create("Ground");
    ground->setPosition({0, -0.5f, 0});
    ground->add<BoxCollider>()->setSize({20, 1, 20});
    SceneObject* model = Scene::instantiate(&load("Shooter/Targets/target_roamer"));
    pose(model, "run", 0.2f);
    const std::vector<RigidBody*> bodies = model->getAllBelow<RigidBody>();
    for (Collider* collider : model->getAllBelow<Collider>()) {
        collider->setEnabled(collider->object()->get<RigidBody>()); // what shots hit is of no use any more
    }
    const auto named = [&](const std::string& name) {
        const auto found = std::ranges::find(bodies, name, [](const RigidBody* body) { return body->object()->name; });
        return found != bodies.end() ? *found : nullptr;
    };
    RigidBody* root = named("ROOTSHJnt");
    ASSERT_TRUE(root && named("shinL") && named("shinR") && named("neck"));
    root->addImpulse({0, 0, -60});
    named("chest")->addImpulse({20, 0, -60});

    float straightest = 180, mostBent = -180;
    for (int i = 0; i < 200; i++) {
        App::runFrame(0.02);
        if (i % 20 == 0) look("limp_" + std::to_string(i / 20));
        for (const char* side : {"L", "R"}) {
            const SceneObject* shin = named(std::string("shin") + side)->object();
            const Quaternion& bend = shin->localRotation();
            const float angle = 2 * std::atan(bend.x / bend.w) / kRadians;
            straightest = std::min(straightest, angle);
            mostBent = std::max(mostBent, angle);
        }
    }
    EXPECT_GT(straightest, -25) << "knees bend backwards only";
    EXPECT_GT(mostBent, 15);
    EXPECT_LT(named("neck")->position().y, 0.6f);
    for (const RigidBody* body : bodies) {
        EXPECT_GT(body->position().y, -0.05f) << body->object()->name;
        EXPECT_LT(distance(body->position(), root->position()), 1.3f) << body->object()->name;
    }
}

// ---- a mission, as the player sees it

TEST_F(LivingScene, MissionsHaveAStreetWithEnemiesAndAWeapon) {
    for (SceneObject* root : std::vector(Scene::roots())) {
        if (root != camera->object()) root->destroyNow(); // the level brings its light
    }
    SceneObject* level = Scene::instantiate(&load("Shooter/Levels/street"));
    ASSERT_TRUE(level->find("Factory") && level->find("regionAudio"));
    EXPECT_GT(level->find("Factory")->getAllBelow<MeshCollider>().size(), 2u);
    EXPECT_GT(level->find("regionAudio")->childCount(), 0);
    const auto hits = [](const Vector3& from, const Vector3& way) {
        const auto hit = Physics::castRay({from, way}, Physics::kAnyDistance, LayerMask::of(0));
        return hit ? hit->distance : -1;
    };
    EXPECT_NEAR(hits({0, 1.7f, 0}, {0, -1, 0}), 1.7f, 0.1f);
    EXPECT_NEAR(hits({0, 1.7f, 5}, {1, 0, 0}), 7.5f, 0.6f) << "the houses face the street";
    EXPECT_NEAR(hits({0, 1.7f, 5}, {-1, 0, 0}), 7.5f, 0.6f);

    const char* kinds[] = {"roamer", "runner", "brute", "digger", "roamer", "digger"};
    for (int i = 0; i < 6; i++) {
        SceneObject* enemy = Scene::instantiate(&load(std::string("Shooter/Targets/target_") + kinds[i]));
        for (RigidBody* body : enemy->getAllBelow<RigidBody>()) body->setKinematic(true);
        pose(enemy, i % 2 ? "walk" : "run", 0.3f * float(i));
        enemy->setPose({float(i * 3 % 7) - 3, 0, 5 + 3.5f * float(i)}, Quaternion::euler(0, 180 + 8 * float(i), 0));
    }
    camera->orthographic = false;
    camera->fieldOfView = 60;
    camera->near = 0.05f, camera->far = 200;
    camera->clear = Camera::Clear::Color;
    camera->object()->setPose({0, 1.7f, 0}, {});
    const Image street = look("mission_street");
    EXPECT_GT(filled(street), 0.8f);
    for (const char* held : {"Shooter/Weapons/rifle", "Shooter/Weapons/arms"}) {
        SceneObject* model = Scene::instantiate(&load(held), camera->object());
        model->setLocalPosition({0.12f, -0.16f, 0.3f});
        pose(model, held == std::string_view("Shooter/Weapons/arms") ? "rifle_idle" : "idle", 0);
    }
    EXPECT_GT(difference(look("mission"), street), 0.05f);

    // The camera that rides with the last bullet keeps it in the middle of its picture.
    SceneObject* ride = Scene::instantiate(&load("Shooter/KillCam/Camera"));
    auto* riding = ride->get<Camera>();
    ASSERT_TRUE(riding);
    for (const char* clip : {"intro", "flight", "impact"}) {
        for (const float time : {0.0f, 0.7f, 1.3f}) {
            pose(ride, clip, time);
            const Vector3 bullet = riding->worldToViewport({0, 0, 0});
            EXPECT_NEAR(bullet.x, 0.5f, 0.01f) << clip << time;
            EXPECT_NEAR(bullet.y, 0.5f, 0.01f) << clip << time;
            EXPECT_GT(bullet.z, 0) << clip << time;
            EXPECT_NE(riding->fieldOfView, 60) << clip << time;
        }
    }
}

// ---- beside the scene

TEST_F(LivingScene, NarratorsStandAndTalk) {
    skeletal::registerComponents();
    SceneObject* speaker = Scene::instantiate(&load("Narrative/medic"));
    auto* animation = speaker->get<skeletal::SkeletonAnimation>();
    ASSERT_TRUE(animation && animation->hasAnimation("idle") && animation->hasAnimation("talk"));
    camera->object()->setPose({5, 8.5f, -20}, {});
    camera->size = 8.5f;
    const Image silent = look("narrator");
    EXPECT_GT(filled(silent), 0.1f);
    animation->setAnimation(0, "talk", true);
    App::runFrame(0.05);
    EXPECT_GT(difference(look("narrator_talks"), silent), 0.001f);
}

TEST_F(LivingScene, TheMixerMufflesSounds) {
    const auto mixer = Resources::load<AudioMixer>("Mixers/SimpleMixer");
    ASSERT_TRUE(mixer && mixer->group("LowPass"));
    EXPECT_EQ(mixer->getFloat("cutOffFreq"), 22000);
    EXPECT_EQ(mixer->group("LowPass")->highGain(), 1);
    mixer->setFloat("cutOffFreq", 800);
    EXPECT_LT(mixer->group("LowPass")->highGain(), 0.1f);
}
