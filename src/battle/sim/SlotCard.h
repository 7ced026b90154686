// The places where a card can be during a battle besides the queue: a slot of the hand, or aside until its hero dies.
#pragma once

#include "core/ASObject.h"
#include "core/FPVec2.h"
#include "core/Namespaces.h"
#include "defs/DataDefs.h"

#include <cstdint>
#include <memory>

namespace QuenCore {
class ByteArray;
}

namespace ZOLBattle {

class BattleState;
class CardDeck;

// One slot of the hand. Once a card that can be reactivated is played, its slot keeps the ability of the placed unit,
// with a number of charges.
class SlotCard {
public:
    bool empty() const { return instanceID < 0; }
    void reset() { *this = {}; }
    SlotCard clone() const { return *this; }
    bool isReactivationCard() const { return parentCard != nullptr; }
    Fix64 getCost() const;
    Fix64 getReactivateDelay() const { return reactivateDelay; }
    Fix64 getMaxReactivateDelay() const { return maxDelay; }
    bool canUseCard(const CardDeck& deck) const;
    // After a use. Whether the slot keeps a card.
    bool setupNextReactivation(CardDeck& deck, DataSet& dataSet, std::int32_t placedUnitID, bool pendingPlaceUnit);
    // Once per frame. Whether the slot is to be emptied.
    bool update(BattleState& bstate);
    // Seconds until the energy covers the cost.
    Fix64 getAddDeployDelay(const CardDeck& deck) const;

    ObjectRef serialize() const;
    void deserialize(const ASObject& o, DataSet& dataSet);
    static void WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const SlotCard* v, bool write); // `v` may be null

    std::int32_t instanceID = -1;              // of the card in its deck; −1 for an empty slot
    std::shared_ptr<const CardDef> card;       // the ability, once the card is played
    std::int32_t curUnitID = 0;                // that the last use placed
    std::shared_ptr<const CardDef> parentCard; // the card whose ability this is
    std::int32_t parentCardInstanceID = -1;
    std::int32_t chargeCount = 0;         // uses left of the ability
    std::int32_t parentCardUnitID = 0;    // 0 until that unit is placed
    bool pendingParentCardUnitID = false; // the card was paid before its unit is placed
    bool playChargeEffect = true;         // still to be shown once the delay is over
    Fix64 reactivateDelay, maxDelay;      // seconds: what is left, and all of it
    bool pendingDeploy = false;           // the user has played the card, the frame hasn't come yet
};

// A hero's card, which may not come back while the hero lives.
class DisabledCard {
public:
    void reset() { *this = {}; }
    DisabledCard clone() const { return *this; }
    static void WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const DisabledCard* v, bool write); // `v` may be null

    std::shared_ptr<const CardDef> card; // null for a free entry
    std::int32_t unitID = 0;             // 0 until the hero is placed
    std::int32_t slotInstanceID = -1;    // of the card when it left the hand
};

// Where a card that can be reactivated was placed.
class ParentCardUnit {
public:
    void init(const FPVec2& pos) { *this = {pos, 0}; }
    ParentCardUnit clone() const { return *this; }
    static void WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const ParentCardUnit* v, bool write); // `v` may be null

    FPVec2 _placePos;
    std::int32_t _placedUnitID = 0;
};

} // namespace ZOLBattle
