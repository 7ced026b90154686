/*
 * Splits the screen into tiles and hashes what shows in each, so that only areas with a tile whose
 * hash has changed are drawn anew. draw() keeps the last tiles in before_, lets look() walk the
 * layers from the lowest up, turns changed tiles into a few rectangles and redraws each from the
 * lowest piece that still matters. show() relies on the areas and hidesAll_ that draw() left, so
 * draw() must come first. Pieces count downwards from the top of their layer, tiles upwards from
 * the bottom of the screen.
 */
#include "platform/movie/draw/Canvas.h"

#include "platform/engine/drawing/Display.h"
#include "platform/engine/drawing/Graphics.h"
#include "platform/movie/draw/Hash.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <span>
#include <utility>

namespace movie {

namespace gpu = engine::gpu;

namespace {

constexpr int kTile = 64; // pixels
// Two rectangles become one unless that adds more tiles than this: each rectangle costs some calls.
constexpr int kWaste = 4;
constexpr float kNearly = 1 / 64.0f; // pixels

// Mixes what a call adds to the look of its pieces. A texture counts by its address, its number of
// changes and whether it is destroyed, so new contents under the same address are noticed too.
std::uint64_t lookOf(const DrawCall& call) {
    std::uint64_t hash = mix(std::uint64_t(call.step) << 8 | call.maskDepth, std::uint64_t(call.page));
    hash = mix(hash, std::uint64_t(call.marks.test) << 24 | std::uint64_t(call.marks.write) << 16 |
                         std::uint64_t(call.marks.value) << 8 | call.marks.mask);
    if (!call.texture) return hash;
    hash = mix(hash, std::bit_cast<std::uintptr_t>(&*call.texture));
    hash = mix(hash, std::uint64_t(call.texture->changes()) << 1 | call.texture->isDestroyed());
    const ColorTransform& t = call.tone.transform;
    for (const Color& c : {t.multiply, t.offset}) hash = mix(mix(hash, c.r, c.g), c.b, c.a);
    return mix(hash, std::bit_cast<std::uint32_t>(call.tone.gray));
}

// Where a piece hides all below it: known of upright rectangles in one colour or between two.
Rect solidPart(const DrawList& list, const DrawList::Piece& piece) {
    const DrawCall& call = list.calls[piece.call];
    const bool isMask = call.step != MaskStep::Draw || call.maskDepth > 0 || !(call.marks == gpu::Stencil());
    constexpr std::uint32_t kEdges = 4 * 6; // indices; two triangles follow
    // Under a mask a piece may show only in part, and one narrower than a full tile can't cover it
    // from side to side, so neither is looked at further.
    if (call.texture || isMask || piece.extent.width < kTile || piece.indexCount < kEdges + 6) return {};
    const auto corners = std::span(list.indices).subspan(piece.firstIndex + kEdges, 6);
    if (corners[0] != corners[3] || corners[2] != corners[4]) return {}; // their common side
    Extent extent;
    for (const std::uint32_t corner : corners) {
        // Each is followed by the same one half a pixel outside, where the edge has faded out.
        if (corner + 1 >= list.vertices.size() || list.vertices[corner + 1].color != 0) return {};
        const Vertex& v = list.vertices[corner];
        // Full alpha, and the texture taken from the white pixel: no letter or gradient that might
        // let something through.
        if (v.color >> 24 != 0xFF || v.u != Atlas::kWhite || v.v != Atlas::kWhite) return {};
        extent.add(Point{v.x, v.y});
    }
    const Rect r = extent.rect();
    const auto isOnEdge = [](float at, float low, float high) {
        return std::abs(at - low) < kNearly || std::abs(at - high) < kNearly;
    };
    for (const std::uint32_t corner : corners) {
        const Vertex& v = list.vertices[corner];
        if (!isOnEdge(v.x, r.x, r.xMax()) || !isOnEdge(v.y, r.y, r.yMax())) return {};
    }
    // Full strength reaches to these corners, so pixels whose middles lie there are still full.
    // Corners at 0.5 and 99.5 fill pixels 0 to 99, the rectangle from 0 to 100.
    return {r.x - 0.5f, r.y - 0.5f, r.width + 1, r.height + 1};
}

struct Tiles { // [x, xEnd) × [y, yEnd)
    int x, y, xEnd, yEnd;
    int count() const { return (xEnd - x) * (yEnd - y); }
    bool overlaps(const Tiles& o) const { return x < o.xEnd && o.x < xEnd && y < o.yEnd && o.y < yEnd; }
    Tiles with(const Tiles& o) const {
        return {std::min(x, o.x), std::min(y, o.y), std::max(xEnd, o.xEnd), std::max(yEnd, o.yEnd)};
    }
};

// They never overlap: what is translucent would lie on the screen twice.
void join(std::vector<Tiles>& all) {
    for (std::size_t i = 0; i < all.size(); ++i) {
        for (std::size_t k = i + 1; k < all.size(); ++k) {
            const Tiles both = all[i].with(all[k]);
            // Two strips of 2 tiles with a gap of one tile make 5, not more than 2 + 2 + 4, so
            // they are joined.
            if (both.count() > all[i].count() + all[k].count() + kWaste) continue;
            const auto isInTheWay = [&](const Tiles& other) {
                return &other != &all[i] && &other != &all[k] && other.overlaps(both);
            };
            // A union that cuts into a third rectangle would make two of them overlap.
            if (std::ranges::any_of(all, isInTheWay)) continue;
            all[i] = both;
            all.erase(all.begin() + std::ptrdiff_t(k));
            k = i; // the larger one may take others in
        }
    }
}

} // namespace

void Canvas::fit(int width, int height) {
    if (surface_ && surface_->form().width == width && surface_->form().height == height) return;
    surface_ = std::make_unique<engine::Surface>(engine::Surface::Form{.width = width, .height = height});
    columns_ = (width + kTile - 1) / kTile;
    rows_ = (height + kTile - 1) / kTile;
    // These empty tiles become before_ in draw(), so what shows on the new surface counts as
    // changed.
    tiles_.assign(std::size_t(columns_ * rows_), {});
}

// Those that are filled wholly.
Canvas::Pixels Canvas::pixelsIn(const Rect& solid, const Rect& area) {
    // Rounds inwards, so a pixel covered in part doesn't count, but forgives 1/64: an edge at
    // 10.01 still begins with pixel 10, one at 10.3 with pixel 11.
    const auto first = [](float edge) { return int(std::ceil(edge - kNearly)); };
    const auto end = [](float edge) { return int(std::floor(edge + kNearly)); };
    const float left = std::max(solid.x, 0.0f), right = std::min(solid.xMax(), area.width);
    const float top = std::max(solid.y, 0.0f), bottom = std::min(solid.yMax(), area.height);
    return {first(area.x + left), first(area.yMax() - bottom), end(area.x + right), end(area.yMax() - top)};
}

Canvas::Pixels Canvas::pixelsOf(int column, int row) const {
    const auto& form = surface_->form();
    const int x = column * kTile, y = row * kTile;
    // The last column and row end with the surface: at a width of 100, column 1 is 64 to 100.
    return {x, y, std::min(x + kTile, form.width), std::min(y + kTile, form.height)};
}

// By something solid that reaches from side to side.
void Canvas::Tile::hide(int from, int to) {
    if (from >= to) return;
    // One range of rows is kept. Ranges that touch are joined: 0 to 20 and 20 to 64 give 0 to 64.
    // Of two that lie apart the larger stays, which may miss hidden rows but claims none that
    // show.
    if (from <= solidTo && to >= solidFrom && solidFrom < solidTo) {
        solidFrom = std::min(solidFrom, from);
        solidTo = std::max(solidTo, to);
    } else if (to - from > solidTo - solidFrom) {
        solidFrom = from;
        solidTo = to;
    }
}

// Adds what each piece of the layer shows to the tiles that it touches.
void Canvas::look(std::uint32_t number, const Layer& layer) {
    const DrawList& list = *layer.list;
    const float top = layer.area.yMax();
    // What holds for the whole layer: once its atlas has started over or the layer has moved, the
    // looks of all its pieces differ.
    const std::uint64_t base =
        mix(mix(std::bit_cast<std::uintptr_t>(layer.painter), layer.atlas->generation()), layer.area.x, top);
    const DrawCall* call = nullptr;
    std::uint64_t callLook = 0;
    for (std::uint32_t i = 0; i < list.pieces.size(); ++i) {
        const DrawList::Piece& piece = list.pieces[i];
        if (call != &list.calls[piece.call]) {
            call = &list.calls[piece.call];
            callLook = mix(base, lookOf(*call));
        }
        const std::uint64_t look = mix(callLook, piece.look) | 1;
        const auto tile = [](float pixels, int end) { return std::clamp(int(std::floor(pixels / kTile)), 0, end); };
        const Rect& e = piece.extent;
        const int left = tile(layer.area.x + e.x, columns_ - 1), right = tile(layer.area.x + e.xMax(), columns_ - 1);
        const int low = tile(top - e.yMax(), rows_ - 1), high = tile(top - e.y, rows_ - 1);
        const Pixels solid = pixelsIn(solidPart(list, piece), layer.area);
        for (int y = low; y <= high; ++y) {
            for (int x = left; x <= right; ++x) {
                Tile& own = tiles_[std::size_t(y * columns_ + x)];
                const Pixels all = pixelsOf(x, y);
                if (solid.x <= all.x && solid.xEnd >= all.xEnd) {
                    // The piece covers the whole tile: the hash starts over, so changes below it
                    // cause no redraw, and drawing may begin with this piece.
                    if (solid.y <= all.y && solid.yEnd >= all.yEnd) own = {.layer = number, .piece = i};
                    own.hide(std::max(solid.y, all.y), std::min(solid.yEnd, all.yEnd));
                }
                own.look = mix(own.look, look);
            }
        }
    }
}

// Rectangles of tiles, few rather than tight.
void Canvas::findAreas(const std::vector<bool>& marked, std::vector<gpu::Area>& areas) const {
    // Shared by all calls, so they must not run at the same time.
    static std::vector<Tiles> found;
    found.clear();
    for (int y = 0; y < rows_; ++y) {
        for (int x = 0; x < columns_; ++x) {
            if (!marked[std::size_t(y * columns_ + x)]) continue;
            const int start = x;
            while (x < columns_ && marked[std::size_t(y * columns_ + x)]) ++x;
            // A run of marked tiles continues the rectangle below it if both have the same ends;
            // otherwise it starts a new one.
            const auto below =
                std::ranges::find_if(found, [&](const Tiles& t) { return t.yEnd == y && t.x == start && t.xEnd == x; });
            if (below != found.end())
                ++below->yEnd;
            else
                found.push_back({start, y, x, y + 1});
        }
    }
    join(found);
    areas.clear();
    const auto& form = surface_->form();
    for (const Tiles& t : found) {
        const int x = t.x * kTile, y = t.y * kTile;
        areas.push_back({x, y, std::min(t.xEnd * kTile, form.width) - x, std::min(t.yEnd * kTile, form.height) - y});
    }
}

// Begins with what hides all before it.
void Canvas::draw(std::span<const Layer> layers, const gpu::Area& part) const {
    std::pair<std::uint32_t, std::uint32_t> first{~0u, 0};
    for (int y = part.y / kTile; y * kTile < part.y + part.height; ++y)
        for (int x = part.x / kTile; x * kTile < part.x + part.width; ++x) {
            const Tile& tile = tiles_[std::size_t(y * columns_ + x)];
            // Pairs compare by layer, then by piece, so this finds the lowest start that any tile
            // of the area needs.
            first = std::min(first, {tile.layer, tile.piece});
        }
    constexpr float transparent[4] = {};
    gpu::setScissor(part);
    // The surface still holds the last picture, which must go from this area before translucent
    // pieces are drawn there again.
    gpu::clear({.color = transparent, .stencil = true});
    for (std::size_t i = first.first; i < layers.size(); ++i)
        layers[i].painter->draw(*layers[i].list, layers[i].area, &part, i == first.first ? first.second : 0);
}

bool Canvas::draw(std::span<const Layer> layers) {
    // Must come before the swap: it empties tiles_ when the size changes, and the swap makes them
    // the last frame.
    fit(engine::Display::width(), engine::Display::height());
    before_.swap(tiles_);
    tiles_.assign(before_.size(), {});
    for (std::uint32_t i = 0; i < layers.size(); ++i) look(i, layers[i]);

    changed_.resize(tiles_.size());
    covered_.resize(tiles_.size());
    hidesAll_ = true;
    for (std::size_t i = 0; i < tiles_.size(); ++i) {
        const Tile& tile = tiles_[i];
        // A tile that has just become empty is changed but not covered: it is cleared, and show()
        // needn't lay it.
        changed_[i] = tile.look != before_[i].look;
        covered_[i] = tile.look != 0;
        const Pixels all = pixelsOf(int(i) % columns_, int(i) / columns_);
        hidesAll_ = hidesAll_ && tile.solidFrom <= all.y && tile.solidTo >= all.yEnd;
    }

    findAreas(changed_, changedAreas_);
    if (!changedAreas_.empty()) {
        for (const Layer& layer : layers) layer.painter->load(*layer.list, *layer.atlas);
        surface_->startDrawing();
        for (const gpu::Area& part : changedAreas_) draw(layers, part);
    }
    findAreas(covered_, coveredAreas_);
    return hidesAll_;
}

void Canvas::show() {
    // If the surface hides everything and still stands on the screen, laying the changed areas is
    // enough; otherwise all covered ones are laid.
    const bool stands = hidesAll_ && engine::Graphics::standsOnScreen(*surface_);
    engine::Graphics::lay(*surface_, stands ? changedAreas_ : coveredAreas_, hidesAll_);
}

} // namespace movie
