// What targets can do, though few missions ask for it, or none: captives, those who hold somebody down, followers,
// helpers, retreats, repairs.
#include "platform/engine/physics/Physics.h"
#include "shooter/targets/TargetWalker.h"
#include "tests/shooter/world/MissionFixture.h"

using namespace ZOL;
using engine::Vector3;

namespace {

constexpr const char* kKinds = R"({
    "common": {"values": {"feedingProps": ["Shooter/Props/cover_sandbags"]}},
    "syncedAnims": {"pounce": {"victim": ["crawlUnder", "cower"]}},
    "attackDefs": {
        "fuse":   [{"name": "explosion", "bulletID": "blast"}, {"name": "delayedExplosion", "duration": 1.0}],
        "mend":   [{"name": "mend", "isMeleeAttack": true, "damageMult": 60, "duration": 0.5, "attackTimes": [0.5], "anim": ["idle"], "cycle": ["mend"]}]},
    "models": {"roamer": {"feedTransform": "meal"}},
    "targetAnims": {"roamer": {"anims": {"patrolFollowingWalk": ["walk"]}},
                    "living": {"anims": {"restrained": ["restrained"], "restrainedTriggered": ["restrained"], "breakRestrains": ["breakRestrains"]}}},
    "targets": {
        "fuseBarrel": {"inherit": "barrel", "attackDefs": ["fuse"]},
        "hostage":  {"inherit": "survivor", "isRestrained": true, "disableSubModelColliders": true, "breakRestrainsDuration": 1.0, "modelPool": [["man"], ["post"], ["chains"]]},
        "follower": {"inherit": "roamer", "allowPatrolFollowing": true, "patrolFollowingSpeed": 0.8, "patrolFollowingDistance": [1.0, 4.0]},
        "victim":   {"inherit": "survivor", "numPinSlots": 1, "attackDefs": ["mend"]},
        "eater":    {"inherit": "feeder", "modelPool": [["roamer"]]},
        "deserter": {"inherit": "roamer", "param": {"runAwayChance": 1}},
        "ghost":    {"inherit": "roamer", "modelPool": [["nobody", "noOneElse"]]}}})";

// %s: its targets and what else there is.
constexpr const char* kMission = R"({
    "map": "dusk", "graph": "street.glb", "weaponType": "assault", "feetPos": [0, 0, 0], "playerHeight": 1.6,
    "obj": {"type": 1, "kills": 9, "lookDir": [0, 0, 0], "sX": 100, "sY": 50, "enableAlert": %s, "alertTime": 1},
    "rules": {"waypoints": [{"id": 20, "type": 0, "p": [0, 0, 2], "r": 1}], %s}})";

class Rare : public MissionTest {
protected:
    static void SetUpTestSuite() { define(kKinds); }

    void begin(const std::string& rules, bool isAlarmed = true) {
        std::string record = kMission;
        for (const std::string& part : {std::string(isAlarmed ? "true" : "false"), rules})
            record.replace(record.find("%s"), 2, part);
        open(Json::decode(record).object());
    }
    static ActiveTarget& target(int id) {
        return dynamic_cast<ActiveTarget&>(*ShooterID::Factory::GetObjectByID<Target>(ShooterID(id), true));
    }
    // In this order, whatever comes between.
    void expectStates(ActiveTarget& one, const std::vector<std::string>& states) {
        for (const std::string& state : states)
            ASSERT_TRUE(playUntil([&] { return one.GetStateAsString() == state; }, 20))
                << "never " << state << ", but " << one.GetStateAsString();
    }
};

} // namespace

TEST_F(Rare, CaptivesBreakFree) {
    begin(
        R"("targets": [{"id": 1, "t": "captive", "p": [0, 0, 12], "r": [0, 180, 0], "i": {"unrestrainExtraDelay": [0.5, 1]}}])");
    ActiveTarget& captive = target(1);
    const auto chains = [this] {
        return std::ranges::count_if(mission->looseModels,
                                     [](const auto& model) { return model->getModel() != nullptr; });
    };
    play(3);
    captive.Attack({.damage = SFix(1.0f), .attacker = mission->thisPlayer});
    play(1);
    EXPECT_EQ(captive.GetStateAsString(), "Restrained"); // neither alarm nor shots
    ASSERT_EQ(chains(), 1);
    const Vector3 ahead = mission->looseModels.front()->getModel()->rotation() * Vector3::forward;
    EXPECT_GT(dot(ahead, captive.getForwardDir()), 0.9f); // they lead to the stake
    EXPECT_LT(captive.position().y, 0.1f);                // nor does he stand on them
    mission->addEvent(std::make_shared<SEventUnrestrainTargets>(std::vector{ShooterID(1)}));
    expectStates(captive, {"RestrainedDelay", "BreakRestrains", "SeekTarget", "Attack"});
    EXPECT_EQ(chains(), 0);
}

