#include "city/villagers/ScavengeStage.h"

#include "city/scene/City.h"
#include "client/Util.h"
#include "core/Chance.h"
#include "core/Log.h"

#include <algorithm>

namespace ZOL {

using engine::SceneObject;
using VexoUtil::ToVector3;

namespace {

constexpr Vector3 kStageOrigin{1000, 0, 1000};
constexpr int kRenderSize = 1024;
constexpr int kLastLayer = 31;

Quaternion getEventRot() { return Quaternion::euler(0, cityDefs().scavengeCollectRotation, 0); }

} // namespace

ScavengeStage::ScavengeStage(City& city, const Villager& villager, const ScavengeLocationDef& location,
                             const std::shared_ptr<movie::MovieClip>& clip)
    : _city(city), _root(SceneObject::create("ScavengeStage")) {
    CityUnitData data;
    data.special = true;
    CityUnit* copy =
        city.createUnit(cityDefs().getUnitDef("villager"), 0, 0, city.getRegionIdx(), {}, {}, data, false, false);
    _villager = dynamic_cast<VillagerUnit*>(copy);
    if (_villager) {
        _villager->cloneFrom(city.getUnitOfType<VillagerUnit>(villager.id));
        takeOver(*_villager);
    }
    loadScenery(location);
    if (_models.size() == 1) loadScenery(location); // the camera still sees one place on its way to the next

    RenderToTexture::CameraData camera;
    camera.nearClip = cityDefs().camNearPlane;
    camera.farClip = cityDefs().camFarPlane;
    camera.clearFlag = engine::Camera::Clear::Color;
    const movie::Rect box = clip->bounds();
    _picture = RenderToTexture::factoryMovieClip(clip, kRenderSize, kRenderSize, camera);
    clip->childAt(0)->setPosition(box.x, box.y);
    _picture->cameraTransform()->get<engine::Camera>()->mask = ~engine::LayerMask::of(kLastLayer);
}

ScavengeStage::~ScavengeStage() {
    stopScene();
    leave(_previous);
    leave(_current);
    if (_villager) {
        _villager->cleanupClone();
        _villager->destroy(true);
    }
    _picture = nullptr;
    if (_root) _root->destroy();
}

void ScavengeStage::loadScenery(const ScavengeLocationDef& location) {
    for (const std::string& name : location.locationModels) {
        SceneObject* model = ResourceManager::instance()->tempLoadGameObject("CitySim/Locations/" + name);
        if (!model) continue;
        model->setParent(_root);
        model->setActive(false);
        _models.emplace_back(model);
    }
}

// ---- scenes

bool ScavengeStage::play(int place, const ScavengeEventDef::VisConfig& scene, std::function<void()> onResults) {
    const bool isFirst = !_current.unit;
    stopScene();
    _fastForward = false;
    const CityUnitDef* def = cityDefs().getUnitDef(scene.unitType);
    if (!_villager || !def || scene.sequence.empty()) return false;
    CityUnit* made = _city.createUnit(def, 0, 0, _city.getRegionIdx(), {}, {}, {}, false, false);
    auto* unit = dynamic_cast<SequenceUnit*>(made);
    if (!unit) {
        if (made) made->destroy(true);
        return false;
    }
    _place = place;
    leave(_previous);
    _previous = std::exchange(_current, {unit});
    takeOver(*unit);
    unit->setRotation(getEventRot());
    unit->setPosition(getEventPos(float(place)));
    unit->villagers.emplace_back(_villager.get());
    if (!_models.empty()) {
        _current.scenery = _models[_curModelIdx++ % _models.size()];
        _current.scenery->setActive(true);
        _current.scenery->setPose(unit->localPosition, getEventRot());
    }

    _isOnTheWay = !isFirst;
    if (isFirst) placeVillager();

    _seqOwner = std::make_unique<CitySequenceOwner>(_city, unit);
    _seqOwner->onTriggerResults = std::move(onResults);
    _seqOwner->onCreateUnit = [this](DynamicUnit& created, bool temporary) {
        takeOver(created);
        if (!temporary) _createdUnits.emplace_back(&created);
    };
    if (!_seqOwner->playSequence(scene.sequence, _villager))
        Log::ErrorFormat("Failed to start sequence for scavenge event: {0}", scene.sequence);
    if (isFirst) {
        _camOffset = ToVector3(scene.camOffset);
        _picture->setCameraFOV(scene.camFOV);
        _picture->cameraTransform()->setRotation(getEventRot() * Quaternion::euler(ToVector3(scene.camRot)));
    }
    _transitionTime = isFirst ? 0 : cityDefs().scavengeTransitionTime;
    placeCamera();
    return true;
}

// At one of the scene's own points, or in its middle.
void ScavengeStage::placeVillager() {
    const SequenceUnit& unit = *_current.unit;
    Vector3 start = unit.localPosition;
    Quaternion facing = unit.localRotation;
    if (const auto* points = unit.pointInfo.find("Spawn_0"); points && !points->empty()) {
        const SceneObject& point =
            *(*points)[std::size_t(Chance::shared().integer(0, int(points->size())))].point->object();
        start = point.position();
        facing = point.rotation();
    }
    _villager->setPosition(start);
    _villager->setRotation(facing);
}

void ScavengeStage::playEnd(const std::string& category) {
    if (_seqOwner) _seqOwner->playSequence(category, _villager);
}

bool ScavengeStage::isFinished() const {
    return _transitionTime == 0 && (!_seqOwner || _seqOwner->getPlayingInstances().empty());
}

void ScavengeStage::speedUp() {
    _fastForward = true;
    if (!_seqOwner) return;
    _seqOwner->walkSpeedMultiplier = cityDefs().scavengeCollectNextWalkSpeed;
    _seqOwner->animSpeedMultiplier = cityDefs().scavengeCollectNextAnimSpeed;
}

void ScavengeStage::calmDown() {
    if (_seqOwner) _seqOwner->walkSpeedMultiplier = _seqOwner->animSpeedMultiplier = 1;
}

void ScavengeStage::update(float dt) {
    _transitionTime =
        std::max(0.0f, _transitionTime - dt * (_fastForward ? cityDefs().scavengeCollectNextCameraSpeed : 1));
    placeCamera();
    if (_isOnTheWay && _transitionTime <= cityDefs().scavengeTransitionTime / 2) { // neither place can be seen
        _isOnTheWay = false;
        placeVillager();
    }
    if (_villager) _villager->onUpdate(dt);
    if (_seqOwner && _transitionTime == 0) _seqOwner->update(dt);
}

void ScavengeStage::stopScene() {
    if (_seqOwner) _seqOwner->stopAllSequences("", true);
    _seqOwner = nullptr;
    for (const auto& unit : std::exchange(_createdUnits, {}))
        if (unit) unit->destroy(true);
}

void ScavengeStage::leave(Place& place) {
    if (place.unit) place.unit->destroy(true);
    if (place.scenery && place.scenery != _current.scenery) place.scenery->setActive(false);
    place = {};
}

// ---- places

Vector3 ScavengeStage::getEventPos(float place, const Vector3& offset) const {
    return kStageOrigin + getEventRot() * (Vector3{cityDefs().scavengeTransitionShift * place, 0, 0} + offset);
}

void ScavengeStage::placeCamera() {
    const float left = cityDefs().scavengeTransitionTime > 0 ? _transitionTime / cityDefs().scavengeTransitionTime : 0;
    _picture->cameraTransform()->setPosition(getEventPos(float(_place) - left, _camOffset));
}

void ScavengeStage::takeOver(CityUnit& unit) { unit.unitObj->setParent(_root, engine::Keep::LocalPose); }

} // namespace ZOL
