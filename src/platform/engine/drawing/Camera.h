// Looks at the scene along its object's forward axis and draws what it sees, to the screen or into a texture.
//
// All fields count at once, also for conversions: move a camera, convert a point, put it back.
#pragma once

#include "platform/engine/Component.h"
#include "platform/engine/Layers.h"
#include "platform/engine/drawing/CameraView.h"
#include "platform/engine/drawing/RenderTexture.h"

#include <optional>

namespace QuenCore {
class EnumTable;
}

namespace engine {

class Camera : public Component {
public:
    enum class Clear { Sky = 1, Color = 2, Depth = 3, Nothing = 4 }; // a sky that is missing is drawn as the colour

    // The first camera on an object tagged "main", also while it is off.
    static Camera* main();

    bool orthographic = false;
    float fieldOfView = 60; // vertical, degrees
    float size = 5;         // orthographic: half the height, units
    float near = 0.3f, far = 1000;
    Rect viewport{0, 0, 1, 1}; // shares of the target; may reach beyond it
    float depth = 0;           // lower ones draw first
    Clear clear = Clear::Sky;
    Color background = Color::clear;
    LayerMask mask;
    bool pointerEvents = true; // kept; the layer sends none

    Ref<RenderTexture> target;       // none: the screen
    Ref<RenderTexture> secondTarget; // takes the mask for outlines; depth is that of the first

    float aspect() const; // width / height
    void setAspect(float aspect) { aspect_ = aspect; }
    void resetAspect() { aspect_ = 0; } // follows viewport and target

    // For a space that looks along -z, as graphics libraries have it.
    void setProjection(const Matrix& projection) { ownProjection_ = projection; }
    void resetProjection() { ownProjection_.reset(); }

    Rect pixels() const; // the viewport in pixels of the target
    CameraView view() const;

    // Screen points are pixels of the target from its lower left corner, viewport points run from 0 to 1. z is the
    // distance along the forward axis, negative behind the camera.
    Vector3 worldToScreen(const Vector3& point) const;
    Vector3 worldToViewport(const Vector3& point) const { return view().toViewport(point); }
    Vector3 screenToWorld(const Vector3& point) const;
    Vector3 viewportToWorld(const Vector3& point) const { return view().toWorld(point); }
    Ray screenRay(Vector2 point) const;
    Ray viewportRay(Vector2 point) const { return view().ray(point); }

    // Draws at once and completely, callbacks included, also while it is off.
    void render();

    // Everything is drawn with the shader "XRay", flat and bright by facing, until this is taken back.
    bool xray = false;

    static const std::vector<Camera*>& all(); // those that are on

    void visitFields(Fields& fields) override;
    void onEnabled() override;
    void onDisabled() override;

private:
    Vector2 targetSize() const;
    Vector2 toViewport(const Vector3& screen) const;

    float aspect_ = 0;
    std::optional<Matrix> ownProjection_;
};

const QuenCore::EnumTable& enumOf(Camera::Clear);

} // namespace engine
