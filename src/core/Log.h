// The log that the whole system writes to: three levels, each with a sink that the application installs when it
// starts. A level without a sink is silent. Any thread may log.
#pragma once

#include <functional>
#include <string_view>

namespace QuenCore::Log {

using Sink = std::function<void(std::string_view message)>;

// Replaces all three sinks; an empty one silences its level.
void setLogger(Sink info, Sink warn, Sink error);

void Info(std::string_view message);
void Warn(std::string_view message);
void Error(std::string_view message);

} // namespace QuenCore::Log
