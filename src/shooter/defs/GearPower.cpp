/*
 * Adds up the attack power of weapons and armor from the player's records. What the equipped armor
 * does for weapons is gathered first, because each weapon is built with it. Each record then
 * becomes a GearProgress, a clamped level and built stats, from which `power.atk` is taken.
 */
#include "shooter/defs/GearPower.h"

#include "shooter/defs/ShooterArmorDefs.h"
#include "shooter/defs/ShooterDefs.h"

namespace ZOL {

namespace {

std::shared_ptr<const ShooterArmorDef> armorOf(const Value& record, const ShooterArmorDefs& armorDefs) {
    return record.isObject() ? armorDefs.getDef(record.object()->get("armor").ToString()) : nullptr;
}

// What the worn armor does for weapons.
std::vector<const ASObject*> wornStats(const ASObject& pieces, const ASObject& equipped, const ShooterDefs& shooter,
                                       const ShooterArmorDefs& armorDefs) {
    std::vector<const ASObject*> worn;
    // Goes from the slot to the piece's id and from there to its record. A slot that leads to no
    // known armor adds nothing. The list holds bare pointers, so what they point to must outlive
    // its use.
    for (const std::string& slot : shooter.armorSlots) {
        const Value& record = pieces.get(equipped.get(slot).ToString());
        if (const auto armor = armorOf(record, armorDefs))
            armorDefs.addWeaponStats(GearProgress::read(*record.object(), armor->defaultComponents).comp, worn);
    }
    return worn;
}

std::int64_t powerWith(const std::vector<const ASObject*>& worn, const ASObject& record, const ShooterDefs& shooter) {
    const auto weapon = shooter.getWeaponDef(record.get("weapon").ToString());
    // A record that names no known weapon is worth 0, which lets gearPower pass in armor as well.
    if (!weapon) return 0;
    const GearProgress progress = GearProgress::read(record, weapon->components);
    const std::int32_t level = shooter.weapons.findClampedLevel(weapon->rows(), progress.evoLvl, progress.xp);
    const auto stats = shooter.buildWeaponDef(*weapon, level, progress.rarity, progress.evoLvl, &progress.comp, worn);
    return stats ? stats->power.atk : 0;
}

} // namespace

std::int64_t weaponPower(const Value& piece, const ASObject& pieces, const ASObject& equipped,
                         const ShooterDefs& shooter, const ShooterArmorDefs& armorDefs) {
    return piece.isObject() ? powerWith(wornStats(pieces, equipped, shooter, armorDefs), *piece.object(), shooter) : 0;
}

std::int64_t gearPower(const ASObject& pieces, const ASObject& equipped, const ShooterDefs& shooter,
                       const ShooterArmorDefs& armorDefs) {
    // Gathered once for the whole sum, as it is the same for every weapon.
    const std::vector<const ASObject*> worn = wornStats(pieces, equipped, shooter, armorDefs);
    std::int64_t power = 0;
    for (const auto& [id, record] : pieces) {
        if (!record.isObject()) continue;
        power += powerWith(worn, *record.object(), shooter);
        // Pieces that aren't equipped count too. Equipped armor enters twice: here by its own
        // power, and above through the weapons it improves.
        if (const auto armor = armorOf(record, armorDefs)) {
            const GearProgress progress = GearProgress::read(*record.object(), armor->defaultComponents);
            const std::int32_t level = armorDefs.findClampedLevel(armor->rows(), progress.evoLvl, progress.xp);
            if (const auto stats =
                    armorDefs.buildArmorDefs(*armor, level, progress.rarity, progress.evoLvl, &progress.comp))
                power += stats->power.atk;
        }
    }
    return power;
}

} // namespace ZOL
