#include "localserver/ErrorReports.h"

#include "core/Date.h"
#include "core/Errors.h"
#include "core/Pack.h"
#include "localserver/Commands.h"

#include <algorithm>
#include <cctype>
#include <filesystem>
#include <fstream>
#include <optional>
#include <vector>

namespace localserver {

using namespace QuenCore;
namespace fs = std::filesystem;

namespace {

constexpr std::size_t kLongestPart = std::size_t{1} << 20;

// The oldest ones go. Their names are times.
void makeRoom(const fs::path& folder) {
    constexpr std::size_t kKept = 50;
    std::vector<fs::path> files;
    for (const auto& entry : fs::directory_iterator(folder)) files.push_back(entry.path());
    std::ranges::sort(files);
    for (std::size_t i = 0; i + kKept <= files.size(); i++) fs::remove(files[i]);
}

std::string unpackedLog(const std::string& packed) {
    try {
        return std::string(textOf(Util::inflate(Util::Base64decodeToBytes(packed), true, kLongestPart)));
    } catch (const Error& error) {
        return "the log can't be read: " + error.text();
    }
}

// In a folder of the state. None without a state, or on a full disk, for instance: the game goes on.
std::optional<std::ofstream> newFile(const Call& call, const char* folderName, const std::string& name) {
    const std::string& state = call.server.accounts.folder();
    if (state.empty() || !call.server.accounts.hasRoom()) return std::nullopt;
    const fs::path folder = fs::path(state) / folderName;
    std::error_code failure;
    fs::create_directories(folder, failure);
    if (failure) return std::nullopt;
    makeRoom(folder);
    return std::ofstream(folder / (std::to_string(Date::currentTimeMillis()) + name + ".txt"));
}

std::string part(const Call& call, const char* name) {
    return call.has(name) ? call.text(name).substr(0, kLongestPart) : std::string();
}

// Of a name from outside what is safe in that of a file.
std::string fileNameOf(std::string name) {
    constexpr std::size_t kLongest = 80;
    name.resize(std::min(name.size(), kLongest));
    std::ranges::replace_if(
        name, [](unsigned char c) { return !std::isalnum(c) && c != '_' && c != '-'; }, '_');
    return name;
}

} // namespace

void keepReport(const Call& call) {
    auto file = newFile(call, call.session ? "reports" : "strangers", "");
    if (!file) return;
    *file << part(call, "message") << "\n\n"
          << part(call, "stackTrace") << "\n\nDevice: " << part(call, "platformDetails")
          << "\n\nCalls: " << part(call, "gatewayCalls") << "\n\nLog:\n"
          << unpackedLog(part(call, "logBuffer")) << '\n';
}

void keepDump(const Call& call) {
    auto file = newFile(call, "dumps", "_" + fileNameOf(part(call, "filename")));
    if (file)
        *file << "User: " << part(call, "userID") << "\nDevice: " << part(call, "device") << "\n\n"
              << part(call, "data") << '\n';
}

} // namespace localserver
