#include "player/UpgradeNeeds.h"

#include "defs/DataDefs.h"
#include "player/BattleCards.h"
#include "player/CardStatManager.h"
#include "player/Inventory.h"
#include "player/ShooterUser.h"
#include "player/UserManager.h"

#include <optional>

namespace ZOL {

namespace {

// Keeps the smallest need that isn't 0; of equal ones the first.
void consider(UpgradeNeed& best, std::string_view name, bool isLocked, std::optional<std::int64_t> amount) {
    const bool isBetter = amount && (best.target == 0 || (*amount != 0 && *amount < best.target));
    if (isBetter) best.target = *amount;
    if (isBetter || !best.isFound) {
        best.name = name;
        best.isLocked = isLocked;
    }
    best.isFound = true;
}

std::int64_t owned(const ItemDef& item) {
    const auto& inventory = UserManager::user->inventory;
    return inventory ? inventory->getItemCount(item.itemName.view()) : 0;
}

// None: it is at its end.
std::optional<std::int64_t> amountIn(const GearBaseStatsDef* step, const ItemDef& part) {
    return step && step->cost ? std::optional(step->cost->items->getLong(part.itemName, 0)) : std::nullopt;
}

// `find`: the player's piece of a definition.
template<class Definitions, class Find>
UpgradeNeed searchGear(const ItemDef& part, const GearDefs& rules, const Definitions& definitions, const Find& find) {
    UpgradeNeed best{.current = owned(part), .isLocked = true};
    for (const auto& [id, definition] : definitions) {
        const std::string_view steps = definition->rows().baseStatsID;
        const GearBaseStatsDef* first = rules.getBaseStatsDef(steps, 0);
        if (!first || !first->cost || !first->cost->items->hasOwnProperty(part.itemName)) continue;
        const auto piece = find(id);
        const bool isMaxed = piece && piece->evoLvl + 1 >= rules.getMaxEvolution(steps);
        const GearBaseStatsDef* next = isMaxed ? nullptr
                                       : piece ? rules.getBaseStatsDef(steps, piece->evoLvl + 1)
                                               : first;
        consider(best, definition->name.view(), !piece, amountIn(next, part));
    }
    return best;
}

} // namespace

UpgradeNeed GetWeaponsUpgradeRequiredAmountByParts(const ItemDef& part) {
    const auto defs = ShooterDefs::instance();
    const auto find = [](std::string_view defID) { return UserManager::shUser()->findWeapon(defID); };
    return searchGear(part, defs->weapons, defs->weaponDefs, find);
}

UpgradeNeed GetArmorUpgradeRequiredAmountByParts(const ItemDef& part) {
    const auto defs = ShooterArmorDefs::instance();
    const auto find = [](std::string_view defID) { return UserManager::shUser()->findArmor(defID); };
    return searchGear(part, *defs, defs->armorDefs, find);
}

UpgradeNeed getUnitEvoRequiredAmountByDNA(const ItemDef& dna) {
    UpgradeNeed best{.current = owned(dna)};
    const auto units = DataDefs::data()->unitDefs;
    for (const std::string& type : units->getCardTypes()) {
        const auto* control = units->getUnitControlDef(type);
        const auto* steps = units->getUnitEvolutions(type);
        if (!control || !steps || control->summonEvolution < 0) continue;
        const std::size_t last = std::min(std::size_t(control->summonEvolution) + 1, steps->size());
        const bool isUsed = std::any_of(steps->begin(), steps->begin() + std::ptrdiff_t(last), [&](const auto& step) {
            return step.rankUpCost.items->hasOwnProperty(dna.itemName);
        });
        if (!isUsed) continue;
        const auto* next = CardStatManager::nextEvolution(type);
        consider(best, type, !UserManager::user->battleCards->isCardUnlocked(type),
                 next ? next->rankUpCost.items->getLong(dna.itemName, 0) : 0);
    }
    return best;
}

UpgradeNeed upgradeNeedOf(const ItemDef& item) {
    if (item.type == "dna") return getUnitEvoRequiredAmountByDNA(item);
    if (item.type == "weapon_parts") return GetWeaponsUpgradeRequiredAmountByParts(item);
    if (item.type == "armor_parts") return GetArmorUpgradeRequiredAmountByParts(item);
    return {};
}

} // namespace ZOL
