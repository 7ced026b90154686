/*
 * Fills tables keyed by action name with start values, updates and utilities for an agent whose
 * updates log and return a randomly drawn status. The tables are built once and shared by all
 * instances, so every entry gets the agent as an argument and anything that varies is kept in that
 * agent's members.
 */
#include "ai/TestAgent.h"

#include "core/Log.h"

namespace ZOLCore {

template<int number>
Status TestAgent::act(LeafStrings&, LeafIntegers&) {
    const auto end = [](const char* result, Status status) {
        Log::Info("Action " + std::to_string(number) + ' ' + result);
        return status;
    };
    if (random.integer(0, 100) > 25) return end("SUCCESS", BH_SUCCESS);
    // A new draw, made only when the first was 25 or less: 10 then 70 gives BH_RUNNING, 10 then 50
    // gives BH_FAILURE.
    if (random.integer(0, 100) > 50) return end("RUNNING", BH_RUNNING);
    return end("FAILURE", BH_FAILURE);
}

const AgentCallbacks& TestAgent::callbacks() const {
    static const AgentCallbacks callbacks = [] {
        const auto self = [](BaseAgent& agent) -> TestAgent& { return static_cast<TestAgent&>(agent); };
        AgentCallbacks all;
        all.initialize_action_map = {
            {"Action1", [=](BaseAgent& agent) { self(agent).a1 = self(agent).random.integer(40, 60); }},
            {"Action2", [=](BaseAgent& agent) { self(agent).a2 = self(agent).random.integer(30, 60); }},
            {"Action3", [=](BaseAgent& agent) { self(agent).a3 = self(agent).random.integer(45, 55); }},
            {"Action4", [=](BaseAgent& agent) { self(agent).a3 = self(agent).random.integer(45, 55); }}};
        all.update_action_map = {{"Action1", AgentCallbacks::method(&TestAgent::act<1>)},
                                 {"Action2", AgentCallbacks::method(&TestAgent::act<2>)},
                                 {"Action3", AgentCallbacks::method(&TestAgent::act<3>)},
                                 {"Action4", AgentCallbacks::method(&TestAgent::act<4>)}};
        // Asking changes the answer for Action1 and Action4: the first calls give 1 and 9, the
        // second 2 and 8, so their ranking shifts with every evaluation.
        all.utility_action_map = {{"Action1", [=](BaseAgent& agent) { return self(agent).ua1 += Fix64(1); }},
                                  {"Action2", [](BaseAgent&) { return Fix64(3); }},
                                  {"Action3", [](BaseAgent&) { return Fix64(6); }},
                                  {"Action4", [=](BaseAgent& agent) { return self(agent).ua4 -= Fix64(1); }}};
        return all;
    }();
    return callbacks;
}

} // namespace ZOLCore
