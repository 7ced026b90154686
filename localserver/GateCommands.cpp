// Who comes to the city: people, zombies, raiders, and those who ask for help.
#include "core/ASArray.h"
#include "core/Convert.h"
#include "core/Date.h"
#include "localserver/City.h"
#include "localserver/Commands.h"
#include "localserver/Newcomers.h"

#include <algorithm>

namespace localserver {

using namespace QuenCore;

namespace {

constexpr std::int64_t kDay = 86'400;

// ---- people

ArrayRef waitingAt(ASObject& gate) {
    if (!gate.get(ActivityKey::kAttr_GenVillagers).isArray())
        gate.put(ActivityKey::kAttr_GenVillagers, ASArray::make());
    return gate.get(ActivityKey::kAttr_GenVillagers).as<ArrayRef>();
}

// As many as are due, up to what the gate holds.
Value resolveVillagerGen(Call& call) {
    City city(call);
    ASObject& gate = city.activityOf("villager_gen");
    const ArrayRef waiting = waitingAt(gate), arrived = ASArray::make();
    const std::int64_t now = city.timeOf();
    std::int64_t start = gate.getLong(ActivityKey::kAttr_StartTime, 0);
    const std::int64_t interval = ZOL::CityRules::villagerGenTime(city.defs, city.villagers->length());
    while (waiting->length() < city.defs.villagerGenMax && interval > 0 && now - start >= interval) {
        start += interval;
        const ObjectRef villager = newcomer(city.defs, call.server.chance);
        waiting->push(villager);
        arrived->push(villager);
    }
    if (waiting->length() >= city.defs.villagerGenMax) start = now;
    gate.put(ActivityKey::kAttr_StartTime, start);
    city.save();
    return ASObject::make({{"ret", "ok"}, {"villagers", arrived}, {"startTime", start}});
}

Value hireVillager(Call& call) {
    City city(call);
    ASObject& gate = city.activityOf("villager_gen");
    const ArrayRef waiting = waitingAt(gate);
    const std::string id = call.name("villagerID");
    const std::int64_t now = city.timeOf();
    ObjectRef villager;
    for (std::int32_t i = 0; i < waiting->length() && !villager; i++) {
        if (waiting->get(i).object()->get("id").ToString() != id) continue;
        if (waiting->length() >= city.defs.villagerGenMax) gate.put(ActivityKey::kAttr_StartTime, now);
        villager = waiting->get(i).as<ObjectRef>();
        waiting->removeAt(i);
    }
    if (!villager) throw Refused{id + " doesn't wait at the gate"};
    if (Convert::toBool(call.text("hire"))) {
        if (city.villagers->length() >= city.mostVillagers()) throw Refused{"there is no room for " + id};
        villager->delete_("gAp");
        city.villagers->push(villager);
        city.health->put(id, city.statsOf(*villager).maxHealth);
    }
    city.save();
    return ASObject::make(
        {{"ret", "ok"}, {"startTime", gate.getLong(ActivityKey::kAttr_StartTime, 0)}, {"quests", ASArray::make()}});
}

// A tutorial begins with two at the gate, and nobody else comes before it ends. It is given once: later all stays as it
// is.
Value beginVillagerGenTut(Call& call) {
    City city(call);
    ASObject& gate = city.activityOf("villager_gen");
    if (city.isFirst("cts")) {
        const ArrayRef invited = ASArray::make();
        for (int i = 0; i < 2; i++) invited->push(newcomer(city.defs, call.server.chance));
        gate.put(ActivityKey::kAttr_GenVillagers, invited);
        gate.put(ActivityKey::kAttr_Paused, true);
    }
    city.save();
    return ASObject::make({{"ret", "ok"}, {"villagers", waitingAt(gate)}});
}

Value endVillagerGenTut(Call& call) {
    City city(call);
    ASObject& gate = city.activityOf("villager_gen");
    if (city.isFirst("cte")) {
        gate.put(ActivityKey::kAttr_Paused, false);
        gate.put(ActivityKey::kAttr_StartTime, city.timeOf());
    }
    city.save();
    return ASObject::make({{"ret", "ok"}, {"villagers", ASArray::make()}});
}

// ---- zombies

// Those who have come until now.
void gather(const City& city, ASObject& horde) {
    std::int64_t next = horde.getLong(ActivityKey::kAttr_StartTime, 0);
    std::int32_t zombies = horde.getInteger(ActivityKey::kAttr_Zombies, 0),
                 lcg = horde.getInteger(ActivityKey::kAttr_NextTimeLCG, 0);
    while (next <= city.now() && zombies < city.defs.zombieSpawnMax) {
        next += ZOL::CityRules::drawZombieDelay(city.defs, lcg);
        zombies++;
    }
    horde.put(ActivityKey::kAttr_StartTime, next);
    horde.put(ActivityKey::kAttr_Zombies, zombies);
    horde.put(ActivityKey::kAttr_NextTimeLCG, lcg);
}

Value resolveZombieSpawn(Call& call) {
    City city(call);
    city.timeOf();
    gather(city, city.activityOf("zombie_spawn"));
    city.save();
    return ok();
}

Value killZombieSpawn(Call& call) {
    City city(call);
    ASObject& horde = city.activityOf("zombie_spawn");
    city.timeOf();
    if (horde.getInteger(ActivityKey::kAttr_Zombies, 0) < 1) {
        city.await(horde.getLong(ActivityKey::kAttr_StartTime, 0));
        gather(city, horde);
    }
    const std::int32_t zombies = horde.getInteger(ActivityKey::kAttr_Zombies, 0);
    if (zombies < 1) throw Refused{"there is no zombie"};
    if (zombies == city.defs.zombieSpawnMax) {
        std::int32_t lcg = horde.getInteger(ActivityKey::kAttr_NextTimeLCG, 0);
        horde.put(ActivityKey::kAttr_StartTime, city.now() + ZOL::CityRules::drawZombieDelay(city.defs, lcg));
        horde.put(ActivityKey::kAttr_NextTimeLCG, lcg);
    }
    horde.put(ActivityKey::kAttr_Zombies, zombies - 1);
    if (city.nextPairedRand() % 100 < city.defs.zombieSpawnRewardChance) {
        ZOL::RewardSet reward;
        reward.cur = city.defs.zombieSpawnReward;
        city.player.receive(reward);
    }
    city.save();
    return ok();
}

Value beginZombieGenTut(Call& call) {
    City city(call);
    ASObject& horde = city.activityOf("zombie_spawn");
    if (city.isFirst("czts")) {
        horde.put(ActivityKey::kAttr_Zombies,
                  std::clamp<std::int64_t>(call.number("num"), 0, city.defs.zombieSpawnMax));
        horde.put(ActivityKey::kAttr_Paused, true);
    }
    city.save();
    return ok();
}

Value endZombieGenTut(Call& call) {
    City city(call);
    ASObject& horde = city.activityOf("zombie_spawn");
    if (city.isFirst("czte")) {
        horde.put(ActivityKey::kAttr_Zombies, 0);
        horde.put(ActivityKey::kAttr_Paused, false);
        horde.put(ActivityKey::kAttr_StartTime, city.timeOf());
    }
    city.save();
    return ok();
}

// ---- attacks: 0 nothing, 1 announced, 2 fought, 3 suffered

ObjectRef stateOf(const ASObject& attack) {
    const ObjectRef reply = ASObject::make({{"ret", "ok"}});
    for (const char* key : {ActivityKey::kAttr_StartTime, ActivityKey::kAttr_TriggerTime, ActivityKey::kAttr_State,
                            ActivityKey::kAttr_EventID})
        if (attack.hasOwnProperty(key)) reply->put(key, attack.get(key));
    return reply;
}

void step(const ASObject& attack, std::int32_t from) {
    if (attack.getInteger(ActivityKey::kAttr_State, 0) != from) throw Refused{"the attack isn't as far"};
}

Value resolveDefendEvent(Call& call) {
    City city(call);
    ASObject& attack = city.activityOf("defend_evt");
    const std::int64_t now = city.timeOf();
    const auto kinds = city.defs.defendEventDefs.keys();
    if (attack.getInteger(ActivityKey::kAttr_State, 0) == 0 && !kinds.empty() &&
        now >= attack.getLong(ActivityKey::kAttr_StartTime, 0)) {
        const std::string& kind = oneOf(call.server.chance, kinds);
        attack.put(ActivityKey::kAttr_EventID, kind);
        attack.put(ActivityKey::kAttr_State, 1);
        attack.put(ActivityKey::kAttr_TriggerTime, now + city.defs.defendEventDefs[kind].countdownTime);
    } else if (kinds.empty()) {
        attack.put(ActivityKey::kAttr_StartTime, now + kDay);
    }
    city.save();
    return stateOf(attack);
}

Value triggerDefendEvent(Call& call) {
    City city(call);
    city.activityOf("defend_evt").put(ActivityKey::kAttr_StartTime, city.timeOf());
    city.save();
    return ok();
}

// Percent of the room for it, which is how clients count. The player keeps half of what he has.
std::int64_t drainOf(const City& city, const std::string& resource, std::int64_t wanted) {
    const Value stored = city.data->get(CityKey::kCityAttr_Resources);
    const std::int64_t initial = city.defs.resourceDefs[resource].initial, room = city.roomFor(resource),
                       there = stored.isObject() ? stored.object()->getLong(resource, initial) : initial;
    return room > 0 ? std::min(wanted, there * 50 / room) : 0;
}

// What each outcome takes and whom it hurts.
ArrayRef outcomesOf(const City& city, const std::string& kind, Chance& chance) {
    const ArrayRef outcomes = ASArray::make();
    const ZOL::DefendEventDef* event = city.defs.defendEventDefs.find(kind);
    if (!event) return outcomes;
    for (const ZOL::DefendEventOutcomeDef& outcome : event->outcomes) {
        const ObjectRef drained = ASObject::make(), hurt = ASObject::make();
        for (const auto& [resource, def] : city.defs.resourceDefs) {
            const std::int64_t drain = resource == "morale" ? 0 : drainOf(city, resource, outcome.resourceDrain);
            if (drain > 0) drained->put(resource, drain);
        }
        std::vector<std::string> ids;
        for (const Value& villager : *city.villagers)
            if (villager.object()->get(VillagerKey::kAttr_Activity).ToString().empty() &&
                villager.object()->getLong(VillagerKey::kAttr_DeathTime, 0) == 0)
                ids.push_back(villager.object()->get(VillagerKey::kRange_VillagerID).ToString());
        chance.shuffle(ids);
        ids.resize(std::min(ids.size(), static_cast<std::size_t>(std::max(0, outcome.villagerMaxNum))));
        for (const std::string& id : ids)
            hurt->put(id, chance.integer(outcome.villagerMinDamage, outcome.villagerMaxDamage + 1));
        outcomes->push(ASObject::make({{"res", drained}, {"v", hurt}}));
    }
    return outcomes;
}

Value beginPlayDefendEvent(Call& call) {
    City city(call);
    ASObject& attack = city.activityOf("defend_evt");
    step(attack, 1);
    attack.put(ActivityKey::kAttr_State, 2);
    attack.put(ActivityKey::kAttr_Outcomes,
               outcomesOf(city, attack.get(ActivityKey::kAttr_EventID).ToString(), call.server.chance));
    city.save();
    return ASObject::make({{"ret", "ok"}, {ActivityKey::kAttr_Outcomes, attack.get(ActivityKey::kAttr_Outcomes)}});
}

Value beginOutcomeDefendEvent(Call& call) {
    City city(call);
    ASObject& attack = city.activityOf("defend_evt");
    step(attack, 2);
    const ZOL::DefendEventDef* event =
        city.defs.defendEventDefs.find(attack.get(ActivityKey::kAttr_EventID).ToString());
    const std::int64_t chosen = call.number("outcome"), now = city.timeOf();
    attack.put(ActivityKey::kAttr_State, 3);
    attack.put(ActivityKey::kAttr_Outcome, static_cast<std::int32_t>(chosen));
    // One that an update has taken out changes nothing.
    const bool isKnown = event && chosen >= 0 && chosen < std::ssize(event->outcomes);
    const auto outcome = isKnown ? event->outcomes[static_cast<std::size_t>(chosen)] : ZOL::DefendEventOutcomeDef();
    for (const Value& entry : *city.activities) {
        ASObject& activity = *entry.object();
        const std::string kind = activity.get(ActivityKey::kAttr_Type).ToString();
        if (kind == "generation" && outcome.blockDuration > 0 && city.pause(activity, now))
            activity.put(ActivityKey::kAttr_ResumeTime, now + outcome.blockDuration);
        if (kind == "villager_gen" && outcome.killGateUnits && activity.get(ActivityKey::kAttr_GenVillagers).isArray())
            for (const Value& villager : *activity.get(ActivityKey::kAttr_GenVillagers).array())
                villager.object()->put(VillagerKey::kAttr_DeathTime, now);
    }
    city.save();
    return ok();
}

Value finishDefendEvent(Call& call) {
    City city(call);
    ASObject& attack = city.activityOf("defend_evt");
    step(attack, 3);
    const std::int64_t now = city.timeOf();
    const Value outcomes = attack.get(ActivityKey::kAttr_Outcomes);
    const std::int32_t chosen = attack.getInteger(ActivityKey::kAttr_Outcome, 0);
    if (outcomes.isArray() && chosen >= 0 && chosen < outcomes.array()->length()) {
        const Value hurt = outcomes.array()->get(chosen).object()->get("v");
        for (const Value& entry : *city.villagers) { // who was sent away since then is spared
            ASObject& villager = *entry.object();
            if (const std::int32_t damage =
                    hurt.object()->getInteger(villager.get(VillagerKey::kRange_VillagerID).ToString(), 0))
                city.setHealth(villager, city.healthOf(villager) - damage, now);
        }
    }
    for (const char* key : {ActivityKey::kAttr_Outcomes, ActivityKey::kAttr_Outcome, ActivityKey::kAttr_EventID,
                            ActivityKey::kAttr_TriggerTime})
        attack.delete_(key);
    attack.put(ActivityKey::kAttr_State, 0);
    attack.put(ActivityKey::kAttr_StartTime, now + kDay);
    city.takeResources(call.json("res"), now);
    city.save();
    return stateOf(attack);
}

// ---- calls for help: "revt" is the one that runs

bool isFilled(const ASObject& slot) { return slot.getInteger("progress", 0) >= slot.getInteger("reqCount", 0); }

ObjectRef eventOf(const ZOL::ReliefEventDef& def, std::int64_t endTime) {
    const ArrayRef slots = ASArray::make();
    for (const ZOL::ReliefSlot& slot : def.slots) {
        const ObjectRef record =
            ASObject::make({{"reqCount", slot.reqCount}, {"progress", 0}, {"currency", slot.currency.toASObject()}});
        if (!slot.item.empty()) record->put("item", slot.item);
        if (!slot.resource.empty()) record->put("resource", slot.resource);
        slots->push(record);
    }
    return ASObject::make(
        {{"name", def.name}, {"desc", def.desc}, {"endTime", endTime}, {"slots", slots}, {"rewardID", def.rewardID}});
}

// Ends the call that runs, and pays when all was given; else another one may come.
Value resolveReliefActivity(Call& call) {
    City city(call);
    ASObject& radio = city.activityOf("relief");
    const std::int64_t now = city.timeOf();
    const ObjectRef reply = ok().as<ObjectRef>();
    if (const Value running = radio.get(ActivityKey::kAttr_ReliefEvent); running.isObject()) {
        const ASObject& event = *running.object();
        const bool isAllGiven = std::ranges::all_of(*event.get("slots").array(),
                                                    [](const Value& slot) { return isFilled(*slot.object()); });
        if (!isAllGiven) city.await(event.getLong("endTime", 0));
        if (const auto reward = city.player.expandReward(event.get("rewardID").ToString()); reward && isAllGiven) {
            city.player.receive(reward->allRewards());
            reply->put("summary", reward->serialise());
        }
        radio.put(ActivityKey::kAttr_StartTime, event.getLong("endTime", 0) + 1);
        radio.delete_(ActivityKey::kAttr_ReliefEvent);
    } else {
        const ZOL::EventCycle window =
            ZOL::CityRules::currentReliefWindow(city.defs, radio.getLong(ActivityKey::kAttr_InitialTime, 0), now);
        const auto kinds = city.defs.reliefDefs.keys();
        if (!kinds.empty() && window.time != 0 && now >= radio.getLong(ActivityKey::kAttr_StartTime, 0)) {
            radio.put(ActivityKey::kAttr_ReliefEvent,
                      eventOf(city.defs.reliefDefs[oneOf(call.server.chance, kinds)], window.time + window.duration));
            reply->put("evt", radio.get(ActivityKey::kAttr_ReliefEvent));
        }
    }
    city.save();
    return reply;
}

Value fillReliefEvent(Call& call) {
    City city(call);
    const Value running = city.activityOf("relief").get(ActivityKey::kAttr_ReliefEvent);
    const std::int64_t place = call.number("slot"), count = call.number("count");
    const ASArray* slots = running.isObject() ? running.object()->get("slots").array() : nullptr;
    if (!slots || place < 0 || place >= slots->length()) throw Refused{"nobody asks for that"};
    ASObject& slot = *slots->get(static_cast<std::int32_t>(place)).object();
    const std::int32_t given = slot.getInteger("progress", 0);
    if (count < 0 || count > slot.getInteger("reqCount", 0) - given) throw Refused{"they don't need as much"};
    if (slot.hasOwnProperty("item")) {
        ZOL::CostSet things;
        things.items->put(slot.get("item").ToString(), count);
        city.player.pay(things);
    }
    city.takeResources(call.json("res"), city.timeOf());
    const bool wasFilled = isFilled(slot);
    slot.put("progress", given + static_cast<std::int32_t>(count));
    if (isFilled(slot) && !wasFilled) {
        ZOL::RewardSet thanks;
        thanks.cur = ZOLCore::CurrencySet::createFromObject(slot.get("currency").object());
        city.player.receive(thanks);
    }
    city.save();
    return ok();
}

} // namespace

const std::vector<Command> gateCommands = {
    {"activities/resolvevillagergen", true, resolveVillagerGen},
    {"activities/hirevillager", true, hireVillager},
    {"activities/beginvillagergentut", true, beginVillagerGenTut},
    {"activities/endvillagergentut", true, endVillagerGenTut},
    {"activities/resolvezombiespawn", true, resolveZombieSpawn},
    {"activities/killzombiespawn", true, killZombieSpawn},
    {"activities/beginzombiegentut", true, beginZombieGenTut},
    {"activities/endzombiegentut", true, endZombieGenTut},
    {"activities/resolvedefendevent", true, resolveDefendEvent},
    {"debug/triggerdefendevent", true, triggerDefendEvent},
    {"activities/beginplaydefendevent", true, beginPlayDefendEvent},
    {"activities/beginoutcomedefendevent", true, beginOutcomeDefendEvent},
    {"activities/finishdefendevent", true, finishDefendEvent},
    {"activities/resolvereliefactivity", true, resolveReliefActivity},
    {"activities/fillreliefevent", true, fillReliefEvent},
};

} // namespace localserver
