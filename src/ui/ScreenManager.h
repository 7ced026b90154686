// Holds the tree of screens and the layers on which they lie, and knows what lies on top: whom the back key reaches,
// and what can be pressed.
#pragma once

#include "client/VexoSingleton.h"
#include "platform/engine/Clock.h"
#include "ui/BaseScreen.h"

#include <functional>
#include <optional>
#include <set>

namespace movie {
class StageHost;
}

namespace ZOL {

class ScreenManager : public ClientCore::VexoSingleton<ScreenManager> {
public:
    void Init() override;

    // Once a frame, and after all updates.
    void update();
    void lateUpdate();
    void onFixedStep() override;
    // Real seconds between the last two updates; time in the background doesn't count.
    static float getRealDeltaTime() { return engine::Clock::unscaledFrameTime(); }

    // ---- tree
    void addScreenAtRoot(const ScreenPtr& screen) { gameScreen->addChild(screen); }
    void removeScreenAtRoot(BaseScreen& screen) { gameScreen->removeChild(screen); }
    // Beside the root: destroyAllScreens leaves it.
    void addOverlay(const ScreenPtr& screen) { mainScreen->addChild(screen); }
    // Below the page where the player is, with which it goes; at the root without one. Windows there may close before
    // it, and it may have the back key itself by now: neither makes a difference.
    void addScreenAtNav(const ScreenPtr& screen);
    void pauseAllScreens(bool paused) { gameScreen->pauseChildren(paused); }
    void destroyAllScreens();
    // In the whole tree, of exactly that class.
    template<class T>
    T* getFirstScreen() const {
        return mainScreen->getFirstChild<T>();
    }
    BaseScreen* getScreenByTypeName(std::string_view name) const { return mainScreen->getChildByTypeName(name); }

    // ---- what lies on top
    // With whom the player deals: the uppermost window, or else the screen that has the back key. Notices and what a
    // lesson says are no windows. Null when there is nobody.
    BaseScreen* front() const;
    // What a press in the middle of that thing reaches in its place. Null when it can be pressed.
    static std::shared_ptr<movie::DisplayObject> coverOf(const movie::DisplayObject& thing);

    // ---- the back key
    BaseScreen* navScreen() const { return _navScreen; }
    void setNavScreen(BaseScreen* screen);
    void onBackPressed(); // for whoever is in front
    void onScreenDestroyed(BaseScreen& screen);
    // To the parent of the screen that had it, or to the one that had it before. While a whole branch is destroyed,
    // this waits for the end.
    void passOnFocus();

    // ---- display
    movie::StageHost* mainClip() const { return _mainClip; }
    bool isShowingFullScreenUI() const { return !visibleFullScreens.empty(); }
    float getScreenScaleX() const { return rootScreens->scaleX(); }
    float getScreenScaleY() const { return rootScreens->scaleY(); }
    MovieClipPtr topHud() const { return hudPart("hud_top"); }
    MovieClipPtr bottomHud() const { return hudPart("hud_bottom"); }
    // Whether a touch there (pixels from the lower left corner) belongs to the screens and not to the world.
    bool isUIUnderPoint(engine::Vector2 screenPos, bool alwaysHitUI) const;

    // Tells the statistics what was pressed.
    void logUIEvent(const movie::DisplayObject* d);

    // Keeps a destroyed screen until the next frame.
    static void keepForFrame(ScreenPtr screen);

    // From bottom to top.
    MovieClipPtr rootScreens, hubScreen, modalScreens, tutScreen;
    std::set<MovieClipPtr> visibleFullScreens;
    std::string analyticsPreviousNavScreen;
    // The mode whose tab is open in the hub: "ca", "cs", "sh", or "" for other tabs. None without a hub.
    inline static Joint<std::optional<std::string>()> hubMode{"ScreenManager.hubMode"};
    // The mode that the player is in, by the same names.
    std::string guessLoop() const;

private:
    MovieClipPtr hudPart(const char* name) const;
    MovieClipPtr addLayer(const char* name);
    using Test = std::function<bool(const BaseScreen&)>;
    BaseScreen* lastWithFocus(const Test& isWanted = [](const BaseScreen&) { return true; }) const;
    const char* loopForStatistics() const;

    ScreenPtr mainScreen = std::make_shared<BaseScreen>(), gameScreen = std::make_shared<BaseScreen>();
    BaseScreen* _navScreen = nullptr;
    std::vector<std::weak_ptr<BaseScreen>> _hadFocus; // the last one at the end
    std::weak_ptr<BaseScreen> _parentOfFocus;
    bool _isFocusFree = false; // its screen was destroyed
    movie::StageHost* _mainClip = nullptr;
};

} // namespace ZOL
