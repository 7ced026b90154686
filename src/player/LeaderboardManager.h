// Where the player stands in the leaderboards, and who leads them. The server adds news to any of its replies; what the
// player has won is credited at once, and told to him when his screen is free.
#pragma once

#include "client/VexoSingleton.h"
#include "core/ASArray.h"
#include "core/ASMap.h"
#include "core/Joint.h"
#include "core/Listeners.h"
#include "core/Promise.h"
#include "defs/RewardSet.h"

#include <memory>
#include <string>
#include <vector>

namespace ZOL {

using namespace QuenCore;

// For the window that tells of a prize: either the final rank, or the milestones reached.
struct LeaderboardPrize {
    std::string leaderboardID;
    std::string heading; // a text's key
    RewardSet reward;
    std::int64_t rank = -1;
    std::vector<std::string> milestones;
};

class LeaderboardManager : public ClientCore::VexoSingleton<LeaderboardManager> {
public:
    static constexpr const char *kParam_Score = "score", *kParam_Time = "t", *kParam_Name = "n",
                                *kParam_Milesone = "ms";

    // Entries also have "group" (the leaderboard's id, "_", and which one), "id" (the player's), "range" and "rank".
    struct LeaderboardData {
        std::string id;
        ObjectRef userEntry;          // the player's own; null: he has none
        std::int64_t selfUpdated = 0; // server time, ms
        ArrayRef topResults;          // as last fetched, or null
        std::int64_t topUpdated = 0;
        Listeners<const LeaderboardData&> onLeaderboardUpdated;
    };

    // When the player's screen is free.
    inline static Joint<void(const LeaderboardPrize&)> showPrize{"LeaderboardManager.showPrize"};
    // Reached in a leaderboard of the store.
    inline static Joint<void(const std::string& leaderboardID, const ArrayRef& milestoneIDs)> onSpendingMilestones{
        "LeaderboardManager.onSpendingMilestones"};

    void Init() override;
    void init(const ArrayRef& userEntries); // with those of the login, or null; once the definitions are there

    LeaderboardData* getLeaderboardData(std::string_view id) const; // null for an unknown one
    // The first one of the group in which the player has an entry.
    LeaderboardData* getLeaderboardDataByGroup(std::string_view group) const;
    std::int32_t getLeaderboardPlace(std::string_view userID, std::string_view id) const; // in the top list; or −1
    float getLeaderboardRange(std::string_view id) const;                                 // the player's; or −1

    // ---- asks the server. Promises resolve with what it sends; when the call fails they stay pending.
    void getLeaderboardEntries();
    void getLeaderboardEntry(const std::string& leaderboard);
    PromisePtr getLeaderboardTopEntries(const std::string& leaderboard, std::int32_t entries);
    PromisePtr getLeaderboardRange(const std::string& leaderboard, double minVal, double maxVal);
    PromisePtr getLeaderboardRanges(const std::vector<std::string>& users, const std::string& leaderboard);

    void updateUserEntries(const ASArray& entries);
    void updateUserEntry(const ObjectRef& entry);
    static std::string extractLeaderboardID(std::string_view fullKey); // empty when it names none

    Listeners<const std::string&, const ASObject&> onLeaderboardMilestone; // the board, and what was reached

private:
    void _extraLeaderData(const ASObject* data);
    void _extraMilestoneData(const ASObject* data);
    void _onLeaderRewards(const ASObject* data);
    void onTieredSpenderMilestone(const std::string& id, const ASObject& entry);
    void onPVPTieredSpenderMilestone(const std::string& id, const ASObject& entry);

    bool _userInited = false;
    ASMap<std::string, std::shared_ptr<LeaderboardData>> _leaderboardData;
};

} // namespace ZOL
