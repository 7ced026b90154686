// Quality classes of processors and graphics devices, looked up in tables that come with the game data.
#include "client/DeviceSettings.h"
#include "core/ASArray.h"
#include "core/Log.h"
#include "core/Strings.h"
#include "platform/engine/Device.h"
#include "platform/engine/drawing/Display.h"
#include "platform/engine/drawing/Graphics.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cstdio>
#include <limits>
#include <optional>
#include <tuple>

namespace ZOL::DeviceSettings {

std::string cpuCategory = kCategory_Low, gpuCategory = kCategory_Low, deviceCategory = kCategory_Low;
std::string cpuIdentifier, gpuIdentifier;
ObjectRef iosDevices;

namespace {

struct GpuDeviceInfo {
    std::string Manufacturer, Model, Category;
};
std::vector<GpuDeviceInfo> GPUList; // in the table's order

struct CpuDeviceInfo {
    std::string Manufacturer, Arch;
    int MicroArch = 0, Variant = 0, Revision = 0;
    std::string Category;

    auto order() const { return std::tie(Manufacturer, Arch, MicroArch, Variant, Revision); }
};
std::vector<CpuDeviceInfo> CPUList; // sorted

int _parseHex(std::string_view text) {
    text = Strings::trim(text);
    if (text.starts_with("0x") || text.starts_with("0X")) text.remove_prefix(2);
    int number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number, 16);
    return error == std::errc() && end == text.data() + text.size() ? number : 0;
}

std::string textOf(const ASObject& row, std::string_view key) {
    const Value& value = row.get(key);
    return value.isNull() ? "" : value.ToString();
}

template<class Use>
void eachRow(const Value& rows, const Use& use) {
    if (!rows.isArray()) return;
    for (const Value& row : *rows.array())
        if (row.isObject()) use(*row.object());
}

} // namespace

void parseDeviceCategorisationInfo(const ASObject& devices) {
    iosDevices = Value(devices.get("iosDevices")).object();
    CPUList.clear();
    eachRow(devices.get("cpus"), [](const ASObject& row) {
        CPUList.push_back({textOf(row, "Manufacturer"), textOf(row, "Arch"), _parseHex(textOf(row, "Microarch")),
                           _parseHex(textOf(row, "Variant")), row.getInteger("Revision", 0), textOf(row, "Category")});
    });
    std::ranges::stable_sort(CPUList, {}, &CpuDeviceInfo::order);
    GPUList.clear();
    eachRow(devices.get("gpus"), [](const ASObject& row) {
        GPUList.push_back({textOf(row, "Manufacturer"), textOf(row, "Model"), textOf(row, "Category")});
    });
}

void determineCategories() {
    _determineCpuCategory(engine::Device::cpuInfo());
    gpuIdentifier = engine::Display::isOpen() ? engine::Graphics::deviceName() : "";
    determineGpuCategory(gpuIdentifier);
    Log::InfoFormat("CPU '{0}' identified as {1}", cpuIdentifier, cpuCategory);
    Log::InfoFormat("GPU '{0}' identified as {1}", gpuIdentifier, gpuCategory);
}

// ---- processors

namespace {

struct Core {
    std::string implementer, architecture;
    int variant = 0, part = 0, revision = 0;

    std::string identifier() const {
        char hexadecimal[16];
        std::snprintf(hexadecimal, sizeof hexadecimal, "0x%X", unsigned(part));
        return implementer + ", " + architecture + ", " + hexadecimal + ", " + std::to_string(variant) + ", " +
               std::to_string(revision);
    }

