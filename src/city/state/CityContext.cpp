// Loading the city from the login.
#include "city/state/CityContext.h"

#include "city/activities/ActivityKinds.h"
#include "client/Shell.h"
#include "core/Errors.h"
#include "core/Json.h"
#include "core/Pack.h"
#include "core/Reflect.h"

#include <algorithm>

namespace ZOL {

namespace {

template<class Map>
void readMap(const ASObject& json, std::string_view key, Map& map) {
    map.clear();
    const Value& object = json.get(key);
    if (!object.isObject()) return;
    for (const auto& [name, value] : *object.object())
        map.put(std::string(name),
                static_cast<std::remove_cvref_t<decltype(map[name])>>(object.object()->getLong(name, 0)));
}

// Calls use(element) for each object of a list. One that can't be read is left out, and said so.
template<class Use>
void eachRecord(const ASObject& json, const char* key, const Use& use) {
    const Value& list = json.get(key);
    if (!list.isArray()) return;
    for (const Value& element : *list.array()) {
        try {
            use(*element.as<ObjectRef>());
        } catch (const Error& error) {
            Log::Error(std::string("one of the city's ") + key + " can't be read: " + error.text());
        }
    }
}

} // namespace

void CityContext::setFromJSONObject(const ASObject& serverData) {
    const Value& data = serverData.get("cityData");
    loadCityData(data.isObject() ? *data.object() : *ASObject::make());
    readMap(serverData, "research", research);
    const CityDefs& defs = cityDefs();
    const bool isReadable = loadLayout(serverData);
    if (cityDef.units.empty()) {
        cityDef.setFromArray(*defs.initUnits, defs);
        // A damaged reply must not make the server forget the player's buildings.
        _needToInitUnits = isReadable;
    }
    for (const auto& [id, resource] : defs.resourceDefs)
        if (!cityData.resources.find(id)) cityData.resources.put(id, resource.initial);
    loadVillagers(serverData);
    activities.clear();
    eachRecord(serverData, "activities", [this](const ASObject& json) { createActivityFromObject(json); });
    for (const auto& [id, villager] : villagers)
        if (villager->activity && !activities.find(villager->activity)) villager->activity = {};
    loadHealth(serverData);
    if (cityData.maxVillagerCount < villagers.size()) {
        Log::ErrorFormat("Villager max count less than villager count ({0} vs {1})", cityData.maxVillagerCount,
                         villagers.size());
        cityData.maxVillagerCount = villagers.size();
    }
    if (!isReadable) Shell::onFatalError({.message = "The city can't be read. Please try again.", .showRestart = true});
}

void CityContext::loadCityData(const ASObject& data) {
    cityData = {};
    readMap(data, "res", cityData.resources);
    readMap(data, "resM", cityData.maxResources);
    readMap(data, "refA", cityData.resourceRefAmount);
    readMap(data, "refT", cityData.resourceRefTime);
    readMap(data, "refCT", cityData.resourceRefCrossoverTime);
    cityData.lastResolveTime = data.getLong("resT", 0);
    cityData.cityStage = data.getInteger("cstg", 0);
    cityData.pairedRand = data.getInteger("prnd", 0);
    cityData.maxVillagerCount = data.getInteger("vmx", 0);
    cityData.buildingMetaScore = data.getInteger("bMeta", 0);
    cityData.villagerMetaScore = data.getInteger("vMeta", 0);
    cityData.persistentMetaScore = data.getInteger("pMeta", 0);
}

bool CityContext::loadLayout(const ASObject& serverData) {
    cityDef.units.clear();
    const Value& village = serverData.get("village");
    if (village.isNull()) return true;
    const std::string packed = village.ToString();
    std::string text;
    try {
        text = std::string(textOf(Util::Base64decodeToBytes(packed, true, true)));
    } catch (const Error&) {
        Log::Error("ERROR: villageStr is invalid base64. " + packed);
        return false;
    }
    if (text.empty() || text == "null") {
        Log::Error("ERROR: villageJSON is null? " + packed);
        return true;
    }
    try {
        cityDef.setFromJSONObject(*Json::decode(text).as<ObjectRef>(), cityDefs());
        return true;
    } catch (const Error& error) {
        Log::Error("the city's layout can't be read: " + error.text());
        cityDef.units.clear();
        return false;
    }
}

void CityContext::loadVillagers(const ASObject& serverData) {
    villagers.clear();
    eachRecord(serverData, "villagers", [this](const ASObject& json) {
        const auto villager = std::make_shared<Villager>();
        villager->setFromJSONObject(*this, json);
        villager->evaluateStats();
        villager->health = villager->maxHealth;
        if (villager->id.ToString().find('/') != std::string::npos)
            Log::Warn("Unsafe villager id " + villager->id.ToString() + " should no longer be generated from server");
        const CityUnitPtr home = cityDef.getUnit(villager->unit);
        if (villager->unit && (!home || !home->unitType)) {
            Log::Error("Villager " + villager->id.ToString() +
                       " works in a building that isn't there: " + villager->unit.ToString());
            villager->unit = {};
            villager->unitType = nullptr;
        }
        addVillager(villager);
    });
}

void CityContext::loadHealth(const ASObject& serverData) {
    const Value& health = serverData.get("healthData");
    if (!health.isObject()) return;
    for (const auto& [id, value] : *health.object()) {
        if (const VillagerPtr villager = getVillager(SGuid::fromKey(id)))
            villager->health = std::clamp(health.object()->getInteger(id, 0), 0, std::max(0, villager->maxHealth));
        else
            Log::Error("Villager health map has id " + std::string(id) + " not found in villagers");
    }
}

void CityContext::initUnits() {
    if (!std::exchange(_needToInitUnits, false)) return;
    Log::Info("Calling initUnits for city");
    send({"city/initUnits", "initUnits success: ", "initUnits fail: ", true}, {});
}

std::int32_t CityContext::morale() const {
    const std::int32_t scale = cityDefs().resourceUnitScale;
    return static_cast<std::int32_t>(cityData.resources["morale"] / (scale ? scale : 1));
}

void CityContext::recalcVillagerCount() {
    if (villagers.size() <= cityData.maxVillagerCount) return;
    cityData.maxVillagerCount = villagers.size();
    for (const auto& [type, levels] : cityDefs().unitDefs)
        for (const CityUnitDef& def : levels)
            if (def.level == 0 && def.unlockNofif && def.reqVillagers == cityData.maxVillagerCount)
                pendingUnitUnlocks.push_back(&def);
}

} // namespace ZOL
