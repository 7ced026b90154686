// A screen: one movie clip, and a place in the tree of screens. The tree decides about updates, pauses, the back key
// and the end; where the clip lies on the stage is decided by attachMovie.
//
//     #include "core/Reflected.h"
//     #include "platform/movie/TextField.h"
//     #include "ui/LocaleManager.h"
//     #include "ui/UIUtil.h"
//
//     class HelpScreen : public BaseScreen {
//         SCREEN(HelpScreen);
//     public:
//         struct Params : ScreenCreationParams {
//             std::string topic;
//             REFLECTED(Params);
//         };
//         void onMovieLoaded() override {
//             find<movie::TextField>("content/txt")->setText(params<Params>().topic);
//             _ok = UIUtil::createButton(_movie, "ok_button", LocaleManager::text("ok"), [this] { destroyScreen(); });
//         }
//     private:
//         std::unique_ptr<Button> _ok;
//     };
//     // in the .cpp file, with ui/ScreenType.h
//     DESCRIBE(HelpScreen::Params, FIELD(topic));
//     SCREEN_TYPE(HelpScreen);
//
//     addChild(UIUtil::createScreen<HelpScreen>("UI/Help.swf:HelpScreen", true, {.topic = "fire"}));
#pragma once

#include "core/ASObject.h"
#include "core/Joint.h"
#include "platform/movie/MovieClip.h"

#include <concepts>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <typeinfo>
#include <vector>

namespace ZOL {

using namespace QuenCore;
using MovieClipPtr = std::shared_ptr<movie::MovieClip>;

class BaseScreen;
using ScreenPtr = std::shared_ptr<BaseScreen>;

// What a screen is told when it is made: a plain record that derives from this.
struct ScreenCreationParams {};
// Any such record, as a screen keeps it.
struct KeptScreenParams {
    virtual ~KeptScreenParams() = default;
};
using ScreenParamsPtr = std::shared_ptr<const KeptScreenParams>;

template<std::derived_from<ScreenCreationParams> P>
ScreenParamsPtr keepScreenParams(P params) {
    struct Kept final : KeptScreenParams, P {
        explicit Kept(P params) : P(std::move(params)) {}
    };
    return std::make_shared<Kept>(std::move(params));
}

// Data, tutorials and statistics know screens by the names of their classes. SCREEN_TYPE belongs to it.
#define SCREEN(Class)                                                                                                  \
public:                                                                                                                \
    const char* className() const override;                                                                            \
                                                                                                                       \
private:

class BaseScreen : public std::enable_shared_from_this<BaseScreen>, public movie::DisplayOwner {
public:
    BaseScreen() = default;
    BaseScreen(const BaseScreen&) = delete;

    virtual const char* className() const { return "BaseScreen"; }
    std::string ToString() const { return className(); }

    // ---- for screens to override
    virtual void onMovieLoaded() {} // the clip is on the stage: find its parts, make its buttons
    virtual void onUpdate(float /*dt*/) {}
    virtual void onFixedUpdate() {}
    virtual void onLateUpdate(float /*dt*/) {}
    virtual void onDestroy() {}
    virtual void onBackPressed() {}
    virtual bool isModalScreen() const { return false; } // lies above all others
    virtual bool isFullScreen() const { return false; }  // hides the world behind it
    virtual void onScreenShown(bool /*show*/) {}
    virtual void attachMovie(const MovieClipPtr& clip);
    virtual void onAttached() {} // it has got a parent
    virtual void onAdded() {}
    virtual void onRemoved() {}
    virtual void onChildDestroyed(BaseScreen& /*screen*/) {}
    virtual void onNavFocusAdded() {}
    virtual void onNavFocusRemoved() {}
    virtual void onParentFocusGained() {}
    virtual void onParentFocusLost() {}
    virtual void onTutorialEvent(const ASObject& /*data*/) {}
    virtual void pauseScreen(bool paused);                        // with all below
    virtual void destroyChildScreen(std::string_view screenName); // the first child of that class

