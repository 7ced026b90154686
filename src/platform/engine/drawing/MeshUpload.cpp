// The GPU's copy of a mesh: one buffer with all that the programs read of a vertex.
#include "platform/engine/drawing/Mesh.h"

#include "platform/engine/drawing/Gpu.h"
#include "platform/engine/drawing/Programs.h"

#include <epoxy/gl.h>

#include <algorithm>
#include <cstddef>
#include <unordered_map>

namespace engine {

namespace {

// One vertex as it lies in the buffer. A new member also needs its line in describeVertices() and
// its value in uploadVertices(), which fills the members by their order.
struct PlainVertex {
    Vector3 position;
    std::uint32_t normal;
    Vector2 uv0, uv1;
    Color32 color;
};

struct SkinnedVertex {
    Vector3 position;
    std::uint32_t normal, hullNormal;
    Vector2 uv0;
    std::array<std::uint8_t, 4> joints, weights;
};

// Three signed shares of 10 bits.
std::uint32_t packNormal(const Vector3& n) {
    // Scales to -511..511 and keeps the low ten bits of the two's complement: 1 becomes 511, -1
    // becomes 0x201. The top two bits of the packed word stay 0.
    const auto part = [](float share) { return std::uint32_t(std::lround(clamp(share, -1.0f, 1.0f) * 511)) & 0x3FF; };
    return part(n.x) | part(n.y) << 10 | part(n.z) << 20;
}

template<class T>
T valueAt(const std::vector<T>& stream, size_t i, const T& otherwise) {
    return i < stream.size() ? stream[i] : otherwise;
}

struct PlaceHash {
    // Places match only when their coordinates compare equal, without tolerance. Vertices that
    // differ by a rounding error count as apart.
    size_t operator()(const std::array<float, 3>& p) const {
        size_t hash = 0;
        for (const float f : p) hash = hash * 1000003 + std::hash<float>()(f);
        return hash;
    }
};

// The mean normal of all vertices at the same place: along these a hull stays closed where faces meet at an edge.
std::vector<Vector3> hullNormals(const std::vector<Vector3>& vertices, const std::vector<Vector3>& normals) {
    std::unordered_map<std::array<float, 3>, Vector3, PlaceHash> sums;
    const auto place = [&](size_t i) { return std::array{vertices[i].x, vertices[i].y, vertices[i].z}; };
    // At a cube's corner three vertices with normals along x, y and z share one sum, (1, 1, 1).
    // The second pass gives all three its direction, about 0.58 on each axis.
    for (size_t i = 0; i < vertices.size(); i++) sums[place(i)] += valueAt(normals, i, {});
    std::vector<Vector3> means(vertices.size());
    for (size_t i = 0; i < vertices.size(); i++) means[i] = sums[place(i)].normalized();
    return means;
}

// Cuts off the fraction and holds the number within 0 to 31: 40 becomes 31, -2 becomes 0.
std::uint8_t boneByte(float number) { return std::uint8_t(clamp(number, 0.0f, 31.0f)); }
// The added half rounds to the nearest step: a share of 0.5 gives 128, and 1 gives 255.
std::uint8_t shareByte(float share) { return std::uint8_t(clamp01(share) * 255 + 0.5f); }

// OpenGL notes these settings in the bound vertex array, together with the buffer bound to
// GL_ARRAY_BUFFER at this moment. Both must be bound before the call.
void describe(unsigned input, int count, GLenum type, bool normalized, size_t size, size_t offset) {
    glEnableVertexAttribArray(input);
    glVertexAttribPointer(input, count, type, normalized, GLsizei(size), reinterpret_cast<const void*>(offset));
}

void describeVertices(Mesh::Layout layout) {
    if (layout == Mesh::Layout::Plain) {
        constexpr size_t size = sizeof(PlainVertex);
        describe(Input::Position, 3, GL_FLOAT, false, size, offsetof(PlainVertex, position));
        describe(Input::Normal, 4, GL_INT_2_10_10_10_REV, true, size, offsetof(PlainVertex, normal));
        describe(Input::Uv0, 2, GL_FLOAT, false, size, offsetof(PlainVertex, uv0));
        describe(Input::Uv1, 2, GL_FLOAT, false, size, offsetof(PlainVertex, uv1));
        describe(Input::Color, 4, GL_UNSIGNED_BYTE, true, size, offsetof(PlainVertex, color));
    } else {
        constexpr size_t size = sizeof(SkinnedVertex);
        describe(Input::Position, 3, GL_FLOAT, false, size, offsetof(SkinnedVertex, position));
        describe(Input::Normal, 4, GL_INT_2_10_10_10_REV, true, size, offsetof(SkinnedVertex, normal));
        describe(Input::HullNormal, 4, GL_INT_2_10_10_10_REV, true, size, offsetof(SkinnedVertex, hullNormal));
        describe(Input::Uv0, 2, GL_FLOAT, false, size, offsetof(SkinnedVertex, uv0));
        // Not normalized, unlike the weights below: the program has to get bone 7 as 7, whereas a
        // weight of 255 has to arrive as 1.
        describe(Input::Joints, 4, GL_UNSIGNED_BYTE, false, size, offsetof(SkinnedVertex, joints));
        describe(Input::Weights, 4, GL_UNSIGNED_BYTE, true, size, offsetof(SkinnedVertex, weights));
    }
}

template<class T>
void fillBuffer(GLenum target, const std::vector<T>& data, bool changesOften) {
    glBufferData(target, GLsizeiptr(data.size() * sizeof(T)), data.data(),
                 changesOften ? GL_DYNAMIC_DRAW : GL_STATIC_DRAW);
}

// Kept between uploads, so that a mesh that changes every frame allocates nothing.
template<class T>
std::vector<T>& scratch(size_t size) {
    // One vector per element type serves all meshes. It still holds older values after resizing,
    // so callers overwrite every element, and the reference is of use only until the next call for
    // the same type.
    static std::vector<T>& memory = *new std::vector<T>;
    memory.resize(size);
    return memory;
}

} // namespace

void Mesh::bind(Layout layout) {
    OnGpu& copy = gpu_[int(layout)];
    // The vertices go first because their upload sets vertexCount_ and may mark the triangles
    // stale, and uploadTriangles() depends on both.
    if (copy.stale && readable_) uploadVertices(layout);
    // Needed even when the vertices are up to date: the index buffer's binding belongs to the
    // vertex array, so this decides which buffer uploadTriangles() fills.
    gpu::bindVertexArray(copy.array);
    if (trianglesStale_ && readable_) uploadTriangles();
}

void Mesh::uploadVertices(Layout layout) {
    OnGpu& copy = gpu_[int(layout)];
    const bool isNew = copy.array == 0;
    if (isNew) {
        glGenVertexArrays(1, &copy.array);
        glGenBuffers(1, &copy.vertices);
        // Both layouts share one index buffer, made with whichever comes first.
        if (!indices_) glGenBuffers(1, &indices_);
    }
    gpu::bindVertexArray(copy.array);
    glBindBuffer(GL_ARRAY_BUFFER, copy.vertices);

    constexpr Vector2 none;
    if (layout == Layout::Plain) {
        auto& data = scratch<PlainVertex>(vertices_.size());
        for (size_t i = 0; i < data.size(); i++) {
            const Vector2 uv0 = valueAt(uv_[0], i, none);
            // Without a second channel the first is used twice; missing normals point up and
            // missing colours are white.
            data[i] = {vertices_[i], packNormal(valueAt(normals_, i, Vector3::up)), uv0, valueAt(uv_[1], i, uv0),
                       valueAt(colors_, i, {255, 255, 255})};
        }
        fillBuffer(GL_ARRAY_BUFFER, data, changesOften);
    } else {
        auto& data = scratch<SkinnedVertex>(vertices_.size());
        const std::vector<Vector3> hull = hullNormals(vertices_, normals_);
        for (size_t i = 0; i < data.size(); i++) {
            SkinnedVertex& v = data[i];
            v = {vertices_[i], packNormal(valueAt(normals_, i, Vector3::up)), packNormal(hull[i]),
                 valueAt(uv_[0], i, none)};
            // Bone weights have precedence; colours are read as skinning data only when there are
            // none.
            if (!boneWeights_.empty()) {
                const BoneWeight skin = valueAt(boneWeights_, i, {});
                for (int k = 0; k < 4; k++) {
                    v.joints[k] = boneByte(float(skin.bones[k]));
                    v.weights[k] = shareByte(skin.weights[k]);
                }
            } else if (colors_.empty()) { // one stiff piece
                // All weight lies on bone 0, and the other three count nothing.
                v.joints = {}, v.weights = {255};
            } else { // two bones packed into the colour, the third and fourth into the next two channels
                const Color32 packed = valueAt(colors_, i, {0, 0, 0, 0});
                const Vector2 third = valueAt(uv_[1], i, none), fourth = valueAt(uv_[2], i, none);
                // Red and blue hold bone numbers, green and alpha their shares. A colour of (3,
                // 204, 7, 51) means bone 3 with 0.8 and bone 7 with 0.2.
                v.joints = {boneByte(packed.r), boneByte(packed.b), boneByte(third.x), boneByte(fourth.x)};
                v.weights = {packed.g, packed.a, shareByte(third.y), shareByte(fourth.y)};
            }
        }
        fillBuffer(GL_ARRAY_BUFFER, data, changesOften);
    }
    // A vertex array remembers its inputs and its index buffer, so both are set just once. Later
    // uploads only replace the contents of the same buffers.
    if (isNew) {
        describeVertices(layout);
        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indices_);
    }
    // Compares with the count still on the GPU, so it has to come before the assignment below.
    // Going from 65535 to 65536 vertices changes the indices from two bytes to four, and fewer
    // vertices may leave triangles without theirs.
    trianglesStale_ |= (vertexCount_ > 0xFFFF) != (vertices_.size() > 0xFFFF) || vertices_.size() < vertexCount_;
    vertexCount_ = vertices_.size();
    copy.stale = false;
}

