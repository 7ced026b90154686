// The camera through which city, battle and mission are seen. It sits on the main camera's object.
//
// The city pans over the ground and zooms between levels (PanXZ): fingers move the view's middle, `_panPosition`, and
// its distance, and the late update places the camera once for all that has changed. Battles and missions place it
// themselves (Custom), or let it look at a point and travel there.
#pragma once

#include "client/VexoSingleton.h"
#include "core/Listeners.h"
#include "platform/engine/drawing/Camera.h"
#include "platform/engine/physics/Physics.h"
#include "platform/gestures/Gesture.h"
#include "render/camera/CamZoomLevelDef.h"

#include <functional>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

namespace QuenCore {
class EnumTable;
}

namespace ZOL {

class GameCamera : public ClientCore::VexoSingleton<GameCamera> {
public:
    enum class CameraMode {
        None,             // stays where it is
        PanXZ,            // over the ground
        LookAt,           // at the view distance from the focus point, along its own direction
        Custom,           // placed by others
        LookAtTransition, // on its way to LookAt
        Transition,       // on its way to the focus point itself, then None
    };
    using Callback = std::function<void()>;
    using CameraListeners = QuenCore::Listeners<engine::Camera&>;

    CameraListeners onPreRender, onPostRender, onWillRenderObject;
    CameraListeners onLateUpdate;                       // the camera stands; in every mode but None
    QuenCore::Listeners<float> onPanTargetScaleChanged; // the world's scale at this distance, also when it is the same
    engine::Camera* vexoCam = nullptr;                  // for what others set on it directly
    engine::RayHit lastHit;                             // of getTransformAtScreenPos
    bool captureScreenshotThisFrame = false;            // sends the server what the player sees

    // The city's settings.
    engine::Quaternion villageLight1Rot, villageLight2Rot;
    float villageEdgePanSpeed = 0, villageEdgeZoomSpeed = 0;

    // As the shaders have them, from the latest initPerspectivePanXZ on.
    inline static engine::Vector3 lightVec, lightVec2, lightVecInv;
    inline static engine::Vector4 lightingH;

    void Init() override;
    void SetEnabled(bool enabled); // on top of the other cameras that show the scene, or not among them
    void setCameraMode(CameraMode mode);
    void setCameraMode(std::string_view modeStr); // by its exact name; another one is an ArgumentError
    CameraMode getCameraMode() const { return _mode; }
    void onGameReset(); // nobody listens any more
    // Places the camera now; this frame's own turn is left out.
    void manualLateUpdate();

    // ---- over the ground (GameCameraPan.cpp). At least two levels.
    void initPerspectivePanXZ(float rotationY, bool pinchGranular, bool enableDragSmooth, float dragSmoothSpeed,
                              bool enablePinchSmooth, float pinchSmoothSpeed, bool scaleBounds,
                              std::vector<CamZoomLevelDef> zoomLevels, float defaultZoom, bool singlePinchJump);
    void zoomToLevel(int index);
    int getClosestCamZoomLevel() const; // -1: there are none
    float getWorldScaleForZoom(float focusZoom) const;
    float getMinPanZoom() const { return _panZoomLevels.empty() ? 0 : _panZoomLevels.front().zoom; }
    float getMaxPanZoom() const { return _panZoomLevels.empty() ? 0 : _panZoomLevels.back().zoom; }
    float getPanZoom() const { return clampZoom(_distance); }
    void setPanZoom(float zoom);
    float getPanTargetScale() const { return _panTargetScale; }
    void setPanMinZoom(float zoom) { _minZoom = zoom; }
    float getPanMinZoom() const { return _minZoom; }
    float getPanMaxZoom() const { return _maxZoom; }
    void setPanPosition(engine::Vector2 position);
    engine::Vector2 getPanPosition() const { return _panPosition; }
    void addPanPosition(engine::Vector2 delta);
    engine::Vector2 clampPanPosition(engine::Vector2 position) const;
    void panRotate(float degrees) { setPanRotation(_panRotationY + degrees); }
    void setPanRotation(float degrees);
    float getPanRotationY() const { return _panRotationY; }
    float getPanRotationX() const { return _panRotationX; }

    // ---- timed pans and looks (GameCameraTransitions.cpp)
    // The callback runs once, when the pan ends or a tap ends it. While one runs, another is ignored, unless forced:
    // then the first kind only changes its destination, the second replaces it.
    void panToPosition(engine::Vector2 destination, float time, Callback callback = {}, bool force = false);
    void panAndZoomToPosition(engine::Vector2 destination, float destZoom, float time, Callback callback = {},
                              bool force = false, bool clamp = true);
    void panTransitionRotateZoom(float rotationX, float targetZoom, float time, Callback callback = {});
    void _onPanEnd();
    void setFocusPosition(const engine::Vector3& point) { _focusPos = point; }
    void setFocusPosition(float x, float y, float z) { _focusPos = {x, y, z}; }
    void deltaFocusPosition(const engine::Vector3& delta) { _focusPos += delta; }
    const engine::Vector3& getFocusPosition() const { return _focusPos; }
    void setViewDistance(float distance);
    void deltaViewDistance(float delta) { setViewDistance(_distance + delta); }
    void setTransitionTimer(float transitionTime);

