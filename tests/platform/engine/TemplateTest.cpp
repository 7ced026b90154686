/*
 * Builds small glTF files as text, loads them through the resource system and checks the trees of
 * objects, meshes, cameras, lights, clips, skins and components that come out. A test joins raw
 * strings with the accessor numbers it got from the writer, and hands the result to the fixture's
 * load, which stores it as a resource and returns the root of the tree. glTF and the engine differ
 * in the sign of x, so expected positions are those of the file with x negated. A component type
 * has to be registered before a file that names it is loaded. Messages are part of the result:
 * some tests want none, others an exact set.
 */
#include "platform/engine/resources/Template.h"
#include "core/Errors.h"
#include "platform/engine/Fields.h"
#include "platform/engine/Files.h"
#include "platform/engine/drawing/Camera.h"
#include "platform/engine/drawing/ClipAnimator.h"
#include "platform/engine/drawing/Light.h"
#include "platform/engine/drawing/MeshRenderer.h"
#include "platform/engine/resources/Resources.h"
#include "tests/TempFolder.h"
#include "tests/platform/engine/GltfWriter.h"
#include "tests/platform/engine/SceneFixture.h"

// The game's own, of which the loader knows the name.
namespace ZOL {
// The extras of a node name this type without its namespace, and the loader has to fill the bones
// from the node's skin, since the file gives no value for them. It is registered only in the
// middle of the skin test, right before the load that needs it.
class GPUSkinRenderer : public engine::Component {
public:
    std::vector<engine::Ref<engine::SceneObject>> bones;
    void visitFields(engine::Fields& fields) override { fields("bones", bones); }
};
} // namespace ZOL

using namespace engine;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

// Has one field for each kind of value that extras are tested with: number, text, vector, curve,
// references to an object, a component, a template and a clip, a list and an enum. The default of
// 3 shots matters, because a test expects it back when the file's value doesn't fit.
class Turret : public Component {
public:
    int shots = 3;
    std::string sound;
    Vector3 offset{0, 1, 0};
    Curve heat;
    Ref<SceneObject> muzzle;
    Ref<Camera> sight;
    Ref<Template> shell;
    Ref<Clip> recoil;
    std::vector<Ref<SceneObject>> barrels;
    Light::Shadows shadows = Light::Shadows::None;

    // The strings are the keys that the JSON has to use. A key that isn't visited here is reported
    // as an unknown field, as "speed" is in the test of the extras.
    void visitFields(Fields& fields) override {
        fields("shots", shots);
        fields("sound", sound);
        fields("offset", offset);
        fields("heat", heat);
        fields("muzzle", muzzle);
        fields("sight", sight);
        fields("shell", shell);
        fields("recoil", recoil);
        fields("barrels", barrels);
        fields("shadows", shadows);
    }
};

class TemplateTest : public EmptyScene {
protected:
    // Registered in the constructor, so that the type is known before any test body loads a file
    // that names it.
    TemplateTest() { ComponentType::add<Turret>(); }

    // For the next load.
    void write(const std::string& name, const std::string& content) const {
        // The folder depends on the count of loads so far, so a file that another one refers to
        // has to be written before the load that uses it; afterwards it would land in the folder
        // of the following load.
        Files::write(data() + "/resources/" + name, QuenCore::bytesOf(content));
    }
    // The tree of a file that is called "model".
    SceneObject* load(const std::string& content) {
        // Returns null when the file is refused, which the test of broken files relies on. The
        // template stays in the member, for tests that need more than its root.
        write("model.gltf", content);
        Files::setFolders(data(), folder / "own");
        // Counted only after the file is written and the folders are set, as both steps must see
        // the same number. The first load reads from folder 0, and from here on data() names
        // folder 1.
        loads++;
        model = Resources::load<Template>("model");
        return model ? model->root() : nullptr;
    }
    std::string data() const { return folder / std::to_string(loads); } // each load finds resources of its own

    int loads = 0;
    TempFolder folder;
    Ref<Template> model;
    // Accessors stay in the writer after a file is made, so a test can build two files from the
    // same numbers, as the skin test does.
    GltfWriter gltf;
};

