// The shooter's weapons: what there are, their looks, and the numbers that they have for a player.
#pragma once

#include "shooter/defs/GearDefs.h"
#include "shooter/defs/ShooterAnimDefs.h"
#include "shooter/defs/ShooterWeaponsStatsDef.h"

namespace ZOL {

class ShooterWeaponsDef {
public:
    GearRows rows() const { return {weaponsBaseStatsID.view(), rarityID.view(), levelsID.view(), components}; }

    Text id;
    Text name, infoLocaleID; // keys of texts
    Text type;               // one weapon of each is equipped
    Text uiInventoryFilter, rangeType;
    bool isPrimary = false;
    Text weaponsBaseStatsID, weaponsVisualsID, rarityID, levelsID;
    Text icon, roleIcon, rewardIcon;
    std::vector<std::string> components;
    ArrayRef diffuseOverride; // textures in place of the models' own; null keeps one

    REFLECTED(ShooterWeaponsDef);
};

class ScopeDef {
public:
    Text asset, viewTransform;
    Vec3 offset;

    REFLECTED(ScopeDef);
};

class WeaponDefs {
public:
    using WeaponRef = std::shared_ptr<const ShooterWeaponsDef>;

    void initWeapons(const ASObject& weaponObj);

    // Null where there is no such thing.
    WeaponRef getWeaponDef(std::string_view weaponId) const { return weaponDefs[weaponId]; }
    WeaponRef getWeaponDefByPartID(std::string_view partID) const { return weaponPartToWeaponDef[partID]; }
    const ASObject* getWeaponsVisualDef(std::string_view id) const { return weaponsVisualDefObjects[id].get(); }
    const ShooterAnimGroup* getWeaponAnimGroup(std::string_view id) const { return weaponAnimGroups[id].get(); }

    // Of all evolutions up to this one.
    std::optional<CostSet> costOf(std::string_view weaponId, std::int64_t evolution) const {
        const WeaponRef weapon = getWeaponDef(weaponId);
        return weapon ? std::optional(weapons.costUpTo(weapon->rows(), evolution)) : std::nullopt;
    }

    // The numbers for this progress; `worn` is what the player's armor does for weapons. Null, with the reason in the
    // log, when they can't be built.
    using StatsRef = std::shared_ptr<const ShooterWeaponsStatsDef>;
    StatsRef buildWeaponDef(const ShooterWeaponsDef& weapon, std::int32_t level, std::int32_t rarity,
                            std::int32_t evoLvl, const GearComponents* allCompData,
                            std::span<const ASObject* const> worn) const;
    // Of a new one.
    StatsRef buildWeaponDef(const ShooterWeaponsDef& weapon, std::span<const ASObject* const> worn) const {
        return buildWeaponDef(weapon, 0, 0, 0, nullptr, worn);
    }

    GearDefs weapons{"weapon", true}; // how they get better
    ASMap<std::string, WeaponRef> weaponDefs;
    ASMap<std::string, ObjectRef> weaponsVisualDefObjects;
    ASMap<std::string, std::shared_ptr<const ShooterAnimGroup>> weaponAnimGroups;
    ASMap<std::string, std::vector<ShooterWeaponAnimSound>> weaponAnimSounds;
    ASMap<std::string, std::shared_ptr<const ScopeDef>> scopeDefs;
    ASMap<std::string, WeaponRef> weaponPartToWeaponDef; // whose evolutions cost the item
};

} // namespace ZOL
