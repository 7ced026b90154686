#include "tests/platform/movie/Fixture.h"

#include "platform/movie/Tweener.h"

namespace movie {
namespace {

using DisplayTest = MovieTest;

std::string names(const DisplayContainer& parent) {
    std::string all;
    for (int i = 0; i < parent.childCount(); ++i) all += parent.childAt(i)->name.text() + " ";
    return all;
}

std::shared_ptr<MovieClip> named(const char* name) {
    const auto clip = std::make_shared<MovieClip>();
    clip->name = name;
    return clip;
}

TEST_F(DisplayTest, AChildThatComesBackIsTheSameObject) {
    const auto card = clip(R"({"frames": ["ready", "used"],
        "kids": [{"text": "amount", "at": [0, 0, 100, 40], "say": "1", "on": "ready"}]})");
    const auto amount = card->child<TextField>("amount");
    int heard = 0;
    amount->add("change", [&] { ++heard; });
    amount->setText("25");
    amount->setVisible(false);
    card->gotoAndStop("used");
    EXPECT_EQ(card->childCount(), 0);
    EXPECT_EQ(amount->parent(), nullptr);
    card->gotoAndStop("ready");
    EXPECT_EQ(card->child("amount"), amount);
    EXPECT_EQ(amount->text(), "25");
    EXPECT_FALSE(amount->visible());
    EXPECT_TRUE(amount->hasListener("change"));
}

struct Ear : DisplayOwner {
    void hear() { heard++; }
    int heard = 0;
};

TEST_F(DisplayTest, WhoLiesWhereAnotherOneWasHearsToo) {
    const auto button = named("button");
    alignas(Ear) std::byte place[sizeof(Ear)];
    Ear* ear = new (place) Ear;
    button->add("click", Listener(ear, &Ear::hear));
    std::destroy_at(ear);
    ear = new (place) Ear;
    button->add("click", Listener(ear, &Ear::hear));
    Event click("click");
    button->dispatch(click);
    EXPECT_EQ(ear->heard, 1);
    std::destroy_at(ear);
}

TEST_F(DisplayTest, CodesValuesHoldUntilTheFileChangesJustThose) {
    const auto parent = clip(R"({"frames": ["a", "b", "c"], "kids": [
        {"clip": "kid", "at": [10, 20], "keys": {"b": {"alpha": 0.5}, "c": {"at": [30, 20]}}}]})");
    const auto kid = parent->child("kid");
    kid->setPosition(1, 2);
    kid->alpha = 0.9f;
    parent->gotoAndStop("b");
    EXPECT_EQ(kid->alpha, 0.5f);
    EXPECT_EQ(kid->x(), 1);
    parent->gotoAndStop("c");
    EXPECT_EQ(kid->x(), 30);
    EXPECT_EQ(kid->y(), 2);
}

TEST_F(DisplayTest, ChildrenKeepTheirOrderAroundThoseOfCode) {
    const auto parent = clip(R"({"frames": ["all", "some"], "kids": [
        {"clip": "a"}, {"clip": "b", "on": "all"}, {"clip": "c"}, {"clip": "d", "on": "all"}]})");
    parent->addChildAt(named("ground"), 0);
    parent->addChildAt(named("x"), 2);
    EXPECT_EQ(names(*parent), "ground a x b c d ");
    parent->gotoAndStop("some");
    EXPECT_EQ(names(*parent), "ground a x c ");
    parent->gotoAndStop("all");
    EXPECT_EQ(names(*parent), "ground a b x c d ");
    // What code takes away stays away.
    parent->child("b")->detach();
    stage->addChild(parent->child("d"));
    parent->gotoAndStop("some");
    parent->gotoAndStop("all");
    EXPECT_EQ(names(*parent), "ground a x c ");
}

TEST_F(DisplayTest, AChildThatCodeTakesWhileTheTimelineHasItOffStaysWhereItIs) {
    const auto parent =
        clip(R"({"frames": ["with", "without"], "kids": [{"clip": "a", "on": "with"}, {"clip": "b", "on": "with"}]})");
    const auto a = parent->child("a"), b = parent->child("b");
    parent->gotoAndStop("without");
    stage->addChild(a);
    parent->addChild(b);
    parent->gotoAndStop("with");
    EXPECT_EQ(a->parent(), stage.get());
    EXPECT_EQ(names(*parent), "b ");
    parent->gotoAndStop("without");
    EXPECT_EQ(names(*parent), "");
}

