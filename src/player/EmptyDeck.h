#pragma once

#include "player/BattleCards.h"
#include "player/UserManager.h"

namespace ZOL {

// Nobody goes to a fight with the empty deck that he has only looked at: the first one with cards takes its place.
inline void leaveEmptyDeck() {
    BattleCards* cards = UserManager::user ? UserManager::user->battleCards.get() : nullptr;
    for (int i = 0; cards && cards->deckCards.empty() && i < BattleCards::kMaxUserDecks; i++) {
        if (cards->getDeckCards(i).empty()) continue;
        cards->loadDeck(i);
        cards->saveDeck(i, false, true);
    }
}

} // namespace ZOL
