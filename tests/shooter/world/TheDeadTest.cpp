// What shots do to the dead, and the dead to the living.
#include "shooter/targets/ActiveTarget.h"
#include "shooter/targets/MovementSlots.h"
#include "tests/shooter/world/MissionFixture.h"

#include <ranges>

using namespace ZOL;
using engine::Vector3;

namespace {

constexpr const char* kMission = R"({
    "map": "dusk", "graph": "street.glb", "weaponType": "assault", "feetPos": [0, 0, 0], "playerHeight": 1.6,
    "obj": {"type": 1, "kills": 9, "lookDir": [0, 0, 0], "sX": 100, "sY": 50, "enableAlert": true, "alertTime": 1},
    "rules": {"targets": [{"id": 1, "t": "roamer", "p": [0, 0, 24], "r": [0, 180, 0]}, {"id": 2, "t": "survivor", "p": [0, 0, 8], "r": [0, 180, 0]}]}})";

class TheDead : public MissionTest {
protected:
    TheDead() {
        open(Json::decode(kMission).object());
        EXPECT_TRUE(playUntil([this] { return dead().GetStateAsString() == "SeekTarget"; }, 20));
    }

    static ActiveTarget& target(int id) {
        return dynamic_cast<ActiveTarget&>(*ShooterID::Factory::GetObjectByID<Target>(ShooterID(id), true));
    }
    static ActiveTarget& dead() { return target(1); }

    // From the front, on the left or the right half of the body as it sees it.
    void shoot(const char* place, float damage, float side = 1) const {
        const auto& colliders = dead().colliders;
        const auto hit =
            std::ranges::find(colliders, place, [](const auto& one) { return one.collider->object()->name; });
        ASSERT_NE(hit, colliders.end()) << place;
        const Vector3 left = dead().curRot * -Vector3::right;
        dead().Attack({.damage = SFix(damage),
                       .damageType = "bullet",
                       .attacker = mission->thisPlayer,
                       .collider = hit->collider.get(),
                       .hitPoint = hit->collider->object()->position() + left * side * 0.2f,
                       .hitDirection = dead().curRot * -Vector3::forward});
    }
    // How far it comes in a second.
    float speed() {
        const Vector3 from = dead().position();
        play(1);
        return distance(from, dead().position());
    }
};

} // namespace

TEST_F(TheDead, LimpForTheRestOfTheirDays) {
    EXPECT_GT(speed(), 1.5f);
    shoot("legLeft", 10);
    play(1);
    EXPECT_EQ(dead().getAnimName(), "limpLeft");
    EXPECT_LT(speed(), 1);
    shoot("legRight", 10);
    play(1);
    EXPECT_EQ(dead().getAnimName(), "limpLeft");
}

TEST_F(TheDead, LoseWhoTheyWereWhenShotInTheHead) {
    shoot("head", 1000);
    EXPECT_TRUE(dead().IsDead());
    EXPECT_EQ(mission->counts.enemiesOfMission().numDead, 1);
    EXPECT_TRUE(dead().IsRagdolled());
    play(8);
    EXPECT_TRUE(dead().disabled); // the body has gone
}

TEST_F(TheDead, FallWithoutChance) {
    const std::int64_t draws = mission->random.draws();
    dead().playDeathAnim("idle"); // has two clips
    EXPECT_EQ(dead().getAnimName(), "idle");
    EXPECT_EQ(mission->random.draws(), draws);
}

TEST_F(TheDead, FrightenSurvivors) {
    ActiveTarget& survivor = target(2);
    const SFix health = survivor.curHealth;
    EXPECT_TRUE(playUntil([&] { return survivor.curHealth < health; }, 30));
    EXPECT_TRUE(playUntil([&] { return survivor.getAnimName() == "cower"; }, 5)) << survivor.GetStateAsString();
}

TEST_F(TheDead, FeedWhenThePlayerIsLost) {
    mission->thisPlayer->Kill();
    EXPECT_TRUE(playUntil([this] { return mission->missionLost; }, 5));
    EXPECT_TRUE(playUntil([] { return dead().getAnimName() == "victory"; }, 5)) << dead().getAnimName();
}

TEST_F(TheDead, PushWeakerOnesAside) {
    open(Json::decode(R"({
        "map": "dusk", "graph": "street.glb", "weaponType": "assault", "feetPos": [0, 0, 0], "playerHeight": 1.6,
        "obj": {"type": 1, "kills": 9, "lookDir": [0, 0, 0], "sX": 100, "sY": 50, "enableAlert": true, "alertTime": 1},
        "rules": {"targets": [{"id": 1, "t": "roamer", "p": [0, 0, 18], "r": [0, 180, 0], "i": {"enableMovement": 0}},
                              {"id": 2, "t": "brute", "p": [0, 0, 24], "r": [0, 180, 0]}]}})")
             .object());
    EXPECT_TRUE(playUntil([] { return dead().GetStateAsString() == "Shove"; }, 30));
    EXPECT_THAT(dead().getAnimName(), testing::StartsWith("stagger"));
    EXPECT_TRUE(playUntil([] { return dead().GetStateAsString() != "Shove"; }, 3));
}

// Whose victim dies just when he has taken a place beside it.
TEST_F(TheDead, ComeToTheNextVictimBeforeTheyStrike) {
    open(Json::decode(R"({
        "map": "dusk", "graph": "street.glb", "weaponType": "assault", "feetPos": [0, 0, 0], "playerHeight": 1.6,
        "obj": {"type": 1, "kills": 9, "lookDir": [0, 0, 0], "sX": 100, "sY": 50, "enableAlert": true, "alertTime": 1},
        "rules": {"targets": [{"id": 1, "t": "roamer", "p": [0, 0, 26], "r": [0, 180, 0]},
                              {"id": 2, "t": "survivor", "p": [0, 0, 20], "r": [0, 180, 0], "i": {"enableMovement": 0}}]}})")
             .object());
    ASSERT_TRUE(playUntil([] { return target(2).moveSlots->isAnySlotOccupied(); }, 30));
    ASSERT_EQ(dead().GetStateAsString(), "SeekTarget");
    target(2).Kill();
    EXPECT_TRUE(playUntil([] { return dead().GetStateAsString() == "Attack"; }, 30));
    EXPECT_LT(dead().position().length(), 3);
}
