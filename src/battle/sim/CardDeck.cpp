/*
 * Deals one side's cards, charges energy for them and brings them round again. init shuffles the
 * wave's cards into a queue and fills the hand from its front. After that, update advances one
 * frame at a time: it raises the energy, deals on a countdown and takes back cards whose slot is
 * done. useCard pays for a card and either keeps the slot for a follow-up or gives the card back
 * to the queue or to a waiting place. A unit's id may arrive after its card was played, so
 * onCardUnitSpawned fills it in by the card's instance id.
 */
#include "battle/sim/CardDeck.h"

#include "battle/sim/BattleSim.h"
#include "battle/sim/BattleUnit.h"
#include "battle/sim/BattleUnitFactory.h"
#include "battle/sim/VerifyRecord.h"
#include "battle/units/BattleWaveDef.h"
#include "core/Collate.h"
#include "core/Log.h"
#include "defs/BattleMode.h"
#include "defs/CardDef.h"
#include "defs/CardDefs.h"
#include "defs/UnitDefs.h"

#include <algorithm>

namespace ZOLBattle {

// ---- the start of a wave

void CardDeck::init(const BattleSim& sim, const BattleState* state, bool isAttacker,
                    const std::vector<UnitClassIdentifier>& playerCards, std::int32_t waveIdx,
                    std::int64_t waveStartFrame, const std::vector<std::string>* reqHand) {
    DataSet& dataSet = *sim.getDataSet();
    _cardDefs = dataSet.cardDefs;
    _isAttacker = isAttacker;
    // Each deck has its own generator, started from the battle's seed, so the same seed, card list
    // and requested hand give the same deals in every run.
    _random.init(sim._battleDef->_randomSeed);
    _maxCards = _cardDefs->maxCards;
    _newCardGenFrames = _cardDefs->newCardGenFrames;
    _waveStartFrame = waveStartFrame;
    // The rules must be loaded before the energy is set, because its starting value comes from
    // them: the full _initMaxEnergy when energy is infinite, else _initEnergy.
    setEnergyRules(sim, state, waveIdx);
    _energy = _infEnergy ? _initMaxEnergy : _initEnergy;

    // A card without a definition is logged and left out, so _availCards can be shorter than
    // playerCards. Later counts go by _availCards.
    _availCards.clear();
    for (const UnitClassIdentifier& id : playerCards) {
        if (auto card = dataSet.unitDefs->getCardDef(id, dataSet))
            _availCards.push_back(std::move(card));
        else
            Log::Error("missing card def: " + id.ToString());
    }
    _newCardFrames = _newCardGenFrames;
    _numCards = 0;
    // The hand must be emptied before the queue is built, since cards still in the hand are kept
    // out of the queue. Slots for which the queue has no card stay empty.
    _curCards.assign(static_cast<std::size_t>(std::max(0, _maxCards)), {});
    _numDisabledCards = 0;
    _disabledCards.assign(_availCards.size(), {});
    _generateNextRandCards(reqHand);
    for (std::int32_t slot = 0; slot < _maxCards; ++slot) _generateCard(slot);
}

// Without a battle mode the rules of the wave before go on.
void CardDeck::setEnergyRules(const BattleSim& sim, const BattleState* state, std::int32_t waveIdx) {
    // The ramp is dropped before the mode is looked up, so a wave without a mode goes on at the
    // rate last in force and takes no further steps.
    _resRampFrame.clear();
    _resRampRatePerFrame.clear();
    _nextRampIdx = -1;
    std::shared_ptr<const BattleMode> mode;
    if (state)
        mode = state->_curBattleMode;
    else if (const auto wave = sim._battleDef->getWave(waveIdx))
        mode = wave->getBattleMode(*sim.getDataSet()->battleDefs, {});
    if (!mode) return;

    const CardResParams& params = _isAttacker ? mode->atkCardResParams : mode->opCardResParams;
    _initEnergy = params.resStart;
    _initMaxEnergy = params.resInitMax;
    _maxEnergyCap = params.resMax;
    _energyRate = params.resRatePerFrame;
    _infEnergy = params.resInfinite;
    // _nextRampIdx leaves −1 only when there is at least one step, which rampEnergyRate relies on
    // when it indexes the lists.
    if (params.resRampFrame.empty()) return;
    _resRampFrame = params.resRampFrame;
    _resRampRatePerFrame = params.resRampRatePerFrame;
    _nextRampIdx = 0;
}

bool CardDeck::holds(std::string_view baseType) const {
    return std::ranges::any_of(_curCards,
                               [&](const SlotCard& slot) { return slot.card && slot.card->id.baseType == baseType; });
}

// Draws one number per card.
void CardDeck::_generateNextRandCards(const std::vector<std::string>* reqHand) {
    _randCards.clear();
    Cards rest = _availCards;
    while (!rest.empty()) {
        // A number is drawn even for a card that is then skipped, so the generator moves on by the
        // same count whatever the hand holds. Erasing the drawn entry keeps it from coming up
        // twice.
        const auto drawn = rest.begin() + _random.nextInt(static_cast<std::int32_t>(rest.size()));
        if (!holds((*drawn)->id.baseType)) _randCards.push_back(*drawn);
        rest.erase(drawn);
    }
    if (!reqHand) return;
    auto next = _randCards.begin();
    // Requested cards are swapped to the front in the order named, without using the generator.
    // With the queue A B C D and the request C, A, the first swap gives C B A D and the second C A
    // B D. A name that isn't in the queue leaves `next` where it is, so it makes no gap.
    for (std::size_t i = 0; i < std::min(_curCards.size(), reqHand->size()); ++i) {
        const auto card = std::ranges::find_if(
            _randCards, [&](const auto& c) { return c->id.baseType == std::string_view((*reqHand)[i]); });
        if (card != _randCards.end() && next != _randCards.end()) std::swap(*card, *next++);
    }
}

// An instance id is taken only once both a slot and a card are found, so a failed call changes
// nothing. An index of 0 or more must lie within the hand; that slot is filled without checking
// whether it is empty.
bool CardDeck::_generateCard(std::int32_t slotIdx) {
    const auto slot = slotIdx < 0 ? std::ranges::find_if(_curCards, &SlotCard::empty) : _curCards.begin() + slotIdx;
    if (slot == _curCards.end() || _randCards.empty()) return false;
    slot->instanceID = newCardInstanceID();
    slot->card = std::move(_randCards.front());
    _randCards.erase(_randCards.begin());
    _numCards++;
    return true;
}

// ---- each frame

void CardDeck::update(BattleState& state) {
    // The ramp goes first so that a new rate already counts for this frame's gain.
    rampEnergyRate(state._curFrame);
    // Energy above _initMaxEnergy, which an uncapped bonus can give, is neither raised nor trimmed
    // here. With a limit of 10 and a rate of 0.2, 9.9 becomes 10 while 12 stays 12.
    if (_energy < _initMaxEnergy) _energy = Fix64::Min(_energy + _energyRate, _initMaxEnergy);
    dealCards();
    for (SlotCard& slot : _curCards) {
        if (!slot.update(state)) continue;
        _removeCardFromSlot(slot); // one per frame: all else waits for the next
        return;
    }
    _updateDisabledCards(state);
}

// Steps are counted from the start of the wave. With steps at 0 and 600 and a wave that starts at
// frame 1000, the second rate applies from frame 1600, and the index then becomes −1. The loop
// passes every step that is due, so after a jump in time the latest one wins. The rate list must
// be at least as long as the frame list.
void CardDeck::rampEnergyRate(std::int64_t curFrame) {
    while (_nextRampIdx >= 0 && curFrame - _waveStartFrame >= _resRampFrame[static_cast<std::size_t>(_nextRampIdx)]) {
        _energyRate = _resRampRatePerFrame[static_cast<std::size_t>(_nextRampIdx)];
        if (static_cast<std::size_t>(++_nextRampIdx) >= _resRampFrame.size()) _nextRampIdx = -1;
    }
}

// The countdown runs while a card is somewhere else than in the hand or aside. When it ends with a full hand, the
// period is lost.
void CardDeck::dealCards() {
    // Cards set aside can't be dealt, so they don't count: with 8 available, 1 aside and 4 in the
    // hand, 4 < 7 and the countdown runs.
    const auto playable = static_cast<std::int32_t>(_availCards.size()) - _numDisabledCards;
    for (std::int64_t budget = 1; budget > 0 && _numCards < playable;) {
        // Each call spends one frame. With a period of 30, the 30th call brings the countdown to
        // 0, restarts it and deals a card. With a period of 0 nothing is spent, so cards are dealt
        // in one call until none is left or the hand is full; the break on a failed deal is what
        // ends the loop in that second case.
        const std::int64_t used = std::min(budget, _newCardFrames);
        _newCardFrames -= used;
        budget -= used;
        if (_newCardFrames > 0) continue;
        _newCardFrames = _newCardGenFrames;
        if (!_generateCard(-1)) break;
    }
}

void CardDeck::_removeCardFromSlot(SlotCard& sc) {
    // When the slot holds a follow-up card, it is the parent card that goes round again, along
    // with the parent's unit and instance ids. The slot's own card is then dropped.
    const bool ability = sc.parentCard != nullptr;
    const auto card = ability ? sc.parentCard : sc.card;
    const auto free = std::ranges::find(_disabledCards, nullptr, &DisabledCard::card);
    if (card && card->classifyFlags & UnitClass::kClassifyFlag_IsVantor && free != _disabledCards.end()) {
        *free = {card, ability ? sc.parentCardUnitID : sc.curUnitID, ability ? sc.parentCardInstanceID : sc.instanceID};
        _numDisabledCards++;
    } else {
        // The copied pointer keeps the card alive when the slot is reset below.
        _randCards.push_back(card);
    }
    sc.reset();
    _numCards--;
}

void CardDeck::_updateDisabledCards(const BattleState& bstate) {
    for (DisabledCard& entry : _disabledCards) {
        // An id of 0 or less means the unit hasn't been placed yet. The card goes on waiting until
        // onCardUnitSpawned fills the id in.
        if (entry.unitID <= 0 || !entry.card) continue;
        // A unit that the factory no longer finds counts as dead, so its card isn't held back for
        // good.
        const BattleUnit* hero = bstate._unitFactory->getUnit(entry.unitID);
        if (hero && !hero->checkFlags(BattleUnit::Flag_Dead)) continue;
        _randCards.push_back(std::move(entry.card));
        entry.reset();
        _numDisabledCards--;
    }
}

// ---- playing cards

bool CardDeck::useCard(BattleState& bstate, const FPVec2& /*placePos*/, std::int32_t instanceID, std::int64_t curFrame,
                       std::int32_t placedUnitID, bool pendingPlaceUnit) {
    const auto slot = std::ranges::find(_curCards, instanceID, &SlotCard::instanceID);
    if (slot == _curCards.end()) return false;
    slot->pendingDeploy = false; // also when it is refused: the player sees the card again
    if (!slot->canUseCard(*this)) return false;

    const Fix64 cost = slot->getCost();
    // For a payment the event's "min" is the energy before and "max" the energy after: paying 3
    // out of 7 stores 7 and 4. With infinite energy nothing is taken and no event is set, yet the
    // cost still counts in _totalEnergyUsed.
    if (!_infEnergy) {
        _useEnergyEventFrame = curFrame;
        _useEnergyEventMin = _energy;
        _energy -= cost;
        _useEnergyEventMax = _energy;
    }
    _totalEnergyUsed += cost;
    const std::string cardType = slot->card->id.baseType.str();
    const BattleStats& stats = bstate._stats;
    if (stats._enabled) {
        const auto uses = _isAttacker ? BattleStats::StatType::CardUseAtk : BattleStats::StatType::CardUseOp;
        stats.incrStat(*stats.getCachedStat(uses), cardType, std::int64_t{1});
    }
    (_isAttacker ? bstate._missionState._atkStats : bstate._missionState._opStats)._unitsDeployed++;
    if (_isAttacker || bstate._syncPVP || bstate._asyncPVP) _deployStats.put(cardType, _deployStats[cardType] + 1);

    // This must come before the slot is given up, because _removeCardFromSlot copies the unit id
    // into the waiting place, where it decides when the card returns.
    slot->curUnitID = placedUnitID;
    // True means that the slot stays in the hand for a further use; otherwise the card leaves at
    // once, without waiting for update.
    if (!slot->setupNextReactivation(*this, *bstate._dataSet, placedUnitID, pendingPlaceUnit))
        _removeCardFromSlot(*slot);
    return true;
}

void CardDeck::onCardUnitSpawned(BattleState& /*bstate*/, std::int32_t cardInstanceID, std::int64_t /*curFrame*/,
                                 std::int32_t placedUnitID, const FPVec2& placePos, bool isReactivateParent) {
    // The first placement for an instance id is kept; later calls with the same id don't overwrite
    // it until clearParentCardUnit removes it.
    if (isReactivateParent) _parentCardUnits.try_emplace(cardInstanceID, ParentCardUnit{placePos, placedUnitID});
    for (SlotCard& slot : _curCards) {
        if (slot.instanceID == cardInstanceID) slot.curUnitID = placedUnitID;
        if (slot.parentCardInstanceID != cardInstanceID) continue;
        slot.parentCardUnitID = placedUnitID;
        slot.pendingParentCardUnitID = false;
    }
    // By now the card may have left the hand, so the waiting places are searched too. Places
    // without a card are skipped, whatever id they hold.
    const auto aside = std::ranges::find_if(_disabledCards, [&](const DisabledCard& entry) {
        return entry.card && entry.slotInstanceID == cardInstanceID;
    });
    if (aside != _disabledCards.end()) aside->unitID = placedUnitID;
}

// With limits of 10 and 15 and 8 energy, a bonus of 5 gives 10 when capped and 13 when not. At or
// above the limit nothing changes, not even the event, so a capped bonus never lowers energy that
// is already higher.
void CardDeck::addBonus(Fix64 e, bool cap, std::int64_t curFrame) {
    const Fix64 limit = cap ? _initMaxEnergy : _maxEnergyCap;
    if (_energy >= limit) return;
    _addEnergyEventFrame = curFrame;
    _addEnergyEventMin = _energy;
    _energy = Fix64::Min(_energy + e, limit);
    _addEnergyEventMax = _energy;
}

const SlotCard* CardDeck::getSlotCard(std::int32_t slotIdx) const {
    const bool inHand = slotIdx >= 0 && static_cast<std::size_t>(slotIdx) < _curCards.size();
    return inHand ? &_curCards[static_cast<std::size_t>(slotIdx)] : nullptr;
}

SlotCard* CardDeck::getSlotCard(std::int32_t slotIdx) {
    return const_cast<SlotCard*>(std::as_const(*this).getSlotCard(slotIdx));
}

bool CardDeck::canUseCard(std::int32_t instanceID) const {
    const auto slot = std::ranges::find(_curCards, instanceID, &SlotCard::instanceID);
    return slot != _curCards.end() && slot->canUseCard(*this);
}

std::int32_t CardDeck::getParentCardUnitID(const BattleState& /*bstate*/, std::int32_t parentCardInstanceID) const {
    const auto parent = _parentCardUnits.find(parentCardInstanceID);
    return parent == _parentCardUnits.end() ? 0 : parent->second._placedUnitID;
}

void CardDeck::clearParentCardUnit(BattleState& /*bstate*/, std::int32_t parentCardInstanceID) {
    _parentCardUnits.erase(parentCardInstanceID);
}

std::vector<UnitClassIdentifier> CardDeck::genDebugOpCardDeck(const DataSet& dataSet) {
    std::vector<UnitClassIdentifier> deck;
    for (const std::string& type : dataSet.unitDefs->getCardTypes()) {
        // The size is checked after adding, so the deck gets at least one card whenever any card
        // type exists.
        deck.emplace_back(type);
        if (static_cast<std::int32_t>(deck.size()) >= dataSet.cardDefs->maxDeckSize) break;
    }
    return deck;
}

// ---- the stream

void CardDeck::WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const CardDeck* v, bool write) {
    using D = CardDeck;
    // The order of the calls below is the layout of the stream, so moving one changes the format.
    // `v` may be null only when `write` is false; the callbacks then pass on null pointers or
    // placeholder values.
    const VerifyRecord verify(b1, b2, v, write);
    const auto cards = [&](Cards D::*list) {
        verify.list(v ? (v->*list).size() : 0, [&](std::size_t i) {
            UnitClassIdentifier::WriteVerifyBytes(b1, b2, v ? &(v->*list)[i]->id : nullptr, write);
        });
    };
    verify.fields<&D::_isAttacker, &D::_maxCards, &D::_initEnergy, &D::_initMaxEnergy, &D::_maxEnergyCap,
                  &D::_newCardGenFrames>();
    verify.values<&D::_resRampFrame>();
    verify.values<&D::_resRampRatePerFrame>();
    verify.fields<&D::_nextRampIdx, &D::_energy, &D::_energyRate, &D::_infEnergy>();
    cards(&D::_availCards);
    cards(&D::_randCards);
    std::vector<std::string> types = v ? v->_deployStats.keys() : std::vector<std::string>();
    // Sorting makes the bytes independent of the order in which the map lists its keys.
    // _parentCardUnits needs no sorting, as std::map already runs by ascending key.
    std::ranges::sort(types, CollateLess());
    verify.list(types.size(), [&](std::size_t i) {
        verify.value(write ? types[i] : std::string());
        verify.value(write ? v->_deployStats[types[i]] : 0);
    });
    verify.fields<&D::_numCards>();
    verify.records<&D::_curCards>();
    verify.fields<&D::_numDisabledCards>();
    verify.records<&D::_disabledCards>();
    verify.fields<&D::_newCardFrames, &D::_waveStartFrame, &D::_addEnergyEventFrame, &D::_addEnergyEventMin,
                  &D::_addEnergyEventMax, &D::_useEnergyEventFrame, &D::_useEnergyEventMin, &D::_useEnergyEventMax>();
    verify.record<&D::_random>();
    verify.fields<&D::_nextCardInstanceID, &D::_totalEnergyUsed>();
    // The iterator moves along with the callback's calls and is read only when writing, so the
    // default one made for a null deck is never dereferenced.
    auto parent = v ? v->_parentCardUnits.begin() : decltype(v->_parentCardUnits.begin())();
    verify.list(v ? v->_parentCardUnits.size() : 0, [&](std::size_t) {
        verify.value(write ? parent->first : 0);
        ParentCardUnit::WriteVerifyBytes(b1, b2, write ? &parent->second : nullptr, write);
        if (write) ++parent;
    });
}

} // namespace ZOLBattle
