#include "render/Components.h"

#include "client/FileCache.h"
#include "client/Globals.h"
#include "content/LoadProxy.h"
#include "content/QUENTextureManager.h"
#include "content/ResourceManager.h"
#include "core/KVR.h"
#include "platform/engine/Files.h"
#include "render/GameAudioManager.h"
#include "render/camera/HackSpin.h"
#include "render/fx/DecalManager.h"
#include "render/fx/ParticleBeam.h"
#include "render/fx/ParticleManager.h"
#include "render/fx/ParticleProjectile.h"
#include "render/model/GPUSkinRenderer.h"
#include "render/scene/ImageEffects.h"
#include "render/scene/MaterialEffects.h"
#include "render/sound/SoundSources.h"

#include <filesystem>

namespace ZOL {

void registerRenderComponents() {
    engine::ComponentType::add<GPUSkinRenderer, ParticleDestination, ParticleProjectile, ParticleBeam,
                               SM_destroyThisTimed, Saturation, Outline, GrabScreen, UVScroll, ScrollOffset, CubeUV,
                               HackSpin, GameAudioSource, AudioSourceDynamic>();
}

void createRenderManagers(ClientCore::Globals& globals) {
    globals.createSingleton<AnimationManager>();
    globals.createSingleton<AnimDefs>();
    globals.createSingleton<ParticleManager>();
    globals.createSingleton<DecalManager>();
}

void startForTools(const std::string& dataFolder) {
    engine::Files::setFolders(dataFolder, std::filesystem::temp_directory_path() / "zol_tool");
    FileCache::setPaths(engine::Files::dataFolder(), engine::Files::persistentFolder());
    KVR::envVars().put("kUrlCDN", "http://nowhere/");
    registerRenderComponents();
    GPUSkinRenderer::projShearScale = GPUSkinRenderer::projShearShrink = 0; // that is for battles seen from above
    auto& globals = *engine::SceneObject::create("Managers")->add<ClientCore::Globals>();
    globals.createSingleton<LoadProxy>();
    globals.createSingleton<ResourceManager>();
    globals.createSingleton<QUENTextureManager>();
    globals.createSingleton<GameAudioManager>(); // without sounds
    createRenderManagers(globals);
}

} // namespace ZOL
