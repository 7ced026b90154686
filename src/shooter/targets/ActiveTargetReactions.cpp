// What a hit does to somebody who lives, and how he dies.
#include "core/Log.h"
#include "render/fx/ParticleManager.h"
#include "shooter/hud/UIActionIcon.h"
#include "shooter/targets/ActionIconGroup.h"
#include "shooter/targets/ActiveTarget.h"

namespace ZOL {

using namespace engine;

// ---- flinching

bool ActiveTarget::isHitLeft(const Vector3& hitPoint) const {
    return dot(curRot * -Vector3::right, position() - hitPoint) >= 0;
}

void ActiveTarget::OnHit(const TargetHitResult& hitResult) {
    Target::OnHit(hitResult);
    if (IsDead()) return;
    _lastAttackedTime = SFix::Zero;
    tryPerformHitReact(hitResult);
}

bool ActiveTarget::tryPerformHitReact(const TargetHitResult& hitResult) {
    if (_isTraversing || !hitResult.hitCollider) return false;
    const std::string_view place = hitResult.colliderName();
    if (const bool isLeft = place == "legLeft"; targetDef->canLimp() && (isLeft || place == "legRight")) {
        setWalkState(isLeft ? WalkState::LimpLeft : WalkState::LimpRight);
        addAnimFromPool(isLeft ? "limpLeft" : "limpRight");
        return true;
    }
    if (!hitResult.hitPoint) return false;
    constexpr float kMiddle = 0.1f; // m
    const float away = distance(Vector3(getCenterPosition()), *hitResult.hitPoint);
    const bool hasLeft = hasAnimPool("hitReactLeft"), hasRight = hasAnimPool("hitReactRight");
    if (hasAnimPool("hitReactCenter") && (away <= kMiddle || (!hasLeft && !hasRight))) {
        addAnimFromPool("hitReactCenter");
        return true;
    }
    if (!hasLeft && !hasRight) return false;
    const bool isLeft = hasLeft && (!hasRight || isHitLeft(*hitResult.hitPoint));
    addAnimFromPool(isLeft ? "hitReactLeft" : "hitReactRight");
    return true;
}

bool ActiveTarget::tryPerformEarlyAlertHitReact(const TargetHitResult& hitRes) {
    constexpr const char *kLeft = "hitReactEarlyAlertLeft", *kRight = "hitReactEarlyAlertRight";
    if (_isTraversing) return false;
    const bool hasLeft = hasAnimPool(kLeft);
    if (!hitRes.hitCollider || !hitRes.hitPoint || (!hasLeft && !hasAnimPool(kRight)))
        return tryPerformHitReact(hitRes);
    playAnimFromPool(hasLeft && isHitLeft(*hitRes.hitPoint) ? kLeft : kRight);
    return true;
}

bool ActiveTarget::tryPerformActionIconHitReact(SHGameComps::UIActionIcon& icon, const TargetHitResult* hitRes) {
    const ActionIconDef& def = *icon.def;
    if (_isTraversing || !def.enableHitReact) return false;
    const auto play = [&](std::string_view pool) {
        const auto* anims = def.anims.find(pool);
        return anims && playAnimFromCustomPool(*anims, pool);
    };
    const auto playSide = [&] {
        if (!hitRes || !hitRes->hitCollider || (!def.hasAnimPool("hitLeft") && !def.hasAnimPool("hitRight")))
            return false;
        const bool isLeft = hitRes->hitPoint && isHitLeft(*hitRes->hitPoint) && def.hasAnimPool("hitLeft");
        return play(isLeft ? "hitLeft" : "hitRight");
    };
    const bool isLast = actionGroup && actionGroup->hasActiveGroup() && def.hasAnimPool("lastGroupHit");
    if (!(isLast && play("lastGroupHit")) && !playSide() && !play("default")) {
        Log::Error("No hit react anims found. Falling back to idle animation");
        playIdleAnim();
        return true;
    }
    const float duration = float(def.getHitReactDuration(*this));
    if (ShooterModel* body = getPrimaryModel(); def.enableScaledAnim && duration > 0)
        body->setAnimDuration(body->getPrimaryAnimName(), duration);
    return true;
}

// ---- dying

void ActiveTarget::OnDeath(const TargetHitResult& hitResult) {
    performDeathReact(hitResult);
    Target::OnDeath(hitResult);
    killWalker();
    releaseSyncedModel();
    tryEndAllPersistentBuffs();
}

void ActiveTarget::performDeathReact(const TargetHitResult& hitResult) {
    decapitate(hitResult);
    if (targetDef->ragdoll && shooterManager.modelPool.limpBodies() < shooterManager.defs->physics.maxRagdolls)
        return _doRagdoll(hitResult);
    if (hasAnimPool("death")) return playDeathAnim("death");
    logErrorTarget("Can't respond to death! Add a ragdoll or death animations.");
    giveModelsBack();
    Disable();
}

// A shot there may take the head off.
void ActiveTarget::decapitate(const TargetHitResult& hitResult) {
    constexpr const char* kMerge = "decapitated";
    const auto* place = shooterManager.defs->colliders.find(hitResult.colliderName());
    if (!hitResult.hitPoint || !place) return;
    if ((*place)->decapitateChance < shooterManager.random.valueF()) return;
    const ShooterModelDef* def = primaryModelDef();
    ShooterModel* body = getPrimaryModel();
    if (!body || !def->canDecapitate) return;
    if (!body->switchToMerge(kMerge)) body->merge(kMerge, {}, def->decapitateMergeExcl.get());
    playSoundFromPool("decapitation");
    ParticleManager* effects = ParticleManager::instance();
    if (effects && !def->decapEffect.empty() && !def->decapTransform.empty())
        effects->addEffectOnBone(def->decapEffect.str(), def->decapTransform, body->getTransform(), {}, {},
                                 ParticleCreateFlags::None);
    playSoundFromPool("decapitation");
}

std::int32_t ActiveTarget::tryEndAllPersistentBuffs() {
    std::int32_t ended = 0;
    std::erase_if(shooterManager.persistentEvents, [&](const ShootEventRef& event) {
        const bool isOwn =
            event->eventType == ShootEventType::BuffBegin && static_cast<const SEventBuffBegin&>(*event).buffer == this;
        ended += isOwn;
        return isOwn;
    });
    for (std::int32_t i = 0; i < ended; i++) shooterManager.addEvent(std::make_shared<SEventBuffEnd>(this));
    return ended;
}

} // namespace ZOL
