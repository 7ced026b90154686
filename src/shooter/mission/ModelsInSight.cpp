/*
 * Ties each model to a sphere of a culling group and shows or hides its mesh when the group
 * reports a change. The spheres and the models share one index, the model's SphereIndex.
 */
#include "shooter/mission/ModelsInSight.h"

#include "shooter/model/ShooterModel.h"

namespace ZOL {

namespace {

constexpr std::size_t kGrowth = 64;

} // namespace

ModelsInSight::ModelsInSight(engine::Camera& camera)
    : _spheres(kGrowth), _group(&camera, [this](int index, bool isVisible) {
          if (const auto& model = _models[std::size_t(index)]) model->setMeshVisibility(isVisible);
      }) {
    _group.setSpheres(_spheres);
}

void ModelsInSight::add(const std::shared_ptr<ShooterModel>& model) {
    if (model->SphereIndex >= 0) {
        _spheres[std::size_t(model->SphereIndex)] = model->Sphere();
        return;
    }
    if (_models.size() == _spheres.size()) {
        _spheres.resize(_spheres.size() + kGrowth);
        // Growing may have moved the spheres, so the group is told anew where they are.
        _group.setSpheres(_spheres);
    }
    model->SphereIndex = int(_models.size());
    _spheres[_models.size()] = model->Sphere();
    _models.push_back(model);
    _group.setCount(int(_models.size()));
    model->setMeshVisibility(_group.isVisible(model->SphereIndex));
}

void ModelsInSight::remove(const ShooterModel& model) {
    // The place is emptied, not erased: erasing would shift the models behind it away from their
    // SphereIndex.
    if (model.SphereIndex >= 0) _models[std::size_t(model.SphereIndex)] = nullptr;
}

void ModelsInSight::update() {
    for (std::size_t i = 0; i < _models.size(); i++)
        if (_models[i]) _spheres[i] = _models[i]->Sphere();
}

} // namespace ZOL
