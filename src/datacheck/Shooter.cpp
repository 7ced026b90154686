#include "core/ASArray.h"
#include "core/Convert.h"
#include "datacheck/Areas.h"
#include "datacheck/Ground.h"
#include "datacheck/Road.h"
#include "datacheck/Tests.h"
#include "shooter/defs/ShooterCampaigns.h"
#include "shooter/defs/ShooterConditions.h"

#include <algorithm>
#include <map>

namespace datacheck {

namespace {

constexpr const char* kShooterFile = "shooter.jsn";

// Whoever is placed beside the ground finds no way.
void checkPlaces(DataCheck& data, const std::string& file) {
    constexpr float kEnough = 0.9f; // of a disc
    constexpr float kBody = 0.6f;   // m, of the widest
    const ObjectRef mission = data.file(file);
    if (!mission) return;
    const std::string graph = mission->get("graph").ToString(), glb = data.packaged("nav/" + graph);
    if (glb.empty()) return data.fault(file, "graph", "there is no ground \"" + graph + '"');
    const Ground ground(glb);
    const auto each = [&](const char* where, const auto& isOn, const char* fault = "lies beside the ground") {
        DataCheck::each(mission, where, [&](const Place& place) {
            const ASObject* thing = place.value->object();
            const auto at = thing->get("p").isArray() ? thing->get("p").array()->toList<float>() : std::vector<float>();
            if (at.size() == 3 && !isOn(*thing, at[0], at[2])) data.fault(file, place.path, fault);
        });
    };
    each("rules.targets[*]", [&](const ASObject&, float x, float z) { return ground.has(x, z); });
    each("rules.spawners[*]", [&](const ASObject& spawner, float x, float z) {
        return ground.shareOf(x, z, spawner.getFloat("r", 0)) >= kEnough;
    });
    const auto hasRoom = [&](const ASObject& thing, float x, float z) {
        const auto kind = ZOL::ShooterDefs::instance()->targets[thing.get("t").ToString()];
        const bool isBait =
            kind && kind->numMoveSlots > 0 && !(kind->param && Convert::toBool(kind->param->get("enableMovement")));
        return !isBait || ground.shareOf(x, z, kind->slotRadius + kBody) >= kEnough;
    };
    each("rules.targets[*]", hasRoom, "those who come for it can't get all round it");
}

// Who walks has to turn, and to strike more than once. Health is shown above heads.
void checkWalkers(DataCheck& data, const ZOL::ShooterDefs& defs) {
    for (const auto& [id, target] : defs.targets) {
        const std::string path = "targets." + id;
        if (!target->isHealthBarHidden && target->healthBarOffset.y <= 0)
            data.fault(kShooterFile, path, "shows its health at its feet without \"healthBarOffset\"");
        if (!target->param || !Convert::toBool(target->param->get("enableMovement"))) continue;
        if (target->rotAllowance <= 0) data.fault(kShooterFile, path, "never takes a step without \"rotAllowance\"");
        for (const ZOL::TargetAttackRef& attack : target->attackDefs)
            if (attack->isMeleeAttack && attack->cycle.empty())
                data.fault(kShooterFile, path, "attacks only once: \"" + attack->name.str() + "\" has no \"cycle\"");
    }
    for (const auto& [id, model] : defs.modelDefs) {
        const std::string path = "models." + id;
        if (!model->defaultAnimSet.empty() && model->animDefs.empty())
            data.fault(kShooterFile, path, "slides over the ground without \"animDefs\"");
        for (const std::string& name : model->animDefs) data.file("assets/streamingassets/anims/" + name + ".jsn");
    }
}

// Who lacks one of these goes on with the clip before: he runs away while he should wait.
void checkAnimPools(DataCheck& data, const ZOL::ShooterDefs& defs) {
    using Class = ZOL::TargetClass;
    const std::map<Class, std::vector<const char*>> pools{
        {Class::TargetWalker, {"waitForSlots"}},
        {Class::TargetSurvivor, {"cower", "cowerGetUp"}},
        {Class::TargetGrunt, {"waitForAttackPoint", "waitForTarget", "crouch"}},
        {Class::TargetSniper, {}},
        {Class::TargetRiotShield, {"strafeLeft", "strafeRight"}},
        {Class::TargetMinigunner, {"strafeLeft", "strafeRight"}},
        {Class::TargetBayoneter, {"crouch", "waitForSlots"}},
        {Class::TargetWorker, {"outOfBreath"}},
        {Class::TargetGasChamber, {}}};
    for (const auto& [id, target] : defs.targets) {
        const auto needed = pools.find(target->classType.value_or(Class::Target));
        if (needed == pools.end() || target->modelPool.empty()) continue;
        for (const std::string& body : target->modelPool.front()) {
            const auto model = defs.modelDefs[body];
            const auto anims = model ? defs.targetAnimDefs[model->defaultAnimSet.view()] : nullptr;
            if (!anims) continue;
            std::vector<const char*> all{"idle", "alert", "walk", "run", "death"};
            all.insert(all.end(), needed->second.begin(), needed->second.end());
            for (const char* pool : all)
                if (!anims->anims.find(pool))
                    data.fault(kShooterFile, "targetAnims." + anims->id.str(), id + " needs \"" + pool + '"');
        }
    }
}

void checkRoads(DataCheck& data, const ZOL::ShooterDefs& defs) {
    for (const ZOLCore::MissionMapInfo& track : defs.battleTracksMap) {
        for (const bool areElite : {false, true}) {
            std::vector<std::string> missions;
            for (const auto& [id, mission] : defs.campaignMissions)
                if (ZOL::ShooterCampaigns::isOnRoad(*mission, areElite) && mission->track == track.id)
                    missions.push_back(mission->id);
            checkRoad(data, kShooterFile, "campaignstory", "MapCommon/SH_" + track.id.str(), missions, areElite);
        }
    }
}

// The briefing names what a star takes.
const Test isStarTold = [](const Place& place, DataCheck& data) {
    const ASObject* star = place.value->object();
    if (!star) return std::string("should be a condition");
    std::string text = star->get("localeID").ToString();
    if (text.empty()) text = ZOL::ShooterConditions::localeIDOf(star->get("condition").ToString(), *star);
    return data.has("text", text) ? std::string() : "there is no text \"" + text + '"';
};

// A mission file with what the common data say about it.
void checkMission(DataCheck& data, const std::string& file) {
    data.read(file, [](ASObject& json) { ZOL::ShooterMissionDef("", json); });
    const Test hasText = [](const Place& place, DataCheck&) {
        const auto& texts = ZOL::ShooterDefs::instance()->objLocales;
        const bool isTold = std::ranges::any_of(
            texts, [&](const auto& text) { return text.typeIdx == Convert::toInt32(*place.value); });
        return std::string(isTold ? "" : "\"objlocales\" tells nobody what is to be done");
    };
    data.check(file, {{"map", {needed(), in("shooter map")}},
                      {"weaponType", {in("range")}},
                      {"obj.type", {needed(), hasText}},
                      {"rules.groups[*].obj.type", {hasText}},
                      {"obj.sX|sY", {needed(), above(0)}}, // else nobody can look round
                      {"enemyHealthMult|enemyDamageMult", {atLeast(1)}},
                      {"hordeThreatLevel", {oneOf({"None", "Low", "Medium", "High", "OhBoyYourInForItNow"})}},
                      {"rules.targets[*].t", {needed(), in("target")}},
                      {"rules.targets[*].i.alertIconType", {between(0, 5)}},
                      {"rules.spawners[*].s[*].targetData.i.alertIconType", {between(0, 5)}},
                      {"rules.spawners[*].delays|s", {needed()}}, // else nobody comes from there
                      {"rules.spawners[*].s[*].t", {needed(), in("target")}},
                      {"obj.uniqueTargets[*].type", {in("target")}},
                      {"star1|star2|star3.condition", {in("mission condition")}},
                      {"star1|star2|star3", {isStarTold}},
                      {"star1|star2|star3.compare", {oneOf({"==", "!=", "<", "<=", ">", ">="})}}, // else "at least"
                      {"rules.triggers[*].generic[*].t", {needed(), in("mission condition")}},
                      {"rules.triggers[*].action", {in("trigger action")}},
                      {"rules.paths[*].nodes[*].action", {in("path action")}},
                      {"rules.paths[*].nodes[*].actions[*].action", {needed(), in("path action")}}});
    constexpr const char* kConditions = "customConditions.winConditions|loseConditions|disbaleSpawnerConditions[*].t";
    for (const std::string objective : {"obj.", "rules.groups[*].obj."})
        data.check(file, {{objective + kConditions, {needed(), in("mission condition")}},
                          {objective + "customConditions.displayConditions[*].conditions[*].t",
                           {needed(), in("mission condition")}}});
    checkPlaces(data, file);
    std::set<std::int32_t> ids;
    const auto each = [&](std::initializer_list<const char*> places, const auto& isRight, const char* fault) {
        for (const char* where : places)
            DataCheck::each(data.file(file), where, [&](const Place& place) {
                if (place.value && !isRight(ZOL::ShooterID::Factory::GetIntValue(*place.value)))
                    data.fault(file, place.path, fault);
            });
    };
    each(
        {"rules.groups|paths|waypoints|targets|spawners|triggers|props[*].id", "rules.paths[*].nodes[*].id"},
        [&](std::int32_t id) { return ids.insert(id).second; }, "another object has this id");
    each(
        {"rules.waypoints|targets|spawners|triggers|props[*].gID", "rules.targets[*].i.forcedPaths[*]",
         "rules.triggers[*].affect|uniqueTargets[*]", "obj.uniqueTargets[*].id", "obj.fixTargetIDs[*]",
         "rules.groups[*].obj.uniqueTargets[*].id", "rules.groups[*].obj.fixTargetIDs[*]"},
        [&](std::int32_t id) { return ids.contains(id); }, "no object has this id");
}

} // namespace

void checkShooter(DataCheck& data) {
    const auto defs = std::make_shared<ZOL::ShooterDefs>();
    data.read(kShooterFile, [&](ASObject& json) { defs->setFromJSONObject(json); });
    ZOL::ShooterDefs::setInstance(defs); // missions ask it for their targets
    const Test threeNumbers = [](const Place& place, DataCheck&) {
        const bool fits = place.value && place.value->isArray() && place.value->array()->length() == 3;
        return std::string(fits ? "" : "should be three numbers");
    };
    data.check(kShooterFile,
               {{"campaignstory.*", {keyIn("text")}},
                {"campaignstory.*.missionID", {needed(), in("mission file"), in(R"(row of "missions")")}},
                {"campaignstory.*.type",
                 {oneOf({"story", "tutorial", "side", "grind", "consumable", "elite", "special", "rotating_trial"})}},
                {"campaignstory.*.track", {needed(), in("shooter track")}},
                {"campaignstory.*.rangeType", {needed(), in("range")}},
                {"campaignstory.*.locObjective", {in("text")}},
                {"campaignstory.*.prerequisitesAll|prerequisitesAny[*]", {in("shooter mission")}},
                {"campaignstory.*.arrayRewardID|arrayFailRewardID[*]", {in("reward")}},
                {"campaignstory.*.raidRewardID", {in("reward")}},
                {"campaignstory.*.weaponTrialLocale", {in("text")}},
                {"campaignstory.*.trial.localeKey", {in("text")}},
                {"campaignstory.*.trial.weaponId", {needed(), in("weapon")}},
                {"mapTracks.*.nameLocale|titleLocale", {needed(), in("text")}},

                {"common.values.dailyMissionRefreshHC[*]", {above(0)}},
                {"common.values.deltaPerInch|accelerationMulti|accelThreshold", {threeNumbers}},
                {"common.values.logicDeltaTime", {between(0, 0)}}, // else no clock runs
                {"common.values.hitArrGrowth", {needed(), above(0)}},
                {"common.values.pveMissionTracks[*]", {in("shooter track")}},
                {"common.values.xpFusion.xpFusionItems[*]", {in("item")}},
                {"common.values.energyItemList[*]", {in("item")}},
                {"common.values.miniBulletSound|sfxHordeActive|sfxGlobalRetreat|sfxDefaultBulletHitEnvironment|"
                 "defaultMissionWinSfx|defaultMissionLostSfx",
                 {in("sound")}},
                {"common.values.abilitySFX[*]", {in("sound")}},
                {"common.values.feedingProps[*]", {model()}},
                {"common.values.playerSfx.*", {in("sound")}},

                {"bullets.*.speed", {needed(), above(0)}},
                {"bullets.*.impactFX", {effect()}},
                {"modDamage.*.*", {keyIn("collider"), above(0)}},
                {"collidersMeta.*.hitTextLocale", {in("text")}},
                {"collidersMeta.*.onHitSFX|onKillHitSFX[*]", {in("sound")}},
                {"attackDefs.*[*].attackTimes[*]", {between(0, 1)}},
                {"attackDefs.*[*].bulletID", {in("bullet")}},
                {"attackDefs.*[*].soundPool|onAttackSoundPool[*]", {in("sound")}},
                {"targets.*.inherit", {in("target")}},
                {"targets.*.factionType", {in("target's faction")}},
                {"targets.*.ability", {in("target's ability")}},
                {"targets.*.attackDefs[*]", {in("target's attack")}},
                {"targets.*.modelPool[*][*]", {in("target's model")}},
                {"targets.*.locModifiers.*.*", {keyIn("collider")}},
                {"targets.*.impactEffects[*]", {effect()}},
                {"targets.*.param.alertIconType", {between(0, 5)}},
                {"targets.*.param.healthMult", {above(0)}},
                {"models.*.model", {needed(), model()}},
                {"models.*.defaultAnimSet", {in("animation set")}},
                {"targetAnims.*.sound.*[*]", {in("sound")}},
                {"maps.*.asset", {needed(), model()}},
                {"objlocales.*.localeStep[*]", {in("text")}},
                {"objProgressLocales.*.locale[*]", {in("text")}},
                {"killFeedMedals.*.localeID", {in("text")}},
                {"killFeedMedals.*.type", {oneOf({"Default", "KillStreak", "MultiKill", "PierceKill"})}},
                {"killFeedMedals.*.regionRewards[*]", {above(0)}}});
    checkWalkers(data, *defs);
    checkAnimPools(data, *defs);
    checkRoads(data, *defs);
    for (const std::string& file : data.filesIn("shooter/missions")) checkMission(data, file);
    ZOL::ShooterDefs::reset();
}

} // namespace datacheck
