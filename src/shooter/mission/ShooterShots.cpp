// Shots on their way. Most are rays: all pellets of a shot are resolved at once, so that it is known who will die. The
// others are bullets that fly for a while.
#include "render/GameAudioManager.h"
#include "render/camera/GameCamera.h"
#include "shooter/mission/BulletData.h"
#include "shooter/mission/ShooterManager.h"
#include "shooter/mission/ShooterObjective.h"
#include "shooter/mission/WinCamera.h"
#include "shooter/player/Bullet.h"
#include "shooter/player/BulletTrail.h"
#include "shooter/player/ShooterPlayer.h"
#include "shooter/player/WeaponEquip.h"

#include "core/Log.h"

namespace ZOL {

using engine::Vector3;

void BulletData::InitFromWeaponEquip(const engine::Ray& bRay, const WeaponEquip& equip, BaseTarget* by) {
    const ShooterWeaponsStatsDef& stats = *equip.weaponData->statsDef;
    ray = bRay;
    startPos = bRay.origin;
    attacker = by;
    damage = stats.damageDiv != 0 ? SFix::guaranteeDiv(stats.damage, stats.damageDiv) : stats.damage;
    damageType = stats.damageType;
    SetWeaponIndex(equip.weaponIndex);
    numPenetrations = 0;
    maxPenetrations = stats.penetration;
    penetrationPenalty = stats.penetrationPenalty;
    distanceTravelled = 0;
    range = stats.range;
    rangePenalty = stats.rangePenalty;
    numRicochets = 0;
    maxRicochets = stats.ricochet;
    ricochetAngle = stats.ricochetAngle;
    impactEffects = stats.impactEffects;
    decals = stats.decals;
    ricochetDecals = stats.ricochetDecals;
    force = stats.force;
    hitTargets.clear();
}

void BulletData::InitFromTarget(const engine::Ray& bRay, const TargetDef*, BaseTarget* by) {
    ray = bRay;
    startPos = bRay.origin;
    attacker = by;
    damage = SFix(10000.0f);
    hitTargets.clear();
}

void ShooterManager::Shoot(WeaponEquip& equip, const engine::Ray& originalRay, const Vector3&, bool isCritical,
                           std::int32_t customIndex) {
    using Ability = ShooterWeaponsStatsDef::Ability;
    if (_curState != State::Active) {
        Log::Error("Attempted to shoot when the Shooter isn't running!");
        return;
    }
    const ShooterWeaponsStatsDef& stats = *equip.weaponData->statsDef;
    const auto bullet = std::make_shared<BulletData>();
    bullet->InitFromWeaponEquip(originalRay, equip, thisPlayer);
    if (isCritical) {
        bullet->damage += bullet->damage * stats.critDamage;
        bullet->force += bullet->force * stats.critForce;
        bullet->MakeCritical();
    }
    bullet->SetFlagData(customIndex);
    if (equip.IsAbilityActive()) {
        if (stats.ability == Ability::RangeExtend) bullet->range += stats.abilityPower;
        if (stats.ability == Ability::HighVelocity) bullet->penetrationPenalty = SFix::Zero;
    }
    if (!stats.physBullets) {
        _deferredBullets.push_back({bullet, &equip});
        return;
    }
    const auto def = defs->bullets[stats.bulletID.view()];
    if (!def) {
        Log::Error("A weapon's bullet isn't defined: " + stats.bulletID.str());
        return;
    }
    const auto flying = std::make_shared<Bullet>(*this, bullet, def);
    flying->parentWeapon = &equip;
    addBullet(flying);
    for (const std::string& sound : stats.fireSounds) GameAudioManager::instance()->playSoundEvent(sound);
}

// ---- bullets that fly

Bullet& ShooterManager::addBullet(std::shared_ptr<Bullet> newBullet) {
    Bullet& bullet = *newBullet;
    for (const Bullet::BulletCollider& collider : bullet.colliders)
        if (collider.collider) colliderToBullet.put(*collider.collider, bullet);
    bullets.push_back(std::move(newBullet));
    bullet.InitUpdate();

    const TrailDef& trailDef =
        bullet.bulletData->IsCritical() ? bullet.bulletDef->critTrailDef : bullet.bulletDef->trailDef;
    if (random.fixValue() >= trailDef.spawnChance) return bullet;
    const bool isVisual = bullet.type == BulletType::VisualEarlyDamage || bullet.type == BulletType::VisualLateDamage;
    if (!isVisual && bullet.type != BulletType::Projectile) return bullet;
    const auto trail = _getFreeTrail();
    const bool isDrawn =
        isVisual ? trail->InitAfterImageVisualBullet(trailDef, bullet) : trail->InitPhysicalTrail(trailDef, bullet);
    if (isDrawn) bullet.trail = trail;
    (isDrawn ? _activeTrails : _freeTrails).push_back(trail);
    return bullet;
}

std::shared_ptr<BulletTrail> ShooterManager::_getFreeTrail() {
    if (_freeTrails.empty()) return std::make_shared<BulletTrail>();
    const auto trail = _freeTrails.back();
    _freeTrails.pop_back();
    return trail;
}

void ShooterManager::_updateBullets(SFix dt) {
    // Those that are added meanwhile wait for the next time.
    std::size_t count = bullets.size();
    for (std::size_t i = 0; i < count;) {
        const std::shared_ptr<Bullet> bullet = bullets[i];
        if (!bullet->isRemovalScheduled && !_updateBullet(*bullet, dt)) {
            i++;
            continue;
        }
        for (const Bullet::BulletCollider& collider : bullet->colliders)
            colliderToBullet.remove(collider.collider.get());
        bullet->Destroy();
        bullets.erase(bullets.begin() + std::ptrdiff_t(i));
        count--;
    }
}

bool ShooterManager::_updateBullet(Bullet& bullet, SFix dt) {
    if (bullet.type == BulletType::Projectile) {
        HitList& path = _bulletHitData.front();
        path.clear();
        _resolveBullet(*bullet.bulletData, bullet.bulletDef->speed * static_cast<float>(dt), path);
        _applyHitsPending(path, bullet.parentWeapon, false);
        _applyHits(*bullet.bulletData, path, {});
        const bool isFinished = bullet.bulletData->distanceTravelled >= defs->maxBulletRay ||
                                (!path.empty() && path.back().stopped) || bullet.isRemovalScheduled;
        if (bullet.trail) bullet.trail->UpatePhysicalTrail(path, isFinished);
        return isFinished || bullet.Update(dt);
    }
    const bool isFinished = bullet.Update(dt);
    if (bullet.type != BulletType::Scripted) return isFinished;
    if (bullet.lastScriptIndex < bullet.curScriptIndex) {
        _applyHitsInRange(*bullet.bulletData, bullet.hitScript, static_cast<std::size_t>(bullet.lastScriptIndex + 1),
                          static_cast<std::size_t>(bullet.curScriptIndex + 1), {});
        bullet.lastScriptIndex = bullet.curScriptIndex;
    }
    if (bullet.trail)
        bullet.trail->UpdateScriptedTrail(static_cast<float>(bullet.timeAlive) * bullet.bulletDef->speed, isFinished);
    return isFinished;
}

// ---- rays

void ShooterManager::ResolveDeferredBullets() {
    if (_deferredBullets.empty()) return;
    _beginBooking();
    for (std::size_t i = 0; i < _deferredBullets.size(); i++) {
        if (i == _bulletHitData.size()) _bulletHitData.emplace_back();
        _bulletHitData[i].clear();
        _resolveBullet(*_deferredBullets[i].bullet, defs->maxBulletRay, _bulletHitData[i]);
        _applyHitsPending(_bulletHitData[i], _deferredBullets[i].weapon, true);
    }
    if (isMissionWon() && curObjective->isKillcamEnabled && _winCamera->_enterWinStateWithBulletCam()) {
        _deferredBullets.clear();
        return;
    }
    bool doSlowdown = false;
    const auto onHit = [&](BaseTarget&, const ShooterColliderDef& collider, bool justKilled) {
        doSlowdown |= justKilled && (collider.IsVitalShot() || collider.IsSkillShot());
    };
    for (std::size_t i = 0; i < _deferredBullets.size(); i++) {
        _applyHits(*_deferredBullets[i].bullet, _bulletHitData[i], onHit);
        _addTrail(_deferredBullets[i], _bulletHitData[i]);
    }
    if (doSlowdown) _miniBulletTime();
    _deferredBullets.clear();
}

void ShooterManager::_miniBulletTime() {
    const CustomTimeRef scale = getTimeScaleObject();
    scale->activeTimer = defs->miniBulletTime;
    scale->worldScale = scale->playerScale = defs->miniBulletScale;
    queueTimeScale(scale);
    GameAudioManager::instance()->playSoundEvent(defs->miniBulletSound.str());
}

void ShooterManager::_addTrail(const DeferredBullet& bullet, const HitList& hitData) {
    const auto def = defs->bullets[bullet.weapon->weaponData->statsDef->bulletID.view()];
    if (!def) return;
    const TrailDef& trailDef = bullet.bullet->IsCritical() ? def->critTrailDef : def->trailDef;
    if (random.fixValue() >= trailDef.spawnChance) return;

    // The weapon is drawn by a camera of its own: the trail leaves the muzzle as the player sees it.
    GameCamera& camera = *GameCamera::instance();
    const WeaponEquip& inHand = *thisPlayer->weapons[static_cast<std::size_t>(thisPlayer->activeWeaponIndex)];
    const Vector3 muzzle = inHand.getMuzzleWorldPos() + camera.getCurRotation() * inHand.getScopeTrailOffset();
    const Vector3 start = camera.viewportToWorldPoint(_viewCamera->worldToViewport(muzzle));

    const auto trail = _getFreeTrail();
    (trail->InitAfterImage(trailDef, hitData, start) ? _activeTrails : _freeTrails).push_back(trail);
}

} // namespace ZOL
