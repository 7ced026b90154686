#include "cards/screens/RenderBattleUnitToMovieClip.h"

#include "client/RenderTextureUtil.h"
#include "client/Shell.h"
#include "core/ASArray.h"
#include "defs/DataDefs.h"
#include "defs/UnitDefs.h"
#include "platform/engine/drawing/Light.h"
#include "render/fx/ParticleManager.h"

namespace ZOL {

using engine::Vector3;

namespace {

constexpr int kLayer = engine::kLayerRenderTarget;

RenderBattleUnitToMovieClip::UnitPtr unitOf(const ZOLCore::CardDef& card) {
    const ZOLCore::DataSetRef data = DataDefs::data();
    return data->unitDefs->getUnitDef(card.id, *data);
}

Vector3 toVector(const Vec3& v) { return {v.x, v.y, v.z}; }

} // namespace

std::unique_ptr<RenderBattleUnitToMovieClip> RenderBattleUnitToMovieClip::factory(const Clip& clip,
                                                                                  const CardPtr& card) {
    constexpr float kFar = 26, kAmbient = 0.411f;
    auto link = RenderToTexture::factoryForModels(clip, kFar);
    link->setAmbient({kAmbient, kAmbient, kAmbient});
    return std::make_unique<RenderBattleUnitToMovieClip>(std::move(link), unitOf(*card), card, clip);
}

RenderBattleUnitToMovieClip::RenderBattleUnitToMovieClip(std::unique_ptr<RenderToTexture> renderToTexture, UnitPtr unit,
                                                         CardPtr card, const Clip& clip)
    : _renderToTexture(std::move(renderToTexture)), _renderData(std::move(unit)), _cardDef(std::move(card)),
      _button(std::make_unique<Button>(clip, [this](bool) { _onClick(); })) {
    _button->doAnalytics = false;
    _recreateModels();
}

void RenderBattleUnitToMovieClip::setRenderData(const CardPtr& card) {
    const UnitPtr unit = unitOf(*card);
    if (card == _cardDef && unit == _renderData) return;
    _cardDef = card;
    _renderData = unit;
    _recreateModels();
}

void RenderBattleUnitToMovieClip::showModels(bool show) {
    if (std::exchange(_show, show) == show) return;
    if (_renderToTexture) _renderToTexture->setDrawing(show); // a window that opens over it doesn't cover it at once
    if (show)
        _recreateModels();
    else
        _destroyModels();
}

void RenderBattleUnitToMovieClip::update() {
    for (const auto& model : _models) model->update();
    if (_attached) _attached->update(nullptr);
    const ParticleObjectPtr effect = _persistFX ? _persistFX->_getParticleObj() : nullptr;
    if (effect && effect->localModelTransform) ParticleManager::instance()->updateLocalTransform(*effect);
    if (_playingInstance && _playingInstance->queuedAnim.empty()) _playingInstance = nullptr; // it stands again
}

void RenderBattleUnitToMovieClip::detach() {
    _destroyModels();
    _renderToTexture = nullptr;
    _button = nullptr;
}

// ---- the stage

void RenderBattleUnitToMovieClip::_recreateModels() {
    if (!_show) return;
    _destroyModels();
    if (!_renderData || !_cardDef) return;
    const auto nameOr = [](const Text& name, const char* usual) {
        return name.empty() ? std::string(usual) : name.str();
    };
    const std::string stance = _getAnimation(Anim::HubStance, true);
    addModel(nameOr(_cardDef->ui3dviewSceneKitpart, "BattleArmy/Env/CardScene"), stance, {});
    addModel(nameOr(_cardDef->ui3dviewSceneLight, "BattleArmy/Env/CardSceneLight"), stance, {});
    const StageLight light = takeLight(*_models.back());
    const std::size_t stage = _models.size();
    if (!_cardDef->ui3dviewAltModel.empty())
        addModel(_cardDef->ui3dviewAltModel.str(), stance, light);
    else
        for (const std::string& name : _renderData->models) addModel(name, stance, light);
    startEffect(stage < _models.size() ? _models[stage].get() : nullptr);

    engine::Globals::setVector("_staticDirLight2", light.direction);
    engine::Globals::setColor("_staticDirColor2", light.color);
    engine::Globals::setNumber("_staticDirLight2I", light.intensity);
    placeCamera();
    const std::string intro = _getAnimation(Anim::HubIntro, false);
    if (!intro.empty()) _playSpecialAnim(intro, false, false);
}

void RenderBattleUnitToMovieClip::addModel(const std::string& name, const std::string& stance,
                                           const StageLight& light) {
    static const engine::ShaderPtr nonOutlineShader = engine::Shader::find("Custom/gpuskin_card");
    auto model = std::make_unique<Model>();
    if (!model->create(name, std::nullopt, nullptr, kLayer))
        Shell::onFatalError({.message = "Bad model resource: " + name});
    model->setFXLayer(kLayer);
    auto* renderer = model->getRenderer() ? model->getRenderer()->object()->get<engine::Renderer>() : nullptr;
    if (engine::Material* material = renderer ? renderer->ownMaterial() : nullptr) {
        material->setShader(nonOutlineShader);
        material->setVector("_staticDirLight2", light.direction);
        material->setColor("_staticDirColor2", light.color);
        material->setNumber("_staticDirLight2I", light.intensity);
    }
    if (!_attached) attachShield(*model);
    model->stopAnims();
    model->setWrapMode(stance, true);
    model->playAnim(stance);
    model->update(0);
    if (_attached) _attached->update(nullptr);
    _models.push_back(std::move(model));
}

void RenderBattleUnitToMovieClip::attachShield(Model& model) {
    if (!model.getRenderer() || _renderData->shieldBone.empty() || _renderData->shieldMeshNode.empty()) return;
    _attached = VisAttach::CreateNew(model.getRenderer(), model.getTransform(), model.getModel(),
                                     _renderData->shieldMeshNode, _renderData->shieldBone);
    if (_attached) _attached->overrideShader(engine::Shader::find("Custom/nonskin_card"));
}

void RenderBattleUnitToMovieClip::startEffect(Model* owner) {
    const ZOLCore::EffectRef& effect = _cardDef->ui3dviewExtFX;
    if (!effect) return;
    _persistFX = std::make_unique<VisParticle>();
    _persistFX->_createParticles(*effect, owner, ZOLBattle::ParticleElem::kFlag_ManualLifetime);
    _persistFX->setLayer(kLayer);
}

// The lamp "Light2" stands for a direction alone: it would shine on the whole scene.
RenderBattleUnitToMovieClip::StageLight RenderBattleUnitToMovieClip::takeLight(Model& model) {
    StageLight light;
    if (!model.getModel()) return light;
    for (engine::SceneObject* child : model.getModel()->children()) {
        if (child->name != "Light2") continue;
        if (const auto* lamp = child->getBelow<engine::Light>()) {
            light = {{-child->forward(), 0}, lamp->color, lamp->intensity};
        }
        child->destroyNow();
        break;
    }
    return light;
}

void RenderBattleUnitToMovieClip::placeCamera() {
    engine::SceneObject* camera = _renderToTexture ? _renderToTexture->cameraTransform() : nullptr;
    if (!camera) return;
    camera->setPosition(toVector(_cardDef->ui3dviewCameraPos));
    camera->setRotation(engine::Quaternion::euler(toVector(_cardDef->ui3dviewCameraRot)));
    _renderToTexture->setCameraFOV(_cardDef->ui3dviewFOV);
}

void RenderBattleUnitToMovieClip::_destroyModels() {
    if (_persistFX) _persistFX->destroy(true);
    _persistFX = nullptr;
    _attached = nullptr;
    for (const auto& model : _models) model->destroy();
    _models.clear();
    _playingInstance = nullptr;
}

// ---- clips

std::string RenderBattleUnitToMovieClip::_getAnimation(Anim slot, bool defaultIdle) const {
    const auto first = [this](Anim anim) -> std::string {
        const ArrayRef& clips = _renderData->animSets[std::size_t(anim)];
        return clips && clips->length() > 0 && clips->get(0).isText() ? clips->get(0).ToString() : "";
    };
    std::string name = first(slot);
    if (name.empty() && defaultIdle) name = first(Anim::Idle);
    return name.empty() && defaultIdle ? "Idle_01" : name;
}

void RenderBattleUnitToMovieClip::_playSpecialAnim(const std::string& name, bool setPlayingInstance, bool crossFade) {
    const std::string stance = _getAnimation(Anim::HubStance, true);
    for (const auto& model : _models) {
        if (!model->getAnimator()) continue;
        const std::shared_ptr<ModelAnimInstance>& player = model->modelAnimInstance();
        if (setPlayingInstance && player->getAnimIndex(name) >= 0) _playingInstance = player;
        if (!crossFade) model->stopAnims();
        model->playAnim(name, 0, true, 1, false);
        model->setWrapMode(name, false);
        player->queuedAnim = stance;
        player->crossFadeQueued = true;
        model->setWrapMode(stance, true);
    }
}

void RenderBattleUnitToMovieClip::_onClick() {
    if (_playingInstance || _models.empty()) return;
    const std::string tap = _getAnimation(Anim::HubTap, false);
    _playSpecialAnim(tap.empty() ? _getAnimation(Anim::Victory, true) : tap, true, true);
    if (_cardDef->ui3dviewTapFX.empty()) return;
    const ParticleObjectPtr effect = ParticleManager::instance()->addEffect(_cardDef->ui3dviewTapFX.str(), nullptr,
                                                                            Vector3(), {}, ParticleCreateFlags::None);
    if (effect && effect->effect) RenderTextureUtil::updateLayer(*effect->effect, kLayer);
}

} // namespace ZOL
