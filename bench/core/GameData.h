// The text that the benches of JSON and of records read.
#pragma once

#include <string>

namespace bench {

// 2 MB that look like the unit tables: records in lists, a few dozen keys, short ids, whole and broken numbers.
std::string gameData();

} // namespace bench
