/*
 * Carries one item from its drop until it is flagged dead. init files it in the item hash, then
 * onUpdate runs down either the wait before a pickup or, for scrap, its life. Death is only a flag
 * here: BattleItemFactory::doFrame takes the item off its list. The factory's hash must exist
 * before init, because setPos goes through it.
 */
#include "battle/sim/BattleItem.h"

#include "battle/sim/BattleItemFactory.h"
#include "battle/sim/BattleState.h"
#include "battle/sim/BattleUnit.h"
#include "battle/sim/BattleUnitFactory.h"
#include "battle/sim/ItemHash.h"
#include "battle/sim/VerifyRecord.h"
#include "defs/BattleDefs.h"

namespace ZOLBattle {

void BattleItem::init(BattleState& bstate, std::int32_t idkey, std::shared_ptr<const BattleItemDef> itemDef,
                      const FPVec3& pos, std::int32_t itemFlags, std::int32_t spawnerUnitID) {
    _idkey = idkey;
    _spawnerUnitID = spawnerUnitID;
    _itemDef = std::move(itemDef);
    _flags = itemFlags;
    _life = _itemDef->_lifeTime;
    setPos(bstate, pos);
    _facing = FPVec3::PosZ;
    // Both draws move the battle's shared random sequence, so their number and order must stay as
    // they are. A draw of 0.75 becomes 0.25 before normalizing.
    _facing.x = bstate._random.nextFPFloat() - Fix64::Half;
    _facing.z = bstate._random.nextFPFloat() - Fix64::Half;
    _facing.Normalize();
}

void BattleItem::setPos(BattleState& bstate, const FPVec3& p) {
    ItemHash& hash = *bstate._itemFactory->_itemHash;
    hash.removeItem(*this);
    _pos = p;
    hash.addItem(*this);
}

void BattleItem::onUpdate(BattleState& bstate) {
    // A running pickup comes first: scrap does not age while it is being picked up, so it cannot
    // expire under the unit that waits for it.
    if (_pendingPickupTime > Fix64::Zero) {
        _pendingPickupTime -= BattleDefs::kFrameTime;
        if (_pendingPickupTime <= Fix64::Zero) pickup(bstate, _pendingPickupUnitID);
    } else if (_itemDef->_type == BattleItemDef::IType::Scrap) {
        _life -= BattleDefs::kFrameTime;
        if (_life <= Fix64::Zero) _flags |= ItemFlag_Dead;
    }
}

// The time must be above zero, since onUpdate picks up only at the end of a countdown that it has
// found running.
void BattleItem::setPendingPickup(BattleState& /*bstate*/, std::int32_t pickupUnitID, Fix64 pendingTime) {
    _flags |= ItemFlag_PickingUp;
    _pendingPickupTime = pendingTime;
    _pendingPickupUnitID = pickupUnitID;
}

void BattleItem::pickup(BattleState& bstate, std::int32_t pickupUnitID) {
    if (_itemDef->_type == BattleItemDef::IType::Scrap) {
        // The unit may be gone by the time the wait ends. The item is used up all the same.
        if (BattleUnit* unit = bstate._unitFactory->getUnit(pickupUnitID)) unit->addScrap(bstate);
    }
    _flags |= ItemFlag_Dead;
}

bool BattleItem::updateCheckOptPickup(const BattleUnitFactory& unitFactory, std::int32_t callerUnitID, Fix64 minDistSq,
                                      std::int64_t curFrame) {
    if (_flags & ItemFlag_PickingUp) return false;
    // A claim made in frame 10 gives 0 in frame 11 and 1 in frame 12, which confirm it, but -1 in
    // frame 10 itself and 2 in frame 13. This is worked out before the claim can change below, so
    // whoever takes it over now gets false.
    const std::int64_t framesSince = curFrame - 1 - _optPickupFrame;
    const bool confirmed = callerUnitID == _optPickupUnitID && (framesSince == 0 || framesSince == 1);
    if (_optPickupUnitID > 0) {
        const BattleUnit* holder = unitFactory.getUnit(_optPickupUnitID);
        if (!holder || holder->checkFlags(BattleUnit::Flag_Dead)) _optPickupUnitID = 0;
    }
    // The distance compared is the one stored with the claim, not where the holder is now. A
    // holder that comes nearer renews its own claim and frame.
    if (minDistSq < _optPickupDistSq || _optPickupUnitID == 0) {
        _optPickupUnitID = callerUnitID;
        _optPickupDistSq = minDistSq;
        _optPickupFrame = curFrame;
    }
    return confirmed;
}

std::unique_ptr<BattleItem> BattleItem::clone() const {
    auto copy = std::make_unique<BattleItem>(*this);
    // The copied range belongs to the hash of the source item, and the copy is not in that hash.
    copy->_hashNodes.clear();
    return copy;
}

void BattleItem::WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const BattleItem* v, bool write) {
    using I = BattleItem;
    const VerifyRecord verify(b1, b2, v, write);
    verify.fields<&I::_idkey, &I::_spawnerUnitID>();
    verify.value(v ? v->_itemDef->_id : std::string());
    verify.fields<&I::_flags, &I::_life, &I::_pos, &I::_facing, &I::_pendingPickupTime, &I::_pendingPickupUnitID,
                  &I::_optPickupUnitID, &I::_optPickupDistSq, &I::_optPickupFrame>();
}

} // namespace ZOLBattle
