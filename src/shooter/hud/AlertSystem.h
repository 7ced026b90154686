// What concerns the whole mission: they have seen the player, the horde comes. One banner at a time; the more wait, the
// shorter each stays. Some leave their icon behind, in a column at the side, until that is over too.
#pragma once

#include "core/EnumTable.h"
#include "platform/movie/TextField.h"
#include "shooter/hud/UIPool.h"

#include <optional>

namespace ZOL::SHGameComps {

class AlertSystem;

// Its numbers are those of the icons in "alertSystemIcons".
enum class AlertSystemIconType : std::int32_t {
    None = -1,
    PreGameAlert,
    HordeWarning,
    HordeAlerted,
    EnemyAlerted,
    MultipleEnemiesAlerted,
    Generic,
};
const QuenCore::EnumTable& enumOf(AlertSystemIconType);

// The banner's clip: it comes, has a text, and goes.
class AlertBlock {
public:
    static constexpr float kFadeTime = 0.5f; // s

    AlertBlock(Clip movieClip, const std::optional<std::string>& messageOrNull);

    void setMessage(const std::string& message);
    void update(float timeDelta);
    void fadeOut();
    bool isPlaying() const { return _isPlaying; }
    movie::DisplayObject* getIconAnchor() const { return _iconAncor.get(); }
    float getIconAlpha() const { return _alpha; }

private:
    Clip _movieClip;
    std::shared_ptr<movie::TextField> _textField;
    std::shared_ptr<movie::DisplayObject> _iconAncor;
    bool _playedMessageAnim = false, _fadeIn = true, _fadeOut = false, _isPlaying = true;
    float _time = 0, _alpha = 0;
};

class AlertSystemIcon : public UIPoolAsset {
public:
    using Icon = AlertSystemIconType;
    static constexpr float kfRateOfVerticalMove = 200, kfRateOfHorizontalMove = 200; // units a second

    void reset(AlertSystem* p_alertSystem, Icon p_icon, bool complete, float progress);
    void setProgress(float progress);
    void setComplete() { setState(State::Complete); }
    void setChaseSlot() { _chaseSlot = true; } // from the banner into the column
    void fadeOut();
    void updateViaDisplay(const movie::DisplayObject* anchor, float displayIconAlpha);
    bool update(float dt) override;
    Icon icon() const { return _icon; }

private:
    enum class State { None, Complete, Progress };
    void setState(State state);

    AlertSystem* _alertSystem = nullptr;
    Icon _icon = Icon::None;
    bool _chaseSlot = false, _fadeOut = false;
    float _time = 0;
    State _state = State::None;
};

class AlertSystemDisplay : public UIPoolAsset {
public:
    using Icon = AlertSystemIconType;

    void reset(AlertSystem* alertSystem, std::shared_ptr<AlertSystemIcon> systemIcon, Icon icon, bool sticky,
               const std::optional<std::string>& messageOrNull, float duration, Icon iconToRemoveWhenWeFadeOut,
               const movie::DisplayObject* anchor);
    void setMessage(const std::string& message, float duration);
    bool getOkToStartNewDisplay() const { return _fadeOut; }
    void onFree();
    static void setMovieClipToAnchorLocation(movie::DisplayObject* thingToMove, const movie::DisplayObject* anchor);
    bool update(float dt) override;
    Icon icon() const { return _icon; }
    bool sticky() const { return _sticky; }

private:
    void beginToGo();

    AlertSystem* _alertSystem = nullptr;
    std::shared_ptr<AlertSystemIcon> _systemIcon;
    std::optional<AlertBlock> _alertBlock;
    Icon _icon = Icon::None, _iconToRemoveWhenWeFadeOut = Icon::None;
    float _duration = 0, _time = 0; // s; below 0: until it is removed
    bool _fadeOut = false, _sticky = false;
};

class AlertSystem {
public:
    using Icon = AlertSystemIconType;
    using DisplayPool = UIPool<AlertSystemDisplay>;
    using IconPool = UIPool<AlertSystemIcon>;
    using Anchor = std::shared_ptr<movie::DisplayObject>;
    static constexpr float kRateOfSpeedChange = 5; // a second

    struct AlertData {
        Icon icon = Icon::None;
        bool sticky = false;
        std::optional<std::string> messageOrNull;
        float duration = 0; // s; below 0: until it is removed
        bool complete = false;
        float progress = 0;
        Icon stickyIconToRemoveOnceFinished = Icon::None;
    };

    // The pools' definitions, of which the first draws all banners.
    AlertSystem(const std::vector<UIAssetDef>& displays, const std::vector<UIAssetDef>& icons,
                std::shared_ptr<DisplayPool> alertSystemDisplayPool, std::shared_ptr<IconPool> alertSystemIconPool,
                Anchor anchor, Anchor stickyIconTargetAnchor);

    bool visible() const { return _visible; }
    void setVisible(bool visible);
    void setLogicEnabled(bool enable); // otherwise everything stands still
    float getTimeScale() const { return logicEnabled ? _timeScale : 0; }
    bool isLogicEnabled() const { return logicEnabled; }

    void addAlert(AlertData alert) { _pendingAlerts.push_back(std::move(alert)); }
    // When one of its kind waits already, that becomes one for many.
    void addAlertCollapseMultiple(AlertData alert, Icon collapseIcon, const std::string& collapseMessageOrNull,
                                  float collapseDuration);
    void setAlertMessage(Icon icon, const std::string& message, float duration);
    void setAlertProgress(Icon icon, float progress);
    void setAlertComplete(Icon icon);
    void removeStickyAlert(Icon icon, bool delay);

    void update(float dt);
    void updateGameComponents(float dt);

    const movie::DisplayObject* getStickyIconTargetAnchor() const { return _stickyIconTargetAnchor.get(); }
    int getStickyIconTargetSlot(AlertSystemIcon& icon);

private:
    const std::vector<UIAssetDef>&_displayDefs, &_iconDefs;
    std::shared_ptr<DisplayPool> _alertSystemDisplayPool;
    std::shared_ptr<IconPool> _alertSystemIconPool;
    Anchor _anchor, _stickyIconTargetAnchor;
    std::vector<AlertData> _pendingAlerts;
    std::vector<AlertSystemIcon*> _stickyIcons;
    float _timeScale = 1;
    bool _visible = true, logicEnabled = true;
};

} // namespace ZOL::SHGameComps
