// The briefing before a mission: what to do there, who waits, what it brings, and at its foot the way on: to start, to
// raid a mission that was won with three stars, or to buy more attempts for today. Each mode derives its own:
//
//     initModal({.locPrefix = "c", .missionTitle = ..., .hudLoop = HubLoop::CombatArmy, ...}, isStarMission);
//     setObjectives(texts, stars);
//     setStartFooter(energy);      // again whenever something has changed
#pragma once

#include "player/User.h"
#include "ui/BaseScreen.h"
#include "ui/Button.h"
#include "ui/MainHudTopWrapper.h"
#include "ui/RewardToolTip.h"
#include "ui/widgets/ScrollArea.h"

namespace ZOL {

class BasePreCombatModalScreen : public BaseScreen {
public:
    enum class FooterState { Start = 0, Raid = 1, Reset = 2 };
    struct SharedCreationParams {
        std::string locPrefix; // of all its texts: "c", "s"
        std::string missionTitle, missionDescription;
        HubLoop hudLoop = HubLoop::Shooter;
    };
    static constexpr const char* kSWFAsset = "UI/Global_PregameModal.swf";

    void onNavFocusAdded() override;
    void onBackPressed() override { destroyScreen(); }
    void onUpdate(float dt) override;

protected:
    // ---- for modes to override. Sections add a clip each, from the top to the bottom.
    virtual void populateTrial() {}
    virtual void populateEnemies() {}
    virtual std::vector<RewardCard> getRewardItems() const { return {}; }
    virtual void onNextClicked() {}
    virtual void onRaidClicked() {}
    virtual void onResetClicked() {}

    void initModal(SharedCreationParams shared, bool isStarMission);
    MovieClipPtr addSection(const char* symbol); // of this movie
    void setObjectives(const std::vector<std::string>& texts, int starsWon);

    void setStartFooter(std::int64_t energyCost);
    void setRaidFooter(std::int64_t energyCost, const User::DailyAttemptsInfo& dailyInfo, std::int64_t numTickets,
                       bool canRaid);
    void setResetFooter(const User::DailyAttemptsInfo& dailyInfo, std::int64_t refreshCostHC, bool resetEnabled);

    std::string text(std::string_view key, const ASObject* context = nullptr) const; // with the mode's prefix

    std::unique_ptr<RewardToolTip> rewardToolTip;

    FooterState footerState = FooterState::Start;

private:
    void setSubHeader(const std::string& desc);
    void populateObjectives();
    void populateRewards();
    void takeRoomOfDescription();
    void spreadSections();
    MovieClipPtr goToFooter(FooterState state, const char* label);
    void setNextButton(const char* clipName, std::int64_t energyCost, const std::string& attempts);

    SharedCreationParams _sharedParams;
    std::unique_ptr<ScrollArea> _scrollArea;
    float _scrollContentsOffsets = 0; // where the next section begins
    MovieClipPtr _objectives;
    std::unique_ptr<Button> _nextBtn, _raidBtn, _resetButton;
    CurrencySet _startPrice; // as it stands on the button
    bool _wasReset = false;  // until the last change of the footer
};

} // namespace ZOL
