// What the game runs on, what it was built from, and how good the device is. The server chooses content and quality by
// it, and slower devices get lighter settings.
#pragma once

#include "core/ASObject.h"

#include <string>
#include <string_view>
#include <vector>

namespace ZOL::DeviceSettings {

using namespace QuenCore;

inline constexpr const char* kPrefKey_ForceCategory = "forcedDeviceCategory"; // asked of the server at the next login
inline constexpr const char *kCategory_Low = "low", *kCategory_Med = "med", *kCategory_High = "high";

// Compressed pictures that the device can draw.
enum CompressedFormats { FMT_ATC, FMT_PVRTC, FMT_S3TC, FMT_ETC, FMT_3DC, FMT_ASTC, FMT_ETC2, FMT_Num };
extern unsigned supportedImageFmts;                    // a bit for each
extern std::vector<std::string> supportedFormatString; // their names; one that is announced twice is here twice
extern bool depth24Bit;

// Quality classes: the processor's and the graphics device's from tables, the whole device's from the server.
extern std::string cpuCategory, gpuCategory, deviceCategory;
extern std::string cpuIdentifier, gpuIdentifier;
extern ObjectRef iosDevices;

// Asks the device. At the start, and when the forced category has changed.
void initSettings();
void initGLSettings(std::string_view extensions);

// ---- the build
std::string getVersion();
std::string getBuildString();
std::int64_t getBuildTime();
std::string getBuildFlags(); // JSON, or empty

// ---- the device
std::string getDeviceString();
std::string getDeviceID();
std::string getAnalyticsDeviceId();
std::string getVendorId();
std::string getConnectionType();
std::string getPlatformString();
std::string getOSVersion();
std::string shortOSVersion(std::string_view systemName);
std::string getTextureExtensions(); // joined by commas

ObjectRef getPlatformDetails(); // for error reports
ObjectRef getProfileSettings(); // sent with the login

// ---- quality classes (DeviceCategories.cpp)
void parseDeviceCategorisationInfo(const ASObject& devices);
void determineCategories();
void _determineCpuCategory(std::string_view cpuInfo); // as the system describes its processor cores
void determineGpuCategory(std::string_view gpuName);

} // namespace ZOL::DeviceSettings
