// A rally point: gathers friendly units in front of it and sends them on together.
#pragma once

#include "battle/ai/StationaryAI.h"

#include <vector>

namespace ZOLBattle {

enum class RallyState : std::int32_t { Idle = 0, PendingDeploy = 1, Deploy = 2, Rallying = 3, RallyDepart = 4 };

class RallyAI final : public DeployedAI<RallyState> {
public:
    std::int32_t getTypeID() const override { return AIModuleUtil::kTypeID_RallyAI; }
    void init(BattleState& bstate, BattleUnit& parent) override;
    void update(BattleState& bstate) override;
    std::unique_ptr<AIModule> clone(BattleUnit& parent) const override;
    static void WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const RallyAI* v, bool write);

    std::int32_t _rallyCapacity = 3;
    std::vector<std::int32_t> _curUnitIDs; // who has answered, in that order

private:
    void onDeployEnd(BattleState& bstate) override;
    void _initRallyingState();
    void _updateRallyingState(BattleState& bstate);
    std::vector<BattleUnit*> findCandidates(BattleState& bstate) const; // the nearest first
    void _updateRallyDepart(BattleState& bstate);
};

} // namespace ZOLBattle
