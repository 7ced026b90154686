// Soldiers: each kind takes its attack points and fights in its own way.
#include "shooter/soldiers/TargetShooter.h"
#include "tests/shooter/world/MissionFixture.h"

#include <ranges>

using namespace ZOL;

namespace {

constexpr const char* kMission = R"({
    "map": "dusk", "graph": "street.glb", "weaponType": "assault", "feetPos": [0, 0, 0], "playerHeight": 1.6,
    "obj": {"type": 1, "kills": 9, "lookDir": [0, 0, 0], "sX": 100, "sY": 50, "enableAlert": true, "alertTime": 1},
    "rules": {
        "waypoints": [{"id": 20, "type": 2, "p": [1, 0, 18], "r": 1}, {"id": 21, "type": 2, "p": [-1, 0, 9], "r": 1},
                      {"id": 22, "type": 0, "p": [0, 0, 2], "r": 1}],
        "paths": [{"id": 50, "nodes": [{"id": 51, "p": [0, 0, 22], "action": "AttackPoint"}, {"id": 52, "p": [0, 0, 16]}]}],
        "targets": [{"id": 1, "t": "KIND", "p": [0, 0, 24], "r": [0, 180, 0], "i": {INPUT}}]}})";

struct Kind {
    const char* name;
    std::vector<std::string> states; // these, one after the other
    bool hurts = true;
    const char* input = "";
};

class Soldiers : public MissionTest, public testing::WithParamInterface<Kind> {};

std::string replaced(std::string text, std::string_view what, std::string_view by) {
    return text.replace(text.find(what), what.size(), by);
}

} // namespace

TEST_P(Soldiers, FightFromAttackPoints) {
    const Kind& kind = GetParam();
    open(Json::decode(replaced(replaced(kMission, "KIND", kind.name), "INPUT", kind.input)).object());
    Target& soldier = *ShooterID::Factory::GetObjectByID<Target>(ShooterID(1), true);
    const SFix health = mission->thisPlayer->curHealth;
    std::string seen;
    for (const std::string& state : kind.states) {
        const bool came = playUntil(
            [&] {
                if (!seen.ends_with(" " + soldier.GetStateAsString())) seen += " " + soldier.GetStateAsString();
                return soldier.GetStateAsString() == state;
            },
            20);
        ASSERT_TRUE(came) << "never " << state << ", but" << seen;
    }
    const auto isOver = [&] { return kind.hurts ? mission->thisPlayer->curHealth < health : soldier.escaped; };
    EXPECT_TRUE(playUntil(isOver, 60)) << seen;
}

INSTANTIATE_TEST_SUITE_P(
    Kinds, Soldiers,
    testing::Values(Kind{"grunt", {"SeekAttackPoint", "Fire", "Crouch", "SeekAttackPoint", "Fire"}},
                    Kind{"sniper", {"SeekAttackPoint", "Search", "PrepareFire", "Fire", "Alert"}},
                    Kind{"minigunner",
                         {"SeekAttackPoint", "PrepareFire", "FireStationary", "FiringComplete", "Strafe",
                          "PrepareFire"}},
                    Kind{"shield", {"SeekAttackPoint", "Strafe", "Fire", "Strafe"}},
                    Kind{"bayoneter", {"SeekAttackPoint", "AtAttackPoint", "SeekTarget", "MeleeAttack"}},
                    Kind{"gaschamber",
                         {"SeekPathEnd", "PrepareAttack", "Attack", "SeekPathEnd", "SeekAttackPoint"},
                         true,
                         R"("forcedPaths": [50])"},
                    Kind{"gaschamber", {"SeekPathEnd", "SeekAttackPoint", "PrepareAttack", "Attack"}},
                    Kind{"worker", {"SeekFleeCoverPoint", "AtCoverPoint", "Flee"}, false}),
    [](const auto& info) { return std::string(info.param.name) + (*info.param.input ? "OnHisPath" : ""); });

class Grunts : public MissionTest {
protected:
    Target& begin(const char* input, const char* props) {
        const std::string record = replaced(replaced(kMission, "KIND", "grunt"), "INPUT", input);
        open(Json::decode(replaced(record, R"("targets")", props + std::string(R"("targets")"))).object());
        return *ShooterID::Factory::GetObjectByID<Target>(ShooterID(1), true);
    }
    bool comesTo(const Target& grunt, std::string_view state) {
        return playUntil([&] { return grunt.GetStateAsString() == state; }, 20);
    }
};

TEST_F(Grunts, LeaveWhenAllAreCalledBack) {
    Target& grunt = begin(R"("enableRetreat": 1, "retreatForceFlee": 1)", "");
    ASSERT_TRUE(comesTo(grunt, "Fire"));
    mission->addEvent(ShootEventType::GlobalRetreat, true);
    ASSERT_TRUE(comesTo(grunt, "Flee"));
    EXPECT_TRUE(playUntil([&] { return grunt.escaped; }, 20));
    EXPECT_EQ(mission->getEnemyCounterFull().numRetreated, 1);
}

TEST_F(Grunts, FightFromBehindCover) {
    const engine::Vector3 cover{2, 0, 14};
    Target& grunt = begin(
        R"("enableAttackPoints": 0, "enableCoverPoints": 1)",
        R"("props": [{"id": 70, "type": 2, "path": "Shooter/Props/cover_sandbags", "p": [2, 0, 14], "r": [0, 0, 0], "s": [1, 1, 1]}], )");
    ASSERT_TRUE(comesTo(grunt, "Fire"));
    const engine::Vector3 behind = grunt.position() - cover;
    EXPECT_GT(behind.z, 0.5f);
    EXPECT_LT(behind.length(), 1.5f);
}
