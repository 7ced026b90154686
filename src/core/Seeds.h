// Where battles, hunts and the server's chance begin to draw from.
#pragma once

#include <cstdint>

namespace QuenCore {

// `other`: one that is another each time, by the clock for instance.
std::int64_t newSeed(std::int64_t other);

// From now on it counts from here instead: whoever plays by a script meets the same each time.
void countSeeds(std::int64_t from = 0);

} // namespace QuenCore
