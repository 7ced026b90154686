// Lights a world as its definition says: lightmaps, ambient light, sky, fog, and the values that the game's own shaders
// read. All of it holds for everything that is drawn, until the next world or clearGIInfo.
#pragma once

#include "content/ResourceManager.h"
#include "defs/BattleEnv.h"

#include <vector>

namespace ZOL::LightingUtils {

using ZOLCore::GIInfo;
using Resources = std::vector<ResourcePtr>;

// What figures of this world have to switch on: see GPUSkinRenderer.
extern bool featureEnabledDirLight2, featureEnabledAmbientBias, featureEnabledCustomFog;

// All of it. A lighting file that the record names comes on top, if it has been downloaded. The caller gives back what
// was loaded when he leaves the world.
void loadGIInfo(GIInfo* giInfo, Resources& loadedResources);

void applyLightmaps(const GIInfo* giInfo, Resources& loadedResources);
void applyAmbient(const GIInfo* giInfo);
void applySkybox(const GIInfo* giInfo, Resources& loadedResources);
void applyFog(const GIInfo* giInfo);
void applyStaticProps(const GIInfo& giInfo);

// Neither lightmaps nor sky nor fog; the rest stays.
void clearGIInfo();

} // namespace ZOL::LightingUtils
