/*
 * Sets up a scene around one named model or particle effect and shows it through a camera. The
 * constructor lights the scene, loads the template, starts the effect or creates the model, and
 * measures it before the camera is placed, since the distance follows from the bounds. After that,
 * run advances everything by the seconds it is given, and placeCamera turns tilt, yaw and zoom
 * into a pose.
 */
#include "render/viewer/ModelView.h"

#include "platform/engine/App.h"
#include "platform/engine/drawing/Light.h"
#include "platform/engine/drawing/SceneLighting.h"
#include "platform/engine/physics/RigidBody.h"
#include "render/fx/DecalManager.h"
#include "render/fx/ParticleManager.h"
#include "render/fx/ParticleProjectile.h"

#include <algorithm>
#include <cmath>

namespace ZOL {

using namespace engine;

namespace {

void light() {
    sceneLighting().ambient = {{0.5f, 0.56f, 0.65f}, {0.42f, 0.46f, 0.54f}, {0.3f, 0.3f, 0.34f}};
    auto* sun = SceneObject::create("Sun")->add<Light>();
    sun->object()->setLocalRotation(Quaternion::look({-0.55f, -0.62f, -0.42f}));
    sun->color = {0.7f, 0.56f, 0.4f};
    sun->shadows = Light::Shadows::Soft;
}

void layFloor(float side) {
    SceneObject* floor = SceneObject::create("Floor");
    floor->setLocalScale({side, 0.1f, side});
    // Lowered by half its thickness, so that the top is at y = 0.
    floor->setLocalPosition({0, -0.05f, 0});
    floor->add<MeshHolder>()->mesh = Mesh::cube();
    floor->add<MeshRenderer>()->setMaterial(create<Material>(Shader::find("Standard")));
    floor->get<MeshRenderer>()->material()->setMainColor({0.4f, 0.43f, 0.44f});
}

// In the game its camera does so.
class DecalsAtEnd : public Component {
public:
    static constexpr int kOrder = 1000;
    // Closes the decal frame that run opened with startFrame.
    void onLateFrame() override { DecalManager::instance()->endFrame(); }
};

} // namespace

ModelView::ModelView(const std::string& name) : _name(name) {
    light();
    const ResourcePtr resource = ResourceManager::instance()->loadResource(name);
    const auto found = resource ? resource->peek<Template>() : nullptr;
    if (!found) throw ArgumentError("There is no model " + name);
    _travels = found->root()->get<ParticleDestination>();
    // Particles without a ClipAnimator make an effect, even if they are inactive; with one it
    // counts as a model that has particles.
    if (found->root()->getBelow<ParticleSystem>(Inactive::Include) && !found->root()->getBelow<ClipAnimator>())
        startEffect();
    else
        _model.create(name);
    if (_model.getModel())
        for (RigidBody* body : _model.getModel()->getAllBelow<RigidBody>()) body->setEnabled(false); // clips pose it
    measure();
    if (_model.getModel()) _camera = _model.getModel()->getBelow<Camera>();
    _isOwnCamera = _camera != nullptr;
    // A model with its own camera is seen as that one shows it: it gets no floor, and placeCamera
    // leaves the pose alone.
    if (!_isOwnCamera) {
        if (_bounds.extents.length() < 15) layFloor(_bounds.extents.length() * 60); // land has its own
        _camera = SceneObject::create("Camera")->add<Camera>();
        _camera->fieldOfView = 20;
        _camera->background = {0.14f, 0.19f, 0.23f};
    }
    _camera->object()->tag = "main";
    _camera->object()->add<DecalsAtEnd>();
    placeCamera();
}

// What travels flies from left to right.
void ModelView::startEffect() {
    const Vector3 from = _travels ? Vector3{-3, 1, 0} : Vector3();
    _effect = ParticleManager::instance()->addEffect(_name, nullptr, from, {}, ParticleCreateFlags::None);
    if (!_travels) return;
    _effect->destination->target->setPosition({3, 1, 0});
    for (auto* flying : _effect->effect->getAllBelow<ParticleProjectile>(Inactive::Include))
        flying->setTransformToStart();
}

void ModelView::measure() {
    if (_effect) {
        // Effects aren't measured but get a fixed box; its 3 in x matches the flight from -3 to 3.
        _bounds = {{0, 0.6f, 0}, _travels ? Vector3{3, 1, 1} : Vector3{1, 1, 1}};
        return;
    }
    bool isFirst = true;
    for (Renderer* renderer : _model.getModel()->getAllBelow<Renderer>()) {
        if (renderer->object()->name == "Sky") { // seen from outside it would hide what it surrounds
            renderer->setEnabled(_model.getModel()->getBelow<Camera>() != nullptr);
            continue;
        }
        const Bounds one = renderer->bounds();
        // The first box replaces the old one, since enclosing would also take in whatever the
        // bounds held before.
        isFirst ? void(_bounds = one) : _bounds.enclose(one);
        isFirst = false;
    }
    if (_model.getRenderer()) _bounds.extents *= 0.5f; // skins are measured at double size
}

std::vector<std::string> ModelView::clips() const {
    std::vector<std::string> names;
    if (!_model.getAnimator()) return names;
    for (const auto& state : _model.getAnimator()->states()) names.push_back(state->name);
    return names;
}

bool ModelView::play(std::string_view clip) { return _model.modelAnimInstance()->playAnim(clip, 0, true, 1, true); }

void ModelView::run(float seconds) {
    DecalManager::instance()->startFrame();
    // An effect that has run out begins again, so there is something to see for as long as run is
    // called.
    if (_effect && _effect->lifetime <= 0) startEffect();
    _model.update(seconds);
    ParticleManager::instance()->update(seconds);
}

void ModelView::placeCamera() {
    if (_isOwnCamera) return;
    const Vector3& size = _bounds.extents;
    // Tilting lets the depth of the box add to its height: extents of 3, 2, 4 have width 5, and at
    // 30 degrees the height is 2 + 5 * 0.5 = 4.5.
    const float width = std::hypot(size.x, size.z), height = size.y + width * std::abs(std::sin(tilt * kRadians));
    const float opening = std::tan(_camera->fieldOfView / 2 * kRadians);
    // Whichever of height and width needs more room decides. With 4.5 deciding, a zoom of 1 and a
    // field of view of 20 degrees, 1.15 * 4.5 / 0.176 + 5 comes to about 34; the added width
    // allows for the near side of the box.
    const float away = 1.15f / zoom * std::max(height, width / _camera->aspect()) / opening + width;
    sceneLighting().shadowDistance = away + 4 * width;
    // Both planes grow with the distance, so their ratio stays 1 to 5000 for small and large
    // models alike.
    _camera->near = away / 100;
    _camera->far = away * 50;
    // The front of a model faces +z.
    const Quaternion turned = Quaternion::euler(tilt, 180 + yaw, 0);
    _camera->object()->setPose(_bounds.center - turned * Vector3::forward * away, turned);
}

} // namespace ZOL
