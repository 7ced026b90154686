#include "render/scene/TransformLink.h"

#include "platform/engine/Fields.h"
#include "render/camera/GameCamera.h"

namespace ZOL {

void TransformLink::visitFields(engine::Fields& fields) {
    fields("target", target);
    fields("offsetPos", offsetPos);
    fields("offsetRot", offsetRot);
}

void TransformLink::onStarted() {
    if (GameCamera* camera = GameCamera::instance()) camera->onPreRender.add(this, &TransformLink::follow);
}

void TransformLink::onDestroyed() {
    if (GameCamera* camera = GameCamera::instance()) camera->onPreRender.remove(this, &TransformLink::follow);
}

// The target's place in the world becomes this object's place below its parent.
void TransformLink::follow(engine::Camera&) {
    if (!target) return;
    const engine::Quaternion rotation = target->rotation();
    object()->setLocalPose(target->position() + rotation * offsetPos, rotation * engine::Quaternion::euler(offsetRot));
}

} // namespace ZOL
