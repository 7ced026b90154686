// Whom the player marks with his view, and attacks that slow the time.
#include "core/Log.h"
#include "shooter/mission/ShooterManager.h"
#include "shooter/player/ShooterPlayer.h"
#include "shooter/targets/Target.h"

namespace ZOL {

void ShooterManager::_updateTagging(SFix dt) {
    _tagUpdate += dt;
    if (!defs->taggingEnabled) return;
    if (defs->tagScopeOnly && !thisPlayer->isScoped()) {
        _tagUpdate = SFix::Zero;
        return;
    }
    if (_tagUpdate < defs->tagUpdateTime) return;
    _tagUpdate = SFix::Zero;
    for (Target* target : targets) target->tagging = false;

    // The view has been looked along already: colliders are up to date.
    for (const engine::RayHit& hit : getAllHits(defs->maxBulletRay, kShotExcludes)) {
        Target* const marked = colliderToTarget[hit.collider.get()];
        if (!marked) continue;
        marked->tagging = true;
        return;
    }
}

void ShooterManager::setFocusAttack(Target* attacker, BaseTarget* target, const TargetAttackDef& attackDef,
                                    CustomTime::Callback onBegin, CustomTime::Callback onComplete) {
    if (!target) {
        Log::Error("Can't set a focus attack with a target for the attack");
        return;
    }
    const CustomTimeRef scale = getTimeScaleObject();
    scale->endless = true;
    scale->switchSpeed = -SFix::One;
    scale->delayTimer = attackDef.focusActivationTime;
    scale->worldScale = attackDef.focusTimescale;
    scale->playerScale = attackDef.focusPlayerTimescale;
    scale->onBegin = std::move(onBegin);
    scale->onComplete = std::move(onComplete);
    queueTimeScale(scale);
    _focusAttacks.push_back({attacker, target, scale});
    target->NotifyFocusAttack(attacker);
}

// He is dead or gone: without him nobody would give the time its speed back.
void ShooterManager::_endFocusAttacks(const Target& attacker) {
    std::erase_if(_focusAttacks, [&](const FocusAttack& attack) {
        if (attack.attacker != &attacker) return false;
        attack.customTimeScale->endless = false;
        return true;
    });
}

} // namespace ZOL
