// A plain colour of the game data.
#pragma once

namespace QuenCore {

class ASArray;

struct ColorRGBA {
    float r = 0, g = 0, b = 0, a = 0;

    static const ColorRGBA white;

    // Up to four numbers; missing ones are 1, so that no array at all is white.
    static ColorRGBA parseObj(const ASArray* ca);

    friend bool operator==(const ColorRGBA&, const ColorRGBA&) = default;
};

inline constexpr ColorRGBA ColorRGBA::white{1, 1, 1, 1};

} // namespace QuenCore
