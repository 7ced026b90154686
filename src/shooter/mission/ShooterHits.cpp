// What a shot meets. Its path is resolved first: who is hit, and how hard. Then all hits are booked, so that it is
// clear who will die and by which of them; and they are applied, which may be later.
#include "core/Log.h"
#include "render/GameAudioManager.h"
#include "render/camera/GameCamera.h"
#include "render/fx/ParticleManager.h"
#include "shooter/mission/BulletData.h"
#include "shooter/mission/ShooterManager.h"
#include "shooter/mission/ShooterObjective.h"
#include "shooter/player/Bullet.h"
#include "shooter/player/ShooterPlayer.h"
#include "shooter/player/WeaponEquip.h"
#include "shooter/targets/ActionIconGroup.h"
#include "shooter/targets/Target.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace ZOL {

using engine::Quaternion;
using engine::Vector3;

// Read by getClosestTarget: Default leaves the player out in the mission types listed in
// exclPlayerCatMissions, ExclPlayer does so in all of them, and the two Prioritise values lift one
// category above the searcher's own priorities.
DESCRIBE_ENUM(TargetingCategory, NAME(Default), NAME(PrioritisePlayer), NAME(ExclPlayer), NAME(PrioritiseFriendly));

namespace {

constexpr float kRayBehind = 10; // m by which rays that refresh colliders begin earlier
constexpr std::uint32_t kAreaLayers = 1u << ShooterManager::kAreaLayer | 1u << ShooterManager::kMultiLayer;

// A negative limit means no limit. The count is raised before it is tested, so with a limit of 1
// the first thing met is passed (1 > 1 fails) and the second ends the shot (2 > 1).
bool isUsedUp(std::int32_t used, std::int32_t most) { return most >= 0 && used > most; }

} // namespace

// ---- rays and spheres. Lists that are full are made longer, and the question is asked again.

std::span<const engine::RayHit> ShooterManager::getAllHits(const engine::Ray& ray, float distance,
                                                           std::uint32_t excludeLayers) {
    // At least 1, or a growth of zero would keep the loop below going for ever.
    const auto more = static_cast<std::size_t>(std::max(defs->hitArrGrowth, 1));
    for (;;) {
        _numHits = static_cast<std::size_t>(engine::Physics::castRay(ray, _hits, distance, ~excludeLayers));
        // A list filled to the last place can't be told from one that was cut short, so only a
        // count below its size is accepted.
        if (_numHits < _hits.size()) break;
        _hits.resize(_hits.size() + more);
    }
    // The span looks straight into _hits, so the next cast overwrites or moves what it shows.
    // _numHits stays behind for getClosestHit and for the methods that resolve a hit.
    return {_hits.data(), _numHits};
}
std::span<const engine::RayHit> ShooterManager::getAllHits(float distance, std::uint32_t excludeLayers) {
    return getAllHits(GameCamera::instance()->getRayAtViewportPoint({0.5f, 0.5f, 0}), distance, excludeLayers);
}
// Answers for whichever ray was cast last, and takes the first entry as the nearest, so it relies
// on castRay giving hits in order of distance.
std::optional<engine::RayHit> ShooterManager::getClosestHit() const {
    return _numHits > 0 ? std::optional(_hits.front()) : std::nullopt;
}

// Returns the count alone; the colliders are left in _colHits, where entries from that count on
// are not part of the answer.
std::size_t ShooterManager::_getAllSphereCollisionHits(const Vector3& pos, float radius, std::uint32_t includeLayers) {
    const auto more = static_cast<std::size_t>(std::max(defs->hitArrGrowth, 1));
    for (;;) {
        const auto count = static_cast<std::size_t>(engine::Physics::touchSphere(pos, radius, _colHits, includeLayers));
        if (count < _colHits.size()) return count;
        _colHits.resize(_colHits.size() + more);
    }
}

