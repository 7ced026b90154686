// A weapon or a piece of armor on the loadout: the player's own one, or the definition of one that he lacks. Both kinds
// follow the same rules.
#pragma once

#include "player/GearData.h"

#include <memory>
#include <string>

namespace ZOL {

struct GearItem {
    using WeaponDefRef = std::shared_ptr<const ShooterWeaponsDef>;
    using ArmorDefRef = std::shared_ptr<const ShooterArmorDef>;

    static GearItem of(std::shared_ptr<WeaponData> weapon);
    static GearItem of(std::shared_ptr<ArmorData> armor);
    static GearItem of(WeaponDefRef weaponDef) { return {.weaponDef = std::move(weaponDef)}; }
    static GearItem of(ArmorDefRef armorDef) { return {.armorDef = std::move(armorDef)}; }

    const GearData* data() const;
    bool isArmor() const { return armorDef != nullptr; }
    const Text& id() const { return armorDef ? armorDef->id : weaponDef->id; } // of the definition
    const Text& name() const { return armorDef ? armorDef->name : weaponDef->name; }
    const Text& icon() const { return armorDef ? armorDef->icon : weaponDef->icon; }
    GearRows rows() const { return armorDef ? armorDef->rows() : weaponDef->rows(); }
    const GearDefs& defs() const;
    const GearBaseStatsDef* firstStep() const; // whose price unlocks it; null: it can't be had
    std::int64_t power() const;                // −1 without numbers

    std::shared_ptr<WeaponData> weapon; // null: it isn't the player's
    std::shared_ptr<ArmorData> armor;
    WeaponDefRef weaponDef; // one of them is there
    ArmorDefRef armorDef;
};

} // namespace ZOL
