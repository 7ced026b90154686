#include "ui/BaseScreen.h"

#include "core/Log.h"
#include "core/Scratch.h"
#include "defs/TutorialInterests.h"
#include "platform/engine/Clock.h"
#include "platform/movie/MovieLibrary.h"
#include "player/StatTracker.h"
#include "ui/LocaleManager.h"
#include "ui/PopupScreen.h"
#include "ui/ScreenManager.h"
#include "ui/UIUtil.h"
#include "ui/UiEvents.h"

namespace ZOL {

void BaseScreen::init(MovieClipPtr movieClip, ScreenParamsPtr creationParams) {
    const std::string measurement = StatTracker::monitoring().begin(className());
    _movie = std::move(movieClip);
    createParams = std::move(creationParams);
    if (_movie) {
        _movie->name = _movie->symbolName();
        _swfResourceLoader = _movie->resourceLoader();
        attachMovie(_movie);
    }
    showScreen(true);
    onMovieLoaded();
    StatTracker::monitoring().end(measurement);
    UiEvents::sendInterest(TutorialInterests::kScreenOpen, className());
}

void BaseScreen::attachMovie(const MovieClipPtr& clip) {
    const ScreenManager& manager = *ScreenManager::instance();
    (isModalScreen() ? manager.modalScreens : manager.rootScreens)->addChild(clip);
}

void BaseScreen::logMissing(std::string_view path) const {
    Log::Error("could not find movie clip child '" + std::string(path) + "'");
}

void BaseScreen::localizeMovie() { UIUtil::localizeMovieClip(_movie); }

void BaseScreen::updateFrameImmediate() {
    if (!_movie) return;
    movie::Event step("enterFrame");
    _movie->dispatch(step);
}

void BaseScreen::keepMovie(const char* file) {
    _keptMovies.push_back(file);
    movie::MovieLibrary::shared().load(file);
}
void BaseScreen::keepMovies(std::span<const char* const> files) {
    for (const char* file : files) keepMovie(file);
}

// ---- tree

void BaseScreen::addChild(const ScreenPtr& screen) {
    // Two fingers may close it and open another one above it in the same frame.
    if (_destroyed) return screen->destroyScreen();
    if (screen->parent) screen->parent->removeChild(*screen);
    children.push_back(screen);
    screen->parent = this;
    UiEvents::sendInterest(TutorialInterests::kScreenAttached, screen->className());
    screen->onAttached();
    screen->onAdded();
}

void BaseScreen::removeChild(BaseScreen& screen) {
    const ScreenPtr kept = screen.shared_from_this();
    screen.onRemoved();
    std::erase(children, kept);
    screen.parent = nullptr;
}

BaseScreen* BaseScreen::getChildAt(int idx) const {
    return idx >= 0 && idx < int(children.size()) ? children[std::size_t(idx)].get() : nullptr;
}

BaseScreen* BaseScreen::getChildByTypeName(std::string_view name) const {
    return findBelow([name](const BaseScreen& screen) { return screen.className() == name; });
}

BaseScreen* BaseScreen::getFirstNavChild() const {
    return findBelow([](const BaseScreen& screen) { return screen.isNavScreen(); });
}

void BaseScreen::destroyChildScreen(std::string_view screenName) {
    for (const ScreenPtr& child : children) {
        if (child->className() != screenName) continue;
        child->destroyScreen();
        return;
    }
}

void BaseScreen::destroyChildren() {
    {
        struct Count {
            Count() { _destroyingChildren++; }
            ~Count() { _destroyingChildren--; }
        } const count;
        eachChild([](BaseScreen& child) { child.destroyScreen(); });
    }
    if (ScreenManager* manager = ScreenManager::instance()) manager->passOnFocus();
}

void BaseScreen::destroyScreen() {
    if (_destroyed) return;
    _destroyed = true;
    ScreenManager::keepForFrame(shared_from_this()); // its own code may be what calls this
    if (ScreenManager* manager = ScreenManager::instance()) manager->onScreenDestroyed(*this);
    if (parent) {
        parent->onChildDestroyed(*this);
        parent->removeChild(*this);
    }
    destroyChildren();
    removeMovie();
    onDestroy();
    for (const char* file : std::exchange(_keptMovies, {})) movie::MovieLibrary::shared().unload(file);
    _swfResourceLoader.reset();
    UiEvents::sendInterest(TutorialInterests::kScreenClose, className());
}

void BaseScreen::removeMovie() {
    if (!_movie || !_movie->parent()) return;
    _movie->detach();
    _movie->releaseGraphics();
    if (const auto loader = _movie->resourceLoader()) loader->unload(_movie->fileName());
    showScreen(false);
    _movie.reset();
}

// ---- display and focus

void BaseScreen::showScreen(bool show) {
    if (!_movie) return;
    if (_movie->visible() != show) {
        _movie->setVisible(show);
        onScreenShown(show);
    }
    ScreenManager* manager = ScreenManager::instance();
    if (!isFullScreen() || !manager) return;
    if (show)
        manager->visibleFullScreens.insert(_movie);
    else
        manager->visibleFullScreens.erase(_movie);
}

void BaseScreen::showChildren(bool show) {
    eachChild([show](BaseScreen& child) { child.showScreen(show); });
}

void BaseScreen::pauseScreen(bool paused) {
    _paused = paused;
    pauseChildren(paused);
}

void BaseScreen::pauseChildren(bool paused) {
    eachChild([paused](BaseScreen& child) { child.pauseScreen(paused); });
}

void BaseScreen::setNavFocus(bool focused) {
    navFocused = focused;
    if (focused) {
        eachChild([](BaseScreen& child) { child.onParentFocusGained(); });
        onNavFocusAdded();
    } else {
        if (ScreenManager* manager = ScreenManager::instance()) manager->analyticsPreviousNavScreen = className();
        eachChild([](BaseScreen& child) { child.onParentFocusLost(); });
        onNavFocusRemoved();
    }
}

void BaseScreen::onLockedFeatureButtonClicked(const std::string& reason) {
    addChild(PopupScreen::factory(
        {.heading = LocaleManager::text("locked_feature_heading"), .body = reason, .flags = PopupScreen::kShowOKButton},
        true));
}

void BaseScreen::onUnfinishedFeature() { onLockedFeatureButtonClicked(LocaleManager::text("unfinished_feature_desc")); }

// ---- frames

void BaseScreen::setCreationTime(float seconds) {
    _creationTime = seconds;
    _reportResponseTime = true;
}

void BaseScreen::reportResponseTime() {
    if (!std::exchange(_reportResponseTime, false) || !isNavFocus()) return;
    StatTracker::recordUIResponseTime(engine::Clock::realTime() - _creationTime, className());
}

// Children may come and go meanwhile.
static void updateChildren(const BaseScreen& parent, const auto& update) {
    Scratch<ScreenPtr> now;
    now->assign(parent.getChildren().begin(), parent.getChildren().end());
    for (const ScreenPtr& child : *now)
        if (child->getParent() == &parent) update(*child);
}

void BaseScreen::update(float dt) {
    if (_paused) return;
    if (destroyOnUpdate) return destroyScreen();
    reportResponseTime();
    onUpdate(dt);
    updateChildren(*this, [dt](BaseScreen& child) { child.update(dt); });
}

void BaseScreen::fixedUpdate() {
    if (_paused) return;
    onFixedUpdate();
    updateChildren(*this, [](BaseScreen& child) { child.fixedUpdate(); });
}

void BaseScreen::lateUpdate(float dt) {
    if (_paused) return;
    onLateUpdate(dt);
    updateChildren(*this, [dt](BaseScreen& child) { child.lateUpdate(dt); });
}

} // namespace ZOL
