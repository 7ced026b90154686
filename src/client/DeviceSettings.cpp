#include "client/DeviceSettings.h"

#include "client/Devices.h"
#include "core/KVR.h"
#include "core/Log.h"
#include "core/Strings.h"
#include "platform/device/CardTextures.h"
#include "platform/engine/Device.h"
#include "platform/engine/Preferences.h"
#include "platform/engine/drawing/Display.h"
#include "platform/engine/drawing/Graphics.h"

#include <algorithm>

namespace ZOL::DeviceSettings {

unsigned supportedImageFmts = 0;
std::vector<std::string> supportedFormatString;
bool depth24Bit = true;

namespace {

struct Format {
    CompressedFormats number;
    const char* name;
    std::vector<std::string_view> extensions; // that announce it
};
const Format kFormats[] = {
    {FMT_ASTC, "astc", {"GL_KHR_texture_compression_astc_hdr", "GL_KHR_texture_compression_astc_ldr"}},
    {FMT_ETC2,
     "etc2",
     {"GL_ARB_ES3_compatibility", "OES_compressed_ETC2_RGB8_texture", "OES_compressed_ETC2_sRGB8_texture"}},
    {FMT_ATC, "atc", {"GL_AMD_compressed_ATC_texture", "GL_ATI_texture_compression_atitc"}},
    {FMT_PVRTC, "pvrtc", {"GL_IMG_texture_compression_pvrtc"}},
    {FMT_S3TC, "dxt", {"GL_OES_texture_compression_S3TC", "GL_EXT_texture_compression_s3tc"}},
    {FMT_ETC, "etc", {"GL_OES_compressed_ETC1_RGB8_texture"}},
    {FMT_3DC, "3dc", {"GL_AMD_compressed_3DC_texture"}}};

std::string buildValue(const char* key) {
    const Value& value = KVR::envVars().get(key);
    return value.isNull() ? "" : value.ToString();
}

bool hasScreen() { return engine::Display::isOpen(); }

} // namespace

void initSettings() { initGLSettings(device::CardTextures::kExtensions); }

void initGLSettings(std::string_view extensions) {
    Log::Info("got extensions: " + std::string(extensions));
    const std::vector<std::string_view> names = Strings::split(extensions, ' ');
    const auto has = [&names](std::string_view name) { return std::ranges::find(names, name) != names.end(); };
    depth24Bit = has("GL_OES_depth24");
    supportedFormatString.clear();
    supportedImageFmts = 0;
    if (names.size() <= 1) {
        supportedFormatString = {"pvrtc"};
        return;
    }
    for (const Format& format : kFormats)
        for (const std::string_view extension : format.extensions)
            if (has(extension)) {
                supportedImageFmts |= 1u << format.number;
                supportedFormatString.emplace_back(format.name);
            }
}

std::string getTextureExtensions() {
    std::string joined;
    for (const std::string& name : supportedFormatString) joined += (joined.empty() ? "" : ",") + name;
    return joined;
}

// ---- the build

std::string getVersion() { return buildValue("build_version"); }
std::string getBuildString() { return buildValue("build_commit"); }
std::int64_t getBuildTime() { return KVR::envVars().getLong("build_time", 0); }
std::string getBuildFlags() { return buildValue("build_flags"); }

// ---- the device

std::string getDeviceString() {
    return Strings::replaceAll(Strings::replaceAll(Strings::toLower(engine::Device::model()), " ", "_"), ",", "_");
}

std::string getDeviceID() { return engine::Device::uniqueId(); }
std::string getAnalyticsDeviceId() { return ClientCore::bridge().analyticsId(); }
std::string getVendorId() { return ClientCore::bridge().androidId(); }
std::string getConnectionType() { return ClientCore::bridge().getConnectionName(); }
std::string getPlatformString() { return "and"; }

std::string getOSVersion() { return shortOSVersion(engine::Device::systemName()); }

std::string shortOSVersion(std::string_view systemName) {
    const std::string system = Strings::replaceAll(systemName, "Android OS ", "");
    const std::size_t slash = system.find('/');
    return slash == system.npos || slash == 0 ? system : system.substr(0, slash - 1);
}

// ---- descriptions

namespace {

ObjectRef describe() {
    return ASObject::make({{"sku", getPlatformString()},
                           {"market", getPlatformString()},
                           {"build", getBuildString()},
                           {"build_time", getBuildTime()},
                           {"version", getVersion()},
                           {"os", engine::Device::systemName()},
                           {"device", getDeviceString()},
                           {"gpu", hasScreen() ? engine::Graphics::deviceName() : ""},
                           {"mem", engine::Device::memoryMegabytes()},
                           {"width", hasScreen() ? engine::Display::width() : 0},
                           {"height", hasScreen() ? engine::Display::height() : 0},
                           {"maxTexSize", hasScreen() ? engine::Graphics::largestTexture() : 0}});
}

} // namespace

ObjectRef getPlatformDetails() {
    ObjectRef details = describe();
    details->put("category", deviceCategory);
    return details;
}

ObjectRef getProfileSettings() {
    ObjectRef profile = describe();
    if (engine::Preferences::has(kPrefKey_ForceCategory))
        profile->put("forceCategory", engine::Preferences::getText(kPrefKey_ForceCategory));
    return profile;
}

} // namespace ZOL::DeviceSettings
