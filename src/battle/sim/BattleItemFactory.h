// Makes, finds and retires what lies on the battlefield.
#pragma once

#include "battle/sim/BattleItem.h"
#include "defs/BattleItemDefs.h"

#include <string_view>

namespace ZOLBattle {

class ItemHash;

class BattleItemFactory {
public:
    BattleItemFactory();
    ~BattleItemFactory();

    void init(BattleState& bstate); // for a wave
    void destroyAllItems();
    // Null, without a random draw, when the data has no such item.
    BattleItem* spawnItem(BattleState& bstate, std::string_view itemTypeID, const FPVec3& p, std::int32_t itemFlags,
                          std::int32_t spawnerUnitID);
    void doFrame(BattleState& bstate);

    const std::vector<std::unique_ptr<BattleItem>>& getItems() const { return _items; }
    BattleItem* getItem(std::int32_t idkey) const; // null when it is gone
    // Of any side, but not what the caller dropped itself. With `checkMarkedForPickup` the item is claimed first and
    // comes back when the claim holds.
    BattleItem* findClosestItem(BattleState& bstate, BattleItemDef::IType type, std::uint32_t attackerFlag,
                                std::int32_t callerUnitID, bool checkMarkedForPickup, const FPVec3& pos, Fix64 radius);

    std::unique_ptr<BattleItemFactory> clone() const;
    static void WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const BattleItemFactory* v, bool write);

    std::int32_t _nextID = 1;
    std::vector<std::unique_ptr<BattleItem>> _items;      // in the order of their ids
    std::unique_ptr<ItemHash> _itemHash;                  // null before the first wave
    std::vector<std::unique_ptr<BattleItem>> _scrapCache; // for use again, the last one first

private:
    void _destroyItem(std::size_t itemListIdx);
};

} // namespace ZOLBattle
