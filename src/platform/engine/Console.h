// Where log lines end: the standard error output, and one callback that the game registers for its error reports. Any
// thread may write.
#pragma once

#include "core/Logger.h"

#include <functional>
#include <string>
#include <string_view>

namespace engine::Console {

using VexoLog::LogLevel;
using Callback = std::function<void(std::string_view text, std::string_view stack, LogLevel level)>;

void write(LogLevel level, std::string_view text, std::string_view stack = {});

// Gets every line too. What it writes itself is printed, not fed back.
void setCallback(Callback callback);

// Log lines of the whole system come here from now on, until the game installs sinks of its own.
void install();

// The functions that are running now, one a line: this one first, then its caller.
std::string callStack();

} // namespace engine::Console