void ShooterManager::getTargetsByAreaSearch(const Vector3& pos, float radius, std::vector<Target*>& found) {
    found.clear();
    const std::size_t count = _getAllSphereCollisionHits(pos, radius, kAreaLayers);
    for (std::size_t i = 0; i < count; i++) {
        // Colliders that belong to no target give null. A target with several colliders in the
        // sphere turns up once for each, hence the search in found before it is added.
        Target* const target = colliderToTarget[_colHits[i].get()];
        if (target && std::ranges::find(found, target) == found.end()) found.push_back(target);
    }
}

// ---- the path of a shot

void ShooterManager::_resolveBullet(BulletData& bulletData, float maxDistance, HitList& hitDataList) {
    const float before = bulletData.distanceTravelled;
    hitDataList.emplace_back(bulletData.ray);
    for (;;) {
        // maxDistance holds for the whole path: with 100 in all and 30 used up before a bounce,
        // the next ray gets 70.
        _resolveBulletRay(bulletData, maxDistance - (bulletData.distanceTravelled - before), hitDataList);
        if (bulletData.distanceTravelled - before >= maxDistance) return;
        if (isUsedUp(bulletData.numPenetrations, bulletData.maxPenetrations)) return;
        // Tested before the count is raised, unlike penetrations: a limit of 1 allows one bounce,
        // and 0 none. Negative means no limit.
        if (bulletData.maxRicochets >= 0 && bulletData.numRicochets >= bulletData.maxRicochets) return;

        const BulletHitData& last = hitDataList.back();
        if (!last.rayHit) return; // another bullet has stopped it
        // What stopped the shot was a target that blocked it; it throws the shot off only if its
        // definition allows that. The level has no hitResult and goes straight on to the angle
        // test.
        if (last.stopped && last.hitResult) {
            const auto* target = dynamic_cast<const Target*>(last.hitResult->hitTarget);
            if (target && !target->targetDef->ricochet) return;
        }
        const engine::RayHit surface = *last.rayHit;
        // 0 is head-on and 90 is along the surface, so 90 - angle is how steeply the shot comes
        // in. With a ricochetAngle of 30, an angle of 70 leaves 20 and bounces, while 50 leaves 40
        // and ends here.
        const float angle = engine::angle(bulletData.ray.direction.normalized(), -surface.normal);
        if (angle >= 90 || 90 - angle >= bulletData.ricochetAngle) return;

        bulletData.numRicochets++;
        bulletData.ray = {surface.point, engine::reflect(bulletData.ray.direction, surface.normal)};
        // The bounce takes the place of the entry that ended the ray. If that was a target, its
        // hitResult goes with it, so the target takes no damage from a shot it throws off.
        hitDataList.back() = BulletHitData(bulletData.ray);
        hitDataList.back().rayHit = surface;
        hitDataList.back().ricochet = true;
    }
}

// Brings the colliders of targets near the path up to date. It must run before the shot's own
// cast, both because that cast needs the new colliders and because this one overwrites _hits.
void ShooterManager::_refreshColliders(const engine::Ray& ray, float distance) {
    const engine::Ray behind{ray.origin - ray.direction * kRayBehind, ray.direction};
    // The loop walks _hits itself, so colliderUpdate must not cast through getAllHits.
    for (const engine::RayHit& hit : getAllHits(behind, kRayBehind + distance, kRefreshExcludes))
        if (Target* target = colliderToTarget[hit.collider.get()]; target && target->needColliderUpdate())
            target->colliderUpdate();
}

