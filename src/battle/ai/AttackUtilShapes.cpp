// Shapes on the ground: whether bodies and footprints meet the area of an attack.
#include "battle/ai/AttackUtil.h"
#include "battle/sim/BattleUnit.h"

namespace ZOLBattle {

bool AttackUtil::pointInAABB2D(const FPVec3& point, const FPVec3& p1, Fix64 halfW, Fix64 halfH) {
    return point.x >= p1.x - halfW && point.x <= p1.x + halfW && point.z >= p1.z - halfH && point.z <= p1.z + halfH;
}

bool AttackUtil::collideCircleAABB2D(const FPVec3& circleP, Fix64 circleR, const FPVec3& p1, Fix64 halfW, Fix64 halfH) {
    const auto outside = [](Fix64 v, Fix64 low, Fix64 high) {
        return v < low ? Fix64::Sq(v - low) : v > high ? Fix64::Sq(v - high) : Fix64::Zero;
    };
    const Fix64 distanceSq =
        outside(circleP.x, p1.x - halfW, p1.x + halfW) + outside(circleP.z, p1.z - halfH, p1.z + halfH);
    return distanceSq <= Fix64::Sq(circleR);
}

AttackUtil::LinePoint AttackUtil::getClosestPointOnLine2D(const FPVec3& v1, const FPVec3& v2, const FPVec3& p) {
    LinePoint closest;
    closest.line = {v2.x - v1.x, v2.y, v2.z - v1.z};
    closest.lenSq2D = closest.line.MagnitudeSq2D();
    closest.point = v1;
    if (closest.lenSq2D == Fix64::Zero) return closest;
    closest.t = ((p.x - v1.x) * closest.line.x + (p.z - v1.z) * closest.line.z) / closest.lenSq2D;
    closest.point.MulAdd2D(closest.line, closest.t);
    return closest;
}

bool AttackUtil::collideCircleCapsule2D(const FPVec3& circleP, Fix64 circleR, const FPVec3& capsP1,
                                        const FPVec3& capsP2, Fix64 capsR, bool checkCapsEnds) {
    const Fix64 reachSq = Fix64::Sq(circleR + capsR);
    if (checkCapsEnds && FPVec3::DistanceSq2D(circleP, capsP2) <= reachSq) return true;
    const LinePoint closest = getClosestPointOnLine2D(capsP1, capsP2, circleP);
    if (closest.t >= Fix64::Zero && closest.t <= Fix64::One)
        return FPVec3::DistanceSq2D(circleP, closest.point) <= reachSq;

    // Beyond one of the flat ends: over its edge or one of its corners.
    const FPVec3& end = closest.t < Fix64::Zero ? capsP1 : capsP2;
    const Fix64 circleSq = Fix64::Sq(circleR);
    if (FPVec3::DistanceSq2D(end, closest.point) <= circleSq &&
        FPVec3::DistanceSq2D(circleP, closest.point) <= Fix64::Sq(capsR))
        return true;
    const Fix64 scale = capsR / Fix64::Sqrt(closest.lenSq2D);
    const FPVec3 across(-(closest.line.z * scale), Fix64::Zero, closest.line.x * scale);
    FPVec3 left = end, right = end;
    left.Add(across);
    right.Sub(across);
    return FPVec3::DistanceSq2D(left, circleP) <= circleSq || FPVec3::DistanceSq2D(right, circleP) <= circleSq;
}

bool AttackUtil::collideConeCircle2D(const FPVec3& circleP, Fix64 circleR, const FPVec3& coneP1,
                                     const FPVec3& coneDir2D, const ConeParam& coneParams) {
    FPVec3 toCircle = circleP;
    toCircle.Sub2D(coneP1);
    const Fix64 lenSq = toCircle.MagnitudeSq2D();
    const Fix64 circleSq = Fix64::Sq(circleR);
    if (lenSq <= Fix64::Epsilon || lenSq > Fix64::Sq(coneParams._coneLen + circleR)) return false;
    if (lenSq <= circleSq) return true;
    toCircle.Mul2D(Fix64::One / Fix64::Sqrt(lenSq));
    if (FPVec3::Dot2D(toCircle, coneDir2D) >= coneParams._coneCosAngle) return true;

    const FPVec3 across(-coneDir2D.z, Fix64::Zero, coneDir2D.x);
    const FPVec3& offset = coneParams._coneArcSeg1Offset;
    FPVec3 end = coneP1;
    end.MulAdd2D(coneDir2D, offset.z);
    const auto meetsEdge = [&](const FPVec3& edgeEnd) {
        if (FPVec3::DistanceSq2D(edgeEnd, circleP) <= circleSq) return true;
        const LinePoint closest = getClosestPointOnLine2D(coneP1, edgeEnd, circleP);
        return closest.t >= Fix64::Zero && closest.t <= Fix64::One &&
               FPVec3::DistanceSq2D(circleP, closest.point) <= circleSq;
    };
    FPVec3 left = end, right = end;
    left.MulAdd2D(across, offset.x);
    right.MulSub2D(across, offset.x);
    return meetsEdge(left) || meetsEdge(right);
}

AttackUtil::Capsule AttackUtil::calcCapsuleParams(const BattleUnit& me, const UnitClass& myClass, std::size_t attackIdx,
                                                  const FPVec3* tgtPos) {
    const AttackDef& attack = myClass.attacks.at(attackIdx);
    Capsule capsule;
    capsule.len = myClass.radius + attack.aoeLen;
    capsule.radius = attack.aoeRadius;
    capsule.p1 = capsule.p2 = me._pos;
    capsule.dir = me._facing;
    if (tgtPos) {
        FPVec3 way(tgtPos->x - me._pos.x, Fix64::Zero, tgtPos->z - me._pos.z);
        if (way.Normalize2D() > Fix64::Zero) capsule.dir = way;
    }
    capsule.p2.MulAdd2D(capsule.dir, capsule.len);
    return capsule;
}

} // namespace ZOLBattle
