#include "player/BattleCards.h"

#include "core/ASArray.h"
#include "core/Log.h"
#include "defs/UnitDefs.h"
#include "net/Gateway.h"
#include "player/AnalyticsManager.h"
#include "player/BattleUserStore.h"
#include "player/UserManager.h"

#include <cmath>
#include <set>

namespace ZOL {

using ZOLCore::UnitClassIdentifier;

namespace {

bool isDeck(std::int32_t deckID) { return deckID >= 0 && deckID < BattleCards::kMaxUserDecks; }

void tellLevelUp(std::string_view unit, std::int32_t from, std::int32_t to) {
    AnalyticsManager::sendEvent("ca_unit_event", ASObject::make({{"player_metascore", UserManager::user->caMetaScore},
                                                                 {"event", "levelup"},
                                                                 {"unit_id", unit},
                                                                 {"unit_old_level", from},
                                                                 {"unit_new_level", to}}));
}

} // namespace

void BattleCards::setFromJsonObj(const ASObject* cards, const ObjectRef& store) {
    if (cards)
        for (const auto& [type, card] : *cards)
            if (card.isObject())
                userCards.put(std::string(type), std::make_shared<CardData>(std::string(type), *card.object()));
    battleDeckStore = store;
}

// ---- cards

std::optional<UnitClassIdentifier> BattleCards::getUserCardIdentifier(std::string_view baseType) const {
    const std::shared_ptr<CardData> card = getUserCardData(baseType);
    return card ? std::optional(card->identifier()) : std::nullopt;
}

bool BattleCards::addCard(const std::string& cardType, std::int32_t evo) {
    if (isCardUnlocked(cardType)) return false;
    const auto card = std::make_shared<CardData>();
    card->type = cardType;
    card->setEvo(evo);
    userCards.put(cardType, card);
    return true;
}

std::int32_t BattleCards::upgradeCardEvolution(std::string_view cardType, std::int32_t evo) {
    const std::shared_ptr<CardData> card = getUserCardData(cardType);
    if (!card) return -1;
    const std::int32_t former = card->evo();
    if (evo > former) card->setEvo(evo);
    return former;
}

// ---- decks

BattleCards::Deck BattleCards::getDeckCards(std::int32_t deckID) const {
    Deck deck;
    const Value& types = battleDeckStore->get(getDeckKey(deckID));
    if (!isDeck(deckID) || !types.isArray()) return deck;
    const ZOLCore::DataSetRef data = DataDefs::data();
    for (const Value& type : *types.array()) {
        const std::string name = type.ToString();
        const UnitClassIdentifier id = getUserCardIdentifier(name).value_or(UnitClassIdentifier(name));
        if (auto card = data->unitDefs->getCardDef(id, *data)) deck.push_back(std::move(card));
    }
    return deck;
}

void BattleCards::loadDeck(std::int32_t deckID) {
    deckCards = getDeckCards(deckID);
    setCurrentDeckID(deckID);
}

void BattleCards::saveDeck(std::int32_t deckID, bool isDebug, bool doServerCall) {
    if (!isDeck(deckID)) return;
    std::set<std::string, std::less<>> seen;
    std::erase_if(deckCards, [&seen](const auto& card) { return !seen.emplace(card->id.baseType.view()).second; });
    ArrayRef types = ASArray::make();
    for (const auto& card : deckCards) types->push(card->id.baseType);
    if (doServerCall)
        Gateway::instance()->callAsUser(
            isDebug ? "debug/dbgSaveDeck" : "battle/saveDeck", {{"deckID", std::to_string(deckID)}, {"deck", types}},
            [](GatewayCall&, const Value& reply) {
                const std::string result = reply.isObject() ? reply.object()->get("ret").ToString() : "unknown";
                if (result != "ok") Log::Error("Failed to save deck: " + result);
            });
    battleDeckStore->put(getDeckKey(deckID), types);
    setCurrentDeckID(deckID);
}

bool BattleCards::hasCardInDeck(std::string_view cardBaseType, const Deck& deck) {
    return std::ranges::any_of(deck, [&](const auto& card) { return card->id.baseType == cardBaseType; });
}

std::vector<UnitClassIdentifier> BattleCards::getDeckCardIDs() const {
    std::vector<UnitClassIdentifier> ids;
    for (const auto& card : deckCards)
        ids.push_back(getUserCardIdentifier(card->id.baseType.view()).value_or(card->id));
    return ids;
}

std::vector<std::string> BattleCards::getDeckCardStrIDs() const {
    std::vector<std::string> ids;
    for (const UnitClassIdentifier& id : getDeckCardIDs()) ids.push_back(id.ToString());
    return ids;
}

float BattleCards::avgEnergy(std::int32_t deckID) const {
    const Deck deck = getDeckCards(deckID);
    float sum = 0;
    for (const auto& card : deck) sum += float(std::trunc(static_cast<double>(card->cost) * 100) / 100);
    return deck.empty() ? 0 : sum / float(deck.size());
}

// ---- experience

void BattleCards::addCardXP(std::string_view baseType, std::int64_t xpAmount, std::optional<std::int32_t> showFrom) {
    const std::shared_ptr<CardData> card = getUserCardData(baseType);
    if (!card) {
        Log::Error("cannot add xp to card `" + std::string(baseType) + "` which user does not own");
        return;
    }
    const std::int32_t before = card->level();
    card->setXp(card->xp() + xpAmount);
    const std::int32_t after = card->level();
    if (before == after) return;
    for (std::int32_t level = before; level < after; ++level) {
        const auto* row = DataDefs::data()->unitDefs->getUnitLevelDef(baseType, level);
        addVehicleXP(row ? row->vehicleXP : 0, showFrom);
    }
    tellLevelUp(baseType, before, after);
}

std::int32_t BattleCards::vehicleLevel(std::int64_t vehicleXP) {
    return DataDefs::data()->unitDefs->getVehicleLevelFromXP("hall", vehicleXP);
}

void BattleCards::addVehicleXP(std::int64_t xpAmount, std::optional<std::int32_t> showFrom) {
    User& user = *UserManager::user;
    const std::int64_t total = user.battleUserStore->battleVehicleXP + xpAmount;
    const std::int32_t before = vehicleLevel(user.battleUserStore->battleVehicleXP), after = vehicleLevel(total);
    if (before < after) {
        tellLevelUp("hall", before, after);
        if (showFrom) showVehicleLevel(std::min(before, *showFrom), after);
    }
    user.battleUserStore->battleVehicleXP = total;
    user.setCombatMetaScore(total);
}

} // namespace ZOL
