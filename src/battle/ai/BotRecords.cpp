/*
 * Sums a card's units into one strength record, lines cards up in a queue and keeps the best
 * target found so far. A queue starts with initStrategy(), which clears the old position and
 * score, and then gets its target and path. nextCard() walks it and empties it after the last
 * card. Each record can also write its fields through VerifyRecord, where the order of the fields
 * is part of the result.
 */
#include "battle/ai/BotRecords.h"

#include "battle/sim/BattleState.h"
#include "battle/sim/VerifyRecord.h"
#include "battle/units/DeployZone.h"
#include "defs/CardDef.h"
#include "defs/UnitDefs.h"

namespace ZOLBattle {

// ---- cards

void CardGroupStat::init(BattleState& bstate, std::int32_t sIdx, const CardDef& card, bool pending) {
    slotIdx = sIdx;
    energyCost = card.cost;
    cardID = card.id;
    pendingCard = pending;
    hideCard = card.hideCard;
    // The shorter of the two lists decides. Meant for a fresh record, since addUnits() adds to the
    // totals and nothing here clears them first.
    for (std::size_t k = 0; k < std::min(card.units.size(), card.cnt.size()); ++k) {
        if (card.cnt[k] <= 0) continue;
        const UnitClassIdentifier id(card.units[k], card.id.evolution, card.id.level, card.id.rarity,
                                     card.id.components);
        if (const auto uc = bstate._dataSet->unitDefs->getUnitDef(id, *bstate._dataSet)) addUnits(uc, card.cnt[k]);
    }
    // A card without known units, or with units of no health, gets 1, so the total is above zero
    // after init().
    if (totalHealth <= Fix64::Zero) totalHealth = Fix64::One;
}

void CardGroupStat::addUnits(const std::shared_ptr<const UnitClass>& uc, std::int32_t cnt) {
    const Fix64 count(cnt);
    unitClasses.push_back(uc);
    classifyFlags |= uc->classifyFlags;
    unitCount += cnt;
    // Weighted by count: 3 units of 10 dps and then 1 of 40 give 3 * 10 + 1 * 40 = 70.
    totalDPS.MulAdd(uc->dps, count);
    totalAttack.MulAdd(uc->mainAttack().fpAttack, count);
    totalHealth.MulAdd(uc->fpHealth, count);
    isStructure = uc->catFlags & UnitClass::kCatFlag_Structure;
    isTrap = uc->catFlags & UnitClass::kCatFlag_Trap;
    abilityType = uc->abilityType;
    if (uc->canAttackAir()) noAirAttack = false;
}

void CardGroupStat::WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const CardGroupStat* v, bool write) {
    using C = CardGroupStat;
    const VerifyRecord verify(b1, b2, v, write);
    verify.fields<&C::slotIdx>();
    verify.record<&C::cardID>();
    verify.fields<&C::pendingCard>();
    // Only the ids of the unit classes go in, not their definitions. Without a record to read the
    // list counts as empty.
    verify.list(verify.v ? v->unitClasses.size() : 0, [&](std::size_t i) {
        UnitClassIdentifier::WriteVerifyBytes(b1, b2, verify.v ? &v->unitClasses[i]->id : nullptr, write);
    });
    verify.fields<&C::classifyFlags, &C::unitCount, &C::abilityType, &C::totalDPS, &C::totalAttack, &C::totalHealth,
                  &C::isStructure, &C::isTrap, &C::noAirAttack, &C::hideCard, &C::energyCost, &C::deployWait,
                  &C::placeZone>();
}

// ---- queues

void QueueStrategyInfo::reset() {
    // targetIdx, the path zones and the area hint outlive a reset.
    currentCardIndx = -1;
    cards.clear();
    elapsedTime = energy = score = Fix64::Zero;
    targetPos = nextDeployPos = {};
}

void QueueStrategyInfo::initStrategy(const std::vector<CardGroupStat>& newCards) {
    // reset() clears cards, and newCards with it if both are the same list.
    const std::vector<CardGroupStat> copies = newCards; // these may be our own
    reset();
    cards = copies;
    // An empty list also gets index 0: hasNext() is then false, and getCurrentCard() throws
    // instead of returning null.
    currentCardIndx = 0;
    if (!cards.empty()) energy = cards.front().energyCost;
}

// Call it after initStrategy(), whose reset() would wipe the position and the score again.
void QueueStrategyInfo::initTaget(std::int32_t bestTargetIdx, const FPVec3& bestTargetPos, Fix64 bestScore) {
    targetIdx = bestTargetIdx;
    targetPos = bestTargetPos;
    score = bestScore;
}