// He is still chained to it when he dies: it stays in the street, but not in the next mission.
TEST_F(Rare, WhatCaptivesWereBoundToGoesWithTheMission) {
    begin(R"("targets": [{"id": 1, "t": "captive", "p": [0, 0, 12], "r": [0, 180, 0]}])");
    play(1);
    ASSERT_EQ(target(1).staticModels.size(), 2u);
    const engine::Ref<engine::SceneObject> post(target(1).staticModels.front()->getModel());
    target(1).Kill();
    ASSERT_TRUE(playUntil([] { return target(1).disabled; }, 10));
    EXPECT_TRUE(post);
    close();
    EXPECT_FALSE(post);
}

TEST_F(Rare, PouncersHoldTheirVictimDown) {
    begin(R"("targets": [{"id": 1, "t": "pouncer", "p": [0, 0, 22], "r": [0, 180, 0]},
                         {"id": 2, "t": "victim", "p": [0, 0, 14], "r": [0, 180, 0], "i": {"enableMovement": 0}}])");
    ActiveTarget &pouncer = target(1), &victim = target(2);
    const SFix health = victim.curHealth;
    expectStates(victim, {"Pinned"});
    EXPECT_TRUE(playUntil([&] { return victim.curHealth < health; }, 10));
    play(3);
    EXPECT_EQ(victim.GetStateAsString(), "Pinned");
    EXPECT_LT(distance(pouncer.position(), victim.position()), 0.3f);
    pouncer.Kill();
    expectStates(victim, {"PinnedGetUp", "Alert"});
}

TEST_F(Rare, PouncersGoOnToTheNextVictim) {
    begin(R"("targets": [{"id": 1, "t": "pouncer", "p": [0, 0, 22], "r": [0, 180, 0]},
                         {"id": 2, "t": "victim", "p": [0, 0, 14], "r": [0, 180, 0], "i": {"enableMovement": 0, "healthMult": 40}}])");
    expectStates(target(2), {"Pinned", "Dead"});
    const SFix health = mission->thisPlayer->curHealth;
    EXPECT_TRUE(playUntil([&] { return mission->thisPlayer->curHealth < health; }, 20)) << target(1).GetStateAsString();
}

// The other one bites whom the first one holds. When that one is dead he has to begin anew.
TEST_F(Rare, PouncersTakeTheFirstOnesPlace) {
    begin(
        R"("targets": [{"id": 1, "t": "pouncer", "p": [0, 0, 12], "r": [0, 180, 0]}, {"id": 2, "t": "pouncer", "p": [1, 0, 16], "r": [0, 180, 0]}])");
    const auto doesNext = [this](int id, const char* attack) {
        return playUntil(
            [&] {
                keepPlayerAlive();
                const TargetAttackDef* active = target(id).getActiveAttack();
                return target(id).GetStateAsString() == "Attack" && active && active->name == attack;
            },
            30);
    };
    ASSERT_TRUE(doesNext(1, "pounce"));
    ASSERT_TRUE(doesNext(2, "bite"));
    target(1).Kill();
    EXPECT_TRUE(doesNext(2, "pounce")) << target(2).GetStateAsString();
}

TEST_F(Rare, FollowersStayWithTheirLeader) {
    begin(R"("targets": [{"id": 1, "t": "roamer", "p": [0, 0, 24], "r": [0, 180, 0],
                          "i": {"enableParamPatrol": 1, "patrolIdleTime": [0.5, 1], "patrolMoveRadius": 8, "patrolMaxRadius": 16, "patrolMinMovement": 3,
                                "patrolMoveAngle": [-90, 90]}},
                         {"id": 2, "t": "follower", "p": [1, 0, 30], "r": [0, 180, 0],
                          "i": {"enableParamPatrol": 1, "patrolIdleTime": [0.5, 1], "patrolMoveRadius": 8, "patrolMaxRadius": 16, "patrolFollowTarget": 1,
                                "patrolFollowDirection": "behind"}}])",
          false);
    ActiveTarget &leader = target(1), &follower = target(2);
    const Vector3 start = leader.position();
    expectStates(follower, {"PatrolFollow", "Idle"});
    EXPECT_LT(distance(leader.position(), follower.position()), 4);
    EXPECT_TRUE(playUntil([&] { return distance(leader.position(), start) > 2; }, 60));
}