void ShooterManager::_resolveBulletRay(BulletData& bulletData, float rayDistance, HitList& hitDataList) {
    // The cast goes further than the shot, so that a target entered just before the end still
    // shows its inner colliders. With 50 to go and 2 extra, one entered at 49.5 can be hit in a
    // spot at 50.8, but one entered at 50.5 is not met.
    const float reach = rayDistance + defs->extraRayDist;
    _refreshColliders(bulletData.ray, reach);
    // Kept apart because the origin in bulletData moves on with each hit, while all hit distances
    // are measured from here.
    const engine::Ray start = bulletData.ray;
    const std::size_t count = getAllHits(start, reach, kShotExcludes).size();

    // Stops at the first hit out of range, which needs the hits to be sorted by distance. Nothing
    // called in this loop may cast another ray, as _hits and _numHits are read throughout.
    for (std::size_t i = 0; i < count && _hits[i].distance <= rayDistance; i++) {
        const engine::RayHit hit = _hits[i];
        BulletHitData met(bulletData.ray);
        if (Target* target = colliderToTarget[hit.collider.get()]) {
            // A target has several colliders but is hit only once per shot. The list lives in
            // bulletData, so this holds after a bounce as well. The dead and those already hit are
            // passed without costing a penetration.
            auto& already = bulletData.hitTargets;
            if (target->IsDead() || std::ranges::find(already, target) != already.end()) continue;
            met = _resolveTargetHit(bulletData, *target, i);
            already.push_back(target);
            hitDataList.push_back(met);
        } else if (Bullet* bullet = colliderToBullet[hit.collider.get()]) {
            bullet->isRemovalScheduled = true;
            met = _resolveHitBullet(bulletData, *bullet, i);
        } else { // the level
            // The level always ends the ray and costs no penetration, which leaves it to
            // _resolveBullet whether the shot bounces. hit.distance counts from the start of this
            // ray, so it is added once, at the end, and not for each target passed.
            bulletData.distanceTravelled += hit.distance;
            bulletData.ray.origin = hit.point;
            BulletHitData& end = hitDataList.emplace_back(bulletData.ray);
            end.rayHit = hit;
            end.stopped = true;
            return;
        }
        bulletData.ray.origin = hit.point;
        bulletData.numPenetrations++;
        const bool wasLast = isUsedUp(bulletData.numPenetrations, bulletData.maxPenetrations);
        // The shot goes on. A target is in the list by now; a bullet that was merely passed leaves
        // no entry.
        if (!met.stopped && !wasLast) continue;
        // Here it ends, and so does its trail.
        if (!met.hitResult) {
            met.rayHit.reset(); // a bullet takes no marks
            hitDataList.push_back(met);
        }
        hitDataList.back().stopped = true;
        bulletData.distanceTravelled += hit.distance;
        return;
    }
    // Nothing ended the shot within its range. The last entry has neither rayHit nor hitResult and
    // only marks where the trail ends.
    bulletData.distanceTravelled += rayDistance;
    bulletData.ray.origin = start.at(rayDistance);
    hitDataList.emplace_back(bulletData.ray);
}

// Reads the hits of the current cast from firstHitIndex on, so it works only while _hits still
// belongs to this ray. It computes the result and leaves the target's health for booking and
// applying.
BulletHitData ShooterManager::_resolveTargetHit(BulletData& bulletData, Target& hitTarget, std::size_t firstHitIndex) {
    // Of the colliders on the way through it: the weakest spot inside, up to what stops the shot.
    std::size_t hitIndex = firstHitIndex;
    SFix best;
    bool stopped = false;
    for (std::size_t i = firstHitIndex; i < _numHits; i++) {
        const engine::Collider* const collider = _hits[i].collider.get();
        const TargetCollider* const data = hitTarget.findColliderData(collider);
        if (!data) continue;
        // A block hides whatever lies behind it, but stops the shot only if no inner spot was
        // found in front of it.
        if (data->isBlock) {
            stopped = hitIndex == firstHitIndex;
            break;
        }
        if (!data->isInternal) continue;
        const SFix modifier = hitTarget.getColliderHitModifier(collider, bulletData.damageType);
        // The first inner spot is taken over the outer collider whatever its modifier; after that
        // only a higher one wins. With the outer collider first, then inner ones of 1.0, 2.5 and
        // 2.5, the first 2.5 is chosen.
        if (hitIndex != firstHitIndex && modifier <= best) continue;
        best = modifier;
        hitIndex = i;
    }

    // The count is raised only after this call, so the first target takes full damage. With 100
    // damage and a penalty of 0.25, those in a row take 100, 75, 50 and 25, and from then on 0;
    // without the lower bound damage would turn negative.
    const SFix penetrations(static_cast<float>(bulletData.numPenetrations));
    const SFix left = SFix::One - penetrations * bulletData.penetrationPenalty;
    SFix damage = bulletData.damage * std::max(left, SFix::Zero);
    // distanceTravelled holds the rays before the last bounce, and the hit distance the way along
    // this one. The range penalty multiplies what penetrations have left: 75 with a penalty of 0.2
    // becomes 60.
    if (bulletData.distanceTravelled + _hits[firstHitIndex].distance >= bulletData.range)
        damage *= SFix::One - bulletData.rangePenalty;

    const engine::RayHit hit = _hits[hitIndex];
    // The trail goes to where the shot enters, while rayHit and the attack result use the spot
    // that was chosen.
    BulletHitData data({_hits[firstHitIndex].point, bulletData.ray.direction});
    data.stopped = stopped;
    data.rayHit = hit;
    data.hitResult = hitTarget.GetAttackResult({.damage = damage,
                                                .damageType = bulletData.damageType,
                                                .attacker = bulletData.attacker,
                                                .collider = hit.collider.get(),
                                                .hitPoint = hit.point,
                                                .hitDirection = bulletData.ray.direction * bulletData.force,
                                                .attackFlags = bulletData.attackFlags,
                                                .hitNormal = hit.normal});
    return data;
}

