// The tables in which players are ranked by a score: when each runs, what its ranks win, and what is reached on the
// way.
#pragma once

#include "defs/ConditionChecksTest.h"
#include "defs/SharedDefs.h"
#include "defs/StoreDefs.h"

#include <memory>
#include <string>
#include <vector>

namespace ZOL {

class LeaderboardDefs : public SharedDefs<LeaderboardDefs> {
public:
    static constexpr const char *kGroup_TieredSpender = "tiered_spender", *kGroup_CAPVPVP = "ca_pvp_vp",
                                *kGroup_CAPVMilestone = "ca_pvp_milestone";

    class RewardSegment {
    public:
        Text id;                // the reward
        std::int64_t count = 0; // the last rank that gets it; the next segment begins after it

        REFLECTED(RewardSegment);
    };
    class MileStone {
    public:
        Text id;              // the reward
        std::int64_t req = 0; // the score that it takes

        REFLECTED(MileStone);
    };
    class Leaderboard {
    public:
        Text id;
        TimeWindow time; // it runs again and again
        std::vector<RewardSegment> rewards;
        std::vector<MileStone> milestone;
        Text group;
        std::int32_t order = 0;
        double inc = 0, max = 0;
        std::vector<std::string> conditions;

        REFLECTED(Leaderboard);
    };
    class Conditions {
    public:
        Text id, type;
        double mult = 1;
        std::vector<ConditionChecksTest> tests;

        REFLECTED(Conditions);
    };

    void setFromJSONObject(const ASObject& jsonObj);

    ASMap<std::string, std::shared_ptr<Leaderboard>> leaderboards;
    ASMap<std::string, std::shared_ptr<Conditions>> conditions;

    REFLECTED(LeaderboardDefs);
};

} // namespace ZOL
