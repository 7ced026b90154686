// Attacks that choose their targets by rule, link after link.
#include "battle/ai/AttackUtil.h"
#include "battle/sim/BattleState.h"
#include "battle/sim/BattleUnit.h"
#include "battle/sim/BattleUnitFactory.h"
#include "battle/sim/UnitHash.h"
#include "core/Sort.h"

#include <algorithm>

namespace ZOLBattle {

namespace {

// What the rule sorts by, the highest first.
Fix64 sortKey(const BattleUnit& u, std::int32_t contextSortType) {
    switch (contextSortType) {
    // _tmpVal holds health as findContextTargets weighted it. The Min rules negate it so that one
    // descending sort serves both: healths 100 and 300 give keys -100 and -300, and the weaker
    // unit comes first.
    case UnitClass::kContextSort_HealthMax: return u._tmpVal;
    case UnitClass::kContextSort_HealthMin: return -u._tmpVal;
    case UnitClass::kContextSort_HealthShieldMax: return u._tmpVal + u._shield;
    case UnitClass::kContextSort_HealthShieldMin: return -(u._tmpVal + u._shield);
    case UnitClass::kContextSort_DistNear: return -u._tmpVal2;
    default: return u._tmpVal2;
    }
}

} // namespace

// Overwrites _tmpVal and _tmpVal2 of each candidate, so both hold only until the next search.
// Targets are filtered, sorted by the rule and cut to maxTargets; only those that remain join
// excludeUnitsSet.
AttackUtil::Units AttackUtil::findContextTargets(BattleState& bstate, const UnitClass& aoeUnitClass, const FPVec3& pos,
                                                 std::int32_t contextSortType, Fix64 radius, std::int32_t maxTargets,
                                                 std::uint32_t enemyFlags, std::uint32_t prefTargets,
                                                 std::uint32_t excludeTargets,
                                                 std::vector<std::int32_t>& excludeUnitsSet) {
    Units targets;
    const auto consider = [&](BattleUnit& u) {
        const UnitClass& uc = *u._unitClass;
        if (std::ranges::find(excludeUnitsSet, u._idkey) != excludeUnitsSet.end()) return;
        // One excluded category rules a unit out even if it also has a preferred one. With no
        // preferred flags at all, nobody passes.
        if ((uc.catFlags & excludeTargets) || !(uc.catFlags & prefTargets) || !u.checkAnyFlag(enemyFlags)) return;
        const Fix64 d = FPVec3::DistanceSq2D(u._pos, pos);
        // Squares are compared, which spares a root, and the edge counts as inside: radius 3 and a
        // unit of radius 0.5 allow d up to 12.25.
        if (d > Fix64::Sq(radius + uc.radius)) return;
        // Health goes in as if it were damage, so the health rules compare it after the attacker
        // class's modifiers against this target's class.
        u._tmpVal = BattleUnit::calcModifiedDamage(&aoeUnitClass, uc, Fix64::Zero, u._health);
        u._tmpVal2 = d;
        targets.push_back(&u);
    };
    const BattleUnitFactory& factory = *bstate._unitFactory;
    // A wide circle goes through all units instead of asking the hash. In the narrow case
    // structures are added from their own list, wherever they stand, and the distance test drops
    // the far ones.
    if (radius > bstate._fpGridSizeY * Fix64::Half) {
        for (const auto& u : factory.getUnits()) consider(*u);
    } else {
        for (BattleUnit* u : factory._unitHash->findUnitsUnique(pos, radius)) consider(*u);
        for (BattleUnit* s : factory.getStructures()) consider(*s);
    }

    if (contextSortType >= UnitClass::kContextSort_HealthMax && contextSortType <= UnitClass::kContextSort_DistFar) {
        stableSort(targets, [&](const BattleUnit* a, const BattleUnit* b) {
            const Fix64 difference = sortKey(*b, contextSortType) - sortKey(*a, contextSortType);
            // Equal keys go to the higher id, so 12 comes before 7 and the result doesn't hang on
            // the visiting order. The id is widened to 64 bits before the subtraction.
            return difference != Fix64::Zero ? difference.RawValue() : std::int64_t{b->_idkey} - a->_idkey;
        });
    }
    // A negative maxTargets counts as 0, and the minimum keeps resize from growing the list with
    // null pointers.
    targets.resize(std::min(targets.size(), static_cast<std::size_t>(std::max(0, maxTargets))));
    for (const BattleUnit* u : targets) excludeUnitsSet.push_back(u->_idkey);
    return targets;
}

AttackUtil::Units AttackUtil::doContextAttack(BattleState& bstate, const Hit& hit, std::uint32_t enemyFlags,
                                              const FPVec3& targetPos) {
    const UnitClass& uc = *hit.attackerClass;
    Units targets;
    if (!uc.hasContextAttack) return targets;
    // Shared by all links, so no unit is struck twice in one chain.
    std::vector<std::int32_t> alreadyStruck;
    FPVec3 centre = targetPos;
    for (const ContextAttackDef& link : uc.contextAtkDefs) {
        targets = findContextTargets(bstate, uc, centre, link.sortType, link.radius, link.numTargets, enemyFlags,
                                     uc.prefFlags, uc.exclFlags, alreadyStruck);
        Hit linkHit = hit;
        bool isCrit = false;
        // Damage is worked out anew for each link. Without an attacker the link's plain damage is
        // used.
        linkHit.dmg = hit.attacker ? hit.attacker->calcCurDamage(bstate, link.damage, true, isCrit) : link.damage;
        linkHit.dmgHealthRatio = link.dmgHealthRatio;
        doMultiple(bstate, linkHit, targets); // draws even when there is nobody
        if (targets.empty()) break;
        // The next link searches around the middle of those just struck. The default is never used
        // here, as an empty list has already ended the chain.
        centre = calcAveragePos2D(targets, FPVec3::Zero);
    }
    return targets;
}

FPVec3 AttackUtil::calcAveragePos2D(std::span<BattleUnit* const> units, const FPVec3& defaultPos) {
    if (units.empty()) return defaultPos;
    FPVec3 sum;
    for (const BattleUnit* u : units) sum.Add2D(u->_pos);
    // Units at (2, 4) and (6, 8) give (4, 6). A single unit skips the multiplication and keeps its
    // exact position.
    if (units.size() > 1) sum.Mul2D(Fix64::One / Fix64(static_cast<std::int32_t>(units.size())));
    return sum;
}

} // namespace ZOLBattle
