// Wall-clock time spent in named sections, which may nest. For the main thread.
#pragma once

#include <string>
#include <string_view>

namespace QuenCore::Profiler {

void Push(std::string_view name);
void Pop(); // InvalidOperationError when no section is open

// Adds the time since the last Update or Reset to the total, of which the report gives percentages.
void Update();
void Reset();

// One line per section, the longest first.
std::string getInfo();

} // namespace QuenCore::Profiler
