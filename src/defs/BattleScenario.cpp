/*
 * Builds a mission from its decoded JSON and writes or verifies its wave definitions as bytes. The
 * main reader takes the plain fields first, then hands the same object to helpers for escorts,
 * triggers and phase variants, and finally fills the maps of strategies, waves and tree changes.
 * The order matters: the name is used in log messages, and the triggers need the set of escort
 * units and add to the total that the escort step starts. Trigger ids come from one counter kept
 * in the scenario.
 */
#include "defs/BattleScenario.h"

#include "core/ByteArray.h"
#include "core/Errors.h"
#include "core/Json.h"
#include "core/Log.h"
#include "defs/DataError.h"
#include "defs/MissionTypes.h"
#include "defs/Reader.h"

#include <algorithm>
#include <utility>

namespace ZOLCore {

// An absent key gives null silently, while a key that holds null is logged first. The name must
// already be read, since the message uses it. The result is borrowed from the object, so use it
// only while that object lives.
const Value* BattleScenario::section(const ASObject& o, const char* key) const {
    const Reader read(o);
    if (!read.has(key)) return nullptr;
    const Value& value = read.get(key);
    if (!value.isNull()) return &value;
    Log::Error(name.str() + " has null " + key + " ");
    return nullptr;
}

void BattleScenario::setFromJSONObject(const BattleDefs& bdefs, std::string_view scenarioId, const ASObject& o) {
    const Reader read(o);
    id = scenarioId;
    enabled = !read.flag("disabled");
    map = read.text("map");
    name = read.text("name");
    desc = read.text("desc");
    if (read.has("visualMap")) visualMap = read.texts("visualMap");
    randVisMap = read.flag("randVisMap");
    // A word that is not in the table gives None instead of an error.
    const auto type = std::ranges::find(kMissionTypeMap, read.text("missionType").view(),
                                        [](const auto& entry) { return entry.first; });
    missionType = type == std::end(kMissionTypeMap) ? MissionType::None : type->second;
    aiDeck = read.text("aiDeck");
    btlMode = read.text("btlMode");
    btree = read.text("AI");
    if (read.get("phaseCardsDeploy").isArray()) phaseCardsDeploy = read.wholes("phaseCardsDeploy");
    phaseTime = read.whole("phaseTime");
    disableUnitDeployZones = read.flag("disableUnitDeployZones");

    // Escorts go before triggers: readEscorts assigns escortsTotal, so running it later would wipe
    // out what the triggers added.
    readEscorts(o);
    readTriggers(bdefs, o);
    readPhaseVariants(o);
    if (read.has("missionObjectives")) missionObjectives = read.texts("missionObjectives");
    if (const Value* sets = section(o, "strategy_def")) {
        for (const auto& [key, set] : *sets->object()) {
            // Inside this loop the name means the set being filled, not the reader outside; the
            // wave loop below does the same.
            MissionStrategySet read;
            at("strategy_def." + std::string(key),
               [&, &key = key, &set = set] { read.setFromJSONObject(needObject(set, key)); });
            strategyMap.put(std::string(key), std::move(read));
        }
    }
    if (const Value* waves = section(o, "wave_def")) {
        for (const auto& [key, wave] : *waves->object()) {
            MissionWaveDef read;
            at("wave_def." + std::string(key),
               [&, &key = key, &wave = wave] { read.setFromJSONObject(needObject(wave, key)); });
            waveMap.put(std::string(key), std::move(read));
        }
    }
    constexpr std::string_view kModPrefix = "btMod_";
    for (const auto& [key, value] : o) {
        if (!key.starts_with(kModPrefix)) continue;
        // The prefix is cut from the stored name but not from the lookup: "btMod_Guard" is stored
        // as "Guard". A value that is no object still gets an entry, holding null.
        btNodeMods.put(std::string(key.substr(kModPrefix.size())), value.isObject() ? read.object(key) : nullptr);
    }
    // A seed of −1 in the data has the same meaning as an absent one.
    randomSeed = read.has("randomSeed") ? read.get("randomSeed").as<std::int32_t>() : -1;
}

void BattleScenario::readEscorts(const ASObject& o) {
    const Reader read(o);
    escortUnits.clear();
    if (section(o, "escortUnits")) escortUnits = read.texts("escortUnits");
    // The set drops duplicates but the total counts the list: two entries of the same unit make
    // one member and a total of 2.
    escortUnitsMap.insert(escortUnits.begin(), escortUnits.end());
    escortMass = read.fixed("escortMass");
    escortAliveReq = read.whole("escortAliveReq");
    escortAliveEnd = read.whole("escortAliveEnd");
    escortsTotal = static_cast<std::int32_t>(escortUnits.size());
}

void BattleScenario::readTriggers(const BattleDefs& bdefs, const ASObject& o) {
    triggers.clear();
    const Value* list = section(o, "jtriggers");
    if (!list) return;
    for (const Value& element : *list->array()) {
        // The id is taken before the trigger is read, and the advanced counter then goes to
        // genAutoTriggers, so implied triggers are numbered after the one that caused them.
        auto trigger = std::make_shared<Trigger>(_nextTriggerID++);
        trigger->setFromJSONObject(bdefs, needObject(element, "a trigger of " + id));
        triggers.push_back(trigger);
        // Adds the escorts that this trigger's targets bring: 2 listed units and a target counting
        // 3 give 5. Implied triggers are appended without being counted here.
        for (const auto& target : trigger->tgts) escortsTotal += target->getEscortCount(&escortUnitsMap);
        for (auto& implied : trigger->genAutoTriggers(bdefs, _nextTriggerID)) triggers.push_back(std::move(implied));
    }
}

void BattleScenario::readPhaseVariants(const ASObject& o) {
    const Reader read(o);
    // These two hold JSON in a text.
    const auto variants = [&](const char* key) -> ObjectRef {
        // An absent key is normal and gives null without a message; only a text that decodes to no
        // object is logged. Either way the caller skips that variant.
        if (!read.has(key)) return nullptr;
        ObjectRef decoded = Json::decode(read.get(key).text()).object();
        if (!decoded) Log::Error(name.str() + " has null " + key + " ");
        return decoded;
    };
    if (const ObjectRef times = variants("phaseTimeDev")) {
        for (const auto& [key, time] : *times) phaseTimeDev[std::string(key)] = time.as<std::int32_t>();
    }
    if (const ObjectRef counts = variants("phaseCardsDeployDev")) {
        for (const auto& [key, list] : *counts) {
            // A null list stops the loading, unlike a null section, which is only logged.
            if (list.isNull()) throw NullReferenceError("phaseCardsDeployDev of " + id + " holds null");
            phaseCardsDeployDev[std::string(key)] = list.array()->toList<std::int32_t>();
        }
    }
}

// Groups share the triggers instead of copying them, and within each kind the order of the trigger
// list is kept.
std::map<std::int32_t, std::vector<std::shared_ptr<const Trigger>>> BattleScenario::buildTriggerSrcMap() const {
    std::map<std::int32_t, std::vector<std::shared_ptr<const Trigger>>> byKind;
    for (const auto& trigger : triggers) {
        if (trigger->src) byKind[trigger->src->_type].push_back(trigger);
    }
    return byKind;
}

void BattleScenario::MissionWaveDef::setFromJSONObject(const ASObject& o) {
    const Reader read(o);
    if (read.has("number_of_units")) numberOfUnits = read.wholes("number_of_units");
    // The bounds may come in either order: a minimum of 50 and a maximum of 20 are stored as 20
    // and 50.
    std::tie(delayMin, delayMax) = std::minmax({read.whole("delay_min"), read.whole("delay_max")});
    if (read.has("wave_units")) waveUnits = read.texts("wave_units");
    // Random choice is the default; only an explicit 0 turns it off.
    selectRandom = !read.has("select_random") || read.whole("select_random") != 0;
    // Both bounds are the smaller one: the pause between two sets of a wave never varies.
    deployMin = deployMax = std::min(read.whole("deploy_min"), read.whole("deploy_max"));
    safeDelay = read.whole("safe_delay");
    safeSubDelay = read.wholeFixed("safe_subdelay");
}

// Both modes run through the same calls in the same order, so that order is the byte format.
// Adding or moving a field changes it for writing and verifying alike. In write mode the
// definition must not be null.
void BattleScenario::MissionWaveDef::WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const MissionWaveDef* v,
                                                      bool write) {
    const MissionWaveDef none;
    const MissionWaveDef& source = write ? *v : none;
    // The loop uses the returned count, because in verify mode the source is an empty definition
    // whose own size is 0.
    const std::int32_t waves = b1.WriteVerifyInt(b2, static_cast<std::int32_t>(source.numberOfUnits.size()), write);
    for (std::int32_t i = 0; i < waves; ++i) {
        // The list is indexed only when writing; in verify mode it is empty, so a placeholder is
        // passed instead.
        b1.WriteVerifyInt(b2, write ? source.numberOfUnits[static_cast<std::size_t>(i)] : 0, write);
    }
    b1.WriteVerifyInt(b2, source.delayMin, write);
    b1.WriteVerifyInt(b2, source.delayMax, write);
    const std::int32_t units = b1.WriteVerifyInt(b2, static_cast<std::int32_t>(source.waveUnits.size()), write);
    for (std::int32_t i = 0; i < units; ++i) {
        b1.WriteVerifyString(b2, write ? source.waveUnits[static_cast<std::size_t>(i)] : std::string(), write);
    }
    b1.WriteVerifyBool(b2, source.selectRandom, write);
    b1.WriteVerifyInt(b2, source.deployMin, write);
    b1.WriteVerifyInt(b2, source.deployMax, write);
    b1.WriteVerifyInt(b2, source.safeDelay, write);
    b1.WriteVerifyFix64(b2, source.safeSubDelay, write);
}

void BattleScenario::MissionStrategySet::setFromJSONObject(const ASObject& o) {
    const Reader read(o);
    _strategy_id = read.texts("strategy");
    _pathZone = read.whole("pathZone"); // absent means zone 0, not "none"
    // The −1 that the field starts with is overwritten here too, even if the key is absent.
    _areaHint = read.whole("areaHint");
}

} // namespace ZOLCore
