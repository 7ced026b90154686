#include "shooter/defs/GearPower.h"

#include "shooter/defs/ShooterArmorDefs.h"
#include "shooter/defs/ShooterDefs.h"

namespace ZOL {

std::int64_t gearPower(const ASObject& pieces, const ASObject& equipped, const ShooterDefs& shooter,
                       const ShooterArmorDefs& armorDefs) {
    const auto armorOf = [&](const Value& record) {
        return record.isObject() ? armorDefs.getDef(record.object()->get("armor").ToString()) : nullptr;
    };
    std::vector<const ASObject*> worn;
    for (const std::string& slot : shooter.armorSlots) {
        const Value& record = pieces.get(equipped.get(slot).ToString());
        if (const auto armor = armorOf(record))
            armorDefs.addWeaponStats(GearProgress::read(*record.object(), armor->defaultComponents).comp, worn);
    }

    std::int64_t power = 0;
    for (const auto& [id, record] : pieces) {
        if (!record.isObject()) continue;
        if (const auto weapon = shooter.getWeaponDef(record.object()->get("weapon").ToString())) {
            const GearProgress progress = GearProgress::read(*record.object(), weapon->components);
            const std::int32_t level = shooter.weapons.findClampedLevel(weapon->rows(), progress.evoLvl, progress.xp);
            if (const auto stats =
                    shooter.buildWeaponDef(*weapon, level, progress.rarity, progress.evoLvl, &progress.comp, worn))
                power += stats->power.atk;
        } else if (const auto armor = armorOf(record)) {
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
