// Nothing flies in the game's missions yet: here crates do, above the real street.
#include "shooter/targets/Flyer.h"
#include "platform/navigation/NavSystem.h"
#include "shooter/paths/VoxelGraph.h"
#include "tests/shooter/world/MissionFixture.h"

using namespace ZOL;
using engine::Vector3;

namespace {

constexpr const char* kMission = R"({
    "map": "dusk", "graph": "street.glb", "weaponType": "assault", "feetPos": [0, 0, 0],
    "obj": {"type": 3, "lookDir": [0, 0, 0], "sX": 100, "sY": 50, "missionTime": 300},
    "rules": {"targets": [{"id": 1, "t": "barrel", "p": [0, 0, 5], "r": [0, 0, 0]}, {"id": 2, "t": "barrel", "p": [2, 0, 5], "r": [0, 0, 0]}]}})";

class Flyers : public MissionTest {
protected:
    Flyers() {
        open(Json::decode(kMission).object());
        navigation::NavSystem& ground = *mission->navSystem;
        const auto air = std::make_shared<VoxelGraph>(VoxelGraph::Box{.center = {0, 10, 20}, .size = {15, 10, 50}});
        air->scan(ground.takeNumbers(std::uint32_t(air->width() * air->height() * air->depth())));
        ground.add(air);
        ground.floodFill();
    }

    static Target& barrel(int id) { return *ShooterID::Factory::GetObjectByID<Target>(ShooterID(id), true); }
    static std::unique_ptr<Flyer> makeFlyer(Target& target) {
        auto flyer = std::make_unique<Flyer>(target);
        flyer->minSpeed = 2;
        flyer->maxSpeed = 6;
        flyer->rotSpeed = 120;
        return flyer;
    }
    // Seconds until it arrives; none when it takes too long.
    std::optional<float> fly(Flyer& flyer, const Target& target) const {
        for (float time = 0; time < 60; time += kFrame) {
            const engine::Quaternion before = target.curRot;
            const Vector3 from = target.position();
            flyer.tickStarted(SFix(kFrame));
            if (flyer.update()) return time;
            flyer.Update(SFix(kFrame));
            EXPECT_LE(angle(before, target.curRot), 120 * kFrame + 0.1f);
            const float speed = distance(from, target.position()) / kFrame;
            EXPECT_GT(speed, 1.9f);
            EXPECT_LT(speed, 6.1f);
        }
        return std::nullopt;
    }
};

} // namespace

TEST_F(Flyers, FollowTheirWay) {
    Target& target = barrel(1);
    const auto flyer = makeFlyer(target);
    const Vector3 start{0, 7, 0}, goal{4, 12, 38};
    target.curPos = FixedVector3(start);
    EXPECT_TRUE(Flyer::canMoveToPos(target, goal, flyer->constraint, 100));
    EXPECT_FALSE(Flyer::canMoveToPos(target, goal, flyer->constraint, 10));
    flyer->moveTo(start, start, goal);
    const std::optional<float> time = fly(*flyer, target);
    ASSERT_TRUE(time);
    EXPECT_LT(*time, 15);                            // 39 m at some 4 a second
    EXPECT_LT(distance(target.position(), goal), 5); // a cell
    EXPECT_TRUE(flyer->isPathComplete());
}

TEST_F(Flyers, KeepApart) {
    const auto middleOf = [&](int id) {
        Target& target = barrel(id);
        const auto flyer = makeFlyer(target);
        const Vector3 start{0, 7, 0};
        target.curPos = FixedVector3(start);
        flyer->moveTo(start, start, {0, 7, 40});
        return flyer->getBezierPoint(4);
    };
    EXPECT_GT(distance(middleOf(1), middleOf(2)), 3);
}

TEST_F(Flyers, FlyStraightAndLeave) {
    Target& target = barrel(1);
    target.curPos = FixedVector3(Vector3{0, 8, 0});
    {
        const auto flyer = makeFlyer(target);
        EXPECT_EQ(mission->flyerAgents.size(), 1u);
        flyer->moveDirect({0, 8, 20});
        ASSERT_TRUE(fly(*flyer, target));
        EXPECT_LT(distance(target.position(), {0, 8, 20}), 0.5f);
        flyer->kill();
        flyer->tickStarted(SFix(kFrame));
        flyer->moveDirect({0, 8, 0});
        EXPECT_FALSE(flyer->update());
    }
    EXPECT_TRUE(mission->flyerAgents.empty());
}
