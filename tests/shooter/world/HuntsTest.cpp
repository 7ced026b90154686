// Missions from their screen's opening to their results, with the server: it takes the price, counts them and pays.
#include "platform/engine/Clock.h"
#include "player/ShooterUser.h"
#include "player/UserManager.h"
#include "render/GameAudioManager.h"
#include "shooter/play/ShooterScreen.h"
#include "shooter/player/Marksman.h"
#include "tests/LogLines.h"
#include "tests/shooter/world/MissionFixture.h"

using namespace ZOL;

namespace {

class Hunts : public MissionTest {
protected:
    ~Hunts() override {
        ShooterScreen::leaveShooterScreenForShooterHub(false, false, nullptr, nullptr);
        run(5);
    }
    void run(int frames) {
        while (frames-- > 0) engine::App::runFrame(kFrame);
    }
    void hunt(bool well) {
        BaseScreen* const hub = ScreenManager::instance()->navScreen();
        screen = ShooterScreen::factory(*hub, ShooterDefs::instance()->campaignMissions["sh1"], nullptr, false, false,
                                        false);
        ASSERT_TRUE(screen);
        const Marksman marksman;
        for (int i = 0; i < 5000 && state() != State::Finished; i++) {
            run(1);
            if (well && state() == State::Active) marksman.play(*screen->mission(), kFrame);
        }
        ASSERT_EQ(state(), State::Finished);
        ASSERT_TRUE(screen->mission()->result);
        EXPECT_EQ(screen->mission()->missionWon, well);
        run(25);
        EXPECT_TRUE(ScreenManager::instance()->getScreenByTypeName("PostCombatModalScreenSH"));
    }
    State state() const { return screen->mission() ? screen->mission()->getCurState() : State::None; }
    static std::int32_t wins() {
        const auto record = UserManager::shUser()->missionsData["sh1"];
        return record ? record->winCount : 0;
    }
    static std::int64_t experience() { return UserManager::shUser()->getWeaponDataForRange(Text("assault"), 0)->xp; }

    std::shared_ptr<ShooterScreen> screen;
};

} // namespace

TEST_F(Hunts, ArePaidWhenTheyAreWon) {
    LogLines log;
    const std::int32_t before = wins();
    const auto xp = experience();
    hunt(true);
    EXPECT_EQ(wins(), before + 1);
    EXPECT_GT(experience(), xp);
    run(150);
    EXPECT_NE(GameAudioManager::instance()->CurrentMusicTrackID(), "") << "the results are silent after their fanfare";
    hunt(false);
    EXPECT_EQ(wins(), before + 1);
    EXPECT_EQ(engine::Clock::timeScale(), 1);
    EXPECT_THAT(log.errors, testing::IsEmpty());
}
