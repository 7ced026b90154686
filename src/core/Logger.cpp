#include "core/Logger.h"

#include "core/Secrets.h"

#include <chrono>
#include <cstdio>
#include <deque>
#include <mutex>

namespace VexoLog::Logger {
namespace {

constexpr size_t kMaxLines = 100;

// Never destroyed: threads and destructors of statics may log until the very end.
struct Recorded {
    std::mutex lock;
    std::deque<std::string> logItems;
};

Recorded& recorded() {
    static auto& instance = *new Recorded;
    return instance;
}

void write(std::string_view message, LogLevel level) {
    const std::string masked = QuenCore::maskSecrets(message);
    if (console) {
        console(masked, level);
    } else {
        std::fprintf(stderr, "%s\n", masked.c_str());
    }
}

} // namespace

ExceptionCallback onExceptionCallback;
Console console;

void log(std::string_view message) { write(message, LogLevel::Log); }
void logError(std::string_view message) { write(message, LogLevel::Error); }
void logWarning(std::string_view message) { write(message, LogLevel::Warning); }

void logCallback(std::string_view message, std::string_view stackTrace, LogLevel level) {
    if (level == LogLevel::Exception) {
        if (onExceptionCallback) onExceptionCallback(message, stackTrace);
        return;
    }
    using namespace std::chrono;
    const auto ms = duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count();
    std::string line = "t: " + std::to_string(ms) + '\t' + QuenCore::maskSecrets(message);
    std::lock_guard guard(recorded().lock);
    recorded().logItems.push_back(std::move(line));
    if (recorded().logItems.size() > kMaxLines) recorded().logItems.pop_front();
}

std::string getLogMessages() {
    std::lock_guard guard(recorded().lock);
    std::string all;
    for (const std::string& line : recorded().logItems) {
        all += line;
        all += '\n';
    }
    return all;
}

} // namespace VexoLog::Logger
