#include "app/joints/Joints.h"
#include "content/LoadProxy.h"
#include "defs/DataDefs.h"
#include "defs/UnitDefs.h"
#include "render/Components.h"
#include "render/model/GPUSkinRenderer.h"

namespace ZOL::Joints {

void fillWorld() {
    registerRenderComponents();
    LoadProxy::reader("anims").add([](const ObjectRef& events) { AnimationManager::instance()->init(*events); });
    LoadProxy::reader("zo_units").add([](const ObjectRef&) {
        const auto& common = *DataDefs::data()->unitDefs->unitCommon;
        GPUSkinRenderer::projShearScale = common.unitShearScale;
        GPUSkinRenderer::projShearShrink = common.unitShearShrink;
    });
}

} // namespace ZOL::Joints
