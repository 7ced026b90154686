// What a mission costs in the real game, nothing drawn: its opening, its frames, its end.
#include "bench/Allocations.h"
#include "bench/Bench.h"
#include "shooter/player/Marksman.h"
#include "tests/shooter/world/MissionFixture.h"

using namespace bench;
using namespace ZOL;

namespace {

// Borrows the fixture of the mission tests to open and play missions outside a test. The using
// lines at its end open to the bench what it needs of the fixture.
struct Mission : MissionTest {
    // The fixture leaves this to each test. Without a body no object of this type could be made.
    void TestBody() override {}

    // Seconds of the slowest frame of the opening.
    double openFrameByFrame(const char* id) {
        close();
        GameCamera::instance()->setCameraMode(GameCamera::CameraMode::Custom);
        mission = std::make_shared<ShooterManager>();
        mission->loadMission(ShooterDefs::instance()->campaignMissions[id], nullptr, true, false);
        // Only the frames up to Ready count here. Loading before them and init after them are part
        // of the whole opening that the bench times, but not of the slowest frame.
        double slowest = 0;
        while (mission->getCurState() != State::Ready) slowest = std::max(slowest, timeOf([&] { frame(); }));
        mission->init();
        return slowest;
    }
    template<class Work>
    static double timeOf(const Work& work) {
        const double start = now();
        work();
        return now() - start;
    }
    void crowd() {
        open("sh10");
        // The condition is never true, so this plays up to its limit of 40. It is there to keep
        // the player alive along the way.
        playUntil(
            [&] {
                keepPlayerAlive();
                return false;
            },
            40);
    }

    using MissionTest::frame;
    using MissionTest::keepPlayerAlive;
    using MissionTest::mission;
};

} // namespace

BENCH(missions) {
    Mission play;
    play.crowd();
    constexpr int kFrames = 500;
    double logic = 0, all = 0;
    std::int64_t taken = 0;
    for (int i = 0; i < kFrames; i++) {
        play.keepPlayerAlive();
        // The engine's frame and the mission's update are timed apart, so all does not include
        // logic until the figure adds them.
        all += Mission::timeOf([] { engine::App::runFrame(0.04f); });
        // Counted around the update alone, so what the engine's frame takes is left out.
        const std::int64_t before = allocations();
        logic += Mission::timeOf([&] { play.mission->Update(SFix(0.04f)); });
        taken += allocations() - before;
    }
    figure("frame of sh10 with a crowd around the player", (all + logic) / kFrames * 1e3, "ms", atMost(5));
    figure("the mission's part of it", logic / kFrames * 1e3, "ms", atMost(1.5));
    figure("memory taken in it", double(taken) / kFrames, "times");
    const Marksman marksman;
    double last = 0;
    while (!play.mission->missionWon) {
        play.keepPlayerAlive();
        marksman.play(*play.mission, 0.04f);
        // Overwritten in each round, so what remains is the frame after which the mission was
        // found won.
        last = Mission::timeOf([&] { play.frame(); });
    }
    figure("the frame in which a mission is won", last * 1e3, "ms", atMost(16));

    double slowest = 0;
    // Closes the mission just won before it opens the next. The slowest frame comes back through
    // the captured variable, since timeOf returns only the time of the whole.
    const double opening = Mission::timeOf([&] { slowest = play.openFrameByFrame("sh4"); });
    figure("from a mission's opening to its first frame", opening, "s", atMost(2));
    figure("its slowest frame", slowest * 1e3, "ms", atMost(250));
}
