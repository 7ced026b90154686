/*
 * Gives soldiers their attack points and their shots. A search gathers the usable points and
 * returns the best by isBetter; seekAttackPoint starts the way there, goToAttackPoint continues
 * it, and holdAttackPoint keeps the point once he has arrived. activeAttackPoint, prevAttackPoint
 * and _atAttackPoint carry this from call to call. Shots go from the attack update through fireAll
 * to fire, which rolls for a hit and deals the damage by a bullet or directly.
 */
#include "shooter/soldiers/TargetShooter.h"

#include "core/Scratch.h"
#include "platform/engine/physics/Physics.h"
#include "shooter/level/SProp.h"
#include "shooter/level/SWaypoint.h"
#include "shooter/mission/BulletData.h"
#include "shooter/player/Bullet.h"
#include "shooter/player/ShooterPlayer.h"

#include <algorithm>

namespace ZOL {

using namespace engine;

void TargetShooter::init(std::uint16_t givenID, const ObjectRef& placed, const FixedVector3& pos, const Vector3& rot,
                         ShooterID forcedId) {
    ActiveTarget::init(givenID, placed, pos, rot, forcedId);
    _enableAttackPoints = isSet("enableAttackPoints");
    _enableCoverPoints = isSet("enableCoverPoints");
}

void TargetShooter::logicUpdate(SFix dt) {
    constexpr std::int32_t kForgotten = 3; // steps
    ActiveTarget::logicUpdate(dt);
    // A blocked update also halts the countdown and the forgetting below.
    if (_blockUpdate) return;
    _APCountdown -= dt;
    // verifyCurAttackPoint sets the count to zero, so a soldier who stops checking loses his
    // point: counts 1 and 2 return here, 3 drops it. onLostAttackPoint is not called on this way.
    if (!_atAttackPoint || ++_atAttackPointReleaseCount < kForgotten) return;
    _atAttackPointReleaseCount = 0;
    _atAttackPoint = false;
    dropAttackPoint();
}

// ---- finding a point

bool TargetShooter::trySeekAttackPoint(const BaseTarget* target, const FindAttackPointF& filter,
                                       bool allowOccupiedPoint) {
    AttackPoint* point = tryFindAttackPoint(target, filter, allowOccupiedPoint);
    // Starts the move but sets no state; that is left to the caller or an override.
    if (point) seekAttackPoint(*point);
    return point;
}

AttackPoint* TargetShooter::tryFindAttackPoint(const BaseTarget* target, const FindAttackPointF& filter,
                                               bool allowOccupiedPoint) {
    return canVisitNewAP() ? findAttackPoint(target, filter, allowOccupiedPoint) : nullptr;
}

AttackPoint* TargetShooter::findAttackPoint(const BaseTarget* curTarget, const FindAttackPointF& filter,
                                            bool allowOccupiedPoint) {
    Scratch<AttackPoint*> points;
    const auto consider = [&](const auto& place, const std::vector<ShooterID>& enabled) {
        AttackPoint* point = place.attackPoint.get();
        if (!point || !place.canUse(*this) || (point->isOccupied() && !allowOccupiedPoint)) return false;
        // An empty list admits every place; otherwise the id must be in it.
        if (!enabled.empty() && std::ranges::find(enabled, place.id) == enabled.end()) return false;
        if (!_isValidAttackPoint(*point, filter)) return false;
        // Written into the shared point, so it holds for this soldier and this search; isBetter
        // relies on it.
        point->distToSelfTarget = distance(point->curPos, position());
        points->push_back(point);
        return true;
    };
    if (_enableAttackPoints)
        for (const SWaypoint* waypoint : shooterManager.getWaypoints(WaypointType::AttackPoint))
            consider(*waypoint, enabledWaypoints);
    const BaseTarget* threat = curTarget;
    if (!threat) threat = shooterManager.thisPlayer; // who only runs hides from him
    if (_enableCoverPoints)
        for (const SProp* prop : shooterManager.getProps())
            if (prop->type == SProp::PropType::Cover && consider(*prop, enabledCoverPoints))
                prop->attackPoint->curPos = prop->getCoverPoint(threat);
    const auto best = std::ranges::min_element(
        *points, [this](const AttackPoint* a, const AttackPoint* b) { return isBetter(*a, *b); });
    return best == points->end() ? nullptr : *best;
}

// Free ones first, then those that aren't too near, then another one than before, then the nearest.
bool TargetShooter::isBetter(const AttackPoint& a, const AttackPoint& b) const {
    // Each test decides only where the two points differ. Among free points with minNextAPDist 5,
    // one at 6 beats one at 3, and of 6 and 8 the 6 wins unless it was his previous point.
    if (a.isOccupied() != b.isOccupied()) return b.isOccupied();
    const auto isFar = [this](const AttackPoint& point) { return point.distToSelfTarget >= targetDef->minNextAPDist; };
    if (isFar(a) != isFar(b)) return isFar(a);
    if ((&a == prevAttackPoint) != (&b == prevAttackPoint)) return &b == prevAttackPoint;
    return a.distToSelfTarget < b.distToSelfTarget;
}

// From afar he still goes there: it may be free when he comes.
bool TargetShooter::isTakenNearby(const AttackPoint& point) const {
    return point.isOccupied() && !point.isOccupiedBy(this) &&
           distance(position(), point.curPos) < shooterManager.defs->APCheckOccupyDist;
}

bool TargetShooter::_isValidAttackPoint(const AttackPoint& point, const FindAttackPointF& filter) {
    return !isTakenNearby(point) && (!filter || filter(point)) && canMoveToPos(point.curPos);
}

TargetShooter::FindAttackPointF TargetShooter::defaultAPFilter() const {
    // An empty filter admits all points. The other one reads this soldier and his waypoint when it
    // is called, so it must not outlive them.
    if (!isRetreating() || !fleeWaypoint) return {};
    return [this](const AttackPoint& point) { return isAPOnPathToTarget(point, fleeWaypoint->pos); };
}

bool TargetShooter::isAPOnPathToTarget(const AttackPoint& point, const Vector3& targetPos) const {
    constexpr float kLeastWay = 4; // m
    if (&point == prevAttackPoint) return false;
    // With 10 m to go, a point 6 m away and 5 m from the goal passes. One 3 m away is too near,
    // and one 11 m from the goal leads him back.
    const float whole = distance(position(), targetPos), way = distance(position(), point.curPos);
    return distance(point.curPos, targetPos) <= whole && way <= whole && way >= kLeastWay;
}

bool TargetShooter::isInRange(const BaseTarget& target, SFix dist) const {
    return !FixedVector3::LengthGreaterThan(target.curPos - curPos, dist);
}

// ---- holding it

void TargetShooter::seekAttackPoint(AttackPoint& ap) {
    setAttackPoint(ap);
    moveTo(lastActiveAttackPoint->curPos);
}

void TargetShooter::setAttackPoint(AttackPoint& ap) {
    prevAttackPoint = activeAttackPoint;
    activeAttackPoint = lastActiveAttackPoint = &ap;
    // An occupied point becomes his goal without being claimed; _occupyAttackPoint claims it later
    // if it has come free.
    if (!ap.isOccupied()) ap.occupy(this);
}

void TargetShooter::setAtAttackPoint(bool isThere) {
    if (!_atAttackPoint) _attackPointsVisited++;
    _atAttackPoint = isThere;
}

void TargetShooter::dropAttackPoint() { prevAttackPoint = std::exchange(activeAttackPoint, nullptr); }

void TargetShooter::_occupyAttackPoint() {
    if (activeAttackPoint && (!activeAttackPoint->isOccupied() || activeAttackPoint->isOccupiedBy(this)))
        activeAttackPoint->occupy(this);
}

bool TargetShooter::verifyCurAttackPoint() {
    _atAttackPointReleaseCount = 0;
    if (activeAttackPoint && !isTakenNearby(*activeAttackPoint)) return true;
    // The reason is read before the drop, which empties the pointer. The handler comes last, so
    // that a new point it chooses is not cleared again.
    const auto reason = activeAttackPoint ? LostAttackPointReason::IsOccupied : LostAttackPointReason::Unknown;
    setAtAttackPoint(false);
    dropAttackPoint();
    onLostAttackPoint(reason);
    return false;
}

bool TargetShooter::holdAttackPoint(bool firmly) {
    // Away from a point there is nothing to lose, which counts as success.
    if (!_atAttackPoint) return true;
    if (!verifyCurAttackPoint()) return false;
    _occupyAttackPoint();
    if (firmly) setImmovable(true);
    return true;
}

std::optional<ActiveTarget::MoveResult> TargetShooter::goToAttackPoint() {
    // Empty, unlike any MoveResult, tells the caller that the point was lost and the handler has
    // run.
    if (!verifyCurAttackPoint()) return {};
    _occupyAttackPoint();
    return updateMovement();
}

void TargetShooter::onLostAttackPoint(LostAttackPointReason) {
    if (!trySeekAttackPoint(_curTarget, {}, true)) gotoAlert();
}

// ---- shooting

void TargetShooter::fireAll(std::int32_t shots) {
    for (std::int32_t i = 0; i < shots; i++) fire();
}

bool TargetShooter::turnAndFire(SFix dt) {
    if (!verifyCurTarget()) return false;
    rotateTowardsTarget(_curTarget, dt);
    // Until he faces the target, the attack's time stands still.
    if (!isFacingTarget(*_curTarget)) return false;
    const AttackUpdateRes res = _updateAttackCustom(dt, true);
    fireAll(res.numAttacks);
    return res.activeAttackFinished;
}

bool TargetShooter::fire(BaseTarget& target) {
    const TargetAttackDef* attack = getActiveAttack();
    // With hitChance 0.7 a roll of 0.7 still hits and 0.71 misses. The roll comes first because
    // the bullet's aim depends on it.
    const bool shouldHit = shooterManager.random.fixValue() <= attack->hitChance;
    const bool hasFlown = !attack->bulletID.isNull() && trySpawnAttackBullet(*attack, shouldHit, target);
    // A bullet carries the damage itself; dealing it here as well would count it twice.
    if (!hasFlown && shouldHit)
        target.Attack({.damage = getAttackDamage(attack), .damageType = attack->damageType, .attacker = this});
    playSoundFromPool("attack");
    return shouldHit;
}

bool TargetShooter::trySpawnAttackBullet(const TargetAttackDef& attack, bool shouldHit, BaseTarget& target) {
    const auto* def = shooterManager.defs->bullets.find(attack.bulletID);
    // Makes fire fall back to direct damage.
    if (!def) return false;
    // Without a bone name, or when the bone is not found, the bullet starts at his centre.
    const SceneObject* muzzle = attack.bulletBoneSpawnID.empty() ? nullptr : getBone(attack.bulletBoneSpawnID);
    const Vector3 start = muzzle ? muzzle->position() : Vector3(getCenterPosition());
    const Vector3 end = aimAt(start, target, shouldHit);
    const auto data = std::make_shared<BulletData>();
    data->InitFromTarget({start, (end - start).normalized()}, targetDef.get(), this);
    data->damage = getAttackDamage(&attack);
    data->damageType = (*def)->damageType;
    const auto bullet = std::make_shared<Bullet>(shooterManager, data, *def);
    bullet->MakeVisual(&target, end, shouldHit);
    shooterManager.addBullet(bullet);
    return true;
}

// Beside the head, when it misses, and on to whatever stands behind.
Vector3 TargetShooter::aimAt(const Vector3& startPos, BaseTarget& target, bool shouldHit) {
    constexpr float kFar = 1000;
    constexpr std::uint32_t kInTheWay = 0xfe1fffff; // no targets, no weapon in hand
    ShooterRandom& random = shooterManager.random;
    const Vector3 head(target.getHeadPosition());
    float x = random.fRange(targetDef->fireOffsetX);
    const float y = random.fRange(targetDef->fireOffsetY);
    if (!shouldHit) {
        const bool isRight = random.valueF() > 0.5f;
        // Replaces the sideways offset while the height offset stays. With radius 0.5 and
        // missedFireOffsetX 1, the shot passes 0.5 to 1.5 to one side of the head.
        const float beside = random.fRange(target.getRadius(), target.getRadius() + targetDef->missedFireOffsetX);
        x = isRight ? beside : -beside;
    }
    const Quaternion facing = Quaternion::look(head - startPos);
    // The offsets are turned along the line of fire, so x is sideways and y upwards as seen from
    // the start.
    const Vector3 aim = head + facing * Vector3::right * x + facing * Vector3::up * y;
    if (shouldHit) return aim;
    // If nothing stands within kFar, the point beside the head is the end.
    const auto wall = Physics::castRay({startPos, (aim - startPos).normalized()}, kFar, kInTheWay);
    return wall ? wall->point : aim;
}

void TargetShooter::initAbility(const TargetAttackDef* attack, STimer& abilityTimer) {
    // Icon and toast are announced once; later calls skip this block and go straight to the timer.
    // Without icon info or an ability the timer is left alone.
    if (!_hasAbilityIcon) {
        if (!alertIconInfo || targetDef->ability == TargetAbility::None) return;
        shooterManager.addEvent(std::make_shared<SEventSpawnAlertIcon>(this, alertIconInfo));
        shooterManager.addEvent(std::make_shared<SEventSpawnToastAlert>(this, alertIconInfo->toastDuration));
        abilityTimer.reset();
        abilityTimer.pauseBeforeComplete = true; // the attack itself completes it
        _hasAbilityIcon = true;
    }
    // Without an attack the timer keeps the time it had.
    if (attack) abilityTimer.reset(getAbilityAttackPrepareDuration(*attack));
}

} // namespace ZOL
