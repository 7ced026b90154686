#include "shooter/player/Bullet.h"

#include "core/Log.h"
#include "core/Scratch.h"
#include "render/fx/ParticleManager.h"
#include "shooter/mission/ShooterManager.h"
#include "shooter/player/BulletTrail.h"
#include "shooter/targets/Target.h"

#include <algorithm>

namespace ZOL {

using namespace engine;

Bullet::Bullet(ShooterManager& manager, std::shared_ptr<BulletData> bData, std::shared_ptr<const BulletDef> bDef)
    : bulletData(std::move(bData)), bulletDef(std::move(bDef)), type(bulletDef->type), shooterManager(manager) {
    createModels();
    if (_models.empty()) return;
    if (bulletDef->isCollidable)
        _genColliders();
    else
        for (const engine::Ref<Collider>& collider : _models.front()->getColliderArr()) collider->setEnabled(false);
}

Bullet::~Bullet() {
    if (!_destroyed) Destroy();
}

void Bullet::createModels() {
    const Quaternion along = Quaternion::look(bulletData->ray.direction);
    for (const std::string& name : bulletDef->models) {
        ShooterModelPtr model = shooterManager.modelPool.take(name);
        if (model) {
            model->setVisible(true);
            model->reset();
        } else {
            model = std::make_shared<ShooterModel>(shooterManager.kitpartRenderers);
            if (!model->create(name, std::nullopt, nullptr, ShooterManager::kDynamicLayer))
                ShooterManager::fail("Bad bullet resource: " + name);
        }
        model->getModel()->setPose(place(), along);
        _models.push_back(model);
    }
}

void Bullet::_genColliders() {
    for (const engine::Ref<Collider>& collider : _models.front()->getColliderArr()) {
        SceneObject& object = *collider->object();
        const auto isIn = [&object](const std::vector<std::string>& names) {
            return std::ranges::find(names, object.name) != names.end();
        };
        object.layer = isIn(bulletDef->areaColliders)      ? ShooterManager::kAreaLayer
                       : isIn(bulletDef->excludeColliders) ? ShooterManager::kIgnoreLayer
                                                           : ShooterManager::kBulletLayer;
        colliders.push_back({collider, object.layer, isIn(bulletDef->blockColliders)});
    }
}

const Bullet::BulletCollider* Bullet::findColliderData(const Collider* collider) const {
    const auto found = std::ranges::find_if(colliders, [&](const auto& own) { return own.collider == collider; });
    return found == colliders.end() ? nullptr : &*found;
}

void Bullet::Destroy() {
    if (_destroyed) return Log::Error("Attempted to destroy a bullet twice!");
    _destroyed = true;
    for (const ShooterModelPtr& model : _models) shooterManager.poolModel(model, nullptr);
    _models.clear();
    // One that has been shot down leaves its trail without a last word: it would hang in the air.
    if (trail && type == BulletType::Projectile) trail->UpatePhysicalTrail({}, true);
    trail = nullptr;
}

// ---- each step

void Bullet::InitUpdate() {
    if (type == BulletType::VisualEarlyDamage) return DoVisualDamage();
    if (type != BulletType::Explosion) return;
    curRadius = bulletDef->radius;
    _resolveExplosion();
}

bool Bullet::Update(SFix dt) {
    timeAlive += dt;
    switch (type) {
    case BulletType::Explosion: return updateExplosion(dt);
    case BulletType::GrowingExplosion: return updateGrowingExplosion(dt);
    case BulletType::VisualEarlyDamage:
    case BulletType::VisualLateDamage: return updateVisual(dt);
    case BulletType::VisualLateDamageTime: return updateVisualTimed();
    case BulletType::Scripted: return updateScripted(dt);
    default: return moveModels(dt);
    }
}

bool Bullet::moveModels(SFix dt) {
    const Quaternion along = Quaternion::look(bulletData->ray.direction) * _bonusRotation;
    for (const ShooterModelPtr& model : _models) {
        model->getModel()->setPose(place(), along);
        model->update(dt);
    }
    return false;
}

// ---- explosions: all hits are decided before the first one changes anybody

bool Bullet::showExplosion() const {
    if (bulletDef->impactFX.empty()) return false;
    if (ParticleManager* effects = ParticleManager::instance())
        effects->addEffect(bulletDef->impactFX.str(), nullptr, bulletData->ray.origin, {}, ParticleCreateFlags::None);
    return true;
}

bool Bullet::updateExplosion(SFix dt) {
    _resolveExplosion();
    _applyExplosion();
    if (!showExplosion()) moveModels(dt);
    return true;
}

bool Bullet::updateGrowingExplosion(SFix dt) {
    const float time = float(timeAlive);
    if (time >= bulletDef->duration) return true;
    curRadius = bulletDef->radius * (time / bulletDef->duration);
    _resolveExplosion();
    _applyExplosion();
    return showExplosion() ? false : moveModels(dt);
}

void Bullet::_resolveExplosion() {
    const Vector3 middle = place();
    Scratch<Target*> near;
    shooterManager.getTargetsByAreaSearch(middle, curRadius, *near);
    std::ranges::stable_sort(*near, {},
                             [&middle](const Target* target) { return (target->position() - middle).lengthSquared(); });
    std::vector<Target*>& hitAlready = bulletData->hitTargets;
    for (Target* target : *near) {
        if (target == bulletData->attacker || std::ranges::find(hitAlready, target) != hitAlready.end()) continue;
        hitAlready.push_back(target);
        pendingHits.push_back(target->GetAttackResult({.damage = bulletData->damage,
                                                       .damageType = bulletData->damageType,
                                                       .attacker = bulletData->attacker,
                                                       .hitPoint = bulletData->startPos,
                                                       .attackFlags = bulletData->attackFlags,
                                                       .bulletDef = bulletDef.get()}));
    }
}

void Bullet::_applyExplosion() {
    const std::vector<TargetHitResult> hits = std::exchange(pendingHits, {});
    const auto isNew = hits.begin() + std::ptrdiff_t(numBooked);
    if (isNew != hits.end()) shooterManager.bookBlast({isNew, hits.end()}, parentWeapon);
    for (const TargetHitResult& hit : hits) hit.hitTarget->ApplyAttackResult(hit);
    numBooked = 0;
}

// ---- flights whose end is known

void Bullet::MakeVisual(BaseTarget* target, const Vector3& targetPos, bool enableDamage) {
    if (type != BulletType::VisualEarlyDamage && type != BulletType::VisualLateDamage &&
        type != BulletType::VisualLateDamageTime)
        Log::Error("Must be of visual bullet type");
    visualTarget = target;
    visualInitPos = place();
    visualTargetPos = targetPos;
    visualTargetDistance = distance(visualInitPos, targetPos);
    visualDamageEnabled = enableDamage;
}

void Bullet::DoVisualDamage() const {
    const auto* other = dynamic_cast<const Target*>(visualTarget);
    const bool hasLeft = other && (other->escaped || other->disabled); // while it flew
    if (!visualDamageEnabled || !visualTarget || hasLeft) return;
    visualTarget->Attack({.damage = bulletData->damage,
                          .damageType = bulletData->damageType,
                          .attacker = bulletData->attacker,
                          .attackFlags = bulletData->attackFlags});
}

bool Bullet::updateVisual(SFix dt) {
    const Vector3 step = bulletData->ray.direction * (bulletDef->speed * float(dt));
    place() += step;
    bulletData->distanceTravelled += step.length();
    if (bulletData->distanceTravelled < visualTargetDistance) return false;
    if (type == BulletType::VisualLateDamage) DoVisualDamage();
    return true;
}

// Its "speed" is the time that it takes.
bool Bullet::updateVisualTimed() {
    const float share = float(timeAlive) / bulletDef->speed;
    place() = lerp(visualInitPos, visualTargetPos, share);
    if (share < 1) return false;
    DoVisualDamage();
    return true;
}

// ---- what has happened, flown again

void Bullet::MakeScripted(std::vector<BulletHitData> hitDataList) {
    type = BulletType::Scripted;
    hitScript = std::move(hitDataList);
    _advanceScript();
}

bool Bullet::_advanceScript() {
    if (++curScriptIndex >= int(hitScript.size()) - 1) return true;
    _previousScriptTime = _nextScriptTime;
    _previousScriptPos = hitScript[std::size_t(curScriptIndex)].ray.origin;
    _nextScriptPos = hitScript[std::size_t(curScriptIndex) + 1].ray.origin;
    const Vector3 way = _nextScriptPos - _previousScriptPos;
    _nextScriptTime += SFix(way.length() / bulletDef->speed);
    bulletData->ray.direction = way.normalized();
    return false;
}

float Bullet::getScriptTime() const {
    const SFix length = _nextScriptTime - _previousScriptTime;
    return length == SFix::Zero ? 1 : float((timeAlive - _previousScriptTime) / length);
}

bool Bullet::updateScripted(SFix dt) {
    if (hitScript.size() < 2) return true;
    while (timeAlive > _nextScriptTime)
        if (_advanceScript()) return true;
    place() = lerp(_previousScriptPos, _nextScriptPos, getScriptTime());
    return moveModels(dt);
}

} // namespace ZOL
