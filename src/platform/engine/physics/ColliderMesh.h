// The triangles of a mesh, sorted so that a ray finds those near it. Made once for all colliders with that mesh.
#pragma once

#include "core/FunctionRef.h"
#include "platform/engine/drawing/Mesh.h"

#include <btBulletCollisionCommon.h>

#include <memory>
#include <vector>

namespace engine {

class ColliderMesh {
public:
    // None for no mesh.
    static std::shared_ptr<const ColliderMesh> of(const MeshPtr& mesh);

    bool isEmpty() const { return !shape_; } // nothing else may be asked then

    explicit ColliderMesh(const Mesh& mesh);

    using Triangle = const Vector3[3];
    void alongRay(const Vector3& from, const Vector3& to, QuenCore::FunctionRef<void(Triangle&)> take) const;
    void inBox(const Bounds& box, QuenCore::FunctionRef<void(Triangle&)> take) const;

    const Bounds& bounds() const { return bounds_; }
    btBvhTriangleMeshShape* shape() const { return shape_.get(); } // to be scaled by others

private:
    Bounds bounds_;
    std::vector<Vector3> vertices_;
    std::vector<std::uint32_t> corners_;
    std::unique_ptr<btTriangleIndexVertexArray> source_;
    std::unique_ptr<btBvhTriangleMeshShape> shape_;
};

inline btVector3 toBullet(const Vector3& v) { return {v.x, v.y, v.z}; }
inline Vector3 fromBullet(const btVector3& v) { return {v.x(), v.y(), v.z()}; }

} // namespace engine
