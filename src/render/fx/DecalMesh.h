// All decals of one material in a frame, packed into a few meshes that are used again and again.
#pragma once

#include "platform/engine/drawing/MeshRenderer.h"
#include "platform/engine/physics/Collider.h"

#include <memory>
#include <optional>
#include <vector>

namespace ZOL {

// One mesh with its object in the scene.
struct DecalMeshChunk {
    engine::Ref<engine::SceneObject> gameObject;
    engine::MeshPtr mesh;
    // What it will show. How much of it has been reserved is the chunk's room.
    std::vector<engine::Vector3> vertices; // in the world
    std::vector<engine::Vector2> uvs;
    std::vector<engine::Color32> colors;
    std::vector<std::uint32_t> indices;

    bool hasRoom() const;
    void add(const engine::Vector3& vertex, const engine::Vector2& uv, const engine::Color32& color);
    // A polygon of the vertices from `first` on, which go round it.
    void addFan(size_t first);
    void clear();
    void upload();

private:
    size_t lastSetVertexCount = 0;
};
using DecalMeshChunkPtr = std::unique_ptr<DecalMeshChunk>;

// Chunks that nobody uses now, and the level's ground.
class DecalMeshPool {
public:
    DecalMeshChunkPtr allocate();
    void release(DecalMeshChunkPtr chunk);
    void clear();
    // For those made from now on. `useDynamic`: they change often.
    void changeChunkSize(int vcount, int icount, bool useDynamic);

    // The mesh colliders below the object "Factory", looked up once after each clear().
    const std::vector<engine::Ref<engine::MeshCollider>>& queryMesh();

private:
    DecalMeshChunkPtr createNewChunk();

    std::vector<DecalMeshChunkPtr> _chunks;
    int _total = 0;
    int _vertexChunkSize = 1024, _indexChunkSize = 1024;
    bool _useDynamic = false;
    std::optional<std::vector<engine::Ref<engine::MeshCollider>>> _queryMeshes;
};

class DecalMesh {
public:
    // From 0 to 1 along the texture: v10 is where its u is 1 and its v 0.
    template<class T>
    struct Corners {
        T v00, v01, v10, v11;
    };

    DecalMesh(engine::MaterialPtr mat, DecalMeshPool& pool) : _material(std::move(mat)), _pool(pool) {}

    void setRenderLayer(int layer) { _renderLayer = layer; } // of chunks taken from now on; -1: as they are

    // Lying flat; the size's y counts for nothing.
    void addFlatDecal(const engine::Vector3& pos, const engine::Vector3& size, const engine::Color32& color = kWhite);
    void addQuad(const Corners<engine::Vector3>& corners, const engine::Color32& color = kWhite);
    void addQuad(const Corners<engine::Vector3>& corners, const Corners<engine::Vector2>& uvs,
                 const Corners<engine::Color32>& colors);
    // Laid from above over the level's ground and what stands there, fading with the height.
    void addMeshDecal(const engine::Vector3& pos, float radius);

    void startFrame();
    void endFrame();
    void clear();

private:
    static constexpr engine::Color32 kWhite{255, 255, 255};

    DecalMeshChunk& currentChunk();
    void clearRecent();

    engine::MaterialPtr _material; // none when it couldn't be loaded
    DecalMeshPool& _pool;
    std::vector<DecalMeshChunkPtr> _chunks; // filled in this frame
    std::vector<DecalMeshChunkPtr> _recent; // of the last one, not used again yet
    int _renderLayer = -1;
};

} // namespace ZOL
