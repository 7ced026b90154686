/*
 * Chooses a behaviour tree for one side of a battle, builds it and ticks it at a steady pace.
 * init() notes the side and the tree asked for, reset() settles the name and loads the text, and
 * update() drives the result. Leaves act on the agent inside the same object, so tree and agent
 * have to be copied together.
 */
#include "battle/ai/BattleBotBTree.h"

#include "ai/NodeFactory.h"
#include "battle/sim/BattleSim.h"
#include "battle/sim/VerifyRecord.h"
#include "battle/units/BattleWaveDef.h"
#include "core/Json.h"
#include "core/Log.h"
#include "defs/BattleDefs.h"

namespace ZOLBattle {

// Members are built in the order of their declaration, so `agent` must stay declared before
// `node`: the cloned tree is given the new agent's address.
BattleBotBTree::BattleBotBTree(const BattleBotBTree& other)
    : BattleBotStrat(other), agent(other.agent), node(other.node ? other.node->clone(&agent) : nullptr),
      _curPlan(other._curPlan), _deltaTime(other._deltaTime), _updateFreq(other._updateFreq),
      _planTime(other._planTime), _isAttacker(other._isAttacker), _btreeOverride(other._btreeOverride) {
    agent.bstate = nullptr; // the next step names its own
}

void BattleBotBTree::init(const BattlePlayer& playerInfo) {
    _isAttacker = playerInfo._isAttacker;
    _btreeOverride = playerInfo._aiOverride.str();
    agent.init(playerInfo);
}

// ---- the tree

void BattleBotBTree::reset(BattleSim& sim, const BattleDef& bdef, DataSet& dataSet, std::int32_t setupWave) {
    if (!sim._battleData) return;
    std::string name = _btreeOverride;
    const auto wave = bdef.getWave(setupWave);
    if (name.empty() && wave) {
        // Later lines outrank earlier ones: with "a" from the wave, "b" from the scenario and "c"
        // as the wave's tree for attackers, an attacker gets "c" and the other side "b". A tree
        // from the player record skips this choice.
        name = wave->getBTree().str();
        const auto scenario = dataSet.battleDefs->getBattleScenario(sim._runParams._scenarioID.str());
        if (scenario && !scenario->btree.empty()) name = scenario->btree.str();
        if (_isAttacker && !wave->getAtkBTree().empty()) name = wave->getAtkBTree().str();
    }
    if (name.empty()) return;
    // A name that isn't in the map leaves the present tree in place.
    if (const std::string* tree = sim._battleData->_btreeDataMap.find(name)) _loadBTree(*tree);
}

// The first member that is a tree; with none among them the bot rests. A text that can't be read changes nothing.
void BattleBotBTree::_loadBTree(std::string_view data_str) {
    try {
        const ObjectRef trees = Json::parseJSON(data_str).object();
        if (!trees) return;
        for (const auto& [key, tree] : *trees) {
            node = NodeFactory::create("root", tree, &agent);
            if (node) return;
        }
    } catch (const Error& error) {
        Log::Error("behaviour tree: " + error.text());
    }
}

// ---- playing

void BattleBotBTree::update(BattleSim&, BattleState& bstate) {
    if (!node) return;
    if (_curPlan == PlanType::Default) return _updatePlanType_B3(bstate);
    // The first call with a tree only prepares the agent. Changing _curPlan keeps that from
    // happening again, and ticking starts with the next call.
    agent.onInitialize(bstate);
    _curPlan = PlanType::Default;
}

void BattleBotBTree::_updatePlanType_B3(BattleState& bstate) {
    static constexpr Fix64 kUpdateFreq = Fix64::Half;
    if (bstate._battleComplete) return;
    // Counts elapsed time apart from the countdown, because a tick falls on a whole frame. With
    // frames of 0.2 seconds the countdown goes 0.3, 0.1, −0.1, so the tick comes on the third
    // frame and the agent is told 0.6, not 0.5.
    _deltaTime += BattleDefs::kFrameTime;
    _updateFreq -= BattleDefs::kFrameTime;
    if (_updateFreq > Fix64::Zero) return;
    _updateFreq = kUpdateFreq;
    bool hasDynamicUnits = false;
    auto groups = BattleBotUtils::findTargetGroups(bstate, _isAttacker, false, hasDynamicUnits);
    // Must come before the tick, as the leaves read the battle, groups and timers that it sets.
    agent.update(bstate, std::move(groups), hasDynamicUnits, _deltaTime);
    node->tick();
    _deltaTime = Fix64::Zero;
}

void BattleBotBTree::WriteVerifyBytes(ByteArray& b1, ByteArray* b2, const BattleBotBTree* v, bool write) {
    using B = BattleBotBTree;
    const VerifyRecord verify(b1, b2, v, write);
    // The tree itself isn't recorded, just the agent it acts on and the bot's own fields.
    verify.record<&B::agent>();
    verify.fields<&B::_curPlan, &B::_deltaTime, &B::_updateFreq, &B::_planTime, &B::_isAttacker, &B::_btreeOverride>();
}

} // namespace ZOLBattle
