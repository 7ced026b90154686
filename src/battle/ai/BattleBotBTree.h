// An opponent that follows a behaviour tree of the data: twice a second the tree is ticked for the side's agent.
#pragma once

#include "battle/ai/BattleB3Agent.h"
#include "battle/ai/BattleBotStrat.h"

#include <string>

namespace ZOLBattle {

class BattleBotBTree final : public BattleBotStrat {
public:
    enum class PlanType : std::int32_t { Init = 0, Default = 1 };

    BattleBotBTree() = default;
    BattleBotBTree(const BattleBotBTree& other); // its tree acts for its own agent
    BattleBotBTree& operator=(const BattleBotBTree&) = delete;

    BotType getTypeID() const override { return BotType::BTree; }
    std::unique_ptr<BattleBotStrat> clone() const override { return std::make_unique<BattleBotBTree>(*this); }
    void init(const BattlePlayer& playerInfo) override;
    void reset(BattleSim& sim, const BattleDef& bdef, DataSet& dataSet, std::int32_t setupWave) override;
    void update(BattleSim& sim, BattleState& bstate) override;
    static void WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const BattleBotBTree* v, bool write);

    BattleB3Agent agent;
    std::unique_ptr<TreeNode> node; // null: it does nothing
    PlanType _curPlan = PlanType::Init;
    Fix64 _deltaTime;  // since the last tick
    Fix64 _updateFreq; // to the next one
    Fix64 _planTime;   // always 0
    bool _isAttacker = false;
    std::string _btreeOverride; // the tree that the player record asks for

private:
    void _loadBTree(std::string_view data_str);
    void _updatePlanType_B3(BattleState& bstate);
};

} // namespace ZOLBattle
