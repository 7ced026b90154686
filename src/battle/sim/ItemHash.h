// Items near a point.
#pragma once

#include "battle/sim/BlockHash.h"
#include "defs/BattleItemDefs.h"

#include <memory>

namespace ZOLBattle {

class BattleItem;
class BattleItemFactory;

class ItemHash : public BlockHash<BattleItem> {
public:
    using Items = FoundList<BattleItem>;

    ItemHash() = default;
    ItemHash(std::int32_t gridX, std::int32_t gridY) { init(gridX, gridY); }

    void addItem(BattleItem& item);
    void removeItem(BattleItem& item); // in no block: fine
    void updateItem(BattleItem& item);

    // An item in several blocks comes several times.
    Items findItems(const FPVec3& p, Fix64 radius, BattleItemDef::IType type);

    // `newFactory` must have the copies of all items already.
    std::unique_ptr<ItemHash> clone(const BattleItemFactory& newFactory) const;
};

} // namespace ZOLBattle
