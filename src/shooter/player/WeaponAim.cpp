// How far shots stray, and what they do to the view.
#include "render/SUtil.h"
#include "shooter/mission/ShooterManager.h"
#include "shooter/player/WeaponEquip.h"

#include <cmath>

namespace ZOL {

using namespace engine;

namespace {

constexpr SFix kFullKnockTime = SFix::FromRaw(1500), kKnockDownTime = SFix::FromRaw(1200); // s

struct Recoil {
    float value; // −1: all the way up
    bool isOver = false;
};

// A sharp kick that eases back within half a second. In a burst it goes on from where the last round has left the view.
Recoil sharpRecoil(float t, float from) {
    if (t < 0.1f) return {from - (1 + from) * SUtil::expLerp(t / 0.1f)};
    if (t < 0.2f) return {-(1 - 0.1f * SUtil::expLerp((t - 0.1f) / 0.1f))};
    if (t < 0.5f) return {-(0.9f - 0.9f * (t - 0.2f) / 0.3f)};
    return {0, true};
}

// Jumps, comes back quickly and wobbles.
Recoil wobblingRecoil(float t) {
    if (t < 0.1f) return {-0.5f - 0.5f * t / 0.1f};
    if (t < 0.35f) return {4 * (t - 0.1f) - 1};
    if (t >= 0.95f) return {0, true};
    const float u = 4 * (t - 0.35f), wave = std::sin(kPi * u / 1.2f);
    return {u <= 0.5f ? 0.3f * wave : u <= 1.5f ? 0.2f * wave + 0.1f : 0.1f * wave};
}

} // namespace

// ---- spread, in degrees

float WeaponEquip::getHipInaccuracy() const {
    if (!CanZoom()) return def().hipInaccuracy * def().abilityPower;
    return def().hipInaccuracy + _hipInaccuracyBonus;
}

float WeaponEquip::getZoomInaccuracy() const { return def().zoomInaccuracy + _zoomInaccuracyBonus; }

float WeaponEquip::getCurInaccuracy() const {
    const bool steadies = def().ability == Ability::HipAccuracy || def().ability == Ability::Berserk;
    float hip = getHipInaccuracy();
    if (steadies && _abilityVisualTimer > 0) {
        const float usual = def().hipInaccuracy + _hipInaccuracyBonus,
                    steady = def().hipInaccuracy * def().abilityPower;
        hip = usual + (steady - usual) * (_abilityVisualTimer / shooterManager.defs->hipAccuracyTransitionTime);
    }
    return hip + (getZoomInaccuracy() - hip) * getZoomTimer();
}

void WeaponEquip::_updateInaccuracy(SFix dt) {
    _hipInaccuracyBonus = std::max(_hipInaccuracyBonus - float(dt) * def().hipInaccuracyCool, 0.0f);
    _zoomInaccuracyBonus = std::max(_zoomInaccuracyBonus - float(dt) * def().zoomInaccuracyCool, 0.0f);
}

// ---- recoil: the view goes up and comes back

void WeaponEquip::_updateRecoil(SFix dt) {
    if (_recoilTime == -1) return;
    _recoilTime += float(dt);
    const Recoil recoil = def().recoilType == 1 ? sharpRecoil(_recoilTime, _recoilFrom) : wobblingRecoil(_recoilTime);
    _recoilVector = {recoil.value, 0, 0};
    if (recoil.isOver) _recoilTime = -1;
}

Vector3 WeaponEquip::getCurRecoil() const {
    const Vector3 recoil = _recoilVector * (def().recoil * def().recoilMult);
    return def().recoilType == 1 ? recoil / currentZoomLevel : recoil;
}

// ---- kick: the view goes up and stays there

void WeaponEquip::_addKickback() {
    float up = def().recoilMult * def().kickback;
    const float most = def().recoilMult * def().kickbackMax;
    if (up != most) up += (most - up) * shooterManager.chance.real();
    _lookDelta.x -= up;
    if (const float aside = def().recoilMult * def().kickbackHorizontal; aside != 0)
        _lookDelta.y += aside * (shooterManager.chance.real() - 0.5f);
}

// ---- knock: for a moment the view is wider or narrower

float WeaponEquip::_getKnockMult() const {
    if (_knockTimer <= SFix::Zero) return 0;
    if (_knockTimer < kKnockDownTime) return float(_knockTimer / kKnockDownTime);
    return float(SFix::One - (_knockTimer - kKnockDownTime) / (kFullKnockTime - kKnockDownTime));
}

float WeaponEquip::getViewMult() const { return (def().viewKnock - 1) * _getKnockMult() + 1; }

} // namespace ZOL
