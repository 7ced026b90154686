#include "battle/sim/BattleUtils.h"
#include "core/ASArray.h"
#include "core/Reflect.h"
#include "datacheck/Areas.h"
#include "datacheck/Tests.h"
#include "defs/BattleItemDefs.h"
#include "defs/CardDef.h"
#include "defs/CardDefs.h"
#include "defs/DataError.h"
#include "defs/UnitClass.h"
#include "defs/UnitDefs.h"

namespace datacheck {

using namespace ZOLCore;

namespace {

constexpr const char* kUnitFile = "zo_units.jsn";
constexpr const char* kSigns = "UI/ComponentsCombat_shared.swf";

template<std::size_t n>
Test wordOf(const std::array<UnitClass::Word, n>& words) {
    std::vector<std::string_view> texts;
    for (const UnitClass::Word& word : words) texts.emplace_back(word.word);
    return oneOf(texts);
}

Test moduleOf(const UnitDefs& units) {
    return [&units](const Place& place, DataCheck&) -> std::string {
        if (units.getUnitModuleType(place.value->text())) return "";
        return "there is no module \"" + std::string(place.value->text()) + '"';
    };
}

Test card(const UnitDefs& units) {
    return [&units](const Place& place, DataCheck&) -> std::string {
        const auto* control = units.getUnitControlDef(place.value->text());
        return control && control->isCard ? "" : "there is no card \"" + std::string(place.value->text()) + '"';
    };
}

// Only gear leads to the next rarity.
std::string canBePromoted(const Place& place, DataCheck&) {
    const ASObject& control = *place.value->object();
    const Value& components = control.get("components");
    const bool hasGear = components.isArray() && components.array()->length() > 0;
    return control.get("isCard").isNull() || hasGear ? "" : "a card without components can't be promoted";
}

// Numbers that are each allowed, but together don't do what a unit is for.
std::vector<std::string> faultsOf(const UnitClass& unit) {
    using U = UnitClass;
    const auto slows = [&](const StatBuf& effect) { return unit.friendly || effect.moveSpdMult <= Fix64::Zero; };
    const auto spawnsItselfAtOnce = [&] {
        const auto& spawner = unit.spawnerParams;
        return spawner && spawner->spawnDelay <= Fix64::Zero &&
               std::ranges::any_of(spawner->spawnQueues, [&](const SpawnerQueueDef& queue) {
                   return queue.type == unit.id.baseType && queue.spd <= Fix64::Zero;
               });
    };
    const std::pair<bool, const char*> rules[] = {
        {!unit.gridBlockable || unit.catFlags & U::kCatFlagMask_GridBlockable,
         "stands in the way but is no structure (\"cat3\"), so nobody aims at it"},
        {!(unit.catFlags & U::kCatFlag_Wall) || !(unit.catFlags & U::kCatFlag_Structure),
         "is a wall and a structure (\"cat3\"), so everybody goes for it"},
        {unit.jumpDist != 1, "\"jumpDist\" 1 never jumps"},
        {slows(unit.statBuf), "makes its victims faster: \"moveSpdMult\" should be below 0"},
        {!unit.isGate || unit.trigRange > Fix64::Zero, "a gate opens for nobody without \"trigRange\""},
        {!spawnsItselfAtOnce(), "spawns its own kind without a delay, which never ends"},
    };
    std::vector<std::string> faults;
    for (const auto& [holds, fault] : rules)
        if (!holds) faults.emplace_back(fault);
    return faults;
}

// What a card shows of itself, and whether it has any of it.
std::string emptyStat(const UnitClass& unit, const std::string& stat) {
    const bool hasMods = unit.damageMods.has_value();
    const std::pair<std::string_view, bool> stats[] = {
        {"unit_stat_health", unit.fpHealth > Fix64::Zero},
        {"unit_stat_damage", unit.mainAttack().fpAttack > Fix64::Zero},
        {"unit_stat_range", unit.atkRange > Fix64::Zero},
        {"unit_stat_speed", unit.fpMoveSpeed > Fix64::Zero},
        {"unit_stat_lifetime", unit.hpLifetime > Fix64::Zero},
        {"unit_stat_duration", unit.hpLifetime > Fix64::Zero},
        {"unit_stat_building_damage", hasMods && unit.damageMods->fpDamageModMult.size() > 8},
        {"unit_stat_vehicle_damage", hasMods},
        {"unit_stat_radius", unit.mainAttack().aoeRadius > Fix64::Zero},
        {"unit_stat_shield", unit.shield > Fix64::Zero},
        {"unit_stat_stun_chance", unit.statBuf.stunChance > Fix64::Zero},
        {"unit_stat_crit_chance", unit.critChance > Fix64::Zero},
        {"unit_stat_charge_bonus", unit.canCharge},
        {"unit_stat_affect_attack", unit.statBuf.hasAutoAffectAttack},
    };
    const auto* row = std::ranges::find(stats, stat, &std::pair<std::string_view, bool>::first);
    return row == std::end(stats) || row->second ? "" : "shows \"" + stat + "\", of which the card has none";
}

// The game reads an evolution together with those before it. Here it gets their keys too, to be read by itself.
void readEvolutions(const ASObject& json, const UnitDefs& units, DataCheck& data) {
    for (const auto& [id, rows] : *json.get("battleunits").object()) {
        ObjectRef before;
        for (std::int32_t i = 0; i < rows.array()->length(); ++i) {
            const ObjectRef evolution = rows.array()->get(i).as<ObjectRef>();
            if (!evolution) continue;
            for (const std::string_view key : before ? before->keys() : std::vector<std::string_view>())
                if (!evolution->hasOwnProperty(key)) evolution->put(key, before->get(key));
            before = evolution;

            at("battleunits." + std::string(id) + '[' + std::to_string(i) + ']', [&, &id = id] {
                UnitClassEvolutionDef evolutionDef;
                Json::reflectJson(*evolution, evolutionDef);
                const UnitClassIdentifier unitId{Text(id)};
                UnitClass unit;
                unit.parseDef(units, unitId, *evolution);
                for (const std::string& wrong : faultsOf(unit))
                    data.fault(kUnitFile, "battleunits." + std::string(id) + '[' + std::to_string(i) + ']', wrong);
                if (evolution->hasOwnProperty("troops")) CardDef().parseDef(unitId, *evolution, unit);
            });
        }
    }
}

// Every evolution, level and rarity that a player can reach, of cards and of the troops that they bring.
void buildVariants(DataCheck& data) {
    DataSet& set = *data.set;
    const UnitDefs& units = *set.unitDefs;
    const auto count = [](const auto* rows) { return rows ? static_cast<std::int32_t>(rows->size()) : 1; };
    for (const auto& [type, control] : units.controls) {
        const std::string id(type);
        const auto build = [&](std::int32_t evolution, std::int32_t level, std::int32_t rarity) {
            const UnitClassIdentifier variant(Text(id), evolution, level, rarity);
            if (!units.getUnitDef(variant, set))
                return data.fault(kUnitFile, "control." + id, "can't be built as " + variant.ToString());
            if (!control->isCard) return;
            for (const Value& stat : *control->displayStats) {
                if (!stat.isText()) continue;
                const std::string wrong = emptyStat(*units.getUnitDef(variant, set), std::string(stat.text()));
                if (!wrong.empty()) data.fault(kUnitFile, "control." + id + ".displayStats", wrong);
            }
            const auto card = units.getCardDef(variant, set);
            for (const std::string& troop : card->units)
                if (!units.getUnitDef(UnitClassIdentifier(Text(troop), evolution, level, rarity), set))
                    data.fault(kUnitFile, "control." + id,
                               "brings " + troop + ", who can't be built as " + variant.ToString());
        };
        data.watchLog(kUnitFile, "control." + id, [&] {
            for (std::int32_t evolution = 0; evolution < count(units.getUnitEvolutions(id)); ++evolution) {
                const auto* row = units.getUnitEvolutionDef(id, evolution);
                build(evolution, row ? row->maxLevel : 0, 0);
            }
            for (std::int32_t rarity = 0; rarity < count(units.getUnitRarities(id)); ++rarity) build(0, 0, rarity);
        });
    }
}

// The first evolution's tags are what a card costs: without them everybody may take it for nothing.
void checkCardsAreEarned(DataCheck& data) {
    const UnitDefs& units = *data.set->unitDefs;
    for (const std::string& type : units.getCardTypes()) {
        const auto card = units.getCardDef(UnitClassIdentifier(Text(type)), *data.set);
        const auto* first = units.getUnitEvolutionDef(type, 0);
        if (card && first && !card->hideCard && first->rankUpCost.items->size() == 0)
            data.fault(
                kUnitFile, "battleunits." + type + "[0].rankUpCost",
                "asks for no tags: every player can have the card. Is it an enemy's? Then it needs \"hideCard\"");
    }
}

} // namespace

void checkUnits(DataCheck& data) {
    const auto units = std::make_shared<UnitDefs>();
    data.set->unitDefs = units;
    data.set->cardDefs = std::make_shared<CardDefs>();
    data.set->itemDefs = std::make_shared<BattleItemDefs>();
    ZOLBattle::BattleUtils::registerUnitModules(*units);
    data.read(kUnitFile, [&](ASObject& json) {
        units->setFromJSONObject(json);
        data.set->cardDefs->setFromJSONObject(json);
        data.set->itemDefs->setFromJSONObject(json);
        readEvolutions(json, *units, data);
    });

    std::vector<std::string_view> classes;
    for (const UnitClass::Word& word : UnitClass::classifyTypeFlagMap) classes.emplace_back(word.word);
    const Test statChange = keyOneOf({"percentage", "relative", "absolute"});
    data.check(
        kUnitFile,
        {{"*",
          {keyOneOf({"common", "control", "battleunits", "static", "levels", "rarities", "components", "cardscommon",
                     "carddecks", "items"})}},
         {"common.values.maxEvos|maxRarity", {needed(), atLeast(1)}}, // with 0 no unit can be built
         {"common.values.defCritFX", {needed(), effect()}},
         {"common.values.componentStatIcons.*", {keyIn("number of a unit"), symbol(kSigns)}},
         {"common.values.excludedStats.*", {keyOneOf(classes)}},
         {"common.values.excludedStats.*[*]", {in("number of a unit")}},

         {"control.*.name", {needed(), in("text")}},
         {"control.*.baseStatID", {needed(), in("unit's stats")}},
         {"control.*.staticStatID", {in("static stats")}},
         {"control.*.levelsID", {in("level table")}},
         {"control.*.raritiesID", {in("rarity table")}},
         {"control.*", {canBePromoted}},
         {"control.*.components[*]", {in("component")}},
         {"control.*.displayStats[*]", {in("text")}},
         {"control.*.displayComponentIcons[*]", {symbol("UI/ComponentsGlobal.swf")}},

         {"battleunits.*[*].ai_mdl|seek_mdl|atk_mdl", {moduleOf(*units)}},
         {"battleunits.*[*].abilityType", {wordOf(UnitClass::_abilityTypeMap)}},
         {"battleunits.*[*].aoeType|aoeType2|aoeTypeDeploy|aoeTypeLand|deathAOE", {wordOf(UnitClass::_aoeTypeMap)}},
         {"battleunits.*[*].contextSort|contextSort2|contextSort3", {wordOf(UnitClass::_contextSortTypeMap)}},
         {"battleunits.*[*].classifyTypeD.*", {wordOf(UnitClass::classifyTypeFlagMap)}},
         {"battleunits.*[*].health|mass|radius|maxLevel", {above(0)}},
         {"battleunits.*[*].attack|spd|visRange|atkRange|exitRange|deployCost|rating|deployStun|shield|critBoost",
          {atLeast(0)}},
         {"battleunits.*[*].armor|critChance|stunChance", {between(0, 1)}},
         {"battleunits.*[0].models", {needed()}},
         {"battleunits.*[*].models[*]", {model()}},
         {"battleunits.*[*].corpseModel", {model()}},
         {"battleunits.*[*].effectFire|effectFire2|effectTarget|effectImpact|effectDeath|critFX|shieldFX|stunFX|"
          "deployEffect|chargeEffect|chargeEffectFull|chargeEffectStatic|victoryEffect|trailEffect|persistFX|"
          "projEffect|deathActFX|attachFX|autoAffectFX",
          {effect()}},
         {"battleunits.*[*].persistentSound", {in("sound")}},
         {"battleunits.*[*].troops[*]", {in("unit")}},
         {"battleunits.*[*].tcnt[*]", {atLeast(1)}},
         {"battleunits.*[*].spawnType[*]", {unitOfLevel()}},
         {"battleunits.*[*].deathSpawn", {unitOfLevel()}},
         {"battleunits.*[*].aoeSpawn|reactivateCardID", {in("unit")}},
         {"battleunits.*[*].scrapDropType", {in("battle item")}},
         {"battleunits.*[*].cardIcon", {symbol("UI/Components_CA_CardImages_shared.swf")}},
         {"battleunits.*[*].roleIcon", {symbol(kSigns)}},
         {"battleunits.*[*].descLocaleId|roleLocale|speedText", {in("text")}},

         {"levels.*", {rising("xp")}},
         {"levels|rarities.*[*].stats.*", {statChange}},
         {"components.*[*].stats.*", {keyOneOf({"percentage", "relative", "absolute", "display"})}},
         {"levels|rarities|components.*[*].stats.percentage|relative|absolute.*", {keyIn("number of a unit")}},
         {"components.*[*].stats.display.percentage|relative|absolute.*", {keyIn("number of a unit")}},
         {"components.*[*].icon", {symbol("UI/ComponentsGlobal.swf")}},
         {"components.*[*].nameLocale", {needed(), in("text")}},
         {"components.*[*].descLocale|statLocale|statValueLocale|upgradeStatLocale", {in("text")}},

         {"cardscommon.values.maxCards|maxDeckSize|maxCardCost", {needed(), atLeast(1)}},
         {"carddecks.*.card[*]", {card(*units)}},
         {"items.*.type", {oneOf({BattleItemDef::kTypeNames.begin(), BattleItemDef::kTypeNames.end()})}},
         {"items.*.model", {model()}}});
    buildVariants(data);
    checkCardsAreEarned(data);
}

} // namespace datacheck
