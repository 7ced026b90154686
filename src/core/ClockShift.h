// Lets a program live later than it is, so that scripts can play a night in a minute. Client and server take the same
// option "--later SECONDS" (see tools/play).
#pragma once

#include <cstdint>

namespace QuenCore {

// From now on Date::currentTimeMillis() runs ahead by this.
void setClockShift(std::int64_t milliseconds);

} // namespace QuenCore
