// Brings units into the battle for as long as it lives, and attacks whom it sees meanwhile.
#pragma once

#include "battle/ai/DeployedAI.h"
#include "battle/units/SpawnQueueGroup.h"

namespace ZOLBattle {

class SpawnerAI final : public DeployedAI {
public:
    static constexpr std::int32_t kAttack = 3;
    static constexpr std::int32_t kTargetRefreshFrames = 30; // between two searches for a target

    std::int32_t getTypeID() const override { return AIModuleUtil::kTypeID_SpawnerAI; }
    void init(BattleState& bstate, BattleUnit& parent) override;
    void onChildDeath(BattleUnit& childUnit) override { _spawnGroups.onChildDeath(childUnit); }
    void update(BattleState& bstate) override;
    std::unique_ptr<AIModule> clone(BattleUnit& parent) const override { return copyOf(*this, parent); }
    std::int32_t getCurTargetUnitID() const override { return _targetID; }
    Fix64 getAmmoRecharge(std::int32_t& ammo) const override;
    static void WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const SpawnerAI* v, bool write);

    SpawnQueueGroup _spawnGroups;
    std::int32_t _targetID = 0; // 0: none
    std::int32_t _refreshFrames = 0;

private:
    void onDeployEnd(BattleState& bstate) override;
    void act(BattleState& bstate) override;
    void _setTarget(BattleState& bstate, BattleUnit* u);
};

} // namespace ZOLBattle
