// The parts of the city's screen, with the game's own movies.
#include "city/activities/ActionActivities.h"
#include "city/activities/DefendEventActivity.h"
#include "city/inventory/InventoryScreen.h"
#include "city/screen/CityScreen.h"
#include "city/villagers/BaseNotification.h"
#include "city/windows/ProjectsScreen.h"
#include "platform/movie/TextField.h"
#include "player/Inventory.h"
#include "tests/city/scene/ScreenFixture.h"
#include "ui/LocaleManager.h"
#include "ui/PopupManager.h"
#include "ui/PopupScreen.h"
#include "ui/UIUtil.h"

using movie::MovieClip;

namespace {

class PartsTest : public ScreenTest {
protected:
    PartsTest() {
        hud = std::make_shared<MovieClip>("UI/CityScreen.swf:CityScreen");
        ScreenManager::instance()->rootScreens->addChild(hud);
        globals->createSingleton<PopupManager>();
        PopupManager::mayShow = [] { return true; };
    }
    ~PartsTest() override { PopupManager::mayShow = nullptr; }
    static std::string text(const MovieClipPtr& clip, std::string_view path) {
        const auto field = UIUtil::findUIElem<movie::TextField>(clip, path);
        return field ? field->text() : "none";
    }

    // As the hub does it.
    std::shared_ptr<CityScreen> openCity() {
        const ScreenPtr screen = CityScreen::factory(HubScreen::State_Combat, nullptr);
        ScreenManager::instance()->addScreenAtRoot(screen);
        run(10);
        return std::dynamic_pointer_cast<CityScreen>(screen);
    }
    void run(int frames) {
        for (int i = 0; i < frames; i++) {
            engine::App::runFrame(0.1);
            ScreenManager::instance()->update();
            PopupManager::instance()->update();
        }
        talk();
    }
    static void answer(unsigned flag) {
        PopupScreen* popup = ScreenManager::instance()->getFirstScreen<PopupScreen>();
        ASSERT_TRUE(popup);
        movie::MouseEvent down("mouseDown"), up("mouseUp");
        const auto& clip = popup->button(flag)->movieClip();
        const auto area = clip->child<MovieClip>("collider") ? clip->child<MovieClip>("collider") : clip;
        area->dispatch(down);
        area->dispatch(up);
    }

    MovieClipPtr hud;
};

} // namespace

TEST_F(PartsTest, ABarShowsWhatIsThereAndWhetherItIsEnough) {
    BaseScreen screen;
    SupplyBars bars(screen, hud->child<MovieClip>("resources"), *city);
    const auto bar = hud->find<MovieClip>("resources/bar_resource01");
    struct Case {
        std::int64_t amount, most, least, flying;
        const char *text, *state;
    };
    for (const Case& c : {Case{12345, 50000, 2000, 0, "12/50", "safe"},
                          {2500, 50000, 2000, 0, "2/50", "danger"},
                          {3500, 50000, 2000, 0, "4/50", "safe"},
                          {60000, 50000, 0, 0, "50/50", "safe"},
                          {30000, 50000, 0, 10000, "20/50", "safe"},
                          {0, 0, 0, 0, "0/0", "danger"}}) {
        city->cityData.resources.put("resource01", c.amount);
        city->cityData.maxResources.put("resource01", c.most);
        city->cityData.minResources.put("resource01", c.least);
        bars.holdBack("resource01", c.flying);
        bars.update(0);
        bars.holdBack("resource01", -c.flying);
        EXPECT_EQ(text(bar, "text_anim/text_content/txt"), c.text);
        EXPECT_EQ(bar->child<MovieClip>("bg")->currentLabel().text(), c.state) << c.text;
    }
    city->cityData.resources.put("resource01", 45000);
    city->cityData.maxResources.put("resource01", 50000);
    EXPECT_EQ(bars.room("resource01", 20000), 5000);
    EXPECT_EQ(bars.room("cSoftC", 20000), 20000);
}

TEST_F(PartsTest, NewsComeOneAfterTheOther) {
    CityNews news(hud->child<MovieClip>("w_notification"));
    const auto banner = hud->child<MovieClip>("w_notification");
    const auto say = [&](const char* id) { return CityDefs::instance()->getNotificationDef(id); };
    news._queueNotification("unknown");
    news._queueNotification("death", ASObject::make({{"name", "Ada"}}));
    news._queueNotification("arrival");
    news.update(0.1f);
    ASSERT_TRUE(banner->visible());
    const std::string first = text(banner, "t_message");
    EXPECT_FLOAT_EQ(banner->x(), -banner->width());
    news.update(0.25f);
    EXPECT_NEAR(banner->x(), -banner->width() / 2, 1);
    news.update(0.5f);
    EXPECT_EQ(banner->x(), 0);
    news.update(float(say("death")->duration));
    EXPECT_NEAR(banner->x(), -banner->width() / 2, 1);
    news.update(0.3f); // the next one comes in the same frame
    EXPECT_TRUE(banner->visible());
    EXPECT_NE(text(banner, "t_message"), first);
    news.update(float(say("arrival")->duration) + 1);
    EXPECT_FALSE(banner->visible());
}

