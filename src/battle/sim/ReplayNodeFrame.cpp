/*
 * Turns units, projectiles, the start of a battle and its clock and hands into bytes and back.
 * Units and decks are stored as changes: updateDirtyFlags compares a node with that of the frame
 * before and sets a bit for each group of fields that differs, encode writes the bits and then
 * just those fields, and decode reads the bits to know what follows. So updateDirtyFlags has to
 * run before encode. What a delta leaves out is filled in after reading, for units by applyDelta
 * on a copy of the earlier node, for decks by fillMissing.
 */
#include "battle/sim/ReplayFrame.h"
#include "core/ByteArray.h"

namespace ZOLBattle {

// ---- units

void ReplayNodeFrame_BattleUnit::updateDirtyFlags(bool forceDirty) {
    // The link to the earlier frame is weak and may have expired; that counts as having no earlier
    // frame, and the unit is then written in full.
    const auto prev = forceDirty ? nullptr : prevUnitFrame.lock();
    if (!prev) {
        dirtyFlags = 0x7FFF;
        return;
    }
    const auto flag = [](bool differs, std::int16_t dirty) { return differs ? dirty : std::int16_t{0}; };
    // Values are compared exactly, so even the smallest change sets a bit. dir.y has no bit: it is
    // neither compared nor written. A unit that stood still and only lost health gets Dirty_Health
    // alone, and encode then writes the flags, the id and the health.
    dirtyFlags = static_cast<std::int16_t>(
        flag(pos.x != prev->pos.x || pos.z != prev->pos.z, Dirty_PosXZ) | flag(pos.y != prev->pos.y, Dirty_PosY) |
        flag(dir.x != prev->dir.x || dir.z != prev->dir.z, Dirty_Rot) | flag(health != prev->health, Dirty_Health) |
        flag(anim != prev->anim, Dirty_Anim));
}

void ReplayNodeFrame_BattleUnit::encode(ByteArray& ba) const {
    ba.WriteShort(dirtyFlags);
    // The id goes out whatever the flags say, since the reader matches a delta to its unit by it.
    ba.WriteShort(id);
    if (dirtyFlags & Dirty_PosXZ) {
        ba.WriteFloat16(pos.x, ReplayFrame::kPosRange);
        ba.WriteFloat16(pos.z, ReplayFrame::kPosRange);
    }
    if (dirtyFlags & Dirty_PosY) ba.WriteFloat16(pos.y, ReplayFrame::kPosRange);
    if (dirtyFlags & Dirty_Rot) {
        ba.WriteFloat8(dir.x, ReplayFrame::kDirRange);
        ba.WriteFloat8(dir.z, ReplayFrame::kDirRange);
    }
    if (dirtyFlags & Dirty_Health) ba.WriteFloat(health);
    if (dirtyFlags & Dirty_Anim) ba.WriteByte(anim);
}

// A field whose bit is clear keeps what the node already had, which in a new node is just its
// initial value. The order and the ranges must stay the same as in encode, because nothing in the
// data names the fields.
void ReplayNodeFrame_BattleUnit::decode(const ReplayNodeSet*, ByteArray& ba) {
    dirtyFlags = ba.ReadShort();
    id = ba.ReadShort();
    if (dirtyFlags & Dirty_PosXZ) {
        pos.x = ba.ReadFloat16(ReplayFrame::kPosRange);
        pos.z = ba.ReadFloat16(ReplayFrame::kPosRange);
    }
    if (dirtyFlags & Dirty_PosY) pos.y = ba.ReadFloat16(ReplayFrame::kPosRange);
    if (dirtyFlags & Dirty_Rot) {
        dir.x = ba.ReadFloat8(ReplayFrame::kDirRange);
        dir.z = ba.ReadFloat8(ReplayFrame::kDirRange);
    }
    if (dirtyFlags & Dirty_Health) health = ba.ReadFloat();
    if (dirtyFlags & Dirty_Anim) anim = ba.ReadByte();
}

// The id isn't compared here: the caller has to pass the delta of the same unit.
void ReplayNodeFrame_BattleUnit::applyDelta(const ReplayNodeFrame_BattleUnit& deltaFrame) {
    if (deltaFrame.dirtyFlags & Dirty_PosXZ) {
        pos.x = deltaFrame.pos.x;
        pos.z = deltaFrame.pos.z;
    }
    if (deltaFrame.dirtyFlags & Dirty_PosY) pos.y = deltaFrame.pos.y;
    if (deltaFrame.dirtyFlags & Dirty_Rot) dir = deltaFrame.dir;
    if (deltaFrame.dirtyFlags & Dirty_Health) health = deltaFrame.health;
    if (deltaFrame.dirtyFlags & Dirty_Anim) anim = deltaFrame.anim;
}

// dirtyFlags and prevUnitFrame stay behind: the copy takes over the state of the unit, not the
// result of an earlier comparison.
void ReplayNodeFrame_BattleUnit::Copy(const ReplayNodeFrame_BattleUnit& o) {
    id = o.id;
    pos = o.pos;
    dir = o.dir;
    health = o.health;
    anim = o.anim;
}

// ---- projectiles

static void writeVec(ByteArray& ba, const Vec3& v, float range) {
    ba.WriteFloat16(v.x, range);
    ba.WriteFloat16(v.y, range);
    ba.WriteFloat16(v.z, range);
}

static Vec3 readVec(ByteArray& ba, float range) {
    Vec3 v;
    v.x = ba.ReadFloat16(range);
    v.y = ba.ReadFloat16(range);
    v.z = ba.ReadFloat16(range);
    return v;
}

// There are no flags in this record: position and velocity are written whole each time, so decode
// needs nothing from the frame before.
void ReplayNodeFrame_Proj::encode(ByteArray& ba) const {
    ba.WriteInt(id);
    writeVec(ba, pos, ReplayFrame::kPosRange);
    writeVec(ba, vel, ReplayFrame::kVelRange);
}

void ReplayNodeFrame_Proj::decode(const ReplayNodeSet*, ByteArray& ba) {
    id = ba.ReadInt();
    pos = readVec(ba, ReplayFrame::kPosRange);
    vel = readVec(ba, ReplayFrame::kVelRange);
}

// ---- the start

static void writeCards(ByteArray& ba, const std::vector<UnitClassIdentifier>& cards) {
    const auto count = static_cast<std::uint8_t>(cards.size());
    ba.WriteByte(count);
    // The loop runs to the narrowed count and not to size(), so the count byte agrees with the
    // number of cards that follow it.
    for (std::size_t i = 0; i < count; ++i) cards[i].encode(ba);
}

static void readCards(ByteArray& ba, std::vector<UnitClassIdentifier>& cards,
                      ReplayNodeFrame_BattleInit::CardsMap& cardsMap) {
    const std::int32_t count = ba.ReadByte();
    // The map gives the index of a card in the list. That holds only if the list is empty at the
    // start, as i counts from 0 while the cards are appended. If a card occurs twice, the later
    // index stays.
    for (std::int32_t i = 0; i < count; ++i) cardsMap[cards.emplace_back(ba)] = i;
}

void ReplayNodeFrame_BattleInit::encode(ByteArray& ba) const {
    ba.WriteString(mapEnv);
    ba.WriteInt(gridX);
    ba.WriteInt(gridY);
    // Row by row, with flags and height side by side: 4 + 1 bytes for a cell, which is the
    // kCellBytes that decode counts with.
    for (std::int32_t y = 0; y < gridY; ++y) {
        for (std::int32_t x = 0; x < gridX; ++x) {
            ba.WriteInt(squadGrid(x, y).flags);
            ba.WriteByte(terHeight(x, y));
        }
    }
    ba.WriteFloat(terHeightScale);
    ba.WriteByte(countDown ? 1 : 0);
    ba.WriteFloat(maxAtkEnergy);
    ba.WriteFloat(maxOpEnergy);
    writeCards(ba, atkCards);
    writeCards(ba, opCards);
}

void ReplayNodeFrame_BattleInit::decode(const ReplayNodeSet*, ByteArray& ba) {
    static constexpr std::int64_t kCellBytes = 5;
    mapEnv = ba.ReadString();
    gridX = ba.ReadInt();
    gridY = ba.ReadInt();
    // Zero by zero is accepted as an empty map, but 0 x 5 is not.
    if (gridX < 0 || gridY < 0 || (gridX == 0) != (gridY == 0))
        throw FormatError("a replay of " + std::to_string(gridX) + " x " + std::to_string(gridY) + " cells");
    // Checked before the grids are allocated, so that a damaged size can't ask for huge memory. A
    // grid of 20 x 30 has 600 cells and needs 3000 unread bytes. The product is taken in 64 bits,
    // as 65536 x 65536 would not fit in 32, and the length is divided because multiplying the
    // product by 5 could overflow even 64.
    if (std::int64_t{gridX} * gridY > ba.UnreadLen() / kCellBytes) throw IncompleteBufferException("a cut grid");
    squadGrid = Grid<GridNode>(gridX, gridY);
    terHeight = Grid<std::uint8_t>(gridX, gridY);
    for (std::int32_t y = 0; y < gridY; ++y) {
        for (std::int32_t x = 0; x < gridX; ++x) {
            squadGrid(x, y).flags = ba.ReadInt();
            terHeight(x, y) = ba.ReadByte();
        }
    }
    terHeightScale = ba.ReadFloat();
    countDown = ba.ReadByte() != 0;
    maxAtkEnergy = ba.ReadFloat();
    maxOpEnergy = ba.ReadFloat();
    readCards(ba, atkCards, atkCardsMap);
    readCards(ba, opCards, opCardsMap);
}

// ---- time and hands

void ReplayNodeFrame_Battle::updateDirtyFlags(bool forceDirty) {
    const auto prev = _prevBattleFrame.lock();
    // A missing earlier frame is passed on as null, which makes the deck mark everything as
    // changed.
    _atkDeck.updateDirtyFlags(prev ? &prev->_atkDeck : nullptr, forceDirty);
    _opDeck.updateDirtyFlags(prev ? &prev->_opDeck : nullptr, forceDirty);
}

void ReplayNodeFrame_Battle::encode(ByteArray& ba) const {
    ba.WriteLong(_maxTimeFrames);
    _atkDeck.encode(ba);
    _opDeck.encode(ba);
}

void ReplayNodeFrame_Battle::decode(const ReplayNodeSet* prevNodeSet, ByteArray& ba) {
    _maxTimeFrames = ba.ReadLong();
    _atkDeck.decode(ba);
    _opDeck.decode(ba);
    // The earlier node must itself be complete, so frames have to be decoded in order from one
    // that was written in full. Without an earlier node the decks keep just what was read.
    const auto prev = prevNodeSet ? prevNodeSet->findNodeFrame<ReplayNodeFrame_Battle>() : nullptr;
    if (!prev) return;
    _atkDeck.fillMissing(prev->_atkDeck);
    _opDeck.fillMissing(prev->_opDeck);
}

using ReplayDeck = ReplayNodeFrame_Battle::ReplayDeck;

std::int16_t ReplayNodeFrame_Battle::ReplaySlotCard::getDirtyFlags(const ReplaySlotCard& o) const {
    int flags = 0;
    if (_instanceID != o._instanceID) flags |= ReplayDeck::kDirtyFlag_InstanceID;
    if (_cardIdx != o._cardIdx) flags |= ReplayDeck::kDirtyFlag_CardIdx;
    if (_parentCardIdx != o._parentCardIdx) flags |= ReplayDeck::kDirtyFlag_ParentCardIdx;
    if (_reactivateDelay != o._reactivateDelay) flags |= ReplayDeck::kDirtyFlag_ReactivateDelay;
    if (_chargeCount != o._chargeCount) flags |= ReplayDeck::kDirtyFlag_ChargeCount;
    return static_cast<std::int16_t>(flags);
}

void ReplayDeck::updateDirtyFlags(const ReplayDeck* prevFrameDeck, bool forceDirty) {
    // All bits set, the answer for each early return below. A different number of slots also ends
    // there, since slots are compared by index and a new one would have nothing to be filled from.
    _dirtyFlags = -1;
    if (forceDirty || !prevFrameDeck || _slotcards.size() != prevFrameDeck->_slotcards.size()) return;
    int flags = 0;
    if (_energy != prevFrameDeck->_energy) flags |= kDirtyFlag_Energy;
    if (_nextCard != prevFrameDeck->_nextCard) flags |= kDirtyFlag_NextCard;
    // The deck has one set of bits for all its slots. If slot 0 changed its _cardIdx and slot 2
    // its _chargeCount, both fields are written for every slot.
    for (std::size_t i = 0; i < _slotcards.size(); ++i)
        flags |= _slotcards[i].getDirtyFlags(prevFrameDeck->_slotcards[i]);
    _dirtyFlags = static_cast<std::int16_t>(flags);
}

void ReplayDeck::encode(ByteArray& ba) const {
    ba.WriteShort(_dirtyFlags);
    if (_dirtyFlags & kDirtyFlag_Energy) ba.WriteFloat(_energy);
    if (_dirtyFlags & kDirtyFlag_NextCard) ba.WriteByte(_nextCard);
    const auto slots = static_cast<std::uint8_t>(_slotcards.size());
    // Written even when no slot changed: decode makes that many slots, and fillMissing then gives
    // them their values.
    ba.WriteByte(slots);
    for (std::size_t i = 0; i < slots; ++i) {
        const ReplaySlotCard& slot = _slotcards[i];
        if (_dirtyFlags & kDirtyFlag_InstanceID) ba.WriteShort(slot._instanceID);
        if (_dirtyFlags & kDirtyFlag_CardIdx) ba.WriteByte(slot._cardIdx);
        if (_dirtyFlags & kDirtyFlag_ParentCardIdx) ba.WriteByte(slot._parentCardIdx);
        if (_dirtyFlags & kDirtyFlag_ReactivateDelay) ba.WriteFloat(slot._reactivateDelay);
        if (_dirtyFlags & kDirtyFlag_ChargeCount) ba.WriteByte(slot._chargeCount);
    }
}

void ReplayDeck::decode(ByteArray& ba) {
    _dirtyFlags = ba.ReadShort();
    if (_dirtyFlags & kDirtyFlag_Energy) _energy = ba.ReadFloat();
    if (_dirtyFlags & kDirtyFlag_NextCard) _nextCard = ba.ReadByte();
    _slotcards.resize(ba.ReadByte());
    for (ReplaySlotCard& slot : _slotcards) {
        if (_dirtyFlags & kDirtyFlag_InstanceID) slot._instanceID = ba.ReadShort();
        if (_dirtyFlags & kDirtyFlag_CardIdx) slot._cardIdx = ba.ReadByte();
        if (_dirtyFlags & kDirtyFlag_ParentCardIdx) slot._parentCardIdx = ba.ReadByte();
        if (_dirtyFlags & kDirtyFlag_ReactivateDelay) slot._reactivateDelay = ba.ReadFloat();
        if (_dirtyFlags & kDirtyFlag_ChargeCount) slot._chargeCount = ba.ReadByte();
    }
}

// Works on the clear bits, the reverse of decode, and leaves _dirtyFlags alone, so they still tell
// which fields came from the data.
void ReplayDeck::fillMissing(const ReplayDeck& prev) {
    if (!(_dirtyFlags & kDirtyFlag_Energy)) _energy = prev._energy;
    if (!(_dirtyFlags & kDirtyFlag_NextCard)) _nextCard = prev._nextCard;
    // Bounded by the shorter list. When the lengths differ, updateDirtyFlags has set all bits, and
    // there is nothing to fill.
    for (std::size_t i = 0; i < std::min(_slotcards.size(), prev._slotcards.size()); ++i) {
        ReplaySlotCard& slot = _slotcards[i];
        const ReplaySlotCard& before = prev._slotcards[i];
        if (!(_dirtyFlags & kDirtyFlag_InstanceID)) slot._instanceID = before._instanceID;
        if (!(_dirtyFlags & kDirtyFlag_CardIdx)) slot._cardIdx = before._cardIdx;
        if (!(_dirtyFlags & kDirtyFlag_ParentCardIdx)) slot._parentCardIdx = before._parentCardIdx;
        if (!(_dirtyFlags & kDirtyFlag_ReactivateDelay)) slot._reactivateDelay = before._reactivateDelay;
        if (!(_dirtyFlags & kDirtyFlag_ChargeCount)) slot._chargeCount = before._chargeCount;
    }
}

} // namespace ZOLBattle