TEST_F(Rare, HowlersSpurTheOthersOn) {
    begin(
        R"("targets": [{"id": 1, "t": "howler", "p": [0, 0, 6], "r": [0, 180, 0]}, {"id": 2, "t": "roamer", "p": [0, 0, 42], "r": [0, 180, 0]}])");
    ActiveTarget &howler = target(1), &roamer = target(2);
    expectStates(roamer, {"SeekTarget"});
    const SFix speed = roamer.getMoveSpeed();
    EXPECT_TRUE(playUntil([&] { return roamer.getMoveSpeed() > speed; }, 10));
    howler.escape();
    play(0.2f);
    EXPECT_EQ(roamer.getMoveSpeed(), speed);
}

TEST_F(Rare, DesertersLeave) {
    begin(R"("targets": [{"id": 1, "t": "deserter", "p": [0, 0, 12], "r": [0, 180, 0]}])");
    EXPECT_TRUE(playUntil([] { return target(1).escaped; }, 20)) << target(1).GetStateAsString();
    EXPECT_EQ(mission->counts.enemiesOfMission().numEscaped, 1);
}

TEST_F(Rare, SurvivorsMendThingsOnTheirWay) {
    begin(R"("paths": [{"id": 50, "nodes": [{"id": 51, "p": [0, 0, 16], "action": "FixProp"}]}],
             "targets": [{"id": 1, "t": "victim", "p": [0, 0, 24], "r": [0, 180, 0], "i": {"forcedPaths": [50]}},
                         {"id": 2, "t": "crates", "p": [0, 0, 14.5], "r": [0, 0, 0]}])");
    const auto crates = ShooterID::Factory::GetObjectByID<Target>(ShooterID(2), true);
    expectStates(target(1), {"FixPropNode"});
    EXPECT_TRUE(playUntil([&] { return crates->IsDead(); }, 10));
    EXPECT_TRUE(playUntil([] { return target(1).escaped; }, 20)) << target(1).GetStateAsString();
}

TEST_F(Rare, SurvivorsFreeOthersOnTheirWay) {
    begin(R"("paths": [{"id": 50, "nodes": [{"id": 51, "p": [0, 0, 16], "actions": [
                 {"action": "UnrestrainTargets", "unrestrainTargets": [2]}, {"action": "IdleForTime", "idleTime": [1, 1]},
                 {"action": "SetWalkState", "targetWalkStates": {"1": "Walk"}}]}]}],
             "targets": [{"id": 1, "t": "survivor", "p": [0, 0, 24], "r": [0, 180, 0], "i": {"forcedPaths": [50]}},
                         {"id": 2, "t": "hostage", "p": [2, 0, 16], "r": [0, 180, 0], "i": {"unrestrainExtraDelay": [0.2, 0.2]}}])");
    ActiveTarget &survivor = target(1), &hostage = target(2);
    expectStates(survivor, {"IdleNode"});
    expectStates(hostage, {"BreakRestrains", "Flee"});
    expectStates(survivor, {"Flee"});
    play(0.2f);
    EXPECT_EQ(survivor.getAnimName(), "walk");
    EXPECT_TRUE(playUntil([&] { return survivor.escaped && hostage.escaped; }, 30)) << survivor.GetStateAsString();
}

TEST_F(Rare, FeedersBendOverSomething) {
    begin(R"("targets": [{"id": 1, "t": "eater", "p": [0, 0, 12], "r": [0, 180, 0], "i": {"feedingProp": 1}}])", false);
    play(2);
    ASSERT_EQ(mission->looseModels.size(), 1u);
    EXPECT_LT(distance(mission->looseModels.front()->getWorldPos(), target(1).position()), 1.5f);
    EXPECT_EQ(target(1).getAnimName(), "feed");
}

TEST_F(Rare, GhostsAreMissedOnce) {
    const auto ghost = [](int id) {
        return R"({"id": )" + std::to_string(id) + R"(, "t": "ghost", "p": [0, 0, 12], "r": [0, 180, 0]})";
    };
    begin(R"("targets": [)" + ghost(1) + ", " + ghost(2) + "]");
    play(2);
    EXPECT_TRUE(target(2).models.empty());
    EXPECT_TRUE(target(2).targetDef->modelPool[0].empty()); // the log has named them
}