// The root takes the name of the file, "model", and not "first" from its node. The children are
// listed as [2, 1], so "a", the node with index 2, comes first: the order is that of the list, not
// that of the nodes.
TEST_F(TemplateTest, TreesAreMirroredAndNamedLikeTheFile) {
    const SceneObject* root = load(gltf.file(R"(
        "nodes": [{"name": "first", "translation": [1, 2, 3], "rotation": [0, 0.7071068, 0, 0.7071068], "children": [2, 1]},
                  {"name": "b", "scale": [1, 2, 3]}, {"name": "a", "translation": [0, 0, 5]}],
        "scenes": [{"nodes": [0]}])"));
    ASSERT_TRUE(root);
    EXPECT_EQ(root->name, "model");
    EXPECT_EQ(root->localPosition(), Vector3(-1, 2, 3));
    ASSERT_EQ(root->childCount(), 2);
    EXPECT_EQ(root->child(0)->name, "a");
    EXPECT_EQ(root->find("b")->localScale(), Vector3(1, 2, 3));
    // A quarter turn takes glTF's +z to its +x, which is -x here.
    EXPECT_EQ(root->find("a")->position(), Vector3(-6, 2, 3));
    EXPECT_FALSE(root->isActiveInScene());
    EXPECT_EQ(Scene::find("a"), nullptr) << "a template isn't in the scene";
}

// The mesh has two primitives over the same three points. The first has texture coordinates,
// indices and a material, the second only positions, so the loader must supply the rest. Both end
// up in one mesh of six vertices, each as a part with triangles and a material of its own.
TEST_F(TemplateTest, MeshesKeepTheirFrontAndPictureUpright) {
    const int points = gltf.floats("VEC3", {0, 0, 0, 1, 0, 0, 0, 1, 0});
    const int uvs = gltf.floats("VEC2", {0, 1, 1, 1, 0, 0});
    const int corners = gltf.shorts("SCALAR", {0, 1, 2});
    // Left open after the position, so that the first primitive can add an attribute while the
    // second closes the braces at once.
    const std::string piece = R"({"attributes": {"POSITION": )" + std::to_string(points);
    const SceneObject* root = load(gltf.file(
        R"("nodes": [{"mesh": 0}], "scenes": [{"nodes": [0]}],
           "materials": [{"name": "skin", "pbrMetallicRoughness": {"baseColorFactor": [1, 0.5, 0, 1]},
                          "extras": {"shader": "Scenery", "queue": 2010, "values": {"_lineSize": 5}}}],
           "meshes": [{"name": "hull", "primitives": [)" +
        piece + R"(, "TEXCOORD_0": )" + std::to_string(uvs) + R"(}, "indices": )" + std::to_string(corners) +
        R"(, "material": 0}, )" + piece + R"(}}]}])"));
    ASSERT_TRUE(root);
    const Mesh& mesh = *root->get<MeshHolder>()->mesh;
    EXPECT_EQ(mesh.name, "hull");
    EXPECT_EQ(mesh.vertices()[1], Vector3(-1, 0, 0));
    // The file's third pair is (0, 0), and v becomes 1 - 0 = 1.
    EXPECT_EQ(mesh.uv()[2], Vector2(0, 1)) << "v is 0 at the bottom";
    // The second primitive brings no coordinates, yet the list must be as long as that of the
    // vertices: 3 + 3 = 6.
    EXPECT_EQ(mesh.uv().size(), 6u);
    // Negating x turns a triangle inside out, so two corners are swapped to keep its front: 0, 1,
    // 2 becomes 0, 2, 1.
    EXPECT_THAT(std::vector(mesh.triangles(0).begin(), mesh.triangles(0).end()), ElementsAre(0, 2, 1));
    // Without indices the points are taken in their order, moved up by the three vertices of the
    // first primitive and swapped in the same way: 3, 4, 5 becomes 3, 5, 4.
    EXPECT_THAT(std::vector(mesh.triangles(1).begin(), mesh.triangles(1).end()), ElementsAre(3, 5, 4));
    const Renderer* renderer = root->get<MeshRenderer>();
    ASSERT_EQ(renderer->materials().size(), 2u);
    EXPECT_EQ(renderer->material()->name, "skin");
    EXPECT_EQ(renderer->material()->mainColor(), Color(1, 0.5f, 0));
    EXPECT_EQ(renderer->material()->shader(), Shader::find("Scenery"));
    EXPECT_EQ(renderer->material()->queue, 2010);
    // A primitive that names no material still gets one, so that materials and parts of the mesh
    // match in number.
    EXPECT_EQ(renderer->materials()[1]->shader(), Shader::find("Standard"));
}

// glTF cameras look along -z, the engine's along +z: what the camera sees and where its children are must stay.
TEST_F(TemplateTest, CamerasAreTurnedWithTheirClips) {
    // Two keys, at 0 and 1 seconds, serve both channels. The eye goes from no turn to a quarter
    // turn about y, while its child goes from 2 to 4 units in front of it.
    const int times = gltf.floats("SCALAR", {0, 1});
    const int turns = gltf.floats("VEC4", {0, 0, 0, 1, 0, 0.7071068f, 0, 0.7071068f});
    const int moves = gltf.floats("VEC3", {0, 0, -2, 0, 0, -4});
    const auto sampler = [&](int output) {
        return R"({"input": )" + std::to_string(times) + R"(, "output": )" + std::to_string(output) + "}";
    };
    SceneObject* root = load(gltf.file(R"(
        "cameras": [{"type": "perspective", "perspective": {"yfov": 1.5707963, "znear": 0.5}}],
        "nodes": [{"children": [1]}, {"name": "eye", "camera": 0, "children": [2]}, {"name": "lamp", "translation": [1, 0, -2]}],
        "scenes": [{"nodes": [0]}],
        "animations": [{"name": "look", "extras": {"wrap": "loop", "fov": {"eye": [[0, 30, 0, 0], [1, 30, 0, 0]]}},
            "samplers": [)" + sampler(turns) +
                                       "," + sampler(moves) + R"(],
            "channels": [{"sampler": 0, "target": {"node": 1, "path": "rotation"}},
                         {"sampler": 1, "target": {"node": 2, "path": "translation"}}]}])"));
    ASSERT_TRUE(root);
    SceneObject* eye = root->find("eye");
    // The file gives the angle in radians: 1.5707963 is half of pi, so 90 degrees.
    EXPECT_NEAR(eye->get<Camera>()->fieldOfView, 90, 0.01);
    EXPECT_EQ(eye->forward(), -Vector3::forward);
    // The loader turns the camera's object around to look along -z, which would swing its child to
    // the other side. The child's own pose has to make up for it, so only the sign of x differs
    // from the file's (1, 0, -2).
    EXPECT_EQ(eye->find("lamp")->position(), Vector3(-1, 0, -2));

    auto* animator = root->get<ClipAnimator>();
    ClipState* state = animator->find("look");
    ASSERT_TRUE(state);
    EXPECT_EQ(state->wrapMode(), Wrap::Loop);
    // No frame runs here, so the clip is switched on and applied by hand. At time 0 its first keys
    // replace the pose of the file: the lamp moves from x = -1 to 0, and the view narrows from 90
    // to 30 degrees by the curve in the extras.
    state->enabled = true;
    animator->sample();
    EXPECT_EQ(eye->forward(), -Vector3::forward);
    EXPECT_EQ(eye->find("lamp")->position(), Vector3(0, 0, -2));
    EXPECT_NEAR(eye->get<Camera>()->fieldOfView, 30, 0.01);
    // Just short of the end, because a looping clip may count 1 as its start again. The tolerances
    // below cover the missing thousandth: a quarter turn lacks about 0.09 degrees, and the lamp
    // about 0.002 units of its way.
    state->time = 0.999f;
    animator->sample();
    EXPECT_LT(angle(eye->forward(), Vector3::right), 0.2f) << "a quarter turn to its left, seen from above";
    EXPECT_LT(distance(eye->find("lamp")->position(), {4, 0, 0}), 0.02f) << "it stays before the eye";
}

// The sun gets its colour and strength from the glTF extension and its shadows from the extras.
// Both must reach the same component, and the number 2 has to be read as the enum value Soft.
TEST_F(TemplateTest, LightsShineForward) {
    const SceneObject* root = load(gltf.file(R"("nodes": [{"children": [1, 2]},
            {"name": "sun", "extensions": {"KHR_lights_punctual": {"light": 0}}, "extras": {"components": [{"type": "Light", "shadows": 2}]}},
            {"name": "lamp", "extensions": {"KHR_lights_punctual": {"light": 1}}}], "scenes": [{"nodes": [0]}],
        "extensionsUsed": ["KHR_lights_punctual"], "extensions": {"KHR_lights_punctual": {"lights": [
            {"type": "directional", "color": [1, 0.5, 0], "intensity": 2}, {"type": "point", "range": 4}]}})"));
    ASSERT_TRUE(root);
    const Light* sun = root->find("sun")->get<Light>();
    EXPECT_EQ(sun->kind, Light::Kind::Directional);
    EXPECT_EQ(sun->color, Color(1, 0.5f, 0));
    EXPECT_EQ(sun->intensity, 2);
    EXPECT_EQ(sun->shadows, Light::Shadows::Soft);
    // A glTF light shines along -z of its node, so an unturned node must give an object that faces
    // -z here.
    EXPECT_EQ(root->find("sun")->forward(), -Vector3::forward);
    EXPECT_EQ(root->find("lamp")->get<Light>()->kind, Light::Kind::Point);
    EXPECT_EQ(root->find("lamp")->get<Light>()->range, 4);
}

// Clips belong to the root's animator unless a node lists them in its extras. The four animations
// are mixed on purpose: "wave" and "hang" must go to the flag, and the others must stay with the
// root in the order of the file.
TEST_F(TemplateTest, NodesMayClaimClips) {
    const auto animation = [](const char* name) {
        return R"({"samplers": [], "channels": [], "name": ")" + std::string(name) + "\"}";
    };
    const SceneObject* root = load(gltf.file(R"("nodes": [{"children": [1]}, {"name": "flag", "extras": {"components":
            [{"type": "ClipAnimator", "clips": ["wave", "hang"]}]}}], "scenes": [{"nodes": [0]}],
        "animations": [)" + animation("open") +
                                             "," + animation("wave") + "," + animation("close") + "," +
                                             animation("hang") + "]"));
    ASSERT_TRUE(root);
    const auto clipsOf = [](const SceneObject* object) {
        std::vector<std::string> names;
        for (const auto& state : object->get<ClipAnimator>()->states()) names.push_back(state->name);
        return names;
    };
    EXPECT_THAT(clipsOf(root), ElementsAre("open", "close"));
    EXPECT_THAT(clipsOf(root->find("flag")), ElementsAre("wave", "hang"));
    // Animations without samplers and channels are legal for the loader and cause no message.
    EXPECT_THAT(takeLog(), IsEmpty());
}

