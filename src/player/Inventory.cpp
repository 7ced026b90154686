/*
 * Holds a player's items in two maps, stacks by full definition name and unique items by id, and
 * covers loading, adding, removing, room and expiry for both. Loading replaces the contents of the
 * maps, while later additions are checked against the room left in the definition's storage type.
 * Items that run out carry a creation time, from which expiry is worked out with the lifetime in
 * the definition. A stack may have fewer times than items, because permanent ones have none.
 */
#include "player/Inventory.h"

#include "core/ASArray.h"
#include "core/Convert.h"
#include "core/Digest.h"
#include "core/Log.h"
#include "net/ServerClock.h"

#include <algorithm>

namespace ZOL {

// Ids made by addUniqueItem start with kTempGUID and fail here, as does an empty id.
bool UniqueItem::hasValidGuid() const { return id && !id.clientGuid().starts_with(Inventory::kTempGUID); }

// ---- the stored form

void Inventory::setFromJSONObject(const ASObject& jsonObj) {
    capacity.clear();
    items.clear();
    unique.clear();
    const auto eachIn = [&jsonObj](const char* key, auto&& read) {
        const Value& entries = jsonObj.get(key);
        // A section that is absent or not an object counts as empty, and its map stays cleared.
        if (!entries.isObject()) return;
        for (const auto& [name, value] : *entries.object()) read(name, value);
    };
    const auto definition = [](std::string_view name) {
        Def def = definitionOf(name);
        if (!def) Log::Info("Bad item id: " + std::string(name));
        return def;
    };

    eachIn("capacity", [this](std::string_view type, const Value& value) {
        capacity.put(std::string(type), Convert::toInt64(value));
    });
    eachIn("items", [&](std::string_view name, const Value& value) {
        const Def def = definition(name);
        if (!def || !value.isObject()) return;
        const ASObject& record = *value.object();
        InventoryItem& item = stackOf(def); // which may be stored by its plain name and by the full one
        // Added rather than assigned, so that two entries for one definition merge: counts of 3
        // and 2 make a stack of 5.
        item.count += record.getLong(kItemCount, 0);
        item.lifeCount += record.getLong(kItemLifeCount, 0);
        item.purchaseCount += record.getLong(kItemPurchaseCount, 0);
        if (const Value& times = record.get(kCreationTime); times.isArray())
            for (const Value& time : *times.array()) item.creationTimes.push_back(Convert::toInt64(time));
    });
    eachIn("unique", [&](std::string_view, const Value& value) {
        if (!value.isObject()) return;
        const ASObject& record = *value.object();
        const Def def = definition(record.get(kUniqueType).ToString());
        if (!def) return;
        UniqueItem item{def, SGuid::newSGuid(record.get(kUniqueID).ToString(), SGuid::kTypeItem),
                        record.getLong(kCreationTime, 0)};
        // Whatever isn't one of the three fixed keys belongs to the item itself and is kept in its
        // data.
        for (const auto& [key, content] : record)
            if (key != kUniqueType && key != kUniqueID && key != kCreationTime) item.data->put(key, content);
        unique.put(item.id, item);
    });
}

std::shared_ptr<Inventory> Inventory::clone() const {
    auto copy = std::make_shared<Inventory>(*this);
    // Copying the maps copies only the references to data, so without this step a change to a
    // cloned item would show in the original. The definitions stay shared, being const.
    for (const auto& [id, item] : copy->unique) item.data = item.data->copyDeep();
    return copy;
}

// ---- stacks

InventoryItem& Inventory::stackOf(const Def& itemDef) {
    const std::string name = itemDef->itemNameFull();
    InventoryItem* item = items.find(name);
    return item ? *item : items.put(name, {.itemDef = itemDef});
}

InventoryItem* Inventory::addItem(const Def& itemDef, std::int64_t count, bool permanent, bool purchase,
                                  bool ignoreSpace) {
    if (!itemDef || itemDef->unique || (!ignoreSpace && !hasFreeSpace(itemDef, count))) return nullptr;
    InventoryItem& item = stackOf(itemDef);
    // The check for a positive count also guards the cast, which would turn a negative count into
    // a huge size. Adding 3 items appends the same time three times.
    if (!permanent && itemDef->expireTime > 0 && count > 0)
        item.creationTimes.insert(item.creationTimes.end(), static_cast<std::size_t>(count),
                                  ServerClock::getOffsetNowFrame());
    item.count += count;
    item.lifeCount += count;
    if (purchase) item.purchaseCount += count;
    return &item;
}

bool Inventory::canRemoveItem(const Def& itemDef, std::int64_t count) const {
    const InventoryItem* item = itemDef ? items.find(itemDef->itemNameFull()) : nullptr;
    return item && item->count >= count;
}

bool Inventory::removeItem(const Def& itemDef, std::int64_t count) {
    if (!canRemoveItem(itemDef, count)) return false;
    InventoryItem& item = *items.find(itemDef->itemNameFull());
    // Timed items go before permanent ones. With a count of 5 and 2 times, removing 3 erases both
    // times and leaves 2 permanent items.
    const auto oldest = std::clamp<std::int64_t>(count, 0, std::ssize(item.creationTimes));
    item.creationTimes.erase(item.creationTimes.begin(), item.creationTimes.begin() + oldest);
    // A stack that reaches 0 stays in the map and with it its lifeCount and purchaseCount.
    item.count -= count;
    return true;
}

std::int64_t Inventory::getItemCount(const Def& itemDef) const {
    if (!itemDef) return 0;
    if (!itemDef->unique) return items[itemDef->itemNameFull()].count;
    std::int64_t count = 0;
    // Adds 1 for each item that holds this very definition object; pointers are compared, not
    // names.
    for (const auto& [id, item] : unique) count += item.itemDef == itemDef;
    return count;
}

// ---- unique items

UniqueItem* Inventory::addUniqueItem(std::vector<SGuid>& guids, const Def& itemDef, ObjectRef data, bool permanent) {
    if (!itemDef || !itemDef->unique || !hasFreeSpace(itemDef, 1)) return nullptr;
    UniqueItem item{itemDef, SGuid::newSGuid(kTempGUID + Util::newGuid(), SGuid::kTypeItem)};
    // Without data the item keeps the empty object it was created with, so data isn't null.
    if (data) item.data = std::move(data);
    if (!permanent && itemDef->expireTime > 0) item.creationTime = ServerClock::getOffsetNowFrame();
    guids.push_back(item.id);
    return &unique.put(item.id, item);
}

Inventory::Def Inventory::getSlotItemDef(std::string_view itemID) const {
    if (const InventoryItem* item = items.find(itemID)) return item->itemDef;
    const UniqueItem* item = unique.find(SGuid::newSGuid(std::string(itemID), SGuid::kTypeItem));
    return item ? item->itemDef : nullptr;
}

// ---- room

std::int64_t Inventory::getCapacityUsed(std::string_view storageType) const {
    std::int64_t used = 0;
    for (const auto& [name, item] : items)
        if (item.itemDef->storageType == storageType) used += item.count * item.itemDef->space;
    for (const auto& [id, item] : unique)
        if (item.itemDef->storageType == storageType) used += item.itemDef->space;
    return used;
}

bool Inventory::hasFreeSpace(const Def& itemDef, std::int64_t count) const {
    if (!itemDef) return false;
    const std::string_view storage = itemDef->storageType.view();
    if (storage.empty() || itemDef->space == 0) return true;
    // Filling the storage exactly is allowed. With a capacity of 10 and 6 used, 2 items of space 2
    // fit (10 >= 10), but 3 don't (12).
    return getItemCapacity(storage) >= getCapacityUsed(storage) + count * itemDef->space;
}

// ---- items that run out

bool Inventory::itemMatchesType(const Def& itemDef, Types filterTypes) {
    if (!itemDef) return false;
    // No filter matches every type, whereas a filter with an empty list matches none.
    return !filterTypes || std::ranges::find(*filterTypes, itemDef->type.view()) != filterTypes->end();
}

bool Inventory::clearExpiredItem(const Def& itemDef, std::int64_t expireTime) {
    if (!itemDef) return false;
    // Works back from the end to the creation time, which must then match exactly: an end of 1000
    // with a lifetime of 300 looks for 700.
    const std::int64_t created = expireTime - itemDef->expireTime;
    if (itemDef->unique) {
        for (const auto& [id, item] : unique)
            if (item.itemDef == itemDef && item.creationTime > 0 && item.creationTime == created)
                return unique.delete_(SGuid(id));
        return false;
    }
    InventoryItem* item = items.find(itemDef->itemNameFull());
    if (!item) return false;
    const auto time = std::ranges::find(item->creationTimes, created);
    if (time == item->creationTimes.end()) return false;
    item->creationTimes.erase(time);
    if (item->count > 0) item->count--;
    return true;
}

bool Inventory::clearExpiredItems(std::int64_t timeSecs, Types filterTypes) {
    const auto hasExpired = [&](const Def& def, std::int64_t created) {
        // A lifetime of 0 means that the item doesn't run out. The final second counts as expired:
        // created at 700 with a lifetime of 300, it is gone at 1000.
        return def->expireTime != 0 && created + def->expireTime <= timeSecs;
    };
    bool changed = false;
    for (const auto& [name, item] : items) {
        if (!itemMatchesType(item.itemDef, filterTypes)) continue;
        const auto gone = static_cast<std::int64_t>(
            std::erase_if(item.creationTimes, [&](std::int64_t created) { return hasExpired(item.itemDef, created); }));
        // Stops at 0 without raising a count that was already negative: 2 items with 3 expired
        // times give 0, and -1 with one expired time stays -1.
        item.count = std::max<std::int64_t>(item.count - gone, std::min<std::int64_t>(item.count, 0));
        changed |= gone > 0;
    }
    // The ids are collected first and deleted afterwards, so that the map doesn't change while it
    // is iterated.
    std::vector<SGuid> gone;
    for (const auto& [id, item] : unique)
        if (itemMatchesType(item.itemDef, filterTypes) && item.creationTime > 0 &&
            hasExpired(item.itemDef, item.creationTime))
            gone.push_back(id);
    for (const SGuid& id : gone) unique.delete_(id);
    return changed || !gone.empty();
}

} // namespace ZOL
