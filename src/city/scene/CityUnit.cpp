#include "city/scene/CityUnit.h"

#include "city/scene/City.h"
#include "city/state/CityDefs.h"
#include "client/Util.h"
#include "core/Chance.h"
#include "core/Convert.h"
#include "core/Log.h"
#include "core/Round.h"
#include "defs/TutorialInterests.h"
#include "render/camera/GameCamera.h"
#include "render/fx/ParticleManager.h"
#include "render/model/GPUSkinRenderer.h"
#include "tutorials/model/TutorialManager.h"

#include <limits>

namespace ZOL {

using namespace QuenCore;

SoundPlaybackNodePtr playCitySound(const std::string& name, engine::SceneObject* at) {
    GameAudioManager* audio = GameAudioManager::instance();
    if (name.empty() || !audio) return nullptr;
    return at ? audio->playSoundEvent(name, at, 1, false) : audio->playSoundEvent(name);
}

// ---- life

void CityUnit::onCreate(const CityUnitData& createData) {
    cityDef = createData.cityDef;
    if (cityDef) variation = cityDef->variation;
    unitObj = engine::SceneObject::create(unitDef->id);
    transform = unitObj;
}

void CityUnit::onPostCreate(const CityUnitData&) { initUnitModels(); }

void CityUnit::startDestroy() {
    city->onUnitRemoved(this);
    destroying = true;
}

void CityUnit::finishDestroy() {
    const CityUnitRef alive = this; // the city lets go of it
    if (!destroying) startDestroy();
    city->onUnitDestroyed(this);
    destroyUnitModels();
    if (unitObj) unitObj->destroy();
    stopActivitySFX();
    for (const auto& [name, shader] : _loadedShaders) ResourceManager::instance()->unloadResource(shader);
    _loadedShaders.clear();
    markGone();
}

void CityUnit::destroy(bool) {
    const CityUnitRef alive = this;
    startDestroy();
    finishDestroy();
}

// ---- place

void CityUnit::setPosition(int gridX, int gridZ) {
    x = gridX;
    z = gridZ;
    localPosition = {float(gridX) + float(unitDef->gridWidth) * 0.5f, 0,
                     float(gridZ) + float(unitDef->gridLength) * 0.5f};
    updateTransform();
}

void CityUnit::setPosition(const Vector3& position) {
    x = Round::down<int>(position.x);
    z = Round::down<int>(position.z);
    localPosition = position;
    updateTransform();
}

void CityUnit::setRotation(const Quaternion& rotation) {
    localRotation = rotation;
    updateTransform();
}

void CityUnit::setScale(const Vector3& scale) {
    localScale = scale;
    updateTransform();
}

void CityUnit::updateTransform() {
    worldPosition = engine::scale(localPosition, localScale);
    if (!transform) return;
    transform->setLocalPose(worldPosition, localRotation);
    if (unitModels) transform->setLocalScale(unitDef->unitScale > 0 ? localScale * unitDef->unitScale : localScale);
}

float CityUnit::getCollisionRadius() const {
    return unitDef->collisionRadius >= engine::kSmallest ? unitDef->collisionRadius
                                                         : float(unitDef->gridWidth + unitDef->gridLength) * 0.5f;
}

// ---- model

std::string CityUnit::randomModel(const std::vector<std::string>& models) {
    return models.empty() ? std::string() : models[std::size_t(Chance::shared().integer(0, int(models.size())))];
}

std::string CityUnit::getModelPath() {
    if (temporary && !unitDef->tempModels.empty()) return randomModel(unitDef->tempModels);
    const auto index = std::size_t(modelVariationIndex); // -1 is beyond any list
    return index < unitDef->models.size() ? unitDef->models[index] : randomModel(unitDef->models);
}

void CityUnit::initUnitModels() {
    destroyUnitModels();
    modelPath = getModelPath();
    if (!modelPath.empty()) {
        if (modelPath.find('/') == std::string::npos) modelPath.insert(0, "CitySim/Units/");
        const ResourcePtr resource = ResourceManager::instance()->loadResource(modelPath);
        const auto source = resource ? resource->peek<engine::Template>() : nullptr;
        if (source) {
            unitModels = ResourceManager::instance()->instantiateGameObject(source->root());
            unitModels->name = source->root()->name;
            unitModels->setParent(unitObj, engine::Keep::LocalPose);
            city->setupVillagerMeshes(*unitModels);
        } else {
            Log::Error("Failed to load city sim unit model: " + modelPath);
        }
    }
    _findUnitRenderers();
    postInitUnitModels();
}

void CityUnit::_findUnitRenderers() {
    unitRenderers.clear();
    if (!unitModels) return;
    for (engine::Renderer* renderer : unitModels->getAllBelow<engine::Renderer>())
        if (renderer->material() && renderer->material()->name != "DropShadow") unitRenderers.emplace_back(renderer);
}

// The renderer of such a figure stays where its object is: that is moved then.
void CityUnit::_findGPUSkinRenderer() {
    auto* renderer = unitModels ? unitModels->getBelow<GPUSkinRenderer>(engine::Inactive::Include) : nullptr;
    if (!renderer) return;
    unitObj->setLocalPose({}, {});
    unitObj->setLocalScale(Vector3::one);
    transform = renderer->object();
    updateTransform();
}

void CityUnit::postInitUnitModels() {
    if (unitModels) {
        unitCollider = dynamic_cast<engine::BoxCollider*>(unitModels->getBelow<engine::Collider>());
        if (unitCollider) {
            colliderSize = unitCollider->size();
            if (unitDef->nonInteractable) unitCollider->setEnabled(false);
        }
        updateTransform(); // the scale counts with a model only
    }
    playAmbientSFX();
}

void CityUnit::destroyUnitModels() {
    if (unitModels) {
        ParticleManager::instance()->clearChildEffects(unitModels);
        unitModels->setActive(false); // portraits are drawn before the frame's end takes it away
        ResourceManager::instance()->destroyGameObject(*unitModels);
        unitModels = nullptr;
        unitRenderers.clear();
    }
    if (!modelPath.empty()) ResourceManager::instance()->unloadResource(std::exchange(modelPath, {}));
    transform = unitObj;
    stopAmbientSFX();
}

// ---- looks

engine::ShaderPtr CityUnit::_setModelShader(const std::string& shaderName) {
    const auto [place, isNew] = _loadedShaders.try_emplace(shaderName);
    if (isNew) place->second = ResourceManager::instance()->loadResource(shaderName);
    return place->second ? _setModelShader(place->second->peek<engine::Shader>()) : nullptr;
}

engine::ShaderPtr CityUnit::_setModelShader(const engine::ShaderPtr& shader) {
    if (!shader) {
        Log::Warn("Trying to set null shader on unit " + ToString());
        return nullptr;
    }
    engine::ShaderPtr before;
    eachMaterial([&](engine::Material& material) {
        before = material.shader();
        material.setShader(shader);
    });
    return before;
}

void CityUnit::_setModelShaderProps(const ObjectRef& props) {
    if (!props) return;
    for (const auto& [name, value] : *props) {
        const ASObject* object = value.isObject() ? value.object() : nullptr;
        if (value.isNumber()) {
            eachMaterial([&](engine::Material& m) { m.setNumber(name, Convert::toFloat(value)); });
        } else if (object && object->hasOwnProperty("r")) {
            _setModelShaderColor(name, ClientCore::Util::toColour(object));
        } else if (object && object->hasOwnProperty("x")) {
            const Vector3 vector = ClientCore::Util::toVector3(object);
            eachMaterial([&](engine::Material& m) { m.setVector(name, {vector, 0}); });
        } else {
            Log::Warn("Ignoring shader prop " + std::string(name) + " due to unknown type");
        }
    }
}

void CityUnit::_setModelShaderColor(std::string_view name, const engine::Color& color) {
    eachMaterial([&](engine::Material& material) { material.setColor(name, color); });
}

// ---- shown or not

void CityUnit::onRegionChanged(int regionIdx) {
    if (regionIdx != region) {
        if (enabled) onDisable();
    } else if (!enabled && !isHidden()) {
        onEnable();
    }
}

void CityUnit::onDisable() {
    enabled = false;
    unitObj->setActive(false);
}

void CityUnit::onEnable() {
    enabled = true;
    unitObj->setActive(true);
}

// ---- under the finger

void CityUnit::onSelected() {
    selected = true;
    playCitySound(unitDef->selectedSFX);
    setSelectedShader(true);
    TutorialManager::sendInterest(TutorialInterests::kBuildingSelected, ASObject::make({{"target", unitDef->type}}));
    if (isVillager() || isNpc()) tryFocusCamera();
}

void CityUnit::onDeselected() {
    selected = false;
    setSelectedShader(false);
    TutorialManager::sendInterest(TutorialInterests::kBuildingDeselected, ASObject::make({{"target", unitDef->type}}));
}

void CityUnit::tryFocusCamera() {
    if (unitDef->focusOnSelect) focusCamera();
}

void CityUnit::focusCamera() {
    GameCamera& camera = *GameCamera::instance();
    const CityUnitDef& def = *unitDef;
    const float time = cityDefs().buildingCamLerpTime;
    const auto placeAt = [&](const Vector3& position) {
        return engine::Vector2{position.x + def.focusOffsetX, position.z + def.focusOffsetZ};
    };
    if (def.focusZoom <= 0 && !def.hasZoomMin && !def.hasZoomMax) {
        camera.panToPosition(placeAt(worldPosition), time);
        return;
    }
    float zoom = def.focusZoom;
    if (zoom <= 0) {
        zoom = camera.getPanZoom();
        if (def.hasZoomMin) zoom = std::max(zoom, def.focusZoomMin);
        if (def.hasZoomMax) zoom = std::min(zoom, def.focusZoomMax);
    }
    camera.panAndZoomToPosition(placeAt(localPosition * camera.getWorldScaleForZoom(zoom)), zoom, time);
}

// ---- sounds and effects

void CityUnit::playAmbientSFX() {
    if (!_ambientSound && !temporary) _ambientSound = playCitySound(unitDef->ambientSFX, transform);
}

void CityUnit::stopAmbientSFX() {
    if (const auto sound = std::exchange(_ambientSound, nullptr)) sound->stop();
}

void CityUnit::playActivitySFX() {
    if (!_activitySound) _activitySound = playCitySound(unitDef->activitySFX, transform);
}

void CityUnit::stopActivitySFX() {
    if (const auto sound = std::exchange(_activitySound, nullptr)) sound->stop();
}

void CityUnit::playDestroySFX() { playCitySound(unitDef->destroySFX); }

void CityUnit::triggerEvent(const AnimEvent& curEvent) {
    if (curEvent.type != AnimEventType::effect) return;
    ParticleManager& particles = *ParticleManager::instance();
    if (curEvent.has(AnimEvent::StopEffect)) return particles.stopEffect(curEvent.defStr, unitObj);
    auto flags = ParticleCreateFlags::None;
    if (curEvent.has(AnimEvent::Detached)) flags = flags | ParticleCreateFlags::Detached;
    if (curEvent.has(AnimEvent::PlayForever)) flags = flags | ParticleCreateFlags::PlayForever;
    particles.addEffectOnBone(curEvent.defStr, curEvent.path, unitObj, curEvent.offset, curEvent.rotOffset, flags);
}

std::string CityUnit::ToString() const { return unitDef ? unitDef->ToString() : "CityUnit"; }

} // namespace ZOL
