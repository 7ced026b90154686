// A place of the deck. A card that is dropped here, or one that waits when the player taps it, takes the place of the
// one that is there.
#pragma once

#include "cards/deck/CardUI.h"

namespace ZOL {

class CardDeckScreen::CardSlot : public DragTarget {
public:
    CardSlot(CardDeckScreen& cds, const Clip& clip, int indexInDeck);

    void addCard(CardUI& newCard, bool animate);
    void hold(CardUI& newCard, bool animate); // the same, without a word to anybody

    bool HasCard() const { return _card; }
    bool Visible() const { return _movie->visible(); }
    void setVisible(bool visible) { _movie->setVisible(visible); }

    bool canDropObject(EventDispatcher& object) override { return dynamic_cast<CardUI*>(&object) && Visible(); }
    void dropObject(EventDispatcher& object) override;

    const Clip _movie;
    const int _indexInDeck;
    CardUI* _card = nullptr;

private:
    void onClick();

    CardDeckScreen& _cardDeckScreen;
};

} // namespace ZOL
