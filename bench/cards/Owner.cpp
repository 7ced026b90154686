/*
 * Builds a player who owns far more than the game's content offers, by padding the definitions
 * with copies and giving him one of each. The copies go into the decoded JSON before the
 * definitions are read from it, so they take the same way as the originals. Definitions are
 * installed before the user is made, since cards and gear are then given by id. The user's
 * postInit() comes last, when all gear is owned and worn.
 */
#include "bench/cards/Owner.h"

#include "core/Json.h"
#include "defs/CommonDefs.h"
#include "player/BattleCards.h"
#include "player/UserManager.h"

#include <fstream>
#include <sstream>

using namespace ZOL;

// The file is read and decoded anew in each call, so entries that a caller adds to or deletes from
// the result don't show up in the next one.
ObjectRef data(const std::string& file) {
    std::ostringstream text;
    text << std::ifstream(ZOL_SOURCE_DIR "/build/assets/content/" + file).rdbuf();
    return Json::decode(std::move(text).str()).object();
}

namespace {

// So many entries of the section, each a copy of one that is there. Gives their ids.
std::vector<std::string> multiply(ASObject& section, int count) {
    // The keys are taken before the first copy is put in, so only originals are copied. With 40 of
    // them, copy39 comes from the last and copy40 from the first again. The section mustn't be
    // empty, as the index is taken modulo its size.
    const std::vector<std::string_view> originals = section.keys();
    std::vector<std::string> ids;
    for (int i = 0; i < count; ++i) {
        ids.push_back("copy" + std::to_string(i));
        section.put(ids.back(), section.get(originals[std::size_t(i) % originals.size()]));
    }
    return ids;
}

} // namespace

void giveAll() {
    const ObjectRef units = data("zo_units.jsn");
    ASObject& control = *units->get("control").object();
    // Units that aren't cards are deleted before the copying, or some of the 300 copies would be
    // no cards.
    for (const std::string_view id : control.keys())
        if (control.get(id).object()->get("isCard").isNull()) control.delete_(id);
    const std::vector<std::string> cards = multiply(control, kCards);
    DataDefs::reset();
    DataDefs::data()->unitDefs = std::make_shared<ZOLCore::UnitDefs>();
    DataDefs::data()->unitDefs->setFromJSONObject(*units);
    CommonDefs::setInstance(std::make_shared<CommonDefs>());

    const auto shooter = std::make_shared<ShooterDefs>();
    shooter->setFromJSONObject(*data("shooter.jsn"));
    const ObjectRef weapons = data("weapons.jsn"), armor = data("armor.jsn");
    // The numbering starts at 0 in each section, so copy7 is the id of a card, of a weapon and of
    // a piece of armor at once. They live in separate tables.
    const std::vector<std::string> weaponIDs = multiply(*weapons->get("weaponsmaster").object(), kWeapons),
                                   armorIDs = multiply(*armor->get("armorMaster").object(), kArmor);
    shooter->initWeapons(*weapons);
    const auto armorDefs = std::make_shared<ShooterArmorDefs>();
    armorDefs->initArmor(*armor);
    ShooterDefs::setInstance(shooter);
    ShooterArmorDefs::setInstance(armorDefs);

    UserManager::user = std::make_shared<User>();
    User& user = *UserManager::user;
    user.battleCards = std::make_shared<BattleCards>();
    for (const std::string& id : cards) user.battleCards->addCard(id, 0);
    for (const std::string& id : weaponIDs)
        user.shUser->weapons.put(id, std::make_shared<WeaponData>(id, WeaponData::MakeClientData(id, 0, 0, 1)));
    for (const std::string& id : armorIDs)
        user.shUser->armor.put(id, std::make_shared<ArmorData>(id, ArmorData::MakeClientData(id, 0, 0, 1)));
    // The key is the slot, so of several pieces for the same slot the last one put in is worn.
    for (const std::string& id : armorIDs) user.shUser->activeShooterEquips.put(armorDefs->getDef(id)->slot.str(), id);
    user.shUser->postInit();
}
