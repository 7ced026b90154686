// The shooter's weapons and armor.
#include "core/ASArray.h"
#include "datacheck/Areas.h"
#include "datacheck/Tests.h"
#include "shooter/defs/ShooterArmorDefs.h"
#include "shooter/defs/ShooterDefs.h"

#include <cmath>

namespace datacheck {

namespace {

constexpr const char *kWeapons = "weapons.jsn", *kArmor = "armor.jsn";
constexpr const char* kPictures = "UI/ComponentsShooter_shared.swf";

// Locked gear is shown with the numbers that stand under its own id.
std::string isOwnId(const Place& place, DataCheck&) {
    const std::string own =
        place.path.substr(place.path.find('.') + 1, place.path.rfind('.') - place.path.find('.') - 1);
    return !place.value || place.value->text() == own ? "" : "should be \"" + own + '"';
}

// Its own clips are heard by a row of its model.
std::string isHeard(const Place& place, DataCheck& data) {
    const std::string_view path = place.value->text(), name = path.substr(path.rfind('/') + 1);
    return data.has("model with sounds", name)
               ? ""
               : "nobody hears it drawn and put away: anims.jsn has no \"" + std::string(name) + '"';
}

Test listOf(std::int32_t count) {
    return [count](const Place& place, DataCheck&) {
        const bool fits = place.value && place.value->isArray() && place.value->array()->length() == count;
        return fits ? std::string() : "the screen has room for " + std::to_string(count);
    };
}

// Every level, rarity and evolution that a player can reach.
void buildAll(DataCheck& data, const char* file, const std::string& path, const ZOL::GearDefs& rules,
              const ZOL::GearRows& rows, const std::function<bool(int level, int rarity, int evolution)>& build) {
    data.watchLog(file, path, [&] {
        int rarities = 0;
        while (rules.getRarityDef(rows.rarityID, rarities)) ++rarities;
        for (const std::string& id : rows.components) {
            if (!rules.getComponentDef(id, rarities - 1) || rules.getComponentDef(id, rarities))
                data.fault(file, path, id + " needs as many rows as there are rarities: else promotions go wrong");
        }
        for (int evolution = 0; evolution < rules.getMaxEvolution(rows.baseStatsID); ++evolution) {
            const int levels = rules.getMaxLevel(rows, evolution);
            if (levels == 0) data.fault(file, path, "evolution " + std::to_string(evolution) + " has no levels");
            for (int level = 0; level < levels; ++level) build(level, 0, evolution);
            for (int rarity = 0; rarity < rarities; ++rarity) build(0, rarity, evolution);
        }
    });
}

// Power is damage a second, a whole clip and its reloading taken together. One pull of the trigger fires a whole burst.
void checkPower(DataCheck& data, const std::string& id, const ZOL::ShooterWeaponsStatsDef& stats) {
    const int pulls = (stats.ammo + stats.burstCount) / (stats.burstCount + 1);
    const float clip = float(stats.ammo - pulls) * float(stats.burstDelay) +
                       float(pulls) * (float(stats.shootInitDelay) + float(stats.shootDelay));
    const float damage = float(stats.damage) * float(stats.ammo) * (1 + stats.critRate * float(stats.critDamage));
    const float power = damage / (clip + float(stats.reloadTime));
    if (std::abs(power / float(stats.power.atk) - 1) > 0.05f)
        data.fault(kWeapons, "weapons." + id,
                   "does " + std::to_string(int(power)) + " damage a second, not what its power says");
}

void checkWeapons(DataCheck& data) {
    ZOL::ShooterDefs defs;
    data.read(kWeapons, [&](ASObject& json) {
        defs.initWeapons(json);
        // The numbers of each evolution by themselves, for keys that nobody reads.
        for (const auto& [id, rows] : *json.get("weapons").object())
            for (const Value& row : *rows.array())
                ZOL::ShooterWeaponsStatsDef("", row.as<ObjectRef>(), defs.getWeaponsVisualDef(id));
    });
    data.check(kWeapons,
               {{"weaponsmaster.*.name|infoLocaleID", {needed(), in("text")}},
                {"weaponsmaster.*.type", {needed(), in("weapon type")}},
                {"weaponsmaster.*.rangeType", {needed(), oneOf({"short_range", "long_range"})}},
                {"weaponsmaster.*.weaponsBaseStatsID", {needed(), in("weapon's stats"), isOwnId}},
                {"weaponsmaster.*.weaponsVisualsID", {needed(), in("weapon's looks")}},
                {"weaponsmaster.*.rarityID", {needed(), in("weapon's rarities")}},
                {"weaponsmaster.*.levelsID", {needed(), in("weapon's levels")}},
                {"weaponsmaster.*.icon|roleIcon|rewardIcon", {needed(), symbol(kPictures)}},
                {"weaponsmaster.*.components", {listOf(6)}},
                {"weaponsmaster.*.components[*]", {in("weapon's component")}},
                {"weaponsvisuals.*.weaponModels", {needed()}},
                {"weaponsvisuals.*.weaponModels|decals|ricochetDecals[*]", {model()}},
                {"weaponsvisuals.*.weaponModels[*]", {isHeard}},
                {"weaponsvisuals.*.muzzleFlashHip|muzzleFlashScope|muzzleFlashBulletCam|impactEffects[*]", {effect()}},
                {"weaponsvisuals.*.fireSounds|finalFireSounds[*]", {in("sound")}},
                {"weaponsvisuals.*.weaponAnimId|handAnimId", {needed(), in("weapon's animations")}},
                {"weaponsvisuals.*.weaponAnimSoundIDs|handAnimSoundIDs[*]", {in("weapon's sounds")}},
                {"weapons.*[*].damageType", {needed()}}, // without, no head shots
                {"weapons.*[*].bulletID", {needed(), in("bullet")}},
                {"weapons.*[*].maxLevel|damage|ammo|zoomDelay", {needed(), above(0)}},
                {"weapons.*[*].scope", {in("scope")}},
                {"rarity|levels.*[*].stats", {needed()}}, // without, a piece keeps its old numbers
                {"levels.*", {rising("xp")}},
                {"components.*[*].icon", {needed(), symbol("UI/ComponentsGlobal.swf")}},
                {"components.*[*].statIcon", {needed(), symbol(kPictures)}},
                {"components.*[*].nameLocale|statLocale|statValueLocale|upgradeStatLocale", {needed(), in("text")}},
                {"sounds.*[*].sound", {needed(), in("sound")}},
                {"scopes.*.asset", {needed(), model()}}});
    for (const auto& [id, weapon] : defs.weaponDefs) {
        const auto build = [&, &id = id, &weapon = weapon](int level, int rarity, int evolution) {
            const auto stats = defs.buildWeaponDef(*weapon, level, rarity, evolution, nullptr, {});
            if (stats && level == 0 && rarity == 0) checkPower(data, id, *stats);
            return stats != nullptr;
        };
        buildAll(data, kWeapons, "weaponsmaster." + id, defs.weapons, weapon->rows(), build);
    }
}

void checkArmor(DataCheck& data) {
    ZOL::ShooterArmorDefs defs;
    data.read(kArmor, [&](ASObject& json) {
        defs.initArmor(json);
        for (const auto& [id, rows] : *json.get("armorBaseStats").object())
            for (const Value& row : *rows.array()) ZOL::ShooterArmorStatsDef("", row.as<ObjectRef>());
    });
    data.check(kArmor, {{"armorMaster.*.name|infoLocaleID", {needed(), in("text")}},
                        {"armorMaster.*.slot", {needed(), in("armor slot")}},
                        {"armorMaster.*.baseStatsID", {needed(), in("armor's stats"), isOwnId}},
                        {"armorMaster.*.rarityID", {needed(), in("armor's rarities")}},
                        {"armorMaster.*.levelPathID", {needed(), in("armor's levels")}},
                        {"armorMaster.*.icon|roleIcon|rewardIcon", {needed(), symbol(kPictures)}},
                        {"armorMaster.*.defaultComponents", {listOf(2)}},
                        {"armorMaster.*.defaultComponents[*]", {in("armor's component")}},
                        {"armorBaseStats.*[*].maxLevel|hp", {needed(), above(0)}},
                        {"armorRarity|armorLevels.*[*].stats", {needed()}},
                        {"armorLevels.*", {rising("nextLevelXP")}},
                        {"armorComponents.*[*].icon", {needed(), symbol("UI/ComponentsGlobal.swf")}},
                        {"armorComponents.*[*].statIcon", {needed(), symbol(kPictures)}},
                        {"armorComponents.*[*].nameLocale|statLocale|statValueLocale|upgradeStatLocale",
                         {needed(), in("text")}}});
    for (const auto& [id, armor] : defs.armorDefs) {
        const auto build = [&, &armor = armor](int level, int rarity, int evolution) {
            return defs.buildArmorDefs(*armor, level, rarity, evolution, nullptr) != nullptr;
        };
        buildAll(data, kArmor, "armorMaster." + id, defs, armor->rows(), build);
    }
}

} // namespace

void checkGear(DataCheck& data) {
    checkWeapons(data);
    checkArmor(data);
}

} // namespace datacheck