void QueueStrategyInfo::initDeployInfo(std::int32_t pz, std::int32_t ah, bool pickRndPath) {
    // Must come before pathZone is overwritten. With no zone yet, pz 2 sets both; once there is a
    // target, a later pz 3 changes pathZone alone and the persistent one stays 2.
    if (targetIdx < 0 || pathZone < 0) persistentPathZone = pz;
    pathZone = pz;
    pickRandomPath = pickRndPath;
    areaHint = ah;
}

const CardGroupStat* QueueStrategyInfo::getCurrentCard() const {
    if (currentCardIndx < 0) return nullptr;
    if (!hasNext()) throw RangeError("no card " + std::to_string(currentCardIndx) + " in the queue");
    return &cards[static_cast<std::size_t>(currentCardIndx)];
}

void QueueStrategyInfo::nextCard() {
    // Three cards go 0, 1, 2 and then back to −1. The size is made signed before the subtraction,
    // so an empty list gives −1 and does not wrap around.
    if (currentCardIndx >= static_cast<std::int32_t>(cards.size()) - 1) {
        reset();
        return;
    }
    currentCardIndx++;
    elapsedTime = Fix64::Zero;
    energy = getCurrentCard()->energyCost;
}

void QueueStrategyInfo::WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const QueueStrategyInfo* v, bool write) {
    using Q = QueueStrategyInfo;
    const VerifyRecord verify(b1, b2, v, write);
    verify.fields<&Q::currentCardIndx>();
    verify.records<&Q::cards>();
    verify.fields<&Q::slotIndx, &Q::elapsedTime, &Q::energy, &Q::targetIdx, &Q::targetPos, &Q::nextDeployPos, &Q::score,
                  &Q::pathZone, &Q::persistentPathZone, &Q::areaHint, &Q::pickRandomPath>();
}

// ---- targets

BestTargetInfo::BestTargetInfo() = default;
// Defined here because the header knows DeployZone only by name, and unique_ptr needs the whole
// type to delete it.
BestTargetInfo::~BestTargetInfo() = default;
BestTargetInfo::BestTargetInfo(const BestTargetInfo& other) { *this = other; }

BestTargetInfo& BestTargetInfo::operator=(const BestTargetInfo& other) {
    init(other.slotIdx, other.slotClassifyFlags, other.targetIdx, other.targetPos, other.score, other.pathZone,
         other.placeZone);
    // Each copy owns its own zone. The clone is made before the old zone is let go, so assigning a
    // record to itself works.
    deployZone = other.deployZone ? other.deployZone->clone() : nullptr;
    return *this;
}

// Leaves deployZone as it is; a caller with a new choice has to set that separately.
void BestTargetInfo::init(std::int32_t bestSlotIdx, std::int32_t bestSlotClassifyFlags, std::int32_t bestTargetIdx,
                          const FPVec3& bestTargetPos, Fix64 bestScore, std::int32_t bestPath, PlaceZone bestZone) {
    slotIdx = bestSlotIdx;
    slotClassifyFlags = bestSlotClassifyFlags;
    targetIdx = bestTargetIdx;
    targetPos = bestTargetPos;
    score = bestScore;
    pathZone = bestPath;
    placeZone = bestZone;
}

void BestTargetInfo::WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const BestTargetInfo* v, bool write) {
    using B = BestTargetInfo;
    VerifyRecord(b1, b2, v, write)
        .fields<&B::slotIdx, &B::slotClassifyFlags, &B::targetIdx, &B::targetPos, &B::score, &B::placeZone,
                &B::pathZone>();
    // When writing, v must not be null, as the zone is read through it; the zone itself may be.
    DeployZone::WriteVerifyBytes(b1, b2, write ? v->deployZone.get() : nullptr, write);
}

// ---- delays and loops

void DelayInfo::WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const DelayInfo* v, bool write) {
    using D = DelayInfo;
    VerifyRecord(b1, b2, v, write).fields<&D::_energy, &D::_delay, &D::_timer, &D::_is_switch, &D::_is_on>();
}

void LoopInfo::WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const LoopInfo* v, bool write) {
    VerifyRecord(b1, b2, v, write).fields<&LoopInfo::_i, &LoopInfo::_j, &LoopInfo::_i_count, &LoopInfo::_j_count>();
}

} // namespace ZOLBattle
