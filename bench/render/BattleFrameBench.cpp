// Sixty fight on the field, and all of them are seen: what a frame costs, the simulation included, beside the work of
// the graphics card.
#include "battle/sim/BattleUnitFactory.h"
#include "battle/view/Battle.h"
#include "bench/Allocations.h"
#include "bench/Bench.h"
#include "platform/engine/App.h"
#include "platform/engine/Clock.h"
#include "platform/engine/drawing/Camera.h"
#include "platform/engine/drawing/Display.h"
#include "platform/engine/drawing/Light.h"
#include "render/Components.h"
#include "render/fx/DecalManager.h"
#include "render/fx/ParticleManager.h"
#include "tests/battle/GameBattle.h"

#include <cstdlib>
#include <limits>

using namespace bench;
using namespace engine;
using namespace ZOL;

namespace {

constexpr double kFrame = 1 / 30.0;
constexpr int kUnits = 60;

void makeCamera() {
    SceneObject* eye = SceneObject::create("Camera");
    eye->tag = "main";
    eye->setLocalPosition({9, 43.75f, -21});
    eye->setLocalRotation(Quaternion::euler(53, 0, 0));
    eye->add<Camera>()->fieldOfView = 36;
    SceneObject* sun = SceneObject::create("Sun");
    sun->setLocalRotation(Quaternion::euler(50, 30, 0));
    sun->add<Light>()->shadows = Light::Shadows::Soft;
}

void useGameData() {
    const ZOLCore::DataSetRef game = gamebattle::data(), used = DataDefs::data();
    used->unitDefs = game->unitDefs;
    used->battleDefs = game->battleDefs;
    used->cardDefs = game->cardDefs;
    used->itemDefs = game->itemDefs;
}

} // namespace

BENCH(battle_frame) {
    // The software driver then does all that a driver does, here in this thread, except drawing.
    setenv("GALLIUM_NOOP", "true", 1);
    setenv("GALLIUM_THREAD", "0", 1);
    Display::open({.visible = false});
    startForTools(ZOL_DATA);
    useGameData();
    makeCamera();
    const gamebattle::Mission mission(*DataDefs::data(), "crowd");
    Battle battle;
    battle.setBattleDef(mission.battleDef, &mission.battleData);
    battle.startBattle(gamebattle::params(*DataDefs::data(), "crowd", 1), nullptr, nullptr, {});
    ZOLBattle::BattleSim& sim = battle.getBattleSim();
    sim.skipPreBattle();
    sim.setPreWaveComplete();

    const auto frame = [&] {
        DecalManager& decals = *DecalManager::instance();
        decals.startFrame();
        battle.update();
        battle.lateUpdate();
        ParticleManager::instance()->update(float(kFrame));
        decals.endFrame();
        App::runFrame(kFrame);
        GPUSkinRenderer::updateSkinGlobals();
    };
    const auto units = [&] { return std::ssize(sim.getCurState()._unitFactory->getUnits()); };
    for (int i = 0; i < 900 && units() < kUnits; i++) frame();
    figure("units on the field", double(units()), "", atLeast(kUnits));

    // Shots, deaths and effects take memory; between them nothing does.
    constexpr int kFrames = 200;
    std::int64_t least = std::numeric_limits<std::int64_t>::max();
    double time = 0;
    for (int i = 0; i < kFrames; i++) {
        const std::int64_t before = allocations();
        const double start = now();
        frame();
        time += now() - start;
        least = std::min(least, allocations() - before);
    }
    figure("units at the end", double(units()), "", atLeast(kUnits / 2));
    figure("a frame of the battle with its simulation", time / kFrames * 1e3, "ms", atMost(5));
    figure("figures that it drew", GPUSkinRenderer::prevTotalSkinUpdateCount, "", atLeast(kUnits / 2));
    figure("memory taken in a steady frame", double(least), "times", atMost(0));
}