    // ---- fingers (GameCameraTouch.cpp)
    void onTap(gestures::TapGesture& gesture);
    void onDrag(gestures::DragGesture& gesture);
    void onPinch(gestures::PinchGesture&) {} // a drag of several fingers zooms
    void setInputBlock(bool block) { _inputBlock = block; }
    void setTutInputBlock(bool block) { _tutInputBlock = block; }
    void setPanDragBlock(bool block) { _panDragBlock = block; }
    void setPinchLock(bool block) { _pinchLock = block; }
    void blockMultiTouch(bool block);
    // A finger that rests near the screen's border scrolls the view, also while input is blocked, and first zooms out
    // to `minZoom`. The borders are shares of half the view.
    void setContinuousDrag(bool enabled, engine::Vector2 panBorder, engine::Vector2 zoomBorder, float minZoom);
    void disableContinuousDrag() { _enableContinuousDrag = _zoomToDragMin = false; }
    bool inContinuousDragDeadZone(engine::Vector2 point) const;
    engine::Vector2 getContinuousDragDelta(engine::Vector2 point, const engine::RectOffset& border,
                                           const engine::RectOffset& inner = {}) const;

    // ---- the world on the screen (GameCameraView.cpp). Screen points are pixels from the lower left corner.
    engine::Vector3 worldToScreenPoint(const engine::Vector3& point) const { return vexoCam->worldToScreen(point); }
    engine::Vector3 worldToViewportPoint(const engine::Vector3& point) const { return vexoCam->worldToViewport(point); }
    engine::Vector3 screenToWorldPoint(const engine::Vector3& point) const { return vexoCam->screenToWorld(point); }
    engine::Vector3 viewportToWorldPoint(const engine::Vector3& point) const { return vexoCam->viewportToWorld(point); }
    engine::Ray getRayAtViewportPoint(const engine::Vector3& point) const {
        return vexoCam->viewportRay({point.x, point.y});
    }
    // Where the horizontal plane at this height is seen, also behind the camera.
    engine::Vector3 screenToWorld(float x, float y, float h) const;
    bool isWorldPointInView(const engine::Vector3& point) const;
    engine::SceneObject* getTransformAtScreenPos(float x, float y); // with a collider, or null

    // A projection whose centre isn't the view's.
    void EnableCustomProjection(bool enabled) { doCustomProjection = enabled; }
    void SetCustomProjectionCenter(float centerX, float centerY) { customCenterX = centerX, customCenterY = centerY; }
    static engine::Matrix MakeMatrixP(float centerX, float centerY, float near, float far, float fov,
                                      float aspectRatio);
    void SwitchRenderMode(); // to a view of heat, and back
    static engine::Color ColorLerpUnclamped(const engine::Color& c1, const engine::Color& c2, float value);
    static engine::Image reduced(const engine::Image& screen); // to 800 rows at most

    // ---- the camera itself. Positions and rotations are local ones.
    void setPosition(const engine::Vector3& position) { object()->setLocalPosition(position); }
    void setPosition(float x, float y, float z) { setPosition({x, y, z}); }
    void setRotation(const engine::Quaternion& rotation) { object()->setLocalRotation(rotation); }
    void setRotation(float x, float y, float z) { setRotation(engine::Quaternion::euler(x, y, z)); }
    void rotateCamera(const engine::Quaternion& r) { setRotation(r * getCurRotation()); }
    void rotateCameraAdd(const engine::Quaternion& r) { setRotation(getCurRotation() * r); }
    engine::Vector3 getPosition() const { return vexoCam->object()->position(); } // in the world
    engine::Vector3 getCurPos() const { return object()->localPosition(); }
    engine::Quaternion getCurRotation() const { return object()->localRotation(); }
    void setFieldOfView(float degrees) { vexoCam->fieldOfView = degrees; }
    float getFieldOfView() const { return vexoCam->fieldOfView; }
    void deltaFieldOfView(float degrees) { vexoCam->fieldOfView += degrees; }
    void setNearClip(float distance) { vexoCam->near = distance; }
    float getNearClip() const { return vexoCam->near; }
    void setFarClip(float distance) { vexoCam->far = distance; }
    float getFarClip() const { return vexoCam->far; }
    void setOrthographic(bool orthographic); // with the near plane that goes with it
    void toggleProjection() { setOrthographic(!vexoCam->orthographic); }
    void setOrthoSize(float size) { vexoCam->size = size; }
    void deltaOrthoSize(float delta) { vexoCam->size += delta; }
    float getOrthographicSize() const { return vexoCam->size; }
    float getAspectRatio() const { return vexoCam->aspect(); }
    void setViewport(float x, float y, float width, float height) { vexoCam->viewport = {x, y, width, height}; }
    void setPixelViewport(const engine::RectOffset& border);
    void setBackgroundColor(const engine::Color& color) { vexoCam->background = color; }
    void setRenderTexture(engine::RenderTexturePtr texture) { vexoCam->target = std::move(texture); }

