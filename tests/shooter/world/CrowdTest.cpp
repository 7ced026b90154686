// Enemies whom nobody shoots: they gather around the player, or below him, without standing in each other.
#include "shooter/targets/ActiveTarget.h"
#include "tests/shooter/world/MissionFixture.h"

using namespace ZOL;
using engine::Vector3;

namespace {

struct Crowd {
    const char* mission;
    int attackers; // as many as find a place beside the player
    float seconds; // until all are there
};
class Crowds : public MissionTest, public testing::WithParamInterface<Crowd> {};

} // namespace

TEST_P(Crowds, GatherAroundThePlayer) {
    const auto [id, attackers, seconds] = GetParam();
    open(id);
    for (float time = 0; time < seconds; time += kFrame) {
        keepPlayerAlive();
        frame();
    }
    std::vector<ActiveTarget*> enemies;
    for (Target* target : mission->getTargets())
        if (target->isEnemy() && !target->IsDead()) enemies.push_back(dynamic_cast<ActiveTarget*>(target));
    ASSERT_GT(enemies.size(), 4u);
    EXPECT_EQ(std::ranges::count(enemies, "Attack", &ActiveTarget::GetStateAsString), attackers);
    EXPECT_EQ(std::ranges::count(enemies, "WaitForSlots", &ActiveTarget::GetStateAsString),
              std::ssize(enemies) - attackers);
    for (std::size_t i = 0; i < enemies.size(); i++)
        for (std::size_t k = 0; k < i; k++) {
            const Vector3 way = enemies[i]->position() - enemies[k]->position();
            EXPECT_GT(std::hypot(way.x, way.z), 0.6f * (enemies[i]->getRadius() + enemies[k]->getRadius()))
                << enemies[i]->ToString() << " and " << enemies[k]->ToString();
        }
}
INSTANTIATE_TEST_SUITE_P(Missions, Crowds,
                         testing::Values(Crowd{"sh2", 5, 40}, Crowd{"sh3", 5, 30}, Crowd{"sh8", 0, 60}),
                         [](const auto& info) { return std::string(info.param.mission); });
