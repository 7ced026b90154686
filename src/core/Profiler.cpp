/*
 * Adds up wall-clock time by section name and turns it into a text report. Push opens a section on
 * a stack; Pop closes the innermost one and books its time and one call under its name. Both work
 * on one shared state, as do Update, which advances the total behind the percentages, and the
 * report itself.
 */
#include "core/Profiler.h"

#include "core/Errors.h"
#include "core/NumberText.h"
#include "core/Sort.h"

#include <algorithm>
#include <chrono>
#include <vector>

namespace QuenCore::Profiler {
namespace {

using Clock = std::chrono::steady_clock;

struct ProfileNode {
    std::string name;
    Clock::time_point start;                    // of an open section
    std::int64_t accumTime = 0, accumCalls = 0; // of all finished ones of that name, in milliseconds
};

struct State {
    Clock::time_point startTime = Clock::now();
    std::int64_t totalTime = 0;
    std::vector<ProfileNode> nodeStack; // open sections, the innermost last
    std::vector<ProfileNode> nodeList;  // one for each name
};

State& state() {
    static State current;
    return current;
}

std::int64_t millisecondsSince(Clock::time_point start) {
    // Cut down to whole milliseconds: a section of 2.9 ms adds 2.
    return std::chrono::duration_cast<std::chrono::milliseconds>(Clock::now() - start).count();
}

std::string describe(const ProfileNode& node) {
    const std::int64_t all = state().totalTime;
    // While the total is 0, as before the first Update, the share is given as 0 instead of
    // dividing by it. 50 ms of 200 make 25.
    const double percentage = all > 0 ? double(node.accumTime) / double(all) * 100 : 0;
    // The calls are at least 1 here, since Pop counts one right after it adds a node.
    const double average = double(node.accumTime) / double(node.accumCalls);
    return node.name + ": total: " + std::to_string(node.accumTime) + " (" + NumberText::format(percentage, "0.00") +
           "%), calls: " + std::to_string(node.accumCalls) +
           ", per call (avg): " + NumberText::format(average, "0.0000") + "\n";
}

} // namespace

void Push(std::string_view name) { state().nodeStack.push_back({std::string(name), Clock::now()}); }

void Pop() {
    if (state().nodeStack.empty()) throw InvalidOperationError("no profiled section is open");
    const ProfileNode section = std::move(state().nodeStack.back());
    state().nodeStack.pop_back();

    auto& nodes = state().nodeList;
    auto node = std::find_if(nodes.begin(), nodes.end(), [&](auto& node) { return node.name == section.name; });
    // The iterator is taken anew, as the insertion may move the whole list.
    if (node == nodes.end()) node = nodes.insert(node, {section.name, {}});
    node->accumTime += millisecondsSince(section.start);
    node->accumCalls++;
}

void Update() {
    state().totalTime += millisecondsSince(state().startTime);
    state().startTime = Clock::now();
}

// Open sections are dropped as well, so a Pop meant for one of them throws.
void Reset() { state() = {}; }

std::string getInfo() {
    const std::string line(25, '-');
    stableSort(state().nodeList, descending([](auto& a, auto& b) { return compareValues(a.accumTime, b.accumTime); }));
    std::string info = "\n" + line + "\n";
    for (const ProfileNode& node : state().nodeList) info += describe(node);
    return info + line + "\n";
}

} // namespace QuenCore::Profiler
