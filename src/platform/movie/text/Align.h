// How a text lies in its box.
#pragma once

#include <cstdint>

namespace movie {

enum class Align : std::uint8_t { LEFT, CENTER, RIGHT };
enum class VerticalAlign : std::uint8_t { TOP, VCENTER, BOTTOM };

} // namespace movie
