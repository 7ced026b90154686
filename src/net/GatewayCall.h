// One command for the server, with its arguments and with what happens when the answer comes.
#pragma once

#include "client/Loader.h"
#include "core/ASObject.h"
#include "net/SGuid.h"

#include <functional>
#include <memory>
#include <string>
#include <utility>
#include <vector>

namespace ZOL {

using namespace QuenCore;

class GatewayCall;
using GatewayCallPtr = std::shared_ptr<GatewayCall>;

// In the order in which they are sent. Objects and arrays travel as JSON text.
using CallArgs = std::vector<std::pair<std::string, Value>>;

class GatewayCall : public std::enable_shared_from_this<GatewayCall> {
public:
    // The result is what the server gave for this call, or null.
    using CompleteCallback = std::function<void(GatewayCall& call, const Value& result)>;
    // Whether the call takes over what the one queued right after it wanted: that one is dropped then.
    using CollateCallback = std::function<bool(GatewayCall& call, GatewayCall& next)>;

    explicit GatewayCall(std::string command, CallArgs args = {});

    // By place and by name; null when there is none.
    const Value& getArg(std::size_t index) const;
    void setArg(std::size_t index, Value value);
    const Value& getArgSlow(std::string_view name) const;

    // Sends the call as a request of its own, with `body` if it has one.
    void begin();
    // No callback of this call runs any more.
    void cancelResponse();

    // A reply's content. `hadError`: it was an error, and has been dealt with.
    struct Reply {
        Value result;
        bool hadError = false;
        std::string fault = {}; // why it can't be read
    };
    static Reply serverResultToObject(const std::string& text, bool isBatchCommand);
    static Reply _getServerResultData(const Value& result);

    // The form that carries arguments and session.
    static std::string buildPostString(const CallArgs& args);
    static Bytes buildPostData(const CallArgs& args);

    const std::int64_t createTime; // device clock, ms
    std::int64_t serverTime = 0;   // of the result, ms; there when the success callback runs
    const std::string command;     // "city/upgradeBuilding"
    std::string sessionCookie;     // sent along when set
    CompleteCallback onFail, onSuccess;
    CollateCallback tryCollate;
    CallArgs args;
    std::vector<SGuid> guids;  // made by the client, used by this call
    bool isBackground = false; // can wait for others
    bool logFatal = true;
    bool direct = false;  // not queued
    bool flushed = false; // cancelled
    bool successful = false;
    ClientCore::LoaderPtr loader; // of the request; in callbacks that of the batch
    Value userData;               // the caller's own
    Bytes body;                   // as it was sent; none when the server has answered

private:
    void complete(const Reply& reply);
};

// A call as error reports tell of it.
struct GatewayCallInfo {
    std::string command;
    std::int64_t time = 0;
    std::vector<SGuid> guids;
    CallArgs args;
    bool valid = false;

    void setFromCall(const GatewayCall& call) { *this = {call.command, call.createTime, call.guids, call.args, true}; }
};

} // namespace ZOL
