// Enemies whom nobody shoots: they gather around the player, or below him, without standing in each other.
#include "shooter/targets/ActiveTarget.h"
#include "tests/LogLines.h"
#include "tests/shooter/world/MissionFixture.h"

using namespace ZOL;
using engine::Vector3;

namespace {

constexpr const char* kRoof = R"({
    "map": "dusk", "graph": "street.glb", "weaponType": "sniper", "feetPos": [7.9, 9.2, 4], "playerHeight": 1.6,
    "obj": {"type": 1, "kills": 9, "lookDir": [20, -17, 0], "sX": 60, "sY": 50, "enableAlert": true, "alertTime": 1},
    "rules": {"targets": [
        {"id": 1, "t": "roamer", "p": [0, 0, 14], "r": [0, 180, 0]}, {"id": 2, "t": "runner", "p": [2, 0, 30], "r": [0, 180, 0]},
        {"id": 3, "t": "roamer", "p": [4, 0, 14], "r": [0, 180, 0]}, {"id": 4, "t": "brute", "p": [1, 0, 29], "r": [0, 180, 0]},
        {"id": 5, "t": "digger", "p": [-3, 0, 16], "r": [0, 180, 0]}, {"id": 6, "t": "roamer", "p": [-2, 0, 36], "r": [0, 180, 0]}]}})";

struct Crowd {
    const char* mission;
    int attackers; // as many as find a place beside the player
    float seconds; // until all are there
};
class Crowds : public MissionTest, public testing::WithParamInterface<Crowd> {};

} // namespace

TEST_P(Crowds, GatherAroundThePlayer) {
    const auto [id, attackers, seconds] = GetParam();
    std::string(id) == "roof" ? open(Json::decode(kRoof).object()) : open(id);
    for (float time = 0; time < seconds; time += kFrame) {
        keepPlayerAlive();
        frame();
    }
    std::vector<ActiveTarget*> enemies;
    for (Target* target : mission->getTargets())
        if (target->isEnemy() && !target->IsDead()) enemies.push_back(dynamic_cast<ActiveTarget*>(target));
    ASSERT_GT(enemies.size(), 3u);
    EXPECT_EQ(std::ranges::count(enemies, "Attack", &ActiveTarget::GetStateAsString), attackers);
    EXPECT_EQ(std::ranges::count(enemies, "WaitForSlots", &ActiveTarget::GetStateAsString),
              std::ssize(enemies) - attackers);
    for (std::size_t i = 0; i < enemies.size(); i++)
        for (std::size_t k = 0; k < i; k++) {
            const Vector3 way = enemies[i]->position() - enemies[k]->position();
            EXPECT_GT(std::hypot(way.x, way.z), 0.4f * (enemies[i]->getRadius() + enemies[k]->getRadius()))
                << enemies[i]->ToString() << " and " << enemies[k]->ToString();
        }
}

// Also when it stands exactly in his way.
TEST_F(MissionTest, NobodyPressesAgainstABarrel) {
    for (const float beside : {-0.1f, 0.0f, 0.01f, 0.05f}) {
        open(Json::decode(R"({
            "map": "dusk", "graph": "street.glb", "weaponType": "assault", "feetPos": [0, 0, 0], "playerHeight": 1.6,
            "obj": {"type": 1, "kills": 9, "sX": 100, "sY": 50, "enableAlert": true, "alertTime": 0},
            "rules": {"targets": [{"id": 1, "t": "barrel", "p": [0, 0, 16], "r": [0, 0, 0]},
                                  {"id": 2, "t": "runner", "p": [)" +
                          std::to_string(beside) + R"(, 0, 17.5], "r": [0, 180, 0]}]}})")
                 .object());
        const Target& runner = *mission->targets.back();
        ASSERT_TRUE(playUntil([&] { return runner.position().z < 17; }, 5));
        EXPECT_TRUE(playUntil([&] { return runner.position().z < 14.5f; }, 1.4f)) << beside; // in the open: 1.05 s
    }
}
INSTANTIATE_TEST_SUITE_P(Missions, Crowds,
                         testing::Values(Crowd{"sh2", 5, 40}, Crowd{"sh3", 4, 30}, Crowd{"roof", 0, 60}),
                         [](const auto& info) { return std::string(info.param.mission); });

// One of each kind that there is, the living among them.
class Everybody : public MissionTest {};
TEST_F(Everybody, KnowsWhatToDo) {
    std::string all;
    int id = 100;
    for (const auto& [kind, def] : ShooterDefs::instance()->targets) {
        const int x = id * 7 % 9 - 4, z = 6 + id * 13 % 38;
        all += (all.empty() ? "" : ", ") + (R"({"id": )" + std::to_string(id++)) + R"(, "t": ")" + kind +
               R"(", "p": [)" + std::to_string(x) + ", 0, " + std::to_string(z) + R"(], "r": [0, 180, 0]})";
    }
    LogLines log;
    open(Json::decode(R"({
        "map": "dusk", "graph": "street.glb", "weaponType": "assault", "feetPos": [0, 0, 0], "playerHeight": 1.6,
        "obj": {"type": 1, "kills": 99, "lookDir": [0, 0, 0], "sX": 100, "sY": 50, "enableAlert": true, "alertTime": 1},
        "rules": {"waypoints": [{"id": 20, "type": 2, "p": [1, 0, 18], "r": 1}, {"id": 21, "type": 2, "p": [-1, 0, 9], "r": 1}, {"id": 22, "type": 0, "p": [0, 0, 2], "r": 1}],
                  "targets": [)" +
                      all + "]}}")
             .object());
    for (float time = 0; time < 90; time += kFrame) {
        keepPlayerAlive();
        frame();
    }
    EXPECT_THAT(log.errors, testing::IsEmpty());
}
