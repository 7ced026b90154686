// A picture of the world inside a screen: a camera that sees only what lies on the preview layer, and a bitmap in a
// movie clip that shows what it draws.
//     const auto preview = RenderToTexture::factoryMovieClip(clip, clip->width(), clip->height(), data);
#pragma once

#include "platform/engine/drawing/Camera.h"
#include "platform/movie/MovieClip.h"

#include <memory>
#include <optional>

namespace ZOL {

class RenderToTexture {
public:
    struct CameraData {
        bool perspective = true;
        float nearClip = 0.3f, farClip = 1000;
        float perspectiveFieldOfView = 60;
        float perspectiveDolly = 0; // kept, without effect
        float orthographicSize = 5;
        engine::Quaternion rotation; // local, as the position
        engine::Vector3 position;
        engine::Camera::Clear clearFlag = engine::Camera::Clear::Sky;
        engine::Color clearColor = engine::Color::clear;
    };

    // In place of all that the clip holds, stretched over its box. A camera of the caller's own is taken over.
    static std::unique_ptr<RenderToTexture> factoryMovieClip(const std::shared_ptr<movie::MovieClip>& target,
                                                             float renderWidth, float renderHeight,
                                                             const std::optional<CameraData>& cameraData = {},
                                                             engine::SceneObject* renderCamera = nullptr);
    // The same over the clip's whole size, with the usual camera for models.
    static std::unique_ptr<RenderToTexture> factoryForModels(const std::shared_ptr<movie::MovieClip>& target,
                                                             float farClip);
    static engine::Camera* setupRenderTargetCamera(const std::optional<CameraData>& cameraData);
    // What the game's settings and the device allow. The shape stays.
    static void clampSettings(int& texW, int& texH, int& depth, engine::RenderTexture::Format& format);
    static int getRenderLayerIndex() { return engine::kLayerRenderTarget; }
    static void setRenderTargetGameCameraCull(bool show); // whether the game's camera sees the layer too

    RenderToTexture(engine::RenderTexturePtr texture, engine::Camera& camera);
    ~RenderToTexture() { detach(); }
    RenderToTexture(const RenderToTexture&) = delete;

    engine::SceneObject* cameraTransform() const { return _gameObjectCamera.get(); }
    void setCameraFOV(float degrees);
    void setAmbient(const engine::Color& ambient); // in place of that of the world behind
    void setDrawing(bool draws);                   // while it doesn't, its last picture stays
    void detach();                                 // the bitmap stays, empty, and keeps its size

private:
    engine::RenderTexturePtr _renderTexture;
    engine::Ref<engine::SceneObject> _gameObjectCamera;
    engine::Ref<engine::Camera> _cameraComponent;
};

} // namespace ZOL
