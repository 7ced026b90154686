#include "city/defs/CityLook.h"
#include "city/defs/CityRules.h"
#include "city/defs/CityTables.h"
#include "core/Json.h"
#include "datacheck/Areas.h"
#include "datacheck/Tests.h"
#include "defs/InventoryDefs.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <sstream>

namespace datacheck {

using ZOL::CityTables;
using ZOL::CityUnitDef;
using ZOLCore::CurrencySet;

namespace {

constexpr const char *kCity = "city.jsn", *kNewCity = "resets/default.jsn";
constexpr std::int32_t kMostHearts = 10; // that the bars can show

// An icon of the data is drawn with "_shared" behind its name.
Test sharedIcon() {
    return [drawn = symbol("UI/KestroComponents_shared.swf")](const Place& place, DataCheck& data) -> std::string {
        if (!place.value || !place.value->isText() || place.value->text().empty()) return "";
        const Value name = std::string(place.value->text()) + "_shared";
        return drawn({&name, place.key, place.path}, data);
    };
}

Test modelIn(std::string folder) {
    return [folder = std::move(folder)](const Place& place, DataCheck& data) -> std::string {
        if (!place.value || !place.value->isText()) return "";
        const Value name = folder + std::string(place.value->text());
        return model()({&name, place.key, place.path}, data);
    };
}

std::string isNotShown(const Place& place, DataCheck&) {
    return place.value ? "is paid, but its price isn't shown" : "";
}

const std::vector<Rule> kRules = {
    {"common.values", {needed()}},
    {"common.values.resourceUnitScale", {needed(), between(1000, 1000)}}, // some screens divide by it themselves
    {"common.values.healingRushPeriod|trainingRushPeriod|recyclingRushPeriod|researchRushPeriod|"
     "scavengeFastCompletePeriod|reliefCycleDuration|buildingCostPerMetaScore|offlineTimeStep",
     {needed(), above(0)}},
    {"common.values.camZoom", {needed(), rising("zoom")}},
    {"common.values.villagerStats[*]", {in("stat")}},
    {"common.values.luckStat", {in("stat")}},
    {"common.values.trainingManual.*", {keyIn("stat"), in("item")}},
    {"common.values.scavengeReqResources[*]", {in("resource")}},
    {"common.values.survivorArrivalAlert|villagerDeathAlert|scavengeCollectReadyAlert|healingCompletedAlert|"
     "trainingCompletedAlert|researchCompletedAlert",
     {in("city notification")}},
    {"common.values.scavengeEndAliveSeq|scavengeEndDeadSeq", {in("scene")}},
    {"common.values.equipStatTint", {needed()}}, // black on a dark card, else
    // What a refusal leads to: without one it has nothing but "OK".
    {"common.values.tutorials.*", {keyOneOf({"population", "housing", "power", "rubble_order"})}},
    {"common.values.tutorials.population|housing|power|rubble_order", {needed(), in("tutorial")}},
    {"common.values.villagerPoses[*]", {model()}},
    {"common.values.villagerDropShadow|powerOffParticleKitpart|injuredParticlesKitpart|defaultFootprintResource|"
     "loadingCloudsModel",
     {model()}},
    {"common.values.villagerRarityLocales[*]", {in("text")}},
    {"resourceDefs", {needed()}},
    {"resourceDefs.morale", {needed()}},
    {"resourceDefs.*", {keyIn("text")}},
    {"resourceDefs.*.penalty", {oneOf({"power", "morale", "health"})}},
    {"resourceDefs.*.consumptionType", {oneOf({"buildings", "villagers"})}},
    {"resourceDefs.*.lowNotification|penaltyNotification", {in("city notification")}},
    {"statDefs.*.name", {needed(), in("text")}},
    {"unitDefs.*.name|desc", {in("text")}},
    {"unitDefs.*.icon", {symbol("UI/ComponentsCity_shared.swf")}},
    {"unitDefs.*.workerIcon", {sharedIcon()}},
    {"unitDefs.*.models[*]", {modelIn("CitySim/Units/")}},
    {"unitDefs.*.selectedSFX|startActivitySFX|collectSFX|ambientSFX|activitySFX|destroySFX", {in("sound")}},
    {"unitDefs.*.subTypes[*]", {in("building's purpose")}},
    {"unitDefs.*.createEffect|destroyEffect", {model()}},
    {"unitDefs.*.effects.*", {model()}},
    {"unitDefs.*.resourceFocus", {in("resource")}},
    {"unitDefs.*.reqResearch", {in("research")}},
    {"unitDefs.*.primaryStats|secondaryStats[*]", {in("stat")}},
    {"unitDefs.*.resGen|resMax|resConsumption|resFirstGen|resFirstRush|resPlaceInitial|resPlaceAdditional.*",
     {keyIn("resource"), atLeast(0)}},
    {"initUnits|forcedUnits|cityRubble[*].t", {needed(), in("city unit")}},
    {"initUnits|forcedUnits|cityRubble[*].id", {needed()}},
    {"villageStaticObjs[*].path", {needed(), model()}},
    {"npcDefs.*.name|occupation|desc", {needed(), in("text")}},
    {"npcDefs.*.icon", {needed(), sharedIcon()}},
    {"vDefs.standard", {needed()}},
    {"vDefs.*.max.*", {keyIn("stat")}},
    {"vDefs.*.consumption|consumptionPerLevel.*", {keyIn("resource")}},
    {"vDefs.*.level", {needed(), rising("levelXP")}},
    {"archetypes.*.stat[*]", {in("stat")}},
    {"componentDefs2.*.modelPath", {needed(), model()}},
    {"componentDefs2.*.meshPath|texture", {needed()}}, // else nobody sees it
    {"notificationDefs.*.message", {needed(), in("text")}},
    {"notificationDefs.*.icon", {needed(), sharedIcon()}},
    {"notificationDefs.*.tutorialID", {in("tutorial")}},
    {"nextActionDefs.*.locale", {needed(), in("text")}},
    {"nextActionDefs.*.cond[*].type",
     {oneOf({"resDelta",    "resCollect",    "resStock",          "defendEvent", "workerSpace",    "gateWorkers",
             "gateOpen",    "buildingSpace", "workersUnassigned", "workersFor",  "workersToEquip", "workersDead",
             "workersAway", "resMinPercent", "buildingUpgrade",   "canBuild",    "researchOpen",   "cityQuestsPending",
             "cookie",      "noCookie",      "questDone",         "itemCount",   "coins",          "workersToRead"})}},
    {"nextActionDefs.*.tutorial", {in("tutorial")}},
    {"common.values.xpItems[*]", {in("item")}},
    {"researchDefs.*", {keyIn("city unit")}},
    {"researchDefs.*.name|desc", {needed(), in("text")}},
    {"researchDefs.*.cost.items", {isNotShown}},
    {"researchDefs.*.stats[*]", {in("text")}},
    {"researchDefs.*.reqResearch", {in("research")}},
    {"researchDefs.*.level", {between(2, 3)}}, // the menu shows these
    {"recyclingDefs.*", {keyIn("text")}},
    {"recyclingDefs.*.name|desc", {needed(), in("text")}},
    {"recyclingDefs.*.duration", {above(0)}},
    {"scavengeTypeDefs.*.successBonus.*", {keyIn("stat")}},
    {"scavengeEventDefs.*.type", {needed(), in("kind of encounter")}},
    {"scavengeEventDefs.*.initLocale|successLocale|failLocale", {needed(), in("text")}},
    {"scavengeEventDefs.*.success|fail", {needed()}}, // without, the replay stands still
    {"scavengeEventDefs.*.success|fail.unitType", {needed(), in("city unit")}},
    {"scavengeEventDefs.*.success|fail.sequence", {needed(), in("scene")}},
    {"scavengeLocationDefs.*.name", {needed(), in("text")}},
    {"scavengeLocationDefs.*.time", {above(0)}},
    {"scavengeLocationDefs.*.loot.resources.*", {keyIn("resource"), above(0)}},
    {"scavengeLocationDefs.*.loot.items.*", {keyIn("item"), above(0)}}, // how often each is found there
    {"defendEventDefs.*.cityIcon", {needed(), in("icon over the city")}},
    {"defendEventDefs.*.conditions|outcomes", {needed()}},
    {"defendEventDefs.*.outcomes[*].postgameMessage", {in("text")}},
    {"defendEventDefs.*.outcomes[*].sequences.*", {in("scene")}},
    {"reliefDefs.*.sequences.*", {in("scene")}},
    {"reliefDefs.*.rewardID", {in("reward")}},
    {"reliefDefs.*.slots[*].item", {in("item")}},
    {"reliefDefs.*.slots[*].resource", {in("resource")}},
};

// Scenes that the game begins by itself, and where: at each building of that subtype, or in the city ("none").
struct Scene {
    const char *category, *place;
};
constexpr Scene kScenes[] = {{"ActiveWorker", "generator"},
                             {"InactiveWorker", "generator"},
                             {"UnassignedWorker", "none"},
                             {"UnassignedSelected", "none"},
                             {"WaitingVillager", "villagerGen"},
                             {"EnterCity", "villagerGen"},
                             {"ScavengerLeaveCity", "villagerGen"},
                             {"ScavengerEnterCity", "villagerGen"},
                             {"ScavengerWalkToWait", "scavenging"},
                             {"ScavengerWait", "scavenging"},
                             {"ScavengerCollect", "scavenging"},
                             {"VillagerDeath", "none"},
                             {"VillagerDeath", "scavenging"},
                             {"VillagerRevive", "none"},
                             {"SucceedRushWorker", "generator"},
                             {"FailRushWorker", "generator"},
                             {"FailRushBuilding", "generator"},
                             {"BuildingUpgrade", "generator"},
                             {"BuildingDoneUpgrade", "generator"},
                             {"ZombieWall", "none"},
                             {"ZombieSniper", "none"}};

void checkScenes(const ASObject& scenes, const CityTables& city, DataCheck& data) {
    const auto isTold = [&](std::string_view category, const std::string& building) {
        for (const auto& [name, value] : scenes) {
            const ASObject& scene = *value.object();
            const std::string where = scene.get("building").isText() ? scene.get("building").ToString() : building;
            if (scene.get("category").ToString() == category &&
                (where == building || (where == "any" && building != "none")))
                return true;
        }
        return false;
    };
    for (const auto& [category, place] : kScenes) {
        if (std::string_view(place) == "none" && !isTold(category, place))
            data.fault(kCity, "sequenceDefs", std::string("there is no ") + category + " for the city");
        for (const auto& [type, levels] : city.unitDefs)
            if (levels.front().hasSubType(place) && !isTold(category, type))
                data.fault(kCity, "sequenceDefs", std::string("there is no ") + category + " for " + type);
    }
}

void checkUnit(const CityUnitDef& unit, DataCheck& data) {
    const std::string path = "unitDefs." + unit.type + std::to_string(unit.level);
    const auto fault = [&](bool isWrong, const char* what) {
        if (isWrong) data.fault(kCity, path, what);
    };
    fault(unit.type.find('_') != unit.type.npos, "a type has no \"_\", which begins the level");
    if (unit.classType == "BuildingUnit" || unit.classType == "GateUnit")
        fault(unit.models.empty() || unit.gridWidth < 1 || unit.gridLength < 1, "a building has a model and cells");
    if (unit.classType == "BuildingUnit" || unit.classType == "GateUnit")
        fault(unit.selectedSFX.empty(), "nobody hears that it was tapped: selectedSFX");
    if (unit.hasSubType(CityUnitDef::kType_Generator)) {
        fault(unit.collectSFX.empty(), "its harvest is mute: collectSFX");
        fault(unit.productionPool < 1 || unit.productionSkillFactor < 1 || unit.primaryStats.empty(),
              "makes nothing without productionPool, productionSkillFactor and primaryStats");
        fault(unit.maxVillagers < 1 || unit.maxVillagers > 3, "1 to 3 can work here");
        fault(unit.rushFailDamage >= 0, "rushFailDamage should be below 0");
        for (const auto& [resource, amount] : unit.resGen)
            fault(unit.resConsumption[resource] != 0, "consumes what it makes: it could never start again");
    }
    if (unit.hasSubType(CityUnitDef::kType_Healing) || unit.hasSubType(CityUnitDef::kType_Training) ||
        unit.hasSubType(CityUnitDef::kType_Recycling)) {
        fault(unit.trainDurModifier < 1, "all would be done at once, for nothing: trainDurModifier should be above 0");
        fault(unit.maxVillagers != 1, "one villager at a time is busy here");
    }
    const CurrencySet paid = ZOL::CityRules::unitBuildCost(unit, 0).cur;
    fault(CurrencySet::anyLessThanZero(CurrencySet::subtract(paid, unit.refund)),
          "pays more when it is torn down than it has cost: refund");
    fault(unit.level == 0 && !unit.reqResearch.empty(),
          "reqResearch is for higher ranks alone: the game would offer this, and the server refuse it");
    const std::string icon = "ready_" + unit.type;
    const bool isReady = unit.hasSubType(CityUnitDef::kType_Generator) || unit.trainDurModifier > 0;
    fault(unit.level == 0 && isReady && !data.has("icon over the city", icon),
          "worldSpaceDefs has no ready_ icon of it");
}

// What everybody consumes in the time for which there should be something in store.
void checkStores(const CityTables& city, const ASObject& newCity, DataCheck& data) {
    const std::int64_t people = newCity.get("villagers").isArray() ? newCity.get("villagers").array()->length() : 0;
    const ZOL::VillagerDef* standard = city.getVillagerDef("standard");
    for (const auto& [id, resource] : city.resourceDefs) {
        std::int64_t rate = resource.consumptionOffset;
        if (resource.consumptionType == "villagers" && standard) rate += people * standard->resourceConsumption[id];
        if (resource.consumptionType == "buildings" && city.initUnits)
            for (const Value& unit : *city.initUnits)
                if (const CityUnitDef* type = city.getUnitDef(unit.object()->get("t").ToString()))
                    rate += type->resConsumption[id];
        if (rate > 0 && resource.initial <= rate * city.minResourceReqConst)
            data.fault(kCity, "resourceDefs." + id + ".initial", "a new city would begin with a shortage");
    }
}

// One maker of the first rank feeds people through the longest absence until they are enough for its second one.
void checkMakers(const CityTables& city, DataCheck& data) {
    const ZOL::VillagerDef* standard = city.getVillagerDef("standard");
    for (const auto& [type, levels] : city.unitDefs) {
        if (levels.size() < 2 || !standard || city.offlineTimeStep < 1) continue;
        const std::int32_t people =
            std::max(levels[1].reqVillagers, levels[1].reqResearch.empty() ? 0 : city.researchEnabledVillagerCount);
        for (const auto& [resource, amount] : levels[0].resGen) {
            const std::int64_t needed = people * standard->resourceConsumption[resource] *
                                        city.getOfflineTimeMax(people) / city.offlineTimeStep;
            if (amount < needed)
                data.fault(kCity, "unitDefs." + type + "0.resGen." + resource,
                           "the " + std::to_string(people) + " people for whom rank 2 waits use up " +
                               std::to_string(needed) + " in an absence");
        }
    }
}

void checkPeople(const CityTables& city, DataCheck& data) {
    ZOL::InventoryDefs items;
    if (const ObjectRef json = data.file("inventory.jsn")) items.setFromJSONObject(*json->copyDeep());
    std::int32_t worn = 0;
    for (const auto& [id, levels] : items.itemDefs)
        for (const auto& item : levels) worn = std::max(worn, item->villagerHealth);
    if (city.villagerMaxHealth + worn > kMostHearts)
        data.fault(kCity, "common.values.villagerMaxHealth", "with what can be worn, more than 10 hearts");
    for (const auto& [id, def] : city.villagerDefs)
        for (const auto& rank : def.ranks)
            if (rank.maxLevel > def.getMaxLevel())
                data.fault(kCity, "vDefs." + id + ".rank", "a rank allows more levels than there are");
}

// ---- a new player's city

void checkLayout(const CityTables& city, DataCheck& data) {
    std::set<std::pair<std::int32_t, std::int32_t>> taken;
    if (!city.initUnits) return data.fault(kCity, "initUnits", "is missing");
    for (const Value& entry : *city.initUnits) {
        const ASObject& unit = *entry.object();
        const CityUnitDef* type = city.getUnitDef(unit.get("t").ToString());
        if (!type) continue;
        for (std::int32_t x = 0; x < type->gridWidth; x++)
            for (std::int32_t z = 0; z < type->gridLength; z++)
                if (!taken.emplace(unit.getInteger("x", 0) + x, unit.getInteger("z", 0) + z).second)
                    return data.fault(kCity, "initUnits", unit.get("id").ToString() + " stands on another building");
    }
}

void checkNewCity(const CityTables& city, DataCheck& data) {
    const ObjectRef account = data.file(kNewCity);
    if (!account || !city.initUnits) return;
    data.check(kNewCity, {{"villagers|activities", {needed()}},
                          {"villagers[*].atyp", {needed(), in("archetype")}},
                          {"villagers[*].cAp[*]", {in("villager's part")}},
                          {"activities[*].genV[*].atyp", {needed(), in("archetype")}},
                          {"activities[*].genV[*].cAp[*]", {in("villager's part")}},
                          {"activities[*].untT", {in("city unit")}}});
    checkStores(city, *account, data);

    std::set<std::string> activities; // "generation of farm"
    DataCheck::each(account, "activities[*]", [&](const Place& place) {
        const ASObject& activity = *place.value->object();
        activities.insert(activity.get("t").ToString() + " of " + activity.get("unt").ToString());
    });
    std::int64_t capacity = 0;
    std::int32_t places = city.baseMaxVillagers;
    for (const Value& entry : *city.initUnits) {
        const CityUnitDef* type = city.getUnitDef(entry.object()->get("t").ToString());
        if (!type) continue;
        capacity += type->invCapacity["cs_item"];
        places += type->populationImpact;
        for (const char* kind : ZOL::CityRules::standingActivities(*type)) {
            const std::string needed = kind + (" of " + entry.object()->get("id").ToString());
            if (!activities.contains(needed)) data.fault(kNewCity, "activities", "there is no " + needed);
        }
    }
    const Value room = Json::getSubObject(*account, "inventory/capacity");
    if (!room.isObject() || room.object()->getLong("cs_item", 0) != capacity)
        data.fault(kNewCity, "inventory.capacity.cs_item", "should be " + std::to_string(capacity));
    const std::int32_t people = account->get("villagers").isArray() ? account->get("villagers").array()->length() : 0;
    const Value most = Json::getSubObject(*account, "cityData/vmx");
    if (most.ToString() != std::to_string(people))
        data.fault(kNewCity, "cityData.vmx", "should be " + std::to_string(people));
    if (people > places) data.fault(kNewCity, "villagers", "only " + std::to_string(places) + " can live there");
}

} // namespace

void checkCity(DataCheck& data) {
    CityTables city;
    ObjectRef scenes = ASObject::make();
    data.read("city.jsn",
              [&](ASObject& json) {
                  city.setFromJSONObject(json);
                  if (json.get("sequenceDefs").isObject()) scenes = json.get("sequenceDefs").as<ObjectRef>();
                  ZOL::CityLook().setFromJSONObject(json);
                  // The levels were merged: whether somebody reads each key shows here.
                  for (const auto& [key, entry] : *json.get("unitDefs").object())
                      CityUnitDef().setFromJSONObject(entry.object()->get("type").ToString(), 0, *entry.object());
              },
              {"common", "sequenceDefs", "common.values.camZoom"}); // read with the scene
    data.check("city.jsn", kRules);
    for (const auto& [type, levels] : city.unitDefs)
        for (const CityUnitDef& unit : levels) checkUnit(unit, data);
    checkScenes(*scenes, city, data);
    if (city.zombieSpawnCycleMax <= city.zombieSpawnCycleMin)
        data.fault(kCity, "common.values.zombieSpawnCycleMax", "should be above zombieSpawnCycleMin");
    checkPeople(city, data);
    checkMakers(city, data);
    checkLayout(city, data);
    checkNewCity(city, data);
}

} // namespace datacheck
