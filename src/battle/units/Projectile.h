// One shot in flight, from its launch to the damage at its end. It goes on when its shooter or target is gone.
#pragma once

#include "battle/ai/AttackUtil.h"
#include "core/FPVec3.h"
#include "core/Namespaces.h"
#include "defs/UnitClass.h"

#include <memory>

namespace ZOLBattle {

class ReplayNodeFrame_Proj;

class Projectile {
public:
    static constexpr std::int32_t kFlags_Moving = 1;
    static constexpr std::int32_t kFlags_ArmorPen = 4;
    static constexpr std::int32_t kFlags_DEBUGHACK_UseParentModel = 8; // shown with the shooter's model
    static constexpr std::int32_t kFlags_CheckElevBonus = 16;
    static constexpr std::int32_t kFlags_IsSpell = 32; // makes a unit where it lands, and no damage

    static constexpr Fix64 kAccelY = Fix64::FromRaw(-42090680320); // gravity, in cells
    static constexpr Fix64 kHalfAccelY = Fix64::FromRaw(-21045340160);

    // From `s` to `e`. The class must have projectile parameters.
    void create(BattleState& bstate, std::int32_t projID, std::int64_t startFrame, FPVec3 s, const FPVec3& e,
                Fix64 atkDmg, std::shared_ptr<const UnitClass> parentUnitClass, std::uint32_t attackerFlags,
                std::int32_t parentUnitID, std::int32_t tgtID, bool doContextAttack, bool checkElevBonus,
                bool doFireFX);
    bool updateFrame(BattleState& bstate); // whether it has struck or arrived
    void destroy(BattleState& bstate) { _clearTrailEffect(bstate); }

    Fix64 getTargetRadius() const;
    void setUseParentModel() { _flags |= kFlags_DEBUGHACK_UseParentModel; }

    static void WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const Projectile* v, bool write);
    std::shared_ptr<ReplayNodeFrame_Proj> onDbgReplayRecordFrame(BattleState& bstate) const;

    std::int32_t _projID = 0;
    std::int32_t _parentUnitID = 0;
    std::uint32_t _parentAttackerFlags = 0;
    std::int32_t _tgtID = 0; // below 1: none
    std::shared_ptr<const UnitClass> _parentUnitClass;
    const ProjectileParams* _projParams = nullptr; // of that class
    bool _doContextAttack = false;
    Fix64 _aoeRadius;
    Fix64 _attackDmg;
    std::int32_t _flags = 0;
    FPVec3 _curPos;
    FPVec3 _endPos;
    FPVec3 _vel;      // cells a second
    Fix64 _curT;      // seconds since the launch
    Fix64 _totalTime; // seconds to the impact
    std::int64_t _startFrame = 0;
    std::int32_t _trailEffectID = 0; // 0: none
    // Of a shot that flies an arc.
    Fix64 _rTotalTime; // 1 / _totalTime
    Fix64 _heightDiff; // from start to end
    Fix64 _arcFactor;  // the bulge's height
    FPVec3 _startPos;

private:
    void planFlight();
    void planLob(const FPVec3& way);
    void move();
    void _onHit(BattleState& bstate);
    bool _checkHitCollision(BattleState& bstate, bool finalHit);
    void _doContextualAttack(BattleState& bstate);
    void addTracers(BattleState& bstate, const AttackUtil::Units& struck) const;
    void _spawnSpellUnit(BattleState& bstate) const;
    void _playImpactEffect(BattleState& bstate);
    void _clearTrailEffect(BattleState& bstate);
    AttackUtil::Hit makeHit(const BattleState& bstate) const;
};

} // namespace ZOLBattle
