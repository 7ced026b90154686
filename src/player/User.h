// The client's copy of one player. Here are the identity and the balances; the layers above own the rest of the record.
#pragma once

#include "core/ASArray.h"
#include "core/Joint.h"
#include "core/Listeners.h"
#include "core/Promise.h"
#include "core/Reflected.h"
#include "defs/CostSet.h"
#include "defs/CurrencyData.h"
#include "defs/RBandDef.h"
#include "defs/RewardSet.h"
#include "defs/TeamLevel.h"
#include "player/ClientSession.h"

#include <functional>
#include <memory>
#include <set>
#include <string>
#include <vector>

namespace ZOLCore {
class BattleCampaignDef;
}

namespace ZOL {

class BattleCards;
class BattleLog;
class BattleMissionData;
class BattlePVPEvent;
class BattleUserStore;
class CityContext;
class Inventory;
class Quests;
class ShooterUser;
class Store;

// What can be spent. Transactions change this copy alone: the caller tells the server once the promise resolves, which
// is before the call returns, unless something is missing and the player is asked to buy it.
class UserData : public std::enable_shared_from_this<UserData> {
public:
    // Whether the balances would bear this now.
    bool hasEnoughCurrency(const CurrencySet& cs) const;
    bool hasEnoughItems(const ASObject& items) const; // name → count
    bool canAffordCostSet(const CostSet& costSet, bool ignoreCurrency) const;

    PromisePtr addCurrencyTransaction(const CurrencySet& cs) { return doCurrencyTransaction(cs, false, false); }
    PromisePtr subtractCurrencyTransaction(const CurrencySet& cs) { return doCurrencyTransaction(cs, true, true); }
    // With `failOnZero` no balance may go below zero; rejected when the player buys nothing, or spends some of what was
    // missing on something else: then he asks again for what he still wants.
    PromisePtr doCurrencyTransaction(const CurrencySet& cs, bool subtract, bool failOnZero);
    // Currencies, then items. `isWanted` is asked last, as the player may have done the same while he was buying
    // currency: if not, he keeps what it would have cost.
    PromisePtr doCostSetTransaction(const CostSet& costSet, std::function<bool()> isWanted = {});

    // Offers to buy what is missing. Resolved when the player has done so.
    inline static Joint<PromisePtr(const CurrencySet::Currency& missing)> offerMissingFunds{
        "UserData.offerMissingFunds", [](const auto&) -> PromisePtr { return Deferred::create()->reject(); }};
    static Listeners<> onCurrencyChanged;

    std::shared_ptr<Inventory> inventory; // null until postInit
    ZOLCore::CurrencyData currency;
    std::shared_ptr<Quests> quests;

private:
    CurrencySet _spent; // since the login
};

class User : public UserData {
public:
    User();

    // For the parts of the record that higher layers own: once the game data is there.
    inline static Joint<void(User&)> onPostInit{"User.onPostInit"};

    void initData(const ObjectRef& obj);
    void postInit();

    // The linked account's id where there is one: this is what the server knows the player by.
    const std::string& userID() const { return _linkedID.empty() ? _userID : _linkedID; }
    std::int64_t teamXP() const { return currency.getStaticCurrencySet().teamXP().val; }
    const TeamLevel* getTeamLevel() const;  // null before the common settings are read
    std::int32_t getTeamLevelAsInt() const; // as players see it, from 1

    void setCityMetaScore(std::int64_t score);
    void setShooterMetaScore(std::int64_t score);
    void setCombatMetaScore(std::int64_t score);
    std::int64_t getScaledCityMetaScore() const;
    std::int64_t getScaledShooterMetaScore() const;
    std::int64_t getScaledCombatMetaScore() const;

    // One-time flags, each with the second in which it was set.
    void addCookie(std::string_view cookie);
    ObjectRef getCookies() const { return cookies; }
    std::string getClanID() const { return clanID; }
    bool hasCookie(std::string_view cookie) const { return cookies->hasOwnProperty(cookie); }

    // The last request for a review is less than two days old.
    bool reviewRequestIsCooling() const;

    bool hasSeenPopup(std::string_view popupId) const { return seenPopups->contains(popupId); }
    void addSeenPopup(const std::string& popupId); // tells the server

    // ---- missions of the card campaign
    struct DailyAttemptsInfo {
        bool isDaily = false; // has a daily limit
        std::int32_t maxAttempts = 0, curAttemptsLeft = 0;
    };
    DailyAttemptsInfo getCombatDailyAttempts(const ZOLCore::BattleCampaignDef& campaignDef) const;
    // What the next battle there pays; null: nothing.
    std::shared_ptr<const RewardSet> getCurrentCampaignReward(const ZOLCore::BattleCampaignDef& def, bool didWin) const;
    std::int32_t getTotalMissionsCompleted() const;                        // that were won at least once
    bool canRefreshCombatPVEAttempts(const std::string& campaignID) const; // for hard currency
    PromisePtr resetCombatPVEAttempts(const std::string& campaignID);

    using RaidRewards = ASMap<std::string, std::vector<RewardSummary>>; // by mission, one for each time
    using RaidCallBack = std::function<void(bool success, const RaidRewards& rewards,
                                            const std::vector<const TeamLevel*>& teamLevelUps)>;
    // Wins missions without a fight, each so many times. All or none; resolved when the raid is under way.
    PromisePtr performRaid(const std::vector<std::string>& arrayCampaignID, std::int32_t performCount,
                           RaidCallBack callback);
    std::int64_t GetCurrentRaidTickets(); // with what has grown by now

    std::string _userID, _linkedID;
    std::string name;
    std::int64_t installTime = 0;
    ObjectRef cookies = ASObject::make();
    std::string clanID; // empty: in no clan
    std::int32_t vipLvl = 0;
    std::set<std::string> newCards; // gained and not looked at yet
    ObjectRef lastBattleData;
    ObjectRef serverObj; // the whole login record, for postInit
    ObjectRef attribution = ASObject::make();
    std::string initialLoop = "unknown";
    std::int64_t lastReviewRequest = 0; // s
    ArrayRef seenPopups = ASArray::make();
    std::int64_t lastLogin = -1;
    double usdSpent = 0;
    std::int64_t caMetaScore = 0, csMetaScore = 0, shMetaScore = 0, totalMetaScore = 0;
    ClientSession clientSession;
    ZOLCore::RBandStore rbandStore;

    // ---- the layers' own
    std::shared_ptr<ShooterUser> shUser;
    std::shared_ptr<BattleLog> battleLog;     // null before the login
    std::shared_ptr<BattleCards> battleCards; // null until postInit unless the login brought cards and store
    std::shared_ptr<BattleUserStore> battleUserStore;
    ASMap<std::string, std::shared_ptr<BattleMissionData>> battleMissionData; // by campaign mission
    std::shared_ptr<BattlePVPEvent> battlePvpEvent;
    std::shared_ptr<CityContext> cityContext; // null until postInit
    std::shared_ptr<Store> store;

    REFLECTED(User);

private:
    void _evalTotalMetaScore();
};

} // namespace ZOL