// The first wave's barrel has exploded when the second one's comes, and gives it its model.
TEST_F(Rare, BarrelsOfLaterWavesAreWhole) {
    const auto wave = [](int id) {
        return R"({"id": )" + std::to_string(id) + R"(, "type": 1, "waveOrder": )" + std::to_string(id) +
               R"(, "obj": {"type": 11, "lookDir": [0, 0, 0], "sX": 100, "sY": 50}})";
    };
    std::string record = kMission;
    record.replace(record.find("%s"), 2, "false");
    record.replace(record.find("%s"), 2, R"("groups": [)" + wave(30) + ", " + wave(31) + R"(],
        "targets": [{"id": 1, "t": "roamer", "p": [0, 0, 40], "r": [0, 180, 0], "gID": 30}, {"id": 2, "t": "barrel", "p": [2, 0, 16], "r": [0, 0, 0], "gID": 30},
                    {"id": 3, "t": "roamer", "p": [0, 0, 40], "r": [0, 180, 0], "gID": 31}, {"id": 4, "t": "barrel", "p": [-2, 0, 29], "r": [0, 0, 0], "gID": 31}])");
    record.replace(record.find("{"), 1, R"({"isWaveMission": true, )");
    open(Json::decode(record).object());
    const auto barrel = [](int id) { return ShooterID::Factory::GetObjectByID<Target>(ShooterID(id), true); };
    barrel(2)->Kill();
    play(1);
    target(1).Kill();
    ASSERT_TRUE(playUntil([&] { return !barrel(4)->disabled; }, 10));
    play(1);
    const auto isThere = [&](int id, std::size_t model) { // though the hub hides it
        return barrel(id)->models[model]->getModel()->isActiveInScene();
    };
    ASSERT_EQ(barrel(4)->models.size(), 2u);
    EXPECT_TRUE(isThere(4, 0));
    EXPECT_FALSE(isThere(4, 1));
    EXPECT_LT(distance(barrel(4)->models[0]->getWorldPos(), {-2, 0, 29}), 0.2f);
    EXPECT_LT(std::abs(float(barrel(4)->curPos.y)), 0.05f); // nor does it stand on its own wreck
    ASSERT_EQ(barrel(2)->models.size(), 1u);
    EXPECT_TRUE(isThere(2, 0));
    EXPECT_FALSE(engine::Physics::hitsAnything({{2, 2, 16}, -Vector3::up}, 1.8f)); // nobody climbs over it
}

TEST_F(Rare, WhomABarrelKillsCountsForTheShotThatLitIt) {
    using Field = std::vector<std::pair<std::string, std::string>>; // what stands where; the first one is shot
    for (const Field& field :
         {Field{{"barrel", "0, 0, 16"}, {"roamer", "1, 0, 16"}, {"roamer", "-1, 0, 16"}},
          Field{{"fuseBarrel", "0, 0, 16"}, {"roamer", "1, 0, 16"}, {"roamer", "-1, 0, 16"}},
          Field{{"fuseBarrel", "0, 0, 16"}, {"fuseBarrel", "1.5, 0, 19"}, {"roamer", "1.5, 0, 22"}},
          // Two burn equally long, and the first one's blast sets off a third, which reaches whom the second one kills.
          Field{{"barrel", "0, 0, 16"},
                {"fuseBarrel", "-2, 0, 19"},
                {"fuseBarrel", "2, 0, 19"},
                {"barrel", "-2, 0, 22.5"},
                {"roamer", "1.5, 0, 22.5"}}}) {
        std::string placed;
        int id = 0, dead = 0;
        for (const auto& [kind, place] : field) {
            if (id > 0) placed += ", ";
            placed += R"({"id": )" + std::to_string(++id) + R"(, "t": ")" + kind + R"(", "p": [)" + place +
                      R"(], "r": [0, 180, 0], "i": {"enableMovement": 0}})";
            dead += kind == "roamer";
        }
        SCOPED_TRACE(placed);
        begin(R"("targets": [)" + placed + "]", false);
        const auto barrel = ShooterID::Factory::GetObjectByID<Target>(ShooterID(1), true);
        ShooterPlayer& player = *mission->thisPlayer;
        play(1); // the gun is drawn
        ASSERT_TRUE(playUntil(
            [&] {
                const Vector3 way = Vector3(barrel->position()) + Vector3(0, 0.45f, 0) - player.headPos;
                player.lookDirection = engine::Quaternion::look(way).toEuler();
                player.fire();
                return barrel->IsDead();
            },
            10));
        play(2.5f);
        EXPECT_EQ(player.getWeapon()->stats.kills, dead);
        EXPECT_EQ(mission->counts.enemiesOfMission().numDead, dead);
    }
}
