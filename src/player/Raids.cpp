// Missions of both campaigns: their attempts of a day, and those that are won without a fight.
#include "client/Shell.h"
#include "core/Log.h"
#include "core/Reflect.h"
#include "defs/BattleCampaignDef.h"
#include "defs/BattleDefs.h"
#include "defs/CommonDefs.h"
#include "defs/RewardContext.h"
#include "net/ServerClock.h"
#include "player/BattleCards.h"
#include "player/ShooterUser.h"
#include "player/UserManager.h"
#include "rules/BattleMissionData.h"
#include "shooter/defs/ShooterCampaignDef.h"
#include "shooter/defs/ShooterDefs.h"

#include <algorithm>

namespace ZOL {

using ZOLCore::BattleCampaignDef;
using ZOLCore::BattleDefs;

namespace {

constexpr std::int32_t kMostRaids = 999; // at once, of a mission without a daily limit

std::shared_ptr<const BattleDefs> battleDefs() { return DataDefs::data()->battleDefs; }

void _onPerformRaid(const Value& result, const RewardContext& context, const User::RaidCallBack& callback) {
    if (!result.isObject()) return Shell::onFatalError({.message = "Failed to perform raid - " + result.ToString()});
    const ASObject& reply = *result.object();
    if (reply.hasOwnProperty("fail"))
        return Shell::onFatalError({.message = "Failed to perform raid - " + reply.get("fail").ToString()});
    if (reply.hasOwnProperty("res") && reply.get("res") != Value("ok"))
        return Shell::onFatalError({.message = "Failed to perform raid - " + reply.get("res").ToString()});

    bool success = false;
    UserManager::TeamLevels levelUps;
    if (const Value& reward = reply.get("reward"); reward.isObject()) {
        UserManager::instance()->applyRewardSummary(RewardSummary(reward.object()), levelUps, &context);
        success = true;
    } else {
        Log::Error("Raid did not get a reward back from the server to apply!");
    }
    User::RaidRewards rewards;
    if (const Value& individual = reply.get("individualRewards"); individual.isObject()) {
        for (const auto& [mission, list] : *individual.object()) {
            std::vector<RewardSummary> summaries;
            if (list.isArray())
                for (const Value& summary : *list.array()) summaries.emplace_back(summary.object());
            rewards.put(std::string(mission), std::move(summaries));
            success = true;
        }
    }
    if (callback) callback(success, rewards, levelUps);
}

} // namespace

User::DailyAttemptsInfo User::getCombatDailyAttempts(const BattleCampaignDef& campaignDef) const {
    DailyAttemptsInfo info{campaignDef.dailyMaxAttempts > 0, campaignDef.dailyMaxAttempts,
                           campaignDef.dailyMaxAttempts};
    const auto record = battleMissionData[campaignDef.id];
    if (info.isDaily && record)
        info.curAttemptsLeft =
            record->getDailyAttemptAvailiable(ServerClock::getOffsetNowSecs(), info.maxAttempts, *battleDefs());
    return info;
}

std::shared_ptr<const RewardSet> User::getCurrentCampaignReward(const BattleCampaignDef& def, bool didWin) const {
    return CommonDefs::instance()->rewardDefs[campaignRewardID(def, battleMissionData, didWin)];
}

std::int32_t User::getTotalMissionsCompleted() const {
    std::int32_t won = 0;
    for (const auto& [id, record] : battleMissionData) won += record->winCount > 0;
    return won;
}

bool User::canRefreshCombatPVEAttempts(const std::string& campaignID) const {
    const auto defs = battleDefs();
    const auto mission = defs->battleCampaignsMap[campaignID];
    const auto record = battleMissionData[campaignID];
    return mission && record &&
           record->getDailyAttemptAvailiable(ServerClock::getOffsetNowSecs(), mission->dailyMaxAttempts, *defs) <= 0 &&
           dailyRefreshPrice(*record, *defs);
}

PromisePtr User::resetCombatPVEAttempts(const std::string& campaignID) {
    const DeferredPtr done = Deferred::create();
    if (campaignID.empty()) {
        Log::Error("No campaign passed for resetting battle campaign attempts");
        return done->reject();
    }
    const auto defs = battleDefs();
    const auto mission = defs->battleCampaignsMap[campaignID];
    if (!mission) {
        Log::Error("Unable to reset attempts for battle campaign " + campaignID + ". Couldn't find campaign def");
        return done->reject();
    }
    const auto record = battleMissionData[campaignID];
    if (!record ||
        record->getDailyAttemptAvailiable(ServerClock::getOffsetNowSecs(), mission->dailyMaxAttempts, *defs) > 0)
        return done->reject();
    const std::optional<std::int64_t> price = dailyRefreshPrice(*record, *defs);
    if (!price) {
        Log::Error(defs->dailyMissionRefreshHC.empty()
                       ? "Error: Battles Hard Cost Value for Purchasing Refreshes is Null. Please Check Data"
                       : "Error: Exceeded the max number of Refreshes");
        return done->reject();
    }

    CurrencySet cost;
    cost.setCurrency(CurrencySet::CurrencyType::hardC, *price);
    // A new day may have begun while he was away to buy gems.
    const auto isWanted = [=, this] { return canRefreshCombatPVEAttempts(campaignID); };
    doCostSetTransaction(CostSet::createFromCurrency(cost), isWanted)
        ->done([=] {
            const std::int64_t now = ServerClock::getOffsetNowSecs();
            Gateway::instance()->callAsUser(
                "battle/purchaseDailyMissionRefresh", {{"campaignID", campaignID}, {"clientTimeSeconds", now}},
                [](GatewayCall&, const Value& result) {
                    const char* const kFailed = "Failed to reset daily missions";
                    if (!result.isObject())
                        Shell::onFatalError({.message = kFailed});
                    else if (result.object()->hasOwnProperty("fail"))
                        Shell::onFatalError(
                            {.message = std::string(kFailed) + ' ' + result.object()->get("fail").ToString()});
                });
            record->incrementDailyRefresh(now, *defs);
            done->resolve();
        })
        ->fail([done] { done->reject(); });
    return done;
}

PromisePtr User::performRaid(const std::vector<std::string>& arrayCampaignID, std::int32_t performCount,
                             RaidCallBack callback) {
    const DeferredPtr done = Deferred::create();
    const std::int32_t count = std::max(performCount, 1);
    const std::int64_t now = ServerClock::getOffsetNowSecs();
    const auto defs = battleDefs();
    CostSet cost;
    ArrayRef accepted = ASArray::make();
    std::vector<std::shared_ptr<BattleMissionData>> records;
    for (const std::string& id : arrayCampaignID) {
        const auto mission = defs->battleCampaignsMap[id];
        if (!mission || !canRaid(*mission, battleMissionData, *defs)) return done->reject();
        const auto [counted, record] = dailyAttemptsOf(*mission, battleMissionData, *defs);
        // Missions that count together share their attempts.
        const auto claims = static_cast<std::int32_t>(std::ranges::count(records, record) + 1) * count;
        const std::int32_t available = counted->dailyMaxAttempts > 0
                                           ? record->getDailyAttemptAvailiable(now, counted->dailyMaxAttempts, *defs)
                                           : kMostRaids;
        if (available < claims) return done->reject();
        cost.appendCostSet(CostSet::multiply(counted->raidCost, std::int64_t{count}));
        accepted->push(id);
        records.push_back(record);
    }
    doCostSetTransaction(cost)
        ->done([=, this] {
            const std::int64_t paid = ServerClock::getOffsetNowSecs(); // he may have had to buy gems first
            for (const auto& record : records) record->incrementDailyAttemptCountBy(paid, count, *defs);
            ArrayRef cards = ASArray::make();
            for (const auto& [type, card] : battleCards->userCards) cards->push(type);
            Gateway::instance()->callAsUser("battle/performRaid",
                                            {{"arrayCampaignID", accepted}, {"performCount", count}, {"deck", cards}},
                                            [callback](GatewayCall&, const Value& result) {
                                                const BattleCards& owned = UserManager::cards();
                                                RewardContext context;
                                                context.cards = owned.getDeckCards(owned.getCurrentDeckID());
                                                _onPerformRaid(result, context, callback);
                                            });
            done->resolve();
        })
        ->fail([done] { done->reject(); });
    return done;
}

std::int64_t User::GetCurrentRaidTickets() {
    return currency.getCurrencySet(CommonDefs::instance()->currencyDef, ServerClock::getOffsetNowSecs())
        .caETicket()
        .val;
}

// ---- the shooter's

User::DailyAttemptsInfo ShooterUser::getDailyAttempts(const ShooterCampaignDef& campaignDef) const {
    const std::int32_t most = campaignDef.dailyMaxAttemps;
    User::DailyAttemptsInfo info{most > 0, most, most};
    const auto record = missionsData[campaignDef.id];
    if (!info.isDaily || !record) return info;
    record->startDay(ServerClock::getOffsetNowSecs(), ShooterDefs::instance()->dailyMissionUTCOffsetSeconds);
    info.curAttemptsLeft = record->left(most);
    return info;
}

PromisePtr ShooterUser::performRaid(const std::vector<std::string>& arrayCampaignID, std::int32_t performCount,
                                    User::RaidCallBack callback) {
    const DeferredPtr done = Deferred::create();
    const auto defs = ShooterDefs::instance();
    CostSet cost;
    ArrayRef accepted = ASArray::make();
    std::vector<std::shared_ptr<UserMissionData>> records;
    for (const std::string& id : arrayCampaignID) {
        const auto mission = defs->campaignMissions[id];
        if (!mission) return done->reject();
        auto record = missionsData[id];
        if (!record) record = missionsData.put(id, std::make_shared<UserMissionData>(id));
        const auto claims = static_cast<std::int32_t>(std::ranges::count(records, record) + 1) * performCount;
        const User::DailyAttemptsInfo attempts = getDailyAttempts(*mission);
        if (performCount < 1 || claims > (attempts.isDaily ? attempts.curAttemptsLeft : kMostRaids))
            return done->reject();
        cost.appendCostSet(CostSet::multiply(mission->raidCost, std::int64_t{performCount}));
        accepted->push(id);
        records.push_back(std::move(record));
    }
    UserManager::user->doCostSetTransaction(cost)
        ->done([=] {
            const std::int64_t now = ServerClock::getOffsetNowSecs(); // he may have had to buy gems first
            for (const auto& record : records) {
                record->startDay(now, defs->dailyMissionUTCOffsetSeconds);
                record->dailyCount += performCount;
            }
            Gateway::instance()->callAsUser(
                "shooter/performRaid", {{"arrayCampaignID", accepted}, {"performCount", performCount}},
                [callback](GatewayCall&, const Value& result) { _onPerformRaid(result, {}, callback); });
            done->resolve();
        })
        ->fail([done] { done->reject(); });
    return done;
}

} // namespace ZOL
