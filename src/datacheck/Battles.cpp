#include "battle/sim/BattleDef.h"
#include "battle/sim/BattleUtils.h"
#include "core/ASArray.h"
#include "core/Json.h"
#include "core/Strings.h"
#include "datacheck/Areas.h"
#include "datacheck/Road.h"
#include "datacheck/Tests.h"
#include "defs/BattleCampaignDef.h"
#include "defs/BattleDefs.h"
#include "defs/BattleScenario.h"
#include "defs/CardDefs.h"
#include "defs/MissionRoad.h"
#include "defs/UnitClass.h"
#include "defs/UnitDefs.h"

#include <algorithm>

namespace datacheck {

using namespace ZOLCore;

namespace {

constexpr const char* kBattleFile = "zo_battle.jsn";

// Between players a scenario's deck would replace that of the opponent.
std::string hasDeckForComputer(const Place& place, DataCheck&) {
    const ASObject* scenario = place.value->object();
    if (!scenario) return "is no object";
    const bool betweenPlayers = scenario->get("missionType") == Value("pvp");
    if (scenario->hasOwnProperty("aiDeck") != betweenPlayers) return "";
    return betweenPlayers ? "players bring their own decks: \"aiDeck\" must go" : "\"aiDeck\" is missing";
}

// "roamer" or "roamer,guard".
std::string areUnits(const Place& place, DataCheck& data) {
    const auto units = place.value->as<std::string>();
    for (const std::string_view unit : Strings::split(units, ',')) {
        if (!data.has("unit", unit)) return "there is no unit \"" + std::string(unit) + "\"";
    }
    return "";
}

// A card of a deck that the mission brings: a text that holds its object.
std::string isPresetCard(const Place& place, DataCheck& data) {
    const Value card = Json::decode(place.value->as<std::string>());
    const ASObject* variant = card.isObject() ? card.object() : nullptr;
    if (!variant || !variant->get("id").isText()) return "should hold an object with the card's \"id\"";
    const std::string id(variant->get("id").text());
    return data.has("unit", id) ? "" : "there is no unit \"" + id + '"';
}

std::vector<std::string_view> wordsOf(const auto& words) {
    std::vector<std::string_view> texts;
    for (const UnitClass::Word& word : words) texts.emplace_back(word.word);
    return texts;
}

std::vector<Rule> rules() {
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
        {"campaigns.*.powerCost|opRarity|dailyMaxAttempts", {atLeast(0)}},

        {"scenarios2.*.map", {needed(), in("battle map")}},
        {"scenarios2.*.missionType", {needed(), oneOf({"destroy", "waves", "escort", "first_kill", "pvp"})}},
        {"scenarios2.*.AI", {needed(), in("behaviour tree")}}, // without one the opponent never acts
        {"scenarios2.*", {hasDeckForComputer}},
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
    DataSet& set = *data.set;
    for (const auto& [id, mission] : set.battleDefs->battleCampaignsMap) {
        const auto scenario = set.battleDefs->getBattleScenario(mission->scenario);
        const CardDeckDef* deck = scenario ? set.cardDefs->getCardDeckDef(scenario->aiDeck) : nullptr;
        if (!deck || !mission->opLevels) continue;
        const std::string path = "campaigns." + std::string(id) + ".opLevels";
        for (const Value& band : *mission->opLevels) {
            if (band.isNull()) continue;
            const std::int32_t level = band.object()->getInteger("max", 1);
            for (const UnitClassIdentifier& card : deck->cardsList) {
                const auto* levels = set.unitDefs->getUnitLevels(card.baseType);
                if (levels && level >= std::ssize(*levels))
                    data.fault(kBattleFile, path,
                               "there is no level " + std::to_string(level) + " of " + card.ToString());
            }
        }
    }
}

void checkRoads(DataCheck& data) {
    using Def = BattleCampaignDef;
    for (const MissionMapInfo& track : data.set->battleDefs->battleTracksMap) {
        for (const Def::Difficulty difficulty : {Def::Difficulty::EASY, Def::Difficulty::HARD}) {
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
    data.set->battleDefs = battles;
    ZOLBattle::BattleUtils::registerBattleTriggers(*battles);
    data.read(kBattleFile, [&](ASObject& json) { battles->setFromJSONObject(json); });
    data.check(kBattleFile, rules());
    checkOpponents(data);
    checkRoads(data);
}

void checkBattleMaps(DataCheck& data) {
    for (const std::string& file : data.filesIn("battlepresets")) {
        data.check(file, {{"waves[*].squads[*].utypeCnts[*].i.t", {needed(), in("unit")}},
                          {"waves[*].map.mapEnvID", {needed(), in("scenery")}}});
        data.watchLog(file, "", [&] { ZOLBattle::BattleDef().decodeJSON(Json::encode(data.file(file))); });
    }
}

} // namespace datacheck
