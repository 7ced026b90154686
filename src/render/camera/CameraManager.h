// Cameras that take turns at showing the scene: only the top one is on.
#pragma once

#include "client/VexoSingleton.h"
#include "platform/engine/drawing/Camera.h"

#include <vector>

namespace ZOL {

class CameraManager : public ClientCore::VexoSingleton<CameraManager> {
public:
    void pushCamera(engine::Camera* camera);
    void removeCamera(engine::Camera* camera); // the one below it is on again

private:
    void drop(const engine::Camera* camera); // and those that are gone

    std::vector<engine::Ref<engine::Camera>> _cameraStack;
};

} // namespace ZOL
