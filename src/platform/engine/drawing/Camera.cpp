/*
 * Finds the main camera, converts points between screen, viewport and world, and draws the
 * camera's picture. Conversions build a new view from the present fields and the object's pose
 * each time, so no stored matrix can go stale. Screen points pass through the pixel area of the
 * viewport, and CameraView does the rest. Drawing puts textures in place of the target for a while
 * if components want to change the finished picture.
 */
#include "platform/engine/drawing/Camera.h"

#include "platform/engine/Fields.h"
#include "platform/engine/Guard.h"
#include "platform/engine/Scene.h"
#include "platform/engine/drawing/Display.h"
#include "platform/engine/drawing/Picture.h"
#include "platform/engine/drawing/Running.h"

#include <cmath>

namespace engine {

namespace {

// Depth first, an object before its children. A tagged object without a camera doesn't end the
// search: its children are still looked through.
Camera* findTagged(const SceneObject& top, std::string_view tag) {
    if (top.tag == tag) {
        if (Camera* camera = top.get<Camera>()) return camera;
    }
    for (const SceneObject* child : top.children()) {
        if (Camera* camera = findTagged(*child, tag)) return camera;
    }
    return nullptr;
}

} // namespace

DESCRIBE_ENUM(Camera::Clear, NAME(Sky), NAME(Color), NAME(Depth), NAME(Nothing));

// The last find is kept while its object still has the tag, so a camera that is tagged later
// doesn't displace it. As long as there is none, each call searches the whole scene.
Camera* Camera::main() {
    static Ref<Camera> found;
    if (found && found->object()->tag == "main") return found;
    found = nullptr;
    for (const SceneObject* root : Scene::roots()) {
        if (!found) found = findTagged(*root, "main");
    }
    return found;
}

Vector2 Camera::targetSize() const {
    if (target) return {float(target->width()), float(target->height())};
    return {float(Display::width()), float(Display::height())};
}

Rect Camera::pixels() const {
    const Vector2 size = targetSize();
    return {viewport.x * size.x, viewport.y * size.y, viewport.width * size.x, viewport.height * size.y};
}

// An aspect of 0 or less counts as not set. Otherwise a viewport of half the width on a target of
// 1920 x 1080 gives 960 / 1080, about 0.89; one without height gives 1.
float Camera::aspect() const {
    if (aspect_ > 0) return aspect_;
    const Rect area = pixels();
    return area.height != 0 ? std::abs(area.width / area.height) : 1;
}

CameraView Camera::view() const {
    Matrix projection;
    if (ownProjection_) {
        // The camera's space looks along +z, the given matrix along -z: the mirror turns a point
        // at z = 5 into one at -5 first. `orthographic` still goes along, and rays follow it, not
        // the matrix.
        projection = *ownProjection_ * Matrix::pose({}, {}, {1, 1, -1});
    } else if (orthographic) {
        projection = CameraView::parallel(size, aspect(), near, far);
    } else {
        projection = CameraView::perspective(fieldOfView, aspect(), near, far);
    }
    return {object()->position(), object()->rotation(), projection, orthographic, near};
}

Vector3 Camera::worldToScreen(const Vector3& point) const {
    const Vector3 p = worldToViewport(point);
    const Rect area = pixels();
    return {area.x + p.x * area.width, area.y + p.y * area.height, p.z};
}

// Undoes the x and y of worldToScreen and ignores z. The viewport needs some width and height, as
// both are divisors.
Vector2 Camera::toViewport(const Vector3& screen) const {
    const Rect area = pixels();
    return {(screen.x - area.x) / area.width, (screen.y - area.y) / area.height};
}

Vector3 Camera::screenToWorld(const Vector3& point) const {
    const Vector2 p = toViewport(point);
    return viewportToWorld({p.x, p.y, point.z});
}

Ray Camera::screenRay(Vector2 point) const { return viewportRay(toViewport({point.x, point.y, 0})); }

// Components that change finished pictures get this one as a texture of its own; the last writes to the real target.
void Camera::render() {
    std::vector<Ref<Component>> changers;
    for (Component* component : object()->components()) {
        if (component->type().has(ComponentType::Picture) && component->isRunning()) changers.emplace_back(component);
    }
    if (changers.empty()) return Picture::make(*this);

    // Drawing runs callbacks, which may destroy this camera: `alive` tells. What is needed
    // afterwards is held in locals, so the loop below touches no member.
    const Ref<Camera> alive = this;
    const Ref<RenderTexture> wanted = target;
    const Vector2 size = targetSize();
    const auto makePicture = [&size] { return create<RenderTexture>(int(size.x), int(size.y)); };
    Ref<RenderTexture> picture = makePicture();
    target = picture;
    Picture::make(*this);
    if (!alive) return;
    // Put back before the changers run, so that they find the real target in the camera.
    target = wanted;
    // Each reads what the one before it wrote. With two of them: scene to texture 1, the first
    // from 1 to texture 2, the second from 2 to the real target.
    for (const Ref<Component>& changer : changers) {
        if (!changer) continue;
        const bool isLast = changer == changers.back();
        const Ref<RenderTexture> next = isLast ? wanted : makePicture();
        guarded([&] { changer->onPicture(*picture, next); });
        picture = next;
    }
}

const std::vector<Camera*>& Camera::all() { return Running<Camera>::all(); }
void Camera::onEnabled() { Running<Camera>::add(this); }
void Camera::onDisabled() { Running<Camera>::remove(this); }

void Camera::visitFields(Fields& fields) {
    fields("orthographic", orthographic);
    fields("fov", fieldOfView);
    fields("size", size);
    fields("near", near);
    fields("far", far);
    fields("depth", depth);
    fields("clear", clear);
    fields("background", background);
    fields("mask", mask);
    fields.copied(viewport);
    fields.copied(pointerEvents);
    fields.copied(target);
    fields.copied(secondTarget);
    fields.copied(aspect_);
    fields.copied(ownProjection_);
}

} // namespace engine
