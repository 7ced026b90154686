/*
 * Keeps a player's record of each campaign mission and works out from these records what is open,
 * won, left for today and paid next. A finished battle enters through countBattle(), which creates
 * the record when needed and raises its counts. The day's count may belong to another mission:
 * dailyAttemptsOf() leads from a grind mission to its story mission, and starsWon() and canRaid()
 * follow the same path. Day counts hold only after updateDailyAttempt() has been called for the
 * present time, which the methods that change them do first.
 */
#include "rules/BattleMissionData.h"

#include "core/EnumTable.h"
#include "core/Errors.h"
#include "core/Json.h"
#include "core/Log.h"
#include "defs/BattleCampaignDef.h"
#include "defs/BattleDefs.h"
#include "defs/RBandDef.h"
#include "rules/BattleStars.h"

#include <algorithm>

namespace ZOL {

DESCRIBE_ENUM(BattleStars, NAME(None), NAME(OneStar), NAME(TwoStar), NAME(ThreeStar));

using ZOLCore::BattleCampaignDef;
using ZOLCore::BattleDefs;
using ZOLCore::RBandStore;

// Fields that are missing read as 0, like those of a mission never played. The rubber band value
// is stored as a whole number and divided by its scale here; toObject() does the reverse.
BattleMissionData::BattleMissionData(std::string id, const ASObject& obj)
    : DayCount{obj.getLong("time", 0), obj.getInteger("count", 0), obj.getInteger("refresh", 0)},
      missionId(std::move(id)), attemptCount(obj.getInteger("attempts", 0)), winCount(obj.getInteger("wins", 0)),
      stars(static_cast<std::uint8_t>(obj.getInteger("stars", 0))),
      rband(Fix64(obj.getInteger("rband", 0)) / RBandStore::kDPScale), rbandUTime(obj.getLong("rbandut", 0)) {}

ObjectRef BattleMissionData::toObject() const {
    // Half is added so that the cast rounds to the nearest number: 250.7 becomes 251.2 and is
    // stored as 251. Without it, a value just below a whole number would lose one when saved.
    const auto thousandths = static_cast<std::int32_t>(rband * RBandStore::kDPScale + Fix64::Half);
    return ASObject::make({{"attempts", attemptCount},
                           {"wins", winCount},
                           {"stars", stars},
                           {"rband", thousandths},
                           {"rbandut", rbandUTime},
                           {"time", dailyTime},
                           {"count", dailyCount},
                           {"refresh", dailyRefresh}});
}

// ---- attempts of a day

void BattleMissionData::updateDailyAttempt(std::int64_t now, const BattleDefs& defs) {
    startDay(now, defs.dailyMissionUTCOffsetSeconds);
}

std::int32_t BattleMissionData::getDailyAttemptAvailiable(std::int64_t now, std::int32_t dailyMissionAllowed,
                                                          const BattleDefs& defs) {
    // Returns before the day is updated, so a mission without a limit leaves its record untouched.
    if (dailyMissionAllowed == 0) return 1;
    updateDailyAttempt(now, defs);
    return left(dailyMissionAllowed);
}

void BattleMissionData::incrementDailyAttemptCountBy(std::int64_t now, std::int32_t value, const BattleDefs& defs) {
    // The count can't be lowered this way, and such a call doesn't start a new day either.
    if (value <= 0) return;
    // Must come before the addition, or the new attempt would be added to an old day's count.
    updateDailyAttempt(now, defs);
    dailyCount += value;
}

void BattleMissionData::incrementDailyRefresh(std::int64_t now, const BattleDefs& defs) {
    updateDailyAttempt(now, defs);
    dailyRefresh++;
}

bool BattleMissionData::setStarValue(std::uint8_t starValue) {
    // The raw values can be compared because they grow with the stars: 2, 8, 32.
    if (starValue <= stars) return false;
    stars = starValue;
    return true;
}

// Only the first prerequisite of a grind mission counts as its story mission. If that has no
// definition, the mission stands for itself; if it has one but was never played, its definition
// comes with the grind mission's own record, which may be null too.
DailyAttempts dailyAttemptsOf(const BattleCampaignDef& mission, const BattleMissions& records, const BattleDefs& defs) {
    const DailyAttempts own{&mission, records[mission.id]};
    if (mission.mapMissionType != BattleCampaignDef::MissionType::COMBAT_GRIND || mission.prerequisitesAll.empty())
        return own;
    const std::string& story = mission.prerequisitesAll[0];
    const auto storyDef = defs.battleCampaignsMap[story];
    if (!storyDef) {
        Log::Error("Unable to find campaign def '" + story + "' for grind parent '" + mission.id +
                   "' when updating attempt count");
        return own;
    }
    if (const auto record = records[story]) return {storyDef.get(), record};
    Log::Error("Unable to find battle data for story def '" + story + "'. Using the grind mission data '" + mission.id +
               "' for attempt count");
    return {storyDef.get(), own.record};
}

// ---- what is open

bool isCompleted(const BattleCampaignDef& mission, const BattleMissions& records) {
    using Type = BattleCampaignDef::MissionType;
    // Wins don't matter for these types, so a prerequisite of such a type is never fulfilled.
    if (mission.mapMissionType == Type::COMBAT_GRIND || mission.mapMissionType == Type::QUEST_MISSION) return false;
    const auto record = records[mission.id];
    return record && record->winCount > 0;
}

bool isOpen(const BattleCampaignDef& mission, const BattleMissions& records, const BattleDefs& defs) {
    const auto isDone = [&](const std::string& id) {
        // An id without a definition counts as not done, which keeps the mission closed if it is
        // in prerequisitesAll.
        const auto before = defs.battleCampaignsMap[id];
        return before && isCompleted(*before, records);
    };
    return std::ranges::all_of(mission.prerequisitesAll, isDone) &&
           (mission.prerequisitesAny.empty() || std::ranges::any_of(mission.prerequisitesAny, isDone));
}

// ---- battles

std::vector<ZOLCore::UnitClassIdentifier> presetDeckOf(const BattleCampaignDef& mission) {
    std::vector<ZOLCore::UnitClassIdentifier> deck;
    for (const std::string& entry : mission.presetDeck) {
        const Value card = Json::decode(entry);
        if (!card.isObject()) throw FormatError("Failed to parse preset deck json:\n" + entry);
        const ASObject& fields = *card.object();
        // An entry without an id is left out without an error; only one that isn't an object stops
        // the reading.
        if (!fields.get("id").isNull())
            deck.emplace_back(Text(fields.get("id").ToString()), fields.getInteger("evolution", 0),
                              fields.getInteger("level", 0), fields.getInteger("rarity", 0));
    }
    return deck;
}

// Until the first win the store's global value applies, afterwards the mission's own. A value last
// set before the store's reset time counts as 0, so a reset works without changing any record.
Fix64 rubberBandOf(const BattleCampaignDef& mission, const BattleMissions& records, const ZOLCore::RBandStore& store) {
    if (!mission.rubberBand) return {};
    const auto record = records[mission.id];
    if (!record || record->winCount < 1) return store._rbandGlobal;
    return record->rbandUTime >= store._rbandResetTime ? record->rband : Fix64();
}

std::int32_t countStars(std::uint8_t stars) {
    // A value that is none of the three, such as 3, counts as no stars.
    switch (static_cast<BattleStars>(stars)) {
    case BattleStars::OneStar: return 1;
    case BattleStars::TwoStar: return 2;
    case BattleStars::ThreeStar: return 3;
    default: return 0;
    }
}

std::uint8_t starsWon(const BattleCampaignDef& mission, const BattleMissions& records, const BattleDefs& defs) {
    const auto starsOf = [&](const std::string& id) { return records[id] ? records[id]->stars : std::uint8_t(0); };
    // For a mission that counts for itself both are the same; for a grind mission the better of
    // its own stars and its story mission's is taken.
    return std::max(starsOf(mission.id), starsOf(dailyAttemptsOf(mission, records, defs).def->id));
}

bool canRaid(const BattleCampaignDef& mission, const BattleMissions& records, const BattleDefs& defs) {
    // The record asked for is that of the mission it counts with, so a grind mission's own record
    // isn't enough when the story mission was never played.
    return records[dailyAttemptsOf(mission, records, defs).def->id] &&
           starsWon(mission, records, defs) >= BattleMissionData::kStarsRequiredForRaid;
}

void countBattle(const std::string& missionId, bool won, std::uint8_t stars, std::int64_t now, BattleMissions& records,
                 const BattleDefs& defs) {
    std::shared_ptr<BattleMissionData> record = records[missionId];
    if (!record) {
        record = records.put(missionId, std::make_shared<BattleMissionData>(missionId));
        // Starts the new record in the present day instead of at time 0.
        record->dailyTime = now;
    }
    record->attemptCount++;
    // A lost battle counts only as an attempt: it uses up none of the day's limit and leaves wins
    // and stars alone.
    if (!won) return;
    record->winCount++;
    record->setStarValue(stars);
    if (const auto mission = defs.battleCampaignsMap[missionId])
        dailyAttemptsOf(*mission, records, defs).record->incrementDailyAttemptCountBy(now, 1, defs);
    else
        Log::Error("Unable to find campaign def '" + missionId + "' - Could not increment mission wins");
}

void skipMission(const std::string& missionId, std::int64_t now, BattleMissions& records, const BattleDefs& defs) {
    const auto mission = defs.battleCampaignsMap[missionId];
    const std::shared_ptr<BattleMissionData> record = records[missionId];
    if (!mission || (record && record->winCount > 0)) return;
    // Counted before the earlier missions are visited, so that missions that ask for each other
    // end the recursion: the second visit finds a win and returns.
    countBattle(missionId, true, static_cast<std::uint8_t>(BattleStars::OneStar), now, records, defs);
    // Only prerequisitesAll is followed. A mission already won ends its branch, and what comes
    // before it isn't looked at.
    for (const std::string& earlier : mission->prerequisitesAll) skipMission(earlier, now, records, defs);
}

std::string campaignRewardID(const BattleCampaignDef& mission, const BattleMissions& records, bool didWin) {
    const std::vector<std::string>& ids = didWin ? mission.arrayRewardID : mission.arrayFailRewardID;
    if (ids.empty()) return "";
    const std::shared_ptr<BattleMissionData> record = records[mission.id];
    const std::size_t wins = record && record->winCount > 0 ? static_cast<std::size_t>(record->winCount) : 0;
    // With 3 ids and 4 wins this is ids[1]. Since countBattle() raises the wins, the reward for a
    // battle has to be looked up before that battle is counted.
    return ids[wins % ids.size()];
}

// Looks at the record as it stands, so updateDailyAttempt() has to come first on a new day.
std::optional<std::int64_t> dailyRefreshPrice(const BattleMissionData& record, const BattleDefs& defs) {
    const std::vector<std::int64_t>& prices = defs.dailyMissionRefreshHC;
    const auto bought = static_cast<std::size_t>(record.dailyRefresh);
    // The number already bought is the index of the next price: with 3 prices, the third purchase
    // costs prices[2] and a fourth has no price.
    return bought < prices.size() ? std::optional(prices[bought]) : std::nullopt;
}

} // namespace ZOL
