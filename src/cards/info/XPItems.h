// Items that the player uses up for the experience in them, one tap after the other. Each counts at once; the server
// hears of all together, a second after the first.
#pragma once

#include "core/Promise.h"
#include "defs/InventoryDefs.h"
#include "defs/RewardContext.h"
#include "net/GatewayCall.h"

#include <functional>
#include <vector>

namespace ZOL {

class XPItems {
public:
    using ItemRef = InventoryDefs::ItemRef;
    // `target` names in the command who gets the experience: {"weaponID", "rifle"}.
    XPItems(std::string command, std::string itemsKey, std::function<CallArgs::value_type()> target)
        : _command(std::move(command)), _itemsKey(std::move(itemsKey)), _target(std::move(target)) {}

    // Gives the experience to what the context holds. Settled at once: rejected when the player hasn't got the item.
    PromisePtr use(const ItemRef& item, const RewardContext& context);
    // In their order, as many as it takes until it is full.
    PromisePtr useMax(const std::vector<ItemRef>& items, const RewardContext& context,
                      const std::function<bool()>& isFull);

    void update(float dt);
    void send(); // now: before the target becomes another one

private:
    const std::string _command, _itemsKey;
    const std::function<CallArgs::value_type()> _target;
    ObjectRef _used = ASObject::make(); // item → count
    float _timeLeft = 0;                // s; 0: nothing waits
};

} // namespace ZOL
