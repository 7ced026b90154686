/*
 * Flies one shot from launch to impact and deals its damage. create resets the record, takes what
 * it needs from the shooter's class and plans the flight; updateFrame then advances it one frame
 * per call until it returns true. The plan sets _totalTime and _vel, move turns them into _curPos,
 * and the impact comes when _curT reaches _totalTime or, for colliding shots, on an earlier touch.
 * Spells spawn a unit there instead of striking. Shooter and target are held by id and looked up
 * when needed, because either may be gone before the shot lands.
 */
#include "battle/units/Projectile.h"

#include "battle/sim/BattleState.h"
#include "battle/sim/BattleUnit.h"
#include "battle/sim/BattleUnitFactory.h"
#include "battle/sim/KnockBack.h"
#include "battle/sim/ParticleState.h"
#include "battle/sim/VerifyRecord.h"
#include "defs/BattleTiming.h"
#include "defs/UnitDefs.h"

namespace ZOLBattle {

// ---- launch

void Projectile::create(BattleState& bstate, std::int32_t projID, std::int64_t startFrame, FPVec3 s, const FPVec3& e,
                        Fix64 atkDmg, std::shared_ptr<const UnitClass> parentUnitClass, std::uint32_t attackerFlags,
                        std::int32_t parentUnitID, std::int32_t tgtID, bool doContextAttack, bool checkElevBonus,
                        bool doFireFX) {
    *this = {}; // the record may have flown before
    // Refers to the class itself, so it stays good after the shared pointer is moved into
    // _parentUnitClass below.
    const UnitClass& uc = *parentUnitClass;
    _projID = projID;
    _startFrame = startFrame;
    _parentUnitID = parentUnitID;
    _parentAttackerFlags = attackerFlags;
    _tgtID = tgtID;
    _parentUnitClass = std::move(parentUnitClass);
    _doContextAttack = doContextAttack;
    // Points into the class, which _parentUnitClass keeps alive.
    _projParams = &uc.projParams.value();
    _aoeRadius = uc.mainAttack().aoeRadius;
    _attackDmg = atkDmg;
    if (checkElevBonus) _flags |= kFlags_CheckElevBonus;
    if (uc.armorPen) _flags |= kFlags_ArmorPen;
    if (uc.abilityType == UnitClass::kAbilityType_ProjSpell) _flags |= kFlags_IsSpell;

    if (_projParams->flags & ProjectileParams::kFlag_FireOffset) {
        if (const BattleUnit* shooter = bstate._unitFactory->getUnit(parentUnitID)) {
            const FPVec3& forward = shooter->_facing;
            // Facing (0, 0, 1) gives right (1, 0, 0), so an offset of (2, 1, 3) moves the start 2
            // sideways, 1 up and 3 ahead. Without the shooter the start stays as given.
            const FPVec3 right(forward.z, Fix64::Zero, -forward.x);
            const FPVec3& offset = _projParams->fireOffset;
            s.MulAdd(forward, offset.z);
            s.MulAdd(right, offset.x);
            s.y += offset.y;
        }
    }
    _startPos = _curPos = s;
    _endPos = e;

    if (uc.trailEffect)
        _trailEffectID =
            bstate.addParticleElem(uc.trailEffect, s, ParticleElem::kFlag_HasDir | ParticleElem::kFlag_ManualLifetime);
    if (doFireFX && uc.mainAttack().effectFire) bstate.addParticleElem(uc.mainAttack().effectFire, s, 0);
    // Must come last: it reads both positions and the parameters, and adds to _flags.
    planFlight();
}

void Projectile::planFlight() {
    FPVec3 way = _endPos;
    way.Sub(_startPos);
    // Only the level distance counts, so a shot aimed straight up or down is lobbed, like one
    // without speed.
    const Fix64 length = _projParams->speed > Fix64::Zero ? way.Magnitude2D() : Fix64::Zero;
    if (length <= Fix64::Zero) {
        planLob(way);
        return;
    }
    _flags |= kFlags_Moving;
    _totalTime = length / _projParams->speed;
    _vel = way;
    _vel.Mul(Fix64::One / _totalTime);
    if (_projParams->flags & ProjectileParams::kFlag_Arc) {
        _vel.y = Fix64::Zero;
        _heightDiff = way.y;
        // Longer flights bulge higher: 2 seconds at an arc of 3 rise 6 above the straight line at
        // the middle.
        _arcFactor = _totalTime * _projParams->arc;
        _rTotalTime = Fix64::One / _totalTime;
    } else {
        // Solves way.y = v * T + kHalfAccelY * T² for v. If kHalfAccelY were −5, a level shot of 2
        // seconds would start at 10, as 10 * 2 − 5 * 4 = 0.
        _vel.y = way.y / _totalTime - kHalfAccelY * _totalTime; // reaches the end's height in time
    }
}

// Thrown up with a given speed, or the least that reaches the end's height. Without one it strikes at once.
void Projectile::planLob(const FPVec3& way) {
    Fix64 up = _projParams->initVelY;
    if (up == Fix64::Zero) return;
    // The term 4ac of the quadratic that gives the time at the end's height. If kHalfAccelY were
    // −5, up 20 and the end 15 higher, c would be 300 and the discriminant 400 − 300 = 100.
    const Fix64 c = Fix64::Four * kHalfAccelY * (_startPos.y - _endPos.y);
    Fix64 discriminant = Fix64::Sq(up) - c;
    // Too slow to get that high. At the square root of c the discriminant is zero, so the top of
    // the throw touches the end's height: about 17.3 for a c of 300.
    if (discriminant < Fix64::Zero) {
        up = Fix64::Sqrt(Fix64::Abs(c));
        discriminant = Fix64::Zero;
    }
    _flags |= kFlags_Moving;
    _vel = {way.x, up, way.z};
    const Fix64 root = Fix64::Sqrt(discriminant);
    const Fix64 g = Fix64::Two * kHalfAccelY;
    // The later crossing counts, on the way down. With up 20, root 10 and g −10 the two times are
    // 1 and 3, and 3 is taken.
    _totalTime = Fix64::Max((root - up) / g, (-root - up) / g);
    // Until here x and z hold the whole way; dividing by the time turns them into a speed. The
    // check avoids dividing by zero.
    if (_totalTime > Fix64::Zero) _vel.Mul2D(Fix64::One / _totalTime);
}

// ---- flight

bool Projectile::updateFrame(BattleState& bstate) {
    _curT += BattleTiming::kFrameTime;
    if (_flags & kFlags_Moving) move();
    if (ParticleElem* trail = _trailEffectID > 0 ? bstate._particleState->getElem(_trailEffectID) : nullptr) {
        trail->_pos = _curPos;
        trail->_dir = _vel;
        trail->_dir.Normalize();
        trail->_dirty = true;
    }
    // Arrival is tested first, so a shot whose time is up gets the final hit and not the test for
    // a touch in flight.
    if (_curT >= _totalTime) {
        _onHit(bstate);
    } else {
        const bool strikesInFlight =
            (_projParams->flags & ProjectileParams::kFlag_Collide) && !(_flags & kFlags_IsSpell);
        if (!strikesInFlight || !_checkHitCollision(bstate, false)) return false;
    }
    _playImpactEffect(bstate);
    return true;
}

void Projectile::move() {
    if (!(_projParams->flags & ProjectileParams::kFlag_Arc)) {
        _vel.y += kAccelY * BattleTiming::kFrameTime;
        _curPos.MulAdd(_vel, BattleTiming::kFrameTime);
        return;
    }
    // Stops the last step from overshooting the end. updateFrame still sees the arrival, as it
    // also accepts equality.
    _curT = Fix64::Min(_curT, _totalTime);
    const Fix64 t = _curT * _rTotalTime;
    // A parabola over the flight: 0 at both ends, 0.75 at t 0.25 and 1 in the middle.
    const Fix64 bulge = Fix64::Abs(Fix64::One - Fix64::Sq(Fix64::One - Fix64::Two * t));
    const Fix64 before = _curPos.y;
    _curPos.x = _startPos.x + _vel.x * _curT;
    _curPos.y = _startPos.y + (bulge * _arcFactor + _heightDiff * t);
    _curPos.z = _startPos.z + _vel.z * _curT;
    _vel.y = (_curPos.y - before) * BattleTiming::kRFrameTime; // as it climbs or falls now
}

// ---- impact

Fix64 Projectile::getTargetRadius() const {
    // A class with hasContextAttack must have at least one entry in contextAtkDefs, as front() of
    // an empty list is undefined.
    return _parentUnitClass->hasContextAttack ? _parentUnitClass->contextAtkDefs.front().radius : _aoeRadius;
}

// The attacker is null once the shooter is gone, so its id, class and side are passed as they were
// at launch. The class pointer is borrowed from this projectile. Callers add knock-back and other
// extras themselves.
AttackUtil::Hit Projectile::makeHit(const BattleState& bstate) const {
    return {
        .attacker = bstate._unitFactory->getUnit(_parentUnitID),
        .attackerID = _parentUnitID,
        .attackerClass = _parentUnitClass.get(),
        .attackerFlags = _parentAttackerFlags,
        .dmg = _attackDmg,
        .dmgHealthRatio = _parentUnitClass->mainAttack().attackHealthPercent,
        .armorPen = (_flags & kFlags_ArmorPen) != 0,
        .checkElevBonus = (_flags & kFlags_CheckElevBonus) != 0,
    };
}

void Projectile::_onHit(BattleState& bstate) {
    if (_flags & kFlags_IsSpell) {
        _spawnSpellUnit(bstate);
        return;
    }
    // Comes before the lookup of the target, so it doesn't depend on the target still being there.
    _doContextualAttack(bstate);
    if (_projParams->flags & (ProjectileParams::kFlag_Collide | ProjectileParams::kFlag_CollideImpact)) {
        _checkHitCollision(bstate, true);
        return;
    }
    BattleUnit* target = _tgtID >= 1 ? bstate._unitFactory->getUnit(_tgtID) : nullptr;
    if (!target) return;
    const UnitClass& uc = *_parentUnitClass;
    std::unique_ptr<KnockBack> knockBack;
    if (const auto& def = uc.mainAttack().knockBack)
        knockBack = bstate.createKnockBackCheckCharge(_attackDmg, _curPos, uc, *def);
    AttackUtil::Hit hit = makeHit(bstate);
    hit.knockBack = knockBack.get();
    hit.statBuf = &uc.statBuf;
    AttackUtil::doSingle(bstate, hit, *target);
    // Only after the attack, because hit.knockBack is a bare pointer to this object.
    bstate.freeKnockBackParam(std::move(knockBack));
}

// Whether it struck anyone. In flight it must touch an enemy first.
bool Projectile::_checkHitCollision(BattleState& bstate, bool finalHit) {
    // Without a radius nothing can be touched, not even by the final hit.
    if (_aoeRadius <= Fix64::Zero) return false;
    const UnitClass& uc = *_parentUnitClass;
    std::unique_ptr<KnockBack> knockBack;
    if (const auto& def = uc.mainAttack().knockBack)
        knockBack = bstate.createKnockBackCheckCharge(_attackDmg, _curPos, uc, *def);
    AttackUtil::Hit hit = makeHit(bstate);
    hit.dmgComplement = uc.mainAttack().fpFriendlyDmg;
    hit.knockBack = knockBack.get();
    std::int32_t struck = 0;
    if (finalHit) {
        const std::uint32_t enemies = BattleUnit::getEnemyFlags(_parentAttackerFlags);
        struck = AttackUtil::doAOE(bstate, hit, enemies, _curPos, _aoeRadius);
    } else {
        struck = AttackUtil::doProjAOE(bstate, hit, _curPos, _aoeRadius);
        // For the final hit _onHit has already made this attack; doing it there too would strike
        // twice.
        if (struck > 0) _doContextualAttack(bstate);
    }
    bstate.freeKnockBackParam(std::move(knockBack));
    return struck > 0;
}

void Projectile::_doContextualAttack(BattleState& bstate) {
    const UnitClass& uc = *_parentUnitClass;
    // Both the launch and the class must ask for it.
    if (!_doContextAttack || !uc.hasContextAttack) return;
    std::unique_ptr<KnockBack> knockBack;
    // Worked out from the context attack's own damage, not from _attackDmg.
    if (const auto& def = uc.mainAttack().knockBack)
        knockBack = bstate.createKnockBackCheckCharge(uc.contextAtkDefs.front().damage, _curPos, uc, *def);
    AttackUtil::Hit hit = makeHit(bstate);
    hit.knockBack = knockBack.get();
    const std::uint32_t enemies = BattleUnit::getEnemyFlags(_parentAttackerFlags);
    addTracers(bstate, AttackUtil::doContextAttack(bstate, hit, enemies, _curPos));
    bstate.freeKnockBackParam(std::move(knockBack));
}

// From the shooter to its target and the first two others.
void Projectile::addTracers(BattleState& bstate, const AttackUtil::Units& struck) const {
    constexpr std::size_t kMostStruck = 2;
    const auto& tracers = _parentUnitClass->mainAttack().effectTracerArr;
    const BattleUnit* shooter = bstate._unitFactory->getUnit(_parentUnitID);
    if (tracers.empty() || struck.empty() || !shooter) return;

    const BattleUnit* target = bstate._unitFactory->getUnit(_tgtID);
    std::vector<std::int32_t> ids;
    if (target) ids.push_back(_tgtID);
    for (std::size_t i = 0; i < std::min(struck.size(), kMostStruck); ++i) ids.push_back(struck[i]->_idkey);

    FPVec3 dir = shooter->_pos;
    // Runs from the target back to the shooter. If the target is gone, the first unit struck
    // stands in; the check above ensures there is one.
    dir.Sub((target ? target : struck.front())->_pos);
    dir.y = Fix64::Zero;
    dir.Normalize2D();
    for (const EffectRef& tracer : tracers) {
        std::int32_t flags =
            ParticleElem::kFlag_HasDir | ParticleElem::kFlag_HasMultiTargets | ParticleElem::kFlag_ResetEffects;
        if (!tracer->bone.isNull()) flags |= ParticleElem::kFlag_UseUnitBone;
        bstate._particleState->addElem(tracer, _parentUnitID, shooter->_pos, dir, bstate._curFrame, ids, flags);
    }
}

// The spell's own AI does the rest.
void Projectile::_spawnSpellUnit(BattleState& bstate) const {
    // The new unit is of the class that fired the shot and on the same side, placed where the
    // flight ended.
    bstate.createUnits(-1, -1, _parentAttackerFlags, _curPos, 0, 0, _parentUnitClass, 1, {}, true,
                       ASObject::make({{"projSpell", 1}}));
}

void Projectile::_playImpactEffect(BattleState& bstate) {
    if (_parentUnitClass->effectImpact) bstate.addParticleElem(_parentUnitClass->effectImpact, _curPos, 0);
    _clearTrailEffect(bstate);
}

void Projectile::_clearTrailEffect(BattleState& bstate) {
    ParticleElem* trail = _trailEffectID >= 1 ? bstate._particleState->getElem(_trailEffectID) : nullptr;
    if (!trail) return;
    // Seconds into frames: at 30 frames a second, a timeout of 0.5 would be 15 frames.
    const Fix64 rest = bstate._dataSet->unitDefs->unitCommon->clearEffectTimeout * BattleTiming::kRFrameTime;
    trail->_flags |= ParticleElem::kFlag_DelayDestroy;
    trail->_endFrame = bstate._curFrame + static_cast<std::int64_t>(rest);
    trail->_dirty = true;
    // Forgetting the id makes a second call do nothing.
    _trailEffectID = 0;
}

// ---- records

void Projectile::WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const Projectile* given, bool write) {
    const VerifyRecord verify(b1, b2, given, write);
    const Projectile* v = verify.v;
    // With no projectile the id is written as 0. It is widened to 64 bits, which is part of the
    // record's layout.
    verify.value(std::int64_t{v ? v->_projID : 0});
    verify.fields<&Projectile::_parentUnitID, &Projectile::_parentAttackerFlags, &Projectile::_tgtID>();
    // A projectile given here must have been through create, since its class is read without a
    // check.
    UnitClassIdentifier::WriteVerifyBytes(b1, b2, v ? &v->_parentUnitClass->id : nullptr, write);
    // The order of the fields is the order in the record; changing it changes the bytes.
    verify.fields<&Projectile::_aoeRadius, &Projectile::_attackDmg, &Projectile::_flags, &Projectile::_curPos,
                  &Projectile::_endPos, &Projectile::_vel, &Projectile::_curT, &Projectile::_totalTime,
                  &Projectile::_startFrame, &Projectile::_trailEffectID, &Projectile::_rTotalTime,
                  &Projectile::_heightDiff, &Projectile::_arcFactor, &Projectile::_startPos,
                  &Projectile::_doContextAttack>();
}

// Makes a new node per call, so earlier frames keep their own position and velocity.
std::shared_ptr<ReplayNodeFrame_Proj> Projectile::onDbgReplayRecordFrame(BattleState& /*bstate*/) const {
    auto node = std::make_shared<ReplayNodeFrame_Proj>();
    node->id = _projID;
    node->pos.set(_curPos);
    node->vel.set(_vel);
    return node;
}

} // namespace ZOLBattle
