// What the store's changing groups have for the player, and purchases.
//     user.store->purchaseItem("combat", "crate", "ca", 1)
//         ->done([](const std::shared_ptr<Store::PurchaseResult>& bought) { ... })
//         ->fail([](const std::string& why) { ... });
#pragma once

#include "core/ASMap.h"
#include "core/Joint.h"
#include "core/Listeners.h"
#include "core/Promise.h"
#include "core/Reflected.h"
#include "defs/StoreDefs.h"
#include "net/Gateway.h"
#include "player/ServerNews.h"
#include "store/model/InAppPurchaseManager.h"

#include <memory>
#include <string>
#include <vector>

namespace ZOL {

class Store : public std::enable_shared_from_this<Store> {
public:
    class StoreGroupData {
    public:
        std::string group;
        ASMap<std::string, std::int64_t> items; // how many of each are left
        std::int64_t refreshed = 0;             // when the opening began that they are for, ms
        std::int32_t rotation = 0;
        std::int64_t created = 0;

        REFLECTED(StoreGroupData);
    };
    using GroupDataRef = std::shared_ptr<StoreGroupData>;
    struct PurchaseResult {
        RewardSummary reward;
        std::vector<std::string> newItems; // cards that he didn't have before
    };

    static void connect(); // with the login, the server's news and the data, once

    void init(const ASObject& data); // the login's, and what is new of them later
    void onUpdate(float dt);         // with each frame
    // Whoever shows goods or prices shows them anew: others have come, a day has ended, something was bought, or the
    // player's new team level changes what he pays.
    Listeners<> onChanged;

    // Until the group's opening ends; 1 for a group that never closes.
    static std::int64_t getTimeRemaining(const StoreGroupData& groupData, const StoreGroup& groupDef,
                                         std::int64_t currentTimeSecs);
    // The same for what the player has of the group, from now on. 0: nothing.
    std::int64_t secondsLeft(const StoreGroup& group) const;
    static bool storeGroupAvailable(const StoreGroupData& groupData, const StoreGroup& groupDef,
                                    std::int64_t currentTimeSecs) {
        return getTimeRemaining(groupData, groupDef, currentTimeSecs) > 0;
    }
    // The item as the player's tests change it: with the price that he reads and pays. Null for an unknown one.
    static StoreDefs::ItemRef itemFor(std::string_view itemID);
    static bool costsTheSame(const StoreItem& item); // as when it was taken from itemFor

    // Resolved with a PurchaseResult, rejected with a text. A notice means: paid, and the server draws what it is.
    // `loop` names the screen's mode for the server's records.
    PromisePtr purchaseItem(const std::string& groupID, const std::string& itemID, const std::string& loop,
                            std::int32_t multiplier);

    // What was paid for when the game last ended, but not confirmed. Once the game data is there.
    void handlePendingTransactions();

    ASMap<std::string, GroupDataRef> groups;

private:
    using State = InAppPurchaseManager::Transaction_State;

    struct Order {
        GatewayCallPtr call;
        std::string group, item;
        std::int32_t count;
    };

    void onNews(const ASObject& data);
    void tellChange();
    const char* reasonAgainst(const StoreGroup& group, const std::string& itemID, std::int32_t multiplier) const;
    void takeFromStock(const StoreGroup& group, const std::string& itemID, std::int32_t count);
    void onPaid(const StoreGroup& group, const StoreItem& item, const std::string& loop, std::int32_t multiplier,
                const DeferredPtr& purchase);
    static void creditAtOnce(const RewardSet& reward, const DeferredPtr& purchase);
    static void creditFromReply(const Value& reply, const DeferredPtr& purchase);
    void handleIAPTransaction(State state, const ObjectRef& result, const StoreDefs::ItemRef& item,
                              const DeferredPtr& purchase, bool pendingTrans);
    void onPurchasedIAP(const StoreDefs::ItemRef& item, const ObjectRef& result, bool pendingTrans,
                        const DeferredPtr& purchase);
    static void onIAPSuccess(const Value& reply, const std::string& transactionID, const StoreItem& item,
                             const DeferredPtr& purchase);

    std::vector<Order> _orders;   // the last ones
    std::int64_t _nextChange = 0; // s: when other groups open
    const TeamLevel* _level = nullptr;
    ServerNews _news; // of what they have
};

} // namespace ZOL