void Mesh::uploadTriangles() {
    trianglesStale_ = false;
    auto& wide = scratch<std::uint32_t>(0);
    const unsigned size = hasWideIndices() ? 4 : 2;
    for (SubMesh& part : subMeshes_) {
        // Vertices may have been taken away since.
        const bool whole = part.corners.empty() || part.highest < vertexCount_;
        // Sub-meshes lie one behind the other: after one of 36 corners with two-byte indices, the
        // next starts at byte 72. One that names missing vertices gets a count of 0 but keeps its
        // corners, so a later upload can bring it back.
        part.range = {unsigned(wide.size()) * size, whole ? int(part.corners.size()) : 0};
        if (whole) wide.insert(wide.end(), part.corners.begin(), part.corners.end());
    }
    if (hasWideIndices()) {
        fillBuffer(GL_ELEMENT_ARRAY_BUFFER, wide, changesOften);
    } else {
        // A vector separate from the wide one, because the element type differs. No number is cut
        // short: each is below vertexCount_, which is at most 65535 here.
        auto& narrow = scratch<std::uint16_t>(wide.size());
        std::copy(wide.begin(), wide.end(), narrow.begin());
        fillBuffer(GL_ELEMENT_ARRAY_BUFFER, narrow, changesOften);
    }
}

void Mesh::release() {
    for (OnGpu& copy : gpu_) {
        gpu::deleteVertexArray(copy.array);
        gpu::deleteBuffer(copy.vertices);
        // Resetting the entry also marks it stale, so the next bind() of a readable mesh builds
        // new buffers.
        copy = {};
    }
    gpu::deleteBuffer(indices_);
    indices_ = 0;
    trianglesStale_ = true;
}

} // namespace engine