// A scene with several nodes becomes that many roots, which keep the names of their nodes. The
// muzzle refers to "Lamp", a sibling and not a child, so the names have to be looked up across all
// roots of the file.
TEST_F(TemplateTest, SceneFilesGiveRootObjects) {
    const std::string turret = ComponentType::of<Turret>().name;
    load(gltf.file(R"("nodes": [{"name": "Boot", "extras": {"components": [{"type": ")" + turret +
                   R"(", "muzzle": {"object": "Lamp"}}]}}, {"name": "Lamp"}], "scenes": [{"nodes": [0, 1]}])"));
    ASSERT_TRUE(model);
    Scene::add(*model);
    ASSERT_EQ(Scene::roots().size(), 2u);
    EXPECT_EQ(Scene::roots()[0]->name, "Boot");
    EXPECT_TRUE(Scene::roots()[0]->get<Turret>()->isRunning());
    EXPECT_EQ(Scene::roots()[0]->get<Turret>()->muzzle, Scene::find("Lamp"));
    // A single node is the special case: its template's root is named after the file, but once it
    // is added to the scene it must be found under its own name.
    load(gltf.file(R"("nodes": [{"name": "Alone"}], "scenes": [{"nodes": [0]}])"));
    Scene::add(*model);
    EXPECT_TRUE(Scene::find("Alone"));
}

