#include "datacheck/DataCheck.h"

#include "tests/TempFolder.h"

#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>
#include <sstream>

namespace fs = std::filesystem;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::StartsWith;

namespace {

const fs::path kContent = ZOL_ASSETS "/content";
const std::string kResources = ZOL_ASSETS "/data/resources";

// The game's data with one place changed.
class BrokenData {
public:
    BrokenData() {
        for (const std::string part : {"", "locale", "resets", "battlepresets", "battle/btree", "sounds", "tests",
                                       "shooter/missions", "assets/streamingassets/anims"}) {
            fs::create_directories(folder_ / part);
            for (const fs::directory_entry& file : fs::directory_iterator(kContent / part))
                if (file.is_regular_file() && file.path().extension() != ".ogg") fs::copy(file, folder_ / part);
        }
    }

    // What the check says when the first `text` in the file reads `instead`.
    std::vector<std::string> faultsWith(const std::string& file, const std::string& text, const std::string& instead) {
        const std::string path = folder_ / file;
        std::ostringstream whole;
        whole << std::ifstream(path).rdbuf();
        const std::string original = whole.str();
        const std::size_t at = original.find(text);
        if (at == original.npos) return {"the data have no " + text + " any more: write here what stands there now"};
        std::ofstream(path) << std::string(original).replace(at, text.size(), instead);
        std::vector<std::string> faults = datacheck::faultsIn(folder_ / "", kResources);
        std::ofstream(path) << original;
        return faults;
    }

private:
    TempFolder folder_;
};

} // namespace

TEST(GameData, IsSound) { EXPECT_THAT(datacheck::faultsIn(kContent, kResources), IsEmpty()); }