// Leaves hitResult empty, which is how _resolveBulletRay tells a bullet from a target. The shot is
// stopped if any collider of the bullet along the ray is a block, not just the first.
BulletHitData ShooterManager::_resolveHitBullet(BulletData& bulletData, Bullet& bullet, std::size_t firstHitIndex) {
    BulletHitData data({_hits[firstHitIndex].point, bulletData.ray.direction});
    data.rayHit = _hits[firstHitIndex];
    for (std::size_t i = firstHitIndex; i < _numHits && !data.stopped; i++) {
        const Bullet::BulletCollider* const collider = bullet.findColliderData(_hits[i].collider.get());
        data.stopped = collider && collider->isBlock;
    }
    return data;
}

// ---- booking

// While a blast's hits are booked and not yet applied, those whom they kill must not die once more.
void ShooterManager::_beginBooking() {
    // __baseTargetPool lists those whose projectedHealth counts. Clearing it makes the next
    // booking start from curHealth again, which would forget damage that is booked and still on
    // its way.
    if (std::ranges::none_of(bullets, [](const auto& bullet) { return bullet->numBooked > 0; }))
        __baseTargetPool.clear();
}

// With multiResolve the pool is left alone, so that several shots resolved together add up on the
// same projected health. The hits caused by deaths are booked only after all of the shot's own.
void ShooterManager::_applyHitsPending(const HitList& hitDataList, WeaponEquip* attributeWeapon, bool multiResolve) {
    if (!multiResolve) _beginBooking();
    std::vector<TargetHitResult> caused;
    for (const BulletHitData& data : hitDataList)
        if (data.hitResult) _applyHitResultPending(*data.hitResult, attributeWeapon, caused);
    _bookInTurn(std::move(caused), attributeWeapon);
}

// Deaths cause further hits: those of all that stand equally far from the shot come first.
void ShooterManager::_bookInTurn(std::vector<TargetHitResult> hits, WeaponEquip* attributeWeapon) {
    // std::exchange takes out the current wave and leaves the vector empty for the next, so
    // nothing is added to a list while it is walked. A target in the pool can be killed only once,
    // so even targets that blow each other up come to an end.
    while (!hits.empty())
        for (const TargetHitResult& hit : std::exchange(hits, {})) _applyHitResultPending(hit, attributeWeapon, hits);
}

// For hits that come from no shot path; they go through the same booking, and the pool is cleared
// only if no bullet has hits booked.
void ShooterManager::bookBlast(std::vector<TargetHitResult> hits, WeaponEquip* attributeWeapon) {
    _beginBooking();
    _bookInTurn(std::move(hits), attributeWeapon);
}

