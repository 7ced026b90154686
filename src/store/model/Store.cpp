/*
 * Keeps what is left for the player in the store's changing groups, and carries a purchase from
 * the first check to the reward. The login fills the stock, later data from the server replaces
 * it, and unconfirmed payments are taken up once the store is filled. A purchase is checked, paid
 * in the game's currency or through the platform, taken from stock and reported to the server.
 * Rewards that need no draw are credited at once, others from the server's reply; the purchase's
 * promise, once resolved, keeps that reply from crediting them again.
 */
#include "store/model/Store.h"

#include "client/Shell.h"
#include "core/Log.h"
#include "core/Reflect.h"
#include "core/WhileAlive.h"
#include "net/ServerClock.h"
#include "player/AnalyticsManager.h"
#include "player/ConditionChecks.h"
#include "player/NewCards.h"
#include "player/UserManager.h"
#include "rules/StoreStock.h"
#include "store/model/StoreInfoUtil.h"

namespace ZOL {

namespace {

constexpr const char* kExtraCall_Store = "storeData";

// Null when there is no content under the item's id. The reward belongs to StoreDefs; the caller
// only borrows it.
const RewardSet* contentOf(const StoreItem& item) {
    const auto content = StoreDefs::instance()->content[item.content.view()];
    return content ? &content->reward : nullptr;
}

// Lists what is new before it is his.
void give(const RewardSummary& reward, const DeferredPtr& purchase) {
    const auto result =
        std::make_shared<Store::PurchaseResult>(Store::PurchaseResult{reward, newCardsIn(reward.allRewards())});
    // Applied before the promise is resolved, so whoever waits for it finds the reward already
    // with the player.
    UserManager::instance()->applyRewardSummary(reward, nullptr);
    purchase->resolve(result);
}

bool hasFailed(const Value& reply) {
    // A reply that isn't an object, or that has no "fail", counts as a success.
    if (!reply.isObject() || !reply.object()->hasOwnProperty("fail")) return false;
    Shell::onFatalError({.message = "failed to purchase item: " + reply.object()->get("fail").ToString()});
    return true;
}

} // namespace

void Store::connect() {
    User::onPostInit.add([](User& user) {
        user.store = std::make_shared<Store>();
        const Value& data = user.serverObj->get("store");
        // Without store data init still runs, on an empty object, because it also sets the next
        // change and the team level that onUpdate compares with.
        user.store->init(data.isObject() ? *data.object() : *ASObject::make());
        const auto onNews = [store = user.store.get()](const ASObject* data) {
            if (data) store->onNews(*data);
        };
        // The delegate has only a raw pointer to the store, so it is tied to the store's life and
        // doesn't prolong it.
        Gateway::instance()->addExtraCallDelegate(kExtraCall_Store, whileAlive(user.store.get(), onNews));
        user.store->handlePendingTransactions();
    });
    // Answers which items are in the store now, as an object with their ids. The walk below calls
    // Store::itemFor, whose tests can lead back to this same question, so an inner call gets the
    // empty object instead of recursing without end.
    ConditionChecks::storeItem = [isAsked = false]() mutable {
        const ObjectRef sold = ASObject::make();
        if (isAsked) return Value(sold); // for an item of these: it can't depend on itself
        // Clears the flag on the way out, after an exception too. If it stayed set, later
        // questions would get the empty object as well.
        const struct Asking {
            bool& flag;
            ~Asking() { flag = false; }
        } asking{isAsked = true};
        StoreInfoUtil::WalkStoreGroups(
            HubLoop::Global,
            [&sold](const StoreDefs::ItemRef& item) {
                sold->put(item->id, true);
                return true;
            },
            true, true, true, true);
        return Value(sold);
    };
}

void Store::init(const ASObject& data) {
    groups.clear();
    for (const auto& [id, record] : data) {
        if (!record.isObject()) continue;
        const auto group = std::make_shared<StoreGroupData>();
        Json::reflectJson(*record.object(), *group);
        groups.put(std::string(id), group);
    }
    // Taken together with the stock, so that onUpdate measures the next change against the state
    // that this data belongs to.
    _nextChange = nextStoreChange(*StoreDefs::instance(), ServerClock::getOffsetNowSecs());
    _level = UserManager::user->getTeamLevel();
}

void Store::onNews(const ASObject& data) {
    // init puts new StoreGroupData objects into `groups`, so this copy still has the old opening
    // times for the comparison below.
    const auto former = groups;
    std::erase_if(_orders, [](const Order& order) { return !Gateway::instance()->isQueued(order.call); });
    init(data);
    // The new numbers replace what takeFromStock had subtracted, so orders whose calls are still
    // queued are subtracted again. With 3 in the data and a queued order for 2, 1 is left.
    for (const Order& order : _orders)
        if (const GroupDataRef group = groups[order.group])
            group->items.put(order.item, group->items[order.item] - order.count);
    for (const auto& [id, group] : groups) {
        const GroupDataRef before = former[id];
        // A group that is new, or whose opening began at another time, makes its store count as
        // unseen again. A mere change in stock doesn't.
        if (!before || before->refreshed != group->refreshed) StoreInfoUtil::forgetViewed(id);
    }
    tellChange();
}

void Store::tellChange() {
    // Comes before the listeners, who would otherwise read the counts cached before the change.
    StoreInfoUtil::forgetCounts();
    onChanged();
}

void Store::onUpdate(float dt) {
    const std::int64_t now = ServerClock::getOffsetNowSecs();
    if (now >= _nextChange) {
        // Moved on before anybody is told, so one opening gives one notice and not one with each
        // frame.
        _nextChange = nextStoreChange(*StoreDefs::instance(), now);
        _news.expect();
        tellChange();
    }
    _news.onUpdate(dt);
    const TeamLevel* level = UserManager::user->getTeamLevel();
    // Compares the pointers and keeps the new one in the same step, so a change of level is told
    // once.
    if (std::exchange(_level, level) != level) tellChange();
}

std::int64_t Store::getTimeRemaining(const StoreGroupData& groupData, const StoreGroup& groupDef,
                                     std::int64_t currentTimeSecs) {
    const std::int64_t duration = groupDef.time.duration.seconds;
    // `refreshed` is in milliseconds, the rest in seconds: 1000000 with a duration of 3600 at
    // second 2200 gives 1000 + 3600 - 2200 = 2400. Zero or less means closed, and the 1 for a
    // group without a duration keeps it above that limit.
    return duration > 0 ? groupData.refreshed / 1000 + duration - currentTimeSecs : 1;
}

std::int64_t Store::secondsLeft(const StoreGroup& group) const {
    const GroupDataRef data = groups[group.id.view()];
    return data ? std::max<std::int64_t>(0, getTimeRemaining(*data, group, ServerClock::getOffsetNowSecs())) : 0;
}

StoreDefs::ItemRef Store::itemFor(std::string_view itemID) {
    const auto defs = StoreDefs::instance();
    const StoreDefs::ItemRef item = defs->getStoreItem(itemID);
    // Only an item with tests goes through the player's conditions; the others come back as
    // defined.
    return item && !item->tests.empty()
               ? defs->processStoreTests(item,
                                         [](const auto& tests) { return ConditionChecks::meetsRequirements(tests); })
               : item;
}

bool Store::costsTheSame(const StoreItem& item) {
    // Looked up anew, because the player's tests may by now lead to another price.
    const StoreDefs::ItemRef now = itemFor(item.id.view());
    return now && CurrencySet::equals(now->cost.cur, item.cost.cur);
}

// ---- for what the player has

// Null: there is none.
const char* Store::reasonAgainst(const StoreGroup& group, const std::string& itemID, std::int32_t multiplier) const {
    if (group.isFixed) return nullptr;
    // secondsLeft is 0 for a group without a record too, so the pointer used in the next line
    // isn't null.
    if (secondsLeft(group) == 0) return "Store group not available";
    return groups[group.id.view()]->items[itemID] < multiplier ? "Item already purchased" : nullptr;
}

PromisePtr Store::purchaseItem(const std::string& groupID, const std::string& itemID, const std::string& loop,
                               std::int32_t multiplier) {
    // Checks run from the cheapest to the final one, and each way out uses this one promise, so
    // the caller hears of a refusal in the same way as of a failed payment.
    const DeferredPtr purchase = Deferred::create();
    const StoreDefs::ItemRef item = itemFor(itemID);
    const std::shared_ptr<StoreGroup> group = StoreDefs::instance()->groups[groupID];
    if (!item || !group) return purchase->reject("Item or group is null");
    if (const char* reason = reasonAgainst(*group, itemID, multiplier)) return purchase->reject(reason);
    if (item->iap) {
        const auto onResult =
            whileAlive(this, [this, purchase](State state, const ObjectRef& result, const StoreDefs::ItemRef& sold) {
                handleIAPTransaction(state, result, sold, purchase, false);
            });
        // On false the callback is never called, so the promise has to be rejected here or the
        // caller would wait forever.
        if (!InAppPurchaseManager::purchaseIAPPack(item, onResult)) purchase->reject("IAP purchase failed");
        return purchase;
    }
    // He may be away to buy gems: then it may be too late, or cost something else.
    const auto isStillThere = [=, this] { return !reasonAgainst(*group, itemID, multiplier) && costsTheSame(*item); };
    // The cost is multiplied, not paid in several steps. Both lambdas hold `group` and `item` by
    // value, which keeps the definitions alive while the payment is under way.
    UserManager::user->doCostSetTransaction(CostSet::multiply(item->cost, std::int64_t{multiplier}), isStillThere)
        ->done(whileAlive(this, [=, this] { onPaid(*group, *item, loop, multiplier, purchase); }))
        ->fail([purchase] { purchase->reject("User can't afford item"); });
    return purchase;
}

void Store::takeFromStock(const StoreGroup& group, const std::string& itemID, std::int32_t count) {
    const GroupDataRef data = groups[group.id.view()];
    // Fixed groups have no stock to count down, and without a record there is nothing to change or
    // to tell.
    if (group.isFixed || !data) return;
    data->items.put(itemID, data->items[itemID] - count);
    tellChange();
}

// Runs once the price is paid: it lowers the stock, queues the server call, notes the order for
// onNews, and then either credits the reward or leaves that to the reply.
void Store::onPaid(const StoreGroup& group, const StoreItem& item, const std::string& loop, std::int32_t multiplier,
                   const DeferredPtr& purchase) {
    takeFromStock(group, item.id.str(), multiplier);
    // Sent first: what the player does in answer to his new things comes after it.
    const GatewayCallPtr call = Gateway::instance()->callAsUser(
        "store/purchaseItem", {{"group", group.id}, {"storeItem", item.id}, {"multiplier", multiplier}, {"loop", loop}},
        [purchase](GatewayCall&, const Value& reply) {
            // After creditAtOnce the promise is no longer pending, so the reply doesn't give the
            // same reward twice.
            if (!hasFailed(reply) && purchase->isPending()) creditFromReply(reply, purchase);
        });
    if (!group.isFixed) _orders.push_back({call, group.id.str(), item.id.str(), multiplier});
    const RewardSet* reward = contentOf(item);
    // A final reward for a multiplier of 3 is multiplied by 3 and given now. For the rest the
    // notice tells the caller that it is paid, and the promise stays open until the reply.
    if (reward && reward->isFinalRewards())
        creditAtOnce(multiplier == 1 ? *reward : RewardSet::multiply(*reward, multiplier), purchase);
    else
        purchase->notify(nullptr);
}

void Store::creditAtOnce(const RewardSet& reward, const DeferredPtr& purchase) {
    // If the reward can't be expanded, the promise stays pending and the server's reply credits it
    // instead.
    if (const auto summary = UserManager::deterministicExpandRewardSet(reward, UserManager::user->teamXP()))
        give(*summary, purchase);
}

void Store::creditFromReply(const Value& reply, const DeferredPtr& purchase) {
    const Value rewards = reply.isObject() ? reply.object()->get("rewards") : Value();
    // Without a "rewards" object the summary is made from null, and the promise is still resolved.
    give(RewardSummary(rewards.isObject() ? rewards.object() : nullptr), purchase);
}

// ---- for real money

void Store::handlePendingTransactions() {
    InAppPurchaseManager::init();
    // The callback is set before processPendingPurchases, which needs somebody to report to. No
    // caller waits for these purchases any more, so each gets a promise of its own.
    InAppPurchaseManager::setOnPendingPurchaseResult(
        whileAlive(this, [this](State state, const ObjectRef& result, const StoreDefs::ItemRef& item) {
            handleIAPTransaction(state, result, item, Deferred::create(), true);
        }));
    InAppPurchaseManager::getProductInformation();
    InAppPurchaseManager::processPendingPurchases();
}

void Store::handleIAPTransaction(State state, const ObjectRef& result, const StoreDefs::ItemRef& item,
                                 const DeferredPtr& purchase, bool pendingTrans) {
    // Only Complete with a known item goes on. Cancelled, Disabled, Restored, and Complete without
    // an item share the second text.
    if (state == State::Complete && item)
        onPurchasedIAP(item, result, pendingTrans, purchase);
    else
        purchase->reject(state == State::Failed ? "IAP purchase failed" : "IAP failed unknown");
}

void Store::onPurchasedIAP(const StoreDefs::ItemRef& item, const ObjectRef& result, bool pendingTrans,
                           const DeferredPtr& purchase) {
    // The platform may have told nothing of the product; the empty object then gives a price of 0
    // instead of a null access.
    const ObjectRef product = item->iap->storeInfo ? item->iap->storeInfo : ASObject::make();
    Gateway::instance()->callAsUser(
        "store/purchaseIAP",
        {{"storeItem", item->id},
         {"sku", "and"},
         {"receipt", result->get("receipt")},
         {"transaction", result->get("purchaseData")},
         {"price", product->getFloat("price", 0)},
         {"currency", product->get("currency").ToString()}},
        [item, purchase, id = result->get("id").ToString()](GatewayCall&, const Value& reply) {
            onIAPSuccess(reply, id, *item, purchase);
        },
        [](GatewayCall&, const Value& reply) { Shell::onFatalError({.message = reply.ToString()}); });
    // A payment from an earlier run touches no stock here, and its reward comes only from the
    // server's reply.
    if (pendingTrans) return;
    // One payment is one item, so the count is 1 whatever multiplier purchaseItem was given.
    if (const std::shared_ptr<StoreGroup> group = StoreDefs::instance()->groups[item->group.view()])
        takeFromStock(*group, item->id.str(), 1);
    const RewardSet* reward = contentOf(*item);
    if (reward && reward->isFinalRewards()) creditAtOnce(*reward, purchase);
}

// What the server has answered is taken off the platform's list, a refusal too: it would stop the game at each start.
// Without an answer the payment comes back with the next one.
void Store::onIAPSuccess(const Value& reply, const std::string& transactionID, const StoreItem& item,
                         const DeferredPtr& purchase) {
    InAppPurchaseManager::finalizePurchase(transactionID);
    if (hasFailed(reply)) return;
    // Still pending when the reward wasn't final, or when the payment came from an earlier run.
    if (purchase->isPending()) creditFromReply(reply, purchase);
    const ObjectRef product = item.iap->storeInfo ? item.iap->storeInfo : ASObject::make();
    AnalyticsManager::sendRevenue(item.id.str(), product->getFloat("price", 0), product->get("currency").ToString());
    // The analytics above get the price and currency the platform reported; this sum uses the USD
    // price of the item's own definition, so the two can differ.
    if (item.iap->price) UserManager::user->usdSpent += item.iap->price->getDouble("USD", 0);
}

// The fields that Json::reflectJson reads in init; one that isn't named here would keep its
// default.
DESCRIBE(Store::StoreGroupData, FIELD(group), FIELD(items), FIELD(refreshed), FIELD(rotation), FIELD(created));

} // namespace ZOL
