// Plays as a child does who got hold of the phone: presses whatever can be pressed, with one finger or two, drags,
// types, leaves, goes back, and never waits until something has ended.
#pragma once

#include <cstdint>

namespace ZOL {

// The same seed draws the same chances. Prints what it does, a line each; false when there has been nothing to press
// for a whole minute.
bool fumble(double seconds, std::uint64_t seed);

} // namespace ZOL
