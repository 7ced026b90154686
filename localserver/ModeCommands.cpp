// Decks and gear of the two combat modes.
#include "core/Errors.h"
#include "core/Json.h"
#include "localserver/Commands.h"

namespace localserver {

using namespace QuenCore;

namespace {

// The deck may name cards that the account lacks: bought cards aren't recorded yet.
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

struct Gear {
    const char *argument, *kind;       // of the command, and of the owned piece
    const char *file, *section, *slot; // where its definition says what it is put on
};
constexpr Gear kWeapon{"weaponID", "weapon", "weapons.jsn", "weaponsmaster", "type"};
constexpr Gear kArmor{"armorID", "armor", "armor.jsn", "armorMaster", "slot"};

// Null for a definition that the game data lack.
Value slotOf(const Server& server, const Gear& gear, std::string_view definition) {
    const std::optional<std::string> text = server.content.read(gear.file);
    const Value definitions = Json::getSubObject(Json::decode(text.value_or("")), gear.section);
    const Value found = definitions.isObject() ? definitions.object()->get(definition) : Value();
    return found.isObject() ? found.object()->get(gear.slot) : Value();
}

// Puts an owned weapon or armor into the slot that its definition names. What the account lacks was bought while
// purchases aren't recorded: it is passed over.
Value equip(Call& call, const Gear& gear) {
    const std::string id = call.name(gear.argument);
    const Value piece = call.server.accounts.section(call.account(), "shooter")->get(id);
    const Value definition = piece.isObject() ? piece.object()->get(gear.kind) : Value();
    const Value slot = definition.isText() ? slotOf(call.server, gear, definition.text()) : Value();
    if (!slot.isText()) return ok();
    ObjectRef equipped = call.server.accounts.section(call.account(), "shootEquips");
    equipped->put(slot.text(), id);
    call.server.accounts.store(call.account(), "shootEquips", equipped);
    return ok();
}

Value equipWeapon(Call& call) { return equip(call, kWeapon); }
Value equipArmor(Call& call) { return equip(call, kArmor); }

} // namespace

const std::vector<Command> modeCommands = {
    {"battle/savedeck", true, saveDeck},
    {"shooter/equipweapon", true, equipWeapon},
    {"shooter/equiparmor", true, equipArmor},
};

} // namespace localserver
