// A mission that was won with three stars can be won again without a fight: for a ticket and some energy each time. The
// player chooses how often; RaidResultsScreen shows what it has brought.
#pragma once

#include "net/User.h"
#include "ui/TemplateModalScreen.h"
#include "ui/widgets/ScrollArea.h"

#include <limits>

namespace ZOL {

class RaidScreen : public TemplateModalScreen {
    SCREEN(RaidScreen);

public:
    using CurrencyType = CurrencySet::CurrencyType;

    // What is raided, as its mode knows it.
    struct Params : ScreenCreationParams {
        std::vector<std::int32_t> counts; // to choose from; none: once, ten times, and as often as the player can pay
        CurrencyType energy = CurrencyType::caEEnergy, softCurrency = CurrencyType::caSoftC;
        std::int64_t energyCost = 0;                                          // each time
        std::int32_t attemptsLeft = std::numeric_limits<std::int32_t>::max(); // today
        std::function<PromisePtr(std::int32_t performCount, User::RaidCallBack onEnd)> perform;
    };
    static ScreenPtr factory(std::shared_ptr<const Params> params);
    static ScreenPtr factory(const ZOLCore::BattleCampaignDef& campaign);

    void onMovieLoaded() override;

private:
    std::vector<std::int32_t> raidCounts() const;
    void addRow(std::int32_t count, bool isMost, float y);
    void _onRaidButton(std::int32_t performCount);
    void _onRaidComplete(bool success, const User::RaidRewards& rewards,
                         const std::vector<const TeamLevel*>& teamLevelUps);
    void enableButtons(bool enable);
    std::int64_t owned(CurrencyType type) const;

    const Params& raid() const { return params<Params>(); }
    struct Row {
        std::unique_ptr<Button> button;
        bool isPossible;
    };
    std::vector<Row> _raidButtons;
    ScreenPtr syncScreen; // while the server is asked
};

// One reward after the other.
class RaidResultsScreen : public TemplateModalScreen {
    SCREEN(RaidResultsScreen);

public:
    struct Params : ScreenCreationParams {
        User::RaidRewards rewards;
        CurrencySet::CurrencyType softCurrency = CurrencySet::CurrencyType::caSoftC;
        std::vector<const TeamLevel*> teamLevelUps; // told when the window closes
    };
    static ScreenPtr factory(std::shared_ptr<const Params> params);

    void onMovieLoaded() override;
    void onUpdate(float dt) override;
    void onBackPressed() override; // first all of them at once, then out
    void onDestroy() override;

private:
    MovieClipPtr createRaidResultClip(std::size_t index) const;
    void showNext();

    std::vector<RewardSet> _rewardList;
    std::size_t _shown = 0;
    std::unique_ptr<ScrollArea> _scrollArea;
    float _resultDelayTimer = 0.5f;
};

} // namespace ZOL
