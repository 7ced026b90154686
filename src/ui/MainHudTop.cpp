#include "ui/MainHudTop.h"

#include "core/Culture.h"
#include "core/Log.h"
#include "platform/movie/TextField.h"
#include "player/UserManager.h"
#include "ui/Button.h"
#include "ui/LocaleManager.h"
#include "ui/ScreenManager.h"
#include "ui/UIUtil.h"
#include "ui/UiEvents.h"
#include "ui/widgets/ProgressBar.h"

#include <algorithm>
#include <limits>

namespace ZOL {

using movie::MovieClip;

namespace {

// By BarType.
constexpr const char* kIcons[] = {nullptr,
                                  "icon_hc",
                                  "icon_tc",
                                  "icon_sc_sh",
                                  "icon_sc_cs",
                                  "icon_sc_ca",
                                  "icon_energypvp_sh",
                                  "icon_energypvp_cs",
                                  "icon_energypvp_ca",
                                  "icon_energypve_sh",
                                  "icon_energypve_cs",
                                  "icon_energypve_ca",
                                  "icon_tickets_sh",
                                  "icon_tickets_cs",
                                  "icon_tickets_ca",
                                  "icon_happiness",
                                  "icon_workers",
                                  "icon_resources",
                                  "icon_sc"};

// Takes a new value; whether there is something to redraw.
template<class T>
bool changes(T& shown, const T& value, bool force) {
    if (!force && shown == value) return false;
    shown = value;
    return true;
}

} // namespace

// ---- the player

class MainHudTop::AvatarWrapper {
public:
    AvatarWrapper(const MovieClipPtr& clip, const MovieClipPtr& backButton)
        : _movieClip(clip), _hudBackButton(backButton),
          _setupButton(UIUtil::findUIElem<MovieClip>(clip, "pref_button"),
                       [this](bool enabled) { call(_avatarData.delegateOnSetupClick, enabled); }),
          _backButton(backButton, [](bool) { ScreenManager::instance()->onBackPressed(); }),
          _nameButton(UIUtil::findUIElem<MovieClip>(clip, "text_player_name"),
                      [this](bool enabled) { call(_avatarData.delegateOnPlayerNameClick, enabled); }),
          _avatarButton(UIUtil::findUIElem<MovieClip>(clip, "player_avatar"),
                        [this](bool enabled) { call(_avatarData.delegateOnAvatarClick, enabled); }),
          _radialXpBar(UIUtil::findUIElem<MovieClip>(clip, "player_avatar/bar")) {
        if (const auto name = _nameButton.movieClip()) name->hitsWholeArea = true; // between the two texts too
        update({}, true);
    }

    void update(const AvatarData& data, bool force) {
        AvatarData& shown = _avatarData;
        shown.delegateOnSetupClick = data.delegateOnSetupClick;
        shown.delegateOnPlayerNameClick = data.delegateOnPlayerNameClick;
        shown.delegateOnAvatarClick = data.delegateOnAvatarClick;
        if (changes(shown.avatarVisible, data.avatarVisible, force) && _movieClip)
            _movieClip->setVisible(shown.avatarVisible);
        if (changes(shown.backButtonVisible, data.backButtonVisible, force) && _hudBackButton)
            _hudBackButton->setVisible(shown.backButtonVisible);
        if (changes(shown.playerName, data.playerName, force))
            UIUtil::setUIText(_movieClip, "text_player_name/player_name", shown.playerName);
        if (changes(shown.metaScore, data.metaScore, force)) {
            const std::string score = Culture::number(shown.metaScore);
            UIUtil::setUIText(_movieClip, "meta_score", LocaleManager::text("player_meta_score", {{"val", score}}));
            for (const char* part : {"meta_shield", "meta_score"}) // a newcomer has none yet
                UIUtil::setUIVisible(_movieClip, part, shown.metaScore > 0);
        }
        if (changes(shown.clanName, data.clanName, force))
            UIUtil::setUIText(_movieClip, "text_player_name/clan_name", shown.clanName);
        if (changes(shown.level, data.level, force))
            UIUtil::setUIText(_movieClip, "player_avatar/level_text", shown.level);
        if (changes(shown.progressXP, data.progressXP, force)) _radialXpBar.SetRadialFillAmount(shown.progressXP, true);
        if (changes(shown.setupEnabled, data.setupEnabled, force)) _setupButton.setEnabled(shown.setupEnabled);
    }

private:
    static void call(const DelegateOnClick& click, bool enabled) {
        if (const DelegateOnClick own = click) own(enabled); // it may change what is shown
    }

