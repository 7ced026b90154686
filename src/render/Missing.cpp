/*
 * Warns once for each distinct sentence of owner, kind and name: the static set outlives the
 * calls, so repeats are dropped.
 */
#include "render/Missing.h"

#include "core/Log.h"
#include "core/Namespaces.h"

#include <set>
#include <string>

namespace ZOL {

void tellMissing(std::string_view kind, std::string_view name, std::string_view owner) {
    static std::set<std::string> told;
    std::string text(owner);
    text.append(" has no ").append(kind).append(" ").append(name);
    if (told.insert(text).second) Log::Warn(text);
}

} // namespace ZOL
