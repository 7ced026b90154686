// All commands to the server go through here:
//     Gateway::instance()->call("user/setName", {{"userID", id}, {"name", name}},
//                               [=](GatewayCall&, const Value& result) { ... });
// Whatever is queued travels as one batch; the next one starts when the answer to the last has been dealt with. What
// can't be mended ends in the restart popup, and nothing is sent any more until the game has started over.
#pragma once

#include "client/VexoSingleton.h"
#include "net/GatewayCall.h"
#include "net/ServerClock.h"

#include <algorithm>
#include <array>
#include <deque>
#include <map>

namespace ZOL {

class Gateway : public ClientCore::VexoSingleton<Gateway> {
public:
    using CompleteCallback = GatewayCall::CompleteCallback;
    using DataDelegate = Listeners<const ASObject*>; // null when the data is no object

    // ---- sending. Null while all calls are discarded.
    // Background calls are telemetry: they don't count as pending work and go last.
    GatewayCallPtr call(std::string command, CallArgs args, CompleteCallback onSuccess = {},
                        CompleteCallback onFail = {}, std::vector<SGuid> guids = {},
                        GatewayCall::CollateCallback tryCollate = {});
    GatewayCallPtr callBackground(std::string command, CallArgs args, CompleteCallback onSuccess = {},
                                  CompleteCallback onFail = {});
    // One made by hand, with a cookie for instance.
    GatewayCallPtr callSession(GatewayCallPtr call);
    // At once, as a request of its own.
    void callDirect(std::string command, CallArgs args, CompleteCallback onSuccess = {}, CompleteCallback onFail = {});

    // For nearly all commands: the player's own id goes first.
    GatewayCallPtr callAsUser(std::string command, CallArgs args = {}, CompleteCallback onSuccess = {},
                              CompleteCallback onFail = {}, std::vector<SGuid> guids = {},
                              GatewayCall::CollateCallback tryCollate = {});

    // Cancels everything and refuses new calls: the game is about to start over.
    void discardAllCalls();
    // The game may end here: what the server hasn't answered goes onto the disk, and the next start sends it before it
    // logs in. The server knows a repeated request and applies it once. One on which it fails for days is let go.
    void keepUnanswered();
    // Sends all that is queued, without waiting for the answer.
    void flushAllCallsOnExit();

    // Without a command: all but those queued in the background.
    bool hasPendingCalls(std::string_view command = {}) const;
    // Not sent yet: what the server tells now doesn't reckon with it.
    bool isQueued(const GatewayCallPtr& call) const { return std::ranges::find(_opQueue, call) != _opQueue.end(); }
    int pendingCount() const;
    int numPendingSuccessCalls(std::string_view command) const;
    bool hasNonChatPendingCalls() const;

    // ---- session, set by login
    void setUserID(std::string id) { _userID = std::move(id); }
    const std::string& getUserID() const { return _userID; }
    void setGameSessionID(std::string id) { _gameSessionID = std::move(id); }
    const std::string& getGameSessionID() const { return _gameSessionID; }
    void setDataSet(std::int32_t dataSet) { _dataSet = dataSet; }
    std::int32_t dataSet() const { return _dataSet; }
    bool hasSession() const { return !_gameSessionID.empty(); }

    // ---- what the server sends along with a reply, by type
    static constexpr const char *kMessage_LeaderRewards = "lbrewards", *kExtraCall_QuestData = "questData",
                                *kExtraCall_LeaderData = "leaderData", *kExtraCall_Milesones = "milestone";
    using Delegate = std::function<void(const ASObject* data)>;
    using DelegateKey = DataDelegate::Key; // to remove it by
    DelegateKey addMessageDelegate(const std::string& type, Delegate handler) {
        return _messageDelegates[type].add(std::move(handler));
    }
    void removeMessageDelegate(const std::string& type, const DelegateKey& key) { _messageDelegates[type].remove(key); }
    DelegateKey addExtraCallDelegate(const std::string& type, Delegate handler) {
        return _extraCallDelegates[type].add(std::move(handler));
    }
    void removeExtraCallDelegate(const std::string& type, const DelegateKey& key) {
        _extraCallDelegates[type].remove(key);
    }

    // ---- error reports
    // They arrive by themselves, also when the game starts over.
    static void logError(const std::string& message, const std::string& stackTrace);
    static void logError(const std::string& endpoint, const CallArgs& postData);
    ArrayRef dumpRecentCalls() const;

    // ---- request format
    // The signed object that goes with every request.
    static std::string buildSessionObj();
    static std::string _objToString(const Value& value);

    // ---- for GatewayCall
    void OnLoaded(GatewayCall& call, const Value& result);
    void OnLoadFailed(GatewayCall& call, const GatewayCall::Reply& reply);

private:
    using Calls = std::deque<GatewayCallPtr>;

    void startServerOp();
    void removeCurServerOp();
    bool sendKept();                        // false: there is nothing
    void noteAnswer(GatewayCall& call);     // it needn't come again
    bool passOver(const GatewayCall& call); // whether the game starts without its answer
    static void _collateCalls(Calls& calls);
    static void _cancelCallResponses(Calls& calls);
    static CallArgs batchArgs(const Calls& calls);
    // Makes one call of many and sends it.
    GatewayCallPtr sendBatch(const Calls& calls, const std::string& sessionCookie);

    void onBatchCallSuccess(GatewayCall& batch, const Value& result);
    void onBatchCallFail(GatewayCall& batch, const Value& result);
    bool hasResultForEach(const GatewayCall& batch, const Value& result);
    void tellDelegates(const ASObject& reply);
    void _dumpGatewayCallInfo(ASArray& results, const GatewayCallInfo& info) const;

    std::string _gameSessionID, _userID;
    std::int32_t _dataSet = 0;

    static constexpr std::size_t kRecentCallSize = 10;
    std::array<GatewayCallInfo, kRecentCallSize> _recentCalls;
    std::size_t _recentCallIdx = 0; // the oldest

    Calls _bkQueue, _opQueue;
    Calls _curQueue; // of the batch on its way
    GatewayCallPtr _curBatchCall;
    int _passedOver = 0; // of the kept requests, at this start
    bool _queueOpInProgress = false;
    bool _discardingCalls = false;
    bool _logFatalOnError = true;
    std::map<std::string, DataDelegate> _messageDelegates, _extraCallDelegates;
};

} // namespace ZOL
