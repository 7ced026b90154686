// What the player can buy around the shooter's missions: more attempts for a day, and a weapon that was lent.
#include "client/Shell.h"
#include "defs/RewardContext.h"
#include "net/Gateway.h"
#include "player/ShooterUser.h"
#include "player/UserManager.h"
#include "shooter/defs/ShooterDefs.h"

namespace ZOL {

namespace {

CostSet hardCost(std::int64_t amount) {
    CurrencySet price;
    price.setCurrency(CurrencySet::CurrencyType::hardC, amount);
    return CostSet::createFromCurrency(price);
}

GatewayCall::CompleteCallback failsWith(const char* message) {
    return [message](GatewayCall&, const Value& result) {
        if (result.isObject() && result.object()->hasOwnProperty("fail"))
            Shell::onFatalError({.message = message + result.object()->get("fail").ToString()});
    };
}

} // namespace

// ---- a day's attempts

bool ShooterUser::canResetDailyPVEMissions(const std::string& campaignID) const {
    const auto defs = ShooterDefs::instance();
    const auto mission = defs->campaignMissions[campaignID];
    const auto record = missionsData[campaignID];
    return mission && record && mission->dailyMaxAttemps > 0 && getDailyAttempts(*mission).curAttemptsLeft == 0 &&
           std::size_t(record->dailyRefresh) < defs->dailyMissionRefreshHC.size();
}

PromisePtr ShooterUser::resetDailyPVEMissions(const std::string& campaignID) {
    const DeferredPtr done = Deferred::create();
    if (!canResetDailyPVEMissions(campaignID)) return done->reject();
    const auto record = missionsData[campaignID];
    const std::int64_t price = ShooterDefs::instance()->dailyMissionRefreshHC[std::size_t(record->dailyRefresh)];
    // A new day may have begun while he was away to buy gems.
    const auto isWanted = [=, this] { return canResetDailyPVEMissions(campaignID); };
    UserManager::user->doCostSetTransaction(hardCost(price), isWanted)
        ->done([=] {
            Gateway::instance()->callAsUser(
                "shooter/purchaseDailyMissionRefresh",
                {{"campaignID", campaignID}, {"clientTimeSeconds", ServerClock::getOffsetNowSecs()}},
                failsWith("Failed to Reset Daily PVE Missions - "));
            record->dailyRefresh++;
            done->resolve();
        })
        ->fail([done] { done->reject(); });
    return done;
}

// ---- a weapon that was lent

PromisePtr ShooterUser::purchaseTrialWeapon(const std::string& campaignDefID, std::function<bool()> isWanted) {
    const DeferredPtr done = Deferred::create();
    const auto defs = ShooterDefs::instance();
    const auto mission = defs->campaignMissions[campaignDefID];
    if (!mission || !mission->trial || !defs->getWeaponDef(mission->trial->weaponId.view()) ||
        ownsWeapon(mission->trial->weaponId.view()))
        return done->reject();
    UserManager::user->doCostSetTransaction(hardCost(mission->trial->cost), std::move(isWanted))
        ->done([=] {
            const ShooterCampaignDef::Trial& trial = *mission->trial;
            RewardSet reward;
            reward.weapons->put(
                trial.weaponId.view(),
                ASObject::make({{"xp", trial.xp}, {"evolution", trial.evo}, {"rarity", trial.rarity}, {"count", 1}}));
            const RewardContext context;
            UserManager::instance()->applyRewardSet(reward, &context);
            Gateway::instance()->callAsUser("shooter/purchaseTrialWeapon", {{"campaignDefID", campaignDefID}},
                                            failsWith("Failed to purchase trial weapon - "));
            done->resolve();
        })
        ->fail([done] { done->reject(); });
    return done;
}

// ---- the trial of the day

void ShooterUser::getRotatingTrialCampaign(DelegateGetRotatingTrialCampaign delegateGetRotatingTrialCampaign) {
    if (!delegateGetRotatingTrialCampaign) return;
    if (trialData && ServerClock::getOffsetNowSecs() < trialData->timeEndSeconds)
        return delegateGetRotatingTrialCampaign(*trialData);
    trialData.reset();
    trialCallbacks_.push_back(std::move(delegateGetRotatingTrialCampaign));
    if (std::exchange(trialDataWaitingResponce, true)) return;
    const auto answer = [](GatewayCall&, const Value& result) {
        if (const auto user = UserManager::shUser()) user->_onGetRotatingTrialCampaign(result);
    };
    const auto failed = [](GatewayCall&, const Value&) {
        const auto user = UserManager::shUser();
        if (!user) return;
        user->trialDataWaitingResponce = false;
        user->trialCallbacks_.clear(); // they ask again
    };
    Gateway::instance()->callAsUser("shooter/getRotatingTrialCampaign", {}, answer, failed);
}

void ShooterUser::_onGetRotatingTrialCampaign(const Value& result) {
    constexpr std::int64_t kAskAgain = 30; // s
    trialDataWaitingResponce = false;
    const auto callbacks = std::exchange(trialCallbacks_, {});
    const ObjectRef reply = result.isObject() ? result.as<ObjectRef>() : ASObject::make();
    const std::string kFailed = "Failed to get rotating trial campaign - ";
    if (reply->hasOwnProperty("fail")) return Shell::onFatalError({.message = kFailed + reply->get("fail").ToString()});
    if (!reply->hasOwnProperty("ret")) return;
    if (reply->get("ret") != Value("ok"))
        return Shell::onFatalError({.message = kFailed + reply->get("ret").ToString()});
    const Value& campaign = reply->get("campaign");
    trialData = {reply->getLong("end_time_seconds", 0), campaign.isText() ? campaign.ToString() : ""};
    if (trialData->campaignID.empty()) trialData->timeEndSeconds = ServerClock::getOffsetNowSecs() + kAskAgain;
    const TrialData answer = *trialData;
    for (const auto& callback : callbacks) callback(answer);
}

} // namespace ZOL