TEST_F(DisplayTest, AddingMovingAndRaising) {
    const auto a = named("a"), b = named("b"), c = named("c"), other = named("other");
    stage->addChild(a);
    stage->addChild(b);
    stage->addChild(c);
    stage->addChild(a);
    EXPECT_EQ(names(*stage), "b c a ");
    stage->addChildAt(a, 0);
    EXPECT_EQ(names(*stage), "a b c ");
    stage->addChildAt(a, 99);
    EXPECT_EQ(names(*stage), "b c a ");
    a->addChild(stage); // a parent can't be put into its child
    EXPECT_EQ(a->childCount(), 0);

    other->setScale(2, 2);
    other->setPosition(100, 0);
    stage->addChild(other);
    b->setPosition(30, 40);
    other->addChild(b);
    EXPECT_EQ(b->x(), 30);
    EXPECT_EQ(b->globalX(), 160);
    stage->addChildInPlace(b);
    EXPECT_EQ(b->x(), 160);
    EXPECT_EQ(b->scaleX(), 2);
}

TEST_F(DisplayTest, OnlyLeavingTheStageIsTold) {
    const auto grandparent = named("g"), parent = named("p"), child = named("c");
    stage->addChild(grandparent);
    grandparent->addChild(parent);
    parent->addChild(child);
    int told = 0;
    child->add("removedFromStage", [&] {
        ++told;
        EXPECT_EQ(parent->parent(), nullptr); // the link is cut already
        EXPECT_EQ(child->stage(), nullptr);
    });
    grandparent->addChild(parent);
    const auto frame = named("frame"); // not on the stage yet
    frame->addChild(parent);
    stage->addChild(frame);
    EXPECT_EQ(told, 0);
    frame->removeAllChildren();
    EXPECT_EQ(told, 1);
    parent->removeChild(child); // off the stage
    EXPECT_EQ(told, 1);
}

TEST_F(DisplayTest, WidthAndHeightAreTheVisibleContentScaled) {
    const auto bar = clip(R"({"kids": [{"clip": "fill", "kids": [{"rect": "#fff", "at": [0, 0, 50, 20]}]},
                                       {"clip": "glow", "spill": true, "kids": [{"rect": "#fff", "at": [-99, 0, 500, 9]}]}]})");
    const auto fill = bar->child("fill");
    EXPECT_EQ(bar->width(), 50);
    fill->setWidth(0);
    EXPECT_EQ(fill->scaleX(), 0);
    EXPECT_EQ(fill->bounds().width, 50);
    fill->setWidth(100);
    EXPECT_EQ(fill->width(), 100);
    EXPECT_EQ(bar->width(), 100);
    fill->setScaleX(-2);
    fill->setWidth(50);
    EXPECT_EQ(fill->scaleX(), -1); // mirrored it stays
    fill->setVisible(false);
    EXPECT_EQ(fill->width(), 50); // own visibility is left aside
    EXPECT_EQ(bar->width(), 0);
    bar->setWidth(30); // without content nothing can be stretched
    EXPECT_EQ(bar->scaleX(), 1);
    bar->setChildrenOverflow(Overflow::EXTEND_BOUNDS);
    EXPECT_EQ(bar->width(), 500);
}

