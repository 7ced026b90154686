// Files of the content server that belong to models and worlds: read where the loader has brought them, never
// downloaded here.
#pragma once

#include "core/ASObject.h"
#include "core/Namespaces.h"

#include <optional>
#include <string>

namespace ZOL {

// By the path below "assets/streamingassets/".
std::optional<std::string> cachedText(const std::string& path);
// Null when it isn't there, and with an error in the log when it is damaged.
ObjectRef cachedObject(const std::string& path);

} // namespace ZOL