// May be null, as a hit need not have a collider; callers test for it.
const ShooterColliderDef* ShooterManager::_colliderDefOf(const TargetHitResult& hitResult) const {
    return hitResult.hitCollider ? defs->colliders[hitResult.colliderName()].get() : nullptr;
}

void ShooterManager::_applyHitResultPending(const TargetHitResult& hitResult, WeaponEquip* attributeWeapon,
                                            std::vector<TargetHitResult>& caused) {
    BaseTarget& target = *hitResult.hitTarget;
    // The first hit on a target since the pool was cleared starts from its real health; later ones
    // go on from what is projected.
    if (std::ranges::find(__baseTargetPool, &target) == __baseTargetPool.end()) {
        target.projectedHealth = target.curHealth;
        __baseTargetPool.push_back(&target);
    }

    bool justKilled = false;
    // Just one hit can be the killer. With 30 health and three hits of 20, the projection goes to
    // 10, then -10, and the second hit kills; the third changes no health, though it still counts
    // as a hit below.
    if (!target.WillBeDead()) {
        target.projectedHealth -= hitResult.damageTaken;
        justKilled = target.WillBeDead();
    }
    if (justKilled) {
        // The hits that this death causes are only collected here; _bookInTurn books them,
        // credited to the same weapon.
        const std::vector<TargetHitResult> more = target.NotifyDeathPending(hitResult);
        caused.insert(caused.end(), more.begin(), more.end());
        ReplayNotifyKiller(hitResult.uniqueID);
        const bool isExplosive = hitResult.damageType == kExplosiveDamageType;
        // The counts change at booking, so the dead are already out of numAlive while the hit that
        // kills them has yet to be applied.
        changeCounts(target, [&](TargetCounter& counter) {
            counter.numDead++;
            counter.numAlive--;
            counter.numPendingDead++;
            if (!isExplosive) return;
            counter.numPendingExplosiveDeaths++;
            counter.numExplosiveDeaths++;
        });
        if (hitResult.attacker) hitResult.attacker->NotifyDidKill(hitResult);
    }

    const ShooterColliderDef* const colliderDef = _colliderDefOf(hitResult);
    // Without a weapon no statistics are kept. Hits count on all but friendly targets, and kills
    // only on enemies.
    if (attributeWeapon) {
        const std::int32_t flags = target.getCatFlags();
        if (!(flags & bitOf(TargetCategories::Friendly))) attributeWeapon->StatNotifyHit(hitResult.attackFlags);
        if (flags & bitOf(TargetCategories::Enemy) && justKilled) {
            attributeWeapon->StatNotifyKill(hitResult);
            if (colliderDef && colliderDef->IsSkillShot()) attributeWeapon->StatNotifySkillKill();
            if (colliderDef && colliderDef->IsVitalShot()) attributeWeapon->StatNotifyVitalKill();
        }
    }
    if (colliderDef) thisPlayer->OnHitTargetColliderPending(target, *colliderDef, justKilled);
}

// ---- applying

void ShooterManager::_applyHits(const BulletData& bulletData, const HitList& hitDataList,
                                OnHitTargetColliderF onHitTargetCollider) {
    _applyHitsInRange(bulletData, hitDataList, 0, hitDataList.size(), onHitTargetCollider);
}

