#include "ai/NodeFactory.h"
#include "battle/ai/BattleB3Agent.h"
#include "core/ASArray.h"
#include "core/Util.h"
#include "datacheck/Areas.h"
#include "datacheck/DataCheck.h"
#include "defs/BattleCampaignDef.h"
#include "defs/BattleDefs.h"
#include "defs/BattleScenario.h"

namespace datacheck {

using namespace ZOLCore;

namespace {

// Calls use(node, path) for all nodes of a behaviour tree.
void forEachNode(const Value& value, const std::string& path,
                 FunctionRef<void(const ASObject& node, const std::string& path)> use) {
    if (value.isArray()) {
        for (std::int32_t i = 0; i < value.array()->length(); ++i)
            forEachNode(value.array()->get(i), path + '[' + std::to_string(i) + ']', use);
    } else if (value.isObject()) {
        if (value.object()->hasOwnProperty("behavior_type")) use(*value.object(), path);
        for (const auto& [key, member] : *value.object())
            forEachNode(member, path.empty() ? std::string(key) : path + '.' + std::string(key), use);
    }
}

// A tree names plans and waves that each scenario has to have who uses it.
void checkScenario(DataCheck& data, const std::string& id, const BattleScenario& scenario, const ObjectRef& tree) {
    forEachNode(tree, "", [&](const ASObject& node, const std::string&) {
        const std::string name = node.get("name").ToString();
        const bool isPlan = name == "setStrategy" || name == "setRandomStrategy";
        const ASObject* properties = node.get("properties").object();
        if (!properties || (!isPlan && name != "deployWave")) return;
        const ArrayRef words = Util::convertToArray(properties->get("TYPE"));
        for (const Value& word : *words) {
            if (isPlan ? !scenario.strategyMap.find(word.text()) : !scenario.waveMap.find(word.text()))
                data.fault("zo_battle.jsn", "scenarios2." + id + (isPlan ? ".strategy_def" : ".wave_def"),
                           '"' + std::string(word.text()) + "\" is missing, which its behaviour tree plays");
        }
    });
}

} // namespace

void checkTrees(DataCheck& data) {
    const ZOLBattle::BattleB3Agent agent;
    for (const auto& [treeId, def] : data.set->battleDefs->battleBTreeDefsMap) {
        const std::string file = "battle/btree/" + def->file.str();
        const ObjectRef tree = data.file(file);
        if (!tree) continue;
        data.watchLog(file, "", [&] {
            for (const auto& [name, root] : *tree) NodeFactory::create("", root, nullptr);
        });
        forEachNode(tree, "", [&](const ASObject& node, const std::string& path) {
            const std::string type = node.get("behavior_type").ToString(), name = node.get("name").ToString();
            if ((type == "Action" && !agent.hasAction(name)) || (type == "Condition" && !agent.hasCondition(name)))
                data.fault(file, path + ".name", "computer players know no " + type + " \"" + name + '"');
        });
        for (const auto& [id, scenario] : data.set->battleDefs->battleScenarios)
            if (scenario->btree == treeId) checkScenario(data, std::string(id), *scenario, tree);
    }
}

} // namespace datacheck
