#include "ui/HubKavelBackground.h"

#include "core/Log.h"
#include "platform/engine/Scene.h"
#include "platform/engine/drawing/Camera.h"
#include "platform/engine/resources/Resources.h"
#include "platform/engine/resources/Template.h"

namespace ZOL {

HubKavelBackground* HubKavelBackground::_currentBG = nullptr;

// ---- the camera

HubKavelBackground::KavelCam::KavelCam() {
    constexpr float kKavelCamDepth = 2; // over the world, below the movies
    engine::SceneObject* root = engine::Scene::find("Everything");
    if (!root) root = engine::Scene::find("Everything(Clone)");
    engine::SceneObject* holder =
        root ? root->find("KavelCam") : nullptr; // switched off: no search of the scene has it
    engine::Camera* camera = holder ? holder->get<engine::Camera>() : nullptr;
    if (!camera) return;
    _thisCam = camera;
    _previousDepth = camera->depth;
    _prevEnabled = holder->isActiveInScene();
    camera->depth = kKavelCamDepth;
    holder->setActive(true);
}

void HubKavelBackground::KavelCam::dispose() {
    if (!_thisCam) return;
    _thisCam->depth = _previousDepth;
    _thisCam->object()->setActive(_prevEnabled);
    _thisCam = nullptr;
}

// ---- the background

std::unique_ptr<HubKavelBackground> HubKavelBackground::factory(std::string_view resourceAssetPath) {
    if (_currentBG) _currentBG->dispose();
    const auto resource = engine::Resources::load(resourceAssetPath);
    const auto* scene = dynamic_cast<const engine::Template*>(resource.get());
    if (!scene) {
        QuenCore::Log::Warn(
            "No background assets found - check asset path and make sure the resources are gameobjects");
        return nullptr;
    }
    KavelCam camera;
    if (!camera.isThere()) return nullptr;
    engine::SceneObject* copy = engine::Scene::instantiate(scene->root());
    copy->setPosition({});
    std::unique_ptr<HubKavelBackground> made(new HubKavelBackground(std::move(camera), copy));
    _currentBG = made.get();
    return made;
}

void HubKavelBackground::SetVisible(bool show) {
    if (_bgAsset) _bgAsset->setActive(show);
}

void HubKavelBackground::dispose() {
    _kavelCam.dispose();
    if (_bgAsset) _bgAsset->destroy();
    _bgAsset = nullptr;
    if (_currentBG == this) _currentBG = nullptr;
}

} // namespace ZOL
