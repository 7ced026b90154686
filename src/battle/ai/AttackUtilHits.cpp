// How the damage of an attack reaches those whom it hits.
#include "battle/ai/AttackUtil.h"
#include "battle/sim/BattleState.h"
#include "battle/sim/BattleUnit.h"
#include "battle/sim/BattleUnitFactory.h"
#include "battle/sim/KnockBack.h"
#include "battle/sim/UnitHash.h"
#include "defs/BattleTiming.h"

namespace ZOLBattle {

namespace {

// The sides hit with dmgComplement: those in the side mask that enemyFlags doesn't name, which can
// include the attacker's own. Zero complement damage gives 0, and then these sides aren't even
// searched for.
std::uint32_t complementOf(const AttackUtil::Hit& hit, std::uint32_t enemyFlags) {
    return hit.dmgComplement == Fix64::Zero ? 0 : ~enemyFlags & BattleUnit::Flag_AttackSideMask;
}

bool isWithin(const BattleUnit& u, const FPVec3& pos, Fix64 radius) {
    return FPVec3::DistanceSq2D(u._pos, pos) <= Fix64::Sq(radius + u._unitClass->radius);
}

// A structure whose distance the search has noted. Exactly at the edge it isn't hit, unlike other units.
bool isStructureWithin(const BattleUnit& s, const FPVec3& pos, Fix64 radius) {
    // _tmpVal must be the squared distance to this same pos. A non-uniform footprint has to pass
    // both tests, so a corner that sticks out beyond the class radius isn't enough by itself.
    return s._tmpVal < Fix64::Sq(radius + s._unitClass->radius) &&
           (!s._unitClass->nonUniformFootprint ||
            AttackUtil::collideCircleAABB2D(pos, radius, s._pos, s._rotFootprintHalfW, s._rotFootprintHalfH));
}

// Whether the shape meets one of the cells on which the unit stands.
template<class Collides>
bool meetsFootprint(const BattleState& bstate, const BattleUnit& u, const Collides& collides) {
    // Each cell is tested as a circle around its centre. 0.6 lies between half a cell's side, 0.5,
    // and half its diagonal, about 0.71, so the circle bulges over the sides but leaves out the
    // corners.
    constexpr Fix64 kCellRadius = Fix64::FromRaw(2576980480); // 0.6
    const UnitClass& uc = *u._unitClass;
    const bool turned = u._initVisRot & 2;
    const std::int32_t sizeX = turned ? uc.footprintH : uc.footprintW;
    const std::int32_t sizeZ = turned ? uc.footprintW : uc.footprintH;
    // The upper bounds are exclusive: a size of 3 at x = 10.5 gives x0 = 10 - 1 = 9 and x1 = 12,
    // thus cells 9, 10 and 11.
    std::int32_t x0 = static_cast<std::int32_t>(u._pos.x) - (sizeX >> 1), x1 = x0 + sizeX;
    std::int32_t z0 = static_cast<std::int32_t>(u._pos.z) - (sizeZ >> 1), z1 = z0 + sizeZ;
    bstate._clipCoordsInclusive(x0, z0, x1, z1);
    for (std::int32_t z = z0; z < z1; ++z) {
        for (std::int32_t x = x0; x < x1; ++x) {
            if (collides(FPVec3(Fix64(x) + Fix64::Half, Fix64::Zero, Fix64(z) + Fix64::Half), kCellRadius)) return true;
        }
    }
    return false;
}

} // namespace

// The hit borrows pointers to the attacker and to its class's statBuf, so it must not outlive
// them. With dmgComplement left at zero, only the sides aimed at are hit.
AttackUtil::Hit AttackUtil::hitOf(BattleUnit& attacker) {
    const UnitClass& uc = *attacker._unitClass;
    return {.attacker = &attacker,
            .attackerID = attacker._idkey,
            .attackerClass = &uc,
            .attackerFlags = attacker.getAttackerFlags(),
            .armorPen = uc.armorPen,
            .statBuf = &uc.statBuf};
}

AttackUtil::Hit AttackUtil::mainHitOf(BattleState& bstate, BattleUnit& attacker) {
    const AttackDef& attack = attacker._unitClass->mainAttack();
    Hit hit = hitOf(attacker);
    // Set only when the attack has friendly damage; otherwise it stays zero and the other sides
    // are spared. The critical draw belongs to the main damage below, not to this one.
    if (attack.fpFriendlyDmg != Fix64::Zero) hit.dmgComplement = attacker.calcCurDamage(bstate, attack.fpFriendlyDmg);
    bool isCrit = false;
    hit.dmg = attacker.calcCurDamage(bstate, attack.fpAttack, true, isCrit);
    hit.dmgHealthRatio = attack.attackHealthPercent;
    return hit;
}

// Draws a random number when the attack may stun.
AttackUtil::Lasting AttackUtil::_calcStatBuf(BattleState& bstate, const Hit& hit) {
    const StatBuf* buf = hit.statBuf;
    // Effects are booked under the attacker's id, so a hit without a valid one leaves none. This
    // return comes before the stun draw and uses up no random number.
    if (!buf || hit.attackerID < 1 || !buf->hasAttackEffects) return {};
    std::uint32_t flags = buf->statMultFlags;
    // With a chance of 0.25 a draw of 0.6 removes the stun, while 0.1 or exactly 0.25 keeps it.
    // There is one draw per hit, so its targets share the outcome; the other flags stay.
    if ((flags & StatMult::Flag_Stun) && buf->stunChance < bstate._random.nextFPFloat()) flags &= ~StatMult::Flag_Stun;
    const auto frames = static_cast<std::int64_t>(buf->statModTime * BattleTiming::kRFrameTime);
    return {buf, flags, bstate._curFrame + frames};
}

// Units of a complement side take dmgComplement and no share of their health; others take dmg plus
// the share. With dmg 100 and dmgComplement 30, an enemy starts from 100 and a bystander from 30,
// before class modifiers. Passing 0 as complementFlags treats the target as aimed at.
void AttackUtil::damage(BattleState& bstate, const Hit& hit, std::uint32_t complementFlags, BattleUnit& u) {
    const bool aimedAt = !u.checkAnyFlag(complementFlags);
    const Fix64 dmg =
        BattleUnit::calcModifiedDamage(hit.attackerClass, *u._unitClass, aimedAt ? hit.dmgHealthRatio : Fix64::Zero,
                                       aimedAt ? hit.dmg : hit.dmgComplement);
    u.doDamage(bstate, hit.attacker, hit.attackerID, hit.attackerFlags, dmg, hit.armorPen, hit.knockBack,
               hit.checkElevBonus);
}

void AttackUtil::affect(BattleState& bstate, const Hit& hit, const Lasting& lasting, std::uint32_t complementFlags,
                        BattleUnit& u) {
    // Lasting effects reach only the sides aimed at, even when the others take damage.
    if (!lasting.buf || u.checkAnyFlag(complementFlags)) return;
    const StatBuf& buf = *lasting.buf;
    const std::int32_t id = hit.attackerID;
    if (buf.hasCritChanceBonus) u.addCritChanceBonus(bstate, id, buf.critChanceBonus, lasting.endFrame);
    if (buf.hasAtkSpdStatMult)
        u.addAttackSpdMult(bstate, id, buf.atkSpdMult, buf.statModTime, lasting.endFrame, lasting.multFlags);
    if (buf.hasMoveSpdStatMult)
        u.addMoveSpdMult(bstate, id, buf.moveSpdMult, buf.statModTime, lasting.endFrame, lasting.multFlags);
    if (buf.hasAutoAffectAttack)
        u.addAutoAttack(bstate, id, hit.attackerFlags, buf.autoAffectAttack, buf.autoAffectTime,
                        buf.autoAffectAttackSpd, buf.autoAffectFX);
}

void AttackUtil::doSingle(BattleState& bstate, const Hit& hit, BattleUnit& target) {
    // The damage comes before the stun draw here, whereas doMultiple draws first. Keep each order,
    // since the draws come from the battle's shared random sequence.
    if (hit.dmg != Fix64::Zero) damage(bstate, hit, 0, target);
    affect(bstate, hit, _calcStatBuf(bstate, hit), 0, target);
}

std::int32_t AttackUtil::doMultiple(BattleState& bstate, const Hit& hit, std::span<BattleUnit* const> targets) {
    // Worked out once, before the loop, so the targets share one stun result and one end frame.
    const Lasting lasting = _calcStatBuf(bstate, hit);
    for (BattleUnit* target : targets) {
        if (hit.dmg != Fix64::Zero) damage(bstate, hit, 0, *target);
        affect(bstate, hit, lasting, 0, *target);
    }
    return static_cast<std::int32_t>(targets.size());
}

// The living units of these sides on the grid within so many cells, each once, unless the scratch set has it already.
template<class Visit>
void AttackUtil::visitGridUnits(BattleState& bstate, const FPVec3& pos, std::int32_t cells, std::uint32_t sides,
                                const Visit& visit) {
    const auto cx = static_cast<std::int32_t>(pos.x), cz = static_cast<std::int32_t>(pos.z);
    std::int32_t x0 = cx - cells, z0 = cz - cells, x1 = cx + cells, z1 = cz + cells;
    bstate._clipCoordsInclusive(x0, z0, x1, z1);
    // Columns are walked one after another, x outside and z inside. This fixes the order in which
    // units are visited, and with it the order of strikes.
    for (std::int32_t x = x0; x < x1; ++x) {
        for (std::int32_t z = z0; z < z1; ++z) {
            const std::int32_t id = bstate._squadGrid(x, z).flags & GridNode::kGridFlagMask_UnitID;
            // Id 0 is an empty cell. A unit that covers several cells is visited at the first one
            // only, since add fails afterwards. The caller must clear the set beforehand, or leave
            // in it the units that are to be skipped.
            if (id == 0 || !bstate._tmpHashIntSet.add(id)) continue;
            BattleUnit* u = bstate._unitFactory->getUnit(id);
            if (u && !u->checkAnyFlag(BattleUnit::Flag_Dead) && u->checkAnyFlag(sides)) visit(*u);
        }
    }
}

// ---- circles

std::int32_t AttackUtil::doAOE(BattleState& bstate, const Hit& hit, std::uint32_t enemyFlags, const FPVec3& attackPos,
                               Fix64 aoeRadius) {
    const std::uint32_t complementFlags = complementOf(hit, enemyFlags);
    const std::uint32_t sides = enemyFlags | complementFlags;
    const Lasting lasting = _calcStatBuf(bstate, hit);
    std::int32_t struck = 0;
    const auto strike = [&](BattleUnit& u) {
        // Zero dmg skips the damage call altogether, for complement sides too, but lasting effects
        // still apply. An attack can thus slow its targets without hurting them.
        if (hit.dmg != Fix64::Zero) damage(bstate, hit, complementFlags, u);
        affect(bstate, hit, lasting, complementFlags, u);
        struck++;
    };

    UnitHash& hash = *bstate._unitFactory->_unitHash;
    bstate._tmpHashIntSet.clear();
    for (BattleUnit* u : hash.findUnits(attackPos, aoeRadius)) {
        // The id joins the set before the distance is tested. A unit found here but out of reach
        // is therefore also skipped by the grid pass and doesn't get a second chance under the
        // structures' rule.
        if (u->checkAnyFlag(sides) && bstate._tmpHashIntSet.add(u->_idkey) && isWithin(*u, attackPos, aoeRadius))
            strike(*u);
    }
    // All are found before the first is struck, which may change the grid.
    UnitHash::Units structures = hash.newList();
    // The radius is cut to whole cells and one is added, so 2.5 searches 3 cells each way. The
    // exact test follows in the loop below.
    visitGridUnits(bstate, attackPos, static_cast<std::int32_t>(aoeRadius) + 1, sides, [&](BattleUnit& s) {
        s._tmpVal = FPVec3::DistanceSq2D(s._pos, attackPos);
        structures.add(&s);
    });
    for (BattleUnit* s : structures) {
        if (isStructureWithin(*s, attackPos, aoeRadius)) strike(*s);
    }
    return struck;
}

// Works in two passes: the first only looks for an enemy that is touched, the second strikes
// everyone in the radius. Without contact nothing is harmed and the result is 0. Unlike doAOE it
// leaves no lasting effects.
std::int32_t AttackUtil::doProjAOE(BattleState& bstate, const Hit& hit, const FPVec3& attackPos, Fix64 aoeRadius) {
    const std::uint32_t enemyFlags = BattleUnit::getEnemyFlags(hit.attackerFlags);
    const std::uint32_t complementFlags = complementOf(hit, enemyFlags);
    UnitHash& hash = *bstate._unitFactory->_unitHash;
    const UnitHash::Units units = hash.findUnits(attackPos, aoeRadius);

    bool touches = false;
    bstate._tmpHashIntSet.clear();
    for (BattleUnit* u : units) {
        if (!u->checkAnyFlag(enemyFlags) || !bstate._tmpHashIntSet.add(u->_idkey)) continue;
        u->_tmpVal = FPVec3::DistanceSq2D(u->_pos, attackPos);
        // Contact is measured against the unit's own radius, without aoeRadius. For a radius of
        // 0.5, a distance of 0.4 touches (0.16 <= 0.25) and 0.6 doesn't, though such a unit may
        // still be caught by a burst that another one sets off.
        touches = touches || u->_tmpVal <= Fix64::Sq(u->_unitClass->radius);
    }
    UnitHash::Units structures = hash.newList();
    visitGridUnits(bstate, attackPos, static_cast<std::int32_t>(aoeRadius) + 1, enemyFlags | complementFlags,
                   [&](BattleUnit& s) {
                       s._tmpVal = FPVec3::DistanceSq2D(s._pos, attackPos);
                       structures.add(&s);
                       // Structures of complement sides are listed, so a burst can hit them, but
                       // they never set it off. After the first contact no further test is needed.
                       if (touches || s.checkAnyFlag(complementFlags)) return;
                       touches = s._unitClass->nonUniformFootprint
                                     ? pointInAABB2D(attackPos, s._pos, s._rotFootprintHalfW, s._rotFootprintHalfH)
                                     : s._tmpVal < Fix64::Sq(s._unitClass->radius);
                   });
    if (!touches) return 0;

    std::int32_t struck = 0;
    const auto strike = [&](BattleUnit& u) {
        damage(bstate, hit, complementFlags, u);
        struck++;
    };
    // The first pass left the enemies' ids in the set. Without this clearing, add would fail for
    // them and they would escape the burst.
    bstate._tmpHashIntSet.clear();
    for (BattleUnit* u : units) {
        if (u->checkAnyFlag(enemyFlags | complementFlags) && bstate._tmpHashIntSet.add(u->_idkey) &&
            isWithin(*u, attackPos, aoeRadius))
            strike(*u);
    }
    for (BattleUnit* s : structures) {
        if (isStructureWithin(*s, attackPos, aoeRadius)) strike(*s);
    }
    return struck;
}

// ---- capsules and cones

// `collides` tells whether a circle meets the shape, which reaches `length` from `pos`.
template<class Collides>
std::int32_t AttackUtil::strikeShape(BattleState& bstate, const Hit& hit, std::uint32_t enemyFlags, const FPVec3& pos,
                                     Fix64 length, const Collides& collides) {
    const std::uint32_t complementFlags = complementOf(hit, enemyFlags);
    const std::uint32_t sides = enemyFlags | complementFlags;
    const Lasting lasting = _calcStatBuf(bstate, hit);
    std::int32_t struck = 0;
    const auto strike = [&](BattleUnit& u) {
        damage(bstate, hit, complementFlags, u);
        affect(bstate, hit, lasting, complementFlags, u);
        struck++;
    };

    bstate._tmpHashIntSet.clear();
    // A unit whose centre lies beyond the shape can still reach into it with its own radius. The
    // extra One finds such units up to a radius of 1.
    for (BattleUnit* u : bstate._unitFactory->_unitHash->findUnits(pos, length + Fix64::One)) {
        if (u->checkAnyFlag(sides) && bstate._tmpHashIntSet.add(u->_idkey) && collides(u->_pos, u->_unitClass->radius))
            strike(*u);
    }
    visitGridUnits(bstate, pos, static_cast<std::int32_t>(length) + 1, sides, [&](BattleUnit& g) {
        // A non-uniform footprint is tested cell by cell, as one circle would fit it badly. Units
        // that the hash search has already seen don't come up here again, whether they were hit or
        // not.
        const bool isHit = g._unitClass->nonUniformFootprint ? meetsFootprint(bstate, g, collides)
                                                             : collides(g._pos, g._unitClass->radius);
        if (isHit) strike(g);
    });
    return struck;
}

std::int32_t AttackUtil::doCapsuleAOE(BattleState& bstate, const Hit& hit, std::uint32_t enemyFlags, bool checkCapsEnd,
                                      const Capsule& capsule) {
    // The round end reaches past p2 by the radius, so a length of 6 and a radius of 1 need a
    // search of 7. The search goes all around p1; the collision test then drops what lies behind
    // or beside.
    return strikeShape(
        bstate, hit, enemyFlags, capsule.p1, capsule.len + capsule.radius, [&](const FPVec3& circleP, Fix64 circleR) {
            return collideCircleCapsule2D(circleP, circleR, capsule.p1, capsule.p2, capsule.radius, checkCapsEnd);
        });
}

std::int32_t AttackUtil::doConeAOE(BattleState& bstate, const Hit& hit, std::uint32_t enemyFlags, const FPVec3& coneP1,
                                   const FPVec3& coneDir, const ConeParam& coneParams) {
    FPVec3 dir = coneDir;
    // The cone test needs a unit vector on the ground: (0.6, 0.8, 0) becomes (1, 0, 0). A
    // direction that is already flat is used as it is, so the caller must pass it with length 1.
    if (dir.y != Fix64::Zero) {
        dir.y = Fix64::Zero;
        dir.Normalize2D();
    }
    return strikeShape(bstate, hit, enemyFlags, coneP1, coneParams._coneLen, [&](const FPVec3& circleP, Fix64 circleR) {
        return collideConeCircle2D(circleP, circleR, coneP1, dir, coneParams);
    });
}

// Strikes enemies only, as no complement damage is set. The lasting effects are those the caller
// passes, not the class's own, and null means none.
void AttackUtil::doAttackDef(BattleState& bstate, BattleUnit& attacker, const AttackDef& atkDef,
                             const StatBuf* statBuf) {
    const UnitClass& uc = *attacker._unitClass;
    const Fix64 dmg = attacker.calcCurDamage(bstate, atkDef.fpAttack);
    std::unique_ptr<KnockBack> knockBack;
    // Needs the finished damage, so it comes after calcCurDamage. Without a knock-back in the
    // definition the pointer stays null, and the hit goes without one.
    if (atkDef.knockBack) knockBack = bstate.createKnockBackCheckCharge(dmg, attacker._pos, uc, *atkDef.knockBack);
    const Hit hit{
        .attacker = &attacker,
        .attackerID = attacker._idkey,
        .attackerClass = &uc,
        .attackerFlags = attacker.getAttackerFlags(),
        .dmg = dmg,
        .knockBack = knockBack.get(),
        .statBuf = statBuf,
    };
    doAOE(bstate, hit, BattleUnit::getEnemyFlags(hit.attackerFlags), attacker._pos, atkDef.aoeRadius);
    // The hit only borrows the knock-back, so it may be given back no earlier than after doAOE.
    bstate.freeKnockBackParam(std::move(knockBack));
    if (atkDef.effectFire) bstate.addParticleElem(atkDef.effectFire, attacker, 0);
}

} // namespace ZOLBattle
