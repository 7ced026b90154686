// Members of described records by the paths that editors write, for several records at once:
//     "squad.units.Array.data[2].hp" is the hp of the third of the squad's units.
#pragma once

#include "core/Errors.h"
#include "core/Reflect.h"

#include <string>
#include <string_view>
#include <vector>

namespace ZOL {

using namespace QuenCore;

QUEN_ERROR(ReflectionHelperException, Error); // a path leads nowhere

namespace ReflectionHelper {

namespace detail {

// Reads what a plain path ("squad.units.2") leads to.
using Read = FunctionRef<Value(std::string_view plainPath)>;
Value follow(const reflect::Record& type, std::string_view path, Read read);
std::string plainPath(std::string_view path);
[[noreturn]] void fail(const reflect::Record& type, std::string_view path, std::string_view segment);

} // namespace detail

// GetMemberName(&LanguageDef::code) is "code".
template<class T, class M>
std::string GetMemberName(M T::*memberAccess) {
    const T object{};
    const auto offset = reinterpret_cast<const char*>(&(object.*memberAccess)) - reinterpret_cast<const char*>(&object);
    for (const reflect::Member& member : T::record().members)
        if (!member.get && member.offset == std::size_t(offset)) return member.name;
    throw ReflectionHelperException("the member isn't described");
}

// What each parent has there. A list that is too short for an index is given itself.
template<class T>
std::vector<Value> GetNestedObjects(const std::vector<T*>& parents, std::string_view path) {
    std::vector<Value> found;
    for (T* parent : parents)
        found.push_back(detail::follow(T::record(), path, [parent](std::string_view plainPath) {
            return Json::getMemberValue(*parent, plainPath);
        }));
    return found;
}

// Each parent gets the value of its place, or null where there is none.
template<class T>
void SetValuesByReflection(const std::vector<T*>& parents, std::string_view path, const std::vector<Value>& values) {
    const std::string plain = detail::plainPath(path);
    for (std::size_t i = 0; i < parents.size(); i++) {
        if (Json::setMemberValue(*parents[i], plain, i < values.size() ? values[i] : Value())) continue;
        GetNestedObjects(std::vector{parents[i]}, path); // names the first segment that isn't there
        detail::fail(T::record(), path, path.substr(path.rfind('.') + 1));
    }
}
template<class T>
void SetValuesByReflection(const std::vector<T*>& parents, std::string_view path, const Value& value) {
    SetValuesByReflection(parents, path, std::vector(parents.size(), value));
}

} // namespace ReflectionHelper
} // namespace ZOL
