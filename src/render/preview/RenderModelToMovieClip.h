// Base of previews that show models by their resources' names, with a camera that fingers turn round them. A derived
// class says which models belong to its data:
//     struct Trophy : RenderModelToMovieClip<TrophyDef> {
//         explicit Trophy(const Clip& clip) : RenderModelToMovieClip(renderToTextureFactory(clip)) {}
//         std::vector<std::string> getModelResourceNames() const override { return {renderData->model}; }
//         ...
#pragma once

#include "client/Shell.h"
#include "render/camera/DragOrbitCameraHelper.h"
#include "render/model/Model.h"
#include "render/preview/RenderToTexture.h"

namespace ZOL {

template<class T>
class RenderModelToMovieClip {
public:
    using Clip = std::shared_ptr<movie::MovieClip>;
    using Data = std::shared_ptr<const T>;

    explicit RenderModelToMovieClip(std::unique_ptr<RenderToTexture> renderToTexture)
        : _renderToTexture(std::move(renderToTexture)) {
        _updateCamera();
    }
    virtual ~RenderModelToMovieClip() { detach(); }
    RenderModelToMovieClip(const RenderModelToMovieClip&) = delete;

    static std::unique_ptr<RenderToTexture> renderToTextureFactory(const Clip& clip) {
        constexpr float kFar = 20;
        return RenderToTexture::factoryForModels(clip, kFar);
    }

    void setRenderData(const Data& data) {
        if (data == renderData) return;
        renderData = data;
        _recreateModels();
    }
    void showModels(bool show) {
        _show = show;
        _recreateModels();
    }
    void update(float timeDelta) {
        dragCameraHelper.update(timeDelta);
        _updateCamera();
    }
    void detach() {
        _destroyModels();
        renderData = nullptr;
        _renderToTexture = nullptr;
        dragCameraHelper.detach();
    }

protected:
    virtual void setDragCameraHelper() = 0; // for the models that are there now
    virtual std::vector<std::string> getModelResourceNames() const = 0;
    virtual std::unique_ptr<Model> constructModel() { return std::make_unique<Model>(); }
    virtual void setModelAnim(Model&) {}

    std::vector<std::unique_ptr<Model>> models;
    DragOrbitCameraHelper dragCameraHelper;
    Data renderData;

private:
    void _recreateModels() {
        _destroyModels();
        if (!_show || !renderData) return;
        for (const std::string& name : getModelResourceNames()) {
            std::unique_ptr<Model> model = constructModel();
            if (!model->create(name, std::nullopt, nullptr, RenderToTexture::getRenderLayerIndex())) {
                Shell::onFatalError({.message = "Bad model resource: " + name});
                continue;
            }
            setModelAnim(*model);
            models.push_back(std::move(model));
        }
        setDragCameraHelper();
    }
    void _updateCamera() {
        engine::SceneObject* camera = _renderToTexture ? _renderToTexture->cameraTransform() : nullptr;
        if (!camera) return;
        _renderToTexture->setCameraFOV(dragCameraHelper.fov);
        camera->setRotation(dragCameraHelper.rotation());
        camera->setPosition(dragCameraHelper.position());
    }
    void _destroyModels() {
        for (const auto& model : models) model->destroy();
        models.clear();
    }

    std::unique_ptr<RenderToTexture> _renderToTexture;
    bool _show = true;
};

} // namespace ZOL
