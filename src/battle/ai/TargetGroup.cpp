#include "battle/ai/TargetGroup.h"

#include "battle/sim/BattleState.h"
#include "battle/sim/BattleUnitFactory.h"
#include "battle/sim/VerifyRecord.h"

namespace ZOLBattle {

static std::int32_t zoneAt(const BattleState& bstate, const FPVec3& pos) {
    return bstate.getPathZone(static_cast<std::int32_t>(pos.x), static_cast<std::int32_t>(pos.z));
}

void TargetGroup::init(const BattleState& bstate, const BattleUnit& u) {
    const UnitClass& unitClass = *u._unitClass;
    units.push_back(u._idkey);
    center = u._pos;
    classifyFlags = unitClass.classifyFlags;
    catFlags = static_cast<std::int32_t>(unitClass.catFlags);
    radius = unitClass.radius + kRadiusExt;
    totalDPS = unitClass.dps;
    totalAttack = unitClass.mainAttack().fpAttack;
    totalHealth = u._health;
    if (unitClass.fpHealth > Fix64::Zero && unitClass.avgDeployCost > Fix64::Zero)
        totalCost = u._health / unitClass.fpHealth * unitClass.avgDeployCost;
    isStructure = catFlags & UnitClass::kCatFlag_Structure;
    isTrap = catFlags & UnitClass::kCatFlag_Trap;
    isHall = catFlags & UnitClass::kCatFlag_Hall;
    pathZone = zoneAt(bstate, center);
    isFlyingOnly = classifyFlags & UnitClass::kClassifyFlag_IsFlying;
    if (unitClass.canAttackAir()) noAirAttack = false;
}

bool TargetGroup::tryMerge(const BattleState& bstate, const TargetGroup& g) {
    if (FPVec3::DistanceSq2D(g.center, center) >= Fix64::Sq(g.radius + radius)) return false;
    units.insert(units.end(), g.units.begin(), g.units.end());
    classifyFlags |= g.classifyFlags;
    catFlags |= g.catFlags;
    center.Add(g.center);
    center.Mul(Fix64::Half);
    totalDPS += g.totalDPS;
    totalAttack += g.totalAttack;
    totalHealth += g.totalHealth;
    totalCost += g.totalCost;

    Fix64 farthestSq, farthestRadius;
    for (const std::int32_t id : units) {
        const BattleUnit* u = bstate._unitFactory->getUnit(id);
        const Fix64 distSq = u ? FPVec3::DistanceSq2D(u->_pos, center) : Fix64::Zero;
        if (!u || distSq < farthestSq) continue;
        farthestSq = distSq;
        farthestRadius = u->_unitClass->radius;
    }
    radius = Fix64::Sqrt(farthestSq) + farthestRadius + kRadiusExt;
    pathZone = zoneAt(bstate, center);
    isFlyingOnly = isFlyingOnly && g.isFlyingOnly;
    noAirAttack = noAirAttack && g.noAirAttack;
    return true;
}

void TargetGroup::WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const TargetGroup* v, bool write) {
    using T = TargetGroup;
    const VerifyRecord verify(b1, b2, v, write);
    if (!verify.value(write && v)) return;
    verify.fields<&T::classifyFlags, &T::catFlags>();
    verify.values<&T::units>();
    verify.fields<&T::center, &T::radius, &T::pathZone, &T::totalDPS, &T::totalAttack, &T::totalHealth, &T::totalCost,
                  &T::isStructure, &T::isTrap, &T::isHall, &T::isFlyingOnly, &T::noAirAttack>();
}

} // namespace ZOLBattle
