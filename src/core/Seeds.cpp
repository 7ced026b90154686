#include "core/Seeds.h"

namespace QuenCore {

static std::int64_t counted = -1; // not yet

std::int64_t newSeed(std::int64_t other) { return counted < 0 ? other : ++counted; }

void countSeeds(std::int64_t from) { counted = from; }

} // namespace QuenCore
