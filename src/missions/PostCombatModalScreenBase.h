// What a mission has brought: won or lost, stars, statistics, and the rewards one after the other. Card battles and the
// shooter fill it in their own ways:
//
//     initModal({.locPrefix = "c_"});
//     setHeader(won, text("postcombat_title_victory"));
//     addObjective(words); addStat(StatType::Kills, 34);
//     ... once the rewards are known ...
//     setStars(stars);
//     _serverRewardSet = ...; _serverAllRewards = _serverRewardSet->allRewards();
//     _levelUpCards.push_back(...);
//     showRewards();
#pragma once

#include "core/Joint.h"
#include "defs/RewardSet.h"
#include "render/PassingMusic.h"
#include "ui/BaseScreen.h"
#include "ui/Button.h"
#include "ui/RewardIcons.h"
#include "ui/RewardToolTip.h"
#include "ui/widgets/ScrollArea.h"

#include <optional>

namespace ZOL {

class PostCombatModalScreenBase : public BaseScreen {
public:
    enum class currentState { XP = 0, Items = 1, PVP = 2, Gacha = 3 };
    enum class StatType { Kills = 0, Skillshots = 1, Accuracy = 2, UnitsDeployed = 3 };
    enum class FooterState { RERUN = 0, CONTINUE = 1, Count = 2 };
    struct SharedCreationParams {
        std::string locPrefix; // of all its texts: "c_", "s_"
        FooterState footerState = FooterState::CONTINUE;
    };
    struct PvpRewards {
        std::int64_t VP = 0; // victory points
    };

    // Shows in a screen of its own what a reward holds, and calls back when all of it is there. Null: it can't, and the
    // results list the things themselves.
    inline static Joint<ScreenPtr(const RewardSummary& rewards, const std::function<void()>& onShown)>
        showRewardSummary{"PostCombatModalScreenBase.showRewardSummary"};

    // A card, weapon or piece of armor that has gained experience.
    class LeveledUpCard {
    public:
        virtual ~LeveledUpCard() = default;
        virtual void AnimateXp(float progress) = 0; // from 0, as it was, to 1
        MovieClipPtr _displayClip;
        std::int64_t _gainedXP = 0; // stands on its bar

    protected:
        void showHighestLevel(); // there is nothing more to learn
    };

    static constexpr const char* kSWFAsset = "UI/Global_PostgameModal.swf";

    void onUpdate(float dt) override;
    void onDestroy() override;

protected:
    // ---- for modes to override
    virtual void onRerunClicked() {}
    virtual void onRewardSummaryScreen() {}
    virtual void onContinueClicked() {}
    virtual std::vector<GlobalUI::UIRewardIcon> getRewardStatIcons() const; // amounts
    virtual std::vector<GlobalUI::UIRewardIcon> getRewardIcons() const;     // things
    virtual PvpRewards getPvpRewards() const { return {}; }

    void initModal(SharedCreationParams shared);
    void setHeader(bool missionWon, const std::string& title);
    void addObjective(const std::string& desc, bool showStar = true, bool starActive = false);
    void setObjectiveStar(int index, bool showStar, bool starActive);
    void addStat(StatType type, std::int64_t amount);
    void setStars(int count);
    void showCrest(); // of a victory that has none
    // False when there is nothing to show there.
    bool setScreenState(currentState state);
    // Its buttons wait until the rewards are known.
    void enableRewardsLoader(bool enable);
    void showRewards();

    std::string text(std::string_view key, const ASObject* context = nullptr) const; // with the mode's prefix

    currentState _currentState = currentState::XP;
    bool _isPvp = false;
    int numObjectivesAdded = 0;
    std::optional<RewardSummary> _serverRewardSet;
    RewardSet _serverAllRewards;
    std::vector<std::unique_ptr<LeveledUpCard>> _levelUpCards;
    std::unique_ptr<RewardToolTip> _rewardToolTip;
    MovieClipPtr _rewards; // the panel with all that was won
    std::unique_ptr<Button> _continueButton, _rerunButton;

private:
    static constexpr float _xpAnimationDuration = 1.5f;

    void awaitPlayer();
    void setFooterState(FooterState state);
    void onPanelTapped(movie::MouseEvent& tap);
    void populateAllRewards();
    void PlaceLevelUpCards();
    void showPanels(std::initializer_list<const char*> visible);
    void populateRewardStats(const std::vector<GlobalUI::UIRewardIcon>& icons);
    void populateRewards(const std::vector<GlobalUI::UIRewardIcon>& icons);
    void revealXP(float dt);
    void revealThings(float dt);
    void playMusic(float dt);

    SharedCreationParams _sharedParams;
    std::unique_ptr<ScrollArea> _rewardsScrollArea;
    std::vector<MovieClipPtr> _stats;
    float _xpDelay = 1, _xpAnimationTimer = 0;           // until the experience rises, and since then
    std::vector<std::pair<MovieClipPtr, float>> _things; // with the scale that each ends with
    float _thingsTime = 0;
    float _timeShown = 0;
    float _pause = 0; // s in which nobody has pressed, until it takes taps
    movie::Point _pressedAt;
    std::optional<PassingMusic> _music; // since the fanfare is over
};

} // namespace ZOL
