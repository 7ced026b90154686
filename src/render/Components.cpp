#include "render/Components.h"

#include "client/Globals.h"
#include "render/fx/DecalManager.h"
#include "render/fx/ParticleBeam.h"
#include "render/fx/ParticleManager.h"
#include "render/fx/ParticleProjectile.h"
#include "render/model/GPUSkinRenderer.h"
#include "render/scene/ImageEffects.h"
#include "render/scene/MaterialEffects.h"

namespace ZOL {

void registerRenderComponents() {
    engine::ComponentType::add<GPUSkinRenderer, ParticleDestination, ParticleProjectile, ParticleBeam,
                               SM_destroyThisTimed, Saturation, Outline, GrabScreen, UVScroll, ScrollOffset, CubeUV>();
}

void createRenderManagers(ClientCore::Globals& globals) {
    globals.createSingleton<AnimationManager>();
    globals.createSingleton<AnimDefs>();
    globals.createSingleton<ParticleManager>();
    globals.createSingleton<DecalManager>();
}

} // namespace ZOL