    void onFrame() override;
    void onLateFrame() override;
    void onBeforeRender(engine::Camera&) override { onPreRender(*vexoCam); }
    void onAfterRender(engine::Camera&) override { onPostRender(*vexoCam); }
    void onWillDraw(engine::Camera&) override { onWillRenderObject(*vexoCam); }

private:
    void lateUpdate();

    // Over the ground.
    float clampZoom(float zoom) const;
    float pinchDistance() const { return clampZoom(_panPinchSmoothZoom + _panPinchDelta); }
    struct Between {
        const CamZoomLevelDef &from, &to;
        float share;
    };
    Between levelsAround(float zoom) const;
    void markZoomed(); // the view's distance has changed
    void stopGlide() { _panDragSmoothPos = {}, _panDragSmoothTime = 0; }
    void placeOverGround();
    void takeLevel(); // what the distance decides
    void stand();
    void keepPinchPoint();
    void _initTestLighting();
    void _checkPanImmediateZoom(float previous);
    bool _forceZoomToLevel(int index, int from);
    void _pinchEnded();
    void glide(float dt);
    void zoomByItself(float dt);
    void zoomOutForBorder();
    void zoomByWheel();

    // Timed pans and looks.
    bool isPanTimed() const { return _panTransitionTime > 0; }
    void beginTimedPan(float time, Callback callback, float targetZoom, float targetRotationX, bool translateOnly);
    void stepTimedPan(float dt);
    engine::Vector3 lookAtPosition() const;
    void travel();
    void applyCustomProjection();
    void getScreenshot();

    // Fingers.
    void panWithFinger(const gestures::DragGesture& gesture, bool wasPinching);
    void pinchStep(const gestures::DragGesture& gesture, int fingersDown);
    void zoomByPinch(float change);
    engine::Vector3 scrollAtBorder(engine::Vector2 finger);

    bool _skipLateUpdate = false;
    CameraMode _mode = CameraMode::None;

    // Looking at a point.
    engine::Vector3 _focusPos, _initPos;
    float _distance = 10; // over the ground: what the fingers want, maybe beyond the levels
    float _transitionTimer = 0, _totalTransitionTimer = 1;

    // Over the ground: settings.
    bool _panPinchGranular = false; // a pinch moves the distance directly, not only by glides and snaps
    bool _panDragSmoothEnabled = false, _panPinchSmoothEnabled = false;
    float _panDragSmoothSpeed = 0;
    bool _panSinglePinchJump = false; // one snap a pinch
    std::vector<CamZoomLevelDef> _panZoomLevels;
    float _minZoom = 0, _maxZoom = 0;
    float _nearClipOrtho = -50, _nearClipPersp = 0.01f;

    // Over the ground: what the next placement has to do.
    bool _panDirty = false, _panRotDirty = false, _panScaleDirty = false;
    bool _panPinchDirty = false; // the ground under the pinch stays there

    // Over the ground: the view.
    engine::Vector2 _panPosition; // x and z of its middle
    float _panRotationY = 0, _panRotationX = 0, _panTargetScale = 0;
    CamZoomLevelDef _panCurZoom;
    engine::Vector3 _panBoundsCenter;
    engine::Quaternion _panBoundsRot, _panBoundsRotInverse;
    float _panZoomTarget = 0; // it zooms there by itself; 0: it doesn't
    bool _panForceZoom = false;
    int _panJumpOrigin = -1; // the level that a snap in this pinch came from
    engine::Vector2 _panDragSmoothPos;
    float _panDragSmoothTime = 0;
    float _panPinchSmoothZoom = 0, _panPinchSmoothTime = 0;

    // The timed pan.
    bool _panTranslateOnly = false;
    Callback _panTransitionCallback;
    engine::Vector2 _panInitialPosition, _panDestination;
    float _panTargetZoom = 0, _panTargetRotationX = 0, _panStartZoom = 0, _panStartRotationX = 0;
    float _panTransitionDuration = 0, _panTransitionTime = 0; // 0: none runs

    // Fingers.
    bool _inputBlock = false, _tutInputBlock = false, _panDragBlock = false, _pinchLock = false;
    bool _blockMultiTouch = false;
    bool _validDrag = false, _isDragging = false, _isPinching = false;
    bool _didPinch = false; // the finger that is left has to move before it pans
    bool _hasDraggedZoom = false;
    float _panPinchDelta = 0;
    engine::Vector2 _pinchMidStart;
    engine::Vector3 _pinchMidStartWorld; // at scale 1
    int _pinchFingerCount = 0;
    float _pinchLastGap = 0;

    // Scrolling at the border.
    bool _enableContinuousDrag = false, _zoomToDragMin = false;
    float _dragMinZoom = 0;
    engine::RectOffset _dragPanBorder, _dragZoomBorder;
    engine::Vector2 _dragMinZoomSpeed;

    bool doCustomProjection = false, wasCustomProjection = false;
    float customCenterX = 0, customCenterY = 0;
    bool _isThermal = false;
};

const QuenCore::EnumTable& enumOf(GameCamera::CameraMode);

} // namespace ZOL
