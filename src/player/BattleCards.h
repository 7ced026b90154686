// The player's cards, his four decks, and the deck that he is working on or playing with.
#pragma once

#include "core/Joint.h"
#include "core/Promise.h"
#include "defs/CardDef.h"
#include "defs/UnitDefs.h"
#include "player/CardData.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace ZOL {

class BattleCards {
public:
    static constexpr std::int32_t kMaxUserDecks = 4;
    using Deck = std::vector<ZOLCore::CardDefRef>;

    // `store` is where the server keeps the decks: it stays the same object, and changes are written into it.
    void setFromJsonObj(const ASObject* cards, const ObjectRef& store);

    // ---- cards
    std::shared_ptr<CardData> getUserCardData(std::string_view baseType) const {
        return userCards[baseType];
    } // or null
    bool isCardUnlocked(std::string_view cardType) const { return userCards.find(cardType) != nullptr; }
    std::optional<ZOLCore::UnitClassIdentifier> getUserCardIdentifier(std::string_view baseType) const;
    bool addCard(const std::string& cardType, std::int32_t evo); // false when the player has it
    // Raises it, if at all; gives the former evolution, −1 without the card.
    std::int32_t upgradeCardEvolution(std::string_view cardType, std::int32_t evo);

    // ---- making cards better (CardUpgrades.cpp). The promises are settled as soon as the price is: resolved when the
    // card has changed, rejected, with the reason in the log, when nothing has. Null: there is no such price.
    CostSet getPurchaseCost(const std::string& cardType) const; // empty when it can't be bought
    bool canPurchaseCard(const std::string& cardType, bool includeCurrency) const;
    PromisePtr purchaseCard(const std::string& cardType);
    const CostSet* getEvolveCost(std::string_view baseType) const;
    bool canEvolveCard(std::string_view baseType) const; // has the items
    bool hasEnoughXP(std::string_view baseType) const;   // for more levels than its evolution has
    PromisePtr rankUpCard(const std::string& baseType);
    const CostSet* getPromoteCost(std::string_view baseType) const;
    bool canPromoteCard(const std::string& baseType) const; // all its gear is ready
    PromisePtr promoteCard(const std::string& baseType);

    // `component` is the row of its present level.
    using Component = ZOLCore::UnitClassComponentDef;
    bool canUpgradeComponent(std::string_view baseType, const Component& component) const;
    bool hasComponentReady(const CardData* card) const; // one of them can be upgraded
    bool readyToEquip(std::string_view baseType, const Component& component, bool ignoreCurrency) const;
    bool validComponentEquip(std::string_view baseType, std::int32_t cardLevel, const Component& component) const;
    bool validComponent(std::string_view baseType, std::int32_t cardLevel, const Component& component) const;
    PromisePtr upgradeComponent(const std::string& baseType, const Component& component);
    // For developers: resolved when the server has done it too.
    PromisePtr debugSetCardRank(const std::string& baseType, std::int32_t rank);

    // ---- decks, 0 to 3
    std::int32_t getCurrentDeckID() const { return battleDeckStore->getInteger("curDeck", 0); }
    void setCurrentDeckID(std::int32_t deckID) { battleDeckStore->put("curDeck", deckID); }
    static std::string getDeckKey(std::int32_t deckIndex) { return "deck" + std::to_string(deckIndex); }
    Deck getDeckCards(std::int32_t deckID) const;
    void loadDeck(std::int32_t deckID); // into deckCards; makes it the current one
    // Stores deckCards, each card once, and makes the deck the current one.
    void saveDeck(std::int32_t deckID, bool isDebug, bool doServerCall);
    static bool hasCardInDeck(std::string_view cardBaseType, const Deck& deck);
    void addCardToDeck(ZOLCore::CardDefRef card) { deckCards.push_back(std::move(card)); }
    void clearDeck() { deckCards.clear(); }
    // With all that the cards have learnt since the deck was loaded.
    std::vector<ZOLCore::UnitClassIdentifier> getDeckCardIDs() const;
    std::vector<std::string> getDeckCardStrIDs() const;
    float avgEnergy(std::int32_t deckID) const;

    // ---- experience. The server has counted it already.
    // Each level that a card gains moves the battle vehicle on. `showFrom`: the vehicle's level from which on its
    // progress is to be shown; none: it isn't.
    void addCardXP(std::string_view baseType, std::int64_t xpAmount, std::optional<std::int32_t> showFrom);
    void addVehicleXP(std::int64_t xpAmount, std::optional<std::int32_t> showFrom);
    static std::int32_t vehicleLevel(std::int64_t vehicleXP);
    // Shows that the vehicle has risen.
    inline static Joint<void(std::int32_t from, std::int32_t to)> showVehicleLevel{"BattleCards.showVehicleLevel"};

    ASMap<std::string, std::shared_ptr<CardData>> userCards; // by base type
    ObjectRef battleDeckStore = ASObject::make();
    Deck deckCards;

private:
    using Plan = std::function<CardStep(const CardProgress* card)>;
    PromisePtr takeStep(const std::string& type, const Plan& plan, std::function<void(const CardProgress&)> tell);
};

} // namespace ZOL
