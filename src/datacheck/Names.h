// Where the ids are defined by which data refer to each other.
#pragma once

#include <optional>
#include <set>
#include <string>
#include <string_view>

namespace datacheck {

class DataCheck;

std::set<std::string, std::less<>> namesOf(const std::string& kind, DataCheck& data);
// Of steps of tutorials, screens and the like, which only the game's code knows. None for any other kind.
std::optional<std::set<std::string, std::less<>>> namesInSources(std::string_view kind);

} // namespace datacheck
