// The game's own missions: won by who shoots well, lost by who does nothing. Also their recordings, and broken data.
#include "core/Chance.h"
#include "platform/engine/Clock.h"
#include "platform/engine/physics/Physics.h"
#include "player/ShooterUser.h"
#include "player/UserManager.h"
#include "shooter/defs/ShootReplay.h"
#include "shooter/defs/UserMissionData.h"
#include "shooter/level/STrigger.h"
#include "shooter/mission/Conditions.h"
#include "shooter/mission/ShooterObjective.h"
#include "shooter/player/Marksman.h"
#include "tests/LogLines.h"
#include "tests/shooter/world/HuntGear.h"
#include "tests/shooter/world/MissionFixture.h"

#include <set>

using namespace ZOL;
using ShooterConditions::ConditionReason;

namespace {

struct Mission {
    const char* id;
    float seconds; // that a good player needs; he may be twice as fast, or half
    ConditionReason defeat;
};
std::ostream& operator<<(std::ostream& out, const Mission& mission) { return out << mission.id; }

constexpr Mission kMissions[] = {
    {"sh1", 45, ConditionReason::PlayerDead},      {"sh2", 48, ConditionReason::PlayerDead},
    {"sh3", 61, ConditionReason::PlayerDead},      {"sh4", 68, ConditionReason::SurvivorDead},
    {"sh5", 80, ConditionReason::PlayerDead},      {"sh6", 60, ConditionReason::OutOfTime},
    {"sh7", 65, ConditionReason::SurvivorDead},    {"sh8", 60, ConditionReason::Unknown}, // nobody reaches him there
    {"sh9", 95, ConditionReason::SurvivorDead},    {"sh10", 178, ConditionReason::PlayerDead},
    {"soldiers", 50, ConditionReason::PlayerDead}, {"siege", 42, ConditionReason::PlayerDead},
    {"captives", 88, ConditionReason::PlayerDead}, {"garrison", 60, ConditionReason::PlayerDead},
};

class Missions : public MissionTest, public testing::WithParamInterface<Mission> {
protected:
    void begin(const Mission& mission) {
        const HuntGear& gear = *std::ranges::find(kHuntGear, std::string_view(mission.id), &HuntGear::id);
        gear.begin(*this, gear.first);
    }
    bool hasEnded() const { return mission->missionWon || mission->missionLost; }
    // Whether somebody has come since the last call to a place that the player can see.
    bool hasAppearedInSight() {
        bool isSeen = false;
        const engine::Vector3 eye = mission->thisPlayer->headPos;
        for (const Target* target : mission->targets) {
            if (target->disabled || !present.insert(target).second) continue;
            const engine::Vector3 way = engine::Vector3(target->getCenterPosition()) - eye;
            const auto level = engine::LayerMask::of(engine::kLayerDefault);
            isSeen |= !engine::Physics::castRay({eye, way.normalized()}, way.length(), level);
        }
        return isSeen;
    }
    std::set<const Target*> present;
};

INSTANTIATE_TEST_SUITE_P(All, Missions, testing::ValuesIn(kMissions),
                         [](const auto& info) { return std::string(info.param.id); });

class Recording : public MissionTest {
protected:
    Bytes record(const char* id, float seconds) {
        open(id);
        Chance::shared() = Chance(effects);
        const Marksman marksman;
        playUntil(
            [&] {
                marksman.play(*mission, kFrame);
                return mission->missionWon || mission->missionLost;
            },
            seconds);
        return mission->recording().toArray();
    }

    std::uint64_t effects = 0; // what sounds and effects draw from
};

} // namespace

TEST_P(Missions, AreWonByAMarksman) {
    begin(GetParam());
    hasAppearedInSight(); // before it began
    const Marksman marksman;
    ASSERT_TRUE(playUntil(
        [&] {
            EXPECT_FALSE(hasAppearedInSight()) << "after " << mission->realTotalTime;
            if (mission->getCurState() == State::Active) marksman.play(*mission, kFrame);
            return hasEnded();
        },
        GetParam().seconds * 2));
    EXPECT_TRUE(mission->missionWon) << int(mission->lossReason) << " after " << mission->realTotalTime;
    EXPECT_LE(mission->thisPlayer->curHealth, mission->thisPlayer->maxHealth);
    EXPECT_GT(mission->realTotalTime, GetParam().seconds / 2);
    EXPECT_NE(mission->curObjective->getCurrentObjectiveDesc(), ""); // also for those who are left when the time is up
    EXPECT_TRUE(playUntil([&] { return mission->getCurState() == State::Finished; }, 60));
}

