// What a mission of the shooter costs in the real game, without its picture: its opening, its frames, its end.
#include "bench/Allocations.h"
#include "bench/Bench.h"
#include "shooter/player/Marksman.h"
#include "shooter/targets/TargetTypes.h"
#include "tests/shooter/world/PlayedMission.h"

using namespace bench;
using namespace ZOL;

namespace {

double milliseconds(const std::function<void()>& work) {
    const double start = now();
    work();
    return (now() - start) * 1e3;
}

} // namespace

BENCH(opening) {
    PlayedMission played;
    GameCamera::instance()->setCameraMode(GameCamera::CameraMode::Custom);
    played.mission = std::make_shared<ShooterManager>();
    played.mission->loadMission(ShooterDefs::instance()->campaignMissions["sh4"], nullptr, true, false);
    double all = 0, slowest = 0;
    while (played.mission->getCurState() != ShooterManager::State::Ready) {
        const double frame = milliseconds([&] { played.frame(); });
        all += frame;
        slowest = std::max(slowest, frame);
    }
    figure("from a mission's opening to its first frame", all / 1e3, "s", atMost(2));
    figure("its slowest frame", slowest, "ms", atMost(250));
}

// Twelve around the player, three more lie there.
BENCH(crowd) {
    PlayedMission played;
    played.open("sh10");
    ShooterManager& mission = *played.mission;
    const auto come = [&](float x, float z) {
        return mission.addTarget(mission.defs->targets["roamer"], {}, FixedVector3(engine::Vector3{x, 0, z}), {},
                                 nullptr, {});
    };
    for (int i = 0; i < 3; i++) come(float(i), 12)->Kill();
    for (int i = 0; i < 12; i++) come(float(i % 4) - 2, 8);
    for (int i = 0; i < 250; i++) {
        played.keepPlayerAlive();
        played.frame();
    }

    constexpr int kFrames = 200;
    double logic = 0, all = 0;
    std::vector<double> taken; // memory, in each frame
    for (int i = 0; i < kFrames; i++) {
        played.keepPlayerAlive();
        all += milliseconds([] { engine::App::runFrame(PlayedMission::kFrame); });
        const std::int64_t before = allocations();
        logic += milliseconds([&] { mission.Update(SFix(PlayedMission::kFrame)); });
        taken.push_back(double(allocations() - before));
    }
    std::ranges::sort(taken);
    figure("a frame with 12 enemies, its logic", logic / kFrames, "ms", atMost(1.5));
    figure("the same with figures and sounds, without a picture", (all + logic) / kFrames, "ms", atMost(5));
    figure("allocations of the logic in most frames", taken[kFrames / 2], "", atMost(0));
}

BENCH(newcomers) {
    PlayedMission played;
    played.open("sh1"); // where none of these walks
    ShooterManager& mission = *played.mission;
    double first = 0, next = 0;
    for (const char* kind : {"brute", "digger"}) {
        const auto def = mission.defs->targets[kind];
        prepareModels(mission, *def); // as for those that spawners name
        const auto come = [&] {
            return mission.addTarget(def, {}, FixedVector3(engine::Vector3{0, 0, 30}), {}, nullptr, {});
        };
        Target* target = nullptr;
        first = std::max(first, milliseconds([&] { target = come(); }));
        target->StealAssets(); // into the pool
        target->Disable();
        next = std::max(next, milliseconds([&] { come(); }));
    }
    figure("the first enemy of a kind", first, "ms", atMost(5));
    figure("one whose model was in use before", next, "ms", atMost(0.5));
}

BENCH(victory) {
    PlayedMission played;
    played.open("sh10"); // the longest recording
    const Marksman marksman;
    const ShooterManager& mission = *played.mission;
    double last = 0;
    for (int i = 0; i < 10'000 && !mission.missionWon; i++)
        last = milliseconds([&] {
            played.keepPlayerAlive();
            marksman.play(*played.mission, PlayedMission::kFrame);
            played.frame();
        });
    figure("the frame in which a mission is won", last, "ms", atMost(16));
}
