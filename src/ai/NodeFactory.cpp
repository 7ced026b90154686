/*
 * Builds a behaviour tree by calling itself down nested data objects. A table turns the
 * "behavior_type" word into a maker; the new node then gets its properties by its dynamic type,
 * and after that its children. Each child comes back finished, with its own subtree, before its
 * parent takes it. Data that describes no node gives null, and parents pass over that, so nodes
 * may be mixed with plain members.
 */
#include "ai/NodeFactory.h"

#include "ai/Leaves.h"
#include "ai/UtilitySelector.h"
#include "core/ASArray.h"
#include "core/ASObject.h"
#include "core/Log.h"
#include "core/Nesting.h"
#include "core/TypeTable.h"

#include <vector>

namespace ZOLCore {

namespace {

using NodeTypes = TypeTable<std::unique_ptr<TreeNode>, std::string, BaseAgent*>;

// Made at the first call and shared from then on. The keys are the words used in the data and need
// not match the class: "Action" makes an Action3, "Repeater" a Repeat.
const NodeTypes& nodes() {
    static const NodeTypes types{
        {"Action", NodeTypes::of<Action3>()},
        {"Condition", NodeTypes::of<Condition>()},
        {"Composite", NodeTypes::of<Composite>()},
        {"Decorator", NodeTypes::of<Decorator>()},
        {"Filter", NodeTypes::of<Filter>()},
        {"Inverter", NodeTypes::of<Inverter>()},
        {"MemSelector", NodeTypes::of<MemSelector>()},
        {"MemSequence", NodeTypes::of<MemSequence>()},
        {"Monitor", NodeTypes::of<Monitor>()},
        {"Parallel", NodeTypes::of<Parallel>()},
        {"Sequence", NodeTypes::of<Sequence>()},
        {"Selector", NodeTypes::of<Selector>()},
        {"Repeater", NodeTypes::of<Repeat>()},
        {"Runner", NodeTypes::of<Runner>()},
        {"UtilitySelector", NodeTypes::of<UtilitySelector>()},
    };
    return types;
}

// A missing key and an unknown word both end in RequireAll, but only the unknown word is logged.
// `result` serves that message alone.
Parallel::Policy policyOf(const ASObject& properties, const char* key, const char* result) {
    if (!properties.hasOwnProperty(key)) return Parallel::Policy::RequireAll;
    const std::string_view word = properties.get(key).text();
    if (word == "one") return Parallel::Policy::RequireOne;
    if (word != "all") Log::Info(std::string("Undefined policy for ") + result + ": " + std::string(word));
    return Parallel::Policy::RequireAll;
}

void applyProperties(TreeNode& node, const ASObject& properties) {
    if (auto* repeat = dynamic_cast<Repeat*>(&node)) {
        // Without "maxLoop" the node keeps the count it was made with.
        if (properties.hasOwnProperty("maxLoop")) repeat->setCount(properties.get("maxLoop").as<std::int32_t>());
    } else if (auto* action = dynamic_cast<Action3*>(&node)) {
        action->setParameter(properties);
    } else if (auto* condition = dynamic_cast<Condition*>(&node)) {
        condition->setParameter(properties);
    } else if (auto* parallel = dynamic_cast<Parallel*>(&node)) {
        // Both policies are set together, so a key that is left out sets RequireAll instead of
        // keeping what the node had.
        const Parallel::Policy success = policyOf(properties, "POLICY_SUCCESS", "success");
        parallel->setPolicy(success, policyOf(properties, "POLICY_FAILURE", "failure"));
    }
}

std::vector<Value> candidatesOf(const ASObject& data) {
    std::vector<Value> candidates;
    // Once "children" exists the other members are not looked at, even if it holds no array; the
    // list is then empty.
    if (data.hasOwnProperty("children")) {
        if (const ASArray* children = data.get("children").array()) {
            for (const Value& child : *children) candidates.push_back(child);
        }
    } else {
        // This takes in "name", "properties" and the like as well; create answers null for those
        // that are no nodes.
        for (const auto& [key, value] : data) candidates.push_back(value);
    }
    return candidates;
}

void addTo(Composite& parent, std::unique_ptr<TreeNode> child) {
    // Asked before the moves below, which leave `child` empty.
    const bool isCondition = dynamic_cast<Condition*>(child.get()) != nullptr;
    // Conditions come first, the last one foremost.
    if (auto* filter = dynamic_cast<Filter*>(&parent); filter && isCondition) {
        filter->addCondition(std::move(child));
    } else if (auto* monitor = dynamic_cast<Monitor*>(&parent); monitor && isCondition) {
        monitor->addCondition(std::move(child));
    } else {
        parent.addChild(std::move(child));
    }
}

} // namespace

std::unique_ptr<TreeNode> NodeFactory::create(const std::string& parent_name, const Value& tree_data,
                                              BaseAgent* agent) {
    const Nesting level;
    if (!tree_data.isObject()) return nullptr;
    const ASObject& data = *tree_data.object();
    // Both members are needed. This quietly sorts out plain members, while an unknown kind further
    // down is logged as an error.
    if (!data.hasOwnProperty("behavior_type") || !data.hasOwnProperty("name")) return nullptr;
    const std::string_view type = data.get("behavior_type").text();
    const NodeTypes::Type* kind = nodes().find(type);
    if (!kind) {
        Log::Error("Unknown behavior tree node " + std::string(type));
        return nullptr;
    }
    const Value& name = data.get("name");
    // Names grow into paths: "main" under "root" becomes "root:main", and its child "a" becomes
    // "root:main:a". A name that is no text leaves "root:".
    const std::string full = parent_name + ":" + (name.isText() ? std::string(name.text()) : "");
    std::unique_ptr<TreeNode> node = kind->make(full, agent);
    if (data.get("properties").isObject()) applyProperties(*node, *data.get("properties").object());

    if (auto* composite = dynamic_cast<Composite*>(node.get())) {
        for (const Value& candidate : candidatesOf(data)) {
            if (auto child = create(full, candidate, agent)) addTo(*composite, std::move(child));
        }
    } else if (auto* decorator = dynamic_cast<Decorator*>(node.get())) {
        // A decorator holds one child: the first candidate that makes a node ends the loop, and
        // later ones are not even created. Until then attachChild is also handed the nulls.
        for (const Value& candidate : candidatesOf(data)) {
            decorator->attachChild(create(full, candidate, agent));
            if (decorator->child) break;
        }
    }
    return node;
}

} // namespace ZOLCore
