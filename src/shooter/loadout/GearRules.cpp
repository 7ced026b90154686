/*
 * Decides which gear can be upgraded or unlocked, and gives GearItem the lookups that this rests
 * on. A GearItem made from the player's piece keeps its definition beside it, so names, defs and
 * prices are read in the same way for owned and lacking gear. The rules build on each other:
 * firstStep gives the price, getUnlockProgress counts its parts, getCanUnlock judges the count,
 * and hasCtaCard asks this for a whole tab.
 */
#include "shooter/loadout/GearRules.h"

#include "core/Convert.h"
#include "core/EnumTable.h"
#include "defs/InventoryDefs.h"
#include "player/Inventory.h"
#include "player/ShooterUser.h"
#include "player/UserManager.h"

#include <algorithm>

namespace ZOL {

// ---- an item

GearItem GearItem::of(std::shared_ptr<WeaponData> weapon) {
    // The definition is copied out first, because weapon is moved from in the next line and would
    // be null when its def is read.
    WeaponDefRef def = weapon->def;
    return {.weapon = std::move(weapon), .weaponDef = std::move(def)};
}

GearItem GearItem::of(std::shared_ptr<ArmorData> armor) {
    ArmorDefRef def = armor->def;
    return {.armor = std::move(armor), .armorDef = std::move(def)};
}

const GearData* GearItem::data() const {
    if (armor) return armor.get();
    return weapon.get();
}

const GearDefs& GearItem::defs() const {
    if (isArmor()) return *ShooterArmorDefs::instance();
    return ShooterDefs::instance()->weapons;
}

const GearBaseStatsDef* GearItem::firstStep() const { return defs().getBaseStatsDef(rows().baseStatsID, 0); }

std::int64_t GearItem::power() const {
    // An owned piece answers with its own numbers. For a bare definition the stats are built on
    // each call, and −1 stands for missing numbers in both cases.
    if (data()) return data()->power() ? data()->power()->atk : -1;
    if (isArmor()) {
        const auto stats = ShooterArmorDefs::instance()->buildArmorDef(*armorDef);
        return stats ? stats->power.atk : -1;
    }
    const auto stats = ShooterDefs::instance()->buildWeaponDef(*weaponDef, {});
    return stats ? stats->power.atk : -1;
}

// ---- the rules

namespace GearRules {

const EnumTable& enumOf(HeaderTab) {
    static constexpr EnumTable::Entry names[] = {{"LongRange", std::int64_t(HeaderTab::LongRange)},
                                                 {"ShortRange", std::int64_t(HeaderTab::ShortRange)},
                                                 {"Armor", std::int64_t(HeaderTab::Armor)}};
    static constexpr EnumTable table("HeaderTab", names);
    return table;
}

bool _doesWeaponMatchTab(const ShooterWeaponsDef* weaponDef, HeaderTab tab) {
    if (!weaponDef) return false;
    // No weapon matches HeaderTab::Armor, whatever its range.
    return (tab == HeaderTab::LongRange && weaponDef->rangeType == "long_range") ||
           (tab == HeaderTab::ShortRange && weaponDef->rangeType == "short_range");
}

bool getCanUpgrade(const GearData* data) {
    return data && (ShooterUser::canEvolveIgnoringCurrencySetCost(*data) || ShooterUser::hasComponentReady(*data) ||
                    ShooterUser::canPromote(*data));
}

UnlockProgress getUnlockProgress(const GearItem& item) {
    UnlockProgress progress;
    const GearBaseStatsDef* first = item.firstStep();
    if (!first || !first->cost) return progress;
    const auto definitions = InventoryDefs::instance();
    for (const auto& [id, count] : *first->cost->items) {
        // An id without an item definition is left out of both sums, so it can't hold the progress
        // back.
        if (!definitions->getItemDef(id)) continue;
        progress.count += UserManager::user->inventory->getItemCount(id);
        // Sums run over all parts: with a price of 10 and 5, a player who has 12 and 3 stands at
        // 15 of 15.
        progress.total += Convert::toInt64(count);
    }
    return progress;
}

bool getCanUnlock(const GearItem& item) {
    const UnlockProgress progress = getUnlockProgress(item);
    // Without the first test a piece that needs no parts would pass, since 0 of 0 counts as
    // reached.
    return progress.total >= 1 && progress.isReached();
}

bool hasCtaCard(HeaderTab tab) {
    const ShooterUser& user = *UserManager::shUser();
    const auto deserves = [](const auto& definition, const auto& piece) {
        // A null piece means that the player lacks it, so its parts are judged instead of its
        // upgrades.
        return piece ? getCanUpgrade(piece.get()) : getCanUnlock(GearItem::of(definition));
    };
    if (tab == HeaderTab::Armor)
        return std::ranges::any_of(ShooterArmorDefs::instance()->armorDefs,
                                   [&](const auto& entry) { return deserves(entry.value, user.findArmor(entry.key)); });
    return std::ranges::any_of(ShooterDefs::instance()->weaponDefs, [&](const auto& entry) {
        return _doesWeaponMatchTab(entry.value.get(), tab) && deserves(entry.value, user.findWeapon(entry.key));
    });
}

bool hasCtaCard() {
    return hasCtaCard(HeaderTab::ShortRange) || hasCtaCard(HeaderTab::LongRange) || hasCtaCard(HeaderTab::Armor);
}

} // namespace GearRules
} // namespace ZOL
