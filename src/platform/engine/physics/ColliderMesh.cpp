/*
 * Copies the triangles of a mesh into arrays of its own and lets Bullet build a search tree over
 * them. Colliders get the shared result from `of`, which keeps only weak references, so the
 * triangles go with their last user. Both searches hand on candidates near the ray or box, and the
 * caller has to test each triangle itself.
 */
#include "platform/engine/physics/ColliderMesh.h"

#include <unordered_map>

namespace engine {

namespace {

// Hands on each triangle that the library finds.
class Taker : public btTriangleCallback {
public:
    explicit Taker(QuenCore::FunctionRef<void(ColliderMesh::Triangle&)> take) : take_(take) {}
    void processTriangle(btVector3* corners, int, int) override {
        const Vector3 triangle[3] = {fromBullet(corners[0]), fromBullet(corners[1]), fromBullet(corners[2])};
        take_(triangle);
    }

private:
    QuenCore::FunctionRef<void(ColliderMesh::Triangle&)> take_;
};

} // namespace

std::shared_ptr<const ColliderMesh> ColliderMesh::of(const MeshPtr& mesh) {
    // Never destroyed, so it can still be used while the program ends.
    static auto& known = *new std::unordered_map<MeshPtr, std::weak_ptr<const ColliderMesh>>;
    if (!mesh) return nullptr;
    if (const auto found = known.find(mesh); found != known.end()) {
        if (auto triangles = found->second.lock()) return triangles;
    }
    // Drops what nobody holds any more before something is added, so the table doesn't grow with
    // each mesh that was ever used.
    std::erase_if(known, [](const auto& entry) { return !entry.first || entry.second.expired(); });
    auto triangles = std::make_shared<const ColliderMesh>(*mesh);
    known[mesh] = triangles;
    return triangles;
}

ColliderMesh::ColliderMesh(const Mesh& mesh) : vertices_(mesh.vertices()) {
    for (int i = 0; i < mesh.subMeshCount(); i++) {
        const auto corners = mesh.triangles(i);
        corners_.insert(corners_.end(), corners.begin(), corners.end());
    }
    if (corners_.empty()) return;
    // Starts at a corner in use, so that neither the origin nor vertices without a triangle widen
    // the bounds.
    bounds_ = Bounds::between(vertices_[corners_[0]], vertices_[corners_[0]]);
    for (const std::uint32_t corner : corners_) bounds_.enclose(vertices_[corner]);
    // Bullet reads both arrays in place: neither vector may change from here on.
    source_ = std::make_unique<btTriangleIndexVertexArray>(
        int(corners_.size() / 3), reinterpret_cast<int*>(corners_.data()), int(3 * sizeof(std::uint32_t)),
        int(vertices_.size()), &vertices_[0].x, int(sizeof(Vector3)));
    shape_ = std::make_unique<btBvhTriangleMeshShape>(source_.get(), true);
}

// Needs a mesh that isn't empty, as there is no shape otherwise; the same holds for inBox.
void ColliderMesh::alongRay(const Vector3& from, const Vector3& to, QuenCore::FunctionRef<void(Triangle&)> take) const {
    Taker taker(take);
    shape_->performRaycast(&taker, toBullet(from), toBullet(to));
}

void ColliderMesh::inBox(const Bounds& box, QuenCore::FunctionRef<void(Triangle&)> take) const {
    Taker taker(take);
    shape_->processAllTriangles(&taker, toBullet(box.min()), toBullet(box.max()));
}

} // namespace engine
