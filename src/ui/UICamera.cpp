/*
 * Creates a scene object that carries one camera, and destroys it on detach or with the owner. The
 * base class makes the camera and sets what both kinds share; the orthographic and perspective
 * constructors add their own lens. After detach the setters do nothing.
 */
#include "ui/UICamera.h"

#include "platform/engine/SceneObject.h"

namespace ZOL {

UICamera::UICamera(const char* name, float near, float far, float aspect, const engine::Color& background,
                   DelegateOnDetach onDetach)
    : _onDetach(std::move(onDetach)), _camera(engine::SceneObject::create(name)->add<engine::Camera>()) {
    _camera->near = near;
    _camera->far = far;
    _camera->setAspect(aspect);
    _camera->background = background;
}

void UICamera::detach() {
    engine::Camera* camera = _camera.get();
    // Cleared before the callback, so a nested detach returns at once and camera() already gives
    // null. The object is destroyed only afterwards, so the callback still gets a living camera.
    _camera = nullptr;
    if (!camera) return;
    if (_onDetach) _onDetach(*camera);
    camera->object()->destroy();
}

UIOrthCamera::UIOrthCamera(float farClipPlane, float size, float aspect, const engine::Color& backgroundColor,
                           DelegateOnDetach onDetach)
    : UICamera("UI Orth Camera", 0, farClipPlane, aspect, backgroundColor, std::move(onDetach)) {
    camera()->orthographic = true;
    camera()->size = size;
}

void UIOrthCamera::setTransform(float x, float y) {
    // An x of 10 and a y of 20 put the object at (10, -20); its depth stays as it was.
    if (engine::Camera* own = camera()) own->object()->setPosition({x, -y, own->object()->position().z});
}

UIPerspectiveCamera::UIPerspectiveCamera(float screenPixelWidth, float screenPixelHeight, float near, float far,
                                         float fov, const engine::Color& backgroundColor, DelegateOnDetach onDetach)
    : UICamera("UI Perspective Camera", near, far, screenPixelWidth / screenPixelHeight, backgroundColor,
               std::move(onDetach)) {
    camera()->fieldOfView = fov;
}

void UIPerspectiveCamera::setTransform(const engine::Vector3& position, const engine::Quaternion& rotation) {
    if (engine::Camera* own = camera()) own->object()->setPose(position, rotation);
}

void UIPerspectiveCamera::setFOV(float fov) {
    if (engine::Camera* own = camera()) own->fieldOfView = fov;
}

} // namespace ZOL
