/*
 * Loads the weapon tables from the game data and builds a weapon's numbers from them. The weapon
 * rows tie the rest together: their ids pick base stats, rarity, levels and components in
 * `weapons`, and the looks in weaponsVisualDefObjects. initWeapons has to run before
 * buildWeaponDef can find anything.
 */
#include "shooter/defs/WeaponDefs.h"

#include "core/Log.h"
#include "core/Reflect.h"
#include "shooter/defs/Sections.h"

namespace ZOL {

DESCRIBE(ShooterWeaponsDef, FIELD(name), FIELD(infoLocaleID), FIELD(type), FIELD(uiInventoryFilter), FIELD(rangeType),
         FIELD(isPrimary), FIELD(weaponsBaseStatsID), FIELD(weaponsVisualsID), FIELD(rarityID), FIELD(levelsID),
         FIELD(icon), FIELD(roleIcon), FIELD(rewardIcon), FIELD(components), FIELD(diffuseOverride));
DESCRIBE(ScopeDef, FIELD(asset), FIELD(viewTransform), FIELD(offset));

void WeaponDefs::initWeapons(const ASObject& data) {
    readSection(data, "weaponsmaster", "No shooter weapons defs data!", weaponDefs);
    // The callback below merely puts entries in, so without this the ids of an earlier load would
    // remain.
    weaponsVisualDefObjects.clear();
    eachIn(data, "weaponsvisuals", "No shooter weapons visual defs data!",
           [this](const std::string& id, const Value& visuals) {
               weaponsVisualDefObjects.put(id, visuals.as<ObjectRef>());
           });
    weapons.read(data, {"weapons", "No shooter weapon base stats data!"}, {"rarity", "No shooter weapon rarity data!"},
                 {"levels", "No shooter weapon levels data!"}, {"components", "No shooter weapon component data!"});
    readSection(data, "anims", "No animation groups!", weaponAnimGroups);
    weaponAnimSounds.clear();
    eachIn(data, "sounds", "No sound groups found!", [this](const std::string& id, const Value& group) {
        // Leaves out this group alone; its id then has no entry in weaponAnimSounds.
        if (!group.isArray())
            return Log::Error("ASArray expected in '" + id + "', but got '" + group.ToString() +
                              "' while parsing weapon anim sounds");
        std::vector<ShooterWeaponAnimSound> sounds;
        for (const Value& element : *group.array()) {
            ShooterWeaponAnimSound& sound = sounds.emplace_back();
            if (element.isObject()) Json::reflectJson(*element.object(), sound);
            // Set after the reflection, so the group's name wins over an id in the data. An
            // element that is no object still becomes a sound with this id and default values.
            sound.id = id;
        }
        weaponAnimSounds.put(id, std::move(sounds));
    });
    readSection(data, "scopes", "No scope definitions!", scopeDefs);

    // Needs both weaponDefs and `weapons` filled, since the parts are looked up by the rows that a
    // weapon names.
    weaponPartToWeaponDef.clear();
    for (const auto& [id, weapon] : weaponDefs)
        for (const std::string& part : weapons.partsOf(weapon->rows())) weaponPartToWeaponDef.put(part, weapon);
}

WeaponDefs::StatsRef WeaponDefs::buildWeaponDef(const ShooterWeaponsDef& weapon, std::int32_t level,
                                                std::int32_t rarity, std::int32_t evoLvl,
                                                const GearComponents* allCompData,
                                                std::span<const ASObject* const> worn) const {
    ObjectRef stats = weapons.buildStats(weapon.rows(), level, rarity, evoLvl, allCompData, worn);
    if (!stats) return nullptr;
    // A bare pointer: the object itself is held by weaponsVisualDefObjects, which initWeapons
    // empties.
    const ASObject* visuals = getWeaponsVisualDef(weapon.weaponsVisualsID.view());
    if (!visuals) {
        Log::Error("Weapon visual " + weapon.weaponsVisualsID.str() + " doesn't exist!");
        return nullptr;
    }
    return std::make_shared<const ShooterWeaponsStatsDef>(weapon.weaponsBaseStatsID.view(), std::move(stats), visuals);
}

} // namespace ZOL