TEST_F(DisplayTest, MasksAndWindowsDoNotChangeTheSize) {
    const auto list = clip(R"({"kids": [{"rect": "#fff", "at": [0, 0, 80, 400]}], "window": [0, 0, 80, 100]})");
    EXPECT_EQ(list->height(), 400);
    list->setClipRect(Rect{0, 0, 10, 10});
    EXPECT_EQ(list->height(), 400);
}

TEST_F(DisplayTest, SourceSizeIsWhatTheFileHas) {
    const auto anchor = clip(R"({"at": [0, 0, 100, 50], "scale": 1})");
    anchor->setScale(2, 2);
    const auto icon = clip(R"([{"rect": "#fff", "at": [0, 0, 300, 300]}])");
    anchor->addChild(icon);
    EXPECT_EQ(anchor->width(), 600);
    EXPECT_EQ(anchor->sourceWidth() / anchor->scaleX(), 100);
    EXPECT_EQ(anchor->sourceHeight() / anchor->scaleY(), 50);
    const auto empty = std::make_shared<MovieClip>();
    empty->setSourceSize(1080, 1920);
    EXPECT_EQ(empty->sourceHeight(), 1920);
}

TEST_F(DisplayTest, EdgesAndGlobalPlaces) {
    const auto box = clip(R"({"mid": true, "at": [0, 0, 40, 20]})");
    stage->fit(540, 960);
    box->setLeft(100);
    EXPECT_EQ(box->x(), 120);
    EXPECT_EQ(box->right(), 140);
    box->setBottom(60);
    EXPECT_EQ(box->y(), 50);
    EXPECT_EQ(box->globalX(), 60);
    box->setGlobalWidth(40);
    EXPECT_EQ(box->width(), 80);
    EXPECT_EQ(box->height(), 20);
    EXPECT_EQ(box->globalToLocal({60, 25}), (Point{0, 0}));
    const auto other = named("other");
    other->setRotation(90);
    stage->addChild(other);
    EXPECT_NEAR(box->bounds(*other).width, 20, 1e-3);
}

TEST_F(DisplayTest, NewInstancesAreInTheirFirstState) {
    const auto list = clip(R"({"kids": [{"clip": "row", "at": [5, 70], "scale": 2, "frames": ["a", "b"],
        "kids": [{"text": "txt", "at": [0, 0, 90, 30], "say": "?"}]}]})",
                           false);
    const auto row = list->child<MovieClip>("row");
    row->gotoAndStop("b");
    row->child<TextField>("txt")->setText("changed");
    row->addChild(named("more"));
    const auto copy = row->newInstance();
    EXPECT_EQ(copy->x(), 0);
    EXPECT_EQ(copy->scaleX(), 1);
    EXPECT_EQ(copy->currentFrame(), 1);
    EXPECT_EQ(copy->childCount(), 1);
    EXPECT_EQ(copy->child<TextField>("txt")->text(), "?");
    EXPECT_EQ(copy->symbolName(), "");
    EXPECT_EQ(list->newInstance()->name.text(), "S");
}

TEST_F(DisplayTest, NamesAreData) {
    const auto parent =
        clip(R"({"kids": [{"clip": "a"}, {"clip": ""}, {"text": "a"}, {"clip": "b", "kids": [{"clip": "c"}]}]})");
    EXPECT_EQ(parent->child("a"), parent->childAt(0));
    EXPECT_EQ(parent->child(""), nullptr);
    EXPECT_EQ(parent->child("A"), nullptr);
    EXPECT_EQ(parent->child<TextField>("a"), nullptr); // the first of the name is a clip
    EXPECT_EQ(parent->find("b/c"), parent->child<MovieClip>("b")->childAt(0));
    EXPECT_EQ(parent->find("b//c"), nullptr);
    parent->childAt(1)->name = "UI/Kit.swf:gear";
    EXPECT_EQ(parent->child("UI/Kit.swf:gear"), parent->childAt(1));
}

TEST_F(DisplayTest, MissingIsNormal) {
    MovieClip missing("Nowhere.swf:Nothing");
    EXPECT_EQ(missing.height(), 0);
    EXPECT_EQ(missing.childCount(), 0);
    EXPECT_EQ(faults.size(), 1u);
    EXPECT_EQ(ResourceLoader().create("Nowhere.swf:Nothing"), nullptr);
    files["Broken.swf"] = "{\"S\": [";
    EXPECT_EQ(ResourceLoader().create("Broken.swf:S"), nullptr);
    EXPECT_NE(faults.back().find("Broken.swf"), std::string::npos);
}

TEST_F(DisplayTest, FilesAreCountedAndComparedWithoutCase) {
    files["UI/One.swf"] = files["ui/one.SWF"] = R"({"S": []})";
    MovieLibrary& library = MovieLibrary::shared();
    EXPECT_FALSE(library.load("UI/None.swf"));
    EXPECT_TRUE(library.load("UI/One.swf"));
    EXPECT_TRUE(library.load("ui/one.SWF"));
    library.unload("UI/ONE.swf");
    library.purge();
    EXPECT_TRUE(library.isLoaded("UI/One.swf"));
    auto clip = ResourceLoader().create("UI/One.swf:S");
    library.unload("UI/One.swf");
    library.purge();
    EXPECT_TRUE(library.isLoaded("UI/One.swf")); // a clip lives
    library.unload("UI/One.swf", true);
    EXPECT_FALSE(library.isLoaded("UI/One.swf"));
    EXPECT_NE(clip->newInstance(), nullptr);
}

