/*
 * Builds the rows of a card's statistics, each with a label, a shown text, an icon and the raw
 * value behind the text. A card goes through a cache to the list of row names in its unit's
 * control definition; each name is looked up in a table, and the builder found there reads the
 * unit and formats one row. The builders look the unit up anew on each call and keep nothing. The
 * cache is the only state that lasts between calls. Further functions word the card's type and
 * read icons and excluded statistics from the common definitions.
 */
#include "ui/CardStatRows.h"

#include "core/Culture.h"
#include "core/NumberText.h"
#include "defs/DataDefs.h"
#include "defs/UnitDefs.h"
#include "ui/LocaleManager.h"

#include <algorithm>
#include <unordered_map>

namespace ZOL::CardStatManager {

using ZOLCore::AttackDef;
using ZOLCore::UnitClass;

namespace {

// An index into the unit's damage multipliers, not a count: the table needs at least nine entries
// before it may be read.
constexpr std::size_t kBuildingModifier = 8;

// Needs loaded unit definitions. The result can be null, which getTypeLocale tests; the row
// builders read from it at once, so they may be called only with an identifier that has a unit.
std::shared_ptr<const UnitClass> unitOf(const UnitClassIdentifier& id) {
    const ZOLCore::DataSetRef data = DataDefs::data();
    return data->unitDefs->getUnitDef(id, *data);
}
// The unit needs at least one attack. The reference points into the unit, so callers keep their
// shared pointer to the unit while they use it.
const AttackDef& firstAttack(const UnitClass& unit) { return unit.attacks.at(0); }

CardStat row(const char* name, Fix64 value, std::string_view form, const char* icon) {
    // A form that ends in a unit of measure, such as "0.#s" or "0.#%", sets the last field to
    // false, while "0" and "0.#" set it to true. A new form with another ending would count as a
    // plain number.
    const bool hasUnit = form.ends_with('s') || form.ends_with('%');
    return {LocaleManager::text(name), Culture::localized(NumberText::format(static_cast<double>(value), form)), icon,
            Value::box(value), !hasUnit};
}

// Instead of the number.
void putWord(CardStat& stat, std::string_view key) {
    // Only the shown text changes. The raw value that row() has stored stays, so a melee unit
    // still carries its range behind the word.
    stat.value = LocaleManager::text(key);
    stat.isNumber = false;
}

// A row that shows one number of the unit.
template<auto number>
CardStat plain(const UnitClassIdentifier& id, const char* name, const char* form, const char* icon) {
    // The pointer to a member is applied to the unit itself, since a shared_ptr has no ->* of its
    // own. The temporary pointer lives until row() has returned, which keeps the unit alive long
    // enough.
    return row(name, (*unitOf(id)).*number, form, icon);
}

} // namespace

CardStat health(const UnitClassIdentifier& id) {
    return plain<&UnitClass::fpHealth>(id, "unit_stat_health", "0", "Icon_CA_UnitStat_HP");
}

CardStat damage(const UnitClassIdentifier& id) {
    const auto unit = unitOf(id);
    const AttackDef& attack = firstAttack(*unit);
    // An aoeType of 0 gets the label for plain damage, any other the one for area damage; the
    // number is that of the first attack in both cases.
    return row(attack.aoeType == 0 ? "unit_stat_damage" : "unit_stat_area_damage", attack.fpAttack, "0.#",
               "Icon_CA_UnitStat_Damage");
}

CardStat targets(const UnitClassIdentifier& id) {
    const auto unit = unitOf(id);
    std::string key;
    // The joined keys are looked up as a single key: kinds "a" and "b" ask for the text "a+b".
    // Each combination thus needs its own entry among the texts, in the order in which the unit
    // lists its kinds.
    for (const std::string& kind : unit->getAllowedTargetLocales()) key += (key.empty() ? "" : "+") + kind;
    return {LocaleManager::text("unit_stat_targets"), LocaleManager::text(key), "unit_stat_targets", ~unit->exclFlags};
}

CardStat range(const UnitClassIdentifier& id) {
    const auto unit = unitOf(id);
    CardStat stat = row("unit_stat_range", unit->atkRange, "0.#", "Icon_CA_UnitStat_Range");
    if (!(unit->classifyFlags & UnitClass::kClassifyFlag_IsRanged)) putWord(stat, "unit_stat_is_melee");
    return stat;
}

CardStat speed(const UnitClassIdentifier& id) {
    const auto unit = unitOf(id);
    CardStat stat = row("unit_stat_speed", unit->fpMoveSpeed, "0.#", "Icon_CA_UnitStat_MovementSpeed");
    // The unit's own wording is a text key and takes precedence over the number, which is shown
    // only when there is none.
    if (!unit->speedText.empty()) putWord(stat, unit->speedText.view());
    return stat;
}

CardStat deployStun(const UnitClassIdentifier& id) {
    return plain<&UnitClass::deployStun>(id, "unit_stat_deploy_time", "0.#s", "Icon_CA_UnitStat_DeployTime");
}
CardStat lifetime(const UnitClassIdentifier& id) {
    return plain<&UnitClass::hpLifetime>(id, "unit_stat_lifetime", "0.#s", "Icon_CA_UnitStat_DeployTime");
}
CardStat duration(const UnitClassIdentifier& id) {
    // The same field as in lifetime; only the label differs.
    return plain<&UnitClass::hpLifetime>(id, "unit_stat_duration", "0.#s", "Icon_CA_UnitStat_DeployTime");
}

CardStat buildingDamage(const UnitClassIdentifier& id) {
    const auto unit = unitOf(id);
    // The size is tested before the index is used. With eight entries the last index is 7, so the
    // row falls back to a multiplier of one, as it does without any modifiers.
    const bool hasModifier = unit->damageMods && unit->damageMods->fpDamageModMult.size() > kBuildingModifier;
    return row("unit_stat_building_damage",
               hasModifier ? unit->damageMods->fpDamageModMult[kBuildingModifier] : Fix64::One, "0.#",
               "Icon_CA_UnitStat_VehicleDamage");
}

CardStat radius(const UnitClassIdentifier& id) {
    const auto unit = unitOf(id);
    return row("unit_stat_radius", firstAttack(*unit).aoeRadius, "0.#", "Icon_CA_UnitStat_Radius");
}

CardStat shield(const UnitClassIdentifier& id) {
    return plain<&UnitClass::shield>(id, "unit_stat_shield", "0.#", "Icon_CA_UnitStat_Shield");
}

CardStat stunChance(const UnitClassIdentifier& id) {
    return row("unit_stat_stun_chance", unitOf(id)->statBuf.stunChance, "0.#%", "Icon_CA_UnitStat_StunChance");
}

CardStat critChance(const UnitClassIdentifier& id) {
    return plain<&UnitClass::critChance>(id, "unit_stat_crit_chance", "0.#%", "Icon_CA_UnitStat_CritPercentage");
}
CardStat critBonus(const UnitClassIdentifier& id) {
    return plain<&UnitClass::critMult>(id, "unit_stat_crit_bonus", "0.#%", "Icon_CA_UnitStat_CritPercentage");
}
CardStat chargeBonus(const UnitClassIdentifier& id) {
    return plain<&UnitClass::chargeDmgMult>(id, "unit_stat_charge_bonus", "0.#%", "Icon_CA_UnitStat_ChargeDamage");
}

CardStat affectAttack(const UnitClassIdentifier& id) {
    return row("unit_stat_affect_attack", unitOf(id)->statBuf.autoAffectAttack, "0.#",
               "Icon_CA_UnitStat_DamageOverTime");
}

CardStat vehicleDamage(const UnitClassIdentifier& id) {
    const auto unit = unitOf(id);
    Fix64 value = firstAttack(*unit).fpAttack;
    // The mask tells whether a search is worthwhile at all. Types and multipliers are parallel
    // lists, and each entry that equals the flag exactly is multiplied in: an attack of 100 with
    // two such entries of 1.5 and 2 gives 300. An entry that combines several flags does not
    // match.
    if (const auto& mods = unit->damageMods; mods && mods->validCatTypeMask & UnitClass::kCatFlag_Structure)
        for (std::size_t i = 0; i < mods->damageModCatTypes.size(); ++i)
            if (mods->damageModCatTypes[i] == UnitClass::kCatFlag_Structure) value = value * mods->fpDamageModMult[i];
    return row("unit_stat_vehicle_damage", value, "0.#", "Icon_CA_UnitStat_VehicleDamage");
}

CardStat dps(const UnitClassIdentifier& id) {
    return plain<&UnitClass::dps>(id, "unit_stat_dps", "0.#", "Icon_CA_UnitStat_DPS");
}
CardStat hitSpeed(const UnitClassIdentifier& id) {
    return plain<&UnitClass::mainAttackSpd>(id, "unit_stat_hit_speed", "0.#", "unit_stat_hit_speed");
}

CardStat reactivationCharges(const CardDef& card) {
    return {LocaleManager::text("unit_stat_charges"), std::to_string(card.reactivateCharges), "unit_stat_charges",
            card.reactivateCharges, true};
}

CardStat level(const CardDef& card) {
    // The text counts levels from one and the raw value from zero: a stored level of 4 reads as 5
    // and is kept as 4.
    return {LocaleManager::text("combat_level"),
            LocaleManager::text("combat_current_level", {{"level", card.id.level + 1}}), "combat_level", card.id.level};
}

// ---- which rows

std::vector<CardStat> getStats(const UnitClassIdentifier& id) {
    struct Row {
        std::string_view name;
        CardStat (*build)(const UnitClassIdentifier&);
    };
    // The names are those used by the definitions and need not be the label's key:
    // "unit_stat_deploy_stun" builds a row labelled with "unit_stat_deploy_time". A statistic can
    // appear in the list only if it has an entry here.
    constexpr Row kRows[] = {{"unit_stat_health", health},
                             {"unit_stat_damage", damage},
                             {"unit_stat_targets", targets},
                             {"unit_stat_range", range},
                             {"unit_stat_speed", speed},
                             {"unit_stat_deploy_stun", deployStun},
                             {"unit_stat_lifetime", lifetime},
                             {"unit_stat_building_damage", buildingDamage},
                             {"unit_stat_duration", duration},
                             {"unit_stat_radius", radius},
                             {"unit_stat_shield", shield},
                             {"unit_stat_stun_chance", stunChance},
                             {"unit_stat_crit_chance", critChance},
                             {"unit_stat_charge_bonus", chargeBonus},
                             {"unit_stat_affect_attack", affectAttack},
                             {"unit_stat_vehicle_damage", vehicleDamage},
                             {"unit_stat_dps", dps}};
    std::vector<CardStat> stats;
    const auto* control = DataDefs::data()->unitDefs->getUnitControlDef(id.baseType.view());
    if (!control) return stats;
    // The definition decides the order of the rows, not the table. A name that the table lacks is
    // passed over, and a name given twice gives two rows.
    for (const Value& name : *control->displayStats) {
        const auto row = std::ranges::find(kRows, name.text(), &Row::name);
        if (row != std::end(kRows)) stats.push_back(row->build(id));
    }
    return stats;
}

// Another language means other definitions too: the game starts anew.
const std::vector<CardStat>& getStats(const ZOLCore::CardDefRef& card) {
    struct Known {
        std::weak_ptr<const CardDef> card;
        std::vector<CardStat> stats;
    };
    constexpr std::size_t kMost = 2000;
    static std::unordered_map<const CardDef*, Known> cache;
    // Emptied before the entry is taken, since clearing afterwards would destroy what is returned.
    // For the same reason a caller should not keep the returned reference past the next call. At
    // 2000 entries one more still fits; the call after that starts afresh.
    if (cache.size() > kMost) cache.clear();
    Known& known = cache[card.get()];
    // The key is a bare address, which a new definition may get after the old one is freed. The
    // weak pointer notices this: it no longer locks to the same card, and the rows are built
    // again. A null card equals the empty pointer of a new entry and gets an empty list.
    if (known.card.lock() != card) known = {card, getStats(card->id)};
    return known.stats;
}

std::string getTypeLocale(const CardDef& card) {
    const auto unit = unitOf(card.id);
    if (!unit) return "";
    // A wording of the unit's own replaces the whole line, including the label for the type.
    if (!unit->roleLocale.empty()) return LocaleManager::text(unit->roleLocale.view());
    const auto kind = [&card](const char* key) {
        const Value& value = card.classifyTypeValues ? card.classifyTypeValues->get(key) : Value();
        return value.isNull() ? std::string() : LocaleManager::text(value.ToString());
    };
    const bool isHero = unit->classifyFlags & UnitClass::kClassifyFlag_IsVantor;
    // A Vantor is described by role and then primary type, other units by primary and then
    // secondary type. A missing kind goes into the text as an empty string.
    const ObjectRef kinds =
        ASObject::make({{"val1", kind(isHero ? "role" : "primary")}, {"val2", kind(isHero ? "primary" : "secondary")}});
    return LocaleManager::text("combat_type") + ": " + LocaleManager::text("combat_type_list", kinds.get());
}

std::string getComponentStatIconName(std::string_view statID) {
    const auto units = DataDefs::data()->unitDefs;
    // An empty identifier is not looked up; it ends as an empty name, just like an entry that is
    // not text.
    const Value icon = statID.empty() ? Value() : units->unitCommon->componentStatIcons->get(statID);
    return icon.isText() ? std::string(icon.text()) : "";
}

std::vector<std::string> getExcludedStatsList(const ASArray* classiyTypes) {
    std::vector<std::string> excluded;
    const auto units = DataDefs::data()->unitDefs;
    // A null list ends the loop before its first step and gives an empty result. Types that are
    // not text or have no list are skipped. A statistic that two types exclude appears twice.
    for (std::int32_t i = 0; classiyTypes && i < classiyTypes->length(); ++i) {
        const Value& type = classiyTypes->get(i);
        const Value stats = type.isText() ? units->unitCommon->excludedStats->get(type.text()) : Value();
        if (!stats.isArray()) continue;
        for (const Value& stat : *stats.array())
            if (stat.isText() && !stat.text().empty()) excluded.emplace_back(stat.text());
    }
    return excluded;
}

} // namespace ZOL::CardStatManager