// Applies entries from startIndex up to, but not including, endIndex, so a list can be worked off
// in parts. An endIndex beyond the list is cut to its size.
void ShooterManager::_applyHitsInRange(const BulletData& bulletData, const HitList& hitDataList, std::size_t startIndex,
                                       std::size_t endIndex, OnHitTargetColliderF onHitTargetCollider) {
    for (std::size_t i = startIndex; i < endIndex && i < hitDataList.size(); i++) {
        const BulletHitData hitData = hitDataList[i]; // a death may lead to further shots
        // Entries without a hitResult are points of the trail. Of these only bounces and hits on
        // the level have a rayHit; the start, the end of range and a stop by another bullet leave
        // nothing.
        if (!hitData.hitResult) {
            if (hitData.rayHit) _applyImpact(bulletData, hitData);
            continue;
        }
        const TargetHitResult& hit = *hitData.hitResult;
        BaseTarget& target = *hit.hitTarget;
        // Must be read before the result is applied. It goes by real health, not by the projected
        // one, so of several hits on one target only that which really kills it is reported as the
        // kill.
        const bool wasDead = target.IsDead();
        target.ApplyAttackResult(hit);
        if (const ShooterColliderDef* colliderDef = _colliderDefOf(hit)) {
            const bool justKilled = !wasDead && target.IsDead();
            if (onHitTargetCollider) onHitTargetCollider(target, *colliderDef, justKilled);
            thisPlayer->OnHitTargetCollider(target, *colliderDef, justKilled);
        }
        if (hit.hitActionIcons.empty()) continue;
        if (const auto* struck = dynamic_cast<const Target*>(&target); struck && struck->actionGroup)
            struck->actionGroup->applyPendingHits(hit.hitActionIcons, hit);
    }
}

// On the level: a mark, and something that flies off.
void ShooterManager::_applyImpact(const BulletData& bulletData, const BulletHitData& hitData) {
    const engine::RayHit& hit = *hitData.rayHit;
    const Quaternion facing = Quaternion::fromTo(Vector3::forward, hit.normal);
    if (hitData.ricochet || hitData.stopped) {
        // Cuts the random number to an index, so 1.7 gives the second name. The list must not be
        // empty, which both callers check first.
        const auto pick = [&](const std::vector<std::string>& names) -> const std::string& {
            return names[static_cast<std::size_t>(random.fRange(0.0f, static_cast<float>(names.size())))];
        };
        const auto& marks = hitData.ricochet ? bulletData.ricochetDecals : bulletData.decals;
        if (!marks.empty()) {
            if (static_cast<std::int32_t>(decals.size()) + 1 >= defs->maxDecals) destroyLastDecal();
            if (engine::SceneObject* decal = createDecal(pick(marks))) decal->setPose(hit.point, facing);
        }
        if (!bulletData.impactEffects.empty())
            ParticleManager::instance()->addEffect(pick(bulletData.impactEffects), nullptr, hit.point, facing,
                                                   ParticleCreateFlags::None);
    }
    GameAudioManager::instance()->playSoundEvent(defs->sfxDefaultBulletHitEnvironment.str(), hit.point);
}

// The medal is given out twice: as an event that shares the definition, and as an action in the
// frame, which keeps just the id. It must not be null.
void ShooterManager::addMedal(const std::shared_ptr<const KillFeedMedalDef>& medal) {
    addEvent(std::make_shared<SEventKillFeedAwardMedal>(medal));
    _getFrame().actions.emplace_back(ShootAction_Medal{medal->id.str()});
}

// ---- whom to attack

BaseTarget* ShooterManager::getClosestTarget(const Target& searchingTarget, ClosestTargetFilter filter) {
    return getClosestTarget(searchingTarget, searchingTarget.targetingCategory, filter);
}
BaseTarget* ShooterManager::getClosestTarget(const Target& searchingTarget, TargetingCategory targetingCategory,
                                             ClosestTargetFilter filter) {
    const TargetDef& def = *searchingTarget.targetDef;
    // Friends and excluded categories are merged into one mask, so neither can be found, whatever
    // the priorities say.
    return getClosestTarget(searchingTarget, searchingTarget.curPos, def.friendCatFlags | def.exclCatFlags,
                            def.prefPriorities, filter, true, targetingCategory);
}

