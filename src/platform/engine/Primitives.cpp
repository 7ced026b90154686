/*
 * Puts a body together from a mesh, a renderer with a new Standard material and a collider to
 * match, all on one fresh root object.
 */
#include "platform/engine/Primitives.h"

#include "platform/engine/drawing/MeshRenderer.h"
#include "platform/engine/physics/Collider.h"

namespace engine {

SceneObject* makePrimitive(Primitive kind) {
    // Both tables are indexed by the enum's value and must keep its order: Cylinder is 3 and takes
    // the fourth entry.
    static constexpr const char* kNames[] = {"Cube", "Sphere", "Capsule", "Cylinder"};
    const MeshPtr meshes[] = {Mesh::cube(), Mesh::sphere(), Mesh::capsule(), Mesh::cylinder()};
    SceneObject* object = SceneObject::create(kNames[int(kind)]);
    object->add<MeshHolder>()->mesh = meshes[int(kind)];
    object->add<MeshRenderer>()->setMaterial(create<Material>(Shader::find("Standard")));
    switch (kind) { // their sizes at first are those of the primitives
    case Primitive::Cube: object->add<BoxCollider>(); break;
    case Primitive::Sphere: object->add<SphereCollider>(); break;
    case Primitive::Capsule:
    case Primitive::Cylinder: object->add<CapsuleCollider>(); break;
    }
    return object;
}

} // namespace engine
