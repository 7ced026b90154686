#pragma once

#include <cstdint>

namespace bench {

// How often `new` has been called so far, by anybody.
std::int64_t allocations();

} // namespace bench
