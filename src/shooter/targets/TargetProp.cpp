/*
 * Sets props on the ground as obstacles for walkers, and lets barrels blow up once when they are
 * killed. A barrel without a fuse may explode in NotifyDeathPending already, before OnDeath, and
 * _exploded keeps the second call from making another blast. With a fuse, OnDeath only starts the
 * timer, and stepDead does the rest when it runs out. The weapon that lit a barrel is kept in
 * _litBy, where the next barrel in a chain finds it.
 */
#include "shooter/targets/TargetProp.h"

#include "platform/engine/physics/Physics.h"
#include "render/fx/ParticleManager.h"
#include "shooter/mission/BulletData.h"
#include "shooter/paths/QrvoSimulator.h"
#include "shooter/player/Bullet.h"
#include "shooter/player/ShooterPlayer.h"

namespace ZOL {

using namespace engine;

// ---- things

TargetProp::~TargetProp() { removeObstacle(); }

void TargetProp::init(std::uint16_t givenID, const ObjectRef& placed, const FixedVector3& pos, const Vector3& rot,
                      ShooterID forcedId) {
    Target::init(givenID, placed, pos, rot, forcedId);
    constexpr std::uint32_t kSolid = 0xfc3fffff; // all but what belongs to targets
    constexpr float kUsualReach = 2;             // m
    const float wanted = shooterManager.defs->footSearchDist, reach = wanted == 0 ? kUsualReach : wanted;
    // The ray starts half the reach above the prop and ends half below it. With the usual 2 m,
    // ground up to 1 m higher or lower is found; without a hit the placed height stays.
    if (const auto ground = Physics::castRay({position() + Vector3::up * (reach / 2), -Vector3::up}, reach, kSolid))
        curPos.y = SFix(ground->point.y);
    // Taken after the height was corrected, so that the prop isn't drawn gliding from its old
    // height to the ground.
    lastPos = interpPos = position();
    posUpdate(SFix::Zero);
    if (targetDef->radius <= 0 || targetDef->softRadius <= 0 || !shooterManager.rvoSimulator) return;
    obstacle = std::make_shared<CheapObstacle>(Vector3(pos));
    obstacle->hardRadius = targetDef->radius;
    obstacle->softRadius = targetDef->softRadius;
    obstacle->height = targetDef->height;
    shooterManager.rvoSimulator->AddCheapObstacle(*obstacle);
}

// May be called repeatedly, from death, fuse and destructor alike, as the pointer is empty after
// the first time. The simulator has to be told before the pointer is dropped, since the call needs
// the obstacle.
void TargetProp::removeObstacle() {
    if (obstacle && shooterManager.rvoSimulator) shooterManager.rvoSimulator->RemoveCheapObstacle(*obstacle);
    obstacle = nullptr;
}

void TargetProp::OnDeath(const TargetHitResult& hitResult) {
    Target::OnDeath(hitResult);
    if (autoKillObstacle) removeObstacle();
}

// ---- barrels

void TargetBarrel::init(std::uint16_t givenID, const ObjectRef& placed, const FixedVector3& pos, const Vector3& rot,
                        ShooterID forcedId) {
    TargetProp::init(givenID, placed, pos, rot, forcedId);
    _hasDelayedExplosion = getAttackByName("delayedExplosion") != nullptr;
    // A barrel with a fuse still stands in the way while it burns, so stepDead removes the
    // obstacle instead of OnDeath.
    autoKillObstacle = !_hasDelayedExplosion;
    loadBlasts(true);
}

void TargetBarrel::Destroy() {
    loadBlasts(false);
    TargetProp::Destroy();
}

// The wreck is there, but for later.
void TargetBarrel::onModelsMade() {
    // Starts at 1 because the first model is the whole barrel, which _switchToDestroyedVisual
    // later takes away.
    for (std::size_t i = 1; i < models.size(); i++) models[i]->setVisible(false);
}

void TargetBarrel::loadBlasts(bool isNeeded) {
    ResourceManager* resources = ResourceManager::instance();
    if (!resources) return;
    // Emptying the list first gives each loaded effect back once, also when loading is asked for
    // again.
    for (const ResourcePtr& blast : std::exchange(_blasts, {})) resources->unloadResource(blast);
    if (!isNeeded) return;
    for (const TargetAttackRef& attack : targetDef->attackDefs) {
        const BulletDef* bullet =
            attack->bulletID.empty() ? nullptr : shooterManager.defs->getBulletDef(attack->bulletID);
        if (!bullet || bullet->impactFX.empty()) continue;
        const ResourcePtr blast = resources->loadResource(bullet->impactFX.str());
        if (!blast) continue;
        if (ParticleManager* effects = ParticleManager::instance()) effects->poolResource(blast);
        _blasts.push_back(blast);
    }
}

// Barrels that one shot sets off in a row are settled together with it.
std::vector<TargetHitResult> TargetBarrel::NotifyDeathPending(const TargetHitResult& killingResult) {
    TargetProp::NotifyDeathPending(killingResult);
    if (_hasDelayedExplosion) return {};
    // The blast is made here so that its hits can be returned with the killing one. OnDeath calls
    // _explode again, gets null and only changes the look.
    const auto blast = _explode(killingResult);
    if (!blast) return {};
    blast->numBooked = blast->pendingHits.size();
    return blast->pendingHits;
}

void TargetBarrel::OnDeath(const TargetHitResult& hitResult) {
    TargetProp::OnDeath(hitResult);
    if (!_hasDelayedExplosion) {
        _explode(hitResult);
        return _switchToDestroyedVisual();
    }
    const TargetAttackDef* fuse = getAttackByName("delayedExplosion");
    _delayTimer = fuse->duration;
    // Kept until the fuse ends, so that the late blast still counts for whoever fired the shot.
    _delayExplosionKillResult = hitResult;
    playSoundFromCustomPool(fuse->onStartSoundPool);
    burn(hitResult);
}

// Out of the hole that the shot has made.
void TargetBarrel::burn(const TargetHitResult& hitResult) {
    if (hitResult.hitCollider && hitResult.hitNormal)
        showImpact(targetDef->impactEffects, hitResult, *hitResult.hitNormal);
}

void TargetBarrel::stepDead(SFix dt) {
    // _explode clears this flag, so the steps after the blast end here and no wreck piece is taken
    // for the whole model.
    if (!_hasDelayedExplosion) return;
    _delayTimer -= dt;
    if (_delayTimer > SFix::Zero) return;
    _explode(_delayExplosionKillResult);
    _switchToDestroyedVisual();
    removeObstacle();
}

// Also when it lit another barrel, and that one this.
WeaponEquip* TargetBarrel::weaponBehind(const TargetHitResult& hitResult) const {
    const ShooterPlayer* player = shooterManager.thisPlayer;
    // The player is tested first: without one, an attacker of null would compare equal to him.
    if (player && hitResult.attacker == player)
        return player->getWeaponAtIndex(BulletData::GetWeaponIndex(hitResult.attackFlags));
    // If a weapon lights barrel A, A hits B and B hits C, then B takes the weapon from A, and C
    // from B.
    const auto* barrel = dynamic_cast<const TargetBarrel*>(hitResult.attacker);
    return barrel ? barrel->_litBy : nullptr;
}

std::shared_ptr<Bullet> TargetBarrel::_explode(const std::optional<TargetHitResult>& attributeResult) {
    // Set even if no explosion is defined or its bullet is unknown, so a failed try isn't
    // repeated.
    if (std::exchange(_exploded, true)) return nullptr;
    _hasDelayedExplosion = false;
    const TargetAttackDef* attack = getAttackByName("explosion");
    if (!attack) return nullptr;
    playSoundFromCustomPool(attack->onStartSoundPool);
    const auto* def = shooterManager.defs->bullets.find(attack->bulletID);
    if (!def) return logErrorTarget("There is no bullet " + attack->bulletID.str()), nullptr;
    const auto data = std::make_shared<BulletData>();
    data->InitFromTarget({position(), {}}, targetDef.get(), this);
    data->damageType = (*def)->damageType;
    const auto bullet = std::make_shared<Bullet>(shooterManager, data, *def);
    // _litBy must be set before addBullet, so that barrels hit by this blast can read it.
    if (attributeResult && (_litBy = weaponBehind(*attributeResult))) {
        bullet->parentWeapon = _litBy;
        // The flags still tell the weapon's index, but a critical shot doesn't make the blast
        // critical.
        data->attackFlags = attributeResult->attackFlags & ~BulletData::kCritFlag;
    }
    shooterManager.addBullet(bullet);
    return bullet;
}

// The whole one may become another barrel, which is none of this one's business.
void TargetBarrel::_switchToDestroyedVisual() {
    if (models.empty()) return;
    shooterManager.poolModel(models.front(), this);
    models.erase(models.begin());
    // Has to come before the clearing, because it finds the debug cubes through the colliders.
    HideColliders();
    colliders.clear();
    _headBone = nullptr;
    for (const ShooterModelPtr& piece : models) piece->setVisible(true);
}

} // namespace ZOL
