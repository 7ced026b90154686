// The screens about villagers, with the game's own movies, while things happen to the people whom they show.
#include "city/activities/ReliefActivity.h"
#include "city/activities/ScavengeActivity.h"
#include "city/activities/VillagerTasks.h"
#include "city/portraits/CardWorkerLrgClass.h"
#include "city/villagers/ReliefEventScreen.h"
#include "city/villagers/ScavengeCollectScreen.h"
#include "city/villagers/ScavengeDanger.h"
#include "city/villagers/ScavengeDeckScreen.h"
#include "city/villagers/ScavengerLocationScreen.h"
#include "city/villagers/TrainingScreen.h"
#include "city/villagers/VillagerPanel.h"
#include "city/villagers/VillagerReviveScreen.h"
#include "city/villagers/WorkerAssignScreen.h"
#include "city/villagers/WorkerInfoScreen.h"
#include "platform/movie/TextField.h"
#include "store/CurrencyConfirmScreen.h"
#include "tests/city/scene/ScreenFixture.h"
#include "ui/LocaleManager.h"
#include "ui/PopupScreen.h"
#include "ui/TextInputScreen.h"
#include "ui/UIUtil.h"

namespace {

class VillagersTest : public ScreenTest {
protected:
    void run(int frames) {
        for (int i = 0; i < frames; i++) {
            frame(0.1);
            ScreenManager::instance()->update();
        }
        talk();
    }
    static void press(const BaseScreen& screen, std::string_view name) {
        const auto button =
            std::dynamic_pointer_cast<movie::MovieClip>(UIUtil::findDisplayObject({&name, 1}, screen.getMovieClip()));
        ASSERT_TRUE(button) << name;
        const auto collider = button->child<movie::MovieClip>("collider");
        for (const char* touch : {"mouseDown", "mouseUp"}) {
            movie::MouseEvent event(touch);
            (collider ? collider : button)->dispatch(event);
        }
    }
    template<class Screen>
    static bool isOpen() {
        return ScreenManager::instance()->getFirstScreen<Screen>() != nullptr;
    }
    static bool isToldBy(const PopupScreen& popup, const std::string& words) {
        bool isThere = false;
        UIUtil::iterateHierarchy(*popup.getMovieClip(), [&](movie::DisplayObject& part) {
            const auto* field = dynamic_cast<movie::TextField*>(&part);
            isThere |= field && field->text() == words;
        });
        return isThere;
    }
    VillagerPtr anybody() const {
        for (const auto& [id, villager] : city->villagers)
            if (!villager->isDead()) return villager;
        return nullptr;
    }
    // Somebody, for eight hours.
    std::shared_ptr<ScavengeActivity> sendOut() {
        city->initUnits();
        city->catchup(now());
        EXPECT_TRUE(build("lookout"));
        passSeconds(CityDefs::instance()->getUnitDef("lookout", 0)->buildTime + 1);
        openScene();
        EXPECT_TRUE(city->beginScavenging(anybody()->id, CityDefs::instance()->scavengeLocations["hospital"]));
        talk();
        return city->activitiesOfType<ScavengeActivity>().front();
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
    ScreenManager::instance()->addScreenAtRoot(WorkerInfoScreen::factory(
        *scene, villager, [&] { isClosed = true; }, [&] { isGone = true; }));
    run(5);
    ASSERT_TRUE(isOpen<WorkerInfoScreen>());
    city->killVillager(villager->id, now(), {});
    run(5);
    EXPECT_FALSE(isOpen<WorkerInfoScreen>());
    EXPECT_TRUE(isClosed);
    EXPECT_TRUE(isGone);
}

// He is sent away, or the building torn down, while the player looks at it.
TEST_F(VillagersTest, PagesCloseWithTheirSubject) {
    openScene();
    const auto expectClosed = [this](const ScreenPtr& page, const std::function<void()>& leave) {
        ScreenManager::instance()->addScreenAtRoot(page);
        run(5);
        EXPECT_FALSE(page->destroyed());
        leave();
        run(1);
        EXPECT_TRUE(page->destroyed()) << typeid(*page).name();
    };
    const std::function<ScreenPtr(const VillagerPtr&)> personal[] = {
        [&](const VillagerPtr& villager) { return WorkerInfoScreen::factory(*scene, villager); },
        [&](const VillagerPtr& villager) { return ScavengerLocationScreen::factory(*scene, villager); },
        [&](const VillagerPtr& villager) { return VillagerReviveScreen::factory(*scene, villager); }};
    for (const auto& open : personal) {
        const VillagerPtr villager = anybody();
        expectClosed(open(villager), [&] { EXPECT_TRUE(city->dismissVillager(villager->id)); });
    }
    const auto building = [&](const char* type) -> BuildingUnit& {
        return dynamic_cast<BuildingUnit&>(*scene->getUnitByType(type, false));
    };
    const auto tearDown = [&](const BuildingUnit& its) {
        EXPECT_TRUE(city->removeCityUnit(its.unitGUID));
        pass(3); // it falls
    };
    BuildingUnit &farm = building("farm"), &pump = building("pump");
    expectClosed(WorkerAssignScreen::factory(*scene, farm), [&] { tearDown(farm); });
    expectClosed(TrainingScreen::factory(*scene, pump), [&] { tearDown(pump); });
}

// Who is sent to one that is still being built would never work there.
TEST_F(VillagersTest, ArrowsLeadToBuildingsThatStand) {
    openScene();
    std::vector<SGuid> guids;
    CityUnit* second = scene->buildUnit(guids, *CityDefs::instance()->getUnitDef("pump", 0), 8, 9, false);
    ASSERT_TRUE(second);
    scene->placeUnit(*second, guids);
    const auto hasArrow = [this, second] {
        auto& first = dynamic_cast<BuildingUnit&>(*scene->getUnitByType("pump", false));
        EXPECT_NE(&first, second);
        const auto list = WorkerAssignScreen::factory(*scene, first, [](BuildingUnit&) {});
        ScreenManager::instance()->addScreenAtRoot(list);
        run(1);
        const bool isVisible = UIUtil::findUIElem(list->getMovieClip(), "header/button_arrow_next")->visible();
        list->destroyScreen();
        return isVisible;
    };
    EXPECT_FALSE(hasArrow());
    setTime(now() + second->unitDef->buildTime);
    city->update(now());
    EXPECT_TRUE(hasArrow());
}

// While raiders are inside, nothing can be changed. The page stays, and tells why.
TEST_F(VillagersTest, WhatHasToWaitIsRefusedWithAReason) {
    openScene();
    const VillagerPtr dead = anybody();
    city->killVillager(dead->id, now(), {});
    const VillagerPtr alive = anybody();
    ASSERT_TRUE(city->startBlockMode(CityBlockMode::DefendEventOutcome, now() + 600));
    const struct {
        VillagerPtr villager;
        std::string_view button;
    } cases[] = {{dead, "buyrightsc_btn"}, {alive, "negative_btn"}, {alive, "btn_rename"}, {alive, "gear_primary_btn"}};
    for (const auto& [villager, button] : cases) {
        const ScreenPtr page = villager == dead ? ScreenPtr(VillagerReviveScreen::factory(*scene, villager))
                                                : ScreenPtr(WorkerInfoScreen::factory(*scene, villager));
        ScreenManager::instance()->addScreenAtRoot(page);
        run(30);
        press(*page, button);
        run(1);
        PopupScreen* reason = ScreenManager::instance()->getFirstScreen<PopupScreen>();
        ASSERT_TRUE(reason) << button;
        EXPECT_TRUE(isToldBy(*reason, LocaleManager::text("city_error_blockmode_defend"))) << button;
        reason->destroyScreen();
        run(1);
        EXPECT_FALSE(page->destroyed()) << button;
        page->destroyScreen();
        run(1);
    }
    EXPECT_TRUE(dead->isDead());
}

// He could wear something in bed, too: there is nothing.
TEST_F(VillagersTest, WhoIsIllIsNotTooBusyForTools) {
    openScene();
    const VillagerPtr ill = anybody();
    const auto clinic = createLocalActivity<HealVillagerActivity>(*city, nullptr, {}, nullptr);
    ill->activity = clinic->id;
    const ScreenPtr page = WorkerInfoScreen::factory(*scene, ill);
    ScreenManager::instance()->addScreenAtRoot(page);
    run(30);
    press(*page, "gear_primary_btn");
    run(1);
    const PopupScreen* reason = ScreenManager::instance()->getFirstScreen<PopupScreen>();
    ASSERT_TRUE(reason);
    EXPECT_TRUE(isToldBy(*reason, LocaleManager::text("gear_missing")));
}

TEST_F(VillagersTest, NobodyPaysToFetchWhoIsBackAtTheGate) {
    openScene();
    const VillagerPtr scout = anybody();
    const auto trip = createLocalActivity<ScavengeActivity>(*city, nullptr, {}, nullptr);
    trip->location = &CityDefs::instance()->scavengeLocations[CityDefs::instance()->scavengeLocations.keys()[0]];
    trip->startTime = now();
    trip->villagers.push_back(scout);
    scout->activity = trip->id;
    const auto list = ScavengeDeckScreen::factory(*scene);
    ScreenManager::instance()->addScreenAtRoot(list);
    run(5);
    press(*list, scout->name);
    run(1);
    constexpr std::string_view kFetch[] = {"hc_btn"};
    const auto button = UIUtil::findDisplayObject(kFetch, list->getMovieClip());
    ASSERT_TRUE(button);
    EXPECT_TRUE(button->visible());
    setTime(trip->getFinishTimeSecs() + 1);
    run(1);
    EXPECT_FALSE(button->visible());
}

// The phone lay aside while the question stood there.
TEST_F(VillagersTest, WhoThinksItOverPaysForWhatIsLeft) {
    const auto trip = sendOut();
    const auto list = ScavengeDeckScreen::factory(*scene);
    ScreenManager::instance()->addScreenAtRoot(list);
    run(5);
    press(*list, trip->villagers.front()->name);
    run(1);
    press(*list, "hc_btn");
    run(30);
    const auto price = [&] { return trip->getFastCompleteCost().cur.hardC().val; };
    const auto gems = [] { return UserManager::user->currency.getStaticCurrencySet().hardC().val; };
    const std::int64_t told = price(), owned = gems();
    setTime(now() + trip->location->time / 2);
    const std::int64_t due = price();
    ASSERT_LT(due, told);
    press(*ScreenManager::instance()->getFirstScreen<CurrencyConfirmScreen>(), "buymidhc_btn");
    run(1);
    EXPECT_EQ(owned - gems(), due);
    EXPECT_EQ(server.accounts.section(account, "userDetails")->getLong("hardC", 0), gems());
    EXPECT_TRUE(fatal.empty()) << fatal.front();
    list->destroyScreen(); // before the city in which his figure walks
    run(1);
}

// Raiders have come in while he read what his man has found.
TEST_F(VillagersTest, WhatATripHasFoundWaitsForTheCity) {
    const auto trip = sendOut();
    setTime(trip->getFinishTimeSecs() + 1);
    trip->events->clear();
    const auto page = ScavengeCollectScreen::factory(*scene, trip->villagers.front());
    ScreenManager::instance()->addScreenAtRoot(page);
    run(30);
    ASSERT_TRUE(city->startBlockMode(CityBlockMode::DefendEventOutcome, now() + 60));
    press(*page, "collect_btn");
    run(1);
    EXPECT_FALSE(page->destroyed());
    PopupScreen* reason = ScreenManager::instance()->getFirstScreen<PopupScreen>();
    ASSERT_TRUE(reason);
    EXPECT_TRUE(isToldBy(*reason, LocaleManager::text("city_error_blockmode_defend")));
    reason->destroyScreen();
    ASSERT_TRUE(city->endBlockMode());
    press(*page, "collect_btn");
    run(1);
    EXPECT_TRUE(page->destroyed());
    EXPECT_TRUE(city->activitiesOfType<ScavengeActivity>().empty());
}

// The thanks for all gifts wait until the coins for the last one have been seen.
TEST_F(VillagersTest, WhoHasGivenAllAndLeavesAtOnceIsThankedToo) {
    const ObjectRef all = server.accounts.sections(account);
    const ObjectRef call =
        ASObject::make({{"name", "convoy"}, {"rewardID", "relief_convoy"}, {"endTime", now() + 600}});
    call->put("slots", ASArray::make({ASObject::make({{"resource", "resource01"}, {"reqCount", 5}, {"progress", 5}})}));
    all->get("activities")
        .as<ArrayRef>()
        ->push(ASObject::make({{"t", "relief"}, {"activityID", "r1"}, {"revt", call}}));
    server.accounts.store(account, "activities", all->get("activities"));
    open(record());
    openScene();
    const auto relief = city->findActivityOfType<ReliefActivity>();
    ASSERT_TRUE(relief && relief->evt);
    const auto page = ReliefEventScreen::factory(*scene, relief);
    ScreenManager::instance()->addScreenAtRoot(page);
    run(5);
    EXPECT_TRUE(relief->evt);
    const std::int64_t coins = softCurrency();
    page->onBackPressed();
    run(1);
    EXPECT_FALSE(relief->evt);
    EXPECT_GT(softCurrency(), coins);
    EXPECT_TRUE(fatal.empty()) << fatal.front();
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

// There are fewer places for portraits than people in a grown city.
TEST_F(VillagersTest, AListLendsItsPortraitsToWhoeverCoversIt) {
    openScene();
    const auto list = VillagerPanel::factory(*scene);
    ScreenManager::instance()->addScreenAtRoot(list);
    run(5);
    const int shown = scene->cityIcons->villagerIconCount();
    EXPECT_GT(shown, 0);
    const auto page = WorkerInfoScreen::factory(*scene, anybody());
    list->addChild(page);
    run(5);
    EXPECT_EQ(scene->cityIcons->villagerIconCount(), 0);
    page->destroyScreen();
    run(5);
    EXPECT_EQ(scene->cityIcons->villagerIconCount(), shown);
}

TEST_F(VillagersTest, BlanksAroundANameAreNoneOfIt) {
    openScene();
    const VillagerPtr villager = anybody();
    const auto page = WorkerInfoScreen::factory(*scene, villager);
    ScreenManager::instance()->addScreenAtRoot(page);
    run(30);
    press(*page, "btn_rename");
    run(10);
    auto* question = ScreenManager::instance()->getFirstScreen<TextInputScreen>();
    ASSERT_TRUE(question);
    constexpr std::string_view kEntry[] = {"input", "txt"};
    const auto entry =
        std::dynamic_pointer_cast<movie::TextField>(UIUtil::findDisplayObject(kEntry, question->getMovieClip()));
    ASSERT_TRUE(entry);
    entry->setText("   ");
    run(1);
    EXPECT_FALSE(question->button(PopupScreen::kShowSubmitButton)->enabled());
    entry->setText(" Max Moss ");
    run(1);
    press(*question, "submit_button");
    run(1);
    EXPECT_EQ(villager->name, "Max Moss");
    EXPECT_EQ(villager->firstName, "Max");
}

TEST_F(VillagersTest, LargeCardsTellWhoStandsOnThem) {
    openScene();
    CardWorkerLrgClass worker(2, 3, 40, 100, *scene->getUnitOfType<VillagerUnit>(anybody()->id), false);
    const CardUnitLrgClass unit(1, 4, 5, "UI/Components_CA_CardImages_shared.swf:welder"),
        unknown(CardUnitLrgClass::kNone, 1, CardUnitLrgClass::kNone, "");
    const std::vector<MovieClipPtr> cards = {worker.getClip(), unit.getClip(), unknown.getClip()};
    for (std::size_t i = 0; i < cards.size(); i++) {
        cards[i]->setPosition(50 + 340 * float(i), 300);
        cards[i]->setScale(0.7f, 0.7f);
        ScreenManager::instance()->rootScreens->addChild(cards[i]);
    }
    for (int i = 0; i < 10; i++) {
        worker.update(0.1f);
        run(1);
    }
    show("large_cards.png");

    const auto isShown = [&](std::size_t card, const char* part) {
        return UIUtil::findUIElem(cards[card], part)->visible();
    };
    EXPECT_FALSE(isShown(0, "rankname"));
    EXPECT_TRUE(isShown(0, "frame"));
    EXPECT_EQ(cards[1]->find<movie::TextField>("icn_cardcost/cost_text")->text(), "5");
    EXPECT_EQ(cards[1]->child<movie::MovieClip>("bounds")->childCount(), 1);
    unit.getClip(); // once more: with the same picture
    EXPECT_EQ(cards[1]->child<movie::MovieClip>("bounds")->childCount(), 1);
    for (const char* part : {"rankname", "frame", "icn_cardcost"}) EXPECT_FALSE(isShown(2, part)) << part;
}