// Looks for two candidates in one pass: the closest of all, and the closest within the highest
// priority. The second wins if there is one. Returns null if nobody passes the tests.
BaseTarget* ShooterManager::getClosestTarget(const BaseTarget& searchingTarget, const FixedVector3& pos,
                                             std::int32_t exclCatFlags, const std::vector<std::int32_t>& prefPriorities,
                                             ClosestTargetFilter filter, bool exclDisabled,
                                             TargetingCategory targetingCategory) {
    constexpr SFix kFarthest = SFix::FromRaw(std::numeric_limits<std::int64_t>::max());
    constexpr std::int32_t kMost = std::numeric_limits<std::int32_t>::max();
    // Priorities are indexed by category, so a list of any other length is ignored and distance
    // alone decides.
    const bool hasPriorities = prefPriorities.size() == static_cast<std::size_t>(TargetCategories::Count);
    // The top bit is set for every searcher, so a target with that bit in canAttackCategories can
    // be attacked by anyone.
    const std::int32_t attackMask = searchingTarget.getCatFlags() | std::numeric_limits<std::int32_t>::min();

    BaseTarget *closest = nullptr, *best = nullptr;
    SFix closestDistance = kFarthest, bestDistance = kFarthest;
    std::int32_t bestPriority = std::numeric_limits<std::int32_t>::min();
    bool isPlayerLeftOut = false;

    const auto consider = [&](BaseTarget& candidate, const Target* target) {
        const std::int32_t flags = candidate.getCatFlags();
        if (flags & bitOf(TargetCategories::Player)) {
            if (targetingCategory == TargetingCategory::ExclPlayer) return;
            const auto& without = defs->exclPlayerCatMissions;
            if (targetingCategory == TargetingCategory::Default &&
                std::ranges::find(without, static_cast<ShooterMissionType>(curObjective->def->type)) != without.end()) {
                // Remembered only for the message at the end; a caller that asked for ExclPlayer
                // gets no such message.
                isPlayerLeftOut = true;
                return;
            }
        }
        if (candidate.id == searchingTarget.id) return;
        if (exclDisabled && (candidate.IsDead() || (target && (target->escaped || target->disabled)))) return;
        if (flags & exclCatFlags) return;
        // The player comes without a Target, so this test and those for escaped and disabled don't
        // apply to him.
        if (target && !(target->canAttackCategories & attackMask)) return;
        if (filter && !filter(candidate)) return;

        // Squared distances are enough, as they are only compared with each other.
        const SFix distance = FixedVector3::LengthSq(candidate.curPos - pos);
        if (distance < closestDistance) {
            closest = &candidate;
            closestDistance = distance;
        }
        if (!hasPriorities) return;
        // A candidate in several categories counts by the highest priority among them.
        for (std::size_t i = 0; i < prefPriorities.size(); i++) {
            const std::int32_t category = 1 << i;
            if (!(flags & category)) continue;
            const bool isWanted = (category == bitOf(TargetCategories::Friendly) &&
                                   targetingCategory == TargetingCategory::PrioritiseFriendly) ||
                                  (category == bitOf(TargetCategories::Player) &&
                                   targetingCategory == TargetingCategory::PrioritisePlayer);
            const std::int32_t priority = isWanted ? kMost : prefPriorities[i];
            if (priority < bestPriority) continue;
            // A higher priority wins at any distance, so the old distance is dropped. Say priority
            // 1 stands at 5 m, then 3 at 20 m, then 3 at 15 m: the second replaces the first, and
            // the third the second as 225 < 400. Another 1 would be skipped.
            if (priority > bestPriority) bestDistance = kFarthest;
            if (distance < bestDistance) {
                best = &candidate;
                bestDistance = distance;
            }
            bestPriority = priority;
        }
    };
    // The player goes first and comparisons are strict, so he wins a tie in both priority and
    // distance.
    if (thisPlayer) consider(*thisPlayer, nullptr);
    for (std::size_t i = 0, count = targets.size(); i < count; i++) consider(*targets[i], targets[i]);

    BaseTarget* const found = best ? best : closest;
    if (!found && isPlayerLeftOut)
        Log::Error("Could not find ANY target. Player was excluded from search because this objective type is "
                   "whitelisted as a excl-player mission");
    return found;
}

} // namespace ZOL
