// Materials as data: a packaged file, or the "extras" of a glTF material.
//     {"shader": "Scenery", "queue": 2010, "keywords": ["TRANSPARENT"], "tags": {"tx": "_MainTex,wolf"},
//      "values": {"_Color": [1, 0.5, 0, 1], "_lineSize": 5, "_MainTex": "Textures/wolf"}}
#pragma once

#include "core/ASObject.h"
#include "platform/engine/drawing/Material.h"
#include "platform/engine/resources/AssetStore.h"

namespace engine {

// With the shader that the settings name, else with this one.
MaterialPtr makeMaterial(std::string name, const QuenCore::ASObject& settings, std::string_view shader);

// All but the shader. Textures come from the store, else from the packaged resources.
void applySettings(Material& material, const QuenCore::ASObject& settings, AssetStore& store);

} // namespace engine
