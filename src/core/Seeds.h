// Where battles, hunts and the server's chance begin to draw from.
#pragma once

#include <cstdint>

namespace QuenCore {

// `byClock`, so that each time is another one.
std::int64_t newSeed(std::int64_t byClock);

// From now on it counts from here instead: whoever plays by a script meets the same each time.
void countSeeds(std::int64_t from = 0);

} // namespace QuenCore
