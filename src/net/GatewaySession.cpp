#include "client/DeviceSettings.h"
#include "core/Digest.h"
#include "core/Json.h"
#include "core/KVR.h"
#include "core/Log.h"
#include "net/Gateway.h"
#include "net/UserSettings.h"
#include "platform/engine/Device.h"

namespace ZOL {

namespace {

// The server knows a repeated request by its text, so two that only look alike must differ in something. A new session
// goes by the clock again: the player may have set it back, and the server refuses times far from its own.
std::string uniqueTime(const std::string& session) {
    static std::int64_t last = 0;
    static std::string sessionOfLast;
    if (std::exchange(sessionOfLast, session) != session) last = 0;
    last = std::max(Date::currentTimeMillis(), last + 1);
    return std::to_string(last);
}

Value textOrNull(const std::string& text) { return text.empty() ? Value() : Value(text); }

} // namespace

std::string Gateway::buildSessionObj() {
    const Gateway* gateway = instance();
    const ASObject& environment = KVR::envVars();
    const Value userID = gateway ? textOrNull(gateway->_userID) : Value();
    const Value session = gateway ? textOrNull(gateway->_gameSessionID) : Value();
    const Value &toc = environment.get("toc"), &tocpath = environment.get("tocpath");
    const std::string time = uniqueTime(session.ToString());

    std::string signedText;
    for (const Value& part : {userID, session, toc, Value(time), tocpath, environment.get("kSessionSecret")})
        signedText += _objToString(part);

    return Json::encode(ASObject::make({{"userID", userID},
                                        {"session", session},
                                        {"toc", toc},
                                        {"dataSet", gateway ? gateway->_dataSet : 0},
                                        {"time", time},
                                        {"tocpath", tocpath},
                                        {"version", DeviceSettings::getVersion()},
                                        {"device", DeviceSettings::getDeviceString()},
                                        {"deviceID", DeviceSettings::getDeviceID()},
                                        {"analyticsDeviceID", DeviceSettings::getAnalyticsDeviceId()},
                                        {"vendorID", DeviceSettings::getVendorId()},
                                        {"connection", DeviceSettings::getConnectionType()},
                                        {"platform", DeviceSettings::getPlatformString()},
                                        {"os", DeviceSettings::getOSVersion()},
                                        {"vexoVersion", engine::Device::kEngineVersion},
                                        {"locale", UserSettings::getLanguage()},
                                        {"token", Util::MD5Hash(signedText)}}));
}

std::string Gateway::_objToString(const Value& value) {
    if (value.isNull()) return "";
    if (value.isObject() || value.isArray()) return Json::encode(value);
    if (const Box* box = value.boxed()) { // lists, maps and records travel as JSON, others by their own text
        JsonWriter writer;
        const std::string json = box->write(writer) ? writer.take() : "";
        if (json.starts_with('[') || json.starts_with('{')) return json;
    }
    return value.ToString();
}

} // namespace ZOL
