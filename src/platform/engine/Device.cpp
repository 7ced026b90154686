#include "platform/engine/Device.h"

#include "core/Digest.h"
#include "core/Errors.h"
#include "core/Log.h"
#include "core/Strings.h"
#include "platform/engine/Files.h"

#include <SDL.h>
#include <sys/utsname.h>

#include <algorithm>
#include <array>
#include <memory>

namespace engine::Device {

namespace {

std::string textOfFile(const std::string& path) {
    if (!Files::exists(path)) return {};
    try {
        return Files::readText(path);
    } catch (const QuenCore::Error&) {
        return {};
    }
}

std::string makeId() {
    const std::string file = Files::persistentFolder() + "/device-id";
    std::string id(QuenCore::Strings::trim(textOfFile(file)));
    if (!id.empty()) return id;
    id = QuenCore::Util::newGuid();
    try {
        Files::write(file, QuenCore::bytesOf(id));
    } catch (const QuenCore::Error& error) {
        QuenCore::Log::Error("the device's id can't be kept: " + error.text());
    }
    return id;
}

} // namespace

float pixelsPerInch() {
    float density = 0;
    if (SDL_WasInit(SDL_INIT_VIDEO) && SDL_GetDisplayDPI(0, &density, nullptr, nullptr) == 0 && density > 0) {
        return density;
    }
    return 160;
}

std::string model() {
    const std::string name(QuenCore::Strings::trim(textOfFile("/sys/devices/virtual/dmi/id/product_name")));
    return name.empty() ? SDL_GetPlatform() : name;
}

std::string systemName() {
    utsname system;
    if (uname(&system) != 0) return SDL_GetPlatform();
    return std::string(system.sysname) + " " + system.release;
}

int memoryMegabytes() { return SDL_GetSystemRAM(); }
std::string cpuInfo() { return textOfFile("/proc/cpuinfo"); }

const std::string& uniqueId() {
    static const std::string id = makeId();
    return id;
}

int languageNumber(std::string_view language, std::string_view country) {
    static constexpr std::string_view kLanguages[] = {
        "af", "ar", "eu", "be", "bg", "ca", "zh", "cs", "da", "nl", "en", "et", "fo",    "fi",
        "fr", "de", "el", "he", "hu", "is", "id", "it", "ja", "ko", "lv", "lt", "no",    "pl",
        "pt", "ro", "ru", "hr", "sk", "sl", "es", "sv", "th", "tr", "uk", "vi", "zh-cn", "zh-tw"};
    if (language == "nb" || language == "nn") language = "no";
    if (language == "zh" && country == "CN") language = "zh-cn";
    if (language == "zh" && (country == "TW" || country == "HK")) language = "zh-tw";
    return int(std::ranges::find(kLanguages, language) - std::begin(kLanguages));
}

int language() {
    const std::unique_ptr<SDL_Locale, void (*)(void*)> preferred(SDL_GetPreferredLocales(), SDL_free);
    if (!preferred || !preferred->language) return languageNumber("en", "");
    return languageNumber(preferred->language, preferred->country ? preferred->country : "");
}

void keepScreenOn(bool on) { on ? SDL_DisableScreenSaver() : SDL_EnableScreenSaver(); }

} // namespace engine::Device