    const MovieClipPtr _movieClip, _hudBackButton;
    AvatarData _avatarData;
    Button _setupButton, _backButton, _nameButton, _avatarButton;
    RadialFillBar _radialXpBar;
};

// ---- an amount

class MainHudTop::BarWrapper {
public:
    BarWrapper(const MovieClipPtr& clip, const BarData& data)
        : movieClip(clip), _button(UIUtil::findUIElem<MovieClip>(clip, "add_button"), [this](bool enabled) {
              if (const DelegateOnClick click = _barData.delegateOnClick) click(enabled);
          }) {
        update(data, true);
    }
    ~BarWrapper() { stopSound(); }

    const BarData& barData() const { return _barData; }

    void update(const BarData& data, bool force) {
        BarData& shown = _barData;
        shown.delegateOnClick = data.delegateOnClick;
        shown.progressBarVisible = data.progressBarVisible;
        shown.progressBarValue = data.progressBarValue;
        if (changes(shown.visible, data.visible, force)) movieClip->setVisible(shown.visible);
        if (changes(shown.enabled, data.enabled, force)) _button.setEnabled(shown.enabled);
        const bool isNewType = changes(shown.barType, data.barType, force);
        if (isNewType) showIcon();
        const bool isNowMood = isNewType && shown.barType == BarType::HAPPINESS;
        if (changes(shown.barHappyType, data.barHappyType, force || isNowMood)) showMood();

        const bool isNewText = changes(shown.textType, data.textType, force);
        if (isNewText) UIUtil::setUIVisible(movieClip, "text", shown.textType != BarTextType::NONE);
        if (shown.textType == BarTextType::TEXT && changes(shown.textString, data.textString, isNewText))
            showText(shown.textString);
        if (shown.textType == BarTextType::VALUE && (isNewText || shown.textValue != data.textValue))
            changeValue(data.textValue, force);
    }

    void update(float deltaTime) {
        if (!_valueAnimation.active) return;
        const std::int64_t value = _valueAnimation.update(_barData.textValue, deltaTime);
        if (_barData.textType == BarTextType::VALUE) showText(Culture::number(value));
        updateSound(value);
    }

    void stopSound() {
        if (const std::function<void()> stop = std::exchange(_stopSound, {})) stop();
        _soundStopValue = std::numeric_limits<std::int64_t>::min();
        _stopSoundInLoopChange = true;
    }
    void onLoopChange() {
        if (_stopSoundInLoopChange) stopSound();
    }

    const MovieClipPtr movieClip;

private:
    struct Animation {
        std::int64_t start = 0, end = 0;
        float duration = 1, time = 0;
        bool active = false;

        // Moves on, and tells what to show; without a movement that is `value`.
        std::int64_t update(std::int64_t value, float timeDelta) {
            if (!active) return value;
            time += timeDelta;
            if (time >= duration) {
                active = false;
                return end;
            }
            const float t = std::clamp(time / duration, 0.0f, 1.0f);
            return start + std::int64_t(float(end - start) * (3 * t * t - 2 * t * t * t));
        }
    };

    void showIcon() {
        const auto icons = UIUtil::findUIElem<MovieClip>(movieClip, "icon");
        for (std::size_t type = 1; icons && type < std::size(kIcons); type++)
            UIUtil::setUIVisible(icons, kIcons[type], type == std::size_t(_barData.barType));
        UIUtil::setUIVisible(movieClip, "add_button/content/about", _barData.barType == BarType::HAPPINESS);
    }

    void showMood() {
        const auto mood = UIUtil::findUIElem<MovieClip>(movieClip, "icon/icon_happiness");
        if (!mood || _barData.barHappyType == BarHappyType::NONE) return;
        mood->gotoAndStop(_barData.barHappyType == BarHappyType::HAPPY ? "happy"
                          : _barData.barHappyType == BarHappyType::MEH ? "meh"
                                                                       : "angry");
    }

    void showText(const std::string& text) { UIUtil::setUIText(movieClip, "text", text); }

    void changeValue(std::int64_t value, bool force) {
        if (force) {
            _valueAnimation.active = false;
            stopSound();
        } else if (value != _barData.textValue) {
            const std::int64_t start = _valueAnimation.update(_barData.textValue, 0);
            _valueAnimation = {start, value, sTextValueAnimationDuration, 0, true};
            playCounter();
        }
        _barData.textValue = value;
        const std::int64_t shown = _valueAnimation.update(value, 0);
        showText(Culture::number(shown));
        updateSound(shown);
    }