TEST_F(PartsTest, WhatIsSettledIsNoNews) {
    CityNews news(hud->child<MovieClip>("w_notification"));
    const auto banner = hud->child<MovieClip>("w_notification");
    bool isCollected = false, isWelcome = false;
    news._queueNotification("back", nullptr, [&] { return isCollected; });
    news._queueNotification("arrival", nullptr, [&] { return isWelcome; });
    news._queueNotification("death");
    news.update(0.1f);
    const std::string back = text(banner, "t_message");
    isCollected = isWelcome = true; // behind a window
    news.update(0.1f);
    EXPECT_TRUE(banner->visible());
    EXPECT_EQ(text(banner, "t_message"), LocaleManager::text("city_death"));
    EXPECT_NE(text(banner, "t_message"), back);
    news._queueNotification("back", nullptr, [] { return true; });
    news.update(100);
    news.update(0.1f);
    EXPECT_FALSE(banner->visible());
}

TEST_F(PartsTest, ATapOnNewsShowsTheWayButEndsNoLesson) {
    TutorialManager& tutorials = *TutorialManager::instance();
    const Value all = Json::decode(R"({
        "lesson": {"jumpPoint": [{"t": "d", "c": "cookie", "target": "learnt"}], "states": [{}]},
        "arrow": {"states": [{}]}, "help_trip": {"states": [{}]}})");
    tutorials.create(all.as<ObjectRef>());
    const auto banner = hud->child<MovieClip>("w_notification");
    CityNews news(banner);
    for (const auto& [running, then] : {std::pair{"", "help_trip"}, {"arrow", "help_trip"}, {"lesson", "lesson"}}) {
        tutorials.destroyActiveTutorial();
        tutorials.startTutorial(running, true);
        news._queueNotification("back");
        news.update(0.1f);
        movie::MouseEvent tap("mouseDown");
        banner->dispatch(tap);
        EXPECT_EQ(tutorials.activeTutorialID(), then);
        news.update(0.1f);
        EXPECT_EQ(banner->visible(), then != std::string_view("lesson")) << running; // then it is only put away
        news.update(100);
    }
    tutorials.destroyActiveTutorial();
}

TEST_F(PartsTest, ABadgeStaysAsLongAsItIsWanted) {
    openScene();
    WorldIcons icons(*hud);
    CityUnit &farm = *scene->getUnitByType("farm", false), &pump = *scene->getUnitByType("pump", false);
    int taps = 0;
    const auto first = icons.claim(farm, "ready_farm", [&] { taps = 1; });
    EXPECT_TRUE(first.isNew);
    icons.sweep();
    EXPECT_FALSE(icons.claim(farm, "ready_farm", {}).isNew);
    EXPECT_TRUE(icons.claim(pump, "ready_farm", {}).isNew); // one for each unit
    icons.sweep();
    EXPECT_EQ(icons.active().size(), 2U);
    icons.sweep();
    EXPECT_TRUE(icons.active().empty());
    EXPECT_FALSE(first.icon->movieClip->visible());

    // The same clip serves the next one, and calls nobody else any more.
    const auto next = icons.claim(pump, "ready_farm", [&] { taps += 10; });
    EXPECT_EQ(next.icon, first.icon);
    movie::MouseEvent click("click");
    next.icon->movieClip->dispatch(click);
    EXPECT_EQ(taps, 10);
    EXPECT_FALSE(icons._createWorldIcon(&farm, "nothing"));
    log.takeErrors();
}

