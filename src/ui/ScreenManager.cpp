/*
 * Sets up the display layers, passes each frame on to the tree of screens, and decides who has the
 * back key and what lies on top. Focus changes go through setNavScreen, which keeps the former
 * holders in _hadFocus. When the holder is destroyed, passOnFocus chooses the next one from its
 * parent and that list. Init has to run first, because the layers and _mainClip are set there.
 */
#include "ui/ScreenManager.h"

#include "content/ResourceManager.h"
#include "core/Errors.h"
#include "core/Log.h"
#include "core/Utf.h"
#include "defs/CommonDefs.h"
#include "defs/TutorialInterests.h"
#include "platform/engine/Clock.h"
#include "platform/engine/Scene.h"
#include "platform/gestures/Input.h"
#include "platform/movie/MovieLibrary.h"
#include "platform/movie/StageHost.h"
#include "player/AnalyticsManager.h"
#include "player/UserManager.h"
#include "ui/DoubleTaps.h"
#include "ui/PlaySoundEventOP.h"
#include "ui/UIUtil.h"
#include "ui/UiEvents.h"

namespace ZOL {

namespace {

std::vector<ScreenPtr>& lastFramesScreens() {
    static std::vector<ScreenPtr> screens;
    return screens;
}

} // namespace

void ScreenManager::Init() {
    // Set directly, so the root starts as the holder without the focus calls and the tutorial
    // interest that setNavScreen sends.
    _navScreen = mainScreen.get();
    mainScreen->addChild(gameScreen);

    engine::SceneObject* camera = engine::Scene::find("UICam");
    _mainClip = camera ? camera->get<movie::StageHost>() : nullptr;
    if (!_mainClip) throw KeyNotFoundError("the scene has no \"UICam\" with a stage");
    // The order of these four calls is the order of drawing, and heightOf compares windows by it.
    rootScreens = addLayer("ScreenManager.rootScreens");
    hubScreen = addLayer("ScreenManager.hudScreen");
    modalScreens = addLayer("ScreenManager.modalScreens");
    tutScreen = addLayer("ScreenManager.tutScreen");
    movie::Action::registerClass<PlaySoundEventOP>("PlaySoundEventOP");
    _mainClip->stage()->add("PLAY_SOUND", [](movie::SoundEvent& event) {
        if (!event.defName.empty()) UiEvents::playSound(event.defName);
        event.cancel();
    });
    rootScreens->keep(std::make_shared<DoubleTaps>(*_mainClip->stage()));
    movie::MovieLibrary::shared().registerFonts();
}

MovieClipPtr ScreenManager::addLayer(const char* name) {
    const auto layer = std::make_shared<movie::MovieClip>();
    layer->name = name;
    _mainClip->stage()->addChild(layer);
    return layer;
}

// ---- frames

void ScreenManager::update() {
    // Comes before the back key and the updates: a screen that these destroy and keep stays alive
    // until the next frame's call.
    lastFramesScreens().clear();
    if (gestures::Input::wentDown(gestures::Key::Escape) && !UiEvents::isBackKeyBlocked()) onBackPressed();
    mainScreen->update(engine::Clock::frameTime());
}

void ScreenManager::lateUpdate() { mainScreen->lateUpdate(engine::Clock::frameTime()); }
void ScreenManager::onFixedStep() { mainScreen->fixedUpdate(); }

void ScreenManager::keepForFrame(ScreenPtr screen) { lastFramesScreens().push_back(std::move(screen)); }

// ---- tree and focus

static bool isBelow(const BaseScreen* screen, const BaseScreen* ancestor) {
    while (screen && screen != ancestor) screen = screen->getParent();
    // A screen counts as below itself. A null screen or a null ancestor gives false.
    return screen;
}

void ScreenManager::destroyAllScreens() {
    gameScreen->destroyChildren();
    const auto defs = CommonDefs::instance();
    if (defs && defs->flushResourcesOnAllScreensDestroy) UiEvents::releaseAssets();
    if (const ResourceManager* resources = ResourceManager::instance()) resources->dumpResources();
}

void ScreenManager::setNavScreen(BaseScreen* screen) {
    if (screen == _navScreen) return;
    // Taking the new holder out before the old one is appended keeps each screen in the list once.
    // With [A, B] and C in focus, a change to A leaves [B, C].
    std::erase_if(_hadFocus,
                  [screen](const auto& former) { return former.expired() || former.lock().get() == screen; });
    if (_navScreen) {
        _hadFocus.push_back(_navScreen->weak_from_this());
        _navScreen->setNavFocus(false);
    }
    _navScreen = screen;
    Log::Info("Setting nav screen: " + (screen ? screen->ToString() : "null"));
    if (!screen) return;
    screen->setNavScreen(true);
    screen->setNavFocus(true);
    UiEvents::sendInterest(TutorialInterests::kScreenFocused, screen->className());
}

// The focus is taken away at once, but the parent is held only weakly, since it may go too before
// passOnFocus can run to its end.
void ScreenManager::onScreenDestroyed(BaseScreen& screen) {
    if (&screen != _navScreen) return;
    setNavScreen(nullptr);
    _parentOfFocus = screen.getParent() ? screen.getParent()->weak_from_this() : std::weak_ptr<BaseScreen>();
    _isFocusFree = true;
    passOnFocus();
}

namespace {

// Not if it is about to go with a screen above it.
bool canTakeFocus(const BaseScreen* screen) {
    if (!screen || !screen->isNavScreen()) return false;
    while (screen && !screen->destroyed()) screen = screen->getParent();
    // Null means that the walk went past the root and met no destroyed screen on the way.
    return !screen;
}

} // namespace

// Tries the present holder, then the former ones from the latest back. Screens that no longer hang
// below mainScreen are passed over.
BaseScreen* ScreenManager::lastWithFocus(const Test& isWanted) const {
    const auto fits = [&](const BaseScreen* screen) {
        return canTakeFocus(screen) && isBelow(screen, mainScreen.get()) && isWanted(*screen);
    };
    if (fits(_navScreen)) return _navScreen;
    for (auto former = _hadFocus.rbegin(); former != _hadFocus.rend(); ++former)
        if (BaseScreen* screen = former->lock().get(); fits(screen)) return screen;
    return nullptr;
}

// Windows are skipped as they may close earlier, and so are the screen itself and its descendants,
// which would make the tree a ring.
void ScreenManager::addScreenAtNav(const ScreenPtr& screen) {
    BaseScreen* page = lastWithFocus(
        [&](const BaseScreen& former) { return !former.isModalScreen() && !isBelow(&former, screen.get()); });
    (page ? *page : *gameScreen).addChild(screen);
}

void ScreenManager::passOnFocus() {
    // The flag stays set while children are being destroyed, so a later call still finds the work
    // to do.
    if (!_isFocusFree || BaseScreen::isDestroyingChildren()) return;
    _isFocusFree = false;
    if (_navScreen) return; // somebody has taken it
    // The parent comes first unless the latest former holder lies below it. If windows A and B
    // share page P and B closes, A gets the focus and not P.
    BaseScreen *parent = _parentOfFocus.lock().get(), *former = lastWithFocus();
    // A window may lie above another one of the same parent.
    setNavScreen(canTakeFocus(parent) && !isBelow(former, parent) ? parent : former);
}

void ScreenManager::onBackPressed() {
    if (BaseScreen* screen = front()) screen->onBackPressed();
}

// ---- what lies on top

namespace {

// The places of its layer and of the clip there: what has the greater ones covers the other.
std::pair<int, int> heightOf(const movie::DisplayObject& clip) {
    // Climbs until the grandparent is the stage, so inLayer ends as a direct child of a layer. The
    // clip must be on the stage, inside a layer.
    const movie::DisplayObject* inLayer = &clip;
    while (inLayer->parent()->parent() != clip.stage()) inLayer = inLayer->parent();
    const movie::DisplayContainer& layer = *inLayer->parent();
    // Pairs compare by layer first: {2, 0} lies above {0, 5}.
    return {layer.parent()->indexOf(layer), layer.indexOf(*inLayer)};
}

struct Uppermost {
    BaseScreen* window = nullptr;
    std::pair<int, int> height;

