#include "render/preview/RenderToTexture.h"

#include "content/QUENTextureManager.h"
#include "core/Log.h"
#include "defs/CommonDefs.h"
#include "platform/engine/drawing/Graphics.h"
#include "platform/engine/drawing/SceneLighting.h"
#include "platform/movie/Bitmap.h"
#include "render/camera/GameCamera.h"

#include <cmath>
#include <utility>

namespace ZOL {

using engine::Camera;
using engine::SceneObject;
using Format = engine::RenderTexture::Format;

namespace {

constexpr int kSamples = 4; // as smooth as the screen
constexpr engine::LayerMask kRenderLayer = engine::LayerMask::of(engine::kLayerRenderTarget);

engine::RenderTexturePtr showIn(movie::MovieClip& clip, float renderWidth, float renderHeight) {
    int texW = int(renderWidth), texH = int(renderHeight), depth = 24;
    Format format = Format::Argb32;
    RenderToTexture::clampSettings(texW, texH, depth, format);
    const float width = std::ceil(clip.width() / clip.scaleX()), height = std::ceil(clip.height() / clip.scaleY());
    const engine::RenderTexturePtr texture =
        QUENTextureManager::instance()->getRenderTexture(texW, texH, depth, format, kSamples);
    clip.removeAllChildren();
    const auto bitmap = std::make_shared<movie::Bitmap>(texture, float(texW), float(texH));
    bitmap->smoothing = movie::Bitmap::Smoothing::ON;
    bitmap->setPosition(-width / 2, -height / 2);
    bitmap->setWidth(width);
    bitmap->setHeight(height);
    clip.addChildAt(bitmap, 0);
    return texture;
}

// Ambient light holds for all cameras: this one has its own while it draws.
class OwnAmbient : public engine::Component {
public:
    engine::SceneLighting::Ambient light;

    void onBeforeRender(Camera&) override { std::swap(light, engine::sceneLighting().ambient); }
    void onAfterRender(Camera&) override { std::swap(light, engine::sceneLighting().ambient); }
};

} // namespace

std::unique_ptr<RenderToTexture> RenderToTexture::factoryMovieClip(const std::shared_ptr<movie::MovieClip>& target,
                                                                   float renderWidth, float renderHeight,
                                                                   const std::optional<CameraData>& cameraData,
                                                                   SceneObject* renderCamera) {
    engine::RenderTexturePtr texture;
    if (target)
        texture = showIn(*target, renderWidth, renderHeight);
    else
        Log::Error("Render to bitmap object was created with an invalid movie clip target");
    Camera* camera = renderCamera ? renderCamera->get<Camera>() : nullptr;
    if (!camera) camera = setupRenderTargetCamera(cameraData);
    camera->depth = 0;
    camera->target = texture;
    camera->mask = kRenderLayer;
    camera->setEnabled(true);
    camera->resetAspect();
    return std::make_unique<RenderToTexture>(texture, *camera);
}

std::unique_ptr<RenderToTexture> RenderToTexture::factoryForModels(const std::shared_ptr<movie::MovieClip>& target,
                                                                   float farClip) {
    CameraData data;
    data.nearClip = 0.1f;
    data.farClip = farClip;
    data.rotation = engine::Quaternion::euler(0, -90, 0);
    data.position = {0.67f, 0, 0.34f};
    data.clearFlag = Camera::Clear::Color;
    return factoryMovieClip(target, target ? target->width() : 0, target ? target->height() : 0, data);
}

Camera* RenderToTexture::setupRenderTargetCamera(const std::optional<CameraData>& cameraData) {
    SceneObject* object = SceneObject::create("renderCam");
    auto* camera = object->add<Camera>();
    if (!cameraData) return camera;
    object->setLocalRotation(cameraData->rotation);
    object->setLocalPosition(cameraData->position);
    camera->far = cameraData->farClip;
    camera->near = cameraData->nearClip;
    camera->orthographic = !cameraData->perspective;
    if (cameraData->perspective)
        camera->fieldOfView = cameraData->perspectiveFieldOfView;
    else
        camera->size = cameraData->orthographicSize;
    camera->clear = cameraData->clearFlag;
    camera->background = cameraData->clearColor;
    return camera;
}

void RenderToTexture::clampSettings(int& texW, int& texH, int& depth, Format& format) {
    const auto settings = CommonDefs::instance();
    if (!settings) return;
    if (settings->renderTexFmt == "ARGB4444") format = Format::Argb4444;
    if (!engine::Graphics::canRenderInto(format)) format = Format::Argb32;
    depth = settings->renderTexDepth;
    const auto limit = [](int& side, int& other, int most) {
        if (side <= most) return;
        other = int(std::ceil(float(most) / float(side) * float(other)));
        side = most;
    };
    limit(texW, texH, settings->renderTexMaxW);
    limit(texH, texW, settings->renderTexMaxH);
    Log::Info("renderTex: fmt: " + std::string(format == Format::Argb4444 ? "ARGB4444" : "ARGB32") +
              ", depth: " + std::to_string(depth) + ", size: " + std::to_string(texW) + " x " + std::to_string(texH));
}

void RenderToTexture::setRenderTargetGameCameraCull(bool show) {
    Camera* camera = GameCamera::instance() ? GameCamera::instance()->vexoCam : nullptr;
    if (camera) camera->mask = show ? camera->mask | kRenderLayer : camera->mask & ~kRenderLayer;
}

RenderToTexture::RenderToTexture(engine::RenderTexturePtr texture, Camera& camera)
    : _renderTexture(std::move(texture)), _gameObjectCamera(camera.object()), _cameraComponent(&camera) {}

void RenderToTexture::setCameraFOV(float degrees) {
    if (_cameraComponent) _cameraComponent->fieldOfView = degrees;
}

void RenderToTexture::setAmbient(const engine::Color& ambient) {
    if (_gameObjectCamera) _gameObjectCamera->add<OwnAmbient>()->light = ambient;
}

void RenderToTexture::setDrawing(bool draws) {
    if (_cameraComponent) _cameraComponent->setEnabled(draws);
}

void RenderToTexture::detach() {
    if (_gameObjectCamera) _gameObjectCamera->destroy();
    _gameObjectCamera = nullptr;
    _cameraComponent = nullptr;
    QUENTextureManager* textures = QUENTextureManager::instance();
    if (_renderTexture && textures) textures->releaseRenderTexture(_renderTexture);
    _renderTexture = nullptr;
}

} // namespace ZOL
