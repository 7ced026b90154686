// Who can be attacked, and what a hit does to whom: the one way in which damage reaches units.
//
// The order in which units are visited decides ties and random draws. Nothing here may run inside another search or
// hit: all use the state's scratch set and the units' _tmpVal.
#pragma once

#include "core/FPVec3.h"
#include "core/Namespaces.h"
#include "defs/UnitClass.h"

#include <span>
#include <vector>

namespace ZOLBattle {

class BattleState;
class BattleUnit;
class BattleUnitFactory;
class KnockBack;
class LOSResultCache;

class AttackUtil {
public:
    using Units = std::vector<BattleUnit*>;

    // One attack, whomever it hits.
    struct Hit {
        BattleUnit* attacker = nullptr; // null when it is gone; a capsule or cone needs one
        std::int32_t attackerID = 0;
        const UnitClass* attackerClass = nullptr;
        std::uint32_t attackerFlags = 0; // side
        Fix64 dmg;
        Fix64 dmgComplement;  // to the sides that aren't aimed at; 0: they aren't hit at all
        Fix64 dmgHealthRatio; // and this share of the target's full health
        bool armorPen = false;
        const KnockBack* knockBack = nullptr;
        const StatBuf* statBuf = nullptr; // lasting effects, if the attack may have any
        bool checkElevBonus = false;
    };

    // A band along the ground in front of an attacker, with a round far end or a flat one.
    struct Capsule {
        FPVec3 p1, p2;
        FPVec3 dir;
        Fix64 len;
        Fix64 radius; // half its width
    };

    // ---- targets; null when there is none
    static BattleUnit* findClosestAttackTarget(BattleState& bstate, const BattleUnitFactory& unitFactory,
                                               std::uint32_t myAttackerFlag, std::int32_t myPathZone,
                                               std::uint32_t prefTargets, std::uint32_t excludeTargets, Fix64 visRadius,
                                               Fix64 deadRadius, const FPVec3& checkPos, bool dynamicUnits,
                                               bool structures, bool searchUnitsOnNone, bool checkNonTargetable);
    static BattleUnit* findClosestFlare(BattleState& bstate, const BattleUnitFactory& unitFactory,
                                        std::uint32_t myAttackerFlag, const FPVec3& checkPos, std::int32_t ignoreID);
    static bool checkSwitchTarget(const UnitClass& myClass, const FPVec3& myPos, const BattleUnit& newtarget);

    // Whether `u` can be struck from where `myUnit` stands. `u` is null when a place is the target. With
    // `updateAttackingTarget` the answer also tells whether the attack module is engaged.
    static bool _checkAttackCollision(const BattleState& bstate, const BattleUnit& myUnit, const BattleUnit* u,
                                      Fix64 radiusExt, const FPVec3& targetPos, Fix64 targetRadius, bool checkHeight,
                                      bool updateAttackingTarget, bool& attackingTarget, bool LOScheck,
                                      LOSResultCache& losCache);
    // Whether a cell between the two blocks the sight.
    static bool intersectCells(const FPVec3& p1, const FPVec3& p2, const BattleState& bstate,
                               std::int32_t LOSabilityLev, LOSResultCache& resCache);
    // The targets of one link of a context attack, in the order in which they are struck. They join the excluded ones.
    static Units findContextTargets(BattleState& bstate, const UnitClass& aoeUnitClass, const FPVec3& pos,
                                    std::int32_t contextSortType, Fix64 radius, std::int32_t maxTargets,
                                    std::uint32_t enemyFlags, std::uint32_t prefTargets, std::uint32_t excludeTargets,
                                    std::vector<std::int32_t>& excludeUnitsSet);
    static FPVec3 calcAveragePos2D(std::span<BattleUnit* const> units, const FPVec3& defaultPos);

