// Which models of the mission the player sees: the others aren't drawn.
#pragma once

#include "platform/engine/drawing/CullingGroup.h"

#include <memory>
#include <vector>

namespace ZOL {

class ShooterModel;

class ModelsInSight {
public:
    explicit ModelsInSight(engine::Camera& camera);

    void add(const std::shared_ptr<ShooterModel>& model); // once more when it serves somebody else
    void remove(const ShooterModel& model);
    void update(); // they have moved

    // By their SphereIndex; null for those that are gone.
    const std::vector<std::shared_ptr<ShooterModel>>& all() const { return _models; }

private:
    std::vector<engine::CullingGroup::Sphere> _spheres;
    std::vector<std::shared_ptr<ShooterModel>> _models;
    engine::CullingGroup _group;
};

} // namespace ZOL
