#include "render/fx/DecalMesh.h"

#include "platform/engine/Scene.h"
#include "render/fx/PolygonClip.h"

namespace ZOL {

using namespace engine;

namespace {

constexpr size_t kMostOfOneDecal = 30; // vertices or indices, which a chunk must still have room for

} // namespace

// ---- one mesh

bool DecalMeshChunk::hasRoom() const {
    return indices.size() + kMostOfOneDecal < indices.capacity() &&
           vertices.size() + kMostOfOneDecal < vertices.capacity();
}

void DecalMeshChunk::add(const Vector3& vertex, const Vector2& uv, const Color32& color) {
    vertices.push_back(vertex);
    uvs.push_back(uv);
    colors.push_back(color);
}

void DecalMeshChunk::addFan(size_t first) {
    for (size_t i = first + 2; i < vertices.size(); i++)
        indices.insert(indices.end(), {std::uint32_t(first), std::uint32_t(i - 1), std::uint32_t(i)});
}

void DecalMeshChunk::clear() {
    vertices.clear();
    uvs.clear();
    colors.clear();
    indices.clear();
}

void DecalMeshChunk::upload() {
    const auto setVertices = [this] {
        mesh->setVertices(vertices);
        mesh->setUv(uvs);
        mesh->setColors(std::span<const Color32>(colors));
    };
    // Triangles may never name vertices that the mesh lacks.
    const bool shrinks = vertices.size() < lastSetVertexCount;
    if (!shrinks) setVertices();
    mesh->setTriangles(indices);
    if (shrinks) setVertices();
    lastSetVertexCount = vertices.size();
    mesh->recalculateBounds();
    mesh->recalculateNormals();
}

// ---- free ones

DecalMeshChunkPtr DecalMeshPool::allocate() {
    while (!_chunks.empty()) {
        DecalMeshChunkPtr chunk = std::move(_chunks.back());
        _chunks.pop_back();
        if (chunk->gameObject) return chunk; // the others went with the scene
    }
    return createNewChunk();
}

DecalMeshChunkPtr DecalMeshPool::createNewChunk() {
    auto chunk = std::make_unique<DecalMeshChunk>();
    const auto vertices = size_t(_vertexChunkSize);
    chunk->vertices.reserve(vertices);
    chunk->uvs.reserve(vertices);
    chunk->colors.reserve(vertices);
    chunk->indices.reserve(size_t(_indexChunkSize));
    chunk->mesh = create<Mesh>();
    chunk->mesh->name = "decalmesh_" + std::to_string(_total++);
    chunk->mesh->changesOften = _useDynamic;
    chunk->gameObject = SceneObject::create(chunk->mesh->name);
    chunk->gameObject->setActive(false);
    chunk->gameObject->add<MeshHolder>()->mesh = chunk->mesh;
    chunk->gameObject->add<MeshRenderer>();
    return chunk;
}

void DecalMeshPool::release(DecalMeshChunkPtr chunk) {
    if (!chunk->gameObject) return;
    chunk->gameObject->setActive(false);
    _chunks.push_back(std::move(chunk));
}

void DecalMeshPool::clear() {
    for (const DecalMeshChunkPtr& chunk : _chunks)
        if (chunk->gameObject) chunk->gameObject->destroy();
    _chunks.clear();
    _total = 0;
    _queryMeshes.reset();
}

void DecalMeshPool::changeChunkSize(int vcount, int icount, bool useDynamic) {
    clear();
    _vertexChunkSize = vcount;
    _indexChunkSize = icount;
    _useDynamic = useDynamic;
}

const std::vector<engine::Ref<MeshCollider>>& DecalMeshPool::queryMesh() {
    if (!_queryMeshes) {
        _queryMeshes.emplace();
        if (const SceneObject* level = Scene::find("Factory"))
            for (MeshCollider* collider : level->getAllBelow<MeshCollider>()) _queryMeshes->emplace_back(collider);
    }
    return *_queryMeshes;
}

// ---- all decals of a material

DecalMeshChunk& DecalMesh::currentChunk() {
    if (!_chunks.empty() && _chunks.back()->hasRoom()) return *_chunks.back();
    while (!_recent.empty() && !_recent.back()->gameObject) _recent.pop_back(); // they went with the scene
    if (!_recent.empty()) {
        _chunks.push_back(std::move(_recent.back()));
        _recent.pop_back();
    } else {
        _chunks.push_back(_pool.allocate());
        _chunks.back()->gameObject->get<MeshRenderer>()->setMaterial(_material);
        _chunks.back()->gameObject->setActive(true);
    }
    DecalMeshChunk& chunk = *_chunks.back();
    if (_renderLayer != -1) chunk.gameObject->layer = _renderLayer;
    return chunk;
}

void DecalMesh::addFlatDecal(const Vector3& pos, const Vector3& size, const Color32& color) {
    const float x = size.x / 2, z = size.z / 2;
    addQuad({.v00 = pos + Vector3{-x, 0, -z},
             .v01 = pos + Vector3{-x, 0, z},
             .v10 = pos + Vector3{x, 0, -z},
             .v11 = pos + Vector3{x, 0, z}},
            color);
}

void DecalMesh::addQuad(const Corners<Vector3>& corners, const Color32& color) {
    addQuad(corners, {.v00 = {0, 0}, .v01 = {0, 1}, .v10 = {1, 0}, .v11 = {1, 1}}, {color, color, color, color});
}

void DecalMesh::addQuad(const Corners<Vector3>& corners, const Corners<Vector2>& uvs, const Corners<Color32>& colors) {
    DecalMeshChunk& chunk = currentChunk();
    const size_t first = chunk.vertices.size();
    chunk.add(corners.v00, uvs.v00, colors.v00);
    chunk.add(corners.v01, uvs.v01, colors.v01);
    chunk.add(corners.v11, uvs.v11, colors.v11);
    chunk.add(corners.v10, uvs.v10, colors.v10);
    chunk.addFan(first);
}

void DecalMesh::addMeshDecal(const Vector3& pos, float radius) {
    constexpr float kLift = 0.01f; // over the ground that it lies on
    DecalMeshChunk& chunk = currentChunk();
    const auto add = [&](std::span<const Vector3> polygon) {
        const size_t first = chunk.vertices.size();
        for (const Vector3& point : polygon) {
            const Vector3 rel = (point - pos) / radius;
            const auto alpha = std::uint8_t((1 - clamp01(std::abs(rel.y))) * 255);
            chunk.add(point + Vector3::up * kLift, {rel.x * 0.5f + 0.5f, rel.z * 0.5f + 0.5f}, {255, 255, 255, alpha});
        }
        chunk.addFan(first);
    };
    for (const engine::Ref<MeshCollider>& collider : _pool.queryMesh())
        if (collider) clipGround(*collider, pos, radius, add);
}

void DecalMesh::startFrame() {
    for (DecalMeshChunkPtr& chunk : _chunks) {
        chunk->clear();
        _recent.push_back(std::move(chunk));
    }
    _chunks.clear();
}

void DecalMesh::endFrame() {
    for (const DecalMeshChunkPtr& chunk : _chunks) chunk->upload();
    clearRecent();
}

void DecalMesh::clearRecent() {
    for (DecalMeshChunkPtr& chunk : _recent) _pool.release(std::move(chunk));
    _recent.clear();
}

void DecalMesh::clear() {
    startFrame();
    clearRecent();
}

} // namespace ZOL
