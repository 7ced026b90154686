// Spawns units while it lives, and shoots at who comes near.
#pragma once

#include "battle/ai/StationaryAI.h"
#include "battle/units/SpawnQueueGroup.h"

namespace ZOLBattle {

enum class SpawnerState : std::int32_t { Idle = 0, PendingDeploy = 1, Deploy = 2, Attack = 3 };

class SpawnerAI final : public DeployedAI<SpawnerState> {
public:
    static constexpr std::int32_t kTargetRefreshFrames = 30;

    std::int32_t getTypeID() const override { return AIModuleUtil::kTypeID_SpawnerAI; }
    void init(BattleState& bstate, BattleUnit& parent) override;
    void onChildDeath(BattleUnit& childUnit) override { _spawnGroups.onChildDeath(childUnit); }
    void update(BattleState& bstate) override;
    std::unique_ptr<AIModule> clone(BattleUnit& parent) const override;
    std::int32_t getCurTargetUnitID() const override { return _targetID; }
    Fix64 getAmmoRecharge(std::int32_t& ammo) const override;
    static void WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const SpawnerAI* v, bool write);

    SpawnQueueGroup _spawnGroups;
    std::int32_t _targetID = 0;      // 0: none
    std::int32_t _refreshFrames = 0; // until the next search for a target

private:
    void onDeployEnd(BattleState& bstate) override;
    void _setTarget(BattleState& bstate, BattleUnit* u);
    void _updateAttackState(BattleState& bstate);
    bool searchIsDue(const BattleState& bstate) const;
};

} // namespace ZOLBattle
