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

using UseNode = std::function<void(const ASObject& node, const std::string& path)>;

void forEachNode(const ObjectRef& tree, const UseNode& use) {
    DataCheck::eachObject(tree, [&](const ObjectRef& object, const std::string& path) {
        if (object->hasOwnProperty("behavior_type")) use(*object, path);
    });
}

// A tree names plans and waves that each scenario has to have who uses it.
void checkScenario(DataCheck& data, const std::string& id, const BattleScenario& scenario, const ObjectRef& tree) {
    forEachNode(tree, [&](const ASObject& node, const std::string&) {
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
        forEachNode(tree, [&](const ASObject& node, const std::string& path) {
            const std::string type = node.get("behavior_type").ToString(), name = node.get("name").ToString();
            if ((type == "Action" && !agent.hasAction(name)) || (type == "Condition" && !agent.hasCondition(name)))
                data.fault(file, path + ".name", "computer players know no " + type + " \"" + name + '"');
        });
        for (const auto& [id, scenario] : data.set->battleDefs->battleScenarios)
            if (scenario->btree == treeId) checkScenario(data, std::string(id), *scenario, tree);
    }
}

} // namespace datacheck
