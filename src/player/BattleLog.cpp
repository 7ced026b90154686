/*
 * Fetches the list of past battles, one call at a time and with a pause after each answer. refresh
 * sends the call, its callbacks lift the block and note the time, and a good reply goes on to
 * onReply, which rebuilds logItems before it tells the listener.
 */
#include "player/BattleLog.h"

#include "core/Date.h"
#include "core/Reflect.h"
#include "core/WhileAlive.h"
#include "net/Gateway.h"
#include "player/UserManager.h"

#include <algorithm>

namespace ZOL {

namespace {

constexpr std::int64_t kPause = 11; // s

} // namespace

DESCRIBE(BattleLogItem, FIELD(userID), FIELD(defID), FIELD(battleID), FIELD(time));

void BattleLogItem::deserialize(const ASObject& o) { Json::reflectJson(o, *this); }

bool BattleLog::refresh() {
    // After an answer at second 100, calls are turned down up to second 110 and let through from
    // 111 on.
    if (_retrieveingLog || Date::currentTimeSecs() - _lastLogRetrieveTime < kPause) return false;
    _retrieveingLog = true;
    const auto onReply = [this](GatewayCall&, const Value& reply) {
        _retrieveingLog = false;
        _lastLogRetrieveTime = Date::currentTimeSecs();
        this->onReply(reply);
    };
    // A failure starts the pause too; otherwise the next call would go straight back to the
    // server.
    const auto onFail = [this](GatewayCall&, const Value&) {
        _retrieveingLog = false;
        _lastLogRetrieveTime = Date::currentTimeSecs();
    };
    Gateway::instance()->callAsUser("battle/getBattleLogs", {}, whileAlive(this, onReply), whileAlive(this, onFail));
    return true;
}

void BattleLog::onReply(const Value& reply) {
    // A reply that isn't usable leaves the former list in place, and the listener isn't called.
    if (!reply.isObject() || reply.object()->get("ret") != Value("ok") || !reply.object()->get("items").isArray())
        return;
    logItems.clear();
    for (const Value& item : *reply.object()->get("items").array())
        if (item.isObject()) logItems.emplace_back().deserialize(*item.object());
    std::ranges::stable_sort(logItems, std::greater(), &BattleLogItem::time);
    if (onLogItemsRefreshed) onLogItemsRefreshed(*this);
}

} // namespace ZOL
