// The deck's screen for a player with 300 cards, the page of one card with its figure, and the hunter's gear.
#include "app/StartUp.h"
#include "bench/Allocations.h"
#include "bench/Bench.h"
#include "bench/cards/Owner.h"
#include "cards/deck/CardDeckScreen.h"
#include "cards/info/CardInfoScreen.h"
#include "client/Globals.h"
#include "defs/BattleDefs.h"
#include "defs/CardDefs.h"
#include "defs/InventoryDefs.h"
#include "platform/engine/Files.h"
#include "platform/engine/Life.h"
#include "platform/engine/Scene.h"
#include "platform/engine/drawing/Display.h"
#include "platform/movie/MovieLibrary.h"
#include "platform/movie/StageHost.h"
#include "player/Inventory.h"
#include "player/UserManager.h"
#include "render/Components.h"
#include "shooter/loadout/ShooterManagementScreen.h"
#include "ui/CardClipUtil.h"
#include "ui/LocaleManager.h"
#include "ui/ScreenManager.h"

#include <utility>

using namespace bench;
using namespace ZOL;

namespace {

// Both benches call this first, and whichever comes first does the work. The order matters: the
// display and the stage exist before the screens, and the definitions follow giveAll().
void start() {
    static bool hasStarted = false;
    // The exchange stores true and hands back the old value, so the first call reads false and
    // goes on, and later ones return here.
    if (std::exchange(hasStarted, true)) return;
    engine::Display::open({.width = 540, .height = 960, .visible = false});
    startForTools(ZOL_DATA);
    StartUp::connectLayers();
    auto& globals = *ClientCore::Globals::instance();
    engine::SceneObject::create("UICam")->add<movie::StageHost>();
    globals.createSingleton<ScreenManager>();
    globals.createSingleton<LocaleManager>()->init(data("locale/en.jsn"));
    engine::Life::start();
    movie::MovieLibrary::shared().readPackaged = [](const std::string& uri) {
        return std::optional(std::string(textOf(engine::Files::read(ZOL_DATA "/resources/" + uri))));
    };

    // It resets DataDefs and makes the user. The card and battle definitions are therefore added
    // after it, and the inventory needs the user it leaves behind.
    giveAll();
    DataSet& all = *DataDefs::data();
    all.cardDefs = std::make_shared<ZOLCore::CardDefs>();
    all.cardDefs->setFromJSONObject(*data("zo_units.jsn"));
    all.battleDefs = std::make_shared<ZOLCore::BattleDefs>();
    all.battleDefs->setFromJSONObject(*data("zo_battle.jsn"));
    const auto items = std::make_shared<InventoryDefs>();
    items->setFromJSONObject(*data("inventory.jsn"));
    InventoryDefs::setInstance(items);
    UserManager::user->inventory = std::make_shared<Inventory>();
}

// One step of the screens: their own update, then a thirtieth of a second for the stage, then the
// painting, so that what the update changed is painted in the same call.
void frame() {
    ScreenManager& screens = *ScreenManager::instance();
    movie::Stage& stage = *screens.mainClip()->stage();
    screens.update();
    stage.tick(1 / 30.0f);
    stage.paint();
}

} // namespace

BENCH(gallery) {
    start();
    ScreenManager& screens = *ScreenManager::instance();
    const auto stage = screens.mainClip()->stage();
    // The clock runs from before the screen is made until its first frame is painted, so building
    // the lists and drawing them both count.
    const double opened = now();
    const auto decks = CardDeckScreen::createScreen();
    screens.addScreenAtRoot(decks);
    frame();
    figure("the decks open above 300 cards", (now() - opened) * 1e3, "ms", atMost(100));
    // Twelve frames a swipe, twenty swipes down, twenty up.
    auto scroll = [&, step = 0]() mutable {
        using Phase = movie::Touch::Phase;
        // A turn is 20 swipes of 12 frames, which makes 240 frames in one direction.
        constexpr int kSwipe = 12, kTurn = 20 * kSwipe;
        const int part = step % kSwipe;
        // In frame 11 of a downward swipe the way is -550, which puts the finger at 500 - 275 =
        // 225. On the way back it ends at 775. Both lie within the 960 of the display's height.
        const float way = 50.0f * float(part) * (step / kTurn % 2 == 0 ? -1.0f : 1.0f);
        // Frame 0 of a swipe puts the finger down, frame 11 lifts it, and the ten between move it
        // by 25 each.
        stage->touch({0, part == 0 ? Phase::Down : part == kSwipe - 1 ? Phase::Up : Phase::Move, {270, 500 + way / 2}});
        step++;
        frame();
    };
    // These 600 frames are 240 down, 240 up and 120 down again. Whatever is made when a card is
    // first shown is made here, before the count begins.
    for (int i = 0; i < 600; i++) scroll(); // all cards have been seen once
    const std::int64_t before = allocations();
    // The step goes on from 600, so the count covers the rest of a downward turn, a whole one up
    // and a whole one down. Both changes of direction are in it.
    for (int i = 0; i < 600; i++) scroll();
    const std::int64_t taken = allocations() - before;
    // The inner lambda refers to scroll and doesn't copy it, so the swipes go on where they
    // stopped.
    const auto [scrolling] = seconds([&] { scroll(); });
    figure("scrolling through 300 cards: a frame", scrolling * 1e3, "ms", atMost(3));
    figure("scrolling through 300 cards: memory taken in 600 frames", double(taken), "times", atMost(0));

    // The page is destroyed in the same run, so that each run opens one page and none pile up on
    // the decks.
    const auto openPage = [&] {
        const auto opened = CardInfoScreen::factoryUnit(CardClipUtil::getUserCard("copy7"));
        decks->addChild(opened);
        frame();
        opened->destroyScreen();
    };
    // A first time can't be repeated, so it is measured by hand, before seconds() opens the same
    // page again.
    const double start = now();
    openPage();
    figure("a card's page with its figure, for the first time", (now() - start) * 1e3, "ms", atMost(100));
    const auto [again] = seconds(openPage);
    figure("the same again", again * 1e3, "ms", atMost(100));
    decks->destroyScreen();
}

BENCH(loadout) {
    start();
    ScreenManager& screens = *ScreenManager::instance();
    movie::Stage& stage = *screens.mainClip()->stage();
    const auto gear = ShooterManagementScreen::factory(GearRules::HeaderTab::LongRange);
    screens.addScreenAtRoot(gear);
    // One second of stage time goes by before the measurement, so the opening of the screen
    // doesn't count as a change of tab.
    for (int i = 0; i < 30; i++) frame();
    int tab = 0;
    const auto [change] = seconds([&] {
        // The tabs go 1, 2, 0, 1 and so on. Each run presses another button than the run before
        // it, so there is a change to measure.
        tab = (tab + 1) % 3;
        const auto button =
            gear->getMovieClip()->find("sh_card_deck_screen_header/sh_filterbuttons/filter_" + std::to_string(tab));
        // The bounds are the button's own, and the global matrix carries their centre to the
        // stage, where touches are given. Down and up at the same point before a single frame make
        // a tap.
        const movie::Point middle = button->globalMatrix().apply(button->bounds().center());
        stage.touch({0, movie::Touch::Phase::Down, middle});
        stage.touch({0, movie::Touch::Phase::Up, middle});
        frame();
    });
    figure("another tab of the hunter's gear, some 40 pieces", change * 1e3, "ms", atMost(10));
    gear->destroyScreen();
}
