// Checks a running battle twice at once: this device runs it again on a thread of its own while the server does too.
#pragma once

#include "battle/sim/BattleUtils.h"
#include "core/Worker.h"

#include <functional>
#include <memory>
#include <stop_token>
#include <string>

namespace ZOLBattle {

class BattleDeterminismVerifyTask {
public:
    // Called on the worker's thread, unless the task was stopped before.
    using OnComplete = std::function<void(const std::string& report, bool ok)>;
    // Sends the battle to the server. One of the two _onVerifyServer... is to be called with the outcome.
    using CallServer = std::function<void(BattleSim& sim, bool isAttacker)>;

    void init(BattleSim& sim, bool isAttacker, OnComplete onComplete, const CallServer& callServer);
    void exec(std::stop_token stop); // the worker's task

    void _onVerifyServerDeterminism(const Value& r);
    void _onVerifyServerDeterminismFail();

private:
    void complete(std::string serverRes);

    OnComplete _onComplete;
    std::unique_ptr<DeterminismSnapshot> _snapshot;
    std::string _serverRes;
    Semaphore _serverCheckComplete;
};

} // namespace ZOLBattle
