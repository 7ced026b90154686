// The limits of cards and decks, the decks of the game data, and a deck's stored forms.
#pragma once

#include "core/ASMap.h"
#include "core/Fix64.h"
#include "defs/DataDefs.h"
#include "defs/UnitClassIdentifier.h"

#include <memory>
#include <string>
#include <vector>

namespace ZOLCore {

class CardDeckDef {
public:
    void setFromJSONObject(std::string_view id, const ASObject& deck);

    std::string id;
    Text desc;
    std::vector<UnitClassIdentifier> cardsList;
};

class CardDefs : public ICachedData {
public:
    void setFromJSONObject(const ASObject& data);
    void _initCardDeckData(const ASObject& decks);
    const CardDeckDef* getCardDeckDef(std::string_view id) const;

    static ArrayRef encodeDeckCardIds(const std::vector<UnitClassIdentifier>& deck);
    // Null gives an empty deck; anything but identifier objects is an error.
    static std::vector<UnitClassIdentifier> decodeDeckCardIds(const ASArray* array);
    // Feeds a digest that the server checks.
    static std::string buildVerifyHashData(const std::vector<UnitClassIdentifier>& deck);

    std::int32_t maxCards = 0;    // in the hand
    std::int32_t maxDeckSize = 0; // in a deck
    std::int32_t maxCardCost = 0;
    std::int64_t newCardGenFrames = 0; // between two dealt cards
    Fix64 cardDropDebtCost;
    ASMap<std::string, std::shared_ptr<const CardDeckDef>> cardDeckDefsMap;
    std::vector<std::shared_ptr<const CardDeckDef>> cardDeckDefsList; // by id
};

} // namespace ZOLCore
