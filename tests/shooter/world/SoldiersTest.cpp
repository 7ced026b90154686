// Soldiers: each kind takes its attack points and fights in its own way.
#include "shooter/soldiers/TargetShooter.h"
#include "tests/LogLines.h"
#include "tests/shooter/world/MissionFixture.h"

#include <ranges>

using namespace ZOL;

namespace {

constexpr const char* kMission = R"({
    "map": "dusk", "graph": "street.glb", "weaponType": "assault", "feetPos": FEET, "playerHeight": 1.6,
    "obj": {"type": 1, "kills": 9, "lookDir": [0, 0, 0], "sX": 100, "sY": 50, "enableAlert": true, "alertTime": 1},
    "rules": {
        "waypoints": [{"id": 20, "type": 2, "p": [1, 0, 18], "r": 1}, {"id": 21, "type": 2, "p": [-1, 0, 9], "r": 1},
                      {"id": 22, "type": 0, "p": [0, 0, 2], "r": 1}],
        "paths": [{"id": 50, "nodes": [{"id": 51, "p": [0, 0, 22], "action": "AttackPoint"}, {"id": 52, "p": [0, 0, 16]}]},
                  {"id": 60, "nodes": [{"id": 61, "p": [0, 0, 22], "action": "AttackTarget", "attackTargetID": 2}, {"id": 62, "p": [0, 0, 16]}]}],
        "targets": [{"id": 1, "t": "KIND", "p": [0, 0, 24], "r": [0, 180, 0], "i": {INPUT}}]}})";

constexpr const char *kStreet = "[0, 0, 0]", *kRoof = "[7.9, 9.2, 4]";

struct Kind {
    const char* name;
    std::vector<std::string> states; // these, one after the other
    bool hurts = true;
    const char* input = "";
    const char* feet = kStreet; // of the player
};

class Soldiers : public MissionTest, public testing::WithParamInterface<Kind> {};

std::string replaced(std::string text, std::string_view what, std::string_view by) {
    return text.replace(text.find(what), what.size(), by);
}
ObjectRef missionOf(const char* kind, const char* input, const char* feet, const std::string& more = {}) {
    const std::string record = replaced(replaced(replaced(kMission, "KIND", kind), "INPUT", input), "FEET", feet);
    return Json::decode(replaced(record, R"("targets": [)", more + R"("targets": [)")).object();
}

} // namespace

TEST_P(Soldiers, FightFromAttackPoints) {
    const Kind& kind = GetParam();
    open(missionOf(kind.name, kind.input, kind.feet));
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
                    Kind{"minigunner", {"FiringComplete", "Strafe", "FireStationary", "Strafe"}, true, "", kRoof},
                    Kind{"shield", {"Strafe", "Fire", "Strafe", "Fire"}, true, "", kRoof},
                    Kind{"bayoneter", {"SeekAttackPoint", "AtAttackPoint", "SeekTarget", "MeleeAttack"}},
                    Kind{"gaschamber",
                         {"SeekPathEnd", "PrepareAttack", "Attack", "SeekPathEnd", "SeekAttackPoint"},
                         true,
                         R"("forcedPaths": [50])"},
                    Kind{"gaschamber", {"SeekPathEnd", "SeekAttackPoint", "PrepareAttack", "Attack"}},
                    Kind{"worker", {"SeekFleeCoverPoint", "AtCoverPoint", "Flee"}, false}),
    [](const auto& info) {
        return info.param.name + std::string(*info.param.input          ? "OnHisPath"
                                             : info.param.feet == kRoof ? "FarBelow"
                                                                        : "");
    });

class Grunts : public MissionTest {
protected:
    Target& begin(const char* input, const char* props = "", const char* kind = "grunt") {
        open(missionOf(kind, input, kStreet, props));
        return *ShooterID::Factory::GetObjectByID<Target>(ShooterID(1), true);
    }
    bool comesTo(const Target& grunt, std::string_view state) {
        return playUntil([&] { return grunt.GetStateAsString() == state; }, 20);
    }
};

TEST_F(Grunts, LeaveWhenAllAreCalledBack) {
    Target& grunt = begin(R"("enableRetreat": 1, "retreatForceFlee": 1)");
    ASSERT_TRUE(comesTo(grunt, "Fire"));
    mission->addEvent(ShootEventType::GlobalRetreat, true);
    ASSERT_TRUE(comesTo(grunt, "Flee"));
    EXPECT_TRUE(playUntil([&] { return grunt.escaped; }, 20));
    EXPECT_EQ(mission->counts.enemiesOfMission().numRetreated, 1);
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

TEST_F(Grunts, ShootWhomTheirPathNames) {
    Target& grunt = begin(R"("forcedPaths": [60])");
    Target& other = *mission->addTarget(mission->defs->targets["survivor"],
                                        Json::decode(R"({"id": 2, "i": {"enableMovement": 0}})").object(),
                                        FixedVector3(engine::Vector3{2, 0, 12}), {}, nullptr, ShooterID(2));
    ASSERT_TRUE(comesTo(grunt, "Fire"));
    EXPECT_LT(distance(grunt.position(), engine::Vector3{0, 0, 22}), 0.5f);
    const SFix health = other.curHealth;
    EXPECT_TRUE(playUntil([&] { return other.curHealth < health; }, 10));
}

// His clip doesn't go round by itself.
TEST_F(Grunts, StabAgainAndAgain) {
    Target& soldier = begin("", "", "bayoneter");
    ASSERT_TRUE(comesTo(soldier, "MeleeAttack"));
    play(2); // the first one is over
    const engine::SceneObject& hand = *soldier.getBone("handR");
    const engine::Vector3 now = hand.position();
    EXPECT_TRUE(playUntil([&] { return distance(hand.position(), now) > 0.3f; }, 2));
}

// Kinds that no mission has: who never ducks, and who gets his order to retreat late.
class RareGrunts : public Grunts {
protected:
    static void SetUpTestSuite() {
        define(R"({"targets": {
            "guard": {"inherit": "grunt", "enabledAPCrouching": false, "maxAPTime": [60, 60]},
            "late":  {"inherit": "grunt", "ragdoll": false, "retreatAlertDelay": [1, 1]}}})");
    }
};

TEST_F(RareGrunts, FireAgainAndAgainWithoutDucking) {
    const LogLines log;
    const Target& guard = begin("", "", "guard");
    ASSERT_TRUE(comesTo(guard, "Fire"));
    for (int volley = 0; volley < 3; volley++) {
        const SFix health = mission->thisPlayer->curHealth;
        EXPECT_TRUE(playUntil([&] { return mission->thisPlayer->curHealth < health; }, 10)) << volley;
        play(4);
    }
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(RareGrunts, StayDead) {
    Target& late = begin(R"("enableRetreat": 1, "retreatForceFlee": 1)", "", "late");
    ASSERT_TRUE(comesTo(late, "Fire"));
    mission->addEvent(ShootEventType::GlobalRetreat, true);
    play(0.5f);
    late.Kill();
    play(2);
    EXPECT_EQ(late.GetStateAsString(), "Dead");
    EXPECT_EQ(late.getAnimName(), "death");
}
