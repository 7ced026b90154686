#include "battle/client/BattleHand.h"

#include "defs/TutorialInterests.h"
#include "tutorials/model/TutorialManager.h"

#include <algorithm>

namespace ZOL {

using movie::MovieClip;
using ZOLBattle::SlotCard;

BattleHand::BattleHand(Clip section, const BattleEnergyBarUI& energy, BattleCardUI::Callback mouseDown,
                       BattleCardUI::Callback mouseUp)
    : _deckSection(std::move(section)), _energy(energy), _mouseDown(std::move(mouseDown)),
      _mouseUp(std::move(mouseUp)) {}

void BattleHand::addSlot() {
    constexpr int kColumns = 4;
    const int index = static_cast<int>(_slots.size());
    Clip place = _deckSection->child<MovieClip>("cardslot" + std::to_string(index + 1));
    if (!place) {
        const Clip above = _deckSection->child<MovieClip>("cardslot" + std::to_string(index % kColumns + 1));
        place = above->newInstance();
        place->setScale(above->scaleX(), above->scaleY());
        place->setPosition(above->x(), above->y() + above->height() * static_cast<float>(index / kColumns));
        _deckSection->addChild(place);
    }
    place->gotoAndStop("base");
    const auto card = std::make_shared<MovieClip>("UI/ComponentsCards_shared.swf:CardCombat_shared");
    place->child<MovieClip>("card_anchor")->addChild(card);
    _slots.push_back(std::make_unique<BattleCardUI>(card, index, &_cardTooltip, place, _mouseDown, _mouseUp));
    _slots.back()->setVisible(false);
}

float BattleHand::energyShare(QuenCore::Fix64 cost) const {
    const float whole = std::trunc(static_cast<float>(cost));
    return whole > 0 ? _energy.curEnergy() / whole : 1;
}

// An ability must have recovered, too.
void BattleHand::updateCardSlot(BattleCardUI& slot, const SlotCard& slotCard) const {
    const bool isAbility = slotCard.isReactivationCard();
    if (slotCard.card && slotCard.card != slot.card) slot.setCard(slotCard.card, isAbility);
    float share = slotCard.card ? energyShare(slotCard.getCost()) : 0;
    if (isAbility) {
        slot.setReactivateCharges(slotCard.chargeCount);
        const auto left = static_cast<float>(slotCard.getReactivateDelay()),
                   all = static_cast<float>(slotCard.getMaxReactivateDelay());
        if (left > 0 && all > 0) share = std::min(share, std::clamp(1 - left / all, 0.0f, 1.0f));
        if (share >= 1)
            TutorialManager::sendInterest(TutorialInterests::kCardReactivateReady,
                                          ASObject::make({{"target", slotCard.card->id.baseType}}));
    }
    slot.setCardTimer(share);
    slot.setVisible(!slotCard.empty() && !slotCard.pendingDeploy);
}

void BattleHand::_updateCardSlotsUI(const std::vector<SlotCard>& cards, const ZOLBattle::CardDeck::Cards& nextCards,
                                    bool calls) {
    const std::size_t count = cards.size() + nextCards.size();
    while (_slots.size() < count) addSlot();
    const bool isAnyChosen = std::ranges::any_of(_slots, &BattleCardUI::userSelected);
    const bool isFull = _energy.curEnergy() >= _energy.maxEnergy();
    for (std::size_t i = 0; i < _slots.size(); i++) {
        BattleCardUI& slot = *_slots[i];
        if (i < cards.size()) {
            updateCardSlot(slot, cards[i]);
        } else if (i < count) {
            const auto& card = nextCards[i - cards.size()];
            if (card != slot.card) slot.setCard(card, false);
            slot.setCardTimer(energyShare(card->cost));
            slot.setVisible(true);
        } else {
            slot.setVisible(false);
        }
        slot.setShaking(calls && isFull && (!isAnyChosen || slot.userSelected()));
    }
}

void BattleHand::onUpdate(float dt) {
    for (const auto& slot : _slots) slot->onUpdate(dt);
}

void BattleHand::reset() {
    for (const auto& slot : _slots) {
        slot->setShaking(false);
        slot->setVisible(false);
    }
}

} // namespace ZOL
