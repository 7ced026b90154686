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

struct OpenSection {
    std::string name;
    Clock::time_point start;
};

struct SectionTotal {
    std::string name;
    std::int64_t milliseconds = 0, calls = 0;
};

struct State {
    Clock::time_point start = Clock::now();
    std::int64_t totalMilliseconds = 0;
    std::vector<OpenSection> open; // the innermost last
    std::vector<SectionTotal> totals;
};

State& state() {
    static State current;
    return current;
}

std::int64_t millisecondsSince(Clock::time_point start) {
    return std::chrono::duration_cast<std::chrono::milliseconds>(Clock::now() - start).count();
}

std::string describe(const SectionTotal& section) {
    const std::int64_t all = state().totalMilliseconds;
    const double percentage = all > 0 ? double(section.milliseconds) / double(all) * 100 : 0;
    const double average = double(section.milliseconds) / double(section.calls);
    return section.name + ": total: " + std::to_string(section.milliseconds) + " (" +
           NumberText::format(percentage, "0.00") + "%), calls: " + std::to_string(section.calls) +
           ", per call (avg): " + NumberText::format(average, "0.0000") + "\n";
}

} // namespace

void Push(std::string_view name) { state().open.push_back({std::string(name), Clock::now()}); }

void Pop() {
    if (state().open.empty()) throw InvalidOperationError("no profiled section is open");
    const OpenSection section = std::move(state().open.back());
    state().open.pop_back();

    auto& totals = state().totals;
    auto total = std::find_if(totals.begin(), totals.end(), [&](auto& t) { return t.name == section.name; });
    if (total == totals.end()) total = totals.insert(total, {section.name});
    total->milliseconds += millisecondsSince(section.start);
    total->calls++;
}

void Update() {
    state().totalMilliseconds += millisecondsSince(state().start);
    state().start = Clock::now();
}

void Reset() { state() = {}; }

std::string getInfo() {
    const std::string line(25, '-');
    stableSort(state().totals,
               descending([](auto& a, auto& b) { return compareValues(a.milliseconds, b.milliseconds); }));
    std::string info = "\n" + line + "\n";
    for (const SectionTotal& section : state().totals) info += describe(section);
    return info + line + "\n";
}

} // namespace QuenCore::Profiler
