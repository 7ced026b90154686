#include "city/portraits/VillagerModel.h"

#include "city/scene/CityFigures.h"
#include "client/RenderTextureUtil.h"
#include "client/Util.h"
#include "core/Log.h"
#include "platform/engine/Scene.h"
#include "platform/engine/drawing/ClipAnimator.h"
#include "render/model/GPUSkinRenderer.h"

#include <algorithm>

namespace ZOL {

using engine::Inactive;
using engine::SceneObject;
using VexoUtil::ToVector3;

namespace {

constexpr const char* kStage = "CitySim/City/City_WorkerScene";
constexpr float kUsualFOV = 20;

void destroy(engine::Ref<SceneObject>& object) {
    if (object) object->destroy();
    object = nullptr;
}

} // namespace

std::unique_ptr<VillagerModel> VillagerScreenUtil::loadVillagerModel(const City& city, const Villager& villager,
                                                                     const VillagerModel::Clip& avatarClip,
                                                                     std::string_view view) {
    return loadVillagerModel(city.getUnitOfType<VillagerUnit>(villager.id), avatarClip,
                             cityDefs().workerViewInfo.find(view));
}

std::unique_ptr<VillagerModel> VillagerScreenUtil::loadVillagerModel(DynamicUnit* unit,
                                                                     const VillagerModel::Clip& avatarClip,
                                                                     const WorkerViewInfo* viewInfo,
                                                                     std::vector<std::string> animations, int layer) {
    if (!unit || !unit->unitModels || !avatarClip) return nullptr;
    if (int(avatarClip->width()) == 0 || int(avatarClip->height()) == 0) {
        Log::Warn("Zero size for avatar clip");
        return nullptr;
    }
    const auto* npc = dynamic_cast<NpcUnit*>(unit);
    WorkerViewInfo view;
    view.camFOV = kUsualFOV;
    if (viewInfo)
        view = *viewInfo;
    else if (npc && npc->npcDef)
        view = {VexoUtil::toVec3(ToVector3(npc->npcDef->camPosition)),
                VexoUtil::toVec3(ToVector3(npc->npcDef->camRotation)), npc->npcDef->camFOV};
    if (animations.empty() && unit->isVillager()) animations = {cityDefs().villagerAnimationIdle};
    if (animations.empty() && npc && npc->npcDef) animations = {npc->npcDef->displayAnimation};
    return std::make_unique<VillagerModel>(*unit, avatarClip, view, std::move(animations), layer);
}

VillagerModel::VillagerModel(DynamicUnit& unit, const Clip& clip, const WorkerViewInfo& view,
                             std::vector<std::string> animations, int layer)
    : _newUnit(engine::Scene::instantiate(unit.unitModels)), _animations(std::move(animations)) {
    _newUnit->setActive(true);
    _newUnit->setPose({}, {});
    auto* skin = _newUnit->getBelow<GPUSkinRenderer>(Inactive::Include);
    _figure = skin ? skin->object() : _newUnit.get();
    _figure->setLocalPose({}, Quaternion::euler(ToVector3(cityDefs().villagerPanelRotation)));
    _figure->setLocalScale(Vector3::one);
    for (SceneObject* child : _figure->children()) child->setActive(false); // his shadow, his wounds
    const ResourcePtr panel = ResourceManager::instance()->getResource(cityDefs().villagerPanelShader);
    if (auto* renderer = _figure->get<engine::Renderer>(); renderer && panel)
        for (const engine::MaterialPtr& material : renderer->ownMaterials())
            if (material) material->setShader(panel->peek<engine::Shader>());
    if (skin) skin->updateMesh();

    _animDef = AnimDefs::instance()->loadDef(unit.unitModels->name, true);
    if (!_animDef) Log::InfoFormat("Failed to find anim def for '{0}'", unit.unitModels->name);
    _animInstance = std::make_unique<ModelAnimInstance>(_newUnit->getBelow<engine::ClipAnimator>(Inactive::Include),
                                                        _animDef, nullptr);
    show(clip, view, layer);
    if (!_animations.empty()) _animInstance->playAnim(_animations.front());
}

VillagerModel::~VillagerModel() {
    _picture = nullptr;
    _animInstance = nullptr;
    if (_animDef && AnimDefs::instance()) AnimDefs::instance()->unloadDef(_animDef);
    destroy(_newUnit);
    destroy(_sceneObject);
}

void VillagerModel::update(float dt) {
    _animInstance->update(dt);
    const auto current = std::ranges::find(_animations, _animInstance->primaryAnimName());
    if (current == _animations.end() || current + 1 == _animations.end()) return;
    if (_animInstance->primaryAnimTime() >= _animInstance->primaryAnimLength()) _animInstance->playAnim(current[1]);
}

void VillagerModel::show(const Clip& clip, const WorkerViewInfo& view, int layer) {
    _sceneObject = ResourceManager::instance()->tempLoadGameObject(kStage);
    for (const auto& object : {_newUnit, _sceneObject})
        if (object) RenderTextureUtil::updateLayer(*object, layer);
    RenderToTexture::CameraData camera;
    camera.nearClip = cityDefs().camNearPlane;
    camera.farClip = cityDefs().camFarPlane;
    camera.perspectiveFieldOfView = view.camFOV;
    camera.rotation = _figure->rotation() * Quaternion::euler(ToVector3(view.camRot));
    camera.position = _figure->position() + ToVector3(view.camPos);
    camera.clearFlag = engine::Camera::Clear::Color;
    const movie::Rect box = clip->bounds();
    _picture = RenderToTexture::factoryMovieClip(clip, clip->width(), clip->height(), camera);
    clip->childAt(0)->setPosition(box.x, box.y);
    _picture->cameraTransform()->get<engine::Camera>()->mask = engine::LayerMask::of(layer);
}

} // namespace ZOL
