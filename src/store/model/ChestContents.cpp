/*
 * Works out which things a crate's tables can give and the least number of materials and other
 * items to expect. The constructor walks each table, merges equal things into one list, and
 * afterwards drops the hidden ones, clears the amounts and sorts.
 */
#include "store/model/ChestContents.h"

#include "core/Convert.h"
#include "core/Log.h"
#include "defs/CommonDefs.h"
#include "defs/InventoryDefs.h"

#include <algorithm>

namespace ZOL {

using Type = RewardSet::RewardType;

// Something other than an item, or an item without a definition, is no material.
bool isMaterial(const RewardSet::ContentItem& item) {
    const auto def = item.type == Type::ITEM ? InventoryDefs::instance()->getItemDef(item.id) : nullptr;
    constexpr std::string_view kTypes[] = {"dna", "armor_parts", "weapon_parts", "manual"};
    return def && std::ranges::count(kTypes, def->type.view());
}

ChestContents::ChestContents(const ASObject* tables) {
    if (!tables) return;
    for (const auto& [key, draws] : *tables) {
        std::int64_t least = -1;
        bool hasMaterials = false, hasOthers = false;
        const auto meet = [&](const RewardSet::ContentItem& item) {
            const auto known =
                std::ranges::find_if(things, [&item](const auto& other) { return isSameThing(item, other); });
            // A thing met again keeps its highest order, so a negative order in one table doesn't
            // hide what another table shows.
            if (known == things.end())
                things.push_back(item);
            else
                known->order = std::max(known->order, item.order);
            if (item.type != Type::ITEM) return true;
            if (!InventoryDefs::instance()->getItemDef(item.id)) {
                Log::Error("Missing item: " + item.id.str());
                return true;
            }
            (isMaterial(item) ? hasMaterials : hasOthers) = true;
            // The smallest item count met in this table; -1 means none yet. Counts of 5 and 3
            // leave 3, and with 2 draws the table adds 6.
            least = least < 0 ? item.count : std::min(least, item.count);
            return true;
        };
        RewardSet::walkTable(CommonDefs::instance()->rewardTables, key, meet, 0);
        // Of both kinds it may be one or the other: that is no promise.
        if (hasMaterials != hasOthers) (hasMaterials ? materials : others) += least * Convert::toInt64(draws);
    }
    // This waits until the tables are walked, because a later one can still raise an order.
    std::erase_if(things, [](const auto& item) { return item.order < 0; });
    for (RewardSet::ContentItem& thing : things) thing.count = thing.currency.val = 0;
    std::ranges::stable_sort(things, {}, &RewardSet::ContentItem::order);
}

} // namespace ZOL
