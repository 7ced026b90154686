// A model in the world, by the name of its resource: loaded, placed, tinted, animated, and released again. Effects of
// its clips appear on its bones.
//     Model model;
//     model.create("BattleArmy/Units/scout", nullptr, -1);
//     model.playAnim("run");
//     model.update();         // every frame
//     model.destroy();
#pragma once

#include "content/ResourceManager.h"
#include "render/model/GPUSkinRenderer.h"

#include <optional>

namespace ZOL {

class Model : public IAnimEventHandler {
public:
    using Names = std::vector<std::string>;

    Model() = default;
    Model(const Model&) = delete;
    Model& operator=(const Model&) = delete;
    virtual ~Model() = default;

    // A resource that is missing is replaced by a cube; false when even that is. Without names, the definitions of its
    // clips go by the last part of the resource's.
    virtual bool create(const std::string& resName, const std::optional<Names>& animDefNames,
                        engine::SceneObject* parent, int layer);
    bool create(const std::string& resName, engine::SceneObject* parent = nullptr, int layer = -1) {
        return create(resName, std::nullopt, parent, layer);
    }
    virtual bool createWithModel(engine::SceneObject* model); // one that is in the scene already
    virtual void destroy();
    static void postReset(); // a battle is over: no definition is kept any more

    virtual void update(); // by the frame's time
    virtual void update(float dT);

    // ---- clips
    void playAnim(std::string_view animName) { _modelAnimInstance->playAnim(animName); }
    void playAnim(std::string_view animName, float time, bool forceSetTime, float speed, bool instantblend) {
        _modelAnimInstance->playAnim(animName, time, forceSetTime, speed, instantblend);
    }
    virtual void stopAnims();
    float getAnimLength(std::string_view animName) const; // 1 for a clip that it lacks
    void setWrapMode(std::string_view animName, bool looping);
    void setWrapMode(const ASArray& animNames, bool looping);
    void triggerEvent(const AnimEvent& curEvent) override;

    // ---- looks
    void setColorTint(const engine::Color& c, bool updateCol2, bool reset);
    void setDiffuseOverride(const std::string& textureID);
    void setRenderQueue(int queue);
    void setFXLayer(int layer) { _fxLayer = layer; } // of effects that start from now on; -1: their own
    void setRenderLayer(int layer);
    void setVisible(bool visible);
    bool isVisible() const { return _model && _model->isActive(); }

    // ---- place: of the object that getTransform gives
    void setPosition(const engine::Vector3& position) { _transform->setPosition(position); }
    void setLocalPosition(const engine::Vector3& position) { _transform->setLocalPosition(position); }
    void setRotation(const engine::Quaternion& rotation) { _transform->setLocalRotation(rotation); }
    void setScale(const engine::Vector3& scale) { _transform->setLocalScale(scale); }

    engine::SceneObject* getTransform() const { return _transform; }
    void setTransform(engine::SceneObject* transform) { _transform = transform; }
    GPUSkinRenderer* getRenderer() const { return _skin; }
    engine::SceneObject* getModel() const { return _model; }
    engine::ClipAnimator* getAnimator() const { return _animator; }
    const std::shared_ptr<ModelAnimInstance>& modelAnimInstance() const { return _modelAnimInstance; }

    virtual std::string ToString() const;

protected:
    bool _postCreate(const std::string& resName, const std::optional<Names>& animDefNames, int layer);

    ResourcePtr _resource; // none for a model that was there before
    engine::Ref<engine::SceneObject> _model, _transform;
    engine::Ref<GPUSkinRenderer> _skin;
    engine::Ref<engine::ClipAnimator> _animator;
    std::vector<ModelAnimDefPtr> _modelAnimDefs;
    std::shared_ptr<ModelAnimInstance> _modelAnimInstance =
        std::make_shared<ModelAnimInstance>(nullptr, std::vector<ModelAnimDefPtr>(), nullptr);
    int _modelLayer = -1, _fxLayer = -1;

private:
    void loadAnimDefs(const std::string& resName, const std::optional<Names>& names);
    void _swapDiffuseTexture();

    engine::MaterialPtr _tintMat; // of a model without skin
    engine::TexturePtr _diffuseOverride;
};

} // namespace ZOL
