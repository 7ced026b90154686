// What the game's missions don't have yet: a path with a pause, a link, groups that are switched or called, cover.
#include "shooter/level/SGroup.h"
#include "shooter/level/SMeshLink.h"
#include "shooter/level/SProp.h"
#include "shooter/mission/ShooterObjective.h"
#include "shooter/targets/ActiveTarget.h"
#include "shooter/targets/Walker.h"
#include "tests/shooter/world/MissionFixture.h"

using namespace ZOL;
using engine::Vector3;

namespace {

constexpr const char* kMission = R"({
    "map": "dusk", "graph": "street.glb", "weaponType": "assault", "feetPos": [0, 0, 0], "playerHeight": 1.6,
    "obj": {"type": 1, "kills": 3, "lookDir": [0, 0, 0], "sX": 100, "sY": 50, "enableAlert": true, "alertTime": 1},
    "rules": {
        "groups": [{"id": 30, "type": 0}],
        "waypoints": [{"id": 20, "type": 0, "p": [0, 0, 2], "r": 1}],
        "links": [{"id": 40, "type": 1, "action": 3, "start": [0, 0, 16], "end": [0, 0, 14]}],
        "paths": [{"id": 50, "nodes": [{"id": 51, "p": [-2, 0, 30], "action": "IdleForTime", "idleTime": [1, 2]},
                                       {"id": 52, "p": [-3, 0, 16]}]}],
        "triggers": [{"id": 60, "t": 2, "kills": 1, "action": "Activate", "affect": [30], "once": true}],
        "props": [{"id": 70, "type": 2, "path": "Shooter/Props/cover_sandbags", "p": [3, 0, 29], "r": [0, 0, 0], "s": [1, 1, 1]}],
        "targets": [{"id": 1, "t": "survivor", "p": [0, 0, 35], "r": [0, 180, 0], "i": {"forcedPaths": [50, 40]}},
                    {"id": 2, "t": "roamer", "p": [2, 0, 44], "r": [0, 180, 0], "i": {"enableMovement": 0}},
                    {"id": 3, "t": "roamer", "p": [1, 0, 41], "r": [0, 180, 0], "gID": 30},
                    {"id": 4, "t": "runner", "p": [-1, 0, 43], "r": [0, 180, 0], "gID": 30}]}})";

class Ways : public MissionTest {
protected:
    Ways() { open(Json::decode(kMission).object()); }

    static ActiveTarget& target(int id) {
        return dynamic_cast<ActiveTarget&>(*ShooterID::Factory::GetObjectByID<Target>(ShooterID(id), true));
    }
    static float flatDistance(const Vector3& a, const Vector3& b) { return std::hypot(a.x - b.x, a.z - b.z); }
};

} // namespace

TEST_F(Ways, SurvivorWalksHisPath) {
    ActiveTarget& survivor = target(1);
    const auto isNear = [&](const Vector3& place) {
        return playUntil([&] { return flatDistance(survivor.position(), place) < 0.3f; }, 20);
    };
    ASSERT_TRUE(isNear({-2, 0, 30}));
    EXPECT_FALSE(playUntil([&] { return flatDistance(survivor.position(), {-2, 0, 30}) > 0.5f; }, 0.9f));
    ASSERT_TRUE(isNear({-3, 0, 16}));
    ASSERT_TRUE(playUntil([&] { return survivor.getAnimName() == "crawlUnder"; }, 20));
    EXPECT_LT(flatDistance(survivor.position(), {0, 0, 16}), 0.5f);
    ASSERT_TRUE(playUntil([&] { return survivor.getAnimName() != "crawlUnder"; }, 10));
    EXPECT_LT(flatDistance(survivor.position(), {0, 0, 14}), 0.5f);
    EXPECT_TRUE(playUntil([&] { return survivor.escaped; }, 20));
}

