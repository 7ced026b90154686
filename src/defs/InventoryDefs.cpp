/*
 * Turns the "items" object of the game data into ItemDefs and finds them again by name and level.
 * setFromJSONObject fills itemDefs through read, with one vector per item in which the place is
 * the level. The lookups hand out shared pointers, so an item that someone holds outlives the next
 * load.
 */
#include "defs/InventoryDefs.h"

#include "core/ASArray.h"
#include "core/Log.h"
#include "core/Reflect.h"

#include <algorithm>

namespace ZOL {

namespace {

InventoryDefs::ItemRef read(std::string_view itemName, std::int32_t level, const ASObject& data) {
    auto item = std::make_shared<ItemDef>();
    Json::reflectJson(data, *item);
    item->itemName = itemName;
    item->level = level;
    // Derived here, not read from the data. The search starts at 0, so an item with no stats, or
    // only negative ones, keeps 0.
    for (const auto& [stat, value] : item->villagerStats)
        item->highestVillagerStat = std::max(item->highestVillagerStat, value);
    return item;
}

} // namespace

bool ItemDef::isValidForSlot(std::span<const std::string> validTypes) const {
    // An empty type or subType fits no slot, even if validTypes has an empty entry.
    const auto isValid = [&](const Text& kind) { return !kind.empty() && std::ranges::count(validTypes, kind.view()); };
    return isValid(type) || isValid(subType);
}

bool ItemDef::isAlwaysSold() const { return type.view() == "part" && cost && !CostSet::isEmpty(*cost); }

std::string ItemDef::itemNameFull() const {
    const std::string name(itemName.view());
    return level < 0 ? name : name + '_' + std::to_string(level);
}

void InventoryDefs::setFromJSONObject(const ASObject& jsonObj) {
    // Cleared before the check, so data without "items" leaves an empty table, not the old one.
    itemDefs.clear();
    const ASObject* items = jsonObj.get("items").object();
    if (!items) return;
    for (const auto& [name, data] : *items) {
        std::vector<ItemRef> levels;
        if (data.isObject()) {
            // Stored at place 0 but with level −1, which keeps its full name free of a suffix.
            levels.push_back(read(name, -1, *data.object()));
        } else {
            const ObjectRef merged = ASObject::make(); // a level says only what it changes
            for (const Value& changes : *data.as<ArrayRef>()) {
                // Changes pile up: after {"space": 1, "sort": 5}, a second level {"space": 2}
                // still has sort 5.
                for (const auto& [key, value] : *changes.as<ObjectRef>()) merged->put(key, value);
                levels.push_back(read(name, static_cast<std::int32_t>(levels.size()), *merged));
            }
        }
        itemDefs.put(std::string(name), std::move(levels));
    }
}

const std::vector<InventoryDefs::ItemRef>* InventoryDefs::getItemDefs(std::string_view itemName) const {
    return itemDefs.find(itemName);
}

InventoryDefs::ItemRef InventoryDefs::findItem(std::string_view name) const {
    if (const auto* levels = getItemDefs(name); levels && !levels->empty()) return levels->front();
    // "tag_2" looks under "tag" for the level whose full name is "tag_2". Comparing full names
    // also turns down "tag_0" for an item without levels.
    const auto* levels = getItemDefs(name.substr(0, name.rfind('_')));
    if (!levels) return nullptr;
    const auto found = std::ranges::find(*levels, name, [](const ItemRef& item) { return item->itemNameFull(); });
    return found == levels->end() ? nullptr : *found;
}

InventoryDefs::ItemRef InventoryDefs::getItemDef(std::string_view itemName, std::int32_t level) const {
    const auto* levels = getItemDefs(itemName);
    if (levels && level >= 0 && level < std::ssize(*levels)) return (*levels)[static_cast<std::size_t>(level)];
    Log::Error("ItemDef name:" + std::string(itemName) + " level:" + std::to_string(level) + " doesn't exist!");
    return nullptr;
}

DESCRIBE(ItemDef, FIELD(type), FIELD(subType), FIELD(name), FIELD(desc), FIELD(icon), FIELD(dnaIcon), FIELD(propName),
         FIELD(displayStack), FIELD(storageType), FIELD(unique), FIELD(space), FIELD(sort), FIELD(typeSort),
         FIELD(localSort), FIELD(cost), FIELD(purchasable), FIELD(autoConsume), FIELD(sellValue), FIELD(sellable),
         FIELD(time), FIELD(expireTime), FIELD(villagerHealth), FIELD(villagerStats), FIELD(rarity), FIELD(villagerXP),
         FIELD(resources), FIELD(packItems, Key("pack")), FIELD(moduleType), FIELD(reward));

} // namespace ZOL
