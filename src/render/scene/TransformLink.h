// Keeps its object where another one is whenever the game's camera draws: what a figure holds follows the bone.
#pragma once

#include "platform/engine/Component.h"
#include "platform/engine/Maths.h"
#include "platform/engine/SceneObject.h"

namespace ZOL {

class TransformLink : public engine::Component {
public:
    engine::Ref<engine::SceneObject> target;
    engine::Vector3 offsetPos, offsetRot; // along the target's axes; degrees

    void visitFields(engine::Fields& fields) override;
    void onStarted() override;
    void onDestroyed() override;

private:
    void follow(engine::Camera& camera);
};

} // namespace ZOL