TEST_F(DisplayTest, FilesThatWentComeAgainWithWhatTheyImport) {
    files["Kit.swf"] = R"({"$styles": {"panel": {"kids": [{"rect": "#f00"}]}}})";
    files["Screen.swf"] = R"({"$import": ["Kit.swf"], "S": {"style": "panel"}})";
    MovieLibrary& library = MovieLibrary::shared();
    for (int i = 0; i < 2; i++) {
        EXPECT_EQ(ResourceLoader().create("Screen.swf:S")->childCount(), 1);
        library.purge();
        EXPECT_FALSE(library.isLoaded("Screen.swf"));
        EXPECT_FALSE(library.isLoaded("Kit.swf"));
    }
    EXPECT_TRUE(faults.empty());
}

TEST_F(DisplayTest, TheStageFitsEveryWindow) {
    const struct {
        float width, height, x, stageWidth, local;
    } windows[] = {{1440, 1920, 180, 1080, 1920}, {1080, 2340, 0, 1080, 2340}, {540, 960, 0, 540, 1920}};
    for (const auto& window : windows) {
        stage->fit(window.width, window.height);
        EXPECT_EQ(stage->x(), window.x);
        EXPECT_EQ(stage->screenWidth(), window.stageWidth);
        EXPECT_EQ(stage->screenHeight(), window.height);
        EXPECT_EQ(stage->screen().local().y, window.local);
    }
}

TEST_F(DisplayTest, LengthsHoldOnTallAndWideScreens) {
    stage->fit(1080, 2340);
    const auto screen = clip(R"({"frames": ["early", "late"], "kids": [
        {"clip": "late", "on": "late", "kids": [{"clip": "foot", "at": [0, 0, 9, 100], "lay": {"bottom": 0}}]},
        {"clip": "bar", "at": [0, 0, 1080, 100], "lay": {"bottom": 20}},
        {"clip": "middle", "mid": true, "at": [0, 0, 200, 100], "lay": {"centerX": 0, "centerY": "10%"}},
        {"clip": "ground", "at": [0, 0, 10, 10], "lay": {"fill": true}},
        {"clip": "map", "at": [0, 0, 1080, 1920], "lay": {"tall": true}},
        {"clip": "man", "at": [340, 480, 400, 960], "lay": {"tall": true}}]})");
    EXPECT_EQ(screen->child("bar")->bottom(), 2320);
    EXPECT_EQ(screen->child("middle")->x(), 540);
    EXPECT_EQ(screen->child("middle")->y(), 1170 + 234);
    EXPECT_EQ(screen->child("map")->height(), 2340);
    EXPECT_EQ(screen->child("man")->y(), 585);
    EXPECT_EQ(screen->child("man")->bottom(), 1755);
    screen->gotoAndStop("late");
    EXPECT_EQ(screen->find("late/foot")->bottom(), 2340);
    int laidOut = 0;
    screen->add("layout", [&] { ++laidOut; });
    stage->fit(1440, 1920);
    EXPECT_EQ(laidOut, 1);
    EXPECT_EQ(screen->child("bar")->bottom(), 1900);
    EXPECT_EQ(screen->child("man")->y(), 480);
    EXPECT_EQ(screen->child("ground")->globalX(), 0);
    EXPECT_EQ(screen->child("ground")->globalWidth(), 1440);
    Layout::lengthsOf(*screen->child("bar")).bottom = Length::parse("15%");
    screen->layout()->apply(*screen->child("bar"));
    EXPECT_EQ(screen->child("bar")->bottom(), 1920 - 288);
    EXPECT_EQ(screen->child<MovieClip>("middle")->layout(), screen->layout());
}

