#include "ui/HubKavelBackground.h"

#include "client/RenderTextureUtil.h"
#include "core/Log.h"
#include "platform/engine/Scene.h"
#include "platform/engine/drawing/Camera.h"
#include "platform/engine/drawing/Display.h"
#include "platform/engine/drawing/Graphics.h"
#include "platform/engine/resources/Resources.h"
#include "platform/engine/resources/Template.h"
#include "platform/movie/Layout.h"

#include <algorithm>

namespace ZOL {

namespace {

// Scenes are 20 units high on a screen of 16:9. Longer ones show more of the sky: the middle keeps its distance from
// the lower edge, where the buttons are, and all grows only as long as a weapon on its bench finds room between the
// sides.
void fitToScreen(engine::Camera& camera) {
    constexpr float kHalfHeight = 10, kMostGrowth = 1.12f;
    const float tall = movie::Screen::current().local().y / movie::Screen::kHeight;
    const float growth = std::min(tall, kMostGrowth);
    camera.size = kHalfHeight * tall / growth;
    camera.object()->setLocalPosition({0, kHalfHeight * (tall - 1) / growth, -1});
}

// On the camera for backgrounds. What never moves is drawn once: from then on a picture of it lies behind the rest.
class StillPart : public engine::Component {
public:
    void show(engine::SceneObject* part) {
        _part = part;
        _picture = nullptr;
    }

    void onBeforeRender(engine::Camera& camera) override {
        fitToScreen(camera);
        if (!_part || !_part->parent()->isActiveInScene() || camera.target) return;
        const int width = engine::Display::width(), height = engine::Display::height();
        if (!_picture || _picture->width() != width || _picture->height() != height)
            _picture = RenderTextureUtil::drawStill(*_part, camera);
        engine::Graphics::fill(_picture->surface());
    }

private:
    engine::Ref<engine::SceneObject> _part;
    engine::RenderTexturePtr _picture;
};

} // namespace

HubKavelBackground* HubKavelBackground::_currentBG = nullptr;

// ---- the camera

HubKavelBackground::KavelCam::KavelCam() {
    constexpr float kKavelCamDepth = 2; // over the world, below the movies
    engine::SceneObject* root = engine::Scene::find(kCamParentName);
    if (!root) root = engine::Scene::find("Everything(Clone)");
    // It is switched off: no search of the scene has it.
    engine::SceneObject* holder = root ? root->find(kCamName) : nullptr;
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
    showStill(nullptr);
    _thisCam->depth = _previousDepth;
    _thisCam->object()->setActive(_prevEnabled);
    _thisCam = nullptr;
}

void HubKavelBackground::KavelCam::showStill(engine::SceneObject* part) {
    auto* shown = _thisCam->object()->get<StillPart>();
    if (!shown) shown = _thisCam->object()->add<StillPart>();
    shown->show(part);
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
    camera.showStill(copy->find("Still"));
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
