/*
 * Calls the functions that an agent's class has filed under the names of actions and conditions.
 * The table comes from callbacks(), which derived classes override, and the name picks the entry.
 * Starting and ending an action go through run, which lets exceptions out to the caller; the calls
 * that need an answer go through invoke, which turns a missing name or a caught exception into a
 * fallback value.
 */
#include "ai/BaseAgent.h"

#include "core/Errors.h"
#include "core/Log.h"

namespace ZOLCore {

namespace {

// Calls the entry of that name. Whatever goes wrong is logged after `complaint`, and the answer is `otherwise`.
template<class Result, class Callback, class... Arguments>
Result invoke(const std::unordered_map<std::string, Callback>& table, const std::string& name,
              const std::string& complaint, Result otherwise, Arguments&&... arguments) {
    std::string reason;
    try {
        const auto entry = table.find(name);
        // Thrown inside the try, so that a missing name takes the same way out as a failing
        // callback: the log, then the fallback.
        if (entry == table.end()) throw KeyNotFoundError("nothing is called " + name);
        return entry->second(std::forward<Arguments>(arguments)...);
    } catch (const Error& error) {
        reason = error.text();
    } catch (const std::exception& error) {
        reason = error.what();
    }
    // An empty complaint drops this line, as for the expected return; the reason is still logged
    // as an error.
    if (!complaint.empty()) Log::Info(complaint);
    Log::Error(reason);
    return otherwise;
}

void run(const std::unordered_map<std::string, AgentCallbacks::Runnable>& table, const std::string& name,
         BaseAgent& agent) {
    const auto entry = table.find(name);
    if (entry != table.end()) entry->second(agent);
}

} // namespace

const AgentCallbacks& BaseAgent::callbacks() const {
    // Static because a reference to it is returned. With this empty table updates end as
    // BH_FAILURE and utilities as zero.
    static const AgentCallbacks none;
    return none;
}

void BaseAgent::actionOnInitialize(const std::string& name) { run(callbacks().initialize_action_map, name, *this); }
void BaseAgent::actionOnTerminate(const std::string& name) { run(callbacks().terminate_action_map, name, *this); }

Status BaseAgent::actionUpdate(const std::string& name, LeafStrings& strings, LeafIntegers& integers) {
    return invoke(callbacks().update_action_map, name, "Action: " + name + " not found or Invoke failed", BH_FAILURE,
                  *this, strings, integers);
}

Fix64 BaseAgent::actionCalculateUtility(const std::string& name) {
    return invoke(callbacks().utility_action_map, name, "Utility of action: " + name + " not found", Fix64::Zero,
                  *this);
}

Fix64 BaseAgent::actionGetExpectedReturn(const std::string& name) {
    return invoke(callbacks().expected_return_action_map, name, "", Fix64::Zero, *this);
}

Status BaseAgent::conditionUpdate(const std::string& name, const Sentence& aSentence, LeafStrings& strings,
                                  LeafIntegers& integers) {
    return invoke(callbacks().update_condition_map, name, "Condition: " + name + " not found  or Invoke failed",
                  BH_FAILURE, *this, aSentence, strings, integers);
}

} // namespace ZOLCore
