// The log that the whole system writes to: three levels, each with a sink that the application installs when it
// starts. A level without a sink is silent. Any thread may log.
//     Log::Error("could not find movie clip child '" + name + "'");
//     Log::InfoFormat("{0} of {1:F2}", count, total);
// What holds requests, replies or sessions goes through maskSecrets first (Secrets.h).
#pragma once

#include "core/Value.h"

#include <array>
#include <concepts>
#include <functional>
#include <span>
#include <string_view>

namespace QuenCore::Log {

using Sink = std::function<void(std::string_view message)>;

// Replaces all three sinks; an empty one silences its level.
void setLogger(Sink info, Sink warn, Sink error);

enum class Level { Info, Warn, Error };
void write(Level level, std::string_view message);
void writeObject(Level level, const Value& object);
void writeFormat(Level level, std::string_view form, std::span<const Value> arguments);

inline void Info(std::string_view message) { write(Level::Info, message); }
inline void Warn(std::string_view message) { write(Level::Warn, message); }
inline void Error(std::string_view message) { write(Level::Error, message); }

// A dynamic value's text form; nothing for null.
void Info(std::same_as<Value> auto const& object) { writeObject(Level::Info, object); }
void Warn(std::same_as<Value> auto const& object) { writeObject(Level::Warn, object); }
void Error(std::same_as<Value> auto const& object) { writeObject(Level::Error, object); }

// The text is built only when there is a sink. A FormatError when it is malformed or asks for more arguments.
template<class... Arguments>
void InfoFormat(std::string_view form, const Arguments&... arguments) {
    writeFormat(Level::Info, form, std::array<Value, sizeof...(Arguments)>{Value(arguments)...});
}
template<class... Arguments>
void WarnFormat(std::string_view form, const Arguments&... arguments) {
    writeFormat(Level::Warn, form, std::array<Value, sizeof...(Arguments)>{Value(arguments)...});
}
template<class... Arguments>
void ErrorFormat(std::string_view form, const Arguments&... arguments) {
    writeFormat(Level::Error, form, std::array<Value, sizeof...(Arguments)>{Value(arguments)...});
}

} // namespace QuenCore::Log
