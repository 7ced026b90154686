// Behind QuenCore::Log: passes lines to the engine's console, keeps the most recent ones for error reports, and hands
// exceptions to the one fatal-error callback.
#pragma once

#include <functional>
#include <string>
#include <string_view>

namespace VexoLog {

// The console's levels.
enum class LogLevel { Error, Assert, Warning, Log, Exception };

namespace Logger {

using ExceptionCallback = std::function<void(std::string_view message, std::string_view stackTrace)>;
using Console = std::function<void(std::string_view message, LogLevel level)>;

// Both are set at start-up, before other threads run.
extern ExceptionCallback onExceptionCallback;
// Where the next three write. The engine installs its console; until then lines go to the standard error output.
extern Console console;

void log(std::string_view message);
void logError(std::string_view message);
void logWarning(std::string_view message);

// Registered as the engine's console callback: keeps the line, or calls onExceptionCallback when it is an exception.
// Any thread may call it.
void logCallback(std::string_view message, std::string_view stackTrace, LogLevel level);

// The latest 100 lines, oldest first, each as "t: <ms since 1970>\t<message>\n".
std::string getLogMessages();

} // namespace Logger
} // namespace VexoLog
