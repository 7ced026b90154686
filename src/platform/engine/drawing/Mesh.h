// Triangles with their vertex streams. Sub-mesh n is drawn with a renderer's material slot n.
//
// Every setter replaces its whole stream. Callers that shrink a mesh set the triangles first, those that grow it the
// vertices first: triangles may never name vertices that the mesh lacks.
#pragma once

#include "platform/engine/Asset.h"
#include "platform/engine/Maths.h"

#include <array>
#include <span>
#include <vector>

namespace engine {

class Mesh;
using MeshPtr = Ref<Mesh>;

struct BoneWeight {
    std::array<int, 4> bones{};
    std::array<float, 4> weights{};
};

class Mesh : public Asset {
public:
    static constexpr int kUvChannels = 4;

    Mesh() = default;
    ~Mesh() override;
    Mesh(const Mesh& other); // the same content, on its own from now on

    const char* kindName() const override { return "Mesh"; }

    struct Piece {
        MeshPtr mesh;
        Matrix place;
    };
    // One sub-mesh with the vertices of all in their order, so that bone weights joined in that order fit.
    static MeshPtr combine(std::span<const Piece> pieces);

    // Centred: side 1; diameter 1; diameter 1 and height 2 along y.
    static const MeshPtr& cube();
    static const MeshPtr& sphere();
    static const MeshPtr& capsule();
    static const MeshPtr& cylinder();

    // ---- streams; absent ones are empty
    const std::vector<Vector3>& vertices() const { return vertices_; }
    const std::vector<Vector3>& normals() const { return normals_; }
    const std::vector<Vector2>& uv(int channel = 0) const { return uv_[channel]; }
    const std::vector<Color32>& colors() const { return colors_; }
    const std::vector<BoneWeight>& boneWeights() const { return boneWeights_; }
    const std::vector<Matrix>& bindPoses() const { return bindPoses_; }
    void setVertices(std::span<const Vector3> values) { replace(vertices_, values); }
    void setNormals(std::span<const Vector3> values) { replace(normals_, values); }
    void setUv(std::span<const Vector2> values, int channel = 0) { replace(uv_[channel], values); }
    void setColors(std::span<const Color32> values) { replace(colors_, values); }
    void setColors(std::span<const Color> values);
    void setBoneWeights(std::span<const BoneWeight> values) { replace(boneWeights_, values); }
    void setBindPoses(std::span<const Matrix> values);
    const std::vector<Quaternion>& bindRotations() const { return bindRotations_; } // of the bind poses

    // ---- triangles, three vertex numbers each, clockwise as seen from the front
    int subMeshCount() const { return int(subMeshes_.size()); }
    void setSubMeshCount(int count);
    std::span<const std::uint32_t> triangles(int subMesh = 0) const; // empty for one that isn't there
    // Also measures the bounds. Triangles of missing vertices are refused with a line in the log.
    bool setTriangles(std::span<const std::uint32_t> corners, int subMesh = 0);

    void clear(); // all streams and sub-meshes

    // Last until the next triangles are set.
    Bounds bounds;
    void recalculateBounds();
    void recalculateNormals();

    bool changesOften = false; // a hint
    // Puts the mesh on the GPU now instead of at the next drawing. Without its copy here it can't be read any more.
    void upload(bool keepReadable);
    bool isReadable() const { return readable_; }

    void destroy() override;

    // ---- for the drawing code
    enum class Layout : std::uint8_t { Plain, Skinned };
    struct Range {
        unsigned first = 0; // byte
        int count = 0;
    };
    struct OnGpu {
        unsigned array = 0, vertices = 0;
        bool stale = true;
    };
    // Brings the GPU's copy up to date and binds it.
    void bind(Layout layout);
    Range range(int subMesh) const { return subMeshes_[subMesh].range; }
    bool hasWideIndices() const { return vertexCount_ > 0xFFFF; }

private:
    struct SubMesh {
        std::vector<std::uint32_t> corners;
        std::uint32_t highest = 0;
        Range range;
    };

    template<class T>
    void replace(std::vector<T>& stream, std::span<const T> values) {
        stream.assign(values.begin(), values.end());
        markVertices();
    }
    void markVertices();
    void uploadVertices(Layout layout);
    void uploadTriangles();
    void release();

    std::vector<Vector3> vertices_, normals_;
    std::array<std::vector<Vector2>, kUvChannels> uv_;
    std::vector<Color32> colors_;
    std::vector<BoneWeight> boneWeights_;
    std::vector<Matrix> bindPoses_;
    std::vector<Quaternion> bindRotations_;
    std::vector<SubMesh> subMeshes_;

    std::array<OnGpu, 2> gpu_; // by layout
    unsigned indices_ = 0;
    size_t vertexCount_ = 0; // on the GPU
    bool trianglesStale_ = true;
    bool readable_ = true;
};

} // namespace engine
