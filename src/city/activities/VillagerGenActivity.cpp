#include "city/activities/VillagerGenActivity.h"

#include "city/state/CityContext.h"
#include "city/state/CityLinks.h"
#include "defs/TutorialInterests.h"
#include "net/ServerClock.h"
#include "player/UserManager.h"
#include "tutorials/model/TutorialManager.h"

#include <algorithm>

namespace ZOL {

// ---- who comes

VillagerPtr VillagerGenActivity::parseVillager(const ObjectRef& villagerObj) {
    if (const Value description = villagerObj->get("dsc"); description.isObject()) {
        villagerObj->delete_("dsc");
        description.object()->mergeInto(villagerObj.get());
    }
    const auto villager = std::make_shared<Villager>();
    villager->setFromJSONObject(*context, *villagerObj);
    villager->evaluateStats();
    villager->health = villager->maxHealth;
    if (villager->id.ToString().find('/') != std::string::npos)
        Log::Warn("Unsafe villager id " + villager->id.ToString() + " should no longer be generated from server");
    return villager;
}

std::vector<VillagerPtr> VillagerGenActivity::parseVillagers(const ASArray* villagerObjArray) {
    std::vector<VillagerPtr> parsed;
    if (villagerObjArray)
        for (const Value& element : *villagerObjArray) parsed.push_back(parseVillager(element.as<ObjectRef>()));
    return parsed;
}

static const ASArray* villagersOf(const ASObject& json, std::string_view key) {
    return json.get(key).isArray() ? json.get(key).array() : nullptr;
}

void VillagerGenActivity::setFromJSONObject(CityContext& city, const ActivityDef& activityDef, bool mapGUID,
                                            const ASObject& obj) {
    PersistentActivity::setFromJSONObject(city, activityDef, mapGUID, obj);
    genVillagers = parseVillagers(villagersOf(obj, "genV"));
}

void VillagerGenActivity::welcome(const ASObject& reply) {
    const std::vector<VillagerPtr> arrived = parseVillagers(villagersOf(reply, "villagers"));
    genVillagers.insert(genVillagers.end(), arrived.begin(), arrived.end());
    hasNewVillager = !arrived.empty();
    pendingVillagers = std::max(0, pendingVillagers - static_cast<std::int32_t>(arrived.size()));
}

// ---- when

bool VillagerGenActivity::isFull() const {
    return static_cast<std::int32_t>(genVillagers.size()) + pendingVillagers >= cityDefs().villagerGenMax;
}

std::int64_t VillagerGenActivity::getFinishTimeSecs() const {
    return paused || isFull() ? 0 : startTime + context->getVillagerGenTime();
}

void VillagerGenActivity::doResolve(std::int64_t curTimeSecs) {
    std::int64_t elapsed = curTimeSecs - startTime;
    while (elapsed > 0 && !isFull()) {
        const std::int64_t interval = context->getVillagerGenTime();
        if (elapsed < interval) break;
        startTime += interval;
        elapsed -= interval;
        pendingVillagers++;
    }
    if (isFull()) startTime = curTimeSecs;
    send({"activities/resolveVillagerGen", "Villager gen resolve success: ", "Villager gen resolve fail: ", true},
         {{"time", curTimeSecs}}, {}, [this](const ASObject& reply) {
             welcome(reply);
             if (reply.hasOwnProperty("startTime")) startTime = reply.getLong("startTime", 0);
             tellUpdated();
             hasNewVillager = false;
         });
}

// ---- hiring

GatePower calculateGatePower(const CityContext& context) {
    if (!VillagerGenActivity::hasEndVillagerGenTutCookie()) return GatePower::Powered;
    const CityDefs& defs = cityDefs();
    const CityData& data = context.cityData;
    for (const auto& [id, resource] : defs.resourceDefs) {
        if (resource.penalty != ResourceDef::kPenalty_Power || data.resourceRefCrossoverTime[id] == 0) continue;
        const std::int32_t people = context.countLiving(); // the dead don't keep the gate shut
        const bool isSmall = people < defs.unpoweredGateLowPopCount ||
                             people * 100 / std::max(1, data.maxVillagerCount) < defs.unpoweredGateLowPopRate;
        return isSmall ? GatePower::UnpoweredOpen : GatePower::UnpoweredClosed;
    }
    return GatePower::Powered;
}

AttempHireResults VillagerGenActivity::canHireVillager(City*, const SGuid&) const {
    if (context->hasBlockMode()) return AttempHireResults::EVENT_IN_PROGRESS;
    if (context->isCityFull()) return AttempHireResults::REACHED_POPULATION_MAX;
    if (calculateGatePower(*context) == GatePower::UnpoweredClosed) return AttempHireResults::UNPOWERED;
    return AttempHireResults::OK;
}

bool VillagerGenActivity::hireVillager(City* city, const VillagerPtr& villager, bool hire) {
    const bool refused = hire && canHireVillager(city, villager->id) != AttempHireResults::OK;
    Log::InfoFormat("hireVillager {0} ({1}) with hire = {2} {3}", villager->id.ToString(), villager->name, hire,
                    refused ? "fail" : "ok");
    if (refused) {
        TutorialManager::sendInterest(TutorialInterests::kWorkerHireFail, nullptr);
        return false;
    }
    const std::int64_t now = ServerClock::getOffsetNowFrame();
    if (isFull()) startTime = now; // time begins to count again
    std::erase(genVillagers, villager);
    send({"activities/hireVillager", "Hire villager success: ", "Hire villager fail: "},
         {{"villagerID", Value::box(villager->id)}, {"hire", hire}, {"time", now}}, {}, [this](const ASObject& reply) {
             startTime = std::max(startTime, reply.getLong("startTime", 0));
             if (const Value& quests = reply.get("quests"); quests.isArray())
                 CityLinks::updateQuests(quests.as<ArrayRef>());
         });
    const ObjectRef target = ASObject::make({{"target", id.ToString()}});
    if (!hire) {
        context->dispatchEvent(VillagerEvent(CityEvent::VILLAGER_REJECTED, villager));
        TutorialManager::sendInterest(TutorialInterests::kWorkerRejected, target);
        return true;
    }

    const SGuid gate = std::exchange(villager->gateUnit, {});
    villager->evaluateStats();
    villager->health = villager->maxHealth;
    villager->gateComponents.clear();
    if (city) CityLinks::enterCity(city, villager, gate); // before the gate hears of it: he keeps his figure
    if (const VillagerPtr other = context->getVillager(villager->id))
        Log::Error("Hiring villager " + villager->id.ToString() + " with duplicate id (" + villager->ToString() +
                   " vs " + other->ToString() + ")");
    context->addVillager(villager);
    context->dispatchEvent(VillagerEvent(CityEvent::VILLAGER_HIRED, villager));
    TutorialManager::sendInterest(TutorialInterests::kWorkerHired, target);
    context->recalcVillagerMetaScore();
    context->recalcVillagerCount();
    CityLinks::questProgress("recruitVillager");
    return true;
}

void VillagerGenActivity::killGateVillagers() {
    Log::Info("Killing all gate villagers (client side only)");
    for (const VillagerPtr& villager : std::vector(genVillagers))
        if (!villager->isDead()) context->killVillager(villager->id, 0, id);
}

// ---- the tutorial

bool VillagerGenActivity::hasEndVillagerGenTutCookie() { return UserManager::user->hasCookie(kCookie_TutEnd); }

bool VillagerGenActivity::beginVillagerGenTut() {
    if (UserManager::user->hasCookie(kCookie_TutStart)) return false;
    UserManager::user->addCookie(kCookie_TutStart);
    paused = true;
    genVillagers.clear();
    send({"activities/beginVillagerGenTut", "_onTutBegin: ", "_onTutBeginFail: ", true}, {}, {},
         [this](const ASObject& reply) { genVillagers = parseVillagers(villagersOf(reply, "villagers")); });
    return true;
}

bool VillagerGenActivity::endVillagerGenTut() {
    if (hasEndVillagerGenTutCookie()) return false;
    UserManager::user->addCookie(kCookie_TutEnd);
    startTime = ServerClock::getOffsetNowFrame();
    send({"activities/endVillagerGenTut", "_onTutEnd: ", "_onTutEndFail: ", true}, {{"time", startTime}}, {},
         [this](const ASObject& reply) {
             for (const VillagerPtr& villager : parseVillagers(villagersOf(reply, "villagers")))
                 genVillagers.push_back(villager);
             paused = false;
             tellUpdated();
         });
    return true;
}

} // namespace ZOL
