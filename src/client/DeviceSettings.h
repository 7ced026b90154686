// What the game tells the server about the device it runs on.
#pragma once

#include "core/ASObject.h"

#include <string>

namespace ZOL::DeviceSettings {

std::string getVersion(); // of the build
std::string getDeviceString();
std::string getDeviceID();
std::string getAnalyticsDeviceId();
std::string getVendorId();
std::string getConnectionType();
std::string getPlatformString();
std::string getOSVersion();

std::string getTextureExtensions(); // compressed formats that the device can draw, joined by commas

QuenCore::ObjectRef getPlatformDetails(); // for error reports
QuenCore::ObjectRef getProfileSettings(); // by which the server chooses content and quality

} // namespace ZOL::DeviceSettings
