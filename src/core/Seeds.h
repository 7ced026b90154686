// Where battles, hunts and the server's chance begin to draw from.
#pragma once

#include <cstdint>

namespace QuenCore {

// `byClock`, so that each time is another one.
std::int64_t newSeed(std::int64_t byClock);

// From now on it counts 1, 2, 3 instead: whoever plays by a script meets the same each time.
void countSeeds();

} // namespace QuenCore