    void lookBelow(const BaseScreen& parent) {
        for (const ScreenPtr& child : parent.getChildren()) {
            const MovieClipPtr& clip = child->getMovieClip();
            // The stage is tested before heightOf, which needs it. Children are searched even
            // below a screen that is hidden or no window.
            if (child->isModalScreen() && clip && clip->visible() && clip->stage())
                if (const auto place = heightOf(*clip); !window || place > height) {
                    window = child.get();
                    height = place;
                }
            lookBelow(*child);
        }
    }
};

} // namespace

// Overlays hang beside gameScreen, so their windows aren't considered here.
BaseScreen* ScreenManager::front() const {
    Uppermost uppermost;
    uppermost.lookBelow(*gameScreen);
    return uppermost.window ? uppermost.window : _navScreen;
}

std::shared_ptr<movie::DisplayObject> ScreenManager::coverOf(const movie::DisplayObject& thing) {
    const movie::Rect box = thing.bounds();
    const auto under = thing.stage()->objectUnder(thing.localToGlobal({box.x + box.width / 2, box.y + box.height / 2}));
    // A part of the thing, or a container around it, doesn't count as a cover.
    return under && !under->isInside(thing) && !thing.isInside(*under) ? under : nullptr;
}

// ---- display

MovieClipPtr ScreenManager::hudPart(const char* name) const {
    const auto hub = hubScreen->child<movie::MovieClip>("MainScreen");
    return hub ? hub->child<movie::MovieClip>(name) : nullptr;
}

bool ScreenManager::isUIUnderPoint(engine::Vector2 screenPos, bool alwaysHitUI) const {
    const auto under = _mainClip->stage()->objectUnder(_mainClip->toStage({screenPos.x, screenPos.y}));
    return under && (alwaysHitUI || under->takesCamera());
}

// An open hub decides alone, even with "", which loopForStatistics turns into "general".
std::string ScreenManager::guessLoop() const {
    if (const auto mode = hubMode()) return *mode;
    return getScreenByTypeName("ShooterScreen") ? "sh" : getScreenByTypeName("BattleScreen") ? "ca" : "";
}

const char* ScreenManager::loopForStatistics() const {
    const std::string loop = guessLoop();
    return loop == "ca" ? "combat" : loop == "cs" ? "city" : loop == "sh" ? "shooting" : "general";
}

void ScreenManager::logUIEvent(const movie::DisplayObject* d) {
    constexpr std::size_t kLongestName = 1000;
    if (!UserManager::user || UserManager::user->userID().empty()) return;

    std::string current = _navScreen ? _navScreen->ToString() : "undefined";
    const MovieClipPtr bottom = bottomHud();
    // Presses in the bottom bar are reported under one name and bypass the whitelist, which other
    // screens must pass.
    if (d && bottom && d->isInside(*bottom)) {
        current = "HudScreen";
    } else {
        const auto defs = CommonDefs::instance();
        if (!defs || !defs->uiTrackingWhitelist->contains(current)) return;
    }
    std::string button = UIUtil::getHierarchyName(d);
    // Keeps the end of a long name: of 1200 bytes the first 200 go. The cut may split a character,
    // hence the repair.
    if (button.size() > kLongestName) button = Utf::repair(button.substr(button.size() - kLongestName));
    AnalyticsManager::sendEvent("ui_tracking", ASObject::make({{"loop", loopForStatistics()},
                                                               {"button_name", button},
                                                               {"current_screen_name", current},
                                                               {"previous_screen_name", analyticsPreviousNavScreen},
                                                               {"next_screen_name", nullptr}}));
}

} // namespace ZOL
