#include "platform/movie/draw/Painter.h"

#include "core/Scratch.h"
#include "platform/engine/drawing/Material.h"
#include "platform/movie/DisplayObject.h"

#include <array>

namespace movie {
namespace {

Rect common(const Rect& a, const Rect& b) {
    const float x = std::max(a.x, b.x), y = std::max(a.y, b.y);
    return {x, y, std::max(std::min(a.xMax(), b.xMax()) - x, 0.0f), std::max(std::min(a.yMax(), b.yMax()) - y, 0.0f)};
}

} // namespace

void Painter::start(float width, float height, float scale) {
    atlas_.startFrame();
    list_.clear();
    borders_.clear();
    state_ = {};
    state_.visible = {0, 0, width, height};
    scale_ = scale;
    step_ = MaskStep::Draw;
    maskDepth_ = 0;
    masksInUse_ = 0;
}

void Painter::draw(DisplayObject& object) {
    if (!object.visible_ || object.culled || object.masks_ > 0 || object.alpha <= 0) return;
    const std::shared_ptr<DisplayObject> mask = object.mask();
    if (!mask) return drawContent(object);
    if (masksInUse_ == masks_.size()) masks_.push_back(std::make_unique<MaskOutline>());
    MaskOutline& outline = *masks_[masksInUse_++];
    outline.clear();
    mask->addToMask(mask->globalMatrix(), outline);
    if (outline.isSimple()) {
        drawInParts(object, outline);
    } else if (outline.figures > 0) {
        drawMask(*mask, MaskStep::Enter);
        drawContent(object);
        drawMask(*mask, MaskStep::Leave);
    }
    --masksInUse_;
}

void Painter::drawContent(DisplayObject& object) {
    const State outer = state_;
    const std::size_t borders = borders_.size();
    enter(object);
    if (const Rect* rect = object.clipRect()) clip(*rect);
    if (state_.visible.width > 0 && state_.visible.height > 0) object.draw(*this);
    state_ = outer;
    borders_.resize(borders);
}

void Painter::drawInParts(DisplayObject& object, const MaskOutline& mask) {
    const Rect visible = state_.visible;
    const std::size_t borders = borders_.size();
    std::uint32_t first = 0;
    for (const std::uint32_t end : mask.ends) {
        const auto corners = std::span(mask.corners).subspan(first, end - first);
        addBorders(corners, std::span(mask.soft).subspan(first, end - first));
        drawContent(object);
        borders_.resize(borders);
        state_.visible = visible;
        first = end;
    }
}

void Painter::enter(const DisplayObject& object) {
    state_.slices = state_.childSlices;
    state_.childSlices = nullptr;
    if (state_.slices) state_.place = object.matrix();
    state_.outer = state_.matrix;
    state_.matrix = state_.matrix * object.matrix();
    if (object.extras_) state_.tone.transform = state_.tone.transform * object.colorTransform();
    state_.tone.transform.multiply.a *= std::min(object.alpha, 1.0f);
    state_.tone.gray = std::max(state_.tone.gray, object.gray);
}

void Painter::clip(const Rect& rect) {
    const Matrix& m = state_.matrix;
    Rect covered = m.apply(rect);
    if (m.b == 0 && m.c == 0) {
        // Upright windows end between two pixels.
        const float x = std::round(covered.x), y = std::round(covered.y);
        covered = {x, y, std::round(covered.xMax()) - x, std::round(covered.yMax()) - y};
        const Point corners[] = {{x, y}, {covered.xMax(), y}, {covered.xMax(), covered.yMax()}, {x, covered.yMax()}};
        addBorders(corners, std::array<std::uint8_t, 4>{});
    } else {
        const Point corners[] = {m.apply(Point{rect.x, rect.y}), m.apply(Point{rect.xMax(), rect.y}),
                                 m.apply(Point{rect.xMax(), rect.yMax()}), m.apply(Point{rect.x, rect.yMax()})};
        addBorders(corners, std::array<std::uint8_t, 4>{1, 1, 1, 1});
    }
    state_.visible = common(state_.visible, covered);
}

void Painter::addBorders(std::span<const Point> outline, std::span<const std::uint8_t> soft) {
    const float inward = area(outline) < 0 ? -1.0f : 1.0f;
    Extent extent;
    for (std::size_t i = 0; i < outline.size(); ++i) {
        const Point at = outline[i], d = outline[(i + 1) % outline.size()] - at;
        const float l = d.length();
        extent.add(at);
        if (l < 1e-3f) continue;
        const Point normal = Point{-d.y, d.x} * (inward / l);
        borders_.push_back({normal, dot(normal, at), soft[i] != 0});
    }
    const Rect r = extent.rect();
    state_.visible = common(state_.visible, {r.x - 1, r.y - 1, r.width + 2, r.height + 2});
}

void Painter::drawMask(DisplayObject& mask, MaskStep step) {
    const State outer = state_;
    const MaskStep outerStep = step_;
    state_.matrix = mask.globalMatrix();
    state_.tone = {};
    state_.childSlices = nullptr;
    step_ = step;
    mask.draw(*this);
    if (step == MaskStep::Enter)
        ++maskDepth_;
    else
        --maskDepth_;
    step_ = outerStep;
    state_ = outer;
}

// ---- what display objects draw

bool Painter::refresh(MeshCache& cache, const Matrix& matrix, const Tone& tone) {
    const Matrix turned{matrix.a, matrix.b, matrix.c, matrix.d, 0, 0};
    if (!cache.stale && cache.matrix == turned && cache.tone == tone && cache.generation == atlas_.generation())
        return false;
    cache.stale = false;
    cache.matrix = turned;
    cache.tone = tone;
    cache.generation = atlas_.generation();
    cache.mesh.clear();
    return true;
}

void Painter::figure(MeshCache& cache, const Figure& figure, const Matrix& place, const engine::Material* material) {
    Tone tone = state_.tone;
    if (material) tone.transform = tone.transform * ColorTransform(material->mainColor());
    const engine::TexturePtr texture = material ? material->mainTexture() : nullptr;
    Matrix matrix = state_.matrix * place;
    const Slices* slices = nullptr;
    if (state_.slices) {
        Slices own = *state_.slices;
        own.place = state_.place * place;
        cache.stale = cache.stale || cache.slices != own;
        cache.slices = own;
        slices = &*cache.slices;
        matrix = state_.outer;
    }
    if (refresh(cache, matrix, tone)) {
        if (texture)
            builder_.addPicture(cache.mesh, figure.box, {0, 0, 1, 1}, matrix, tone, slices);
        else
            builder_.add(cache.mesh, figure, matrix, tone, slices);
        cache.mesh.measure();
    }
    emit(cache.mesh, {matrix.tx, matrix.ty}, texture, {},
         material ? material->shader()->stencil : engine::gpu::Stencil());
}

void Painter::shifted(Point by, const Rect& area, QuenCore::FunctionRef<void()> draw) {
    const State outer = state_;
    const std::size_t borders = borders_.size();
    clip(area);
    state_.matrix = state_.matrix * Matrix{1, 0, 0, 1, by.x, by.y};
    if (state_.visible.width > 0 && state_.visible.height > 0) draw();
    state_ = outer;
    borders_.resize(borders);
}

void Painter::picture(MeshCache& cache, const engine::TexturePtr& texture, const Rect& box, const Rect& source,
                      bool snaps) {
    if (!texture) return;
    // Multipliers go into the corners; what they can't do is left to the shader.
    const bool plain = state_.tone.isPlain();
    const Tone corners = plain ? state_.tone : Tone{};
    if (refresh(cache, state_.matrix, corners)) {
        builder_.addPicture(cache.mesh, box, source, state_.matrix, corners, nullptr);
        cache.mesh.measure();
    }
    const Matrix& m = state_.matrix;
    const float pixels = static_cast<float>(texture->width()) * source.width; // that are shown
    const bool exact = snaps && m.b == 0 && m.c == 0 && std::abs(m.a * box.width - pixels) < 0.5f;
    emit(cache.mesh, exact ? Point{std::round(m.tx), std::round(m.ty)} : Point{m.tx, m.ty}, texture,
         plain ? Tone{} : state_.tone);
}

// ---- the draw list

void Painter::join(const engine::TexturePtr& texture, int page, const Tone& tone, const engine::gpu::Stencil& marks) {
    if (!list_.calls.empty()) {
        DrawCall& last = list_.calls.back();
        const bool samePage = texture || page < 0 || last.page == page;
        if (last.texture == texture && samePage && last.step == step_ && last.maskDepth == maskDepth_ &&
            last.tone == tone && last.marks == marks)
            return;
    }
    list_.calls.push_back({texture, std::max(page, 0), tone, marks, step_, maskDepth_,
                           static_cast<std::uint32_t>(list_.indices.size()), 0});
}

void Painter::emit(const Mesh& mesh, Point origin, const engine::TexturePtr& texture, const Tone& tone,
                   const engine::gpu::Stencil& marks) {
    const Rect extent{mesh.extent.x + origin.x, mesh.extent.y + origin.y, mesh.extent.width, mesh.extent.height};
    if (mesh.indices.empty() || !overlap(extent, state_.visible)) return;
    crossed_.clear();
    for (std::size_t i = 0; i < borders_.size(); ++i) {
        const Border& border = borders_[i];
        const Point outermost{border.normal.x > 0 ? extent.x : extent.xMax(),
                              border.normal.y > 0 ? extent.y : extent.yMax()};
        if (dot(border.normal, outermost) < border.distance + (border.soft ? 0.5f : 0)) crossed_.push_back(i);
    }
    std::uint32_t first = 0;
    for (const Mesh::Part& part : mesh.parts) {
        join(texture, part.page, tone, marks);
        const auto firstIndex = static_cast<std::uint32_t>(list_.indices.size());
        auto firstVertex = static_cast<std::uint32_t>(list_.vertices.size());
        if (crossed_.empty()) {
            write(mesh, origin, first, part.lastIndex);
            firstVertex = meshStart_;
        } else {
            writeClipped(mesh, origin, first, part.lastIndex);
        }
        const auto lastIndex = static_cast<std::uint32_t>(list_.indices.size());
        DrawCall& call = list_.calls.back();
        call.indexCount = lastIndex - call.firstIndex;
        if (lastIndex > firstIndex) {
            list_.pieces.push_back({common(extent, state_.visible), static_cast<std::uint32_t>(list_.calls.size() - 1),
                                    firstIndex, lastIndex - firstIndex, firstVertex,
                                    static_cast<std::uint32_t>(list_.vertices.size())});
        }
        first = part.lastIndex;
    }
}

void Painter::write(const Mesh& mesh, Point origin, std::uint32_t first, std::uint32_t last) {
    // The vertices of all parts go in with the first one.
    if (first == 0) {
        meshStart_ = static_cast<std::uint32_t>(list_.vertices.size());
        list_.vertices.resize(meshStart_ + mesh.vertices.size());
        Vertex* to = list_.vertices.data() + meshStart_;
        for (const Vertex& v : mesh.vertices) *to++ = {v.x + origin.x, v.y + origin.y, v.u, v.v, v.color};
    }
    const std::size_t start = list_.indices.size();
    list_.indices.resize(start + (last - first));
    std::uint32_t* to = list_.indices.data() + start;
    for (std::uint32_t i = first; i < last; ++i) *to++ = mesh.indices[i] + meshStart_;
}

void Painter::writeClipped(const Mesh& mesh, Point origin, std::uint32_t first, std::uint32_t last) {
    // Triangles that no border touches share their corners. Where each corner is in the list:
    constexpr std::uint32_t kUnknown = UINT32_MAX, kInside = kUnknown - 1, kCut = kUnknown - 2;
    QuenCore::Scratch<std::uint32_t> places;
    places->assign(mesh.vertices.size(), kUnknown);
    const auto isInside = [&](std::uint32_t number) {
        std::uint32_t& place = (*places)[number];
        if (place == kUnknown) {
            const Point at = Point{mesh.vertices[number].x, mesh.vertices[number].y} + origin;
            const bool inside = std::ranges::all_of(
                crossed_, [&](std::size_t i) { return borders_[i].depth(at) >= (borders_[i].soft ? 0.5f : 0.0f); });
            place = inside ? kInside : kCut;
        }
        return place != kCut;
    };
    for (std::uint32_t i = first; i < last; i += 3) {
        const std::span<const std::uint32_t> triangle(&mesh.indices[i], 3);
        if (std::ranges::all_of(triangle, isInside)) {
            for (const std::uint32_t number : triangle) {
                std::uint32_t& place = (*places)[number];
                if (place == kInside) {
                    const Vertex& v = mesh.vertices[number];
                    place = static_cast<std::uint32_t>(list_.vertices.size());
                    list_.vertices.push_back({v.x + origin.x, v.y + origin.y, v.u, v.v, v.color});
                }
                list_.indices.push_back(place);
            }
            continue;
        }
        corners_.clear();
        for (const std::uint32_t number : triangle) {
            const Vertex& v = mesh.vertices[number];
            const auto channel = [&](int shift) { return static_cast<float>(v.color >> shift & 255); };
            corners_.push_back(
                {{v.x + origin.x, v.y + origin.y}, v.u, v.v, channel(0), channel(8), channel(16), channel(24)});
        }
        cut({0, 3}, 0);
    }
}

float Painter::Border::depth(Point p) const { return dot(normal, p) - distance; }

// Keeps what lies inside all crossed borders from number `border` on.
void Painter::cut(Face face, std::size_t border) {
    if (face.count < 3) return;
    // All of them, before anything is split: what lies outside one of them is gone.
    std::size_t crossing = crossed_.size();
    float deepest = 0; // of the face, inside the first border that crosses it
    for (std::size_t i = crossed_.size(); i-- > border;) {
        const Border& line = borders_[crossed_[i]];
        float least = INFINITY, most = -INFINITY;
        for (std::size_t k = 0; k < face.count; ++k) {
            const float depth = line.depth(corners_[face.first + k].at);
            least = std::min(least, depth);
            most = std::max(most, depth);
        }
        const float fade = line.soft ? 0.5f : 0.0f;
        if (most <= -fade) return;
        if (least >= fade) continue;
        crossing = i;
        deepest = most;
    }
    border = crossing;
    if (border == crossed_.size()) return writeFace(face);

    const Border& line = borders_[crossed_[border]];
    const std::size_t end = corners_.size();
    const float fade = line.soft ? 0.5f : 0.0f;
    const bool reachesInside = deepest > fade;
    if (reachesInside) {
        cut(side(face, line, fade, 1), border + 1);
        corners_.resize(end);
    }
    if (!line.soft) return;
    const Face edge = side(reachesInside ? side(face, line, fade, -1) : face, line, -fade, 1);
    for (std::size_t i = 0; i < edge.count; ++i) {
        Corner& c = corners_[edge.first + i];
        const float share = std::clamp(line.depth(c.at) + 0.5f, 0.0f, 1.0f);
        c.r *= share;
        c.g *= share;
        c.b *= share;
        c.a *= share;
    }
    cut(edge, border + 1);
    corners_.resize(end);
}

// The part of a face on the inner side (or, with -1, the outer side) of the line moved inwards by `at`.
Painter::Face Painter::side(Face face, const Border& line, float at, float sign) {
    const std::size_t first = corners_.size();
    for (std::size_t i = 0; i < face.count; ++i) {
        const Corner a = corners_[face.first + i], b = corners_[face.first + (i + 1) % face.count];
        const float da = (line.depth(a.at) - at) * sign, db = (line.depth(b.at) - at) * sign;
        if (da >= 0) corners_.push_back(a);
        if ((da >= 0) == (db >= 0)) continue;
        const float t = da / (da - db);
        corners_.push_back({a.at + (b.at - a.at) * t, std::lerp(a.u, b.u, t), std::lerp(a.v, b.v, t),
                            std::lerp(a.r, b.r, t), std::lerp(a.g, b.g, t), std::lerp(a.b, b.b, t),
                            std::lerp(a.a, b.a, t)});
    }
    return {first, corners_.size() - first};
}

void Painter::writeFace(Face face) {
    const auto start = static_cast<std::uint32_t>(list_.vertices.size());
    const auto byte = [](float value) { return static_cast<std::uint32_t>(value + 0.5f); };
    for (std::size_t i = 0; i < face.count; ++i) {
        const Corner& c = corners_[face.first + i];
        list_.vertices.push_back(
            {c.at.x, c.at.y, c.u, c.v, byte(c.r) | byte(c.g) << 8 | byte(c.b) << 16 | byte(c.a) << 24});
    }
    for (std::uint32_t i = 2; i < face.count; ++i)
        list_.indices.insert(list_.indices.end(), {start, start + i - 1, start + i});
}

} // namespace movie
