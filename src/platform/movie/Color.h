// Colours and what the display tree does to them on their way to the screen.
#pragma once

#include <cstdint>
#include <string_view>

namespace movie {

// Red, green, blue, alpha from 0 to 1, not multiplied by alpha.
struct Color {
    float r = 1, g = 1, b = 1, a = 1;

    static Color fromBytes(int r, int g, int b, int a = 255) {
        return {static_cast<float>(r) / 255, static_cast<float>(g) / 255, static_cast<float>(b) / 255,
                static_cast<float>(a) / 255};
    }
    bool operator==(const Color&) const = default;
};

Color mix(const Color& from, const Color& to, float share);
// "#rgb", "#rgba", "#rrggbb" or "#rrggbbaa"; false for anything else, which leaves `color` alone.
bool parseColor(std::string_view text, Color& color);

// Each channel times its multiplier plus its offset, then clamped. Parts of a display tree are transformed by their own
// first, then by those of their ancestors.
struct ColorTransform {
    Color multiply{1, 1, 1, 1};
    Color offset{0, 0, 0, 0};

    ColorTransform() = default;
    ColorTransform(const Color& multiply, const Color& offset) : multiply(multiply), offset(offset) {}
    explicit ColorTransform(const Color& tint) : multiply(tint) {}

    Color apply(const Color& color) const;
    bool hasOffset() const { return !(offset == Color{0, 0, 0, 0}); }
    friend ColorTransform operator*(const ColorTransform& outer, const ColorTransform& inner);
    bool operator==(const ColorTransform&) const = default;
};

// All that a place in the display tree does to colours: the transform, then the loss of colour (0 none, 1 all).
struct Tone {
    ColorTransform transform;
    float gray = 0;

    Color apply(const Color& color) const;
    // Only multipliers up to 1: these can be left to the corners of what is drawn.
    bool isPlain() const;
    bool operator==(const Tone&) const = default;
};

// As the drawing hardware takes it: bytes in the order r, g, b, a, colours multiplied by alpha.
std::uint32_t packed(const Color& color);

} // namespace movie
