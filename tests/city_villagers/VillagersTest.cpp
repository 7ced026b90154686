// The screens about villagers, with the game's own movies, while things happen to the people whom they show.
#include "city/villagers/ScavengeDanger.h"
#include "city/villagers/VillagerPanel.h"
#include "city/villagers/WorkerInfoScreen.h"
#include "platform/movie/MovieLibrary.h"
#include "platform/movie/TextField.h"
#include "tests/city_scene/SceneFixture.h"
#include "ui/IconAnimator.h"
#include "ui/PopupDefs.h"
#include "ui/UIUtil.h"

namespace {

class VillagersTest : public SceneTest {
protected:
    VillagersTest() {
        movie::MovieLibrary::shared().readPackaged = [](const std::string& uri) {
            return std::optional(std::string(textOf(engine::Files::read(ZOL_DATA "/resources/" + uri))));
        };
        globals->createSingleton<IconAnimator>();
        globals->createSingleton<PopupDefs>();
    }
    void run(int frames) {
        for (int i = 0; i < frames; i++) {
            frame(0.1);
            ScreenManager::instance()->update();
        }
        talk();
    }
    template<class Screen>
    static bool isOpen() {
        return ScreenManager::instance()->getFirstScreen<Screen>() != nullptr;
    }
    VillagerPtr anybody() const {
        for (const auto& [id, villager] : city->villagers)
            if (!villager->isDead()) return villager;
        return nullptr;
    }
};

} // namespace

TEST_F(VillagersTest, LongTripsAreMoreDangerousThanShortOnes) {
    const VillagerPtr villager = anybody();
    ScavengeLocationDef location;
    EXPECT_EQ(calculateLocationDanger(*villager, location), 0);
    double last = 0;
    for (const int stops : {1, 2, 5, 40}) {
        location.time = stops * CityDefs::instance()->scavengeEventCycle;
        const double danger = calculateLocationDanger(*villager, location);
        EXPECT_GT(danger, last) << stops;
        EXPECT_LE(danger, 1) << stops;
        last = danger;
    }
    location.time = CityDefs::instance()->scavengeEventCycle;
    const double healthy = calculateLocationDanger(*villager, location);
    villager->health = 1;
    EXPECT_GE(calculateLocationDanger(*villager, location), healthy);
    villager->health = 0;
    EXPECT_LE(calculateLocationDanger(*villager, location), 1);
}

TEST_F(VillagersTest, WhoDiesIsNoLongerShown) {
    openScene();
    const VillagerPtr villager = anybody();
    bool isClosed = false, isGone = false;
    ScreenManager::instance()->addScreenAtRoot(
        WorkerInfoScreen::factory(*scene, villager, [&] { isClosed = true; }, [&] { isGone = true; }));
    run(5);
    ASSERT_TRUE(isOpen<WorkerInfoScreen>());
    city->killVillager(villager->id, now(), {});
    run(5);
    EXPECT_FALSE(isOpen<WorkerInfoScreen>());
    EXPECT_TRUE(isClosed);
    EXPECT_TRUE(isGone);
}

TEST_F(VillagersTest, TheListOutlivesThePeopleInIt) {
    openScene();
    ScreenManager::instance()->addScreenAtRoot(VillagerPanel::factory(*scene));
    run(5);
    while (const VillagerPtr villager = anybody()) {
        city->killVillager(villager->id, now(), {});
        run(3);
    }
    EXPECT_TRUE(isOpen<VillagerPanel>());
    ScreenManager::instance()->getFirstScreen<VillagerPanel>()->onBackPressed();
    run(5);
    EXPECT_FALSE(isOpen<VillagerPanel>());
}
