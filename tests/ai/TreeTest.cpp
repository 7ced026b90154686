#include "ai/BaseAgent.h"
#include "ai/Leaves.h"
#include "ai/NodeFactory.h"
#include "ai/TestAgent.h"
#include "ai/UtilitySelector.h"
#include "ai/ZOLState.h"
#include "core/Json.h"

#include <gmock/gmock.h>

#include <deque>

using namespace ZOLCore;
using testing::ElementsAre;

namespace {

// Answers what each action's script says, and notes who was asked.
class ScriptedAgent : public BaseAgent {
public:
    std::map<std::string, std::deque<Status>> script;
    std::map<std::string, int> worth;
    std::vector<std::string> asked;
    LeafStrings strings;
    LeafIntegers integers;

    template<char name>
    Status act(LeafStrings& s, LeafIntegers& i) {
        const std::string key(1, name);
        asked.push_back(key);
        strings = s;
        integers = i;
        std::deque<Status>& answers = script[key];
        const Status answer = answers.empty() ? BH_SUCCESS : answers.front();
        if (!answers.empty()) answers.pop_front();
        return answer;
    }
    template<char name>
    static Fix64 value(BaseAgent& agent) {
        return Fix64(static_cast<ScriptedAgent&>(agent).worth[std::string(1, name)]);
    }

protected:
    const AgentCallbacks& callbacks() const override {
        static const AgentCallbacks callbacks = [] {
            AgentCallbacks all;
            all.update_action_map = {{"a", AgentCallbacks::method(&ScriptedAgent::act<'a'>)},
                                     {"b", AgentCallbacks::method(&ScriptedAgent::act<'b'>)},
                                     {"c", AgentCallbacks::method(&ScriptedAgent::act<'c'>)}};
            all.utility_action_map = {{"a", value<'a'>}, {"b", value<'b'>}, {"c", value<'c'>}};
            return all;
        }();
        return callbacks;
    }
};

class Tree : public testing::Test {
protected:
    std::unique_ptr<TreeNode> make(const std::string& type, const char* properties = "{}") {
        const auto leaf = [](const char* name) {
            return std::string(R"({"behavior_type": "Action", "name": ")") + name + "\"}";
        };
        return NodeFactory::create(
            "",
            Json::decode(R"({"behavior_type": ")" + type + R"(", "name": "root", "properties": )" + properties +
                         R"(, "children": [)" + leaf("a") + ',' + leaf("b") + ',' + leaf("c") + "]}"),
            &agent);
    }
    ScriptedAgent agent;
};

} // namespace

TEST_F(Tree, CompositesStopWhereTheirKindSays) {
    const struct {
        const char* type;
        std::map<std::string, std::deque<Status>> script;
        std::vector<Status> answers;
        std::vector<std::string> asked;
    } cases[] = {
        {"Selector", {{"a", {BH_FAILURE}}, {"b", {BH_SUCCESS}}}, {BH_SUCCESS}, {"a", "b"}},
        {"Sequence", {{"a", {BH_SUCCESS}}, {"b", {BH_FAILURE}}}, {BH_FAILURE}, {"a", "b"}},
        {"Sequence", {{"b", {BH_RUNNING, BH_SUCCESS}}}, {BH_RUNNING, BH_SUCCESS}, {"a", "b", "a", "b", "c"}},
        {"MemSequence", {{"b", {BH_RUNNING, BH_SUCCESS}}}, {BH_RUNNING, BH_SUCCESS}, {"a", "b", "b", "c"}},
        {"MemSelector", {{"a", {BH_FAILURE}}, {"b", {BH_RUNNING}}}, {BH_RUNNING, BH_SUCCESS}, {"a", "b", "b"}},
    };
    for (const auto& [type, script, answers, asked] : cases) {
        agent.script = script;
        agent.asked.clear();
        const auto tree = make(type);
        ASSERT_TRUE(tree) << type;
        for (const Status answer : answers) EXPECT_EQ(tree->tick(), answer) << type;
        EXPECT_EQ(agent.asked, asked) << type;
    }
}

TEST_F(Tree, UtilityDecidesTheOrder) {
    agent.worth = {{"a", 1}, {"b", 3}, {"c", 2}};
    agent.script = {{"b", {BH_FAILURE}}, {"c", {BH_FAILURE}}};
    const auto tree = make("UtilitySelector");
    ASSERT_TRUE(tree);
    EXPECT_EQ(tree->tick(), BH_SUCCESS);
    EXPECT_THAT(agent.asked, ElementsAre("b", "c", "a"));
}

TEST_F(Tree, ClonesActForTheirOwnAgent) {
    agent.script = {{"b", {BH_RUNNING}}};
    const auto tree = make("MemSequence");
    tree->tick();
    ScriptedAgent other;
    const auto clone = tree->clone(&other);
    EXPECT_EQ(clone->tick(), BH_SUCCESS);
    EXPECT_THAT(other.asked, ElementsAre("b", "c"));
    EXPECT_THAT(agent.asked, ElementsAre("a", "b"));
}

TEST_F(Tree, LeavesGetTheirParameters) {
    const auto leaf = NodeFactory::create("", Json::decode(R"({"behavior_type": "Action", "name": "a",
        "properties": {"count": 3, "card": "scout", "cells": [7, "x"], "other": 1.5}})"),
                                          &agent);
    leaf->tick();
    EXPECT_EQ(agent.integers["count"], 3);
    EXPECT_EQ(agent.integers["cells0"], 7);
    EXPECT_EQ(agent.integers["SIZE"], 2);
    EXPECT_EQ(agent.strings["cells1"], "x");
    EXPECT_EQ(agent.strings["card"], "scout");
    EXPECT_FALSE(agent.integers.hasOwnProperty("other"));
}

TEST(TestAgent, ItsWorthsChange) {
    TestAgent agent;
    UtilitySelector selector("root", &agent);
    for (const char* name : {"Action1", "Action2", "Action3", "Action4"})
        selector.addChild(std::make_unique<Action3>(name, &agent));
    selector.tick();
    EXPECT_EQ(agent.ua1, Fix64(1));
    EXPECT_EQ(agent.ua4, Fix64(9));
    ZOLState state;
    state.tell("A & B");
    EXPECT_EQ(state.kb.size(), 1);
    EXPECT_FALSE(state.ttEntails(PropositionSymbol("A")));
}
