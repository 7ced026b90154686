// The special power that a weapon may have: for some seconds, and then not for a while.
#include "render/GameAudioManager.h"
#include "shooter/mission/ShooterManager.h"
#include "shooter/player/ShooterPlayer.h"
#include "shooter/player/WeaponEquip.h"

#include <cmath>

namespace ZOL {

bool WeaponEquip::CanUseAbility() const {
    if (!MayUseAbility()) return false;
    // Lowered for the next round, it would lose that power at once.
    if (def().ability == Ability::Insight) return chamberTimer <= SFix::Zero && reloadTimer <= SFix::Zero;
    return def().ability != Ability::Berserk || !IsFiring();
}

bool WeaponEquip::MayUseAbility() const {
    if (IsHolstering()) return false; // it would be over with the weapon put away
    const bool isAtHip = !IsScopeZooming() && !IsScoped();
    switch (def().ability) {
    case Ability::Insight: return IsScoped();
    case Ability::HighVelocity:
    case Ability::RangeExtend: return true;
    case Ability::HipAccuracy: return isAtHip;
    case Ability::Berserk: return isAtHip && !IsReloading() && curAmmo - burstsRemaining > 0;
    default: return false;
    }
}

bool WeaponEquip::toggleAbility() {
    if (!IsAbilityActive() && !CanUseAbility()) return false;
    if (abilityCooldownTimer > SFix::Zero) return false;
    if (IsAbilityActive()) return true;
    abilityTimer = def().abilityTime;
    if (!CanZoom()) currentZoomLevel = 1; // it may have been about to
    if (def().ability == Ability::Insight) {
        _focusAbilityCustomTime = shooterManager.getTimeScaleObject();
        _focusAbilityCustomTime->endless = true;
        _focusAbilityCustomTime->worldScale = _focusAbilityCustomTime->playerScale =
            shooterManager.defs->insightTimeScale;
        _focusAbilityCustomTime->switchSpeed = -SFix::One;
        shooterManager.queueTimeScale(_focusAbilityCustomTime);
    }
    const auto& sounds = shooterManager.defs->abilitySFX;
    const auto number = static_cast<std::size_t>(def().ability);
    if (GameAudioManager* audio = GameAudioManager::instance(); audio && number < sounds.size())
        audio->playSoundEvent(sounds[number]);
    muffle(true);
    stats.abilityUses++;
    return true;
}

void WeaponEquip::stopAbility() {
    // A burst under way keeps the power with which it began.
    if (def().ability == Ability::Berserk && _curState == State::Fire) {
        abilityTimer = SFix::MinPositive;
        return;
    }
    abilityTimer = {};
    abilityCooldownTimer = has(&ShooterPlayer::powerAbilityEndless) ? SFix::Zero : def().abilityCooldown;
    if (_focusAbilityCustomTime) {
        std::exchange(_focusAbilityCustomTime, nullptr)->endless = false;
        shooterManager.setDefaultTimeScaleImmediate(SFix::One, SFix::One);
    }
    muffle(false);
}

// Some make the world sound far away.
void WeaponEquip::muffle(bool on) const {
    if (!def().abilityEnableLpf || !shooterManager.mixerEffects) return;
    shooterManager.setAllGroupMixerEffects(on);
    shooterManager.mixerEffects->transitionLowPass(on ? def().abilityLpfFreq : MixerEffects::kDefaultFrequency,
                                                   def().abilityLpfTransitionTime);
}

// Slow motion doesn't make a power last longer.
void WeaponEquip::_updateAbility(SFix dt) {
    const SFix realTime = shooterManager.realDeltaTime;
    if (IsAbilityActive()) {
        constexpr SFix kEndless = SFix::FromRaw(1000);
        abilityTimer -= realTime;
        if (has(&ShooterPlayer::powerAbilityEndless)) abilityTimer = std::max(abilityTimer, kEndless);
        if (abilityTimer <= SFix::Zero) stopAbility();
    } else if (abilityCooldownTimer > SFix::Zero) {
        abilityCooldownTimer = std::max(abilityCooldownTimer - dt, SFix::Zero);
    }
    if (def().ability == Ability::HipAccuracy || def().ability == Ability::Berserk) {
        const float step = IsAbilityActive() ? float(realTime) : -float(realTime);
        _abilityVisualTimer =
            engine::clamp(_abilityVisualTimer + step, 0.0f, shooterManager.defs->hipAccuracyTransitionTime);
    }
    if (def().ability == Ability::Insight) updateInsight(dt);
}

// The scope goes closer than it can.
void WeaponEquip::updateInsight(SFix dt) {
    const float power = def().abilityPower, more = float(def().abilityExtraZoomAmount);
    if (!IsAbilityActive()) {
        abilityInsightMult = std::max(abilityInsightMult - (power + more) * float(dt), 1.0f);
        return;
    }
    const SFix elapsed = def().abilityTime - abilityTimer, rise = def().abilityZoomTime;
    if (elapsed < rise) {
        abilityInsightMult = 1 + power * std::sin(float(elapsed) * engine::kPi / 2);
    } else if (const float left = float(def().abilityTime - rise); left > 0) {
        const float grown = abilityInsightMult + float(shooterManager.realDeltaTime) / left * more;
        abilityInsightMult = engine::clamp(grown, power, power + more + 1);
    }
}

} // namespace ZOL
