// The items that a player owns: stacks of equal ones, and unique ones with data of their own. The server keeps the same
// records; nothing here talks to it.
#pragma once

#include "core/ASMap.h"
#include "core/ASObject.h"
#include "defs/InventoryDefs.h"
#include "net/SGuid.h"

#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace ZOL {

using namespace QuenCore;

class InventoryItem {
public:
    std::shared_ptr<const ItemDef> itemDef;
    std::int64_t count = 0;
    std::int64_t lifeCount = 0, purchaseCount = 0; // ever received, ever bought
    std::vector<std::int64_t> creationTimes;       // s, oldest first, of those that run out
};

class UniqueItem {
public:
    bool hasValidGuid() const; // false until the server has named it

    std::shared_ptr<const ItemDef> itemDef;
    SGuid id;
    std::int64_t creationTime = 0; // s; 0: never runs out
    ObjectRef data = ASObject::make();
};

class Inventory {
public:
    using Def = std::shared_ptr<const ItemDef>;
    static constexpr const char *kItemCount = "c", *kItemLifeCount = "lc", *kItemPurchaseCount = "pc";
    static constexpr const char *kUniqueType = "type", *kUniqueID = "id", *kCreationTime = "exT";
    static constexpr const char* kTempGUID = "t_";

    static Def definitionOf(std::string_view itemName) { return InventoryDefs::instance()->findItem(itemName); }

    void setFromJSONObject(const ASObject& jsonObj);
    std::shared_ptr<Inventory> clone() const;

    // ---- stacks. By name everything works as with the definition. A null definition is never there.
    // Null, and nothing is added, for unique items and when there is no room. Items that run out have a time unless
    // they are `permanent`.
    InventoryItem* addItem(const Def& itemDef, std::int64_t count, bool permanent, bool purchase, bool ignoreSpace);
    InventoryItem* addItem(std::string_view itemName, std::int64_t count, bool permanent, bool purchase,
                           bool ignoreSpace) {
        return addItem(definitionOf(itemName), count, permanent, purchase, ignoreSpace);
    }
    bool canRemoveItem(const Def& itemDef, std::int64_t count) const;
    bool canRemoveItem(std::string_view itemName, std::int64_t count) const {
        return canRemoveItem(definitionOf(itemName), count);
    }
    bool removeItem(const Def& itemDef, std::int64_t count); // the oldest; all or nothing
    bool removeItem(std::string_view itemName, std::int64_t count) { return removeItem(definitionOf(itemName), count); }
    std::int64_t getItemCount(const Def& itemDef) const; // of unique ones too
    std::int64_t getItemCount(std::string_view itemName) const { return getItemCount(definitionOf(itemName)); }
    InventoryItem* getInventoryItem(std::string_view itemNameFull) { return items.find(itemNameFull); }

    // ---- unique items
    // The new item's id joins `guids`, which go along with the call that tells the server.
    UniqueItem* addUniqueItem(std::vector<SGuid>& guids, const Def& itemDef, ObjectRef data, bool permanent);
    bool removeUniqueItem(const std::string& serverID) { return removeUniqueItem(SGuid::fromKey(serverID)); }
    bool removeUniqueItem(const SGuid& uniqueID) { return unique.delete_(uniqueID); }
    UniqueItem* getUniqueItem(const SGuid& uniqueID) { return unique.find(uniqueID); }
    Def getSlotItemDef(std::string_view itemID) const; // of a stack or of a unique item

    // ---- room
    bool hasFreeSpace(const Def& itemDef, std::int64_t count) const;
    std::int64_t getCapacityUsed(std::string_view storageType) const;
    std::int64_t getItemCapacity(std::string_view storageType) const { return capacity[storageType]; }

    // ---- items that run out. Without types all are meant.
    using Types = std::optional<std::span<const std::string>>;
    static bool itemMatchesType(const Def& itemDef, Types filterTypes);
    bool clearExpiredItem(const Def& itemDef, std::int64_t expireTime); // one that runs out in that second
    bool clearExpiredItems(std::int64_t timeSecs, Types filterTypes);   // whether there were any

    ASMap<std::string, std::int64_t> capacity; // by storage type
    ASMap<std::string, InventoryItem> items;   // by the full name of their definition
    ASMap<SGuid, UniqueItem> unique;

private:
    InventoryItem& stackOf(const Def& itemDef); // a new one when there is none
};

} // namespace ZOL
