// Items and soft currency: bought, sold, used up.
#include "core/Convert.h"
#include "localserver/Commands.h"
#include "localserver/Player.h"
#include "rules/StoreStock.h"

namespace localserver {

using namespace QuenCore;
using ZOL::CostSet;
using ZOLCore::CurrencySet;

namespace {

constexpr std::int64_t kMostItems = 1'000'000;        // of a kind at once
constexpr std::int64_t kMostCurrency = 1'000'000'000; // bought at once

std::int64_t countOf(const Value& value) {
    std::int64_t count = -1;
    try {
        count = Convert::toInt64(value);
    } catch (const Error&) { // no number
    }
    if (count < 0 || count > kMostItems) throw BadRequest{"no such count"};
    return count;
}

Value purchaseItem(Call& call) {
    const std::string name = call.name("item");
    const ZOL::ItemDef& item = call.server.definitions().item(name);
    const std::int64_t count = countOf(call.number("count"));
    if (!item.isAlwaysSold()) throw Refused{name + " isn't for sale"};
    ZOL::RewardSet bought;
    bought.items->put(name, count);
    Player player = playerOf(call);
    player.pay(CostSet::multiply(*item.cost, count));
    player.receive(bought);
    player.save();
    return ok();
}

Value sellItems(Call& call) {
    const ObjectRef items = itemsOf(call, "items");
    CostSet sold;
    ZOL::RewardSet earned;
    for (const auto& [name, value] : *items) {
        const ZOL::ItemDef& item = call.server.definitions().item(name);
        const std::int64_t count = countOf(value);
        if (!item.sellable) throw Refused{std::string(name) + " can't be sold"};
        sold.items->put(name, count);
        earned.cur = CurrencySet::add(earned.cur, CurrencySet::multiply(item.sellValue, count));
    }
    Player player = playerOf(call);
    player.pay(sold);
    player.receive(earned);
    player.save();
    return ok();
}

Value consumeItemList(Call& call) {
    const ObjectRef items = itemsOf(call, "items");
    CostSet used;
    ZOL::RewardSet reward;
    for (const auto& [name, value] : *items) {
        const std::int64_t count = countOf(value);
        used.items->put(name, count);
        reward =
            ZOL::RewardSet::add(reward, ZOL::RewardSet::multiply(call.server.definitions().item(name).reward, count));
    }
    Player player = playerOf(call);
    player.pay(used);
    if (const auto summary = player.expand(reward)) player.receive(summary->allRewards());
    player.save();
    return ok();
}

Value purchaseSoftWithHard(Call& call) {
    const CurrencySet::CurrencyType type = CurrencySet::typeOfName(call.text("softType"));
    const std::int64_t amount = call.number("softAmount");
    const ZOL::CommonDefs& common = call.server.definitions().common;
    if (type == CurrencySet::CurrencyType::Count) throw BadRequest{"no such currency"};
    if (amount < 0 || amount > kMostCurrency) throw BadRequest{"no such amount"};
    const auto price = ZOL::CommonDefs::softToHardCurrency(amount, common.curRangeForCurType(type));
    if (!price || ZOL::isTicket(type)) throw Refused{call.text("softType") + " isn't for sale"};
    CurrencySet cost;
    cost.setCurrency(CurrencySet::CurrencyType::hardC, *price);
    ZOL::RewardSet bought;
    bought.cur.setCurrency(type, amount);
    Player player = playerOf(call);
    player.pay(CostSet::createFromCurrency(cost));
    player.receive(bought);
    player.save();
    return ok();
}

} // namespace

ObjectRef itemsOf(Call& call, const char* argument) {
    const Value items = call.json(argument);
    if (!items.isObject()) throw BadRequest{"the items are no object"};
    for (const auto& [name, count] : *items.object()) countOf(count);
    return items.as<ObjectRef>();
}

const std::vector<Command> itemCommands = {
    {"inventory/purchaseitem", true, purchaseItem},
    {"items/sellitems", true, sellItems},
    {"items/consumeitemlist", true, consumeItemList},
    {"user/purchasesoftwithhard", true, purchaseSoftWithHard},
};

} // namespace localserver
