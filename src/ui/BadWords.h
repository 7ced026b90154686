// LocaleManager::fromPlayer asks for it: what players write for others passes there.
#pragma once

#include "core/Joint.h"

#include <string>

namespace ZOL {

inline Joint<std::string(const std::string& text)> hideBadWords{"hideBadWords", [](const auto& text) { return text; }};

} // namespace ZOL
