// A figure of the city that moves on a small stage of its own, over the whole of a clip:
//     _portrait = VillagerScreenUtil::loadVillagerModel(city, villager, clip);
//     if (_portrait) _portrait->update(dt);
// It lives as long as this object. Two that are seen at once need layers of their own, and end in reverse order, since
// they share a lamp.
#pragma once

#include "city/scene/City.h"
#include "city/scene/PortraitLight.h"
#include "render/model/AnimDefs.h"
#include "render/preview/RenderToTexture.h"

#include <memory>
#include <string>
#include <vector>

namespace ZOL {

class VillagerModel {
public:
    using Clip = std::shared_ptr<movie::MovieClip>;

    // The clips are played one after the other, and the last one goes on.
    VillagerModel(DynamicUnit& unit, const Clip& clip, const WorkerViewInfo& view, std::vector<std::string> animations,
                  int layer);
    ~VillagerModel();
    VillagerModel(const VillagerModel&) = delete;

    void update(float dt);

private:
    void show(const Clip& clip, const WorkerViewInfo& view, int layer);

    engine::Ref<engine::SceneObject> _newUnit, _figure, _sceneObject;
    std::unique_ptr<RenderToTexture> _picture;
    ModelAnimDefPtr _animDef;
    std::unique_ptr<ModelAnimInstance> _animInstance;
    std::vector<std::string> _animations;
    const PortraitLight _light;
};

namespace VillagerScreenUtil {

// Null without a figure, and without room for it. Who has a task for the player brings his own view; others stand far
// away without one.
std::unique_ptr<VillagerModel> loadVillagerModel(DynamicUnit* unit, const VillagerModel::Clip& avatarClip,
                                                 const WorkerViewInfo* viewInfo = nullptr,
                                                 std::vector<std::string> animations = {},
                                                 int layer = engine::kLayerRenderTarget);
// `view`: of CityDefs::workerViewInfo.
std::unique_ptr<VillagerModel> loadVillagerModel(const City& city, const Villager& villager,
                                                 const VillagerModel::Clip& avatarClip,
                                                 std::string_view view = "default");

} // namespace VillagerScreenUtil

} // namespace ZOL
