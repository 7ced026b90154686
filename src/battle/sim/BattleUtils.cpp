/*
 * Runs battles again from their inputs and compares the resulting states byte by byte. A rerun
 * gets its definition, is started with the recorded actions, advances without waiting for a server
 * and is then serialized for the comparison. Errors raised on the way end up as text in the
 * answer, together with the time taken. A snapshot of a running battle holds the inputs, the frame
 * and the bytes that such a rerun needs. A battle between two computer players uses the same way
 * of advancing, but returns the serialized simulation instead of a comparison.
 */
#include "battle/sim/BattleUtils.h"

#include "battle/sim/CardDeck.h"
#include "battle/units/TriggerSource.h"
#include "battle/units/TriggerTarget.h"
#include "battle/units/UnitModules.h"
#include "core/Date.h"
#include "core/Json.h"
#include "core/Log.h"
#include "defs/UnitDefs.h"

namespace ZOLBattle {

// ---- what the data name

void BattleUtils::registerUnitModules(UnitDefs& unitDefs) { ZOLBattle::registerUnitModules(unitDefs); }

void BattleUtils::registerBattleTriggers(BattleDefs& bdefs) {
    TriggerSource::registerTriggers(bdefs);
    TriggerTarget::registerTriggers(bdefs);
}

// ---- running again

// Calls run(answer), which may raise an error, and adds the outcome and the
// time it took.
template<class Run>
static ObjectRef timed(const Run& run) {
    // Success is the default: "ret" changes only when the run puts something else there or raises
    // an error.
    const ObjectRef answer = ASObject::make({{"ret", "ok"}});
    const std::int64_t start = Date::currentTimeMillis();
    try {
        run(*answer);
    } catch (const Error& error) {
        // An Error has a further text, which follows the line break; for other exceptions nothing
        // comes after it.
        answer->put("ret", std::string(error.what()) + "\n" + error.text());
    } catch (const std::exception& error) {
        answer->put("ret", std::string(error.what()) + "\n");
    }
    // Reached after a caught error too, so failed runs are timed as well.
    answer->put("simExecTimeMS", Date::currentTimeMillis() - start);
    return answer;
}

// Any frame is confirmed: there is no server to wait for.
static void advance(BattleSim& sim, std::int64_t frames) {
    // The limit moves along with the simulation: at frame 20000 with 10000 more to go it becomes
    // 30000.
    sim._serverMaxFrame = sim._simCurFrame + frames;
    sim.advanceSim(frames, frames);
}

// The outcome of the comparison is not read here, so a difference gets into the answer only as an
// exception that timed() catches.
ObjectRef BattleUtils::verifyBattleDeterminism(const DataSetRef& dataSet, const BattleDef& battleDef,
                                               const BattleData* battleData, const BattleRunParams& runParams,
                                               const BattleActionFrame::List& userActions,
                                               const BattleActionFrame::List& localActions, std::int64_t verifyFrame,
                                               ByteArray& verifyBytes) {
    static constexpr std::int64_t kPassFrames = 10000;
    static constexpr int kMaxPasses = 100;
    return timed([&](ASObject& answer) {
        BattleSim sim(dataSet);
        sim.setBattleDef(battleDef, battleData);
        sim.startBattle(runParams, &userActions, &localActions);
        // A battle that is complete right after its start has nothing to compare, so the answer
        // leaves without "questStats".
        if (sim._complete) {
            answer.put("ret", "!!!! Failed to start sim");
            return;
        }
        // Without a frame the battle runs in passes until it is complete, but at most 100 times
        // 10000, which is 1000000 frames. The state reached by then is compared in either case.
        if (verifyFrame >= 0)
            sim.advanceSim(verifyFrame, verifyFrame);
        else
            for (int pass = 0; pass < kMaxPasses && !sim._complete; ++pass) advance(sim, kPassFrames);

        const BattleState& state = sim.getCurState();
        const bool isUserAttacker = runParams.checkIsUserAttacker(runParams._verifyUserID);
        // Put in before the comparison, so the stats are in the answer even if the comparison
        // raises an error.
        answer.put("questStats", Json::encode(state.buildQuestStats(isUserAttacker)));
        ByteArray rerun = state.serializeBytes();
        BattleState::VerifyBytes(verifyBytes, rerun);
    });
}

// Needs no recorded stream: both simulations get the same inputs and advance in step. A difference
// is noticed at the end of the pass in which it arises, so a smaller verifyDeltaFrames narrows
// down the place but serializes more often. It must be above 0 for the frame limit to move.
ObjectRef BattleUtils::verifyBattleDeterminism(const DataSetRef& dataSet, const BattleDef& battleDef,
                                               const BattleData* battleData, const BattleRunParams& runParams,
                                               const BattleActionFrame::List& userActions,
                                               const BattleActionFrame::List& localActions,
                                               std::int64_t verifyDeltaFrames) {
    return timed([&](ASObject&) {
        BattleSim first(dataSet), second(dataSet);
        for (BattleSim* sim : {&first, &second}) {
            sim->setBattleDef(battleDef, battleData);
            sim->startBattle(runParams, &userActions, &localActions);
        }
        // Completion is tested after the comparison, so the pass in which a battle ends is still
        // compared.
        while (!first._complete && !second._complete) {
            advance(first, verifyDeltaFrames);
            advance(second, verifyDeltaFrames);
            ByteArray firstBytes = first.getCurState().serializeBytes();
            ByteArray secondBytes = second.getCurState().serializeBytes();
            BattleState::VerifyBytes(firstBytes, secondBytes);
        }
    });
}

// ---- the running battle

DeterminismSnapshot::DeterminismSnapshot(BattleSim& sim) : _dataSet(sim._dataSet) {
    Log::Info("serializing current battle state...");
    const BattleState& state = sim.getCurState();
    _bytes = state.serializeBytes();
    // Frame and bytes must come from the same state, because verify() runs up to this frame and
    // compares with these bytes.
    _frame = state._curFrame;
    Log::Info("running determinism test...");
    _inputs = BattleInputs(sim);
}

// Reads only the snapshot's members, not the simulation they came from, which may have moved on.
// Passing the bytes picks the overload that compares with a given stream.
std::string DeterminismSnapshot::verify() {
    const ObjectRef answer =
        BattleUtils::verifyBattleDeterminism(_dataSet, *_inputs.battleDef, _inputs.battleData.get(), _inputs.runParams,
                                             _inputs.userActions, _inputs.localActions, _frame, _bytes);
    const auto result = answer->get("ret").as<std::string>();
    if (result == "ok")
        Log::Info("------------ localVerifyDeterminism result OK");
    else
        Log::Error(result);
    return result;
}

// Takes the snapshot and runs it at once, so the caller waits for the whole rerun. The argument
// has no effect.
std::string BattleSim::localVerifyDeterminism(bool /*testClones*/) { return DeterminismSnapshot(*this).verify(); }

// ---- computer against computer

ObjectRef BattleUtils::debugTestBattle(const DataSetRef& dataSet, const BattleDef& battleDef,
                                       const BattleData& battleData, std::int64_t forceRandSeed) {
    // Only the size of a pass: unlike the rerun above, the loop has no upper limit and ends when
    // the battle is complete.
    static constexpr std::int64_t kPassFrames = 1000;
    BattleRunParams params;
    params._battleDefID = battleData._battleDefID;
    params._randSeed = forceRandSeed != 0 ? forceRandSeed : Date::currentTimeMillis();
    params._pauseOnWaveChange = false;
    params._battlePlayers = _debugCreatePlayers(BotType::Generic, {}, BotType::Generic, {}, *dataSet);
    BattleSim sim(dataSet);
    sim.setBattleDef(battleDef, &battleData);
    sim.startBattle(params);
    while (!sim._complete) advance(sim, kPassFrames);
    return sim.serialize();
}

std::vector<BattlePlayer> BattleUtils::_debugCreatePlayers(BotType atkBotType, const Text& atkAIOverride,
                                                           BotType opBotType, const Text& opAIOverride,
                                                           DataSet& dataSet) {
    // Called once for each player, so the two get separately generated decks and do not share a
    // list.
    const auto deck = [&] { return std::make_shared<BattlePlayer::CardList>(CardDeck::genDebugOpCardDeck(dataSet)); };
    return {BattlePlayer(0, "someAtkID", true, atkBotType, atkAIOverride, deck(), 0),
            BattlePlayer(1, "someOpID", false, opBotType, opAIOverride, deck(), 0)};
}

} // namespace ZOLBattle
