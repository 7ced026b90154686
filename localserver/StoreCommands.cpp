// What the player buys in the store. Clients charge and credit the same at once; what has to be drawn comes with the
// reply.
#include "core/Log.h"
#include "localserver/Commands.h"
#include "localserver/StoreBook.h"

namespace localserver {

using namespace QuenCore;

namespace {

// Several of it: chests are opened one by one.
ZOL::RewardSet contentOf(const Definitions& definitions, const ZOL::StoreItem& item, std::int64_t count) {
    const auto* content = definitions.store.content.find(item.content.view());
    if (!content) throw Refused{"there is nothing in " + item.id.str()};
    const ZOL::RewardSet& one = (*content)->reward;
    ZOL::RewardSet all = ZOL::RewardSet::multiply(one, count);
    for (const auto& [table, draws] : *one.tables) all.tables->put(table, one.tables->getLong(table, 0) * count);
    return all;
}

// What the client can't count itself.
Value replyWith(const ZOL::RewardSet& content, const ZOL::RewardSummary& summary) {
    const ObjectRef reply = ok().as<ObjectRef>();
    if (!content.isFinalRewards()) reply->put("rewards", summary.serialise());
    return reply;
}

Value purchaseStoreItem(Call& call) {
    const Definitions& definitions = call.server.definitions();
    Player player = playerOf(call);
    const auto item = soldItem(definitions, player, call.name("storeItem"));
    const auto* group = definitions.store.groups.find(item->group.view());
    const std::int64_t count = call.number("multiplier");
    if (!group || (*group)->enabled != 1 || call.name("group") != item->group)
        throw Refused{item->id.str() + " isn't sold there"};
    if (item->iap || ZOL::CostSet::isEmpty(item->cost)) throw Refused{item->id.str() + " isn't sold for this"};
    if (count < 1 || ((*group)->isFixed && count > 1)) throw BadRequest{"no such number"};

    const ZOL::RewardSet content = contentOf(definitions, *item, count);
    player.pay(ZOL::CostSet::multiply(item->cost, count));

    // A new day's goods are drawn here. They stay, whatever comes of the purchase: else he could ask until he likes
    // them.
    if (!(*group)->isFixed) {
        StoreBook book(call.server, call.account(), player);
        if (book.update()) book.save();
        try {
            book.take(**group, *item, count, *call.session);
        } catch (const Refused& refusal) {
            Log::Warn("store/purchaseItem: " + refusal.text);
            return ASObject::make({{"fail", refusal.text}});
        }
        book.save();
        if (book.hasJustChanged(**group)) call.session->storeValidUntil = 0;
    }
    const auto summary = player.expand(content);
    if (!summary) throw Refused{"what is in " + item->id.str() + " can't be given"};
    player.receive(summary->allRewards());
    player.save();
    call.countDeed("store_buy", count);
    return replyWith(content, *summary);
}

// For real money. Nobody pays here: the test shop's word counts, each of its transactions once.
Value purchaseIAP(Call& call) {
    if (!call.server.hasTestShop) throw Refused{"real money isn't taken here"};
    const Value transaction = call.json("transaction");
    const std::string id = transaction.isObject() ? transaction.object()->get("id").ToString() : "";
    const Definitions& definitions = call.server.definitions();
    const auto* item = definitions.store.items.find(call.name("storeItem"));
    if (!item || !(*item)->iap || id.empty() || id.size() > 128 ||
        transaction.object()->get("productId").ToString() != (*item)->iap->google)
        throw BadRequest{"no such purchase"};
    const ObjectRef paid = call.server.accounts.section(call.account(), "storePaid");
    if (paid->hasOwnProperty(id)) return ok(); // the answer was lost
    call.expectKey(id);
    paid->put(id, call.name("storeItem"));
    call.server.accounts.store(call.account(), "storePaid", paid);

    Player player = playerOf(call);
    const auto* group = definitions.store.groups.find((*item)->group.view());
    if (group && !(*group)->isFixed) {
        StoreBook book(call.server, call.account(), player);
        try {
            book.take(**group, **item, 1, *call.session);
            book.save();
        } catch (const Refused&) { // paid is paid
        }
    }
    const auto summary = player.expand(contentOf(definitions, **item, 1));
    if (!summary) throw Refused{"what is in it can't be given"};
    player.receive(summary->allRewards());
    player.save();
    call.countDeed("store_buy");
    // Clients that weren't there when it was paid take it from here.
    const ObjectRef reply = ok().as<ObjectRef>();
    reply->put("rewards", summary->serialise());
    return reply;
}

} // namespace

ObjectRef storeOf(Server& server, const std::string& account, Session& session) {
    const Player player(server, account);
    StoreBook book(server, account, player);
    if (book.update()) book.save();
    session.storeValidUntil = book.nextChange() * 1000;
    return book.groups();
}

const std::vector<Command> storeCommands = {{"store/purchaseitem", true, purchaseStoreItem},
                                            {"store/purchaseiap", true, purchaseIAP}};

} // namespace localserver
