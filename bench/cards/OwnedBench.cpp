// What lists of cards and gear show, for a player who owns a great deal.
#include "bench/Bench.h"
#include "cards/model/BattleCards.h"
#include "cards/model/ShooterUser.h"
#include "core/Json.h"
#include "defs/CommonDefs.h"
#include "net/UserManager.h"
#include "ui/CardStatRows.h"

#include <fstream>
#include <sstream>

using namespace bench;
using namespace ZOL;

namespace {

constexpr int kCards = 300, kWeapons = 70, kArmor = 30;

ObjectRef data(const std::string& file) {
    std::ostringstream text;
    text << std::ifstream(ZOL_SOURCE_DIR "/build/assets/content/" + file).rdbuf();
    return Json::decode(std::move(text).str()).object();
}

// So many entries of the section, each a copy of one that is there. Gives their ids.
std::vector<std::string> multiply(ASObject& section, int count) {
    const std::vector<std::string_view> originals = section.keys();
    std::vector<std::string> ids;
    for (int i = 0; i < count; ++i) {
        ids.push_back("copy" + std::to_string(i));
        section.put(ids.back(), section.get(originals[std::size_t(i) % originals.size()]));
    }
    return ids;
}

void giveAll() {
    const ObjectRef units = data("zo_units.jsn");
    ASObject& control = *units->get("control").object();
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
    for (const std::string& id : armorIDs) user.shUser->activeShooterEquips.put(armorDefs->getDef(id)->slot.str(), id);
    user.shUser->postInit();
}

// What the lists ask in a frame.
void showAll() {
    float ratings = 0;
    std::size_t rows = 0;
    for (const auto& [type, card] : UserManager::user->battleCards->userCards) {
        ratings += card->rating();
        rows += CardStatManager::getStats(card->def()).size();
    }
    std::int64_t power = UserManager::user->shUser->calculateMetaScore();
    keep(ratings);
    keep(rows);
    keep(power);
}

} // namespace

BENCH(owned) {
    giveAll();
    showAll();
    User& user = *UserManager::user;
    const auto card = user.battleCards->getUserCardData("copy7");
    const auto weapon = user.shUser->getWeaponData("copy7");
    const auto armor = user.shUser->getEquippedArmorBySlot("body");
    const std::string strap = armor->def->defaultComponents[1];
    const auto [nothing, oneCard, oneWeapon, worn] = seconds([] { showAll(); },
                                                             [&] {
                                                                 card->rarity = (card->rarity + 1) % 5;
                                                                 showAll();
                                                             },
                                                             [&] {
                                                                 weapon->onDataChanged();
                                                                 showAll();
                                                             },
                                                             [&] { // counts for all weapons
                                                                 armor->comp.find(strap)->lvl =
                                                                     armor->comp.find(strap)->lvl % 4 + 1;
                                                                 armor->onDataChanged();
                                                                 showAll();
                                                             });
    figure("300 cards and 100 pieces of gear, nothing new", nothing * 1e3, "ms", atMost(0.05));
    figure("the same, a card has changed", oneCard * 1e3, "ms", atMost(1));
    figure("the same, a weapon has changed", oneWeapon * 1e3, "ms", atMost(1));
    figure("the same, what helps all weapons has changed", worn * 1e3, "ms", atMost(1));
    UserManager::user = nullptr;
}