// However far apart they are.
TEST_F(Ways, LinksLeadToTheirEnds) {
    const struct {
        int action;
        const char *anim, *start, *end;
    } links[] = {{1, "climbUp", "[0, 0, 16]", "[0, 2, 14]"},
                 {1, "climbUp", "[0, 0, 16]", "[0, 1, 15.5]"},
                 {2, "jumpDown", "[0, 2, 16]", "[0, 0, 14]"},
                 {3, "crawlUnder", "[0, 0, 16]", "[0, 0, 13]"}};
    for (const auto& [action, anim, start, end] : links) {
        open(Json::decode(R"({
            "map": "dusk", "graph": "street.glb", "weaponType": "assault", "feetPos": [0, 0, 0],
            "obj": {"type": 1, "kills": 3, "lookDir": [0, 0, 0], "sX": 100, "sY": 50, "enableAlert": true, "alertTime": 1},
            "rules": {"waypoints": [{"id": 20, "type": 0, "p": [0, 0, 2], "r": 1}],
                      "links": [{"id": 40, "type": 1, "action": )" +
                          std::to_string(action) + R"(, "start": )" + start + R"(, "end": )" + end + R"(}],
                      "targets": [{"id": 1, "t": "survivor", "p": [0, 0, 20], "r": [0, 180, 0], "i": {"forcedPaths": [40]}}]}})")
                 .object());
        ASSERT_TRUE(playUntil([&] { return target(1).getAnimName() == anim; }, 20)) << anim;
        ASSERT_TRUE(playUntil([&] { return target(1).getAnimName() != anim; }, 10)) << anim;
        EXPECT_LT(flatDistance(target(1).position(), mission->links.front()->end), 0.3f) << anim << " to " << end;
    }
}

TEST_F(Ways, GroupWakesWhenOneIsDead) {
    play(3);
    const auto isAwake = [&] { return !target(3).disabled && target(3).isMoving(); };
    EXPECT_FALSE(isAwake());
    target(2).Kill();
    EXPECT_TRUE(playUntil(isAwake, 5));

    const auto tell = [&](TriggerAction action) {
        mission->addEvent(std::make_shared<SEventTrigger>(action, std::vector{ShooterID(30)}));
        play(0.2f);
    };
    tell(TriggerAction::Deactivate);
    EXPECT_FALSE(isAwake());
    tell(TriggerAction::Activate);
    EXPECT_TRUE(playUntil(isAwake, 1));
}

TEST_F(MissionTest, AsManyComeAsAreCalled) {
    open(Json::decode(R"({
        "map": "dusk", "graph": "street.glb", "weaponType": "assault", "feetPos": [0, 0, 0], "playerHeight": 1.6,
        "obj": {"type": 1, "kills": 99, "sX": 100, "sY": 50},
        "rules": {"groups": [{"id": 30, "type": 2, "requiredKills": true, "isBurst": true}],
                  "spawners": [{"id": 31, "gID": 30, "p": [0, 0, 40], "r": 3, "delays": [0, 0.1], "s": [{"t": "roamer"}]}]}})")
             .object());
    SGroup& group = *mission->getGroupByID(ShooterID(30));
    const TargetCounter& enemies = mission->counts.enemies();
    const auto call = [&](int count) {
        group.activateGroupSpawn(nullptr, count);
        play(1);
    };
    call(2);
    EXPECT_EQ(mission->targets.size(), 2u);
    mission->addEvent(std::make_shared<SEventTrigger>(TriggerAction::Deactivate, std::vector{group.logicID}));
    play(0.1f);
    call(3);
    EXPECT_EQ(mission->targets.size(), 5u);
    EXPECT_EQ(enemies.numAlive, 5);

    mission->curObjective->def->maxAliveEnemies = 5; // no room for more: who can't come at once never comes
    call(2);
    EXPECT_EQ(mission->targets.size(), 5u);
    EXPECT_EQ(enemies.numAlive, 5);
}

TEST_F(Ways, CoverLiesBehindTheProp) {
    const SProp& sandbags = *mission->props.front();
    const Vector3 behind = sandbags.getCoverPoint(mission->thisPlayer) - sandbags.pos;
    EXPECT_GT(behind.length(), 0.5f);
    EXPECT_GT(dot(behind.normalized(), (sandbags.pos - Vector3(mission->thisPlayer->curPos)).normalized()), 0.99f);
}
