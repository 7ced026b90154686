/*
 * Walks through the display objects and writes one frame's draw list. start() resets everything
 * that belongs to a frame; draw() then takes care of masks, passes matrix, tone and clipping down
 * in state_ and borders_, and lets the object draw itself. What it draws comes back through
 * figure(), picture() and shifted(). The first two rebuild a cached mesh only when needed, and
 * emit() skips it if out of sight, cuts it at the borders it crosses and adds it to the list.
 * Whoever changes state_ or borders_ for an object puts them back afterwards.
 */
#include "platform/movie/draw/Painter.h"

#include "platform/engine/drawing/Material.h"
#include "platform/movie/DisplayObject.h"
#include "platform/movie/draw/Hash.h"

#include <array>

namespace movie {
namespace {

Rect common(const Rect& a, const Rect& b) {
    const float x = std::max(a.x, b.x), y = std::max(a.y, b.y);
    // Without overlap the size is 0, not negative; drawContent() and shifted() test for that.
    return {x, y, std::max(std::min(a.xMax(), b.xMax()) - x, 0.0f), std::max(std::min(a.yMax(), b.yMax()) - y, 0.0f)};
}

// Numbers of things that move together differ by rounding; less than this changes no colour.
bool isSame(const Border& a, const Border& b) {
    const auto isNear = [](Point p, Point q, float most) {
        return std::abs(p.x - q.x) < most && std::abs(p.y - q.y) < most;
    };
    // Normals are compared more strictly because their error grows with the distance: 1/4096
    // shifts a line by a quarter of a pixel 1024 pixels away.
    return a.soft == b.soft && isNear(a.at, b.at, 1 / 256.0f) && isNear(a.normal, b.normal, 1 / 4096.0f);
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
    // Objects in use as masks are passed over here; drawMask() calls their draw() directly.
    if (!object.visible_ || object.culled || object.masks_ > 0 || object.alpha <= 0) return;
    const std::shared_ptr<DisplayObject> mask = object.mask();
    if (!mask) return drawContent(object);
    // Masks can be nested, so each level has an outline of its own, and masksInUse_ works as a
    // stack. They are held by pointer because the list may grow during the drawing below while
    // `outline` is still in use.
    if (masksInUse_ == masks_.size()) masks_.push_back(std::make_unique<MaskOutline>());
    MaskOutline& outline = *masks_[masksInUse_++];
    outline.clear();
    mask->addToMask(mask->globalMatrix(), outline);
    // A mask without any figures fits neither case, and the object stays hidden.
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
    // The object's matrix has to be in place before clip(), since the clip rectangle is in the
    // object's own space.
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
    // Draws the whole content again for each part, within that part's borders alone. Ends of 4 and
    // 9 stand for corners 0 to 3 and 4 to 8. Edges between two parts aren't soft, otherwise both
    // sides would fade there and a seam would show.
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
    // Slices reach one level down: what the parent set for its children applies to this object,
    // and its own children start without any.
    state_.slices = state_.childSlices;
    state_.childSlices = nullptr;
    if (state_.slices) state_.place = object.matrix();
    state_.outer = state_.matrix;
    state_.matrix = state_.matrix * object.matrix();
    if (object.extras_) state_.tone.transform = state_.tone.transform * object.colorTransform();
    state_.tone.transform.multiply.a *= std::min(object.alpha, 1.0f);
    // Alpha multiplies on the way down, but gray takes the larger value, so a child is never less
    // gray than its parent.
    state_.tone.gray = std::max(state_.tone.gray, object.gray);
}

void Painter::clip(const Rect& rect) {
    const Matrix& m = state_.matrix;
    Rect covered = m.apply(rect);
    if (m.b == 0 && m.c == 0) {
        // Upright windows end between two pixels.
        const float x = std::round(covered.x), y = std::round(covered.y);
        // The size comes from the rounded edges, not from rounding the width: 10.4 to 20.6 becomes
        // 10 to 21. Windows that share an edge so get the same pixel.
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

// Takes each edge as a line with everything beyond it cut off, which is right for convex outlines
// only.
void Painter::addBorders(std::span<const Point> outline, std::span<const std::uint8_t> soft) {
    // The sign of the area tells the winding, so normals point inwards for mirrored outlines too.
    const float inward = area(outline) < 0 ? -1.0f : 1.0f;
    Extent extent;
    for (std::size_t i = 0; i < outline.size(); ++i) {
        const Point at = outline[i], d = outline[(i + 1) % outline.size()] - at;
        const float l = d.length();
        extent.add(at);
        // Doubled corners have no direction to take a normal from.
        if (l < 1e-3f) continue;
        const Point normal = Point{-d.y, d.x} * (inward / l);
        borders_.push_back({at, normal, soft[i] != 0});
    }
    const Rect r = extent.rect();
    // The extra pixel on each side leaves room for the fade of soft edges.
    state_.visible = common(state_.visible, {r.x - 1, r.y - 1, r.width + 2, r.height + 2});
}

void Painter::drawMask(DisplayObject& mask, MaskStep step) {
    const State outer = state_;
    const MaskStep outerStep = step_;
    // The mask may sit elsewhere in the tree, so its own global matrix replaces that of the masked
    // object, and the object's tone doesn't count.
    state_.matrix = mask.globalMatrix();
    state_.tone = {};
    state_.childSlices = nullptr;
    step_ = step;
    mask.draw(*this);
    // The depth changes after the mask is drawn. For an outermost mask, Enter is drawn at depth 0,
    // the content and Leave at 1, and then it is 0 again.
    if (step == MaskStep::Enter)
        ++maskDepth_;
    else
        --maskDepth_;
    step_ = outerStep;
    state_ = outer;
}

// ---- what display objects draw

bool Painter::refresh(MeshCache& cache, const Matrix& matrix, const Tone& tone) {
    // The translation is left out of the comparison: emit() adds it, so an object that only moves
    // keeps its mesh.
    const Matrix turned{matrix.a, matrix.b, matrix.c, matrix.d, 0, 0};
    if (!cache.stale && cache.matrix == turned && cache.tone == tone && cache.generation == atlas_.generation())
        return false;
    cache.stale = false;
    cache.matrix = turned;
    cache.tone = tone;
    cache.generation = atlas_.generation();
    cache.mesh.clear();
    // Without borders the cut mesh matches nothing, because clipped() is asked only when at least
    // one is crossed. The next cut is therefore made from the new mesh.
    if (cache.clipped) cache.clipped->borders.clear();
    return true;
}

void Painter::figure(MeshCache& cache, const Figure& figure, const Matrix& place, const engine::Material* material) {
    Tone tone = state_.tone;
    if (material) tone.transform = tone.transform * ColorTransform(material->mainColor());
    const engine::TexturePtr texture = material ? material->mainTexture() : nullptr;
    Matrix matrix = state_.matrix * place;
    const Slices* slices = nullptr;
    // The slices take over the object's own matrix through `place`, so only the matrix outside it
    // is left for the mesh. refresh() doesn't compare slices; a change has to mark the cache stale
    // here.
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
        cache.mesh.finish();
    }
    // The tone is already in the vertex colours, and passing it on would apply it twice.
    emit(cache, {matrix.tx, matrix.ty}, texture, {}, material ? material->shader()->stencil : engine::gpu::Stencil());
}

void Painter::shifted(Point by, const Rect& area, QuenCore::FunctionRef<void()> draw) {
    const State outer = state_;
    const std::size_t borders = borders_.size();
    // Clipped before the shift, so that the area stands still while its content moves.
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
        cache.mesh.finish();
    }
    const Matrix& m = state_.matrix;
    const float pixels = static_cast<float>(texture->width()) * source.width; // that are shown
    // One texel per pixel: half of a texture 64 wide, shown 32 pixels wide, counts as exact. Whole
    // pixels as origin then keep it sharp, while scaled or turned pictures move smoothly.
    const bool exact = snaps && m.b == 0 && m.c == 0 && std::abs(m.a * box.width - pixels) < 0.5f;
    emit(cache, exact ? Point{std::round(m.tx), std::round(m.ty)} : Point{m.tx, m.ty}, texture,
         plain ? Tone{} : state_.tone);
}

// ---- the draw list

void Painter::join(const engine::TexturePtr& texture, int page, const Tone& tone, const engine::gpu::Stencil& marks) {
    if (!list_.calls.empty()) {
        DrawCall& last = list_.calls.back();
        // The page matters only for what samples the atlas; a texture of its own or a plain colour
        // goes with any page.
        const bool samePage = texture || page < 0 || last.page == page;
        if (last.texture == texture && samePage && last.step == step_ && last.maskDepth == maskDepth_ &&
            last.tone == tone && last.marks == marks)
            return;
    }
    list_.calls.push_back({texture, std::max(page, 0), tone, marks, step_, maskDepth_,
                           static_cast<std::uint32_t>(list_.indices.size()), 0});
}

void Painter::emit(MeshCache& cache, Point origin, const engine::TexturePtr& texture, const Tone& tone,
                   const engine::gpu::Stencil& marks) {
    const Rect& own = cache.mesh.extent;
    const Rect extent{own.x + origin.x, own.y + origin.y, own.width, own.height};
    if (cache.mesh.indices.empty() || !overlap(extent, state_.visible)) return;
    findCrossed(extent, origin);
    const Mesh& mesh = crossed_.empty() ? cache.mesh : clipped(cache);
    const std::uint64_t look = mix(mesh.look, origin.x, origin.y);
    std::uint32_t first = 0;
    for (const Mesh::Part& part : mesh.parts) {
        // `first` stays as it is, so if the first part is empty, the next one still starts at 0
        // and brings the vertices.
        if (part.lastIndex == first) continue; // cut off
        join(texture, part.page, tone, marks);
        const auto firstIndex = static_cast<std::uint32_t>(list_.indices.size());
        write(mesh, origin, first, part.lastIndex);
        const auto lastIndex = static_cast<std::uint32_t>(list_.indices.size());
        DrawCall& call = list_.calls.back();
        // Counted from the start of the call, which may already hold earlier meshes after join().
        call.indexCount = lastIndex - call.firstIndex;
        list_.pieces.push_back({common(extent, state_.visible), static_cast<std::uint32_t>(list_.calls.size() - 1),
                                firstIndex, lastIndex - firstIndex, mix(look, part.lastIndex)});
        first = part.lastIndex;
    }
}

void Painter::findCrossed(const Rect& extent, Point origin) {
    crossed_.clear();
    for (const Border& border : borders_) {
        // The corner of the extent that lies farthest out. If even this one is deep enough inside,
        // the border can't touch the mesh. For a soft left edge at x = 100, an extent from 100.3
        // is crossed, one from 101 is not.
        const Point outermost{border.normal.x > 0 ? extent.x : extent.xMax(),
                              border.normal.y > 0 ? extent.y : extent.yMax()};
        if (border.depth(outermost) < border.fade())
            crossed_.push_back({border.at - origin, border.normal, border.soft});
    }
}

const Mesh& Painter::clipped(MeshCache& cache) {
    if (!cache.clipped) cache.clipped = std::make_unique<ClippedMesh>();
    ClippedMesh& known = *cache.clipped;
    if (!std::ranges::equal(known.borders, crossed_, isSame)) {
        known.borders = crossed_;
        clipper_.clip(cache.mesh, crossed_, known.mesh);
    }
    return known.mesh;
}

// The parts of a mesh have to be written one after the other, since meshStart_ is set with the
// first and used by the rest.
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
    // Indices count from the mesh's first vertex, in the list from its start: 5 becomes 205 after
    // 200 earlier vertices.
    for (std::uint32_t i = first; i < last; ++i) *to++ = mesh.indices[i] + meshStart_;
}

} // namespace movie