// Not in each hunt, but in one of a few.
TEST_P(Missions, HaveAllStarsWithinReach) {
    constexpr std::int32_t kAll = UserMissionData::kStarsRequiredForRaid, kTries = 5;
    UserManager::shUser()->missionsData.delete_(GetParam().id);
    Marksman marksman;
    std::int32_t stars = 0;
    for (seed = 1; stars != kAll && seed <= kTries; seed++) {
        marksman.showsOff = seed % 2 == 0; // some ask for barrels, or for what the weapon can do
        begin(GetParam());
        playUntil(
            [&] {
                if (mission->getCurState() == State::Active) marksman.play(*mission, kFrame);
                return hasEnded();
            },
            GetParam().seconds * 2);
        stars |= mission->calculateStarRating(mission->missionWon);
    }
    EXPECT_EQ(stars, kAll);
}

TEST_P(Missions, AreLostByWhoDoesNothing) {
    begin(GetParam());
    const bool canBeLost = GetParam().defeat != ConditionReason::Unknown;
    EXPECT_EQ(playUntil([&] { return hasEnded(); }, 180), canBeLost);
    EXPECT_FALSE(mission->missionWon);
    EXPECT_EQ(mission->lossReason, GetParam().defeat);
}

TEST_F(Recording, TellsWhatHappened) {
    const Bytes bytes = record("sh1", 60);
    ASSERT_TRUE(mission->missionWon);
    ByteArray recording;
    recording.setFrom(bytes);
    recording.setPosition(0);
    EXPECT_EQ(recording.ReadUShort(), ShootSeq::kVersion);
    EXPECT_EQ(recording.ReadString(), UserManager::user->userID());
    EXPECT_EQ(recording.ReadString(), "sh1");

    std::size_t kills = 0, made = 0;
    std::vector<std::string> types, colliders = {""};
    const ShootAction_EndResult* end = nullptr;
    SFix time = -SFix::One;
    std::vector<ShootFrame> frames;
    while (recording.UnreadLen() > 0) frames.emplace_back().decode(recording);
    ASSERT_FALSE(frames.empty());
    EXPECT_TRUE(std::holds_alternative<ShootAction_Init>(frames.front().actions.back()));
    for (const ShootFrame& frame : frames) {
        EXPECT_GE(frame.time, time);
        time = frame.time;
        for (const ShootAction& action : frame.actions) {
            if (const auto* type = std::get_if<ShootAction_RegisterTargetType>(&action))
                types.push_back(type->targetType);
            if (const auto* name = std::get_if<ShootAction_RegisterColliderName>(&action))
                colliders.push_back(name->colliderName);
            if (const auto* target = std::get_if<ShootAction_CreateTarget>(&action))
                made += std::size_t(target->typeIndex) < types.size();
            if (const auto* result = std::get_if<ShootAction_EndResult>(&action)) end = result;
        }
        for (const ShootReplayHit& hit : frame.hits) {
            EXPECT_LT(std::size_t(hit.colliderIndex), colliders.size());
            kills += hit.killingHit;
        }
        EXPECT_EQ(frame.states.size(), 1 + made); // the player, too
    }
    EXPECT_GE(kills, 12u);
    EXPECT_EQ(made, mission->targets.size());
    ASSERT_TRUE(end);
    EXPECT_TRUE(end->didWin);
    EXPECT_EQ(end->statDelta.size(), mission->thisPlayer->weapons.size());
    EXPECT_EQ(end->statDelta.front().kills, mission->thisPlayer->weapons.front()->stats.kills);
}

// It finds all that depends on addresses, clocks, effects, or what the last mission has left behind.
TEST_F(Recording, IsTheSameForTheSameSeed) {
    for (const char* id : {"sh1", "sh5", "sh7", "sh10"}) {
        const Bytes first = record(id, 40);
        effects++;
        const Bytes again = record(id, 40);
        const auto [differing, other] = std::ranges::mismatch(first, again);
        EXPECT_TRUE(first == again) << id << " differs at byte " << differing - first.begin() << " of " << first.size();
    }
}

