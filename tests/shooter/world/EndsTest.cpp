// When missions and their waves are over, and how: also when several things happen at once.
#include "shooter/level/SGroup.h"
#include "shooter/mission/Conditions.h"
#include "shooter/mission/ShooterObjective.h"
#include "tests/shooter/world/MissionFixture.h"

using namespace ZOL;
using ShooterConditions::ConditionReason;

namespace {

Target& target(int id) { return *ShooterID::Factory::GetObjectByID<Target>(ShooterID(id), true); }

// Two of the dead, far away, and a survivor.
struct End {
    const char *name, *objective;
    void (*act)(ShooterManager& mission);
    bool isWon;
    ConditionReason defeat = ConditionReason::Unknown;
};
constexpr auto killBoth = [](ShooterManager&) {
    target(1).Kill();
    target(2).Kill();
};
constexpr End kEnds[] = {
    {"LastEnemy", R"("type": 1, "kills": 2)", killBoth, true},
    {"LastEnemyAndThePlayer", R"("type": 1, "kills": 2)",
     [](ShooterManager& mission) {
         killBoth(mission);
         mission.thisPlayer->Kill();
     },
     false, ConditionReason::PlayerDead},
    {"LastEnemyAndASurvivor", R"("type": 14, "kills": 2)",
     [](ShooterManager& mission) {
         killBoth(mission);
         target(3).Kill();
     },
     false, ConditionReason::SurvivorDead},
    {"LastEnemyAndTheTime", R"("type": 8, "kills": 2, "missionTime": 30)",
     [](ShooterManager& mission) {
         killBoth(mission);
         mission.totalTime = SFix(30.0f);
     },
     false, ConditionReason::OutOfTime},
    {"OneDiesAndOneEscapes", R"("type": 11)",
     [](ShooterManager&) {
         target(1).escape();
         target(2).Kill();
     },
     true},
    {"AConditionThatNobodyKnows",
     R"("type": 0, "customConditions": {"winConditions": [{"t": "numDeath", "category": "enemy", "count": 1}]})",
     killBoth, false},
};
class Ends : public MissionTest, public testing::WithParamInterface<End> {};

class WaveMissions : public MissionTest {
protected:
    TargetCounter& enemies() const { return mission->counts.enemies(); }
};

} // namespace

TEST_P(Ends, Come) {
    const End& end = GetParam();
    open(Json::decode(R"({
        "map": "dusk", "graph": "street.glb", "weaponType": "assault", "feetPos": [0, 0, 0], "playerHeight": 1.6,
        "obj": {)" + std::string(end.objective) +
                      R"(, "sX": 100, "sY": 50},
        "rules": {"targets": [{"id": 1, "t": "roamer", "p": [0, 0, 40], "r": [0, 180, 0]},
                              {"id": 2, "t": "roamer", "p": [2, 0, 40], "r": [0, 180, 0]},
                              {"id": 3, "t": "survivor", "p": [0, 0, 8], "r": [0, 180, 0], "i": {"enableMovement": 0}}]}})")
             .object());
    play(0.2f);
    ASSERT_EQ(mission->getCurState(), State::Active);
    end.act(*mission);
    play(1);
    EXPECT_EQ(mission->missionWon, end.isWon);
    EXPECT_EQ(mission->missionLost, end.defeat != ConditionReason::Unknown);
    EXPECT_EQ(mission->lossReason, end.defeat);
}
INSTANTIATE_TEST_SUITE_P(By, Ends, testing::ValuesIn(kEnds),
                         [](const auto& info) { return std::string(info.param.name); });

