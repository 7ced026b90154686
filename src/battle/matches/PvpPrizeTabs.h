// Who leads the event, what its ranks win at its end, and what the season pays for victory points on the way.
#pragma once

#include "battle/matches/PvpHubContent.h"
#include "defs/LeaderboardDefs.h"

namespace ZOL {

class PvpLeaderboardContent : public PvpHubContent {
public:
    explicit PvpLeaderboardContent(PvpHubScreen& hub);

private:
    struct Player {
        std::string name, userID;
        int rank;
        std::int64_t VP;
    };
    bool fill() override;
    void _renderPlayerItem(const Clip& row, const Player& player);
};

class PvpEventContent : public PvpHubContent {
public:
    explicit PvpEventContent(PvpHubScreen& hub);

private:
    struct EventRewardItem {
        std::int64_t rankLow, rankHigh;
        std::shared_ptr<const RewardSet> reward; // null: an unknown one
    };
    bool fill() override;
    void _renderRewardItem(const Clip& row, const EventRewardItem& item, int index);
};

class PvpMilestoneContent : public PvpHubContent {
public:
    explicit PvpMilestoneContent(PvpHubScreen& hub);

private:
    struct MilestoneRewardItem {
        bool recieved;
        std::int64_t requiredVP;
        std::shared_ptr<const RewardSet> reward; // null: an unknown one
    };
    using Milestones = std::vector<LeaderboardDefs::MileStone>;
    bool fill() override;
    void showProgress(const Milestones& milestones, std::int64_t VP);
    void _renderRewardItem(const Clip& row, const MilestoneRewardItem& item, int index);
};

} // namespace ZOL
