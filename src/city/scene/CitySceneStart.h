// Joins the city's scene to the layers below it.
#pragma once

#include "core/Joint.h"
#include "render/camera/CamZoomLevelDef.h"

#include <vector>

namespace ZOL::CityScene {

void connect();            // once per process: what models and data may name, and who reads that
void registerComponents(); // once, before any model is loaded

const std::vector<CamZoomLevelDef>& zoomLevels(); // from which the city can be seen

// Whether a screen tells a story now.
inline QuenCore::Joint<bool()> tellsStory{"CityScene.tellsStory"};

} // namespace ZOL::CityScene