    // The last row that it reaches counts.
    std::string category() const {
        std::string found = kCategory_Low;
        for (const CpuDeviceInfo& row : CPUList)
            if (row.Manufacturer == implementer && row.MicroArch <= part && row.Revision <= revision &&
                row.Variant <= variant)
                found = row.Category;
        return found;
    }
};

// Five lines describe a core, the first of which names its maker.
std::optional<Core> coreAt(const std::vector<std::string_view>& lines, std::size_t first) {
    if (lines[first].find("CPU implementer") == std::string_view::npos || first + 4 >= lines.size()) return {};
    std::array<std::string, 5> values;
    for (std::size_t i = 0; i < values.size(); ++i) {
        const std::string_view line = lines[first + i];
        const std::size_t colon = line.find(':');
        if (colon == line.npos) {
            if (i > 0) return {};
        } else {
            values[i] = Strings::trim(line.substr(colon + 1));
        }
    }
    const std::string& version = values[1];
    return Core{values[0],
                version == "7"                           ? "ArmV7"
                : version == "8" || version == "AArch64" ? "ArmV8"
                                                         : "unknown",
                _parseHex(values[2]), _parseHex(values[3]), _parseHex(values[4])};
}

} // namespace

void _determineCpuCategory(std::string_view cpuInfo) {
    std::string best = kCategory_Low, identifier;
    const std::vector<std::string_view> lines = Strings::split(cpuInfo, '\n');
    for (std::size_t i = 0; i < lines.size(); ++i) {
        const std::optional<Core> core = coreAt(lines, i);
        if (!core) continue;
        const std::string category = core->category();
        const bool isBetter = best == kCategory_Low || (best == kCategory_Med && category == kCategory_High);
        if (isBetter) best = category;
        if (isBetter || identifier.empty()) identifier = core->identifier();
    }
    cpuCategory = best;
    cpuIdentifier = identifier.empty() ? "unidentified" : identifier;
}

// ---- graphics devices

namespace {

// Letters and the number behind them: "X 530" is {"X", 530}.
struct ModelNumber {
    std::string family;
    int number = 0;

    static std::optional<ModelNumber> find(std::string_view name) {
        const auto isDigit = [](char c) { return c >= '0' && c <= '9'; };
        const auto isFamily = [](char c) { return c >= 'A' && c <= 'z'; }; // with the signs between Z and a
        const auto isSpace = [](char c) { return c == ' ' || (c >= '\t' && c <= '\r'); };
        const auto digits = std::ranges::find_if(name, isDigit);
        if (digits == name.end()) return {};
        auto familyEnd = digits;
        while (familyEnd != name.begin() && isSpace(familyEnd[-1])) --familyEnd;
        auto family = familyEnd;
        while (family != name.begin() && isFamily(family[-1])) --family;
        ModelNumber found{std::string(family, familyEnd)};
        const char* const start = name.data() + (digits - name.begin());
        if (std::from_chars(start, name.data() + name.size(), found.number).ec != std::errc()) return {};
        return found;
    }
};

const char* orLow(const std::string& category) { return category.empty() ? kCategory_Low : category.c_str(); }

// Of the nearest lower model of the family; one that is good already settles it.
std::string categoryByNumber(const std::string& maker, const ModelNumber& wanted) {
    int nearest = std::numeric_limits<int>::min();
    std::string category;
    for (const GpuDeviceInfo& row : GPUList) {
        const auto model = row.Manufacturer == maker ? ModelNumber::find(row.Model) : std::nullopt;
        if (!model || model->family != wanted.family) continue;
        if (model->number == wanted.number) return row.Category;
        if (model->number > wanted.number || model->number <= nearest) continue;
        if (row.Category == kCategory_High) return row.Category;
        nearest = model->number;
        category = row.Category;
    }
    return orLow(category);
}

} // namespace

void determineGpuCategory(std::string_view gpuName) {
    gpuCategory = kCategory_Low;
    const std::string* maker = nullptr;
    for (const GpuDeviceInfo& row : GPUList) {
        if (!maker && gpuName.find(row.Manufacturer) != gpuName.npos) maker = &row.Manufacturer;
        if (maker && row.Manufacturer == *maker && gpuName.find(row.Model) != gpuName.npos) {
            gpuCategory = row.Category;
            return;
        }
    }
    if (!maker) return;
    const std::string model = maker->empty() ? std::string(gpuName) : Strings::replaceAll(gpuName, *maker, "");
    if (const auto number = ModelNumber::find(model)) gpuCategory = categoryByNumber(*maker, *number);
}

} // namespace ZOL::DeviceSettings
