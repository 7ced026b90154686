// Colours and what the display tree does to them on their way to the screen.
#pragma once

#include "platform/engine/Maths.h"

#include <string_view>

namespace movie {

using engine::Color; // not multiplied by alpha

// "#rgb", "#rgba", "#rrggbb" or "#rrggbbaa"; false for anything else, which leaves `color` alone.
bool parseColor(std::string_view text, Color& color);

// Each channel times its multiplier plus its offset, then clamped. Parts of a display tree are transformed by their own
// first, then by those of their ancestors.
struct ColorTransform {
    Color multiply = Color::white;
    Color offset = Color::clear;

    ColorTransform() = default;
    ColorTransform(const Color& multiply, const Color& offset) : multiply(multiply), offset(offset) {}
    explicit ColorTransform(const Color& tint) : multiply(tint) {}

    Color apply(const Color& color) const;
    bool hasOffset() const { return !(offset == Color::clear); }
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
