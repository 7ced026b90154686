// The one that a behaviour tree acts for. The tree's leaves name actions and conditions; the agent's class has a table
// of what those names do.
#pragma once

#include "ai/TreeNode.h"
#include "core/ASMap.h"

#include <functional>
#include <string>
#include <string_view>
#include <unordered_map>

namespace QuenCore {
class ByteArray;
}

namespace ZOLCore {

class Sentence;

// A leaf's parameters. Callbacks may write into them; they stay with the leaf.
using LeafStrings = ASMap<std::string, std::string>;
using LeafIntegers = ASMap<std::string, std::int32_t>;

// What an agent class can do, by name. One table serves all agents of the class.
class AgentCallbacks {
public:
    using Runnable = std::function<void(BaseAgent&)>;
    using UpdateCallback = std::function<Status(BaseAgent&, LeafStrings&, LeafIntegers&)>;
    using UtilityCallback = std::function<Fix64(BaseAgent&)>;
    using UpdateConditionCallback = std::function<Status(BaseAgent&, const Sentence&, LeafStrings&, LeafIntegers&)>;

    // A member function of the agent as one of the above: method(&BotAgent::playCard).
    template<class Agent, class Result, class... Arguments>
    static auto method(Result (Agent::*function)(Arguments...)) {
        return [function](BaseAgent& agent, Arguments... arguments) -> Result {
            return (static_cast<Agent&>(agent).*function)(static_cast<Arguments>(arguments)...);
        };
    }

    std::unordered_map<std::string, Runnable> initialize_action_map, terminate_action_map;
    std::unordered_map<std::string, UpdateCallback> update_action_map;
    std::unordered_map<std::string, UtilityCallback> utility_action_map, expected_return_action_map;
    std::unordered_map<std::string, UpdateConditionCallback> update_condition_map;
};

class BaseAgent {
public:
    virtual ~BaseAgent() = default;

    virtual std::unique_ptr<BaseAgent> newInstance() const { return std::make_unique<BaseAgent>(); }
    virtual std::unique_ptr<BaseAgent> clone() const { return newInstance(); }

    // Whether a tree's leaf may have this name.
    bool hasAction(const std::string& name) const { return callbacks().update_action_map.contains(name); }
    bool hasCondition(const std::string& name) const { return callbacks().update_condition_map.contains(name); }

    // A name without an entry is skipped; errors pass through.
    void actionOnInitialize(const std::string& name);
    void actionOnTerminate(const std::string& name);
    // A missing entry and a callback that raises an error are logged and count as a failure, or as 0.
    Status actionUpdate(const std::string& name, LeafStrings& strings, LeafIntegers& integers);
    Fix64 actionCalculateUtility(const std::string& name);
    Fix64 actionGetExpectedReturn(const std::string& name);
    Status conditionUpdate(const std::string& name, const Sentence& aSentence, LeafStrings& strings,
                           LeafIntegers& integers);

    // Nothing of its own; derived agents add theirs.
    static void WriteVerifyBytes(ByteArray&, ByteArray*, const BaseAgent*, bool) {}

protected:
    virtual const AgentCallbacks& callbacks() const;
};

} // namespace ZOLCore
