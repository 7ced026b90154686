// The second way to fill described records from JSON, for the maps in the city's unit definitions, its part of the
// login and the resources of scavenging events. It is stricter than Json::reflectJson: names count in their exact case
// and without attributes, properties take no part, and a number goes only where it is held exactly. What doesn't fit is
// logged, unless `silent`, and leaves the member as it is.
//
//   const auto capacity = Json::readExactly<ASMap<std::string, std::int64_t>>(def.get("invCapacity"));
#pragma once

#include "core/Reflect.h"

#include <optional>
#include <string_view>

namespace QuenCore {

namespace reflect {
bool readExactly(const Value& json, void* to, const Type& type, bool silent, std::string_view id);
}

namespace Json {

// Nothing when the value as a whole doesn't fit, and for null. A record gets `id`, if given, into its member "id";
// those in a map get their keys.
template<class T>
std::optional<T> readExactly(const Value& json, bool silent = false, std::string_view id = {}) {
    std::optional<T> result(std::in_place);
    if (!reflect::readExactly(json, &*result, reflect::TypeOf<T>::info, silent, id)) result.reset();
    return result;
}

} // namespace Json
} // namespace QuenCore
