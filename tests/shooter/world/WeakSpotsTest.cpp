// Somebody who can only be killed by hits on his weak spots, one after the other.
#include "shooter/hud/UIActionIcon.h"
#include "shooter/play/ShooterScreen.h"
#include "shooter/targets/ActionIconGroup.h"
#include "tests/shooter/world/MissionFixture.h"

using namespace ZOL;
using engine::Vector3;

namespace {

constexpr const char* kKinds = R"({
    "actionIconSequences": {"spots": {}},
    "actionIcons": {"spots": [{"name": "head", "attachedBone": "head", "iconScale": 1, "enableHitReact": true, "onHitReactDuration": 0.3, "anims": {"default": ["hitLeft"]}},
                              {"name": "neck", "attachedBone": "neck", "iconScale": 1}, {"name": "mouth", "attachedBone": "head", "iconScale": 1},
                              {"name": "throat", "attachedBone": "neck", "iconScale": 1}]},
    "targets": {"giant": {"inherit": "brute", "param": {"healthMult": 100, "enableMovement": 0, "enableActionIcons": 1, "enableWeakspots": 1, "numWeakspots": 4,
                                                        "actionIDs_initialWeakspots": "spots"}}}})";

constexpr const char* kMission = R"({
    "map": "dusk", "graph": "street.glb", "weaponType": "assault", "feetPos": [0, 0, 0], "playerHeight": 1.6,
    "obj": {"type": 1, "kills": 9, "lookDir": [0, 0, 0], "sX": 100, "sY": 50},
    "rules": {"targets": [{"id": 1, "t": "giant", "p": [0, 0, 8], "r": [0, 180, 0]}]}})";

class WeakSpots : public MissionTest {
protected:
    WeakSpots() {
        define(kKinds);
        const auto mission = std::make_shared<ShooterMissionDef>("ownMission", *Json::decode(kMission).object());
        ShooterMissionDefs::instance().saveMissionDataLocal(mission);
        const auto campaign = std::make_shared<ShooterCampaignDef>("ownMission", Text("ownMission"), Text());
        campaign->rangeType = mission->weaponType;
        screen = ShooterScreen::factory(*ScreenManager::instance()->navScreen(), campaign, nullptr, true, false, false);
        for (int i = 0; i < 100 && !isPlaying(); i++) run(1);
        EXPECT_TRUE(isPlaying());
    }
    ~WeakSpots() override {
        ShooterScreen::leaveShooterScreenForShooterHub(false, false, nullptr, nullptr);
        run(5);
    }
    bool isPlaying() const { return screen->mission() && screen->mission()->getCurState() == State::Active; }
    static void run(int frames) {
        while (frames-- > 0) engine::App::runFrame(kFrame);
    }
    static Target& giant() { return *ShooterID::Factory::GetObjectByID<Target>(ShooterID(1), true); }

    // Its health afterwards.
    float hit(const Vector3& place) const {
        const TargetHitResult result = giant().GetAttackResult({.damage = SFix(50.0f),
                                                                .damageType = "bullet",
                                                                .attacker = screen->mission()->thisPlayer,
                                                                .hitPoint = place});
        giant().ApplyAttackResult(result);
        giant().actionGroup->applyPendingHits(result.hitActionIcons, result);
        run(10); // a moment in which nothing else counts
        return float(giant().curHealth);
    }

    std::shared_ptr<ShooterScreen> screen;
};

} // namespace

TEST_F(WeakSpots, OpenTheWayToTheNext) {
    run(10);
    for (const char* name : {"head", "neck", "mouth", "throat"}) {
        const float before = float(giant().curHealth), left = hit(giant().position());
        EXPECT_LT(left, before) << name;
        EXPECT_EQ(hit(giant().position()), left) << "no farther without it";
        ASSERT_EQ(giant().actionGroup->activeIcons.size(), 1u);
        const SHGameComps::UIActionIcon& icon = *giant().actionGroup->activeIcons.front();
        EXPECT_EQ(icon.def->name, name);
        EXPECT_TRUE(icon.root->visible());
        hit(giant().getBone(icon.def->attachedBone.view())->position());
    }
    EXPECT_TRUE(giant().IsDead());
    EXPECT_TRUE(giant().actionGroup->activeIcons.empty());
}
