// Lets an object go with another one without hanging below it. It moves just before the game's camera draws, when all
// others are in their places.
#pragma once

#include "core/Listeners.h"
#include "platform/engine/SceneObject.h"
#include "platform/engine/drawing/Camera.h"

namespace ZOL {

class TransformLink : public engine::Component {
public:
    engine::Ref<engine::SceneObject> target;
    engine::Vector3 offsetPos; // as the target is turned
    engine::Vector3 offsetRot; // degrees, on top of the target's rotation

    void onStarted() override;
    void onDestroyed() override;

private:
    void follow() const;

    QuenCore::Listeners<engine::Camera&>::Key _listener;
};

} // namespace ZOL