// People who stand together have their badges side by side.
TEST_F(PartsTest, BadgesLeaveEachOtherRoom) {
    openScene();
    WorldIcons icons(*hud);
    std::vector<MovieClipPtr> badges;
    for (const auto& villager : scene->villagers) {
        villager->setPosition({0.1f * float(badges.size()), 0, 0});
        badges.push_back(icons.claim(*villager, "villagerLevelUp", [] {}).icon->movieClip);
    }
    ASSERT_GE(badges.size(), 5U);
    for (int frame = 0; frame < 60; frame++) icons.place();
    for (std::size_t i = 0; i < badges.size(); i++)
        for (std::size_t k = 0; k < i; k++)
            EXPECT_GT(std::max(std::abs(badges[i]->x() - badges[k]->x()), std::abs(badges[i]->y() - badges[k]->y())),
                      badges[i]->width() * 0.7f);
    for (const MovieClipPtr& badge : badges) {
        const movie::Rect own = badge->bounds();
        const auto under =
            badge->stage()->objectUnder(badge->localToGlobal({own.x + own.width / 2, own.y + own.height / 2}));
        const movie::DisplayObject* touched = under.get();
        while (touched && touched != badge.get()) touched = touched->parent();
        EXPECT_TRUE(touched) << "its neighbour takes the tap";
    }
}

// Badges hop, and people walk.
TEST_F(PartsTest, AFingerGetsWhatItWasPutOn) {
    openScene();
    WorldIcons icons(*hud);
    CityUnit& farm = *scene->getUnitByType("farm", false);
    GameCamera::instance()->setPanPosition({farm.worldPosition.x, farm.worldPosition.z});
    frame(0.1);
    int collected = 0;
    MovieClip& badge = *icons.claim(farm, "ready_farm", [&] { collected++; }).icon->movieClip;
    icons.place();
    const movie::StageHost& host = *ScreenManager::instance()->mainClip();
    const auto touch = [&](gestures::Touch::Phase phase, movie::Point at) { host.stage()->touch({0, phase, at}); };
    const movie::Rect body = badge.bounds(badge);
    const auto pass = [&](int frames) {
        for (int i = 0; i < frames; i++) host.stage()->tick(1.0f / 30);
        icons.place();
    };
    for (const bool isWalking : {false, true}) {
        pass(12); // it has hopped
        const movie::Point rim = badge.localToGlobal({body.x + body.width / 2, body.y - 5});
        touch(gestures::Touch::Phase::Down, rim);
        if (isWalking) farm.setPosition(farm.x + 2, farm.z);
        pass(24); // and come down
        touch(gestures::Touch::Phase::Up, rim);
        EXPECT_EQ(collected, 1 + isWalking);
    }

    // One that comes in between leaves the tap to the building.
    const CityUnit& house = *scene->getUnitByType("house", false);
    const Vector3 middle = GameCamera::instance()->worldToScreenPoint(house.worldPosition + Vector3(0, 1, 0));
    const auto tap = [&](gestures::Touch::Phase phase) {
        gestures::Gestures::touch({0, phase, {middle.x, middle.y}});
        frame(0.1);
    };
    tap(gestures::Touch::Phase::Down);
    const movie::Point place = badge.parent()->globalToLocal(host.toStage({middle.x, middle.y}));
    badge.setPosition(place.x, place.y + 60);
    ASSERT_TRUE(InputHandler::isOverGUI({middle.x, middle.y}, true, true));
    tap(gestures::Touch::Phase::Up);
    EXPECT_EQ(scene->selectedUnit(), &house);
    EXPECT_EQ(collected, 2);
}

// The finger has come down on the badge, and rests there so long that it lifts the building.
TEST_F(PartsTest, ABuildingIsLiftedByItsBadge) {
    openScene();
    WorldIcons icons(*hud);
    CityUnit& pump = *scene->getUnitByType("pump", false);
    GameCamera::instance()->setPanPosition({pump.worldPosition.x, pump.worldPosition.z});
    frame(0.1);
    int collected = 0;
    MovieClip& badge = *icons.claim(pump, "ready_pump", [&] { collected++; }).icon->movieClip;
    icons.place();
    const movie::StageHost& host = *ScreenManager::instance()->mainClip();
    Vector3 finger = GameCamera::instance()->worldToScreenPoint(pump.worldPosition + Vector3(0, 1, 0));
    const movie::Point place = badge.parent()->globalToLocal(host.toStage({finger.x, finger.y}));
    badge.setPosition(place.x, place.y + 60);
    const auto touch = [&](gestures::Touch::Phase phase) {
        host.stage()->touch({0, phase, host.toStage({finger.x, finger.y})});
        gestures::Gestures::touch({0, phase, {finger.x, finger.y}});
        frame(0.1);
    };
    const auto lift = [&] {
        touch(gestures::Touch::Phase::Down);
        EXPECT_TRUE(badge.isPressed());
        pass(2);
        EXPECT_TRUE(scene->isMoving());
    };
    lift();
    touch(gestures::Touch::Phase::Up); // he has only pressed, if slowly
    EXPECT_FALSE(scene->isMoving());
    EXPECT_EQ(collected, 1);

    lift();
    for (int i = 0; i < 10; i++) finger.x += 10, touch(gestures::Touch::Phase::Move);
    EXPECT_TRUE(scene->isMoving());
    EXPECT_FALSE(badge.isPressed()); // so it goes with the building
    touch(gestures::Touch::Phase::Up);
    EXPECT_EQ(collected, 1);
}

