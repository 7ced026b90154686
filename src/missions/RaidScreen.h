// A mission that was won with three stars can be won again without a fight: for a ticket and some energy each time. The
// player chooses how often; RaidResultsScreen shows what it has brought.
#pragma once

#include "player/User.h"
#include "ui/TemplateModalScreen.h"

#include <limits>

namespace ZOL {

class ShooterCampaignDef;

class RaidScreen : public TemplateModalScreen {
    SCREEN(RaidScreen);

public:
    enum class Loop { NONE = 0, SHOOTER = 1, COMBAT = 2, Count = 3 };
    struct RaidScreenCreationParams : ScreenCreationParams {
        Loop loop = Loop::NONE;
        std::vector<std::int32_t> counts; // to choose from; none: once, ten times, and as often as the player can pay
        std::int64_t energyCost = 0;      // each time
        // Today, and on any day.
        std::int32_t attemptsLeft = std::numeric_limits<std::int32_t>::max(), attemptsADay = attemptsLeft;
        std::function<PromisePtr(std::int32_t performCount, User::RaidCallBack onEnd)> performRaid;

        void limitTo(const User::DailyAttemptsInfo& attempts);
    };
    static ScreenPtr factory(const ZOLCore::BattleCampaignDef& campaign);
    static ScreenPtr factory(const ShooterCampaignDef& campaign);

    void onMovieLoaded() override;
    void onNavFocusAdded() override;
    void onUpdate(float dt) override;

private:
    static ScreenPtr factory(RaidScreenCreationParams params);
    std::vector<std::int32_t> raidCounts() const;
    void _populateUI(const std::vector<std::int32_t>& raidCounts);
    void addRow(movie::MovieClip& list, std::int32_t count, bool isMost, float y);
    void _onRaidButton(std::int32_t performCount);
    void _onRaidComplete(bool success, const User::RaidRewards& rewardDictionary,
                         const std::vector<const TeamLevel*>& teamLevelUps);
    void enableButtons(bool enable);
    std::int64_t owned(CurrencySet::CurrencyType type) const;
    std::int64_t allowed() const; // how often tickets and the day's attempts let him
    std::int64_t payable() const; // and his energy
    CurrencySet::CurrencyType energy() const;
    CurrencySet::CurrencyType ticket() const; // one for each time

    const RaidScreenCreationParams& raid() const { return params<RaidScreenCreationParams>(); }
    struct Row {
        std::unique_ptr<Button> button;
        std::int32_t count;
    };
    std::vector<Row> _raidButtons;
    ScreenPtr syncScreen; // while the server is asked
};

} // namespace ZOL
