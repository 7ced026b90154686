// What rays hit and bodies bump into: boxes, spheres, capsules and meshes in the space of their object, scaled with it.
// An object may have several. Its layer says for whom they count, its name what they are to the game.
//
// Switching colliders costs nothing, and the next ray finds them where they are now.
#pragma once

#include "platform/engine/Component.h"
#include "platform/engine/Maths.h"
#include "platform/engine/drawing/Mesh.h"

#include <memory>

class btCollisionShape;
struct btDbvtNode;

namespace engine {

class ColliderMesh;
class RigidBody;

class Collider : public Component {
public:
    bool isTrigger = false; // bodies pass through it; rays hit it like any other

    // What moves it: on its object or the nearest one above. None: it stands still.
    RigidBody* body() const;
    virtual Bounds bounds() const = 0; // in the world

    void visitFields(Fields& fields) override;
    void onEnabled() override;
    void onDestroyed() override;

    // --- For the physics code

    // Where a ray of unit direction enters the shape from outside, within the distance. False when it only leaves.
    virtual bool enters(const Ray& ray, float& distance, Vector3& normal) const = 0;
    virtual bool touches(const Vector3& center, float radius) const = 0;
    // For the simulation: the scaled shape, turned like the object, around a point of the world. No shape when there is
    // nothing.
    struct Solid {
        std::unique_ptr<btCollisionShape> shape;
        Vector3 middle;
        float volume = 1;
    };
    virtual Solid solid() const = 0;

    std::uint32_t changes() const { return changes_; } // of place or shape, roughly

protected:
    void shapeChanged(); // by a setter

private:
    friend class ColliderTree;

    void onMoved() override;

    btDbvtNode* leaf_ = nullptr;
    bool isNoted_ = false; // as one whose place in the tree is stale
    std::uint32_t changes_ = 0;
};

class BoxCollider : public Collider {
public:
    const Vector3& center() const { return center_; }
    const Vector3& size() const { return size_; }
    void setCenter(const Vector3& center) { center_ = center, shapeChanged(); }
    void setSize(const Vector3& size) { size_ = size, shapeChanged(); }

    Bounds bounds() const override;
    void visitFields(Fields& fields) override;
    bool enters(const Ray& ray, float& distance, Vector3& normal) const override;
    bool touches(const Vector3& center, float radius) const override;
    Solid solid() const override;

private:
    Vector3 center_, size_ = Vector3::one;
};

// Stays round under any scale: the largest part of it counts.
class SphereCollider : public Collider {
public:
    const Vector3& center() const { return center_; }
    float radius() const { return radius_; }
    void setCenter(const Vector3& center) { center_ = center, shapeChanged(); }
    void setRadius(float radius) { radius_ = radius, shapeChanged(); }

    Bounds bounds() const override;
    void visitFields(Fields& fields) override;
    bool enters(const Ray& ray, float& distance, Vector3& normal) const override;
    bool touches(const Vector3& center, float radius) const override;
    Solid solid() const override;

private:
    float worldRadius() const;

    Vector3 center_;
    float radius_ = 0.5f;
};

class CapsuleCollider : public Collider {
public:
    const Vector3& center() const { return center_; }
    float radius() const { return radius_; }
    float height() const { return height_; } // with both caps
    int axis() const { return axis_; }       // along x 0, y 1, z 2
    void setCenter(const Vector3& center) { center_ = center, shapeChanged(); }
    void setRadius(float radius) { radius_ = radius, shapeChanged(); }
    void setHeight(float height) { height_ = height, shapeChanged(); }
    void setAxis(int axis) { axis_ = clamp(axis, 0, 2), shapeChanged(); }

    Bounds bounds() const override;
    void visitFields(Fields& fields) override;
    bool enters(const Ray& ray, float& distance, Vector3& normal) const override;
    bool touches(const Vector3& center, float radius) const override;
    Solid solid() const override;

private:
    // In the world: from the middle of one cap to that of the other.
    struct Line {
        Vector3 from, to;
        float radius;
    };
    Line line() const;

    Vector3 center_;
    float radius_ = 0.5f, height_ = 2;
    int axis_ = 1;
};

// The triangles of a mesh, hit from their front only. What the mesh is like when it is set counts.
class MeshCollider : public Collider {
public:
    MeshPtr mesh() const; // that of the object's MeshHolder until one is set
    void setMesh(MeshPtr mesh);

    Bounds bounds() const override;
    void visitFields(Fields& fields) override;
    bool enters(const Ray& ray, float& distance, Vector3& normal) const override;
    bool touches(const Vector3& center, float radius) const override;
    Solid solid() const override;

private:
    const ColliderMesh* triangles() const; // none when there are none

    MeshPtr mesh_;
    mutable std::shared_ptr<const ColliderMesh> triangles_;
};

} // namespace engine
