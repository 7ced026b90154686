/*
 * Books and applies the damage that a target takes. GetAttackResult makes a numbered result and
 * records it without touching the health; ApplyAttackResult takes the damage off, calls OnHit and,
 * if the target dies of it, OnDeath. NotifyDeathPending and Kill name one result as the deadly
 * one, and from then on only that one brings death.
 */
#include "shooter/targets/BaseTarget.h"

#include "core/Log.h"
#include "shooter/mission/ShooterManager.h"

namespace ZOL {

BaseTarget::BaseTarget(ShooterManager& manager) : MissionObject(manager) {}
BaseTarget::~BaseTarget() = default;

TargetHitResult BaseTarget::GetAttackResult(const AttackInfo& attack) {
    TargetHitResult result{.uniqueID = TargetHitResult::curStaticID++,
                           .attacker = attack.attacker,
                           .hitTarget = this,
                           .damageTaken = attack.damage,
                           .damageType = attack.damageType,
                           .attackFlags = attack.attackFlags,
                           .hitPoint = attack.hitPoint,
                           .hitNormal = attack.hitNormal,
                           .hitDirection = attack.hitDirection,
                           .hitCollider = engine::Ref(attack.collider),
                           .visBulletDef = attack.bulletDef};
    shooterManager.ReplayAddAttackResult(result);
    return result;
}

void BaseTarget::ApplyAttackResult(const TargetHitResult& hitResult) {
    if (hitResult.hitTarget != this) {
        Log::Error("Attempted to hurt a Target with the data for a different Target!");
        return;
    }
    const SFix oldHealth = curHealth;
    curHealth -= hitResult.damageTaken;
    OnHit(hitResult);
    // Once a deadly hit is named, health no longer decides: with 10 left, another hit for 20 calls
    // only OnHit.
    if (_killingHitResult != -1) {
        if (hitResult.uniqueID != _killingHitResult) return;
        curHealth = std::min(curHealth, SFix::Zero); // others that were booked before it may still be on their way
        OnDeath(hitResult);
        return;
    }
    // The old health is asked too, so that hits on a dead body do not call OnDeath again.
    if (oldHealth > SFix::Zero && IsDead()) {
        OnDeath(hitResult);
        shooterManager.ReplayNotifyKiller(hitResult.uniqueID);
    }
}

void BaseTarget::Kill() {
    // More than there is, since armour may lessen it; a body that is dead already gets none back.
    const SFix damage = std::max(curHealth, SFix::Zero) * SFix(100.0f);
    const TargetHitResult result = GetAttackResult({.damage = damage});
    // Set before the hit is applied, so that it kills even if the health is already 0.
    _killingHitResult = result.uniqueID;
    ApplyAttackResult(result);
}

std::vector<TargetHitResult> BaseTarget::NotifyDeathPending(const TargetHitResult& killingResult) {
    _killingHitResult = killingResult.uniqueID;
    return {};
}

} // namespace ZOL
