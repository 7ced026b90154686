// How each change is paid for and told to the server.
#include "city/state/CityContext.h"

#include "city/state/CityLinks.h"
#include "client/Shell.h"
#include "player/Inventory.h"
#include "player/UserManager.h"

#include <algorithm>

namespace ZOL {

namespace {

// What begins or ends because time has passed. Nobody has pressed anything, and each start tells it again.
bool isToldByItself(const GatewayCall& call) {
    constexpr std::string_view kCommands[] = {"activities/beginOutcomeDefendEvent",
                                              "activities/beginPlayDefendEvent",
                                              "activities/finishDefendEvent",
                                              "activities/resolveActionActivity2",
                                              "activities/resolveDefendEvent",
                                              "activities/resolveVillagerGen",
                                              "activities/resolveZombieSpawn",
                                              "activities/resumeGeneration"};
    const bool isPaid = !call.getArgSlow("cost").isNull(); // the player wants it at once
    return !isPaid && std::ranges::find(kCommands, call.command) != std::end(kCommands);
}

Gateway::CompleteCallback onSuccess(std::string text, CityContext::OnReply onReply) {
    return [text = std::move(text), onReply = std::move(onReply)](GatewayCall& call, const Value& result) {
        Log::Info(text + result.ToString());
        const ObjectRef reply = result.isObject() ? result.as<ObjectRef>() : ASObject::make();
        if (reply->hasOwnProperty("fail"))
            Shell::onFatalError({.message = reply->get("fail").ToString(), .isRefusal = isToldByItself(call)});
        else if (onReply)
            onReply(*reply);
    };
}

} // namespace

void CityContext::send(const CityCommand& command, CallArgs args, std::vector<SGuid> guids, OnReply onReply) {
    if (onReply) onReply = whileAlive(this, std::move(onReply));
    gatewayCall(
        command.name, std::move(args), onSuccess(command.success, std::move(onReply)),
        [text = std::string(command.failure), isError = command.failureIsError](GatewayCall&, const Value& result) {
            isError ? Log::Error(text + result.ToString()) : Log::Info(text + result.ToString());
        },
        std::move(guids));
}

void CityContext::gatewayCall(std::string command, CallArgs args, Gateway::CompleteCallback onSuccess,
                              Gateway::CompleteCallback onFail, std::vector<SGuid> guids) {
    _sendVillagersHealth(true);
    _sendUnitPower(true);
    Gateway::instance()->callAsUser(std::move(command), std::move(args), std::move(onSuccess), std::move(onFail),
                                    std::move(guids));
}

// One that is on its way needn't be answered before the next.
void CityContext::sendBatch(const CityCommand& command, CallArgs args, std::int32_t CityContext::*inProgress) {
    (this->*inProgress)++;
    auto through = whileAlive(this, [this, inProgress] { (this->*inProgress)--; });
    Gateway::instance()->callAsUser(
        command.name, std::move(args),
        [through, log = onSuccess(command.success, {})](GatewayCall& call, const Value& result) mutable {
            through();
            log(call, result);
        },
        [through, text = std::string(command.failure)](GatewayCall&, const Value& result) mutable {
            through();
            Log::Info(text + result.ToString());
        });
}

PromisePtr CityContext::buy(const CostSet& cost, std::function<Value()> refusal, std::function<bool()> apply) {
    const DeferredPtr done = Deferred::create();
    const auto refuse = [refusal = std::move(refusal)] { return refusal ? refusal() : Value(); };
    if (const Value why = refuse(); !why.isNull()) return done->reject(why);
    const auto paid = [=, this] {
        const Value why = refuse();
        if (why.isNull() && apply()) {
            done->resolve();
            return;
        }
        user->doCurrencyTransaction(cost.cur, false, false);
        for (const auto& [item, count] : *cost.items)
            inventory().addItem(item, cost.items->getLong(item, 0), false, false, true);
        done->reject(why);
    };
    user->doCostSetTransaction(cost)->then(whileAlive(this, paid),
                                           [done] { done->reject(CityActionResult::CostFailed); });
    return done;
}

void CityContext::earnSoftCurrency(std::int64_t amount, const VillagerPtr& villager, const CityUnitPtr& unit) {
    if (amount == 0) return;
    Log::Info("Adding " + std::to_string(amount) + " softC");
    CurrencySet earned;
    earned.setCurrency(CurrencySet::CurrencyType::cSoftC, amount);
    doCurrencyTransaction(earned, false);
    dispatchEvent(CityResourceCollectedEvent(CityEvent::UNIT_RESOURCE_COLLECTED, villager, unit,
                                             unit ? unit->unitGUID : SGuid(), "cSoftC", amount, 0));
}

void CityContext::playSound(const std::string& name) {
    if (!name.empty()) CityLinks::playSound(name);
}

} // namespace ZOL
