// What it costs to find one's way on the street, and not to run into others there.
#include "bench/Bench.h"
#include "core/Chance.h"
#include "platform/engine/Files.h"
#include "platform/engine/Scene.h"
#include "platform/navigation/NavSystem.h"
#include "render/Components.h"
#include "shooter/paths/QrvoSimulator.h"
#include "shooter/paths/WalkerPath.h"

using namespace bench;
using namespace ZOL;
using engine::Vector3;

namespace {

struct Agent : QrvoAgent {
    Vector3 getPos() const override { return place; }
    engine::Quaternion getRot() const override { return {}; }

    Vector3 place;
};

} // namespace

BENCH(ways) {
    engine::Scene::clear();
    registerRenderComponents();
    engine::Files::setFolders(ZOL_DATA, ZOL_DATA);
    navigation::NavSystem system;
    system.load(engine::Files::read(ZOL_DATA "/nav/street.glb"));
    system.floodFill();
    const navigation::NavConstraint anyGround;

    Chance chance;
    std::vector<Vector3> places;
    for (int i = 0; i < 1000; i++) places.push_back({chance.real(-7, 7), chance.real(0, 1), chance.real(-6, 45)});
    std::size_t next = 0;
    const auto anywhere = [&]() -> const Vector3& { return places[next++ % places.size()]; };
    const auto reachable = [&](const Vector3& from, const Vector3& to) {
        return system.GetNearest(from).node->originArea == system.GetNearest(to).node->originArea;
    };

    ShooterValues values;
    values.softAvoidHalfDistMult = 1;
    WalkerPath walk(values, chance);
    const auto findWay = [&] {
        const auto path = QuenABPath::Construct({-6, 0, -5}, {5, 0, 44}, {}, nullptr);
        path->run();
        walk.Initialize(*path, true, FunnelSimplification::Iterative);
    };

    QrvoSimulator simulator(values, anyGround);
    std::vector<Agent> agents(50);
    for (Agent& agent : agents) {
        agent.place = {chance.real(-6, 6), 0, chance.real(0, 20)};
        agent.desiredVelocity = {0, 0, 1};
        simulator.AddAgent(&agent);
    }

    const auto [nearest, reach, way, avoid] =
        seconds([&] { keep(system.GetNearest(anywhere()).node); }, [&] { keep(reachable(anywhere(), anywhere())); },
                findWay, [&] { simulator.Update(SFix(0.03f)); });
    figure("nearest place on the street", nearest * 1e6, "us", atMost(1));
    figure("whether a place can be reached", reach * 1e6, "us", atMost(3));
    figure("way along the whole street, with its corridor", way * 1e3, "ms", atMost(0.25));
    figure("avoidance of 50 walkers, a step", avoid * 1e3, "ms", atMost(0.1));
}
