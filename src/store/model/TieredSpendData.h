// The event that pays those who spend gems: how far the player has come, what the next step brings, how long it runs.
// The server keeps his score on a leaderboard, whose milestones are the steps.
#pragma once

#include "defs/LeaderboardDefs.h"
#include "defs/RewardSet.h"
#include "player/LeaderboardManager.h"

#include <optional>
#include <string>
#include <vector>

namespace ZOL {

class TieredSpendData {
public:
    using MileStone = LeaderboardDefs::MileStone;
    static constexpr const char* kLeaderboardGroup = LeaderboardDefs::kGroup_TieredSpender;

    // The one in which the player takes part. None when there is none, or it has no steps.
    static std::optional<TieredSpendData> factory();
    static std::optional<TieredSpendData> factory(std::string_view leaderboardID);

    const std::vector<MileStone>& Milestones() const { return _leaderboardDef->milestone; }
    std::int64_t CurrentSpend() const;
    std::vector<std::int64_t> EventTiers() const;  // what each takes
    std::size_t CurrentTier() const;               // the first that isn't reached; their number when all are
    const MileStone& CurrentTierMilestone() const; // the last when all are reached
    float CurrentTierPercent() const;              // 0 to 1 on the way from the last one
    std::int64_t SpendToNextTier() const { return SpendToTier(CurrentTierMilestone()); }
    std::int64_t SpendToTier(const MileStone& milestone) const;
    const MileStone* NextMilestone(const MileStone& current) const; // null after the last
    // For an unknown one the first.
    const MileStone& MilestoneIDToMilestone(std::string_view milestoneID) const;
    std::int64_t EventMaxSpend() const { return Milestones().back().req; }
    bool HasReached(const MileStone& milestone) const { return CurrentSpend() >= milestone.req; }

    static RewardSet MilestoneReward(const MileStone& milestone);
    static RewardSet::ContentItem RewardMainItem(const RewardSet& set); // its first thing
    RewardSet::ContentItem CurrentTierMainReward() const {
        return RewardMainItem(MilestoneReward(CurrentTierMilestone()));
    }

    std::int64_t TimeLeft() const; // s; not above 0 once it has ended
    std::string_view id() const { return _leaderboardData->id; }

private:
    LeaderboardManager::LeaderboardData* _leaderboardData = nullptr; // the manager's own: a new score shows at once
    std::shared_ptr<const LeaderboardDefs::Leaderboard> _leaderboardDef;
};

} // namespace ZOL