TEST_F(MissionTest, ADefeatInSlowMotionDoesntLast) {
    open("sh1");
    const auto slow = mission->getTimeScaleObject();
    slow->endless = true;
    slow->worldScale = SFix(0.3f);
    mission->queueTimeScale(slow);
    play(1);
    ASSERT_LT(engine::Clock::timeScale(), 0.5f);
    mission->thisPlayer->Kill();
    play(0.1f);
    EXPECT_TRUE(mission->missionLost);
    EXPECT_EQ(engine::Clock::timeScale(), 1);
}

// Lessons act in the middle of a step, here in that of the last kill.
TEST_F(MissionTest, EndsOnceAndWhenItRuns) {
    struct Lesson {
        const char* name;
        void (*act)(ShooterManager& mission);
        State then;
    };
    constexpr Lesson kLessons[] = {
        {"wins it", [](ShooterManager& mission) { mission.cheatForceFinishWin(); }, State::FinishingWin},
        {"stops it", [](ShooterManager& mission) { mission.pause(); }, State::Paused},
    };
    for (const Lesson& lesson : kLessons) {
        SCOPED_TRACE(lesson.name);
        open(Json::decode(R"({
            "map": "dusk", "weaponType": "assault", "weapon": "pistol", "feetPos": [0, 0, 0],
            "obj": {"type": 1, "kills": 1, "sX": 100, "sY": 50},
            "rules": {"triggers": [{"id": 1, "t": 1, "time": 1, "once": true}],
                      "targets": [{"id": 2, "t": "roamer", "p": [0, 0, 40], "r": [0, 180, 0]}]}})")
                 .object());
        WeaponEquip& weapon = *mission->thisPlayer->getWeapon();
        weapon.stats.kills = 1;
        const std::int32_t before = weapon.weaponData->stats.kills;
        mission->triggers.front()->onTriggered = [&](STrigger&) {
            lesson.act(*mission);
            mission->targets.front()->Kill();
        };
        ASSERT_TRUE(playUntil([&] { return mission->targets.front()->IsDead(); }, 2));
        EXPECT_EQ(mission->getCurState(), lesson.then);
        mission->resume();
        EXPECT_TRUE(playUntil([&] { return mission->missionWon; }, 0.1f));
        mission->Forfiet();
        EXPECT_EQ(weapon.weaponData->stats.kills, before + 1) << "what the server hears, and how often";
    }
}

TEST_F(MissionTest, BrokenObjectsCostOnlyThemselves) {
    LogLines log;
    open(Json::decode(R"({
        "map": "dusk", "graph": "nowhere.glb", "weaponType": "assault", "feetPos": [0, 0, 0],
        "obj": {"type": 1, "kills": 1, "sX": 100, "sY": 50},
        "rules": {
            "groups": [{"id": 1}, 5], "waypoints": [{"id": 2, "p": [0, 0, 1]}],
            "props": [{"id": 3, "type": 1, "p": [0, 0, 9]}], "triggers": [{"id": 4, "t": 77}],
            "spawners": [{"id": 5, "delays": [], "s": []}, {"id": 6, "delays": [1], "s": [{"t": "nobody", "sc": 1}]}],
            "targets": [{"id": 7, "t": "roamer", "p": [0, 0, 9], "r": [0, 180, 0]}]}})")
             .object());
    const LogLines::Lines errors = log.takeErrors();
    for (const char* section : {"groups", "waypoints", "props", "triggers", "spawners"})
        EXPECT_THAT(errors, testing::Contains(testing::HasSubstr("mission's " + std::string(section)))) << section;
    ASSERT_EQ(mission->targets.size(), 1u);
    play(5); // without a ground he finds no way
    mission->targets.front()->Kill();
    EXPECT_TRUE(playUntil([&] { return mission->missionWon; }, 1));
}

// Nobody could save people who have been left out.
TEST_F(MissionTest, DoesntBeginWithoutOneOfItsTargets) {
    const auto begin = [this] {
        open(Json::decode(R"({
            "map": "dusk", "weaponType": "assault", "feetPos": [0, 0, 0], "obj": {"type": 1, "kills": 1},
            "rules": {"targets": [{"id": 1, "t": "nobody", "p": [0, 0, 9], "r": [0, 180, 0]}]}})")
                 .object());
    };
    EXPECT_THAT(begin, testing::ThrowsMessage<std::runtime_error>("Invalid target def of type nobody in mission"));
}