    // Until the number reaches what the player has, or stops below it, since he has spent some meanwhile.
    void playCounter() {
        const CurrencySet& owned = UserManager::user->currency.cur;
        switch (_barData.barType) {
        case BarType::HARD_CURRENCY: playSound("kUIHardCurrencyCounter", owned.hardC().val, false); break;
        case BarType::SOFT_CURRENCY_SHOOTER: playSound("kUISoftCurrencyCounter", owned.sSoftC().val, true); break;
        case BarType::SOFT_CURRENCY_CITY: playSound("kUISoftCurrencyCounter", owned.cSoftC().val, true); break;
        case BarType::SOFT_CURRENCY_COMBAT: playSound("kUISoftCurrencyCounter", owned.caSoftC().val, true); break;
        case BarType::SOFT_CURRENCY: playSound("kUISoftCurrencyCounter", owned.softC().val, true); break;
        default: Log::Error("Undefiend top bar type.");
        }
    }
    void playSound(const char* soundName, std::int64_t soundStopValue, bool stopAfterLoopChange) {
        if (_stopSound) return;
        _stopSound = UiEvents::startSound(soundName);
        _soundStopValue = soundStopValue;
        _stopSoundInLoopChange = stopAfterLoopChange;
    }
    void updateSound(std::int64_t currentValue) {
        if (currentValue >= _soundStopValue || !_valueAnimation.active) stopSound();
    }

    BarData _barData;
    Animation _valueAnimation;
    Button _button;
    std::function<void()> _stopSound; // empty: none plays
    std::int64_t _soundStopValue = std::numeric_limits<std::int64_t>::min();
    bool _stopSoundInLoopChange = true;
};

// ---- all of it

MainHudTop::MainHudTop(const MovieClipPtr& parentClip)
    : _hudTop(std::make_shared<MovieClip>("UI/MainHud_top.swf:HudTop")) {
    _hudTop->name = "hud_top";
    refresh(parentClip);
    _avatarWrapper = std::make_unique<AvatarWrapper>(UIUtil::findUIElem<MovieClip>(_hudTop, "hud_topleft"),
                                                     UIUtil::findUIElem<MovieClip>(_hudTop, "back_button"));
}

MainHudTop::~MainHudTop() = default;

void MainHudTop::setMode(Mode mode) {
    if (mode != Mode::NONE)
        _hudTop->gotoAndStop(mode == Mode::SUB_LRG ? "sub_lrg" : mode == Mode::SUB_MED ? "sub_med" : "sub_sml");
    for (int i = 0; i < sNumberResourceBar; i++) {
        const auto clip = UIUtil::findUIElem<MovieClip>(_hudTop, "hud_resources/resource0" + std::to_string(i + 1));
        const BarData data = getBarData(i).value_or(BarData());
        auto& slot = _barWrapperA[std::size_t(i)];
        slot = clip ? std::make_unique<BarWrapper>(clip, data) : nullptr;
    }
}

void MainHudTop::refresh(const MovieClipPtr& parentMovieClip) {
    if (parentMovieClip) parentMovieClip->addChild(_hudTop);
}

void MainHudTop::updateAvatar(const AvatarData& data, bool force) { _avatarWrapper->update(data, force); }

MainHudTop::BarWrapper* MainHudTop::bar(int index) const {
    return index >= 0 && index < sNumberResourceBar ? _barWrapperA[std::size_t(index)].get() : nullptr;
}

void MainHudTop::updateBarData(int index, const BarData& data, bool force) {
    if (BarWrapper* wrapper = bar(index)) wrapper->update(data, force);
}

std::optional<MainHudTop::BarData> MainHudTop::getBarData(int index) const {
    const BarWrapper* wrapper = bar(index);
    return wrapper ? std::optional(wrapper->barData()) : std::nullopt;
}

MovieClipPtr MainHudTop::getBarMovieClip(int index) const {
    const BarWrapper* wrapper = bar(index);
    return wrapper ? wrapper->movieClip : nullptr;
}

float MainHudTop::height() const { return _hudTop->height(); }

void MainHudTop::update(float deltaTime) {
    for (const auto& wrapper : _barWrapperA)
        if (wrapper) wrapper->update(deltaTime);
}

void MainHudTop::onLoopChange() {
    for (const auto& wrapper : _barWrapperA)
        if (wrapper) wrapper->onLoopChange();
}

void MainHudTop::OnDestroy() {
    for (const auto& wrapper : _barWrapperA)
        if (wrapper) wrapper->stopSound();
}

} // namespace ZOL
