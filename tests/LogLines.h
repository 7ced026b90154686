// Collects what the code under test logs, as long as it lives.
#pragma once

#include "core/Log.h"

#include <string>
#include <utility>
#include <vector>

class LogLines {
public:
    using Lines = std::vector<std::string>;

    LogLines() {
        const auto into = [](Lines& lines) { return [&lines](std::string_view line) { lines.emplace_back(line); }; };
        QuenCore::Log::setLogger(into(infos), into(warnings), into(errors));
    }
    ~LogLines() { QuenCore::Log::setLogger({}, {}, {}); }
    LogLines(const LogLines&) = delete;
    LogLines& operator=(const LogLines&) = delete;

    // The errors so far, which are then forgotten.
    Lines takeErrors() { return std::exchange(errors, {}); }

    Lines infos, warnings, errors;
};
