// What a player can hold: consumables, parts, tags that make a card better, goods. An item has one definition or one
// for each of its levels.
#pragma once

#include "core/ASMap.h"
#include "defs/CostSet.h"
#include "defs/RewardSet.h"
#include "defs/SharedDefs.h"

#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace ZOL {

class ItemDef {
public:
    // Gear slots take some types.
    bool isValidForSlot(std::span<const std::string> validTypes) const;
    std::string itemNameFull() const; // its key in the inventory
    // Whether one can have any number of them for their price: what gear is made of. All else comes from the store,
    // which has only so much.
    bool isAlwaysSold() const;

    Text itemName;
    std::int32_t level = -1; // −1: it has none
    Text type, subType;
    Text name, desc; // keys of texts
    Text icon, dnaIcon;
    Text propName; // what scenes in the city show
    bool displayStack = false;
    Text storageType; // whose capacity it uses
    bool unique = false;
    std::int32_t space = 0;
    std::int32_t sort = 0, typeSort = 0, localSort = 0;
    std::shared_ptr<CostSet> cost; // null: has no price
    bool purchasable = false, autoConsume = false;
    CurrencySet sellValue;
    bool sellable = false;
    std::int64_t time = 0, expireTime = 0; // seconds; 0: never
    std::int32_t villagerHealth = 0;       // worn by a villager
    ASMap<std::string, std::int32_t> villagerStats;
    std::int32_t highestVillagerStat = 0;
    std::int32_t rarity = 0;
    std::int64_t villagerXP = 0;
    ASMap<std::string, std::int64_t> resources; // that one of it stands for
    ObjectRef packItems;
    std::vector<std::string> moduleType;
    RewardSet reward;

    REFLECTED(ItemDef);
};

class InventoryDefs : public SharedDefs<InventoryDefs> {
public:
    static constexpr const char *kType_Pack = "pack", *kType_csResource = "cs_resource", *kType_DNA = "dna";
    static constexpr const char *kStorageType_Goods = "goods", *kStorageType_csItem = "cs_item";
    using ItemRef = std::shared_ptr<const ItemDef>;

    void setFromJSONObject(const ASObject& jsonObj);

    // Null, with an error in the log, when there is none. An item without levels is found at level 0.
    ItemRef getItemDef(std::string_view itemName, std::int32_t level = 0) const;
    // By its plain name, which means level 0, or by the full one ("tag_2"). Null when there is none.
    ItemRef findItem(std::string_view name) const;
    const std::vector<ItemRef>* getItemDefs(std::string_view itemName) const; // null for an unknown item

    ASMap<std::string, std::vector<ItemRef>> itemDefs;
};

} // namespace ZOL
