// A full battle as the player sees it: what one frame costs beside the work of the graphics card.
#include "bench/Allocations.h"
#include "bench/Bench.h"
#include "platform/engine/App.h"
#include "platform/engine/drawing/Camera.h"
#include "platform/engine/drawing/Display.h"
#include "platform/engine/drawing/Light.h"
#include "render/Components.h"
#include "render/fx/DecalManager.h"
#include "render/fx/ParticleManager.h"
#include "render/model/Model.h"

#include <cstdlib>
#include <limits>
#include <stdexcept>

using namespace bench;
using namespace engine;
using namespace ZOL;

namespace {

constexpr int kFigures = 60, kObjects = 150, kEffects = 40, kDecals = 30;

Vector3 placeOf(int number) { return {float(number % 10) * 1.5f - 7, 0, float(number / 10) * 1.5f}; }

void makeCamera() {
    SceneObject* eye = SceneObject::create("Camera");
    eye->tag = "main";
    eye->setLocalPosition({0, 18, -10});
    eye->lookAt({0, 0, 6});
    eye->add<Camera>();
    SceneObject* sun = SceneObject::create("Sun");
    sun->setLocalRotation(Quaternion::euler(50, 30, 0));
    sun->add<Light>()->shadows = Light::Shadows::Soft;
}

std::vector<std::unique_ptr<Model>> makeFigures() {
    const char* kinds[] = {"rifleman", "scout", "roamer", "brute"};
    std::vector<std::unique_ptr<Model>> figures;
    for (int i = 0; i < kFigures; i++) {
        Model& figure = *figures.emplace_back(std::make_unique<Model>());
        figure.create(std::string("BattleArmy/Units/") + kinds[i % 4]);
        if (!figure.getRenderer()) throw std::runtime_error("the models aren't there");
        figure.setPosition(placeOf(i));
        figure.playAnim(i % 3 ? "run" : "attack", float(i) * 0.07f, true, 1, true);
    }
    return figures;
}

void makeObjects() {
    const auto material = create<Material>(Shader::find("Building"));
    for (int i = 0; i < kObjects; i++) {
        SceneObject* object = SceneObject::create("Object");
        object->setLocalPosition(placeOf(i) * 0.6f);
        object->setLocalScale({0.3f, 0.3f, 0.3f});
        object->add<MeshHolder>()->mesh = Mesh::cube();
        object->add<MeshRenderer>()->setMaterial(material);
    }
}

void makeEffects() {
    const char* kinds[] = {"BattleArmy/FX/burning", "BattleArmy/FX/rally", "BattleArmy/FX/dust"};
    for (int i = 0; i < kEffects; i++)
        ParticleManager::instance()->addEffect(kinds[i % 3], nullptr, placeOf(i), {},
                                               ParticleCreateFlags::ManualLifetime);
}

} // namespace

BENCH(battle_frame) {
    // The software driver then does all that a driver does, here in this thread, except drawing.
    setenv("GALLIUM_NOOP", "true", 1);
    setenv("GALLIUM_THREAD", "0", 1);
    Display::open({.visible = false});
    startForTools(ZOL_DATA);
    makeCamera();
    const auto figures = makeFigures();
    makeObjects();
    makeEffects();

    const auto frame = [&] {
        DecalManager& decals = *DecalManager::instance();
        decals.startFrame();
        for (const auto& figure : figures) figure->update(1 / 30.0f);
        ParticleManager::instance()->update(1 / 30.0f);
        for (int i = 0; i < kDecals; i++) decals.getDropShadowMesh().addFlatDecal(placeOf(i), {1, 0, 1});
        decals.endFrame();
        App::runFrame(1 / 30.0);
        GPUSkinRenderer::updateSkinGlobals();
    };
    for (int i = 0; i < 90; i++) frame();
    // Effects begin and end with the clips; between that nothing is taken.
    std::int64_t least = std::numeric_limits<std::int64_t>::max();
    for (int i = 0; i < 20; i++) {
        const std::int64_t before = allocations();
        frame();
        least = std::min(least, allocations() - before);
    }
    const auto [time] = seconds(frame);
    figure("a battle of 60 figures, 150 objects, 40 effects, 30 decals", time * 1e3, "ms", atMost(3));
    figure("figures that it drew", GPUSkinRenderer::prevTotalSkinUpdateCount, "", atLeast(kFigures));
    figure("memory taken in a steady frame", double(least), "times", atMost(0));
}
