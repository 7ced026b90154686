#include "store/model/TieredSpendData.h"

#include "core/Log.h"
#include "defs/CommonDefs.h"
#include "net/ServerClock.h"

#include <algorithm>

namespace ZOL {

std::optional<TieredSpendData> TieredSpendData::factory() {
    const auto* data = LeaderboardManager::instance()->getLeaderboardDataByGroup(kLeaderboardGroup);
    return data ? factory(data->id) : std::nullopt;
}

std::optional<TieredSpendData> TieredSpendData::factory(std::string_view leaderboardID) {
    const auto* board = LeaderboardDefs::instance()->leaderboards.find(leaderboardID);
    TieredSpendData event;
    event._leaderboardData = LeaderboardManager::instance()->getLeaderboardData(leaderboardID);
    if (!board || !event._leaderboardData || (*board)->milestone.empty()) return std::nullopt;
    event._leaderboardDef = *board;
    return event;
}

std::int64_t TieredSpendData::CurrentSpend() const {
    const ObjectRef& entry = _leaderboardData->userEntry;
    if (!entry) return 0;
    // The event begins anew while he plays: until the server says so, his entry is that of the last time.
    const std::int64_t began = StoreDefs::getDayOpenTime(_leaderboardDef->time, ServerClock::getOffsetNowSecs()) * 1000;
    return entry->getLong("t", began) < began ? 0 : entry->getLong(LeaderboardManager::kParam_Score, 0);
}

std::vector<std::int64_t> TieredSpendData::EventTiers() const {
    std::vector<std::int64_t> tiers;
    for (const MileStone& milestone : Milestones()) tiers.push_back(milestone.req);
    return tiers;
}

std::size_t TieredSpendData::CurrentTier() const {
    const auto next = std::ranges::find_if(Milestones(), [this](const auto& one) { return !HasReached(one); });
    return std::size_t(next - Milestones().begin());
}

const TieredSpendData::MileStone& TieredSpendData::CurrentTierMilestone() const {
    return Milestones()[std::min(CurrentTier(), Milestones().size() - 1)];
}

float TieredSpendData::CurrentTierPercent() const {
    const std::size_t tier = CurrentTier();
    if (tier >= Milestones().size()) return 1;
    const std::int64_t low = tier > 0 ? Milestones()[tier - 1].req : 0, high = Milestones()[tier].req;
    return float(CurrentSpend() - low) / float(high - low);
}

std::int64_t TieredSpendData::SpendToTier(const MileStone& milestone) const {
    return std::clamp<std::int64_t>(milestone.req - CurrentSpend(), 0, std::max<std::int64_t>(0, milestone.req));
}

const TieredSpendData::MileStone* TieredSpendData::NextMilestone(const MileStone& current) const {
    const auto found = std::ranges::find(Milestones(), current.id, &MileStone::id);
    return found == Milestones().end() || found + 1 == Milestones().end() ? nullptr : &*(found + 1);
}

const TieredSpendData::MileStone& TieredSpendData::MilestoneIDToMilestone(std::string_view milestoneID) const {
    const auto found =
        std::ranges::find_if(Milestones(), [&](const MileStone& milestone) { return milestone.id == milestoneID; });
    if (found != Milestones().end()) return *found;
    Log::Warn("The given milestone ID does not exist");
    return Milestones().front();
}

RewardSet TieredSpendData::MilestoneReward(const MileStone& milestone) {
    const auto* reward = CommonDefs::instance()->rewardDefs.find(milestone.id.view());
    if (!reward) Log::Warn("No reward in this milestone provided, no rewardset to return");
    return reward ? **reward : RewardSet();
}

RewardSet::ContentItem TieredSpendData::RewardMainItem(const RewardSet& set) {
    RewardSet::ContentItem main;
    const auto takeFirst = [&main](const RewardSet::ContentItem& item) {
        if (item.type == RewardSet::RewardType::UNKNOWN) return true;
        main = item;
        return false;
    };
    set.walkContent(CommonDefs::instance()->rewardTables, takeFirst, false);
    return main;
}

std::int64_t TieredSpendData::TimeLeft() const {
    const std::int64_t now = ServerClock::getOffsetNowSecs();
    return StoreDefs::getCloseTime(_leaderboardDef->time, now) - now;
}

} // namespace ZOL
