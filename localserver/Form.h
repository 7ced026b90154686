// The bodies of requests, and what proves who has sent them.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>

namespace localserver {

using Form = std::map<std::string, std::string>;

constexpr int kMostFields = 100; // no client sends so many: whoever does would keep others waiting

// "name=value&name=value"; none when it is malformed.
std::optional<Form> parseForm(std::string_view body);

// As long for a wrong text as for the right one.
bool equalInConstantTime(std::string_view a, std::string_view b);

} // namespace localserver
