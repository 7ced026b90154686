// How far the player got in the missions of the combat campaign, and how often he may still play them today. Client and
// server keep the same records and count by the same rules. All times are whole seconds of the server's clock.
#pragma once

#include "core/ASMap.h"
#include "core/ASObject.h"
#include "core/Fix64.h"
#include "core/Namespaces.h"
#include "defs/UnitClassIdentifier.h"
#include "rules/DayCount.h"

#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace ZOLCore {
class BattleCampaignDef;
class BattleDefs;
class RBandStore;
} // namespace ZOLCore

namespace ZOL {

class BattleMissionData : public DayCount {
public:
    static constexpr std::uint8_t kStarsRequiredForRaid = 32; // three

    explicit BattleMissionData(std::string id) : missionId(std::move(id)) {}
    BattleMissionData(std::string id, const ASObject& obj);
    ObjectRef toObject() const;

    // A day begins where the battle definitions say. The first look at the record on a new day starts its counts anew.
    void updateDailyAttempt(std::int64_t now, const ZOLCore::BattleDefs& defs);
    // Each refresh that was bought gives a whole day's attempts more. Without a limit (0) there is always one.
    std::int32_t getDailyAttemptAvailiable(std::int64_t now, std::int32_t dailyMissionAllowed,
                                           const ZOLCore::BattleDefs& defs);
    void incrementDailyAttemptCountBy(std::int64_t now, std::int32_t value, const ZOLCore::BattleDefs& defs);
    void incrementDailyRefresh(std::int64_t now, const ZOLCore::BattleDefs& defs);

    bool setStarValue(std::uint8_t starValue); // never lowers it; whether it was raised

    std::string missionId;
    std::int32_t attemptCount = 0, winCount = 0;
    std::uint8_t stars = 0; // the best BattleState::Stars value
    Fix64 rband;
    std::int64_t rbandUTime = 0;
};

using BattleMissions = ASMap<std::string, std::shared_ptr<BattleMissionData>>; // by mission

// Missions that can be played again and again never count as completed.
bool isCompleted(const ZOLCore::BattleCampaignDef& mission, const BattleMissions& records);
// Whether those before it are completed.
bool isOpen(const ZOLCore::BattleCampaignDef& mission, const BattleMissions& records, const ZOLCore::BattleDefs& defs);

// How much easier or harder its next battle is made, after those that the player has won and lost.
Fix64 rubberBandOf(const ZOLCore::BattleCampaignDef& mission, const BattleMissions& records,
                   const ZOLCore::RBandStore& store);

// The cards that it lends to the player; none: his own. A damaged list is a FormatError.
std::vector<ZOLCore::UnitClassIdentifier> presetDeckOf(const ZOLCore::BattleCampaignDef& mission);

// Whose daily limit a mission has, and where its attempts are counted: a grind mission shares its story mission's.
struct DailyAttempts {
    const ZOLCore::BattleCampaignDef* def;
    std::shared_ptr<BattleMissionData> record; // null: never played
};
DailyAttempts dailyAttemptsOf(const ZOLCore::BattleCampaignDef& mission, const BattleMissions& records,
                              const ZOLCore::BattleDefs& defs);

// Of a BattleState::Stars value: 0 to 3.
std::int32_t countStars(std::uint8_t stars);

// The best BattleState::Stars value, there or on the mission that it counts with.
std::uint8_t starsWon(const ZOLCore::BattleCampaignDef& mission, const BattleMissions& records,
                      const ZOLCore::BattleDefs& defs);

// Whether it can be won without a fight: with three stars.
bool canRaid(const ZOLCore::BattleCampaignDef& mission, const BattleMissions& records, const ZOLCore::BattleDefs& defs);

// Counts a battle that has ended.
void countBattle(const std::string& missionId, bool won, std::uint8_t stars, std::int64_t now, BattleMissions& records,
                 const ZOLCore::BattleDefs& defs);

// For developers: as if the mission had been won with one star, and before it all that it asks for.
void skipMission(const std::string& missionId, std::int64_t now, BattleMissions& records,
                 const ZOLCore::BattleDefs& defs);

// The reward set that the next battle pays: they take turns with each win. Empty: none.
std::string campaignRewardID(const ZOLCore::BattleCampaignDef& mission, const BattleMissions& records, bool didWin);

// In hard currency; none when no more can be bought today.
std::optional<std::int64_t> dailyRefreshPrice(const BattleMissionData& record, const ZOLCore::BattleDefs& defs);

} // namespace ZOL