TEST_F(WaveMissions, AreWonForGoodAndLeaveNobodyBehind) {
    // Five dead within a minute end the first of two, then comes a pause.
    open(Json::decode(R"({
        "map": "dusk", "graph": "street.glb", "weaponType": "assault", "feetPos": [0, 0, 0], "playerHeight": 1.6,
        "isWaveMission": true, "obj": {"type": 11, "sX": 100, "sY": 50},
        "rules": {"groups": [{"id": 30, "type": 1, "waveOrder": 0, "obj": {"type": 8, "kills": 5, "missionTime": 60, "sX": 100, "sY": 50}},
                             {"id": 31, "type": 1, "waveOrder": 1, "obj": {"type": 11, "sX": 100, "sY": 50, "enableRestrictions": true, "enableCamRotation": false, "enableDelay": true, "enableCustomDelay": true, "customTimeDelay": 4}}],
                  "targets": [{"id": 1, "t": "roamer", "p": [-1, 0, 24], "r": [0, 180, 0], "gID": 30}, {"id": 2, "t": "roamer", "p": [2, 0, 27], "r": [0, 180, 0], "gID": 30},
                              {"id": 3, "t": "roamer", "p": [0, 0, 30], "r": [0, 180, 0], "gID": 30}, {"id": 4, "t": "howler", "p": [1, 0, 22], "r": [0, 180, 0], "gID": 30},
                              {"id": 5, "t": "captive", "p": [3, 0, 16], "r": [0, 180, 0], "gID": 30}, {"id": 6, "t": "roamer", "p": [-2, 0, 42], "r": [0, 180, 0], "gID": 30},
                              {"id": 7, "t": "roamer", "p": [1, 0, 43], "r": [0, 180, 0], "gID": 30}, {"id": 8, "t": "pouncer", "p": [0, 0, 35], "r": [0, 180, 0], "gID": 31},
                              {"id": 9, "t": "pouncer", "p": [1, 0, 37], "r": [0, 180, 0], "gID": 31}, {"id": 10, "t": "pouncer", "p": [-1, 0, 40], "r": [0, 180, 0], "gID": 31},
                              {"id": 11, "t": "howler", "p": [3, 0, 30], "r": [0, 180, 0], "gID": 31}, {"id": 12, "t": "brute", "p": [0, 0, 44], "r": [0, 180, 0], "gID": 31}]}})")
             .object());
    for (const int id : {1, 2, 3, 4, 5}) target(id).Kill();
    ASSERT_TRUE(playUntil([&] { return mission->waves().isPausing(); }, 1));
    mission->curObjective->curTime = SFix(100.0f);
    ASSERT_TRUE(playUntil([&] { return mission->waves().isLast(); }, 6));
    EXPECT_FALSE(mission->missionLost);
    play(0.2f);
    for (const int id : {6, 7}) EXPECT_TRUE(target(id).disabled && target(id).models.empty()) << id;
    EXPECT_EQ(enemies().numAlive, 5);
    target(6).Kill();
    EXPECT_EQ(enemies().numAlive, 5) << "of the wave before";
}

TEST_F(WaveMissions, WaitForWhoeverIsCalled) {
    open(Json::decode(R"({
        "map": "dusk", "graph": "street.glb", "weaponType": "assault", "feetPos": [0, 0, 0], "playerHeight": 1.6,
        "isWaveMission": true, "obj": {"type": 11, "sX": 100, "sY": 50},
        "rules": {"groups": [{"id": 30, "type": 1, "obj": {"type": 11, "sX": 100, "sY": 50}}, {"id": 31, "type": 2, "requiredKills": true}],
                  "targets": [{"id": 1, "t": "roamer", "p": [0, 0, 40], "r": [0, 180, 0], "gID": 30}],
                  "spawners": [{"id": 32, "gID": 31, "p": [0, 0, 40], "r": 3, "delays": [2, 1], "s": [{"t": "roamer"}]}]}})")
             .object());
    play(0.2f);
    mission->getGroupByID(ShooterID(31))->activateGroupSpawn(nullptr, 3);
    play(0.2f);
    EXPECT_EQ(enemies().numAlive, 4);
    target(1).Kill();
    play(1);
    EXPECT_FALSE(mission->missionWon);
    for (int i = 0; i < 3; i++) {
        ASSERT_TRUE(playUntil([&] { return mission->targets.size() == std::size_t(i) + 2; }, 4));
        EXPECT_FALSE(mission->missionWon);
        mission->targets.back()->Kill();
    }
    EXPECT_TRUE(playUntil([&] { return mission->missionWon; }, 1));
}

TEST_F(MissionTest, NobodyHurtsAVictor) {
    open("soldiers");
    ShooterPlayer& player = *mission->thisPlayer;
    ASSERT_TRUE(playUntil([&] { return !mission->bullets.empty(); }, 60)); // on its way to him
    player.curHealth = player.projectedHealth = SFix::One;
    mission->cheatForceFinishWin();
    play(1.4f);
    player.Attack({.damage = SFix(100.0f)});
    EXPECT_TRUE(mission->missionWon);
    EXPECT_EQ(player.curHealth, SFix::One);
}

TEST_F(MissionTest, BeginsThoughALessonStopsTheObjectives) {
    open("sh4"); // the camera travels to the player first
    ASSERT_EQ(mission->getCurState(), State::LeadIn);
    mission->disableObjectives(true);
    EXPECT_TRUE(playUntil([&] { return mission->getCurState() == State::Active; }, 4));
}