TEST_F(PartsTest, ABuildingOffersWhatFitsIt) {
    openScene();
    WorldIcons icons(*hud);
    const auto info = icons._createIcon<BuildingInfoIcon>("buildingInfo");
    info->init(*city);
    using B = BuildingInfoIcon;
    std::map<int, const MovieClip*> buttons;
    for (const auto& [type, clip] : {std::pair{B::INFO, "btn_HUDCircle_Info"},
                                     {B::POPULATION, "btn_HUDCircle_Population"},
                                     {B::RUSH, "btn_HUDCircle_Rush"},
                                     {B::UPGRADE, "btn_HUDCircle_Upgrade"},
                                     {B::QUESTS, "btn_HUDCircle_Quests"},
                                     {B::RESEARCH, "btn_HUDCircle_Research"}}) {
        info->initButtonClip(type, clip, {}, "active");
        buttons[type] = info->movieClip->child<MovieClip>(clip).get();
    }
    const auto shown = [&] {
        std::vector<int> types;
        for (const auto& [type, clip] : buttons)
            if (clip->visible()) types.push_back(type);
        return types;
    };
    info->setTarget(scene->getUnitByType("hall", false));
    EXPECT_EQ(shown(), (std::vector<int>{B::INFO, B::QUESTS, B::RESEARCH}));
    info->setTarget(scene->getUnitByType("farm", false));
    EXPECT_EQ(shown(), (std::vector<int>{B::POPULATION, B::RUSH, B::UPGRADE}));
    EXPECT_EQ(text(info->movieClip, "info/buildingtype/resourcenum_txt"), "20");
    info->setTarget(scene->villagers.front()); // changes nothing
    EXPECT_EQ(shown().size(), 3U);
    info->hideButtonType(B::RUSH, true); // by a tutorial: from the next building on
    info->setTarget(scene->getUnitByType("pump", false));
    EXPECT_EQ(shown(), (std::vector<int>{B::POPULATION, B::UPGRADE}));
    info->unHideButtons();
    EXPECT_EQ(shown().size(), 3U);
    info->resetTarget();
    EXPECT_TRUE(shown().empty());
}

TEST_F(PartsTest, WhatHasEndedLeavesTheSelectedBuilding) {
    openScene();
    WorldIcons icons(*hud);
    const auto info = icons._createIcon<BuildingInfoIcon>("buildingInfo");
    info->init(*city);
    CityUnit* hall = scene->getUnitByType("hall", false);
    const auto isShown = [&] { return UIUtil::findUIElem(info->movieClip, "info/building_inprogress")->visible(); };
    info->setTarget(hall);
    info->onUpdate();
    EXPECT_FALSE(isShown());
    const ResearchDef& research = CityDefs::instance()->researchDefs["farm_1"];
    const auto work = createLocalActivity<ResearchActivity>(*city, nullptr, hall->unitGUID, hall->unitDef);
    work->researchDef = &research;
    work->startTime = now();
    info->onUpdate();
    EXPECT_TRUE(isShown());
    setTime(now() + research.time);
    work->complete(now(), nullptr);
    info->onUpdate();
    EXPECT_FALSE(isShown());
}

