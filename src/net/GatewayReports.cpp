#include "client/DeviceSettings.h"
#include "core/Json.h"
#include "core/KVR.h"
#include "core/Logger.h"
#include "core/Pack.h"
#include "core/Utf.h"
#include "core/Util.h"
#include "net/Gateway.h"
#include "platform/device/WebRequest.h"

#include <algorithm>
#include <list>

namespace ZOL {

namespace {

constexpr std::size_t kErrorMaxParamLength = 128;

// What would let others act as the player, and the player's id.
bool isLeftOut(std::string_view name) {
    constexpr std::string_view kNames[] = {"userID", "loginHash", "extraInfo", "fb_access_token",
                                           "token",  "ptoken",    "receipt",   "transaction"};
    return std::ranges::find(kNames, name) != std::end(kNames);
}

// Nobody waits for the answer. It goes on when the game starts over, as it mostly does after a report.
void postAndForget(const std::string& endpoint, const CallArgs& report) {
    static std::list<device::WebRequest> requests;
    requests.remove_if([](const device::WebRequest& request) { return request.isDone(); });
    requests.emplace_back(std::string(KVR::envVars().get("kUrlBase").text()) + "gateway/" + endpoint,
                          GatewayCall::buildPostData(report));
}

} // namespace

ArrayRef Gateway::dumpRecentCalls() const {
    ArrayRef results = ASArray::make();
    for (std::size_t i = 0; i < kRecentCallSize; i++)
        _dumpGatewayCallInfo(*results, _recentCalls[(_recentCallIdx + i) % kRecentCallSize]);
    return results;
}

void Gateway::_dumpGatewayCallInfo(ASArray& results, const GatewayCallInfo& info) const {
    if (!info.valid) return;
    ObjectRef call = ASObject::make({{"time", info.time}, {"cmd", info.command}});
    if (!info.guids.empty()) {
        ArrayRef guids = ASArray::make();
        for (const SGuid& guid : info.guids) guids->push(guid.ToString());
        call->put("guids", guids);
    }
    ObjectRef args = ASObject::make();
    for (const auto& [name, value] : info.args)
        if (!isLeftOut(name)) args->put(name, Utf::cut(_objToString(value), kErrorMaxParamLength));
    call->put("args", args);
    results.push(call);
}

void Gateway::logError(const std::string& message, const std::string& stackTrace) {
    const Gateway* gateway = instance();
    const Bytes log = Util::StringToByteArray(VexoLog::Logger::getLogMessages());
    const CallArgs report{{"userID", gateway ? gateway->_userID : ""},
                          {"message", message},
                          {"stackTrace", stackTrace},
                          {"logBuffer", Util::Base64encodeToString(log, true, true)},
                          {"platformDetails", Json::encode(DeviceSettings::getPlatformDetails())},
                          {"gatewayCalls", gateway ? Json::encode(gateway->dumpRecentCalls()) : "{}"}};
    postAndForget("logger/logError", report);
}

void Gateway::logError(const std::string& endpoint, const CallArgs& postData) {
    postAndForget(endpoint, postData);
}

} // namespace ZOL
