// One side's cards and energy. Cards go round: from the front of the queue into the hand, played, and back to the
// queue's end; a hero's card waits aside until the hero is dead.
#pragma once

#include "battle/sim/BattleRandom.h"
#include "battle/sim/SlotCard.h"
#include "core/ASMap.h"
#include "defs/UnitClassIdentifier.h"

#include <map>
#include <string>
#include <vector>

namespace ZOLCore {
class CardDefs;
}

namespace ZOLBattle {

class BattleSim;

class CardDeck {
public:
    using Cards = std::vector<std::shared_ptr<const CardDef>>;

    // Starts the deck for a wave. The cards that `reqHand` names (base types; may be null) come first.
    void init(const BattleSim& sim, const BattleState* state, bool isAttacker,
              const std::vector<UnitClassIdentifier>& playerCards, std::int32_t waveIdx, std::int64_t waveStartFrame,
              const std::vector<std::string>* reqHand);
    void update(BattleState& state);

    // False when no slot holds the card or it can't be used now.
    bool useCard(BattleState& bstate, const FPVec2& placePos, std::int32_t instanceID, std::int64_t curFrame,
                 std::int32_t placedUnitID, bool pendingPlaceUnit);
    void onCardUnitSpawned(BattleState& bstate, std::int32_t cardInstanceID, std::int64_t curFrame,
                           std::int32_t placedUnitID, const FPVec2& placePos, bool isReactivateParent);
    // Up to the regeneration's limit when capped, else up to the higher one.
    void addBonus(Fix64 e, bool cap, std::int64_t curFrame);

    Fix64 getCurMaxEnergy() const { return Fix64::Max(_energy, _initMaxEnergy); } // the energy bar's full length
    SlotCard* getSlotCard(std::int32_t slotIdx);                                  // null outside the hand
    const SlotCard* getSlotCard(std::int32_t slotIdx) const;
    bool canUseCard(std::int32_t instanceID) const;
    std::int32_t getParentCardUnitID(const BattleState& bstate, std::int32_t parentCardInstanceID) const; // 0: none
    void clearParentCardUnit(BattleState& bstate, std::int32_t parentCardInstanceID);
    std::int32_t newCardInstanceID() { return _nextCardInstanceID++; }
    std::shared_ptr<const CardDef> peekNextRandCard() const { return _randCards.empty() ? nullptr : _randCards[0]; }
    const Cards& peekNextCards() const { return _randCards; }
    std::int32_t getNumSetCards() const { return _numCards; }

    std::unique_ptr<CardDeck> clone() const { return std::make_unique<CardDeck>(*this); }
    static void WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const CardDeck* v, bool write);
    // Every kind of card, as many as fit.
    static std::vector<UnitClassIdentifier> genDebugOpCardDeck(const DataSet& dataSet);

    std::shared_ptr<const CardDefs> _cardDefs;
    bool _isAttacker = false;
    std::int32_t _maxCards = 0; // slots of the hand
    Fix64 _initEnergy;
    Fix64 _initMaxEnergy; // regeneration and capped bonuses end here,
    Fix64 _maxEnergyCap;  // other bonuses here
    std::int64_t _newCardGenFrames = 0;
    // From these frames of the wave on the rate is this.
    std::vector<std::int64_t> _resRampFrame;
    std::vector<Fix64> _resRampRatePerFrame;
    std::int32_t _nextRampIdx = -1; // −1: none left
    Fix64 _energy;                  // below 0 when a card was played on credit
    Fix64 _energyRate;              // per frame
    bool _infEnergy = false;
    Cards _availCards;                             // all, in the player's order
    Cards _randCards;                              // the queue
    ASMap<std::string, std::int32_t> _deployStats; // uses by base type
    std::int32_t _numCards = 0;                    // in the hand
    std::vector<SlotCard> _curCards;               // the hand
    std::int32_t _numDisabledCards = 0;
    std::vector<DisabledCard> _disabledCards; // one place per available card
    std::int64_t _newCardFrames = 0;          // until the next card is dealt
    std::int64_t _waveStartFrame = 0;
    // The last gain and the last payment, for the energy bars: the energy before and after. Frame −1: none yet.
    std::int64_t _addEnergyEventFrame = -1;
    Fix64 _addEnergyEventMin, _addEnergyEventMax;
    std::int64_t _useEnergyEventFrame = -1;
    Fix64 _useEnergyEventMin, _useEnergyEventMax;
    Fix64 _totalEnergyUsed;
    BattleRandom _random;
    std::int32_t _nextCardInstanceID = 0;                    // goes on from wave to wave
    std::map<std::int32_t, ParentCardUnit> _parentCardUnits; // by the card's instance id

private:
    void setEnergyRules(const BattleSim& sim, const BattleState* state, std::int32_t waveIdx);
    void _generateNextRandCards(const std::vector<std::string>* reqHand);
    bool _generateCard(std::int32_t slotIdx); // below 0: the first empty slot
    void rampEnergyRate(std::int64_t curFrame);
    void dealCards();
    void _removeCardFromSlot(SlotCard& sc);
    void _updateDisabledCards(const BattleState& bstate);
    bool holds(std::string_view baseType) const;
};

} // namespace ZOLBattle