TEST(DataCheck, NamesThePlaceOfEachFault) {
    const struct {
        const char *file, *text, *instead, *fault;
    } cases[] = {
        // ids
        {"zo_units.jsn", R"("baseStatID": "guard")", R"("baseStatID": "gaurd")",
         R"(zo_units.jsn: control.guard.baseStatID: there is no unit's stats "gaurd")"},
        {"zo_units.jsn", R"("models": ["BattleArmy/Units/guard"])", R"("models": ["BattleArmy/Units/gard"])",
         R"(zo_units.jsn: battleunits.guard[0].models[0]: there is no model "BattleArmy/Units/gard")"},
        {"zo_units.jsn", R"("projEffect": {"name")", R"("projEffect": {"sound": "pling", "name")",
         R"(zo_units.jsn: battleunits.scout[0].projEffect: there is no sound "pling")"},
        {"zo_battle.jsn", R"("arrayRewardID": ["win2", "again3")", R"("arrayRewardID": ["wim2", "again3")",
         R"(zo_battle.jsn: campaigns.m3.arrayRewardID[0]: there is no reward "wim2")"},
        {"leaderboards.jsn", R"("rank10")", R"("rank11")",
         R"(leaderboards.jsn: leaderboards.ca_pvp_vp.rewards[1].id: there is no reward "rank11")"},
        {"city.jsn", R"("cost": {"cSoftC": 80}, "buildTime": 180)",
         R"("cost": {"cSoftC": 80}, "reqResearch": "farm_1", "buildTime": 180)",
         "city.jsn: unitDefs.store0: reqResearch is for higher ranks alone: the game would offer this, and the server "
         "refuse it"},
        {"leaderboards.jsn", R"("ca_pvp_vp": {)", R"("harvest_week": {)",
         R"(leaderboards.jsn: leaderboards.harvest_week: its "id" isn't its key)"},
        {"zo_units.jsn", R"(, "items": {"tagguard": 5})", "",
         R"(zo_units.jsn: battleunits.guard[0].rankUpCost: asks for no tags: every player can have the card. Is it an enemy's? Then it needs "hideCard")"},
        {"common.jsn", R"("bollock")", R"("bol(lock")", "common.jsn: profanities[4]: FormatError: no regular expression"},
        {"common.jsn", R"("de": {"code": "de")", R"("de-DE": {"code": "de")",
         "common.jsn: supportedLanguages: its rows aren't the folders of locale"},
        {"quests.jsn", R"("scope": "teamLevel")", R"("scope": "villagers")",
         R"(quests.jsn: quests.duel2.visreq.tests[0].scope: "villagers" isn't possible here)"},
        {"city.jsn", R"("relief_convoy")", R"("relief_convoi")",
         R"(city.jsn: reliefDefs.convoy.rewardID: there is no reward "relief_convoi")"},
        {"zo_battle.jsn", R"("yard_night"])", R"("yard_nihgt"])",
         R"(zo_battle.jsn: scenarios2.m7.visualMap[0]: there is no scenery "yard_nihgt")"},
        // what code asks for, and what it only reads
        {"locale/en.jsn", R"("projects_screen_hdr")", R"("project_screen_hdr")",
         "locale/en.jsn: projects_screen_hdr: is missing, and the code asks for it"},
        {"locale/en.jsn", R"("settings_stream")", R"("setings_stream")",
         "locale/en.jsn: settings_stream: is missing, and UI/Global_Settings.swf shows it"},
        {"city.jsn", R"("subTypes": ["generator"])", R"("subTypes": ["generater"])",
         R"(city.jsn: unitDefs.farm0.subTypes[0]: there is no building's purpose "generater")"},
        {"city.jsn", R"("villageEdgePanSpeed")", R"("scavengeFailIcon": "skull", "villageEdgePanSpeed")",
         "city.jsn: common.values.scavengeFailIcon: is read, and nothing uses it"},
        // tutorials: steps, checks, interests and screens are known to the code alone
        {"tutorial.jsn", R"("n": "focusOnUI")", R"("n": "focusOnUi")",
         R"(tutorial.jsn: combat_interstitial.states[2].enter[1].n: there is no tutorial step "focusOnUi")"},
        {"tutorial.jsn", R"("c": "battleMissionWins")", R"("c": "battleWins")",
         R"(tutorial.jsn: combat_interstitial.states[3].jumpPoint[0].c: there is no named check "battleWins")"},
        {"tutorial.jsn", R"("e": "popupClose")", R"("e": "homeLoaded")",
         R"(tutorial.jsn: global_intro.states[0].listeners[0].e: there is no interest "homeLoaded")"},
        {"tutorial.jsn", R"("target": "CombatHubScreen", "a": "next")", R"("target": "CombatHub", "a": "next")",
         R"(tutorial.jsn: combat_interstitial.states[1].listeners[0].target: there is no screen "CombatHub")"},
        {"zo_battle.jsn", R"("tutorialList": ["map_first")", R"("tutorialList": ["map_frist")",
         R"(zo_battle.jsn: battle.values.tutorialList[0]: there is no tutorial "map_frist")"},
        {"shooter.jsn", R"("tutorialList": ["hunt_map")", R"("tutorialList": ["hunt_mep")",
         R"(shooter.jsn: common.values.tutorialList[0]: there is no tutorial "hunt_mep")"},
        {"city.jsn", R"("combatCityTutorial": "city_)", R"("combatCityTutorial": "ctiy_)",
         "city.jsn: common.values.combatCityTutorial: there is no tutorial "},
        {"city.jsn", R"("luckStat": "luck")", R"("luckStat": "lukc")",
         R"(city.jsn: common.values.luckStat: there is no stat "lukc")"},
        {"quests.jsn", R"("type": "have_clinic")", R"("type": "have_clinik")",
         R"(quests.jsn: quests.clinic.conditions[0].type: nobody counts "have_clinik")"},
        {"quests.jsn", R"("helpTutorialID": "help_battle")", R"("helpTutorialID": "help_battles")",
         R"(quests.jsn: quests.win3.conditions[0].helpTutorialID: there is no tutorial "help_battles")"},
        {"common.jsn", R"(ok_button/enabled": ")", R"(ok_button/enabled": "no)",
         R"(common.jsn: buttonSounds./MessagePopup/ok_button/enabled: there is no sound "nouiButton")"},
        {"battle/btree/rush.jsn", R"("minResources")", R"("minResorces")",
         "battle/btree/rush.jsn: main.children[1].children[2].children[0].name: computer players know no Condition "
         R"("minResorces")"},
        {"resets/max.jsn", R"("evo": 2)", R"("evo": 3)", "resets/max.jsn: battleCards.roamer: has no evolution 3"},
        {"battlepresets/yard1.jsn", R"("t":"tower")", R"("t":"towre")",
         R"(battlepresets/yard1.jsn: waves[0].squads[1].utypeCnts[0].i.t: there is no unit "towre")"},
        {"zo_battle.jsn", R"("press": {)", R"("prss": {)",
         R"(zo_battle.jsn: scenarios2.practice.strategy_def: "press" is missing, which its behaviour tree plays)"},
        {"armor.jsn", R"("rarityID":"wear")", R"("rarityID":"waer")",
         R"(armor.jsn: armorMaster.cap.rarityID: there is no armor's rarities "waer")"},
        {"shooter.jsn", R"("animDefs": ["target_roamer"], )", "",
         R"(shooter.jsn: models.roamer: slides over the ground without "animDefs")"},
        {"shooter.jsn", R"("healthBarOffset": [0, 1.8, 0], )", "",
         R"(shooter.jsn: targets.roamer: shows its health at its feet without "healthBarOffset")"},
        {"shooter.jsn", R"("rotAllowance": 20.0, )", "",
         R"(shooter.jsn: targets.roamer: never takes a step without "rotAllowance")"},
        {"shooter.jsn", R"("waitForSlots": ["idle"], )", "",
         R"(shooter.jsn: targetAnims.soldier: bayoneter needs "waitForSlots")"},
        {"shooter/missions/sh5.jsn", R"("p": [0, 0, 52])", R"("p": [0, 0, 47])",
         "shooter/missions/sh5.jsn: rules.spawners[0]: lies beside the ground"},
        {"shooter/missions/sh6.jsn", R"("p": [1.5, 0, 22])", R"("p": [-1, 0, 24])",
         "shooter/missions/sh6.jsn: rules.targets[0]: those who come for it can't get all round it"},
        {"shooter/missions/sh5.jsn", R"("hordeThreatLevel": "Medium")", R"("hordeThreatLevel": 9)",
         R"(shooter/missions/sh5.jsn: hordeThreatLevel: "9" isn't possible here)"},
        {"shooter/missions/sh2.jsn", R"("feedingProp": 2)", R"("alertIconType": 6)",
         "shooter/missions/sh2.jsn: rules.targets[1].i.alertIconType: 6 should be at most 5"},
        {"shooter/missions/sh10.jsn", R"("t": "numDead")", R"("t": "numDeath")",
         R"(shooter/missions/sh10.jsn: obj.customConditions.winConditions[0].t: there is no mission condition "numDeath")"},
        {"shooter/missions/sh3.jsn", R"("Headshots")", R"("Headshot")",
         R"(shooter/missions/sh3.jsn: star3: there is no text "s_cond_playerStats_headshot")"},
        {"shooter/missions/sh1.jsn", R"("compare": "<=")", R"("compare": "=<")",
         R"(shooter/missions/sh1.jsn: star2.compare: )"},
        {"shooter/missions/sh7.jsn", R"("forcedPaths": [55])", R"("forcedPaths": [54])",
         "shooter/missions/sh7.jsn: rules.targets[1].i.forcedPaths[0]: no object has this id"},
        {"shooter/missions/garrison.jsn", R"("waveOrder": 1, "obj": {"type": 9, "uniqueTargets": [{"id": 1,)",
         R"("waveOrder": 1, "obj": {"type": 9, "uniqueTargets": [{"id": 9,)",
         "shooter/missions/garrison.jsn: rules.groups[1].obj.uniqueTargets[0].id: no object has this id"},
        {"shooter/missions/sh7.jsn", R"("type": 4)", R"("type": 2)",
         R"(shooter/missions/sh7.jsn: obj.type: "objlocales" tells nobody)"},
        {"shooter.jsn", R"("sh2": {"region": 0, "displayLevel": 2}, )", "",
         R"(shooter.jsn: campaignstory.sh2.missionID: there is no row of "missions" "sh2")"},
        {"shooter.jsn", R"(["hunt_first"], "type": "story")", R"(["hunt_first"], "type": "stroy")",
         "shooter.jsn: campaignstory.sh1.type: "},
        {"shooter.jsn", R"("Infected")", R"("Infectd")",
         R"(shooter.jsn: targets.roamer.factionType: there is no target's faction "Infectd")"},
        {"shooter.jsn", R"("MultiKill")", R"("MultiKil")", "shooter.jsn: killFeedMedals.double.type: "},
        {"shooter/missions/siege.jsn", R"("AttackTarget")", R"("AtackTarget")",
         R"(shooter/missions/siege.jsn: rules.paths[0].nodes[0].action: there is no path action "AtackTarget")"},
        // keys
        {"zo_units.jsn", R"("visRange")", R"("visrange")",
         "zo_units.jsn: battleunits.roamer[0].visrange: nobody reads this key"},
        {"zo_units.jsn", R"({"percentage": {"health")", R"({"percentage": {"helth")",
         R"(zo_units.jsn: levels.troop[1].stats.percentage.helth: there is no number of a unit "helth")"},
        {"zo_battle.jsn", R"("resRateOp")", R"("resRateOpp")",
         "zo_battle.jsn: modes.default.resRateOpp: nobody reads this key"},
        {"common.jsn", R"("cultureName")", R"("cultreName")",
         "common.jsn: supportedLanguages.en.cultreName: nobody reads this key"},
        {"common.jsn", R"("caSoftC")", R"("caSofC")", "common.jsn: rewardDefs.win1.cur.caSofC: nobody reads this key"},
        {"zo_battle.jsn", R"("scenario": "m2", )", "", "zo_battle.jsn: campaigns.m2.scenario: is missing"},
        {"locale/de.jsn", R"("yes")", R"("yess")", "locale/de.jsn: yes: is missing"},
        {"locale/de.jsn", "{total}", "{totl}",
         "locale/de.jsn: s_campaign_attempts: has other placeholders than in locale/en.jsn"},
        {"zo_units.jsn", R"("battleunits": {)", R"("units": {)",
         R"(zo_units.jsn: battleunits: KeyNotFoundError: the unit data lack "battleunits")"},
        {"zo_battle.jsn", R"("values": {)", R"("valus": {)", "zo_battle.jsn: "},
        // values
        {"zo_units.jsn", R"("health": 160)", R"("health": -160)",
         "zo_units.jsn: battleunits.roamer[0].health: -160 should be above 0"},
        {"city.jsn", R"("items": {"cloth": 1)", R"("items": {"cloth": 0)",
         "city.jsn: scavengeLocationDefs.mall.loot.items.cloth: 0 should be above 0"},
        {"city.jsn", R"("offlineTimeStep": 48)", R"("offlineTimeStep": 24)",
         "city.jsn: unitDefs.farm0.resGen.resource01: the 8 people for whom rank 2 waits use up 38400 in an absence"},
        {"zo_units.jsn", R"("tcnt": [2])", R"("tcnt": 2)", "zo_units.jsn: battleunits.roamer[0].tcnt: "},
        {"zo_units.jsn", R"({"maxLevel": 11)", R"({"maxLevel": 15)",
         "zo_units.jsn: control.roamer: level `15` not found for unit roamer"},
        {"zo_battle.jsn", R"("min": 6, "max": 6)", R"("min": 6, "max": 18)",
         "zo_battle.jsn: campaigns.m15.opLevels: there is no level 18 of "},
        {"common.jsn", R"("xp": 120)", R"("xp": 20)", R"(common.jsn: teamLevels: "xp" falls in row 1)"},
        {"zo_battle.jsn", R"("t": "spawnunit")", R"("t": "spawnunits")",
         "zo_battle.jsn: scenarios2.m5.jtriggers: invalid trigger class: spawnunits"},
        {"store.jsn", "}", "", "store.jsn: "},
        {"tests/tour.jsn", R"("n": "changeHubTab")", R"("n": "changeTab")",
         R"(tests/tour.jsn: tour.states[0].enter[3].n: there is no tutorial step "changeTab")"},
        {"common.jsn", R"("tutorial_id": "tour")", R"("tutorial_id": "tuor")",
         R"(common.jsn: scriptedTests.general.tour: there is no test "tuor")"},
        // what is allowed, but can't be meant
        {"zo_units.jsn", R"("wall": [{"cat5": 1)", R"("wall": [{"cat5": 1, "cat3": 1)",
         "zo_units.jsn: battleunits.wall[0]: is a wall and a structure"},
        {"zo_units.jsn", R"("cat3": 1, "cat8": 1, "staticCollide")", R"("cat0": 1, "cat8": 1, "staticCollide")",
         "zo_units.jsn: battleunits.turret[0]: stands in the way but is no structure"},
        {"zo_units.jsn", R"("jumpDist": 2)", R"("jumpDist": 1)", "zo_units.jsn: battleunits.bulwark[0]: "},
        {"zo_units.jsn", R"("moveSpdMult": -0.2)", R"("moveSpdMult": 0.8)",
         "zo_units.jsn: battleunits.archer[2]: makes its victims faster"},
        {"zo_units.jsn", R"("trigRange": 2.5)", R"("trigRange": 0.0)", "zo_units.jsn: battleunits.gate[0]: a gate"},
        {"zo_units.jsn", R"("spawnType": ["roamer"], "spawnCnt": [1], "spawnRate": [3.5], "spawnDelay": 1.0)",
         R"("spawnType": ["nest"], "spawnCnt": [1])", "zo_units.jsn: battleunits.nest[0]: spawns its own kind"},
        {"zo_units.jsn", R"("unit_stat_shield")", R"("unit_stat_lifetime")",
         R"(zo_units.jsn: control.bulwark.displayStats: shows "unit_stat_lifetime")"},
        {"zo_battle.jsn", R"("m2": {"scenario": "m2")", R"("m2": {"presetDeck": ['{"id": "gaurd"}'], "scenario": "m2")",
         R"(zo_battle.jsn: campaigns.m2.presetDeck[0]: there is no unit "gaurd")"},
        {"zo_battle.jsn", R"("m2": {"scenario": "m2")", R"("m2": {"reqTypes": ["tank", "heavy"], "scenario": "m2")",
         R"(zo_battle.jsn: campaigns.m2.reqTypes[1]: no card is of the kind "heavy")"},
        {"zo_battle.jsn", R"("patrolID": 0)", R"("patrolID": 7)",
         R"(zo_battle.jsn: scenarios2.m5.jtriggers[0].tgt.patrolID: there is no patrol 7 on the map "depot1")"},
        {"zo_battle.jsn", R"("patrolID": 0)", R"("areaID": 3)",
         R"(zo_battle.jsn: scenarios2.m5.jtriggers[0].tgt.areaID: there is no area 3 on the map "depot1")"},
        {"zo_battle.jsn", R"("AREAHINT": 3)", R"("AREAHINT": 8)",
         R"(zo_battle.jsn: scenarios2.m7.btMod_placeUnit.left.AREAHINT: there is no area 8 on the map "yard1")"},
        {"battlepresets/depot1.jsn", R"("waves")", R"("rounds")",
         R"(battlepresets/depot1.jsn: a battle definition without "waves")"},
        {"zo_battle.jsn", R"("escortAliveEnd": 1)", R"("escortAliveEnd": 0)",
         R"(zo_battle.jsn: scenarios2.m11: "escortAliveEnd" below 1 wins it in the first second)"},
        {"zo_battle.jsn", R"("escortAliveReq": 0)", R"("escortAliveReq": 1)",
         R"(zo_battle.jsn: scenarios2.m11: "escortAliveReq" above 0 loses it before anybody has come)"},
        {"zo_battle.jsn", R"("cause": "escortrescued")", R"("cause": "rescued")",
         R"(zo_battle.jsn: scenarios2.m11: nothing counts "truck" as through)"},
        {"zo_battle.jsn", R"("difficulty": "EASY")", R"("difficulty": "HARD")",
         "zo_battle.jsn: campaigns.m10: finds no place on its map"},
        {"anims.jsn", R"("shotgun":)", R"("shtgun":)",
         R"(weapons.jsn: weaponsvisuals.shotgun.weaponModels[0]: nobody hears it drawn and put away: anims.jsn has no "shotgun")"},
        // what things are worth
        {"city.jsn", R"("type": "farm", "refund": {"cSoftC": 30})", R"("type": "farm", "refund": {"cSoftC": 300})",
         "city.jsn: unitDefs.farm0: pays more when it is torn down than it has cost: refund"},
        {"popups.jsn", R"("screenClass": "ConfirmPurchase)", R"("headerText": "yes", "screenClass": "ConfirmPurchase)",
         "popups.jsn: popups[0].headerText: "},
        {"popups.jsn", R"("screenClass": "ConfirmPurchase)", R"("screenClass": "ConfirmPurchases)",
         R"(popups.jsn: popups[0].screenClass: there is no screen "ConfirmPurchases)"},
        {"popups.jsn", R"({"storeItemId")", R"({"def": {"headerText": "yes", "bodyText": "yess"}, "storeItemId")",
         R"(popups.jsn: popups[0].screenParams.def.bodyText: there is no text "yess")"},
        {"store.jsn", R"("scope": "teamLevel")", R"("scope": "storeItem")",
         "store.jsn: tests.newcomers.tests[0].scope: "},
        {"store.jsn", R"("caSoftC": 3500)", R"("caSoftC": 1200)",
         "store.jsn: items.raidTickets: a ticket for 240 coins"},
        {"store.jsn", R"("caSoftC": 3000}}})", R"("caSoftC": 300}}})",
         "store.jsn: items.gemPurse: a gem costs 30 coins"},
        {"store.jsn", R"("hardC": 120)", R"("hardC": 12)", "store.jsn: items.nightWatch: is worth"},
        {"store.jsn", R"("warCoins1": {"reward": {"cur": {"caSoftC": 1000}}})", R"("warCoins1": {"reward": {}})",
         "store.jsn: items.warCoins1: has nothing in it"},
        {"store.jsn", R"("items": {"tagmedic": 5})", R"("villagers": {"welder": 1})",
         "store.jsn: content.medicTags.reward: nobody credits villagers here"},
        {"common.jsn", R"("spend50": {"cur": {"caSoftC": 400}})", R"("spend50": {"cur": {"caSoftC": 4000}})",
         "common.jsn: rewardDefs.spend50: is worth 4000 coins and costs 1000"},
        {"zo_battle.jsn", R"("raidRewardID": "raid4")", R"("raidRewardID": "raid1")",
         "zo_battle.jsn: campaigns.m4.raidRewardID: brings less of tagbanner than the mission shows for being won "
         "again"},
        {"common.jsn", R"("tagbulwark": 1, "wire": 2)", R"("tagbulwark": 1)",
         "inventory.jsn: items.unitbarrel: no battle that can be repeated pays wire"},
        {"zo_battle.jsn", R"(["win5", "again5b")", R"(["win5", "win5")",
         "zo_battle.jsn: campaigns.m10.arrayRewardID: gives a card more than every tenth time"},
    };
    BrokenData data;
    for (const auto& [file, text, instead, fault] : cases) {
        const std::vector<std::string> faults = data.faultsWith(file, text, instead);
        ASSERT_FALSE(faults.empty()) << fault;
        EXPECT_THAT(faults.front(), StartsWith(fault));
    }
    // Each language has its own plurals.
    EXPECT_THAT(data.faultsWith("locale/de.jsn", "vor {val} Tagen", "vor {cd:{val},==,2,zwei,{val}} Tagen"), IsEmpty());
}

// What the game reads as "none".
TEST(DataCheck, TakesWhatMayBeMissing) {
    const struct {
        const char *file, *text, *instead;
    } cases[] = {
        {"zo_battle.jsn", R"("UNITTYPEID": "roamer,guard", )", ""},
        {"zo_battle.jsn", R"("arrayFailRewardID": ["lost"])", R"("arrayFailRewardID": [null])"},
        {"zo_battle.jsn", R"("m2": {"scenario": "m2")",
         R"("m2": {"presetDeck": ['{"id": "guard"}'], "scenario": "m2")"},
        {"battlepresets/yard1.jsn", R"(,"mapEnvID":"yard")", ""}, // as the editor leaves the usual scenery out
    };
    BrokenData data;
    for (const auto& [file, text, instead] : cases)
        EXPECT_THAT(data.faultsWith(file, text, instead), IsEmpty()) << text;
}