    // ---- hits
    static Hit hitOf(BattleUnit& attacker); // without damage yet
    // With the damage of its main attack. May draw a number, for a critical hit.
    static Hit mainHitOf(BattleState& bstate, BattleUnit& attacker);
    // These give the number of units struck.
    static void doSingle(BattleState& bstate, const Hit& hit, BattleUnit& target);
    static std::int32_t doMultiple(BattleState& bstate, const Hit& hit, std::span<BattleUnit* const> targets);
    static std::int32_t doAOE(BattleState& bstate, const Hit& hit, std::uint32_t enemyFlags, const FPVec3& attackPos,
                              Fix64 aoeRadius);
    // A projectile in flight, which bursts only when it touches an enemy.
    static std::int32_t doProjAOE(BattleState& bstate, const Hit& hit, const FPVec3& attackPos, Fix64 aoeRadius);
    static std::int32_t doCapsuleAOE(BattleState& bstate, const Hit& hit, std::uint32_t enemyFlags, bool checkCapsEnd,
                                     const Capsule& capsule);
    static std::int32_t doConeAOE(BattleState& bstate, const Hit& hit, std::uint32_t enemyFlags, const FPVec3& coneP1,
                                  const FPVec3& coneDir, const ConeParam& coneParams);
    // From where the attacker stands.
    static void doAttackDef(BattleState& bstate, BattleUnit& attacker, const AttackDef& atkDef, const StatBuf* statBuf);
    // The class's chain of hits, each around the targets of the one before. `hit.dmg` and its ratio come from the
    // class. Gives the last link's targets.
    static Units doContextAttack(BattleState& bstate, const Hit& hit, std::uint32_t enemyFlags,
                                 const FPVec3& targetPos);

    // ---- shapes on the ground; edges belong to them
    static bool pointInAABB2D(const FPVec3& point, const FPVec3& p1, Fix64 halfW, Fix64 halfH);
    static bool collideCircleAABB2D(const FPVec3& circleP, Fix64 circleR, const FPVec3& p1, Fix64 halfW, Fix64 halfH);
    // `checkCapsEnds`: with the round end.
    static bool collideCircleCapsule2D(const FPVec3& circleP, Fix64 circleR, const FPVec3& capsP1, const FPVec3& capsP2,
                                       Fix64 capsR, bool checkCapsEnds);
    // `coneDir2D` is a unit vector. A circle around the very tip isn't hit.
    static bool collideConeCircle2D(const FPVec3& circleP, Fix64 circleR, const FPVec3& coneP1, const FPVec3& coneDir2D,
                                    const ConeParam& coneParams);
    struct LinePoint {
        Fix64 t; // 0 at the line's start, 1 at its end; not clamped
        FPVec3 point;
        FPVec3 line; // from start to end
        Fix64 lenSq2D;
    };
    static LinePoint getClosestPointOnLine2D(const FPVec3& v1, const FPVec3& v2, const FPVec3& p);
    // Towards `tgtPos`, or where the unit faces when it is null.
    static Capsule calcCapsuleParams(const BattleUnit& me, const UnitClass& myClass, std::size_t attackIdx,
                                     const FPVec3* tgtPos);

private:
    // What a hit leaves on its targets, worked out once for all of them.
    struct Lasting {
        const StatBuf* buf = nullptr; // null: nothing
        std::uint32_t multFlags = 0;
        std::int64_t endFrame = 0;
    };
    static Lasting _calcStatBuf(BattleState& bstate, const Hit& hit);
    static void damage(BattleState& bstate, const Hit& hit, std::uint32_t complementFlags, BattleUnit& u);
    static void affect(BattleState& bstate, const Hit& hit, const Lasting& lasting, std::uint32_t complementFlags,
                       BattleUnit& u);
    template<class Visit>
    static void visitGridUnits(BattleState& bstate, const FPVec3& pos, std::int32_t cells, std::uint32_t sides,
                               const Visit& visit);
    template<class Collides>
    static std::int32_t strikeShape(BattleState& bstate, const Hit& hit, std::uint32_t enemyFlags, const FPVec3& pos,
                                    Fix64 length, const Collides& collides);
};

} // namespace ZOLBattle
