/*
 * Keeps the streams and triangles of a mesh in main memory and records what the GPU has not seen
 * yet. Changes to the vertex streams go through markVertices(), changes to triangles set
 * trianglesStale_, and bind() later acts on both marks, so several edits in a row cost one upload.
 * setTriangles() is the gate that checks vertex numbers and measures the bounds. upload() can give
 * up the copy here, after which only clear() makes the mesh readable again.
 */
#include "platform/engine/drawing/Mesh.h"

#include "core/Log.h"

#include <algorithm>

namespace engine {

Mesh::~Mesh() { release(); }

// The GPU names, the vertex count there and the stale marks are not copied but start at their
// defaults. The new mesh thus makes buffers of its own, and neither destructor deletes those of
// the other.
Mesh::Mesh(const Mesh& other)
    : Asset(), bounds(other.bounds), changesOften(other.changesOften), vertices_(other.vertices_),
      normals_(other.normals_), uv_(other.uv_), colors_(other.colors_), boneWeights_(other.boneWeights_),
      bindPoses_(other.bindPoses_), bindRotations_(other.bindRotations_), subMeshes_(other.subMeshes_) {
    name = other.name;
}

void Mesh::setColors(std::span<const Color> values) {
    colors_.clear();
    for (const Color& color : values) colors_.emplace_back(color);
    markVertices();
}

// The rotations are derived here so that they keep the same length and order as the poses: skinned
// drawing reads both with one index. Nothing is marked stale, as the vertex buffers hold no bind
// poses.
void Mesh::setBindPoses(std::span<const Matrix> values) {
    bindPoses_.assign(values.begin(), values.end());
    bindRotations_.clear();
    for (const Matrix& pose : bindPoses_) bindRotations_.push_back(pose.rotation());
}

// A negative count acts as 0. New sub-meshes start without corners, and the index buffer must be
// laid out again because all sub-meshes share it.
void Mesh::setSubMeshCount(int count) {
    subMeshes_.resize(size_t(std::max(count, 0)));
    trianglesStale_ = true;
}

// The span looks into the sub-mesh's own storage, so it must not be kept across a new
// setTriangles() for it or a clear().
std::span<const std::uint32_t> Mesh::triangles(int subMesh) const {
    if (subMesh < 0 || subMesh >= subMeshCount()) return {};
    return subMeshes_[subMesh].corners;
}

bool Mesh::setTriangles(std::span<const std::uint32_t> corners, int subMesh) {
    // Corners 0 1 2 2 1 3 give 3, so at least four vertices must be there. An empty list has no
    // largest element to read, hence the 0.
    const std::uint32_t highest = corners.empty() ? 0 : *std::max_element(corners.begin(), corners.end());
    // Everything is checked before anything is changed, so a refusal leaves the mesh as it was.
    if (subMesh < 0 || corners.size() % 3 != 0 || (!corners.empty() && highest >= vertices_.size())) {
        QuenCore::Log::Error("Mesh " + name + " refuses triangles: " + std::to_string(corners.size()) +
                             " corners up to vertex " + std::to_string(highest) + " of " +
                             std::to_string(vertices_.size()) + " for sub-mesh " + std::to_string(subMesh));
        return false;
    }
    // Setting sub-mesh 2 of a mesh that has only number 0 also creates number 1, empty. The
    // reference below must be taken after this, since growing may move the elements.
    if (subMesh >= subMeshCount()) setSubMeshCount(subMesh + 1);
    SubMesh& part = subMeshes_[subMesh];
    part.corners.assign(corners.begin(), corners.end());
    // Kept so that later steps can tell whether the vertices have since become too few, without
    // going through the corners again.
    part.highest = highest;
    trianglesStale_ = true;
    recalculateBounds();
    return true;
}

// The bounds keep their last values here until they are measured again.
void Mesh::clear() {
    for (auto* stream : {&vertices_, &normals_}) stream->clear();
    for (auto& channel : uv_) channel.clear();
    colors_.clear();
    boneWeights_.clear();
    setBindPoses({});
    subMeshes_.clear();
    readable_ = true; // it is filled anew
    trianglesStale_ = true;
    markVertices();
}

void Mesh::recalculateBounds() {
    bounds = {};
    if (vertices_.empty()) return;
    // Starting from the first vertex instead of zero keeps the origin out of the box when the mesh
    // lies away from it.
    Vector3 low = vertices_.front(), high = low;
    for (const Vector3& v : vertices_) {
        low = {std::min(low.x, v.x), std::min(low.y, v.y), std::min(low.z, v.z)};
        high = {std::max(high.x, v.x), std::max(high.y, v.y), std::max(high.z, v.z)};
    }
    bounds = Bounds::between(low, high);
}

// Each face adds its cross product to its three corners, and the sums are normalized at the end. A
// face of area 3 adds a vector of length 6, one of area 1 a vector of length 2, so the larger one
// counts three times as much. Vertices at one place with different numbers are not joined, which
// keeps edges between them hard.
void Mesh::recalculateNormals() {
    normals_.assign(vertices_.size(), {});
    for (const SubMesh& part : subMeshes_) {
        // The vertices may have shrunk since these triangles were accepted; indexing with them
        // would then run past the end.
        if (!part.corners.empty() && part.highest >= vertices_.size()) continue;
        for (size_t i = 0; i + 2 < part.corners.size(); i += 3) {
            const std::uint32_t a = part.corners[i], b = part.corners[i + 1], c = part.corners[i + 2];
            // As long as the face is large: it weighs that much.
            const Vector3 normal = cross(vertices_[b] - vertices_[a], vertices_[c] - vertices_[a]);
            for (const std::uint32_t corner : {a, b, c}) normals_[corner] += normal;
        }
    }
    for (Vector3& normal : normals_) normal = normal.normalized();
    markVertices();
}

void Mesh::markVertices() {
    for (OnGpu& copy : gpu_) copy.stale = true;
}

void Mesh::upload(bool keepReadable) {
    // What the mesh carries tells who will draw it.
    const bool isSkinned = !boneWeights_.empty() || !bindPoses_.empty();
    bind(isSkinned ? Layout::Skinned : Layout::Plain);
    if (keepReadable) return;
    // Other shaders may come later, with nothing left here to make their copy from.
    for (const Layout layout : {Layout::Plain, Layout::Skinned}) bind(layout);
    // From here on bind() uploads nothing, so the emptied streams can't overwrite the GPU's
    // copies. That is why both layouts are bound first.
    readable_ = false;
    vertices_ = {}, normals_ = {}, uv_ = {}, colors_ = {}, boneWeights_ = {}; // the bind poses are still needed here
    // Only the corners go. The sub-meshes stay with their ranges, by which their indices are found
    // in the GPU's buffer.
    for (SubMesh& part : subMeshes_) part.corners = {};
}

// release() resets the GPU names, so the destructor's own call later finds none of them left.
void Mesh::destroy() {
    release();
    clear();
    Asset::destroy();
}

MeshPtr Mesh::combine(std::span<const Piece> pieces) {
    auto whole = create<Mesh>();
    std::vector<std::uint32_t> corners;
    for (const auto& [mesh, place] : pieces) {
        // A mesh that gave up its streams in upload() adds nothing either, so pieces have to be
        // readable.
        if (!mesh) continue;
        const auto first = std::uint32_t(whole->vertices_.size());
        const size_t count = first + mesh->vertices_.size();
        for (const Vector3& v : mesh->vertices_) whole->vertices_.push_back(place.point(v));
        // A stream that any piece has is filled up for the others.
        const auto append = [&](auto& target, const auto& source, auto filler) {
            if (source.empty() && target.empty()) return;
            // With 4 vertices without colours so far and a piece of 3 with colours, this puts 4
            // fillers in front, the insertion adds 3, and the last resize has nothing left to
            // fill. For a piece without the stream, that last resize adds the fillers instead.
            target.resize(first, filler);
            target.insert(target.end(), source.begin(), source.end());
            target.resize(count, filler);
        };
        append(whole->normals_, mesh->normals_, Vector3::up);
        // Starts at this piece's first vertex, so that normals of earlier pieces are not turned a
        // second time.
        for (size_t i = first; i < whole->normals_.size(); i++) {
            whole->normals_[i] = place.direction(whole->normals_[i]).normalized();
        }
        for (int i = 0; i < kUvChannels; i++) append(whole->uv_[i], mesh->uv_[i], Vector2{});
        append(whole->colors_, mesh->colors_, Color32{255, 255, 255});
        // Bone numbers are taken over unshifted and bind poses are not joined, so the pieces must
        // count the same bones.
        append(whole->boneWeights_, mesh->boneWeights_, BoneWeight{});
        for (const SubMesh& part : mesh->subMeshes_) {
            const size_t start = corners.size();
            for (const std::uint32_t corner : part.corners) corners.push_back(first + corner);
            if (!place.isMirrored()) continue;
            // Mirroring turns clockwise triangles anticlockwise. Swapping two corners, 0 1 2 to 0
            // 2 1, makes them face outwards again.
            for (size_t i = start; i + 2 < corners.size(); i += 3) std::swap(corners[i + 1], corners[i + 2]);
        }
    }
    if (!corners.empty()) whole->setTriangles(corners);
    return whole;
}

} // namespace engine
