/*
 * Checks the battle file and the battle maps in two passes. checkBattles fills the shared set's
 * battle definitions, applies a table of paths and tests to the raw JSON, and then compares the
 * built definitions with units, decks and roads, which no single path could express.
 * checkBattleMaps decodes the presets and holds the places that scenarios name against them. A
 * test returns "" when all is well and otherwise the words of the fault. The set's unit and card
 * definitions must be there before checkBattles runs.
 */
#include "battle/sim/BattleDef.h"
#include "battle/sim/BattleUtils.h"
#include "battle/units/BattleWaveDef.h"
#include "core/ASArray.h"
#include "core/Convert.h"
#include "core/Json.h"
#include "core/Strings.h"
#include "datacheck/Areas.h"
#include "datacheck/Road.h"
#include "datacheck/Tests.h"
#include "defs/BattleCampaignDef.h"
#include "defs/BattleDefs.h"
#include "defs/BattleScenario.h"
#include "defs/CardDef.h"
#include "defs/CardDefs.h"
#include "defs/MissionRoad.h"
#include "defs/UnitClass.h"
#include "defs/UnitDefs.h"

#include <algorithm>
#include <map>
#include <set>

namespace datacheck {

using namespace ZOLCore;

namespace {

constexpr const char* kBattleFile = "zo_battle.jsn";

// Between players a scenario's deck would replace that of the opponent.
std::string hasDeckForComputer(const Place& place, DataCheck&) {
    const ASObject* scenario = place.value->object();
    if (!scenario) return "is no object";
    const bool betweenPlayers = scenario->get("missionType") == Value("pvp");
    // Right when exactly one of the two holds. A "destroy" scenario with a deck gives true !=
    // false and passes; a "pvp" scenario with a deck gives true != true and is reported.
    if (scenario->hasOwnProperty("aiDeck") != betweenPlayers) return "";
    return betweenPlayers ? "players bring their own decks: \"aiDeck\" must go" : "\"aiDeck\" is missing";
}

// "roamer" or "roamer,guard".
std::string areUnits(const Place& place, DataCheck& data) {
    const auto units = place.value->as<std::string>();
    // "roamer,guard" is looked up as two names. The first unknown one ends the test, so a fault
    // names one unit at a time.
    for (const std::string_view unit : Strings::split(units, ',')) {
        if (!data.has("unit", unit)) return "there is no unit \"" + std::string(unit) + "\"";
    }
    return "";
}

// Trucks come by triggers, and a trigger takes each of them out of the battle where it is through.
std::string bringsEscortsThrough(const Place& place, DataCheck&) {
    const ASObject* scenario = place.value->object();
    if (!scenario || scenario->get("missionType") != Value("escort")) return "";
    // A missing number counts as 0 and is reported too.
    if (scenario->getInteger("escortAliveEnd", 0) < 1) return "\"escortAliveEnd\" below 1 wins it in the first second";
    // Both sets are filled before they are compared, so a trigger that counts a unit as through
    // may stand before the one that brings it.
    std::set<std::string> coming, through;
    DataCheck::each(*place.value, "jtriggers[*].tgt", [&](const Place& target) {
        const ASObject* deed = target.value ? target.value->object() : nullptr;
        if (!deed) return;
        const std::string unit = deed->get("unitname").ToString();
        // The comparison is strict about kinds: only the truth true marks an escort, not the
        // number 1.
        if (deed->get("escort") == Value(true)) coming.insert(unit);
        if (deed->get("cause") == Value("escortrescued")) through.insert(unit);
    });
    // Applies only if escorts come by triggers; without any, both this test and the loop below
    // pass.
    if (!coming.empty() && scenario->getInteger("escortAliveReq", 0) > 0)
        return "\"escortAliveReq\" above 0 loses it before anybody has come";
    // With "truck" and "van" coming and only "truck" through, "van" is reported. Names are
    // compared, not numbers of units.
    for (const std::string& unit : coming)
        if (!through.contains(unit)) return "nothing counts \"" + unit + "\" as through";
    return "";
}

// What a deck can be asked for: the player reads it.
std::string isKindOfCards(const Place& place, DataCheck& data) {
    const auto kind = place.value->as<std::string>();
    // A card matches when it shares at least one bit with this flag. A flag of 0 would match no
    // card and so end up as a fault below.
    const std::int32_t flag = UnitClass::getClassifyFlag(kind);
    const auto isOfKind = [&](const std::string& type) {
        const auto card = data.set->unitDefs->getCardDef(UnitClassIdentifier(Text(type)), *data.set);
        return card && (card->classifyFlags & flag);
    };
    // Types without a card definition are passed over; one matching card is enough.
    if (std::ranges::none_of(data.set->unitDefs->getCardTypes(), isOfKind))
        return "no card is of the kind \"" + kind + '"';
    return data.has("text", "role_" + kind) ? "" : "there is no text \"role_" + kind + '"';
}

// A card of a deck that the mission brings: a text that holds its object.
std::string isPresetCard(const Place& place, DataCheck& data) {
    const Value card = Json::decode(place.value->as<std::string>());
    // The pointer belongs to `card`, which therefore has to stay a named value while `variant` is
    // used.
    const ASObject* variant = card.isObject() ? card.object() : nullptr;
    // Covers a text that decodes to something other than an object, and an "id" that is missing,
    // null or a number.
    if (!variant || !variant->get("id").isText()) return "should hold an object with the card's \"id\"";
    const std::string id(variant->get("id").text());
    return data.has("unit", id) ? "" : "there is no unit \"" + id + '"';
}

// The views point to the words of the table and are valid no longer than those.
std::vector<std::string_view> wordsOf(const auto& words) {
    std::vector<std::string_view> texts;
    for (const UnitClass::Word& word : words) texts.emplace_back(word.word);
    return texts;
}

// The table that checkBattles applies to the whole file. Each entry joins a path to the tests for
// what lies there: "*" stands for any member, "[*]" for any element, "a|b" for either name. The
// first entry lists the allowed top-level names, so a new section of the file has to be added
// there. Tests that weigh several members against each other sit on the object that holds them, as
// on "scenarios2.*".
std::vector<Rule> rules() {
    // What the inner keys of "utilityMatrix" may be: the type words, the category words and
    // "group_target". The outer keys are held to the type words alone.
    std::vector<std::string_view> targets = wordsOf(UnitClass::classifyTypeFlagMap);
    std::ranges::copy(wordsOf(UnitClass::categoryFlagMap), std::back_inserter(targets));
    targets.emplace_back("group_target");
    const Test unitsNumber = keyIn("number of a unit");
    return {
        {"*",
         {keyOneOf({"battle", "mapTracks", "modes", "maps", "campaigns", "scenarios2", "strategy", "utilityMatrix",
                    "btree", "rband", "pvpmilestone"})}},
        {"battle.values.testBlockModel[*][*]", {model()}},
        {"battle.values.testTerrainModel[*][*]", {model()}},
        {"battle.values.dbgTerrainRampModel", {model()}},
        {"battle.values.campaignTracks[*]", {in("track")}},
        {"battle.values.mapLandmarks.*", {keyIn("track")}},
        {"battle.values.energyItemList|energyPvpItemList[*]", {in("item")}},
        {"battle.values.pvpScenario", {needed(), in("scenario")}},
        {"battle.values.pvpRulelistHeaders|pvpRulelistBodys[*]", {in("text")}},
        {"mapTracks.*.nameLocale|titleLocale", {needed(), in("text")}},

        {"modes.*.resMax|resMaxOp|battleTime", {needed(), above(0)}},
        {"modes.*.resStart|resStartOp|resRate|resRateOp|prepTime", {atLeast(0)}},
        {"maps.default", {needed()}},
        {"maps.*.baseModel", {needed(), model()}},
        {"maps.*.roadModel", {model()}},

        {"campaigns.*.scenario", {needed(), in("scenario")}},
        {"campaigns.*.name_locale|desc_locale", {needed(), in("text")}},
        {"campaigns.*.campaignTrack", {needed(), in("track")}},
        {"campaigns.*.campaignType", {needed()}},
        {"campaigns.*.difficulty", {needed()}},
        {"campaigns.*.prerequisitesAll|prerequisitesAny[*]", {in("mission")}},
        {"campaigns.*.arrayRewardID|arrayFailRewardID[*]", {in("reward")}},
        {"campaigns.*.raidRewardID", {in("reward")}},
        {"campaigns.*.presetDeck[*]", {isPresetCard}},
        {"campaigns.*.debugDefaultDeck|reqCards|missingCards|reqForceHand[*]", {in("unit")}},
        {"campaigns.*.reqTypes|missingTypes[*]", {isKindOfCards}},
        {"campaigns.*.powerCost|opRarity|dailyMaxAttempts", {atLeast(0)}},

        {"scenarios2.*.map", {needed(), in("battle map")}},
        {"scenarios2.*.visualMap[*]", {in("scenery")}},
        {"scenarios2.*.missionType", {needed(), oneOf({"destroy", "waves", "escort", "first_kill", "pvp"})}},
        {"scenarios2.*.AI", {needed(), in("behaviour tree")}}, // without one the opponent never acts
        {"scenarios2.*", {hasDeckForComputer, bringsEscortsThrough}},
        {"scenarios2.*.aiDeck", {in("deck")}},
        {"scenarios2.*.btlMode", {needed(), in("battle mode")}},
        {"scenarios2.*.missionObjectives[*]", {in("text")}},
        {"scenarios2.*.strategy_def.*.strategy[*]", {in("strategy")}},
        {"scenarios2.*.jtriggers[*].tgt|tgt2|tgt3.unittype", {unitOfLevel()}},
        {"scenarios2.*.btMod_placeUnit.*.UNITTYPEID", {areUnits}},

        {"utilityMatrix.*", {keyOneOf(wordsOf(UnitClass::classifyTypeFlagMap))}},
        {"utilityMatrix.*.*", {keyOneOf(targets), atLeast(0)}},
        {"rband.*.statsmin|statsmax", {needed()}},
        {"rband.*.statsmin|statsmax.*.*", {unitsNumber}},
        {"pvpmilestone.caPVPMilestoneRewards", {rising("VP")}},
        {"pvpmilestone.caPVPMilestoneRewards[*].rewardID", {needed(), in("reward")}},
    };
}

// The opponent's cards come at the mission's levels.
void checkOpponents(DataCheck& data) {
    // Works on the built definitions, so it must come after the file is read into them.
    DataSet& set = *data.set;
    for (const auto& [id, mission] : set.battleDefs->battleCampaignsMap) {
        const auto scenario = set.battleDefs->getBattleScenario(mission->scenario);
        const CardDeckDef* deck = scenario ? set.cardDefs->getCardDeckDef(scenario->aiDeck) : nullptr;
        // A scenario or deck that is not found is passed over here, since the rules for "scenario"
        // and "aiDeck" look those names up.
        if (!deck || !mission->opLevels) continue;
        const std::string path = "campaigns." + std::string(id) + ".opLevels";
        for (const Value& band : *mission->opLevels) {
            if (band.isNull()) continue;
            // The highest level of a band decides; a band without "max" counts as 1. A band that
            // is neither null nor an object raises a CastError, which ends checkBattles before the
            // roads are looked at.
            const std::int32_t level = band.object()->getInteger("max", 1);
            for (const UnitClassIdentifier& card : deck->cardsList) {
                const auto* levels = set.unitDefs->getUnitLevels(card.baseType);
                // Levels count from 0: with 10 of them, "max" 9 fits and 10 is reported. A unit
                // without a list of levels is passed over.
                if (levels && level >= std::ssize(*levels))
                    data.fault(kBattleFile, path,
                               "there is no level " + std::to_string(level) + " of " + card.ToString());
            }
        }
    }
}

using BattleMaps = std::map<std::string, ZOLBattle::BattleDef>; // by file

// Ways and areas that a scenario names are on its map.
void checkPlaces(DataCheck& data, const BattleMaps& maps) {
    const ObjectRef file = data.file(kBattleFile);
    if (!file) return;
    DataCheck::each(file, "scenarios2.*", [&](const Place& scenario) {
        const std::string map = scenario.value->isObject() ? scenario.value->object()->get("map").ToString() : "";
        // The key must be spelled as filesIn lists the presets, because checkBattleMaps stores the
        // maps under those names. A different spelling would pass over the scenario without a
        // word.
        const auto known = maps.find("battlepresets/" + map + ".jsn");
        if (known == maps.end() || known->second._waves.empty()) return;
        // Only the map of the first wave is compared, whatever the later waves use.
        const ZOLBattle::BattleWaveDef& wave = *known->second._waves.front();
        std::uint8_t areas = 0;
        // Each bit of a cell stands for one area. Cells of 1 and 4 join to 5, so areas 0 and 2
        // exist and area 1 does not.
        for (const std::uint8_t cell : wave._mapDef->_areaHints) areas |= cell;

        const auto look = [&](const Place& root, std::string_view where, const char* what, const auto& isThere) {
            DataCheck::each(*root.value, where, [&](const Place& place) {
                // Arrays are left to the path that ends in "[*]", as "patrolID" may be one number
                // or a list of them.
                if (!place.value || place.value->isArray()) return;
                const std::int32_t number = Convert::toInt32(*place.value);
                // Negative numbers pass without a look at the map. A null converts to 0 and is
                // tested as number 0.
                if (number >= 0 && !isThere(number))
                    data.fault(kBattleFile, root.path + '.' + place.path,
                               "there is no " + std::string(what) + ' ' + std::to_string(number) + " on the map \"" +
                                   map + '"');
            });
        };
        const auto isPatrol = [&](std::int32_t number) { return number < std::ssize(wave._patrols); };
        // The limit of 8 matches the bits of `areas` and keeps the shift within its range.
        const auto isArea = [&](std::int32_t number) { return number < 8 && (areas >> number & 1); };
        look(scenario, "btMod_placeUnit.*.AREAHINT", "area", isArea);
        look(scenario, "jtriggers[*].tgt|tgt2|tgt3.patrolID", "patrol", isPatrol);
        look(scenario, "jtriggers[*].tgt|tgt2|tgt3.patrolID[*]", "patrol", isPatrol);
        // Others mean where cards may be placed.
        DataCheck::each(file, scenario.path + ".jtriggers[*].tgt|tgt2|tgt3", [&](const Place& target) {
            // Walked from the file and not from the scenario, so that the target's path is
            // complete and the faults that `look` builds from it are too.
            const ASObject* deed = target.value ? target.value->object() : nullptr;
            if (deed && deed->get("t") == Value("spawnunit")) look(target, "areaID", "area", isArea);
        });
    });
}

void checkRoads(DataCheck& data) {
    using Def = BattleCampaignDef;
    const ArrayRef& listed = data.set->battleDefs->campaignTracks; // where pages of cards look for missions
    for (const MissionMapInfo& track : data.set->battleDefs->battleTracksMap) {
        // The list holds dynamic values, so the id is wrapped to be compared as a text.
        if (std::ranges::find(*listed, Value(track.id)) == listed->end())
            data.fault(kBattleFile, "battle.values.campaignTracks", "has no " + track.id.str());
        for (const Def::Difficulty difficulty : {Def::Difficulty::EASY, Def::Difficulty::HARD}) {
            // Easy and hard missions form separate roads, so each track is checked twice, each
            // time with the missions of that track and difficulty in the order of the map.
            std::vector<std::string> missions;
            for (const auto& [id, mission] : data.set->battleDefs->battleCampaignsMap)
                if (isOnRoad(*mission) && mission->missionTrack == track.id && mission->difficulty == difficulty)
                    missions.push_back(mission->id);
            checkRoad(data, kBattleFile, "campaigns", "MapCommon/CA_" + track.id.str(), missions,
                      difficulty == Def::Difficulty::HARD);
        }
    }
}

} // namespace

void checkBattles(DataCheck& data) {
    const auto battles = std::make_shared<BattleDefs>();
    // The set and `battles` share one object: what is read into it below is what the tests and the
    // later checks find in the set.
    data.set->battleDefs = battles;
    ZOLBattle::BattleUtils::registerBattleTriggers(*battles);
    data.read(kBattleFile, [&](ASObject& json) { battles->setFromJSONObject(json); });
    // The rules look at the raw JSON, the two checks after them at the definitions built from it.
    data.check(kBattleFile, rules());
    checkOpponents(data);
    checkRoads(data);
}

void checkBattleMaps(DataCheck& data) {
    BattleMaps maps;
    for (const std::string& file : data.filesIn("battlepresets")) {
        data.check(file, {{"waves[*].squads[*].utypeCnts[*].i.t", {needed(), in("unit")}},
                          {"waves[*].map.mapEnvID", {in("scenery")}}});
        data.watchLog(file, "", [&] {
            ZOLBattle::BattleDef map;
            // decodeJSON takes a text, so the parsed file is encoded again.
            map.decodeJSON(Json::encode(data.file(file)));
            // Reached only when decoding did not throw; scenarios on a map that failed are passed
            // over in checkPlaces.
            maps.emplace(file, map);
        });
    }
    // Comes after the loop, since a scenario may name any of the maps.
    checkPlaces(data, maps);
}

} // namespace datacheck
