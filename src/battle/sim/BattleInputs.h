// All that decides a battle: whoever runs it again from these must get the same, frame by frame.
#pragma once

#include "battle/sim/BattleAction.h"
#include "battle/sim/BattleDef.h"
#include "battle/sim/BattleRunParams.h"

namespace ZOLBattle {

class BattleSim;

struct BattleInputs {
    BattleInputs() = default;
    explicit BattleInputs(const BattleSim& sim); // copies, with the run parameters of a rerun

    void start(BattleSim& sim) const;
    ObjectRef encode() const;
    void decode(const ASObject& o, DataSet& dataSet);

    std::shared_ptr<const BattleDef> battleDef;
    std::shared_ptr<const BattleData> battleData; // may be null
    BattleRunParams runParams;
    BattleActionFrame::List userActions, localActions;
};

} // namespace ZOLBattle