// Loads the same skin twice: first for the engine's own skinned renderer, then with the weights
// packed into vertex colours for a component of the game.
TEST_F(TemplateTest, SkinsFollowTheirJoints) {
    const int points = gltf.floats("VEC3", {0, 0, 0, 1, 0, 0, 0, 1, 0});
    const int joints = gltf.shorts("VEC4", {0, 1, 0, 0, 0, 1, 0, 0, 1, 0, 0, 0});
    // The third vertex has a weight of 2, which the loader must scale down to 1. The first is
    // split 0.75 to 0.25 between both joints.
    const int weights = gltf.floats("VEC4", {0.75f, 0.25f, 0, 0, 1, 0, 0, 0, 2, 0, 0, 0});
    // Matrices are stored column by column, so the translation sits in the last four numbers. The
    // -3 undoes the head's place at x = 3, which makes joint times inverse the identity.
    const int bind = gltf.floats("MAT4", {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0,  0, 0, 1, //
                                          1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, -3, 0, 0, 1});
    // Both extras are pasted between other members of the JSON: the text for the mesh has to end
    // with a comma, and the text for the node has to begin with one.
    const auto file = [&](const std::string& meshExtras, const std::string& nodeExtras) {
        return gltf.file(R"("nodes": [{"children": [1, 3]}, {"name": "hip", "children": [2]},
                    {"name": "head", "translation": [3, 0, 0]}, {"name": "body", "mesh": 0, "skin": 0)" +
                         nodeExtras + R"(}], "scenes": [{"nodes": [0]}],
            "skins": [{"joints": [1, 2], "inverseBindMatrices": )" +
                         std::to_string(bind) + R"(}],
            "meshes": [{)" +
                         meshExtras + R"("primitives": [{"attributes": {"POSITION": )" + std::to_string(points) +
                         R"(, "JOINTS_0": )" + std::to_string(joints) + R"(, "WEIGHTS_0": )" + std::to_string(weights) +
                         "}}]}]");
    };
    SceneObject* root = load(file("", ""));
    ASSERT_TRUE(root);
    const auto* skin = root->getBelow<SkinnedRenderer>();
    ASSERT_TRUE(skin);
    EXPECT_THAT(skin->bones, ElementsAre(root->find("hip"), root->find("hip/head")));
    EXPECT_EQ(skin->mesh->boneWeights()[0].weights[0], 0.75f);
    EXPECT_EQ(skin->mesh->boneWeights()[2].weights[0], 1) << "weights add up to 1";
    // In the bind pose nothing moves.
    for (size_t i = 0; i < 2; i++) {
        EXPECT_EQ((skin->bones[i]->toWorld() * skin->mesh->bindPoses()[i]).point({1, 2, 3}), Vector3(1, 2, 3));
    }
    EXPECT_EQ(skin->material()->shader(), Shader::find("Skinned"));

    ComponentType::add<ZOL::GPUSkinRenderer>();
    root =
        load(file(R"("extras": {"packskin": true}, )", R"(, "extras": {"components": [{"type": "GPUSkinRenderer"}]})"));
    ASSERT_TRUE(root);
    const Mesh& packed = *root->getBelow<MeshHolder>()->mesh;
    // The colour holds joint, weight, joint, weight, with weights scaled to 255: 0.75 gives
    // 191.25, so 191, and 0.25 gives 63.75, so 64.
    EXPECT_EQ(packed.colors()[0], Color32(0, 191, 1, 64));
    EXPECT_TRUE(packed.boneWeights().empty());
    EXPECT_THAT(root->getBelow<ZOL::GPUSkinRenderer>()->bones, ElementsAre(root->find("hip"), root->find("hip/head")));
}

// The first turret in the extras is right in all its fields, while the second is wrong in four
// ways. A wrong entry must cost only itself and one message, and the rest of the tree must load as
// usual.
TEST_F(TemplateTest, ExtrasMakeComponents) {
    // Has to exist before the main file is loaded, as the turret refers to this template and to a
    // clip in it.
    write("Shells/big.gltf", GltfWriter().file(R"("nodes": [{}], "scenes": [{"nodes": [0]}],
        "animations": [{"name": "fly", "samplers": [], "channels": []}])"));
    const std::string turret = ComponentType::of<Turret>().name;
    SceneObject* root = load(gltf.file(R"("cameras": [{"type": "orthographic", "orthographic":
            {"xmag": 1, "ymag": 10, "znear": 0, "zfar": 5}}],
        "nodes": [{"children": [1, 2], "extras": {"layer": "Background", "tag": "main", "components": [
            {"type": ")" + turret + R"(", "enabled": false, "shots": 7, "sound": "boom", "offset": [1, 2, 3],
             "heat": [[0, 1, 0, 0], [2, 3, 0, 0]], "muzzle": {"object": "barrel/tip"},
             "sight": {"object": "eye", "type": "Camera"}, "shell": {"asset": "shells/BIG"},
             "recoil": {"asset": "Shells/big", "clip": "fly"}, "barrels": [{"object": "barrel"}, {"object": ""}],
             "shadows": "Soft"},
            {"type": "Nonsense"}, {"type": ")" +
                                       turret + R"(", "shots": "many", "muzzle": {"object": "nowhere"}, "speed": 1,
             "sight": {"object": "barrel"}}]}},
          {"name": "barrel", "children": [3], "extras": {"active": false, "layer": 20}},
          {"name": "eye", "camera": 0, "extras": {"components": [{"type": "Camera", "clear": 3, "mask": ["Background"]}]}},
          {"name": "tip", "extras": {"layer": "Attic"}}],
        "scenes": [{"nodes": [0]}])"));
    ASSERT_TRUE(root);
    // Six mistakes, six messages: an unknown layer, an unknown component, a value of the wrong
    // kind, a missing object, an unknown field, and a reference to "barrel", which has no camera.
    // The order of loading isn't promised, so any order will do.
    EXPECT_THAT(takeLog(), testing::UnorderedElementsAre(HasSubstr("no layer Attic"), HasSubstr("Nonsense"),
                                                         HasSubstr("\"shots\""), HasSubstr("no object nowhere"),
                                                         HasSubstr("no field \"speed\""),
                                                         HasSubstr("something else than Camera")));
    EXPECT_EQ(root->layer, kLayerBackground);
    EXPECT_EQ(root->tag, "main");
    EXPECT_FALSE(root->find("barrel")->isActive());
    EXPECT_EQ(root->find("barrel")->layer, 20);
    const std::vector<Camera*> cameras = root->getAllBelow<Camera>();
    ASSERT_EQ(cameras.size(), 1u) << "extras speak of the camera that is there";
    EXPECT_EQ(cameras[0]->clear, Camera::Clear::Depth);
    EXPECT_EQ(cameras[0]->mask.bits, 1u << kLayerBackground);
    // An orthographic view takes its size from the file's ymag, which is 10.
    EXPECT_EQ(cameras[0]->size, 10);

    // All of it arrives in a copy.
    const SceneObject* copy = Scene::instantiate(root);
    // References inside the tree have to point into the copy and not back to the template, so the
    // objects they are compared with are looked up below the copy.
    const Turret* made = copy->get<Turret>();
    EXPECT_FALSE(made->isEnabled());
    EXPECT_EQ(made->shots, 7);
    EXPECT_EQ(made->sound, "boom");
    // Unlike the translation of a node, a vector in the extras keeps the sign of its x.
    EXPECT_EQ(made->offset, Vector3(1, 2, 3)) << "the game's own axes";
    // The last key is at time 2 with the value 3, and later times hold that value.
    EXPECT_EQ(made->heat.at(5), 3);
    EXPECT_EQ(made->muzzle, copy->find("barrel/tip"));
    EXPECT_EQ(made->sight, copy->find("eye")->get<Camera>());
    // The extras spell it "shells/BIG", so the case of letters in asset paths doesn't count.
    EXPECT_EQ(made->shell, Resources::load("Shells/big"));
    EXPECT_EQ(made->recoil->name, "fly");
    EXPECT_THAT(made->barrels, ElementsAre(copy->find("barrel"), copy));
    EXPECT_EQ(made->shadows, Light::Shadows::Soft);
    EXPECT_EQ(copy->getAllBelow<Turret>()[1]->shots, 3) << "what doesn't fit leaves the default";
}

// Whatever is wrong with a file, the load must return null and log exactly one line that names the
// file.
TEST_F(TemplateTest, BrokenFilesAreRefusedWithOneLine) {
    // Two nodes that are each other's child: following the children without a check wouldn't end.
    const std::string ring = R"("nodes": [{"children": [1]}, {"children": [0]}], "scenes": [{"nodes": [0]}])";
    const std::string matrix =
        R"("nodes": [{"matrix": [1,0,0,0, 0,1,0,0, 0,0,1,0, 0,0,0,1]}], "scenes": [{"nodes": [0]}])";
    // The buffer has 12 bytes, just enough for one point of three 4-byte floats. Accessor and view
    // are left to the caller, so that each case differs from a good file in one spot.
    const auto mesh = [](const std::string& accessor, const std::string& view) {
        return R"({"asset": {"version": "2.0"}, "nodes": [{"mesh": 0}], "scenes": [{"nodes": [0]}], "meshes": [{"primitives":
            [{"attributes": {"POSITION": 0}}]}], "accessors": [{"componentType": 5126, "type": "VEC3", )" +
               accessor + R"(}], "bufferViews": [{"buffer": 0, )" + view +
               R"(}], "buffers": [{"byteLength": 12, "uri": "data:application/octet-stream;base64,AAAAAAAAAAAAAAAA"}]})";
    };
    const std::string good = R"("bufferView": 0, "count": 1)";
    // Proves that the frame around the cases loads, so a refusal below comes from the changed
    // part. The log is emptied afterwards, to leave only the line of each case.
    ASSERT_TRUE(load(mesh(good, R"("byteLength": 12)")));
    takeLog();
    // Besides empty, cut off and deeply nested text, most cases reach outside the data: two points
    // need 24 of 12 bytes, and a view of 12 bytes at offset 4 ends at 16. The huge offset is 2^64
    // - 8: adding 12 in 64 bits wraps around to 4, which would seem to fit, so the check mustn't
    // rely on a plain sum.
    for (const std::string& content : {
             std::string(),
             std::string("glTF"),
             std::string("{}"),
             std::string(1 << 20, '['),
             gltf.file(ring),
             gltf.file(matrix),
             mesh(R"("bufferView": 0, "count": 2)", R"("byteLength": 12)"),
             mesh(R"("bufferView": 0, "count": 4000000000)", R"("byteLength": 12, "byteStride": 4)"),
             mesh(good, R"("byteLength": 12, "byteOffset": 4)"),
             mesh(R"("bufferView": 3, "count": 1)", R"("byteLength": 12)"),
             mesh(R"("count": 1000000000)", R"("byteLength": 12)"),
             mesh(good + R"(, "byteOffset": 18446744073709551608)", R"("byteLength": 12)"),
             gltf.file(R"("nodes": [{"mesh": 5}], "scenes": [{"nodes": [0]}])"),
             gltf.file(R"("nodes": [{}], "scenes": [{"nodes": [7]}])"),
         }) {
        EXPECT_FALSE(load(content)) << content.substr(0, 100);
        EXPECT_THAT(takeLog(), ElementsAre(HasSubstr("can't load model.gltf"))) << content.substr(0, 100);
    }
}

} // namespace
