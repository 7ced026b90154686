// Registers what the game data name, and proves that a battle computes alike when it is run again.
#pragma once

#include "battle/sim/BattleInputs.h"
#include "battle/sim/BattleSim.h"
#include "core/ByteArray.h"

namespace ZOLBattle {

class BattleUtils {
public:
    // Before the definitions read their data.
    static void registerUnitModules(UnitDefs& unitDefs);
    static void registerBattleTriggers(BattleDefs& bdefs);

    // These two answer {"ret": "ok" or what went wrong, "simExecTimeMS"}.
    // Runs the battle again up to the frame, or to its end when below 0, and compares with the stream given.
    static ObjectRef verifyBattleDeterminism(const DataSetRef& dataSet, const BattleDef& battleDef,
                                             const BattleData* battleData, const BattleRunParams& runParams,
                                             const BattleActionFrame::List& userActions,
                                             const BattleActionFrame::List& localActions, std::int64_t verifyFrame,
                                             ByteArray& verifyBytes);
    // Runs it twice side by side and compares every so many frames.
    static ObjectRef verifyBattleDeterminism(const DataSetRef& dataSet, const BattleDef& battleDef,
                                             const BattleData* battleData, const BattleRunParams& runParams,
                                             const BattleActionFrame::List& userActions,
                                             const BattleActionFrame::List& localActions,
                                             std::int64_t verifyDeltaFrames);

    // What the server is sent to run the battle again. Without a state the current one goes, without a result. The
    // replay is added when there is one and it is asked for.
    static ObjectRef createVerifyObj(BattleSim& sim, const BattleState* bstate, bool isUserAttacker,
                                     bool sampledReplay);
    // With the server's token the check values prove which battle the result and "questStats" belong to. A token
    // without an id proves nothing.
    static void _updateVerifyObjServerToken(ASObject& verifyObj, const ObjectRef& serverToken);

    // A whole battle between two computer players. 0 takes the clock as the seed.
    static ObjectRef debugTestBattle(const DataSetRef& dataSet, const BattleDef& battleDef,
                                     const BattleData& battleData, std::int64_t forceRandSeed);
    static std::vector<BattlePlayer> _debugCreatePlayers(BotType atkBotType, const Text& atkAIOverride,
                                                         BotType opBotType, const Text& opAIOverride, DataSet& dataSet);
};

// The inputs of a running battle, copied so that another thread can run it again meanwhile.
class DeterminismSnapshot {
public:
    explicit DeterminismSnapshot(BattleSim& sim);
    std::string verify(); // "ok" or what went wrong

private:
    DataSetRef _dataSet;
    BattleInputs _inputs;
    std::int64_t _frame;
    ByteArray _bytes;
};

} // namespace ZOLBattle
