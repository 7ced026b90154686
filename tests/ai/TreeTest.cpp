/*
 * Behaviour trees are ticked here against an agent whose actions answer from a script, so a test
 * can check the tree's answer and also which leaves were asked, in which order. The fixture builds
 * a tree from JSON through NodeFactory and gives its root the leaves a, b and c, and a tick comes
 * back to the agent through its action maps. Script, worths and notes live in the fixture's one
 * agent, so a test that ticks several trees has to replace or clear them in between.
 */
#include "ai/BaseAgent.h"
#include "ai/Leaves.h"
#include "ai/NodeFactory.h"
#include "ai/TestAgent.h"
#include "ai/UtilitySelector.h"
#include "ai/ZOLState.h"
#include "core/Json.h"
#include "tests/LogLines.h"

#include <gmock/gmock.h>

#include <deque>

using namespace ZOLCore;
using testing::ElementsAre;

namespace {

// Answers what each action's script says, and notes who was asked.
class ScriptedAgent : public BaseAgent {
public:
    std::map<std::string, std::deque<Status>> script;
    // A name without an entry is worth 0, because value() reads it with operator[].
    std::map<std::string, int> worth;
    std::vector<std::string> asked;
    LeafStrings strings;
    LeafIntegers integers;

    // The letter is a template parameter because the callback maps need a function of its own for
    // each action name.
    template<char name>
    Status act(LeafStrings& s, LeafIntegers& i) {
        const std::string key(1, name);
        asked.push_back(key);
        // Kept from the latest call, so a test can look at the leaf's parameters after the tick.
        strings = s;
        integers = i;
        std::deque<Status>& answers = script[key];
        // An empty or used up script means success, so a test lists just the answers up to the
        // last one that differs.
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
        // Built once and shared by all agents of this class. The entries therefore name methods,
        // not an object, and a clone with another agent can use the same maps.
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
    // The properties are pasted into the JSON as they are and must be a JSON value themselves. The
    // nodes get a pointer to the fixture's agent, so a tree must not outlive the test.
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
    // In the third case b is running at first: Sequence starts again from a on the second tick,
    // which gives a, b, a, b, c. MemSequence goes on at b and gives a, b, b, c. In the last case
    // b's script is used up on the second tick, so it succeeds.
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
    // The order by worth is b (3), c (2), a (1). The first two fail, and a succeeds for want of a
    // script.
    agent.script = {{"b", {BH_FAILURE}}, {"c", {BH_FAILURE}}};
    const auto tree = make("UtilitySelector");
    ASSERT_TRUE(tree);
    EXPECT_EQ(tree->tick(), BH_SUCCESS);
    EXPECT_THAT(agent.asked, ElementsAre("b", "c", "a"));
}

TEST_F(Tree, ARunningChildIsNotTriedAgain) {
    agent.worth = {{"a", 2}, {"b", 5}, {"c", 5}};
    agent.script = {{"b", {BH_RUNNING}}, {"c", {BH_RUNNING}}, {"a", {BH_FAILURE}}};
    const auto tree = make("UtilitySelector");
    // One child is asked per tick: b and c are worth the same and keep their order, and each stays
    // running. The third tick passes over both and asks a, whose failure ends the activation.
    for (const Status answer : {BH_RUNNING, BH_RUNNING, BH_FAILURE}) EXPECT_EQ(tree->tick(), answer);
    EXPECT_THAT(agent.asked, ElementsAre("b", "c", "a"));

    // An abort keeps the utilities, a finished activation doesn't.
    agent.worth = {{"a", 9}};
    agent.script = {{"a", {BH_RUNNING, BH_RUNNING}}};
    agent.asked.clear();
    tree->tick();
    tree->abort();
    // Now b would win if the worths were read again. That a is asked a second time shows that the
    // order from before the abort still holds.
    agent.worth = {{"b", 99}};
    tree->tick();
    EXPECT_THAT(agent.asked, ElementsAre("a", "a"));
}

TEST_F(Tree, ParallelsCountFinishedChildren) {
    const struct {
        const char* properties;
        std::map<std::string, std::deque<Status>> script;
        std::vector<Status> answers;
        // Calls over all ticks. A finished child isn't asked again: with b running twice the ticks
        // ask 3, 1 and 1 children, which makes 5.
        std::size_t asked;
    } cases[] = {
        {R"({"POLICY_SUCCESS": "one"})", {{"a", {BH_FAILURE}}, {"c", {BH_RUNNING}}}, {BH_SUCCESS}, 3},
        {R"({"POLICY_FAILURE": "one"})", {{"a", {BH_FAILURE}}}, {BH_FAILURE}, 3},
        {"{}", {{"b", {BH_RUNNING, BH_RUNNING}}}, {BH_RUNNING, BH_RUNNING, BH_SUCCESS}, 5},
        {"{}", {{"a", {BH_FAILURE}}}, {BH_RUNNING, BH_RUNNING}, 3}, // neither all nor none: it stays so
    };
    for (const auto& [properties, script, answers, asked] : cases) {
        agent.script = script;
        agent.asked.clear();
        const auto tree = make("Parallel", properties);
        for (const Status answer : answers) EXPECT_EQ(tree->tick(), answer) << properties;
        EXPECT_EQ(agent.asked.size(), asked) << properties;
    }
    using enum Parallel::Policy;
    // Without children "all" is fulfilled and "one" can't be. Failure is looked at before success,
    // so a parallel that requires all for both fails.
    const struct {
        Parallel::Policy success, failure;
        Status answer;
    } empty[] = {{RequireAll, RequireAll, BH_FAILURE},
                 {RequireAll, RequireOne, BH_SUCCESS},
                 {RequireOne, RequireOne, BH_RUNNING}};
    for (const auto& [success, failure, answer] : empty) {
        Parallel none("p", &agent);
        none.setPolicy(success, failure);
        EXPECT_EQ(none.tick(), answer);
    }
}

TEST_F(Tree, DecoratorsHaveOneChild) {
    const auto repeat = make("Repeater", R"({"maxLoop": 3})");
    // The three rounds happen within a single tick. Of the three leaves that make() adds, a alone
    // is asked.
    EXPECT_EQ(repeat->tick(), BH_SUCCESS);
    EXPECT_EQ(repeat->tick(), BH_FAILURE); // it works once
    EXPECT_THAT(agent.asked, ElementsAre("a", "a", "a"));
    for (const auto& [child, answer] : {std::pair{BH_SUCCESS, BH_FAILURE},
                                        {BH_FAILURE, BH_SUCCESS},
                                        {BH_RUNNING, BH_RUNNING},
                                        {BH_SUSPENDED, BH_SUSPENDED}}) {
        // The script is set anew in each round, as the tick before has used up its one answer.
        agent.script = {{"a", {child}}};
        EXPECT_EQ(make("Inverter")->tick(), answer);
    }
    agent.asked.clear();
    // The plain base kinds succeed without asking their children.
    for (const char* type : {"Composite", "Decorator"}) EXPECT_EQ(make(type)->tick(), BH_SUCCESS);
    EXPECT_EQ(make("Runner")->tick(), BH_RUNNING);
    EXPECT_THAT(agent.asked, testing::IsEmpty());
    EXPECT_EQ(Inverter("i", &agent).tick(), BH_FAILURE);

    agent.worth = {{"a", 1}, {"b", 2}, {"c", 4}};
    const auto composite = make("Selector");
    composite->priority = Fix64(2);
    // The worths add up to 7. Times the priority of 2 and divided by the three children, this is
    // 14/3.
    EXPECT_EQ(composite->calculateUtility(), Fix64(14) / Fix64(3));
}

TEST_F(Tree, OddDataIsPassedOver) {
    LogLines log;
    const auto names = [this](const char* json) {
        std::string text;
        const auto node = NodeFactory::create("root", Json::decode(json), &agent);
        // A node that is null or no composite leaves the text empty, so it fails the comparison
        // instead of crashing.
        if (const auto* composite = dynamic_cast<Composite*>(node.get())) {
            for (const auto& child : composite->children) text += child->getName() + ' ';
        }
        return text;
    };
    // Monitor puts a condition in front of what it has already, so the later c2 comes before c1,
    // and the action stays last.
    EXPECT_EQ(names(R"({"behavior_type": "Monitor", "name": "m", "children": [{"behavior_type": "Action", "name": "a"},
        {"behavior_type": "Condition", "name": "c1"}, {"behavior_type": "Condition", "name": "c2"}]})"),
              "c2 c1 a ");
    // Children are also found under other keys than "children", in the order of the text: x comes
    // before w. The entry y has no behavior_type and is left out, and properties that are no
    // object do no harm.
    EXPECT_EQ(names(R"({"behavior_type": "Selector", "name": "s", "properties": 5,
        "x": {"behavior_type": "Runner", "name": "r"}, "y": {"name": "z"}, "w": {"behavior_type": "Runner", "name": "q"}})"),
              "r q ");
    EXPECT_THAT(log.takeErrors(), testing::IsEmpty());
    EXPECT_FALSE(NodeFactory::create("root", Json::decode(R"({"behavior_type": "Repeat", "name": "r"})"), &agent));
    EXPECT_THAT(log.takeErrors(), ElementsAre("Unknown behavior tree node Repeat"));
    // The policy is compared with its case, and an unknown word is noted as an info, not as an
    // error.
    make("Parallel", R"({"POLICY_SUCCESS": "ALL"})");
    EXPECT_THAT(log.infos, ElementsAre("Undefined policy for success: ALL"));

    const auto main = NodeFactory::create("root", Json::decode(R"({"behavior_type": "Action", "name": "x"})"), &agent);
    // The tree's name is the first argument of create() and the name of the root, joined by a
    // colon.
    EXPECT_EQ(main->tree_name, "root:x");
    log.infos.clear();
    EXPECT_EQ(main->tick(), BH_FAILURE);
    EXPECT_EQ(main->calculateUtility(), Fix64::Zero);
    EXPECT_THAT(log.infos, ElementsAre("Action: x not found or Invoke failed", "Utility of action: x not found"));
    EXPECT_EQ(log.errors.size(), 2u);
}

TEST_F(Tree, ClonesActForTheirOwnAgent) {
    agent.script = {{"b", {BH_RUNNING}}};
    const auto tree = make("MemSequence");
    tree->tick();
    ScriptedAgent other;
    // The clone takes over the position of the running sequence: it begins at b, not at a. Its
    // calls go to the other agent, whose empty script lets b and c succeed.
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
    // An array is spread over keys with the index at the end, by the type of each element, and
    // SIZE holds its length: here cells0 is a number and cells1 a string.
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
    // The four leaves are of one class and differ by name. A single tick is enough to move the
    // worths that are checked below.
    selector.tick();
    EXPECT_EQ(agent.ua1, Fix64(1));
    EXPECT_EQ(agent.ua4, Fix64(9));
    ZOLState state;
    state.tell("A & B");
    // A conjunction is kept as one sentence and isn't split into its parts.
    EXPECT_EQ(state.kb.size(), 1);
    EXPECT_FALSE(state.ttEntails(PropositionSymbol("A")));
}
