// Things of the world inside screens: they lie on a layer of their own, which small cameras alone see, and those draw
// into textures.
#pragma once

#include "platform/engine/SceneObject.h"
#include "platform/engine/drawing/RenderTexture.h"

#include <vector>

namespace engine {
class Camera;
}

namespace ZOL::RenderTextureUtil {

// An object with all below it. `oldLayers` gets what restoreLayer puts back, as long as the tree is the same.
void updateLayer(engine::SceneObject& object, int layer, std::vector<int>* oldLayers = nullptr);
void restoreLayer(engine::SceneObject& object, const std::vector<int>& oldLayers);

// What never moves, as a camera of the screen sees it, in a picture of the screen's size. Then it is switched off: the
// picture stands for it.
engine::RenderTexturePtr drawStill(engine::SceneObject& part, engine::Camera& camera);

// On an object of its own, which the caller destroys. Kept by the game's root or not.
engine::Camera* setupRenderCam(const engine::RenderTexturePtr& texture, bool ortho, bool parent = false);

} // namespace ZOL::RenderTextureUtil
