// The strip at the top of the hub: the player, the way back, and up to four amounts of what he owns. It draws what it
// is told; a number that changes counts up or down, with a sound. What there is to see, MainHudTopWrapper decides.
#pragma once

#include "ui/BaseScreen.h"

#include <array>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>

namespace ZOL {

class MainHudTop {
public:
    static constexpr int sNumberResourceBar = 4;
    static constexpr float sTextValueAnimationDuration = 0.3f; // s

    enum class Mode { NONE = 0, SUB_LRG = 1, SUB_MED = 2, SUB_SML = 3 };
    enum class BarTextType { NONE = 0, TEXT = 1, VALUE = 2 };
    enum class BarHappyType { NONE = 0, HAPPY = 1, MEH = 2, ANGRY = 3 };
    enum class BarType {
        INVALID = 0,
        HARD_CURRENCY,
        TERTIARY_CURRENCY,
        SOFT_CURRENCY_SHOOTER,
        SOFT_CURRENCY_CITY,
        SOFT_CURRENCY_COMBAT,
        PVP_ENERGY_SHOOTER,
        PVP_ENERGY_CITY,
        PVP_ENERGY_COMBAT,
        PVE_ENERGY_SHOOTER,
        PVE_ENERGY_CITY,
        PVE_ENERGY_COMBAT,
        TICKET_SHOOTER,
        TICKET_CITY,
        TICKET_COMBAT,
        HAPPINESS,
        WORKERS,
        RESOURCES,
        SOFT_CURRENCY
    };
    using DelegateOnClick = std::function<void(bool enabled)>;

    struct AvatarData {
        bool avatarVisible = false;
        DelegateOnClick delegateOnSetupClick, delegateOnPlayerNameClick, delegateOnAvatarClick;
        std::string level, playerName, clanName;
        std::int64_t metaScore = 0;
        float progressXP = 0; // 0 to 1
        bool setupEnabled = false, backButtonVisible = false;
    };
    struct BarData {
        DelegateOnClick delegateOnClick;
        bool visible = false, enabled = false;
        BarType barType = BarType::INVALID;
        BarTextType textType = BarTextType::NONE;
        std::string textString;     // shown by TEXT
        std::int64_t textValue = 0; // shown by VALUE
        bool progressBarVisible = false;
        float progressBarValue = 0;
        BarHappyType barHappyType = BarHappyType::NONE;
    };

    // Its movie file must be loaded.
    explicit MainHudTop(const MovieClipPtr& parentClip);
    ~MainHudTop();

    void setMode(Mode mode); // NONE keeps the layout
    void refresh(const MovieClipPtr& parentMovieClip);
    void updateAvatar(const AvatarData& data, bool force);
    void updateBarData(int index, const BarData& data, bool force);
    std::optional<BarData> getBarData(int index) const;
    MovieClipPtr getBarMovieClip(int index) const;
    const MovieClipPtr& getMovieClip() const { return _hudTop; }
    float height() const;

    void update(float deltaTime);
    void onLoopChange();
    void OnDestroy();

private:
    class AvatarWrapper;
    class BarWrapper;

    BarWrapper* bar(int index) const;

    MovieClipPtr _hudTop;
    std::unique_ptr<AvatarWrapper> _avatarWrapper;
    std::array<std::unique_ptr<BarWrapper>, sNumberResourceBar> _barWrapperA; // empty until the first setMode
};

} // namespace ZOL
