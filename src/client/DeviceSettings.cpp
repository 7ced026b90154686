#include "client/DeviceSettings.h"

#include "client/Devices.h"
#include "core/KVR.h"
#include "core/Strings.h"
#include "platform/engine/Device.h"

namespace ZOL::DeviceSettings {

using namespace QuenCore;

std::string getVersion() {
    const Value& version = KVR::envVars().get("build_version");
    return version.isNull() ? "" : version.ToString();
}

std::string getDeviceString() {
    return Strings::replaceAll(Strings::replaceAll(Strings::toLower(engine::Device::model()), " ", "_"), ",", "_");
}

std::string getDeviceID() { return engine::Device::uniqueId(); }
std::string getAnalyticsDeviceId() { return ClientCore::bridge().analyticsId(); }
std::string getVendorId() { return ClientCore::bridge().androidId(); }
std::string getConnectionType() { return ClientCore::bridge().getConnectionName(); }
std::string getPlatformString() { return "and"; }

std::string getOSVersion() {
    const std::string system = Strings::replaceAll(engine::Device::systemName(), "Android OS ", "");
    const std::size_t slash = system.find('/');
    return slash == system.npos || slash == 0 ? system : system.substr(0, slash - 1);
}

ObjectRef getPlatformDetails() {
    return ASObject::make({{"sku", getPlatformString()},
                           {"market", getPlatformString()},
                           {"build", KVR::envVars().get("build_build")},
                           {"build_time", KVR::envVars().getLong("build_build_time", 0)},
                           {"version", getVersion()},
                           {"os", engine::Device::systemName()},
                           {"device", getDeviceString()},
                           {"mem", engine::Device::memoryMegabytes()}});
}

std::string getTextureExtensions() { return "etc,etc2"; }

ObjectRef getProfileSettings() { return getPlatformDetails(); }

} // namespace ZOL::DeviceSettings
