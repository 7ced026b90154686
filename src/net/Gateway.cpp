#include "net/Gateway.h"

#include "client/Shell.h"
#include "core/Date.h"
#include "core/Json.h"
#include "core/Log.h"
#include "core/Secrets.h"
#include "core/Strings.h"
#include "core/Util.h"
#include "platform/engine/Preferences.h"

#include <algorithm>

namespace ZOL {

namespace Preferences = engine::Preferences;

namespace {

constexpr const char* kUnanswered = "unanswered"; // bodies of requests, one a line, in their order
// On how many days the server has failed on them, and the latest of these days.
constexpr const char *kFailedDays = "unansweredFailedDays", *kLastFailed = "unansweredLastFailed";
// Most faults of a server are mended within a weekend. Whoever is kept out for longer would rather lose a request.
constexpr int kMostFailedDays = 4;

// Instead of what was kept before.
void keep(const std::string& bodies) {
    for (const char* key : {kUnanswered, kFailedDays, kLastFailed}) Preferences::remove(key);
    if (!bodies.empty()) Preferences::set(kUnanswered, bodies);
}

bool isWork(const GatewayCallPtr& call) {
    constexpr std::string_view kChat[] = {"clans/getClanMessages", "user/sessionCheck", "friends/getSocialMessages"};
    return !call->isBackground && std::ranges::find(kChat, call->command) == std::end(kChat);
}

bool isBeginningOfFight(const GatewayCallPtr& call) {
    return call->command == "battle/startBattle" || call->command == "shooter/startShoot";
}

bool isEndOfFight(const GatewayCallPtr& call) {
    constexpr std::string_view kEnds[] = {"battle/endCABattle", "shooter/endShoot", "shooter/forfeitShoot"};
    return std::ranges::find(kEnds, call->command) != std::end(kEnds);
}

bool isWorthKeeping(const GatewayCallPtr& call) { return isWork(call) && !isBeginningOfFight(call); }

bool isMaintenance(const Value& reply) { return reply.isObject() && reply.object()->hasOwnProperty("maintain"); }

bool says(const GatewayCall& call, const char* status) {
    return call.loader->lastError().find(std::string("returned error: ") + status) != std::string::npos;
}

// If it came again with each start, nobody could log in any more. What else is said instead of an answer (403, 404,
// 502) can be about the way there.
bool isTooLong(const GatewayCall& call) { return says(call, "413"); }

// There is an answer, but none that can be used. The game's server says 503 when it is busy or starts anew, others say
// 429, and 408 is about a slow line.
bool hasServerFailed(const GatewayCall& call) {
    const bool isPassing = says(call, "503") || says(call, "429") || says(call, "408");
    return call.loader->bytes() || (says(call, "") && !isPassing);
}

} // namespace

GatewayCallPtr Gateway::call(std::string command, CallArgs args, CompleteCallback onSuccess, CompleteCallback onFail,
                             std::vector<SGuid> guids, GatewayCall::CollateCallback tryCollate) {
    const auto call = std::make_shared<GatewayCall>(std::move(command), std::move(args));
    call->onSuccess = std::move(onSuccess);
    call->onFail = std::move(onFail);
    call->guids = std::move(guids);
    call->tryCollate = std::move(tryCollate);
    return callSession(call);
}

GatewayCallPtr Gateway::callAsUser(std::string command, CallArgs args, CompleteCallback onSuccess,
                                   CompleteCallback onFail, std::vector<SGuid> guids,
                                   GatewayCall::CollateCallback tryCollate) {
    args.insert(args.begin(), {"userID", _userID});
    return call(std::move(command), std::move(args), std::move(onSuccess), std::move(onFail), std::move(guids),
                std::move(tryCollate));
}

GatewayCallPtr Gateway::callBackground(std::string command, CallArgs args, CompleteCallback onSuccess,
                                       CompleteCallback onFail) {
    const auto call = std::make_shared<GatewayCall>(std::move(command), std::move(args));
    call->onSuccess = std::move(onSuccess);
    call->onFail = std::move(onFail);
    call->isBackground = true;
    return callSession(call);
}

GatewayCallPtr Gateway::callSession(GatewayCallPtr call) {
    if (_discardingCalls) {
        Log::Warn("Discarding gateway call " + call->command);
        return nullptr;
    }
    call->logFatal = _logFatalOnError;
    (call->isBackground ? _bkQueue : _opQueue).push_back(call);
    startServerOp();
    return call;
}

void Gateway::callDirect(std::string command, CallArgs args, CompleteCallback onSuccess, CompleteCallback onFail) {
    const auto call = std::make_shared<GatewayCall>(std::move(command), std::move(args));
    call->onSuccess = std::move(onSuccess);
    call->onFail = std::move(onFail);
    call->logFatal = _logFatalOnError;
    call->direct = true;
    call->begin();
}

// ---- batches

void Gateway::startServerOp() {
    if (_queueOpInProgress || (_opQueue.empty() && _bkQueue.empty())) return;
    if (!hasSession() && sendKept()) return;
    if (_opQueue.empty()) {
        _opQueue.push_back(_bkQueue.front());
        _bkQueue.pop_front();
    }
    _collateCalls(_opQueue);
    _queueOpInProgress = true;
    const std::string cookie = _opQueue.back()->sessionCookie;
    _curQueue = std::exchange(_opQueue, {});
    std::ranges::move(_bkQueue, std::back_inserter(_curQueue));
    _bkQueue.clear();
    _curBatchCall = sendBatch(_curQueue, cookie);
}

void Gateway::_collateCalls(Calls& calls) {
    for (std::size_t i = 0; i < calls.size(); i++) {
        while (i + 1 < calls.size() && calls[i]->tryCollate && calls[i]->tryCollate(*calls[i], *calls[i + 1]))
            calls.erase(calls.begin() + std::ptrdiff_t(i) + 1);
    }
}

CallArgs Gateway::batchArgs(const Calls& calls) {
    ArrayRef list = ASArray::make();
    ObjectRef unresolved = ASObject::make(); // type → client ids that the server hasn't named yet
    for (const GatewayCallPtr& call : calls) {
        ObjectRef params = ASObject::make();
        for (const auto& [name, value] : call->args) params->put(name, ASArray::make({_objToString(value)}));
        const std::vector<std::string_view> path = Strings::split(call->command, '/');
        list->push(ASObject::make(
            {{"endpoint", path[0]}, {"method", path.size() > 1 ? path[1] : std::string_view("")}, {"params", params}}));

        for (const SGuid& guid : call->guids) {
            if (guid.hasServerGuid()) continue;
            if (!unresolved->hasOwnProperty(guid.getGUIDType())) unresolved->put(guid.getGUIDType(), ASArray::make());
            ASArray& ids = *unresolved->get(guid.getGUIDType()).array();
            if (!ids.contains(guid.clientGuid())) ids.push(guid.clientGuid());
        }
    }
    return {{"calls", Json::encode(list)}, {"guids", Json::encode(unresolved)}};
}

GatewayCallPtr Gateway::sendBatch(const Calls& calls, const std::string& sessionCookie) {
    std::string log = "Batch Call:\n";
    for (std::size_t i = 0; i < calls.size(); i++) {
        _recentCalls[_recentCallIdx].setFromCall(*calls[i]);
        _recentCallIdx = (_recentCallIdx + 1) % kRecentCallSize;
        log += std::to_string(i + 1) + '/' + std::to_string(calls.size()) + ": '" + calls[i]->command + "'\n";
    }

    const auto batch = std::make_shared<GatewayCall>("batch", batchArgs(calls));
    batch->sessionCookie = sessionCookie;
    batch->logFatal = _logFatalOnError;
    batch->onSuccess = [this](GatewayCall& call, const Value& result) { onBatchCallSuccess(call, result); };
    batch->onFail = [this](GatewayCall& call, const Value& result) { onBatchCallFail(call, result); };
    batch->begin();
    Log::Info(log);
    return batch;
}

void Gateway::removeCurServerOp() {
    _curQueue.clear();
    _queueOpInProgress = false;
    _curBatchCall = nullptr;
    if (hasSession() && _opQueue.empty()) keep({});
}

void Gateway::OnLoaded(GatewayCall& call, const Value& result) {
    if (call.flushed) return;
    if (!isMaintenance(result)) noteAnswer(call);
    if (call.onSuccess) call.onSuccess(call, result);
    call.successful = true;
    if (call.direct || call.flushed) return;
    removeCurServerOp();
    startServerOp();
}

void Gateway::OnLoadFailed(GatewayCall& call, const GatewayCall::Reply& reply) {
    if (!reply.hadError && !call.flushed && !passOver(call)) {
        if (!reply.fault.empty()) {
            Shell::onFatalError({reply.fault});
        } else {
            if (isTooLong(call)) noteAnswer(call);
            Shell::onFatalError({.message = "Failed to connect to server.\nPlease try again in a few minutes.",
                                 .showRestart = true,
                                 .title = "No connection"});
        }
    }
    if (call.flushed) return;
    if (call.onFail) call.onFail(call, reply.result);
    if (call.direct || call.flushed) return;
    removeCurServerOp();
    startServerOp();
}

// ---- stopping

void Gateway::_cancelCallResponses(Calls& calls) {
    while (!calls.empty()) {
        const GatewayCallPtr call = calls.front();
        calls.pop_front();
        call->cancelResponse();
    }
}

void Gateway::discardAllCalls() {
    keepUnanswered();
    _discardingCalls = true;
    if (_curBatchCall) std::exchange(_curBatchCall, nullptr)->cancelResponse();
    _cancelCallResponses(_curQueue);
    _cancelCallResponses(_bkQueue);
    _cancelCallResponses(_opQueue);
    _queueOpInProgress = false;
}

void Gateway::flushAllCallsOnExit() {
    if (_curBatchCall) std::exchange(_curBatchCall, nullptr)->cancelResponse();
    _cancelCallResponses(_curQueue);
    _queueOpInProgress = false;

    _collateCalls(_opQueue);
    Calls last = std::exchange(_opQueue, {});
    std::ranges::move(std::exchange(_bkQueue, {}), std::back_inserter(last));
    if (last.empty()) return;
    const auto withCookie = std::ranges::find_if(last, [](const auto& call) { return !call->sessionCookie.empty(); });
    const std::string cookie = withCookie == last.end() ? "" : (*withCookie)->sessionCookie;
    for (const GatewayCallPtr& call : last) call->cancelResponse();
    sendBatch(last, cookie)->flushed = true;
}

// ---- what outlives the game in progress

void Gateway::keepUnanswered() {
    if (_discardingCalls || !hasSession()) return; // what was kept before has still to be sent
    // A fight that isn't over ends with the game: nobody pays for it then.
    Calls waiting = _opQueue;
    if (std::ranges::none_of(waiting, isEndOfFight)) std::erase_if(waiting, isBeginningOfFight);
    std::string bodies;
    if (std::ranges::any_of(_curQueue, isWorthKeeping) || std::ranges::any_of(waiting, isWorthKeeping)) {
        if (_curBatchCall && !_curBatchCall->body.empty()) bodies.append(textOf(_curBatchCall->body)) += '\n';
        if (!waiting.empty()) bodies += GatewayCall::buildPostString(batchArgs(waiting)) + '\n';
    }
    keep(bodies);
    Preferences::save();
}

// The login would end the session that they belong to.
bool Gateway::sendKept() {
    const std::string bodies = Preferences::getText(kUnanswered);
    const std::vector<std::string_view> lines = Strings::split(bodies, '\n'); // the last one is empty
    if (_passedOver + 1 >= std::ssize(lines)) return false;
    _queueOpInProgress = true;
    _curBatchCall = std::make_shared<GatewayCall>("batch");
    _curBatchCall->body = Util::StringToByteArray(lines[std::size_t(_passedOver)]);
    _curBatchCall->onSuccess = [](GatewayCall&, const Value& reply) {
        if (isMaintenance(reply)) GatewayCall::_getServerResultData(reply);
    };
    _curBatchCall->begin();
    return true;
}

void Gateway::noteAnswer(GatewayCall& call) {
    const std::string bodies = Preferences::getText(kUnanswered);
    const std::size_t at = call.body.empty() ? bodies.npos : bodies.find(textOf(call.body));
    if (at != bodies.npos) {
        keep(bodies.substr(at + call.body.size() + 1)); // nor do those before it: the server takes no older ones now
        _passedOver = 0;
    }
    call.body.clear();
}

// If the server always fails on a kept request, its player could never log in again. So after some days the next one
// goes first. It's lost only when that or the login is answered: a server that fails on all of them costs nothing.
bool Gateway::passOver(const GatewayCall& call) {
    const std::string_view body = textOf(call.body);
    const bool isKept = !hasSession() && !body.empty() && Preferences::getText(kUnanswered).find(body) != body.npos;
    if (!isKept || !hasServerFailed(call)) return false;
    // However far the phone's clock jumps, that is one day at most. When it has been set back, the next day counts.
    const int today = int(Date::currentTimeSecs() / 86'400);
    const int days = Preferences::getInt(kFailedDays) + (today > Preferences::getInt(kLastFailed));
    Preferences::set(kFailedDays, days);
    Preferences::set(kLastFailed, today);
    if (days < kMostFailedDays) return false;
    _passedOver++;
    constexpr std::size_t kShown = 500;
    const std::string report =
        "The game starts without the answer to a request on which the server has failed for days: " +
        maskSecrets(body).substr(0, kShown);
    Log::Error(report);
    logError(report, "");
    return true;
}

// ---- what is on its way

bool Gateway::hasPendingCalls(std::string_view command) const {
    const auto isMeant = [command](const auto& call) { return command.empty() || call->command == command; };
    return std::ranges::any_of(_curQueue, isMeant) || std::ranges::any_of(_opQueue, isMeant);
}

int Gateway::pendingCount() const { return int(_opQueue.size() + _curQueue.size() + _bkQueue.size()); }

int Gateway::numPendingSuccessCalls(std::string_view command) const {
    const auto isMeant = [command](const auto& call) { return call->command == command && !call->successful; };
    return int(std::ranges::count_if(_curQueue, isMeant) + std::ranges::count_if(_opQueue, isMeant));
}

bool Gateway::hasNonChatPendingCalls() const {
    return std::ranges::any_of(_curQueue, isWork) || std::ranges::any_of(_opQueue, isWork);
}

} // namespace ZOL
