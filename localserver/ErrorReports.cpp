#include "localserver/ErrorReports.h"

#include "core/Date.h"
#include "core/Errors.h"
#include "core/Pack.h"
#include "localserver/Commands.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <vector>

namespace localserver {

using namespace QuenCore;
namespace fs = std::filesystem;

namespace {

constexpr std::size_t kKept = 50;
constexpr std::size_t kLongestLog = std::size_t{1} << 20;

// The oldest ones go. Their names are times.
void makeRoom(const fs::path& folder) {
    std::vector<fs::path> files;
    for (const auto& entry : fs::directory_iterator(folder)) files.push_back(entry.path());
    std::ranges::sort(files);
    for (std::size_t i = 0; i + kKept <= files.size(); i++) fs::remove(files[i]);
}

std::string unpackedLog(const std::string& packed) {
    try {
        return std::string(textOf(Util::inflate(Util::Base64decodeToBytes(packed), true, kLongestLog)));
    } catch (const Error& error) {
        return "the log can't be read: " + error.text();
    }
}

} // namespace

void keepReport(const Call& call) {
    const std::string& state = call.server.accounts.folder();
    if (state.empty()) return;
    const fs::path folder = fs::path(state) / "reports";
    std::error_code failure; // a full disk, for instance: the game goes on
    fs::create_directories(folder, failure);
    if (failure) return;
    makeRoom(folder);
    std::ofstream file(folder / (std::to_string(Date::currentTimeMillis()) + ".txt"));
    const auto part = [&](const char* name) { return call.has(name) ? call.text(name) : std::string(); };
    file << part("message") << "\n\n"
         << part("stackTrace") << "\n\nDevice: " << part("platformDetails") << "\n\nCalls: " << part("gatewayCalls")
         << "\n\nLog:\n"
         << unpackedLog(part("logBuffer")) << '\n';
}

} // namespace localserver
