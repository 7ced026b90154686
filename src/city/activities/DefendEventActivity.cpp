/*
 * Runs the attack on the city as a cycle of states: Inactive until startTime, Triggered until
 * triggerTime, then Running, Outcome and Inactive again. doResolve moves the first two on by the
 * clock; the begin and finish methods do the rest, and each checks the state it starts from. The
 * server names the event and its times, and its reply to the begin of play brings the list that
 * `outcome` is an index into. finishDefendEvent applies the chosen entry and keeps it for the
 * getLast methods.
 */
#include "city/activities/DefendEventActivity.h"

#include "city/activities/VillagerGenActivity.h"
#include "city/state/CityContext.h"
#include "defs/ConditionScopes.h"
#include "net/ServerClock.h"
#include "player/UserManager.h"
#include "tutorials/model/TutorialManager.h"

#include <algorithm>

namespace ZOL {

namespace {

// awaitsOutcomes finds the pending call by kBeginPlay, so the sender must use the same name.
constexpr const char *kFailure = "Defend event fail: ", *kBeginPlay = "activities/beginPlayDefendEvent";

// A null parent gives null, as does a value that is no object, so lookups can be chained without a
// check between them.
const ASObject* objectIn(const ASObject* parent, std::string_view key) {
    return parent && parent->get(key).isObject() ? parent->get(key).object() : nullptr;
}

const DefendEventOutcomeDef* outcomeOf(const DefendEventDef* event, std::int32_t outcome) {
    const auto place = static_cast<std::size_t>(outcome);
    // The sign is tested on the signed value, because a negative outcome turns into a huge size_t.
    // The event is tested before its outcomes are read.
    return event && outcome >= 0 && place < event->outcomes.size() ? &event->outcomes[place] : nullptr;
}

} // namespace

void DefendEventActivity::setFromJSONObject(CityContext& city, const ActivityDef& activityDef, bool mapGUID,
                                            const ASObject& obj) {
    PersistentActivity::setFromJSONObject(city, activityDef, mapGUID, obj);
    triggerTime = obj.getLong("trgT", 0);
    state = obj.getInteger("ste", 0);
    eventId = obj.get("eID").ToString();
    if (const Value& list = obj.get("otcs"); list.isArray()) outcomes = list.as<ArrayRef>();
    outcome = obj.getInteger("otc", 0);
    Log::InfoFormat("Defend event serialized with state={0}, startTime={1}, triggerTime={2}, outcomes={3}", state,
                    startTime, triggerTime, outcomes != nullptr);
}

void DefendEventActivity::tell(const char* eventName, const DefendEventDef* event) {
    context->dispatchEvent(DefendActivityEvent(eventName, shared_from_this(), event));
}

// ---- what and when

const DefendEventDef* DefendEventActivity::getEventDef() const {
    const DefendEventDef* event = cityDefs().defendEventDefs.find(eventId);
    if (!event) Log::Error("Missing or invalid defend event");
    return event;
}

const DefendEventOutcomeDef* DefendEventActivity::getOutcomeDef() const {
    const DefendEventOutcomeDef* found = outcomeOf(cityDefs().defendEventDefs.find(eventId), outcome);
    if (!found) Log::Error("Missing or invalid outcome");
    return found;
}

// When the clock takes the next step. 0 means that none is set: the event is paused, being played
// or showing its outcome.
std::int64_t DefendEventActivity::getFinishTimeSecs() const {
    if (paused) return 0;
    if (state == kDefendEventState_Inactive) // no attack during a tutorial
        return !TutorialManager::instance()->activeTutorial ? startTime : 0;
    return state == kDefendEventState_Triggered ? triggerTime : 0;
}

std::int64_t DefendEventActivity::getCountdownTime() const {
    // A triggerTime of 500 gives 20 at 480 and 0 from 500 on. A triggerTime of 0 means that none
    // is set.
    return triggerTime == 0 ? 0 : std::max<std::int64_t>(0, triggerTime - ServerClock::getOffsetNowFrame());
}

std::int64_t DefendEventActivity::getTimeToNextDefendStart() const {
    const std::int64_t now = ServerClock::getOffsetNowFrame();
    // -1 stands for no start in sight, as 0 is a real answer: it starts this very second.
    if (state != kDefendEventState_Inactive || startTime < now || !_isNextConditionMet()) return -1;
    return startTime - now;
}

std::int64_t DefendEventActivity::getTimeToNextDefendFinish() const {
    const std::int64_t now = ServerClock::getOffsetNowFrame();
    return state != kDefendEventState_Triggered || triggerTime < now ? -1 : triggerTime - now;
}

bool DefendEventActivity::_isNextConditionMet() const {
    const auto isMet = [](const ConditionChecksTest& test) {
        // Only tests for a cookie are really checked here; conditions of other types count as met.
        const bool asksForCookie = std::string_view(test.type) == ConditionChecks::kValueCompareTest &&
                                   std::string_view(test.scope) == ConditionChecks::kScopeCookies &&
                                   std::string_view(test.cond) == "containsKey";
        return !asksForCookie || UserManager::user->hasCookie(test.val.ToString());
    };
    // One event whose conditions are all met is enough, and an event without conditions passes
    // too.
    for (const auto& [id, event] : cityDefs().defendEventDefs)
        if (std::ranges::all_of(event.conditions, isMet)) return true;
    return false;
}

// ---- the steps

void DefendEventActivity::doResolve(std::int64_t curTimeSecs) {
    if (state == kDefendEventState_Inactive && curTimeSecs >= startTime) {
        Log::Info("Defend event resolve");
        // With 0 here, getFinishTimeSecs and getTimeToNextDefendStart have no start to report
        // until the reply brings a new time.
        startTime = 0;
        send({"activities/resolveDefendEvent", "Defend Event resolve call: ", kFailure, true}, {{"time", curTimeSecs}},
             {}, [this](const ASObject& reply) {
                 startTime = reply.getLong("staT", 0);
                 triggerTime = reply.getLong("trgT", 0);
                 state = reply.getInteger("ste", 0);
                 eventId = reply.get("eID").ToString();
                 // The server may answer with another state. The times it sent are kept, but no
                 // countdown is announced.
                 if (state != kDefendEventState_Triggered) return;
                 Log::Info("Defend event countdown started for " + eventId);
                 tell(CityEvent::ACTIVITY_DEFEND_TRIGGER_COUNTDOWN, getEventDef());
             });
    } else if (state == kDefendEventState_Triggered && curTimeSecs >= triggerTime) {
        Log::Info("Defend event last chance");
        // Nobody has begun the battle in time, so it begins by itself. Listeners to the last
        // chance already find the state Running.
        beginPlayDefendEvent();
        tell(CityEvent::ACTIVITY_DEFEND_LAST_CHANCE, getEventDef());
    }
}

void DefendEventActivity::beginPlayDefendEvent() {
    // A second call while the battle runs is ignored without an error; other wrong states are
    // logged.
    if (state == kDefendEventState_Running) return;
    if (state != kDefendEventState_Triggered)
        return Log::Error("beginPlayDefendEvent called from wrong state " + std::to_string(state));
    Log::Info("Running defend event");
    // The state changes before the server has answered, so an event can be Running without
    // outcomes. awaitsOutcomes covers that gap.
    state = kDefendEventState_Running;
    send({kBeginPlay, "Defend Event begin play call: ", kFailure, true}, {{"time", ServerClock::getOffsetNowFrame()}},
         {}, [this](const ASObject& reply) {
             // A reply without a list clears the outcomes, so none from before can be taken for
             // this battle's.
             outcomes = reply.get("otcs").isArray() ? reply.get("otcs").as<ArrayRef>() : nullptr;
         });
}

bool DefendEventActivity::awaitsOutcomes() const {
    // Looks at the pending call and not just at the missing outcomes: once the call is through,
    // there is nothing left to wait for.
    return !canBeginOutcome() && Gateway::instance()->hasPendingCalls(kBeginPlay);
}

void DefendEventActivity::beginOutcomeDefendEvent() {
    if (state != kDefendEventState_Running)
        return Log::Error("beginOutcomeDefendEvent called from wrong state " + std::to_string(state));
    if (!outcomes) Log::Error("Calling beginOutcomeDefendEvent too early!");
    Log::Info("Defend event completed with outcome " + std::to_string(outcome));
    state = kDefendEventState_Outcome;
    const std::int64_t now = ServerClock::getOffsetNowFrame();
    // May be null for an unknown event or index. The kills and the block are skipped then, but the
    // state and the server's call go ahead.
    const DefendEventOutcomeDef* chosen = getOutcomeDef();
    // A block from before the battle would refuse this one. The server hears of its rush before all stand still: else
    // that would have to wait until they work again.
    if (chosen && chosen->blockDuration > 0)
        while (context->endBlockMode()) {
        }
    send({"activities/beginOutcomeDefendEvent", "Defend Event begin outcome call: ", kFailure, true},
         {{"outcome", outcome}, {"time", now}});
    if (chosen) {
        if (const auto gate = context->findActivityOfType<VillagerGenActivity>(); gate && chosen->killGateUnits)
            gate->killGateVillagers();
        if (chosen->blockDuration > 0) {
            Log::InfoFormat("DefendEvent start blockTime from {0} to {1}", now, now + chosen->blockDuration);
            // The block ends at a point in time, not after a span: begun at 1000 with a
            // blockDuration of 300, it lasts until 1300.
            context->startBlockMode(CityBlockMode::DefendEventOutcome, now + chosen->blockDuration);
        }
    }
    tell(CityEvent::ACTIVITY_DEFEND_OUTCOME_BEGIN, getEventDef());
}

void DefendEventActivity::finishDefendEvent() {
    if (state != kDefendEventState_Outcome)
        return Log::Error("finishDefendEvent called from wrong state " + std::to_string(state));
    Log::Info("Defend event finished");
    const ObjectRef response = ASObject::make();
    // Has to run before `outcome` and `outcomes` are reset below, since it reads both.
    applyOutcome(response.get());
    // Kept apart because the reply to the next resolve overwrites eventId, while the getLast
    // methods still have to answer for this event.
    lastEvent = getEventDef();
    lastOutcome = std::exchange(outcome, 0);
    state = kDefendEventState_Inactive;
    outcomes = nullptr;
    send({"activities/finishDefendEvent", "Defend Event finish call: ", kFailure, true},
         {{"res", response}, {"time", ServerClock::getOffsetNowFrame()}}, {},
         [this](const ASObject& reply) { startTime = reply.getLong("staT", 0); });
    tell(CityEvent::ACTIVITY_DEFEND_OUTCOME_END, lastEvent);
}

void DefendEventActivity::debugTriggerEvent() {
    if (state != kDefendEventState_Inactive)
        return Log::Warn("debugTriggerEvent cannot be run due to state " + std::to_string(state));
    // A start of now makes the first branch of doResolve due without any wait.
    startTime = ServerClock::getOffsetNowFrame();
    context->gatewayCall("debug/triggerDefendEvent", {{"activityID", Value::box(id)}, {"time", startTime}});
}

// ---- outcomes

const ASObject* DefendEventActivity::outcomeData() const {
    // No list, an index off either end and an entry that is no object all come out as null, which
    // callers take as nothing to apply.
    if (!outcomes || outcome < 0 || outcome >= outcomes->length() || !outcomes->get(outcome).isObject()) return nullptr;
    return outcomes->get(outcome).object();
}

void DefendEventActivity::applyOutcome(ASObject* resourceResponse) {
    const ASObject* data = outcomeData();
    // A reference of its own keeps the entry alive after finishDefendEvent drops the list. Without
    // data it becomes null, so the getLast methods don't show an older battle.
    lastOutcomeData = data ? outcomes->get(outcome).as<ObjectRef>() : nullptr;
    if (!data) Log::Error("There is nothing for outcome " + std::to_string(outcome));
    const std::int64_t now = ServerClock::getOffsetNowFrame();
    if (const ASObject* drain = objectIn(data, "res")) {
        const ResourceMap maxes = context->getResourceMaxes();
        ResourceMap changes;
        // The loss is a percentage of the maximum, not of what is in stock: with a maximum of 500
        // and a value of 30, the change is 500 * -30 / 100 = -150.
        for (const auto& [resource, percent] : *drain)
            changes.put(std::string(resource), maxes[resource] * -drain->getLong(resource, 0) / 100);
        context->addCityResources(changes, 1, now, false, false, resourceResponse);
    }
    if (const ASObject* hurt = objectIn(data, "v"))
        for (const auto& [villagerID, amount] : *hurt) {
            const VillagerPtr villager = context->getVillager(SGuid::fromKey(villagerID));
            // An id that the city doesn't know is passed over, and the others still take their
            // damage.
            if (!villager) continue;
            const std::int32_t damage = hurt->getInteger(villagerID, 0);
            Log::Info("Damaging villager " + villager->id.ToString() + " for " + std::to_string(damage));
            villager->addHealth(-damage, now);
        }
}

// Compares the damage with the villager's present health, so it must be asked before applyOutcome
// takes that damage off. At a health of 40, damage of 40 kills, 39 hurts and 0 leaves him unhurt.
DefendEventActivity::VillagerOutcome DefendEventActivity::getVillagerOutcome(const Villager& villager) const {
    if (!outcomes || eventId.empty()) {
        Log::Error("Missing or invalid outcome");
        return VillagerOutcome::Unhurt;
    }
    const ASObject* hurt = objectIn(outcomeData(), "v");
    // A villager who isn't in the list has a damage of 0.
    const std::int32_t damage = hurt ? hurt->getInteger(villager.id.ToString(), 0) : 0;
    if (damage < 1) return VillagerOutcome::Unhurt;
    return damage >= villager.health ? VillagerOutcome::Killed : VillagerOutcome::Hurt;
}

const DefendEventOutcomeDef* DefendEventActivity::getLastOutcomeDef() const {
    return outcomeOf(lastEvent, lastOutcome);
}

// Gives the percentages as they came, not the amounts taken. Empty when there is no data or
// nothing was drained.
ASMap<std::string, std::int32_t> DefendEventActivity::getLastOutcomeResourceDrain() const {
    ASMap<std::string, std::int32_t> drain;
    if (const ASObject* drained = objectIn(lastOutcomeData.get(), "res"))
        for (const auto& [resource, percent] : *drained)
            drain.put(std::string(resource), drained->getInteger(resource, 0));
    return drain;
}

// Villagers are looked up anew on each call, so one whom the city no longer has drops out of the
// list.
std::vector<std::pair<VillagerPtr, std::int32_t>> DefendEventActivity::getLastOutcomeVillagersHurtMap() const {
    std::vector<std::pair<VillagerPtr, std::int32_t>> hurt;
    if (const ASObject* damages = objectIn(lastOutcomeData.get(), "v"))
        for (const auto& [villagerID, damage] : *damages)
            if (const VillagerPtr villager = context->getVillager(SGuid::fromKey(villagerID)))
                hurt.emplace_back(villager, damages->getInteger(villagerID, 0));
    return hurt;
}

// `dead` picks the group: true counts the dead, false those hurt but alive. isDead is asked at the
// time of the call, so the numbers can change if a villager's state does.
std::int32_t DefendEventActivity::getLastOutcomeVillagersNumHurt(bool dead) const {
    return static_cast<std::int32_t>(std::ranges::count_if(
        getLastOutcomeVillagersHurtMap(), [dead](const auto& entry) { return entry.first->isDead() == dead; }));
}

} // namespace ZOL
