// A battle at its fullest: what one frame costs beside the work of the graphics card.
#include "bench/Allocations.h"
#include "bench/Bench.h"
#include "platform/engine/App.h"
#include "platform/engine/SceneObject.h"
#include "platform/engine/drawing/Camera.h"
#include "platform/engine/drawing/ClipAnimator.h"
#include "platform/engine/drawing/Display.h"
#include "platform/engine/drawing/Light.h"
#include "platform/engine/drawing/MeshRenderer.h"
#include "platform/engine/drawing/ParticleSystem.h"

#include <cstdlib>

using namespace bench;
using namespace engine;

namespace {

constexpr int kBones = 30, kFigures = 150, kObjects = 300, kEffects = 40;

// A chain of boxes, one for each bone.
MeshPtr figureMesh() {
    std::vector<Mesh::Piece> pieces;
    std::vector<BoneWeight> weights;
    std::vector<Matrix> bindPoses;
    for (int bone = 0; bone < kBones; bone++) {
        // Bone 10 has its box at a height of 0.6.
        const Vector3 place{0, 0.06f * float(bone), 0};
        pieces.push_back({Mesh::cube(), Matrix::pose(place, {}, {0.3f, 0.06f, 0.2f})});
        // The inverse of the bone's place at rest: it takes a point of the mesh into the space of
        // the bone, so a figure at rest keeps its shape.
        bindPoses.push_back(Matrix::translation(-place));
        // One weight for each corner of each face, 6 * 4 for a box, in the order of the pieces.
        // The count must match the corners of the cube, or later boxes would follow the wrong
        // bones. The first bone has none before it, so both shares, 0.7 and 0.3, go to itself.
        weights.insert(weights.end(), 24, BoneWeight{{bone, std::max(bone - 1, 0)}, {0.7f, 0.3f}});
    }
    MeshPtr mesh = Mesh::combine(pieces);
    mesh->setBoneWeights(weights);
    mesh->setBindPoses(bindPoses);
    return mesh;
}

// Makes a clip of one second with 21 keys, in which all given bones turn in the same way.
Ref<Clip> swaying(const std::vector<std::string>& paths) {
    auto clip = create<Clip>();
    clip->wrap = Wrap::Loop;
    clip->playsByItself = true;
    std::vector<float> times;
    std::vector<Vector4> turns, places;
    for (int i = 0; i <= 20; i++) {
        // One full wave over the keys: 0 at the start, 2 at i = 5, -2 at i = 15 and 0 again at i =
        // 20, so the loop closes without a jump.
        const Quaternion turn = Quaternion::euler(0, 0, 2 * std::sin(float(i) * kPi / 10));
        times.push_back(float(i) / 20);
        turns.push_back({turn.x, turn.y, turn.z, turn.w});
        // The same in each key: the step from one bone to the next in figureMesh. makeFigures
        // gives the bones no place of their own, so this track is what spreads the chain.
        places.push_back({0, 0.06f, 0, 0});
    }
    for (const std::string& path : paths) {
        clip->addTrack(path, Clip::Value::Rotation, times, turns);
        clip->addTrack(path, Clip::Value::Position, times, places);
    }
    return clip;
}

// Fills rows from left to right, centred on x. The division of whole numbers gives the row: number
// 17 in 15 columns stands at x = 2 - 7.5 = -5.5 and z = 1.
Vector3 placeOf(int number, int columns) {
    return {float(number % columns) - float(columns) / 2, 0, float(number / columns)};
}

void makeFigures() {
    const MeshPtr mesh = figureMesh();
    const MaterialPtr material = create<Material>(Shader::find("Unit"));
    // Shared by all figures. It is made with the first one, when the paths of the bones are known,
    // and fits the others because their chains have the same names.
    Ref<Clip> clip;
    for (int i = 0; i < kFigures; i++) {
        SceneObject* figure = SceneObject::create("Figure");
        figure->setLocalPosition(placeOf(i, 15));
        auto* renderer = SceneObject::create("Skin", figure)->add<SkinnedRenderer>();
        renderer->mesh = mesh;
        renderer->setMaterial(material);
        renderer->ownMaterials();
        std::vector<std::string> paths;
        SceneObject* bone = figure;
        for (int k = 0; k < kBones; k++) {
            // Each bone hangs on the one before, so the chain is 30 deep and a turn carries on to
            // all bones above it.
            bone = SceneObject::create("b", bone);
            // The order must be that of the bind poses and of the numbers in the bone weights.
            renderer->bones.emplace_back(bone);
            // Paths start below the figure: b, then b/b, then b/b/b.
            paths.push_back(k == 0 ? "b" : paths.back() + "/b");
        }
        if (!clip) clip = swaying(paths);
        // Each figure starts 0.1 s after the one before, so neighbours differ in pose. After ten
        // the phases repeat, as the clip lasts one second.
        figure->add<ClipAnimator>()->add(clip)->time = float(i) * 0.1f;
    }
}

void makeObjects() {
    std::vector<MaterialPtr> materials;
    for (int i = 0; i < 10; i++) materials.push_back(create<Material>(Shader::find("Building")));
    for (int i = 0; i < kObjects; i++) {
        SceneObject* object = SceneObject::create("Object");
        object->setLocalPosition(placeOf(i, 20) * 0.7f);
        // Odd numbers are cubes and even ones spheres. With ten materials in turn, each material
        // meets only one of the two shapes, which gives ten pairs of 30 objects.
        object->add<MeshHolder>()->mesh = i % 2 ? Mesh::cube() : Mesh::sphere();
        object->add<MeshRenderer>()->setMaterial(materials[size_t(i) % materials.size()]);
    }
}

void makeEffects() {
    const MaterialPtr material = create<Material>(Shader::find("ParticleAdd"));
    for (int i = 0; i < kEffects; i++) {
        SceneObject* object = SceneObject::create("Effect");
        object->setLocalPosition(placeOf(i, 8) * 2);
        auto* system = object->add<ParticleSystem>();
        system->setMaterial(material);
        system->loop = true;
        system->rate = 50;
        // Grows from nothing to full size in the first fifth of a particle's life, then shrinks to
        // nothing.
        system->sizeOverLife = Curve({{0, 0}, {0.2f, 1}, {1, 0}});
        system->colorOverLife = {{0, 1, 1, 1, 1}, {1, 1, 0.4f, 0, 0}};
    }
}

void makeScene() {
    SceneObject* eye = SceneObject::create("Camera");
    eye->setLocalPosition({0, 18, -10});
    // Comes after the position, because the direction depends on where the eye stands.
    eye->lookAt({0, 0, 5});
    eye->add<Camera>();
    SceneObject* sun = SceneObject::create("Sun");
    sun->setLocalRotation(Quaternion::euler(50, 30, 0));
    sun->add<Light>()->shadows = Light::Shadows::Soft;
    makeFigures();
    makeObjects();
    makeEffects();
}

} // namespace

BENCH(crowd) {
    // The software driver then does all that a driver does, here in this thread, except drawing.
    setenv("GALLIUM_NOOP", "true", 1);
    setenv("GALLIUM_THREAD", "0", 1);
    // The driver reads the variables above when it starts, so they have to be set before the
    // display opens.
    Display::open({.visible = false});
    makeScene();
    const auto frame = [] { App::runFrame(1.0 / 30); };
    // Two seconds of play, so that the effects have filled up and lists have grown before anything
    // is counted.
    for (int i = 0; i < 60; i++) frame();

    const std::int64_t before = allocations();
    // Counted on a single frame of its own, apart from the timing, so that memory the measuring
    // may take is not in it.
    frame();
    const std::int64_t inOneFrame = allocations() - before;
    const auto [time] = seconds(frame);
    figure("a frame of 150 figures, 300 objects", time * 1e3, "ms", atMost(4));
    figure("memory taken in it", double(inOneFrame), "times", atMost(0));
}
