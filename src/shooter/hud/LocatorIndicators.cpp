/*
 * Keeps an arrow turned towards one target and fades it by where that target lies in the view.
 * giveWayTo uses the rotation and need that update left behind, and its answer takes effect in the
 * next update.
 */
#include "shooter/hud/LocatorIndicators.h"

#include "render/camera/GameCamera.h"
#include "shooter/targets/Target.h"

#include <algorithm>
#include <cmath>

namespace ZOL::SHGameComps {

using engine::clamp01;

void LocatorIndicators::reset(BaseTarget* baseTargetParam, movie::Point anchor) {
    clip->setPosition(anchor.x, anchor.y);
    _baseTarget = baseTargetParam;
    _stillAlive = _baseTarget;
    clip->setVisible(_stillAlive);
    clip->alpha = 0;
    _isNeeded = _givesWay = false;
}

void LocatorIndicators::giveWayTo(std::span<LocatorIndicators* const> others) {
    // At 20 degrees an arrow that gives way goes on doing so, and one that doesn't stays. The list
    // must not hold the arrow itself, whose difference of 0 would count.
    const float apart = _givesWay ? 24 : 18; // degrees, so that none flickers
    _givesWay = std::ranges::any_of(others, [&](const LocatorIndicators* other) {
        return other->_isNeeded && !other->_givesWay &&
               std::abs(std::remainder(other->clip->rotation() - clip->rotation(), 360.0f)) < apart;
    });
}

bool LocatorIndicators::update(float dt) {
    // A missing target alone only hides it; it is finished when _stillAlive is false.
    if (!_baseTarget || !_stillAlive) {
        clip->setVisible(false);
        return !_stillAlive;
    }
    clip->setVisible(true);
    const auto* target = dynamic_cast<const Target*>(_baseTarget);
    const bool isTrackable = !_baseTarget->IsDead() && !(target && target->disabled);
    const float wanted = isTrackable ? pointAtTarget() : 0;
    _isNeeded = wanted > 0;
    clip->alpha = engine::moveTowards(clip->alpha, _givesWay ? 0 : wanted, kfRateOfAlphaChange * dt);
    return false;
}

// Clear at the edge of the view and outside, not for those who stand close by.
float LocatorIndicators::pointAtTarget() {
    constexpr float kNear = 2.5f; // m
    const engine::Vector3 seen =
        GameCamera::instance()->worldToViewportPoint(engine::Vector3(_baseTarget->curPos) + engine::Vector3::up);
    movie::Point away{seen.x - 0.5f, seen.y - 0.5f};
    if (seen.z < 0) away = -away; // behind the player all is mirrored
    // 0 is up, 90 right and, with the sign below, -90 left.
    const float degrees = std::atan2(std::abs(away.x), away.y) / engine::kRadians;
    clip->setRotation(away.x < 0 ? -degrees : degrees);
    if (seen.z < 0) return clamp01((-seen.z - kNear) / 2);
    // A cheap length: 0.5 to the side and 0 up give 0.45, so the result is 0.25 when seen.z is 4.5
    // or more.
    const float x = std::abs(away.x), y = std::abs(away.y), length = 0.9f * std::max(x, y) + 0.2f * std::min(x, y);
    return clamp01(length - 0.2f) * clamp01((seen.z - kNear) / 2);
}

} // namespace ZOL::SHGameComps
