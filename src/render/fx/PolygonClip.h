// Cuts out of a level's ground what lies in a box: for pictures that are laid over it.
#pragma once

#include "core/FunctionRef.h"
#include "platform/engine/SceneObject.h"
#include "platform/engine/physics/Collider.h"

#include <span>

namespace ZOL {

// Each triangle of the collider that reaches into the box around `pos`, cut to it, with its corners in the world.
void clipGround(const engine::MeshCollider& collider, const engine::Vector3& pos, float radius,
                QuenCore::FunctionRef<void(std::span<const engine::Vector3> polygon)> take);

} // namespace ZOL
