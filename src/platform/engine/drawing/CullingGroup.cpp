#include "platform/engine/drawing/CullingGroup.h"

#include "platform/engine/Clock.h"
#include "platform/engine/Guard.h"
#include "platform/engine/drawing/Camera.h"
#include "platform/engine/drawing/Running.h"

namespace engine {

CullingGroup::CullingGroup(Camera* camera, Change onChange) : camera_(camera), onChange_(std::move(onChange)) {
    Running<CullingGroup>::add(this);
}

CullingGroup::~CullingGroup() { Running<CullingGroup>::remove(this); }

bool CullingGroup::isVisible(int index) const {
    return index >= 0 && size_t(index) < visible_.size() && visible_[size_t(index)];
}

void CullingGroup::evaluate(const Camera& camera, const Frustum& frustum) {
    const auto& groups = Running<CullingGroup>::all();
    for (size_t g = 0; g < groups.size(); g++) { // callbacks may make and end groups
        CullingGroup* group = groups[g];
        if (group->camera_ != &camera || group->frame_ == Clock::frameCount()) continue;
        group->frame_ = Clock::frameCount();
        group->visible_.resize(size_t(std::max(group->count_, 0)));
        for (size_t i = 0; i < group->visible_.size() && i < group->spheres_.size(); i++) {
            const Sphere& sphere = group->spheres_[i];
            const bool visible = frustum.sees(sphere.center, sphere.radius);
            if (visible == group->visible_[i]) continue;
            group->visible_[i] = visible;
            if (group->onChange_) guarded([&] { group->onChange_(int(i), visible); });
            if (g >= groups.size() || groups[g] != group) break; // it has ended itself
        }
    }
}

} // namespace engine
