// Buying, selling and using items, and buying soft currency. The record changes at once, then the server hears of it.
#include "client/Shell.h"
#include "core/Convert.h"
#include "core/Json.h"
#include "core/Log.h"
#include "defs/CommonDefs.h"
#include "defs/RewardContext.h"
#include "player/Inventory.h"
#include "player/UserManager.h"

namespace ZOL {

// Checks definition and room, takes the payment, adds the items and then calls the server. The
// promise resolves once the call has been issued and doesn't wait for the reply; it is rejected
// when a check or the payment fails.
PromisePtr UserManager::purchaseItem(const std::string& itemNameFull, std::int32_t count, const std::string& loop) {
    const DeferredPtr done = Deferred::create();
    const auto definition = Inventory::definitionOf(itemNameFull);
    // What doesn't fit must not be paid for.
    if (!definition || !definition->isAlwaysSold() || !user->inventory->hasFreeSpace(definition, count))
        return done->reject();
    // The cost is for one item, so a price of 5 becomes 15 for a count of 3.
    user->doCostSetTransaction(CostSet::multiply(*definition->cost, std::int64_t{count}))
        ->done([=] {
            user->inventory->addItem(definition, count, false, false, false);
            Gateway::instance()->callAsUser(
                "inventory/purchaseItem", {{"item", itemNameFull}, {"count", count}, {"loop", loop}},
                [](GatewayCall&, const Value&) {}, // waits for the answer: a refusal starts the game anew
                [](GatewayCall&, const Value& reply) { Log::Info("Item purchase fail: " + reply.ToString()); });
            done->resolve();
        })
        ->fail([done] { done->reject(); });
    return done;
}

// Sells everything or nothing: the loop only gathers the cost and the earnings, so one unknown or
// unsellable item ends the sale before anything has changed. True means that the local exchange is
// done; the server's reply is merely logged.
bool UserManager::sellItems(const ASMap<std::string, std::int64_t>& items, const std::string& loop) {
    CostSet cost;
    CurrencySet earned;
    for (const auto& [name, count] : items) {
        const auto definition = Inventory::definitionOf(name);
        if (!definition || !definition->sellable) return false;
        cost.items->put(name, count);
        // Earnings add up over the items: 2 at a value of 5 and 3 at a value of 10 make 40.
        earned = CurrencySet::add(earned, CurrencySet::multiply(definition->sellValue, count));
    }
    // The items are taken before the currency is given, so a player who lacks some of them earns
    // nothing. The state is read right after the call, so a transaction still pending at this
    // point counts as failed.
    if (!user->doCostSetTransaction(cost)->isResolved()) return false;
    user->addCurrencyTransaction(earned);
    Gateway::instance()->callAsUser(
        "items/sellItems", {{"items", Json::encode(Value(cost.items))}, {"loop", loop}},
        [](GatewayCall&, const Value& reply) { Log::Info("Sell item success: " + reply.ToString()); },
        [](GatewayCall&, const Value& reply) { Log::Error("Sell item fail: " + reply.ToString()); });
    return true;
}

bool UserManager::consumeItemsBatch(const ObjectRef& items, bool doServerSideOnly, const std::string& loop) {
    if (!items || items->size() == 0) return false;
    // With doServerSideOnly, or without an inventory, nothing changes locally and just the call
    // below is made.
    if (user->inventory && !doServerSideOnly) {
        CostSet cost;
        RewardSet reward;
        for (const auto& [name, value] : *items) {
            const auto definition = Inventory::definitionOf(name);
            if (!definition) {
                Log::Error("When consuming item batch, unable to find item def for " + std::string(name) +
                           " - skipping it for now. May not want to allow this");
                continue;
            }
            const std::int64_t count = Convert::toInt64(value);
            cost.items->put(name, count);
            // Rewards are summed up over the batch, so that they can be given in one go after the
            // whole cost has been paid.
            reward = RewardSet::add(reward, RewardSet::multiply(definition->reward, count));
        }
        // Must come before the reward: if the items can't be taken, nothing is given and the
        // server isn't called.
        if (!user->doCostSetTransaction(cost)->isResolved()) return false;
        const RewardContext nothingTookPart;
        applyRewardSet(reward, &nothingTookPart);
    }
    Gateway::instance()->callAsUser(
        "items/consumeItemList", {{"items", Json::encode(Value(items))}, {"loop", loop}},
        [](GatewayCall&, const Value& reply) {
            Log::Info("Item consume success: " + reply.ToString());
            if (!reply.isObject()) return;
            const ASObject& answer = *reply.object();
            // A "fail" entry takes precedence over "ret", and a "ret" other than "ok" is a refusal
            // as well. Either is fatal, since a local change made above isn't rolled back here. A
            // reply with neither key is accepted.
            if (answer.hasOwnProperty("fail"))
                Shell::onFatalError({.message = answer.get("fail").ToString()});
            else if (answer.hasOwnProperty("ret") && answer.get("ret") != Value("ok"))
                Shell::onFatalError({.message = answer.get("ret").ToString()});
        },
        [](GatewayCall&, const Value&) { Shell::onFatalError({.message = "Failed to consume item on server side"}); });
    return true;
}

PromisePtr UserManager::purchaseSoftCurrencyWithHard(std::int64_t softAmount, CurrencySet::CurrencyType softType) {
    const DeferredPtr done = Deferred::create();
    const std::string name(CurrencySet::getCurrencyTypeName(softType));
    // An empty name marks a type that isn't recognised; it must be caught here because the name is
    // also what the server is sent.
    if (name.empty()) {
        Log::Warn(std::to_string(static_cast<std::int32_t>(softType)) + " not a recognised currency type.");
        return done->reject();
    }
    const auto common = CommonDefs::instance();
    const auto price = CommonDefs::softToHardCurrency(softAmount, common->curRangeForCurType(softType));
    if (!price) return done->reject();

    // Gain and price go into one change with opposite signs, so they are handled as a single
    // transaction. Buying 500 for a price of 5 gives +500 of the soft currency and -5 of the hard
    // one.
    CurrencySet change;
    change.setCurrency(softType, softAmount);
    change.setCurrency(CurrencySet::CurrencyType::hardC, -*price);
    const auto checkReply = [](GatewayCall&, const Value& reply) {
        // Replies that aren't objects pass; an object must carry "ret" equal to "ok".
        if (reply.isObject() && reply.object()->get("ret") != Value("ok"))
            Shell::onFatalError({.message = reply.ToString()});
    };
    user->doCurrencyTransaction(change, false, true)
        ->done([=] {
            Gateway::instance()->callAsUser(
                "user/purchaseSoftWithHard", {{"softAmount", softAmount}, {"softType", name}}, checkReply,
                [](GatewayCall&, const Value& reply) { Shell::onFatalError({.message = reply.ToString()}); });
            // Resolves without waiting for the reply; a later refusal shows up as a fatal error
            // instead of a rejected promise.
            done->resolve();
        })
        ->fail([done] {
            Log::Warn("purchaseSoftCurrencyWithHard: failed currency transaction.");
            done->reject();
        });
    return done;
}

} // namespace ZOL
