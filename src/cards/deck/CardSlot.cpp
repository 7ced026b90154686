#include "cards/deck/CardSlot.h"

#include "cards/deck/CardUI.h"
#include "defs/TutorialInterests.h"
#include "ui/UIUtil.h"
#include "ui/UiEvents.h"

namespace ZOL {

CardDeckScreen::CardSlot::CardSlot(CardDeckScreen& cds, const Clip& clip, int indexInDeck)
    : DragTarget(clip), _movie(clip), _indexInDeck(indexInDeck), _cardDeckScreen(cds) {
    clip->buttonMode = true;
    clip->add("click", movie::Listener(this, &CardSlot::onClick));
    UIUtil::setUIVisible(clip, "collider", false);
    clip->removeChild(clip->child("card_anchor"));
}

void CardDeckScreen::CardSlot::onClick() {
    if (_cardDeckScreen._selectedCard && !HasCard()) addCard(*_cardDeckScreen._selectedCard, true);
}

void CardDeckScreen::CardSlot::dropObject(EventDispatcher& object) {
    if (auto* dropped = dynamic_cast<CardUI*>(&object)) addCard(*dropped, true);
}

void CardDeckScreen::CardSlot::hold(CardUI& newCard, bool animate) {
    if (_card == &newCard) return;
    if (newCard._slot) newCard._slot->_card = nullptr;
    newCard._slot = this;
    _card = &newCard;
    newCard.moveTo(_movie, animate);
}

void CardDeckScreen::CardSlot::addCard(CardUI& newCard, bool animate) {
    _cardDeckScreen._selectedCard = nullptr;
    if (_card && _card != &newCard) {
        _card->lift();
        _card->Return(true);
    }
    newCard.lift();
    hold(newCard, animate);
    newCard.putCardOnTop();
    _cardDeckScreen.saveCurrentDeck();
    UiEvents::onInterest(TutorialInterests::kCardAddToDeck, nullptr);
    UiEvents::playSound("kCAEquipCard");
}

} // namespace ZOL
