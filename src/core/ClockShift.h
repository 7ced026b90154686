// Lets a program live later than it is, so that scripts can play a night in a minute. Client and server take the same
// option "--later SECONDS" (see tools/play).
#pragma once

#include <cstdint>

namespace QuenCore {

// From now on Date::currentTimeMillis() runs ahead by this.
void setClockShift(std::int64_t milliseconds);
// On to the next such time of a day in UTC, so many seconds after midnight.
void moveClockTo(std::int64_t secondOfDay);

} // namespace QuenCore
