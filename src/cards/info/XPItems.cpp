/*
 * Takes items out of the inventory, applies their rewards and tallies them by full name until the
 * tally goes out as one command. use() starts the timer, update() runs it down, and send() swaps
 * the tally for an empty one.
 */
#include "cards/info/XPItems.h"

#include "client/Shell.h"
#include "core/Json.h"
#include "core/Log.h"
#include "player/Inventory.h"
#include "player/UserManager.h"

namespace ZOL {

namespace {

constexpr float kItemBatchTime = 1; // s

// The player's record has changed already: after a refusal only a new start brings both sides together.
void checkReply(GatewayCall&, const Value& reply) {
    // A reply that is no object passes as success, and so does one with neither key.
    if (!reply.isObject()) return;
    const ASObject& answer = *reply.object();
    if (answer.hasOwnProperty("fail"))
        Shell::onFatalError({.message = answer.get("fail").ToString()});
    else if (answer.hasOwnProperty("ret") && answer.get("ret").ToString() != "ok")
        Shell::onFatalError({.message = answer.get("ret").ToString()});
}

} // namespace

PromisePtr XPItems::use(const ItemRef& item, const RewardContext& context) {
    const DeferredPtr done = Deferred::create();
    if (!item || !UserManager::user->inventory->removeItem(item, 1)) {
        Log::Error("Consume Item - Could not remove 1 of item " + (item ? item->itemNameFull() : "null"));
        return done->reject();
    }
    UserManager::instance()->applyRewardSet(item->reward, &context);
    // The first use of a batch starts the clock and later ones do not prolong it: uses at 0 s and
    // 0.9 s both go out at about 1 s.
    if (_timeLeft <= 0) _timeLeft = kItemBatchTime;
    const std::string name = item->itemNameFull();
    _used->put(name, _used->getInteger(name, 0) + 1);
    return done->resolve();
}

PromisePtr XPItems::useMax(const std::vector<ItemRef>& items, const RewardContext& context,
                           const std::function<bool()>& isFull) {
    for (const ItemRef& item : items)
        while (!isFull() && UserManager::user->inventory->getItemCount(item) > 0)
            if (use(item, context)->isRejected()) break;
    return Deferred::create()->resolve();
}

void XPItems::update(float dt) {
    if (_timeLeft <= 0) return;
    _timeLeft -= dt;
    if (_timeLeft <= 0) send();
}

void XPItems::send() {
    // Stops the timer after a direct call too, so that update() does not send again.
    _timeLeft = 0;
    if (_used->size() == 0) return;
    const std::string items = Json::encode(Value(std::exchange(_used, ASObject::make())));
    Gateway::instance()->callAsUser(
        _command, {_target(), {_itemsKey, items}}, checkReply,
        [](GatewayCall&, const Value&) { Log::Error("Failed to consume module on server side"); });
}

} // namespace ZOL
