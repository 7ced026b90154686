// Taking the samples of a replay, and what they hold of the battle.
#include "battle/sim/BattleState.h"
#include "battle/sim/BattleUnit.h"
#include "battle/sim/BattleUnitFactory.h"
#include "battle/sim/BattleUnitVis.h"
#include "battle/sim/CardDeck.h"
#include "battle/sim/DbgReplaySeq.h"
#include "battle/sim/SlotCard.h"
#include "battle/units/ProjectileFactory.h"
#include "core/Date.h"
#include "defs/BattleMode.h"
#include "defs/CardDef.h"
#include "defs/UnitDefs.h"

namespace ZOLBattle {

using BattleInit = ReplayNodeFrame_BattleInit;

// ---- recording

void DbgReplaySeq::startRecording(BattleState& bstate) {
    // The battle must fill the init frame before it is encoded. The stream then holds the version,
    // the init frame and the samples one after another, which is the order decodeStream reads them
    // in. The first sample is taken right away, so there is one even if the battle ends before the
    // next is due.
    _seqState = SeqState::Recording;
    _frameEventData.reset();
    _frameEventData.seq = this;
    _frameEventData.initFrame = _initFrame.get();
    _frameEventData.isInitFrame = true;
    bstate.onDbgReplayRecordFrame(_frameEventData);
    _startTimeMS = Date::currentTimeMillis();
    {
        // The lock covers the shared byte stream only; collecting the data from the battle happens
        // outside it.
        const std::lock_guard lock(_encodeFrameLock);
        _ba = {};
        _ba.WriteInt(kVersion);
        _initFrame->_startEncodedFrameByte = static_cast<std::int32_t>(_ba.Position());
        _initFrame->encode(_ba, false);
        _initFrame->_endEncodedFrameByte = static_cast<std::int32_t>(_ba.Position());
    }
    _recordFrame(bstate, false, false);
}

void DbgReplaySeq::updateRecord(BattleState& bstate) {
    if (_seqState != SeqState::Recording) return;
    _curTime = bstate._curFrame;
    // The gap is measured from the last sample, not on a fixed grid. Were kSampleFreq 10 and the
    // last sample at 100, frames 101 to 109 would take none and 110 the next. _curTime moves on
    // even when no sample is taken.
    if (_curTime - _lastFrameTime < kSampleFreq) return;
    _recordFrame(bstate, false, false);
    _lastFrameTime = _curTime;
}

// The last sample is taken however short the gap, so the replay reaches endTime. The event data is
// reset only afterwards, because _recordFrame still needs the sequence and init frame stored in
// it. A second call does nothing, as the state is no longer Recording.
void DbgReplaySeq::stopRecording(BattleState& bstate, std::int64_t endTime) {
    if (_seqState != SeqState::Recording) return;
    _curTime = endTime;
    _recordFrame(bstate, true, true);
    _lastFrameTime = _curTime;
    _frameEventData.reset();
    _seqState = SeqState::None;
}

// Relies on startRecording for the `seq` and `initFrame` of the event data. The battle fills the
// new frame first; only then is it encoded and added to the list.
void DbgReplaySeq::_recordFrame(BattleState& bstate, bool forceKeyFrame, bool finalFrame) {
    auto frame = std::make_unique<ReplayFrame>();
    frame->time = _curTime;
    _frameEventData.isInitFrame = false;
    // Frames are held by unique_ptr, so this pointer and curFrame stay valid when the list grows
    // or the new frame is moved into it.
    _frameEventData.prevFrame = _frames.empty() ? nullptr : _frames.back().get();
    _frameEventData.curFrame = frame.get();
    _frameEventData.isFinalFrame = finalFrame;
    bstate.onDbgReplayRecordFrame(_frameEventData);

    const std::lock_guard lock(_encodeFrameLock);
    // The two offsets mark the frame's bytes in the stream, from the start up to but not including
    // the end.
    frame->_startEncodedFrameByte = static_cast<std::int32_t>(_ba.Position());
    frame->encode(_ba, forceKeyFrame);
    frame->_endEncodedFrameByte = static_cast<std::int32_t>(_ba.Position());
    _frames.push_back(std::move(frame));
}

// ---- cards

// The side's cards, then those into which they turn once placed.
static void listCards(const CardDeck& deck, DataSet& dataSet, std::vector<UnitClassIdentifier>& cards,
                      BattleInit::CardsMap& cardsMap) {
    // The deck's own cards come first, so their places match _availCards. With A and B, where A
    // turns into C, the list is A B C. Only one turn is followed: what C itself might turn into
    // isn't looked up.
    for (const auto& card : deck._availCards) cards.push_back(card->id);
    for (const auto& card : deck._availCards) {
        if (card->reactivateCardID.isNull()) continue;
        const auto turned =
            dataSet.unitDefs->getCardDef(UnitClassIdentifier::buildFromLegacyId(card->reactivateCardID), dataSet);
        if (turned) cards.push_back(turned->id);
    }
    for (std::size_t i = 0; i < cards.size(); ++i) cardsMap[cards[i]] = static_cast<std::int32_t>(i);
}

// 1 above the card's place in the list, 0 for none.
static std::uint8_t cardNumber(const CardDef* card, const BattleInit::CardsMap& cardsMap) {
    // Place 0 becomes 1, which leaves 0 free for an empty slot or an unlisted card. The result is
    // one byte, so places up to 254 can be told apart.
    const auto found = card ? cardsMap.find(card->id) : cardsMap.end();
    return found == cardsMap.end() ? 0 : static_cast<std::uint8_t>(found->second + 1);
}

void ReplayNodeFrame_Battle::ReplayDeck::setFromCardDeck(const CardDeck& deck,
                                                         const BattleInit::CardsMap* cardsIdxMap) {
    // The values are narrowed to keep samples small; they are copies, and the deck itself isn't
    // changed.
    _energy = static_cast<float>(deck._energy);
    _slotcards.assign(deck._curCards.size(), {});
    for (std::size_t i = 0; i < _slotcards.size(); ++i) {
        const SlotCard* card = deck.getSlotCard(static_cast<std::int32_t>(i));
        if (!card) continue;
        ReplaySlotCard& slot = _slotcards[i];
        // Without the map there is nothing to number the cards by, so the slots keep their default
        // indices and the next card is 0. The other values are still taken.
        if (cardsIdxMap) {
            slot._cardIdx = cardNumber(card->card.get(), *cardsIdxMap);
            slot._parentCardIdx = cardNumber(card->parentCard.get(), *cardsIdxMap);
        }
        slot._instanceID = static_cast<std::int16_t>(card->instanceID);
        slot._reactivateDelay = static_cast<float>(card->reactivateDelay);
        slot._chargeCount = static_cast<std::uint8_t>(card->chargeCount);
    }
    const auto next = cardsIdxMap ? deck.peekNextRandCard() : nullptr;
    _nextCard = next ? cardNumber(&*next, *cardsIdxMap) : 0;
}

// ---- the battle

void BattleState::onDbgReplayRecordFrame(ReplayFrameEvent& e) {
    auto set = std::make_unique<ReplayNodeSet>(ReplayNodeSet::Type_Battle);
    // The init sample holds what later samples refer to: terrain, energy limits and the numbered
    // card lists. Samples store small card numbers that can only be read with these lists, so the
    // lists are made once and not rebuilt.
    if (e.isInitFrame) {
        auto init = std::make_shared<BattleInit>();
        init->mapEnv = getVisualMapEnvID().str();
        init->gridX = _gridSizeX;
        init->gridY = _gridSizeY;
        init->squadGrid = _squadGrid;
        init->terHeight = _terHeight;
        init->terHeightScale = _visTerHeightScale;
        init->maxAtkEnergy = static_cast<float>(_atkDeck->getCurMaxEnergy());
        init->maxOpEnergy = static_cast<float>(_opDeck->getCurMaxEnergy());
        init->countDown = _curBattleMode && _curBattleMode->countDown;
        listCards(*_atkDeck, *_dataSet, init->atkCards, init->atkCardsMap);
        listCards(*_opDeck, *_dataSet, init->opCards, init->opCardsMap);
        set->nodeFrames.push_back(std::move(init));
        e.initFrame->nodeSets.push_back(std::move(set));
    } else {
        auto node = std::make_shared<ReplayNodeFrame_Battle>();
        const ReplayNodeSet* before = e.prevFrame ? e.prevFrame->getNodeSet(ReplayNodeSet::Type_Battle) : nullptr;
        // Linking to the battle node of the sample before gives the new node something to be
        // compared with. The first sample has no such link.
        if (before) node->_prevBattleFrame = before->findNodeFrame<ReplayNodeFrame_Battle>();
        const ReplayNodeSet* start = e.initFrame->getNodeSet(ReplayNodeSet::Type_Battle);
        const auto init = start ? start->findNodeFrame<BattleInit>() : nullptr;
        bool countDown = false;
        node->_maxTimeFrames = getMaxTimeFrames(countDown);
        node->_atkDeck.setFromCardDeck(*_atkDeck, init ? &init->atkCardsMap : nullptr);
        node->_opDeck.setFromCardDeck(*_opDeck, init ? &init->opCardsMap : nullptr);
        set->nodeFrames.push_back(std::move(node));
        e.curFrame->nodeSets.push_back(std::move(set));
    }
    // Units and projectiles add their data after the battle's own set, for the init frame as well
    // as for each sample.
    _unitFactory->onDbgReplayRecordFrame(*this, e);
    _projFactory->onDbgReplayRecordFrame(*this, e);
}

// ---- units

void BattleUnitFactory::onDbgReplayRecordFrame(BattleState& bstate, ReplayFrameEvent& e) {
    if (e.isInitFrame) {
        auto set = std::make_unique<ReplayNodeSet>(ReplayNodeSet::Type_UnitInit);
        set->nodeFrames.push_back(std::make_shared<ReplayNodeFrame_UnitsInit>());
        e.initFrame->nodeSets.push_back(std::move(set));
        return;
    }
    auto set = std::make_unique<ReplayNodeSet_Units>();
    // Dying units are sampled along with the living ones, so they stay in the replay until the
    // factory drops them from both lists.
    for (const auto* units : {&_units, &_dyingUnits}) {
        for (const auto& unit : *units) set->nodeFrames.push_back(unit->onDbgReplayRecordFrame(bstate));
    }
    // Swapping with the new set's lists hands over what was added and removed since the last
    // sample and leaves the factory with empty lists, so each change is stored in one sample only.
    std::swap(set->addedNodes, _dbgReplayUnitsAdded);
    std::swap(set->removedNodes, _dbgReplayUnitsRemoved);
    e.curFrame->nodeSets.push_back(std::move(set));
}

// Gives each unit type a number in the order of first use: 0, then 1, and so on. `added` is true
// only on the call that makes the number, so the caller can tell a new type from a known one. The
// result is −1 for a null class, or for an unknown one when addMissing is false.
std::int32_t BattleUnitFactory::getDebgReplayUnitTypeIdx(const UnitClass* c, bool addMissing, bool& added) {
    added = false;
    if (!c) return -1;
    const auto known = _dbgReplayUnitTypeIdxMap.find(c->id);
    if (known != _dbgReplayUnitTypeIdxMap.end()) return known->second;
    if (!addMissing) return -1;
    added = true;
    // The size is read before the insertion below, which would otherwise make the first number 1.
    const auto index = static_cast<std::int32_t>(_dbgReplayUnitTypeIdxMap.size());
    return _dbgReplayUnitTypeIdxMap[c->id] = index;
}

std::shared_ptr<ReplayNodeFrame_BattleUnit> BattleUnit::onDbgReplayRecordFrame(BattleState&) {
    auto node = std::make_shared<ReplayNodeFrame_BattleUnit>();
    node->id = static_cast<std::int16_t>(_idkey);
    node->pos.set(_pos);
    node->dir.set(_facing);
    node->health = static_cast<float>(_health);
    // 255 marks a unit without visual data, so it can't serve as the number of an animation.
    node->anim = _visData ? static_cast<std::uint8_t>(_visData->_anim) : std::uint8_t{255};
    // The old node must be linked before it is replaced; this chains a unit's samples from the
    // newest back to the first.
    node->prevUnitFrame = _dbgReplayPrevUnitFrame;
    _dbgReplayPrevUnitFrame = node;
    return node;
}

} // namespace ZOLBattle
