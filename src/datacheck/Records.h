// Rules for the records of described classes, wherever they stand in the data.
#pragma once

#include "datacheck/DataCheck.h"

namespace datacheck {

const std::vector<Rule>& rulesOfRecord(std::string_view className);

} // namespace datacheck
