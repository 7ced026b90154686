/*
 * Turns a clip to the quadrant of a hit and counts its time down to zero.
 */
#include "shooter/hud/HitIndicator.h"

namespace ZOL::SHGameComps {

void HitIndicator::reset(Quadrant quadrantParam) {
    static constexpr float kDegrees[] = {90, 180, -90, 0};
    _quadrant = quadrantParam;
    clip->setVisible(true);
    clip->alpha = 1;
    clip->setRotation(kDegrees[int(_quadrant)]);
    refresh();
}

bool HitIndicator::update(float dt) {
    _time -= dt;
    if (_time <= 0) {
        clip->setVisible(false);
        return true;
    }
    // Full until half a second is left; then 0.25 s gives 0.5.
    clip->alpha = _time < 0.5f ? 2 * _time : 1;
    return false;
}

} // namespace ZOL::SHGameComps
