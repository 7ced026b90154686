/*
 * Owns the items of a battle and moves them between three places: the list in id order, the hash
 * for searches by position, and a cache of scrap for use again. spawnItem adds to the list and,
 * through the item's init, to the hash. doFrame updates the items and retires the dead through
 * _destroyItem, which undoes both. init must run before the first spawn, because it makes the
 * hash.
 */
#include "battle/sim/BattleItemFactory.h"

#include "battle/sim/BattleState.h"
#include "battle/sim/ItemHash.h"
#include "battle/sim/VerifyRecord.h"

#include <algorithm>

namespace ZOLBattle {

BattleItemFactory::BattleItemFactory() = default;
BattleItemFactory::~BattleItemFactory() = default;

void BattleItemFactory::init(BattleState& bstate) {
    _nextID = 1;
    // The items must leave the hash before it is set up anew. On the first call there is no hash
    // yet, but then the list is empty and _destroyItem is not reached.
    destroyAllItems();
    if (_itemHash)
        _itemHash->init(bstate._gridSizeX, bstate._gridSizeY);
    else
        _itemHash = std::make_unique<ItemHash>(bstate._gridSizeX, bstate._gridSizeY);
}

void BattleItemFactory::destroyAllItems() {
    while (!_items.empty()) _destroyItem(0);
}

BattleItem* BattleItemFactory::spawnItem(BattleState& bstate, std::string_view itemTypeID, const FPVec3& p,
                                         std::int32_t itemFlags, std::int32_t spawnerUnitID) {
    auto def = bstate._dataSet->itemDefs->getItemDef(itemTypeID);
    if (!def) return nullptr;
    std::unique_ptr<BattleItem> item;
    if (def->_type == BattleItemDef::IType::Scrap && !_scrapCache.empty()) {
        item = std::move(_scrapCache.back());
        _scrapCache.pop_back();
    } else {
        item = std::make_unique<BattleItem>();
    }
    // Ids only grow and new items go to the end of the list, which keeps it sorted for the binary
    // search in getItem. The definition is moved away here, so its type has to be read before.
    item->init(bstate, _nextID++, std::move(def), p, itemFlags, spawnerUnitID);
    return _items.emplace_back(std::move(item)).get();
}

void BattleItemFactory::doFrame(BattleState& bstate) {
    // Going backwards, an erase shifts only items that have had their update. If item 3 of 0 to 4
    // dies, item 4 moves to place 3 and the loop goes on with 2.
    for (std::size_t i = _items.size(); i-- > 0;) {
        _items[i]->onUpdate(bstate);
        if (_items[i]->_flags & BattleItem::ItemFlag_Dead) _destroyItem(i);
    }
}

void BattleItemFactory::_destroyItem(std::size_t itemListIdx) {
    // Taken out of the list first, so that the erase does not free it while the hash still has to
    // let go of it. Scrap then goes to the cache, and other items are freed on return.
    std::unique_ptr<BattleItem> item = std::move(_items[itemListIdx]);
    _items.erase(_items.begin() + static_cast<std::ptrdiff_t>(itemListIdx));
    _itemHash->removeItem(*item);
    if (item->_itemDef->_type == BattleItemDef::IType::Scrap) _scrapCache.push_back(std::move(item));
}

BattleItem* BattleItemFactory::getItem(std::int32_t idkey) const {
    // The search stops at the first id not below the one wanted. With ids 3 and 7, asking for 5
    // lands on 7, hence the second test.
    const auto item = std::ranges::lower_bound(_items, idkey, {}, [](const auto& i) { return i->_idkey; });
    return item != _items.end() && (*item)->_idkey == idkey ? item->get() : nullptr;
}

BattleItem* BattleItemFactory::findClosestItem(BattleState& bstate, BattleItemDef::IType type,
                                               std::uint32_t /*attackerFlag*/, std::int32_t callerUnitID,
                                               bool checkMarkedForPickup, const FPVec3& pos, Fix64 radius) {
    BattleItem* best = nullptr;
    Fix64 bestDistSq = Fix64::MaxValue;
    // An item can lie in several blocks of the hash and come up once for each. This scratch set,
    // shared through the battle state, lets it be weighed once.
    bstate._tmpHashIntSet.clear();
    for (BattleItem* item : _itemHash->findItems(pos, radius, type)) {
        if (item->_spawnerUnitID == callerUnitID || item->_flags & BattleItem::ItemFlag_PickingUp) continue;
        if (!bstate._tmpHashIntSet.add(item->_idkey)) continue;
        const Fix64 distSq = FPVec3::DistanceSq2D(item->_pos, pos);
        // Squares spare the root: with a radius of 5, a squared distance of 25 is still in reach.
        // Of two items equally far, the one found first wins.
        if (distSq > Fix64::Sq(radius) || distSq >= bestDistSq) continue;
        best = item;
        bestDistSq = distSq;
    }
    // Only the nearest item is tried. When its claim is not confirmed the result is null, even if
    // another item is in reach, and the caller has to ask again in a later frame.
    if (best && checkMarkedForPickup &&
        !best->updateCheckOptPickup(*bstate._unitFactory, callerUnitID, bestDistSq, bstate._curFrame))
        return nullptr;
    return best;
}

std::unique_ptr<BattleItemFactory> BattleItemFactory::clone() const {
    auto copy = std::make_unique<BattleItemFactory>();
    copy->_nextID = _nextID;
    for (const auto& item : _items) copy->_items.push_back(item->clone());
    // The hash is cloned after the items, because it is given the new factory to work with.
    if (_itemHash) copy->_itemHash = _itemHash->clone(*copy);
    return copy;
}

void BattleItemFactory::WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const BattleItemFactory* v, bool write) {
    const VerifyRecord verify(b1, b2, v, write);
    verify.fields<&BattleItemFactory::_nextID>();
    verify.records<&BattleItemFactory::_items>();
}

} // namespace ZOLBattle
