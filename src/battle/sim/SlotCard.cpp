/*
 * Runs one slot of the hand through a battle: whether its card can be used, what the slot holds
 * after the use, and how it waits for the next one. A card that can be reactivated is replaced by
 * its ability when played, and parentCard keeps the original, so a set parentCard is what tells
 * the two states apart. canUseCard comes before a use and setupNextReactivation after it, while
 * update counts the delay down frame by frame. The rest stores the state as an object or writes it
 * as bytes for verification.
 */
#include "battle/sim/SlotCard.h"

#include "battle/sim/BattleState.h"
#include "battle/sim/BattleUnit.h"
#include "battle/sim/BattleUnitFactory.h"
#include "battle/sim/CardDeck.h"
#include "battle/sim/VerifyRecord.h"
#include "core/Convert.h"
#include "defs/BattleDefs.h"
#include "defs/CardDef.h"
#include "defs/CardDefs.h"
#include "defs/UnitDefs.h"

namespace ZOLBattle {

Fix64 SlotCard::getCost() const { return card ? card->cost : Fix64::Zero; }

bool SlotCard::canUseCard(const CardDeck& deck) const {
    if (!card) return false;
    // The energy may fall short by up to cardDropDebtCost. With a cost of 5 and an allowed debt of
    // 1, an energy of 4 is enough and 3.5 is not.
    if (!deck._infEnergy && deck._energy + deck._cardDefs->cardDropDebtCost < getCost()) return false;
    return reactivateDelay <= Fix64::Zero;
}

// The slot gets a new instance id with each use, so that nothing that waits for the old one can use it again.
bool SlotCard::setupNextReactivation(CardDeck& deck, DataSet& dataSet, std::int32_t placedUnitID,
                                     bool pendingPlaceUnit) {
    // The ability itself was used. With 3 charges the first two uses leave 2 and 1 and keep the
    // slot, and the third brings the count to 0 and returns false, before a new instance id is
    // drawn.
    if (parentCard) {
        reactivateDelay = maxDelay = parentCard->reactivateDelay;
        playChargeEffect = true;
        if (--chargeCount <= 0) return false;
    } else {
        // The ability belongs to a placed unit, so without one, and with none pending, there is
        // nothing to keep. card must not be null here.
        if (!card->isReactivateParent || (placedUnitID < 1 && !pendingPlaceUnit)) return false;
        // The card and its instance id have to be saved before both are overwritten further down.
        parentCard = card;
        parentCardInstanceID = instanceID;
        parentCardUnitID = placedUnitID;
        pendingParentCardUnitID = pendingPlaceUnit;
        curUnitID = 0;
        card =
            dataSet.unitDefs->getCardDef(UnitClassIdentifier::buildFromLegacyId(parentCard->reactivateCardID), dataSet);
        chargeCount = parentCard->reactivateCharges;
        reactivateDelay = maxDelay = parentCard->reactivateFirstDelay;
    }
    instanceID = deck.newCardInstanceID();
    return true;
}

bool SlotCard::update(BattleState& bstate) {
    if (!parentCard || chargeCount <= 0) return false;
    // An id of 0 means that the unit is still to be placed. The slot then has no parent but must
    // not be emptied, so only a positive id that finds no living unit returns true.
    const BattleUnit* parent = parentCardUnitID > 0 ? bstate._unitFactory->getUnit(parentCardUnitID) : nullptr;
    if (parentCardUnitID > 0 && (!parent || parent->checkFlags(BattleUnit::Flag_Dead))) return true;
    if (reactivateDelay > Fix64::Zero) {
        // Clamped, as the last step may be longer than what is left. The effect is in the other
        // branch, so it shows at the earliest in the frame after the delay has run out, and it
        // waits until the unit exists.
        reactivateDelay = Fix64::Max(Fix64::Zero, reactivateDelay - BattleDefs::kFrameTime);
    } else if (playChargeEffect && parent && parent->_unitClass->effectReactCharge) {
        bstate.addParticleElem(parent->_unitClass->effectReactCharge, *parent, 0);
        playChargeEffect = false;
    }
    return false;
}

Fix64 SlotCard::getAddDeployDelay(const CardDeck& deck) const {
    if (deck._energyRate <= Fix64::Zero) return Fix64::Zero;
    // _energyRate is the gain per frame, so this is the seconds for one unit of energy. With 0.1
    // per frame and frames of 0.05 seconds it is 0.5, and 3 missing units take 1.5 seconds. A rate
    // of zero was turned away above, as it can't be divided by.
    const Fix64 perUnit = BattleDefs::kFrameTime / deck._energyRate;
    return Fix64::Max(Fix64::Zero, (getCost() - deck._energy) * perUnit);
}

// ---- stored forms

ObjectRef SlotCard::serialize() const {
    const auto idOf = [](const std::shared_ptr<const CardDef>& c) { return c ? Value(c->id.encodeObj()) : Value(); };
    // Cards are stored by id only, and the delays as raw fixed-point numbers, so they come back
    // without rounding. pendingDeploy isn't stored, and deserialize leaves it unchanged.
    return ASObject::make({{"id", instanceID},
                           {"cID", idOf(card)},
                           {"uID", curUnitID},
                           {"pcID", idOf(parentCard)},
                           {"pcIID", parentCardInstanceID},
                           {"ch", chargeCount},
                           {"pcUID", parentCardUnitID},
                           {"ppUID", pendingParentCardUnitID ? 1 : 0},
                           {"pce", playChargeEffect},
                           {"d", reactivateDelay.RawValue()},
                           {"md", maxDelay.RawValue()}});
}

void SlotCard::deserialize(const ASObject& o, DataSet& dataSet) {
    // The definition is looked up again in the data set; a key without an object gives null, which
    // is how an absent card was stored.
    const auto cardOf = [&](const char* key) -> std::shared_ptr<const CardDef> {
        const ASObject* id = o.get(key).object();
        return id ? dataSet.unitDefs->getCardDef(UnitClassIdentifier(*id), dataSet) : nullptr;
    };
    instanceID = Convert::toInt32(o.get("id"));
    card = cardOf("cID");
    curUnitID = Convert::toInt32(o.get("uID"));
    parentCard = cardOf("pcID");
    parentCardInstanceID = Convert::toInt32(o.get("pcIID"));
    chargeCount = Convert::toInt32(o.get("ch"));
    parentCardUnitID = Convert::toInt32(o.get("pcUID"));
    pendingParentCardUnitID = Convert::toBool(o.get("ppUID"));
    playChargeEffect = Convert::toBool(o.get("pce"));
    reactivateDelay = Fix64::FromRaw(Convert::toInt64(o.get("d")));
    maxDelay = Fix64::FromRaw(Convert::toInt64(o.get("md")));
}

// Takes a pointer to the shared pointer, so that a missing record and a record without a card both
// end as a null id.
static void verifyCardID(ByteArray& b1, ByteArray* b2, const std::shared_ptr<const CardDef>* card, bool write) {
    UnitClassIdentifier::WriteVerifyBytes(b1, b2, card && *card ? &(*card)->id : nullptr, write);
}

void SlotCard::WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const SlotCard* v, bool write) {
    const VerifyRecord verify(b1, b2, v, write);
    // Written apart from the other fields because the two card ids come between them, and the
    // order is part of the byte layout.
    verify.fields<&SlotCard::instanceID>();
    verifyCardID(b1, b2, v ? &v->card : nullptr, write);
    verifyCardID(b1, b2, v ? &v->parentCard : nullptr, write);
    verify.fields<&SlotCard::curUnitID, &SlotCard::parentCardInstanceID, &SlotCard::chargeCount,
                  &SlotCard::parentCardUnitID, &SlotCard::pendingParentCardUnitID, &SlotCard::playChargeEffect,
                  &SlotCard::reactivateDelay, &SlotCard::maxDelay>();
    verify.value(false); // pendingDeploy belongs to the player's screen: the server's run never has it
}

void DisabledCard::WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const DisabledCard* v, bool write) {
    verifyCardID(b1, b2, v ? &v->card : nullptr, write);
    VerifyRecord(b1, b2, v, write).fields<&DisabledCard::unitID, &DisabledCard::slotInstanceID>();
}

void ParentCardUnit::WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const ParentCardUnit* v, bool write) {
    VerifyRecord(b1, b2, v, write).fields<&ParentCardUnit::_placePos, &ParentCardUnit::_placedUnitID>();
}

} // namespace ZOLBattle
