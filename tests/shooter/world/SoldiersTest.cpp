// Soldiers, whom no mission of the game has yet: each kind takes its attack points and fights in its own way.
#include "shooter/soldiers/TargetShooter.h"
#include "tests/shooter/world/MissionFixture.h"

#include <ranges>

using namespace ZOL;

namespace {

constexpr const char* kKinds = R"({
    "bullets": {"volley": {"type": "VisualLateDamage", "damageType": "bullet", "speed": 80}},
    "attackDefs": {
        "volley": [{"name": "volley", "damageMult": 10, "damageType": "bullet", "bulletID": "volley", "range": [0, 60], "hitChance": 1,
                    "duration": 0.6, "attackTimes": [0.2, 0.6], "anim": ["idle"], "cycle": ["volley"], "maxCycleLoops": 2}],
        "aimed":  [{"name": "search", "duration": 0.5, "anim": ["idle"], "cycle": ["prepare", "shot"], "priority": 1},
                   {"name": "prepare", "duration": 0.5, "anim": ["idle"]},
                   {"name": "shot", "damageMult": 50, "damageType": "bullet", "range": [0, 60], "hitChance": 1, "duration": 0.6,
                    "attackTimes": [0.3], "anim": ["idle"]}],
        "gas":    [{"name": "prepare", "duration": 0.5, "anim": ["idle"], "cycle": ["gas"], "priority": 1},
                   {"name": "gas", "damageMult": 50, "damageType": "bullet", "range": [0, 60], "hitChance": 1, "duration": 0.6,
                    "attackTimes": [0.3], "anim": ["idle"]}],
        "stream": [{"name": "prepare", "duration": 0.5, "anim": ["idle"], "cycle": ["stream", "stream", "firingComplete"],
                    "maxCycleLoops": 1, "priority": 1},
                   {"name": "stream", "damageMult": 5, "damageType": "bullet", "range": [0, 60], "hitChance": 1, "duration": 0.5,
                    "attackTimes": [0.2, 0.4, 0.6, 0.8], "anim": ["idle"]},
                   {"name": "firingComplete", "duration": 0.4, "anim": ["idle"]}],
        "stab":   [{"name": "stab", "damageMult": 40, "damageType": "melee", "isMeleeAttack": true, "duration": 0.8, "attackTimes": [0.5],
                    "anim": ["idle"], "cycle": ["stab"]}]},
    "models": {"soldier": {"model": "Shooter/Targets/target_survivor_male", "animDefs": ["target_survivor_male"],
                           "defaultAnimSet": "soldier"}},
    "targetAnims": {"soldier": {"anims": {
        "idle": ["idle"], "alert": ["alert"], "walk": ["walk"], "run": ["run"], "crouch": ["crouch"], "waitForTarget": ["idle"],
        "strafeLeft": ["strafeLeft"], "strafeRight": ["strafeRight"], "outOfBreath": ["outOfBreath"], "death": ["death"]}}},
    "targets": {
        "grunt": {"classType": "TargetGrunt", "factionType": "Forties", "modelPool": [["soldier"]], "attackDefs": ["volley"], "cat2": true,
            "friend2": true, "link0": true, "walkSpeed": 1, "runSpeed": 3, "strafeSpeed": 1, "rotSpeed": 360, "rotAllowance": 20,
            "rotActiveAllowance": 60, "radius": 0.35, "softRadius": 0.6, "height": 1.8, "ragdoll": true, "alertDuration": [0.2, 0.4],
            "maxAPTime": [1, 1.5], "crouchWaitTime": [0.4, 0.6], "enabledAPCrouching": true, "idleFireCrouchChance": 1, "minNextAPDist": 1,
            "strafeDistance": 2, "claimDist": 1.5, "waitDist": 3, "scrapper": {"queryAttackPointDelay": 1},
            "param": {"healthMult": 100, "enableMovement": true, "enableAlertState": true, "enableAttackPoints": true}},
        "sniper":     {"inherit": "grunt", "classType": "TargetSniper", "attackDefs": ["aimed"]},
        "minigunner": {"inherit": "grunt", "classType": "TargetMinigunner", "attackDefs": ["stream"]},
        "shield":     {"inherit": "grunt", "classType": "TargetRiotShield"},
        "bayoneter":  {"inherit": "grunt", "classType": "TargetBayoneter", "attackDefs": ["stab"]},
        "gaschamber": {"inherit": "grunt", "classType": "TargetGasChamber", "attackDefs": ["gas"]},
        "worker":     {"inherit": "grunt", "classType": "TargetWorker", "minCloserAPDist": 2}}})";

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

class Soldiers : public MissionTest, public testing::WithParamInterface<Kind> {
protected:
    static void SetUpTestSuite() { define(kKinds); }
};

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
    EXPECT_TRUE(playUntil(isOver, 20)) << seen;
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
                    Kind{"worker", {"SeekFleeCoverPoint", "AtCoverPoint", "Flee"}, false}),
    [](const auto& info) { return std::string(info.param.name); });

class Grunts : public MissionTest {
protected:
    static void SetUpTestSuite() { define(kKinds); }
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
    Target& grunt = begin(R"("enableAttackPoints": 0, "enableCoverPoints": 1)",
                          R"("props": [{"id": 70, "type": 2, "path": "Shooter/Props/cover_sandbags", "p": [2, 0, 14], "r": [0, 0, 0], "s": [1, 1, 1]}], )");
    ASSERT_TRUE(comesTo(grunt, "Fire"));
    const engine::Vector3 behind = grunt.position() - cover;
    EXPECT_GT(behind.z, 0.5f);
    EXPECT_LT(behind.length(), 3);
}
