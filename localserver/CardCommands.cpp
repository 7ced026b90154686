// Cards: bought, improved, and put into decks.
#include "localserver/Commands.h"
#include "localserver/Player.h"

#include <set>

namespace localserver {

using namespace QuenCore;
using ZOL::CardProgress;
using ZOL::CardStep;
namespace CardRules = ZOL::CardRules;

namespace {

// Takes the step that the rules allow. `after` is what the client says it leads to. Clients take some refusals for a
// remark: an error makes them start anew from what is recorded.
template<class Rule>
Value improve(Call& call, const char* argument, const Rule& rule, const char* after = nullptr,
              std::int32_t CardProgress::*reached = nullptr) {
    const std::string type = call.name(argument);
    Player player = playerOf(call);
    const std::optional<CardProgress> card = player.card(type);
    const CardStep step = rule(call.server.definitions().units, type, card ? &*card : nullptr);
    if (!step.isAllowed) throw BadRequest{step.refusal.empty() ? type + " isn't ready for this" : step.refusal};
    if (after && call.number(after) != step.after.*reached) throw BadRequest{"this isn't the next step of " + type};
    player.pay(step.cost);
    player.changeCard(type, step.after, step.vehicleXP);
    player.save();
    return ok();
}

Value purchaseCard(Call& call) { return improve(call, "cardType", CardRules::purchase); }
Value rankUpCard(Call& call) {
    const Value reply = improve(call, "card", CardRules::rankUp, "rank", &CardProgress::evo);
    call.countDeed("card_evolve");
    return reply;
}
Value promoteCard(Call& call) { return improve(call, "card", CardRules::promote, "rarity", &CardProgress::rarity); }
Value levelUpComponent(Call& call) {
    return improve(call, "cardType", [&](const auto& units, const std::string& type, const CardProgress* card) {
        return CardRules::levelUpComponent(units, type, card, call.name("componentID"));
    });
}

// For developers: any evolution, at no price.
Value setCardEvolution(Call& call) {
    return improve(call, "card", [&](const auto& units, const std::string& type, const CardProgress* card) {
        const auto rank = static_cast<std::int32_t>(call.number("rank"));
        const auto* evolution = units.getUnitEvolutionDef(type, rank);
        if (!card || !evolution) return CardStep();
        CardStep step{.isAllowed = true, .vehicleXP = evolution->vehicleXP, .after = *card};
        CardRules::clampXP(units, type, card->evo, step.after);
        step.after.evo = rank;
        return step;
    });
}

Value fuseIntoCard(Call& call) {
    const std::string type = call.name("cardType");
    Player player = playerOf(call);
    if (!player.card(type)) throw Refused{"the account has no card " + type};
    player.useItems(*itemsOf(call, "items"), {type}, {});
    player.save();
    return ok();
}

Value storeDeck(Call& call, bool mustOwn) {
    const std::int64_t deckID = call.number("deckID");
    const Value deck = call.json("deck");
    if (deckID < 0 || deckID > 3 || !deck.isArray()) throw BadRequest{"no such deck"};
    if (deck.array()->length() > call.server.definitions().cards.maxDeckSize) throw BadRequest{"too many cards"};
    const ObjectRef owned = call.server.accounts.section(call.account(), "battleCards");
    std::set<std::string> types;
    for (const Value& type : *deck.array())
        if (!type.isText() || !types.emplace(type.text()).second || (mustOwn && !owned->get(type.text()).isObject()))
            throw BadRequest{"no card for the deck: " + type.ToString()};
    ObjectRef store = call.server.accounts.section(call.account(), "battleStore");
    store->put("deck" + std::to_string(deckID), deck);
    store->put("curDeck", static_cast<std::int32_t>(deckID));
    call.server.accounts.store(call.account(), "battleStore", store);
    return ok();
}

// Makers may have tried out cards that they lack, and their game saves that deck again.
Value saveDeck(Call& call) { return storeDeck(call, !call.server.isForDevelopers); }
// For developers: also with cards that the account lacks.
Value saveAnyDeck(Call& call) { return storeDeck(call, false); }

} // namespace

const std::vector<Command> cardCommands = {
    {"battle/purchasecard", true, purchaseCard},
    {"battle/rankupcard", true, rankUpCard},
    {"battle/promotecard", true, promoteCard},
    {"battle/levelupcomponent", true, levelUpComponent},
    {"battle/cardxpfusionlist", true, fuseIntoCard},
    {"debug/debugsetcardevolution", true, setCardEvolution},
    {"battle/savedeck", true, saveDeck},
    {"debug/dbgsavedeck", true, saveAnyDeck},
};

} // namespace localserver
