// What shots leave in the street, and those that take their time. No weapon of the game has either.
#include "platform/engine/Scene.h"
#include "tests/shooter/world/MissionFixture.h"

using namespace ZOL;
using engine::Vector3;

namespace {

class Shots : public MissionTest {
protected:
    template<class Tune>
    void give(const Tune& tune) {
        const auto data = WeaponData::makeWeaponData(*mission->defs->getWeaponDef(Text("pistol")));
        const auto stats = std::make_shared<ShooterWeaponsStatsDef>(*data->statsDef);
        stats->hipInaccuracy = 0;
        tune(*stats);
        data->statsDef = stats;
        mission->thisPlayer->addDebugWeapon(data);
        play(1); // drawn
    }
    void shootAt(const Vector3& place) {
        ShooterPlayer& player = *mission->thisPlayer;
        player.lookDirection = engine::Quaternion::look(place - player.headPos).toEuler();
        frame(); // the camera follows
        player.fire();
    }
};

} // namespace

TEST_F(Shots, LeaveMarksOnTheLevel) {
    constexpr const char* kMark = "Shooter/Props/slug";
    open(Json::decode(R"({
        "map": "dusk", "weaponType": "assault", "feetPos": [0, 0, 0], "playerHeight": 1.6,
        "obj": {"type": 1, "kills": 9, "sX": 100, "sY": 50}, "rules": {}})")
             .object());
    give([&](ShooterWeaponsStatsDef& stats) { stats.decals = {kMark}; });
    const auto marks = [] {
        return std::ranges::count_if(engine::Scene::roots(), [](const engine::SceneObject* root) {
            return root->name.find("slug") != std::string::npos && root->position().length() > 1;
        });
    };
    const auto before = marks();
    shootAt({0, 0, 5});
    play(0.2f);
    EXPECT_EQ(marks(), before + 1);
}

TEST_F(Shots, HitWhoeverTheyFlyTo) {
    open(Json::decode(R"({
        "map": "dusk", "graph": "street.glb", "weaponType": "assault", "feetPos": [0, 0, 0], "playerHeight": 1.6,
        "obj": {"type": 1, "kills": 9, "sX": 100, "sY": 50},
        "rules": {"targets": [{"id": 1, "t": "roamer", "p": [0, 0, 20], "r": [0, 180, 0], "i": {"enableMovement": 0}}]}})")
             .object());
    give([](ShooterWeaponsStatsDef& stats) { stats.physBullets = true; });
    Target& target = *mission->targets.front();
    const SFix health = target.curHealth;
    shootAt(Vector3(target.getHeadPosition()));
    EXPECT_EQ(target.curHealth, health);
    play(0.5f);
    EXPECT_LT(target.curHealth, health);
}
