#include "render/scene/TransformLink.h"

#include "render/camera/GameCamera.h"

namespace ZOL {

void TransformLink::onStarted() {
    if (GameCamera* camera = GameCamera::instance())
        _listener = camera->onPreRender.add([this](engine::Camera&) { follow(); });
}

void TransformLink::onDestroyed() {
    if (GameCamera* camera = GameCamera::instance()) camera->onPreRender.remove(_listener);
}

// Users keep it below an object without a pose of its own: there the target's place in the world is its local one.
void TransformLink::follow() const {
    if (!target) return;
    const engine::Quaternion& turn = target->rotation();
    object()->setLocalPose(target->position() + turn * offsetPos, turn * engine::Quaternion::euler(offsetRot));
}

} // namespace ZOL
