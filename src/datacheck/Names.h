// Where the ids are defined by which data refer to each other.
#pragma once

#include <set>
#include <string>

namespace datacheck {

class DataCheck;

std::set<std::string, std::less<>> namesOf(const std::string& kind, DataCheck& data);

} // namespace datacheck