TEST_F(PartsTest, AnAttackCanBeLeftToTheCity) {
    const ObjectRef all = server.accounts.sections(account);
    for (const Value& activity : *all->get("activities").as<ArrayRef>())
        if (activity.object()->get("t").ToString() == "defend_evt") activity.object()->put("staT", now());
    server.accounts.store(account, "activities", all->get("activities"));
    open(record());

    const auto screen = openCity();
    const auto attack = city->findActivityOfType<DefendEventActivity>();
    const auto second = [&] {
        setTime(now() + 1);
        run(3);
    };
    for (int i = 0; i < 5 && attack->state == DefendEventActivity::kDefendEventState_Inactive; i++) second();
    ASSERT_EQ(attack->state, DefendEventActivity::kDefendEventState_Triggered);
    run(2);
    const auto& icons = screen->getActiveIcons();
    const auto badge = std::ranges::find_if(icons, [](const auto& icon) { return icon->def->id == "raid"; });
    ASSERT_NE(badge, icons.end());
    EXPECT_THAT(text((*badge)->movieClip, "txt"), testing::MatchesRegex("(01:00:00|59:5.)"));
    movie::MouseEvent click("click");
    (*badge)->movieClip->dispatch(click);
    answer(PopupScreen::kActionNo); // it can be asked again
    run(20);
    EXPECT_EQ(attack->state, DefendEventActivity::kDefendEventState_Triggered);

    (*badge)->movieClip->dispatch(click); // he hasn't answered when they are there
    run(2);
    setTime(attack->triggerTime);
    second();
    EXPECT_EQ(attack->state, DefendEventActivity::kDefendEventState_Running);
    EXPECT_EQ(screen->getChildren().size(), 1U) << "the last question alone";
    ScreenManager::instance()->getFirstScreen<PopupScreen>()->onBackPressed(); // no answer yet
    run(20);
    EXPECT_EQ(attack->state, DefendEventActivity::kDefendEventState_Running);
    answer(PopupScreen::kActionNo);
    run(20);
    EXPECT_EQ(city->getGameEvent(), CityBlockMode::DefendEventOutcome);
    PopupManager::instance()->enqueuePopup([] { return PopupScreen::factory({.flags = PopupScreen::kShowOKButton}); });
    run(1);
    setTime(now() + 60);
    second();
    EXPECT_EQ(attack->state, DefendEventActivity::kDefendEventState_Inactive);
    EXPECT_EQ(screen->getParent()->getChildren().size(), 1U) << "what it has cost waits for the popup that is open";
    answer(PopupScreen::kActionOK);
    run(20);
    answer(PopupScreen::kActionOK);
    run(2);
    const auto news = ScreenManager::instance()->hubScreen->child<MovieClip>("w_notification");
    ASSERT_TRUE(news);
    EXPECT_FALSE(news->visible() && text(news, "t_message") == LocaleManager::text("city_plunder")) << "it is over";
    EXPECT_TRUE(fatal.empty()) << fatal.front();

    screen->destroyScreen();
    run(1);
    using namespace testing;
    EXPECT_THAT(log.warnings, Not(Contains(HasSubstr("Leaking event listener"))));
}

TEST_F(PartsTest, AFullStoreRoomLeadsToASale) {
    Inventory& things = city->inventory();
    things.addItem("cloth", things.getItemCapacity(CityContext::kStorageType) + 1, true, false, true);
    const auto screen = openCity();
    const auto* news = ScreenManager::instance()->getFirstScreen<PopupScreen>();
    ASSERT_TRUE(news);
    const auto cross = UIUtil::findUIElem(news->getMovieClip(), "content_container/layout/content/header/close_button");
    EXPECT_TRUE(cross && !cross->visible());
    answer(PopupScreen::kActionOK);
    run(1);
    auto* sale = ScreenManager::instance()->getFirstScreen<InventoryScreen>();
    ASSERT_TRUE(sale);
    sale->onBackPressed();
    EXPECT_FALSE(sale->destroyed());
    screen->destroyScreen();
    run(1);
}

TEST_F(PartsTest, ProjectsOpenWhereARewardWaits) {
    const auto entry = [](const char* id, std::vector<Value> counts) {
        return ASObject::make({{id, ASArray::make(std::move(counts))}});
    };
    UserManager::user->quests->processStatUpdate(*ASObject::make(
        {{"city_story", ASArray::make({entry("lookout", {0}), entry("roofs", {1, 5}), entry("clinic", {1})})}}));
    const auto screen = ProjectsScreen::factory();
    ScreenManager::instance()->addScreenAtRoot(screen);
    run(2);
    const auto list = UIUtil::findUIElem<MovieClip>(screen->getMovieClip(), "scrollarea");
    const auto button = UIUtil::findUIElem(list, "contents/clinic/collect_btn");
    ASSERT_TRUE(button && button->visible());
    const movie::Rect place = button->bounds(*list), window = list->child("clip")->bounds(*list);
    EXPECT_GE(place.y, window.y);
    EXPECT_LE(place.y + place.height, window.y + window.height);
    screen->destroyScreen();
    run(1);
}

TEST_F(PartsTest, ABannerOpensStaysAndCloses) {
    const int before = hud->childCount();
    auto banner = std::make_unique<CityNotification>(hud, 7, 1.0f);
    EXPECT_EQ(text(banner->movieClip(), "notification_container/title_text"),
              LocaleManager::text("user_level_up_notification", {{"level", 7}}));
    int frames = 0;
    for (; frames < 60 && banner->update(0.1f); frames++) run(1);
    EXPECT_THAT(frames, testing::AllOf(testing::Gt(10), testing::Lt(60)));
    banner = nullptr;
    EXPECT_EQ(hud->childCount(), before);
}
