#include "localserver/StoreBook.h"

#include "localserver/Commands.h"

#include <algorithm>

namespace localserver {

using namespace QuenCore;

namespace {

constexpr const char *kGroups = "store", *kFormerGroups = "storeFormer";

} // namespace

StoreBook::StoreBook(Server& server, const std::string& account, const Player& player)
    : server_(server), account_(account), player_(player), store_(server.definitions().store),
      now_(Date::currentTimeSecs()), groups_(server.accounts.section(account, kGroups)),
      former_(server.accounts.section(account, kFormerGroups)) {}

void StoreBook::save() const {
    server_.accounts.store(account_, kGroups, groups_);
    server_.accounts.store(account_, kFormerGroups, former_);
}

bool StoreBook::update() {
    bool hasChanged = false;
    for (const auto& [id, group] : store_.groups) {
        if (group->isFixed) continue;
        const auto opening =
            group->enabled == 1 ? ZOL::StoreOpening::at(*group, now_, !ZOL::isSpecialOffer(*group)) : std::nullopt;
        const Value& known = groups_->get(id);
        const std::int64_t since = known.isObject() ? known.object()->getLong("refreshed", 0) : 0;
        if (since == (opening ? opening->start * 1000 : 0)) continue;
        if (known.isObject()) former_->put(id, known);
        if (opening)
            groups_->put(id, stockFor(*group, *opening));
        else
            groups_->delete_(id);
        hasChanged = true;
    }
    return hasChanged;
}

bool StoreBook::hasJustChanged(const ZOL::StoreGroup& group) const {
    const Value& record = groups_->get(group.id);
    return !record.isObject() || record.object()->getLong("refreshed", 0) / 1000 + kOnItsWay > now_;
}

ObjectRef StoreBook::stockFor(const ZOL::StoreGroup& group, const ZOL::StoreOpening& opening) {
    std::vector<ZOL::StoreDefs::ItemRef> candidates;
    for (const auto& item : store_.getStoreItems(group.id.view())) {
        const auto sold =
            store_.processStoreTests(item, [this](const auto& tests) { return player_.meetsRequirements(tests); });
        const bool isInTime = sold->time.availableDays == 0 ||
                              ZOL::StoreDefs::timeWindowActive(sold->time, std::max(now_, opening.start));
        if (sold->weight > 0 && sold->enabled != 0 && isInTime && (!sold->iap || server_.hasTestShop))
            candidates.push_back(sold);
    }
    const ObjectRef items = ASObject::make();
    for (const auto& item : pickStock(store_, group, candidates, server_.chance))
        items->put(item->id, std::max(1, item->cycleGenMax));
    return ASObject::make({{"group", group.id},
                           {"items", items},
                           {"refreshed", opening.start * 1000},
                           {"rotation", opening.start / 86400},
                           {"created", now_ * 1000}});
}

void StoreBook::take(const ZOL::StoreGroup& group, const ZOL::StoreItem& item, std::int64_t count,
                     const Session& buyer) {
    const Value& present = groups_->get(group.id);
    const bool isOfNow = present.isObject() && buyer.sentBefore >= present.object()->getLong("refreshed", 0) &&
                         present.object()->get("items").object()->hasOwnProperty(item.id);
    for (const ObjectRef& records : {former_, groups_}) {
        const Value& record = records->get(group.id);
        if (!record.isObject() || (isOfNow && records == former_)) continue;
        const std::int64_t start = record.object()->getLong("refreshed", 0) / 1000;
        const std::int64_t end = ZOL::StoreDefs::getCloseTime(group.time, start);
        // Who had no line at the end tells later what he bought before.
        const bool isOver = now_ >= end + kOnItsWay && buyer.sentBefore / 1000 >= end;
        ASObject& items = *record.object()->get("items").object();
        if (now_ < start || isOver || items.getLong(item.id, 0) < count) continue;
        items.put(item.id, items.getLong(item.id, 0) - count);
        return;
    }
    throw Refused{item.id.str() + " is sold out"};
}

ZOL::StoreDefs::ItemRef soldItem(const Definitions& definitions, const Player& player, const std::string& id) {
    const auto* item = definitions.store.items.find(id);
    if (!item) throw Refused{"the store doesn't know " + id};
    const auto sold = definitions.store.processStoreTests(
        *item, [&player](const auto& tests) { return player.meetsRequirements(tests); });
    // What he can't use any more isn't shown to him; a tap that came first is no fraud.
    if ((*item)->weight <= 0 || sold->enabled == 0) throw Refused{id + " isn't for sale"};
    return sold;
}

} // namespace localserver
