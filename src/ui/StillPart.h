// On a camera that draws to the screen: what never moves in front of it is drawn once. From then on a picture of it
// lies behind the rest, so the camera may clear no colours.
#pragma once

#include "platform/engine/Component.h"
#include "platform/engine/Ref.h"
#include "platform/engine/drawing/RenderTexture.h"

namespace engine {
class SceneObject;
}

namespace ZOL {

class StillPart : public engine::Component {
public:
    // Something with a parent, or nothing. Again whenever it has changed: it is drawn anew then.
    void show(engine::SceneObject* part);

    void onBeforeRender(engine::Camera& camera) override;

private:
    void draw(engine::Camera& camera, int width, int height);

    engine::Ref<engine::SceneObject> _part;
    engine::RenderTexturePtr _picture;
};

} // namespace ZOL
