// A plain vector for what stays outside the simulation.
#pragma once

namespace QuenCore {

struct Vec2 {
    float x = 0;
    float y = 0;
};

} // namespace QuenCore
