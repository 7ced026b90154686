// A city after a month: what one frame of it costs beside the work of the graphics card.
#include "bench/Allocations.h"
#include "bench/Bench.h"
#include "core/Pack.h"
#include "tests/city/scene/SceneFixture.h"

#include <cstdlib>

using namespace bench;

namespace {

constexpr int kBuildings = 60, kVillagers = 40;
// Nine blocks of 8 tiles and a closing road of 2 make a side of 74 tiles. Each block begins with
// its road, which leaves 6 by 6 tiles for a building.
constexpr int kBlocks = 9, kBlock = 8, kRoad = 2; // tiles

// The test fixture is used as a plain object here, for the scene and the clock it brings. What the
// bench needs of it is made public.
class OldCity : public SceneTest {
public:
    OldCity() {
        Shell::onFatalError = [](const FatalError& error) { std::puts(error.message.c_str()); };
        // The ground and the account have to be complete before open() and openScene(), which
        // build the city from them.
        setGround(GridUtility::encodeGrid(ground()));
        const ObjectRef all = record();
        fill(*all);
        open(all);
        openScene();
    }
    using SceneTest::frame;
    using SceneTest::show;
    // The city's own work: the rest of a frame is the engine's.
    void update() { scene->update(); }
    // The clock moves first, so that both updates see a full second gone by in each run.
    void second() {
        setTime(now() + 1);
        city->updateResources(now(), true);
        city->update(now());
    }
    std::size_t buildings() const { return scene->buildings.size(); }
    std::size_t villagers() const { return scene->villagers.size(); }

private:
    // The test framework demands this method before an object can be made. The bench has no use
    // for it.
    void TestBody() override {}

    // Blocks of houses between roads.
    static GridData ground() {
        GridData grid;
        grid.width = grid.length = grid.visWidth = grid.visLength = kBlocks * kBlock + kRoad;
        // Half the width to the left and to the back puts the middle of the ground at 0: tiles run
        // from -37 to 36.
        grid.x = grid.z = grid.visX = grid.visZ = std::int16_t(-grid.width / 2);
        // The tiles are stored row by row, with x running fastest. A tile is road when either
        // remainder is 0 or 1, so columns 72 and 73 close the last block.
        for (int z = 0; z < grid.length; z++)
            for (int x = 0; x < grid.width; x++)
                grid.data.push_back(x % kBlock < kRoad || z % kBlock < kRoad ? CityGridFlags::Path
                                                                             : CityGridFlags::None);
        // The first and the last tile are opposite corners of the ground. Both are road until they
        // are overwritten here.
        grid.data.front() = CityGridFlags::Spawn;
        grid.data.back() = CityGridFlags::ZombieMove;
        return grid;
    }

    static void fill(ASObject& account) {
        constexpr const char* kKinds[] = {"house",  "farm",  "pump",     "house",  "generator",
                                          "clinic", "store", "workshop", "school", "lookout"};
        const ObjectRef layout = ASObject::make({{"gate", ASObject::make({{"t", "gate_0"}, {"x", 0}, {"z", -37}})}});
        const ArrayRef activities = ASArray::make(), people = ASArray::make();
        std::vector<std::string> jobs;
        // The count starts at 1 because the gate is already in the layout: 59 buildings and the
        // gate make 60.
        for (int i = 1; i < kBuildings; i++) {
            const std::string kind = kKinds[i % std::size(kKinds)], id = "b" + std::to_string(i);
            // Gives the first tile of a block behind its road, counted from the middle: block 0
            // lies at 2 - 37 = -35, block 8 at 66 - 37 = 29.
            const auto place = [](int block) { return block * kBlock + kRoad - (kBlocks * kBlock + kRoad) / 2; };
            layout->put(id, ASObject::make({{"t", kind + "_0"}, {"x", place(i % kBlocks)}, {"z", place(i / kBlocks)}}));
            // Only these three kinds have an activity and take workers. They are 3 of the 10 in
            // the list, which makes 18 jobs among the 59 buildings.
            if (kind != "farm" && kind != "pump" && kind != "generator") continue;
            activities->push(ASObject::make(
                {{"t", "generation"}, {"activityID", "a" + id}, {"unt", id}, {"untT", kind + "_0"}, {"prd", 0}}));
            jobs.push_back(id);
        }
        const ArrayRef founders = account.get("villagers").as<ArrayRef>();
        for (int i = 0; i < kVillagers; i++) { // most of them work
            // The founders are used over and over, so each villager is a clone. Without it the new
            // id and job would be written into the founder himself and into all who share him.
            const ObjectRef one = founders->get(i % founders->length()).object()->shallowClone();
            one->put("id", "p" + std::to_string(i));
            // Every fourth villager stays without a job, so 30 of the 40 work. With 18 jobs, some
            // buildings get two of them.
            if (i % 4 != 0) one->put("unt", jobs[std::size_t(i) % jobs.size()]);
            people->push(one);
        }
        // The layout travels as encoded text within the account, unlike the villagers and
        // activities, which stay arrays.
        account.put("village", Util::Base64encodeToString(bytesOf(Json::encode(layout)), true, true));
        account.put("villagers", people);
        account.put("activities", activities);
    }
};

} // namespace

BENCH(oldCity) {
    // This has to be set before the city opens its scene. When pictures are wanted it is left
    // alone, because old_city.png needs real drawing.
    if (!std::getenv("ZOL_PICTURES"))
        setenv("GALLIUM_NOOP", "true",
               1); // without the software rasteriser, which stands in for a phone's graphics chip
    OldCity city;
    if (city.buildings() < kBuildings || city.villagers() != kVillagers) std::puts("the city isn't complete");
    constexpr float kFrame = 1 / 30.0f;
    // 1,800 frames are a minute of the city's time.
    for (int i = 0; i < 60 * 30; i++) city.frame(kFrame); // all have found something to do
    const auto [whole, own, second] =
        seconds([&] { city.frame(kFrame); }, [&] { city.update(); }, [&] { city.second(); });
    if (std::getenv("ZOL_PICTURES")) city.show("old_city.png");
    figure("a frame of a city with 60 buildings and 40 villagers", whole * 1e3, "ms", atMost(4));
    figure("the city's own part of it", own * 1e3, "ms");
    figure("once a second: its resources and activities", second * 1e3, "ms");

    // Now and then somebody begins something new; most frames are without. (The engine and the screens make a few small
    // lists in each frame, which don't count here.)
    constexpr int kFrames = 600;
    int steady = 0;
    for (int i = 0; i < kFrames; i++) {
        // The engine's frame runs before the counter is read, so only what the city's own update
        // takes is compared.
        engine::App::runFrame(kFrame);
        const std::int64_t before = allocations();
        city.update();
        // A frame adds 1 when the counter hasn't moved. The aim of 90% is met by 540 of the 600
        // frames.
        steady += allocations() == before;
    }
    figure("its frames without a call of new", 100.0 * steady / kFrames, "%", atLeast(90));
}
