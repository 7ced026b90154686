// Where the ids are defined by which data refer to each other.
#pragma once

#include <optional>
#include <set>
#include <string>
#include <string_view>

namespace datacheck {

class DataCheck;

using NameSet = std::set<std::string, std::less<>>;

NameSet namesOf(const std::string& kind, DataCheck& data);
// Of steps of tutorials, screens and the like, which only the game's code knows. None for any other kind.
std::optional<NameSet> namesInSources(std::string_view kind);

} // namespace datacheck
