// Decks and gear of the two combat modes.
#include "core/Errors.h"
#include "core/Json.h"
#include "localserver/Commands.h"

namespace localserver {

using namespace QuenCore;

namespace {

// The deck may name cards that the account lacks: purchases aren't recorded yet.
Value saveDeck(Call& call) {
    const std::int64_t deckID = call.number("deckID");
    const Value deck = call.json("deck");
    if (deckID < 0 || deckID > 3 || !deck.isArray()) throw BadRequest{"no such deck"};
    ObjectRef store = call.server.accounts.section(call.account(), "battleStore");
    store->put("deck" + std::to_string(deckID), deck);
    store->put("curDeck", static_cast<std::int32_t>(deckID));
    call.server.accounts.store(call.account(), "battleStore", store);
    return ok();
}

// Puts an owned weapon or armor into the slot that its definition names. What the account lacks was bought while
// purchases aren't recorded: it is passed over.
Value equip(Call& call, const char* argument, const char* kind) {
    const std::string id = call.name(argument);
    const ObjectRef gear = call.server.accounts.section(call.account(), "shooter");
    if (!gear->get(id).isObject()) return ok();
    const Value& definition = gear->get(id).object()->get(kind);
    if (!definition.isText()) return ok();
    ObjectRef equipped = call.server.accounts.section(call.account(), "shootEquips");
    equipped->put(definition.text(), id);
    call.server.accounts.store(call.account(), "shootEquips", equipped);
    return ok();
}

Value equipWeapon(Call& call) { return equip(call, "weaponID", "weapon"); }
Value equipArmor(Call& call) { return equip(call, "armorID", "armor"); }

} // namespace

const std::vector<Command> modeCommands = {
    {"battle/savedeck", true, saveDeck},
    {"shooter/equipweapon", true, equipWeapon},
    {"shooter/equiparmor", true, equipArmor},
};

} // namespace localserver
