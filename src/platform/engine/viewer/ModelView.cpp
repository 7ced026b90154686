#include "platform/engine/viewer/ModelView.h"

#include "platform/engine/Scene.h"
#include "platform/engine/drawing/Light.h"
#include "platform/engine/drawing/MeshRenderer.h"
#include "platform/engine/drawing/ParticleSystem.h"
#include "platform/engine/drawing/SceneLighting.h"

#include <algorithm>
#include <cmath>

namespace engine {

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
    floor->setLocalPosition({0, -0.05f, 0});
    floor->add<MeshHolder>()->mesh = Mesh::cube();
    floor->add<MeshRenderer>()->setMaterial(create<Material>(Shader::find("Standard")));
    floor->get<MeshRenderer>()->material()->setMainColor({0.4f, 0.43f, 0.44f});
}

} // namespace

ModelView::ModelView(const SceneObject& model) {
    light();
    model_ = Scene::instantiate(&model);
    animator_ = model_->getBelow<ClipAnimator>(Inactive::Include);
    measure();
    if (bounds_.extents.length() < 15) layFloor(bounds_.extents.length() * 60); // land has its own
    camera_ = SceneObject::create("Camera")->add<Camera>();
    camera_->fieldOfView = 20;
    camera_->background = {0.14f, 0.19f, 0.23f};
    placeCamera();
}

void ModelView::measure() {
    bool isFirst = true;
    for (const Renderer* renderer : model_->getAllBelow<Renderer>()) {
        const Bounds one = renderer->bounds();
        isFirst ? void(bounds_ = one) : bounds_.enclose(one);
        isFirst = false;
    }
    // Skins are measured at double size.
    if (model_->getBelow<SkinnedRenderer>()) bounds_.extents *= 0.5f;
    if (hasParticles()) bounds_.enclose({{0, 0.5f, 0}, {1, 1, 1}}); // there are none yet
}

bool ModelView::hasParticles() const { return model_->getBelow<ParticleSystem>(); }

std::vector<std::string> ModelView::clips() const {
    std::vector<std::string> names;
    if (!animator_) return names;
    for (const auto& state : animator_->states()) names.push_back(state->name);
    return names;
}

bool ModelView::play(std::string_view clip) {
    if (!animator_) return false;
    ClipState* wanted = animator_->find(clip);
    if (!wanted) return false;
    animator_->stop();
    clip_ = wanted;
    clip_->enabled = true;
    clip_->time = 0;
    return true;
}

void ModelView::show(float time) {
    if (!clip_) return;
    clip_->time = time;
    clip_->speed = 0;
    animator_->sample();
}

void ModelView::placeCamera() {
    const Vector3& size = bounds_.extents;
    const float width = std::hypot(size.x, size.z), height = size.y + width * std::abs(std::sin(tilt * kRadians));
    const float opening = std::tan(camera_->fieldOfView / 2 * kRadians);
    const float away = 1.15f / zoom * std::max(height, width / camera_->aspect()) / opening + width;
    sceneLighting().shadowDistance = away + 4 * width;
    camera_->near = away / 100;
    camera_->far = away * 50;
    // The front of a model faces +z.
    const Quaternion turned = Quaternion::euler(tilt, 180 + yaw, 0);
    camera_->object()->setPose(bounds_.center - turned * Vector3::forward * away, turned);
}

} // namespace engine
