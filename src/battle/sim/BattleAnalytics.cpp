// A battle as one flat record for analysis, and the requests for it.
#include "battle/sim/BattleAnalyseParams.h"
#include "battle/sim/BattleSim.h"
#include "battle/sim/CardDeck.h"
#include "core/Date.h"
#include "core/NumberText.h"
#include "defs/BattleDefs.h"
#include "defs/UnitClass.h"
#include "defs/UnitDefs.h"

namespace ZOLBattle {

static void putPlayer(ASObject& o, const std::string& side, const BattlePlayer& player) {
    const ArrayRef deck = ASArray::make();
    if (player._cardList) {
        for (const UnitClassIdentifier& card : *player._cardList) deck->push(Value::box(card));
    }
    o.put(side + "_id", player._userID);
    o.put(side + "_attacker", player._isAttacker);
    o.put(side + "_level", 0);
    const auto type = static_cast<std::size_t>(player._aiType); // as data or a peer gave it
    o.put(side + "_bot", type < kBotTypeNames.size() ? kBotTypeNames[type] : "Unknown");
    o.put(side + "_deck", deck);
}

static ObjectRef unitSummary(const ASObject& record, const UnitClass& unitClass, const UnitClassIdentifier& type,
                             std::int32_t id) {
    const auto number = [&](std::string_view key, int decimals) {
        return record.get(key).as<Fix64>().toDoublePrec(decimals);
    };
    const auto whole = [&](std::string_view key) { return static_cast<std::int32_t>(record.get(key).as<Fix64>()); };
    return ASObject::make({{"player", record.get("atk").as<bool>() ? 0 : 1},
                           {"pre_placed", record.get("initw")},
                           {"is_tower", unitClass.mainStructure},
                           {"type", type.baseType},
                           {"id", id},
                           {"stars", 0},
                           {"lev", type.evolution},
                           {"x", number("x", 1)},
                           {"y", number("y", 1)},
                           {"deploy_time", number("tc", 3)},
                           {"life_time", number("lt", 2)},
                           {"starting_hp", whole("hpi")},
                           {"dmg_receive", whole("dr")},
                           {"dmg_given", record.hasOwnProperty("dg") ? number("dg", 1) : 0.0},
                           {"dead", record.get("d")}});
}

static void putUnits(ASObject& o, const BattleStats& stats, DataSet& dataSet) {
    const ArrayRef units = ASArray::make();
    o.put("units", units);
    std::int32_t towers = 0, opponentTowers = 0;
    for (const auto& [key, value] : *stats.getCachedStat(BattleStats::StatType::UnitStats)) {
        const ASObject& record = *value.as<ObjectRef>();
        const ObjectRef identifier = record.get("t").as<ObjectRef>();
        if (!identifier) throw KeyNotFoundError("a unit record without a type");
        const UnitClassIdentifier type(*identifier);
        const auto unitClass = dataSet.unitDefs->getUnitDef(type, dataSet);
        if (!unitClass) throw KeyNotFoundError("unknown unit type " + type.ToString());
        const ObjectRef unit = unitSummary(record, *unitClass, type, NumberText::parse<std::int32_t>(key));
        units->push(unit);
        if (!unitClass->mainStructure) continue;

        const bool attacker = record.get("atk").as<bool>();
        const std::string prefix = attacker ? "player_tower" + std::to_string(++towers) + "_"
                                            : "opponent_tower" + std::to_string(++opponentTowers) + "_";
        const auto startHp = unit->get("starting_hp").as<std::int32_t>();
        o.put(prefix + "start_hp", startHp);
        o.put(prefix + "final_hp", startHp - unit->get("dmg_receive").as<std::int32_t>());
        o.put(prefix + "dmg_given", unit->get("dmg_given"));
    }
}

ObjectRef BattleState::serializeAnalytics(const BattleSim& sim) const {
    const ObjectRef o = ASObject::make();
    putPlayer(*o, "player", sim._runParams._battlePlayers.at(0));
    putPlayer(*o, "opponent", sim._runParams._battlePlayers.at(1));
    o->put("player_energy_used", static_cast<std::int32_t>(_atkDeck->_totalEnergyUsed));
    o->put("opponent_energy_used", static_cast<std::int32_t>(_opDeck->_totalEnergyUsed));
    o->put("winner", _winner);
    o->put("duration_secs", (Fix64(_curFrame) * BattleDefs::kFrameTime).toDoublePrec(3));
    o->put("match_complete_reason", _battleTimeOver ? "time_over" : "normal");
    o->put("time_created", Date::currentTimeMillis());
    if (_stats._enabled) {
        o->put("player_cards_used", _stats.getCachedStat(BattleStats::StatType::CardUseAtk));
        o->put("opponent_cards_used", _stats.getCachedStat(BattleStats::StatType::CardUseOp));
        putUnits(*o, _stats, *_dataSet);
    }
    o->put("player_total_damage", static_cast<std::int64_t>(_totalDamageAtk));
    o->put("opponent_total_damage", static_cast<std::int64_t>(_totalDamageOp));
    return o;
}

// ---- requests

ObjectRef BattleServerValidateParams::serialize() const {
    if (!clientBattleResult) throw NullReferenceError("a validation request without a result");
    return ASObject::make({{"guid", battleGUID},
                           {"user", userID},
                           {"actions", battleActions},
                           {"vframe", validateFrame},
                           {"vdata", validateData},
                           {"battlever", battleVer},
                           {"ceframe", clientEndFrame},
                           {"cbres", clientBattleResult->encodeObj({}, {})}});
}

static ObjectRef objectIn(const ASObject& o, std::string_view key) {
    const Value& value = o.get(key);
    return value.isObject() ? value.as<ObjectRef>() : nullptr;
}

void BattleServerValidateParams::deserialize(const ASObject& o) {
    battleGUID = o.get("guid").as<Text>();
    userID = o.get("user").as<Text>();
    battleActions = objectIn(o, "actions");
    validateFrame = o.getLong("vframe", 0);
    validateData = o.get("vdata").as<Text>();
    battleVer = o.getLong("battlever", 0);
    clientEndFrame = o.getLong("ceframe", 0);
    clientBattleResult.emplace().decodeObj(objectIn(o, "cbres").get());
}

ObjectRef BattleAnalyseParams::serialize() const {
    const ObjectRef o = ASObject::make({{"runParams", runParams.serialize()},
                                        {"saveFolder", saveFolder},
                                        {"saveFile", saveFile},
                                        {"dataJMods", dataJsonMods}});
    if (validateParams) o->put("validateParams", validateParams->serialize());
    return o;
}

void BattleAnalyseParams::deserialize(const ASObject& o) {
    const ASObject* run = o.get("runParams").object();
    if (!run) throw KeyNotFoundError("no \"runParams\"");
    runParams.reset();
    runParams.deserialize(*run);
    saveFolder = o.get("saveFolder").as<Text>();
    saveFile = o.get("saveFile").as<Text>();
    dataJsonMods = objectIn(o, "dataJMods");
    validateParams.reset();
    if (const ObjectRef validate = objectIn(o, "validateParams")) validateParams.emplace().deserialize(*validate);
}

ObjectRef BattleAnalyseParams::getDataJsonMod(std::string_view modRoot, bool tryCreate) {
    ObjectRef mod = dataJsonMods ? objectIn(*dataJsonMods, modRoot) : nullptr;
    if (mod || !tryCreate) return mod;
    if (!dataJsonMods) dataJsonMods = ASObject::make();
    mod = ASObject::make();
    dataJsonMods->put(modRoot, mod);
    return mod;
}

} // namespace ZOLBattle
