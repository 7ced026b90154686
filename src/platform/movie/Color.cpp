#include "platform/movie/Color.h"

#include "core/HexDigit.h"

#include <algorithm>
#include <cmath>

namespace movie {

using QuenCore::hexDigit;

bool parseColor(std::string_view text, Color& color) {
    if (text.empty() || text.front() != '#') return false;
    text.remove_prefix(1);
    if (text.size() != 3 && text.size() != 4 && text.size() != 6 && text.size() != 8) return false;
    if (std::any_of(text.begin(), text.end(), [](char c) { return hexDigit(c) < 0; })) return false;
    const std::size_t digits = text.size() <= 4 ? 1 : 2;
    const auto channel = [&](std::size_t i) {
        if (i * digits >= text.size()) return 1.0f;
        const int high = hexDigit(text[i * digits]);
        return static_cast<float>(high * 16 + (digits == 1 ? high : hexDigit(text[i * digits + 1]))) / 255;
    };
    color = Color(channel(0), channel(1), channel(2), channel(3));
    return true;
}

Color ColorTransform::apply(const Color& c) const {
    return {engine::clamp01(c.r * multiply.r + offset.r), engine::clamp01(c.g * multiply.g + offset.g),
            engine::clamp01(c.b * multiply.b + offset.b), engine::clamp01(c.a * multiply.a + offset.a)};
}

ColorTransform operator*(const ColorTransform& outer, const ColorTransform& inner) {
    const Color &m = outer.multiply, &o = outer.offset;
    return {{m.r * inner.multiply.r, m.g * inner.multiply.g, m.b * inner.multiply.b, m.a * inner.multiply.a},
            {m.r * inner.offset.r + o.r, m.g * inner.offset.g + o.g, m.b * inner.offset.b + o.b,
             m.a * inner.offset.a + o.a}};
}

Color Tone::apply(const Color& color) const {
    const Color c = transform.apply(color);
    if (gray <= 0) return c;
    const float light = c.r * 0.299f + c.g * 0.587f + c.b * 0.114f;
    return engine::lerp(c, {light, light, light, c.a}, std::min(gray, 1.0f));
}

bool Tone::isPlain() const {
    const Color& m = transform.multiply;
    return gray <= 0 && !transform.hasOffset() && std::max({m.r, m.g, m.b, m.a}) <= 1;
}

std::uint32_t packed(const Color& c) {
    const float alpha = engine::clamp01(c.a) * 255;
    const auto byte = [](float value) { return static_cast<std::uint32_t>(value + 0.5f); };
    return byte(engine::clamp01(c.r) * alpha) | byte(engine::clamp01(c.g) * alpha) << 8 |
           byte(engine::clamp01(c.b) * alpha) << 16 | byte(alpha) << 24;
}

} // namespace movie