    // ---- tree
    BaseScreen* getParent() const { return parent; }
    // A child of another screen moves here.
    void addChild(const ScreenPtr& screen);
    void removeChild(BaseScreen& screen);
    const std::vector<ScreenPtr>& getChildren() const { return children; }
    BaseScreen* getChildAt(int idx) const;
    BaseScreen* getLastChild() const { return children.empty() ? nullptr : children.back().get(); }
    // Below this screen, parents first. The class must be exactly that one.
    template<class T>
    T* getFirstChild() const {
        return static_cast<T*>(findBelow([](const BaseScreen& screen) { return typeid(screen) == typeid(T); }));
    }
    BaseScreen* getChildByTypeName(std::string_view name) const;
    BaseScreen* getFirstNavChild() const;
    template<class T>
    T* getFirstAncestor() const {
        for (BaseScreen* screen = parent; screen; screen = screen->parent)
            if (typeid(*screen) == typeid(T)) return static_cast<T*>(screen);
        return nullptr;
    }

    // For good, with all below. The object itself lives until the next frame: a button's code may go on after it.
    void destroyScreen();
    void destroyChildren();
    bool destroyed() const { return _destroyed; }
    bool isDestroyed() const { return _destroyed; } // as whileAlive asks
    // Whether screens go because one above them does: nothing new should open then.
    static bool isDestroyingChildren() { return _destroyingChildren > 0; }

    // ---- display
    const MovieClipPtr& getMovieClip() const { return _movie; }
    void showScreen(bool show);
    void showChildren(bool show);
    void pauseChildren(bool paused);
    // Static texts in the player's language: their text is taken for a key.
    void localizeMovie();
    void updateFrameImmediate(); // one step of the clip's timeline

    // ---- the back key
    bool isNavScreen() const { return navScreen; } // may get it
    bool isNavFocus() const { return navScreen && navFocused; }
    void setNavScreen(bool navScreen) { this->navScreen = navScreen; }
    void setNavFocus(bool focused); // by the ScreenManager

    // ---- once a frame, by the parent
    void update(float dt);
    void fixedUpdate();
    void lateUpdate(float dt);

    // Says why a feature isn't open yet, in the player's language.
    void onLockedFeatureButtonClicked(const std::string& reason);
    void onUnfinishedFeature(); // for what this version of the game lacks

    // For those who make screens.
    void init(MovieClipPtr movieClip, ScreenParamsPtr creationParams);
    void setCreationTime(float seconds);

protected:
    // The record that this screen was made with, or one with its defaults.
    template<class P>
    const P& params() const {
        static const P none{};
        const P* own = dynamic_cast<const P*>(createParams.get());
        return own ? *own : none;
    }

    // A part of the movie by its path; null, with an error in the log, when it isn't there.
    template<class T = movie::MovieClip>
    std::shared_ptr<T> find(std::string_view path) const {
        auto found = _movie ? _movie->template find<T>(path) : nullptr;
        if (!found) logMissing(path);
        return found;
    }

    // A movie whose symbols the screen makes clips of stays loaded as long as the screen is there.
    void keepMovie(const char* file);
    void keepMovies(std::span<const char* const> files);

    void _reassignMovie(MovieClipPtr movie) { _movie = std::move(movie); }

    MovieClipPtr _movie;
    std::shared_ptr<movie::ResourceLoader> _swfResourceLoader; // of the clip's file
    ScreenParamsPtr createParams;
    bool destroyOnUpdate = false; // the end of an animation sets it: the screen goes with the next frame

private:
    template<class Test>
    BaseScreen* findBelow(const Test& test) const {
        for (const ScreenPtr& child : children) {
            if (test(*child)) return child.get();
            if (BaseScreen* found = child->findBelow(test)) return found;
        }
        return nullptr;
    }
    // Children may come and go meanwhile.
    template<class Call>
    void eachChild(const Call& call) const {
        for (const ScreenPtr& child : std::vector(children))
            if (child->parent == this) call(*child);
    }
    void logMissing(std::string_view path) const;
    void reportResponseTime();
    void removeMovie();

    BaseScreen* parent = nullptr;
    std::vector<ScreenPtr> children;
    std::vector<const char*> _keptMovies;
    inline static int _destroyingChildren = 0;
    bool navScreen = false, navFocused = false;
    bool _paused = false;
    bool _destroyed = false;
    bool _reportResponseTime = false;
    float _creationTime = 0;
};

} // namespace ZOL
