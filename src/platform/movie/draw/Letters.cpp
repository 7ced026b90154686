// Letters as quads of the atlas. They are drawn for the size that they have on the screen, pixel for pixel, so that
// text is sharp at every scale.
#include "platform/movie/draw/Painter.h"
#include "platform/movie/text/TextLayout.h"

namespace movie {
namespace {

constexpr float kLargest = 300; // pixels; larger letters are stretched

// Small letters start on parts of a pixel, else their gaps look uneven.
float penStep(float pixels) { return pixels < 24 ? 0.25f : pixels < 48 ? 0.5f : 1; }

void addLetter(Mesh& mesh, const Atlas::Letter& letter, Point corner, const Matrix& stretch, Point origin,
               std::uint32_t color) {
    const Atlas::Spot& spot = letter.spot;
    if (spot.width == 0) return;
    const auto first = static_cast<std::uint32_t>(mesh.vertices.size());
    constexpr float side = Atlas::kSide;
    for (int i = 0; i < 4; ++i) {
        const auto x = static_cast<float>(i == 1 || i == 2 ? spot.width : 0);
        const auto y = static_cast<float>(i >= 2 ? spot.height : 0);
        const Point at = origin + stretch.apply(corner + Point{x, y});
        mesh.vertices.push_back(
            {at.x, at.y, (static_cast<float>(spot.x) + x) / side, (static_cast<float>(spot.y) + y) / side, color});
    }
    mesh.indices.insert(mesh.indices.end(), {first, first + 1, first + 2, first, first + 2, first + 3});
    const auto last = static_cast<std::uint32_t>(mesh.indices.size());
    if (!mesh.parts.empty() && mesh.parts.back().page == spot.page)
        mesh.parts.back().lastIndex = last;
    else
        mesh.parts.push_back({spot.page, last});
}

} // namespace

void Painter::letters(LetterCache& cache, const TextLayout& layout, const Letters& look) {
    const Matrix& m = state_.matrix;
    const float wanted = std::sqrt(std::abs(m.determinant()));
    if (layout.glyphs().empty() || wanted <= 0) return;

    // Drawing letters anew for every step of a growing window would cost more than the frame has: they are stretched
    // until the size has been the same twice.
    const bool settled = cache.wanted == wanted;
    const float before = cache.scale;
    if (settled)
        cache.scale = wanted;
    else if (cache.scale <= 0 || std::abs(std::log2(wanted / cache.scale)) > 0.8f)
        cache.scale = std::abs(std::log2(wanted / scale_)) < 0.5f ? scale_ : wanted;
    cache.wanted = wanted;
    cache.stale = cache.stale || cache.scale != before;

    const float pixels = std::min(layout.size() * cache.scale, kLargest), scale = pixels / layout.size();
    const bool exact = m.b == 0 && m.c == 0 && m.a > 0 && m.d > 0 && std::abs(m.a - scale) < 1e-4f * scale &&
                       std::abs(m.d - scale) < 1e-4f * scale;
    if (refresh(cache, m, state_.tone)) {
        const Matrix stretch = exact ? Matrix{} : Matrix{m.a / scale, m.b / scale, m.c / scale, m.d / scale, 0, 0};
        const float step = penStep(pixels);
        const auto add = [&](float edge, const Color& color, bool colored) {
            const std::uint32_t plain = packed(state_.tone.apply(color));
            for (const TextLayout::Glyph& glyph : layout.glyphs()) {
                if (look.shown >= 0 && glyph.character >= look.shown) continue;
                const Point pen = glyph.pen * scale;
                const float x = std::floor(pen.x / step + 0.5f) * step, whole = std::floor(x);
                const Atlas::Letter& letter = atlas_.letter(*glyph.file, glyph.id, pixels, x - whole, edge);
                const Point corner{whole + static_cast<float>(letter.left),
                                   std::round(pen.y) + static_cast<float>(letter.top)};
                const bool own = colored && glyph.color >= 0;
                addLetter(cache.mesh, letter, corner, stretch, {},
                          own ? packed(state_.tone.apply(layout.colors()[static_cast<std::size_t>(glyph.color)]))
                              : plain);
            }
        };
        if (look.edgeWidth > 0) add(look.edgeWidth * scale, look.edge, false);
        add(0, look.color, true);
        cache.mesh.finish();
    }
    const Point origin = exact ? Point{std::round(m.tx), std::round(m.ty)} : Point{m.tx, m.ty};
    emit(cache, origin, nullptr, {});
}

} // namespace movie
