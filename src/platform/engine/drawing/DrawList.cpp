#include "platform/engine/drawing/DrawList.h"

#include "platform/engine/drawing/SurfacePrograms.h"

#include <epoxy/gl.h>

#include <algorithm>
#include <bit>
#include <cstring>

namespace engine {

namespace {

constexpr DrawList::Place kNowhere = ~0u;
constexpr int kLastSolidQueue = 2500;

// A number that grows with the distance, which is negative for what lies behind an orthographic camera.
std::uint32_t rankOf(float distance) {
    const auto bits = std::bit_cast<std::uint32_t>(distance);
    return bits >> 31 ? ~bits : bits | 1u << 31;
}

// Queue, then distance: up to the last solid queue the near ones first, so that they hide the others early; above it
// the far ones, over which the near ones are laid.
std::uint64_t orderOf(int queue, ProgramKind program, float distance) {
    const std::uint32_t near = rankOf(distance);
    const bool isSolid = queue <= kLastSolidQueue;
    const std::uint64_t group = isSolid ? std::uint64_t(program) : 0; // changing programs costs more than it saves
    return std::uint64_t(clamp(queue, 0, 0xFFFF)) << 40 | group << 32 | (isSolid ? near : ~near);
}

Mesh::Layout layoutOf(const MaterialLook& look) {
    return look.program == ProgramKind::SkinnedSurface ? Mesh::Layout::Skinned : Mesh::Layout::Plain;
}

bool hasFog(const MaterialBlock& look) { return look.fogSlope != 0 || look.fogStart != 1; }

SurfaceFeatures featuresOf(const DrawList::Drawing& drawing, const ObjectBlock& object) {
    const MaterialLook& look = *drawing.look;
    SurfaceFeatures features;
    features.hasFog = hasFog(look.main);
    // Figures shall not wait for another program when a lamp lights up beside them.
    features.hasExtras = look.program == ProgramKind::SkinnedSurface || object.lampPlace[0].w > 0 ||
                         look.main.selection.z > 0 || !(look.main.rimColor == Vector3::zero);
    if (!look.isLit) return features;
    features.light = {.shadowTaps = drawing.shadowTaps,
                      .isLit = true,
                      .hasLightmap = drawing.lightmap != nullptr,
                      .isMetal = look.metalMask != nullptr};
    return features;
}

} // namespace

DrawList::DrawList() {
    int alignment = 0;
    glGetIntegerv(GL_UNIFORM_BUFFER_OFFSET_ALIGNMENT, &alignment);
    alignment_ = unsigned(std::max(alignment, 16));
    glGenBuffers(1, &blockBuffer_);
    glGenBuffers(1, &frameBuffer_);
}

DrawList::~DrawList() {
    gpu::deleteBuffer(blockBuffer_);
    gpu::deleteBuffer(frameBuffer_);
}

void DrawList::clear() {
    static unsigned serials = 0;
    serial_ = ++serials;
    blocks_.clear();
    drawings_.clear();
    shadows_.clear();
    entries_.clear();
    quads_.clear();
}

DrawList::Place DrawList::append(const void* block, size_t size) {
    const size_t place = (blocks_.size() + alignment_ - 1) / alignment_ * alignment_;
    blocks_.resize(place + size);
    std::memcpy(&blocks_[place], block, size);
    return Place(place);
}

void DrawList::takeLook(Drawing& drawing, const Material& material) {
    const MaterialLook& look = material.look();
    if (look.listedIn != serial_) {
        look.listedIn = serial_;
        look.mainPlace = append(&look.main, sizeof look.main);
        if (look.isOutlined) look.hullPlace = append(&look.hull, sizeof look.hull);
    }
    drawing.look = &look;
    drawing.material = look.mainPlace;
    drawing.hull = look.hullPlace;
}

void DrawList::add(Drawing drawing, const Material& material, float distance) {
    takeLook(drawing, material);
    entries_.push_back(
        {orderOf(material.drawnQueue(), drawing.look->program, distance), std::uint32_t(drawings_.size())});
    drawings_.push_back(drawing);
}

void DrawList::addShadow(Drawing drawing, const Material& material) {
    takeLook(drawing, material);
    shadows_.push_back(drawing);
}

void DrawList::upload() {
    // Their numbers make all entries different, so that equal distances keep the order of adding.
    std::sort(entries_.begin(), entries_.end(), [](const Entry& a, const Entry& b) {
        return a.order != b.order ? a.order < b.order : a.drawing < b.drawing;
    });
    quads_.upload();
    glBindBuffer(GL_UNIFORM_BUFFER, blockBuffer_);
    glBufferData(GL_UNIFORM_BUFFER, GLsizeiptr(blocks_.size()), blocks_.data(), GL_STREAM_DRAW);
}

void DrawList::startPass(const FrameBlock& frame) {
    glBindBuffer(GL_UNIFORM_BUFFER, frameBuffer_);
    glBufferData(GL_UNIFORM_BUFFER, sizeof frame, &frame, GL_STREAM_DRAW);
    glBindBufferBase(GL_UNIFORM_BUFFER, Input::Frame, frameBuffer_);
    bound_.fill(kNowhere);
}

void DrawList::bindBlock(unsigned input, Place place, size_t size) {
    if (bound_[input] == place) return;
    bound_[input] = place;
    glBindBufferRange(GL_UNIFORM_BUFFER, input, blockBuffer_, GLintptr(place), GLsizeiptr(size));
}

void DrawList::drawOnce(const Drawing& drawing, const gpu::DrawState& state, Place material) {
    gpu::setState(state);
    bindBlock(Input::Material, material, sizeof(MaterialBlock));
    if (!drawing.mesh) {
        quads_.draw(drawing.part, drawing.count);
        return;
    }
    const Mesh::Range range = drawing.mesh->range(drawing.part);
    if (range.count == 0) return;
    glDrawElements(GL_TRIANGLES, range.count, drawing.mesh->hasWideIndices() ? GL_UNSIGNED_INT : GL_UNSIGNED_SHORT,
                   reinterpret_cast<const void*>(size_t(range.first)));
}

void DrawList::drawShadows(const FrameBlock& frame) {
    startPass(frame);
    // A slope takes up more distance within one pixel of the map.
    glEnable(GL_POLYGON_OFFSET_FILL);
    glPolygonOffset(1.5f, 2);
    for (const Drawing& drawing : shadows_) {
        useSurface(drawing.look->program, {.isShadow = true});
        if (drawing.mesh) drawing.mesh->bind(layoutOf(*drawing.look));
        bindBlock(Input::Object, drawing.object, sizeof(ObjectBlock));
        if (layoutOf(*drawing.look) == Mesh::Layout::Skinned)
            bindBlock(Input::Bones, drawing.bones, sizeof(BonesBlock));
        drawOnce(drawing, {.writesColor = false, .cull = gpu::Cull::Nothing}, drawing.material);
    }
    glDisable(GL_POLYGON_OFFSET_FILL);
}

void DrawList::draw(const FrameBlock& frame) {
    startPass(frame);
    for (const Entry& entry : entries_) {
        const Drawing& drawing = drawings_[entry.drawing];
        const MaterialLook& look = *drawing.look;
        const auto& object = reinterpret_cast<const ObjectBlock&>(blocks_[drawing.object]);
        useSurface(look.program, featuresOf(drawing, object));
        const bool hasPicture = look.mainTexture && !look.mainTexture->isDestroyed();
        (hasPicture ? *look.mainTexture : Texture::white()).bind(Input::MainTexture);
        if (look.metalMask) look.metalMask->bind(Input::MetalMask);
        if (drawing.lightmap) drawing.lightmap->bind(Input::Lightmap);
        if (drawing.mesh) drawing.mesh->bind(layoutOf(look));
        bindBlock(Input::Object, drawing.object, sizeof(ObjectBlock));
        if (layoutOf(look) == Mesh::Layout::Skinned) bindBlock(Input::Bones, drawing.bones, sizeof(BonesBlock));
        gpu::setMirrored(drawing.isMirrored);

        if (look.depthFirst) {
            gpu::DrawState depthOnly = look.state;
            depthOnly.writesColor = false;
            drawOnce(drawing, depthOnly, drawing.material);
        }
        drawOnce(drawing, look.state, drawing.material);
        if (look.isOutlined) {
            useSurface(look.program, {.hasFog = hasFog(look.hull)});
            drawOnce(drawing, look.hullState, drawing.hull);
        }
    }
}

} // namespace engine
