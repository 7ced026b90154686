#include "city/activities/ReliefActivity.h"

#include "city/defs/CityRules.h"
#include "city/state/CityContext.h"
#include "client/Shell.h"
#include "core/Reflect.h"
#include "net/ServerClock.h"
#include "player/Inventory.h"
#include "player/UserManager.h"

#include <algorithm>

namespace ZOL {

DESCRIBE(ReliefEvent, FIELD(name), FIELD(desc), FIELD(endTime), FIELD(slots), FIELD(rewardID));

static std::shared_ptr<ReliefEvent> readEvent(const Value& json) {
    if (!json.isObject()) return nullptr;
    const auto event = std::make_shared<ReliefEvent>();
    Json::reflectJson(*json.object(), *event);
    return event;
}

void ReliefActivity::setFromJSONObject(CityContext& city, const ActivityDef& activityDef, bool mapGUID,
                                       const ASObject& obj) {
    Activity::setFromJSONObject(city, activityDef, mapGUID, obj);
    initialTime = obj.getLong("iniT", 0);
    startTime = obj.getLong("staT", 0);
    evt = readEvent(obj.get("revt"));
}

void ReliefActivity::initLocal() { initialTime = startTime = ServerClock::getOffsetNowFrame(); }

// ---- when

EventCycle ReliefActivity::getCurrentEventCycle() const {
    return CityRules::currentReliefWindow(cityDefs(), initialTime, ServerClock::getOffsetNowFrame());
}

EventCycle ReliefActivity::getNextEventCycle(std::int64_t curTimeSecs) const {
    const EventCycle next = CityRules::nextReliefWindow(cityDefs(), initialTime, curTimeSecs);
    if (next.time == 0) Log::Error("Failed to get next event start");
    return next;
}

std::int64_t ReliefActivity::getFinishTimeSecs() const {
    if (evt) return evt->endTime;
    const std::int64_t now = ServerClock::getOffsetNowFrame();
    if (now < startTime || pendingEvtStart != 0) return 0;
    const EventCycle current = getCurrentEventCycle();
    return now >= current.time && now < current.time + current.duration ? now : getNextEventStart(now);
}

std::int64_t ReliefActivity::getTimeToNextReliefStart() const {
    const std::int64_t now = ServerClock::getOffsetNowFrame(), start = getNextEventStart(now);
    return start == 0 ? -1 : start - now;
}

std::int64_t ReliefActivity::getTimeToNextReliefFinish() const {
    const std::int64_t now = ServerClock::getOffsetNowFrame();
    const EventCycle window = evt ? getCurrentEventCycle() : getNextEventCycle(now);
    return window.time == 0 ? -1 : window.time + window.duration - now;
}

void ReliefActivity::update(std::int64_t curTimeSecs) {
    if (completing) return;
    const std::int64_t due = getFinishTimeSecs();
    if (due != 0 && curTimeSecs >= due) resolve(curTimeSecs);
}

// ---- asking and settling

void ReliefActivity::call(const char* command, const char* success, CallArgs args,
                          std::function<void(const Value&)> onSuccess) {
    args.insert(args.begin(), {"activityID", Value::box(id)});
    Gateway::instance()->callAsUser(
        command, std::move(args), whileAlive(this, [=, text = std::string(success)](GatewayCall&, const Value& result) {
            Log::Info(text + result.ToString());
            if (onSuccess) onSuccess(result);
            if (result.isObject() && result.object()->hasOwnProperty("fail"))
                Shell::onFatalError({.message = result.object()->get("fail").ToString(),
                                     .isRefusal = onSuccess != nullptr}); // else he has given something
        }));
}

DeferredPtr ReliefActivity::resolve(std::int64_t curTimeSecs) {
    const DeferredPtr done = Deferred::create();
    const std::int64_t due = getFinishTimeSecs();
    if (completing || due == 0 || (curTimeSecs < due && !allSlotsFilled())) return done->reject();
    Log::InfoFormat("Resolve relief activity called at {0} with evt {1}", curTimeSecs, evt ? evt->name : "");
    const std::shared_ptr<ReliefEvent> ending = std::exchange(evt, nullptr);
    if (ending) {
        startTime = ending->endTime + 1;
        context->pendingRewardCount++;
    } else {
        pendingEvtStart++;
    }
    completing = true;
    call("activities/resolveReliefActivity", "Relief resolve success: ", {{"time", curTimeSecs}},
         [=, this](const Value& result) { onReply(result, ending, done); });
    tellUpdated();
    return done;
}

void ReliefActivity::onReply(const Value& result, const std::shared_ptr<ReliefEvent>& ending, const DeferredPtr& done) {
    completing = false;
    const ObjectRef reply = result.isObject() ? result.as<ObjectRef>() : ASObject::make();
    if (reply->hasOwnProperty("fail")) return;
    if (ending) {
        reward(*reply, ending);
        if (done->isPending()) done->resolve();
    } else {
        pendingEvtStart--;
        evt = readEvent(reply->get("evt"));
        if (evt) context->dispatchEvent(ReliefActivityEvent(CityEvent::ACTIVITY_RELIEF_START, shared_from_this(), evt));
        if (done->isPending()) evt ? done->resolve() : done->reject();
    }
    tellUpdated();
}

void ReliefActivity::reward(const ASObject& reply, const std::shared_ptr<ReliefEvent>& ended) {
    if (const Value& summary = reply.get("summary"); summary.isObject()) {
        const RewardSummary rewards(summary.object());
        UserManager::instance()->applyRewardSummary(rewards, nullptr);
        context->dispatchEvent(ActivityRewardEvent(CityEvent::ACTIVITY_REWARD_RELIEF, shared_from_this(), rewards));
    }
    context->dispatchEvent(ReliefActivityEvent(CityEvent::ACTIVITY_RELIEF_END, shared_from_this(), ended));
    context->pendingRewardCount--;
}

// ---- helping

bool ReliefActivity::isSlotFilled(std::int32_t slotIdx) const {
    const auto place = static_cast<std::size_t>(slotIdx);
    return slotIdx >= 0 && evt && place < evt->slots.size() && evt->slots[place].progress >= evt->slots[place].reqCount;
}

bool ReliefActivity::allSlotsFilled() const {
    return evt && std::ranges::all_of(evt->slots, [](const ReliefSlot& s) { return s.progress >= s.reqCount; });
}

bool ReliefActivity::fillSlot(std::int32_t slotIdx, std::int32_t amount, std::optional<CurrencySet>& givenCurrency) {
    givenCurrency.reset();
    const auto refuse = [](const char* why) {
        Log::Warn(std::string("Failed to fill relief slot: ") + why);
        return false;
    };
    if (slotIdx < 0 || !evt || static_cast<std::size_t>(slotIdx) >= evt->slots.size()) return refuse("invalid index");
    ReliefSlot& slot = evt->slots[static_cast<std::size_t>(slotIdx)];
    const std::int64_t now = ServerClock::getOffsetNowFrame();
    Log::InfoFormat("Filling relief slot {0} ({1}) with amount {2} at time {3}", slotIdx, slot.ToString(), amount, now);
    if (amount < 0 || amount > slot.reqCount - slot.progress) return refuse("amount too large");
    const ObjectRef response = ASObject::make();
    if (!take(slot, amount, now, response.get()))
        return refuse(slot.item.empty() ? "could not remove resources" : "could not remove inventory");
    slot.progress += amount;
    if (slot.progress >= slot.reqCount && slot.currency.isNotZero()) {
        givenCurrency = slot.currency;
        context->doCurrencyTransaction(slot.currency, false);
    }
    call("activities/fillReliefEvent",
         "Slot fill success: ", {{"time", now}, {"slot", slotIdx}, {"count", amount}, {"res", response}}, {});
    return true;
}

bool ReliefActivity::take(const ReliefSlot& slot, std::int32_t amount, std::int64_t now, ASObject* resourceResponse) {
    if (!slot.item.empty()) return context->inventory().removeItem(slot.item, amount);
    if (slot.resource.empty()) return true;
    if (context->cityData.resources[slot.resource] < amount) return false;
    context->addCityResource(slot.resource, -amount, now, false, false, resourceResponse);
    return true;
}

} // namespace ZOL