TEST_F(DisplayTest, ProfilesFollowTheShapeOfTheScreen) {
    const auto screen = clip(R"({"kids": [{"clip": "a", "at": [0, 10], "kids": [{"text": "t", "at": [0, 0, 9, 9]}]}],
        "profiles": [{"from": 2, "set": {"a": {"at": [0, 90]}, "a/t": {"font": "50"}}}]})");
    EXPECT_EQ(screen->child("a")->y(), 10);
    stage->fit(1080, 2340);
    EXPECT_EQ(screen->child("a")->y(), 90);
    EXPECT_EQ(screen->find<TextField>("a/t")->format().size(), 50);
    stage->fit(1080, 1920);
    EXPECT_EQ(screen->child("a")->y(), 10);
}

TEST_F(DisplayTest, TweensRunFromThePresentValue) {
    const auto clip = named("c");
    clip->setX(10);
    Tweener::shared().to(clip, 1, {.x = 110, .alpha = 0});
    Tweener::shared().tick(0.5f);
    EXPECT_EQ(clip->x(), 60);
    Tweener::shared().to(clip, 1, {.x = 0});
    Tweener::shared().tick(0.5f);
    EXPECT_EQ(clip->x(), 30);
    EXPECT_EQ(clip->alpha, 0);
    Tweener::shared().cancel(*clip);
    Tweener::shared().tick(1);
    EXPECT_EQ(clip->x(), 30);
}

TEST_F(DisplayTest, AnOwnerIsForgottenWhenItGoes) {
    struct Button : DisplayOwner {
        void press() { ++presses; }
        int presses = 0;
    };
    const auto clip = named("c");
    auto button = std::make_unique<Button>();
    clip->setOwner(button.get());
    clip->add("click", {button.get(), &Button::press});
    Event click("click");
    clip->dispatch(click);
    EXPECT_EQ(button->presses, 1);
    EXPECT_EQ(clip->owner(), button.get());
    button.reset();
    EXPECT_EQ(clip->owner(), nullptr);
    Event again("click");
    clip->dispatch(again);
}

// Below them lie others: a press beside the buttons must not reach those.
TEST_F(DisplayTest, WholeScreensLetNoPressThrough) {
    for (const char* symbol : {"BuildMenu.swf:BuildMenu",
                               "CS_DeckManagement.swf:CS_DeckManagement",
                               "CS_ReliefEvent.swf:ReliefEvent",
                               "CS_ScavengeEncounters.swf:CS_ScavengeEncounter",
                               "CS_ScavengeLocation.swf:CS_ScavengeLocation",
                               "CS_ScavengeMain.swf:CS_ScavengeMain",
                               "ChatScreen.swf:ChatScreen",
                               "Global_CardManagement.swf:CardInfoContent",
                               "Global_CardModal_GadgetEquip.swf:Global_CardModal_GadgetEquip",
                               "Global_CardModal_XPAdd.swf:Global_CardModal_XPAdd",
                               "Global_Card_Fullscreen.swf:Global_Card_Fullscreen",
                               "Global_Card_Upgrade.swf:Global_CardUpgrade",
                               "Global_DeckManagement.swf:Global_DeckManagement",
                               "Global_Gacha.swf:Global_Gacha",
                               "Global_PVP.swf:Global_PVP",
                               "Global_PVP_PregameModal.swf:PregameModal",
                               "Global_PostgameModal.swf:PostgameModal",
                               "Global_Store.swf:Global_Store",
                               "Global_TieredSpender.swf:Global_TieredSpender",
                               "Global_Tower_Upgrade.swf:Global_TowerUpgrade",
                               "InventoryScreen.swf:InventoryScreen",
                               "MissionsScreen.swf:MissionScreen",
                               "ModalWorker.swf:WorkerModal",
                               "NarrativePopupScreen.swf:NarrativePopup",
                               "Popup.swf:ServerPopup",
                               "ProjectsScreen.swf:Projects",
                               "QuestsScreen.swf:Quests",
                               "ShooterMissionsScreen.swf:missionsScreen",
                               "ShooterPauseScreen.swf:PauseScreen"}) {
        const auto screen = std::make_shared<MovieClip>("UI/" + std::string(symbol));
        stage->addChild(screen);
        frame();
        for (const Point point : {Point{12, 660}, Point{1070, 1300}, Point{540, 8}, Point{10, 1905}})
            EXPECT_TRUE(stage->objectUnder(point)) << symbol << " at " << point.x << ", " << point.y;
        screen->detach();
    }
}

} // namespace
} // namespace movie
