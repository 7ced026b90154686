// What a hit does to a target, and how a body goes limp.
#include "core/Convert.h"
#include "core/Scratch.h"
#include "platform/engine/physics/RigidBody.h"
#include "render/fx/ParticleManager.h"
#include "shooter/targets/ActionIconGroup.h"
#include "shooter/targets/Target.h"

#include <algorithm>

namespace ZOL {

using namespace engine;

namespace {

constexpr SFix kCorpseTime(5.0f); // s, until a body is gone

bool isHips(const RigidBody& body) { return body.object()->name.find("ROOT") != std::string::npos; }

} // namespace

// ---- how much it takes

SFix Target::getColliderHitModifier(const Collider* collider, const Text& damageType) const {
    if (damageType.isNull() || !collider) return targetDef->defaultDamageMod;
    const std::string& name = collider->object()->name;
    for (const auto* modifiers : {&targetDef->locModifiers, &shooterManager.defs->damageModifiers})
        if (const auto* places = modifiers->find(damageType))
            if (const SFix* modifier = places->find(name)) return *modifier;
    return targetDef->defaultDamageMod;
}

SFix Target::damageOf(const AttackInfo& attack) const {
    if (attack.attacker && targetDef->friendDamageMod && (attack.attacker->getCatFlags() & targetDef->friendCatFlags))
        return attack.damage * *targetDef->friendDamageMod;
    SFix byType = SFix::One;
    if (!attack.damageType.isNull()) {
        const SFix* modifier = targetDef->damageTypeMods.find(attack.damageType);
        if (!modifier) modifier = targetDef->damageTypeMods.find("default");
        if (modifier) byType = *modifier;
    }
    const SFix armour = _armourMultiplier == SFix::Zero ? SFix::One : _armourMultiplier;
    return attack.damage * getColliderHitModifier(attack.collider, attack.damageType) * byType / armour;
}

TargetHitResult Target::GetAttackResult(const AttackInfo& attack) {
    AttackInfo taken = attack;
    taken.damage = damageOf(attack);
    std::vector<SHGameComps::UIActionIcon*> struck;
    if (actionGroup && enableActionIcons) taken.damage = strikeActionIcons(attack, taken.damage, struck);
    TargetHitResult result = BaseTarget::GetAttackResult(taken);
    result.hitActionIcons = std::move(struck);
    return result;
}

// Weak spots only let so much through, and without one of them nobody dies.
SFix Target::strikeActionIcons(const AttackInfo& attack, SFix damage, std::vector<SHGameComps::UIActionIcon*>& struck) {
    for (SHGameComps::UIActionIcon* icon : actionGroup->iconsAt(attack.hitPoint)) {
        if (enableWeakspots && !actionGroup->canAddPendingHit(*icon, damage)) continue;
        struck.push_back(icon);
        actionGroup->addPendingHit(*icon);
    }
    if (!enableWeakspots) return damage;
    const SFix allowed = struck.empty()
                             ? actionGroup->getClampedDamage(damage * targetDef->weakspotResistanceDamageMult, false)
                             : actionGroup->getClampedDamage(damage, true);
    actionGroup->addPendingDamage(allowed);
    return allowed;
}

const TargetCollider* Target::findColliderData(const Collider* collider) const {
    const auto found =
        std::ranges::find(colliders, collider, [](const TargetCollider& one) { return one.collider.get(); });
    return found == colliders.end() ? nullptr : &*found;
}

// ---- what one sees and hears of it

void Target::showImpact(const ArrayRef& effects, const TargetHitResult& hitResult, const Vector3& lookAlong) {
    ParticleManager* particles = ParticleManager::instance();
    if (!particles || !effects || effects->length() == 0 || !hitResult.hitPoint) return;
    const bool isBlast = hitResult.visBulletDef && hitResult.visBulletDef->explosionForce != 0;
    if (isBlast) return;
    const ParticleObjectPtr effect =
        particles->addEffect(Convert::toText(effects->get(0)).str(), nullptr, {}, {}, ParticleCreateFlags::None);
    if (!effect) return;
    const Quaternion turned = hitResult.hitDirection ? Quaternion::look(lookAlong) : Quaternion();
    effect->effect->setPose(*hitResult.hitPoint, turned);
    if (hitResult.hitCollider) effect->effect->setParent(hitResult.hitCollider->object(), Keep::WorldPose);
}

void Target::OnHit(const TargetHitResult& hitResult) {
    if (hitResult.hitCollider && hitResult.hitNormal && hitResult.damageTaken != SFix::Zero)
        showImpact(targetDef->impactEffects, hitResult, *hitResult.hitNormal);

    const auto* known = shooterManager.defs->colliders.find(hitResult.colliderName());
    const auto* heard = !known ? nullptr : IsDead() ? &(*known)->onKillHitSFX : &(*known)->onHitSFX;
    const bool isHeard = heard && !heard->empty();
    if (GameAudioManager* audio = GameAudioManager::instance(); audio && isHeard)
        audio->playAllSoundEvents(*heard, nullptr);
    if (!isHeard || (*known)->forceTargetSFX) playSoundFromPool("onHit");
}

void Target::OnDeath(const TargetHitResult& hitResult) {
    if (actionGroup) {
        actionGroup->removeAll();
        actionGroup->setEnabled(false);
    }
    OnPoolModelDeath();
    showImpact(targetDef->bigImpactEffects, hitResult, -hitResult.hitDirection.value_or(-Vector3::forward));
    for (InternalRenderer& inner : _internalRenderers) inner.Hide();
    shooterManager.notifyDeath(*this, hitResult);
}

void Target::OnPoolModelDeath() {
    for (const ShooterModelPtr& model : models)
        if (model->allowPooling) shooterManager.modelPool.layDown(model, kCorpseTime, *this, _isRagdolled);
}

// ---- going limp

template<class Use>
void Target::eachRagdollBody(const Use& use) {
    for (const TargetCollider& one : colliders) {
        if (one.layer != ShooterManager::kIgnoreLayer || !one.collider) continue;
        if (auto* body = one.collider->object()->get<RigidBody>())
            use(*one.collider, *body);
        else
            logErrorTarget("Ragdoll collider " + one.collider->object()->name + " is missing a Rigidbody!");
    }
}

void Target::_doRagdoll(const TargetHitResult& hitResult) {
    _isRagdolled = true;
    for (std::size_t i = 0; i < models.size(); i++) {
        if (i == 0) {
            models[i]->setPhysicsEnabledSubset(true, _primaryRagdollColliders);
            continue;
        }
        models[i]->setParentTransform(nullptr);
        models[i]->setPhysicsEnabled(true);
        models[i]->setInterpolationEnabled(true);
    }
    const BulletDef* bullet = hitResult.visBulletDef;
    if (bullet && bullet->explosionForce > 0 && hitResult.hitPoint) {
        eachRagdollBody([&](Collider&, RigidBody& body) {
            body.addExplosion(bullet->explosionForce, *hitResult.hitPoint, bullet->ragdollRadius,
                              bullet->upwardsExplosionForce);
        });
    } else if (hitResult.hitDirection && hitResult.hitPoint) {
        pushWhereHit(hitResult);
    }
    const Text& wanted = shooterManager.defs->physics.ragdollInterpolation;
    const auto interpolation = wanted == "Interpolate"   ? RigidBody::Interpolation::Interpolate
                               : wanted == "Extrapolate" ? RigidBody::Interpolation::Extrapolate
                                                         : RigidBody::Interpolation::None;
    eachRagdollBody([&](Collider&, RigidBody& body) {
        body.interpolation = interpolation;
        if (isHips(body)) _falling = body.object();
    });
}

// One hears and sees the weight. No chance in this: frames differ from phone to phone.
void Target::watchFall() {
    constexpr float kLying = 0.45f; // m above the ground
    if (_falling->position().y > float(curPos.y) + kLying) return;
    const Vector3 place(_falling->position().x, float(curPos.y), _falling->position().z);
    _falling = nullptr;
    if (const auto* sounds = animDefs.empty() ? nullptr : animDefs.front()->sounds.find("fall");
        sounds && !sounds->empty())
        playSound(sounds->front());
    if (ParticleManager* particles = ParticleManager::instance())
        particles->addEffect("BattleArmy/FX/thud", nullptr, place, {}, ParticleCreateFlags::None);
}

// The limb that was hit takes the shot, and the whole body goes along.
void Target::pushWhereHit(const TargetHitResult& hitResult) {
    const ShooterPhysicsDefs& physics = shooterManager.defs->physics;
    RigidBody *nearest = nullptr, *root = nullptr;
    float least = std::numeric_limits<float>::max();
    eachRagdollBody([&](Collider& collider, RigidBody& body) {
        const float away = (collider.bounds().closestPoint(*hitResult.hitPoint) - *hitResult.hitPoint).lengthSquared();
        if (away < least) nearest = &body, least = away;
        if (!isHips(body)) return;
        if (root && root != &body) logErrorTarget("Ragdoll has multiple ROOT bodies!");
        root = &body;
    });
    Vector3 way = *hitResult.hitDirection;
    if (nearest) nearest->addImpulse(way * physics.ragdollPositionalForceScale, *hitResult.hitPoint);
    if (!root) return logErrorTarget("Ragdoll is missing a ROOT body!");
    way.y = 0;
    root->addImpulse(way * physics.ragdollRootBodyForceScale, root->position());
}

} // namespace ZOL
