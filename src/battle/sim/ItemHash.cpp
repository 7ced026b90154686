/*
 * Finds items by place, feeding the block hash with each item's position and its definition's
 * radius.
 */
#include "battle/sim/ItemHash.h"

#include "battle/sim/BattleItem.h"
#include "battle/sim/BattleItemFactory.h"

namespace ZOLBattle {

void ItemHash::addItem(BattleItem& item) { add(item, item._pos, item._itemDef->_radius); }

void ItemHash::removeItem(BattleItem& item) { remove(item); }

void ItemHash::updateItem(BattleItem& item) { update(item, item._pos, item._itemDef->_radius); }

ItemHash::Items ItemHash::findItems(const FPVec3& p, Fix64 radius, BattleItemDef::IType type) {
    Items found(_freeLists);
    visitObjects(p, radius, [&](BattleItem* item) {
        // Blocks hold items of mixed types, so the type is checked at each visit.
        if (item->_itemDef->_type == type) found.add(item);
    });
    return found;
}

std::unique_ptr<ItemHash> ItemHash::clone(const BattleItemFactory& newFactory) const {
    auto copy = std::make_unique<ItemHash>();
    // Items are matched by _idkey, so that the copy refers to the new factory's items and not to
    // the originals.
    copy->copyObjects(*this, [&](const BattleItem& item) { return newFactory.getItem(item._idkey); });
    return copy;
}

} // namespace ZOLBattle
