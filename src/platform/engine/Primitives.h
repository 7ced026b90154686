// Simple bodies with a renderer and a collider, centred on their object: for markers and tests.
#pragma once

#include "platform/engine/SceneObject.h"

namespace engine {

enum class Primitive {
    Cube,     // of side 1
    Sphere,   // of diameter 1
    Capsule,  // of diameter 1 and height 2, along y
    Cylinder, // likewise; its collider is a capsule
};

SceneObject* makePrimitive(Primitive kind); // named after its kind, at the scene's root

} // namespace engine
