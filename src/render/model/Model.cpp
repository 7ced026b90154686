/*
 * Builds or adopts a scene object, finds its skin, animator and materials, and hands its clips to
 * a ModelAnimInstance. Both ways of creating end in _postCreate, which fills the references that
 * later calls rely on. update steps the clips, whose events come back through triggerEvent to
 * start or stop effects. Tint and texture go to the skin if there is one, otherwise to a plain
 * renderer's material. destroy gives back resources, definitions and texture and clears the
 * references, so the place setters, which use _transform unchecked, need a successful create
 * first.
 */
#include "render/model/Model.h"

#include "client/RenderTextureUtil.h"
#include "content/QUENTextureManager.h"
#include "core/ASArray.h"
#include "core/Log.h"
#include "platform/engine/Clock.h"
#include "render/SUtil.h"
#include "render/fx/ParticleManager.h"

namespace ZOL {

using namespace engine;

// ---- coming and going

bool Model::create(const std::string& resName, const std::optional<Names>& animDefNames, SceneObject* parent,
                   int layer) {
    ResourceManager& resources = *ResourceManager::instance();
    _resource = resources.loadResource(resName);
    // A resource that loads but holds no Template is given back before the cube takes its place.
    // _postCreate still gets the name that was asked for, so clip definitions never go by "Cube".
    if (!_resource || !_resource->peek<Template>()) {
        resources.unloadResource(_resource);
        _resource = resources.loadResource("Cube");
    }
    const auto found = _resource ? _resource->peek<Template>() : nullptr;
    if (!found) return false;
    _model = Scene::instantiate(found->root(), Vector3::zero, {}, parent);
    return _postCreate(resName, animDefNames, layer);
}

// Loads no resource; the object's own name picks the clip definitions, and layer -1 leaves its
// layers alone. destroy removes this object from the scene too, although it wasn't made here.
bool Model::createWithModel(SceneObject* model) {
    _model = model;
    return model && _postCreate(model->name, std::nullopt, -1);
}

bool Model::_postCreate(const std::string& resName, const std::optional<Names>& animDefNames, int layer) {
    // Placing moves the whole model unless a skin is found below; then it moves the skin's object.
    // _tintMat is set only without a skin, from a renderer on the root itself.
    _transform = _model;
    _modelLayer = layer;
    if (layer != -1) SUtil::setLayerRecursive(_model, layer, false);

    _skin = _model->getBelow<GPUSkinRenderer>(Inactive::Include);
    if (_skin)
        _transform = _skin->object();
    else if (auto* drawn = _model->get<MeshRenderer>())
        _tintMat = drawn->ownMaterial();

    _animator = _model->getBelow<ClipAnimator>(Inactive::Include);
    // Must come before the ModelAnimInstance is made, since its constructor pairs each clip with a
    // definition. Without an animator an instance is made all the same, so update and playAnim
    // have something to call; it finds no clips.
    if (_animator && AnimDefs::instance()) loadAnimDefs(resName, animDefNames);
    _modelAnimInstance = std::make_shared<ModelAnimInstance>(_animator, _modelAnimDefs, this);
    _modelAnimInstance->transform = _animator ? _animator->object() : _transform.get();
    return true;
}

void Model::loadAnimDefs(const std::string& resName, const std::optional<Names>& names) {
    const auto load = [this](const std::string& name, bool allowEmpty) {
        const ModelAnimDefPtr def = AnimDefs::instance()->loadDef(name, allowEmpty);
        if (!def) return;
        def->preloadResources();
        _modelAnimDefs.push_back(def);
    };
    // No names at all means one definition by the resource, so "BattleArmy/Units/scout" asks for
    // "scout"; an empty list loads none. Order matters: the first definition that has a clip wins,
    // and only the first supplies the group stop events.
    if (!names) return load(std::string(SUtil::lastPathName(resName)), false);
    for (const std::string& name : *names) load(name, true);
}

void Model::destroy() {
    if (_model) {
        // Effects attached to the model are cleared while it still exists to be searched.
        if (ParticleManager* effects = ParticleManager::instance()) effects->clearChildEffects(_model);
        _model->destroyNow();
    }
    _model = nullptr;
    _tintMat = nullptr;
    for (const ModelAnimDefPtr& def : _modelAnimDefs) {
        // Undoes the preloadResources of loadAnimDefs, before the definition itself is handed
        // back.
        def->unloadResources();
        if (AnimDefs* all = AnimDefs::instance()) all->unloadDef(def);
    }
    _modelAnimDefs.clear();
    if (ResourceManager* resources = ResourceManager::instance()) resources->unloadResource(_resource);
    _resource = nullptr;
    if (QUENTextureManager* textures = QUENTextureManager::instance(); textures && _diffuseOverride)
        textures->releaseTexture2D(_diffuseOverride);
    _diffuseOverride = nullptr;
    _transform = nullptr;
    _skin = nullptr;
    _animator = nullptr;
}

void Model::postReset() {
    if (AnimDefs* all = AnimDefs::instance()) all->unloadAll();
}

std::string Model::ToString() const { return _resource ? _resource->name : "empty model"; }

// ---- clips

void Model::update() { update(Clock::frameTime()); }
void Model::update(float dT) { _modelAnimInstance->update(dT); }

void Model::stopAnims() {
    if (_animator) _animator->stop();
}

float Model::getAnimLength(std::string_view animName) const {
    // ModelAnimInstance would give 0 for a clip it lacks; the check comes first so that callers
    // get 1.
    return _animator && _animator->find(animName) ? _modelAnimInstance->getAnimLength(animName) : 1;
}

void Model::setWrapMode(std::string_view animName, bool looping) {
    if (!_animator || animName.empty()) return;
    if (ClipState* state = _animator->find(animName))
        state->wrap = looping ? Wrap::Loop : Wrap::Once;
    else
        Log::Error("Failed to find animation: " + std::string(animName) + " for model: " + ToString());
}

void Model::setWrapMode(const ASArray& animNames, bool looping) {
    for (const Value& name : animNames)
        if (!name.isNull()) setWrapMode(name.text(), looping);
}

// Effects of the clips, on the bones that they name.
void Model::triggerEvent(const AnimEvent& curEvent) {
    using Flags = ParticleCreateFlags;
    ParticleManager* effects = ParticleManager::instance();
    if (curEvent.type != AnimEventType::effect || !effects) return;
    // A stop event needs only the effect's name and the object, so it ends here, before flags and
    // bone are looked at.
    if (curEvent.has(AnimEvent::StopEffect)) return effects->stopEffect(curEvent.defStr, _transform);

    Flags flags = Flags::None;
    // Only for an event that names a bone, and only while _transform is still the skin's object;
    // setTransform may have pointed it elsewhere.
    if (!curEvent.path.empty() && _skin && _transform == _skin->object()) flags = flags | Flags::LocalSkinTransform;
    if (curEvent.has(AnimEvent::PlayForever)) flags = flags | Flags::PlayForever;
    if (curEvent.has(AnimEvent::Detached)) flags = flags | Flags::Detached;
    const ParticleObjectPtr effect =
        effects->addEffectOnBone(curEvent.defStr, curEvent.path, _transform, curEvent.offset, curEvent.rotOffset,
                                 _skin ? _skin->curPreCalcShear() : Vector2(), flags);
    if (effect && _fxLayer != -1) RenderTextureUtil::updateLayer(*effect->effect, _fxLayer);
}

// ---- looks

void Model::setColorTint(const Color& c, bool updateCol2, bool reset) {
    // updateCol2 and reset count only for a skin; a plain material just takes the colour.
    if (_skin)
        reset ? _skin->resetColorTint() : _skin->setColorTint(c, updateCol2);
    else if (_tintMat)
        _tintMat->setMainColor(c);
}

void Model::setDiffuseOverride(const std::string& textureID) {
    if (textureID.empty()) return;
    QUENTextureManager& textures = *QUENTextureManager::instance();
    // The new texture is fetched before the old one is released, so an ID that gives none leaves
    // the present override in place.
    const TexturePtr texture = textures.getTexture(textureID, false);
    if (!texture) return;
    if (_diffuseOverride) textures.releaseTexture2D(_diffuseOverride);
    _diffuseOverride = texture;
    _swapDiffuseTexture();
}

void Model::_swapDiffuseTexture() {
    Material* material = _skin ? _skin->mat() : nullptr;
    // Takes a renderer's material only if none was found yet, so the order is skin, then
    // SkinnedRenderer, then MeshRenderer.
    const auto take = [&](const Renderer* drawn) {
        if (!material && drawn) material = drawn->material();
    };
    take(_model->getBelow<SkinnedRenderer>());
    take(_model->getBelow<MeshRenderer>());
    if (material) material->setMainTexture(_diffuseOverride);
}

void Model::setRenderQueue(int queue) {
    if (!_model) return;
    // Looks at the components of the root object only; renderers on objects below keep their
    // queue.
    for (Component* component : _model->components())
        if (auto* drawn = dynamic_cast<MeshRenderer*>(component); drawn && drawn->ownMaterial())
            drawn->ownMaterial()->queue = queue;
}

void Model::setRenderLayer(int layer) {
    if (_model) RenderTextureUtil::updateLayer(*_model, layer);
}

void Model::setVisible(bool visible) {
    if (_model) _model->setActive(visible);
}

} // namespace ZOL
