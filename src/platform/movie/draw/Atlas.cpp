/*
 * Packs letters and gradients into pages row by row and remembers where each one lies. A lookup
 * returns a known spot; otherwise the picture is made, given room by place() and queued in
 * uploads_. Without room the spot stays at width 0, which draws nothing, and full_ makes the next
 * startFrame() clear everything and raise the generation. That waits for the next frame so that
 * spots already handed out in this one stay valid.
 */
#include "platform/movie/draw/Atlas.h"

#include "platform/movie/draw/Hash.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace movie {
namespace {

constexpr int kLine = 256, kDisc = 96; // pixels of a linear gradient, and of each side of a radial one
constexpr int kWhiteSide = 4;

std::size_t hashOf(const Color& c) { return mix(mix(0, c.r, c.g), c.b, c.a); }

Color colorAt(const Gradient& gradient, float at) {
    // Stops are evenly spaced: with three of them, 0.75 gives place 1.5, halfway between stops 1
    // and 2. At least one stop is needed, as size() - 1 would wrap.
    const float place = std::clamp(at, 0.0f, 1.0f) * static_cast<float>(gradient.stops.size() - 1);
    const auto stop = std::min(static_cast<std::size_t>(place), gradient.stops.size() - 1);
    const auto next = std::min(stop + 1, gradient.stops.size() - 1);
    return engine::lerp(gradient.stops[stop], gradient.stops[next], place - static_cast<float>(stop));
}

} // namespace

std::size_t Atlas::LetterHash::operator()(const LetterKey& key) const {
    std::size_t hash = std::hash<const void*>()(key.font);
    for (const std::int32_t part : {static_cast<std::int32_t>(key.glyph), key.pixels, key.shift, key.edge})
        hash = mix(hash, static_cast<std::size_t>(part));
    return hash;
}

Atlas::Atlas() { openPage(); }

void Atlas::clear() {
    letters_.clear();
    gradients_.clear();
    uploads_.clear();
    page_ = -1;
    full_ = false;
    ++generation_;
    openPage();
}

void Atlas::startFrame() {
    if (full_) clear();
}

void Atlas::openPage() {
    ++page_;
    x_ = kWhiteSide + 1;
    y_ = 0;
    rowHeight_ = kWhiteSide + 1;
    uploads_.push_back(
        {{page_, 0, 0, kWhiteSide, kWhiteSide}, std::vector<std::uint32_t>(kWhiteSide * kWhiteSide, 0xFFFFFFFFu)});
}

Atlas::Upload* Atlas::place(int width, int height, Spot& spot) {
    if (x_ + width > kSide) {
        x_ = 0;
        y_ += rowHeight_;
        rowHeight_ = 0;
    }
    if (y_ + height > kSide) {
        if (page_ + 1 == kPages || height > kSide || width > kSide) {
            full_ = true;
            return nullptr;
        }
        openPage();
    }
    spot = {page_, x_, y_, width, height};
    x_ += width + 1; // an empty pixel between neighbours
    rowHeight_ = std::max(rowHeight_, height + 1);
    uploads_.push_back({spot, std::vector<std::uint32_t>(static_cast<std::size_t>(width) * height)});
    // Points into uploads_, so it holds only until the next picture is queued.
    return &uploads_.back();
}

const Atlas::Letter& Atlas::letter(const FontFile& font, std::uint32_t glyph, float pixels, float shift, float edge) {
    // Sizes count in steps of 1/64 pixel: 12.5 becomes 800, and tiny differences of rounding
    // mostly find the same letter.
    const auto fixed = [](float value) { return static_cast<std::int32_t>(std::lround(value * 64)); };
    const auto [found, isNew] = letters_.try_emplace({&font, glyph, fixed(pixels), fixed(shift), fixed(edge)});
    Letter& letter = found->second;
    if (!isNew) return letter;
    const GlyphImage image = font.draw(glyph, pixels, shift, edge);
    // A glyph without pixels keeps its entry with width 0, so the font isn't asked for it again.
    if (image.width == 0 || image.height == 0) return letter;
    letter.left = image.left;
    letter.top = image.top;
    // The coverage goes into all four bytes: 0x80 becomes 0x80808080, white at half strength.
    if (Upload* upload = place(image.width, image.height, letter.spot))
        for (std::size_t i = 0; i < image.pixels.size(); ++i) upload->pixels[i] = image.pixels[i] * 0x01010101u;
    return letter;
}

const Atlas::Spot& Atlas::gradient(const Gradient& gradient, const Tone& tone) {
    std::size_t hash = mix(gradient.radial, std::hash<float>()(tone.gray));
    for (const Color& stop : gradient.stops) hash = mix(hash, hashOf(stop));
    hash = mix(mix(hash, hashOf(tone.transform.multiply)), hashOf(tone.transform.offset));
    const auto [first, last] = gradients_.equal_range(hash);
    for (auto i = first; i != last; ++i) {
        const GradientSpot& known = i->second;
        // Different gradients may share a hash, so the contents decide. The angle is left out,
        // since the picture doesn't depend on it.
        if (known.gradient.radial == gradient.radial && known.gradient.stops == gradient.stops && known.tone == tone)
            return known.spot;
    }
    GradientSpot& made = gradients_.emplace(hash, GradientSpot{gradient, tone, {}})->second;
    const int width = gradient.radial ? kDisc : kLine, height = gradient.radial ? kDisc : 3;
    Upload* upload = place(width, height, made.spot);
    if (!upload) return made.spot;
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) {
            // The middles of the first and last pixels stand for the ends.
            const float across = static_cast<float>(x) / static_cast<float>(width - 1);
            const float down = static_cast<float>(y) / static_cast<float>(height - 1);
            // Linear: x from 0 to 255 runs from -0.25 to 1.25, and colorAt() holds the end colours
            // outside 0 to 1. Radial: 0 in the middle, 1 at the middle of a side, more in the
            // corners.
            const float at =
                gradient.radial ? std::hypot(across - 0.5f, down - 0.5f) * 2 : across * (1 + 2 * kBefore) - kBefore;
            upload->pixels[static_cast<std::size_t>(y * width + x)] = packed(tone.apply(colorAt(gradient, at)));
        }
    }
    return made.spot;
}

} // namespace movie
