/*
 * Loads the card limits and the predefined decks, and converts decks of identifiers to and from
 * their stored forms. Loading checks that both sections exist, reads the limits and then rebuilds
 * the decks, which are kept twice: in a map for lookup and in a sorted list. Both hold the same
 * shared deck objects.
 */
#include "defs/CardDefs.h"

#include "core/Collate.h"
#include "core/Errors.h"
#include "core/Json.h"
#include "core/Strings.h"
#include "defs/DataError.h"
#include "defs/Reader.h"

#include <algorithm>

namespace ZOLCore {

void CardDeckDef::setFromJSONObject(std::string_view deckId, const ASObject& deck) {
    const Reader read(deck);
    id = deckId;
    desc = read.text("desc");
    cardsList.clear();
    const ArrayRef cards = read.list("card");
    if (!cards) throw NullReferenceError("the deck has no cards");
    // The card "tank_3" enters the deck as "tank"; a text without an underscore is taken whole.
    for (const Value& card : *cards) {
        // What follows an underscore is a level that older data carried.
        cardsList.emplace_back(Text(Strings::split(card.text(), '_').front()));
    }
}

void CardDefs::setFromJSONObject(const ASObject& data) {
    const Value values = Json::getSubObject(data, "cardscommon/values");
    const Value decks = Json::getSubObject(data, "carddecks");
    // Checked before any member is assigned, so data lacking a section leave the former limits and
    // decks in place.
    if (!values.isObject() || !decks.isObject()) {
        throw KeyNotFoundError("the unit data lack \"cardscommon/values\" or \"carddecks\"");
    }
    at("cardscommon.values", [&] {
        const Reader read(*values.object());
        maxCards = read.whole("maxCards");
        maxDeckSize = read.whole("maxDeckSize");
        maxCardCost = read.whole("maxCardCost");
        newCardGenFrames = read.whole("cardGenFrames");
        cardDropDebtCost = read.wholeFixed("cardDropDebtCost");
    });
    _initCardDeckData(*decks.object());
}

// Empties both containers first, so a second load replaces the decks instead of adding to them. If
// a deck fails to load, the ones before it are already stored and the list is still unsorted.
void CardDefs::_initCardDeckData(const ASObject& decks) {
    cardDeckDefsMap = {};
    cardDeckDefsList.clear();
    for (const auto& [id, value] : decks) {
        auto deck = std::make_shared<CardDeckDef>();
        at("carddecks." + std::string(id), [&, &id = id, &value = value] {
            const ASObject* object = value.object();
            if (!object) throw CastError("the deck is null");
            deck->setFromJSONObject(id, *object);
        });
        cardDeckDefsMap.put(deck->id, deck);
        // Moved only now, because the line before still needs the pointer for its key and its own
        // copy.
        cardDeckDefsList.push_back(std::move(deck));
    }
    // Ids that compare as equal keep the order of the data.
    std::ranges::stable_sort(cardDeckDefsList, CollateLess(),
                             [](const auto& deck) { return std::string_view(deck->id); });
}

// The pointer is borrowed: a reload drops the map's share of the deck, so don't keep it across
// one.
const CardDeckDef* CardDefs::getCardDeckDef(std::string_view id) const { return cardDeckDefsMap[id].get(); }

ArrayRef CardDefs::encodeDeckCardIds(const std::vector<UnitClassIdentifier>& deck) {
    ArrayRef array = ASArray::make();
    for (const UnitClassIdentifier& card : deck) array->push(card.encodeObj());
    return array;
}

// The counterpart of encodeDeckCardIds, keeping the order of the cards. One null card throws, so
// no partial deck is returned.
std::vector<UnitClassIdentifier> CardDefs::decodeDeckCardIds(const ASArray* array) {
    std::vector<UnitClassIdentifier> deck;
    if (!array) return deck;
    for (const Value& card : *array) {
        const ASObject* object = card.object();
        if (!object) throw NullReferenceError("a deck holds a null card");
        deck.emplace_back(*object);
    }
    return deck;
}

// The cards are fed in deck order into one text, so sorting or regrouping them beforehand would
// alter the data to be hashed.
std::string CardDefs::buildVerifyHashData(const std::vector<UnitClassIdentifier>& deck) {
    std::string text;
    for (const UnitClassIdentifier& card : deck) card.buildVerifyHashData(text, false);
    return text;
}

} // namespace ZOLCore
