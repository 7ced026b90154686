// A trap: hides, waits for an enemy, and explodes once.
#pragma once

#include "battle/ai/AttackUtil.h"
#include "battle/ai/StationaryAI.h"

namespace ZOLBattle {

enum class TrapState : std::int32_t {
    Idle = 0,
    PendingDeploy = 1,
    Deploy = 2,
    Dormant = 3, // explodes only when it is destroyed
    TriggerWait = 4,
    Triggered = 5, // the fuse burns
    Exploded = 6
};

class TrapAI final : public DeployedAI<TrapState> {
public:
    std::int32_t getTypeID() const override { return AIModuleUtil::kTypeID_TrapAI; }
    void init(BattleState& bstate, BattleUnit& parent) override;
    void onDeath(BattleState& bstate) override { _doExplode(bstate, true); }
    void onDamaged(BattleState& bstate, BattleUnit* attacker, Fix64 atkDmg, bool atkrArmorPen,
                   const KnockBack* knockBack) override;
    void update(BattleState& bstate) override;
    std::unique_ptr<AIModule> clone(BattleUnit& parent) const override;
    static void WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const TrapAI* v, bool write);

private:
    void deploy(BattleState& bstate, const AICommand::DeployParams& params) override;
    void startDeploy(BattleState& bstate) override;
    void onDeployEnd(BattleState& bstate) override;
    void trigger();
    void _updateTriggerWait(BattleState& bstate);
    void _doExplode(BattleState& bstate, bool onDeath);
    void hitArea(BattleState& bstate, AttackUtil::Hit hit);
};

} // namespace ZOLBattle
