#include "platform/movie/draw/Canvas.h"

#include "platform/engine/drawing/Display.h"
#include "platform/engine/drawing/Graphics.h"
#include "platform/movie/draw/Hash.h"

#include <algorithm>
#include <bit>
#include <cmath>

namespace movie {

namespace gpu = engine::gpu;

namespace {

constexpr int kTile = 64; // pixels
// Two rectangles become one unless that adds more tiles than this: each rectangle costs some calls.
constexpr int kWaste = 4;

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

struct Tiles { // [x, xEnd) × [y, yEnd)
    int x, y, xEnd, yEnd;
    int count() const { return (xEnd - x) * (yEnd - y); }
    Tiles with(const Tiles& o) const {
        return {std::min(x, o.x), std::min(y, o.y), std::max(xEnd, o.xEnd), std::max(yEnd, o.yEnd)};
    }
};

void join(std::vector<Tiles>& all) {
    for (std::size_t i = 0; i < all.size(); ++i) {
        for (std::size_t k = i + 1; k < all.size(); ++k) {
            const Tiles both = all[i].with(all[k]);
            if (both.count() > all[i].count() + all[k].count() + kWaste) continue;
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
    looks_.assign(std::size_t(columns_ * rows_), 0);
}

// Adds what each piece of the layer shows to the tiles that it touches.
void Canvas::look(const Layer& layer) {
    const DrawList& list = *layer.list;
    const float top = layer.area.yMax();
    const std::uint64_t base =
        mix(mix(std::bit_cast<std::uintptr_t>(layer.painter), layer.atlas->generation()), layer.area.x, top);
    const DrawCall* call = nullptr;
    std::uint64_t callLook = 0;
    for (const DrawList::Piece& piece : list.pieces) {
        if (call != &list.calls[piece.call]) {
            call = &list.calls[piece.call];
            callLook = mix(base, lookOf(*call));
        }
        const std::uint64_t look = mix(callLook, piece.look) | 1;
        const auto tile = [](float pixels, int end) { return std::clamp(int(std::floor(pixels / kTile)), 0, end); };
        const Rect& e = piece.extent;
        const int left = tile(layer.area.x + e.x, columns_ - 1), right = tile(layer.area.x + e.xMax(), columns_ - 1);
        const int low = tile(top - e.yMax(), rows_ - 1), high = tile(top - e.y, rows_ - 1);
        for (int y = low; y <= high; ++y) {
            std::uint64_t* row = &looks_[std::size_t(y * columns_)];
            for (int x = left; x <= right; ++x) row[x] = mix(row[x], look);
        }
    }
}

// Rectangles of tiles, few rather than tight.
void Canvas::findAreas(const std::vector<bool>& marked, std::vector<gpu::Area>& areas) const {
    static std::vector<Tiles> found;
    found.clear();
    for (int y = 0; y < rows_; ++y) {
        for (int x = 0; x < columns_; ++x) {
            if (!marked[std::size_t(y * columns_ + x)]) continue;
            const int start = x;
            while (x < columns_ && marked[std::size_t(y * columns_ + x)]) ++x;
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

void Canvas::draw(std::span<const Layer> layers) {
    fit(engine::Display::width(), engine::Display::height());
    before_.swap(looks_);
    looks_.assign(before_.size(), 0);
    for (const Layer& layer : layers) look(layer);

    changed_.resize(looks_.size());
    covered_.resize(looks_.size());
    for (std::size_t i = 0; i < looks_.size(); ++i) {
        changed_[i] = looks_[i] != before_[i];
        covered_[i] = looks_[i] != 0;
    }

    findAreas(changed_, changedAreas_);
    if (!changedAreas_.empty()) {
        for (const Layer& layer : layers) layer.painter->load(*layer.list, *layer.atlas);
        surface_->startDrawing();
        for (const gpu::Area& part : changedAreas_) {
            constexpr float transparent[4] = {};
            gpu::setScissor(part);
            gpu::clear({.color = transparent, .stencil = true});
            for (const Layer& layer : layers) layer.painter->draw(*layer.list, layer.area, &part);
        }
    }
    findAreas(covered_, coveredAreas_);
    engine::Graphics::lay(*surface_, coveredAreas_);
}

} // namespace movie
