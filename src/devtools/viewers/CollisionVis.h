// Shows what a model can be hit by: a see-through shape for each capsule, box and ball. Its colour tells the state of
// the body that it belongs to: white while that follows its object, yellow while it moves by itself, green when it
// rests.
#pragma once

#include "platform/engine/SceneObject.h"

#include <vector>

namespace ZOL {

namespace CollisionVis {
inline constexpr const char* kMarkerName = "ColliderVis";

// Capsules first, then boxes, then balls. They go with the model.
std::vector<engine::Ref<engine::SceneObject>> create(engine::SceneObject& parent, bool startVisible);
} // namespace CollisionVis

class CollisionVisBehaviour : public engine::Component {
public:
    void onFrame() override;
};

} // namespace ZOL
