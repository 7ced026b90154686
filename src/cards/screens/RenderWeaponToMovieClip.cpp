#include "cards/screens/RenderWeaponToMovieClip.h"

#include "client/RenderTextureUtil.h"
#include "client/Shell.h"
#include "core/Reflect.h"
#include "platform/engine/Clock.h"
#include "platform/engine/Scene.h"
#include "platform/engine/resources/Template.h"
#include "shooter/defs/ShooterDefs.h"

#include <cmath>

namespace ZOL {

using engine::Quaternion;
using engine::SceneObject;
using engine::Vector3;

using DragOrbitHelper = RenderWeaponToMovieClip::DragOrbitHelper;

DESCRIBE(RenderWeaponToMovieClip::DragOrbitHelper, FIELD(fov), FIELD(elevationMax), FIELD(elevationRate),
         FIELD(elevation), FIELD(longitudeMax), FIELD(longitudeRate), FIELD(longitude), FIELD(baseRotationVec),
         FIELD(centerOfInterest), FIELD(doAutoRotate), FIELD(autoRotateTime));

// ---- fingers

DragOrbitHelper::DragOrbitHelper(const ASObject* settings) {
    if (InputHandler* input = InputHandler::instance())
        _drags = input->onDrag.add([this](gestures::DragGesture& gesture) {
            if (gesture.phase == gestures::Gesture::Phase::Updated)
                _input += gesture.deltaMove / engine::Clock::usualFrames();
        });
    if (settings) Json::reflectJson(*settings, *this);
    update(0);
}

void DragOrbitHelper::detach() {
    InputHandler* input = _drags.expired() ? nullptr : InputHandler::instance();
    if (input) input->onDrag.remove(_drags);
    _drags.reset();
}

void DragOrbitHelper::update(float timeDelta) {
    constexpr float kTouched = 0.05f, kNothing = 1e-5f;
    _time += timeDelta;
    const bool isTouched = std::abs(_input.x) > kTouched || std::abs(_input.y) > kTouched;
    _timeSinceInput = isTouched ? 0 : _timeSinceInput + timeDelta;
    if (_timeSinceInput > autoRotateTime && doAutoRotate) _input = {std::sin(_time), std::cos(_time)};

    const float share = engine::clamp01(2 * timeDelta);
    const auto turn = [&](float& smoothed, float input, float& angle, float rate, float limit) {
        smoothed = share * input + (1 - 2 * share) * smoothed;
        if (std::abs(smoothed) < kNothing) smoothed = 0;
        angle += smoothed * timeDelta * rate;
        if (limit > 0) angle = engine::clamp(angle, -limit, limit);
    };
    turn(_inputPrev.x, _input.x, longitude, longitudeRate, longitudeMax);
    turn(_inputPrev.y, _input.y, elevation, elevationRate, elevationMax);
    _input = {};
    _rotation = Quaternion::euler(elevation, 0, longitude) * Quaternion::euler(baseRotationVec);
    _position = _rotation * -centerOfInterest;
}

// ---- the preview

RenderWeaponToMovieClip::Look RenderWeaponToMovieClip::lookOf(const ShooterWeaponsDef& weapon,
                                                              const ShooterWeaponsStatsDef& stats) {
    Look look{.weaponModels = stats.weaponModels,
              .ui3dViewTarget = {stats.ui3dViewTarget.x, stats.ui3dViewTarget.y, stats.ui3dViewTarget.z}};
    if (weapon.diffuseOverride)
        for (const Value& texture : *weapon.diffuseOverride)
            look.diffuseOverride.push_back(texture.isNull() ? "" : texture.ToString());
    return look;
}

std::unique_ptr<RenderWeaponToMovieClip> RenderWeaponToMovieClip::factory(const Clip& clip, Look look) {
    const auto defs = ShooterDefs::instance();
    const Value turning = defs->ui ? defs->ui->get("3dview") : Value();
    return factory(clip, std::move(look), defs->ui3dViewScene.str(),
                   turning.isObject() ? turning.as<ObjectRef>().get() : nullptr);
}

std::unique_ptr<RenderWeaponToMovieClip>
RenderWeaponToMovieClip::factory(const Clip& clip, Look look, const std::string& scenePath, const ASObject* settings) {
    SceneObject* scene = nullptr;
    if (const auto stage = engine::Resources::load<engine::Template>(scenePath)) {
        scene = engine::Scene::instantiate(stage->root());
        RenderTextureUtil::updateLayer(*scene, engine::kLayerRenderTarget);
        scene->setActive(true);
    }
    const auto* camera = scene ? scene->getBelow<engine::Camera>() : nullptr;
    auto link = RenderToTexture::factoryMovieClip(clip, clip ? clip->width() : 0, clip ? clip->height() : 0, {},
                                                  camera ? camera->object() : nullptr);
    link->setAmbient(engine::Color::white);
    return std::make_unique<RenderWeaponToMovieClip>(std::move(link), scene, std::move(look), settings);
}

RenderWeaponToMovieClip::RenderWeaponToMovieClip(std::unique_ptr<RenderToTexture> renderToTexture, SceneObject* scene,
                                                 Look look, const ASObject* settings)
    : _renderToTexture(std::move(renderToTexture)), _scene(scene), _dragOrbitHelper(settings), _look(std::move(look)) {
    _recreateModels();
}

void RenderWeaponToMovieClip::setWeaponDefs(Look look) {
    if (look == _look) return;
    _look = std::move(look);
    _recreateModels();
}

void RenderWeaponToMovieClip::showModels(bool show) {
    if (std::exchange(_show, show) == show) return;
    if (_renderToTexture) _renderToTexture->setDrawing(show); // a window that opens over it doesn't cover it at once
    if (show)
        _recreateModels();
    else
        _destroyModels();
}

void RenderWeaponToMovieClip::update(float timeDelta) {
    _dragOrbitHelper.update(timeDelta);
    _updateTransforms();
}

void RenderWeaponToMovieClip::detach() {
    _destroyModels();
    _renderToTexture = nullptr; // its camera may be the scene's
    if (_scene) _scene->destroy();
    _scene = nullptr;
    _dragOrbitHelper.detach();
}

std::string RenderWeaponToMovieClip::_doctorResourceName(const std::string& name) {
    const std::size_t folder = name.find_last_of("/\\");
    return folder == name.npos ? name : "Shooter/UI3dView/UI_" + name.substr(folder + 1);
}

void RenderWeaponToMovieClip::_recreateModels() {
    if (!_show) return;
    _destroyModels();
    for (std::size_t i = 0; i < _look.weaponModels.size(); i++) {
        const std::string resource = _doctorResourceName(_look.weaponModels[i]);
        auto model = std::make_unique<Model>();
        if (!model->create(resource, std::nullopt, nullptr, engine::kLayerRenderTarget)) {
            Shell::onFatalError({.message = "Bad weapon resource: " + resource});
            continue;
        }
        if (i < _look.diffuseOverride.size() && !_look.diffuseOverride[i].empty())
            model->setDiffuseOverride(_look.diffuseOverride[i]);
        _shooterModels.push_back(std::move(model));
    }
    _dragOrbitHelper.centerOfInterest = _look.ui3dViewTarget;
    _updateTransforms();
}

void RenderWeaponToMovieClip::_destroyModels() {
    for (const auto& model : _shooterModels) model->destroy();
    _shooterModels.clear();
}

void RenderWeaponToMovieClip::_updateTransforms() {
    for (const auto& model : _shooterModels) {
        model->setPosition(_dragOrbitHelper.position());
        model->setRotation(_dragOrbitHelper.rotation());
    }
}

} // namespace ZOL
