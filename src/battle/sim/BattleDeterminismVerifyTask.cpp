#include "battle/sim/BattleDeterminismVerifyTask.h"

#include "core/Log.h"

namespace ZOLBattle {

void BattleDeterminismVerifyTask::init(BattleSim& sim, bool isAttacker, OnComplete onComplete,
                                       const CallServer& callServer) {
    _onComplete = std::move(onComplete);
    _snapshot = std::make_unique<DeterminismSnapshot>(sim);
    callServer(sim, isAttacker);
}

void BattleDeterminismVerifyTask::exec(std::stop_token stop) {
    std::string localRes;
    try {
        localRes = _snapshot->verify();
    } catch (const std::exception& error) {
        localRes = std::string("failed: ") + error.what() + ", ";
    }
    _snapshot = nullptr;
    if (!_serverCheckComplete.acquire(std::move(stop))) return;
    _onComplete("client check: " + localRes + "\nserver check: " + _serverRes, localRes == "ok" && _serverRes == "ok");
}

// The verdict is "ret", perhaps within "verifyRes".
static std::string verdictIn(const Value& reply) {
    if (!reply.isObject()) return "unknown error";
    const Value& inner = reply.object()->get("verifyRes");
    const Value& verdict = (inner.isObject() ? inner : reply).object()->get("ret");
    if (verdict.isNull() || (inner.isObject() && !verdict.isText())) return "unknown error";
    return verdict.as<std::string>();
}

void BattleDeterminismVerifyTask::_onVerifyServerDeterminism(const Value& r) {
    std::string verdict = verdictIn(r);
    const std::string failed = "failed server determinism check: " + verdict;
    if (verdict == "ok")
        Log::Info("------------- Server Determinism OK");
    else if (verdict.starts_with("Warning:"))
        Log::Warn(failed);
    else
        Log::Error(failed);
    complete(std::move(verdict));
}

void BattleDeterminismVerifyTask::_onVerifyServerDeterminismFail() {
    complete("Failed to call server");
    Log::Error("Determinism check server error");
}

void BattleDeterminismVerifyTask::complete(std::string serverRes) {
    _serverRes = std::move(serverRes);
    _serverCheckComplete.release();
}

} // namespace ZOLBattle
