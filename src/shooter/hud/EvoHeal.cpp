/*
 * Runs a pooled clip through three seconds: reset places it with an alpha of zero, and update
 * raises and fades it until it returns true.
 */
#include "shooter/hud/EvoHeal.h"

#include "platform/movie/DisplayContainer.h"

#include <algorithm>

namespace ZOL::SHGameComps {

void EvoHeal::reset(float globalX, float globalY, float size) {
    clip->setVisible(true);
    clip->alpha = 0;
    _time = 0;
    if (clip->parent()) {
        const movie::Point place = clip->parent()->globalToLocal({globalX, globalY});
        clip->setPosition(place.x, place.y);
    }
    _alphaMul = 0.75f - 0.5f * size;
    clip->setScale(size + 0.5f, size + 0.5f);
}

bool EvoHeal::update(float dt) {
    constexpr float kLife = 3, kRise = 200; // s, units a second
    _time += dt;
    if (_time > kLife) {
        clip->setVisible(false);
        return true;
    }
    // In over half a second, out over the last whole one: 0.25 s gives half of _alphaMul, and so
    // does 2.5 s.
    clip->alpha = _alphaMul * engine::clamp01(std::min(2 * _time, kLife - _time));
    clip->setY(clip->y() - kRise * dt);
    return false;
}

} // namespace ZOL::SHGameComps
