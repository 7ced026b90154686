// Abilities are placed like units, but do one thing and are gone: a strike from the edge of the map, a flare on a
// structure, a spell or shields around the place, or a projectile that carries a spell.
#pragma once

#include "battle/ai/AttackUtil.h"
#include "battle/ai/StationaryAI.h"

namespace ZOLBattle {

enum class AbilityState : std::int32_t { Idle = 0, PendingDeploy = 1, Deploy = 2, Attack = 3 };

class AbilityAI final : public DeployedAI<AbilityState> {
public:
    std::int32_t getTypeID() const override { return AIModuleUtil::kTypeID_AbilityAI; }
    void init(BattleState& bstate, BattleUnit& parent) override;
    void deinit(BattleState& bstate) override;
    void onDeath(BattleState& bstate) override { deinit(bstate); }
    void update(BattleState& bstate) override;
    std::unique_ptr<AIModule> clone(BattleUnit& parent) const override;
    std::int32_t getCurTargetUnitID() const override { return _targetID; }
    FPVec3 getCurPosTarget() const override { return _targetPos; }

    // Spread over a circle. False, with the reason in the log, when there is no such type.
    static bool spawnUnits(BattleState& bstate, const BattleUnit& parentUnit, std::string_view unitTypeID,
                           const FPVec3& center, Fix64 radius, std::int32_t count);
    static void WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const AbilityAI* v, bool write);

    std::int32_t _abilityType = 0;        // UnitClass::kAbilityType_…
    std::int32_t _reactivateParentID = 0; // the unit whose card this ability is; 0: none
    FPVec3 _targetPos;
    std::int32_t _targetID = 0; // marked by the flare; 0: none
    std::int32_t _uiElemID = 0;
    bool _linkedFlare = false;
    // These happen once.
    bool _critGiven = false, _contextAttackDone = false, _spawned = false;
    std::int32_t _effectID = 0;
    Fix64 _attackDelay;
    bool _hasSalvo = false;
    Fix64 _salvoDelay;
    std::int32_t _salvoCount = 0; // shots left

private:
    void deploy(BattleState& bstate, const AICommand::DeployParams& params) override;
    void onDeployEnd(BattleState& bstate) override;
    void _updateAttack(BattleState& bstate);
    const UnitClass& myClass() const;
    void die(BattleState& bstate);
    AttackUtil::Hit checksElevation(AttackUtil::Hit hit) const;

    bool _setupReactivation(BattleState& bstate);
    void _updateAttackProjectile(BattleState& bstate);
    void _initAttackFlare(BattleState& bstate);
    void _updateAttackFlare(BattleState& bstate);
    void _unlinkFlare(BattleState& bstate);
    void _initSpellAttackTimers();
    bool _updateSpellAttackTimers();
    void _initSpellEffect(BattleState& bstate);
    void _endSpellEffect(BattleState& bstate);
    void _updateAttackSpell(BattleState& bstate);
    void doContextAttack(BattleState& bstate, std::uint32_t enemyFlags);
    void doSpellAttack(BattleState& bstate, std::uint32_t enemyFlags);
    void doShieldAbility(BattleState& bstate, std::uint32_t enemyFlags) const;
    void doSpawnAbility(BattleState& bstate);
    void _updateGiveCrit(BattleState& bstate);
};

} // namespace ZOLBattle
