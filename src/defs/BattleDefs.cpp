/*
 * Turns the parsed battle data into the tables and tuning values of a BattleDefs.
 * setFromJSONObject runs the whole read: four groups of tuning values first, then the tables
 * section by section, and the values for battles against other players only after the scenarios,
 * because one of them is resolved to a record in that table. Most keyed sections go through
 * forEach or readEach, the rest through parsers of their own. The getters and buildRBandModList
 * then work on the filled tables, while trigger classes arrive through separate register calls.
 */
#include "defs/BattleDefs.h"

#include "core/Collate.h"
#include "core/Errors.h"
#include "core/Json.h"
#include "core/Log.h"
#include "core/Reflect.h"
#include "core/Round.h"
#include "defs/BattleCampaignDef.h"
#include "defs/BattleEnv.h"
#include "defs/BattleMode.h"
#include "defs/BattleScenario.h"
#include "defs/BattleStrategy.h"
#include "defs/DataError.h"
#include "defs/RBandDef.h"
#include "defs/Reader.h"

#include <algorithm>

namespace ZOLCore {

// The matrix exists from construction on, so the reader can fill it without a null check, and data
// without that section leave it as constructed.
BattleDefs::BattleDefs() : utilityMatrix(std::make_unique<UtilityMatrix>()) {}
BattleDefs::~BattleDefs() = default;

void BattleDefs::registerSrcTriggerClass(std::string_view trigName, TriggerSourceClass c) {
    _srcTriggerClassMaps.put(std::string(trigName), c);
}
void BattleDefs::registerTgtTriggerClass(std::string_view trigName, TriggerTargetClass c) {
    _tgtTriggerClassMaps.put(std::string(trigName), c);
}
TriggerSourceClass BattleDefs::getSrcTriggerClass(std::string_view trigName) const {
    return _srcTriggerClassMaps[trigName];
}
TriggerTargetClass BattleDefs::getTgtTriggerClass(std::string_view trigName) const {
    return _tgtTriggerClassMaps[trigName];
}

std::shared_ptr<const BattleScenario> BattleDefs::getBattleScenario(std::string_view scenarioID) const {
    return battleScenarios[scenarioID];
}
std::shared_ptr<const BattleBTreeDef> BattleDefs::getBTreeDef(std::string_view id) const {
    return battleBTreeDefsMap[id];
}

namespace {

// Calls read(id, object) for each entry of an optional section, in the data's order.
template<class Read>
void forEach(const ASObject& data, const std::string& section, const Read& read) {
    // A null object means that the section is absent, which counts as empty and not as an error.
    const ASObject* entries = at(section, [&] { return data.get(section).object(); });
    if (!entries) return;
    // Each entry runs under its own path: an entry "x" of "maps" becomes "maps.x". The captures
    // give the structured bindings new names, as C++17 doesn't let a lambda capture them directly.
    for (const auto& [id, value] : *entries)
        at(section + '.' + std::string(id), [&, &id = id, &value = value] { read(id, needObject(value, id)); });
}

// Each into a new record.
template<class Record, class Keep>
void readEach(const ASObject& data, const std::string& section, const Keep& keep) {
    // The record is handed to keep only after it has been filled, so one whose reading throws
    // never reaches a table.
    forEach(data, section, [&](std::string_view id, const ASObject& o) {
        auto record = std::make_shared<Record>();
        record->setFromJSONObject(id, o);
        keep(std::string(id), std::move(record));
    });
}

} // namespace

void BattleDefs::setFromJSONObject(const ASObject& jsonObj) {
    const Value tuning = Json::getSubObject(jsonObj, "battle/values");
    const Reader values(needObject(tuning, "battle/values"));
    constexpr const char* kValues = "battle.values";
    at(kValues, [&] {
        readPace(values);
        readStarsAndNotices(values);
        readPresentation(values);
        readCampaign(values);
        _parseMapLandmarks(values.get("mapLandmarks").object());
    });
    at("mapTracks", [&] { _parseMapTracksMap(jsonObj.get("mapTracks").object()); });

    // List and map share one record. The list takes its copy of the pointer first; the other way
    // round, the move would leave it a null one.
    readEach<BattleMode>(jsonObj, "modes", [this](std::string id, std::shared_ptr<const BattleMode> mode) {
        battleModes.push_back(mode);
        battleModesMap.put(std::move(id), std::move(mode));
    });
    readEach<BattleEnv>(jsonObj, "maps", [this](std::string id, std::shared_ptr<const BattleEnv> env) {
        battleEnvs.push_back(env);
        battleEnvsMap.put(std::move(id), std::move(env));
    });
    readScenarios(jsonObj);
    // Not readEach, because a mission also takes its place in the data. The map's size before the
    // insertion serves as that number: 0 for the first mission, 1 for the second.
    forEach(jsonObj, "campaigns", [this](std::string_view id, const ASObject& o) {
        auto campaign = std::make_shared<BattleCampaignDef>();
        campaign->setFromJSONObject(id, o, battleCampaignsMap.size());
        battleCampaignsMap.put(std::string(id), std::move(campaign));
    });
    at("strategy", [&] { readStrategies(jsonObj.get("strategy").array()); });
    at("utilityMatrix", [&] {
        const Value& matrix = jsonObj.get("utilityMatrix");
        if (matrix.isObject()) utilityMatrix->setFromJSONObject(*matrix.object());
    });
    readEach<BattleBTreeDef>(jsonObj, "btree", [this](std::string id, std::shared_ptr<const BattleBTreeDef> tree) {
        battleBTreeDefsList.push_back(tree);
        battleBTreeDefsMap.put(std::move(id), std::move(tree));
    });
    readRBands(jsonObj);

    at(kValues, [&] { readPvp(values); }); // names a scenario
    at("pvpmilestone", [&] {
        const Value milestones = Json::getSubObject(jsonObj, "pvpmilestone/caPVPMilestoneRewards");
        if (!milestones.isArray()) return;
        // Each milestone is created in the list and filled in place, so the list keeps the data's
        // order.
        for (const Value& element : *milestones.array()) {
            Json::reflectJson(needObject(element, "caPVPMilestoneRewards"), pvpMilestones.emplace_back());
        }
    });
}

void BattleDefs::readPace(const Reader& values) {
    battleVersion = values.whole("battleVersion");
    maxIntegrateFrames = values.has("maxIntegrateFrames") ? values.whole("maxIntegrateFrames") : 15;
    dbgFastSpeedupFramesThresh = values.whole("dbgFastSpeedupFramesThresh");
    dbgFastSpeedupFrames = values.whole("dbgFastSpeedupFrames");
    dbgSpeedupFramesThresh = values.whole("dbgSpeedupFramesThresh");
    const float perUpdate = values.real("dbgSpeedupFrames");
    // The data give extra frames per update, and the field holds the inverse, cut to a whole
    // number: 0.25 becomes 4 updates per extra frame, 0.3 becomes 3. Zero or less takes 60 and so
    // avoids the division.
    dbgSpeedupAccumFrames = perUpdate > 0 ? Round::towardZero<std::int64_t>(1 / perUpdate) : 60;
    dbgPVPCampaignIdx = values.whole("dbgPVPCampaignIdx");
    cReplayLogThresh = values.whole("cReplayLogThresh");
}

void BattleDefs::readStarsAndNotices(const Reader& values) {
    starConditionDestroyTimeThree = values.fixed("starConditionDestroyTimeThree");
    starConditionDestroyTimeTwo = values.fixed("starConditionDestroyTimeTwo");
    starConditionDestroyTimeOne = values.fixed("starConditionDestroyTimeOne");
    starConditionWavesTimeThree = values.fixed("starConditionWavesTimeThree");
    starConditionEscortPercentTwo = values.fixed("starConditionEscortPercentTwo");
    projLaunchAtkY = values.fixed("projLaunchAtkY");
    projLaunchOpY = values.fixed("projLaunchOpY");
    deployPatrolNotifyTime = values.fixed("deployPatrolNotifyTime");
    deployWaveNotifyTime = values.fixed("deployWaveNotifyTime");
    // The data give a time, which is turned into frames once here, so that users of the field can
    // count frames.
    deployWaveSameNotifyMinFrames =
        static_cast<std::int64_t>(values.fixed("deployWaveSameNotifyMinTime") * kRFrameTime);
    // Kept squared, so that it can be compared with a squared distance without taking a root: 3 in
    // the data becomes 9.
    deployWaveSameNotifyMinDistSq = Fix64::Sq(values.fixed("deployWaveSameNotifyMinDist"));
}

void BattleDefs::readPresentation(const Reader& values) {
    const auto colour = [&](const char* key) { return ColorRGBA::parseObj(values.list(key).get()); };
    // Lists that the screens can't do without; each element is itself a list.
    const auto lists = [&](const char* key) {
        const ArrayRef outer = values.list(key);
        if (!outer) throw KeyNotFoundError("the battle values lack \"" + std::string(key) + "\"");
        std::vector<ArrayRef> inner;
        for (const Value& element : *outer) inner.push_back(element.as<ArrayRef>());
        return inner;
    };
    dbgBlockHeightScale = values.real("dbgBlockHeightScale");
    testBlockModel = values.list("testBlockModel");
    testBlockRandRot = values.list("testBlockRandRot");
    testTerrainModel = values.list("testTerrainModel");
    dbgTerrainRampModel = values.text("dbgTerrainRampModel");
    dbgTerrainRampHeightScale = values.real("dbgTerrainRampHeightScale");
    deployColAtk = colour("deployColAtk");
    deployColOp = colour("deployColOp");
    deployAOEFillCol = colour("deployAOEFillCol");
    deployAOEOutCol = colour("deployAOEOutCol");
    // Without the key the member's initial value stays. A name that is present must match exactly,
    // including case, or the read fails.
    if (const Text type = values.text("shadowType"); !type.isNull()) {
        // Must keep the order of ShadowType, because the position found is cast to it: "RealTime"
        // is at index 2 and ShadowType::RealTime is 2.
        static constexpr std::string_view kNames[] = {"None", "DropShadow", "RealTime", "RealTimeSoft"};
        const auto found = std::ranges::find(kNames, type.view());
        if (found == std::end(kNames)) throw ArgumentError("\"" + type.str() + "\" is no shadow type");
        shadowType = static_cast<ShadowType>(found - std::begin(kNames));
    }
    shadowRes = values.whole("shadowRes");
    damageFlashColAtk = colour("damageFlashColAtk");
    damageFlashColOp = colour("damageFlashColOp");
    damageFlashTime = values.real("damageFlashTime");
    fxTracerMinTime = values.whole("fxTracerMinTime");
    fxTracerMaxCount = values.whole("fxTracerMaxCount");
    hudTimeRedThreshold = values.real("hudTimeRedThreshold");

    hubCameraFov = values.real("hubCameraFov");
    hubCameraPos = values.list("hubCameraPos");
    hubCameraRot = values.list("hubCameraRot");
    hubUnitPos = lists("hubUnitPos");
    hubUnitRot = lists("hubUnitRot");
    hubSpellPos = lists("hubSpellPos");
    hubSpellRot = lists("hubSpellRot");
    newCardCamFov = values.real("newCardCamFov");
    newCardCamPos = values.list("newCardCamPos");
    newCardCamRot = values.list("newCardCamRot");
    newCardCamDefaultPos = values.list("newCardCamDefaultPos");
    newCardCamDefaultRot = values.list("newCardCamDefaultRot");
}

void BattleDefs::readCampaign(const Reader& values) {
    // The text of every element that isn't null.
    const auto itemNames = [&](const char* key) {
        // A missing list gives an empty result. Since nulls are dropped, positions can shift: a
        // list of a, null, b yields two names, with b at index 1.
        std::vector<std::string> names;
        if (const ArrayRef list = values.list(key)) {
            for (const Value& element : *list) {
                if (!element.isNull()) names.push_back(element.ToString());
            }
        }
        return names;
    };
    tutorialList = values.list("tutorialList");
    tutorialListDeckScreen = values.list("tutorialListDeckScreen");
    campaignTracks = values.list("campaignTracks");
    mapVantorHead = values.text("mapVantorHead");
    mapVantorNameLoc = values.text("mapVantorNameLoc");
    if (const ArrayRef counts = values.list("raidPerformCount")) {
        for (const Value& count : *counts) raidPerformCount.push_back(count.as<std::int32_t>());
    }
    powerGateRedThreshold = values.real("powerGateRedThreshold");
    powerGateYellowThreshold = values.real("powerGateYellowThreshold");
    dailyMissionUTCOffsetSeconds = values.longWhole("dailyMissionUTCOffsetSeconds");
    // Without the list the vector stays empty, whereas pvpRefreshHC falls back to a single 0.
    if (values.list("dailyMissionRefreshHC")) dailyMissionRefreshHC = values.longs("dailyMissionRefreshHC");
    towerMaxXPCap = values.longWhole("towerMaxXPCap");
    energyHardBuyAmount = values.longWhole("energyHardBuyAmount");
    energyPvpHardBuyAmount = values.longWhole("energyPvpHardBuyAmount");
    energyItemList = itemNames("energyItemList");
    energyPvpItemList = itemNames("energyPvpItemList");
}

void BattleDefs::readPvp(const Reader& values) {
    // Unlike itemNames, this skips no element, so an index in the result is the index in the data.
    const auto pages = [&](const char* key) {
        std::vector<Text> texts;
        if (const ArrayRef list = values.list(key)) {
            for (const Value& element : *list) texts.push_back(element.as<Text>());
        }
        return texts;
    };
    pvpRulelistHeaders = pages("pvpRulelistHeaders");
    pvpRulelistBodys = pages("pvpRulelistBodys");
    pvpRulelistIcons = pages("pvpRulelistIcons");
    // A missing key means enabled; only an explicit value can switch it off.
    pvpEnabled = !values.has("pvpEnabled") || values.flag("pvpEnabled");
    // This also finds a scenario that isn't enabled, since the map is filled without regard to
    // that flag.
    pvpScenario = getBattleScenario(values.text("pvpScenario"));
    // Hours to milliseconds: 2 becomes 7,200,000. The two times further down come in seconds and
    // are multiplied by 1000.
    pvpFreeRefreshTimeMS = values.longWhole("pvpFreeRefreshTimeHours") * 3'600'000;
    pvpRefreshHC = values.has("pvpRefreshHC") ? values.longs("pvpRefreshHC") : std::vector<std::int64_t>{0};
    if (const ArrayRef mults = values.list("pvpStarVPMult")) pvpStarVPMult = mults->toList<float>();
    if (values.list("pvpSlotCostCaPEnergy")) pvpSlotCostCaPEnergy = values.longs("pvpSlotCostCaPEnergy");
    pvpSlotMatchRewardBase = values.text("pvpSlotMatchRewardBase");
    pvpMatchRewardSlots = values.whole("pvpMatchRewardSlots");
    pvpNewEventPollTimeMS = values.longWhole("pvpNewEventPollTimeSecs") * 1000;
    pvpEventEndNoBattleStartMS = values.longWhole("pvpEventEndNoBattleStartSecs") * 1000;
    pvpVPMultCost = values.longWhole("pvpVPMultCost");
    pvpVPMult = values.whole("pvpVPMult");
}

// Missing landmarks are logged and don't stop the read. Likewise a track whose value isn't an
// array is logged and left out, while the tracks after it are still read.
void BattleDefs::_parseMapLandmarks(const ASObject* landmarks) {
    if (!landmarks) {
        Log::Error("No map landmarks found!");
        return;
    }
    for (const auto& [track, names] : *landmarks) {
        if (!names.isArray()) {
            Log::Error("ASArray expected in '" + std::string(track) + "', but got '" + names.ToString() +
                       "' while parsing map landmarks");
            continue;
        }
        std::vector<std::string> list;
        for (const Value& name : *names.array()) list.push_back(name.as<std::string>());
        mapLandmarks.put(std::string(track), std::move(list));
    }
}

void BattleDefs::_parseMapTracksMap(const ASObject* tracks) {
    if (!tracks) {
        Log::Error("No battle tracks found!");
        return;
    }
    for (const auto& [id, value] : *tracks) {
        // The track is added before its value is looked at, so an entry that isn't an object still
        // yields a track, with its id alone and isActive false. The reference holds because
        // nothing else is added during the same pass.
        MissionMapInfo& track = battleTracksMap.emplace_back();
        if (value.isObject()) Json::reflectJson(*value.object(), track);
        // Set after the fields are read, so that the key in the data decides the id whatever the
        // object contains.
        track.id = Text(id);
    }
}

void BattleDefs::readStrategies(const ASArray* strategies) {
    if (!strategies) return;
    for (std::int32_t i = 0; i < strategies->length(); ++i) {
        // This section is an array, so the path carries the index, such as "[2]", in place of an
        // id.
        at('[' + std::to_string(i) + ']', [&] {
            auto strategy = std::make_shared<BattleStrategy>();
            strategy->setFromJSONObject(needObject(strategies->get(i), "strategy"));
            // The name is the key in the map, so a strategy without one couldn't be stored or
            // found.
            if (strategy->name.isNull()) throw ArgumentError("a strategy has no name");
            battleStrategyMap.put(strategy->name.str(), strategy);
        });
    }
}

void BattleDefs::readScenarios(const ASObject& jsonObj) {
    forEach(jsonObj, "scenarios2", [this](std::string_view id, const ASObject& o) {
        auto scenario = std::make_shared<BattleScenario>();
        // The scenario gets this object as well, which by now holds the modes and maps but not yet
        // the missions or strategies.
        scenario->setFromJSONObject(*this, id, o);
        // The first scenario with an id keeps its place in the map; a later one is logged and
        // doesn't replace it.
        if (battleScenarios.find(id)) {
            Log::Error("DUPLICATE SCENARIO ID " + scenario->id);
        } else {
            battleScenarios.put(scenario->id, scenario);
        }
        if (scenario->enabled) enabledBattleScenarios.push_back(std::move(scenario));
    });
}

void BattleDefs::readRBands(const ASObject& jsonObj) {
    forEach(jsonObj, "rband", [this](std::string_view id, const ASObject& o) {
        baseRBandDefs.push_back(RBandDef::createFromJson(id, o));
    });
    // Stable, so bands whose ids collate as equal stay in the data's order. buildRBandModList
    // walks this order, and it can affect the result there.
    std::ranges::stable_sort(baseRBandDefs, CollateLess(), [](const auto& band) { return std::string_view(band->id); });
}

std::shared_ptr<const std::map<std::int32_t, std::shared_ptr<const RBandDef>>>
BattleDefs::buildRBandModList(Fix64 rbandVal) const {
    // Callers must be ready for the null pointer, which is distinct from an empty map: that is
    // what a non-zero value gives when there are no bands.
    if (rbandVal == Fix64::Zero) return nullptr;
    auto modifiers = std::make_shared<std::map<std::int32_t, std::shared_ptr<const RBandDef>>>();
    // Bands are visited by id, and a later one replaces an earlier one with the same matchFlags,
    // so the map can hold fewer entries than there are bands. The map is built anew on each call.
    for (const auto& band : baseRBandDefs) (*modifiers)[band->matchFlags] = band->genStatsMod(rbandVal);
    return modifiers;
}

} // namespace ZOLCore
