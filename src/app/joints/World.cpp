#include "app/joints/Joints.h"
#include "content/LoadProxy.h"
#include "content/ResourceManager.h"
#include "defs/DataDefs.h"
#include "defs/UnitDefs.h"
#include "render/fx/ParticleManager.h"
#include "render/model/GPUSkinRenderer.h"

namespace ZOL::Joints {

void fillWorld() {
    LoadProxy::reader("anims").add([](const ObjectRef& events) { AnimationManager::instance()->init(*events); });
    LoadProxy::reader("zo_units").add([](const ObjectRef&) {
        const auto& common = *DataDefs::data()->unitDefs->unitCommon;
        GPUSkinRenderer::projShearScale = common.unitShearScale;
        GPUSkinRenderer::projShearShrink = common.unitShearShrink;
    });
    ResourceManager::countEffects = [](const ResourcePtr& resource) {
        const ParticleManager* effects = ParticleManager::instance();
        return effects ? std::pair(effects->getActiveCountForResource(resource),
                                   effects->getTotalCountForResource(resource))
                       : std::pair(0, 0);
    };
}

} // namespace ZOL::Joints
