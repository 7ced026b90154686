// The classes of tutorials' parts, by the names that the data have for them.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>

namespace ZOL {

// Filled before main starts, in any order.
template<class Part>
std::map<std::string, std::shared_ptr<Part> (*)(), std::less<>>& kindsOf() {
    static std::map<std::string, std::shared_ptr<Part> (*)(), std::less<>> kinds;
    return kinds;
}

} // namespace ZOL
