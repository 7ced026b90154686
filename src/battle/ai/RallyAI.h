// A rally point: gathers units of its side that stand in front of it and sends them off together.
#pragma once

#include "battle/ai/DeployedAI.h"

#include <vector>

namespace ZOLBattle {

class RallyAI final : public DeployedAI {
public:
    static constexpr std::int32_t kRallying = 3;    // calls units
    static constexpr std::int32_t kRallyDepart = 4; // waits until all are there

    std::int32_t getTypeID() const override { return AIModuleUtil::kTypeID_RallyAI; }
    void init(BattleState& bstate, BattleUnit& parent) override;
    std::unique_ptr<AIModule> clone(BattleUnit& parent) const override { return copyOf(*this, parent); }
    static void WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const RallyAI* v, bool write);

    std::int32_t _rallyCapacity = 3;
    std::vector<std::int32_t> _curUnitIDs; // in the order in which they were called

private:
    void onDeployEnd(BattleState& bstate) override;
    void act(BattleState& bstate) override;
    void startRallying();
    void _updateRallyingState(BattleState& bstate);
    std::vector<BattleUnit*> findCandidates(BattleState& bstate) const;
    void _updateRallyDepart(BattleState& bstate);
};

} // namespace ZOLBattle
